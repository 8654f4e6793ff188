import { spawn, type ChildProcess, type StdioOptions } from 'node:child_process';
import { once } from 'node:events';
import { fstatSync, mkdirSync, openSync, readFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { acquireInstanceLock } from '../host/desktop/system/singleInstance.ts';
import { ensureBrowser } from './browser.ts';
import { missingForDisplay, openDisplay, type Display } from './display.ts';

const root = resolve(import.meta.dirname, '..');
const dataFolder = resolve(root, '.data');

export interface Form {
  /** Keeps the forms apart: each runs once. */
  name: string;
  /** Makes what the host runs from. */
  prepare(): Promise<unknown>;
  /** What Node.js is given to start the host. */
  host: string[];
  /** For work on the host: shows all that it tells, and not only its complaints, and starts it anew for an `r`. */
  verbose?: boolean;
}

/** Runs the application and the local services until its window closes; a second call only shows the window. */
export async function runApplication({ name, prepare, host, verbose }: Form): Promise<void> {
  const ends: (() => unknown)[] = [];
  const args = process.argv.slice(2);
  let env = process.env;
  let application: ChildProcess | undefined;
  let wasAskedToEnd = false;

  // Detached, like all that is started here: Ctrl+C reaches this process alone, which ends the others in order.
  const startHost = (given: string[], stdio: StdioOptions) =>
    spawn(process.execPath, [...host, ...given], { cwd: root, stdio, detached: true, env });

  let ending: Promise<never> | undefined;
  const end = (code: number): Promise<never> => (ending ??= endAll(code));

  async function endAll(code: number): Promise<never> {
    lock?.retire();
    for (const stop of ends.reverse()) await stop();
    process.exit(code);
  }

  mkdirSync(dataFolder, { recursive: true });
  const lock = await acquireInstanceLock(join(dataFolder, name), args, (given) => {
    if (application) startHost(given, 'ignore');
    else args.push(...given);
  });
  if (!lock) return console.log('Halcyr is already running. Its window comes to the front.');
  ends.push(lock.release);

  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const)
    process.on(signal, () => {
      wasAskedToEnd = true;
      if (application) application.kill('SIGTERM');
      else void end(130);
    });

  try {
    console.log('Starting Halcyr …');
    ensureBrowser(missingForDisplay());
    const display = await openDisplay();
    ends.push(display.stop);
    // The services start while the application is built, and end with it at whatever point that is.
    const starting = startServices((stop) => ends.push(stop));
    const [started] = await Promise.all([starting, prepare()]);
    const { services } = started;
    // While developing, a loader starts Node's threads before the host can say how many it needs.
    env = { UV_THREADPOOL_SIZE: '40', ...env, ...display.env };
    report(started, display);
    services?.once('exit', onServicesGone);
    let isWantedAgain = false;
    if (verbose) {
      console.log('  host            starts anew when you enter r');
      process.stdin.on('data', (text) => {
        if (String(text).trim() === 'r') isWantedAgain = application!.kill('SIGTERM');
      });
    }
    let code: number | null;
    let signal: NodeJS.Signals | null;
    do {
      isWantedAgain = false;
      application = startHost(args, ['ignore', verbose ? 'inherit' : 'ignore', 'inherit']);
      [code, signal] = await once(application, 'exit');
    } while (isWantedAgain && !wasAskedToEnd);
    if (signal && !wasAskedToEnd) console.error(`Halcyr was ended by ${signal}.`);
    services?.off('exit', onServicesGone);
    // It kills itself where the keychain would hold it back.
    await end(code ?? (wasAskedToEnd ? 0 : 1));
  } catch (error) {
    // Whatever was under way then is broken off.
    if (!wasAskedToEnd) console.error(error instanceof Error ? error.message : error);
    await end(1);
  }
}

function report({ owner, answerers }: StartedServices, { isVirtual, picture }: Display): void {
  const window = isVirtual
    ? 'There is no display here: Halcyr runs in a window that nobody sees. Ctrl+C ends everything.'
    : 'Halcyr runs in its own window. Ctrl+C here, or closing the window, ends everything.';
  console.log(`${window}
  local services  ${owner ? `already running, started in ${owner}; left as they are` : 'started, log in .data/services.log'}`);
  if (answerers) console.log(`  answers come    ${answerers}`);
  if (picture) console.log(`  to see it       ${picture}`);
}

function onServicesGone(this: ChildProcess): void {
  console.error('The local services have ended. Start Halcyr again.');
  try {
    // Killed, they leave their database behind.
    process.kill(-this.pid!, 'SIGINT');
  } catch {
    // Nothing was left.
  }
}

interface StartedServices {
  /** Null when they run already. */
  services: ChildProcess | null;
  /** The copy of the project that has started them then. */
  owner?: string;
  /** The language models that they let answer. */
  answerers?: string;
}

/** Resolves once the services answer. `whenEnding` is told at once how they are stopped. */
async function startServices(whenEnding: (stop: () => unknown) => void): Promise<StartedServices> {
  mkdirSync(dataFolder, { recursive: true });
  const file = resolve(dataFolder, 'services.log');
  const log = openSync(file, 'a');
  const { size } = fstatSync(log);
  const wishes = process.argv.filter((arg) => ['--fresh', '--invented-models'].includes(arg));
  const child = spawn(process.execPath, ['--import', 'tsx', 'services/main.ts', ...wishes], {
    cwd: root,
    stdio: ['ignore', 'pipe', log],
    detached: true
  });
  whenEnding(() => child.exitCode === null && child.kill() && once(child, 'exit'));
  const words = await new Promise<string>((done) => {
    child.stdout!.once('data', (text) => done(String(text)));
    child.once('exit', () => done(''));
  });
  const ready = words.startsWith('Local services');
  const complaints = readFileSync(file).subarray(size).toString().trim();
  if (!ready && (child.signalCode ?? child.exitCode ?? (await once(child, 'exit'))[0]) !== 0)
    throw new Error(`The local services did not start.\n${complaints}`);
  if (complaints) console.error(complaints);
  return {
    services: ready ? child : null,
    owner: /started in (.*);/.exec(words)?.[1],
    answerers: /^ +answers come +(.*)$/m.exec(words)?.[1]
  };
}
