import { diffExtractSchemas, type ColumnDescriptor } from '@halcyr/shared/extracts';
import { expect, test } from 'vitest';
import { deltaEmphasis, isOverCompareRowCap, numericDelta, resolveComparePair } from './compare';

test.each([
  ['the version in view and the one before', { versionCount: 3, viewingIndex: 2 }, [1, 2]],
  ['the first version with itself', { versionCount: 3, viewingIndex: 0 }, [0, 0]],
  ['what was chosen', { versionCount: 3, viewingIndex: 2, baseIndex: 2, targetIndex: 0 }, [2, 0]],
  [
    'the versions that are left of those chosen',
    { versionCount: 2, viewingIndex: 1, baseIndex: 5, targetIndex: -1 },
    [1, 0]
  ],
  ['nothing where there is nothing', { versionCount: 0, viewingIndex: -1 }, [-1, -1]]
])('compares %s', (_, versions, [base, target]) => {
  expect(resolveComparePair(versions)).toEqual({ base, target });
});

test('a version of more than 10,000 rows is too long for a comparison by rows', () => {
  const [full, over] = [{ rowCount: 10_000 }, { rowCount: 10_001 }];
  expect([isOverCompareRowCap(full, full), isOverCompareRowCap(full, over)]).toEqual([false, true]);
  expect([isOverCompareRowCap(over, undefined), isOverCompareRowCap(null, over)]).toEqual([false, false]);
});

test.each<[unknown, unknown, number | null]>([
  [100, 150, 50],
  [150, 100, -33.333],
  [-2081, -1688, 18.885],
  [0, 5, null],
  [5, 5, null],
  ['4', 5, null],
  [1, Infinity, null],
  [NaN, 1, null]
])('from %j to %j is a change of %j percent', (before, after, percent) => {
  const direction = Number(percent) > 0 ? 'up' : 'down';
  expect(numericDelta(before, after)).toEqual(
    percent === null ? null : { percent: expect.closeTo(percent, 3), direction }
  );
});

test('a change stands out by its size, whichever way it goes', () => {
  expect([0.99, 1, -9.99, 10, -25].map(deltaEmphasis)).toEqual([
    'subtle',
    'normal',
    'normal',
    'strong',
    'strong'
  ]);
});

test('a column that changed its type is neither new nor gone', () => {
  const columns = (text: string) =>
    text.split(' ').map((column) => {
      const [key, type] = column.split(':');
      return { key, type } as ColumnDescriptor;
    });
  const older = { columns: columns('id:integer old:date total:integer'), rowCount: 10 };
  const newer = { columns: columns('new:string total:unknown id:integer new:date'), rowCount: 4 };
  expect(diffExtractSchemas(older, newer)).toEqual({
    addedColumns: columns('new:date'),
    removedColumns: columns('old:date'),
    retypedColumns: [{ key: 'total', from: 'integer', to: 'unknown' }],
    rowCountDelta: -6,
    identical: false
  });
  const reordered = { ...older, columns: older.columns.toReversed() };
  expect(diffExtractSchemas(older, reordered)).toMatchObject({ identical: true });
});
