/** The app server's side of the locale: each request is answered in its own. */
import { AsyncLocalStorage } from 'node:async_hooks';
import { BASE_LOCALE, getTextDirection, localeFromCookies, readRequestLocale, type Locale } from './locale';

const requests = new AsyncLocalStorage<Locale>();
readRequestLocale(() => requests.getStore());

/** Runs `handle`, and all that it waits for, in the locale that the request's cookie names. */
export function localeMiddleware<T>(
  request: Request,
  handle: (locale: Locale, direction: 'ltr' | 'rtl') => T
): T {
  const locale = localeFromCookies(request.headers.get('cookie')) ?? BASE_LOCALE;
  return requests.run(locale, () => handle(locale, getTextDirection(locale)));
}
