import { amountPlace, hidden, isAmount, moneyOf, worthPlace } from '../conventions/money.ts';
import { findPath } from '../conventions/paths.ts';
import { dealingsWith, isParty, isPayer, isService } from '../conventions/people.ts';
import { isState, isWhy } from '../conventions/states.ts';
import { stockOf } from '../conventions/stock.ts';
import { dateOf, doneOf, dueOf, isDue, isExpiry, isLasting, spanOf } from '../conventions/times.ts';
import type { Place } from '../mentions.ts';
import {
  belonging,
  cameAbout,
  goingOn,
  isCurrent,
  isGone,
  isWithout,
  notDone,
  timeOfOthers
} from './filters.ts';
import { isDone, isMoney, type Filter } from './intent.ts';
import { closest, placeOf } from './places.ts';
import { isNumeric, isPaidBy, isPast, isWord, rawIs, type Of, type Phrase } from './question.ts';
import { open, type Part, type Reading, type Rule } from './rule.ts';

/** What is demanded of the rows. Each phrase demands one thing: the first rule that knows what takes it. */
export const CONDITIONS: Rule[] = [
  /** "In Germany", "without Germany". "Orders by phone" came that way, but "revenue per hotel" is about each of them. */
  (reading) => {
    const parts = demand(reading, 'value', (phrase) => {
      // "Open" is all that isn't done yet, where no state is called so.
      const done = rawIs(phrase, /^(open|outstanding)$/) && !phrase.lead ? doneOf(reading.table) : undefined;
      // Outstanding money isn't paid yet, whatever was finished.
      if (done && reading.isSale && reading.topic.length === 0 && !/^(paid|settled)/.test(done.meaning))
        return null;
      if (
        done &&
        !phrase.found.some(
          ({ place, value }) =>
            place.table === reading.table && /^(open|outst)/i.test(place.column.codes?.get(value) ?? value)
        )
      )
        return { place: { table: reading.table, column: done }, is: 'set', isNegated: true };
      const place = isPaidBy(phrase) ? null : placeOf(phrase, reading.table, reading.question.schema);
      // "Appointments of each stylist" are parted by those who are stylists.
      const { group } = reading;
      const isOfEach = group !== undefined && 'table' in group && group.table === place?.table;
      if (!place || (phrase.lead === 'by' && !isOfEach && !/^by$/i.test(phrase.said[0]))) return null;
      const values = phrase.found.flatMap((each) => (each.place.column === place.column ? each.value : []));
      return { place, is: 'one of', values, isNegated: phrase.lead === 'not' };
    });
    return [
      {
        filters: join(parts.flatMap(({ filters = [] }) => filters)),
        used: parts.flatMap(({ used = [] }) => used)
      }
    ];
  },

  /** "Products we no longer sell", "who doesn't work here any more": what was there once, and not what never was. */
  (reading) =>
    open(reading, 'word').flatMap((phrase) => {
      if (!isWord(phrase, 'ended')) return [];
      const { table, question } = reading;
      // "No longer sell", but "don't sell any more". Who is "no longer in Berlin" may still be there.
      const { before, after } = phrase;
      const state = rawIs(phrase, /^any/) || !after || after.lead === 'by' ? before : after;
      const isOffer = isWord(state, 'sell') && !isParty(table) && (!isPast(state) || rawIs(state, /^sold$/));
      const isMeant =
        isWord(state, 'current') ||
        (isOffer && question.all('period').length === 0) ||
        (state?.is === 'table' && state.table === table && isParty(table));
      const filter = isMeant ? isGone(reading) : null;
      return filter && state ? [{ filters: [filter], used: [phrase, state] }] : [];
    }),

  /** "Active users", "available products", "what do we sell": only what is still there. */
  (reading) =>
    demand(reading, 'word', (phrase) => {
      const isOffered = isWord(phrase, 'sell') && !isPast(phrase) && !phrase.lead;
      // The contracts that we have are those that go on.
      const isHeld =
        isWord(phrase, 'had') && isLasting(reading.table) && reading.question.all('period').length === 0;
      return isWord(phrase, 'current', 'now') || isOffered || isHeld ? isCurrent(phrase, reading) : null;
    }),

  /** "Which flats are empty": nobody is there now */
  (reading) =>
    demand(reading, 'word', (phrase) => {
      const { table, question } = reading;
      const [stays, ...others] = question.schema.tables.filter(
        (each) => each.belongsTo.includes(table) && spanOf(each)
      );
      // Desks are free, and no members.
      if (!isWord(phrase, 'vacant') || phrase.lead === 'by' || isParty(table) || !stays || others.length > 0)
        return null;
      const free = belonging(stays, table, question, undefined, [
        goingOn(stays, question.today)!,
        ...cameAbout(stays)
      ]);
      return free && { ...free, isNegated: phrase.lead === 'not' };
    }),

  /** "What is sold out", "which ingredients are running low" */
  (reading) =>
    demand(reading, 'word', (phrase) => {
      const { table } = reading;
      const stock = phrase.lead ? null : stockOf(table);
      if (!stock) return null;
      const place = { table, column: stock.held };
      if (isWord(phrase, 'stocked')) return { place, is: 'over', number: 0 };
      if (isWord(phrase, 'soldOut')) return { place, is: 'exactly', number: 0 };
      return isWord(phrase, 'scarce') && stock.least
        ? { place, is: 'above', other: stock.least, isNegated: true }
        : null;
    }),

  /** "Which invoices are overdue": the day has passed, and nothing was done. "Delivered late" came after that day. */
  (reading) =>
    open(reading, 'word').flatMap((phrase): Part[] => {
      const { table, question } = reading;
      // "Late fees" are another matter.
      const isOfRows =
        !isNumeric(phrase.after) &&
        (!reading.measure || reading.measure.how === 'count' || (isAmount(table) && isMoney(reading)));
      const isLate = isWord(phrase, 'late') && !phrase.lead && isOfRows;
      const dates = isLate ? dueOf(table) : null;
      const [due, state] = [table.columns.find(isDue), table.columns.find(isState)];
      // Some know only by its state whether something was done.
      if (isLate && !dates && due && state) {
        const filters: Filter[] = [
          { place: { table, column: due }, is: 'before', day: question.today },
          { place: { table, column: state }, is: 'not gone', open: 'undone' }
        ];
        return [{ filters, used: [phrase], isSale: true }];
      }
      if (!dates) return [];
      const done = { table, column: dates.done };
      const isOfDone = (near: Phrase | undefined): near is Phrase =>
        near?.is === 'column' && near.places.some(({ column }) => column === dates.done);
      // What was late last year may be done by now.
      const isOver =
        rawIs(phrase, /^late$/) &&
        question.all('period').some(({ period }) => period.to && period.to <= question.today);
      const filters: Filter[] =
        isOver ||
        isOfDone(phrase.before) ||
        reading.filters.some((filter) => !filter.isNegated && isDone(filter))
          ? [{ place: done, is: 'above', other: dates.due }]
          : [
              { place: { table, column: dates.due }, is: 'before', day: question.today },
              { place: done, is: 'set', isNegated: true }
            ];
      return [{ filters, used: [phrase, ...[phrase.before, phrase.after].filter(isOfDone)], isSale: true }];
    }),

  /** "This season": the one that today is in */
  (reading) =>
    open(reading, 'word').flatMap((phrase) => {
      const { schema, today } = reading.question;
      const named =
        isWord(phrase, 'this') && !phrase.lead && phrase.after?.is === 'table' ? phrase.after : undefined;
      const filter = named && goingOn(named.table, today);
      return filter && findPath(schema, reading.table, named.table)
        ? [{ filters: [filter], used: [phrase, named] }]
        : [];
    }),

  /** "Which exhibitions are open": those that have begun, and not closed yet */
  (reading) => {
    const { table, question } = reading;
    const isOpen = (phrase: Phrase): Filter | null =>
      rawIs(phrase, /^open$/) && !phrase.lead ? (goingOn(table, question.today) ?? notDone(table)) : null;
    return [...demand(reading, 'unknown', isOpen), ...demand(reading, 'column', isOpen)];
  },

  /** "Orders over 1000": each of them. "Customers with revenue over 1000" would be about a sum. */
  (reading) =>
    demand(reading, 'bound', ({ places, before, than, number, lead }) => {
      const { schema, all } = reading.question;
      // "No more than 5" are 5, too, and "more in 2024 than 2023" are not over 2,023.
      if (lead || (number > 1900 && number < 2100 && all('period').length > 0)) return null;
      let owner = before;
      while (owner && !/table|word|column/.test(owner.is)) owner = owner.before;
      const rows = owner?.is === 'table' ? owner.table : owner ? null : reading.table;
      const amount = rows && amountPlace(rows);
      const place = closest(places.length > 0 ? places : amount ? [amount] : [], reading.table, schema);
      return place && { place, is: than, number };
    }),

  /** "Who ordered last year but not this year": what is denied is another time of the same */
  (reading) => {
    const { question, table, measure } = reading;
    const owner = measure?.once ?? table;
    const events = question.all('table').filter((phrase) => phrase.table !== owner);
    return demand(reading, 'period', ({ lead, period }) =>
      lead === 'not' && events.length === 1 && question.all('period').length === 1
        ? belonging(events[0].table, owner, question, period)
        : null
    );
  },

  /** "Clients with more than 3 projects", "who came more than once this year" */
  (reading) => {
    const { question, table } = reading;
    return question.all('many').flatMap((phrase) => {
      const isDate = ({ column }: Place) => column.kind === 'date';
      const [deed] = [
        ...question.all('table').filter((each) => each.table !== table && !each.lead),
        ...question.all('column').filter(({ places }) => places.some(isDate))
      ];
      const done = deed?.is === 'table' ? deed.table : deed?.places.find(isDate)?.table;
      const came = isPayer(table)
        ? dealingsWith([table], question.schema).find((each) => moneyOf(each) || isService(each))
        : undefined;
      const rows = phrase.table ?? done ?? came;
      const filter =
        rows && rows !== table
          ? belonging(rows, table, question, timeOfOthers(table, question), cameAbout(rows))
          : null;
      const { than, number } = phrase;
      return filter
        ? [
            {
              filters: [{ ...filter, isNegated: true, many: { than, number } }],
              used: [
                phrase,
                ...(deed && done === rows ? [deed] : []),
                ...(rows && moneyOf(rows) ? question.words('sell') : [])
              ]
            }
          ]
        : [];
    });
  },

  /** "Which customers ordered in May", "what percentage of orders was returned" */
  (reading) => {
    const { question, table, measure } = reading;
    const isAsked = !measure || measure.how === 'share';
    return demand(reading, 'table', (phrase) => {
      const isDone = phrase.isHad || rawIs(phrase, /ed$/);
      const filter =
        isAsked && isDone && !phrase.lead && phrase.table !== table
          ? belonging(phrase.table, table, question, timeOfOthers(table, question))
          : null;
      return filter && { ...filter, isNegated: true };
    });
  },

  /** "Customers without orders", "products never sold" */
  (reading) => [
    ...demand(reading, 'table', ({ lead, table }) => (lead === 'not' ? isWithout(table, reading) : null)),
    ...demand(reading, 'word', (phrase) => {
      const { tables } = reading.question.schema;
      const [sales] = tables
        .filter(
          (each) =>
            each !== reading.table && moneyOf(each) && findPath(reading.question.schema, each, reading.table)
        )
        .sort((a, b) => hidden(a) - hidden(b));
      return phrase.lead === 'not' && isWord(phrase, 'sell', 'money') && sales
        ? isWithout(sales, reading)
        : null;
    })
  ],

  /** "Billable hours", "not yet shipped", "without a company" */
  (reading) =>
    demand(reading, 'column', (phrase) => {
      const { places, lead, isHad } = phrase;
      const { question, table } = reading;
      const isNegated = lead === 'not';
      const place = closest(places, table, question.schema);
      if (lead === 'by') return null;
      if (place?.column.kind === 'flag') return { place, is: 'true', isNegated };
      // What was never booked is in no booking.
      const other = places.find((each) => each.column === dateOf(each.table))?.table;
      if (!place) return isNegated && other ? isWithout(other, reading) : null;
      // "Sailings with a delay" have one of some minutes.
      // A booking "with a car" is not one of a ship that has room for cars.
      if (isHad && !isNegated && place.column.kind === 'number')
        return place.table === table ? { place, is: 'over', number: 0 } : null;
      if (isHad && !isNegated && place.column.kind === 'text' && place.column.isNullable)
        return { place, is: 'set' };
      // What was rejected has a reason there.
      if (isWhy(place.column) && place.table === table && !rawIs(phrase, /reason/))
        return { place, is: 'set', isNegated };
      const isDate = place.column.kind === 'date';
      if (isDate && question.says('when')) return null;
      // What is out has not come back.
      const back = table.columns.find(
        ({ kind, meaning }) => kind === 'date' && /^(returned|in|back)$/.test(meaning)
      );
      if (
        place.table === table &&
        place.column.meaning === 'out' &&
        back &&
        question.all('period').length === 0
      )
        return { place: { table, column: back }, is: 'set', isNegated: !isNegated };
      // "Expired contracts" have a day that has passed.
      if (isExpiry(place.column) && question.all('period').length === 0)
        return rawIs(phrase, /^(expired|lapsed|left)/)
          ? { place, is: 'before', day: question.today, isNegated }
          : null;
      // "Without a delay" may be one of 0 minutes, but no rating is 0.
      if (isNegated && place.column.kind === 'number' && worthPlace(table)?.column !== place.column)
        return null;
      // "Shipped in May" is about when that was, and "shipped" about whether.
      // Those "waiting for a reply" have none. What wasn't serviced this year may have been before.
      const isEver = question.all('period').length === 0;
      const isLast = /^(last|next)\b/.test(place.column.meaning);
      const isMeant = isNegated
        ? isEver || !isLast
        : isDate && isEver && !isLast && !rawIs(phrase, /([sy]|al)$/);
      return isMeant && place.column.isNullable && place.table === table
        ? { place, is: 'set', isNegated }
        : null;
    }),

  /** "The percentage of cancelled orders in Germany": being cancelled, among those in Germany. */
  ({ measure, filters, table }) => {
    const own = filters.length === 1 ? filters : filters.filter(({ place }) => place.table === table);
    return measure?.how === 'share' && own.length === 1 ? [{ measure: { ...measure, part: own[0] } }] : [];
  }
];

/** "Germany and France" are two values of one filter. */
const join = (filters: Filter[]): Filter[] =>
  filters.reduce<Filter[]>((joined, filter) => {
    const same = joined.find(
      (each) => each.place.column === filter.place.column && each.isNegated === filter.isNegated
    );
    if (same?.is !== 'one of' || filter.is !== 'one of') return [...joined, filter];
    const both = { ...same, values: [...same.values, ...filter.values] };
    return joined.map((each) => (each === same ? both : each));
  }, []);

function demand<Kind extends Phrase['is']>(
  reading: Reading,
  kind: Kind,
  filterOf: (phrase: Of<Kind>) => Filter | null
): Part[] {
  return open(reading, kind).flatMap((phrase) => {
    const filter = filterOf(phrase);
    return filter ? { filters: [filter], used: [phrase] } : [];
  });
}
