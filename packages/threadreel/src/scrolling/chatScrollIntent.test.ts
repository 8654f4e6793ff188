import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ChatScrollIntent, getKeyDirection, getTouchDirection } from './chatScrollIntent';
import { windowClock } from './listClock';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('input after input is one scroll, which ends a moment after the last', () => {
  const calls: string[] = [];
  const intent = new ChatScrollIntent(
    { onIntentStart: () => calls.push(`start ${intent.isActive}`), onIntentEnd: () => calls.push('end') },
    windowClock
  );
  intent.mark();
  vi.advanceTimersByTime(100);
  intent.mark();
  vi.advanceTimersByTime(149);
  expect(calls).toEqual(['start true']);
  vi.advanceTimersByTime(1);
  expect(calls).toEqual(['start true', 'end']);

  intent.destroy();
  expect(calls).toHaveLength(2);
  intent.mark();
  intent.destroy();
  vi.runAllTimers();
  expect(calls).toEqual(['start true', 'end', 'start true', 'end']);
});

test.each([
  [' ', true, 'up'],
  [' ', false, 'down'],
  ['Home', false, 'up'],
  ['End', true, 'down'],
  ['a', false, null]
])('the key "%s" with shift %s scrolls %s', (key, shiftKey, direction) => {
  expect(getKeyDirection({ key, shiftKey })).toBe(direction);
});

test('a finger that moves up scrolls down', () => {
  expect(getTouchDirection(300, 200)).toBe('down');
  expect(getTouchDirection(200, 300)).toBe('up');
  expect(getTouchDirection(null, 200)).toBe(null);
});
