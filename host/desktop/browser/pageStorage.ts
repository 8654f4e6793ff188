import type { Cookie } from '../types.ts';
import type { KeptStorage } from './keptStorage.ts';
import type { Session } from './pipeClient.ts';

/** Follows what the page of `origin` writes to its local storage. */
export async function followLocalStorage(page: Session, storage: KeptStorage, origin: string): Promise<void> {
  const isOurs = (id: { isLocalStorage: boolean; storageKey?: string }) =>
    id.isLocalStorage && id.storageKey === `${origin}/`;
  page.on('DOMStorage.domStorageItemAdded', ({ storageId, key, newValue }) => {
    if (isOurs(storageId)) storage.setEntry(key, newValue);
  });
  page.on('DOMStorage.domStorageItemUpdated', ({ storageId, key, newValue }) => {
    if (isOurs(storageId)) storage.setEntry(key, newValue);
  });
  page.on('DOMStorage.domStorageItemRemoved', ({ storageId, key }) => {
    if (isOurs(storageId)) storage.removeEntry(key);
  });
  page.on('DOMStorage.domStorageItemsCleared', ({ storageId }) => {
    if (isOurs(storageId)) storage.clearEntries();
  });
  await page.send('DOMStorage.enable');
}

/** Keeps the cookies that outlive a run, but for those that the host sets by itself: the session is one. */
export async function keepCookies(
  page: Session,
  storage: KeptStorage,
  origin: string,
  hostCookies: ReadonlySet<string>
): Promise<void> {
  const { cookies } = await page.send('Network.getCookies', { urls: [origin] });
  storage.cookies = cookies
    .filter((cookie) => !hostCookies.has(cookie.name) && !cookie.session)
    .map(({ name, value, path, expires, sameSite, httpOnly, secure }) => ({
      name,
      value,
      path,
      httpOnly,
      secure,
      expirationDate: expires,
      sameSite: sameSite?.toLowerCase() as Cookie['sameSite']
    }));
}

export async function setCookie(page: Session, cookie: Cookie): Promise<void> {
  const { expirationDate, sameSite, ...rest } = cookie;
  const { success } = await page.send('Network.setCookie', {
    ...rest,
    expires: expirationDate,
    sameSite: sameSite && SAME_SITE[sameSite]
  });
  if (!success) throw new Error(`The window refused the cookie ${cookie.name}.`);
}

const SAME_SITE = { lax: 'Lax', strict: 'Strict', none: 'None' } as const;
