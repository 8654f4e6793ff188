/**
 * Answers without a language model. A question goes through this folder in four steps:
 *
 * 1. `recognize.ts` makes pieces of it, the mentions: tables and columns (`names.ts`), times (`periods.ts`), and what
 *    columns hold (`storedValues.ts`). Before that, `arabic/` puts it into English, `idioms.ts` says plainly what is said in
 *    other words than it means, and `lexicon.ts` finds what words mean in `vocabulary.ts`. Of old systems,
 *    `days.ts` finds what is a day, `spelledOut.ts` reads the short names by that, and `codes.ts` the values.
 * 2. `understanding/` reads the pieces in every way that its rules know, takes the one that goes least beyond the words,
 *    and refuses what stays in doubt. `conventions/` tells the rules what tables and columns usually are.
 * 3. `statement.ts` writes what was understood as SQL, and `pipeline.ts` for MongoDB.
 * 4. `wording.ts` tells the result, and `nextQuestions.ts` what else could be asked.
 *
 * A new word belongs into the vocabulary, and a new kind of question into the file of `understanding/` that decides it.
 * Each change may turn other questions: `npm run bench answers` shows which.
 */

import type { Connection } from '../../documents.ts';
import type { Answerer } from '../answerer.ts';
import type { Schema } from '../catalogue.ts';
import { kindOf, localConnections } from '../connections.ts';
import { languageOf, type Language } from '../language.ts';
import { inventModels } from '../invented.ts';
import { RULES } from '../models.ts';
import { findScene } from '../scenes.ts';
import type { Stage, Turn } from '../turn.ts';
import { drawChart, showVisuals } from '../visuals.ts';
import { toEnglish } from './arabic/toEnglish.ts';
import { dateOf } from './conventions/times.ts';
import { keepCurrenciesApart } from './currencies.ts';
import { openDatabase, type Database, type ReadResult } from './database.ts';
import { explainFailure } from './failures.ts';
import { leadBack, leadOn, type Setting } from './nextQuestions.ts';
import { startOf, tellPeriod } from './periods.ts';
import type { Mention, Place } from './mentions.ts';
import { recognizeInContext } from './recognize.ts';
import { findSql, type SentSql } from './pastedSql.ts';
import { labelOf } from './statement.ts';
import { moveTimes, relativeTimes } from './latestTimes.ts';
import { labelOfGroup, type Intent } from './understanding/intent.ts';
import { understand } from './understanding/understand.ts';
import {
  describeResult,
  describeRows,
  escape,
  formatFigure,
  hasNothing,
  isNothing,
  phrasesIn,
  subjectOf
} from './wording.ts';

/** How far back the question may be that a new one goes on from. */
const CONTEXT = 20;

/** Of a long list of tables, the largest are enough. */
const MOST_TABLES = 40;

/** Answers without a language model: simple questions by rules, and any SQL as it is. */
export function createRuleAnswerer(stage: Stage): Answerer {
  const { store, clock, switches } = stage;

  /** The connection that the message names, else the first. */
  function findConnection(turn: Turn, message: string): Connection | undefined {
    const connections = localConnections(store, turn.conversation);
    const text = message.toLowerCase();
    return connections.find(({ name }) => text.includes(name.toLowerCase())) ?? connections[0];
  }

  /** What was asked before, the last one first. */
  const askedBefore = ({ conversation }: Turn): string[] =>
    store
      .list('conversationMessages', (row) => row.conversationId === conversation._id && row.role === 'user')
      .slice(-CONTEXT - 1, -1)
      .map(({ content }) => content)
      .filter((content) => !findSql(content) && !findScene(content))
      .reverse();

  async function answer(turn: Turn, message: string): Promise<void> {
    const language = languageOf(message);
    const phrases = phrasesIn(language);
    const connection = findConnection(turn, message);
    if (!connection) return turn.say(phrases.noConnection);
    const sent = findSql(message);
    if (sent) return runSql(turn, connection, sent, language);
    const database = await openDatabase(turn, stage, connection);
    if ('error' in database) return turn.say(explainFailure(database.error, language));
    const { schema, writer } = database;
    if (!writer) return turn.say(phrases.unknownKind(kindOf(connection), connection.type !== 'mongodb'));

    const [, isExtract, question] = /^\s*(extract\s+)?([\s\S]*)$/i.exec(message)!;
    const today = new Date(clock()).toISOString().slice(0, 10);
    const { text: asked, typedFor } = toEnglish(question);
    const earlier = askedBefore(turn).map((each) => toEnglish(each).text);
    const mentions = await recognizeInContext(database, asked, earlier, today);
    const { intent, missing } = understand(mentions, schema, today);
    if (!intent || missing.length > 0) {
      const named = mentions.flatMap((mention) => (mention.is === 'table' ? mention.table : []));
      turn.followUps = leadBack(intent, named, { schema, today, language });
      if (mentions.length === 0 && isGreeting(asked)) return turn.say(phrases.greeting);
      if (mentions.length > 0 && mentions.every(isAboutTables)) return turn.say(listTables(schema, language));
      // A figure under a question that was understood in part would be taken for its answer.
      const isClear = missing.length > 0 && missing.length < mentions.length;
      return turn.say(
        isClear
          ? phrases.missing(phrases.joined.format([...new Set(missing.map(typedFor))].map(phrases.quoted)))
          : phrases.notUnderstood
      );
    }
    const meant = await keepCurrenciesApart(database, intent);
    if ('error' in meant) return turn.say(explainFailure(meant.error, language));
    if ('currencies' in meant)
      return turn.say(phrases.currencies(meant.currencies.map(escape).join(phrases.comma)));
    if (isExtract) return save(turn, connection, writer.write(meant).query, language);
    return show(turn, database, meant, { schema, today, language });
  }

  return {
    listModels: async () => (switches.agent.inventsModels ? inventModels(clock()) : [RULES]),

    answer: (turn, { text }) => answer(turn, text),

    async resume(turn, question, { answers }) {
      const by = languageOf(question) === 'ar' ? 'حسب' : 'by';
      const [first, ...others] = answers.map(({ selected, other }) => [
        ...selected,
        ...(other ? [other] : [])
      ]);
      for (const choice of first) {
        const parts = findScene(question) ? [choice] : [question, by, choice];
        await answer(turn, [...parts, ...others.flat()].join(' '));
      }
    },

    lookBack: async () => null
  };
}

/** "Who works here" may be put in words that say nothing by themselves, and is a question all the same. */
const isGreeting = (text: string) => !/\p{L}/u.test(text) || /^\s*(hi|hello|hey|thanks?|good)/i.test(text);

const isAboutTables = (mention: Mention) =>
  mention.is === 'word' && ['tables', 'current'].includes(mention.word);

/** Runs what was understood and tells what came back. */
async function show(turn: Turn, database: Database, asked: Intent, setting: Setting): Promise<void> {
  const { language } = setting;
  const phrases = phrasesIn(language);
  const { read, writer } = database;
  let intent = asked;
  let result = await read(writer!.write(intent));
  if ('error' in result) return turn.say(explainFailure(result.error, language));
  if (intent.isSupposed && isEmpty(result)) return turn.say(phrases.notUnderstood);

  // The data may end before the time that was asked for; whom nobody sold to then is no news either.
  const times = relativeTimes(intent);
  const date = times?.date ?? intent.date;
  if (date && (isEmpty(result) || (times && intent.periods.length === 0))) {
    const newest = await newestIn(database, date);
    const lastDay = newest && tellPeriod({ from: newest, to: startOf('day', newest, 1) }, language);
    const moved = times && newest && moveTimes(intent, newest);
    if (moved) {
      result = await read(writer!.write((intent = moved)));
      if ('error' in result) return turn.say(explainFailure(result.error, language));
      await turn.say(phrases.moved(lastDay));
    } else if (newest && !times && intent.periods.some(({ from }) => from && from > newest))
      return turn.say(phrases.ended(lastDay));
  }

  const { hasMore } = result;
  const records = decode(intent, result.records);
  let total: number | null = records.length;
  if (hasMore && !intent.measure && !intent.limit) {
    const counted = await read(
      writer!.write({ ...intent, order: undefined, measure: { how: 'count', columns: [] } })
    );
    total = 'error' in counted ? null : Number(Object.values(counted.records[0])[0]);
  }
  // Less of nothing is nothing.
  turn.followUps = hasNothing(records)
    ? leadBack(null, [intent.table], setting)
    : leadOn(intent, records, setting);
  if (intent.isChart) await draw(turn, intent, records, language);
  return turn.say(describeResult(intent, records, total, language));
}

/** The last day of the data: nobody was hired lately, but orders came in all the same. */
async function newestIn({ schema, read, writer }: Database, date: Place): Promise<string> {
  const others = schema.tables.flatMap((table) => {
    const column = dateOf(table);
    return column && table !== date.table ? { table, column } : [];
  });
  const largest = others.toSorted((a, b) => (b.table.rowCount ?? 0) - (a.table.rowCount ?? 0));
  const days = [];
  for (const place of [date, ...largest.slice(0, 2)]) {
    const last = await read(writer!.newest(place));
    days.push('error' in last ? '' : String(last.records[0]?.newest ?? '').slice(0, 10));
  }
  return days.sort().at(-1)!;
}

/** Groups by what their codes stand for. */
function decode({ group, table }: Intent, records: ReadResult['records']): ReadResult['records'] {
  const codes = group && 'place' in group && group.place.column.codes;
  if (!codes) return records;
  const label = labelOfGroup(group, table);
  return records.map((row) => ({ ...row, [label]: codes.get(String(row[label]).trim()) ?? row[label] }));
}

/** No rows, or nothing in one of the times that are compared. */
function isEmpty({ records }: ReadResult): boolean {
  return Object.keys(records[0] ?? { none: null }).some((key) =>
    records.every((record) => isNothing(record[key]))
  );
}

/** The same figures as a chart, where there is more than one. */
async function draw(
  turn: Turn,
  intent: Intent,
  records: ReadResult['records'],
  language: Language
): Promise<void> {
  if (!intent.group || records.length === 0) return;
  const [x, ...y] = Object.keys(records[0]);
  const isTimed = 'unit' in intent.group;
  // The newest comes first in a table, and last in a chart.
  const rows = isTimed && !intent.order ? records.toReversed() : records;
  const title = subjectOf(intent, language);
  const type = isTimed && records.length > 24 ? 'line' : 'bar';
  const yLabel = labelOf(intent).replaceAll('_', ' ');
  const result = showVisuals([drawChart({ title, x, y, type, yLabel }, rows)]);
  if (!('error' in result)) await turn.showTool('run_code', { chart: { title, x, y, type } }, result);
}

async function runSql(
  turn: Turn,
  connection: Connection,
  { sql, isExtract, isExplain }: SentSql,
  language: Language
): Promise<void> {
  if (isExtract) return save(turn, connection, { operation: 'query', sql }, language);
  const result = await turn.callDesktop<ReadResult>('read', {
    connectionId: connection._id,
    limit: 100,
    ...(isExplain ? { operation: 'explain', explainSql: sql } : { operation: 'query', sql })
  });
  return turn.say(
    'error' in result
      ? explainFailure(result.error, language)
      : describeRows(result.records, result.hasMore, language)
  );
}

async function save(
  turn: Turn,
  { _id: connectionId }: Connection,
  query: object,
  language: Language
): Promise<void> {
  const result = await turn.callDesktop<{ rowCount: number }>('extract', { connectionId, ...query });
  return turn.say(
    'error' in result
      ? explainFailure(result.error, language)
      : phrasesIn(language).saved(formatFigure(result.rowCount))
  );
}

function listTables({ tables }: Schema, language: Language): string {
  const phrases = phrasesIn(language);
  const isLong = tables.length > MOST_TABLES;
  const told = isLong
    ? tables.toSorted((a, b) => (b.rowCount ?? 0) - (a.rowCount ?? 0)).slice(0, MOST_TABLES)
    : tables;
  const lines = told.map((table) =>
    phrases.rowsOf(table.label, table.rowCount === null ? null : formatFigure(table.rowCount))
  );
  return phrases.tables(
    isLong ? [...lines, phrases.otherTables(formatFigure(tables.length - MOST_TABLES))] : lines
  );
}
