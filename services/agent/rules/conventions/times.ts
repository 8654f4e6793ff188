import type { Column, Table } from '../../catalogue.ts';
import type { Place } from '../mentions.ts';
import { remember } from './columns.ts';

/** When something took place, from when to when it lasts, by when it is due, and when it was done. */

/** A birth, a limit, an end or a later change: none of them is the time of the row itself. */
const OTHER_TIME =
  /birth|born|\b(dob|died|death|last|next|planned|promised|expected|login|seen|updated?|modified|modification|changed|edited|due|expir\w+|valid|deadline|required|left|retired|discontinued|end(s|ed)?|deleted)\b/;

/** What happens to a row later on. */
export const LATER = /\b(cancelled|closed|paid|returned|shipped|delivered|solved|resolved)\b/;

const TAKES_PLACE = /^(scheduled|held|performed|start(s|ed)?)_?(at|on|for|date|time)$/i;

/** "Visit date" of a visit, or "night": its own time, beside which "booked on" only tells when that was written down. */
export const isOwnTime = ({ meaning }: Table, column: Column): boolean =>
  /^(date|day|night)$/.test(column.meaning) || column.meaning === `${meaning} date`;

/** Whether every row has it, or nearly every one. */
const isEverywhere = ({ facts, isNullable }: Column): boolean => (facts ? facts.filled > 0.9 : !isNullable);

/** When what a row is about took place, else when it was written down. What only some rows know is the time of none. */
export const dateOf = remember((table): string | undefined => {
  const all = table.columns.filter(({ kind, meaning }) => kind === 'date' && !OTHER_TIME.test(meaning));
  const dates = all.some(isEverywhere) ? all.filter(isEverywhere) : all;
  const first = dates.find(({ meaning }) => !LATER.test(meaning)) ?? dates[0];
  const held = dates.find(({ name }) => TAKES_PLACE.test(name));
  return (held ?? dates.find((column) => isOwnTime(table, column)) ?? first)?.name;
});

/** When a thing was built. */
export const yearOf = (table: Table): string | undefined =>
  table.columns.find(
    ({ kind, meaning }) =>
      kind === 'number' && /^((built|model|production) )?year( (built|made))?$/.test(meaning)
  )?.name;

/** Lessons and the like, of which many go by one name. */
export const isOccasion = (table: Table): boolean =>
  table.columns.some(({ name, type }) => TAKES_PLACE.test(name) && /time/.test(type));

/** What tells the age of people. */
export const bornOf = (table: Table): string | undefined =>
  table.columns.find(({ kind, meaning }) => kind === 'date' && /birth|born|\bdob\b/.test(meaning))?.name;

/** What somebody has for a while, until it is cancelled. */
const isLasting = ({ meaning }: Table): boolean =>
  /\b(subscription|membership|contract|policy|lease)$/.test(meaning);

/** When somebody left, or a thing was taken out of use. */
export const endOf = remember((table): Column | undefined => {
  const ends = isLasting(table)
    ? /^(cancelled|terminated|left)/i
    : /employee$/.test(table.meaning)
      ? /^(left|leave|leaving|end|exit|terminat|until|to$|out$)/i
      : /^(left|retired|resigned|departed|scrapped|died)/i;
  return table.columns.find(({ name, kind, isNullable }) => kind === 'date' && isNullable && ends.test(name));
});

/** Until when something holds: a contract, a warranty, a card. */
export const isExpiry = ({ kind, name }: Column): boolean =>
  kind === 'date' && /expir|until|valid_?(to|thru)|renewal|^end/i.test(name);

/** From when to when something goes on, as a season, an exhibition or a guest's stay does. */
export function spanOf(table: Table): { start: Column; end: Column } | null {
  const find = (wanted: RegExp) =>
    table.columns.find(({ kind, name }) => kind === 'date' && wanted.test(name));
  const start = find(/^(start|open|begin|from|valid_?from|check_?in|arrival)/i);
  const end = find(/^(end|clos|until|valid_?(to|until)|check_?out|departure)/i);
  // A guest arrives before he departs, and a flight after that.
  return start && end && table.columns.indexOf(start) < table.columns.indexOf(end) ? { start, end } : null;
}

/** By when something is to be done, and when it was. */
export const dueOf = remember((table): { due: Column; done: Column } | null => {
  const find = (wanted: RegExp) =>
    table.columns.find(({ name, kind }) => kind === 'date' && wanted.test(name));
  const due = find(/^(due|promised|deadline|expected|required|planned)/i);
  const done = doneOf(table);
  return due && done ? { due, done } : null;
});

/** When something was done with a row, by the word for doing it: "solve", "delivery", "pay". */
export const endedBy = (table: Table, deed: string): Column | undefined => {
  const stem = deed.replace(/(e|ed|y|ing)$/, '').replace(/^pa$/, 'paid');
  return table.columns.find(
    ({ kind, isNullable, meaning }) =>
      kind === 'date' && isNullable && stem.length > 3 && !OTHER_TIME.test(meaning) && meaning.includes(stem)
  );
};

/** From when to when a row is under way: until something was done, or until it was over. */
export function lastsOf(table: Table, deed?: string): [from: Column, to: Column] | null {
  const span = spanOf(table);
  const from = span?.start ?? table.columns.find(({ name }) => name === dateOf(table));
  const to = (deed && endedBy(table, deed)) || span?.end || doneOf(table);
  // What is told in days or minutes already needs no two moments.
  const isTold = table.columns.some(
    ({ kind, meaning }) => kind === 'number' && /\b(length|duration|minute|hour|day|night)\b/.test(meaning)
  );
  return from && to && from !== to && (deed || !isTold) ? [from, to] : null;
}

/** When what is to be done with a row was: a repair is received first, and a delivery at last. */
export const doneOf = remember((table): Column | undefined => {
  const ends = [
    /^(paid|returned|delivered|shipped|finished|completed|closed|resolved|solved)/i,
    /^received/i
  ];
  return ends
    .map((wanted) =>
      table.columns.find(({ name, kind, isNullable }) => kind === 'date' && isNullable && wanted.test(name))
    )
    .find(Boolean);
});

/** When something was done that is to be done for every row. */
export const isDoneOn = ({ table, column }: Place): boolean => column === doneOf(table);
