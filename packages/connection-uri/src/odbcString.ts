const PART = /(?:([^=;]+)=\s*(\{(?:[^}]|\}\})*\}|[^;]*)[^;]*|[^;]*)(?:;|$)/gy;

/**
 * Takes an ODBC connection string apart, by its keywords in lower case. A value in braces may hold anything, a closing
 * brace twice. Of a repeated keyword the first counts, as for the drivers.
 */
export function parseOdbcString(text: string): Map<string, string> {
  const parts = new Map<string, string>();
  for (const [, keyword = '', value] of text.matchAll(PART)) {
    const key = keyword.trim().toLowerCase();
    if (key && !parts.has(key)) parts.set(key, unquote(value.trim()));
  }
  return parts;
}

export function writeOdbcString(parts: Iterable<readonly [keyword: string, value: string]>): string {
  return [...parts].map(([keyword, value]) => `${keyword}=${quote(value)}`).join(';');
}

const unquote = (value: string) =>
  /^\{.*\}$/s.test(value) ? value.slice(1, -1).replaceAll('}}', '}') : value;

const quote = (value: string) => (/[;{}=]|^\s|\s$/.test(value) ? `{${value.replaceAll('}', '}}')}}` : value);
