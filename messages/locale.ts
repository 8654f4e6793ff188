import { LANGUAGES, type Language } from '@halcyr/shared/languages';

export type Locale = Language;

export const BASE_LOCALE: Locale = 'en';
/** The cookie and the local-storage entry bear the same name. */
const STORED_AS = 'halcyr_locale';
const COOKIE_MAX_AGE_S = 34_560_000;
const COOKIE_PATTERN = new RegExp(`(?:^|; *)${STORED_AS}=([^;]*)`);

let windowLocale: Locale | undefined;
let requestLocale: () => Locale | undefined = () => undefined;

export function isLocale(value: unknown): value is Locale {
  return LANGUAGES.some(({ code }) => code === value);
}

export function localeFromCookies(cookies: string | null): Locale | undefined {
  const value = cookies?.match(COOKIE_PATTERN)?.[1];
  return isLocale(value) ? value : undefined;
}

/** The locale of the request being handled, or in the window that of the page. Never fails. */
export function getLocale(): Locale {
  if (typeof document === 'undefined') return requestLocale() ?? BASE_LOCALE;
  if (!windowLocale) store((windowLocale = storedLocale() ?? BASE_LOCALE));
  return windowLocale;
}

/** Remembers the locale on this device and reloads the page when it changes; nothing on the server. */
export function setLocale(locale: Locale, { reload = true } = {}): void {
  if (typeof document === 'undefined') return;
  const before = getLocale();
  store((windowLocale = locale));
  if (reload && locale !== before) location.reload();
}

export function getTextDirection(locale: Locale = getLocale()): 'ltr' | 'rtl' {
  return LANGUAGES.find(({ code }) => code === locale)!.direction;
}

/** Lets the server tell which request is being handled; its means must stay out of the window's bundle. */
export function readRequestLocale(read: typeof requestLocale): void {
  requestLocale = read;
}

// A page without the right to store anything still has a language.
function attempt<T>(access: () => T): T | undefined {
  try {
    return access();
  } catch {
    return undefined;
  }
}

function storedLocale(): Locale | undefined {
  const fromCookie = attempt(() => localeFromCookies(document.cookie));
  if (fromCookie) return fromCookie;
  const entry = attempt(() => localStorage.getItem(STORED_AS));
  return isLocale(entry) ? entry : undefined;
}

function store(locale: Locale) {
  attempt(() => (document.cookie = `${STORED_AS}=${locale}; path=/; max-age=${COOKIE_MAX_AGE_S}`));
  attempt(() => localStorage.setItem(STORED_AS, locale));
}
