import { expect, test } from 'vitest';
import { TailRemovalHeightCarry } from './tailRemovalHeightCarry';

const heights: Record<string, number> = { c: 300, known: 50 };
const NOTHING = {
  carriedHeights: [],
  reserveHeight: 0,
  shouldClearReserve: false,
  shouldSnapAfterClear: false
};

/** What each list of ids, one after the other, brings about. */
function observeAll(lists: string[], canCarryTailRemoval = true) {
  const carry = new TailRemovalHeightCarry();
  return lists.map((ids) =>
    carry.observe({
      currentIds: ids.split(' '),
      getHeight: (id) => heights[id],
      estimatedHeight: 70,
      canCarryTailRemoval
    })
  );
}

test('the room of removed messages is kept, and handed to those that take their place', () => {
  expect(observeAll(['a b c', 'a', 'a', 'a x known y'])).toEqual([
    NOTHING,
    { ...NOTHING, reserveHeight: 370 },
    NOTHING,
    // `known` has a height of its own, and for `y` no room was left.
    { ...NOTHING, carriedHeights: [{ id: 'x', height: 70 }], shouldClearReserve: true }
  ]);
});

test('a list that changes otherwise gives the room up, and one that is being read keeps none', () => {
  const abandoned = { ...NOTHING, shouldClearReserve: true, shouldSnapAfterClear: true };
  expect(observeAll(['a b', 'a', 'z a'])[2]).toEqual(abandoned);
  expect(observeAll(['a b c', 'a b', 'a'])[2]).toEqual({ ...NOTHING, reserveHeight: 70 });
  expect(observeAll(['a b', 'a'], false)[1]).toEqual(NOTHING);
});
