import { AdapterError } from '../shared/adapterError.ts';
import { firstKeyword } from '../shared/statements.ts';

const FORBIDDEN_KEYWORDS_RE =
  /\b(insert|update|delete|merge|truncate|drop|alter|create|grant|revoke|exec|execute|into|sp_executesql)\b/i;

/**
 * The text without what surrounds it, when it only reads. Two layers that share nothing look at it, since the server
 * has no read-only mode: one at its words as the server sees them, one at the bare text, where a word in a
 * comment or a text counts too. The agent can rephrase; a missed write can't be undone.
 */
export function validateReadOnlySql(rawSql: unknown): string {
  if (typeof rawSql !== 'string' || !rawSql.trim()) throw new AdapterError('missing_sql');
  const sql = cleanSql(rawSql);
  if (!sql) throw new AdapterError('refused_non_read_statement:empty');
  const withoutComments = checkWords(sql);
  checkPieces(withoutComments);
  const forbidden = FORBIDDEN_KEYWORDS_RE.exec(sql);
  if (forbidden) throw new AdapterError(`refused_write_keyword:${forbidden[1].toUpperCase()}`);
  return sql;
}

/** Looks at each run of blanks once only: from every place in a long one it would take minutes. */
const cleanSql = (sql: string) => sql.replace(/^[\s;]+/, '').replace(/(?<![\s;])[\s;]+$/, '');

/** Every statement must begin as a read; a semicolon in a text ends one here as well. */
function checkPieces(sql: string): void {
  const pieces = sql.split(';').filter((piece) => piece.trim());
  const keywordOf = (piece: string) => firstKeyword(piece.replace(/^[\s(]+/, ''));
  for (const keyword of pieces.length ? pieces.map(keywordOf) : [null])
    if (keyword !== 'SELECT' && keyword !== 'WITH')
      throw new AdapterError(`refused_non_read_statement:${keyword ?? 'empty'}`);
}

/**
 * One piece of T-SQL. A number must end before a word begins: the server reads `1into` as `1 into`, and nobody can
 * say for sure where it would part `1exec`.
 */
const TOKEN = new RegExp(
  [
    String.raw`(?<blank>\s+)`,
    String.raw`(?<comment>--[^\n]*)`,
    String.raw`(?<text>'[^']*(?:''[^']*)*'(?!'))`,
    String.raw`(?<name>\[[^\]]*(?:\]\][^\]]*)*\](?!\])|"[^"]*(?:""[^"]*)*"(?!"))`,
    String.raw`(?<number>(?:0x[\da-f]*|(?:\d+(?:\.\d*)?|\.\d+)(?:e[+-]?\d+)?)(?![\p{L}\d_]))`,
    String.raw`(?<word>[\p{L}_][\p{L}\p{M}\p{N}_]*)`,
    String.raw`(?<sign>[^])`
  ].join('|'),
  'iuy'
);

/** Writes that name their table. */
const AUTHORITY =
  / (insert|update|delete|merge(?! join| union)) (?:top \( \S+ \) (?:percent )?)?(?:into |from )?("?[\p{L}_]\S*(?: \. \S+)*) /u;
/**
 * What begins a statement, which needs no semicolon before it, and hints that lock. Such a word is a name only in
 * brackets, where it isn't found.
 */
const REFUSED_WORDS = new RegExp(
  ' (shutdown|kill|reconfigure|deny|backup|restore|commit|rollback|checkpoint|revert|dbcc|set|setuser|waitfor|begin|save' +
    '|declare|add|bulk|dump|load|open|close|deallocate|print|raiserror|return|goto|if|while|readtext|writetext|updatetext' +
    '|trigger|(?<=\\{ (?:\\? = )?)call|end conversation|use(?! hint| plan)|(?<! rows? )fetch|next value for' +
    '|tablockx?|xlock|updlock|holdlock|repeatableread|serializable) '
);
/** They run SQL on other servers, read files, the log of all changes or password hashes. */
const REFUSED_FUNCTIONS =
  / "?(openquery|openrowset|opendatasource|loginproperty|certprivatekey|fn_(?:xe_\w+|trace_\w+|get_audit_file\w*|get_sql|(?:full_|dump_)?dblog)|dm_os_(?:file_exists|enumerate_\w+))"? \(/;
/** They hold password hashes, or what other people run now or by plan. */
const REFUSED_RELATIONS =
  / "?(sql_logins|sysx?logins|linked_logins|remote_logins|sysremotelogins|sysprocesses|syscacheobjects|sysjobsteps(?:logs)?|query_store_(?:query_text|plan)|dm_(?:exec|tran|xe|pdw)_\w+|dm_os_(?:waiting_tasks|ring_buffers))"? /;

/** Looks at the words that the server will see, and answers the text without its comments. */
function checkWords(sql: string): string {
  const { words, withoutComments } = split(sql);
  const [, kind, place] = AUTHORITY.exec(words) ?? [];
  if (kind) {
    const table = place.replaceAll('"', '').split(' . ').slice(-2).join('.');
    throw new AdapterError(`refused_non_read_authority:${kind}:${table}`);
  }
  const word = REFUSED_WORDS.exec(words);
  if (word) throw new AdapterError(`refused_write_keyword:${word[1].toUpperCase()}`);
  const names = fold(words);
  const called = REFUSED_FUNCTIONS.exec(names);
  if (called) throw new AdapterError(`refused_function:${called[1]}`);
  const relation = REFUSED_RELATIONS.exec(names);
  if (relation) throw new AdapterError(`refused_relation:${relation[1]}`);
  return withoutComments;
}

/**
 * The server finds a name by the rules of its sorting order, for which wide letters, and often accents, make no
 * difference, and letters that it doesn't know are not there.
 */
const fold = (words: string) => words.normalize('NFKD').replace(/[^\0-\x7f]+/g, '');

/** The words in small letters, one blank around each. */
function split(sql: string): { words: string; withoutComments: string } {
  const refuse = (reason: string) => new AdapterError(`refused_unparseable_sql:${reason}`);
  let words = ' ';
  let withoutComments = '';
  TOKEN.lastIndex = 0;
  for (let match; TOKEN.lastIndex < sql.length && (match = TOKEN.exec(sql));) {
    const { blank, comment, text, name, sign } = match.groups!;
    if (comment !== undefined || (sign === '/' && sql[match.index + 1] === '*')) {
      // Whether these end a line is the server's secret.
      if (comment && /[\r\v\f\x85\u2028\u2029](?!$)/.test(comment)) throw refuse('line break in a comment');
      if (comment === undefined) TOKEN.lastIndex = endOfComment(sql, match.index);
      if (TOKEN.lastIndex < 0) throw refuse('unclosed comment');
      withoutComments += ' ';
      continue;
    }
    withoutComments += match[0];
    if (blank !== undefined) continue;
    if (sign === '\0') throw refuse('zero character');
    if (sign && /['"[]/.test(sign)) throw refuse('unclosed quote');
    if (sign && /\d/.test(sign)) throw refuse('a blank is missing after a number');
    const word = text ? "''" : name ? `"${name.slice(1, -1).replace(/\s/g, '_')}"` : match[0];
    words += `${word.toLowerCase()} `;
  }
  return { words, withoutComments };
}

/** Comments may hold comments; -1 for one without an end. */
function endOfComment(sql: string, start: number): number {
  const marks = /\/\*|\*\//g;
  marks.lastIndex = start;
  let depth = 0;
  for (let mark; (mark = marks.exec(sql));) {
    depth += mark[0] === '/*' ? 1 : -1;
    if (depth === 0) return marks.lastIndex;
  }
  return -1;
}
