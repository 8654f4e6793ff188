import { parseConnectionUri } from '@halcyr/connection-uri';

const HIDDEN = '[hidden]';
const PASSWORD_OPTION = /\b(?:pwd|password)=([^;&\s]+)/gi;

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

/** Removes what a database repeats of the statement, which may hold customers' data: for logs, not for the agent. */
export function redactStatement(text: string, statement: string): string {
  if (!statement.trim()) return text;
  const hideQuote = (quote: string, mark: string, content: string) =>
    statement.includes(content) ? `${mark}${HIDDEN}${mark}` : quote;
  return (
    text
      .replaceAll(statement.trim(), HIDDEN)
      // The repeated piece may hold quotes itself, so the widest one goes first.
      .replace(/(["'`])(.+)\1/gs, hideQuote)
      .replace(/(["'`])(.+?)\1/gs, hideQuote)
  );
}

function takeApart(uri: string): { secrets: string[]; names: string[] } {
  const options = [...uri.matchAll(PASSWORD_OPTION)].map(([, value]) => value);
  try {
    if (uri.trimStart().startsWith('{')) {
      const { private_key: key = '', private_key_id: keyId = '' } = JSON.parse(uri).credentials ?? {};
      return { secrets: [key, JSON.stringify(key).slice(1, -1), keyId], names: [] };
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
  return new RegExp(start + secret.replace(/[\\^$.*+?()[\]{}|/-]/g, '\\$&') + end, 'g');
}
