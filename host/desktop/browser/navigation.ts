import { ignoreClosing, type PipeClient, type Session } from './pipeClient.ts';

const DOCUMENTS = { patterns: [{ resourceType: 'Document' as const }] };

/** Refuses every document that would take the place of the application's page; frames load what they like. */
export async function keepPage(
  page: Session,
  mainFrame: string,
  isOwn: (url: string) => boolean
): Promise<void> {
  page.on('Fetch.requestPaused', ({ requestId, frameId, request }) => {
    const answer =
      frameId === mainFrame && !isOwn(request.url)
        ? page.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
        : page.send('Fetch.continueRequest', { requestId });
    answer.catch(ignoreClosing);
  });
  await page.send('Fetch.enable', DOCUMENTS);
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
    page.send('Fetch.enable', DOCUMENTS).catch(ignoreClosing);
    // Closing it while it waits would hang the page that opened it.
    page.send('Runtime.runIfWaitingForDebugger').catch(ignoreClosing);
    const timer = setTimeout(finish, EMPTY_LIMIT);
    if (url && url !== 'about:blank') finish(url);
  });
}
