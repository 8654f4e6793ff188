import type { Row } from '../scripts/bench.ts';
import { startApplication } from '../tests/support/application.ts';
import { addConversation } from './_longConversation.ts';
import { median } from './_times.ts';

const MESSAGES = 5_000;
const OPENINGS = 7;
const OPENING_LIMIT = 300;
const NAME = 'Everything we ever asked';

/** How soon a long conversation can be read, in the application itself. */
export async function run(): Promise<Row[]> {
  const app = await startApplication({ sampleDatabase: false });
  const { page } = app;
  try {
    addConversation(app, { name: NAME, messages: MESSAGES });
    const link = page.getByRole('link', { name: NAME }).first();
    const openings: number[] = [];
    for (let opening = 0; opening < OPENINGS; opening++) {
      await link.waitFor();
      // Its messages come while another page is open, as they do for every recent conversation.
      await page.waitForTimeout(4_000);
      openings.push(
        await link.evaluate(async (element: HTMLElement) => {
          const start = performance.now();
          element.click();
          while (
            !document
              .querySelector('[data-pane-active="true"] article')
              ?.checkVisibility({ visibilityProperty: true })
          )
            await new Promise(requestAnimationFrame);
          // A task of its own runs only after the frame was drawn.
          await new Promise((resolve) => setTimeout(resolve));
          return performance.now() - start;
        })
      );
      // A reload forgets the pane, which would otherwise be there at once.
      if (opening < OPENINGS - 1) await page.goto(new URL('/', page.url()).href);
    }
    const opening = median(openings);
    return [
      {
        name: `${MESSAGES.toLocaleString('en')} messages, from the click to the screen`,
        value: `${Math.round(opening)} ms`,
        aim: `at most ${OPENING_LIMIT} ms`,
        holds: opening <= OPENING_LIMIT
      }
    ];
  } finally {
    await app.stop();
  }
}
