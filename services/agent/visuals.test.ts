import { expect, it } from 'vitest';
import { drawChart } from './visuals.ts';

it.each([
  [
    ['2025-01-01T00:00:00.000Z', '2025-02-01T00:00:00Z'],
    ['2025-01-01', '2025-02-01']
  ],
  [
    ['2025-01-01T00:00:00Z', '2025-01-01T06:00:00Z'],
    ['2025-01-01T00:00:00Z', '2025-01-01T06:00:00Z']
  ]
])('names days as days and moments as moments: %j', (moments, names) => {
  const records = moments.map((moment, sold) => ({ moment, sold }));
  const chart = drawChart({ title: 'Sold', x: 'moment', y: ['sold'], type: 'line' }, records);
  expect(chart).toMatchObject({ data: names.map((moment, sold) => ({ moment, sold })) });
});
