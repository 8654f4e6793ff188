import type { MessageStatus } from '@halcyr/shared/messages';
import type { ConversationMessage } from '../documents.ts';

interface Question {
  header: string;
  multiSelect: boolean;
  allowOther?: boolean;
  options: { label: string }[];
}

interface Answer {
  selected: string[];
  otherText?: string;
}

/** The tool call in which an answer waits for its user. */
export function waitingCall(row: ConversationMessage): { toolCallId: string; questions: Question[] } | null {
  const block = row.blocks?.at(-1);
  if (row.status !== 'awaiting_user' || block?.toolName !== 'ask_user' || !block.toolCallId) return null;
  return { toolCallId: block.toolCallId, questions: JSON.parse(block.text).questions };
}

/** The result of the call: the answers as the stored message keeps them, or null when they don't fit the questions. */
export function acceptAnswers(
  questions: Question[],
  answers: unknown
): { answers: { header: string; selected: string[]; other?: string }[] } | null {
  if (!Array.isArray(answers) || answers.length !== questions.length) return null;
  const fits = questions.every((question, index) => {
    const { selected, otherText } = (answers[index] ?? {}) as Answer;
    const labels = question.options.map((option) => option.label);
    return (
      Array.isArray(selected) &&
      selected.every((label) => labels.includes(label)) &&
      selected.length + (otherText ? 1 : 0) > 0 &&
      (question.multiSelect || selected.length <= 1) &&
      (question.allowOther !== false || !otherText)
    );
  });
  if (!fits) return null;
  return {
    answers: (answers as Answer[]).map(({ selected, otherText }, index) => ({
      header: questions[index].header,
      selected,
      ...(otherText && { other: otherText.slice(0, 500) })
    }))
  };
}

/** Why the desktop can't have these answers taken; null when it can. */
export function reasonToReject(
  status: MessageStatus | undefined,
  waitingId: string | undefined,
  answeredId: unknown,
  accepted: object | null | undefined
): string | null {
  if (status === 'resuming') return 'resume_in_progress';
  if (!waitingId) return 'not_waiting';
  if (waitingId !== answeredId) return 'stale_question';
  return accepted ? null : 'invalid_answers';
}
