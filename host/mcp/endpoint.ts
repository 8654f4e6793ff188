import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo, Socket } from 'node:net';
import { isInitializeRequest } from '@modelcontextprotocol/sdk/types.js';
import type { AuthToken } from './authToken.ts';
import type { Sessions } from './sessions.ts';

const METHODS = ['POST', 'GET', 'DELETE'];
/** No question is longer; whoever sends more only keeps the host busy. */
const MAX_BODY_BYTES = 4 * 1024 * 1024;
const MAX_CONNECTIONS = 512;
/** Connections on which nobody has shown the token. The oldest gives way, so that they never keep agents out. */
const MAX_STRANGERS = 128;

const rpcError = (code: number, message: string) => ({ jsonrpc: '2.0', error: { code, message }, id: null });
const NO_SESSION = rpcError(-32000, 'Bad Request: No valid session ID provided');
const ENDED_SESSION = rpcError(-32001, 'Session not found');

/** What the gate answers in place of a session. */
class Refused extends Error {
  constructor(
    readonly status: number,
    readonly body: object
  ) {
    super();
  }
}

const refusal = (status: number, error: string) => new Refused(status, { error });

function jsonResponse(response: ServerResponse, status: number, body: object): void {
  if (response.headersSent || response.writableEnded) return;
  // What is left of a refused body is not read.
  response.writeHead(status, { 'content-type': 'application/json', connection: 'close' });
  response.end(JSON.stringify(body));
}

async function readJsonBody(request: IncomingMessage): Promise<unknown> {
  const pieces: Buffer[] = [];
  let size = 0;
  for await (const piece of request as AsyncIterable<Buffer>) {
    size += piece.length;
    if (size > MAX_BODY_BYTES) throw refusal(413, 'body_too_large');
    pieces.push(piece);
  }
  if (size === 0) return undefined;
  try {
    return JSON.parse(Buffer.concat(pieces).toString());
  } catch {
    throw refusal(400, 'invalid_json');
  }
}

/** Lets a request through to its session; nothing of it is read before its token has proved good. */
export async function handleMcpRequest(
  request: IncomingMessage,
  response: ServerResponse,
  { token, sessions }: { token: Pick<AuthToken, 'admits'>; sessions: Sessions }
): Promise<void> {
  try {
    const { method = 'GET', url = '', headers } = request;
    if (url.split('?')[0] !== '/mcp' || !METHODS.includes(method)) throw refusal(404, 'not_found');
    if (!token.admits(headers.authorization)) throw refusal(401, 'unauthorized');
    // Only web pages send one.
    if (headers.origin !== undefined) throw refusal(403, 'origin_not_allowed');
    const body = await readJsonBody(request);
    const id = [headers['mcp-session-id']].flat()[0];
    if (id !== undefined) {
      // To this answer alone clients begin a new session; after another one some wait forever.
      if (!(await sessions.route(id, request, response, body))) throw new Refused(404, ENDED_SESSION);
    } else {
      if (method !== 'POST' || !isInitializeRequest(body)) throw new Refused(400, NO_SESSION);
      await sessions.begin(request, response, body);
    }
  } catch (error) {
    if (error instanceof Refused) jsonResponse(response, error.status, error.body);
    else jsonResponse(response, 500, { error: 'internal_error' });
  }
}

export interface Endpoint {
  readonly port: number;
  /** Accepts nothing more and drops every connection. */
  close(): void;
}

/** Listens on this computer alone; rejects when the port can't be had. */
export async function listenLocally(
  port: number,
  token: Pick<AuthToken, 'admits'>,
  answer: (request: IncomingMessage, response: ServerResponse) => Promise<void>
): Promise<Endpoint> {
  const strangers = new Set<Socket>();
  const server: Server = createServer(
    { headersTimeout: 10_000, requestTimeout: 60_000 },
    (request, response) => {
      if (token.admits(request.headers.authorization)) strangers.delete(request.socket);
      void answer(request, response);
    }
  );
  server.maxConnections = MAX_CONNECTIONS;
  server.on('connection', (socket) => {
    strangers.add(socket);
    socket.once('close', () => strangers.delete(socket));
    const [oldest] = strangers;
    if (strangers.size > MAX_STRANGERS) oldest.destroy();
  });
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, '127.0.0.1', resolve);
  });
  return {
    port: (server.address() as AddressInfo).port,
    close() {
      server.close();
      server.closeAllConnections();
    }
  };
}
