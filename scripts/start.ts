/** `npm start`: the local services and the application in its packaged form, set to them. */
import { spawn, type ChildProcess } from 'node:child_process';
import { mkdirSync, openSync } from 'node:fs';
import { resolve } from 'node:path';
import { ensureBrowser } from './browser.ts';
import { buildApplication } from './build.ts';
import { openDisplay } from './display.ts';
import { LOCAL_ADDRESSES, writeSettings } from './localSettings.ts';

const root = resolve(import.meta.dirname, '..');
const dataFolder = resolve(root, '.data');

/** Resolves with the services once they answer; null when another start has them running already. */
async function startServices(): Promise<ChildProcess | null> {
  mkdirSync(dataFolder, { recursive: true });
  const log = openSync(resolve(dataFolder, 'services.log'), 'a');
  const child = spawn(process.execPath, ['--import', 'tsx', 'services/main.ts'], {
    cwd: root,
    stdio: ['ignore', 'pipe', log],
    // Ctrl+C in the terminal must end the application first.
    detached: true
  });
  let output = '';
  const ready = await new Promise<boolean>((done) => {
    child.stdout!.on('data', (text: Buffer) => {
      output += text;
      if (output.includes('Local services')) done(true);
    });
    child.on('exit', () => done(false));
  });
  if (ready) return child;
  if (child.exitCode === 0) return null;
  throw new Error(`The local services did not start; .data/services.log tells more.\n${output}`);
}

const ends: (() => void)[] = [];
let application: ChildProcess | undefined;
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
  process.on(signal, () => {
    if (application) application.kill('SIGTERM');
    else end(130);
  });
}

function end(code: number): never {
  for (const stop of ends.reverse()) stop();
  process.exit(code);
}

try {
  ensureBrowser();
  if (await buildApplication(LOCAL_ADDRESSES)) console.log('Built the application.');
  const services = await startServices();
  if (services) ends.push(() => services.kill('SIGTERM'));
  const display = await openDisplay();
  ends.push(display.stop);
  writeSettings();

  application = spawn(process.execPath, ['dist/host/main.js', ...process.argv.slice(2)], {
    cwd: root,
    stdio: 'inherit',
    detached: true,
    env: { ...process.env, ...display.env, HALCYR_WEB_URL: LOCAL_ADDRESSES.HALCYR_WEB_URL }
  });
  console.log(
    [
      'Halcyr runs in its own window. Ctrl+C here, or closing the window, ends everything.',
      `  sign-in page    ${LOCAL_ADDRESSES.HALCYR_WEB_URL}`,
      `  local services  ${services ? 'started' : 'already running'}, log in .data/services.log`,
      ...(display.picture
        ? [
            `  no display here: the window is on a virtual one. Save a picture of it with`,
            `    ${display.picture}`
          ]
        : [])
    ].join('\n')
  );
  application.on('exit', (code) => end(code ?? 1));
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  end(1);
}
