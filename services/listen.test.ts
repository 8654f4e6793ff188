import { mkdtempSync, rmSync } from 'node:fs';
import { createServer, request } from 'node:http';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { findOurs, IDENTITY_PATH } from './identity.ts';
import { listen, type Listening } from './listen.ts';

let home: string;
let service: Listening;

beforeEach(async () => {
  home = mkdtempSync(join(tmpdir(), 'halcyr-home-'));
  vi.stubEnv('HOME', home);
  service = await listen(0, { request: (_, response) => void response.end('secret') });
});
afterEach(async () => {
  await service.close();
  vi.unstubAllEnvs();
  rmSync(home, { recursive: true });
});

it.skipIf(process.platform === 'win32')("knows this user's services from those of anyone else", async () => {
  expect(await findOurs(service.port)).toBe(resolve('.'));

  // Hands our question on to them, and their answer back.
  const between = createServer(async (question, response) =>
    response.end(await (await fetch(`http://127.0.0.1:${service.port}${question.url}`)).text())
  );
  await new Promise<void>((resolve) => between.listen(0, '127.0.0.1', resolve));
  expect(await findOurs((between.address() as { port: number }).port)).toBe(null);
  between.close();
  between.closeAllConnections();

  const answer = await (await fetch(`http://127.0.0.1:${service.port}${IDENTITY_PATH}?1`)).text();
  vi.stubEnv('HOME', join(home, 'other'));
  expect(await (await fetch(`http://127.0.0.1:${service.port}${IDENTITY_PATH}?1`)).text()).not.toBe(answer);
});

it.each([
  ['localhost', 200],
  ['127.0.0.1:80', 200],
  ['[::1]:80', 200],
  ['evil.example', 403],
  ['localhost.evil.example:80', 403],
  ['127.0.0.1.evil.example', 403]
])('answers a page that calls it %s with %i', async (host, status) => {
  const answer = new Promise((resolve) =>
    request({ port: service.port, host: '127.0.0.1', headers: { host } }, (response) => {
      response.resume();
      resolve(response.statusCode);
    }).end()
  );
  expect(await answer).toBe(status);
});
