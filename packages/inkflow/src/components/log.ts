const PREFIX = '[inkflow]';

export function warn(message: string): void {
  console.warn(`${PREFIX} ${message}`);
}

export function logError(message: string, error: unknown): void {
  console.error(`${PREFIX} ${message}`, error);
}
