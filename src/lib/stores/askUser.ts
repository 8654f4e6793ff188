import type { AskUserSubmission } from '$bridge/types';
import { isRecord, parseJsonOrNull } from '$lib/utils/json';

export type { AskUserSubmission };

/** The tool with which the agent asks the user to choose; the backend calls it the same. */
export const ASK_USER_TOOL_NAME = 'ask_user';

const MAX_QUESTIONS = 4;
const MAX_OPTIONS = 4;
const MAX_LABEL = 200;
const MAX_OTHER = 500;

export interface AskUserOption {
  label: string;
  /** May be empty. */
  description: string;
}

export interface AskUserQuestion {
  question: string;
  /** A short tag, by which the stored answer names its question. */
  header: string;
  options: AskUserOption[];
  multiSelect: boolean;
  /** Absent, the user may answer in words of their own. */
  allowOther?: boolean;
}

/** The stored answer to one question. */
export interface AskUserAnswer {
  header: string;
  selected: string[];
  other?: string;
}

/** What the card holds for one question until it is submitted. */
export interface AskUserDraft {
  /** Labels in the order in which they were picked. */
  selected: string[];
  otherText: string;
}

export function isBoundedString(value: unknown, min: number, max: number): value is string {
  return typeof value === 'string' && value.length >= min && value.length <= max;
}

function isBoundedList(value: unknown, min: number, max: number): value is unknown[] {
  return Array.isArray(value) && value.length >= min && value.length <= max;
}

const isOption = (value: unknown): value is AskUserOption =>
  isRecord(value) && isBoundedString(value.label, 1, MAX_LABEL) && isBoundedString(value.description, 0, 300);

function isQuestion(value: unknown): value is AskUserQuestion {
  return (
    isRecord(value) &&
    isBoundedString(value.question, 1, 300) &&
    isBoundedString(value.header, 1, 12) &&
    typeof value.multiSelect === 'boolean' &&
    (value.allowOther === undefined || typeof value.allowOther === 'boolean') &&
    isBoundedList(value.options, 2, MAX_OPTIONS) &&
    value.options.every(isOption) &&
    new Set(value.options.map(({ label }) => label)).size === value.options.length
  );
}

/** The questions in the tool's input; null when any of them is malformed. */
export function parseQuestions(toolInput: string | null | undefined): AskUserQuestion[] | null {
  const input = parseJsonOrNull(toolInput);
  if (!isRecord(input) || !isBoundedList(input.questions, 1, MAX_QUESTIONS)) return null;
  if (!input.questions.every(isQuestion)) return null;
  return input.questions.map(({ question, header, options, multiSelect, allowOther }) => ({
    question,
    header,
    options: options.map(({ label, description }) => ({ label, description })),
    multiSelect,
    ...(allowOther !== undefined && { allowOther })
  }));
}

function isAnswer(value: unknown): value is AskUserAnswer {
  return (
    isRecord(value) &&
    // The submission's name for it: whatever has it was never stored.
    !('otherText' in value) &&
    isBoundedString(value.header, 1, 12) &&
    isBoundedList(value.selected, 0, MAX_OPTIONS) &&
    value.selected.every((label) => isBoundedString(label, 0, MAX_LABEL)) &&
    (value.other === undefined || isBoundedString(value.other, 0, MAX_OTHER))
  );
}

/** The answers in the tool's result; null when any of them is malformed. */
export function parseAnswers(toolResult: string | null | undefined): AskUserAnswer[] | null {
  const result = parseJsonOrNull(toolResult);
  if (!isRecord(result) || !isBoundedList(result.answers, 1, MAX_QUESTIONS)) return null;
  if (!result.answers.every(isAnswer)) return null;
  return result.answers.map(({ header, selected, other }) => ({
    header,
    selected: [...selected],
    ...(other !== undefined && { other })
  }));
}

export const createAnswerDraft = (questions: AskUserQuestion[]): AskUserDraft[] =>
  questions.map(() => ({ selected: [], otherText: '' }));

const ownWords = ({ allowOther }: AskUserQuestion, { otherText }: AskUserDraft): string =>
  allowOther === false ? '' : otherText.trim();

const isOffered = ({ options }: AskUserQuestion, picked: string): boolean =>
  options.some(({ label }) => label === picked);

export function canSubmit(questions: AskUserQuestion[], drafts: AskUserDraft[]): boolean {
  if (drafts.length !== questions.length) return false;
  return questions.every((question, index) => {
    const draft = drafts[index];
    if (!draft?.selected.every((label) => isOffered(question, label))) return false;
    if (!question.multiSelect && draft.selected.length > 1) return false;
    return draft.selected.length > 0 || ownWords(question, draft) !== '';
  });
}

/** One answer for each question, in their order. */
export function buildAnswers(questions: AskUserQuestion[], drafts: AskUserDraft[]): AskUserSubmission[] {
  return questions.map((question, index) => {
    const draft = drafts[index] ?? { selected: [], otherText: '' };
    const otherText = ownWords(question, draft).slice(0, MAX_OTHER);
    return {
      selected: draft.selected
        .filter((label) => isOffered(question, label))
        .slice(0, question.multiSelect ? MAX_OPTIONS : 1),
      ...(otherText && { otherText })
    };
  });
}

/** The stored answers in the questions' order; null when they don't belong together. */
export function alignPersistedAnswers(
  questions: AskUserQuestion[],
  answers: AskUserAnswer[]
): AskUserAnswer[] | null {
  if (questions.length !== answers.length) return null;
  const left: (AskUserAnswer | null)[] = [...answers];
  const aligned: AskUserAnswer[] = [];
  for (const [index, { header }] of questions.entries()) {
    const isSamePlace = left[index]?.header === header;
    const found = isSamePlace ? index : left.findIndex((answer) => answer?.header === header);
    if (found < 0) return null;
    aligned.push(left[found]!);
    left[found] = null;
  }
  return aligned;
}
