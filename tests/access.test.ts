import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import type { AxeResults } from 'axe-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import type { Conversation, UserPreferences } from '../services/documents.ts';
import { startApplication, type Application } from './support/application.ts';
import { openPalette } from './support/openPalette.ts';

const AXE = readFileSync(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8');

let app: Application;

beforeAll(async () => {
  app = await startApplication();
});
afterAll(() => app?.stop());

/** What axe calls serious or critical on the open page, with the elements that it is about. */
async function findBarriers(screen: string): Promise<string[]> {
  const { page } = app;
  // Colours in transition have no contrast to measure.
  await page.waitForFunction(() =>
    document.getAnimations().every((animation) => animation.effect?.getComputedTiming().endTime === Infinity)
  );
  await page.evaluate(AXE);
  const { violations } = await page.evaluate<AxeResults>('axe.run({ resultTypes: ["violations"] })');
  return violations
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .flatMap(({ id, nodes }) => nodes.map(({ html }) => `${screen}: ${id}: ${html}`));
}

it.each<Pick<UserPreferences, 'theme' | 'language'>>([
  { theme: 'light', language: 'en' },
  { theme: 'dark', language: 'en' },
  { theme: 'light', language: 'ar' },
  { theme: 'dark', language: 'ar' }
])('puts no serious barrier on any screen: $theme, $language', async (preferences) => {
  const { page, services } = app;
  const { store } = services;
  const conversation = (matches: (row: Conversation) => boolean) =>
    `/chat/${store.list('conversations', matches)[0]._id}`;
  const [user] = store.list('users');
  const [saved] = store.list('userPreferences', ({ userId }) => userId === user._id);
  if (saved) store.patch('userPreferences', saved._id, preferences);
  else store.insert('userPreferences', { userId: user._id, ...preferences });
  const { theme, language } = preferences;
  await page.locator(`html[lang="${language}"]${theme === 'dark' ? '.dark' : ':not(.dark)'}`).waitFor();

  const barriers: string[] = [];
  const visit = async (path: string) => {
    await page.goto(new URL(path, page.url()).href);
    await page.getByRole('main').locator('h1, article').first().waitFor();
  };
  const connection = `/connections/${store.list('connections')[0]._id}`;
  const environment = `/environments/${store.list('connectionLists')[0]._id}`;
  for (const path of [
    '/',
    '/environments',
    environment,
    `${environment}?section=diagram`,
    `${environment}?section=memories`,
    '/connections',
    '/connections/add',
    '/connections/workers',
    connection
  ]) {
    await visit(path);
    barriers.push(...(await findBarriers(path)));
  }

  await visit(conversation(({ lastAssistantStatus }) => lastAssistantStatus === 'awaiting_user'));
  barriers.push(...(await findBarriers('question')));

  await visit(conversation(({ name }) => name === 'Open invoices'));
  await page.locator('article button[aria-pressed="false"]').first().click();
  await page.locator('article [aria-rowcount]').nth(1).waitFor();
  barriers.push(...(await findBarriers('comparison')));

  await visit(conversation(({ name }) => name === 'Year in review 2025'));
  await page.locator('.dashboard-result').scrollIntoViewIfNeeded();
  await page.locator('.dashboard-result canvas').first().waitFor();
  barriers.push(...(await findBarriers('dashboard')));

  await visit(conversation(({ isPinned }) => isPinned === true));
  const closed = page.locator('article').getByRole('button', { expanded: false });
  while (await closed.count()) await closed.first().click();
  barriers.push(...(await findBarriers('answer')));

  await page.locator('nav').first().getByRole('button').last().click();
  await page.getByRole('menu').waitFor();
  barriers.push(...(await findBarriers('menu')));

  await page
    .getByRole('menuitem')
    .filter({ has: page.locator('.lucide-circle-question-mark') })
    .click();
  await page.getByRole('menuitem', { name: 'MCP' }).click();
  await page.getByRole('dialog').locator('code').first().waitFor();
  barriers.push(...(await findBarriers('setup')));
  await page.keyboard.press('Escape');

  await openPalette(page);
  await page.getByRole('option').nth(10).waitFor();
  barriers.push(...(await findBarriers('palette')));
  await page.keyboard.type('nothing like it');
  await page.getByRole('dialog').getByRole('status').waitFor();
  barriers.push(...(await findBarriers('empty palette')));
  expect(barriers).toEqual([]);
});
