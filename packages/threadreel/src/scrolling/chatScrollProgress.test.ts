import { expect, test } from 'vitest';
import { ChatScrollProgressPreserver } from './chatScrollProgress';

/** A position in a list that can scroll by `maxScroll`. */
const at = (scrollTop: number, maxScroll: number) => ({
  scrollTop,
  scrollHeight: maxScroll + 500,
  clientHeight: 500
});

test('growth doesn’t throw back who scrolls down, and shrinking doesn’t throw forward who scrolls up', () => {
  const down = new ChatScrollProgressPreserver();
  down.recordScrollIntent('down', at(1800, 2000), 0);
  expect(down.getPreservationTarget(at(1800, 3000), 100)).toBe(2700);
  expect(down.getPreservationTarget(at(2699.5, 3000), 100)).toBe(null);
  expect(down.getPreservationTarget(at(0, 0), 100)).toBe(null);

  const up = new ChatScrollProgressPreserver();
  up.recordScrollIntent('up', at(1000, 2000), 0);
  expect(up.getPreservationTarget(at(1000, 1000), 100)).toBe(500);
  expect(up.getPreservationTarget(at(1000, 3000), 100)).toBe(null);
});

test('further input goes on from the furthest place that was reached', () => {
  const preserver = new ChatScrollProgressPreserver();
  preserver.recordScrollIntent('down', at(1000, 2000), 0);
  preserver.recordUserScroll(1000, at(1200, 2000), 10);
  preserver.recordScrollIntent('down', at(1200, 4000), 20);
  expect(preserver.getPreservationTarget(at(1200, 4000), 30)).toBe(2400);
  preserver.recordScrollIntent('up', at(1200, 4000), 40);
  expect(preserver.getPreservationTarget(at(1200, 4000), 50)).toBe(null);
  expect(preserver.getActiveDirection(50)).toBe('up');
});

test('an answer that keeps growing stops moving the view a moment after the last input', () => {
  const preserver = new ChatScrollProgressPreserver();
  preserver.recordScrollIntent('down', at(1000, 2000), 0);
  let position = at(1000, 2000);
  for (let now = 0; now <= 2000; now += 100) {
    position = at(position.scrollTop, position.scrollHeight - 500 + 100);
    const target = preserver.getPreservationTarget(position, now);
    expect(target !== null).toBe(now <= 700);
    if (target === null) continue;
    position = { ...position, scrollTop: target };
    preserver.commitAdjustment(position);
  }
  expect(preserver.isActive(2000)).toBe(false);
});
