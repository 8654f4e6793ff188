import { parseConnectionUri, parseOdbcString } from '@halcyr/connection-uri';

const HIDDEN = '[hidden]';
const PASSWORD_OPTION = /\b(?:pwd|password)=(\{(?:[^}]|\}\})*\}|[^;&\s]+)/gi;
/** What is quoted may hold quotes itself or be cut off, so the widest piece counts; "doesn't" has none. */
const QUOTED = /(?<!\w)(["'`])(?:.+\1(?!\w)|.+$)/gs;

/**
 * Removes the connection string with its password and keys from a driver's message. Host, port, user and database
 * stay: they tell what went wrong.
 */
export function redactSecrets(text: string, uri: string): string {
  const { secrets, names } = takeApart(uri);
  let redacted = text;
  for (const secret of [uri, ...secrets]) {
    // Hiding a password that is also a name would only give it away.
    if (secret && !names.includes(secret)) redacted = redacted.replace(wholeWord(secret), HIDDEN);
  }
  return redacted;
}

/**
 * Removes what a database repeats of the statement and of its rows, which are customers' data: for logs and reports,
 * not for the agent. Databases put it in quotes, as they do names; only those that the address holds stay.
 */
export function redactData(text: string, statements: string[], uri: string): string {
  const names = takeApart(uri).names.filter(Boolean).map(escapePattern).join('|') || '(?!)';
  return statements
    .reduce((rest, statement) => rest.replaceAll(statement.trim(), HIDDEN), text)
    .split(new RegExp(`(["'\`](?:${names})["'\`])`))
    .map((piece, index) => (index % 2 ? piece : piece.replace(QUOTED, `$1${HIDDEN}$1`)))
    .join('');
}

function takeApart(uri: string): { secrets: string[]; names: string[] } {
  const options = [...uri.matchAll(PASSWORD_OPTION)].map(([, value]) => value);
  try {
    if (uri.trimStart().startsWith('{')) {
      const { private_key: key = '', private_key_id: keyId = '' } = JSON.parse(uri).credentials ?? {};
      return { secrets: [key, JSON.stringify(key).slice(1, -1), keyId], names: [] };
    }
    if (!uri.includes('://')) {
      const odbc = parseOdbcString(uri);
      const values = (...keys: string[]) => keys.map((key) => odbc.get(key) ?? '');
      return {
        secrets: [...values('pwd', 'password'), ...options],
        names: values('uid', 'user', 'user id', 'system', 'server', 'hostname', 'database')
      };
    }
    const { url, username, password, hostname, database } = parseConnectionUri(uri);
    const written = [password, url.password, encodeURIComponent(password)];
    return { secrets: [...written, ...options], names: [username, hostname, database] };
  } catch {
    return { secrets: options, names: [] };
  }
}

/** A short password such as "test" must not tear other words apart. */
function wholeWord(secret: string): RegExp {
  const start = /^\w/.test(secret) ? '(?<!\\w)' : '';
  const end = /\w$/.test(secret) ? '(?!\\w)' : '';
  return new RegExp(start + escapePattern(secret) + end, 'g');
}

const escapePattern = (text: string) => text.replace(/[\\^$.*+?()[\]{}|/-]/g, '\\$&');
