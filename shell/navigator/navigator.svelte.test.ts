import type { ConversationDigest } from '@halcyr/shared/dataService';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import '../../src/app.css';
import { answers, client, signIn, subscriptions } from '$lib/data/convex/testing/dataService.svelte';
import { parseEnvironmentNavState } from '../environmentNavState';
import Fixture from './navigator-fixture.svelte';

vi.mock('$app/state', () => ({ page: { data: {} } }));
vi.mock('convex-svelte', () => import('$lib/data/convex/testing/dataService.svelte'));

const workspace = { activeId: 'b', prefetchIntent: vi.fn(), visit: vi.fn() };
const cancelIntent = vi.fn();

const CONVERSATIONS: ConversationDigest[] = [
  { _id: 'c', _creationTime: 3, connectionListId: 'sales', name: 'Newest' },
  { _id: 'b', _creationTime: 2, connectionListId: 'stock', name: 'Middle' },
  { _id: 'a', _creationTime: 1, connectionListId: 'sales', name: 'Oldest' }
];

function answer(rows: ConversationDigest[], archived: ConversationDigest[] = []): void {
  answers.set('conversations:list {}', rows);
  answers.set('conversations:list {"archived":true}', archived);
}

/** What the backend would answer after the row has changed. */
function change(id: string, fields: Partial<ConversationDigest>): void {
  answer(CONVERSATIONS.map((row) => (row._id === id ? { ...row, ...fields } : row)));
}

beforeEach(() => {
  vi.clearAllMocks();
  workspace.prefetchIntent.mockReturnValue(cancelIntent);
  document.cookie = 'halcyr_environment_nav_state=; path=/; max-age=0';
  answers.clear();
  signIn();
  answers.set('connectionLists:list', [
    { _id: 'sales', name: 'Sales', connectionIds: ['near'] },
    { _id: 'stock', name: 'Stock', connectionIds: ['ibm'] }
  ]);
  answers.set('connections:list', [
    { _id: 'near', type: 'postgres', uris: [] },
    { _id: 'ibm', type: 'as400', runtime: 'connector', uris: [] }
  ]);
  answers.set('connectionListSubscriptions:list', [
    { connectionListId: 'sales' },
    { connectionListId: 'stock' }
  ]);
  answer(CONVERSATIONS);
});

async function open(selectedId: string | null = null) {
  const screen = await render(Fixture, { workspace, selectedId });
  const card = (name: string) => screen.getByRole('listitem').filter({ hasText: name });
  const titles = () =>
    screen
      .getByRole('listitem')
      .elements()
      .map((item) => item.querySelector('a')!.textContent!.match(/Newest|Middle|Oldest|Archived/)?.[0]);
  return { screen, card, titles };
}

const mutations = () => client.mutation.mock.calls.map(([, args]) => args as Record<string, unknown>);

it('moves a row when the data say so, not when the button is pressed', async () => {
  const { screen, card, titles } = await open();
  await expect.poll(titles).toEqual(['Newest', 'Middle', 'Oldest']);

  await card('Oldest').hover();
  await card('Oldest').getByRole('button', { name: 'Pin conversation' }).click();
  expect(mutations()).toEqual([{ id: 'a', pinned: true }]);
  expect(titles()).toEqual(['Newest', 'Middle', 'Oldest']);
  change('a', { isPinned: true });
  await expect.poll(titles).toEqual(['Oldest', 'Newest', 'Middle']);

  await card('Newest').hover();
  await card('Newest').getByRole('button', { name: 'Settle conversation' }).click();
  await card('Newest').getByRole('button', { name: 'Settle', exact: true }).click();
  expect(mutations()[1]).toEqual({ id: 'c' });
  change('c', { settledAt: 1 });
  await expect.poll(titles).toEqual(['Middle', 'Oldest']);
  await screen.getByRole('button', { name: 'Settled (1)' }).click();
  await expect.poll(titles).toEqual(['Middle', 'Oldest', 'Newest']);
});

it('shows a conversation that has just begun when the others have made room for it', async () => {
  const { card } = await open();
  answer([
    { _id: 'd', _creationTime: Date.now() + 1000, connectionListId: 'sales', name: 'Begun' },
    ...CONVERSATIONS
  ]);
  await expect.element(card('Begun')).toBeInTheDocument();
  const comesIn = (name: string) => getComputedStyle(card(name).element()).animationName;
  expect(['Begun', 'Newest', 'Middle'].map(comesIn)).toEqual(['fade-in', 'none', 'none']);
});

it('lets the keyboard go on where a row was pinned, and with the next one when it was settled', async () => {
  const { card, titles } = await open();
  const pin = card('Oldest').getByRole('button', { name: /pin conversation/i });
  await expect.element(pin).toBeInTheDocument();
  pin.element().focus();
  await userEvent.keyboard('{Enter}');
  change('a', { isPinned: true });
  await expect.poll(titles).toEqual(['Oldest', 'Newest', 'Middle']);
  await expect.element(pin).toHaveFocus();
  client.mutation.mockClear();
  answer(CONVERSATIONS);

  const settle = (name: string) => card(name).getByRole('button', { name: 'Settle conversation' });
  await expect.element(settle('Middle')).toBeInTheDocument();
  settle('Middle').element().focus();
  await userEvent.keyboard('{Enter}{Tab}{Enter}');
  expect(mutations()).toEqual([{ id: 'b' }]);
  change('b', { settledAt: 1 });
  await expect.element(settle('Oldest')).toHaveFocus();
});

it('has Tab stop at one row and its actions, then go on; from there the arrow keys lead to the others', async () => {
  const { screen, card } = await open();
  await expect.element(card('Middle').getByRole('button', { name: 'Archive' })).toBeInTheDocument();
  const focused = () => document.activeElement!.getAttribute('href') ?? document.activeElement!.ariaLabel;
  const tab = async () => {
    await userEvent.keyboard('{Tab}');
    return focused();
  };
  screen.getByRole('button', { name: 'Choose environment' }).element().focus();
  expect([await tab(), await tab(), await tab(), await tab()]).toEqual([
    '/chat/b',
    'Pin conversation',
    'Settle conversation',
    'Archive conversation'
  ]);
  await userEvent.keyboard('{ArrowDown}');
  expect(focused()).toBe('/chat/a');
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  expect(focused()).toContain('Choose environment');
  expect(await tab()).toBe('/chat/a');
});

it('lists a hundred conversations, and tells that there may be older ones, also when a search finds nothing', async () => {
  answer(Array.from({ length: 100 }, (_, index) => ({ ...CONVERSATIONS[0], _id: `row ${index}` })));
  const { screen, titles } = await open();
  await expect.poll(() => titles().length).toBe(100);
  const note = screen.getByText('Only your newest conversations are listed.');
  await expect.element(note).toBeInTheDocument();
  await screen.getByRole('searchbox').fill('long ago');
  await expect.element(screen.getByText('No matching environments or conversations')).toBeInTheDocument();
  await expect.element(note).toBeInTheDocument();
});

it('says so when a pin could not be changed', async () => {
  const { screen, card } = await open();
  client.mutation.mockRejectedValueOnce(new Error('refused'));
  await card('Newest').hover();
  const pin = card('Newest').getByRole('button', { name: 'Pin conversation' });
  await pin.click();
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Could not update the pin');
  await pin.click();
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
});

it('searches while typing, in settled rows and recaps too, and Escape ends it at once', async () => {
  change('c', { settledAt: 1 });
  answers.set('conversations:list {"includeRecap":true}', [
    { ...CONVERSATIONS[2], intentRecap: 'Compared the NEWEST figures' }
  ]);
  const { screen, titles } = await open();
  await expect.poll(titles).toEqual(['Middle', 'Oldest']);
  expect(subscriptions).not.toContain('conversations:list {"includeRecap":true}');

  const box = screen.getByRole('searchbox', { name: 'Search' });
  await box.fill('newest');
  await expect.poll(titles).toEqual(['Oldest', 'Newest']);
  await box.fill('nothing like it');
  await expect.element(screen.getByText('No matching environments or conversations')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  expect(titles()).toEqual(['Middle', 'Oldest']);
  await expect.element(box).toHaveValue('');
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  expect(document.activeElement?.getAttribute('href')).toBe('/chat/a');
  await userEvent.keyboard('{ArrowUp}');
  expect(document.activeElement?.getAttribute('href')).toBe('/chat/b');
});

describe('the scope', () => {
  const stored = () =>
    parseEnvironmentNavState(document.cookie.match(/halcyr_environment_nav_state=([^;]*)/)?.[1]).selectedId;

  it('is chosen from the menu, by keyboard too, and kept', async () => {
    const { screen, titles } = await open();
    const picker = screen.getByRole('button', { name: 'Choose environment' });
    (picker.element() as HTMLElement).focus();
    await userEvent.keyboard('{Enter}');
    await expect.element(screen.getByRole('menuitem', { name: 'All environments' })).toHaveFocus();
    await userEvent.keyboard('st');
    await userEvent.keyboard('{Enter}');
    await expect.poll(titles).toEqual(['Middle']);
    expect(stored()).toBe('stock');
    await expect.element(picker).toHaveTextContent('Stock');
  });

  it('lists everything when the stored environment is no longer followed', async () => {
    const { screen, titles } = await open('deleted');
    await expect.poll(titles).toEqual(['Newest', 'Middle', 'Oldest']);
    await expect
      .element(screen.getByRole('button', { name: 'Choose environment' }))
      .toHaveTextContent('All environments');
  });

  it('stays as it is while archived conversations are shown and hidden', async () => {
    answer(CONVERSATIONS, [
      { _id: 'z', _creationTime: 0, connectionListId: 'stock', name: 'Archived', archivedAt: 5 }
    ]);
    const { screen, card, titles } = await open('stock');
    await expect.poll(titles).toEqual(['Middle']);
    await screen.getByRole('button', { name: 'Choose environment' }).click();
    const archived = screen.getByRole('menuitemcheckbox', { name: 'Show archived conversations' });
    await archived.click();
    await expect.poll(titles).toEqual(['Middle', 'Archived']);
    await expect.element(archived).toBeChecked();
    await userEvent.keyboard('{Escape}');

    await card('Archived').hover();
    await card('Archived').getByRole('button', { name: 'Restore conversation' }).click();
    await card('Archived').getByRole('button', { name: 'Restore', exact: true }).click();
    expect(mutations()).toEqual([{ id: 'z' }]);
  });
});

it('offers the next step to somebody who follows no environment', async () => {
  answers.set('connectionListSubscriptions:list', []);
  const { screen } = await open();
  await expect
    .element(screen.getByRole('link', { name: 'Add Environment' }))
    .toHaveAttribute('href', '/environments');
});

describe('a card', () => {
  it('announces that it may be opened soon, and takes that back', async () => {
    const { screen, card } = await open();
    // The pointer may rest where another card has come to lie.
    await screen.getByRole('searchbox', { name: 'Search' }).hover();
    workspace.prefetchIntent.mockClear();
    cancelIntent.mockClear();
    const link = card('Newest').getByRole('link');
    await link.hover();
    await expect.poll(() => workspace.prefetchIntent.mock.calls).toEqual([['c']]);
    (link.element() as HTMLElement).focus();
    await card('Oldest').getByRole('link').hover();
    expect(cancelIntent).not.toHaveBeenCalled();
    (link.element() as HTMLElement).blur();
    await expect.poll(() => cancelIntent.mock.calls.length).toBe(1);
    await expect.element(card('Middle').getByRole('link')).toHaveAttribute('aria-current', 'page');
  });

  it('records a plain click as a visit, no other', async () => {
    const { card } = await open();
    const link = card('Newest').getByRole('link').element();
    const stayHere = (event: Event) => event.preventDefault();
    window.addEventListener('click', stayHere);
    link.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, ctrlKey: true }));
    expect(workspace.visit).not.toHaveBeenCalled();
    link.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }));
    expect(workspace.visit.mock.calls).toEqual([['c']]);
    window.removeEventListener('click', stayHere);
  });

  it('of an environment that this computer can not use opens nothing, but tells why', async () => {
    answers.set('connections:list', [{ _id: 'ibm', type: 'as400', uris: [] }]);
    const { screen, card } = await open();
    const link = card('Middle').element().querySelector('a')!;
    await expect.element(link).toHaveAttribute('aria-disabled', 'true');
    await expect.element(link).not.toHaveAttribute('href');
    link.click();
    expect(workspace.visit).not.toHaveBeenCalled();
    await card('Middle').getByText('Stock').hover();
    await expect
      .element(screen.getByText(/driver is not installed|only available in the desktop app/))
      .toBeVisible();
    expect(workspace.prefetchIntent).not.toHaveBeenCalledWith('b');
  });

  it('names the agent that asked, and its model where it told one', async () => {
    change('c', { agentOrigin: { clientName: 'desk-assistant', callerModel: 'small-model' } });
    const { card } = await open();
    await expect
      .element(card('Newest').getByText('desk-assistant · small-model', { exact: true }))
      .toBeVisible();
    change('c', { agentOrigin: { clientName: 'desk-assistant' } });
    await expect.element(card('Newest').getByText('desk-assistant', { exact: true })).toBeVisible();
  });

  it('shows the recap of its conversation when the pointer rests on it', async () => {
    answers.set('conversations:getRecap {"id":"c"}', { intentRecap: '**Margins** by region' });
    const { screen, card } = await open();
    expect(subscriptions.some((key) => key.includes('getRecap'))).toBe(false);
    await card('Newest').getByText('Newest').hover();
    await expect.element(screen.getByText('by region')).toBeVisible();
    await userEvent.keyboard('{Escape}');
    await expect.element(screen.getByText('by region')).not.toBeInTheDocument();
  });
});
