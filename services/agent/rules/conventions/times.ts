import type { Column, Table } from '../../catalogue.ts';
import type { Place } from '../mentions.ts';
import { isPeople } from '../lexicon.ts';
import { isCalled, momentOf, remember } from './columns.ts';

/** When something took place, from when to when it lasts, by when it is due, and when it was done. */

/** How the moments in the life of a row are usually called, without "on", "at", "date" and the like. */
const isStart = isCalled(`
  start, starts, started, begin, begins, began, open, opens, opened, opening, from, first, in, valid from, effective,
  effective from, inception, commencement, commences, check in, checkin, arrival, arrives, arrived, departs, embarkation,
  admission, admitted, move in, moved in
`);
const isEnd = isCalled(`
  end, ends, ended, ending, finish, finishes, close, closes, closed, closing, until, till, to, thru, through, last, out,
  valid until, valid till, valid to, valid thru, effective until, effective to, expiry, expires, expiration, check out,
  checkout, departure, departs, return, returns, discharge, discharged, disembarkation, move out, moved out
`);
const isDone = [
  isCalled(`
    paid, settled, returned, brought back, delivered, shipped, finished, completed, done, closed, resolved, solved,
    answered, achieved, fulfilled, filled, repaired, cleared, actual end, actual finish, actual completion, actual delivery,
    actual return
  `),
  isCalled('received, collected, picked up, arrived')
];
/** These may lie ahead, unless it is told apart when they should be. */
const isDoneBesideDue = isCalled(
  'delivery, payment, return, completion, finish, receipt, out, in, checkin, check in, checked in'
);

/** When somebody left, or a thing was taken out of use. */
const isLeaving = isCalled(`
  left, left service, retired, resigned, departed, scrapped, died, deceased, decommissioned, disposed, written off, lost,
  deactivated, out of service, out of service since, taken out of service, demolished, sunk
`);
const isClosing = isCalled('closed, closing, closure, closed down');
/** What is closed for good. A case that was closed is one all the same. */
const isPremises = ({ meaning }: Table): boolean =>
  /\b(branch|retail|store|depot|office|site|account|warehouse|location|station|club|restaurant|plant|outlet)$/.test(
    meaning
  );
const isLeavingWork = isCalled(`
  left, left service, leave, leaves, leaving, end, ended, ends, end of service, exit, terminated, termination, resigned,
  resignation, retired, retirement, dismissed, finish, finished, until, till, to, out, last, last working, signed off, employment end,
  employment ended, employment until, employed until, employed to, deactivated, archived, lost, churned, membership end, membership ended, member until, contract end, contract ended, contract until, died
`);
const isBreakingOff = isCalled(
  'cancelled, canceled, terminated, termination, left, churned, lapsed, surrendered, moved out'
);

const DUE =
  /^(due|deadline|promised|expected|required|needed|planned|target|estimated|payable|eta)\b(?!.*\bstart)|\b(by|due|deadline)$/;

/** A birth, a limit, an end or a later change: none of them is the time of the row itself. */
const OTHER_TIME =
  /birth|born|\b(dob|died|death|loss|last|next|planned|promised|expected|target|login|seen|updated?|modified|modification|changed|edited|due|payable|expir\w+|valid|by|until|before|till|deadline|required|left|retired|resigned|terminated|termination|decommissioned|scrapped|out of service|discontinued|end(s|ed)?|deleted)\b/;

/** What happens to a row later on. */
export const LATER = /\b(cancelled|closed|paid|returned|shipped|delivered|solved|resolved)\b/;

const TAKES_PLACE = /^(scheduled|held|performed|start(s|ed)?)_?(at|on|for|date|time)$/i;

/** "Visit date" of a visit, or "night": its own time, beside which "booked on" only tells when that was written down. */
export const isOwnTime = ({ meaning }: Table, column: Column): boolean =>
  /^(date|day|night)$/.test(column.meaning) || column.meaning === `${meaning} date`;

/** Whether every row has it, or nearly every one. */
const isEverywhere = ({ facts, isNullable }: Column): boolean => (facts ? facts.filled > 0.9 : !isNullable);

/** When what a row is about took place, else when it was written down. What only some rows know is the time of none. */
export const dateOf = remember((table): Column | undefined => {
  const all = table.columns.filter(({ kind, meaning }) => kind === 'date' && !OTHER_TIME.test(meaning));
  const dates = all.some(isEverywhere) ? all.filter(isEverywhere) : all;
  const done = doneOf(table);
  // Stays are of the day of arrival, whenever they were booked.
  const later = /\bstay$/.test(table.meaning) ? /^booked\b/ : LATER;
  const first = dates.find((column) => !later.test(column.meaning) && column !== done);
  const held = dates.find(({ name }) => TAKES_PLACE.test(name));
  const own = held ?? dates.find((column) => isOwnTime(table, column)) ?? first;
  // What is only known by when it should be done is of that day, whether it was or not. Money is of the day when it came.
  const isMoney = done !== undefined && /^(paid|payment|settled)$/.test(momentOf(done));
  const due = isMoney ? undefined : table.columns.find(isDue);
  return own ?? due ?? dates[0];
});

/** When a thing was built. */
export const yearOf = (table: Table): Column | undefined =>
  table.columns.find(
    ({ kind, meaning }) =>
      kind === 'number' && /^((built|model|production) )?year( (built|made))?$/.test(meaning)
  );

/** Lessons and the like, of which many go by one name. */
export const isOccasion = (table: Table): boolean =>
  table.columns.some(({ name, type }) => TAKES_PLACE.test(name) && /time/.test(type));

/** What tells the age of people. */
export const bornOf = (table: Table): Column | undefined =>
  table.columns.find(({ kind, meaning }) => kind === 'date' && /birth|born|\bdob\b/.test(meaning));

/** What somebody has for a while, until it is cancelled. */
export const isLasting = ({ meaning }: Table): boolean =>
  /\b(subscription|membership|contract|policy|lease)$/.test(meaning);

export const endOf = remember((table): Column | undefined => {
  const isOver = isLasting(table)
    ? isBreakingOff
    : isPremises(table)
      ? isClosing
      : isPeople(table.meaning) || table.columns.some(({ name }) => /^(hire|employ|salary|wage)/i.test(name))
        ? isLeavingWork
        : isLeaving;
  return table.columns.find((column) => column.isNullable && isOver(table, column));
});

/** An end may be written down before it comes, but nobody "left" tomorrow. */
export const isForeseen = (column: Column): boolean => !/(ed|left)$/.test(momentOf(column));

/** Until when something holds: a contract, a warranty, a card. */
export const isExpiry = ({ kind, name }: Column): boolean =>
  kind === 'date' && /expir|until|till$|valid_?(to|thru)|renew|best_?before|use_?by|^end/i.test(name);

/** From when to when something goes on, as a season, an exhibition or a guest's stay does. */
export const spanOf = remember((table): { start: Column; end: Column } | null => {
  const at = table.columns.findIndex((column) => isStart(table, column));
  // A guest arrives before he departs, and a flight after that.
  const end = table.columns.slice(at + 1).find((column) => isEnd(table, column));
  return at >= 0 && end ? { start: table.columns[at], end } : null;
});

export const isDue = ({ kind, name, meaning }: Column): boolean =>
  kind === 'date' && DUE.test(momentOf({ name, meaning }));

/** By when something is to be done, and when it was. */
export const dueOf = remember((table): { due: Column; done: Column } | null => {
  const due = table.columns.find(isDue);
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
  const from = span?.start ?? dateOf(table);
  const to = (deed && endedBy(table, deed)) || span?.end || doneOf(table);
  // What is told in days or minutes already needs no two moments.
  const isTold = table.columns.some(
    ({ kind, meaning }) => kind === 'number' && /\b(length$|(duration|minute|hour|day|night)\b)/.test(meaning)
  );
  return from && to && from !== to && (deed || !isTold) ? [from, to] : null;
}

/** When what is to be done with a row was: a repair is received first, and a delivery at last. */
export const doneOf = remember((table): Column | undefined => {
  const ends = table.columns.some(isDue) ? [...isDone, isDoneBesideDue] : isDone;
  return ends
    .map((isMeant) => table.columns.find((column) => column.isNullable && isMeant(table, column)))
    .find(Boolean);
});

/** When something was done that is to be done for every row. */
export const isDoneOn = ({ table, column }: Place): boolean => column === doneOf(table);
