import type { IncomingMessage, ServerResponse } from 'node:http';
import { WebSocketServer } from 'ws';
import type { Service, ServiceContext } from '../service.ts';
import { bearerToken, listen, type Listening, readJson, sendJson } from '../listen.ts';
import { createLiveQueries, type LiveQueries } from './live.ts';
import { run } from './run.ts';
import { playWorkers } from './workers.ts';

const FUNCTION_FAILED = 560;

export interface DataService extends Service {
  /** Breaks every live connection, as a lost network does; the clients come back by themselves. */
  closeSockets(): void;
}

export function createDataService(context: ServiceContext): DataService {
  const sockets = new WebSocketServer({ noServer: true });
  let live: LiveQueries;
  let listening: Listening;
  let stopWorkers: () => void;

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    response.setHeader('Access-Control-Allow-Origin', request.headers.origin ?? '*');
    response.setHeader('Access-Control-Allow-Headers', 'Authorization, Content-Type, Convex-Client');
    if (request.method === 'OPTIONS') return void response.writeHead(204).end();
    const kind = /^\/api\/(query|mutation|action)$/.exec(request.url ?? '')?.[1];
    if (!kind || request.method !== 'POST') return void response.writeHead(404).end('Not found');

    const { path, args } = await readJson(request);
    const { outcome } = run(context, {
      path,
      args: args[0],
      kind: kind as 'query' | 'mutation' | 'action',
      user: context.tokens.userOf(bearerToken(request))
    });
    if (outcome.ok) return sendJson(response, 200, { status: 'success', value: outcome.value, logLines: [] });
    const { errorMessage, errorData } = outcome;
    sendJson(response, FUNCTION_FAILED, { status: 'error', errorMessage, errorData, logLines: [] });
  }

  return {
    async start() {
      live = createLiveQueries(context);
      stopWorkers = playWorkers(context);
      listening = await listen(context.ports.data, {
        request: answer,
        upgrade: (request, socket, head) =>
          sockets.handleUpgrade(request, socket, head, (client) => live.accept(client))
      });
      context.ports.data = listening.port;
    },
    async stop() {
      live?.stop();
      stopWorkers?.();
      await listening?.close();
    },
    closeSockets: () => live.closeSockets()
  };
}
