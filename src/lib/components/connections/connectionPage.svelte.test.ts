import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { answer, answers, client, signIn } from '$lib/data/convex/testing/dataService.svelte';
import ConnectionPage from '../../../routes/connections/[id]/+page.svelte';
import WorkersPage from '../../../routes/connections/workers/+page.svelte';

vi.mock('convex-svelte', () => import('$lib/data/convex/testing/dataService.svelte'));
vi.mock('$app/state', () => ({ page: { data: {} } }));

const host = { decrypt: vi.fn(), test: vi.fn(), getCapabilities: vi.fn() };

const connection = (id: string, fields: object = {}) => ({
  _id: id,
  name: id,
  type: 'postgres',
  organizationId: 'org',
  uris: [{ encryptedUri: `sealed ${id}`, accessLevel: 'readWrite' }],
  ...fields
});
const worker = (id: string, fields: object = {}) => ({
  _id: id,
  name: id,
  status: 'active',
  lastSeenAt: Date.now(),
  keyPrefix: 'hcw_1234',
  ...fields
});

const at = (connectionId: string) => ({ data: { connectionId } }) as never;
const secretField = () => document.querySelector<HTMLInputElement>('#conn-secret')!;

beforeEach(() => {
  vi.resetAllMocks();
  answers.clear();
  signIn('org:admin');
  host.getCapabilities.mockResolvedValue({ as400: { available: false, drivers: [], reason: 'no driver' } });
  host.decrypt.mockImplementation(
    async ({ ciphertext }) => `postgres://ann:pw@${ciphertext.split(' ')[1]}/db`
  );
  vi.stubGlobal('hostBridge', { connections: host });
  client.action.mockResolvedValue('key');
  answer({ 'connections:list': [connection('one'), connection('two')], 'connectorWorkers:list': [] });
});
afterEach(() => vi.unstubAllGlobals());

it('never shows a late secret or test result of one connection under another', async () => {
  let decryptOne = (_secret: string) => {};
  host.decrypt.mockReturnValueOnce(new Promise((resolve) => (decryptOne = resolve)));
  const screen = await render(ConnectionPage, at('one'));
  await expect.poll(() => host.decrypt.mock.calls.length).toBe(1);
  await screen.rerender(at('two'));
  await expect.element(screen.getByText('two', { exact: true }).last()).toBeVisible();
  decryptOne('postgres://ann:pw@one/db');
  await expect.poll(() => secretField().value).toBe('postgres://ann:pw@two/db');
  expect(secretField().type).toBe('password');

  let finishTest = (_result: object) => {};
  host.test.mockReturnValueOnce(new Promise((resolve) => (finishTest = resolve)));
  await screen.getByRole('button', { name: 'Test' }).click();
  expect(host.test).toHaveBeenCalledExactlyOnceWith({ uri: 'postgres://ann:pw@two/db', type: 'postgres' });
  await screen.rerender(at('one'));
  finishTest({ ok: true });
  await expect.element(screen.getByRole('button', { name: 'Test' })).toBeEnabled();
  await expect.element(screen.getByText('Connection successful')).not.toBeInTheDocument();
});

it("tells when a secret can't be decrypted, and tries again when the connection changes", async () => {
  host.decrypt.mockRejectedValueOnce(new Error('bad tag'));
  const screen = await render(ConnectionPage, at('one'));
  await expect.element(screen.getByRole('alert')).toHaveTextContent("couldn't be decrypted");
  await expect.element(screen.getByRole('button', { name: 'Test' })).toBeDisabled();
  answer({ 'connections:list': [connection('one', { name: 'renamed' })] });
  await expect.poll(() => secretField().value).toBe('postgres://ann:pw@one/db');
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
});

it('gives a connection whose worker was revoked to another one', async () => {
  const bound = { runtime: 'connector', connectorWorkerId: 'old' };
  answer({
    'connections:list': [connection('one', bound)],
    'connectorWorkers:list': [
      worker('old', { status: 'revoked' }),
      worker('new'),
      worker('asleep', { lastSeenAt: null })
    ]
  });
  const screen = await render(ConnectionPage, at('one'));
  const select = screen.getByRole('combobox');
  await expect.element(screen.getByText(/worker was revoked/)).toBeVisible();
  await expect.element(screen.getByRole('button', { name: 'Test' })).toBeDisabled();
  expect([...select.element().querySelectorAll('option')].map(({ text }) => text.trim())).toEqual([
    'Select a worker…',
    'new — Online',
    'asleep — Offline'
  ]);

  client.mutation.mockRejectedValueOnce(new Error('not an active worker'));
  await select.selectOptions('asleep');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('not an active worker');
  await expect.element(select).toHaveValue('');
  await select.selectOptions('new');
  expect(client.mutation).toHaveBeenLastCalledWith(expect.anything(), {
    connectionId: 'one',
    connectorWorkerId: 'new'
  });
  answer({ 'connections:list': [connection('one', { ...bound, connectorWorkerId: 'new' })] });
  await expect.element(screen.getByRole('button', { name: 'Test' })).toBeEnabled();
});

it("shows a worker's key only while it is asked for", async () => {
  answer({ 'connectorWorkers:list': [worker('one'), worker('two')] });
  client.query.mockResolvedValueOnce('sealed hcw_first').mockResolvedValue(null);
  const screen = await render(WorkersPage);
  const reveal = screen.getByRole('button', { name: 'Reveal key' });
  await reveal.first().click();
  const key = screen.getByText('postgres://ann:pw@hcw_first/db');
  await expect.element(key).toBeVisible();
  await reveal.last().click();
  await expect.element(screen.getByText(/predates revealable keys/)).toBeVisible();
  await expect.element(key).not.toBeInTheDocument();
  await reveal.last().click();
  await expect.element(screen.getByText(/predates revealable keys/)).not.toBeInTheDocument();
});

it('registers a worker, and forgets its key when the dialog closes', async () => {
  answer({ 'connectorWorkers:list': [] });
  const screen = await render(WorkersPage);
  await expect.element(screen.getByText('No connector workers yet')).toBeVisible();
  await screen.getByRole('button', { name: 'Register worker' }).click();
  const create = screen.getByRole('button', { name: 'Create key' });
  await screen.getByLabelText('Worker name').fill('  ');
  await expect.element(create).toBeDisabled();
  await screen.getByLabelText('Worker name').fill(' East ');
  client.action.mockRejectedValueOnce(new Error('no room')).mockResolvedValue({ key: 'hcw_secret' });
  await create.click();
  await expect.element(screen.getByRole('alert')).toHaveTextContent('no room');
  await create.click();
  expect(client.action).toHaveBeenLastCalledWith(expect.anything(), { organizationId: 'org', name: 'East' });
  await expect.element(screen.getByText('hcw_secret')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByText('hcw_secret')).not.toBeInTheDocument();
  await screen.getByRole('button', { name: 'Register worker' }).click();
  await expect.element(screen.getByLabelText('Worker name')).toHaveValue('');
});

it('tells why a revoked worker stays', async () => {
  answer({ 'connectorWorkers:list': [worker('old', { status: 'revoked' })] });
  client.mutation.mockRejectedValue(new Error('[CONVEX M(connectorWorkers:remove)] worker_has_connections'));
  const screen = await render(WorkersPage);
  await expect.element(screen.getByRole('button', { name: 'Reveal key' })).not.toBeInTheDocument();
  await screen.getByRole('button', { name: 'Delete' }).click();
  await screen.getByRole('button', { name: /^Permanently delete/ }).click();
  await expect.element(screen.getByRole('alert')).toHaveTextContent(/re-bind them to another worker/);
});
