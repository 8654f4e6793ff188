import { afterEach, beforeEach, expect, test, vi } from 'vitest';

const LONG = 'path=/; max-age=34560000';

/** One page load over the given cookies and storage. */
async function openPage(cookie: string, stored: string | null) {
  const written: string[] = [];
  const readCookie = vi.fn(() => cookie);
  const entries = new Map([['halcyr_locale', stored]]);
  const reload = vi.fn();
  vi.stubGlobal('document', {
    get cookie() {
      return readCookie();
    },
    set cookie(value) {
      written.push(value);
    }
  });
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => entries.get(key) ?? null,
    setItem: (key: string, value: string) => entries.set(key, value)
  });
  vi.stubGlobal('location', { reload });
  const { getLocale, setLocale, m } = await import('./index');
  return { getLocale, setLocale, m, written, readCookie, entries, reload };
}

beforeEach(() => void vi.resetModules());
afterEach(() => vi.unstubAllGlobals());

test.each([
  ['the cookie first', 'a=1; halcyr_locale=ar', 'en', 'ar'],
  ['then the storage', 'halcyr_locale=AR', 'ar', 'ar'],
  ['then English', 'xhalcyr_locale=ar', 'xx', 'en']
])('a page takes its language from %s, and remembers it', async (_, cookie, stored, locale) => {
  const page = await openPage(cookie, stored);
  expect(page.m.nav_language()).toBe(page.m.nav_language({}, { locale: locale as 'en' }));
  page.m.nav_language();
  expect(page.getLocale()).toBe(locale);
  expect(page.written).toEqual([`halcyr_locale=${locale}; ${LONG}`]);
  expect(page.entries.get('halcyr_locale')).toBe(locale);
  expect(page.readCookie).toHaveBeenCalledOnce();
});

test('choosing another language reloads the page, choosing the same does not', async () => {
  const page = await openPage('halcyr_locale=en', null);
  page.setLocale('en');
  expect(page.reload).not.toHaveBeenCalled();
  page.setLocale('ar');
  expect(page.written.at(-1)).toBe(`halcyr_locale=ar; ${LONG}`);
  expect(page.reload).toHaveBeenCalledOnce();
});

test('a page that may store nothing still has a language', async () => {
  const refuse = () => {
    throw new Error('denied');
  };
  await openPage('', null);
  vi.stubGlobal('document', Object.defineProperty({}, 'cookie', { get: refuse, set: refuse }));
  vi.stubGlobal('localStorage', { getItem: refuse, setItem: refuse });
  const { getLocale } = await import('./index');
  expect(getLocale()).toBe('en');
});
