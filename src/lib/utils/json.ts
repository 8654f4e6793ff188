/** Null too for what is absent, empty or no JSON. */
export function parseJsonOrNull(text: string | null | undefined): unknown {
  if (!text) return null;
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

/** A JSON object, not a list. */
export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** JSON text, on lines of its own or in one; the upper levels of what is nested too deeply to be written. */
export function toJson(value: unknown, indent?: number): string {
  try {
    return JSON.stringify(value, null, indent);
  } catch {
    // Nested deeper than calls can be, or no JSON.
    return JSON.stringify(upTo(MOST_LEVELS, value), null, indent);
  }
}

const MOST_LEVELS = 200;

function upTo(levels: number, value: unknown): unknown {
  if (typeof value === 'bigint') return String(value);
  if (typeof value !== 'object' || value === null) return value;
  if (levels === 0) return '…';
  if (Array.isArray(value)) return value.map((entry) => upTo(levels - 1, entry));
  return Object.fromEntries(Object.entries(value).map(([key, entry]) => [key, upTo(levels - 1, entry)]));
}
