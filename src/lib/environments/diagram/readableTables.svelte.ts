import { untrack } from 'svelte';
import { SvelteMap } from 'svelte/reactivity';
import { CARD, erNodeHeight, type TableNode } from './erDiagram';
import { overlaps, type Area } from './relationCurve';

function areaOf({ position: { x, y }, data }: TableNode): Area {
  return { left: x, top: y, right: x + CARD.width, bottom: y + erNodeHeight(data.columns.length) };
}

/**
 * Whether a table's columns are drawn, by its id. Those in sight are drawn at once, and those around them one in each
 * frame, before they come into sight: several in one frame would hold a movement up.
 */
export function createReadableTables(
  nodes: () => TableNode[],
  /** Null while nothing can be read. */
  view: () => { sight: Area; surroundings: Area } | null
): ReadonlyMap<string, boolean> {
  const readable = new SvelteMap<string, boolean>();

  $effect.pre(() => {
    const all = nodes();
    const areas = view();
    if (!areas) return readable.clear();

    untrack(() => {
      for (const node of all)
        readable.set(node.id, overlaps(areas.sight, areaOf(node)) || readable.get(node.id) === true);
    });

    let frame = requestAnimationFrame(function changeNext() {
      const changing = all.filter(
        (node) => readable.get(node.id) !== overlaps(areas.surroundings, areaOf(node))
      );
      const next = changing.find(({ id }) => !readable.get(id)) ?? changing.at(0);
      if (!next) return;
      readable.set(next.id, !readable.get(next.id));
      frame = requestAnimationFrame(changeNext);
    });
    return () => cancelAnimationFrame(frame);
  });

  return readable;
}
