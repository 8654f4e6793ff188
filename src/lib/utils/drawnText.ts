/** Nobody reads further in a cell, and a text of many megabytes would freeze the window. */
const LONGEST = 10_000;

export const drawnText = (text: string): string =>
  text.length > LONGEST ? `${text.slice(0, LONGEST)}…` : text;
