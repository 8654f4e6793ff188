/**
 * The mark of an extension's tokenizer that reads only the source from its current position on and keeps no
 * state, so that the end of a growing text may be lexed by itself. It lies in the process-wide registry, for
 * extensions that share no code with this package.
 */
export const TAIL_WINDOW_SAFE = Symbol.for('inkflow.tailWindowSafe');

interface ExtensionRecord {
  extensions?: readonly object[] | null;
}

export function markTailWindowSafe(tokenizer: object): void {
  (tokenizer as Record<symbol, unknown>)[TAIL_WINDOW_SAFE] = true;
}

/** Marks every tokenizer of an extension and gives the extension back. */
export function tailWindowSafeExtension<T extends object>(extension: T): T {
  for (const entry of (extension as ExtensionRecord).extensions ?? []) {
    const { tokenizer } = entry as { tokenizer?: unknown };
    if (typeof tokenizer === 'function') markTailWindowSafe(tokenizer);
  }
  return extension;
}

export function isTailWindowSafe(value: unknown): boolean {
  return (
    typeof value === 'function' && (value as unknown as Record<symbol, unknown>)[TAIL_WINDOW_SAFE] === true
  );
}
