import { createServer } from 'node:http';
import type { IncomingMessage, Server, ServerResponse } from 'node:http';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { isMeantForThisComputer } from '@halcyr/shared/thisComputer';
import { PAGE_POLICY } from './pagePolicy.ts';

type RequestHandler = (
  request: IncomingMessage,
  response: ServerResponse,
  next: (error?: unknown) => void
) => void;

/** What serves the screens to the window. */
export interface ScreenServer {
  readonly url: string;
  /** Ends every connection too, open requests included. */
  stop(): void;
}

/** What happens when another version takes the place of the files that are served. */
export interface Renewal {
  isReplaced(): boolean;
  /** Starts the application anew, with the page of this path. */
  startAnew(path: string): Promise<void>;
}

const PROTOCOL_HEADER = 'x-forwarded-proto';

const SCRIPTS = '/_app/immutable/';

async function loadScreens(appFolder: string): Promise<RequestHandler> {
  // Read once, when the handler is loaded. Without it every request counts as https, and the origin check
  // refuses the application's own forms.
  process.env.PROTOCOL_HEADER = PROTOCOL_HEADER;
  const { handler } = await import(pathToFileURL(join(appFolder, 'build', 'handler.js')).href);
  return handler;
}

function answer(response: ServerResponse, status: number, text: string): void {
  if (!response.headersSent) response.writeHead(status, { 'Content-Type': 'text/plain' });
  response.end(text);
}

export async function serveRequests(handler: RequestHandler, renewal?: Renewal): Promise<ScreenServer> {
  const server: Server = createServer((request, response) => {
    if (!isMeantForThisComputer(request.headers.host)) return answer(response, 403, 'Forbidden');
    const { url = '/' } = request;
    const isPage = request.headers['sec-fetch-dest'] === 'document';
    if (renewal && (isPage || url.startsWith(SCRIPTS)) && renewal.isReplaced()) {
      // Without one of its scripts, a page asks for the next one as a whole.
      if (!isPage) return answer(response, 404, 'Not Found');
      // The page that is there stays until its window closes.
      response.writeHead(204).end();
      return void renewal.startAnew(url);
    }
    request.headers[PROTOCOL_HEADER] = 'http';
    for (const [name, value] of Object.entries(PAGE_POLICY)) response.setHeader(name, value);
    handler(request, response, (error) => {
      if (!error) return answer(response, 404, 'Not Found');
      console.error(error);
      answer(response, 500, 'Internal Server Error');
    });
  });
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject).listen(0, '127.0.0.1', resolve);
  });
  const address = server.address();
  if (typeof address !== 'object' || !address?.port)
    throw new Error('The app server did not bind to a TCP port');
  return {
    url: `http://127.0.0.1:${address.port}`,
    stop() {
      server.close();
      server.closeAllConnections();
    }
  };
}

/** Serves the built screens of the application folder on a free port of this machine. */
export async function startAppServer(appFolder: string, renewal?: Renewal): Promise<ScreenServer> {
  return serveRequests(await loadScreens(appFolder), renewal);
}
