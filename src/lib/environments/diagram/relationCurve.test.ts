import { expect, it } from 'vitest';
import { partWithin, relationCurve } from './relationCurve';

it('leaves the card on the side where the other one is', () => {
  const [start, , , end] = relationCurve({ x: 244, y: 0 }, { x: 396, y: 50 });
  expect([start.x, end.x]).toEqual([244, 396]);
  const [back, reach, , there] = relationCurve({ x: 1244, y: 0 }, { x: 96, y: 50 });
  expect([back.x, there.x]).toEqual([1244 - 248, 96 + 248]);
  expect(reach.x).toBeLessThan(back.x);
});

it('cuts a long line down to what is seen of it', () => {
  const curve = relationCurve({ x: 0, y: 0 }, { x: 400, y: 40_000 });
  const part = partWithin(curve, { left: -500, top: 20_000, right: 900, bottom: 21_000 })!;
  expect(part[0].y).toBeLessThanOrEqual(20_000);
  expect(part[0].y).toBeGreaterThan(18_000);
  expect(part[3].y).toBeGreaterThanOrEqual(21_000);
  expect(part[3].y).toBeLessThan(23_000);
  expect(partWithin(curve, { left: 1000, top: 0, right: 2000, bottom: 40_000 })).toBeNull();
  const whole = partWithin(curve, { left: -500, top: -500, right: 900, bottom: 41_000 })!;
  expect([whole[0], whole[3]]).toEqual([curve[0], curve[3]]);
});
