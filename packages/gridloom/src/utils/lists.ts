export function getCounter<T>(items: Iterable<T>): Map<T, number> {
  const counter = new Map<T, number>();
  for (const item of items) counter.set(item, (counter.get(item) ?? 0) + 1);
  return counter;
}

/** What occurs more than once, in the order of first appearance. */
export const getDuplicates = <T>(items: Iterable<T>): T[] =>
  [...getCounter(items)].filter(([, count]) => count > 1).map(([item]) => item);

export const arrayEquals = <T>(a: readonly T[], b: readonly T[]): boolean =>
  a.length === b.length && a.every((item, index) => item === b[index]);

export const sum = (numbers: readonly number[]): number =>
  numbers.reduce((total, number) => total + number, 0);

export const nonUndefined = <T>(value: T | undefined): value is T => value !== undefined;
