import { expect, it } from 'vitest';
import { handOver } from './support/handOver.ts';
import { openPalette } from './support/openPalette.ts';
import { useApplication } from './support/useApplication.ts';

const app = useApplication();

/** The row of the palette that Enter follows. */
const chosen = () => app.page.locator('[role=option][aria-selected=true]');
const choosing = (text: string) => chosen().getByText(text).waitFor();

it('the palette keeps what is chosen while rows change, and knows nothing of another organization', async () => {
  const { page, services } = app;
  const { store } = services;
  const switchTo = async (organization: string) => {
    await openPalette(page);
    await page.keyboard.type(organization);
    await choosing(organization);
    await page.keyboard.press('Enter');
    await page.getByRole('button', { name: organization }).waitFor();
  };

  // As an Arabic keyboard sends it, held a little long.
  for (const repeat of [false, true])
    await page.evaluate((init) => window.dispatchEvent(new KeyboardEvent('keydown', init)), {
      key: 'ن',
      code: 'KeyK',
      ctrlKey: true,
      repeat
    });
  await page.getByRole('option', { name: /Forecast for spring/ }).waitFor();
  for (let step = 0; step < 3; step++) await page.keyboard.press('ArrowDown');
  const before = await chosen().textContent();
  const [{ _id }] = store.list('conversations', ({ name }) => name === 'Forecast for spring');
  store.patch('conversations', _id, { name: 'Forecast for summer' });
  await page.getByRole('option', { name: /Forecast for summer/ }).waitFor();
  expect(await chosen().textContent()).toBe(before);
  // A second Enter begins the conversation, and doesn't lead back.
  await page.keyboard.type('new con');
  await choosing('New conversation…');
  await page.keyboard.press('Enter');
  await choosing('Wholesale');
  await page.keyboard.press('Escape');

  await switchTo('Demo Two');
  await openPalette(page);
  await page.getByRole('option', { name: 'Demo One' }).waitFor();
  await page.keyboard.type('forecast');
  await page.getByText('No results found.').waitFor();
  await page.keyboard.press('Escape');
  await switchTo('Demo One');
});

it('a conversation that begins late leaves the user where they went meanwhile', async () => {
  const { page, services } = app;
  await openPalette(page);
  await page.keyboard.type('new con');
  await choosing('New conversation…');
  await page.keyboard.press('Enter');
  await choosing('Wholesale');
  const revive = await services.kill('data');
  await page.keyboard.press('Enter');
  await page.keyboard.press('Escape');
  await page.getByRole('link', { name: 'Connections' }).click();
  await page.getByRole('link', { name: 'Add Database' }).first().click();
  await page.getByLabel('Name', { exact: true }).fill('Half typed');
  await revive();

  await page.keyboard.press('Control+k');
  await page.getByRole('option', { name: /^New conversation\s/ }).waitFor();
  await page.keyboard.press('Escape');
  expect(await page.getByLabel('Name', { exact: true }).inputValue()).toBe('Half typed');
});

it('an answer is saved and handed to a colleague, who sees it, and nothing else of the sender', async () => {
  const { page, services } = app;
  const { store, switches } = services;
  const omar = store.list('users', ({ firstName }) => firstName === 'Omar')[0];
  const own = store.list('shares', ({ sharedWith }) => sharedWith !== omar._id)[0];

  await openPalette(page);
  await page.keyboard.type('by cat');
  await choosing('Revenue by category');
  await page.keyboard.press('Enter');
  const pane = page.locator('[data-pane-active="true"]');
  await pane.getByRole('button', { name: 'Share response' }).last().click();
  const dialog = page.getByRole('dialog', { name: 'Share response' });
  await dialog.getByRole('button', { name: /^Omar/ }).click();
  await dialog.getByRole('textbox', { name: 'Note' }).fill('For Monday.');
  await dialog.getByRole('button', { name: 'Share', exact: true }).click();
  await dialog.waitFor({ state: 'hidden' });
  await app.picture('sharing-sent');

  await page.getByRole('button', { name: /Maya/ }).click();
  await page.getByRole('menuitem', { name: /Log out/ }).click();
  const signIn = page.getByRole('button', { name: 'Sign in' });
  await signIn.waitFor();
  expect(await page.getByText('Revenue by category').count()).toBe(0);
  switches.signInAs = omar._id;
  await signIn.click();

  await page.getByRole('link', { name: 'Shared with me' }).first().click();
  await page.getByRole('link', { name: 'See all' }).click();
  await page.locator('main').getByRole('link', { name: /Maya/ }).first().click();
  await page.getByText('For Monday.').waitFor();
  await app.picture('sharing-received');
  expect(await page.locator('main article').count()).toBeGreaterThan(1);

  // What the colleague saved for herself is nobody else's, by its address either.
  const { origin } = new URL(page.url());
  await page.goto(`${origin}/shared/${own._id}`);
  await page.locator('main').getByText('Nothing shared yet').waitFor();

  await page.goto(`${origin}/shared`);
  await page.locator('main').getByRole('link', { name: /Maya/ }).first().waitFor();
  const { _id, ...copy } = own;
  store.insert('shares', { ...copy, title: 'Just in', sharedWith: omar._id });
  await page
    .locator('main')
    .getByRole('link', { name: /Just in/ })
    .waitFor();

  const queries = 'src/routes/conversationMessageShares/queries:';
  for (const name of ['listSharedWithMe', 'get']) switches.refused.set(queries + name, { message: 'Busy' });
  for (const path of ['/shared', `/shared/${own._id}`]) {
    await page.goto(origin + path);
    await page.locator('main').getByRole('button', { name: 'Retry' }).waitFor();
  }
  switches.refused.clear();
  await handOver(app, 'Omar', 'Maya');
});
