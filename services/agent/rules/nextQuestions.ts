import { isDeepStrictEqual } from 'node:util';
import type { FollowUpSuggestion } from '@halcyr/shared/messages';
import type { Schema, Table } from '../catalogue.ts';
import type { Language } from '../language.ts';
import { tellPeriod, type Period } from './periods.ts';
import { toEnglish } from './arabic/toEnglish.ts';
import { readQuestion } from './mentions.ts';
import { recognizeValues, type StoredValue } from './storedValues.ts';
import { currencyIn, isByCurrency } from './currencies.ts';
import { isFreeText, nameOf } from './conventions/labels.ts';
import { hiddenIncome, isIncome, moneyOf } from './conventions/money.ts';
import { isParty } from './conventions/people.ts';
import { dateOf } from './conventions/times.ts';
import { isDistinct, isMoney, type Intent } from './understanding/intent.ts';
import { understand } from './understanding/understand.ts';
import { capitalize, figureOf, groupName, phrasesIn, rowsIn } from './wording.ts';

/** As many as stand well below an answer. */
const MOST = 3;

/** Where a question is asked, which decides what the rules make of it. */
export interface Setting {
  schema: Schema;
  today: string;
  language: Language;
}

/** Questions for what is meant, each of which the rules were seen to read so. */
function offer(
  wishes: [kind: FollowUpSuggestion['kind'], meant: Intent][],
  setting: Setting
): FollowUpSuggestion[] {
  const offered = new Map<string, FollowUpSuggestion>();
  for (const [kind, meant] of wishes) {
    if (offered.size === MOST) break;
    const question = askFor(meant, setting.language);
    if (question && !offered.has(question) && isRead(question, meant, setting))
      offered.set(question, { kind, question });
  }
  return [...offered.values()];
}

/** A question that should be understood as this intent; null where none would be. */
function askFor(intent: Intent, language: Language): string | null {
  const phrases = phrasesIn(language);
  const { table, measure, periods, filters, limit, group } = intent;
  const values = filters.flatMap((filter) =>
    filter.is === 'one of' && !filter.isNegated ? filter.values : []
  );
  if (periods.length > 1 || measure?.how === 'share' || (measure && isDistinct(measure))) return null;
  const rows = rowsIn(table, language);
  const by = groupName(intent, language);
  let question = measure ? capitalize(figureOf(intent, language)) : phrases.list(rows);
  if (by) question = phrases.by(question, by);
  else if (measure?.how === 'count') question = phrases.count(rows);
  if (limit && group && 'table' in group && isMoney(intent))
    question = phrases.top(limit, rowsIn(group.table, language));
  const [, asked, mark = ''] = /^(.*?)([?؟]?)$/.exec(question)!;
  question = values.length > 0 ? phrases.for(asked, phrases.joined.format(values)) : asked;
  const period = periods[0] && tellPeriod(periods[0], language);
  // One speaks of a single day in other words than of a month.
  if (period && (/^\d\d? /.test(period) || !periods[0].from || !periods[0].to)) return null;
  return (period ? phrases.inPeriod(question, period) : question) + mark;
}

function isRead(question: string, meant: Intent, { schema, today }: Setting): boolean {
  const known = meant.filters.flatMap((filter): StoredValue[] =>
    filter.is === 'one of' ? filter.values.map((value) => ({ place: filter.place, value })) : []
  );
  const mentions = recognizeValues(readQuestion(toEnglish(question).text, schema, today), known);
  const { intent, missing } = understand(mentions, schema, today);
  const told = ({ table, measure, group }: Intent) => [table, measure, group];
  return missing.length === 0 && intent !== null && isDeepStrictEqual(told(intent), told(meant));
}

const COUNT: Intent['measure'] = { how: 'count', columns: [] };
const whole = (table: Table): Intent => ({ table, filters: [], periods: [], isChart: false, asked: [] });

/** What leads on from an answer. */
export function leadOn(
  intent: Intent,
  records: Record<string, unknown>[],
  setting: Setting
): FollowUpSuggestion[] {
  const { measure, group, periods, date, table } = intent;
  const changed = (change: Partial<Intent>): Intent => ({
    ...intent,
    limit: undefined,
    order: undefined,
    ...change
  });
  const wishes: Parameters<typeof offer>[0] = [];
  if (measure && group && 'unit' in group && group.unit !== 'year') {
    const years = records.flatMap((row) => /^\d{4}/.exec(String(Object.values(row)[0]))?.[0] ?? []);
    const newest = Math.max(...years.map(Number));
    const year: Period = { from: `${newest}-01-01`, to: `${newest + 1}-01-01` };
    if (years.length > 0 && periods.length === 0) wishes.push(['narrow', changed({ periods: [year] })]);
    wishes.push(['widen', changed({ group: { unit: 'year' }, periods: [] })]);
  } else if (measure && measure.how !== 'share' && !isByCurrency(intent) && (date || dateOf(table)))
    wishes.push(['narrow', changed({ group: { unit: 'month' } })]);
  if (measure?.how !== 'count' || group) wishes.push(['verify', { ...whole(table), measure: COUNT }]);
  return offer(wishes, setting);
}

/**
 * What can be asked instead of a question that was refused: the same without the words that found no part, then what
 * the tables tell that it names, and then what the others do.
 */
export function leadBack(understood: Intent | null, named: Table[], setting: Setting): FollowUpSuggestion[] {
  const known = setting.schema.tables.filter(
    (table) => table.rowCount !== 0 && table.primaryKey.length < 2 && (nameOf(table) || dateOf(table))
  );
  const rank = (table: Table) => (named.includes(table) ? Infinity : (table.rowCount ?? 0));
  const tables = known.toSorted((a, b) => Number(rank(b) > rank(a)) - Number(rank(b) < rank(a)));
  const [sold] = tables
    .filter((table) => moneyOf(table) && dateOf(table) && isIncome(table) && !isMixed(table))
    .sort((a, b) => hiddenIncome(a) - hiddenIncome(b));
  const revenue: Intent[] = sold
    ? [{ ...whole(sold), measure: { how: 'sum', columns: moneyOf(sold)! }, group: { unit: 'month' } }]
    : [];
  const ways = [byMonth, byKind, inAll];
  const others = tables.flatMap((table, index) => {
    const way = ways[index % ways.length];
    return [...way(table), ...inAll(table)].slice(0, 1);
  });
  const wishes = [
    ...(understood?.measure ? [understood] : []),
    ...(named.length > 0 ? [...others, ...revenue] : [...revenue, ...others])
  ];
  return offer(
    wishes.map((meant) => ['widen', meant]),
    setting
  );
}

/** Where amounts may be in several currencies, their sum is no sure answer. */
const isMixed = (table: Table): boolean =>
  currencyIn({ ...whole(table), measure: { how: 'sum', columns: moneyOf(table)! } }) !== undefined;

const inAll = (table: Table): Intent[] => [{ ...whole(table), measure: COUNT }];

const byMonth = (table: Table): Intent[] =>
  dateOf(table) && !isParty(table) ? [{ ...whole(table), measure: COUNT, group: { unit: 'month' } }] : [];

function byKind(table: Table): Intent[] {
  const column = table.columns.find(
    (each) =>
      each.kind === 'text' &&
      /status|type|kind|category|country|city/.test(each.meaning) &&
      !isFreeText({ table, column: each })
  );
  return column ? [{ ...whole(table), measure: COUNT, group: { place: { table, column } } }] : [];
}
