import { randomUUID } from 'node:crypto';
import { EventEmitter } from 'node:events';
import { mkdirSync, mkdtempSync, readFileSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { ConvexHttpClient } from 'convex/browser';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import type { Conversation } from '../../services/documents.ts';
import { createServices, type Services } from '../../services/index.ts';
import { encrypt } from '../../services/secrets.ts';
import { answerPrimeRequests } from '../../src/lib/connections/primeBridge.ts';
import type { HostBridge } from '../bridge/channels.ts';
import { createHostBridge } from '../bridge/hostBridge.ts';
import { createMemoryShell, type MemoryShell } from '../desktop/memoryShell.ts';
import { startHost } from '../startHost.ts';
import { isolateProcess, writeAppFolder } from '../testing/hostSurroundings.ts';

const WRONG_PASSWORD = 'n0t-the-passw0rd';

let services: Services;
let folder: string;
let shell: MemoryShell;
/** The page's side of the bridge. */
let bridge: HostBridge;
let sessionId: string;
let restoreProcess: () => void;

beforeAll(async () => {
  services = createServices({ ports: { web: 0, agent: 0, extracts: 0, data: 0 } });
  services.switches.agent.fullSpeed = true;
  await services.start();

  folder = mkdtempSync(join(tmpdir(), 'halcyr-questions-'));
  const { web, agent, extracts, data } = services.ports;
  writeAppFolder(folder, {
    HALCYR_WEB_URL: `http://127.0.0.1:${web}`,
    HALCYR_AUTH_URL: `http://127.0.0.1:${web}/auth/device`,
    HALCYR_WSS_URL: `ws://127.0.0.1:${agent}/ws`,
    HALCYR_EXTRACTS_URL: `http://127.0.0.1:${extracts}`,
    HALCYR_CONVEX_URL: `http://127.0.0.1:${data}`,
    HALCYR_MCP_DISABLED: '1'
  });
  restoreProcess = isolateProcess();
  await openApplication();
});

afterAll(async () => {
  shell.emit('before-quit');
  restoreProcess();
  rmSync(folder, { recursive: true });
  await services.stop();
});

/** Starts the host with a page that does what the real one does for the host, and signs in. */
async function openApplication(): Promise<void> {
  shell = createMemoryShell();
  shell.dataDirectory = join(folder, 'data');
  const events = new EventEmitter();
  const { createWindow } = shell;
  shell.createWindow = async (options) => {
    const window = await createWindow(options);
    window.send = (channel, payload) => void events.emit(channel, structuredClone(payload));
    return window;
  };
  bridge = createHostBridge({
    invoke: shell.invoke,
    subscribe(channel, listener) {
      events.on(channel, listener);
      return () => events.off(channel, listener);
    },
    platform: process.platform
  });
  await startHost(shell, { appFolder: folder });
  await signIn();
}

async function signIn(): Promise<void> {
  const { store, switches, tokens, ports } = services;
  const [user] = store.list('users');
  switches.signInAs = user._id;
  await bridge.auth.signIn({ mode: 'sign-in', locale: 'en', theme: 'light' });
  const page = shell.asked.findLast(([call]) => call === 'openExternal')![1] as string;
  const answer = await fetch(page, { redirect: 'manual' });
  const callback = answer.headers.get('location')!;
  sessionId = new URL(callback).searchParams.get('sessionId')!;
  const connected = status('connected');
  shell.emit('second-instance', [callback]);
  await connected;

  const client = new ConvexHttpClient(`http://127.0.0.1:${ports.data}`, {
    auth: tokens.mint(sessionId).token,
    logger: false
  });
  answerPrimeRequests({
    client: client as never,
    host: bridge,
    capabilities: {
      capabilities: { as400: { available: false, drivers: [] } },
      missingReasonForConnections: () => null,
      firstLoad: Promise.resolve()
    },
    account: () => ({ userId: user._id, organizationId: undefined })
  });
}

function status(wanted: string): Promise<void> {
  return new Promise((resolve) => {
    const unsubscribe = bridge.ws.onStatus((next) => {
      if (next !== wanted) return;
      unsubscribe();
      resolve();
    });
  });
}

function newConversation(): Conversation {
  const { store } = services;
  const { _id: connectionListId, organizationId } = store.list('connectionLists')[0];
  return store.insert('conversations', {
    userId: store.list('users')[0]._id,
    organizationId,
    connectionListId
  });
}

/** Asks, and answers the results of the tools by name when the turn has ended. */
async function ask(conversationId: string, content: string): Promise<Record<string, any>> {
  const results: Record<string, any> = {};
  const stopListening = bridge.ai.onToolComplete(
    ({ toolName, resultText }) => void (results[toolName] = JSON.parse(resultText))
  );
  const ended = new Promise((resolve) => {
    bridge.ai.onDone(resolve);
    bridge.ai.onError(resolve);
  });
  await expect(bridge.ai.chat({ conversationId, content, nonce: randomUUID() })).resolves.toEqual({
    ok: true
  });
  await ended;
  stopListening();
  return results;
}

// The last one signs out, and reads what the host has written of all before it.
describe('one run of the host', { shuffle: false }, () => {
  it('answers a question with the rows of the database', async () => {
    const { get_database_info: info, read } = await ask(newConversation()._id, 'how many orders per month?');
    expect(info.databases[0].collections.map(({ name }: { name: string }) => name)).toContain(
      'public.orders'
    );
    expect(read).toMatchObject({ provider: 'postgres', returned: 36, hasMore: false });
    expect(read.records[0]).toBeTypeOf('object');
  });

  it('stores a whole result in the extracts service and keeps no file of it', async () => {
    const temporary = join(folder, 'temporary');
    mkdirSync(temporary);
    vi.stubEnv('TMPDIR', temporary);
    const { extract } = await ask(newConversation()._id, 'extract select * from products');
    vi.unstubAllEnvs();
    expect(extract).toMatchObject({ provider: 'postgres', rowCount: expect.any(Number) });
    expect(services.store.get('extracts', extract.extractId)).toMatchObject({ status: 'uploaded' });
    expect(readdirSync(temporary).filter((name) => name.includes('extract'))).toEqual([]);
  });

  it('comes back after the socket has dropped in the middle of a turn', async () => {
    const { agent } = services.switches;
    agent.beforeFrame = ({ type }) => {
      if (type !== 'tool_call_request') return;
      agent.beforeFrame = null;
      return 'close';
    };
    const back = status('connected');
    const { _id: conversationId } = newConversation();
    await bridge.ai.chat({ conversationId, content: 'select 1', nonce: randomUUID() });
    await back;
    const { read } = await ask(conversationId, 'select 2 as n');
    expect(read.records).toEqual([{ n: 2 }]);
  });

  it('tells the agent why a database cannot be asked', async () => {
    const conversation = newConversation();
    const { store, sampleDatabaseUri } = services;
    const [connectionId] = store.get('connectionLists', conversation.connectionListId)!.connectionIds;
    const { uris, organizationId } = store.get('connections', connectionId)!;
    const { encryptionKey } = store.get('organizations', organizationId)!;
    const use = (uri: string) =>
      store.patch('connections', connectionId, {
        uris: [{ ...uris[0], encryptedUri: encrypt(uri, encryptionKey) }]
      });

    use(sampleDatabaseUri!.replace(/:[^:@]+@/, `:${WRONG_PASSWORD}@`));
    const { read: refused } = await ask(conversation._id, 'select 1');
    expect(refused.error).toMatch(
      /^read_failed: password authentication failed for user "analyst" \(after [\d.]+m?s\)$/
    );
    use(`postgres://analyst:${WRONG_PASSWORD}@localhost:1/company`);
    const { read: unreachable } = await ask(conversation._id, 'select 1');
    expect(unreachable.error).toMatch(/^read_failed: connect ECONNREFUSED .*:1\b.* \(after [\d.]+m?s\)$/);
    store.patch('connections', connectionId, { uris });
  });

  it('signs out without leaving a socket, and wrote no secret into any log', async () => {
    const { sampleDatabaseUri, store, switches } = services;
    const closed = new Promise<void>((resolve) => {
      // The next tool call finds its user gone.
      switches.agent.beforeFrame = async ({ type }) => {
        if (type === 'tool_call_request') await bridge.auth.signOut().then(() => resolve());
      };
    });
    const question = {
      conversationId: newConversation()._id,
      content: `select 'Hopper'`,
      nonce: randomUUID()
    };
    await bridge.ai.chat(question);
    await closed;
    switches.agent.beforeFrame = null;
    await expect(bridge.ws.getStatus()).resolves.toBe('disconnected');
    await expect(bridge.ai.chat(question)).resolves.toMatchObject({ ok: false });

    const logs = join(shell.dataDirectory, 'logs');
    const written = readdirSync(logs).map((name) => readFileSync(join(logs, name), 'utf8'));
    expect(written.every((text) => text.length > 1000)).toBe(true);
    const { encryptionKey } = store.list('organizations')[0];
    const secrets = [sessionId, encryptionKey, new URL(sampleDatabaseUri!).password, WRONG_PASSWORD, 'eyJ'];
    for (const secret of [...secrets, 'from products', 'select'])
      expect(written.join('\n')).not.toContain(secret);
  });
});
