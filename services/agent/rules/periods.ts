import type { Language } from '../language.ts';
import type { Term } from './lexicon.ts';

export const UNITS = ['day', 'week', 'month', 'quarter', 'year'] as const;
export type Unit = (typeof UNITS)[number];

/** What comes again and again: figures may be parted by it, but it is no time by itself. */
export const RECURRING = ['weekday', 'hour of day'] as const;
export type Recurring = (typeof RECURRING)[number];
export const isRecurring = (unit: Unit | Recurring): unit is Recurring =>
  RECURRING.some((each) => each === unit);

/** Whole days in UTC, the last one left out; open where a side is missing. */
export interface Period {
  from?: string;
  to?: string;
  /** The two that it was told by, "from 2024 to 2025", which may as well be compared. */
  ends?: [Period, Period];
  /** Counted from today, and so another one tomorrow. */
  relative?: Relative;
}

type Relative =
  /** The unit that today is in, or one before it. */
  | { unit: Unit; offset: number }
  /** So many units up to today. */
  | { unit: Unit; length: number }
  /** The latest one that begins on this day of a year, "03-01" for March, or one so many years before it. */
  | { unit: Unit; named: string; back?: number; isOpen?: boolean }
  /** From the one to the other. */
  | { first: Relative; last: Relative };

/** "May I see …" speaks of no month, so that one has to be said more clearly. */
const MONTHS =
  'january,february,march,april,month of may,june,july,august,september,october,november,december'.split(',');
const ORDINALS = ['first', 'second', 'third', 'fourth'];

const DAYS = 'sunday,monday,tuesday,wednesday,thursday,friday,saturday'.split(',');

const OFFSETS: Record<string, number> = { last: -1, this: 0, next: 1 };

const iso = (time: number) => new Date(time).toISOString().slice(0, 10);
const utc = (year: number, month: number, day = 1) => iso(Date.UTC(year, month, day));

/** The first day of the unit that `day` is in, moved by so many units. */
export function startOf(unit: Unit, day: string, offset = 0): string {
  const [year, month, date] = day.split('-').map(Number);
  if (unit === 'year') return utc(year + offset, 0);
  if (unit === 'quarter') return utc(year, Math.floor((month - 1) / 3) * 3 + offset * 3);
  if (unit === 'month') return utc(year, month - 1 + offset);
  const weekday = unit === 'week' ? (new Date(day).getUTCDay() + 6) % 7 : 0;
  return utc(year, month - 1, date - weekday + offset * (unit === 'week' ? 7 : 1));
}

/** The same day, so many units earlier; the last of a shorter month. */
function earlier(unit: Unit, day: string, length: number): string {
  if (unit === 'day' || unit === 'week') return startOf('day', day, -length * (unit === 'week' ? 7 : 1));
  const first = startOf('month', day, -length * { month: 1, quarter: 3, year: 12 }[unit]);
  const lastDay = Number(startOf('day', startOf('month', first, 1), -1).slice(8));
  return `${first.slice(0, 8)}${String(Math.min(Number(day.slice(8)), lastDay)).padStart(2, '0')}`;
}

export function resolve(relative: Relative, today: string): Period {
  if ('first' in relative) {
    const last = resolve(relative.last, today);
    let first = resolve(relative.first, today);
    // "From November to February" begins in the year before.
    if (first.from! > last.from! && 'named' in relative.first)
      first = resolve({ ...relative.first, back: 1 }, today);
    return { from: first.from, to: last.to, ends: [first, last], relative };
  }
  if ('length' in relative) {
    const { unit, length } = relative;
    return { from: earlier(unit, today, length), to: startOf('day', today, 1), relative };
  }
  if ('named' in relative) {
    const { unit, named, back = 0, isOpen } = relative;
    const year = Number(today.slice(0, 4));
    const from = `${year - back - (`${year}-${named}` > today ? 1 : 0)}-${named}`;
    return { from, ...(!isOpen && { to: startOf(unit, from, 1) }), relative };
  }
  const { unit, offset } = relative;
  return { from: startOf(unit, today, offset), to: startOf(unit, today, offset + 1), relative };
}

/** One time of the two that tell its ends; null where it would end before it begins. */
export function join(first: Period, last: Period, today: string): Period | null {
  if (first.relative && last.relative) return resolve({ first: first.relative, last: last.relative }, today);
  const isTime = first.from && last.to && first.from < last.to;
  return isTime ? { from: first.from, to: last.to, ends: [first, last] } : null;
}

const isWhole = (unit: Unit, { from, to }: Period) =>
  from !== undefined && startOf(unit, from) === from && startOf(unit, from, 1) === to;

/** Whether two times are about as long: a month says nothing beside a year. */
export function isAlike(a: Period, b: Period): boolean {
  const [shorter, longer] = [a, b]
    .map(({ from, to }) => (from && to ? Date.parse(to) - Date.parse(from) : NaN))
    .sort((one, other) => one - other);
  return longer / shorter < 1.2;
}

/** The year before a year, the month before a month, else as many days as there are in the period. */
export function periodBefore(period: Period & { from: string; to: string }): Period {
  const { from, to } = period;
  const unit = UNITS.toReversed().find((each) => isWhole(each, period));
  const days = (Date.parse(to) - Date.parse(from)) / 86_400_000;
  return { from: unit ? startOf(unit, from, -1) : startOf('day', from, -days), to: from };
}

/** The same of the year before, or the time before it: "and the year before?" */
export function shiftBack(period: Period, unit: Unit): Period | null {
  const { from, to } = period;
  if (!from || !to) return null;
  const back = (day: string) => `${Number(day.slice(0, 4)) - 1}${day.slice(4)}`;
  return unit === 'year' ? { from: back(from), to: back(to) } : periodBefore({ from, to });
}

const whole = (unit: Unit, day: string): Period => ({ from: startOf(unit, day), to: startOf(unit, day, 1) });

const yearOf = (term: Term | undefined) => (/^(19|20)\d\d$/.test(term?.meaning ?? '') ? term!.meaning : null);

/** The day, where there is one: no 30th of February. */
function dayOf(year: number, month: number, date: number): string | null {
  const day = utc(year, month, date);
  return Number(day.slice(5, 7)) === month + 1 && Number(day.slice(8)) === date ? day : null;
}

/** "Top 5" is followed by no day. */
const isRanking = (term: Term | undefined) =>
  ['most', 'least', 'newest', 'oldest', 'last', 'first'].includes(term?.meaning ?? '');

/** The period that begins with this term, and how many terms tell it. */
export function readPeriod(terms: Term[], start: number, today: string): [Period, number] | null {
  const [first, second, third] = terms.slice(start, start + 3).map(({ meaning }) => meaning);
  const latest = (unit: Unit, day: string) => resolve({ unit, named: day.slice(5) }, today);
  const unitOf = (word: string | undefined) => UNITS.find((unit) => unit === word);
  const count = (word: string | undefined) => (/^\d{1,3}$/.test(word ?? '') ? Number(word) : null);

  /** "Of 2025", "this year", "of the year", and how many terms tell it. */
  const yearAt = (index: number): [year: number, told: number] | null => {
    const [next, told] = terms[index] ? (readPeriod(terms, index, today) ?? []) : [];
    if (next && isWhole('year', next)) return [Number(next.from!.slice(0, 4)), told!];
    const isThis = terms[index]?.meaning === 'year' && /^(of|from|the)$/.test(terms[index].lead);
    return isThis ? [Number(today.slice(0, 4)), 1] : null;
  };

  if (first === 'since' || first === 'before') {
    const length = count(second);
    const unit = unitOf(third);
    if (first === 'since' && length && unit) return [resolve({ unit, length }, today), 3];
    const inner = readPeriod(terms, start + 1, today);
    if (!inner) return null;
    const [{ from, to, relative }, told] = inner;
    // "Before and after June"
    if (!from || !to) return null;
    // "After 2024" begins with 2025, and "until the end of March" with April.
    const isPast = /^(after|until the end of)$/i.test(terms[start].raw);
    if (first === 'before') return [{ to: isPast ? to : from }, told + 1];
    if (isPast) return [{ from: to }, told + 1];
    const isNamed = relative && 'named' in relative;
    return [isNamed ? resolve({ ...relative, isOpen: true }, today) : { from }, told + 1];
  }
  if (first === 'today') return [resolve({ unit: 'day', offset: 0 }, today), 1];
  if (first === 'yesterday') return [resolve({ unit: 'day', offset: -1 }, today), 1];
  if (first === 'tomorrow') return [resolve({ unit: 'day', offset: 1 }, today), 1];
  // "The last quarter of 2024"
  const given = unitOf(second) && yearOf(terms[start + 2]);
  if (given && (first === 'last' || first === 'first'))
    return [whole(unitOf(second)!, first === 'last' ? `${given}-12-31` : `${given}-01-01`), 3];
  const length = count(second);
  // "The first 3 months of 2025"
  const begun = first === 'first' && length && unitOf(third) ? yearAt(start + 3) : null;
  if (begun) {
    const from = utc(begun[0], 0);
    return [{ from, to: startOf(unitOf(third)!, from, length!) }, begun[1] + 3];
  }
  if (first === 'last' && length && unitOf(third))
    return [resolve({ unit: unitOf(third)!, length }, today), 3];
  if (first === 'next' && length && unitOf(third))
    return [{ from: today, to: earlier(unitOf(third)!, today, -length) }, 3];
  // Which one is the next is disputed.
  if (second === 'weekend' && (first === 'this' || first === 'last')) {
    const monday = startOf('week', today, OFFSETS[first]);
    return [{ from: startOf('day', monday, 5), to: startOf('day', monday, 7) }, 2];
  }
  const unit = unitOf(second);
  if (unit && first in OFFSETS) return [resolve({ unit, offset: OFFSETS[first] }, today), 2];

  const written = /^(\d{4})-(\d\d?)(?:-(\d\d?))?$/.exec(first)?.slice(1).map(Number);
  if (written) {
    const [year, month, date] = written;
    const day = dayOf(year, month - 1, date || 1);
    return day ? [whole(date ? 'day' : 'month', day), 1] : null;
  }
  if (yearOf(terms[start])) return [whole('year', `${first}-01-01`), 1];
  if (first === 'year' && yearOf(terms[start + 1])) return [whole('year', `${second}-01-01`), 2];

  const dateAt = (index: number): number => {
    const { meaning = '', raw = '' } = terms[index] ?? {};
    const [, date] = /^([1-9]|[12]\d|3[01])(?:st|nd|rd|th)?$/.exec(/^\d/.test(raw) ? raw : meaning) ?? [];
    return Number(date ?? 0);
  };

  /** Its own year, or that of the period that it is named together with: "January and March 2025". */
  const yearAfter = (next: number): string | null => {
    const term = terms[next];
    const isTime =
      [...MONTHS, ...ORDINALS, 'quarter', 'half', 'compare'].includes(term?.meaning) ||
      /^[qh][1-4]$/.test(term?.meaning);
    return yearOf(term) ?? (isTime ? yearAfter(next + 1) : null);
  };

  const monthAt = (index: number) => {
    const isMay =
      terms[index]?.meaning === 'may' && (yearOf(terms[index + 1]) || dateAt(index - 1) || dateAt(index + 1));
    return MONTHS.indexOf(isMay ? 'month of may' : terms[index]?.meaning);
  };
  /** A part of a year: its first month, how many it has, and how many terms tell it. */
  const partAt = (index: number): [month: number, months: number, told: number] | null => {
    const [word, after] = [terms[index]?.meaning, terms[index + 1]?.meaning];
    if (monthAt(index) >= 0) return [monthAt(index), 1, 1];
    const [, kind, number] = /^([qh])([1-4])$/.exec(word ?? '') ?? [];
    const months = kind === 'q' || after === 'quarter' ? 3 : 6;
    const at = kind ? Number(number) - 1 : /^(quarter|half)$/.test(after ?? '') ? ORDINALS.indexOf(word) : -1;
    return at >= 0 && at < 12 / months ? [at * months, months, kind ? 1 : 2] : null;
  };

  /** "24 December 2025", "December 24th"; the latest such day where no year is told. */
  const [date, monthOfDate] = dateAt(start)
    ? [dateAt(start), monthAt(start + 1)]
    : [dateAt(start + 1), monthAt(start)];
  if (date && monthOfDate >= 0 && !isRanking(terms[start - 1])) {
    const given = yearOf(terms[start + 2]);
    const day = dayOf(Number(given ?? today.slice(0, 4)), monthOfDate, date);
    return day ? [given ? whole('day', day) : latest('day', day), given ? 3 : 2] : null;
  }

  // "Last Friday"
  const weekday = DAYS.indexOf(second);
  if (weekday >= 0 && (first === 'last' || first === 'next')) {
    const days = (weekday - new Date(today).getUTCDay() + 7) % 7 || 7;
    return [whole('day', startOf('day', today, first === 'next' ? days : days - (days === 7 ? 14 : 7))), 2];
  }

  // "This June", and beside it "last June"
  const isThis = (index: number) => terms[index]?.meaning === 'this' && monthAt(index + 1) >= 0;
  const years = isThis(start) ? 0 : first === 'last' && terms.some((_, index) => isThis(index)) ? 1 : NaN;
  if (monthAt(start + 1) >= 0 && !Number.isNaN(years))
    return [whole('month', utc(Number(today.slice(0, 4)) - years, monthAt(start + 1))), 2];

  // "Last December", but not the one of this year
  const past = first === 'last' ? monthAt(start + 1) : -1;
  if (past >= Number(today.slice(5, 7))) return [latest('month', utc(2000, past)), 2];

  // "Next December"
  const nextMonth = first === 'next' ? monthAt(start + 1) : -1;
  if (nextMonth >= 0)
    return [resolve({ unit: 'month', named: utc(2000, nextMonth).slice(5), back: -1 }, today), 2];

  const part = partAt(start);
  if (!part) return null;
  const [month, months, told] = part;
  const partOf = (year: number): Period => ({ from: utc(year, month), to: utc(year, month + months) });
  // "August this year", "the first half of the year"
  const year = yearAt(start + told);
  if (year) return [partOf(year[0]), told + year[1]];
  const named = yearAfter(start + told);
  if (named) return [partOf(Number(named)), told + (yearOf(terms[start + told]) ? 1 : 0)];
  if (months === 6)
    return [
      partOf(Number(today.slice(0, 4)) - (utc(Number(today.slice(0, 4)), month) > today ? 1 : 0)),
      told
    ];
  return [latest(months === 1 ? 'month' : 'quarter', utc(2000, month)), told];
}

/**
 * The same periods where the data ends earlier than today: the latest becomes the one that holds the newest row.
 * Null when none of them counts from today, or the data reaches them.
 */
export function moveToData(periods: Period[], newest: string): Period[] | null {
  const relative = periods.flatMap((period) => period.relative ?? []);
  const starts = periods.map(({ from = '' }) => from).sort();
  if (relative.length === 0 || relative.length < periods.length || newest >= starts.at(-1)!) return null;
  const offsets = relative.map((each) => ('offset' in each ? each.offset : 0));
  // What lies ahead has no data yet.
  if (Math.max(...offsets) > 0) return null;
  const latest = relative[offsets.indexOf(Math.max(...offsets))];
  const today = 'offset' in latest && latest.offset !== 0 ? startOf(latest.unit, newest, 1) : newest;
  return relative.map((each) => resolve(each, today));
}

/** "2025", "December 2025", or the days from and to. */
export function tellPeriod({ from, to }: Period, language: Language): string {
  const locale = language === 'ar' ? 'ar-u-nu-latn' : 'en-GB';
  const format = (day: string, options: Intl.DateTimeFormatOptions) =>
    new Date(day).toLocaleDateString(locale, { timeZone: 'UTC', ...options });
  const day = (date: string) => format(date, { day: 'numeric', month: 'long', year: 'numeric' });
  const [since, until] = language === 'ar' ? ['ابتداءً من', 'حتى'] : ['from', 'until'];
  if (!to) return `${since} ${day(from!)}`;
  const last = startOf('day', to, -1);
  if (!from) return `${until} ${day(last)}`;
  const unit = UNITS.toReversed().find((each) => isWhole(each, { from, to }));
  if (unit === 'year') return from.slice(0, 4);
  if (unit === 'month') return format(from, { month: 'long', year: 'numeric' });
  if (unit === 'day') return day(from);
  if (unit !== 'quarter') return `${day(from)} – ${day(last)}`;
  const quarter = Math.ceil(Number(from.slice(5, 7)) / 3);
  return language === 'ar'
    ? `الربع ${['الأول', 'الثاني', 'الثالث', 'الرابع'][quarter - 1]} من ${from.slice(0, 4)}`
    : `Q${quarter} ${from.slice(0, 4)}`;
}
