/*
 * Drives a conversation workspace by hand, with fake timers and a stubbed chat and bridge, and
 * checks what it retains, in which order, and what it gives up. `arrange` signs in one user and
 * organization and logs stub calls and evictions in two separate arrays. The later tests follow a
 * session's hand-over between conversations, and unsent texts on their way through a stubbed
 * sessionStorage.
 */
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { createConversationWorkspace } from './conversationWorkspace.svelte';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function arrange() {
  const calls: string[] = [];
  const note =
    (name: string) =>
    (id?: string | null): void =>
      void calls.push(id === undefined ? name : `${name} ${id}`);
  const workspace = createConversationWorkspace({
    chat: {
      reconcilePersistedConversation: () => {},
      syncPersistedAssistantSnapshots: () => {},
      detachConversationState: note('detach'),
      setActiveStreamConversation: () => {},
      clearAllConversationState: note('clear')
    },
    bridge: { subscribeConversation: note('subscribe'), unsubscribeConversation: note('unsubscribe') }
  });
  workspace.resetScope('user', 'organization');
  const evicted: string[] = [];
  workspace.onEvict((id, reason) => evicted.push(`${id} ${reason}`));
  // Visits in reverse, so the first id named is the latest visited: `visit('B', 'C')` visits C,
  // then B, and B ranks first.
  const visit = (...ids: string[]) => ids.reverse().forEach((id) => workspace.visit(id));
  return { workspace, calls, evicted, visit };
}

const seed = (...ids: string[]) => ids.map((_id, index) => ({ _id, lastActivityAt: 100 - index }));

it('makes room for the conversation under the pointer, as long as it rests there', () => {
  const { workspace, evicted, visit } = arrange();
  visit('B', 'C', 'D', 'E');
  workspace.setActive('A');
  expect(workspace.retainedIds).toEqual(['A', 'B', 'C', 'D', 'E']);

  const cancel = workspace.prefetchIntent('S');
  vi.advanceTimersByTime(99);
  expect(workspace.retainedIds).not.toContain('S');
  vi.advanceTimersByTime(1);
  expect(workspace.retainedIds).toEqual(['A', 'B', 'C', 'D', 'S']);
  // E was evicted, yet its earlier visit still counts, so it returns once S gives up the fifth
  // place.
  cancel();
  expect(workspace.retainedIds).toEqual(['A', 'B', 'C', 'D', 'E']);
  expect(evicted).toEqual(['E budget', 'S budget']);

  workspace.prefetchIntent('X');
  // Y replaces X before the 100 ms are over, so only Y shows up, although nobody cancelled X.
  workspace.prefetchIntent('Y');
  vi.advanceTimersByTime(100);
  expect(workspace.retainedIds).toEqual(['A', 'B', 'C', 'D', 'Y']);
});

it('keeps the conversation under the pointer warm when it opens without a click', () => {
  const { workspace, evicted, visit } = arrange();
  visit('B', 'C', 'D', 'E');
  workspace.setActive('A');
  workspace.prefetchIntent('S');
  vi.advanceTimersByTime(100);
  workspace.setWarmed('S', workspace.epoch, true);
  // Opening S turns the place it held for the pointer into that of the active conversation; an
  // eviction in between would show in `evicted`.
  workspace.setActive('S');
  expect(workspace.retainedIds).toEqual(['S', 'A', 'B', 'C', 'D']);
  expect(workspace.isWarmed('S')).toBe(true);
  expect(evicted).toEqual(['E budget']);
});

it('fills what is left with the most recently active conversations', () => {
  const { workspace } = arrange();
  workspace.setActive('A');
  // Activity runs X 100, A 99, Y 98 down to V 95. Reversing the input shows that the order comes
  // from these values; A takes one place only, so V is the sixth and stays out.
  workspace.setSeeds([...seed('X', 'A', 'Y', 'Z', 'W', 'V')].reverse());
  expect(workspace.retainedIds).toEqual(['A', 'X', 'Y', 'Z', 'W']);
});

it('keeps out a rejected conversation until it is authorized in the same epoch', () => {
  const { workspace, evicted } = arrange();
  const { epoch } = workspace;
  workspace.setActive('A');
  workspace.setWarmed('A', epoch, true);
  workspace.reject('A', epoch - 1);
  expect(workspace.isWarmed('A')).toBe(true);

  workspace.reject('A', epoch);
  workspace.visit('A');
  workspace.prefetchIntent('A');
  // Without this wait the pointer's delay would still be running, and the empty list would prove
  // nothing about `prefetchIntent`.
  vi.advanceTimersByTime(100);
  expect(workspace.retainedIds).toEqual([]);
  expect(workspace.isWarmed('A')).toBe(false);
  workspace.authorize('A', epoch - 1);
  expect(workspace.isRejected('A')).toBe(true);
  workspace.authorize('A', epoch);
  expect(workspace.retainedIds).toEqual(['A']);
  expect(evicted).toEqual(['A rejected']);
});

it('begins anew when another user or organization is signed in, and only then', () => {
  const { workspace, calls, evicted } = arrange();
  workspace.setActive('A');
  workspace.viewState.draft('A').text = 'mine';
  const { epoch } = workspace;
  // The same pair must leave the epoch alone, since the check below expects it to have risen by
  // exactly one.
  expect(workspace.resetScope('user', 'organization')).toBe(false);
  expect(workspace.resetScope('user', 'another')).toBe(true);
  expect(workspace).toMatchObject({ epoch: epoch + 1, activeId: null, retainedIds: [] });
  expect(workspace.viewState.draft('A').text).toBe('');
  // The first user of a window finds nothing to clear.
  expect([calls, evicted]).toEqual([['clear'], ['A scope']]);

  workspace.setActive('B');
  workspace.dispose();
  workspace.visit('C');
  workspace.release('C');
  expect(evicted).toEqual(['A scope', 'B dispose']);
});

it('lets one conversation at a time follow the agent', async () => {
  const { workspace, calls } = arrange();
  const { sessions } = workspace;
  // A release takes effect a microtask later, so activating A again in the same turn leaves a
  // single subscription and no detach.
  sessions.activate('A', 1, [])();
  const releaseA = sessions.activate('A', 1, []);
  await Promise.resolve();
  expect(calls).toEqual(['subscribe A']);

  releaseA();
  // B takes over before A's release is carried out, so the bridge goes from A to B without an
  // unsubscribe between them.
  const releaseB = sessions.activate('B', 1, []);
  await Promise.resolve();
  expect(calls.splice(0)).toEqual(['subscribe A', 'detach A', 'subscribe B']);

  releaseB();
  expect(calls).toEqual([]);
  await Promise.resolve();
  expect(calls.splice(0)).toEqual(['detach B', 'unsubscribe']);

  const releaseC = sessions.activate('C', 1, []);
  sessions.reset();
  releaseC();
  await Promise.resolve();
  expect(calls).toEqual(['subscribe C', 'detach C', 'unsubscribe']);
});

it('carries unsent texts over a reload and the end of a session, to the same user and organization only', () => {
  const stored = new Map<string, string>();
  vi.stubGlobal('sessionStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
    removeItem: (key: string) => stored.delete(key)
  });
  onTestFinished(() => void vi.unstubAllGlobals());
  // Each call is a session of its own, which writes a draft and an answer for A and then ends in
  // the given way.
  const leave = (way: 'keepUnsentTexts' | 'dispose' = 'keepUnsentTexts') => {
    const { workspace } = arrange();
    Object.assign(workspace.viewState.draft('A'), { text: 'How many', start: 2, end: 3 });
    const answers = workspace.viewState.result('A', 'message', 'message:answers:call');
    answers.draft = [{ selected: ['2025'], otherText: 'or so' }];
    workspace[way]();
  };

  leave();
  const { viewState } = arrange().workspace;
  expect(viewState.draft('A')).toMatchObject({ text: 'How many', start: 2, end: 3 });
  expect(viewState.result('A', 'message', 'message:answers:call').draft).toEqual([
    { selected: ['2025'], otherText: 'or so' }
  ]);

  leave('dispose');
  const late = createConversationWorkspace();
  late.viewState.draft('A').text = 'orders?';
  // Signing in brings back the stored text; what was typed before that is appended after a blank
  // line instead of being overwritten.
  late.resetScope('user', 'organization');
  expect(late.viewState.draft('A').text).toBe('How many\n\norders?');

  leave();
  const other = createConversationWorkspace();
  other.resetScope('somebody else', 'organization');
  expect(other.viewState.draft('A').text).toBe('');
  // The texts of the former user are removed from storage, not merely withheld.
  expect(stored.size).toBe(0);
});
