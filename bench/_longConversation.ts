import { randomUUID } from 'node:crypto';
import type { Application } from '../tests/support/application.ts';

const ANSWERS = [
  'There are **10,412** orders.',
  'November leads, with December behind it.\n\n| Month | Orders |\n| --- | ---: |\n| November | 1,207 |\n| December | 1,190 |',
  `Three things stand out:\n\n${'- **Hotels** order less often, but more at a time, and returns stay low.\n'.repeat(6)}`,
  'This gives the same figures:\n\n```sql\nSELECT country, sum(total) AS revenue\nFROM orders\nGROUP BY 1\nORDER BY 2 DESC\n```',
  'Orders grew in every quarter of the three years, and the last one was always the strongest. '.repeat(30)
];

/** A conversation as it may have grown over years, beside the ones that are there. */
export function addConversation(
  { services: { store } }: Application,
  { name, messages }: { name: string; messages: number }
): void {
  const { userId, organizationId, connectionListId, model } = store.list('conversations')[0];
  store.transact(() => {
    const { _id: conversationId } = store.insert('conversations', {
      userId,
      organizationId,
      connectionListId,
      model,
      name,
      lastActivityAt: Date.now()
    });
    for (let index = 0; index < messages; index++) {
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
