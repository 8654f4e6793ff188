import { createRawSnippet } from 'svelte';
import { beforeEach, expect, it, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import '../../../app.css';
import { goto } from '$app/navigation';
import { auth } from '$lib/auth/auth';
import { answer, answers, client, signIn } from '$lib/data/convex/testing/dataService.svelte';
import Gate from '../../../routes/connections/+layout.svelte';
import ConnectionsPage from '../../../routes/connections/+page.svelte';
import EnvironmentsPage from '../../../routes/environments/+page.svelte';
import AddConnectionForm from './AddConnectionForm.svelte';

vi.mock('convex-svelte', () => import('$lib/data/convex/testing/dataService.svelte'));
vi.mock('$app/navigation', () => ({ goto: vi.fn(async () => {}) }));
vi.mock('$app/state', () => ({ page: { data: {} } }));
const chat = vi.hoisted(() => ({ availableModel: 'model' as string | null, modelAccessReason: null }));
vi.mock('$lib/stores/chatStore', () => ({ getChatState: () => chat }));

const CONNECTIONS = [
  { _id: 'sales', name: 'Sales', type: 'postgres', organizationId: 'org', uris: [] },
  { _id: 'ledger', name: 'Ledger', type: 'as400', organizationId: 'org', uris: [] },
  {
    _id: 'stock',
    name: 'Stock',
    type: 'as400',
    organizationId: 'org',
    uris: [],
    runtime: 'connector',
    connectorWorkerId: 'gone'
  }
];

beforeEach(() => {
  vi.clearAllMocks();
  answers.clear();
  chat.availableModel = 'model';
  signIn('org:admin');
  answer({ 'connections:list': CONNECTIONS, 'connectorWorkers:list': [] });
});

it('lets only administrators in, and sends others home without a way back', async () => {
  const children = createRawSnippet(() => ({ render: () => '<p>secrets</p>' }));
  const admin = await render(Gate, { children });
  await expect.element(admin.getByText('secrets')).toBeVisible();
  expect(goto).not.toHaveBeenCalled();

  signIn('org:member');
  await expect.poll(() => vi.mocked(goto).mock.calls).toEqual([['/', { replaceState: true }]]);
  expect(admin.container.textContent).toBe('');
});

it('gives back what was typed when a session ended, to the same person only', async () => {
  const typed = async () => {
    const screen = await render(AddConnectionForm);
    const fields = ['Name', 'Connection URI'].map((name) => screen.getByLabelText(name));
    return { screen, fields, values: fields.map((field) => (field.element() as HTMLInputElement).value) };
  };
  const { screen, fields } = await typed();
  await screen.getByRole('button', { name: 'PostgreSQL' }).click();
  await fields[0].fill('Sales');
  await fields[1].fill('postgres://reader:secret@db/sales');
  await screen.unmount();

  const again = await typed();
  expect(again.values).toEqual(['Sales', 'postgres://reader:secret@db/sales']);
  await again.screen.unmount();
  signIn();
  expect((await typed()).values).toEqual(['', '']);
});

it('forgets what was typed when its organization was left', async () => {
  const screen = await render(AddConnectionForm);
  const name = (shown: typeof screen) => shown.getByLabelText('Name');
  await name(screen).fill('Sales');
  const me = auth.me!;
  const other = { ...me.activeOrganization!, id: 'other' };
  auth.hydrateFromServer({ signedIn: true, me: { ...me, activeOrganization: other } });
  await screen.unmount();
  auth.hydrateFromServer({ signedIn: true, me });
  await expect.element(name(await render(AddConnectionForm))).toHaveValue('');
});

it('lists the connections with their health', async () => {
  const screen = await render(ConnectionsPage);
  await expect.element(screen.getByText('Sales')).toBeVisible();
  await expect.element(screen.getByRole('img', { name: 'Offline' })).toBeInTheDocument();
  expect(screen.getByRole('img', { name: 'Connecting' }).elements()).toHaveLength(2);
  // As much as the smallest window leaves.
  screen.container.style.width = '440px';
  expect(screen.container.scrollWidth).toBe(440);
});

it.each([ConnectionsPage, EnvironmentsPage])('tells a failed list from an empty one', async (Page) => {
  answer({ 'connections:list': new Error('down') });
  vi.spyOn(console, 'warn').mockReturnValue();
  const screen = await render(Page as typeof ConnectionsPage);
  const empty = screen.getByText('No connections yet. Add one to get started.');
  await expect.element(screen.getByText("The connections couldn't be loaded.")).toBeVisible();
  await expect.element(empty).not.toBeInTheDocument();

  answers.delete('connections:list');
  await expect.element(screen.getByRole('status', { name: 'Loading...' })).toBeInTheDocument();
  answer({ 'connections:list': [] });
  await expect.element(empty).toBeVisible();
});

it('opens a new conversation in an environment that holds just the pressed connection, once', async () => {
  let createEnvironment = (_id: string) => {};
  client.mutation
    .mockReturnValueOnce(new Promise((resolve) => (createEnvironment = resolve)))
    .mockResolvedValueOnce('conversation');
  const screen = await render(EnvironmentsPage);
  const sales = screen.getByRole('button', { name: 'Sales' });
  await sales.click();
  await sales.click();
  await screen.getByRole('button', { name: 'Stock' }).click();
  createEnvironment('environment');
  await expect.poll(() => vi.mocked(goto).mock.calls).toEqual([['/chat/conversation']]);
  expect(client.mutation.mock.calls.map(([, args]) => args)).toEqual([
    { name: 'Sales', connectionIds: ['sales'], organizationId: 'org' },
    { connectionListId: 'environment', model: 'model' }
  ]);
});

it('tells that a conversation could not be made, and lets the user press again', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  client.mutation.mockRejectedValueOnce(new Error('refused')).mockResolvedValue('id');
  const screen = await render(EnvironmentsPage);
  await screen.getByRole('button', { name: 'Sales' }).click();
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Something went wrong.');
  await screen.getByRole('button', { name: 'Sales' }).click();
  await expect.poll(() => vi.mocked(goto).mock.calls).toEqual([['/chat/id']]);
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
});

it('offers only what can be asked, with the reason for the rest', async () => {
  answer({
    'connectionLists:list': [
      { _id: 'quiet', connectionIds: ['sales'] },
      { _id: 'first', connectionIds: ['sales'], summary: 'Orders of the year' },
      { _id: 'second', connectionIds: ['sales', 'stock'], summary: 'Something else' }
    ],
    'connectionListSubscriptions:list': [{ connectionListId: 'quiet' }]
  });
  const screen = await render(EnvironmentsPage);
  await expect.element(screen.getByRole('button', { name: 'Ledger' })).toBeDisabled();
  await expect.element(screen.getByTitle(/desktop app/)).toBeVisible();
  await expect.element(screen.getByRole('button', { name: 'Stock' })).toHaveTextContent('Something else');
  await expect.element(screen.getByRole('button', { name: 'Sales' })).toHaveTextContent(/Orders.*Subscribed/);
  expect(screen.getByText('Subscribed').elements()).toHaveLength(1);
});
