import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

const PROCESS_EVENTS = ['SIGINT', 'SIGTERM', 'uncaughtException', 'unhandledRejection'];

/** Fills a folder from which a test can start the host: with one page, which reads "page", and a `.env`. */
export function writeAppFolder(folder: string, settings: Record<string, string>): void {
  mkdirSync(join(folder, 'build'));
  writeFileSync(join(folder, 'package.json'), '{ "type": "module" }');
  writeFileSync(join(folder, 'build', 'handler.cjs'), `exports.handler = (_, answer) => answer.end('page');`);
  const lines = Object.entries(settings).map(([name, value]) => `${name}=${value}`);
  writeFileSync(join(folder, '.env'), lines.join('\n'));
}

/** Silences the console, until the returned function gives it back and takes the host's listeners off the process. */
export function isolateProcess(): () => void {
  const { log, warn, error } = console;
  const listenersOf = (event: string) => process.listeners(event as 'SIGINT');
  const before = new Map(PROCESS_EVENTS.map((event) => [event, listenersOf(event)]));
  Object.assign(console, { log: () => {}, warn: () => {}, error: () => {} });
  return () => {
    for (const [event, known] of before)
      for (const listener of listenersOf(event)) if (!known.includes(listener)) process.off(event, listener);
    Object.assign(console, { log, warn, error });
  };
}
