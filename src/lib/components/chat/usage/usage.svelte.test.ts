import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { signIn } from '$lib/data/convex/testing/dataService.svelte';
import type { ChatMessage } from '$lib/types/chat';
import '../../../../app.css';
import Fixture from './usage-fixture.svelte';

const COUNT = 60;
const call = (callNumber: number, fields = {}) => ({
  callNumber,
  segmentId: 's',
  requestedModel: 'large-1',
  reportedModel: 'large-1',
  provider: 'anthropic',
  blockStart: 0,
  blockEndExclusive: 0,
  status: 'completed',
  usageReported: true,
  usageAvailable: true,
  inputTokens: 1234,
  outputTokens: 20,
  freshInputTokens: null,
  cacheReadTokens: 0,
  cacheWriteTokens: 0,
  cacheDetail: 'complete',
  cacheReadAvailable: true,
  cacheWriteAvailable: true,
  durationMs: 1,
  costUsd: 0.0033,
  costSource: 'computed',
  ...fields
});
const rows = [
  call(1, { blockEndExclusive: 1 }),
  call(2, {
    blockStart: 1,
    blockEndExclusive: 3,
    status: 'failed',
    usageAvailable: false,
    outputTokens: null,
    reportedModel: 'large-1b',
    costUsd: null
  }),
  ...Array.from({ length: COUNT - 2 }, (_, index) => call(index + 3))
];

const message: ChatMessage = {
  _id: 'm',
  nonce: 'n',
  _creationTime: 0,
  conversationId: 'c',
  role: 'assistant',
  content: '',
  status: 'complete',
  blocks: [
    { type: 'text', text: 'First' },
    { type: 'text', text: 'Second' },
    { type: 'text', text: 'Third' }
  ]
};

/** Answers a page at a time, as the data service's own client does. */
const stop = vi.fn();
const loadMore = vi.fn();
const client = {
  client: { localQueryResult: () => undefined },
  onUpdate: () => () => {},
  onPaginatedUpdate_experimental: vi.fn(
    (_query: unknown, _args: unknown, { initialNumItems }: { initialNumItems: number }, tell: () => void) => {
      let shown = initialNumItems;
      const more = (count: number) => {
        loadMore(count);
        shown += count;
        queueMicrotask(tell);
      };
      queueMicrotask(tell);
      return {
        unsubscribe: stop,
        getCurrentValue: () => ({
          results: rows.slice(0, shown),
          status: shown < rows.length ? 'CanLoadMore' : 'Exhausted',
          loadMore: more
        })
      };
    }
  )
};

beforeEach(() => {
  vi.clearAllMocks();
  signIn();
});

test('nobody but staff asks for anything', async () => {
  const screen = await render(Fixture, { client, message, isStaff: false });
  await screen.getByText('First').hover();
  await expect.element(screen.getByRole('button', { name: 'Copy response' }).first()).toBeInTheDocument();
  expect(client.onPaginatedUpdate_experimental).not.toHaveBeenCalled();
  expect(screen.container.querySelector('[role=group], [tabindex="0"]')).toBeNull();
});

test('staff see which call wrote a block, and what it used, for as long as they look', async () => {
  const screen = await render(Fixture, { client, message, isStaff: true });
  const accent = (number: number) => screen.container.querySelector(`[data-usage-accent="${number}"]`);
  const isActive = (number: number) => expect.poll(() => accent(number)?.getAttribute('data-active'));
  expect(client.onPaginatedUpdate_experimental).not.toHaveBeenCalled();

  await screen.getByText('First').hover();
  await isActive(1).toBe('true');
  expect(getComputedStyle(accent(1)!).backgroundColor).not.toBe('rgba(0, 0, 0, 0)');
  expect(loadMore.mock.calls).toEqual([[25], [25]]);
  await screen.getByText('Third').hover();
  await isActive(2).toBe('true');
  await isActive(1).toBe('false');
  expect(client.onPaginatedUpdate_experimental).toHaveBeenCalledOnce();

  const chip = screen.getByRole('button', { name: 'Usage for call 2 of 60' });
  await screen.getByText('Second').hover();
  await chip.click();
  const card = screen.getByRole('dialog', { name: 'Call 2 of 60' });
  await expect.element(card).toHaveTextContent(/Input ≥ 1,234.*Output Unavailable.*cost Unavailable/);
  await expect.element(card).toHaveTextContent(/Failed.*Partial usage report.*Reported model: .large-1b/);
  await chip.click();
  await new Promise((resolve) => setTimeout(resolve, 600));
  await expect.element(card).toBeVisible();
  expect(stop).not.toHaveBeenCalled();

  await userEvent.keyboard('{Escape}');
  await userEvent.hover(document.body, { position: { x: 1, y: 1 } });
  (document.activeElement as HTMLElement).blur();
  await expect.poll(() => accent(1)).toBeNull();
  expect(stop).toHaveBeenCalledOnce();
});
