import { AdapterError } from '../shared/adapterError.ts';

/**
 * One piece of GoogleSQL, by the service's own rules: a comment ends with any kind of line break, a backslash keeps
 * a quote from ending a text (in raw ones and in names too), and only a text in triple quotes has several lines.
 */
const TOKEN = new RegExp(
  [
    String.raw`(?<skip>\s+|(?:#|--)[^\n\r]*|/\*[^]*?\*/)`,
    String.raw`(?<text>'''(?:[^\\]|\\[^])*?'''|"""(?:[^\\]|\\[^])*?"""|'(?:[^'\\\n\r]|\\[^\n\r])*'|"(?:[^"\\\n\r]|\\[^\n\r])*")`,
    '`(?<name>[^`\\\\\\n\\r]*)`',
    String.raw`(?<word>\w+)`,
    '(?<sign>[^])'
  ].join('|'),
  'y'
);

/** Steps that may follow a query and write its result somewhere. */
const WRITING_STEP = / \| > (insert|create|export|update|delete|merge) /;
/** Runs any statement on another database, which alone decides what that may do. */
const REFUSED_FUNCTION = / `?(external_query)`? \(/;
/** Where the service keeps everybody's statements. The timeline has the same jobs without them. */
const REFUSED_RELATION = /information_schema[` .]+(jobs(?!_timeline)\w*)/;

/**
 * The one statement of the text, without semicolons around it. Nothing else keeps a write out: the service has no
 * read-only mode, and runs several statements as one job.
 */
export function checkStatement(text: unknown): string {
  if (typeof text !== 'string' || !text.trim()) throw new AdapterError('missing_sql');
  const { words, sql } = split(text);
  const first = /^[( ]*(\w*)/.exec(words)![1];
  if (first !== 'select' && first !== 'with')
    throw new AdapterError(`refused_non_read_statement:${first.toUpperCase() || 'empty'}`);
  const step = WRITING_STEP.exec(words);
  if (step) throw new AdapterError(`refused_write_keyword:${step[1].toUpperCase()}`);
  const called = REFUSED_FUNCTION.exec(words);
  if (called) throw new AdapterError(`refused_function:${called[1].toUpperCase()}`);
  const relation = REFUSED_RELATION.exec(words);
  if (relation)
    throw new AdapterError(
      `refused_relation:${relation[1]} (costs are told by information_schema.jobs_timeline)`
    );
  return sql;
}

/** The statement with the comments before it, and its words in small letters, one blank around each. */
function split(text: string): { words: string; sql: string } {
  let words = ' ';
  let start = 0;
  let end = text.length;
  TOKEN.lastIndex = 0;
  for (let match; TOKEN.lastIndex < text.length && (match = TOKEN.exec(text));) {
    const { skip, text: quoted, name, sign } = match.groups!;
    if (skip !== undefined) continue;
    if (sign === ';') {
      if (words === ' ') start = TOKEN.lastIndex;
      else end = Math.min(end, match.index);
      continue;
    }
    if (end < text.length) throw new AdapterError('refused_multi_statement_sql');
    if (sign && /['"`]/.test(sign)) throw new AdapterError('refused_unparseable_sql:unclosed quote');
    if (sign === '/' && text[match.index + 1] === '*')
      throw new AdapterError('refused_unparseable_sql:unclosed comment');
    const word =
      quoted !== undefined ? "''" : name !== undefined ? `\`${name.replace(/\s/g, '_')}\`` : match[0];
    words += `${word.toLowerCase()} `;
  }
  return { words, sql: text.slice(start, end).trim() };
}
