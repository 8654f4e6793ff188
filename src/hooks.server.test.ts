import { setImmediate as nextTurn } from 'node:timers/promises';
import type { RequestEvent, ResolveOptions } from '@sveltejs/kit';
import { expect, test } from 'vitest';
import { getLocale, m } from '$messages';
import template from './app.html?raw';
import { handleLocale } from './hooks.server';

const TEXTS = [m.nav_language, m.theme_dark, m.command_search, m.nav_settle_conversation];

/** Writes its texts one at a time, with other requests in between. */
async function page(_event: RequestEvent, options?: ResolveOptions) {
  const body: string[] = [];
  for (const text of TEXTS) {
    await nextTurn();
    body.push(text());
  }
  const html = template.replace('%sveltekit.body%', `${body.join()} %lang%`);
  return new Response(await options!.transformPageChunk!({ html, done: true }));
}

test('requests that run side by side are each answered wholly in their own language', async () => {
  const answers = await Promise.all(
    Array.from({ length: 40 }, async (_, index) => {
      const locale = index % 2 ? 'ar' : 'en';
      const request = new Request('http://localhost/', { headers: { cookie: `halcyr_locale=${locale}` } });
      const response = await handleLocale({ event: { request } as RequestEvent, resolve: page });
      return { locale, html: await response.text() } as const;
    })
  );
  for (const { locale, html } of answers) {
    expect(html).toContain(`<html lang="${locale}" dir="${locale === 'ar' ? 'rtl' : 'ltr'}">`);
    expect(html).toContain(`${TEXTS.map((text) => text({}, { locale })).join()} %lang%`);
  }
  expect(getLocale()).toBe('en');
});
