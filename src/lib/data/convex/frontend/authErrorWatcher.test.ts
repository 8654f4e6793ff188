import { expect, it, vi } from 'vitest';
import { createAuthErrorWatcher } from './authErrorWatcher';

it('checks the session three times a minute at most', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const recheck = vi.fn();
  let now = 0;
  const watch = createAuthErrorWatcher(recheck, () => now);
  const refused = new Error('Not authenticated');

  watch(undefined);
  watch(new Error('Server Error'));
  expect(recheck).not.toHaveBeenCalled();

  for (now of [0, 1000, 2000, 3000]) watch(refused);
  expect(recheck).toHaveBeenCalledTimes(3);
  expect(warn.mock.lastCall?.join(' ')).toContain('persists after 3 refresh attempts');
  now = 61_000;
  watch(refused);
  expect(recheck).toHaveBeenCalledTimes(4);
});
