/** The thread that serves the screens. */
import { get } from 'node:http';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { parentPort, workerData } from 'node:worker_threads';
import type { HostNews, Renewal, ThreadData, ThreadNews } from './appServer.ts';
import { runScript } from './keptCode.ts';
import { pack } from './packedValues.ts';
import { PROTOCOL_HEADER, serveRequests, type RequestHandler } from './serveRequests.ts';

/** By then the window has its first page, and the user reads it. */
const CODE_DELAY = 10_000;

const { appFolder, codeFile, isRenewable, port } = workerData as ThreadData;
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

async function loadScreens(): Promise<RequestHandler> {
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

const serving = loadScreens().then((handler) =>
  serveRequests(handler, {
    files: join(appFolder, 'build', 'client'),
    renewal: isRenewable ? renewal : undefined,
    port
  })
);
host.on('message', async (news: HostNews) => {
  if ('isReplaced' in news) return waiting.shift()!(news.isReplaced);
  const { url } = await serving;
  // What fails here fails again when the window asks for its page, and shows.
  get(url, { headers: news.cookie ? { Cookie: news.cookie } : {} }, (page) => page.resume()).on(
    'error',
    () => {}
  );
});
tell({ type: 'serves', url: (await serving).url });
// Whatever fails before ends the thread.
for (const event of ['uncaughtException', 'unhandledRejection'] as const)
  process.on(event, (reason: unknown) => tell({ type: 'fails', event, reason: pack(reason) }));
