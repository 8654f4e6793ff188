import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, expect, it, vi } from 'vitest';
import { serveRequests } from './serveRequests.ts';
import { CONVEX, createAuthedConvexClient, setConvexUrl } from './dataService.ts';
import { fetchWithTimeout } from './fetchWithTimeout.ts';

const cleanUps: (() => void)[] = [];
afterEach(() => cleanUps.splice(0).forEach((cleanUp) => cleanUp()));

async function serve(listener: RequestListener): Promise<string> {
  const server = createServer(listener);
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  cleanUps.push(() => (server.close(), server.closeAllConnections()));
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
}

it('limits the wait for an answer, but not for its body', async () => {
  let endBody = () => {};
  const url = await serve((request, response) => {
    if (request.url === '/silent') return;
    response.write('slow ');
    endBody = () => response.end('body');
  });
  await expect(fetchWithTimeout(`${url}/silent`, {}, 50)).rejects.toMatchObject({ name: 'TimeoutError' });
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  cleanUps.push(() => vi.useRealTimers());
  const response = await fetchWithTimeout(url, {}, 100);
  vi.advanceTimersByTime(200);
  endBody();
  await expect(response.text()).resolves.toBe('slow body');
});

it('asks the data service by name, with a token of its own for each client', async () => {
  await expect(createAuthedConvexClient(async () => 'early')).rejects.toThrow('convex_url_not_set');
  const asked: unknown[] = [];
  const url = await serve(async (request, response) => {
    const body = await new Response(request as unknown as ReadableStream).json();
    asked.push([request.headers.authorization, body.path]);
    response.setHeader('Content-Type', 'application/json');
    response.end(JSON.stringify({ status: 'success', value: { organizationId: 'org' } }));
  });
  setConvexUrl(url);
  const clients = await Promise.all(
    ['one', 'two'].map((token) => createAuthedConvexClient(async (template) => `${template}-${token}`))
  );
  for (const client of clients)
    await expect(client.query(CONVEX.conversationsGet, { id: 'c' })).resolves.toEqual({
      organizationId: 'org'
    });
  expect(asked).toEqual([
    ['Bearer convex-one', 'conversations:get'],
    ['Bearer convex-two', 'conversations:get']
  ]);
});

it('answers for the screens, and ends open requests when it stops', async () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  cleanUps.push(() => logged.mockRestore());
  const server = await serveRequests((request, response, next) => {
    if (request.url === '/protocol') response.end(request.headers['x-forwarded-proto']);
    else if (request.url === '/broken') next(new Error('broken'));
    else if (request.url === '/missing') next();
  });
  const get = async (path: string, headers = {}) => {
    const response = await fetch(server.url + path, { headers });
    return `${response.status} ${await response.text()}`;
  };
  await expect(get('/protocol', { 'X-Forwarded-Proto': 'https' })).resolves.toBe('200 http');
  await expect(get('/missing')).resolves.toBe('404 Not Found');
  await expect(get('/broken')).resolves.toBe('500 Internal Server Error');
  expect(logged).toHaveBeenCalledWith(expect.objectContaining({ message: 'broken' }));

  const open = fetch(`${server.url}/open`);
  const ended = expect(open).rejects.toThrow();
  await get('/missing');
  server.stop();
  await ended;
});
