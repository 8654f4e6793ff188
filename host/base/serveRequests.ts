import { existsSync } from 'node:fs';
import { createServer } from 'node:http';
import type { IncomingMessage, Server, ServerResponse } from 'node:http';
import { join } from 'node:path';
import { isMeantForThisComputer } from '@halcyr/shared/thisComputer';
import type { Renewal, ScreenServer } from './appServer.ts';
import { PAGE_POLICY } from './pagePolicy.ts';

export type RequestHandler = (
  request: IncomingMessage,
  response: ServerResponse,
  next: (error?: unknown) => void
) => void;

export const PROTOCOL_HEADER = 'x-forwarded-proto';

const SCRIPTS = '/_app/immutable/';

function answer(response: ServerResponse, status: number, text: string): void {
  if (!response.headersSent) response.writeHead(status, { 'Content-Type': 'text/plain' });
  response.end(text);
}

export interface ServingOptions {
  /** The folder of the files that pages load. */
  files?: string;
  renewal?: Renewal;
  /** Absent, any free one. */
  port?: number;
}

/** Serves the screens on this machine. */
export async function serveRequests(
  handler: RequestHandler,
  { files, renewal, port = 0 }: ServingOptions = {}
): Promise<ScreenServer> {
  const server: Server = createServer(async (request, response) => {
    if (!isMeantForThisComputer(request.headers.host)) return answer(response, 403, 'Forbidden');
    const { url = '/' } = request;
    // Another version may have taken it away. Without one of its scripts, a page asks for the next one as a whole.
    if (
      files &&
      url.startsWith(SCRIPTS) &&
      !existsSync(join(files, new URL(url, 'http://localhost').pathname))
    )
      return answer(response, 404, 'Not Found');
    const isPage = request.headers['sec-fetch-dest'] === 'document';
    if (isPage && (await renewal?.isReplaced())) {
      // The page that is there stays until its window closes.
      response.writeHead(204).end();
      return void renewal!.startAnew(url);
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
    server.once('error', reject).listen(port, '127.0.0.1', resolve);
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
