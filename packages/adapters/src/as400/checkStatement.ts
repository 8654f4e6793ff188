import { AdapterError } from '../shared/adapterError.ts';
import { BUILT_IN, TAKES_BRACKET } from './words.ts';

/** One piece of text. Comments end at the first end sign: the server may nest them, so it never sees any. */
const TOKEN = new RegExp(
  [
    String.raw`(?<skip>\s+|--[^\n]*|/\*[^]*?\*/)`,
    `(?<text>'[^']*(?:''[^']*)*')`,
    `(?<name>"[^"]*(?:""[^"]*)*")`,
    String.raw`(?<number>(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?)`,
    String.raw`(?<word>[\p{L}\p{M}\p{N}_$#@]+)`,
    '(?<sign>[^])'
  ].join('|'),
  'iuy'
);

interface Token {
  kind: 'text' | 'name' | 'number' | 'word' | 'sign';
  /** Words and names in capitals, as the server folds them. */
  value: string;
}

const READING = ['SELECT', 'WITH', 'VALUES'];
/** A statement that reads can change rows inside, lock them, or draw the next number of a sequence. */
const REFUSED_WORDS = / (INTO|UPDATE|DELETE|MERGE|(?:FINAL|OLD|NEW) TABLE|NEXT VALUE|NEXTVAL|USE AND KEEP) /;
/**
 * The services of the system read files, other jobs and their statements, and more come with each update; in
 * QSYS2 only the catalogue's own tables are open, without the statements that it keeps.
 */
const REFUSED_RELATION =
  / (?:(QSYS2) \. (?!SYS(?!PACKAGESTMT|PROGRAMSTMT))|(SYSTOOLS|SYSPROC|SYSIBMADM) \. )(\S+) (?!\()/;
const SYSTEM_SCHEMAS = ['SYSIBM', 'QSYS2', 'SYSTOOLS'];

/**
 * Nothing on the server ends a function that writes, and some run commands, so only those of the language itself
 * may be called. Answers the statement without comments.
 */
export async function checkStatement(text: string): Promise<string> {
  const { tokens, sql } = split(text);
  const first = tokens.find(({ value }) => value !== '(')?.value ?? '';
  const joined = (hidden: Token['kind'][]) =>
    ` ${tokens.map(({ kind, value }) => (hidden.includes(kind) ? "''" : value)).join(' ')} `;
  if (!READING.includes(first)) throw new AdapterError(`refused_non_read_statement:${first || 'empty'}`);

  const refused = REFUSED_WORDS.exec(joined(['text', 'name']));
  if (refused) throw new AdapterError(`refused_write_keyword:${refused[1]} (a name needs double quotes)`);
  const relation = REFUSED_RELATION.exec(joined(['text']));
  if (relation) throw new AdapterError(`refused_relation:${relation[1] ?? relation[2]}.${relation[3]}`);
  tokens.forEach((_, index) => {
    const called = calledFunction(tokens, index);
    if (called)
      throw new AdapterError(`refused_function:${called} (only the functions of the language can be called)`);
  });
  return sql;
}

function split(text: string): { tokens: Token[]; sql: string } {
  const tokens: Token[] = [];
  let sql = '';
  let isOver = false;
  TOKEN.lastIndex = 0;
  for (let match; TOKEN.lastIndex < text.length && (match = TOKEN.exec(text));) {
    const { skip, text: quoted, name, number, word, sign } = match.groups!;
    if (skip !== undefined) {
      sql += /^[-/]/.test(skip) ? ' ' : skip;
      continue;
    }
    if (sign === ';') {
      isOver ||= tokens.length > 0;
      continue;
    }
    if (isOver) throw new AdapterError('refused_multi_statement_sql');
    if (sign === '/' && text[match.index + 1] === '*')
      throw new AdapterError('refused_unparseable_sql:unclosed comment');
    // What stands in braces is for the driver, which would rewrite it.
    if (sign && !/[-+*/%|<>=!¬^.,:()[\]]/.test(sign))
      throw new AdapterError(`refused_unparseable_sql:${sign} (a name needs double quotes)`);
    sql += match[0];
    if (quoted !== undefined) tokens.push({ kind: 'text', value: quoted });
    else if (name !== undefined)
      tokens.push({ kind: 'name', value: fold(name.slice(1, -1)).replace(/\s/g, '_') });
    else if (number !== undefined) tokens.push({ kind: 'number', value: number });
    else if (word !== undefined) tokens.push({ kind: 'word', value: fold(word) });
    else tokens.push({ kind: 'sign', value: sign });
  }
  return { tokens, sql: sql.trim() };
}

/** More letters than the server folds, so that none of its words can hide behind a look-alike. */
const fold = (word: string) => word.normalize('NFKC').toUpperCase().replaceAll('\u0130', 'I');

/** The name of a function that is called here and isn't one of the language. */
function calledFunction(tokens: Token[], index: number): string | null {
  const { kind, value } = tokens[index];
  if ((kind !== 'word' && kind !== 'name') || tokens[index + 1]?.value !== '(') return null;
  const { kind: kindBefore, value: before } = tokens[index - 1] ?? {};
  if (before === '.') {
    const schema = tokens[index - 2]?.value;
    return SYSTEM_SCHEMAS.includes(schema) && BUILT_IN.has(value) ? null : `${schema}.${value}`;
  }
  // Behind these stand the names of a type or a table, with its size or columns.
  if (kindBefore !== 'name' && (before === 'AS' || before === ')')) return null;
  if (BUILT_IN.has(value) || (kind === 'word' && TAKES_BRACKET.has(value))) return null;
  return isNamedTable(tokens, index + 1) ? null : value;
}

/** Whether the bracket holds the columns of a table that is defined here: `with totals (a, b) as (…`. */
function isNamedTable(tokens: Token[], open: number): boolean {
  let close = open;
  for (let depth = 0; close < tokens.length; close++) {
    if (tokens[close].kind !== 'sign') continue;
    if (tokens[close].value === '(') depth++;
    if (tokens[close].value === ')' && --depth === 0) break;
  }
  return tokens[close + 1]?.value === 'AS' && tokens[close + 2]?.value === '(';
}
