/** The thread that serves the screens. */
import { get } from 'node:http';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { parentPort } from 'node:worker_threads';
import { READ_AHEAD_HEADER } from '@halcyr/shared/readAhead';
import type { HostNews, Renewal, ScreenServer, Serving, ThreadNews } from './appServer.ts';
import { runScript } from './keptCode.ts';
import { pack } from './packedValues.ts';
import { PROTOCOL_HEADER, serveRequests, type RequestHandler } from './serveRequests.ts';

/** By then the window has its first page, and the user reads it. */
const CODE_DELAY = 10_000;

const host = parentPort!;
const tell = (news: ThreadNews) => host.postMessage(news);

for (const level of ['log', 'warn', 'error'] as const)
  console[level] = (...values) => tell({ type: 'logs', level, values: values.map(pack) });

/** Those who wait to hear whether the files were replaced. The host answers in the order of the questions. */
const waiting: ((isReplaced: boolean) => void)[] = [];
const renewal: Renewal = {
  isReplaced() {
    tell({ type: 'asks' });
    return new Promise((resolve) => waiting.push(resolve));
  },
  async startAnew(path) {
    tell({ type: 'startAnew', path });
  }
};

interface Screens {
  handler: RequestHandler & { ready?: Promise<void> };
}

async function loadScreens({ appFolder, codeFile, webUrl }: Serving): Promise<RequestHandler> {
  process.env.HALCYR_WEB_URL = webUrl;
  // Read once, when the handler is loaded. Without it every request counts as https, and the origin check
  // refuses the application's own forms.
  process.env.PROTOCOL_HEADER = PROTOCOL_HEADER;
  const { exports, keepCode } = runScript<Screens>(join(appFolder, 'build', 'handler.cjs'), codeFile);
  await exports.handler.ready;
  // Without it, the next start takes a moment longer.
  void wait(CODE_DELAY)
    .then(keepCode)
    .catch(() => {});
  return exports.handler;
}

async function serve(serving: Serving): Promise<ScreenServer> {
  const { appFolder, isRenewable, port } = serving;
  const server = await serveRequests(await loadScreens(serving), {
    files: join(appFolder, 'build', 'client'),
    renewal: isRenewable ? renewal : undefined,
    port
  });
  tell({ type: 'serves', url: server.url });
  // Whatever fails before ends the thread.
  for (const event of ['uncaughtException', 'unhandledRejection'] as const)
    process.on(event, (reason: unknown) => tell({ type: 'fails', event, reason: pack(reason) }));
  return server;
}

let server: Promise<ScreenServer>;
host.on('message', async (news: HostNews) => {
  if ('appFolder' in news) server = serve(news);
  else if ('isReplaced' in news) waiting.shift()!(news.isReplaced);
  else {
    const { url } = await server;
    const headers = { [READ_AHEAD_HEADER]: '1', ...(news.cookie && { Cookie: news.cookie }) };
    // What fails here fails again when the window asks for its page, and shows.
    get(url, { headers }, (page) => page.resume()).on('error', () => {});
  }
});
