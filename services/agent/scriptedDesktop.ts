import { randomUUID } from 'node:crypto';
import { Client } from 'pg';
import { WebSocket } from 'ws';
import type { Id } from '../documents.ts';
import type { Services } from '../index.ts';
import type { Frame } from './link.ts';

type Tools = Record<string, (input: any) => Promise<object>>;

/** A desktop without screens: signs in, asks, and runs the tools that it is asked to run. */
export async function openDesktop(services: Services, userId: Id, tools: Tools = databaseTools(services)) {
  const token = await signIn(services, userId);
  const socket = new WebSocket(`ws://127.0.0.1:${services.ports.agent}/ws?org=default`);
  const frames: Frame[] = [];
  const watchers = new Set<(frame: Frame) => void>();
  const send = (frame: Frame) => socket.send(JSON.stringify(frame));

  socket.on('message', async (data) => {
    const frame = JSON.parse(String(data)) as Frame;
    frames.push(frame);
    for (const look of [...watchers]) look(frame);
    if (frame.type !== 'tool_call_request') return;
    const reply = await tools[frame.toolName as string](frame.input).then(
      (result) => ({ result }),
      (error: Error) => ({ error: error.message })
    );
    send({ type: 'tool_call_response', toolCallId: frame.toolCallId, ...reply });
  });

  /** The first frame of one of these types, whether it has come or is yet to come. */
  function receive(types: string | string[], after = 0): Promise<Frame> {
    const isWanted = ({ type }: Frame) => [types].flat().includes(type);
    const found = frames.slice(after).find(isWanted);
    if (found) return Promise.resolve(found);
    return new Promise((resolve) => {
      const look = (frame: Frame) => {
        if (!isWanted(frame)) return;
        watchers.delete(look);
        resolve(frame);
      };
      watchers.add(look);
    });
  }

  await new Promise((resolve) => socket.once('open', resolve));
  send({ type: 'auth', token });
  await receive('auth:ok');

  return {
    token,
    socket,
    frames,
    send,
    receive,
    /** Asks and waits for the end of the turn. */
    async ask(conversationId: Id, content: string): Promise<Frame> {
      const after = frames.length;
      send({ type: 'send_message', conversationId, content, nonce: randomUUID() });
      return receive(['assistant_complete', 'assistant_error'], after);
    }
  };
}

export async function signIn(services: Services, userId: Id): Promise<string> {
  const site = `http://127.0.0.1:${services.ports.web}`;
  services.switches.signInAs = userId;
  const page = await fetch(`${site}/auth/device?scheme=halcyr&state=${randomUUID()}`, { redirect: 'manual' });
  const sessionId = new URL(page.headers.get('location')!).searchParams.get('sessionId');
  const response = await fetch(`${site}/api/refresh-token`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${sessionId}` },
    body: JSON.stringify({ template: '' })
  });
  return ((await response.json()) as { token: string }).token;
}

function databaseTools(services: Services): Tools {
  async function query(sql: string): Promise<Record<string, any>[]> {
    const client = new Client({ connectionString: services.sampleDatabaseUri! });
    await client.connect();
    try {
      return (await client.query(sql)).rows;
    } finally {
      await client.end();
    }
  }
  return {
    async get_database_info() {
      const columns = await query(`
        SELECT table_name AS table, column_name AS name, data_type || CASE is_nullable WHEN 'YES' THEN '|null' ELSE '' END AS type
        FROM information_schema.columns WHERE table_schema = 'public' ORDER BY table_name, ordinal_position`);
      const collections = [...new Set(columns.map((column) => column.table))].map((name) => ({
        name,
        kind: 'table',
        estimatedCount: null,
        schema: {
          fields: columns
            .filter((column) => column.table === name)
            .map((column) => ({ name: column.name, types: [column.type] }))
        }
      }));
      return { provider: 'postgres', databases: [{ name: 'company', collections }], durationMs: 1 };
    },
    async read({ sql, limit }) {
      const rows = await query(sql);
      const records = rows.slice(0, limit);
      return {
        provider: 'postgres',
        records,
        returned: records.length,
        hasMore: rows.length > limit,
        durationMs: 1
      };
    }
  };
}
