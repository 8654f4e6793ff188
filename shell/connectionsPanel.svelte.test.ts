import { beforeEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { answer, answers, signIn } from '$lib/data/convex/testing/dataService.svelte';
import Nav_connections from './Nav_connections.svelte';

vi.mock('$app/state', () => ({ page: { data: {}, url: new URL('http://localhost/connections/stock') } }));
vi.mock('convex-svelte', () => import('$lib/data/convex/testing/dataService.svelte'));

const connection = (id: string, fields: object = {}) => ({
  _id: id,
  name: id,
  type: 'postgres',
  uris: [],
  ...fields
});

beforeEach(() => {
  localStorage.clear();
  answers.clear();
  signIn('org:admin');
});

it('shows how the databases are doing, and remembers what is folded away', async () => {
  const screen = await render(Nav_connections);
  const links = screen.getByRole('link');
  await expect.element(links).toHaveAttribute('href', '/connections/add');
  answer({
    'connections:list': [
      connection('sales'),
      connection('stock', { runtime: 'connector', connectorWorkerId: 'gone' }),
      connection('old', { type: 'unheard-of' })
    ],
    'connectorWorkers:list': []
  });
  await expect.element(links.nth(1)).toHaveAttribute('aria-current', 'page');
  await expect.element(links.nth(1).getByRole('img', { name: 'Offline' })).toBeInTheDocument();
  await expect.element(links.first().getByRole('img', { name: 'Connecting' })).toBeInTheDocument();
  await expect.element(links.nth(2)).toHaveTextContent('old');

  // Each row is one stop, whatever moves inside it.
  (screen.getByRole('button', { name: 'Databases' }).element() as HTMLElement).focus();
  await userEvent.keyboard('{Tab}{Tab}');
  await expect.element(links.nth(1)).toHaveFocus();

  (screen.getByRole('button', { name: 'Connections' }).element() as HTMLElement).focus();
  await userEvent.keyboard(' ');
  await expect.element(links).not.toBeInTheDocument();
  await screen.unmount();
  const again = await render(Nav_connections);
  await expect.element(again.getByRole('link')).not.toBeInTheDocument();
  await again.getByRole('button', { name: 'Connections' }).click();
  await expect.element(again.getByRole('button', { name: 'Databases' })).toBeVisible();
});
