import { ConvexClient } from 'convex/browser';
import { makeFunctionReference } from 'convex/server';
import { WebSocket } from 'ws';
import type { Row } from '../scripts/bench.ts';
import { createServices } from '../services/index.ts';
import { median, ms } from './_times.ts';

const CLIENTS = 50;
const ROUNDS = 40;
const LIMIT = 100;

/** How fast a change reaches everyone: 50 clients, each with 20 live queries. */
export async function run(): Promise<Row[]> {
  const services = createServices({
    ports: { web: 0, agent: 0, extracts: 0, data: 0 },
    sampleDatabase: false
  });
  await services.start();
  const { store, tokens, switches } = services;
  switches.tokenLifetime = 3600;
  const [user] = store.list('users');
  const [organization] = store.list('organizations');
  const conversations = store.list('conversations', (row) => row.userId === user._id);
  const { _id: id } = conversations.find((row) => row.archivedAt === undefined)!;
  const { _id: sessionId } = store.insert('sessions', { userId: user._id });

  const byOrganization = { organizationId: organization._id };
  const queries: [string, Record<string, unknown>][] = [
    ['conversations:list', {}],
    ['conversations:list', { includeRecap: true }],
    ['connections:list', byOrganization],
    ['connectionLists:list', byOrganization],
    ['connectionListSubscriptions:list', {}],
    ['organizations:listMine', {}],
    ['users:getPreferences', {}],
    ['billing:getUsageTotals', byOrganization],
    ...conversations.slice(0, 6).flatMap((row): [string, Record<string, unknown>][] => [
      ['conversations:get', { id: row._id }],
      ['conversationMessages:listByConversation', { conversationId: row._id }]
    ])
  ];

  let name = '';
  let arrived = 0;
  let everyoneKnows = () => {};
  let answers = 0;
  const clients = Array.from({ length: CLIENTS }, () => {
    const client = new ConvexClient(`http://127.0.0.1:${services.ports.data}`, {
      webSocketConstructor: WebSocket as never,
      unsavedChangesWarning: false,
      logger: false
    });
    client.setAuth(async () => tokens.mint(sessionId).token);
    for (const [path, args] of queries)
      client.onUpdate(makeFunctionReference<'query'>(path), args, (rows) => {
        answers++;
        const isNews = path === 'conversations:list' && !args.includeRecap && name !== '';
        if (!isNews || rows.find((row: { _id: string }) => row._id === id).name !== name) return;
        if (++arrived === CLIENTS) everyoneKnows();
      });
    return client;
  });
  while (answers < CLIENTS * queries.length) await new Promise((resolve) => setTimeout(resolve, 10));

  const times: number[] = [];
  for (let round = 1; round <= ROUNDS; round++) {
    arrived = 0;
    name = `Round ${round}`;
    const known = new Promise<void>((resolve) => (everyoneKnows = resolve));
    const start = performance.now();
    void clients[0].mutation(makeFunctionReference<'mutation'>('conversations:rename'), { id, name });
    await known;
    times.push(performance.now() - start);
  }
  await Promise.all(clients.map((client) => client.close()));
  await services.stop();

  const worst = Math.max(...times);
  return [
    { name: 'a change reaches 50 clients with 20 live queries each, median', value: ms(median(times)) },
    { name: 'the same, slowest of 40', value: ms(worst), aim: `at most ${LIMIT} ms`, holds: worst <= LIMIT }
  ];
}
