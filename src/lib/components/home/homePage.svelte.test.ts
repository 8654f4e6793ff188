import { beforeEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { goto } from '$app/navigation';
import { answer, answers, client, signIn } from '$lib/data/convex/testing/dataService.svelte';
import { sendMessage, setModel } from '$lib/stores/chatStore';
import HomePage from '../../../routes/+page.svelte';

vi.mock('convex-svelte', () => import('$lib/data/convex/testing/dataService.svelte'));
vi.mock('$app/navigation', () => ({ goto: vi.fn(async () => {}) }));
vi.mock('$app/state', () => ({ page: { data: {} } }));
const models = $state({ available: 'model' as string | null, status: 'ready' });
vi.mock('$lib/stores/chatStore', () => ({
  chatStore: {},
  getChatState: () => ({
    get availableModel() {
      return models.available;
    },
    get modelsStatus() {
      return models.status;
    },
    modelAccessReason: 'Why not'
  }),
  setModel: vi.fn(),
  sendMessage: vi.fn()
}));

const STORED = 'halcyr:home:selected-env';

beforeEach(() => {
  vi.clearAllMocks();
  localStorage.clear();
  answers.clear();
  Object.assign(models, { available: 'model', status: 'ready' });
  signIn('org:admin');
  answer({
    'connectionLists:list': ['a', 'b', 'c'].map((_id) => ({ _id, name: `Environment ${_id}` })),
    'connectionListSubscriptions:list': [{ connectionListId: 'b' }, { connectionListId: 'c' }],
    'conversations:list': [...'1234567'].map((_id) => ({ _id, connectionListId: _id === '1' ? 'b' : 'a' }))
  });
});

it('turns a question into a conversation that begins with it, once', async () => {
  let create = (_id: string) => {};
  client.mutation.mockReturnValue(new Promise((resolve) => (create = resolve)));
  const screen = await render(HomePage);
  const box = screen.getByRole('textbox');
  await expect.element(box).toHaveFocus();
  await userEvent.keyboard('  {Enter}');
  expect(client.mutation).not.toHaveBeenCalled();

  await userEvent.keyboard('How many{Shift>}{Enter}{/Shift}orders?{Enter}{Enter}');
  create('new');
  await expect.poll(() => vi.mocked(goto).mock.calls).toEqual([['/chat/new']]);
  expect(client.mutation.mock.calls.map(([, args]) => args)).toEqual([
    { connectionListId: 'b', model: 'model' }
  ]);
  expect(sendMessage).toHaveBeenCalledExactlyOnceWith('new', 'How many\norders?');
  expect(setModel).toHaveBeenCalledBefore(vi.mocked(sendMessage));
  expect(sendMessage).toHaveBeenCalledBefore(vi.mocked(goto));
});

it('asks a question that was slow to begin, but leads nobody back to it', async () => {
  let create = (_id: string) => {};
  client.mutation.mockReturnValue(new Promise((resolve) => (create = resolve)));
  const screen = await render(HomePage);
  await screen.getByRole('textbox').fill('How many orders?');
  await screen.getByRole('button', { name: 'Start chat' }).click();
  await screen.unmount();
  create('new');
  await expect.poll(() => vi.mocked(sendMessage).mock.calls).toEqual([['new', 'How many orders?']]);
  expect(goto).not.toHaveBeenCalled();
});

it('keeps what was written while the question was slow to begin', async () => {
  let create = (_id: string) => {};
  client.mutation.mockReturnValue(new Promise((resolve) => (create = resolve)));
  const screen = await render(HomePage);
  await userEvent.keyboard('How many orders?{Enter} And in May?');
  create('new');
  await expect.poll(() => vi.mocked(goto).mock.calls).toEqual([['/chat/new']]);
  expect(sendMessage).toHaveBeenCalledExactlyOnceWith('new', 'How many orders?');
  await expect.element(screen.getByRole('textbox')).toHaveValue('How many orders? And in May?');
});

it('keeps the question when no conversation could be made', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  client.mutation.mockRejectedValue(new Error('down'));
  const screen = await render(HomePage);
  await screen.getByRole('textbox').fill('How many orders?');
  await screen.getByRole('button', { name: 'Start chat' }).click();
  await expect.element(screen.getByRole('alert')).toHaveTextContent("Couldn't start a new conversation.");
  await expect.element(screen.getByRole('textbox')).toHaveValue('How many orders?');
  await expect.element(screen.getByRole('button', { name: 'Start chat' })).toBeEnabled();
});

it('remembers which environment is asked, and falls back to the first that is followed', async () => {
  localStorage.setItem(STORED, '"of another organization"');
  const screen = await render(HomePage);
  await screen.getByRole('button', { name: 'Environment b' }).click();
  expect(localStorage.getItem(STORED)).toBe('"of another organization"');
  expect(screen.getByRole('menuitemradio').elements()).toHaveLength(2);
  await screen.getByRole('menuitemradio', { name: 'Environment c' }).click();
  await expect.element(screen.getByRole('button', { name: 'Environment c' })).toBeVisible();
  expect(localStorage.getItem(STORED)).toBe('"c"');
});

it('offers the newest conversations of the organization, named or not', async () => {
  const elsewhere = { _id: 'x', connectionListId: 'of another organization' };
  answer({ 'conversations:list': [elsewhere, ...(answers.get('conversations:list') as object[])] });
  const screen = await render(HomePage);
  const links = screen.getByRole('link').elements();
  expect(links.map((link) => link.getAttribute('href'))).toEqual([...'123456'].map((id) => `/chat/${id}`));
  expect(links[0].textContent).toMatch(/Environment b\s*New conversation/);
  expect(links[1].textContent?.trim()).toBe('New conversation');
});

it('asks what came before the models as soon as they are known, unless one writes on', async () => {
  client.mutation.mockResolvedValue('new');
  Object.assign(models, { available: null, status: 'loading' });
  const screen = await render(HomePage);
  await userEvent.keyboard('How many{Enter}');
  await expect.element(screen.getByRole('button', { name: 'Start chat' })).toBeDisabled();
  await userEvent.keyboard(' orders?');
  await expect.element(screen.getByRole('button', { name: 'Start chat' })).toBeEnabled();
  await userEvent.keyboard('{Enter}');
  expect(client.mutation).not.toHaveBeenCalled();
  Object.assign(models, { available: 'model', status: 'ready' });
  await expect.poll(() => vi.mocked(sendMessage).mock.calls).toEqual([['new', 'How many orders?']]);
});

it('says why nothing can be asked', async () => {
  Object.assign(models, { available: null, status: 'loading' });
  const screen = await render(HomePage);
  await screen.getByRole('textbox').fill('How many orders?');
  await userEvent.keyboard('{Enter}');
  models.status = 'error';
  await expect.element(screen.getByRole('status').getByText('Why not')).toBeVisible();
  await expect.element(screen.getByRole('button', { name: 'Start chat' })).toBeDisabled();
  expect(client.mutation).not.toHaveBeenCalled();
});

it('leads whoever follows no environment to the next step', async () => {
  answer({ 'connectionListSubscriptions:list': [], 'connections:list': [] });
  const screen = await render(HomePage);
  await expect.element(screen.getByText('No connections yet. Add one to get started.')).toBeVisible();
  await expect.element(screen.getByRole('link')).toHaveAttribute('href', '/connections');

  signIn('org:member');
  await expect.element(screen.getByRole('link')).not.toBeInTheDocument();
  answer({ 'connections:list': [{ _id: 'sales' }] });
  await expect.element(screen.getByRole('link')).toHaveAttribute('href', '/environments');
});

it('tells a failure from having nothing, and keeps a question through it', async () => {
  signIn('org:member', null);
  const screen = await render(HomePage);
  await expect.element(screen.getByRole('heading', { name: 'Hi there!' })).toBeVisible();
  await screen.getByRole('textbox').fill('How many orders?');
  const environments = answers.get('connectionLists:list')!;
  answer({ 'connectionLists:list': new Error('down') });
  await expect.element(screen.getByRole('button', { name: 'Retry' })).toBeVisible();
  answers.set('connectionLists:list', environments);
  await expect.element(screen.getByRole('textbox')).toHaveValue('How many orders?');
});
