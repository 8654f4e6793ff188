import { flushSync } from 'svelte';
import { expect, it, onTestFinished } from 'vitest';
import type { TableNode } from './erDiagram';
import { createReadableTables } from './readableTables.svelte';

const table = (id: string, x: number): TableNode => ({
  id,
  type: 'table',
  position: { x, y: 0 },
  data: { table: id, columns: [] }
});
const around = (x: number, margin: number) => ({ left: x - margin, top: -1, right: x + margin, bottom: 1 });
const nextFrame = () => new Promise(requestAnimationFrame);

it('draws tables in sight at once, those around them one by one, and empties those that are far away', async () => {
  const tables = [table('here', 0), table('near', 500), table('next', 800), table('far', 5000)];
  let place = $state<number | null>(0);
  let readable!: ReadonlyMap<string, boolean>;
  const close = $effect.root(() => {
    readable = createReadableTables(
      () => tables,
      () => (place === null ? null : { sight: around(place, 100), surroundings: around(place, 1000) })
    );
  });
  onTestFinished(close);
  const drawn = () => tables.map(({ id }) => id).filter((id) => readable.get(id));

  flushSync();
  expect(drawn()).toEqual(['here']);
  await nextFrame();
  expect(drawn()).toEqual(['here', 'near']);
  await nextFrame();
  expect(drawn()).toEqual(['here', 'near', 'next']);

  place = 5000;
  flushSync();
  expect(drawn()).toContain('far');
  for (let frame = 0; frame < 3; frame++) await nextFrame();
  expect(drawn()).toEqual(['far']);

  place = null;
  flushSync();
  expect(drawn()).toEqual([]);
});
