import { describe, expect, test } from 'vitest';
import { DataColumn, DisplayColumn, GroupColumn, type Column } from '../columns/columns';
import type { HeaderCell } from './headerCells';
import { getHeaderRows } from './headerRows';

const data = (id: string) => new DataColumn({ id, header: id });
const group = (header: string, ...columns: Column[]) => new GroupColumn({ header, columns });

/** A cell as its label (`·` for a filler), the columns it covers, and where it starts. */
const shown = (cell: HeaderCell) => {
  const label = cell.label === ' ' ? '·' : String(cell.label);
  return `${label}${cell.isGroup() ? cell.id : ''}@${cell.colstart}+${cell.colspan}`;
};
const headers = (columns: Column[], order?: string[]) =>
  getHeaderRows(columns, order).map((row) => row.cells.map(shown).join(' '));

const nameAndAge = [group('Name', data('first'), data('last')), data('age')];

describe('header rows', () => {
  test.each<[string, Column[], string[] | undefined, string[]]>([
    ['nothing', [], undefined, []],
    ['as defined', nameAndAge, [], ['Name[first,last]@0+2 ·[age]@2+1', 'first@0+1 last@1+1 age@2+1']],
    [
      'a hidden member narrows its group',
      nameAndAge,
      ['age', 'first'],
      ['·[age]@0+1 Name[first]@1+1', 'age@0+1 first@1+1']
    ],
    [
      'members that are parted have a header each',
      nameAndAge,
      ['last', 'age', 'first'],
      ['Name[last]@0+1 ·[age]@1+1 Name[first]@2+1', 'last@0+1 age@1+1 first@2+1']
    ],
    ['an unknown column leaves its place free', nameAndAge, ['gone', 'age'], ['·[age]@1+1', 'age@1+1']],
    [
      'groups of unequal height stand on the bottom row',
      [data('a'), group('Outer', group('Inner', data('b')), data('c')), data('d')],
      undefined,
      [
        '·[a]@0+1 Outer[b,c]@1+2 ·[d]@3+1',
        '·[a]@0+1 Inner[b]@1+1 ·[c]@2+1 ·[d]@3+1',
        'a@0+1 b@1+1 c@2+1 d@3+1'
      ]
    ]
  ])('%s', (_, columns, order, expected) => {
    expect(headers(columns, order)).toEqual(expected);
  });

  test('a group without columns has no place', () => {
    expect(() => getHeaderRows([group('Empty')])).toThrow(/is out of bounds/);
  });
});

test('a column is known by its id, its accessor or its header', () => {
  const cell = () => 'x';
  expect(new DataColumn({ id: 'own', accessor: 'key', header: 'Head' }).id).toBe('own');
  expect(new DataColumn<{ key: 1 }>({ accessor: 'key', header: 'Head' }).id).toBe('key');
  expect(new DataColumn({ accessor: () => 1, header: 'Head' }).id).toBe('Head');
  expect(new DisplayColumn({ header: 'Head', cell }).id).toBe('Head');
  expect(() => new DataColumn({ accessor: () => 1 })).toThrow(
    'A column id, string accessor, or header is required'
  );
});
