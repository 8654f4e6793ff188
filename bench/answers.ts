import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import pg from 'pg';
import { createAdapter } from '../packages/adapters/src/createAdapter.ts';
import { startPostgres } from '../packages/adapters/test/servers.ts';
import type { Row } from '../scripts/bench.ts';
import { openDesktop } from '../services/agent/scriptedDesktop.ts';
import { holds, isRefusal } from '../services/agent/testing/grading.ts';
import { createServices } from '../services/index.ts';
import { QUESTIONS, TODAY, type Question } from './answers/questions.ts';

const SETTINGS = { ports: { web: 0, agent: 0, extracts: 0, data: 0 }, sampleDatabase: false };

/** What the agent answers without a language model, about databases that its rules were not written for. */
export async function run(): Promise<Row[]> {
  const server = await startPostgres();
  const services = createServices({ ...SETTINGS, clock: () => Date.parse(`${TODAY}T10:00:00Z`) });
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
    read: async ({ connectionId, ...input }) =>
      JSON.parse(JSON.stringify(await adapter.read(uris.get(connectionId)!, input)))
  });

  async function examine(name: string, questions: Question[]): Promise<Row[]> {
    await server.run(`create database ${name}`);
    // Values as the database writes them.
    const database = new pg.Client({
      ...server.login,
      database: name,
      types: { getTypeParser: () => (text: string) => text }
    });
    await database.connect();
    await database.query(readFileSync(resolve(import.meta.dirname, `answers/${name}.sql`), 'utf8'));
    await database.query('analyze');
    const { _id } = store.insert('connections', { organizationId, name, type: 'postgres', uris: [] });
    uris.set(_id, server.uri.replace(/postgres$/, name));
    const list = store.insert('connectionLists', { organizationId, name, connectionIds: [_id] });

    const counts = { right: 0, refused: 0 };
    const wrong: Row[] = [];
    for (const [kind, asked, ...readings] of questions) {
      const conversation = { userId, organizationId, connectionListId: list._id };
      const { _id: conversationId } = store.insert('conversations', conversation);
      for (const question of [asked].flat()) await desktop.ask(conversationId, question);
      const rows = store.list('conversationMessages', (row) => row.conversationId === conversationId);
      const answer = rows.at(-1)!.content.replace(/\\(.)/g, '$1');
      const truths = [];
      for (const text of readings) truths.push((await database.query({ text, rowMode: 'array' })).rows);
      if (isRefusal(answer)) counts[truths.length > 0 ? 'refused' : 'right']++;
      else if (truths.some((truth) => tells(answer, truth, kind === 'best'))) counts.right++;
      else wrong.push({ name: `  ${[asked].flat().join(' / ')}`, value: 'wrong' });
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
    for (const [name, questions] of Object.entries(QUESTIONS)) rows.push(...(await examine(name, questions)));
  } finally {
    desktop.socket.close();
    adapter.closeResting?.();
    await services.stop();
    await server.stop();
  }
  return rows;
}

/** Whether an answer has all of these rows, and the best one at its head where that was asked for. */
function tells(answer: string, rows: unknown[][], isBest: boolean): boolean {
  if (rows.length === 0) return /^(There are none|لا يوجد)/m.test(answer);
  const [sentence, table = ''] = answer.split('\n\n|');
  const head = `${sentence}\n${table.split('\n')[2] ?? ''}`;
  const isFirst = !isBest || rows[0].every((value) => holds(head, value));
  return isFirst && rows.flat().every((value) => value === null || holds(answer, value));
}
