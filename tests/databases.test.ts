import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { m, type Locale } from '../messages/index.ts';
import { issueKey } from '../packages/adapters/test/bigquery/login.ts';
import { startBigquery, type BigqueryServer } from '../packages/adapters/test/bigquery/server.ts';
import { startMongodb, type MongodbServer } from '../packages/adapters/test/mongodb/server.ts';
import { createShop } from '../packages/adapters/test/mongodb/shop.ts';
import { SAMPLE } from '../packages/adapters/test/sample.ts';
import { startSqlserver, type SqlserverTestServer } from '../packages/adapters/test/sqlserver/start.ts';
import { startApplication, type Application } from './support/application.ts';
import { send } from './support/send.ts';

// Databases that no test can install: added, tested and asked as a user does, against servers of our own.

const ENGLISH = { locale: 'en' as Locale };

let app: Application;
let mongodb: MongodbServer;
let bigquery: BigqueryServer;
let sqlserver: SqlserverTestServer;

beforeAll(async () => {
  mongodb = await startMongodb({ shop: await createShop() });
  bigquery = await startBigquery(['create schema shop', 'set schema = shop', ...SAMPLE, 'set schema = main']);
  sqlserver = await startSqlserver();
  await sqlserver.run(...SAMPLE);
  vi.stubEnv('BIGQUERY_EMULATOR_HOST', bigquery.address);
  app = await startApplication();
});
afterAll(async () => {
  vi.unstubAllEnvs();
  await app?.stop();
  await Promise.all([mongodb, bigquery, sqlserver].map((server) => server?.stop()));
});

/** Asks in the open conversation and waits until the answer stands. */
async function ask(question: string): Promise<string> {
  const { services, page } = app;
  const before = services.store.list('conversationMessages').length;
  await send(page, question);
  const answer = await vi.waitUntil(() =>
    services.store
      .list('conversationMessages')
      .slice(before)
      .find(({ role, status }) => role === 'assistant' && status === 'complete')
  );
  return answer.content;
}

const addressOf = (uri: () => string) => ({
  label: m.conn_label_uri({}, ENGLISH),
  right: uri,
  wrong: () => uri().replace('p@ss?w#rd', 'guessed'),
  refusal: 'refuses the username'
});

it.each([
  { kind: 'MongoDB', all: 'orders', ...addressOf(() => mongodb.uri) },
  { kind: 'SQL Server', all: 'select * from orders', ...addressOf(() => sqlserver.uri) },
  {
    kind: 'BigQuery',
    all: 'select * from shop.orders',
    label: m.conn_label_service_account({}, ENGLISH),
    right: () => JSON.stringify(bigquery.key),
    wrong: () => JSON.stringify(issueKey(bigquery.key.project_id)),
    refusal: 'refuses the key'
  }
])('$kind is added, tested, asked and extracted', async ({ kind, label, right, wrong, refusal, all }) => {
  const { page } = app;
  await page.goto(new URL('/connections/add', page.url()).href);
  await page.getByRole('button', { name: kind, exact: true }).click();
  await page.getByLabel(m.conn_label_name({}, ENGLISH)).fill(`Our ${kind}`);
  const test = page.getByRole('button', { name: m.conn_btn_test({}, ENGLISH), exact: true });
  await page.getByLabel(label).fill(wrong());
  await test.click();
  await page.getByText(refusal).waitFor();
  await page.getByLabel(label).fill(right());
  await test.click();
  await page.getByText(m.conn_test_success({}, ENGLISH)).waitFor();
  await page.getByRole('button', { name: m.conn_btn_save({}, ENGLISH) }).click();
  await page.getByRole('main').getByText(`Our ${kind}`).waitFor();

  await page.goto(new URL('/environments', page.url()).href);
  await page.getByRole('button', { name: `Our ${kind}` }).click();
  await page.waitForURL(/\/chat\//);
  expect(await ask('Top 3 customers')).toContain('متجر الفانوس 500');
  await page.getByRole('cell', { name: /500$/ }).first().waitFor();
  await app.picture(`asked: ${kind}`);
  expect(await ask(`extract ${all}`)).toContain('100,000');
  expect(app.errors).toEqual([]);
});
