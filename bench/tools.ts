import { randomUUID } from 'node:crypto';
import { createConnection } from 'mysql2/promise';
import pg from 'pg';
import { createTools, type Tools } from '../host/tools/index.ts';
import { startMariadb, startPostgres, type TestServer } from '../packages/adapters/test/servers.ts';
import type { Row } from '../scripts/bench.ts';
import { median, ms, timed } from './_times.ts';

const ROUNDS = 200;
const LIMIT_MS = 5;
const SQL = 'select 1 as n, 2 as m';
const CONVERSATION = 'conversation';

/**
 * What the host adds to a small read between the agent's request and the reply. Both sides connect anew, and
 * neither waits until the server has said goodbye.
 */
export async function run(): Promise<Row[]> {
  const postgres = await startPostgres();
  const mariadb = await startMariadb();
  const { log } = console;
  try {
    const rows = [
      await measure('PostgreSQL', 'postgres', postgres, async () => {
        const client = new pg.Client(postgres.login);
        await client.connect();
        await client.query(SQL);
        void client.end();
      })
    ];
    if (mariadb)
      rows.push(
        await measure('MariaDB', 'mysql', mariadb, async () => {
          const connection = await createConnection(mariadb.login);
          await connection.query(SQL);
          void connection.end();
        })
      );
    return rows;
  } finally {
    console.log = log;
    await Promise.all([postgres.stop(), mariadb?.stop()]);
  }
}

async function measure(
  name: string,
  type: string,
  { uri }: TestServer,
  readAlone: () => Promise<void>
): Promise<Row> {
  const tools = openTools(type, uri);
  console.log = () => {};
  const added: number[] = [];
  // The first rounds load the drivers.
  for (let round = -10; round < ROUNDS; round++) {
    const alone = await timed(readAlone);
    const inHost = await timed(() => readInHost(tools));
    if (round >= 0) added.push(inHost - alone);
  }
  const usual = median(added);
  return {
    name: `${name}: what the host adds to a small read, median`,
    value: ms(usual),
    aim: `at most ${LIMIT_MS} ms`,
    holds: usual <= LIMIT_MS
  };
}

/** The host's tools with one primed connection. */
function openTools(type: string, uri: string): Tools {
  const nothing = () => {};
  const tools = createTools({
    account: { tokens: { fetchFreshJwt: async () => '', seed: nothing, forget: nothing, clear: nothing } },
    hasWindow: () => false,
    send: nothing,
    upload: async () => ({ ok: false, error: 'not_measured' }),
    reporting: { traceToolPhase: nothing, traceToolPayloadSize: nothing },
    sqlAudit: { append: nothing },
    toolTrace: { append: nothing }
  });
  const prepared = tools.handlers['connections:prepareConversation']!({
    conversationId: CONVERSATION,
    fingerprint: type,
    owner: 'ui'
  }) as { lease: string };
  void tools.handlers['connections:primeConversation']!({
    lease: prepared.lease,
    entries: [{ connectionId: 'db', uri, type }]
  });
  return tools;
}

function readInHost(tools: Tools): Promise<void> {
  return new Promise((resolve, reject) => {
    const send = (text: string, done: () => void) => {
      done();
      const { result, error } = JSON.parse(text);
      if (result?.returned === 1) resolve();
      else reject(new Error(error));
    };
    const input = { connectionId: 'db', operation: 'query', sql: SQL };
    const call = { toolCallId: randomUUID(), toolName: 'read', conversationId: CONVERSATION, input };
    void tools.handleToolCallRequest({ send }, call);
  });
}
