import { flushSync, mount, tick, unmount } from 'svelte';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import '../src/app.css';
import { answers, client, signIn } from '$lib/data/convex/testing/dataService.svelte';
import Frame from './frame-fixture.svelte';
import PersistedFixture from './persisted-fixture.svelte';
import Status_bar from './Status_bar.svelte';

vi.mock('$app/state', () => ({ page: { data: {} } }));
vi.mock('convex-svelte', () => import('$lib/data/convex/testing/dataService.svelte'));
vi.mock('$lib/data/convex/frontend/tokenSource.svelte', () => ({
  useTokenSource: () => ({ isWaiting: false })
}));

const at = (path: string) => new URL(path, 'http://localhost');

beforeEach(() => {
  vi.clearAllMocks();
  localStorage.clear();
  answers.clear();
  signIn();
});
afterEach(() => vi.unstubAllGlobals());

describe('the rail', () => {
  const saved = (count: number) =>
    answers.set(
      'src/routes/conversationMessageShares/queries:listSavedByMe {"organizationId":"org","includeArchived":false}',
      Array.from({ length: count + 1 }, (_, index) => (index ? {} : { readAt: 1 }))
    );

  it('shows where the user is, and how much is unread', async () => {
    saved(100);
    const screen = await render(Frame, { currentUrl: at('/connections/add') });
    const links = screen.getByRole('navigation', { name: 'Areas' }).getByRole('link');
    expect(links.elements().map((link) => link.getAttribute('aria-label'))).toEqual([
      'Home',
      'Saved, 100 unread',
      'Shared with me',
      'Connections'
    ]);
    await expect.element(links.nth(1)).toHaveTextContent('99+');
    await expect.element(links.nth(3)).toHaveAttribute('aria-current', 'page');
    saved(0);
    await expect.element(links.nth(1)).toHaveAttribute('aria-label', 'Saved');
    await expect.element(links.nth(1)).toHaveTextContent('');
  });

  it('keeps members away from the connections', async () => {
    signIn('org:member');
    const screen = await render(Frame, { currentUrl: at('/connections') });
    const links = screen.getByRole('navigation', { name: 'Areas' }).getByRole('link').elements();
    expect(links.map((link) => link.getAttribute('aria-current'))).toEqual([null, null, null]);
  });

  it('opens the web site at the organization', async () => {
    const open = vi.fn(async () => ({ ok: true }));
    vi.stubGlobal('hostBridge', { web: { open } });
    const screen = await render(Frame, { currentUrl: at('/') });
    (screen.getByRole('button', { name: 'Maya' }).element() as HTMLElement).focus();
    await userEvent.keyboard('{Enter}');
    await expect.element(screen.getByRole('menuitem', { name: 'Account' })).toHaveFocus();
    await userEvent.keyboard('{Enter}');
    expect(open.mock.calls).toEqual([
      [{ path: '/clerk-org/organization', locale: 'en', theme: expect.stringMatching(/light|dark/) }]
    ]);
  });

  it('goes back menu by menu with Escape', async () => {
    const screen = await render(Frame, { currentUrl: at('/') });
    const user = screen.getByRole('button', { name: 'Maya' });
    const theme = screen.getByRole('menuitem', { name: 'Theme' });
    (user.element() as HTMLElement).focus();
    await userEvent.keyboard('{Enter}');
    await expect.element(screen.getByRole('menuitem', { name: 'Account' })).toHaveFocus();
    await userEvent.keyboard('{ArrowDown}{ArrowRight}');
    await expect.element(screen.getByRole('menuitemradio', { name: 'Light' })).toHaveFocus();
    await userEvent.keyboard('{Escape}');
    await expect.element(theme).toHaveFocus();
    await userEvent.keyboard('{Escape}');
    await expect.element(user).toHaveFocus();
  });
});

describe('the status bar', () => {
  const totals = (days: number, totalTokens: number) =>
    answers.set(`billing:getUsageTotals {"organizationId":"org","days":${days}}`, {
      days,
      totalTokens,
      totalCostUsd: 1.4
    });

  it('shows the use of the chosen period, and remembers the choice', async () => {
    totals(14, 1_400_000);
    totals(7, 70);
    const screen = await render(Status_bar);
    const bar = screen.getByRole('contentinfo');
    await expect.element(bar).toHaveTextContent(/1,400,000 tokens\s+\$1\.40 spend/);
    await screen.getByRole('button', { name: 'Toggle total / average' }).click();
    await expect.element(bar).toHaveTextContent(/100,000 tokens\s+\$0\.10 spend/);
    await screen.getByRole('button', { name: 'Time window' }).click();
    await screen.getByText('Last 7 days').click();
    await expect.element(bar).toHaveTextContent(/10 tokens\s+\$0\.20 spend/);

    await screen.unmount();
    const again = await render(Status_bar);
    await expect.element(again.getByRole('contentinfo')).toHaveTextContent(/Average 10 tokens/);
  });

  it('follows the links to the agent and the data; a late first answer never hides a newer event', async () => {
    let push!: (status: string) => void;
    let reply!: (status: string) => void;
    const stop = vi.fn();
    const ws = {
      getStatus: () => new Promise((resolve) => (reply = resolve)),
      onStatus: (listener: typeof push) => ((push = listener), stop)
    };
    vi.stubGlobal('hostBridge', { ws });
    let noteData!: (state: object) => void;
    vi.spyOn(client, 'subscribeToConnectionState').mockImplementation((listener) => {
      noteData = listener;
      return () => {};
    });
    const screen = await render(Status_bar);
    const status = screen.getByRole('status');
    await expect.element(status).not.toBeInTheDocument();
    push('connected');
    reply('connecting');
    await tick();
    await expect.element(status).toHaveTextContent('Online');

    noteData({ isWebSocketConnected: false });
    await tick();
    await expect.element(status).toHaveTextContent('Online');
    await expect.element(status).toHaveTextContent('Connecting');
    noteData({ isWebSocketConnected: true });
    await expect.element(status).toHaveTextContent('Online');
    await screen.unmount();
    expect(stop).toHaveBeenCalledOnce();
  });
});

it('the header renames what the page shows, and leads to its diagram', async () => {
  answers.set('conversations:get {"id":"c"}', { _id: 'c', connectionListId: 'e', name: 'Margins' });
  answers.set('connectionLists:get {"id":"e"}', { _id: 'e', name: 'Sales' });
  const screen = await render(Frame, {
    currentUrl: at('/chat/c'),
    currentParams: { conversationId: 'c' }
  });
  await expect.element(screen.getByText('Sales')).toBeVisible();
  await expect
    .element(screen.getByRole('link', { name: 'Open schema diagram' }))
    .toHaveAttribute('href', '/environments/e?section=diagram&from=c');
  await screen.getByText('Margins').click();
  await userEvent.keyboard('Profits{Enter}');
  expect(client.mutation).toHaveBeenCalledWith(expect.anything(), { id: 'c', name: 'Profits' });
});

it('the header brings back a sidebar that a key has hidden', async () => {
  const screen = await render(Frame, { currentUrl: at('/') });
  const trigger = screen.getByRole('button', { name: 'Navigation' });
  await expect.element(trigger).not.toBeInTheDocument();
  await userEvent.keyboard('{Control>}b{/Control}');
  await trigger.click();
  await expect.element(trigger).not.toBeInTheDocument();
});

it('a remembered flag survives the window, and a damaged one reads as unset', async () => {
  const open = () => {
    const fixture = mount(PersistedFixture, { target: document.body });
    flushSync();
    return fixture;
  };
  const first = open();
  expect(first.flag.value).toBe(true);
  expect(localStorage.getItem('nav:test')).toBe('true');
  first.flag.value = false;
  await unmount(first);
  expect(open().flag.value).toBe(false);

  vi.spyOn(console, 'error').mockImplementation(() => {});
  localStorage.setItem('nav:test', '{');
  expect(open().flag.value).toBeUndefined();
  expect(localStorage.getItem('nav:test')).toBe('{');
});
