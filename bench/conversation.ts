import { randomUUID } from 'node:crypto';
import type { Row } from '../scripts/bench.ts';
import { startApplication, type Application } from '../tests/support/application.ts';
import { median } from './_times.ts';

const MESSAGES = 5_000;
const OPENINGS = 7;
const OPENING_LIMIT = 300;
const NAME = 'Everything we ever asked';

const ANSWERS = [
  'There are **10,412** orders.',
  'November leads, with December behind it.\n\n| Month | Orders |\n| --- | ---: |\n| November | 1,207 |\n| December | 1,190 |',
  `Three things stand out:\n\n${'- **Hotels** order less often, but more at a time, and returns stay low.\n'.repeat(6)}`,
  'This gives the same figures:\n\n```sql\nSELECT country, sum(total) AS revenue\nFROM orders\nGROUP BY 1\nORDER BY 2 DESC\n```',
  'Orders grew in every quarter of the three years, and the last one was always the strongest. '.repeat(30)
];

/** A conversation as it may have grown over years, beside the ones that are there. */
function addConversation({ services: { store } }: Application): void {
  const { userId, organizationId, connectionListId, model } = store.list('conversations')[0];
  store.transact(() => {
    const { _id: conversationId } = store.insert('conversations', {
      userId,
      organizationId,
      connectionListId,
      model,
      name: NAME,
      lastActivityAt: Date.now()
    });
    for (let index = 0; index < MESSAGES; index++) {
      const isQuestion = index % 2 === 0;
      const text = isQuestion ? `Question ${index / 2 + 1}: how did we do?` : ANSWERS[index % ANSWERS.length];
      store.insert('conversationMessages', {
        conversationId,
        content: text,
        nonce: randomUUID(),
        ...(isQuestion
          ? { role: 'user' }
          : { role: 'assistant', status: 'complete', model, blocks: [{ type: 'text', text }] })
      });
    }
  });
}

/** How soon a long conversation can be read, in the application itself. */
export async function run(): Promise<Row[]> {
  const app = await startApplication({ sampleDatabase: false });
  const { page } = app;
  try {
    addConversation(app);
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
