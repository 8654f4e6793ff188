import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StreamableHTTPClientTransport } from '@modelcontextprotocol/sdk/client/streamableHttp.js';
import pg from 'pg';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { m } from '../messages/index.ts';
import { startApplication, type Application } from './support/application.ts';
import { send } from './support/send.ts';

const ENGLISH = { locale: 'en' } as const;
/** Keeps the database busy until somebody ends it. */
const ENDLESS = 'select count(*) from generate_series(1, 1000000000000)';

let app: Application;
let database: pg.Client;
beforeAll(async () => {
  app = await startApplication();
  database = new pg.Client(app.services.sampleDatabaseUri!);
  await database.connect();
});
afterAll(async () => {
  await database?.end();
  await app?.stop();
});

async function countRunning(): Promise<number> {
  const { rows } = await database.query(
    `select 1 from pg_stat_activity where state = 'active' and query like '%generate_series%' and pid <> pg_backend_pid()`
  );
  return rows.length;
}

it('signing out ends all that runs on the databases: questions, refreshes and those of other agents', async () => {
  const { page, services, dataFolder, mcpPort } = app;
  const { store } = services;
  await app.openConversation('Year in review 2025');
  const conversationId = new URL(page.url()).pathname.split('/').at(-1)!;
  await send(page, ENDLESS);
  await expect.poll(countRunning).toBe(1);

  const rootExtractId = store.list('extracts', (row) => row.conversationId === conversationId)[0]._id;
  const connectionId = store.list('connections', (row) => row.isSample === true)[0]._id;
  const refresh = { conversationId, rootExtractId, input: { connectionId, sql: ENDLESS } };
  await page.evaluate(`void hostBridge.extracts.refresh(${JSON.stringify(refresh)})`);

  const Authorization = `Bearer ${readFileSync(join(dataFolder, 'mcp-auth-token'), 'utf8')}`;
  const agent = new Client({ name: 'analyst', version: '1' });
  await agent.connect(
    new StreamableHTTPClientTransport(new URL(`http://127.0.0.1:${mcpPort}/mcp`), {
      requestInit: { headers: { Authorization } }
    })
  );
  const environmentId = store.get('conversations', conversationId)!.connectionListId;
  const asked = agent.callTool({ name: 'ask', arguments: { environmentId, question: ENDLESS } });
  await expect.poll(countRunning).toBe(3);

  await page.getByRole('button', { name: /Maya/ }).click();
  await page.getByRole('menuitem', { name: m.nav_logout({}, ENGLISH) }).click();
  await page.getByRole('button', { name: m.login_sign_in({}, ENGLISH) }).waitFor();
  await expect(asked).resolves.toMatchObject({ content: [{ text: 'ask_aborted: auth_transition' }] });
  await expect.poll(countRunning).toBe(0);
  await agent.close();
});
