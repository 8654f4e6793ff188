import { columnsOf } from '@halcyr/shared/rowColumns';
import type { Table } from '../catalogue.ts';
import type { Language } from '../language.ts';
import { isArabic } from './arabic/dictionary.ts';
import { isByCurrency } from './currencies.ts';
import { isPeople, singular } from './lexicon.ts';
import { tellPeriod } from './periods.ts';
import { spoken } from './spoken.ts';
import { currencyNamed, isReduced, isRevenue } from './conventions/money.ts';
import { isParty, isPayment } from './conventions/people.ts';
import { isState } from './conventions/states.ts';
import {
  isMoney,
  isPerEach,
  labelOfGroup,
  type Filter,
  type Intent,
  type Many
} from './understanding/intent.ts';

type Row = Record<string, unknown>;

const list = (items: string[]) => items.map((item) => `- ${item}`).join('\n');

/** Arabic says "with orders" without an article, which each word may have. */
const bare = (subject: string) =>
  /^ال\S+( ال\S+)*$/.test(subject) ? subject.replace(/(?<=^| )ال/g, '') : subject;

const countRows = (count: string) => `${count} ${count === '1' ? 'row' : 'rows'}`;

const PHRASES = {
  en: {
    noConnection:
      'No database of this environment can be asked from this computer. Choose another environment.',
    unknownKind: (name: string, speaksSql: boolean) =>
      `Without a language model I can't write queries for ${name}.${speaksSql ? ' I run the SQL that you send me.' : ''}`,
    greeting: 'Hello! Ask me something about your data.',
    notUnderstood:
      "I don't understand this question. Without a language model I only answer simple ones, and run any SQL that you send me.",
    missing: (words: string) =>
      `I don't know what to do with ${words} here, so I won't guess a figure. Say it in other words, or leave it out.`,
    tables: (lines: string[]) => `The database has these tables:\n\n${list(lines)}`,
    otherTables: (count: string) => `and ${count} others`,
    rowsOf: (table: string, count: string | null) =>
      `**${table}**${count ? `, about ${countRows(count)}` : ''}`,
    ended: (newest: string) => `The data ends on ${newest}, before the time that you ask about.`,
    moved: (newest: string) => `The data ends on ${newest}, so this is about the latest time that it covers.`,
    value: (subject: string, value: string) => `${subject}: **${value}**.`,
    share: (subject: string, percent: string, part: string, all: string) =>
      `${subject}: **${percent}%**, ${part} of ${all}.`,
    groups: (subject: string, isRising: boolean, top: string, value: string) =>
      `${subject}. The ${isRising ? 'lowest' : 'highest'} is **${top}** with **${value}**.`,
    compared: (
      subject: string,
      [before, after]: string[],
      [first, second]: string[],
      change: string | null
    ) =>
      `${subject}: **${after}** (${second}), after ${before} (${first}).${change ? ` That is **${change}**.` : ''}`,
    currencies: (names: string) =>
      `These amounts are in several currencies (${names}), so I can't add them up or compare them. Ask for one of them.`,
    more: (percent: string) => `${percent}% more`,
    less: (percent: string) => `${percent}% less`,
    sorted: (subject: string, column: string, isRising: boolean) =>
      `${subject}, the ${isRising ? 'lowest' : 'highest'} ${column} first:`,
    timed: (subject: string, isRising: boolean) =>
      `${subject}, the ${isRising ? 'earliest' : 'newest'} first:`,
    rows: (count: string, hasMore: boolean) => `${hasMore ? 'The first ' : ''}${countRows(count)}.`,
    listed: (subject: string, count: string, hasMore: boolean) =>
      `${subject}: **${hasMore ? `more than ${count}` : count}**.`,
    cut: (rows: string | null, columns: string | null) =>
      `Here are ${[rows && `the first ${rows} rows`, columns && `${columns} columns`].filter(Boolean).join(' and ')}; the table above has them all.`,
    none: 'The query found no rows.',
    noneOf: (subject: string) =>
      `I found nothing: ${subject}. If there should be something, I may have looked in the wrong place; ask in other words.`,
    saved: (count: string) =>
      count === '1' ? 'The only row is saved as a table.' : `All **${count}** rows are saved as a table.`,
    counted: (subject: string) => subject,
    having: (subject: string, rows: string) => `${subject} with ${rows}`,
    different: (column: string, rows: string) => `different entries for ${column} among ${rows}`,
    rowsOfAll: (subject: string) => subject,
    without: (values: string) => `without ${values}`,
    beforeDiscounts: 'before discounts',
    open: 'still open',
    withoutCancelled: (subject: string) => `without cancelled ${subject}`,
    withoutFailed: (subject: string) => `without failed ${subject}`,
    withAny: (subject: string, period: string) => `with ${subject}${period && ` ${period}`}`,
    withoutAny: (subject: string, period: string) => `without ${subject}${period && ` ${period}`}`,
    over: (column: string, number: string) => `${column} over ${number}`,
    exactly: (column: string, number: string) => `${column}: ${number}`,
    under: (column: string, number: string) => `${column} under ${number}`,
    many: (than: Many['than'], number: string, rows: string) =>
      `${{ over: 'more than', under: 'fewer than', exactly: 'exactly' }[than]} ${number} ${rows}`,
    before: (column: string, time: string) => `${column} ${time}`,
    above: (column: string, other: string) => `${column} > ${other}`,
    days: (from: string, to: string) => `days from ${from} to ${to}`,
    hours: (number: string) => `That is ${number} hours.`,
    per: (rows: string, one: string) => `${rows} per ${one}`,
    notAbove: (column: string, other: string) => `${column} ≤ ${other}`,
    current: (time: string) => `current ${time}`,
    not: (what: string) => `not ${what}`,
    gone: (what: string) => `not ${what}`,
    average: (what: string) => `average ${what}`,
    valueOf: (one: string) => `${one} value`,
    total: (what: string) => `total ${what}`,
    by: (subject: string, group: string) => `${subject} by ${group}`,
    count: (subject: string) => `How many ${subject} are there?`,
    top: (count: number, subject: string) => `Top ${count} ${subject} by revenue`,
    inPeriod: (question: string, period: string) => `${question} in ${period}`,
    for: (question: string, values: string) => `${question} for ${values}`,
    list: (subject: string) => `List all ${subject}`,
    quoted: (word: string) => `“${word}”`,
    comma: ', ',
    joined: new Intl.ListFormat('en')
  },
  ar: {
    noConnection: 'لا يمكن سؤال أي قاعدة بيانات في هذه البيئة من هذا الجهاز. اختر بيئة أخرى.',
    unknownKind: (name: string, speaksSql: boolean) =>
      `لا أستطيع كتابة استعلامات ${name} من دون نموذج لغوي${speaksSql ? '، لكنني أنفّذ ما ترسله من SQL' : ''}.`,
    greeting: 'أهلًا! اسألني عن بياناتك.',
    notUnderstood:
      'لم أفهم هذا السؤال. من دون نموذج لغوي أجيب عن الأسئلة البسيطة فقط، وأنفّذ أي استعلام SQL ترسله.',
    missing: (words: string) =>
      `لا أعرف كيف أتعامل مع ${words} هنا، ولن أخمّن رقمًا. أعد صياغة السؤال، أو اسأل من دون ذلك.`,
    tables: (lines: string[]) => `تحتوي قاعدة البيانات على هذه الجداول:\n\n${list(lines)}`,
    otherTables: (count: string) => `و${count} غيرها`,
    rowsOf: (table: string, count: string | null) =>
      `**${table}**${count ? `، وعدد صفوفه نحو ${count}` : ''}`,
    ended: (newest: string) => `تنتهي البيانات في ${newest}، أي قبل الفترة التي تسأل عنها.`,
    moved: (newest: string) => `تنتهي البيانات في ${newest}، لذا تخص الإجابة أحدث فترة تغطيها.`,
    value: (subject: string, value: string) => `${subject}: **${value}**.`,
    share: (subject: string, percent: string, part: string, all: string) =>
      `${subject}: **${percent}٪**، أي ${part} من ${all}.`,
    groups: (subject: string, isRising: boolean, top: string, value: string) =>
      `${subject}. ${isRising ? 'الأدنى' : 'الأعلى'} **${top}** بـ **${value}**.`,
    compared: (
      subject: string,
      [before, after]: string[],
      [first, second]: string[],
      change: string | null
    ) =>
      `${subject}: **${after}** (${second})، بعد ${before} (${first}).${change ? ` أي **${change}**.` : ''}`,
    currencies: (names: string) =>
      `هذه المبالغ بعدة عملات (${names})، فلا يمكن جمعها أو مقارنتها. اسأل عن عملة واحدة منها.`,
    more: (percent: string) => `زيادة ${percent}٪`,
    less: (percent: string) => `انخفاض ${percent}٪`,
    sorted: (subject: string, column: string, isRising: boolean) =>
      `${subject}، بدءًا من ${isRising ? 'الأدنى' : 'الأعلى'} حسب ${column}:`,
    timed: (subject: string, isRising: boolean) => `${subject}، بدءًا من ${isRising ? 'الأقدم' : 'الأحدث'}:`,
    rows: (count: string, hasMore: boolean) => (hasMore ? `أول ${count} صف.` : `عدد الصفوف: ${count}.`),
    listed: (subject: string, count: string, hasMore: boolean) =>
      `${subject}. العدد: **${hasMore ? `أكثر من ${count}` : count}**.`,
    cut: (rows: string | null, columns: string | null) =>
      `يظهر هنا ${[rows && `أول ${rows} صفًا`, columns && `${columns} أعمدة`].filter(Boolean).join(' و')}، والباقي في الجدول أعلاه.`,
    none: 'لم يعثر الاستعلام على أي صف.',
    noneOf: (subject: string) =>
      `لم أجد شيئًا: ${subject}. إن كان ينبغي أن توجد نتائج، فربما بحثت في المكان الخطأ؛ أعد صياغة السؤال.`,
    saved: (count: string) => `حُفظت كل الصفوف، وعددها **${count}**، في جدول.`,
    counted: (subject: string) => `عدد ${subject}`,
    having: (subject: string, rows: string, arePeople: boolean) =>
      `${subject} ${arePeople ? 'الذين لديهم' : 'التي لها'} ${bare(rows)}`,
    different: (column: string, rows: string) => `عدد القيم المختلفة في «${column}» ضمن ${rows}`,
    rowsOfAll: (subject: string) => `قائمة ${subject}`,
    without: (values: string) => `من دون ${values}`,
    beforeDiscounts: 'قبل الخصم',
    open: 'ما زالت مفتوحة',
    withoutCancelled: (subject: string) => `من دون ${subject} الملغاة`,
    withoutFailed: (subject: string) => `من دون ${subject} الفاشلة`,
    withAny: (subject: string, period: string) => `مع ${bare(subject)}${period && ` ${period}`}`,
    withoutAny: (subject: string, period: string) => `من دون ${bare(subject)}${period && ` ${period}`}`,
    over: (column: string, number: string) => `${column} أكثر من ${number}`,
    exactly: (column: string, number: string) => `${column}: ${number}`,
    under: (column: string, number: string) => `${column} أقل من ${number}`,
    many: (than: Many['than'], number: string, rows: string) =>
      `${{ over: 'أكثر من', under: 'أقل من', exactly: 'عدد' }[than]} ${number} من ${rows}`,
    before: (column: string, time: string) => `${column} ${time}`,
    days: (from: string, to: string) => `عدد الأيام من ${from} إلى ${to}`,
    hours: (number: string) => `أي ${number} ساعة.`,
    per: (rows: string, one: string) => `عدد ${rows} لكل ${bare(one)}`,
    above: (column: string, other: string) => `${column} > ${other}`,
    notAbove: (column: string, other: string) => `${column} ≤ ${other}`,
    current: (time: string) => `${time} ${/ة$/.test(time) ? 'الحالية' : 'الحالي'}`,
    not: (what: string) => `غير ${what}`,
    gone: (what: string) => `من دون ${/^\p{Script=Arabic}+$/u.test(what) ? `ال${bare(what)}` : what}`,
    average: (what: string) => `متوسط ${what}`,
    valueOf: (one: string) => `قيمة ${one}`,
    total: (what: string) => `مجموع ${what}`,
    by: (subject: string, group: string) => `${subject} حسب ${group}`,
    count: (subject: string) => `كم عدد ${subject}؟`,
    top: (count: number, subject: string) =>
      `أفضل ${count} ${count > 2 && count < 11 ? bare(subject) : `من ${subject}`} حسب الإيرادات`,
    inPeriod: (question: string, period: string) => `${question} في ${period}`,
    for: (question: string, values: string) => `${question} (${values})`,
    list: (subject: string) => `اعرض كل ${subject}`,
    quoted: (word: string) => `«${word}»`,
    comma: '، ',
    joined: new Intl.ListFormat('ar')
  }
};

export const phrasesIn = (language: Language) => PHRASES[language];

export const capitalize = (text: string) => text && text[0].toUpperCase() + text.slice(1);

const ALREADY_SEVERAL = /(s|people|staff|equipment|stock|inventory|furniture|waste|fuel)$/i;

/** What the rows of a table are called together. */
export function rowsIn({ label }: Table, language: Language): string {
  const name = spoken(label, language, true);
  return language === 'ar' || ALREADY_SEVERAL.test(name) ? name : plural(name);
}

const plural = (name: string) => name.replace(/(?<![aeiou])y$/i, 'ie').replace(/(ch|sh|x)$/i, '$1e') + 's';

/** What is measured or listed, without what narrows it down. */
export function figureOf(intent: Intent, language: Language): string {
  const { table, measure } = intent;
  const phrases = phrasesIn(language);
  const name = (label: string) => spoken(label, language);
  if (!measure) return phrases.rowsOfAll(rowsIn(table, language));
  if (measure.how === 'share' && measure.columns.length === 0) return rowsIn(table, language);
  if (measure.how === 'count' && measure.columns.length > 0)
    return phrases.different(name(measure.columns[0]), rowsIn(table, language));
  if (measure.how === 'count')
    return phrases.counted(
      measure.once
        ? phrases.having(
            rowsIn(measure.once, language),
            rowsIn(table, language),
            isPeople(measure.once.meaning)
          )
        : rowsIn(table, language)
    );
  const one = measure.once?.label ?? table.label;
  if (measure.between) {
    const [from, to] = measure.between.map((column) => state(column.name, language));
    return phrases.average(phrases.days(from, to));
  }
  if (isPerEach(measure)) return phrases.average(phrases.per(rowsIn(table, language), name(singular(one))));
  if (measure.how === 'avg')
    return phrases.average(
      isMoney(intent)
        ? phrases.valueOf(name(language === 'en' ? singular(one) : one))
        : name(measure.columns[0])
    );
  if (isMoney(intent) && isRevenue(table)) return name('revenue');
  return phrases.total(isMoney(intent) ? rowsIn(table, language) : name(measure.columns.at(-1)!));
}

export const groupName = ({ group, table }: Intent, language: Language): string | null =>
  group ? spoken(labelOfGroup(group, table), language) : null;

/** "Shipped" for `shipped_at`, without what a time would follow. */
const state = (name: string, language: Language) =>
  spoken(
    name.replace(/^is_|(?<!^check)_(on|at|in|date|id|flag)$|(?<=[a-z])(On|At|In|Date|Id|Flag)$/g, ''),
    language
  );

/** Arabic has another ending for what is said of people: "active" members, and "active" campaigns. */
const ofPeople = (adjective: string) => adjective.replace(/^(?!ال)(\S+[^ا])ة$/, '$1ين');

/** Of many values, a few say which are meant. */
const MOST_TOLD = 5;

function tellFilter(filter: Filter, language: Language): string {
  const phrases = phrasesIn(language);
  const { table } = filter.place;
  const name = state(filter.place.column.name, language);
  const column = language === 'ar' && isPeople(table.meaning) ? ofPeople(name) : name;
  if ('number' in filter)
    return phrases[filter.is](column, formatFigure(filter.number, Number.isInteger(filter.number) ? 0 : 2));
  if (filter.is === 'without') {
    const { path, period, many } = filter;
    const rows = rowsIn(path[0].from, language);
    return phrases[filter.isNegated ? 'withAny' : 'withoutAny'](
      many ? phrases.many(many.than, formatFigure(many.number, 0), rows) : rows,
      period ? tellPeriod(period, language) : ''
    );
  }
  if (filter.is === 'not gone') {
    if (filter.open === 'undone') return phrases.open;
    if (!isState(filter.place.column)) return phrases.gone(column);
    return phrases[isPayment(table) ? 'withoutFailed' : 'withoutCancelled'](rowsIn(table, language));
  }
  if (filter.is === 'above')
    return phrases[filter.isNegated ? 'notAbove' : 'above'](column, state(filter.other.name, language));
  if (filter.is === 'now' && filter.period) return tellPeriod(filter.period, language);
  if (filter.is === 'now' || (filter.is === 'before' && filter.isNegated))
    return phrases.current(spoken(singular(table.label), language));
  if (filter.is === 'before') return phrases.before(column, tellPeriod({ to: filter.day }, language));
  if (filter.is === 'set' && filter.place.column.kind !== 'date')
    return filter.isNegated ? phrases.withoutAny(column, '') : column;
  if (filter.is !== 'one of') return filter.isNegated ? phrases.not(column) : column;
  const { codes } = filter.place.column;
  const told = [...new Set(filter.values.map((value) => escape(codes?.get(value) ?? value)))];
  const values = [...told.slice(0, MOST_TOLD), ...(told.length > MOST_TOLD ? ['…'] : [])].join(phrases.comma);
  return filter.isNegated ? phrases.without(values) : values;
}

function tellPeriods({ periods, date, table, group }: Intent, language: Language): string[] {
  if (periods.length > 1 || !date || (periods.length === 0 && !(group && 'unit' in group))) return [];
  const period = periods.length > 0 ? tellPeriod(periods[0], language) : '';
  const { meaning, name } = date.column;
  // "Customers (2025)" would not say that it is about when they signed up.
  const isPlain =
    date.table !== table ||
    meaning.includes(table.meaning) ||
    (/^(created|date|time)/i.test(name) && !isParty(table));
  const time = language === 'ar' ? spoken(name, language) : state(name, language);
  return [isPlain ? period : `${time} ${period}`.trim()].filter(Boolean);
}

/** The whole of what an answer is about, so that nobody takes it for something else. */
export function subjectOf(intent: Intent, language: Language): string {
  const phrases = phrasesIn(language);
  const group = groupName(intent, language);
  const figure = figureOf(intent, language);
  const isGross = isMoney(intent) && intent.measure!.columns.length > 1 && isReduced(intent.table);
  const details = [
    ...tellPeriods(intent, language),
    ...intent.filters.map((filter) => tellFilter(filter, language)),
    ...(isGross ? [phrases.beforeDiscounts] : []),
    ...(isMoney(intent) ? [currencyNamed(intent.measure!.columns[0]) ?? []].flat() : [])
  ];
  const subject = capitalize(group ? phrases.by(figure, group) : figure);
  return details.length > 0 ? `${subject} (${[...new Set(details)].join(phrases.comma)})` : subject;
}

/** Whether a cell of a result tells that there is nothing. */
export const isNothing = (value: unknown): boolean => value === null || (value !== '' && Number(value) === 0);

export const hasNothing = (records: Row[]): boolean =>
  records.every((row) => Object.values(row).every(isNothing));

/** What came back, in a sentence or two and a small table. */
export function describeResult(
  intent: Intent,
  records: Row[],
  /** Of a list; null when nobody knows. */
  total: number | null,
  language: Language
): string {
  const phrases = phrasesIn(language);
  const { measure, group, order, periods } = intent;
  const subject = subjectOf(intent, language);
  // Nobody asks for what isn't there: mostly the question meant something else.
  if (hasNothing(records)) return phrases.noneOf(subject);
  if (!measure) {
    const place = order?.place === 'measure' ? undefined : order?.place;
    const head =
      !intent.limit || !place
        ? phrases.listed(subject, formatFigure(total ?? records.length), total === null)
        : place.column.kind === 'date'
          ? phrases.timed(subject, order!.isRising)
          : phrases.sorted(subject, spoken(place.column.name, language), order!.isRising);
    return `${head}\n\n${writeTable(records, language)}`;
  }

  const keys = Object.keys(records[0]);
  const values = group ? keys.slice(1) : keys;
  if (measure.how === 'share') {
    const [part, all, percent] = values.map((key) => formatFigure(records[0][key]));
    return phrases.share(subject, String(Number(records[0][keys[2]])) || percent, part, all);
  }
  const isWhole = records.every((row) => values.every((key) => Number.isInteger(Number(row[key]))));
  const figure = (value: unknown) => formatFigure(value ?? 0, isWhole ? 0 : 2);
  if (!group && periods.length === 2) return comparePeriods(records[0], keys);
  if (!group) {
    const value = Number(records[0][values[0]]);
    const told = phrases.value(subject, figure(records[0][values[0]]));
    return measure.between && value < 2 ? `${told} ${phrases.hours(formatFigure(value * 24, 1))}` : told;
  }

  const last = values.at(-1)!;
  const isRising = order?.isRising ?? false;
  const known = records.filter((row) => row[last] !== null && row[keys[0]] !== null);
  const top = known.reduce(
    (best, row) => (Number(row[last]) > Number(best[last]) !== isRising ? row : best),
    known[0] ?? records[0]
  );
  const sentence = isByCurrency(intent)
    ? `${subject}:`
    : phrases.groups(subject, isRising, cell(top[keys[0]]), figure(top[last]));
  // A chart shows the same rows.
  if (intent.isChart) return sentence;
  const figures = records.map((row) => ({
    ...row,
    ...Object.fromEntries(values.map((key) => [key, figure(row[key])]))
  }));
  return `${sentence}\n\n${writeTable(figures, language)}`;

  function comparePeriods(row: Row, columns: string[]): string {
    const [first, second] = columns.map((key) => Number(row[key] ?? 0));
    const percent = first ? Math.round((Math.abs(second - first) / first) * 100) : 0;
    const { relative } = periods[1];
    // What still goes on may become more.
    const isOpen = second < first && relative && 'offset' in relative && relative.offset === 0;
    const change = percent && !isOpen ? phrases[second > first ? 'more' : 'less'](String(percent)) : null;
    const names = periods.map((period) => tellPeriod(period, language));
    return phrases.compared(subject, [figure(first), figure(second)], names, change);
  }
}

export function describeRows(records: Row[], hasMore: boolean, language: Language): string {
  const phrases = phrasesIn(language);
  if (records.length === 0) return phrases.none;
  return `${phrases.rows(formatFigure(records.length), hasMore)}\n\n${writeTable(records, language)}`;
}

const TABLE = { columns: 8, rows: 12, cell: 60 };

function writeTable(records: Row[], language: Language): string {
  const all = columnsOf(records);
  const columns = all.slice(0, TABLE.columns);
  const line = (cells: string[]) => `| ${cells.join(' | ')} |`;
  const shown = records.slice(0, TABLE.rows);
  const digits = columns.map((column) => Math.max(...shown.map((row) => fractionOf(row[column]))));
  // Databases may put those without a value first.
  const firstOf = (column: string) => records.find((row) => row[column] != null)?.[column];
  const rows = records.length > TABLE.rows ? String(TABLE.rows) : null;
  const cut = all.length > columns.length ? String(TABLE.columns) : null;
  return [
    // An Arabic name stays as it was given: "الفرق" may be the difference, and the teams.
    line(columns.map((column) => escape(spoken(column, isArabic(column) ? 'en' : language)))),
    line(columns.map((column) => (isNumeric(firstOf(column)) ? '---:' : '---'))),
    ...shown.map((row) => line(columns.map((column, index) => cell(row[column], digits[index])))),
    ...(rows || cut ? ['', phrasesIn(language).cut(rows, cut)] : [])
  ].join('\n');
}

const isNumeric = (value: unknown) => typeof value === 'number' || /^-?[\d,]+(\.\d+)?$/.test(String(value));

/** A count or a sum, which databases may give as text to keep it exact. */
export function formatFigure(value: unknown, digits = 0): string {
  if (value === null || !Number.isFinite(Number(value))) return cell(value);
  const size = Math.abs(Number(value));
  const format = new Intl.NumberFormat(
    'en',
    // What is only small doesn't read as nothing.
    size > 0 && size < 10 ** -digits
      ? { maximumSignificantDigits: 3 }
      : { minimumFractionDigits: digits, maximumFractionDigits: digits }
  );
  // By its text: a number would lose digits.
  return format.format(String(value) as `${number}`);
}

/** To the minute, as one would write it by hand. */
const MOMENT = /^(\d{4}-\d\d-\d\d)T(?:00:00:00|(\d\d:\d\d):\d\d)(?:\.\d+)?Z?$/;
/** Databases give as a number whatever a number holds: a shorter text is a version or a code. */
const isName = (value: unknown) => typeof value === 'string' && value.length <= 15;
/** How many digits stand behind the point; money has two, also where the last is a zero that got lost. */
const fractionOf = (value: unknown): number => {
  if (isName(value)) return 0;
  const fraction = /^-?\d+\.(\d+)$/.exec(String(value))?.[1];
  return fraction ? Math.min(Math.max(fraction.length, 2), 6) : 0;
};

/** `digits` is what the column's figures have behind the point. */
function cell(value: unknown, digits = fractionOf(value)): string {
  if (value === null || value === undefined) return '–';
  if (digits > 0 && isNumeric(value) && !isName(value)) return formatFigure(value, digits);
  const text = (typeof value === 'object' ? JSON.stringify(value) : String(value)).replace(
    MOMENT,
    (_, day, time) => (time ? `${day} ${time}` : day)
  );
  return escape(text.length > TABLE.cell ? `${text.slice(0, TABLE.cell - 1)}…` : text);
}

/** A whole address by itself, which becomes a link; backslashes would be part of it. */
const ADDRESS =
  /(?<![^\s(])(?:(?:https?:\/\/|www\.)[\w./:?=&%#~+,@-]*[\w/]|[\w.+-]+@[\w-]+(?:\.[\w-]+)+)(?=[.,;:!?)]*(?:\s|$))/;
/** What means something to markdown. "R&D", "in_transit" and "$5" don't, and are copied as they are. */
const SIGNS = [
  /[\\|`*~<@]/,
  /(?<![\p{L}\p{N}])_|_(?![\p{L}\p{N}])/u,
  /^[#>]/,
  /&(?=#?\w+;)/,
  /\$(?=.*\$(?!\d))|(?<=\$.*)\$(?!\d)/,
  /:(?=\/\/)|(?<=www)\./
];
const ADDRESS_OR_SIGN = new RegExp(
  [`(${ADDRESS.source})`, ...SIGNS.map(({ source }) => source)].join('|'),
  'giu'
);

/**
 * As text and nothing else: neither a picture nor a formula comes out of what a database says. A backslash before a
 * bracket would begin one.
 */
export const escape = (text: string): string =>
  text
    .replace(/\s+/g, ' ')
    .replace(ADDRESS_OR_SIGN, (found, address) => address ?? `\\${found}`)
    .replaceAll('[', '&#91;');
