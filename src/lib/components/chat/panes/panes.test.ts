import { expect, it } from 'vitest';
import { updatePanes, type PaneEntry, type PaneSources } from './panes';

const snapshot = (id: string, epoch = 1) => ({ id, epoch }) as PaneEntry['snapshot'];
const parkedSize = { width: 700, height: 500 };

/** Shows one conversation after the other, each of them quiet. */
function visit(ids: string[], allowedIds: string[], last: Partial<PaneSources> = {}) {
  let entries: PaneEntry[] = [];
  let leftId: string | null = null;
  for (const [index, activeId] of ids.entries()) {
    const sources = {
      activeId,
      epoch: 1,
      allowedIds,
      current: snapshot(activeId),
      retainable: true,
      dropActive: false,
      ...(index === ids.length - 1 && last)
    };
    entries = updatePanes(entries, sources, leftId, () => parkedSize);
    leftId = activeId;
  }
  return entries.map((entry) => entry.snapshot.id + (entry.parkedSize ? ' parked' : ''));
}

it.each<[string, string[], string[], Partial<PaneSources>, string[]]>([
  ['parks what was left', ['a', 'b', 'a'], ['a', 'b'], {}, ['a', 'b parked']],
  ['drops what may no longer stay', ['a', 'b', 'c'], ['b', 'c'], {}, ['b parked', 'c']],
  ['waits for what is to be shown', ['a', 'b'], ['a', 'b'], { current: null }, ['a parked']],
  ['drops a conversation that is refused', ['a', 'a'], ['a'], { current: null, dropActive: true }, []],
  ['drops those of an earlier epoch', ['a', 'b'], ['a', 'b'], { epoch: 2, current: snapshot('b', 2) }, ['b']],
  [
    'keeps five at most',
    ['a', 'b', 'c', 'd', 'e', 'f'],
    ['e', 'd', 'c', 'b', 'a'],
    {},
    ['b parked', 'c parked', 'd parked', 'e parked', 'f']
  ]
])('%s', (_, ids, allowedIds, last, expected) => {
  expect(visit(ids, allowedIds, last)).toEqual(expected);
});
