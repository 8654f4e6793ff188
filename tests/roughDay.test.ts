import { spawnSync } from 'node:child_process';
import { appendFileSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { connect, createServer, type Server, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import type { Ports } from '../services/service.ts';
import { startApplication, type Application } from './support/application.ts';
import { send } from './support/send.ts';

const HOUR = 3_600_000;
const QUESTION = 'How many customers are there?';
const ANSWER = 'Customers: 180.';

let app: Application;
/** How much later it is than this process knows. */
let passed = 0;
let road: Server | undefined;
/** All that the application writes; a small disk of its own where this user may make one. */
let disk: string;
let isSmallDisk: boolean;
let servicesFolder: string;

beforeAll(async () => {
  servicesFolder = mkdtempSync(join(tmpdir(), 'halcyr-services-'));
  disk = mkdtempSync(join(tmpdir(), 'halcyr-disk-'));
  isSmallDisk = spawnSync('mount', ['-t', 'tmpfs', '-o', 'size=100m', 'tmpfs', disk]).status === 0;
  vi.stubEnv('TMPDIR', disk);
  app = await startApplication({ dataFolder: servicesFolder, clock: () => Date.now() + passed });
  vi.unstubAllEnvs();
});
afterEach(async ({ task }) => {
  if (task.result?.state === 'fail') await app.picture(`failed: ${task.name}`);
  expect(app.errors.splice(0)).toEqual([]);
});
afterAll(async () => {
  await app?.stop();
  road?.close();
  if (isSmallDisk) spawnSync('umount', [disk]);
  for (const folder of [disk, servicesFolder]) rmSync(folder, { recursive: true, force: true });
});

const composer = () => app.page.getByPlaceholder(/^Ask a question/);
const status = () => app.page.getByRole('contentinfo').getByRole('status');
const messages = () => app.page.locator('[data-pane-active="true"]').getByRole('article');

/** Moves every clock on, and no timer, as the machine's sleep does. */
async function passAnHour(): Promise<void> {
  passed += HOUR;
  const jump = `{ const { now } = Date; Date.now = () => now() + ${HOUR}; }`;
  await Promise.all([app.inHost(jump), app.page.evaluate(jump)]);
}

/** Asks for a long answer, which stops after some words until the returned function is called. */
async function askAtLength(): Promise<() => void> {
  const { agent } = app.services.switches;
  let words = 0;
  let goOn = () => {};
  const gate = new Promise<void>((resolve) => (goOn = resolve));
  const reached = new Promise<void>((resolve) => {
    agent.beforeFrame = ({ type }) => {
      if (type !== 'assistant_block_delta' || ++words < 60) return;
      resolve();
      return gate;
    };
  });
  await send(app.page, 'long answer');
  await reached;
  return () => {
    Object.assign(agent, { beforeFrame: null, fullSpeed: true });
    goOn();
  };
}

/** Sends what stands in the composer, as soon as that is possible, and sees it answered. */
async function expectNextAnswer(): Promise<void> {
  const send = app.page.getByRole('button', { name: 'Send' });
  await expect.poll(() => status().innerText()).toBe('Online');
  await send.click();
  await expect.poll(() => messages().last().innerText()).toContain(ANSWER);
  await expect.poll(() => composer().inputValue()).toBe('');
}

it.each<[string, keyof Ports, string, string, string]>([
  ['agent backend', 'agent', 'Revenue by category', 'Offline', 'contact support'],
  ['data service', 'data', 'Year in review 2025', 'Connecting', '12. What the figures say'],
  ['web site', 'web', 'Our best customers', 'Offline', '12. What the figures say']
])('goes on after the %s has been down', async (_, service, conversation, shown, end) => {
  const { services } = app;
  await app.openConversation(conversation);
  const goOn = await askAtLength();
  await composer().fill(QUESTION);
  const revive = await services.kill(service);
  if (service === 'web') {
    // It is missed only where a new token is needed.
    await passAnHour();
    services.data.closeSockets();
  }
  await expect.poll(() => status().innerText()).toBe(shown);
  expect(await composer().inputValue()).toBe(QUESTION);
  await revive();
  goOn();
  await expect.poll(() => messages().last().innerText()).toContain(end);
  expect(await composer().inputValue()).toBe(QUESTION);
  await expectNextAnswer();
});

it('heeds what is clicked and typed while the page has yet to come to life', async () => {
  const { page } = app;
  await app.openConversation('Revenue by category');
  let letPass = () => {};
  const isFree = new Promise<void>((resolve) => (letPass = resolve));
  const scripts = '**/_app/immutable/**';
  await page.route(scripts, async (route) => {
    await isFree;
    await route.continue();
  });
  await page.reload({ waitUntil: 'commit' });
  await composer().fill(QUESTION);
  const user = page.getByRole('button', { name: /Maya/ });
  // Whoever gets no answer clicks again.
  for (let click = 0; click < 2; click++) await user.click();
  letPass();
  await page.getByRole('menuitem', { name: 'Help' }).click();
  await page.unroute(scripts);
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  await expectNextAnswer();
});

/** Puts a road before the agent backend, which the returned function blocks for all who are on it, without a word. */
async function buildRoad(): Promise<() => void> {
  const { ports, kill } = app.services;
  const revive = await kill('agent');
  const entrance = ports.agent;
  ports.agent = 0;
  await revive();
  const travellers = new Set<Socket>();
  road = createServer((near) => {
    const far = connect(ports.agent, '127.0.0.1');
    for (const [from, to] of [
      [near, far],
      [far, near]
    ]) {
      travellers.add(from);
      from.on('error', () => to.destroy()).pipe(to);
    }
  });
  road.listen(entrance, '127.0.0.1');
  return () => {
    for (const traveller of travellers) traveller.unpipe().pause();
  };
}

it('goes on after an hour of sleep, with what was asked on waking', async () => {
  const block = await buildRoad();
  await app.openConversation('Forecast for spring');
  await expect.poll(() => status().innerText()).toBe('Online');
  block();
  await passAnHour();
  await composer().fill(QUESTION);
  await composer().press('Enter');
  // It went nowhere, and comes back.
  await expect.poll(() => composer().inputValue()).toBe(QUESTION);
  await expectNextAnswer();
});

it('answers on a full disk, and saves tables again as soon as there is room', async ({ skip }) => {
  if (!isSmallDisk) skip('Only root can mount a small disk.');
  const ask = async (question: string, answer: string) => {
    await send(app.page, question);
    await expect.poll(() => messages().last().innerText()).toContain(answer);
  };
  await app.openConversation('Orders waiting to be shipped');
  const filler = join(disk, 'filler');
  for (const size of [1_000_000, 1000, 1])
    expect(() => {
      for (;;) appendFileSync(filler, Buffer.alloc(size));
    }).toThrow('ENOSPC');
  await ask('extract select * from orders', 'no space left on device');
  await ask(QUESTION, ANSWER);
  rmSync(filler);
  await ask('extract select * from orders', 'All 3,485 rows are saved');

  const names = readdirSync(disk);
  expect(names.filter((name) => name.startsWith('halcyr-extract-'))).toEqual([]);
  const folder = names.find((name) => name.startsWith('halcyr-app-'))!;
  const trace = readFileSync(join(disk, folder, 'data', 'logs', 'tool-trace.jsonl'), 'utf8');
  const phases = trace
    .trimEnd()
    .split('\n')
    .map((line) => JSON.parse(line).phase);
  expect(phases.at(-1)).toBe('reply_sending');
});
