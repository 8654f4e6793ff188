import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { isolateProcess, writeAppFolder } from '../testing/hostSurroundings.ts';
import { startAppServer, type Renewal, type ScreenServer } from './appServer.ts';

let folder: string;
let server: ScreenServer;
let restoreProcess: () => void;

/** Serves with a handler of this body. */
async function serve(body: string, renewal?: Renewal): Promise<void> {
  writeFileSync(join(folder, 'build', 'handler.cjs'), `exports.handler = ({ url }, answer) => { ${body} };`);
  server = await startAppServer({ appFolder: folder, codeFile: join(folder, 'code'), webUrl: '' }, renewal);
}
const get = (path: string) => fetch(server.url + path).then((page) => page.text());

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'halcyr-screens-'));
  writeAppFolder(folder, {});
  restoreProcess = isolateProcess();
});

afterEach(() => {
  server.stop();
  restoreProcess();
  rmSync(folder, { recursive: true });
});

it('serves at the same address again when its thread has ended', async () => {
  await serve(`if (url === '/end') process.exit(1); answer.end('page');`);
  for (let time = 0; time < 2; time++) {
    await expect(get('/end')).rejects.toThrow();
    await vi.waitFor(() => expect(get('/')).resolves.toBe('page'), { timeout: 30_000 });
  }
});

it('leaves its address to another program that has taken it, and has the application start anew', async () => {
  const startAnew = vi.fn(async () => {});
  await serve('process.exit(1);', { isReplaced: () => false, startAnew });
  await expect(get('/')).rejects.toThrow();
  const other = createServer().listen(Number(new URL(server.url).port), '127.0.0.1');
  await vi.waitFor(() => expect(startAnew).toHaveBeenCalledOnce(), { timeout: 30_000 });
  other.close();
});

it('tells the host what fails in the thread, and what it logs', async () => {
  const told: string[] = [];
  console.warn = (...values) => void told.push(values.join(' '));
  process.on('unhandledRejection', (reason) => void told.push(String(reason)));
  await serve(`
    // Neither a function nor this error survives the way by itself.
    const reason = AbortSignal.abort().reason;
    console.warn('[app-server]', () => 1, reason);
    Promise.reject(Object.assign(new TypeError('odd', { cause: () => 1 }), { name: 'Odd' }));
    answer.end('page');`);
  await get('/');
  await vi.waitFor(() => expect(told).toHaveLength(2), { timeout: 30_000 });
  expect(told).toEqual(['[app-server] () => 1 AbortError: This operation was aborted', 'Odd: odd']);
});
