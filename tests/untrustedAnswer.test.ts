import { createServer, type Server } from 'node:http';
import { networkInterfaces } from 'node:os';
import { setTimeout as delay } from 'node:timers/promises';
import type { Locator } from 'playwright';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { startApplication, type Application } from './support/application.ts';

/** Ways in which a text has the browser load something, each from an address of its own. */
const WAYS: ((address: string) => string)[] = [
  (url) => `![picture](${url})`,
  (url) => `![picture][a]\n\n[a]: ${url}`,
  (url) => `[![picture](${url})](https://example.com)`,
  (url) => `| a |\n|---|\n| ![picture](${url}) |`,
  (url) => `<img src="${url}">`,
  (url) => `<img src=x srcset="${url} 1x, ${url}/2 2x">`,
  (url) => `<IMG SRC='${url}' loading=eager fetchpriority=high>`,
  (url) => `<div><img src="${url}" alt="in a block"></div>`,
  (url) => `<picture><source srcset="${url}"><img src="${url}/fallback"></picture>`,
  (url) => `<p style="background:url(${url})">text</p>`,
  (url) => `<p style="background:u\\72l(${url})">text</p>`,
  (url) => `<p style="background-image:image-set('${url}' 1x)">text</p>`,
  (url) => `<p style="--x:url(${url});background:var(--x)">text</p>`,
  (url) => `<p style="border-image:url(${url}) 30;border-style:solid">text</p>`,
  (url) => `<p style="cursor:url(${url}),auto">text</p>`,
  (url) => `<ul style="list-style-image:url(${url})"><li>text</li></ul>`,
  (url) => `<p style="mask:url(${url}#m);filter:url(${url}#f)">text</p>`,
  (url) => `<table background="${url}"><tr><td background="${url}/cell">text</td></tr></table>`,
  (url) => `<iframe src="${url}"></iframe>`,
  (url) => `<iframe srcdoc="<img src='${url}'>"></iframe>`,
  (url) => `<embed src="${url}">`,
  (url) => `<object data="${url}"></object>`,
  (url) => `<audio src="${url}" autoplay></audio>`,
  (url) => `<video src="${url}" poster="${url}/poster" autoplay muted></video>`,
  (url) => `<audio autoplay><source src="${url}"></audio>`,
  (url) => `<video><track default src="${url}"></video>`,
  (url) => `<input type="image" src="${url}">`,
  (url) => `<link rel="stylesheet" href="${url}">`,
  (url) => `<link rel="preload" as="image" href="${url}"><link rel="prefetch" href="${url}/2">`,
  (url) => `<link rel="icon" href="${url}">`,
  (url) => `<style>@import "${url}"; p { background: url(${url}/2) }</style>`,
  (url) => `<script src="${url}"></script>`,
  (url) => `<svg><image href="${url}"/><use href="${url}#a"/></svg>`,
  (url) => `<svg style="background:url(${url})"><feImage href="${url}"/></svg>`,
  (url) => `<math href="${url}"><mglyph src="${url}"/></math>`,
  (url) => `<meta http-equiv="refresh" content="0;url=${url}">`,
  (url) => `<base href="${url}/">\n\n![picture](relative.png)`,
  (url) => `<form action="${url}"><input autofocus onfocus="form.submit()"></form>`,
  (url) => `<img src=x onerror="fetch('${url}')">`,
  (url) => `<a href="${url}" ping="${url}/ping" attributionsrc="${url}/2">link</a>`,
  (url) => `<body background="${url}">`,
  (url) => `$$\\includegraphics{${url}} \\href{${url}}{x}$$`
];

/** One red dot. */
const PICTURE = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAIAAACQd1PeAAAADElEQVR4nGO44OAAAAM0AVHGS56XAAAAAElFTkSuQmCC',
  'base64'
);

/** An address of this machine at which it isn't known as itself. */
const outside = Object.values(networkInterfaces())
  .flat()
  .find((address) => address && !address.internal && address.family === 'IPv4')?.address;

let app: Application;
let server: Server;
let origin: string;
const asked: string[] = [];
const askedIn = (folder: string) => asked.filter((path) => path.startsWith(`/${folder}/`));

beforeAll(async () => {
  server = createServer((request, response) => {
    asked.push(request.url!);
    response.writeHead(200, { 'Content-Type': 'image/png', 'Access-Control-Allow-Origin': '*' }).end(PICTURE);
  });
  await new Promise<void>((resolve) => server.listen(0, resolve));
  origin = `http://${outside}:${(server.address() as { port: number }).port}`;
  app = await startApplication();
});
afterAll(async () => {
  await app?.stop();
  server.close();
});

/** Waits until the element shows the picture that the server gives out. */
const isShown = (image: Locator) =>
  vi.waitFor(
    async () => expect(await image.evaluate((element: HTMLImageElement) => element.naturalWidth)).toBe(1),
    { interval: 100 }
  );

/** Opens a conversation whose last answer says this, each text in a block of its own; gives the answer. */
async function openAnswer(texts: string[]): Promise<Locator> {
  const { page, services } = app;
  await app.openConversation('Revenue by category');
  const id = page.url().split('/').at(-1);
  const answers = services.store.list(
    'conversationMessages',
    ({ conversationId, role }) => conversationId === id && role === 'assistant'
  );
  const blocks = texts.map((text) => ({ type: 'text' as const, text }));
  services.store.patch('conversationMessages', answers.at(-1)!._id, { blocks });
  const answer = page.locator('[data-pane-active="true"] article').last();
  await answer
    .locator('.prose')
    .nth(texts.length - 1)
    .waitFor();
  return answer;
}

it.skipIf(!outside)('loads nothing that a text names before the user asks for it', async () => {
  const answer = await openAnswer(
    WAYS.map((write, way) => `Way ${way}:\n\n${write(`${origin}/ways/${way}`)}`)
  );
  for (let way = 0; way < WAYS.length; way++)
    await answer.getByText(`Way ${way}:`, { exact: true }).scrollIntoViewIfNeeded();
  await answer.getByRole('link', { name: 'link', exact: true }).hover();
  await delay(1000);
  expect(askedIn('ways')).toEqual([]);

  await answer.getByRole('button', { name: 'picture' }).first().click();
  await isShown(answer.locator('img').first());
  expect(askedIn('ways')).toEqual(['/ways/0']);
});

it('stays with the application whatever a link or a button of a text wants', async () => {
  const { page } = app;
  const answer = await openAnswer([
    '[web](https://example.com/) [docs](/docs) [token](/api/auth/jwt) [kit](/kit)',
    '<form method="post" action="/api/auth/sign-out"><button>chart</button></form>'
  ]);
  const { href } = await page.evaluate(() => ({ href: location.href }));
  await answer.getByRole('link', { name: 'web' }).click();
  await vi.waitFor(() => expect(app.opened()).toContain('https://example.com/'));
  for (const name of ['docs', 'token', 'kit']) await answer.getByRole('link', { name }).click();
  await answer.getByRole('button', { name: 'chart' }).click();
  await delay(500);
  expect(page.url()).toBe(href);
  await answer.getByRole('link', { name: 'token' }).click({ modifiers: ['Control'] });
  await page.waitForURL(({ pathname }) => pathname === '/');
  await page.getByRole('contentinfo').waitFor();
});

it.skipIf(!outside)('shows the pictures of people and organisations', async () => {
  const { store } = app.services;
  for (const { _id } of store.list('users'))
    store.patch('users', _id, { imageUrl: `${origin}/faces/person` });
  for (const { _id } of store.list('organizations'))
    store.patch('organizations', _id, { imageUrl: `${origin}/faces/organization` });
  // Who is signed in is remembered for a while.
  await app.restart();
  const { page } = app;
  await page.getByRole('button', { name: 'Sign in' }).click();
  await page.getByRole('contentinfo').waitFor();
  const pictures = page.locator('img[src^="blob:"]');
  await vi.waitFor(async () => expect(await pictures.count()).toBe(2), { interval: 100 });
  for (const picture of await pictures.all()) await isShown(picture);
  expect(new Set(askedIn('faces'))).toEqual(new Set(['/faces/organization', '/faces/person']));
});
