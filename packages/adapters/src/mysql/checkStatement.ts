import { AdapterError } from '../shared/adapterError.ts';

/**
 * One piece of MySQL text, by the server's own rules: a number and the null `\N` end before a following word
 * (`1.e5into` is `1.e5 into`), two dashes begin a comment only before a blank or control character (`1--1` is
 * arithmetic), and blanks beyond ASCII are letters.
 */
const TOKEN = new RegExp(
  [
    String.raw`(?<skip>[\x01-\x20]+|(?:#|--(?=[\x01-\x20\x7f]|$))[^\n]*|/\*(?!M?!)[^]*?\*/)`,
    String.raw`(?<text>'[^'\\]*(?:(?:\\[^]|'')[^'\\]*)*'|"[^"\\]*(?:(?:\\[^]|"")[^"\\]*)*")`,
    '`(?<name>[^`]*(?:``[^`]*)*)`',
    String.raw`(?<number>(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?|\\N)`,
    String.raw`(?<word>[\w$\x80-\uffff]+)`,
    '(?<sign>[^])'
  ].join('|'),
  'iy'
);

const READING = ['select', 'with', 'values', 'table', 'show', 'describe', 'desc', 'explain'];
const REFUSED_WORDS =
  / (into|outfile|dumpfile|update|delete|for share|lock in share|next value for|create (?:user|server)|processlist|(?:binlog|relaylog) (?:'' )?events|show (?:grants|engine \S+ status|explain|analyze)|for connection) /;
/** They lock, wait, draw numbers, run programs, or reach files and other servers. */
const REFUSED_FUNCTIONS = new RegExp(
  ' `?(load_file|get_lock|release_lock|release_all_locks|(master|source)_pos_wait|master_gtid_wait|benchmark' +
    '|wait_(for|until)_\\w+|nextval|setval|sys_exec|sys_eval|keyring_key_\\w+|group_replication_\\w+' +
    '|asynchronous_connection_failover_\\w+|audit_log_\\w+|version_tokens_\\w+|service_(get|release)_\\w+' +
    '|spider_\\w+|mroonga_command|(json|bson|jbin|bbin)_file|[jb]file_\\w+)`? \\('
);
/** The server's own databases hold the users' password hashes and other people's statements. */
const SERVERS_OWN = ['mysql', 'performance_schema', 'sys'];
/**
 * `sys` is also a likely name for a table of one's own, so there only what exists is refused. Reading a table
 * that ends in `_reset` sets the server's counts to zero.
 */
const REFUSED_RELATION = new RegExp(
  ' `?(?:(mysql|performance_schema)`? \\.|(sys)`? \\. `?(?:x\\$|host_summary|innodb_|io_|latest_file_io|memory_|metrics' +
    '|processlist|ps_|schema_|session|statement|user_summary|wait)[\\w$]*`?' +
    '|(processlist|query_cache_info|innodb_(?:trx|locks|cmp\\w*_reset))`?) '
);

/**
 * Looks at the words that the server will see, whatever comments, quotes and blanks stand between them.
 * Counts on a session in which backslashes escape and double quotes make texts.
 */
export async function checkStatement(text: string): Promise<string> {
  // The server lets it end a comment.
  if (text.includes('\0')) throw new AdapterError('refused_unparseable_sql:zero character');
  const { words, sql } = split(text);
  const first = /^[( ]*(\w*)/.exec(words)![1];
  if (!READING.includes(first))
    throw new AdapterError(`refused_non_read_statement:${first.toUpperCase() || 'empty'}`);

  const refused =
    REFUSED_WORDS.exec(words) ||
    (first !== 'show' && / (procedure) /.exec(words)) ||
    (['explain', 'describe', 'desc'].includes(first) && / (analyze) /.exec(words));
  if (refused)
    throw new AdapterError(`refused_write_keyword:${refused[1].toUpperCase()} (a name needs backquotes)`);
  const called = REFUSED_FUNCTIONS.exec(words);
  if (called) throw new AdapterError(`refused_function:${called[1]}`);
  const relation = REFUSED_RELATION.exec(words);
  if (relation) throw new AdapterError(`refused_relation:${relation[1] ?? relation[2] ?? relation[3]}`);

  return sql;
}

/** A statement in brackets is left alone: old servers take a limit behind them for the one inside. */
export async function limitRows(sql: string, rows: number): Promise<string> {
  const words = split(sql).words.trim().split(' ');
  let depth = 0;
  const outside = words.filter((word) => {
    if (word === '(') depth++;
    if (word === ')') depth--;
    return depth === 0;
  });
  const mayGrow = ['select', 'with'].includes(words[0]) && outside.includes('select');
  const hasLimit = ['limit', 'fetch', 'offset'].some((word) => outside.includes(word));
  return mayGrow && !hasLimit ? `${sql}\nlimit ${rows}` : sql;
}

/** The statement without what surrounds it, and its words in small letters, one blank around each. */
function split(text: string): { words: string; sql: string } {
  let words = ' ';
  let start = -1;
  let end = text.length;
  TOKEN.lastIndex = 0;
  for (let match; TOKEN.lastIndex < text.length && (match = TOKEN.exec(text));) {
    const { skip, text: quoted, name, sign } = match.groups!;
    if (skip !== undefined) continue;
    if (sign === ';') {
      if (start >= 0) end = Math.min(end, match.index);
      continue;
    }
    if (end < text.length) throw new AdapterError('refused_multi_statement_sql');
    if (sign && /['"`]/.test(sign)) throw new AdapterError('refused_unparseable_sql:unclosed quote');
    // What is left of a comment here is one that the server runs, or one without an end.
    if (sign === '/' && text[match.index + 1] === '*') throw new AdapterError('refused_executable_comment');
    if (start < 0) start = match.index;
    const word =
      quoted !== undefined ? "''" : name !== undefined ? `\`${name.replace(/\s/g, '_')}\`` : match[0];
    words += `${fold(word)} `;
  }
  return { words, sql: text.slice(Math.max(start, 0), end).trim() };
}

/** Small letters as the server makes them: it takes `İ` for an `i` in the names of its own tables. */
const fold = (word: string) => word.replaceAll('\u0130', 'i').toLowerCase();

export const isServersOwn = (database: string): boolean => SERVERS_OWN.includes(fold(database));
