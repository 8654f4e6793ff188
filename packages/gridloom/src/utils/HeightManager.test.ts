import { describe, expect, test } from 'vitest';
import { HeightManager } from './HeightManager';
import { resolveAlignedOffset, type ScrollAlign } from './scrollAlign';

const CAP = 16_000_000;

describe('measured heights', () => {
  const ids = ['0', '1', '2', '3'];

  test('rows that were not measured count at the average of those that were', () => {
    const heights = new HeightManager(40);
    expect(heights.getTotalHeight(ids)).toBe(160);
    expect(heights.setHeight('1', 20)).toBe(true);
    expect(heights.setHeight('1', 20)).toBe(false);
    expect(heights.getTotalHeight(ids)).toBe(80);
    heights.setHeight('0', 60);
    expect(heights.getOffsetForIndex(ids, 2)).toBe(80);
    expect(heights.getTotalHeight(ids)).toBe(160);
    heights.remove('0');
    expect([heights.size, heights.getAverageHeight()]).toEqual([1, 20]);
  });

  test.each([
    { top: 0, height: 80, range: [0, 2], what: 'a row that begins at the lower edge is out' },
    { top: 40, height: 40, range: [1, 2], what: 'a row that ends at the upper edge is above' },
    { top: 30, height: 60, range: [0, 3], what: 'rows that are cut are in' },
    { top: -50, height: 40, range: [0, 1], what: 'what lies above the first row shows nothing' },
    { top: 0, height: 0, range: [0, 0], what: 'no height' },
    { top: 500, height: 40, range: [4, 4], what: 'beyond the end' }
  ])('in view at $top, $height high: $what', ({ top, height, range: [start, end] }) => {
    expect(new HeightManager(40).getViewportRange(ids, top, height)).toEqual({ start, end });
  });
});

describe('a dataset of one row height', () => {
  const heights = new HeightManager(32);

  test('below the cap one pixel stands for one', () => {
    expect(heights.getSparseLayout(1000, 6416, 384, 6, CAP)).toEqual({
      totalHeight: 32_000,
      ratio: 1,
      rowHeight: 32,
      anchorIndex: 200,
      anchorOffset: 6400,
      viewport: { start: 200, end: 213 },
      start: 194,
      end: 219
    });
  });

  test.each([1_000_000, 50_000_000, 2_000_000_000])('%i rows can be scrolled to the last', (total) => {
    const layout = heights.getSparseLayout(total, CAP, 384, 6, CAP);
    expect(layout.totalHeight).toBe(CAP);
    expect(layout.viewport.end).toBe(total);
    const lastBottom = layout.anchorOffset + (total - layout.anchorIndex) * 32;
    expect(lastBottom).toBeCloseTo(CAP, 3);
  });

  test('a row comes to the top where its position says', () => {
    for (const index of [0, 1, 499_999, 700_001]) {
      const top = heights.getSparseScrollTopForIndex(1_000_000, index, 384, CAP);
      expect(heights.getSparseNaturalScrollTop(1_000_000, top, 384, CAP)).toBeCloseTo(index * 32, 3);
    }
  });

  test('nothing to show', () => {
    expect(heights.getSparseLayout(0, 50, 384, 6, CAP)).toMatchObject({ totalHeight: 0, start: 0, end: 0 });
    expect(heights.getSparseScrollTopForIndex(0, 5, 384, CAP)).toBe(0);
  });
});

test.each<[ScrollAlign, number, number | null]>([
  ['start', 500, 500],
  ['center', 500, 435],
  ['end', 500, 370],
  ['auto', 120, null],
  ['auto', 90, 90],
  ['auto', 280, 150]
])('a row asked to the %s at %i', (align, rowStart, top) => {
  // A row of 30 px, a viewport that shows 100 to 260.
  expect(resolveAlignedOffset(align, rowStart, 30, 160, 100)).toBe(top);
});
