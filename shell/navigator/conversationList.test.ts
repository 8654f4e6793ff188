import { expect, it } from 'vitest';
import { CONNECTING_PRESENCE } from '$lib/connections/environmentPresence';
import { listConversations, type EnvironmentEntry } from './conversationList';

const environments = [
  ['sales', 'Sales'],
  ['stock', 'Warehouse stock']
].map(([_id, name]) => ({
  connectionList: { _id, name },
  presence: CONNECTING_PRESENCE,
  unavailableReason: null
})) as EnvironmentEntry[];

const rows = [
  { _id: 'old', _creationTime: 1, connectionListId: 'sales', name: 'Margins' },
  { _id: 'twin b', _creationTime: 5, connectionListId: 'stock', name: 'Reorder' },
  { _id: 'twin a', _creationTime: 5, connectionListId: 'stock' },
  { _id: 'pinned', _creationTime: 2, connectionListId: 'sales', name: 'مبيعات', isPinned: true },
  { _id: 'done', _creationTime: 9, connectionListId: 'sales', name: 'Closed books', settledAt: 1 },
  { _id: 'foreign', _creationTime: 9, connectionListId: 'not followed', name: 'Sales' }
];

it.each([
  ['everything that is followed', null, '', ['pinned', 'twin a', 'twin b', 'old'], ['done']],
  ['one environment', 'stock', '', ['twin a', 'twin b'], []],
  [
    "all of an environment that bears the searched name, whatever the rows' own",
    null,
    'stock',
    ['twin a', 'twin b'],
    []
  ],
  ['rows by their name', null, 'مبيع', ['pinned'], []],
  ['rows by their recap', null, 'forecast', ['old'], []],
  ['settled matches too', null, 'books', [], ['done']],
  ['no placeholder names', null, 'new conv', [], []],
  ['matches within the scope only', 'stock', 'margins', [], []]
])('lists %s', (_, scopeId, term, active, settled) => {
  const recaps = new Map([['old', 'a forecast of margins']]);
  const found = listConversations(rows, environments, { scopeId, term, recaps });
  expect(found.active.map(({ conv }) => conv._id)).toEqual(active);
  expect(found.settled.map(({ conv }) => conv._id)).toEqual(settled);
});
