import { once } from 'node:events';
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { request as httpRequest } from 'node:http';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StreamableHTTPClientTransport } from '@modelcontextprotocol/sdk/client/streamableHttp.js';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { createServices, type Services } from '../../services/index.ts';
import { setConvexUrl } from '../base/dataService.ts';
import { createMcp, type McpRoom } from './index.ts';

let services: Services;
let folder: string;
let mcp: McpRoom;
let port: number;
let isSignedIn: boolean;
const getCachedModels = vi.fn<() => null>(() => null);
const extracts = {
  fetchExtractRows: vi.fn(),
  mintExtractDownloadUrl: vi.fn(),
  streamExtractToFile: vi.fn(async (_url: string, target: string) => {
    writeFileSync(target, 'PAR1');
    return { ok: true as const, sizeBytes: 4 };
  })
};

beforeAll(async () => {
  services = createServices({ ports: { web: 0, agent: 0, extracts: 0, data: 0 }, sampleDatabase: false });
  await services.start();
  setConvexUrl(`http://127.0.0.1:${services.ports.data}`);
});
afterAll(() => services.stop());

beforeEach(async () => {
  const lines: string[] = [];
  vi.spyOn(console, 'log').mockImplementation((...values) => void lines.push(values.join(' ')));
  folder = mkdtempSync(join(tmpdir(), 'halcyr-mcp-'));
  isSignedIn = true;
  const { store, tokens } = services;
  const { _id } = store.insert('sessions', { userId: store.list('users')[0]._id });
  mcp = createMcp({
    port: 0,
    version: '1.2.3',
    dataDirectory: folder,
    wsBaseUrl: `ws://127.0.0.1:${services.ports.agent}/ws`,
    fetchFreshJwt: async () => tokens.mint(_id).token,
    isSignedIn: () => isSignedIn,
    getWsTraceHeaders: () => ({}),
    getCachedModels,
    requestConversationPrime: async () => ({ ok: false, error: 'no_window' }),
    handleToolCallRequest: async (socket, { toolCallId }) =>
      socket.send(JSON.stringify({ type: 'tool_call_response', toolCallId, error: 'no_database' }), () => {}),
    extracts
  });
  await mcp.startMcpServer();
  port = Number(lines.join().match(/127\.0\.0\.1:(\d+)/)![1]);
});
afterEach(() => {
  mcp.stop();
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true, force: true });
});

const INITIALIZE = {
  jsonrpc: '2.0',
  id: 1,
  method: 'initialize',
  params: { protocolVersion: '2025-06-18', capabilities: {}, clientInfo: { name: 'test', version: '1' } }
};
const JSON_HEADERS = { 'Content-Type': 'application/json', Accept: 'application/json, text/event-stream' };

/** Not `fetch`, which lets nobody choose the Host. */
function send(
  method: string,
  path: string,
  { body, ...headers }: { body?: string; [header: string]: string | undefined } = {}
): Promise<{ status: number; headers: Record<string, any>; text: string }> {
  return new Promise((resolve, reject) => {
    const sent = httpRequest({ port, host: '127.0.0.1', method, path, headers }, (response) => {
      let text = '';
      response.on('data', (piece) => (text += piece));
      response.on('end', () => resolve({ status: response.statusCode!, headers: response.headers, text }));
      response.on('error', reject);
    });
    sent.on('error', reject);
    sent.end(body);
  });
}

const bearer = () => `Bearer ${mcp.getMcpAuthToken()}`;
const begin = (headers = {}) =>
  send('POST', '/mcp', {
    ...JSON_HEADERS,
    Authorization: bearer(),
    body: JSON.stringify(INITIALIZE),
    ...headers
  });

describe('the gate', () => {
  it('lets in nobody but those who show the token, and no web page', async () => {
    const good = { Authorization: bearer() };
    const cases: [
      method: string,
      path: string,
      headers: Record<string, string>,
      status: number,
      text: string
    ][] = [
      ['GET', '/', good, 404, '{"error":"not_found"}'],
      ['PUT', '/mcp', good, 404, '{"error":"not_found"}'],
      ['POST', '/mcp', {}, 401, '{"error":"unauthorized"}'],
      ['POST', '/mcp', { Origin: 'http://evil' }, 401, '{"error":"unauthorized"}'],
      ['POST', '/mcp', { Authorization: bearer().replace('B', 'b') }, 401, '{"error":"unauthorized"}'],
      ['POST', '/mcp', { ...good, Origin: '' }, 403, '{"error":"origin_not_allowed"}'],
      ['POST', '/mcp?x', { ...good, body: '{' }, 400, '{"error":"invalid_json"}'],
      ['POST', '/mcp', { ...good, body: 'x'.repeat(5_000_000) }, 413, '{"error":"body_too_large"}'],
      ['GET', '/mcp', good, 400, expect.stringContaining('No valid session ID') as never],
      [
        'POST',
        '/mcp',
        { ...good, body: JSON.stringify(INITIALIZE), 'mcp-session-id': 'ended' },
        404,
        expect.stringContaining('Session not found') as never
      ]
    ];
    for (const [method, path, headers, status, text] of cases)
      expect(await send(method, path, headers)).toMatchObject({ status, text });
    expect(await begin({ Host: 'evil.example' })).toMatchObject({ status: 403 });
    expect(await begin()).toMatchObject({ status: 200 });
  });

  it('keeps its token over a restart, for the owner alone, until it is rotated', async () => {
    const file = join(folder, 'mcp-auth-token');
    const old = bearer();
    expect(readFileSync(file, 'utf8')).toMatch(/^[0-9a-f]{64}$/);
    writeFileSync(file, `${readFileSync(file, 'utf8')}\n`, { mode: 0o644 });
    mcp.stop();
    expect(mcp.getMcpAuthToken()).toBeNull();
    await mcp.startMcpServer();
    expect(bearer()).toBe(old);
    await expect(mcp.startMcpServer()).rejects.toThrow('mcp_server_already_started');
    await mcp.rotateMcpAuthToken();
    expect(bearer()).not.toBe(old);
    if (process.platform !== 'win32') expect(statSync(file).mode & 0o777).toBe(0o600);
    // As a full disk leaves it.
    writeFileSync(file, '');
    mcp.stop();
    await mcp.startMcpServer();
    expect(mcp.getMcpAuthToken()).toMatch(/^[0-9a-f]{64}$/);
  });

  it('has room for agents however many connections others hold open', async () => {
    const strangers = Array.from({ length: 600 }, () => connect(port, '127.0.0.1').on('error', () => {}));
    await Promise.all(strangers.map((socket) => once(socket, 'connect')));
    expect(await begin()).toMatchObject({ status: 200 });
    for (const socket of strangers) socket.destroy();
  });

  it('holds 32 sessions at most, however many begin at once', async () => {
    const begun = await Promise.all(Array.from({ length: 40 }, () => begin()));
    const list = JSON.stringify({ jsonrpc: '2.0', id: 2, method: 'tools/list' });
    const answers = await Promise.all(
      begun.map(({ headers }) =>
        send('POST', '/mcp', {
          ...JSON_HEADERS,
          Authorization: bearer(),
          'mcp-session-id': headers['mcp-session-id'],
          body: list
        })
      )
    );
    expect(answers.filter(({ status }) => status === 200)).toHaveLength(32);
  });
});

describe('the tools', () => {
  let client: Client;
  let transport: StreamableHTTPClientTransport;
  beforeEach(async () => {
    client = new Client({ name: 'analyst', version: '7' });
    transport = new StreamableHTTPClientTransport(new URL(`http://127.0.0.1:${port}/mcp`), {
      requestInit: { headers: { Authorization: bearer() } }
    });
    await client.connect(transport);
  });
  afterEach(() => client.close());

  async function call(name: string, args = {}, options = {}) {
    const { content, isError } = await client.callTool({ name, arguments: args }, undefined, options);
    const [{ text }, second] = content as { text: string }[];
    if (isError) throw new Error(text);
    return second ? { text, ...JSON.parse(second.text) } : JSON.parse(text);
  }

  it("lead from the user's workspaces to a conversation and its messages", async () => {
    expect(client.getServerVersion()).toEqual({ name: 'halcyr', version: '1.2.3' });
    expect((await client.listTools()).tools).toHaveLength(10);
    const [{ workspaceId }, other] = await call('list_workspaces');
    expect(other.slug).toBeNull();
    const [{ environmentId, connectionCount }] = await call('list_environments', { workspaceId });
    expect(connectionCount).toBeGreaterThan(0);
    const { conversationId } = await call('create_conversation', { environmentId, callerModel: 'm' });
    expect(services.store.get('conversations', conversationId)?.agentOrigin).toEqual({
      clientName: 'analyst',
      clientVersion: '7',
      callerModel: 'm'
    });
    const listed = await call('list_conversations', { environmentId });
    expect(listed[0]).toMatchObject({ conversationId, name: null, model: null });
    expect(await call('get_messages', { conversationId, limit: 0 })).toEqual([]);
    expect(await call('list_extracts', { conversationId })).toEqual([]);
    expect(await call('list_models')).toMatchObject({ models: [] });
    isSignedIn = false;
    await expect(call('list_models')).rejects.toThrow('not_signed_in: open the Halcyr app');
  });

  it('answer a question in a new conversation, tell how it is getting on, and file it as settled', async () => {
    const environmentId = services.store.list('connectionLists')[0]._id;
    const question = { environmentId, question: 'Which tables are there?', requestId: 'r' };
    const messages: (string | undefined)[] = [];
    const onprogress = ({ message }: { message?: string }) => void messages.push(message);
    const answer = await call('ask', question, { onprogress });
    expect(answer).toMatchObject({ timedOut: false, warnings: ['connections_not_primed: no_window'] });
    expect(messages).toContain('get_database_info: start');
    expect(services.store.get('conversations', answer.conversationId)?.settledAt).toBeGreaterThan(0);
    const [asked] = await call('get_messages', { conversationId: answer.conversationId });
    expect(asked).toMatchObject({ content: question.question, agentOrigin: { clientName: 'analyst' } });
    expect(await call('ask', question)).toEqual(answer);
    const both = { ...question, conversationId: answer.conversationId, requestId: undefined };
    await expect(call('ask', both)).rejects.toThrow('provide exactly one of');
  });

  it('answer a question that the end of the application cuts off', async () => {
    const { agent } = services.switches;
    agent.beforeFrame = ({ type }) => {
      if (type === 'assistant_start') mcp.stop();
    };
    const environmentId = services.store.list('connectionLists')[0]._id;
    const asked = call('ask', { environmentId, question: 'Which tables are there?' });
    await expect(asked).rejects.toThrow('ask_aborted: shutdown');
    agent.beforeFrame = null;
  });

  it('refuse a second question at the same time, and leave the first its model', async () => {
    const environmentId = services.store.list('connectionLists')[0]._id;
    const { conversationId } = await call('create_conversation', { environmentId });
    const ask = (model: string) =>
      call('ask', { conversationId, question: 'Which tables are there?', model }).then(
        () => model,
        (error: Error) => error.message
      );
    const outcomes = await Promise.all([ask('model-a'), ask('model-b')]);
    expect(outcomes).toContain('ask_already_in_flight for this conversation');
    expect(outcomes).toContain(services.store.get('conversations', conversationId)?.model);
  });

  it('answer whoever waits, however many others begin meanwhile', async () => {
    let settle: ((minted: object) => void) | undefined;
    extracts.mintExtractDownloadUrl.mockImplementationOnce(
      () => new Promise((resolve) => (settle = resolve))
    );
    const download = call('download_extract', { extractId: 'e' });
    await vi.waitFor(() => expect(settle).toBeDefined());
    for (let number = 0; number < 40; number++) await begin();
    settle!({ ok: false, error: 'gone' });
    await expect(download).rejects.toThrow('gone');
  });

  it('come one by one, so that a crowd of calls leaves the host time for the window', async () => {
    let round = 0;
    let counter = setImmediate(function count() {
      round++;
      counter = setImmediate(count);
    });
    const rounds: number[] = [];
    getCachedModels.mockImplementation(() => (rounds.push(round), null));
    const callers = Array.from({ length: 50 }, () => connect(port, '127.0.0.1'));
    await Promise.all(callers.map((caller) => once(caller, 'connect')));
    const headers = Object.entries({
      ...JSON_HEADERS,
      Host: `127.0.0.1:${port}`,
      Authorization: bearer(),
      'mcp-session-id': transport.sessionId
    }).map(([name, value]) => `${name}: ${value}\r\n`);
    async function callAtOnce(): Promise<void> {
      rounds.length = 0;
      callers.forEach((caller, index) => {
        const params = { name: 'list_models', arguments: {} };
        const body = JSON.stringify({ jsonrpc: '2.0', id: `${index}`, method: 'tools/call', params });
        const length = `Content-Length: ${body.length}\r\n`;
        caller.write(`POST /mcp HTTP/1.1\r\n${headers.join('')}${length}\r\n${body}`);
      });
      await Promise.all(callers.map((caller) => once(caller, 'data')));
      await vi.waitFor(() => expect(rounds).toHaveLength(50));
    }
    // Connections are taken in one by one anyway, but what comes on open ones is read all at once.
    await callAtOnce();
    await callAtOnce();
    for (const caller of callers) caller.destroy();
    clearImmediate(counter);
    expect(new Set(rounds).size).toBe(50);
  });

  it('tell no half characters, at which strict clients give up', async () => {
    const { agent } = services.switches;
    agent.beforeFrame = (frame) => {
      if (frame.type === 'assistant_block_delta') frame.delta = `${'😀'.repeat(300)}.\ud83d`;
    };
    const environmentId = services.store.list('connectionLists')[0]._id;
    const told: string[] = [];
    const onprogress = ({ message }: { message?: string }) => void told.push(message!);
    const { text } = await call(
      'ask',
      { environmentId, question: 'Which tables are there?' },
      { onprogress }
    );
    agent.beforeFrame = null;
    expect([text, ...told].filter((text) => !text.isWellFormed())).toEqual([]);
    expect(text).toContain('😀.');
  });

  it('download an extract once, never take an unfinished file for it, and leave nothing to another account', async () => {
    extracts.mintExtractDownloadUrl.mockResolvedValue({ ok: true, url: 'u', filename: '../Orders.parquet' });
    const first = await call('download_extract', { extractId: 'e1' });
    expect(first).toEqual({
      path: join(folder, 'mcp-extracts', 'e1-Orders.parquet'),
      filename: 'Orders.parquet',
      sizeBytes: 4,
      cached: false
    });
    expect(await call('download_extract', { extractId: 'e1' })).toEqual({ ...first, cached: true });
    expect(extracts.streamExtractToFile).toHaveBeenCalledOnce();
    await expect(call('download_extract', { extractId: '../e1' })).rejects.toThrow('invalid_extract_id');
    writeFileSync(join(folder, 'mcp-extracts', '.e1-Orders.parquet.tmp-1'), 'half');
    extracts.mintExtractDownloadUrl.mockResolvedValue({ ok: false, error: 'gone' });
    await expect(call('download_extract', { extractId: '.e1' })).rejects.toThrow('gone');
    mcp.resetAskState();
    await vi.waitFor(() => expect(readdirSync(join(folder, 'mcp-extracts'))).toEqual([]));
  });
});
