export type DotEnv = ReadonlyMap<string, string>;

function unquote(value: string): string {
  const quoted = value.length > 1 && /^(["']).*\1$/s.test(value);
  return quoted ? value.slice(1, -1) : value;
}

/** Reads the text of a `.env` file. Only whole lines are comments: a "#" behind a value belongs to it. */
export function parseEnv(text: string): DotEnv {
  const settings = new Map<string, string>();
  for (const line of text.split('\n').map((line) => line.trim())) {
    const equals = line.indexOf('=');
    if (line.startsWith('#') || equals < 0) continue;
    settings.set(line.slice(0, equals).trim(), unquote(line.slice(equals + 1).trim()));
  }
  return settings;
}
