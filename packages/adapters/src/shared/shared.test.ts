import { describe, expect, it, test } from 'vitest';
import {
  assertRecordsWithinCap,
  clampLimit,
  firstKeyword,
  formatDurationMs,
  hasMultipleStatements,
  mapWithConcurrency,
  resolveReadSql
} from './index.ts';

test.each([
  [0, '0ms'],
  [999.4, '999ms'],
  [1000, '1.0s'],
  [45_000, '45.0s'],
  [-1, ''],
  [NaN, '']
])('%d milliseconds read "%s"', (ms, text) => expect(formatDurationMs(ms)).toBe(text));

test.each([
  [5000, 1000],
  [0, 1],
  [2.7, 2],
  [Infinity, 1000],
  [undefined, 100],
  ['7', 100],
  [NaN, 100]
])('a limit of %s becomes %d', (limit, clamped) => expect(clampLimit(limit)).toBe(clamped));

test('statements', () => {
  expect(firstKeyword(' ;\n select 1')).toBe('SELECT');
  expect(firstKeyword(' ; ')).toBeNull();
  expect(hasMultipleStatements('select 1; select 2')).toBe(true);
  expect(hasMultipleStatements('select 1')).toBe(false);
  expect(resolveReadSql({ operation: 'explain', explainSql: 'a', sql: 'b' })).toBe('a');
  expect(resolveReadSql({ operation: 'explain', sql: 'b' })).toBe('b');
  expect(resolveReadSql({ explainSql: 'a', sql: 'b' })).toBe('b');
});

test('records are measured in bytes, not letters', () => {
  const records = [{ text: 'é'.repeat(410_000) }];
  expect(() => assertRecordsWithinCap(records, 'shop', 'Try less.')).toThrow(
    'payload_too_large: 820013 bytes exceeds 819200 cap (database=shop, returned=1). Try less.'
  );
  expect(() => assertRecordsWithinCap(records.slice(1), 'shop', '')).not.toThrow();
});

describe('mapWithConcurrency', () => {
  it('keeps the order and the width', async () => {
    let running = 0;
    let most = 0;
    const results = await mapWithConcurrency([3, 1, 2, 0], 2, async (item) => {
      most = Math.max(most, ++running);
      for (let turn = 0; turn < item; turn++) await null;
      running--;
      return item * 2;
    });
    expect(results).toEqual([6, 2, 4, 0]);
    expect(most).toBe(2);
  });

  it('fails with the first failure and starts nothing more', async () => {
    const started: number[] = [];
    const result = mapWithConcurrency([1, 2, 3], 1, async (item) => {
      started.push(item);
      if (item === 2) throw new Error('two');
    });
    await expect(result).rejects.toThrow('two');
    expect(started).toEqual([1, 2]);
  });
});
