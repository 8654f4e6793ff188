import { isThisComputer } from '@halcyr/shared/thisComputer';
import { ignoreClosing, type PipeClient, type Session } from './pipeClient.ts';

const DOCUMENTS = { resourceType: 'Document' as const };
/** Addresses that may lead to this computer; `isThisComputer` decides. */
const LOCAL = ['*://127.*', '*://0.0.0.0*', '*://*localhost*', '*://[::*'].map((urlPattern) => ({
  urlPattern
}));

export interface PageRules {
  mainFrame: string;
  isOwn(url: string): boolean;
  /** Settles when the cookies that a document is asked for with are set. */
  cookiesSet(): Promise<unknown>;
  /** Origins on this computer that the page may ask besides its own. */
  services: string[];
}

/**
 * Refuses every document that would take the place of the application's page, and every request to another program
 * on this computer: cookies know no ports, so a mere picture would hand it the session.
 */
export async function keepPage(client: PipeClient, page: Session, rules: PageRules): Promise<void> {
  const { mainFrame, isOwn, cookiesSet, services } = rules;

  function isAllowed(url: string, isMainDocument: boolean): boolean {
    if (isOwn(url)) return true;
    const { hostname, origin } = new URL(url);
    return !isMainDocument && (!isThisComputer(hostname) || services.includes(origin));
  }

  async function watch(session: Session): Promise<void> {
    session.on('Fetch.requestPaused', async ({ requestId, frameId, resourceType, request }) => {
      const isMainDocument = resourceType === 'Document' && frameId === mainFrame;
      if (isMainDocument) await cookiesSet().catch(ignoreClosing);
      const answer = isAllowed(request.url, isMainDocument)
        ? session.send('Fetch.continueRequest', { requestId })
        : session.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
      answer.catch(ignoreClosing);
    });
    // A frame of another site has a session of its own, and tells nothing to the page's.
    session.on('Target.attachedToTarget', ({ sessionId }) => {
      const frame = client.session(sessionId);
      watch(frame).catch(ignoreClosing);
      frame.send('Runtime.runIfWaitingForDebugger').catch(ignoreClosing);
    });
    await Promise.all([
      session.send('Fetch.enable', { patterns: [DOCUMENTS, ...LOCAL] }),
      session.send('Target.setAutoAttach', {
        autoAttach: true,
        waitForDebuggerOnStart: true,
        flatten: true,
        filter: [{ type: 'iframe' }]
      })
    ]);
  }

  await watch(page);
}

/** How long an empty new window may take to ask for its first page. */
const EMPTY_LIMIT = 1_000;

/**
 * Closes every further window of the browser before it shows anything, and tells its address. These come from
 * clicks inside frames and from the browser's own menu; without a click the browser opens none.
 */
export function closeNewWindows(client: PipeClient, onAddress: (url: string) => void): void {
  client.browser.on('Target.attachedToTarget', ({ sessionId, targetInfo: { targetId, url } }) => {
    const page = client.session(sessionId);
    const finish = (address?: string) => {
      clearTimeout(timer);
      stop();
      client.browser.send('Target.closeTarget', { targetId }).catch(ignoreClosing);
      if (address) onAddress(address);
    };
    const stop = page.on('Fetch.requestPaused', ({ request }) => finish(request.url));
    page.send('Fetch.enable', { patterns: [DOCUMENTS] }).catch(ignoreClosing);
    // Closing it while it waits would hang the page that opened it.
    page.send('Runtime.runIfWaitingForDebugger').catch(ignoreClosing);
    const timer = setTimeout(finish, EMPTY_LIMIT);
    if (url && url !== 'about:blank') finish(url);
  });
}
