import { readdirSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import { startApplication } from './support/application.ts';
import { useApplication } from './support/useApplication.ts';

// What the people do who own the data: connections, workers and the map of the tables.

const app = useApplication();

const open = (path: string) => app.page.goto(new URL(path, app.page.url()).href);

/** The application's files, the browser's among them, that hold the text. */
function filesWith(text: string): string[] {
  return readdirSync(app.dataFolder, { recursive: true, encoding: 'utf8' }).filter((name) => {
    try {
      const file = join(app.dataFolder, name);
      return statSync(file).isFile() && readFileSync(file).includes(text);
    } catch {
      // Gone meanwhile.
      return false;
    }
  });
}

it('tests, renames and re-binds connections, and leaves no secret behind', async () => {
  const { page, services } = app;
  const { store } = services;
  const named = (name: string) => store.list('connections', (row) => row.name === name)[0];
  await open(`/connections/${named('Company database')._id}`);
  await page.getByRole('button', { name: 'Test', exact: true }).click();
  await page.getByText('Connection successful').waitFor();
  const password = new URL(services.sampleDatabaseUri!).password;
  expect(password).not.toBe('');
  expect(await page.content()).not.toContain(password);

  await page
    .getByRole('heading')
    .getByRole('button', { name: /Rename connection: / })
    .click();
  await page.keyboard.type('Head office');
  await page.keyboard.press('Enter');
  await vi.waitFor(() => expect(named('Head office')).toBeDefined());

  await page.getByRole('link', { name: /Warehouse stock/ }).click();
  await page
    .getByLabel('Connector worker', { exact: true })
    .selectOption({ label: 'Office server — Online' });
  await page.getByRole('button', { name: 'Test', exact: true }).click();
  await page.getByText('Connection successful').waitFor();

  await open('/');
  expect(await page.content()).not.toContain(password);
  expect(app.log()).not.toContain(password);
  expect(filesWith(password)).toEqual([]);
});

it('registers, reveals, revokes and deletes a worker', async () => {
  const { page } = app;
  await open('/connections/workers');
  await page.getByRole('button', { name: 'Register worker' }).click();
  await page.getByLabel('Worker name').fill('Datacenter east');
  await page.keyboard.press('Enter');
  const key = (await page.getByRole('dialog').locator('code').textContent())!;
  await page.keyboard.press('Escape');
  const row = page.getByRole('main').getByRole('listitem').filter({ hasText: 'Datacenter east' });
  await row.getByRole('img', { name: 'Online' }).waitFor();
  expect(await page.content()).not.toContain(key);

  await row.getByRole('button', { name: 'Reveal key' }).click();
  await row.getByText(key).waitFor();
  await row.getByRole('button', { name: 'Revoke', exact: true }).click();
  await row.getByRole('button', { name: /^Revoke this worker/ }).click();
  await row.getByText(key).waitFor({ state: 'hidden' });
  await row.getByRole('button', { name: 'Delete', exact: true }).click();
  await row.getByRole('button', { name: /^Permanently/ }).click();
  await row.waitFor({ state: 'hidden' });
  expect(app.log()).not.toContain(key);
  expect(filesWith(key)).toEqual([]);
});

it('moves tables, draws a relation and deletes it; a colleague sees it at once', async () => {
  const { page, services } = app;
  const { store } = services;
  const [{ _id }] = store.list('connectionLists');
  const diagram = () => store.list('erDiagrams', (row) => row.connectionListId === _id)[0];
  const placeOf = (table: string) => diagram().nodes.find((node) => node.table === table)!.position!;
  await open(`/environments/${_id}?section=diagram`);
  const card = (table: string) => page.locator(`[data-id="public::${table}"] .card`);

  const before = placeOf('orders');
  await card('orders').hover({ position: { x: 100, y: 20 } });
  await page.mouse.down();
  await page.mouse.move(700, 600, { steps: 5 });
  await page.mouse.up();
  await vi.waitFor(() => expect(placeOf('orders')).not.toEqual(before));

  const relations = diagram().edges.length;
  const point = (id: string) => page.locator(`[data-id="1-public::${id}"]`);
  await card('orders').hover();
  await point('orders-status-source').hover();
  await page.mouse.down();
  await point('order_items-line-target').hover();
  await page.mouse.up();
  await vi.waitFor(() => expect(diagram().edges).toHaveLength(relations + 1));
  const drawn = diagram().edges.at(-1)!;
  expect(drawn).toMatchObject({
    fromTable: 'orders',
    fromColumn: 'status',
    toTable: 'order_items',
    toColumn: 'line'
  });

  const line = page.locator(`.svelte-flow__edge[data-id="${drawn.id}"]`);
  await line.focus();
  await page.keyboard.press('Enter');
  await page.keyboard.press('Backspace');
  await vi.waitFor(() => expect(diagram().edges).toHaveLength(relations));

  const nodes = diagram().nodes.map((node) =>
    node.table === 'order_items' ? { ...node, position: { x: 123, y: 456 } } : node
  );
  store.patch('erDiagrams', diagram()._id, { nodes });
  await page.locator('[data-id="public::order_items"][style*="123px, 456px"]').waitFor({ state: 'attached' });
});

it('saves the diagram as a PDF', async () => {
  const { page, services } = app;
  const target = app.saveAs('diagram.pdf');
  const [{ connectionListId }] = services.store.list('erDiagrams');
  await open(`/environments/${connectionListId}?section=diagram`);
  await page.getByRole('button', { name: 'Export PDF' }).click();
  await vi.waitFor(() => expect(readFileSync(target, 'latin1')).toMatch(/^%PDF-/));
});

it('shows members no door to the connections, and refuses them by address too', async () => {
  const member = await startApplication({ services: app.services, person: 'Omar' });
  onTestFinished(() => member.stop());
  const { page } = member;
  await page.goto(new URL('/connections/workers', page.url()).href);
  await page.waitForURL(({ pathname }) => pathname === '/');
  await page.getByRole('navigation', { name: 'Areas' }).waitFor();
  expect(await page.getByRole('link', { name: 'Connections' }).count()).toBe(0);
  expect(member.errors).toEqual([]);
});
