import { desktopBridge } from './desktopBridge';

const MOST_PICTURES = 100;

/** Pictures from outside that were asked for, as addresses within the window; the latest last. */
const pictures = new Map<string, string>();
const loading = new Map<string, Promise<string | undefined>>();

const isOutside = (url: string): boolean => /^(?:https?:)?\/\//i.test(url);

async function fetchPicture(url: string): Promise<string | undefined> {
  const picture = await desktopBridge.web.fetchPicture({ url: url.replace(/^\/\//, 'https://') });
  if (!picture.ok) return undefined;
  const address = URL.createObjectURL(new Blob([picture.bytes as BlobPart], { type: picture.type }));
  pictures.set(url, address);
  const [[oldest, oldestAddress]] = pictures;
  if (pictures.size > MOST_PICTURES && pictures.delete(oldest)) URL.revokeObjectURL(oldestAddress);
  return address;
}

/** Where a picture can be shown from at once; nothing for one from outside that nobody has asked for yet. */
export function findPicture(url: string): string | undefined {
  return isOutside(url) ? pictures.get(url) : url;
}

/**
 * Loads a picture from outside and tells where the window can show it from, or nothing when that fails. No element
 * loads one by itself: the window's policy forbids it, since an address can carry data out.
 */
export function loadPicture(url: string): Promise<string | undefined> {
  const known = findPicture(url);
  if (known !== undefined) return Promise.resolve(known);
  let running = loading.get(url);
  if (!running) {
    running = fetchPicture(url)
      .catch(() => undefined)
      .finally(() => loading.delete(url));
    loading.set(url, running);
  }
  return running;
}
