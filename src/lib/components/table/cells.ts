/** In pixels, of a row whose texts stand in one line. */
export const ROW_HEIGHT = 32;

/** Looks that the cells of all tables share. */
export const GUTTER = 'px-2.5 py-1.5 text-end align-top font-normal text-muted-foreground select-none';

/** Figures stand at the right in every language, since only then their digits are in line. */
export const alignment = (figures: boolean): string => (figures ? 'text-right tabular-nums' : 'text-start');

/** For a row with an `after:bg-…`, painted over it: its own background would end with its last cell. */
export const PAINTED = 'relative after:pointer-events-none after:absolute after:inset-0';

const SHADED = `${PAINTED} after:bg-hover`;

/** What a row carries for its place in the whole table, counted from 0. Every second one is shaded. */
export const rowAttributes = (index: number) => ({
  'data-row-index': index,
  'aria-rowindex': index + 2,
  class: index % 2 === 1 ? SHADED : undefined
});

/** The width of the column of row numbers, in characters. */
export const gutterWidth = (total: number): number => Math.max(2, String(total).length);
