import { drawnText } from '$lib/utils/drawnText';
import { toJson } from '$lib/utils/json';

const MOST_VALUES = 1000;
const MOST_LEVELS = 40;
const MOST_SIGNS = 200_000;

/** Each level is set in by two more signs: thousands of them would be millions. */
const MOST_INDENTED_LEVELS = 200;

/** How many levels a value has, as far as they matter here. */
function isDeep(value: unknown): boolean {
  let level = [value];
  for (let depth = 0; level.length > 0; depth++) {
    if (depth > MOST_INDENTED_LEVELS) return true;
    level = level.flatMap((entry) => (typeof entry === 'object' && entry ? Object.values(entry) : []));
  }
  return false;
}

/** What stands in the place of a tree that doesn't fit. */
export const treeText = (value: unknown): string => toJson(value, isDeep(value) ? undefined : 2);

/** Whether a value can stand in a tree that is open from the start, without holding up the window. */
export function fitsOpenTree(value: unknown): boolean {
  const waiting = [{ value, level: 0 }];
  let count = 0;
  let signs = 0;
  while (waiting.length > 0) {
    const entry = waiting.pop()!;
    if (typeof entry.value === 'string') signs += drawnText(entry.value).length;
    if (++count > MOST_VALUES || entry.level > MOST_LEVELS || signs > MOST_SIGNS) return false;
    if (typeof entry.value !== 'object' || entry.value === null) continue;
    for (const [key, value] of Object.entries(entry.value)) {
      signs += key.length;
      waiting.push({ value, level: entry.level + 1 });
    }
  }
  return true;
}
