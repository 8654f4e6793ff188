import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import type { ChatMessage, MessageBlock } from '$lib/types/chat';
import { createConversationViewState } from '$lib/chat/conversationViewState.svelte';
import Fixture from './panes-fixture.svelte';
import type { PaneSnapshot, PaneSources } from './panes';

const messagesOf = (conversationId: string, count = 40): ChatMessage[] =>
  Array.from({ length: count }, (_, index) => ({
    _id: `${conversationId}${index}`,
    _creationTime: index,
    conversationId,
    role: 'user',
    content: `Question ${index} `.repeat(1 + (index % 5) * 20)
  }));

function show(activeId: string, messages = messagesOf(activeId), others: Partial<PaneSources> = {}) {
  const current: PaneSnapshot = {
    id: activeId,
    epoch: 1,
    title: activeId,
    messages,
    organizationId: 'organization',
    savedShareIds: new Map(),
    followUpsDisabled: false
  };
  return {
    activeId,
    epoch: 1,
    allowedIds: ['a', 'b'],
    current,
    retainable: true,
    dropActive: false,
    ...others
  };
}

let screen: Awaited<ReturnType<typeof open>>;
const open = () =>
  render(Fixture, {
    ...show('a'),
    viewState: createConversationViewState(),
    onFollowUpSelect: vi.fn(),
    onAskUserSubmit: vi.fn(),
    getAskUserState: () => null
  });

const pane = (id: string) => document.querySelector<HTMLElement>(`[data-retained-pane-id="${id}"]`);
const list = () =>
  document.querySelector<HTMLElement>(
    '[data-pane-active="true"] [data-testid="conversation-viewport-viewport"]'
  )!;
const isAtBottom = () => list().scrollHeight - list().clientHeight - list().scrollTop < 2;
const isShown = (id: string) =>
  vi.waitFor(() => {
    expect(pane(id)?.dataset.paneActive).toBe('true');
    expect(list().checkVisibility({ visibilityProperty: true })).toBe(true);
  });

/** The first message that one sees, and where it begins. */
function place() {
  const { top } = list().getBoundingClientRect();
  const messages = [...list().querySelectorAll<HTMLElement>('[data-conversation-message-id]')];
  const first = messages.find((message) => message.getBoundingClientRect().bottom > top)!;
  return { id: first.dataset.conversationMessageId, offset: first.getBoundingClientRect().top - top };
}

function expectToReadAt({ id, offset }: ReturnType<typeof place>): void {
  const now = place();
  expect(now.id).toBe(id);
  expect(Math.abs(now.offset - offset)).toBeLessThanOrEqual(1);
}

async function scrollUp(): Promise<ReturnType<typeof place>> {
  await vi.waitFor(() => expect(isAtBottom()).toBe(true));
  list().dispatchEvent(new WheelEvent('wheel', { deltaY: -1_000 }));
  list().scrollTop -= 1_000;
  await new Promise((resolve) => setTimeout(resolve, 300));
  return place();
}

beforeEach(async () => {
  screen = await open();
  await isShown('a');
});

it('keeps a quiet conversation as it was left', async () => {
  const read = await scrollUp();
  const left = pane('a');
  await screen.rerender(show('b'));
  await isShown('b');
  expect(left!.inert).toBe(true);
  expect(left!.checkVisibility({ visibilityProperty: true })).toBe(false);

  await screen.rerender(show('a'));
  await isShown('a');
  expect(pane('a')).toBe(left);
  expectToReadAt(read);
});

it.each<[string, Partial<PaneSources>, string]>([
  ['something goes on in it', { retainable: false }, ''],
  ['it is no longer one of the recent ones', { allowedIds: ['b'] }, ''],
  ['a menu is open in it', {}, '<b data-state="open"></b>'],
  ['it is busy', {}, '<b aria-busy="true"></b>'],
  ['a dialog is open', {}, '<b role="dialog"></b>']
])(
  'gives a conversation up when %s, and returns to the place where it was read',
  async (_, sources, html) => {
    const read = await scrollUp();
    await screen.rerender(show('a', undefined, sources));
    const left = pane('a')!;
    left.insertAdjacentHTML('beforeend', html);
    await screen.rerender({ ...show('b'), ...(sources.allowedIds && sources) });
    await isShown('b');
    expect(pane('a')).toBeNull();

    await screen.rerender(show('a'));
    await isShown('a');
    expect(pane('a')).not.toBe(left);
    expectToReadAt(read);
  }
);

it('returns to the place in a message whose parts come late', async () => {
  const read = await scrollUp();
  expect(read.offset).toBeLessThan(-20);
  await screen.rerender(show('b', undefined, { allowedIds: ['b'] }));
  await isShown('b');

  // However slow the machine, the list is not shown before its time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const arrival = new Promise<Element>((resolve) => {
    const watcher = new MutationObserver(() => {
      const message = pane('a')?.querySelector(`[data-conversation-message-id="${read.id}"]`);
      if (!message) return;
      watcher.disconnect();
      message.insertAdjacentHTML('afterbegin', '<b aria-busy="true"></b>');
      resolve(message);
    });
    watcher.observe(document.body, { childList: true, subtree: true });
  });
  await screen.rerender(show('a'));
  vi.advanceTimersByTime(0);
  const message = await arrival;
  for (let frame = 0; frame < 6; frame++) await new Promise(requestAnimationFrame);
  message.firstElementChild!.outerHTML = '<div style="height: 300px"></div>';
  await expect.poll(() => list().checkVisibility({ visibilityProperty: true })).toBe(true);
  for (let frame = 0; frame < 6; frame++) await new Promise(requestAnimationFrame);
  expectToReadAt(read);
});

it('goes on from the next message where the one that was read is gone', async () => {
  const read = await scrollUp();
  const rows = messagesOf('a');
  const index = rows.findIndex(({ _id }) => _id === read.id);
  await screen.rerender(show('b'));
  await isShown('b');
  await screen.rerender(show('a', rows.toSpliced(index, 1)));
  await isShown('a');
  expect(place().id).toBe(rows[index + 1]._id);
  expect(Math.abs(place().offset)).toBeLessThanOrEqual(1);
});

it('stays at the end in a window that has become smaller meanwhile', async () => {
  await vi.waitFor(() => expect(isAtBottom()).toBe(true));
  await screen.rerender(show('b'));
  await isShown('b');
  await screen.rerender({ ...show('a', messagesOf('a', 42)), height: 300 });
  await isShown('a');
  expect(isAtBottom()).toBe(true);
});

it('goes to the end when the reader asks something', async () => {
  await scrollUp();
  const rows = messagesOf('a', 41);
  const next = show('a', rows);
  await screen.rerender({ ...next, current: { ...next.current!, sentId: rows[40]._id } });
  await vi.waitFor(() => expect(isAtBottom()).toBe(true));
});

it('makes room for what an answer ends with only as that unfolds', async () => {
  const written = (fields: Partial<ChatMessage>) => {
    const rows = messagesOf('b');
    const blocks: MessageBlock[] = [{ type: 'text', text: 'So far' }];
    return show('b', rows.with(-1, { ...rows.at(-1)!, role: 'assistant', blocks, ...fields }));
  };
  await screen.rerender(written({ status: 'pending', streaming: true }));
  await isShown('b');
  await vi.waitFor(() => expect(isAtBottom()).toBe(true));
  const text = list().querySelector('.is-written')!;
  const { top } = text.getBoundingClientRect();
  await screen.rerender(written({ status: 'error', errorMessage: 'Gone', streaming: false }));
  expect(text.getBoundingClientRect().top).toBeCloseTo(top, 0);
  await vi.waitFor(() => expect(text.getBoundingClientRect().top).toBeLessThan(top - 40));
  expect(isAtBottom()).toBe(true);
});
