import { expect, test } from 'vitest';
import { distinctNames } from './columns.ts';

test('each column gets a name that no other has, however many share one', () => {
  expect(distinctNames(['id', 'ID', 'id_2', '', 'id'])).toEqual(['id', 'ID_3', 'id_2', 'column', 'id_4']);
  expect(new Set(distinctNames(new Array(100_000).fill('id'))).size).toBe(100_000);
});
