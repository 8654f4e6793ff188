import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import pg from 'pg';
import { createAdapter } from '../packages/adapters/src/createAdapter.ts';
import { startPostgres } from '../packages/adapters/test/servers.ts';
import type { Row } from '../scripts/bench.ts';
import { openDesktop } from '../services/agent/scriptedDesktop.ts';
import { holds, isNone, isRefusal } from '../services/agent/testing/grading.ts';
import { createServices } from '../services/index.ts';

const SETTINGS = { ports: { web: 0, agent: 0, extracts: 0, data: 0 }, sampleDatabase: false };

const KEPT = resolve(import.meta.dirname, 'answers');
/** Every question with the SQL that was run for it and its answer, for whoever wants to know why. */
const RECORD = resolve(import.meta.dirname, 'answers.log');

/** A set of questions: `questions.ts`, and its databases as `databases/NAME.sql`. */
interface Examination {
  /** Today, for the one who asks. */
  TODAY: string;
  QUESTIONS: Record<string, Question[]>;
}

/** What kind of question, the question (a list: those that went before it in the conversation), and SQL for each honest reading of it; none where the database doesn't know. */
export type Question = [kind: string, question: string | string[], ...readings: string[]];

/**
 * What the agent answers without a language model, about databases that its rules were not written for.
 * A folder behind the name is examined in place of those that are kept: `npm run bench answers ./mine`.
 */
export async function run(given: string[]): Promise<Row[]> {
  const folders = given.length > 0 ? given : readdirSync(KEPT).map((name) => resolve(KEPT, name));
  const server = await startPostgres();
  let today = '';
  const services = createServices({ ...SETTINGS, clock: () => Date.parse(`${today}T10:00:00Z`) });
  services.switches.agent.fullSpeed = true;
  await services.start();
  const { store } = services;
  const [{ _id: userId }] = store.list('users');
  const [{ organizationId }] = store.list('connectionLists');
  const adapter = createAdapter('postgres');
  const uris = new Map<string, string>();
  const desktop = await openDesktop(services, userId, {
    get_database_info: ({ connectionId }) => adapter.getDatabaseInfo(uris.get(connectionId)!),
    // As it comes over the wire.
    read: async ({ connectionId, ...input }) => {
      record.push(String(input.sql));
      return JSON.parse(JSON.stringify(await adapter.read(uris.get(connectionId)!, input)));
    }
  });
  const record: string[] = [];

  async function examine(folder: string, name: string, questions: Question[]): Promise<Row[]> {
    await server.run(`create database ${name}`);
    // Values as the database writes them.
    const database = new pg.Client({
      ...server.login,
      database: name,
      types: { getTypeParser: () => (text: string) => text }
    });
    // After a failure it is still open when the server ends.
    database.on('error', () => {});
    await database.connect();
    await database.query(readFileSync(resolve(folder, `databases/${name}.sql`), 'utf8'));
    await database.query('analyze');
    const { _id } = store.insert('connections', { organizationId, name, type: 'postgres', uris: [] });
    uris.set(_id, server.uri.replace(/postgres$/, name));
    const list = store.insert('connectionLists', { organizationId, name, connectionIds: [_id] });

    const counts = { right: 0, refused: 0 };
    const wrong: Row[] = [];
    for (const [kind, asked, ...readings] of questions) {
      const conversation = { userId, organizationId, connectionListId: list._id };
      const { _id: conversationId } = store.insert('conversations', conversation);
      record.push(`\n## ${name}, ${kind}: ${[asked].flat().join(' / ')}`);
      for (const question of [asked].flat()) await desktop.ask(conversationId, question);
      const rows = store.list('conversationMessages', (row) => row.conversationId === conversationId);
      const answer = rows.at(-1)!.content.replace(/\\(.)/g, '$1');
      const truths = [];
      for (const text of readings) truths.push((await database.query({ text, rowMode: 'array' })).rows);
      const isRight =
        isWhole(answer, truths) && truths.some((truth) => tells(answer, truth, kind === 'best'));
      const verdict =
        isRight && (isNone(answer) || !isRefusal(answer))
          ? 'right'
          : isRefusal(answer)
            ? truths.length > 0
              ? 'refused'
              : 'right'
            : 'wrong';
      if (verdict === 'wrong') wrong.push({ name: `  ${[asked].flat().join(' / ')}`, value: 'wrong' });
      else counts[verdict]++;
      record.push(`${verdict}: ${answer}`);
    }
    await database.end();
    return [
      { name: `${name}, ${questions.length} questions: right`, value: String(counts.right) },
      { name: `${name}: refused`, value: String(counts.refused) },
      { name: `${name}: wrong`, value: String(wrong.length), aim: 'none', holds: wrong.length === 0 },
      ...wrong
    ];
  }

  const rows: Row[] = [];
  try {
    for (const folder of folders) {
      const { href } = pathToFileURL(resolve(folder, 'questions.ts'));
      const { TODAY, QUESTIONS } = (await import(href)) as Examination;
      today = TODAY;
      for (const [name, questions] of Object.entries(QUESTIONS))
        rows.push(...(await examine(folder, name, questions)));
    }
  } finally {
    desktop.socket.close();
    adapter.closeResting?.();
    await services.stop();
    await server.stop();
    writeFileSync(RECORD, record.join('\n'));
  }
  return rows;
}

/** Whether an answer has all of these rows, and the best one at its head where that was asked for. */
function tells(answer: string, rows: unknown[][], isBest: boolean): boolean {
  if (isNone(answer)) return rows.flat().every((value) => Number(value) === 0);
  if (rows.length === 0) return false;
  const [sentence, table = ''] = answer.split('\n\n|');
  const head = `${sentence}\n${table.split('\n')[2] ?? ''}`;
  const isFirst = !isBest || rows[0].every((value) => holds(head, value));
  const told = rows.filter((row) => row.every((value) => value === null || holds(answer, value)));
  // Of a long list, only the table above the answer has all rows.
  const [, shown] = /(?:the first|أول) (\d+) /.exec(answer.split('\n').at(-1)!) ?? [];
  return isFirst && told.length >= Math.min(rows.length, Number(shown ?? Infinity));
}

/** Whether a list is as long as one of the readings says: one of all rows would hold the right ones too. */
function isWhole(answer: string, readings: unknown[][][]): boolean {
  const [, count] = /: \*\*([\d,]+)\*\*\.\n\n\|/.exec(answer) ?? [];
  return (
    !count || readings.some((rows) => [rows.length, ...rows.flat()].some((value) => holds(count, value)))
  );
}
