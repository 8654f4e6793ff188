import type { StoredMetadata } from '@halcyr/shared/messages';
import type { Table } from '../catalogue.ts';
import { dateOf, type Intent } from './understand.ts';
import type { Language } from '../language.ts';
import { spoken } from './words.ts';

type Row = Record<string, unknown>;
type FollowUps = NonNullable<StoredMetadata['followUps']>;

const list = (items: string[]) => items.map((item) => `- ${item}`).join('\n');

const PHRASES = {
  en: {
    lookingUp: "I'll look up which tables there are.",
    noConnection:
      'No database of this environment can be asked from this computer. Add a connection to it, or choose another environment.',
    failed: (error: string) => `The database did not answer:\n\n> ${escape(error)}`,
    notUnderstood: (examples: string[]) =>
      `I did not find a table or figure that this is about. I answer simple questions such as:\n\n${list(examples)}\n\nI also run any SQL that you send me.`,
    tables: (lines: string[]) => `The database has these tables:\n\n${list(lines)}`,
    rowsOf: (table: string, count: string | null) => `**${table}**${count ? `, about ${count} rows` : ''}`,
    value: (subject: string, value: string) => `${subject}: **${value}**.`,
    groups: (subject: string, group: string, top: string, value: string) =>
      `${subject} by ${group}. The highest is **${top}** with **${value}**.`,
    rows: (count: string, hasMore: boolean) => `${count} rows${hasMore ? ', and there are more' : ''}.`,
    first: 'The first ones:',
    none: 'The query found no rows.',
    saved: (count: string) => `All **${count}** rows are saved as a table.`,
    ignored: (words: string) => `I could make nothing of “${words}”, so the result leaves it out.`,
    average: 'average',
    highest: 'highest',
    count: (subject: string) => `How many ${subject} are there?`,
    by: (subject: string, group: string) => `${subject} by ${group}`,
    top: (subject: string) => `Top ${subject}`,
    inYear: (question: string, year: string) => `${question} in ${year}`
  },
  ar: {
    lookingUp: 'سأبحث أولًا عن الجداول المتاحة.',
    noConnection: 'لا يمكن سؤال أي قاعدة بيانات في هذه البيئة من هذا الجهاز. أضف اتصالًا أو اختر بيئة أخرى.',
    failed: (error: string) => `لم تُجب قاعدة البيانات:\n\n> ${escape(error)}`,
    notUnderstood: (examples: string[]) =>
      `لم أجد جدولًا أو رقمًا يتعلق بهذا السؤال. أجيب عن أسئلة بسيطة مثل:\n\n${list(examples)}\n\nكما أنفّذ أي استعلام SQL ترسله.`,
    tables: (lines: string[]) => `في قاعدة البيانات هذه الجداول:\n\n${list(lines)}`,
    rowsOf: (table: string, count: string | null) => `**${table}**${count ? `، نحو ${count} صف` : ''}`,
    value: (subject: string, value: string) => `${subject}: **${value}**.`,
    groups: (subject: string, group: string, top: string, value: string) =>
      `${subject} حسب ${group}. الأعلى **${top}** بقيمة **${value}**.`,
    rows: (count: string, hasMore: boolean) => `عدد الصفوف: ${count}${hasMore ? '، وهناك المزيد' : ''}.`,
    first: 'هذه أولها:',
    none: 'لم يعثر الاستعلام على أي صف.',
    saved: (count: string) => `حُفظت كل الصفوف، وعددها **${count}**، في جدول.`,
    ignored: (words: string) => `لم أفهم «${words}»، لذلك لا تأخذها النتيجة في الحسبان.`,
    average: 'متوسط',
    highest: 'أعلى',
    count: (subject: string) => `كم عدد ${subject}؟`,
    by: (subject: string, group: string) => `${subject} حسب ${group}`,
    top: (subject: string) => `أفضل ${subject}`,
    inYear: (question: string, year: string) => `${question} في ${year}`
  }
};

export const phrasesIn = (language: Language) => PHRASES[language];

/** What came back, in a sentence or two and a small table. */
export function describeResult(intent: Intent, records: Row[], hasMore: boolean, language: Language): string {
  const phrases = phrasesIn(language);
  const { measure, group, ignored } = intent;
  const subject = capitalize(subjectOf(intent, language)) + (intent.year ? ` (${intent.year})` : '');
  const note = ignored.length > 0 ? [phrases.ignored(ignored.join(' '))] : [];
  if (!measure || records.length === 0)
    return [describeRows(records, hasMore, language), ...note].join('\n\n');

  const [groupKey, valueKey = groupKey] = Object.keys(records[0]);
  const digits = records.every((row) => Number.isInteger(Number(row[valueKey]))) ? 0 : 2;
  const figure = (row: Row) => formatFigure(row[valueKey], digits);
  if (!group) return [phrases.value(subject, figure(records[0])), ...note].join('\n\n');
  const top = records.reduce((best, row) => (Number(row[valueKey]) > Number(best[valueKey]) ? row : best));
  const groupName = spoken(group.unit ?? group.label, language);
  const sentence = phrases.groups(subject, groupName, cell(top[groupKey]), figure(top));
  const figures = records.map((row) => ({ ...row, [valueKey]: figure(row) }));
  return [sentence, writeTable(figures), ...note].join('\n\n');
}

export function describeRows(records: Row[], hasMore: boolean, language: Language): string {
  const phrases = phrasesIn(language);
  if (records.length === 0) return phrases.none;
  const count = phrases.rows(formatFigure(records.length), hasMore);
  return `${count}${records.length > TABLE.rows ? ` ${phrases.first}` : ''}\n\n${writeTable(records)}`;
}

/** Questions that lead on from an answer; each is one that the agent understands. */
export function suggestNext(intent: Intent, records: Row[], language: Language): FollowUps {
  const phrases = phrasesIn(language);
  const { table, measure, group, year } = intent;
  const verify = { kind: 'verify', question: phrases.count(spoken(table.label, language)) } as const;
  if (!measure) return [verify];
  const subject = capitalize(subjectOf(intent, language));
  const by = (unit: string) => phrases.by(subject, spoken(unit, language));
  const suggestions: FollowUps = [];
  const newest = /^\d{4}/.exec(String(Object.values(records[0] ?? {})[0]))?.[0];
  if (group?.unit && group.unit !== 'year') {
    if (!year && newest)
      suggestions.push({ kind: 'narrow', question: phrases.inYear(by(group.unit), newest) });
    suggestions.push({ kind: 'widen', question: by('year') });
  } else if (dateOf(table) && measure.how !== 'max')
    suggestions.push({ kind: 'narrow', question: by('month') });
  return measure.how === 'count' && !group ? suggestions : [...suggestions, verify];
}

/** What can be asked of these tables. */
export function giveExamples(tables: Table[], language: Language): string[] {
  const phrases = phrasesIn(language);
  const name = (table: Table) => spoken(table.label, language);
  const dated = tables.find((table) => table.label === 'orders') ?? tables.find(dateOf);
  const named = tables.filter((table) => table.columns.some((column) => column.name === 'name'));
  return [
    ...(dated ? [phrases.by(capitalize(name(dated)), spoken('month', language))] : []),
    ...named.slice(0, 2).map((table) => phrases.count(name(table)))
  ];
}

function subjectOf({ table, measure }: Intent, language: Language): string {
  const phrases = phrasesIn(language);
  const subject = spoken(measure?.label ?? table.label, language);
  if (measure?.how === 'avg') return `${phrases.average} ${subject}`;
  return measure?.how === 'max' ? `${phrases.highest} ${subject}` : subject;
}

const capitalize = (text: string) => text[0].toUpperCase() + text.slice(1);

const TABLE = { columns: 6, rows: 12, cell: 60 };

function writeTable(records: Row[]): string {
  const columns = Object.keys(records[0]).slice(0, TABLE.columns);
  const line = (cells: string[]) => `| ${cells.join(' | ')} |`;
  return [
    line(columns.map(escape)),
    line(columns.map((column) => (isNumeric(records[0][column]) ? '---:' : '---'))),
    ...records.slice(0, TABLE.rows).map((row) => line(columns.map((column) => cell(row[column]))))
  ].join('\n');
}

const isNumeric = (value: unknown) => typeof value === 'number' || /^-?[\d,]+(\.\d+)?$/.test(String(value));

/** A count or a sum, which databases may give as text to keep it exact. */
export function formatFigure(value: unknown, digits = 0): string {
  const figure = Number(value);
  if (value === null || !Number.isFinite(figure)) return cell(value);
  return figure.toLocaleString('en', { minimumFractionDigits: digits, maximumFractionDigits: digits });
}

/** To the minute, as one would write it by hand. */
const MOMENT = /^(\d{4}-\d\d-\d\d)T(\d\d:\d\d):\d\d(?:\.\d+)?Z$/;

function cell(value: unknown): string {
  if (value === null || value === undefined) return '–';
  const text = (typeof value === 'object' ? JSON.stringify(value) : String(value)).replace(MOMENT, '$1 $2');
  return escape(text.length > TABLE.cell ? `${text.slice(0, TABLE.cell - 1)}…` : text);
}

const escape = (text: string) => text.replace(/\s+/g, ' ').replace(/[\\|`*<[\]]/g, '\\$&');
