import { ignoreClosing, type PipeClient, type Session } from './pipeClient.ts';

/** Tells the page where the user has had one of its files saved: the browser's own word for it is kept hidden. */
export function announceSavedFiles({ browser }: PipeClient, page: Session): void {
  browser.on('Browser.downloadProgress', ({ state, filePath }) => {
    if (state !== 'completed' || !filePath) return;
    const expression = `dispatchEvent(new CustomEvent('filesaved', { detail: ${JSON.stringify(filePath)} }))`;
    page.send('Runtime.evaluate', { expression }).catch(ignoreClosing);
  });
  browser
    .send('Browser.setDownloadBehavior', { behavior: 'default', eventsEnabled: true })
    .catch(ignoreClosing);
}
