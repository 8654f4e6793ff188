import type { Page } from 'playwright';

/** Opens the palette, and waits until it takes what is typed: a test is quicker than any hand. */
export async function openPalette(page: Page): Promise<void> {
  await page.keyboard.press('Control+k');
  await page.locator('[role=dialog] input:focus').waitFor();
}
