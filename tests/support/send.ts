import type { Page } from 'playwright';
import { expect } from 'vitest';

/** Writes a question where one stands, and sends it as soon as that is possible: a test is quicker than any hand. */
export async function send(page: Page, question: string): Promise<void> {
  const composer = page.getByRole('main').getByRole('textbox').last();
  const button = page.getByRole('button', { name: /^(Send|Start chat|إرسال|ابدأ محادثة)$/ });
  // What is written while a page comes to life may be lost.
  await expect.poll(async () => composer.fill(question).then(() => button.isEnabled())).toBe(true);
  await button.click();
}
