import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { gunzipSync } from 'node:zlib';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { m, type Locale } from '../messages/index.ts';
import { startApplication, type Application } from './support/application.ts';
import { canHaveKeychain, startKeychain, type Keychain } from './support/keychain.ts';
import { send } from './support/send.ts';

const ENGLISH = { locale: 'en' as Locale };
const ELSEWHERE = 'https://example.com/elsewhere';

/** Everything that the application sends to the services for error reports and analytics. */
const reports: string[] = [];
const collector = createServer((request, response) => {
  const chunks: Buffer[] = [];
  request.on('data', (chunk) => chunks.push(chunk));
  request.on('end', () => {
    const body = Buffer.concat(chunks);
    const isZipped = body[0] === 0x1f && body[1] === 0x8b;
    reports.push(`${request.url} ${JSON.stringify(request.headers)} ${isZipped ? gunzipSync(body) : body}`);
    response.writeHead(200, {
      'Access-Control-Allow-Origin': request.headers.origin ?? '*',
      'Access-Control-Allow-Headers': request.headers['access-control-request-headers'] ?? '*',
      'Access-Control-Allow-Credentials': 'true',
      'Content-Type': 'application/json'
    });
    response.end('{}');
  });
});

let keychain: Keychain | undefined;
let app: Application;
const eventually = <Result>(check: () => Result) => vi.waitFor(check, { interval: 100 });

beforeAll(async () => {
  if (canHaveKeychain) {
    keychain = await startKeychain();
    vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', keychain.address);
  }
  await new Promise<void>((resolve) => collector.listen(0, '127.0.0.1', resolve));
  const { port } = collector.address() as AddressInfo;
  app = await startApplication({ reports: `http://127.0.0.1:${port}` });
});
afterAll(async () => {
  await app?.stop();
  collector.close();
  keychain?.stop();
  vi.unstubAllEnvs();
});

it('opens a link to another site in the default browser, one to nowhere not at all, and stays', async () => {
  const { page } = app;
  const before = page.url();
  await page.evaluate((elsewhere) => {
    for (const [textContent, href] of Object.entries({ elsewhere, nowhere: '/no/such/page' }))
      document.body.prepend(Object.assign(document.createElement('a'), { href, textContent }));
  }, ELSEWHERE);
  await page.getByRole('link', { name: 'nowhere' }).click();
  await page.getByRole('link', { name: 'elsewhere' }).click();
  await eventually(() => expect(app.opened()).toContain(ELSEWHERE));
  expect(page.url()).toBe(before);
  await page.getByRole('contentinfo').waitFor();
});

it.runIf(canHaveKeychain)(
  'is signed in at once after a restart, with the choices of this device',
  async () => {
    // Only whoever has asked a model sees what it took.
    const { store } = app.services;
    const answer = store.list('conversationMessages', ({ role }) => role === 'assistant').at(-1)!;
    store.patch('conversationMessages', answer._id, { metadata: { ...answer.metadata, inputTokens: 1000 } });
    const figures = () => app.page.getByRole('button', { name: m.statusbar_toggle({}, ENGLISH) });
    expect(await figures().innerText()).toBe(m.statusbar_total({}, ENGLISH));
    await figures().click();
    const showsAverage = () =>
      expect.poll(() => figures().innerText()).toBe(m.statusbar_average({}, ENGLISH));
    await showsAverage();

    await app.restart();
    // The page comes from a server that doesn't know the choice.
    await showsAverage();
    const html = await app.page.evaluate(async () => (await fetch(location.href)).text());
    expect(html).toContain('Hi Maya!');
  }
);

it('signs out while the web site is down, and never tells a secret to a log or another service', async () => {
  const { page, services } = app;
  await send(page, 'How many orders per month?');
  await page.getByRole('table').first().waitFor();
  await page.evaluate(() => {
    console.log('Orchid Ltd');
    const result = Object.assign(document.createElement('button'), { title: 'Orchid Ltd' });
    document.body.append(result);
    result.click();
    setTimeout(() => Promise.reject(new Error('told on purpose')));
  });
  await eventually(() => {
    const all = reports.join('\n');
    for (const told of ['told on purpose', 'desktop_app_opened', '[tool-trace]']) expect(all).toContain(told);
  });
  const sessions = services.store.list('sessions').map(({ _id }) => _id);
  const secrets = [
    ...sessions,
    // Every token begins like this.
    services.tokens.mint(sessions[0]).token.split('.')[0],
    new URL(services.sampleDatabaseUri!).password,
    'Orchid Ltd'
  ];
  expect(reports.join('\n')).not.toContain('/unknown');

  const revive = await services.kill('web');
  await page.getByRole('button', { name: /Maya/ }).click();
  await page.getByRole('menuitem', { name: m.nav_logout({}, ENGLISH) }).click();
  await page.getByRole('button', { name: m.login_sign_in({}, ENGLISH) }).waitFor();
  expect(existsSync(join(app.dataFolder, 'session-credential.bin'))).toBe(false);
  expect(await page.context().cookies()).not.toContainEqual(
    expect.objectContaining({ name: 'halcyr_session_id' })
  );

  const logs = join(app.dataFolder, 'logs');
  const told = [
    ...reports,
    app.log(),
    ...readdirSync(logs).map((name) => readFileSync(join(logs, name), 'utf8'))
  ].join('\n');
  expect(told).toContain('remote revoke failed');
  expect(secrets.filter((secret) => told.includes(secret))).toEqual([]);

  await revive();
  await page.getByRole('button', { name: m.login_sign_in({}, ENGLISH) }).click();
  await page.getByRole('contentinfo').waitFor();
});
