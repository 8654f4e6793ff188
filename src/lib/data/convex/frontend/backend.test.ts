import { ConvexHttpClient, type ConvexClient } from 'convex/browser';
import { getFunctionName } from 'convex/server';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { createServices, type Services } from '../../../../../services/index';
import * as billing from './billing';
import * as connectionLists from './connectionLists';
import * as subscriptions from './connectionListSubscriptions';
import * as connections from './connections';
import * as messages from './conversationMessages';
import * as shares from './conversationMessageShares';
import * as snapshots from './conversationStreamSnapshots';
import * as conversations from './conversations';
import { liveQuery } from './liveQuery.svelte';
import * as organizations from './organizations';
import * as users from './users';

vi.mock('./liveQuery.svelte', () => ({ liveQuery: vi.fn() }));

let services: Services;
let backend: ConvexHttpClient;
let client: ConvexClient;
/** Ids of one user's things. */
let ids: Record<
  'user' | 'clerkOrg' | 'organization' | 'connection' | 'environment' | 'conversation' | 'share',
  string
>;

beforeAll(async () => {
  services = createServices({ ports: { web: 0, agent: 0, extracts: 0, data: 0 }, sampleDatabase: false });
  await services.start();
  const { store, tokens } = services;
  const [{ _id: userId, clerkUserId }] = store.list('users');
  const [{ _id: organization, clerkOrgId }] = store.list('organizations');
  ids = {
    user: clerkUserId,
    clerkOrg: clerkOrgId,
    organization,
    connection: store.list('connections')[0]._id,
    environment: store.list('connectionLists')[0]._id,
    conversation: store.list('conversations', (row) => row.userId === userId)[0]._id,
    share: store.list('shares', (row) => row.sharedWith === userId)[0]._id
  };
  const { conversation: conversationId } = ids;
  store.insert('streamSnapshots', { conversationId, messageId: 'message', content: '', blocks: [] });
  const { _id: sessionId } = store.insert('sessions', { userId });
  backend = new ConvexHttpClient(`http://127.0.0.1:${services.ports.data}`, {
    auth: tokens.mint(sessionId).token,
    logger: false
  });
  client = backend as unknown as ConvexClient;
});
afterAll(() => services.stop());

/** What the wrapper would subscribe to. */
function subscription(open: () => unknown) {
  open();
  const [reference, args] = vi.mocked(liveQuery).mock.lastCall!;
  return { reference, args: args() };
}

describe('live queries', () => {
  const none = () => undefined;

  it.each<[string, () => unknown, (() => unknown)?]>([
    [
      'connections:lookupIds',
      () =>
        connections.lookupIdsQuery(
          () => ids.user,
          () => ids.clerkOrg
        ),
      () =>
        connections.lookupIdsQuery(
          () => '',
          () => ids.clerkOrg
        )
    ],
    [
      'connections:list',
      () => connections.listQuery(() => ({ organizationId: ids.organization })),
      () => connections.listQuery(none)
    ],
    [
      'connectionLists:list',
      () => connectionLists.listQuery(() => ({ organizationId: ids.organization })),
      () => connectionLists.listQuery(() => ({ organizationId: null }))
    ],
    [
      'connectionLists:get',
      () => connectionLists.getQuery(() => ids.environment),
      () => connectionLists.getQuery(none)
    ],
    [
      'connectionListSubscriptions:list',
      () => subscriptions.listQuery(() => true),
      () => subscriptions.listQuery(() => false)
    ],
    [
      'conversations:list',
      () => conversations.listQuery(() => true),
      () => conversations.listQuery(() => false)
    ],
    [
      'conversations:list',
      () => conversations.listWithRecapsQuery(() => true),
      () => conversations.listWithRecapsQuery(() => false)
    ],
    [
      'conversations:list',
      () => conversations.listArchivedQuery(() => true),
      () => conversations.listArchivedQuery(() => false)
    ],
    [
      'conversations:getRecap',
      () => conversations.getRecapQuery(() => ids.conversation),
      () => conversations.getRecapQuery(none)
    ],
    [
      'conversations:get',
      () => conversations.getQuery(() => ids.conversation),
      () => conversations.getQuery(none)
    ],
    [
      'conversationMessages:listByConversation',
      () => messages.listQuery(() => ids.conversation),
      () => messages.listQuery(none)
    ],
    [
      'conversationStreamSnapshots:getForConversation',
      () => snapshots.getForConversationQuery(() => ids.conversation),
      () => snapshots.getForConversationQuery(none)
    ],
    [
      'src/routes/conversationMessageShares/queries:listSavedByMe',
      () => shares.listSavedByMe(() => ids.organization),
      () => shares.listSavedByMe(none)
    ],
    [
      'src/routes/conversationMessageShares/queries:listSharedWithMe',
      () => shares.listSharedWithMe(() => ids.organization, true),
      () => shares.listSharedWithMe(none)
    ],
    [
      'src/routes/conversationMessageShares/queries:listMySavesForConversation',
      () => shares.listMySavesForConversation(() => ids.conversation),
      () => shares.listMySavesForConversation(none)
    ],
    [
      'src/routes/conversationMessageShares/queries:get',
      () => shares.getShare(() => ids.share),
      () => shares.getShare(none)
    ],
    ['users:getPreferences', () => users.getPreferencesQuery()],
    ['users:getCurrent', () => users.getCurrentQuery()],
    [
      'billing:getUsageTotals',
      () =>
        billing.usageTotalsQuery(
          () => ids.organization,
          () => 30
        ),
      () => billing.usageTotalsQuery(none, () => 30)
    ],
    ['organizations:listMine', () => organizations.listMine(), () => organizations.listMine(() => false)],
    [
      'organizations:listMembers',
      () => organizations.listMembers(() => ids.organization),
      () => organizations.listMembers(none)
    ]
  ])('%s is answered, and not asked before its inputs are known', async (name, open, openEarly) => {
    const { reference, args } = subscription(open);
    expect(getFunctionName(reference)).toBe(name);
    expect(await backend.query(reference, args!)).toBeTruthy();
    if (openEarly) expect(subscription(openEarly).args).toBeNull();
  });

  it('leave out what is not given', () => {
    const lookup = subscription(() => connections.lookupIdsQuery(() => 'user', none));
    expect(lookup.args).toEqual({ clerkUserId: 'user' });
    const totals = subscription(() =>
      billing.usageTotalsQuery(
        () => 'org',
        () => null
      )
    );
    expect(totals.args).toEqual({ organizationId: 'org' });
  });
});

it('mutations are accepted and change what they say', async () => {
  const { store } = services;
  const connectionId = await connections.create(client, {
    name: 'New',
    type: 'postgres',
    encryptedUri: `${'0'.repeat(24)}:${'0'.repeat(32)}:00`,
    accessLevel: 'readWrite',
    organizationId: ids.organization
  });
  await connections.update(client, connectionId, 'Renamed');
  expect(store.get('connections', connectionId)).toMatchObject({ name: 'Renamed' });
  const worker = store.list('connectorWorkers', ({ status }) => status === 'active')[0]._id;
  const remote = store.list('connections', ({ runtime }) => runtime === 'connector')[0]._id;
  await connections.rebindWorker(client, remote, worker);
  expect(store.get('connections', remote)?.connectorWorkerId).toBe(worker);

  const connectionListId = await connectionLists.create(client, {
    name: 'New',
    connectionIds: [connectionId],
    organizationId: ids.organization
  });
  await connectionLists.rename(client, connectionListId, 'Renamed');
  expect(store.get('connectionLists', connectionListId)?.name).toBe('Renamed');
  const isSubscribed = () =>
    store.list('connectionListSubscriptions', (row) => row.connectionListId === connectionListId).length > 0;
  await subscriptions.unsubscribe(client, connectionListId);
  expect(isSubscribed()).toBe(false);
  await subscriptions.subscribe(client, connectionListId);
  expect(isSubscribed()).toBe(true);

  const id = await conversations.create(client, { connectionListId, model: 'openai-gpt-5.5' });
  await conversations.rename(client, id, 'Renamed');
  await conversations.updateModel(client, id, 'google-gemini');
  await conversations.setPinned(client, id, true);
  await conversations.archive(client, id);
  await conversations.settle(client, id);
  expect(store.get('conversations', id)).toMatchObject({
    name: 'Renamed',
    model: 'google-gemini',
    isPinned: true,
    archivedAt: expect.any(Number),
    settledAt: expect.any(Number)
  });
  await conversations.unarchive(client, id);
  await conversations.unsettle(client, id);
  expect(
    store.get('conversations', id)?.archivedAt ?? store.get('conversations', id)?.settledAt
  ).toBeUndefined();

  await shares.updateTitle(client, ids.share, 'Renamed');
  await shares.markRead(client, [ids.share]);
  await shares.archive(client, ids.share);
  expect(store.get('shares', ids.share)).toMatchObject({
    title: 'Renamed',
    readAt: expect.any(Number),
    archivedAt: expect.any(Number)
  });

  await users.updatePreferences(client, { theme: 'dark' });
  await users.toggleFavoriteModel(client, 'openai-gpt-5.5');
  await users.setModelReasoning(client, 'openai-gpt-5.5', 'high');
  expect(store.list('userPreferences')[0]).toMatchObject({
    theme: 'dark',
    favoriteModelIds: ['openai-gpt-5.5'],
    modelReasoningPreferences: { 'openai-gpt-5.5': 'high' }
  });
});
