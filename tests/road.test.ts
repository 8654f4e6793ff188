import { describe, expect, it, vi } from 'vitest';
import { m, type Locale } from '../messages/index.ts';
import { send } from './support/send.ts';
import { useApplication } from './support/useApplication.ts';

// Everything a new user does, in the order in which they do it; each station leaves a picture in `.shots/`.

const ENGLISH = { locale: 'en' as Locale };
const ARABIC = { locale: 'ar' as Locale };

const app = useApplication();

/** Waits for the newest answer to be stored and shown, and gives its last words. */
async function answer(question: string): Promise<string> {
  const { store } = app.services;
  const stored = await vi.waitFor(
    () => {
      const asked = store.list('conversationMessages', ({ content }) => content === question).at(-1);
      const reply = store
        .list('conversationMessages', ({ conversationId }) => conversationId === asked?.conversationId)
        .findLast(({ role, status }) => role === 'assistant' && status === 'complete');
      expect(reply?.metadata?.requestMessageId).toBe(asked!._id);
      return reply!;
    },
    { interval: 100 }
  );
  const shown = app.page.locator(
    `[data-pane-active="true"] [data-conversation-message-id="${stored.nonce}"]`
  );
  await shown.getByRole('table').first().waitFor();
  return stored.content;
}

describe('a new user', { shuffle: false }, () => {
  it('asks a first question of the sample database from the home page', async () => {
    const { page } = app;
    await app.picture('1-home');
    await send(page, 'How many orders per month?');
    await page.waitForURL(/\/chat\//);
    expect(await answer('How many orders per month?')).toMatch(/order/i);
    await app.picture('2-first-answer');
  });

  it("adds a database of one's own, tests it, and asks it", async () => {
    const { page } = app;
    await page.getByRole('link', { name: m.nav_connections({}, ENGLISH) }).click();
    await page
      .getByRole('main')
      .getByRole('link', { name: m.nav_add_database({}, ENGLISH) })
      .click();
    await page.getByRole('button', { name: 'PostgreSQL' }).click();
    await page.getByLabel(m.conn_label_name({}, ENGLISH)).fill('My shop');
    await page.getByLabel(m.conn_label_uri({}, ENGLISH)).fill(app.services.sampleDatabaseUri!);
    await page.getByRole('button', { name: m.conn_btn_test({}, ENGLISH), exact: true }).click();
    await page.getByText(m.conn_test_success({}, ENGLISH)).waitFor();
    await app.picture('3-tested');
    await page.getByRole('button', { name: m.conn_btn_save({}, ENGLISH) }).click();
    await page.getByRole('main').getByText('My shop').waitFor();

    await page.goto(new URL('/environments', page.url()).href);
    await page.getByRole('button', { name: /My shop/ }).click();
    await page.waitForURL(/\/chat\//);
    await send(page, 'Top customers');
    await answer('Top customers');
    await app.picture('4-own-database');
  });

  it('speaks Arabic from then on, and signs out', async () => {
    const { page } = app;
    await page.getByRole('button', { name: /Maya/ }).click();
    await page.getByRole('menuitem', { name: m.nav_language({}, ENGLISH) }).click();
    await page.getByRole('menuitemradio', { name: 'العربية' }).click();
    await page.locator('html[dir="rtl"]').waitFor();
    const question = 'كم عدد الطلبات لكل شهر؟';
    await send(page, question);
    expect(await answer(question)).toMatch(/[\u0600-\u06ff]/);
    await app.picture('5-arabic');

    await page.getByRole('button', { name: /Maya/ }).click();
    await page.getByRole('menuitem', { name: m.nav_logout({}, ARABIC) }).click();
    await page.getByRole('button', { name: m.login_sign_in({}, ARABIC) }).waitFor();
    await app.picture('6-signed-out');
  });
});
