import { randomUUID } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { setImmediate as nextRound } from 'node:timers/promises';
import type { McpServer } from '@modelcontextprotocol/sdk/server/mcp.js';
import { StreamableHTTPServerTransport } from '@modelcontextprotocol/sdk/server/streamableHttp.js';
import type { Clock } from '../base/clock.ts';

const MAX_SESSIONS = 32;
const SESSION_IDLE_TTL_MS = 30 * 60_000;
const SESSION_SWEEP_INTERVAL_MS = 5 * 60_000;
const LAST_ANSWERS_LIMIT_MS = 1000;

interface McpSession {
  transport: StreamableHTTPServerTransport;
  mcp: McpServer;
  lastActivityAt: number;
  /** Calls that still wait for their answer. */
  calls: Set<Promise<void>>;
}

/** The protocol sessions of outside agents, by id and in the order of their creation. */
export interface Sessions {
  /** Hands a request to its session; false when there is none of that id. */
  route(id: string, request: IncomingMessage, response: ServerResponse, body: unknown): Promise<boolean>;
  /** Answers an "initialize" request with a new session. */
  begin(request: IncomingMessage, response: ServerResponse, body: unknown): Promise<void>;
  /** Ends every session, once what has been cut off has told so to whoever asked. */
  closeAll(): Promise<void>;
}

/** Closing never fails what is being answered. */
const closeQuietly = async (closable: { close(): Promise<void> }) => {
  await closable.close().catch(() => {});
};

export function createSessions(
  buildMcpServer: () => McpServer,
  port: number,
  { now, after }: Clock
): Sessions {
  const sessions = new Map<string, McpSession>();
  let cancelSweep = () => {};
  let lastTurn: Promise<unknown> = Promise.resolve();
  /** Requests come one by one, so that a thousand at once leave the host time for the window in between. */
  const takeTurn = () => (lastTurn = lastTurn.then(() => nextRound()));

  async function closeSession(id: string): Promise<void> {
    const session = sessions.get(id);
    if (!session) return;
    sessions.delete(id);
    await closeQuietly(session.transport);
    await closeQuietly(session.mcp);
  }

  async function evictLeastRecentlyActiveSession(): Promise<void> {
    const isWaiting = ({ calls }: McpSession) => Number(calls.size > 0);
    // Whoever waits for a long answer has been silent the longest, and would lose it.
    const [[id]] = [...sessions].sort(
      ([, a], [, b]) => isWaiting(a) - isWaiting(b) || a.lastActivityAt - b.lastActivityAt
    );
    await closeSession(id);
  }

  function sweep(): void {
    const cutoff = now() - SESSION_IDLE_TTL_MS;
    for (const [id, { lastActivityAt }] of [...sessions]) if (lastActivityAt < cutoff) void closeSession(id);
    cancelSweep = after(SESSION_SWEEP_INTERVAL_MS, sweep);
  }
  cancelSweep = after(SESSION_SWEEP_INTERVAL_MS, sweep);

  return {
    async route(id, request, response, body) {
      await takeTurn();
      const session = sessions.get(id);
      if (!session) return false;
      session.lastActivityAt = now();
      const answered = session.transport.handleRequest(request, response, body);
      // The stream of notices ends with its session.
      if (request.method === 'POST') session.calls.add(answered);
      await answered.finally(() => session.calls.delete(answered));
      return true;
    },

    async begin(request, response, body) {
      await takeTurn();
      const mcp = buildMcpServer();
      const transport = new StreamableHTTPServerTransport({
        sessionIdGenerator: randomUUID,
        enableDnsRebindingProtection: true,
        allowedHosts: [`127.0.0.1:${port}`, `localhost:${port}`],
        async onsessioninitialized(id) {
          // Others may have begun while one was being closed.
          while (sessions.size >= MAX_SESSIONS) await evictLeastRecentlyActiveSession();
          sessions.set(id, { transport, mcp, lastActivityAt: now(), calls: new Set() });
        }
      });
      transport.onclose = () => {
        const id = transport.sessionId;
        if (id && sessions.get(id)?.transport === transport) sessions.delete(id);
      };
      const close = async () => {
        await closeQuietly(transport);
        await closeQuietly(mcp);
      };
      try {
        await mcp.connect(transport);
        await transport.handleRequest(request, response, body);
      } catch (error) {
        await close();
        throw error;
      }
      if (!transport.sessionId) await close();
    },

    async closeAll() {
      cancelSweep();
      const limit = new Promise<void>((resolve) => after(LAST_ANSWERS_LIMIT_MS, resolve));
      const calls = [...sessions.values()].flatMap((session) => [...session.calls]);
      await Promise.race([Promise.allSettled(calls), limit]);
      await Promise.all([...sessions.keys()].map(closeSession));
    }
  };
}
