import { tick } from 'svelte';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { commands } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { answers, signIn, subscriptions } from '$lib/data/convex/testing/dataService.svelte';
import { chatStore } from '$lib/stores/chatStore';
import type { ConversationWorkspace } from './conversationWorkspace.svelte';
import Workspace from './workspace-fixture.svelte';

vi.mock('convex-svelte', () => import('$lib/data/convex/testing/dataService.svelte'));

const host = { clearConversation: vi.fn(), releaseConversation: vi.fn() };
const idsOf = (calls: [{ conversationId: string }][]) => calls.map(([{ conversationId }]) => conversationId);
const settle = async () => {
  for (let turn = 0; turn < 5; turn++) await tick();
};
const messageSubscriptions = () =>
  subscriptions
    .filter((key) => key.startsWith('conversationMessages:'))
    .map((key) => JSON.parse(key.slice(key.indexOf('{'))).conversationId);

beforeEach(() => {
  vi.resetAllMocks();
  host.clearConversation.mockResolvedValue({ ok: true });
  host.releaseConversation.mockResolvedValue({ ok: true });
  const getCapabilities = async () => ({ as400: { available: false, drivers: [] } });
  const ai = { subscribeConversation: vi.fn(), unsubscribeConversation: vi.fn() };
  vi.stubGlobal('hostBridge', { connections: { ...host, getCapabilities }, ai });

  answers.clear();
  signIn();
  answers.set('conversations:list {}', [
    ...['A', 'B', 'C', 'D', 'E', 'F'].map((_id, index) => ({ _id, lastActivityAt: 10 - index }))
  ]);
  for (const id of ['A', 'B', 'C', 'D', 'E', 'F'])
    answers.set(`conversations:get {"id":"${id}"}`, {
      _id: id,
      organizationId: 'organization',
      connectionListId: 'environment'
    });
  answers.set('connectionLists:get {"id":"environment"}', { _id: 'environment', connectionIds: ['db'] });
  setDatabase('sealed');
});
afterEach(() => vi.unstubAllGlobals());

function setDatabase(encryptedUri: string): void {
  const database = { _id: 'db', type: 'postgres', uris: [{ encryptedUri }] };
  answers.set('connections:list {"organizationId":"organization"}', [database]);
}

async function open(conversationId: string | null = 'A') {
  let workspace!: ConversationWorkspace;
  const onWorkspace = (created: ConversationWorkspace) => (workspace = created);
  const props = { userId: 'user', organizationId: 'organization', conversationId, onWorkspace };
  const screen = await render(Workspace, props);
  await settle();
  return { workspace, screen };
}

it('keeps five conversations subscribed, each in its place for as long as it is wanted', async () => {
  const { workspace, screen } = await open();
  expect(workspace.retainedIds).toEqual(['A', 'B', 'C', 'D', 'E']);
  expect(workspace.retainedIds.every(workspace.isWarmed)).toBe(true);
  const before = messageSubscriptions();
  expect(before.toSorted()).toEqual(['A', 'B', 'C', 'D', 'E']);

  await screen.rerender({ conversationId: 'F' });
  await settle();
  expect(workspace.retainedIds).toEqual(['F', 'A', 'B', 'C', 'D']);
  expect(workspace.isWarmed('F')).toBe(true);
  expect(idsOf(host.releaseConversation.mock.calls as never)).toEqual(['E']);
  // The others' subscriptions were never given up; A now has one more, which settles it in the background.
  expect(messageSubscriptions().toSorted()).toEqual(['A', 'A', 'B', 'C', 'D', 'F']);
  expect(messageSubscriptions().slice(0, 4)).toEqual(before.filter((id) => id !== 'E'));
});

it('gives up a conversation that is not the user’s to see', async () => {
  const { workspace } = await open();
  answers.set('conversations:get {"id":"B"}', null);
  answers.set(
    'conversations:get {"id":"C"}',
    Object.assign(new Error('no'), { data: { code: 'FORBIDDEN' } })
  );
  answers.set('conversations:get {"id":"D"}', new Error('the network'));
  await settle();
  expect(workspace.retainedIds).toEqual(['A', 'D', 'E', 'F']);
});

it('has the host forget connections that no longer fit, and only those', async () => {
  const { screen } = await open();
  expect(host.clearConversation).not.toHaveBeenCalled();
  setDatabase('sealed');
  await settle();
  expect(host.clearConversation).not.toHaveBeenCalled();
  setDatabase('sealed anew');
  await settle();
  expect(idsOf(host.clearConversation.mock.calls as never).toSorted()).toEqual(['A', 'B', 'C', 'D', 'E']);
  await screen.unmount();
  expect(idsOf(host.releaseConversation.mock.calls as never).toSorted()).toEqual(['A', 'B', 'C', 'D', 'E']);
});

it('begins anew with another organization', async () => {
  const { workspace, screen } = await open();
  const { epoch } = workspace;
  workspace.viewState.draft('A').text = 'for the first organization';
  await screen.rerender({ organizationId: 'another' });
  await settle();
  expect(workspace.epoch).toBe(epoch + 1);
  expect(workspace.viewState.draft('A').text).toBe('');
  expect(workspace.activeId).toBe('A');
  expect(workspace.retainedIds.every(workspace.isWarmed)).toBe(true);
  expect(messageSubscriptions()).toHaveLength(5);
});

it('settles a conversation in the background from its rows', async () => {
  vi.stubGlobal('hostBridge', {
    ...window.hostBridge,
    ai: { ...window.hostBridge!.ai, chat: async () => ({ ok: true }) }
  });
  const { screen } = await open();
  await screen.rerender({ conversationId: 'B' });
  await settle();
  const row = { _id: 'answer', conversationId: 'A', role: 'assistant', nonce: 'n', status: 'pending' };
  answers.set('conversationMessages:listByConversation {"conversationId":"A"}', [row]);
  await settle();
  const view = chatStore.getChatState('A');
  expect(view.streaming).toBe(true);
  answers.set('conversationMessages:listByConversation {"conversationId":"A"}', [
    { ...row, status: 'complete' }
  ]);
  await settle();
  expect(view.streaming).toBe(false);
});

it('writes nothing while the server renders', async () => {
  const pages = await commands.renderOnServer('/src/lib/chat/server-page-fixture.svelte', [{}, {}]);
  expect(pages[1]).toBe(pages[0]);
  expect(pages[1]).toContain('"streaming":false');
  expect(pages[1]).toContain('"modelsStatus":"loading"');
});
