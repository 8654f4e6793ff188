import { SvelteMap } from 'svelte/reactivity';

export interface FigureRoom {
  /** Of the columns, in characters: what was measured, and what figures have needed since. */
  readonly widths: number[];
  /** To be told of each figure that is drawn. */
  add(column: number, figure: string): void;
}

/** Lets a column grow when a figure comes that has no room: the beginning of one reads as a smaller one. */
export function createFigureRoom(
  keys: () => readonly string[],
  measured: () => readonly number[]
): FigureRoom {
  const longest = new SvelteMap<string, number>();
  const widths = $derived(
    measured().map((width, column) => Math.max(width, longest.get(keys()[column]) ?? 0))
  );
  return {
    get widths() {
      return widths;
    },
    add(column, { length }) {
      if (length <= widths[column]) return;
      const key = keys()[column];
      // What is drawn right now can't change the widths that it is drawn by.
      queueMicrotask(() => {
        if (length > (longest.get(key) ?? 0)) longest.set(key, length);
      });
    }
  };
}
