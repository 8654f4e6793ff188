import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Row } from '../scripts/bench.ts';
import { startApplication, type Application, type ApplicationOptions } from '../tests/support/application.ts';

const CONVERSATIONS = 20;
/** Everything that the local agent can do, so that each conversation ends alike. */
const QUESTIONS = [
  'long answer',
  'select * from orders',
  'chart',
  'Revenue by month',
  'dashboard',
  'extract select * from customers',
  'How many orders are there?',
  'How many customers are there?'
];
const ROUNDS = 3;
const RELOADS = 10;
/** From here on as many conversations are kept warm as ever will be. */
const WARM = 10;
const MOST_GROWTH = 1.1;
/** Idle connections close within this time, those to databases last. */
const REST = 50_000;

const MB = 1_000_000;

/** Notes in `liveTimers` what `setTimeout` and `setInterval` have under way; the same code serves host and window. */
const FOLLOW_TIMERS = `{
  const live = (globalThis.liveTimers = new Set());
  for (const kind of ['Timeout', 'Interval']) {
    const [set, clear] = [globalThis['set' + kind], globalThis['clear' + kind]];
    // Node.js finds their promise forms among their own properties.
    globalThis['set' + kind] = Object.assign((run, ...options) => {
      const timer = set((...values) => {
        if (kind === 'Timeout') live.delete(timer);
        run(...values);
      }, ...options);
      live.add(timer);
      return timer;
    }, set);
    globalThis['clear' + kind] = (timer) => {
      live.delete(timer);
      clear(timer);
    };
  }
}`;

interface HostState {
  memory: number;
  timers: number;
  sockets: number;
}

interface WindowState {
  memory: number;
  timers: number;
  listeners: number;
}

const HOST_STATE = `gc(), gc(), {
  memory: process.memoryUsage().heapUsed,
  timers: liveTimers.size,
  sockets: process.getActiveResourcesInfo().filter((name) => name === 'TCPSocketWrap').length
}`;

async function readWindow({ page }: Application): Promise<WindowState> {
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable');
  await session.send('HeapProfiler.collectGarbage');
  const { metrics } = await session.send('Performance.getMetrics');
  const read = (name: string) => metrics.find((metric) => metric.name === name)!.value;
  const timers = await page.evaluate<number>('liveTimers.size');
  await session.detach();
  return { memory: read('JSHeapUsedSize'), timers, listeners: read('JSEventListeners') };
}

async function goHome({ page }: Application): Promise<void> {
  await page.getByRole('link', { name: 'Home' }).first().click();
  await page.getByPlaceholder('Ask your data a question').waitFor();
}

/**
 * Lets the application come to rest first, at Home: beside a conversation on screen stay those that were left before,
 * save one with a chart that wasn't drawn yet, and each counts for a lot.
 */
async function readState(app: Application): Promise<{ host: HostState; window: WindowState }> {
  await goHome(app);
  await app.page.waitForTimeout(REST);
  const state = { window: await readWindow(app), host: await app.inHost<HostState>(HOST_STATE) };
  // Once a minute the connections are looked at, and rest for a while after that; what is left over stays.
  for (let more = 0; more < 20; more++) {
    await app.page.waitForTimeout(3_000);
    state.host.timers = Math.min(state.host.timers, await app.inHost<number>('liveTimers.size'));
  }
  return state;
}

async function waitUntilAnswered({ page, services: { store } }: Application): Promise<void> {
  while (store.list('conversationMessages', ({ status }) => status === 'pending').length > 0)
    await page.waitForTimeout(20);
}

/** Begins the conversations with a question each, and gives their addresses. */
async function beginConversations(app: Application): Promise<string[]> {
  const { page } = app;
  const paths: string[] = [];
  for (let number = 1; number <= CONVERSATIONS; number++) {
    await goHome(app);
    await page.getByPlaceholder('Ask your data a question').fill(`${number}: how many customers are there?`);
    await page.keyboard.press('Enter');
    await page.waitForURL('**/chat/*');
    await waitUntilAnswered(app);
    paths.push(new URL(page.url()).pathname);
  }
  return paths;
}

async function goOn(app: Application, path: string): Promise<void> {
  const { page } = app;
  await page.locator(`a[href="${path}"]`).first().click();
  await page.waitForURL(`**${path}`);
  for (let round = 0; round < ROUNDS; round++)
    for (const question of QUESTIONS) {
      await page.getByPlaceholder('Ask a question').fill(question);
      // Waits until the answer before it has come.
      await page.getByRole('button', { name: 'Send' }).click();
    }
  await waitUntilAnswered(app);
}

async function startIn(
  environment: Record<string, string>,
  options: ApplicationOptions
): Promise<Application> {
  const before = Object.keys(environment).map((name) => [name, process.env[name]] as const);
  Object.assign(process.env, environment);
  try {
    return await startApplication(options);
  } finally {
    for (const [name, value] of before) {
      if (value === undefined) delete process.env[name];
      else process.env[name] = value;
    }
  }
}

/** What the application holds on to after many questions, beyond what it holds after some. */
export async function run(): Promise<Row[]> {
  const servicesFolder = mkdtempSync(join(tmpdir(), 'halcyr-services-'));
  const folder = mkdtempSync(join(tmpdir(), 'halcyr-day-'));
  const follower = join(servicesFolder, 'followTimers.cjs');
  writeFileSync(follower, FOLLOW_TIMERS);
  const app = await startIn(
    {
      // Whatever the application leaves behind is then seen.
      TMPDIR: folder,
      // From its first moment: a timer of before that begins anew later would count as one more.
      NODE_OPTIONS: `--require "${follower}"`
    },
    { dataFolder: servicesFolder }
  );
  try {
    const { page, services } = app;
    services.switches.agent.fullSpeed = true;
    page.setDefaultTimeout(60_000);
    const paths = await beginConversations(app);
    await goHome(app);
    // Half of the reloads come first, as the app server renders each page anew and keeps what it needs for that.
    for (let reload = 0; reload < RELOADS / 2; reload++) await page.reload();
    await page.evaluate(FOLLOW_TIMERS);
    for (const path of paths.slice(0, WARM)) await goOn(app, path);
    const before = await readState(app);
    for (const path of paths.slice(WARM)) await goOn(app, path);
    const after = await readState(app);
    for (let reload = 0; reload < RELOADS / 2; reload++) await page.reload();
    await page.evaluate(FOLLOW_TIMERS);
    const { host } = await readState(app);

    const asked = (conversations: number) => CONVERSATIONS + conversations * QUESTIONS.length * ROUNDS;
    const growth = (
      name: string,
      first: number,
      last: number,
      write = (value: number) => String(value)
    ): Row => ({
      name: `${name} after ${asked(WARM)} and after ${asked(CONVERSATIONS)} questions`,
      value: `${write(first)}, ${write(last)}`,
      aim: 'at most 10 % more',
      holds: last <= first * MOST_GROWTH
    });
    const inMb = (bytes: number) => `${(bytes / MB).toFixed(1)} MB`;
    const leftOver = (name: string, count: number): Row => ({
      name: `${name} left over`,
      value: String(Math.max(0, count)),
      aim: 'none',
      holds: count <= 0
    });
    const files = readdirSync(folder).filter((name) => name.startsWith('halcyr-extract-'));
    return [
      growth('memory of the host', before.host.memory, host.memory, inMb),
      growth('memory of the window', before.window.memory, after.window.memory, inMb),
      growth('listeners in the window', before.window.listeners, after.window.listeners),
      leftOver('timers in the window', after.window.timers - before.window.timers),
      leftOver('timers in the host', host.timers - before.host.timers),
      leftOver('sockets of the host', host.sockets - before.host.sockets),
      leftOver('temporary files', files.length)
    ];
  } finally {
    await app.stop();
    for (const left of [folder, servicesFolder]) rmSync(left, { recursive: true, force: true });
  }
}
