import type { Intent } from './intent.ts';
import type { Phrase, Question } from './question.ts';

/** One way to understand a question, as far as the rules have come with it. */
export interface Reading extends Intent {
  question: Question;
  /** The phrases that name what it is about. */
  topic: Phrase[];
  /** All phrases that have found their part. */
  used: Phrase[];
  /** How far it goes beyond the words. The reading that does so least is taken. */
  cost: number;
}

/** What a rule adds to a reading, and the phrases that say so. */
export type Part = Partial<Intent> & { used?: Phrase[]; cost?: number };

/** Every rule has this shape, and stands alone: it looks at what there is, and tells what that may mean. */
export type Rule<Seen = Reading> = (seen: Seen) => Part[];

export function add(reading: Reading, { used = [], cost = 0, filters = [], ...part }: Part): Reading {
  return {
    ...reading,
    ...part,
    filters: [...reading.filters, ...filters],
    used: [...reading.used, ...used],
    cost: reading.cost + cost
  };
}
