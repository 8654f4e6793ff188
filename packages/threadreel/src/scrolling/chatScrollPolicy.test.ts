import { expect, test } from 'vitest';
import { nextUpwardTravel, resolveFollowBottom, type FollowBottomInputs } from './chatScrollPolicy';

/** A scroll event of a list that ends at 1000 px, and follows the bottom. */
function follow(from: number, to: number, more: Partial<FollowBottomInputs> = {}) {
  const event: FollowBottomInputs = {
    userScrolling: true,
    preservingLayout: false,
    landedOnClampBoundary: to <= 0 || to >= 999,
    previousScrollTop: from,
    scrollTop: to,
    atBottom: to >= 952,
    wasFollowingBottom: true,
    movedUp: to < from,
    followBottomThresholdPx: 48,
    upwardTravelPx: 0,
    ...more
  };
  const { nextFollowingBottom, shouldScheduleSnapToBottom } = resolveFollowBottom({
    ...event,
    upwardTravelPx: nextUpwardTravel(event)
  });
  return `${nextFollowingBottom ? 'follows' : 'stays'}${shouldScheduleSnapToBottom ? ', snaps' : ''}`;
}

const forced = { userScrolling: false, preservingLayout: true };

test.each([
  ['a small move up', follow(1000, 960), 'follows'],
  ['a larger one', follow(1000, 940), 'stays'],
  ['small ones that add up', follow(940, 930, { upwardTravelPx: 45 }), 'stays'],
  ['a small one above an answer that just grew', follow(900, 890), 'follows, snaps'],
  ['a jump to the top that the layout forced', follow(900, 0, forced), 'follows, snaps'],
  ['the same by the user', follow(900, 0, { ...forced, userScrolling: true }), 'stays'],
  ['coming down to the bottom', follow(900, 960, { wasFollowingBottom: false }), 'follows'],
  ['moving up near the bottom without following', follow(990, 960, { wasFollowingBottom: false }), 'stays'],
  ['moving down further up', follow(100, 200, { wasFollowingBottom: false }), 'stays']
])('%s', (_, outcome, expected) => {
  expect(outcome).toBe(expected);
});
