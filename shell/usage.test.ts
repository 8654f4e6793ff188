import { expect, it } from 'vitest';
import { formatSpend, usageFigures, WINDOW_VALUES, windowLabel, ytdDays } from './usage';

it.each([
  ['2027-01-01T00:00:00Z', 1],
  ['2028-12-31T23:59:59Z', 366]
])('counts the days of the year until %s, today included', (now, days) => {
  expect(ytdDays(Date.parse(now))).toBe(days);
});

it('names each period', () => {
  expect(WINDOW_VALUES.map(windowLabel)).toEqual([
    'Last 7 days',
    'Last 14 days',
    'Last 30 days',
    'Last 3 months',
    'Last 6 months',
    'Last year',
    'Year to date'
  ]);
});

it('averages over the days that the backend has counted', () => {
  const totals = { totalTokens: 1000, totalCostUsd: 0.012, days: 3 };
  expect(usageFigures(totals, 'total')).toEqual({ tokens: 1000, cost: 0.012 });
  expect(usageFigures(totals, 'average')).toEqual({ tokens: 333, cost: 0.004 });
  expect(usageFigures({ ...totals, days: 0 }, 'average')).toEqual({ tokens: 0, cost: 0 });
});

it.each([
  [0.004, '$0.0040'],
  [0.01, '$0.01'],
  [-1, '$0.00'],
  [NaN, '$0.00']
])('writes a spend of %d as %s', (amount, text) => {
  expect(formatSpend(amount)).toBe(text);
});
