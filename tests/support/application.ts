import { spawn, type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync
} from 'node:fs';
import { createServer, type AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { delimiter, join, resolve } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { chromium, type Page } from 'playwright';
import { ensureBrowser } from '../../scripts/browser.ts';
import { buildApplication } from '../../scripts/build.ts';
import { LOCAL_ADDRESSES } from '../../scripts/localSettings.ts';
import { createServices, type Services, type ServicesOptions } from '../../services/index.ts';
import { evaluateIn } from './evaluateIn.ts';

const ROOT = resolve(import.meta.dirname, '../..');
/** A loaded machine must not fail a test. */
const PATIENCE = 60_000;

export interface ApplicationOptions extends ServicesOptions {
  /** Another application's services, for somebody at a computer of their own; absent, they are new. */
  services?: Services;
  /** The first name of who signs in; absent, Maya, the first person of the sign-in page. */
  person?: string;
  /** The origin that gets error reports and analytics events; absent, nobody does. */
  reports?: string;
  /** Makes a program of the built application, which is then started as users start it. */
  pack?(application: string, folder: string): string;
}

export interface Application {
  services: Services;
  /** Where other agents ask. */
  mcpPort: number;
  /** What the window shows. */
  readonly page: Page;
  /** When its process was last started, in milliseconds since the epoch. */
  readonly startedAt: number;
  /** Where the application keeps its files. */
  dataFolder: string;
  /** The addresses that were opened in the default browser. */
  opened(): string[];
  /** Has the system's dialog save under this name from now on, and gives the file's path. */
  saveAs(name: string): string;
  /** Opens the conversation of this name. */
  openConversation(name: string): Promise<void>;
  /** Ends the application and starts it again. */
  restart(): Promise<void>;
  /** Does what makes the application start itself anew, and turns to its next window. */
  followTo(cause: () => Promise<unknown>): Promise<void>;
  /** What has failed in the window's code so far. */
  errors: Error[];
  /** Saves what the window shows as `.shots/<name>.png`, and tells that path. */
  picture(name: string): Promise<string>;
  /** Everything that the host and the app server have printed. */
  log(): string;
  /** Works an expression out in the host, where `gc` is there too. */
  inHost<Result>(expression: string): Promise<Result>;
  stop(): Promise<void>;
}

/** Those that run now, for whoever tells of a failure. */
export const running = new Set<Application>();

/**
 * Starts the built application and signs in as a user does, by the browser. Neither ports nor files are shared with
 * another start, nor outside services unless one asks for it.
 */
export async function startApplication({
  services: shared,
  person = 'Maya',
  reports,
  pack,
  ...options
}: ApplicationOptions = {}): Promise<Application> {
  await buildApplication(LOCAL_ADDRESSES);
  const folder = mkdtempSync(join(tmpdir(), 'halcyr-app-'));
  const services =
    shared ?? createServices({ ports: { web: 0, agent: 0, extracts: 0, data: 0 }, ...options });
  if (!shared) await services.start();
  const mcpPort = await findFreePort();
  const appFolder = copyApplication(join(folder, 'app'), services, mcpPort, reports);
  const command = pack
    ? [pack(appFolder, folder)]
    : [process.execPath, '--expose-gc', '--inspect=127.0.0.1:0', join(appFolder, 'host', 'main.cjs')];

  const commands = join(folder, 'commands');
  mkdirSync(commands);
  const browser = writeBrowser(commands);
  writeOpener(commands, folder);

  const dataFolder = join(folder, 'data');
  const portFile = join(dataFolder, 'window', 'browser', 'DevToolsActivePort');
  const errors: Error[] = [];
  let output = '';
  let child: ChildProcess;
  let exited: Promise<unknown>;
  let startedAt = 0;
  /** What runs was started by our child, not by us. */
  let hasSuccessor = false;
  let page: Page;

  async function start(): Promise<void> {
    rmSync(portFile, { force: true });
    startedAt = performance.timeOrigin + performance.now();
    child = spawn(command[0], command.slice(1), {
      stdio: ['ignore', 'pipe', 'pipe'],
      env: {
        ...process.env,
        PATH: `${commands}${delimiter}${process.env.PATH}`,
        // The handler of our addresses is registered there.
        HOME: folder,
        XDG_DATA_HOME: join(folder, 'share'),
        HALCYR_BROWSER: browser,
        HALCYR_DATA_DIR: dataFolder,
        HALCYR_HEADLESS: '1'
      }
    });
    exited = once(child, 'exit');
    for (const stream of [child.stdout!, child.stderr!]) stream.on('data', (text) => (output += text));
    await connect();
  }

  async function connect(): Promise<void> {
    // The browser makes the file before it writes it.
    const port = await eventually(
      'the browser',
      () => readFileSync(portFile, 'utf8').split('\n')[0] || undefined
    );
    const tester = await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
    page = await eventually('its window', () => tester.contexts()[0].pages()[0]);
    page.setDefaultTimeout(PATIENCE);
    page.on('pageerror', (error) => errors.push(error));
  }

  async function end(): Promise<void> {
    if (hasSuccessor) {
      const launches = readFileSync(join(dataFolder, 'instance'), 'utf8');
      await page.close();
      await eventually('its end', () => !existsSync(launches) || undefined);
    } else {
      child.kill('SIGTERM');
      await exited;
    }
    hasSuccessor = false;
  }

  let application: Application;
  async function stop(): Promise<void> {
    running.delete(application);
    await end();
    if (!shared) await services.stop();
    rmSync(folder, { recursive: true, force: true, maxRetries: 10 });
  }

  try {
    await start();
    services.switches.signInAs = services.store.list('users', ({ firstName }) => firstName === person)[0]._id;
    await page!.getByRole('button', { name: 'Sign in' }).click();
    await page!.getByRole('contentinfo').waitFor();
    application = {
      services,
      mcpPort,
      get page() {
        return page;
      },
      errors,
      get startedAt() {
        return startedAt;
      },
      dataFolder,
      opened: () => readFileSync(join(commands, 'opened'), 'utf8').trim().split('\n'),
      saveAs(name) {
        const target = join(folder, name);
        writeFileSync(join(commands, 'zenity'), `#!/bin/sh\necho "${target}"\n`, { mode: 0o755 });
        return target;
      },
      async openConversation(name) {
        const link = page.getByRole('link', { name }).first();
        const id = (await link.getAttribute('href'))!.split('/').at(-1)!;
        await link.click();
        await page.locator(`[data-retained-pane-id="${id}"][data-pane-active="true"]`).waitFor();
      },
      async restart() {
        await end();
        await start();
      },
      async followTo(cause) {
        rmSync(portFile, { force: true });
        await cause();
        await exited;
        hasSuccessor = true;
        await connect();
      },
      async picture(name) {
        const path = join('.shots', `${name}.png`);
        await page.screenshot({ path: join(ROOT, path) });
        return path;
      },
      log: () => output,
      inHost: (expression) => evaluateIn(output.match(/ws:\S+/g)!.at(-1)!, expression),
      stop
    };
    running.add(application);
    return application;
  } catch (error) {
    await stop();
    throw new Error(`The application did not start.\n${output}`, { cause: error });
  }
}

/** A port that nobody else is likely to take in the next seconds. */
async function findFreePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  server.close();
  return port;
}

/** Addresses of a few services were fixed when the application was built; the copy has its own. */
function copyApplication(folder: string, { ports }: Services, mcpPort: number, reports?: string): string {
  const address = `http://127.0.0.1:${ports.data}`;
  const settings: [RegExp | string, string][] = [[LOCAL_ADDRESSES.PUBLIC_CONVEX_URL, address]];
  if (reports) {
    const dsn = JSON.stringify(`${reports.replace('//', '//key@')}/1`);
    settings.push(
      ['initSentry("",', `initSentry(${dsn},`],
      [/\w+\.PUBLIC_SENTRY_DSN\s*\|\|\s*null/g, dsn],
      [/\w+\.PUBLIC_ANALYTICS_URL\s*\|\|\s*null/g, JSON.stringify(reports)],
      [/\w+\.PUBLIC_ANALYTICS_KEY\s*\|\|\s*null/g, '"key"']
    );
  }
  cpSync(join(ROOT, 'dist'), folder, { recursive: true, filter: (file) => !/\.(br|gz|map)$/.test(file) });
  for (const name of readdirSync(folder, { recursive: true, encoding: 'utf8' })) {
    const file = join(folder, name);
    if (!/\.c?js$/.test(name)) continue;
    const code = readFileSync(file, 'utf8');
    const changed = settings.reduce((text, [found, value]) => text.replaceAll(found, value), code);
    if (changed !== code) writeFileSync(file, changed);
  }
  symlinkSync(join(ROOT, 'node_modules'), join(folder, 'node_modules'));
  writeFileSync(
    join(folder, '.env'),
    [
      `HALCYR_WEB_URL=http://127.0.0.1:${ports.web}`,
      `HALCYR_AUTH_URL=http://127.0.0.1:${ports.web}/auth/device`,
      `HALCYR_WSS_URL=ws://127.0.0.1:${ports.agent}/ws`,
      `HALCYR_EXTRACTS_URL=http://127.0.0.1:${ports.extracts}`,
      `HALCYR_CONVEX_URL=${address}`,
      `PUBLIC_ANALYTICS_URL=${reports ?? ''}`,
      `HALCYR_MCP_PORT=${mcpPort}`
    ].join('\n')
  );
  return folder;
}

/** A browser that also lets the test look at its page, and that analytics takes for a person's. */
function writeBrowser(folder: string): string {
  const file = join(folder, 'browser');
  const flags = '--remote-debugging-port=0 --user-agent=Chrome';
  writeFileSync(file, `#!/bin/sh\nexec "${ensureBrowser()}" ${flags} "$@"\n`, { mode: 0o755 });
  return file;
}

/**
 * Stands in for the user's own browser: signs in and has the system start the application with the answer, by the
 * command that it registered. A browser that was open before the application has none of its environment.
 */
function writeOpener(folder: string, home: string): void {
  const entry = join(home, 'share', 'applications', 'halcyr-url-handler.desktop');
  const script = `#!${process.execPath}
const { appendFileSync, readFileSync } = require('node:fs');
const address = process.argv[2];
appendFileSync(${JSON.stringify(join(folder, 'opened'))}, address + '\\n');
if (address.includes('/auth/device')) fetch(address, { redirect: 'manual' }).then((answer) => {
  const [, command] = /^Exec=(.*) %u$/m.exec(readFileSync(${JSON.stringify(entry)}, 'utf8'));
  const env = { PATH: process.env.PATH, HOME: ${JSON.stringify(home)} };
  const args = ['-c', command + ' "$0"', answer.headers.get('location')];
  require('node:child_process').spawnSync('sh', args, { env, stdio: 'inherit' });
});`;
  for (const name of ['xdg-open', 'open']) writeFileSync(join(folder, name), script, { mode: 0o755 });
}

/** The first result that comes without failing. */
async function eventually<Result>(awaited: string, find: () => Result | undefined): Promise<Result> {
  let cause: unknown;
  for (const end = Date.now() + PATIENCE; Date.now() < end; await delay(50)) {
    try {
      const result = find();
      if (result !== undefined) return result;
    } catch (error) {
      cause = error;
    }
  }
  throw new Error(`The application was waited for in vain: ${awaited} did not come.`, { cause });
}
