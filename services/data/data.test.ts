import { ConvexClient, ConvexHttpClient } from 'convex/browser';
import { makeFunctionReference } from 'convex/server';
import { afterAll, beforeAll, describe, expect, it, onTestFinished, vi } from 'vitest';
import { WebSocket } from 'ws';
import type { User } from '../documents.ts';
import { createServices, type Services } from '../index.ts';

let services: Services;
let address: string;
let admin: User;
let member: User;
let skew = 0;

const query = (name: string) => makeFunctionReference<'query'>(name);
const mutation = (name: string) => makeFunctionReference<'mutation'>(name);
const until = (check: () => void) => vi.waitFor(check, { timeout: 10_000 });

beforeAll(async () => {
  services = createServices({
    ports: { web: 0, agent: 0, extracts: 0, data: 0 },
    sampleDatabase: false,
    clock: () => Date.now() + skew
  });
  await services.start();
  address = `http://127.0.0.1:${services.ports.data}`;
  [admin, member] = services.store.list('users');
});
afterAll(() => services.stop());

/** Gives a new token at each call. */
function signIn({ _id: userId }: User): () => string {
  const { _id } = services.store.insert('sessions', { userId });
  return () => services.tokens.mint(_id).token;
}

function http(user: User): ConvexHttpClient {
  const client = new ConvexHttpClient(address, { logger: false });
  client.setAuth(signIn(user)());
  return client;
}

function live(user: User): ConvexClient {
  const client = new ConvexClient(address, {
    webSocketConstructor: WebSocket as never,
    unsavedChangesWarning: false,
    logger: false
  });
  const token = signIn(user);
  client.setAuth(async () => token());
  onTestFinished(() => client.close());
  return client;
}

/** Every answer of a live query so far. */
function watch(client: ConvexClient, name: string, args: Record<string, unknown> = {}): any[] {
  const answers: any[] = [];
  const keep = (answer: unknown) => void answers.push(answer);
  client.onUpdate(query(name), args, keep, keep);
  return answers;
}

const conversationOf = (user: User) =>
  services.store.list('conversations', (row) => row.userId === user._id && row.archivedAt === undefined)[0];

describe('live queries', () => {
  it('show a change to every client that may see it, and to its caller first', async () => {
    const { _id } = conversationOf(admin);
    const nameIn = (answers: any[]) => answers.at(-1).find((row: { _id: string }) => row._id === _id).name;
    const changing = live(admin);
    const mine = watch(changing, 'conversations:list');
    const same = watch(live(admin), 'conversations:list');
    const others = watch(live(member), 'conversations:list');
    await until(() => expect([mine.length, same.length, others.length]).toEqual([1, 1, 1]));

    await changing.mutation(mutation('conversations:rename'), { id: _id, name: ' Spring plans ' });
    expect(nameIn(mine)).toBe('Spring plans');
    await until(() => expect(nameIn(same)).toBe('Spring plans'));
    expect(others).toHaveLength(1);
  });

  it('release the caller of a mutation that changes none of them', async () => {
    const client = live(admin);
    const mine = watch(client, 'users:getCurrent');
    await client.mutation(mutation('users:updatePreferences'), { theme: 'dark' });
    expect(mine).toEqual([{ _id: admin._id, clerkUserId: admin.clerkUserId }]);
  });

  it('apply a mutation once when the connection broke before its answer arrived', async () => {
    const client = live(admin);
    const mine = watch(client, 'conversations:list');
    await until(() => expect(mine).toHaveLength(1));
    const stopWaiting = services.store.onChange(() => {
      stopWaiting();
      services.data.closeSockets();
    });
    const [{ _id: connectionListId }] = services.store.list('connectionLists');
    const id = await client.mutation(mutation('conversations:create'), { connectionListId });
    expect(mine.at(-1)[0]._id).toBe(id);
    expect(mine.at(-1)).toHaveLength(mine[0].length + 1);
  });

  it('go on with a new token when theirs has expired', async () => {
    const client = live(admin);
    const mine = watch(client, 'users:getPreferences');
    await until(() => expect(mine).toHaveLength(1));
    skew += 120_000;
    await client.mutation(mutation('users:updatePreferences'), { language: 'ar' });
    expect(mine.at(-1)).toMatchObject({ language: 'ar' });
  });
});

it('keeps pinned conversations and those of each organization among the listed ones, in their own place', async () => {
  const list = () => http(admin).query(query('conversations:list'), {});
  const before = await list();
  const pinned = before.findIndex(({ isPinned }: { isPinned?: boolean }) => isPinned);
  const { _id, _creationTime, lastActivityAt, isPinned, ...like } = before[pinned];
  const listAfterMore = async (organizationId: string) => {
    const lastActivityAt = services.clock();
    const added = Array.from({ length: 100 }, () =>
      services.store.insert('conversations', { ...like, organizationId, userId: admin._id, lastActivityAt })
    );
    const after = await list();
    for (const { _id } of added) services.store.delete('conversations', _id);
    expect(after).toHaveLength(100);
    return after;
  };
  expect((await listAfterMore(like.organizationId)).at(-1)).toEqual(before[pinned]);
  expect((await listAfterMore('another')).slice(-before.length)).toEqual(before);
});

it('has a worker run an extract anew, which then joins the versions of the first', async () => {
  const { store } = services;
  const [root] = store.list('extracts', ({ conversationId, lineageId }) => {
    const { name } = store.get('conversations', conversationId)!;
    return name === 'Open invoices' && lineageId === undefined;
  });
  const connectionId = store.list('connections', ({ name }) => name === 'Ledger')[0]._id;
  const client = http(admin);
  const order = (input: string) =>
    client.mutation(mutation('connectorJobs:enqueue'), { connectionId, kind: 'extract', input });
  const __meta = { conversationId: root.conversationId, toolCallId: 'refresh-1' };
  const [broken, jobId] = [await order('no JSON'), await order(JSON.stringify({ connectionId, __meta }))];
  const job = () => client.query(query('connectorJobs:get'), { jobId });
  await until(async () => expect(await job()).toMatchObject({ status: 'completed' }));
  expect(store.get('connectorJobs', broken)).toMatchObject({ status: 'failed' });

  const { extractId } = JSON.parse((await job()).result);
  await client.mutation(mutation('src/routes/extracts/mutations:assignLineage'), {
    id: extractId,
    lineageId: root._id
  });
  const versions = await client.query(query('src/routes/extracts/queries:listVersions'), {
    rootId: root._id
  });
  expect(versions.map(({ status }: { status: string }) => status)).toEqual(Array(3).fill('uploaded'));
  expect(versions.at(-1)).toMatchObject({ _id: extractId, nonce: 'refresh-1' });
});

it('gives everybody who begins with a connection the same environment', async () => {
  const [{ _id, name, organizationId }] = services.store.list('connections');
  const create = (user: User, connectionIds = [_id]) =>
    http(user).mutation(mutation('connectionLists:create'), { name, connectionIds, organizationId });
  const environment = await create(admin);
  expect([await create(admin), await create(member)]).toEqual([environment, environment]);
  expect(await create(admin, [])).not.toBe(environment);
  const followers = services.store.list(
    'connectionListSubscriptions',
    ({ connectionListId }) => connectionListId === environment
  );
  expect(followers.map(({ userId }) => userId)).toEqual([admin._id, member._id]);
});

describe('rights', () => {
  const reason = (error: { data?: { code: string }; message: string }) => error.data?.code ?? error.message;

  it('hide a conversation from others, live and over HTTP', async () => {
    const args = { conversationId: conversationOf(admin)._id };
    const name = 'conversationMessages:listByConversation';
    const answers = watch(live(member), name, args);
    await until(() => expect(answers.map(reason)).toEqual(['NOT_FOUND']));
    expect(await http(member).query(query(name), args).catch(reason)).toBe('NOT_FOUND');
    expect(await http(member).query(query('conversations:get'), { id: args.conversationId })).toBeNull();
  });

  it('refuse a caller whose session was ended', async () => {
    const client = http(admin);
    for (const { _id } of services.store.list('sessions'))
      services.store.patch('sessions', _id, { revokedAt: services.clock() });
    expect(await client.query(query('users:getCurrent'), {}).catch(reason)).toBe('UNAUTHENTICATED');
  });

  it('refuse what only administrators, members or owners may do, and what breaks a rule', async () => {
    const { store } = services;
    const [one, two] = store.list('organizations');
    const [connection] = store.list('connections');
    const [environment] = store.list('connectionLists');
    const boundWorker = store.list('connectorWorkers', (row) => row.status === 'revoked')[0];
    const root = store.list('extracts', (row) => row.lineageId === undefined)[0];
    const create = {
      name: 'Mine',
      type: 'postgres',
      encryptedUri: connection.uris[0].encryptedUri,
      accessLevel: 'readWrite'
    };
    const memory = { connectionListId: environment._id, scope: 'user' };
    const cases: [User, string, Record<string, unknown>, string][] = [
      [member, 'connections:create', { ...create, organizationId: one._id }, 'FORBIDDEN'],
      [admin, 'connections:create', { ...create, organizationId: two._id }, 'FORBIDDEN'],
      [member, 'connections:update', { connectionId: connection._id, name: 'Mine' }, 'FORBIDDEN'],
      [
        admin,
        'connections:update',
        { connectionId: connection._id, connectorWorkerId: boundWorker._id },
        'not an active worker'
      ],
      [
        member,
        'connectionLists:create',
        { name: 'Mine', connectionIds: [], organizationId: two._id },
        'FORBIDDEN'
      ],
      [admin, 'connectionLists:rename', { id: environment._id, name: ' ' }, 'A name is required'],
      [member, 'connectorWorkers:revoke', { workerId: boundWorker._id }, 'FORBIDDEN'],
      [admin, 'connectorWorkers:remove', { workerId: boundWorker._id }, 'worker_has_connections'],
      [member, 'src/routes/extracts/mutations:markFailed', { id: root._id, error: 'no' }, 'NOT_FOUND'],
      [admin, 'src/routes/extracts/mutations:markFailed', { id: root._id, error: 'no' }, 'never changes'],
      [
        admin,
        'src/routes/extracts/mutations:assignLineage',
        { id: root._id, lineageId: root._id },
        'later version'
      ],
      [admin, 'memories:create', { ...memory, content: 'x'.repeat(501) }, 'Memory too long'],
      [admin, 'conversations:setPinned', { id: conversationOf(admin)._id, pinned: 'yes' }, 'pinned']
    ];
    for (const [user, name, args, expected] of cases) {
      const before = JSON.stringify(store.list('connections'));
      const answer = http(user).mutation(mutation(name), args);
      expect(await answer.catch(reason), name).toContain(expected);
      expect(JSON.stringify(store.list('connections')), name).toBe(before);
    }
  });
});
