import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { Duplex } from 'node:stream';
import { isMeantForThisComputer } from '@halcyr/shared/thisComputer';
import { IDENTITY_PATH, proveIdentity } from './identity.ts';

export class PortTaken extends Error {
  constructor(readonly port: number) {
    super(`Port ${port} is taken by another program.`);
  }
}

export interface Handlers {
  request(request: IncomingMessage, response: ServerResponse): void | Promise<void>;
  upgrade?(request: IncomingMessage, socket: Duplex, head: Buffer): void;
}

export interface Listening {
  port: number;
  /** Ends every connection too, upgraded ones excepted. */
  close(): Promise<void>;
}

/**
 * Listens on this machine only, on 127.0.0.1 and ::1, since `localhost` may mean either. Port 0 takes a free one.
 * A handler that fails answers 500.
 */
export async function listen(port: number, handlers: Handlers): Promise<Listening> {
  const servers = [createHttpServer(handlers)];
  const taken = await bind(servers[0], port, '127.0.0.1');
  if (port !== 0) {
    const second = createHttpServer(handlers);
    try {
      await bind(second, port, '::1');
      servers.push(second);
    } catch (error) {
      if (error instanceof PortTaken) {
        servers[0].close();
        throw error;
      }
      // A machine without IPv6 has one address only.
    }
  }
  return {
    port: taken,
    async close() {
      await Promise.all(
        servers.map((server) => {
          const closed = new Promise((resolve) => server.close(resolve));
          server.closeAllConnections();
          return closed;
        })
      );
    }
  };
}

function createHttpServer(handlers: Handlers): Server {
  const server = createServer(async (request, response) => {
    try {
      const [path, challenge = ''] = (request.url ?? '').split('?');
      if (!isMeantForThisComputer(request.headers.host)) response.writeHead(403).end();
      else if (path === IDENTITY_PATH) response.end(proveIdentity(request.socket.localPort!, challenge));
      else await handlers.request(request, response);
    } catch (error) {
      console.error(error);
      if (!response.headersSent) response.writeHead(500);
      response.end();
    }
  });
  const { upgrade } = handlers;
  if (upgrade)
    server.on('upgrade', (request, socket, head) => {
      if (isMeantForThisComputer(request.headers.host)) upgrade(request, socket, head);
      else socket.destroy();
    });
  return server;
}

function bind(server: Server, port: number, host: string): Promise<number> {
  return new Promise((resolve, reject) => {
    server.once('error', (error: NodeJS.ErrnoException) =>
      reject(error.code === 'EADDRINUSE' ? new PortTaken(port) : error)
    );
    server.listen(port, host, () => resolve((server.address() as { port: number }).port));
  });
}

async function readText(request: IncomingMessage): Promise<string> {
  const chunks: Buffer[] = [];
  for await (const chunk of request) chunks.push(chunk as Buffer);
  return Buffer.concat(chunks).toString();
}

/** The body of a request as JSON; an empty one is an empty object. Throws when it is none. */
export async function readJson(request: IncomingMessage): Promise<any> {
  return JSON.parse((await readText(request)) || '{}');
}

/** The fields of a form that a page sent. */
export async function readForm(request: IncomingMessage): Promise<Record<string, string>> {
  return Object.fromEntries(new URLSearchParams(await readText(request)));
}

export function sendJson(response: ServerResponse, status: number, body: unknown): void {
  response.writeHead(status, { 'Content-Type': 'application/json' }).end(JSON.stringify(body));
}

export function bearerToken(request: IncomingMessage): string | undefined {
  return /^Bearer (.+)$/i.exec(request.headers.authorization ?? '')?.[1];
}
