import type { Conversation, Id } from '../documents.ts';
import type { Stage } from './turn.ts';

const NAME_LENGTH = 48;
const RECAP_DELAY = 2500;

/** Names a new conversation after its first question. */
export function nameConversation({ store }: Stage, { _id, name }: Conversation): void {
  if (name?.trim()) return;
  const [question] = store.list('conversationMessages', (message) => message.conversationId === _id);
  const words = question.content.replace(/\s+/g, ' ').replace(/[?؟.!\s]+$/, '');
  const short = words.length > NAME_LENGTH ? `${words.slice(0, NAME_LENGTH).replace(/\s\S*$/, '')}…` : words;
  store.patch('conversations', _id, { name: short[0].toUpperCase() + short.slice(1) });
}

/** Marks a recap as due, and writes it a little later. */
export function planRecap(stage: Stage, conversationId: Id, messageId: Id): void {
  stage.store.patch('conversations', conversationId, { pendingRecapAfterMessageId: messageId });
  const write = () => writeRecap(stage, conversationId);
  setTimeout(write, stage.switches.agent.fullSpeed ? 0 : RECAP_DELAY).unref();
}

export function writeRecap({ store, clock, signal }: Stage, conversationId: Id): void {
  const { pendingRecapAfterMessageId: due, recapLastMessageId } =
    store.get('conversations', conversationId) ?? {};
  if (signal.aborted || !due || due === recapLastMessageId) return;
  const messages = store.list('conversationMessages', (message) => message.conversationId === conversationId);
  const questions = messages
    .filter((message) => message.role === 'user')
    .map((message) => message.content.trim());
  const failed = store.get('conversationMessages', due)?.status === 'error';
  store.patch('conversations', conversationId, {
    intentRecap: questions
      .slice(-3)
      .map((question) => `- ${question.replace(/\s+/g, ' ').slice(0, 120)}`)
      .join('\n'),
    recapUpdatedAt: clock(),
    recapLastMessageId: due,
    sentiment: failed ? 'negative' : 'neutral',
    sentimentReason: failed
      ? 'The last question was left without an answer.'
      : 'Every question got its answer.'
  });
}
