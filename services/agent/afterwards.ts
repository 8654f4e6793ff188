import type { Conversation } from '../documents.ts';
import type { Answerer, LookBack } from './answerer.ts';
import { languageOf } from './language.ts';
import type { Stage, Turn } from './turn.ts';

const NAME_LENGTH = 48;
const RECAP_DELAY = 2500;
const UNANSWERED = {
  en: 'The last question was left without an answer.',
  ar: 'بقي السؤال الأخير من دون إجابة.'
};

/** Names a new conversation by its first question. */
export function nameConversation({ store }: Stage, { _id, name }: Conversation): void {
  if (name?.trim()) return;
  store.patch('conversations', _id, { name: nameOf(firstQuestion(store, _id)) });
}

const firstQuestion = (store: Stage['store'], conversationId: string): string =>
  store.list('conversationMessages', (message) => message.conversationId === conversationId)[0]?.content ??
  '';

function nameOf(question: string): string {
  const words = question.replace(/\s+/g, ' ').replace(/[?؟.!\s]+$/, '');
  const short = words.length > NAME_LENGTH ? `${words.slice(0, NAME_LENGTH).replace(/\s\S*$/, '')}…` : words;
  return short && short[0].toUpperCase() + short.slice(1);
}

/** Notes down what the conversation has come to: at once where a model tells it, else a little later. */
export async function lookBack(stage: Stage, answerer: Answerer, turn: Turn): Promise<void> {
  const { store, signal, switches } = stage;
  const { _id } = turn.conversation;
  store.patch('conversations', _id, { pendingRecapAfterMessageId: turn.messageId });
  const notes = await answerer.lookBack(turn);
  if (signal.aborted) return;
  if (!notes) {
    setTimeout(() => writeRecap(stage, _id), switches.agent.fullSpeed ? 0 : RECAP_DELAY).unref();
    return;
  }
  turn.amend(notes.followUps);
  // A later answer may have its notes already.
  if (turn.conversation.pendingRecapAfterMessageId === turn.messageId) writeRecap(stage, _id, notes);
}

/** Writes the recap that is due; without notes, of the questions alone. */
export function writeRecap({ store, clock, signal }: Stage, conversationId: string, notes?: LookBack): void {
  const conversation = store.get('conversations', conversationId);
  const { pendingRecapAfterMessageId: due, recapLastMessageId, name } = conversation ?? {};
  if (signal.aborted || !due || due === recapLastMessageId) return;
  const messages = store.list('conversationMessages', (message) => message.conversationId === conversationId);
  const questions = messages
    .filter((message) => message.role === 'user')
    .map((message) => `- ${message.content.trim().replace(/\s+/g, ' ').slice(0, 120)}`);
  const failed = store.get('conversationMessages', due)?.status === 'error';
  // A name that the user gave stays.
  const isOwnName = name !== nameOf(firstQuestion(store, conversationId));
  store.patch('conversations', conversationId, {
    ...(notes?.name && !isOwnName && { name: notes.name }),
    intentRecap: notes?.recap ?? questions.slice(-3).join('\n'),
    recapUpdatedAt: clock(),
    recapLastMessageId: due,
    // Without notes, nobody knows how well an answer served.
    sentiment: notes?.sentiment ?? (failed ? 'negative' : undefined),
    sentimentReason:
      notes?.sentimentReason ?? (failed ? UNANSWERED[languageOf(questions.at(-1) ?? '')] : undefined)
  });
}
