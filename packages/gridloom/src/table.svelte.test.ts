/*
 * Checks the table from the outside: a view model is created from columns and its rows, attributes
 * and plugin states are compared with what is expected. The cases cover a bare table, rederiving
 * after a change, plugin order, hidden cells, awkward column ids and reuse by key. Two helpers
 * keep them short, one making columns whose id serves as accessor and header, the other rendering
 * rows to text.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { createTable, type Table } from './table';
import type { TablePlugin } from './types';

interface Person {
  first: string;
  age: number;
}
const PEOPLE: Person[] = [
  { first: 'Ada', age: 36 },
  { first: 'Grace', age: 85 }
];

const columnsOf = (table: Table<Person, any>, ...ids: (keyof Person)[]) =>
  table.createColumns(ids.map((id) => table.column({ accessor: id, header: id })));
/**
 * Renders the visible cells of each row and joins them with spaces, so one string shows both the
 * values and the column order.
 */
const texts = (rows: readonly { cells: { render(): unknown }[] }[]) =>
  rows.map((row) => row.cells.map((cell) => cell.render()).join(' '));

afterEach(() => vi.restoreAllMocks());

test('a table without plugins shows every column of every item', () => {
  const table = createTable(PEOPLE);
  const { current } = table.createViewModel(columnsOf(table, 'first', 'age'));
  expect(texts(current.pageRows)).toEqual(['Ada 36', 'Grace 85']);
  expect(current.tableAttrs).toEqual({ role: 'table' });
  expect(current.tableHeadAttrs).toEqual({});
  expect(current.tableBodyAttrs).toEqual({ role: 'rowgroup' });
  expect(current.headerRows[0].cells[1].current.attrs).toEqual({ role: 'columnheader', colspan: 1 });
  expect(() => columnsOf(table, 'age', 'first', 'age')).toThrow('Duplicate column ids not allowed: "age"');
});

test('only what depends on a change is derived again', () => {
  // Raw state reacts to reassignment and not to changes inside the array, which is why a whole new
  // array is assigned below.
  let people = $state.raw(PEOPLE);
  const table = createTable(() => people);
  // Gives the reactive code a scope outside a component; it lasts until `cleanup` is called.
  const cleanup = $effect.root(() => {
    const { current, _debug } = table.createViewModel(columnsOf(table, 'first'));
    expect(texts(current.rows)).toEqual(['Ada', 'Grace']);
    // Derived values are computed when read, so the head is read before and after the change.
    // Otherwise a count of 1 would not show that the first result was kept.
    void current.headerRows;
    people = [...PEOPLE, { first: 'Alan', age: 41 }];
    expect(texts(current.rows)).toEqual(['Ada', 'Grace', 'Alan']);
    void current.headerRows;
    // The rows ran for two people and again for three, while the head rows depend on nothing that
    // changed.
    expect(_debug.derivationCalls).toMatchObject({ injectedRows: 2, headerRows: 1 });
  });
  cleanup();
});

test('plugins act in their order, each on what those before it made', () => {
  const seen: Record<string, string[]> = {};
  const withPlugin = (change: (rows: any[]) => any[], color: string): TablePlugin<Person, string> =>
    function plugin({ pluginName, upstream, columnOptions }) {
      // While the plugins are being set up there are no rows upstream yet.
      expect(upstream.rows()).toEqual([]);
      return {
        pluginState: `${pluginName} ${columnOptions.first ?? 'unasked'}`,
        deriveFlatColumns: (columns) => () => [...columns()].reverse(),
        deriveRows: (rows) => () => {
          // Records the rows as they stand just before this plugin changes them.
          seen[pluginName] = texts(upstream.rows());
          return change(rows());
        },
        // Spreading what came before keeps the role, but `style` is replaced whole, so the later
        // plugin's blue wins.
        deriveTableAttrs: (attrs) => () => ({ ...attrs(), style: { color } }),
        hooks: {
          'tbody.tr': (row) => ({
            attrs: () => ({ role: 'option', style: { color }, id: `row-${row.id}` }),
            props: () => color
          })
        }
      };
    };
  const table = createTable(PEOPLE, {
    reverse: withPlugin((rows) => rows.toReversed(), 'red'),
    first: withPlugin((rows) => rows.slice(0, 1), 'blue')
  });
  const column = table.column({ accessor: 'first', plugins: { first: 'asked' }, header: 'first' });
  const { current, pluginStates } = table.createViewModel([column]);

  // Reversing gives Grace, Ada and the slice keeps Grace. Slicing first would have left Ada.
  expect(texts(current.rows)).toEqual(['Grace']);
  expect(seen).toEqual({ reverse: ['Ada', 'Grace'], first: ['Grace', 'Ada'] });
  expect(pluginStates).toEqual({ reverse: 'reverse unasked', first: 'first asked' });
  expect(current.tableAttrs).toEqual({ role: 'table', style: 'color:blue' });
  // The hook's role "option" loses to the row's own, while its id gets through: "row-1", as Grace
  // is the second item and reversing doesn't renumber rows.
  expect(current.rows[0].current.attrs).toEqual({ role: 'row', style: 'color:blue', id: 'row-1' });
  // Props stay apart under each plugin's name, unlike attributes, which are merged.
  expect(current.rows[0].current.props).toEqual({ reverse: 'red', first: 'blue' });
});

test('cells that a plugin hides are reachable, but only visible ones know the table', () => {
  const hide: TablePlugin<Person> = () => ({ deriveFlatColumns: (all) => () => [all()[1]] });
  const table = createTable(PEOPLE, { hide });
  const label = table.display({ id: 'label', cell: (cell, state) => `${cell.id} of ${state.data().length}` });
  const [row] = table.createViewModel([label, ...columnsOf(table, 'age')]).current.rows;
  expect(texts([row])).toEqual(['36']);
  // The hidden cell must belong to the very row that is shown, not to the full row it was copied
  // from.
  expect(row.cellForId.label.row).toBe(row);
  // This label reads the table's state, which a hidden cell has not been given because binding
  // covers the visible cells.
  expect(() => row.cellForId.label.render()).toThrow('Missing `state` reference');

  const plain = createTable(PEOPLE);
  expect(texts(plain.createViewModel([label]).current.rows)).toEqual(['label of 2', 'label of 2']);
});

test('columns may have any name that data come with', () => {
  const table = createTable([{ x: 1 }]);
  // On an ordinary object the first two names would meet inherited members, and the empty id would
  // fail a plain truthiness check.
  const ids = ['__proto__', 'constructor', ''];
  const columns = ids.map((id) => table.column({ id, header: id, accessor: () => `<${id}>` }));
  const [row] = table.createViewModel(table.createColumns(columns)).current.rows;
  expect(texts([row])).toEqual(['<__proto__> <constructor> <>']);
});

test('a view model is kept under its key while the columns stay the same', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const table = createTable(PEOPLE);
  const build = (reuseKey: string | undefined, ...ids: (keyof Person)[]) =>
    table.createViewModel(columnsOf(table, ...ids), { reuseKey });
  const first = build('a', 'first', 'age');
  expect(build(undefined, 'first', 'age')).not.toBe(first);
  // The columns are created anew for each build, yet the same ids in the same order are enough to
  // get the kept model back.
  expect(build('a', 'first', 'age')).toBe(first);
  expect(warn).not.toHaveBeenCalled();
  // The same ids in another order count as different columns, so the model is replaced and a
  // warning is given.
  expect(build('a', 'age', 'first')).not.toBe(first);
  expect(warn).toHaveBeenCalledOnce();
  build('b', 'first', 'age');
  // The first model was replaced under its key and doesn't come back. This second change under "a"
  // adds no further warning, and neither did the new key "b".
  expect(build('a', 'first', 'age')).not.toBe(first);
  expect(warn).toHaveBeenCalledOnce();
});
