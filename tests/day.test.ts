import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StreamableHTTPClientTransport } from '@modelcontextprotocol/sdk/client/streamableHttp.js';
import { afterAll, afterEach, beforeAll, describe, expect, it, vi } from 'vitest';
import { startAs400, type As400Server } from '../packages/adapters/test/as400.ts';
import { startBigquery, type BigqueryServer } from '../packages/adapters/test/bigquery/server.ts';
import { startMongodb, type MongodbServer } from '../packages/adapters/test/mongodb/server.ts';
import { createShop } from '../packages/adapters/test/mongodb/shop.ts';
import { SAMPLE } from '../packages/adapters/test/sample.ts';
import { startMariadb, type TestServer } from '../packages/adapters/test/servers.ts';
import { startSqlserver, type SqlserverTestServer } from '../packages/adapters/test/sqlserver/start.ts';
import type { Services } from '../services/index.ts';
import { startApplication, type Application } from './support/application.ts';
import { handOver } from './support/handOver.ts';
import { openPalette } from './support/openPalette.ts';
import { send } from './support/send.ts';

// A day in a company: two organizations, five people, two computers and every kind of database, as one story. Each
// station leaves a picture in `.shots/`.

vi.setConfig({ testTimeout: 300_000, hookTimeout: 300_000 });

let services: Services;
/** Maya looks after the databases of Demo One, and is a member of Demo Two. */
let maya: Application;
/** Omar, a member of both, has a computer of his own. */
let omar: Application | undefined;

let mongodb: MongodbServer;
let bigquery: BigqueryServer;
let sqlserver: SqlserverTestServer;
/** These two are left out where they aren't installed. */
let mariadb: TestServer | null;
let as400: As400Server | null;

beforeAll(async () => {
  [mongodb, bigquery, sqlserver, mariadb, as400] = await Promise.all([
    createShop().then((shop) => startMongodb({ shop })),
    startBigquery(['create schema shop', 'set schema = shop', ...SAMPLE, 'set schema = main']),
    startSqlserver(),
    startMariadb(),
    startAs400()
  ]);
  await Promise.all([
    sqlserver.run(...SAMPLE),
    mariadb?.run('create table customers (id int primary key)', 'insert into customers values (1), (2), (3)'),
    as400?.run('create schema shop', 'create table shop.customers as select generate_series(1, 50) as id')
  ]);
  vi.stubEnv('BIGQUERY_EMULATOR_HOST', bigquery.address);
  if (as400) vi.stubEnv('ODBCSYSINI', as400.driverList);
  maya = await startApplication();
  ({ services } = maya);
  services.switches.agent.fullSpeed = true;
});
afterEach(async ({ task }) => {
  for (const [name, computer] of Object.entries({ maya, omar })) {
    if (task.result?.state === 'fail') await computer?.picture(`failed: ${task.name} (${name})`);
    expect(computer?.errors.splice(0) ?? []).toEqual([]);
  }
});
afterAll(async () => {
  vi.unstubAllEnvs();
  await omar?.stop();
  await maya?.stop();
  await Promise.all([mongodb, bigquery, sqlserver, mariadb, as400].map((server) => server?.stop()));
});

const open = ({ page }: Application, path: string) => page.goto(new URL(path, page.url()).href);
const answerOf = ({ page }: Application) =>
  page.locator('[data-pane-active="true"]').getByRole('article').last();
const userNamed = (name: string) => services.store.list('users', ({ firstName }) => firstName === name)[0];

/** Asks, and gives the answer's words as soon as they are stored and shown. */
async function ask(computer: Application, question: string): Promise<string> {
  const { store } = services;
  const isAsked = store.list('conversationMessages').length;
  await send(computer.page, question);
  const answer = await vi.waitUntil(
    () =>
      store
        .list('conversationMessages')
        .slice(isAsked)
        .find(({ role, status }) => role === 'assistant' && status === 'complete'),
    { interval: 50 }
  );
  await computer.page.locator(`[data-conversation-message-id="${answer.nonce}"]`).waitFor();
  return answer.content;
}

describe('a day', { shuffle: false }, () => {
  it('08:00 Maya connects every kind of database, and asks each', async () => {
    const { page } = maya;
    const count = 'How many customers are there?';
    const databases = [
      { kind: 'PostgreSQL', uri: services.sampleDatabaseUri!, question: count, customers: '180' },
      { kind: 'SQL Server', uri: sqlserver.uri, question: count, customers: '500' },
      { kind: 'MongoDB', uri: mongodb.uri, question: count, customers: '500' },
      { kind: 'BigQuery', uri: JSON.stringify(bigquery.key), question: count, customers: '500' },
      { kind: 'MySQL', uri: mariadb?.uri, question: count, customers: '3' },
      { kind: 'AS/400', uri: as400?.uri, question: 'select count(*) from shop.customers', customers: '50' }
    ];
    for (const { kind, uri, question, customers } of databases) {
      if (!uri) continue;
      await open(maya, '/connections/add');
      await page.getByRole('button', { name: kind, exact: true }).click();
      await page.getByLabel('Name', { exact: true }).fill(`Our ${kind}`);
      await page.getByLabel(/^(Connection URI|Service Account Key)/).fill(uri);
      await page.getByRole('button', { name: 'Test', exact: true }).click();
      await page.getByText('Connection successful').waitFor();
      await page.getByRole('button', { name: 'Save Connection' }).click();
      await page.getByRole('main').getByText(`Our ${kind}`).waitFor();

      await open(maya, '/environments');
      await page.getByRole('button', { name: `Our ${kind}` }).click();
      await page.waitForURL(/\/chat\//);
      expect(await ask(maya, question)).toContain(customers);
    }
    await maya.picture('day 08:00 connected');
  });

  it('09:00 she refines a question until its answer is the chart that she wants', async () => {
    await open(maya, '/');
    await ask(maya, 'Revenue by country in 2025');
    await ask(maya, 'as a chart');
    await ask(maya, 'only hotels');
    const title =
      /^Revenue by country \(2025, Hotel, without cancelled orders\)\. Shows revenue by country, 7/;
    await answerOf(maya).getByRole('img', { name: title }).waitFor();
    await maya.picture('day 09:00 chart');
  });

  it('10:00 rows that she keeps are fetched anew, and tell what has changed in the database', async () => {
    await sqlserver.run(
      'create table stock (sku varchar primary key, pieces int not null)',
      `insert into stock select 'P-' || (100 + i), 10 + i from range(1, 41) t(i)`
    );
    await open(maya, '/environments');
    await maya.page.getByRole('button', { name: 'Our SQL Server' }).click();
    await maya.page.waitForURL(/\/chat\//);
    await ask(maya, 'extract select * from stock');
    await sqlserver.run(
      `update stock set pieces = 5 where sku = 'P-102'`,
      `delete from stock where sku = 'P-110'`,
      `insert into stock values ('P-200', 12), ('P-201', 8)`
    );

    const table = answerOf(maya).getByRole('region', { name: 'extract', exact: true });
    await table.getByRole('button', { name: 'Refresh extract' }).click();
    await table.getByText('Version 2 of 2').waitFor();
    await table.getByRole('button', { name: 'Compare versions' }).click();
    for (const change of ['2 added', '1 removed', '1 changed']) await table.getByText(change).waitFor();
    await maya.picture('day 10:00 compared');
  });

  it('11:00 she shares a dashboard with Omar, who has its tables too, and saves a report', async () => {
    const [, { _id: organizationId }] = services.store.list('organizations');
    services.store.insert('memberships', {
      organizationId,
      userId: userNamed('Omar')._id,
      role: 'org:member'
    });
    omar = await startApplication({ services, person: 'Omar' });

    await open(maya, '/');
    await ask(maya, 'dashboard');
    await answerOf(maya).getByRole('button', { name: 'Share response' }).click();
    const share = maya.page.getByRole('dialog', { name: 'Share response' });
    await share.getByRole('button', { name: /^Omar/ }).click();
    await share.getByRole('textbox', { name: 'Note' }).fill('For Monday.');
    await share.getByRole('button', { name: 'Share', exact: true }).click();

    await omar.page.getByRole('link', { name: 'Shared with me, 1 unread' }).click();
    await omar.page.getByRole('main').getByRole('link', { name: /Maya/ }).click();
    await omar.page.getByText('For Monday.').waitFor();
    await omar.page.getByRole('tab', { name: 'By month' }).click();
    await omar.page.getByRole('cell', { name: '€153,663' }).waitFor();
    await omar.picture('day 11:00 shared');

    await ask(maya, 'report');
    const target = maya.saveAs('report.pdf');
    await answerOf(maya).getByRole('button', { name: 'Download PDF' }).click();
    await expect.poll(() => existsSync(target)).toBe(true);
    expect(readFileSync(target, 'latin1')).toMatch(/^%PDF-/);
  });

  it('12:00 Omar turns to the other organization, which knows nothing of what was shared', async () => {
    const { page } = omar!;
    const turnTo = async (from: string, to: string) => {
      await page.getByRole('button', { name: from }).click();
      await page.getByRole('menuitem', { name: to }).click();
      await page.getByRole('button', { name: to }).waitFor();
      await page.getByRole('heading', { name: 'Hi Omar!' }).waitFor();
    };
    await turnTo('Demo One', 'Demo Two');
    const { _id, ...shared } = services.store.list('shares', ({ note }) => note === 'For Monday.')[0];
    services.store.insert('shares', { ...shared, readAt: undefined, note: 'One more.' });
    await page.getByRole('link', { name: 'Shared with me', exact: true }).click();
    await page.getByRole('main').getByText('Nothing shared yet').waitFor();
    await turnTo('Demo Two', 'Demo One');
    await page.getByRole('link', { name: 'Shared with me, 1 unread' }).waitFor();
  });

  it('13:00 he finds the dashboard again, then chooses the dark and Arabic, and asks on', async () => {
    const { page } = omar!;
    await openPalette(page);
    await page.keyboard.type('dash');
    await page
      .getByRole('option', { name: /Dashboard/ })
      .first()
      .click();
    await page.getByText(/^(For Monday|One more)\.$/).waitFor();

    const choose = async (setting: string, choice: string) => {
      await page.getByRole('button', { name: 'Omar' }).click();
      await page.getByRole('menuitem', { name: setting }).click();
      await page.getByRole('menuitemradio', { name: choice }).click();
    };
    await choose('Theme', 'Dark');
    await page.locator('html.dark').waitFor();
    await choose('Language', 'العربية');
    await page.locator('html[dir="rtl"]').waitFor();
    await open(omar!, '/');
    expect(await ask(omar!, 'الإيرادات حسب الشهر كرسم بياني')).toMatch(/[\u0600-\u06ff]/);
    await answerOf(omar!)
      .getByRole('img', { name: /^الإيرادات حسب الشهر/ })
      .waitFor();
    await omar!.picture('day 13:00 arabic');
  });

  it('14:00 an agent on her computer asks for Maya, who sees it come in', async () => {
    const token = readFileSync(join(maya.dataFolder, 'mcp-auth-token'), 'utf8');
    const client = new Client({ name: 'planner', version: '1' });
    await client.connect(
      new StreamableHTTPClientTransport(new URL(`http://127.0.0.1:${maya.mcpPort}/mcp`), {
        requestInit: { headers: { Authorization: `Bearer ${token}` } }
      })
    );
    const [{ _id: environmentId }] = services.store.list('connectionLists');
    const question = 'How many orders were there in 2025?';
    const { content } = await client.callTool({ name: 'ask', arguments: { environmentId, question } });
    expect(content).toMatchObject([{ text: expect.stringMatching(/\*\*[\d,]+\*\*/) }, {}]);
    await client.close();
    await maya.page.getByRole('button', { name: /^Settled/ }).click();
    await maya.page.getByRole('link', { name: /planner/ }).click();
    await answerOf(maya).getByText('Orders').first().waitFor();
    await maya.picture('day 14:00 agent');
  });

  it('15:00 a connection is taken away while Omar asks it, and given back', async () => {
    const { store, switches } = services;
    const [connection] = store.list('connections', ({ name }) => name === 'Company database');
    switches.agent.beforeFrame = ({ type }) => {
      if (type === 'tool_call_request') store.delete('connections', connection._id);
    };
    // Answered or refused, by who was quicker.
    await ask(omar!, 'Top customers');
    switches.agent.beforeFrame = null;
    expect(await ask(omar!, 'Top customers')).toContain('No database of this environment');
    store.insert('connections', connection);
    expect(await ask(omar!, 'Top customers')).toContain('Lantern Café');
    await omar!.picture('day 15:00 given back');
  });

  it('17:00 Maya signs out in the middle of an answer; Priya finds nothing of hers, and she all of it', async () => {
    const { page } = maya;
    const { agent } = services.switches;
    let goOn = () => {};
    const gate = new Promise<void>((resolve) => (goOn = resolve));
    const hasBegun = new Promise<void>((resolve) => {
      agent.beforeFrame = ({ type }) => {
        if (type !== 'assistant_block_delta') return;
        resolve();
        return gate;
      };
    });
    await open(maya, '/');
    await send(page, 'long answer');
    await hasBegun;
    await page.getByRole('main').getByRole('textbox').last().fill('Nobody should read this');
    await handOver(maya, 'Maya', 'Priya');
    await page.getByText('No conversations here yet.').waitFor();
    expect(await page.getByRole('main').getByRole('textbox').inputValue()).toBe('');
    await maya.picture('day 17:00 Priya');

    agent.beforeFrame = null;
    goOn();
    await handOver(maya, 'Priya', 'Maya');
    await page
      .getByRole('link', { name: /Long answer/ })
      .first()
      .click();
    await answerOf(maya).getByText('12. What the figures say').waitFor();
    expect(await page.getByRole('main').getByRole('textbox').last().inputValue()).toBe('');
  });
});
