import { createServer, type RequestListener, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createPictureFetcher } from './pictures.ts';

const servers: Server[] = [];
const asked: string[] = [];
let service: string;
let neighbour: string;

async function serve(listener: RequestListener): Promise<string> {
  const server = createServer(listener);
  servers.push(server);
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
}

beforeAll(async () => {
  neighbour = await serve((request, response) => {
    asked.push(request.url!);
    response.writeHead(200, { 'Content-Type': 'image/png' }).end('secret');
  });
  service = await serve(({ url, headers }, response) => {
    if (url === '/away') response.writeHead(302, { Location: `${neighbour}/away` }).end();
    else if (url === '/moved') response.writeHead(301, { Location: '/picture' }).end();
    else if (url === '/circle') response.writeHead(302, { Location: '/circle' }).end();
    else if (url === '/page') response.writeHead(200, { 'Content-Type': 'text/html' }).end('<p>');
    else if (url === '/huge') response.writeHead(200, { 'Content-Type': 'image/png' }).end(Buffer.alloc(3e7));
    else response.writeHead(200, { 'Content-Type': 'image/SVG+xml; charset=utf-8' }).end(headers.cookie);
  });
});
afterAll(() => servers.forEach((server) => server.close()));

test('a picture comes as bytes, also from another address than asked for', async () => {
  const fetchPicture = createPictureFetcher([`${service}/path`]);
  const picture = { ok: true, bytes: new Uint8Array(), type: 'image/svg+xml' };
  await expect(fetchPicture({ url: `${service}/picture` })).resolves.toEqual(picture);
  await expect(fetchPicture({ url: `${service}/moved` })).resolves.toEqual(picture);
});

test('programs on this computer are never asked, and only pictures of a sensible size are taken', async () => {
  const fetchPicture = createPictureFetcher([service]);
  const { port } = new URL(neighbour);
  const hosts = ['127.0.0.1', 'localhost', '127.1', '0', '2130706433', '[::1]', '[::ffff:127.0.0.1]', '[::]'];
  const urls = [
    ...hosts.map((host) => `http://${host}:${port}/`),
    ...['away', 'circle', 'page', 'huge'].map((path) => `${service}/${path}`),
    'file:///etc/hostname',
    'data:image/png,x',
    'nonsense'
  ];
  for (const url of urls) expect(await fetchPicture({ url }), url).toMatchObject({ ok: false });
  expect(asked).toEqual([]);
});
