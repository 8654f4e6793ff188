import type { FollowUpSuggestion } from '@halcyr/shared/messages';
import type { Conversation } from '../documents.ts';
import type { ModelSummary } from './models.ts';
import type { Turn } from './turn.ts';

export interface Question {
  text: string;
  /** False where nobody sits in front of a clarifying question. */
  canPromptUser: boolean;
}

/** What the user chose for each question that an answer waited with. */
export interface UserAnswers {
  answers: { header: string; selected: string[]; other?: string }[];
}

/** What can be told of a conversation once an answer stands. */
export interface LookBack extends Pick<Conversation, 'name' | 'sentiment' | 'sentimentReason'> {
  /** As markdown. */
  recap?: string;
  followUps?: FollowUpSuggestion[];
}

/** Whoever finds the answers: a language model, or rules where there is none. */
export interface Answerer {
  /** The first is the one to begin with. */
  listModels(): Promise<ModelSummary[]>;
  answer(turn: Turn, question: Question): Promise<void>;
  /** Goes on with an answer that waited for its user. */
  resume(turn: Turn, question: string, answers: UserAnswers): Promise<void>;
  /** Null where the questions themselves must do. */
  lookBack(turn: Turn): Promise<LookBack | null>;
}
