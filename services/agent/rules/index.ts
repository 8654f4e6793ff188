import type { Connection, Conversation } from '../../documents.ts';
import type { Store } from '../../store.ts';
import type { Answerer } from '../answerer.ts';
import { lookUpTables, readTables } from '../catalogue.ts';
import { languageOf } from '../language.ts';
import { listModels } from '../models.ts';
import type { Stage, Turn } from '../turn.ts';
import { findScene } from './scenes.ts';
import { writeStatement } from './statement.ts';
import { understand } from './understand.ts';
import {
  describeResult,
  describeRows,
  formatFigure,
  giveExamples,
  phrasesIn,
  suggestNext
} from './wording.ts';
import { wordsOf } from './words.ts';

interface ReadResult {
  records: Record<string, unknown>[];
  hasMore: boolean;
}

const SQL =
  /^(select|with|explain|table|values)\b(?!.*[?؟]\s*$)|^(insert into|update \S+ set|delete from|(drop|create|alter) table|truncate)\b/is;

export function createRuleAnswerer(stage: Stage): Answerer {
  const { store, switches, clock } = stage;
  return {
    listModels: async () => listModels(clock()),
    async answer(turn, { text }) {
      const scene = findScene(switches.agent.nextScene ?? text);
      switches.agent.nextScene = null;
      await (scene ? scene(turn, stage) : answerMessage(turn, store, text));
    },
    async resume(turn, question, { answers }) {
      const [first, ...others] = answers.map(({ selected, other }) => [
        ...selected,
        ...(other ? [other] : [])
      ]);
      for (const choice of first)
        await answerMessage(turn, store, [question, choice, ...others.flat()].join(' '));
    },
    lookBack: async () => null
  };
}

/** Answers from the conversation's databases: runs SQL as it is, and finds statements for plain questions. */
async function answerMessage(turn: Turn, store: Store, message: string): Promise<void> {
  const language = languageOf(message);
  const phrases = phrasesIn(language);
  const connection = findConnection(store, turn.conversation, message);
  if (!connection) return turn.say(phrases.noConnection);
  const connectionId = connection._id;
  const [, extract, request] = /^\s*(extract\s+)?(.*)$/is.exec(message)!;

  if (SQL.test(request)) {
    if (extract) return save(request);
    const explained = /^explain\s+(.*)$/is.exec(request)?.[1];
    const result = await turn.callDesktop<ReadResult>('read', {
      connectionId,
      limit: 100,
      ...(explained ? { operation: 'explain', explainSql: explained } : { operation: 'query', sql: request })
    });
    return turn.say(
      'error' in result
        ? phrases.failed(result.error)
        : describeRows(result.records, result.hasMore, language)
    );
  }

  await turn.say(phrases.lookingUp);
  const info = await lookUpTables(turn, store, connectionId);
  if ('error' in info) return turn.say(phrases.failed(info.error));
  const tables = readTables(info);

  const intent = understand(request, tables);
  const statement = intent && writeStatement(intent, connection.type);
  if (!statement) {
    const asksForTables = wordsOf(request).some((word) => ['table', 'schema', 'database'].includes(word));
    const lines = tables.map((table) =>
      phrases.rowsOf(table.label, table.rowCount === null ? null : formatFigure(table.rowCount))
    );
    return turn.say(
      asksForTables ? phrases.tables(lines) : phrases.notUnderstood(giveExamples(tables, language))
    );
  }
  if (extract) return save(statement.sql);
  const result = await turn.callDesktop<ReadResult>('read', {
    connectionId,
    operation: 'query',
    ...statement
  });
  if ('error' in result) return turn.say(phrases.failed(result.error));
  turn.followUps = suggestNext(intent, result.records, language);
  return turn.say(describeResult(intent, result.records, result.hasMore, language));

  async function save(sql: string): Promise<void> {
    const result = await turn.callDesktop<{ rowCount: number }>('extract', {
      connectionId,
      operation: 'query',
      sql
    });
    return turn.say(
      'error' in result ? phrases.failed(result.error) : phrases.saved(formatFigure(result.rowCount))
    );
  }
}

/** The connection that the message names, else the first that a desktop can ask. */
function findConnection(store: Store, conversation: Conversation, message: string): Connection | undefined {
  const ids = store.get('connectionLists', conversation.connectionListId)?.connectionIds ?? [];
  const connections = ids
    .map((id) => store.get('connections', id))
    .filter((connection) => connection !== null && connection.runtime !== 'connector') as Connection[];
  const text = message.toLowerCase();
  return connections.find(({ name }) => text.includes(name.toLowerCase())) ?? connections[0];
}
