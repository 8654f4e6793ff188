import { expect, test } from 'vitest';
import { createTable } from '../table';
import { addVirtualScroll } from '../plugins/addVirtualScroll.svelte';
import { finalizeAttributes, mergeAttributes } from './attributes';
import { STORE_DATA_ERROR } from './reactivity.svelte';

test('styles are merged member by member and written as text at the end', () => {
  const merged = mergeAttributes(
    { class: 'a', style: { color: 'red', top: 0 } },
    { class: 'b', style: { width: '40px' } }
  );
  expect(finalizeAttributes(merged)).toEqual({ class: 'b', style: 'color:red;top:0;width:40px' });
  expect(finalizeAttributes(mergeAttributes({ style: 'color:red' }, { id: 'x' }))).toEqual({
    id: 'x',
    style: ''
  });
  expect(mergeAttributes({ a: 1, b: 1 }, { b: 2 })).toEqual({ a: 1, b: 2 });
});

test('data and numbers may be plain, a getter or a box, never a store', () => {
  const items = [{ a: 1 }];
  for (const data of [items, () => items, { current: items }]) {
    expect(createTable(data).data()).toBe(items);
  }
  const store = Object.assign(() => items, { subscribe: () => () => {} });
  for (const data of [store, { subscribe: () => () => {} }, 5, null]) {
    expect(() => createTable(data as never)).toThrow(STORE_DATA_ERROR);
  }
  expect(() => addVirtualScroll({ totalRows: '12' as never })).toThrow(
    /^addVirtualScroll: totalRows must be/
  );
});
