import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { answer, answers, client, signIn } from '$lib/data/convex/testing/dataService.svelte';
import EnvironmentMemoriesPanel from './EnvironmentMemoriesPanel.svelte';

vi.mock('convex-svelte', () => import('$lib/data/convex/testing/dataService.svelte'));
vi.mock('$app/state', () => ({ page: { data: {} } }));

const memory = (id: string, content = id, source?: string) => ({ _id: id, content, source });
const SHARED = 'Shared environment memories';
const MINE = 'My memories for this environment';

/** The next mutation is answered when the returned function is called. */
function holdMutation(): () => void {
  let settle = (_answer: null) => {};
  client.mutation.mockReturnValueOnce(new Promise((resolve) => (settle = resolve)));
  return () => settle(null);
}

const open = () => render(EnvironmentMemoriesPanel, { connectionListId: 'env' });

beforeEach(() => {
  vi.resetAllMocks();
  answers.clear();
  signIn();
  answer({ 'memories:list': { shared: [memory('one'), memory('two', 'two', 'ai')], mine: [memory('own')] } });
});

it('adds with Enter, and keeps what is typed meanwhile', async () => {
  const screen = await open();
  const field = screen.getByRole('textbox', { name: SHARED });
  const finish = holdMutation();
  await field.click();
  await userEvent.keyboard('first{Shift>}{Enter}{/Shift}line{Enter}');
  expect(client.mutation).toHaveBeenCalledExactlyOnceWith(expect.anything(), {
    connectionListId: 'env',
    scope: 'shared',
    content: 'first\nline'
  });
  await userEvent.keyboard(' and more{Enter}');
  finish();
  await expect.element(screen.getByRole('button', { name: 'Add memory' }).first()).toBeEnabled();
  await expect.element(field).toHaveValue('first\nline and more');
  expect(client.mutation).toHaveBeenCalledOnce();

  await userEvent.keyboard('{Enter}');
  await expect.element(field).toHaveValue('');
  await expect.element(field).toHaveFocus();
});

it('tells the limits in the words of the backend, and keeps the text', async () => {
  const screen = await open();
  const field = screen.getByRole('textbox', { name: MINE });
  const add = screen.getByRole('button', { name: 'Add memory' }).last();
  await field.fill('x'.repeat(600));
  await expect.element(field).toHaveValue('x'.repeat(500));
  client.mutation.mockRejectedValueOnce(
    new Error('[CONVEX M(memories:create)] Memory limit reached: at most 50.\n  Called by client')
  );
  await add.click();
  await expect.element(screen.getByRole('alert')).toHaveTextContent(/^Memory limit reached: at most 50\.$/);
  await expect.element(field).toHaveValue('x'.repeat(500));
  client.mutation.mockRejectedValueOnce(new Error('database gone'));
  await add.click();
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('Something went wrong. Please try again.');

  const full = Array.from({ length: 50 }, (_, index) => memory(`m${index}`));
  answer({ 'memories:list': { shared: [], mine: full } });
  await expect.element(field).toBeDisabled();
  await expect.element(screen.getByRole('textbox', { name: SHARED })).toBeEnabled();
});

it('edits one memory at a time, and closes only the one that was saved', async () => {
  const screen = await open();
  const edit = screen.getByRole('button', { name: 'Edit memory' });
  const field = screen.getByRole('textbox', { name: 'Edit memory' });
  const save = screen.getByRole('button', { name: 'Save' });
  await edit.last().click();
  await edit.first().click();
  await expect.element(field).toHaveValue('one');
  await save.click();
  expect(client.mutation).not.toHaveBeenCalled();
  await expect.element(field).not.toBeInTheDocument();

  const finish = holdMutation();
  await edit.first().click();
  await field.fill(' changed ');
  await save.click();
  expect(client.mutation).toHaveBeenCalledExactlyOnceWith(expect.anything(), {
    id: 'one',
    content: 'changed'
  });
  await edit.first().click();
  await expect.element(field).toHaveValue('two');
  finish();
  await expect.element(save).toBeEnabled();
  await expect.element(field).toHaveValue('two');
});

it('keeps what was written into a memory that somebody else deletes', async () => {
  const screen = await open();
  await screen.getByRole('button', { name: 'Edit memory' }).first().click();
  await screen.getByRole('textbox', { name: 'Edit memory' }).fill('one and more');
  answer({ 'memories:list': { shared: [memory('two')], mine: [] } });
  const box = screen.getByRole('textbox', { name: SHARED });
  await expect.element(box).toHaveValue('one and more');
  await expect.element(box).toHaveFocus();
});

it('deletes after a second click, which editing takes back', async () => {
  // The button asks for as long as it takes to answer, however slow the machine.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const screen = await open();
  const remove = screen.getByRole('button', { name: 'Delete memory' });
  const confirm = screen.getByRole('button', { name: 'Delete?' });
  await remove.first().click();
  await expect.element(confirm).toBeVisible();
  await screen.getByRole('button', { name: 'Edit memory' }).last().click();
  await expect.element(confirm).not.toBeInTheDocument();
  // The button below it comes back a moment later.
  vi.advanceTimersByTime(1000);
  await remove.first().click();
  await expect.element(screen.getByRole('textbox', { name: 'Edit memory' })).not.toBeInTheDocument();
  await confirm.click();
  expect(client.mutation).toHaveBeenCalledExactlyOnceWith(expect.anything(), { id: 'one' });
});
