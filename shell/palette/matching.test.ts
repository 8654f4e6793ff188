import { expect, it } from 'vitest';
import { findMatches } from './matching';

const entries = [
  ['Revenue by category', 'Wholesale'],
  ['Category managers'],
  ['Our best customers', 'Wholesale'],
  ['أكثر العملاء شراءً'],
  ['Café orders'],
  ['New conversation…'],
  ['New conversation'],
  ['Constant gardening of every text at rather great length']
].map((texts, index) => ({ id: `c0ffee${index}`, texts }));
const found = (search: string) => findMatches(entries, search).map(({ texts }) => texts[0]);

it.each<[string, string[]]>([
  ['cate', ['Category managers', 'Revenue by category']],
  ['whole best', ['Our best customers']],
  ['cafe', ['Café orders']],
  ['العملاء', ['أكثر العملاء شراءً']],
  ['rvnue', ['Revenue by category']],
  ['cat', ['Category managers', 'Revenue by category']],
  ['c0ffee2', ['Our best customers']],
  ['nothing like it', []],
  // The one that stands first, of two that are called alike.
  ['new con', ['New conversation…', 'New conversation']]
])('"%s" finds %j', (search, titles) => expect(found(search)).toEqual(titles));

it('leaves everything in its order while nothing is searched for', () => {
  expect(findMatches(entries, '  ')).toBe(entries);
});
