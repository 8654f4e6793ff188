import type { WebPage } from '../bridge/types.ts';
import { createLog } from '../base/logs.ts';

const log = createLog('web:open');

type Opened = { ok: true } | { ok: false; error: 'invalid_path' | 'origin_mismatch' };

function isSafePath(path: unknown): path is string {
  return typeof path === 'string' && /^\/(?![/\\])[^@]*$/s.test(path);
}

/** Opens a page of the web site, and of no other, in the default browser. */
export async function openWebPage(
  webUrl: string,
  page: Partial<WebPage> | undefined,
  openExternal: (url: string) => Promise<void>
): Promise<Opened> {
  const path = page?.path ?? '/';
  if (!isSafePath(path)) {
    log.warn('rejected unsafe path:', path);
    return { ok: false, error: 'invalid_path' };
  }
  const base = new URL(webUrl);
  const url = new URL(path, base);
  if (url.origin !== base.origin) {
    log.warn('origin mismatch:', url.origin, '!==', base.origin);
    return { ok: false, error: 'origin_mismatch' };
  }
  for (const key of ['locale', 'theme'] as const) {
    const value = page?.[key];
    if (value) url.searchParams.set(key, value);
  }
  await openExternal(url.href);
  return { ok: true };
}
