import type { Schema, Table } from '../../catalogue.ts';
import { isPeople, isStaff } from '../lexicon.ts';
import type { Place } from '../mentions.ts';
import { nameOf } from './labels.ts';
import { isPlanned, isSpending, moneyOf } from './money.ts';
import { distance, findPath, pathsFrom } from './paths.ts';
import { dateOf, spanOf } from './times.ts';

/** What the rows of a table are: people, those who pay, what is done for them. */

/** Guests, who are there for a while, and once were. */
export const isStaying = (table: Table, { tables }: Schema): boolean =>
  isPayer(table) && tables.some((each) => each.belongsTo.includes(table) && spanOf(each) !== null);

/** When people are away: whoever is off on a day may have been since Monday. */
export const isAbsence = ({ meaning }: Table): boolean =>
  /\b(off|leave|absence|holiday|vacation|sick)( request| entry| record)?$/.test(meaning);

/** What is done with things or for people, who stay whose they are. */
export const isService = ({ meaning }: Table): boolean =>
  /\b(job|repair|service|rental|loan|booking|appointment|visit|treatment|lesson|session|trip|stay)$/.test(
    meaning
  );

export const isPayment = ({ meaning }: Table): boolean => /\bpayment$/.test(meaning);

/** Who delivers to us */
const isPaid = ({ meaning }: Table): boolean => /\b(supplier|vendor|farmer|grower|producer)$/.test(meaning);

/** Whom money comes from, and not those who work for it. */
export const isPayer = (table: Table): boolean =>
  /\b(customer|user|account|guest|patient|student|company|organization|donor|tenant|patron|subscriber|visitor|passenger|participant|family|household|resident)$/.test(
    table.meaning
  ) ||
  // Shops and the like may be one's own, unless they buy on credit.
  (table.columns.some(({ name }) => /^(credit_?)?limit$/i.test(name)) && !isPaid(table)) ||
  (isPerson(table) &&
    !isStaff(table.meaning) &&
    !isPaid(table) &&
    !table.columns.some(({ name }) => /salary|wage|hire|job|profession|licen[cs]e|hourly/i.test(name)));

/** Whom the money comes from that one earns, as far as that is known: accounts, and neither their users nor who waits for a flat. */
export function payersOf(schema: Schema): Table[] {
  const payers = schema.tables.filter(isPayer);
  const firms = payers.filter(({ belongsTo }) => !belongsTo.some((each) => payers.includes(each)));
  const paying = firms.filter((payer) =>
    schema.tables.some(
      (table) => table !== payer && moneyOf(table) && !isSpending(table) && findPath(schema, table, payer)
    )
  );
  return paying.length > 0 ? paying : firms;
}

/** Who works here, whatever they are called. Users do where others are customers. */
export const isWorker = (table: Table, { tables }: Schema): boolean =>
  isPeople(table.meaning) &&
  !/\b(supplier|vendor|guest|passenger|owner|member|reader)$/.test(table.meaning) &&
  (!isPayer(table) ||
    (/\buser$/.test(table.meaning) && tables.some(({ meaning }) => meaning === 'customer')));

/**
 * What customers come for, and take up one's time with: that which has to do with all of these things, the likeliest
 * first. None where several are as likely, and nothing but the time is asked of them.
 */
export function dealingsWith(things: Table[], schema: Schema): Table[] {
  const steps = (table: Table) => distance(schema, table, things);
  const isDealing = (table: Table) =>
    !things.includes(table) &&
    steps(table) < Infinity &&
    !isParty(table) &&
    // What customers have repaired is no expense, and freelancers are booked though they cost something.
    (!isSpending(table) || table.belongsTo.some((each) => isPayer(each) || isStaff(each.meaning))) &&
    !isPlanned(table) &&
    !isBeside(table) &&
    (nameOf(table) === undefined || isService(table) || moneyOf(table) !== null) &&
    (things.length > 0 || dateOf(table) !== undefined);
  const all = schema.tables.filter(isDealing);
  const ofCustomers = all.filter((table) => [...pathsFrom(schema, table).keys()].some(isPayer));
  const found = ofCustomers.length > 0 ? ofCustomers : all;
  if (things.length > 0)
    return found.toSorted((a, b) => steps(a) - steps(b) || (b.rowCount ?? 0) - (a.rowCount ?? 0));
  const services = found.filter(isService);
  const [dealing, ...others] = services.length > 0 ? services : found;
  return dealing && others.length === 0 ? [dealing] : [];
}

/** What is said, written or paid of a deal, and what customers own, is no deal itself. */
const isBeside = ({ meaning }: Table): boolean =>
  /\b(payment|invoice|refund|return|returned|review|rating|complaint|reminder|message|note|document|call|attempt|prescription|absence|entry|vehicle|car|bike|boat|vessel|animal|pet|horse|device|machine|property|apartment|house|card|address|contact)$/.test(
    meaning
  );

/** Something that took place, and no thing or person that one has. */
export const isHappening = (table: Table): boolean =>
  dateOf(table) !== undefined && nameOf(table) === undefined && !isParty(table);

export const isPerson = (table: Table): boolean =>
  !table.columns.some(({ name }) => /species|breed/i.test(name)) &&
  table.columns.some(({ name }) => /(first|full)_?name|gender|birth|born|salary/i.test(name));

/** Whether the rows are people, or firms that one deals with. */
export const isParty = (table: Table): boolean =>
  isPerson(table) ||
  isPayer(table) ||
  isPeople(table.meaning) ||
  table.columns.some(({ name }) => /phone|email|contact/i.test(name));

export const isWhere = ({ column }: Place): boolean =>
  /\b(country|region|city|nationality)$/.test(column.meaning);
