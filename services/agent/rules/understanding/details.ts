import type { Column, Schema, Table } from '../../catalogue.ts';
import { marksRow, nameOf } from '../conventions/labels.ts';
import { isParty, isPayer } from '../conventions/people.ts';
import { dateOf, isDoneOn } from '../conventions/times.ts';
import { isPeople, nearTo, singular } from '../lexicon.ts';
import { rootOf } from '../names.ts';
import { rawIs, type Of } from './question.ts';
import { open, type Reading, type Rule } from './rule.ts';

/** "The status of order A-1042", "the phone number of Amina Haddad" */
export const isAboutOne = ({ table, measure, filters }: Reading): boolean =>
  !measure &&
  filters.some(
    (filter) =>
      (filter.is === 'one of' || filter.is === 'exactly') &&
      !filter.isNegated &&
      filter.place.table === table &&
      marksRow(filter.place)
  );

/** Whether a list answers whom its rows belong to. Who has cancelled may have something else that isn't cancelled. */
export const tellsOwners = ({ measure, filters, limit }: Reading): boolean =>
  !measure &&
  (limit === 1 ||
    filters.some((filter) =>
      filter.isNegated ? filter.is === 'set' && isDoneOn(filter.place) : /one of|exactly/.test(filter.is)
    ));

/** What single rows are asked for, by what the question word wants of them. */
export const DETAILS: Rule[] = [
  /** "Who owns AY65 DCH", "who is working on HD-11286", "who curated The Quiet Century": one whom the row belongs to */
  (reading) => {
    const { question, table } = reading;
    // A table of people may be called so, too.
    const who = question.phrases.filter((phrase) => rawIs(phrase, /^who$/));
    const people = peopleOf(table, question.schema);
    // "Who arrives today", told by the stays
    const isThen = question
      .all('column')
      .some(({ places }) => places.some(({ column }) => column === reading.date?.column));
    const isComing =
      isThen && !reading.measure && reading.date?.table === table && people.length > 0 && !isParty(table);
    if (who.length > 0 && isComing)
      return [{ asked: people.map(({ column }) => column), used: who, isSale: true }];
    // "Who worked on the boat show last week", which may have begun before
    const isOther = isAboutOne(reading) && reading.periods.length > 0;
    if (who.length === 0 || !tellsOwners(reading) || isOther) return [];
    const done = [...open(reading, 'unknown').filter(({ lead }) => !lead), ...question.words('had')].flatMap(
      (phrase) => {
        const asked = people.filter((person) => isDoneBy(phrase, person)).map(({ column }) => column);
        return asked.length > 0 ? { phrase, asked } : [];
      }
    );
    const isNamed = question
      .all('table')
      .some((phrase) => !who.includes(phrase) && people.some(({ of }) => of === phrase.table));
    // "Who placed order 1182"
    const isClear = done.length > 0 || isNamed || (isAboutOne(reading) && people.some(({ pays }) => pays));
    const asked = [...reading.asked, ...done.flatMap((each) => each.asked)];
    return isClear ? [{ asked, used: [...who, ...done.map(({ phrase }) => phrase)] }] : [];
  },

  /** "Where is the next event", "where does Amina Haddad live" */
  (reading) => {
    const { question, table } = reading;
    const where = question.phrases.filter((phrase) => rawIs(phrase, /^where$/));
    if (where.length === 0 || !(tellsOwners(reading) || isAboutOne(reading))) return [];
    const { references } = question.schema;
    const asked = table.columns.filter(({ name, kind, meaning }) => {
      const owner = references.find(({ from, column }) => from === table && column === name);
      return owner ? PLACE.test(owner.to.meaning) : kind === 'text' && PLACE.test(meaning);
    });
    return asked.length > 0 ? [{ asked: [...reading.asked, ...asked], used: where }] : [];
  },

  /** "When is the next workshop", "when was Ellen Farouk born" */
  (reading) => {
    const { question, table, measure, order } = reading;
    const when = question.words('when');
    if (when.length === 0 || measure) return [];
    const datesIn = ({ places }: Of<'column'>) =>
      places.flatMap((place) => (place.table === table && place.column.kind === 'date' ? place.column : []));
    const dates = question.all('column').filter((phrase) => datesIn(phrase).length > 0);
    const named = dates.flatMap(datesIn);
    const ranked = order && order.place !== 'measure' ? [order.place.column] : [];
    // When somebody was written down is not when he is on.
    const own = table.columns.filter(
      (column) => column === dateOf(table) && !/^(created|registered|added|joined)\b/.test(column.meaning)
    );
    const asked = [named, ranked, own].find((columns) => columns.length > 0);
    return asked ? [{ asked: [...reading.asked, ...asked], used: [...when, ...dates] }] : [];
  }
];

/** What tells where something is. */
const PLACE =
  /\b(city|town|address|street|location|venue|country|region|district|stage|room|hall|branch|depot|warehouse|station|building|shelf|site|port|greenhouse)$/;

interface Person {
  /** None where the row itself has the name. */
  of?: Table;
  column: Column;
  role: string;
  /** Whom money comes from, and not those who work for it. */
  pays: boolean;
}

/** Whom a row belongs to, or names itself: "manager_name", "author". */
const peopleOf = (table: Table, { references }: Schema): Person[] =>
  table.columns.flatMap((column) => {
    const owner = references.find((each) => each.from === table && each.column === column.name);
    if (owner)
      return isParty(owner.to) ? { of: owner.to, column, role: owner.role, pays: isPayer(owner.to) } : [];
    const role = column.meaning.replace(/ (name|person)$/, '');
    return column.kind === 'text' && isPeople(role) && column.name !== nameOf(table)
      ? { column, role, pays: false }
      : [];
  });

function isDoneBy(phrase: Of<'unknown' | 'word'>, { role, pays }: Person): boolean {
  const meaning = phrase.is === 'unknown' ? phrase.meaning : singular(phrase.form);
  const doers = [meaning, ...nearTo(phrase.raw)];
  return (
    doers.includes(pays ? 'customer' : 'employee') ||
    role
      .split(' ')
      .some((word) => doers.includes(word) || rootOf(word.replace(/(er|or)$/, '')) === rootOf(meaning))
  );
}
