/*
 * Checks the arithmetic behind dragging with plain numbers, without an element or a pointer:
 * elastic per side, bounds, pixel offsets, the joined transform and the pan velocity. Most cases
 * are table rows of inputs followed by the expected result.
 */
import { describe, expect, test } from 'vitest';
import {
  addPixelOffset,
  composeDragTransform,
  constrainFromStart,
  constrainWithElastic,
  splitDragElastic
} from './dragMath';
import { computePanVelocity } from './pan';

// In the last row 2 is clamped to 1, and the missing `bottom` counts as 0.
test.each([
  [undefined, 0.35, 0.35],
  [true, 0.35, 0.35],
  [false, 0, 0],
  [0.5, 0.5, 0.5],
  [{ left: 2 }, 1, 0]
])('elastic %j gives %s to the left and %s below', (elastic, left, bottom) => {
  const split = splitDragElastic(elastic);
  expect([split.x.min, split.y.max]).toEqual([left, bottom]);
});

// Bounds are -100 to 100 and half the excess counts. 300 gives 100 + 200 / 2 = 200, while 190
// begun at 150 gives 150 + 40 / 2 = 170, measured from the start and not the bound.
test.each([
  ['within the bounds', 50, 0, 50],
  ['beyond them', 300, 0, 200],
  ['further out from where it already was', 190, 150, 170],
  ['back from there', 120, 150, 120],
  ['out on the other side', -300, 150, -200],
  ['and from below', -190, -150, -170]
])('a drag %s', (_, value, start, drawn) => {
  const half = { min: 0.5, max: 0.5 };
  expect(constrainFromStart(value, start, { min: -100, max: 100 }, half)).toBe(drawn);
});

test('without elastic the bounds hold', () =>
  expect([-300, 7, 300].map((value) => constrainWithElastic(value, { min: -100, max: 100 }))).toEqual([
    -100, 7, 100
  ]));

test.each([
  [undefined, 5],
  ['0px', 5],
  [10, 15],
  ['10px', '15px'],
  ['-50%', 'calc(-50% + 5px)']
])('%j and five pixels make %j', (base, sum) => expect(addPixelOffset(base, 5)).toBe(sum));

test('the author’s transform follows the drag, and its perspective leads', () => {
  expect(composeDragTransform({ x: 5 }, 'rotate(3deg)  perspective(9px) scale(2)')).toBe(
    'perspective(9px) translateX(5px) rotate(3deg) scale(2)'
  );
  expect(composeDragTransform({ x: 0 }, '')).toBe('');
});

// The window is 100 ms. In the third case the entry at 150 is exactly 100 ms old and not past it,
// so the one at 100 is used: 30 px in 0.15 s make 200.
describe('the speed of a pointer', () => {
  const path = (...points: [x: number, timestamp: number][]) =>
    computePanVelocity(
      points.map(([x, timestamp]) => ({ x, y: 0, timestamp })),
      0.1
    ).x;

  test.each([
    ['nothing before it moves', [[0, 0]], 0],
    [
      'nothing within no time',
      [
        [0, 5],
        [9, 5]
      ],
      0
    ],
    [
      'that of the last tenth of a second',
      [
        [0, 0],
        [50, 100],
        [60, 150],
        [80, 250]
      ],
      200
    ],
    [
      'without the rest at the start',
      [
        [0, 0],
        [0, 250],
        [50, 300]
      ],
      1000
    ]
  ] as [string, [number, number][], number][])('is %s', (_, points, speed) =>
    expect(path(...points)).toBe(speed)
  );
});
