import type { Token } from '../tokens';

/**
 * The number of each item of a list: that which was written where they rise, as in "2. 5. 9.", while "1. 1. 1." only
 * counts on.
 */
export function itemNumbers({
  start = 1,
  items = []
}: {
  start?: number;
  items?: readonly Token[];
}): number[] {
  const written = items.map(({ raw }) => Number.parseInt(raw, 10));
  const isRising = written.every((number, index) =>
    index === 0 ? number === start : number > written[index - 1]
  );
  return isRising ? written : items.map((_, index) => start + index);
}
