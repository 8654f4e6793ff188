const MOST_VALUES = 1000;
const MOST_LEVELS = 40;

/** Whether a value can stand in a tree that is open from the start, without holding up the window. */
export function fitsOpenTree(value: unknown): boolean {
  const waiting = [{ value, level: 0 }];
  let count = 0;
  while (waiting.length > 0) {
    const entry = waiting.pop()!;
    if (++count > MOST_VALUES || entry.level > MOST_LEVELS) return false;
    if (typeof entry.value !== 'object' || entry.value === null) continue;
    for (const member of Object.values(entry.value)) waiting.push({ value: member, level: entry.level + 1 });
  }
  return true;
}
