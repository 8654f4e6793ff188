import type { Intent } from './intent.ts';
import type { Of, Phrase, Question } from './question.ts';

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

/** How far that is, by what a rule supposes. Only the order of these figures matters. */
export const COST = {
  /** For each word that finds no part: more than all else together. */
  leftOut: 100,
  /** "The most popular tool": what is done with tools */
  use: 2,
  /** "Top 5 customers": money that nobody mentioned */
  money: 1.2,
  /** "What tea do we sell": rows that are told by what one of them says */
  rows: 1,
  /** "Hours this year": a sum that nobody asked for */
  sum: 0.9,
  /** "How many customers ordered": each of them once; people as "who" */
  people: 0.6,
  /** "Orders by status": their number, "balance by customer": their sum, "did sales grow": since last year */
  usual: 0.5,
  /** "Revenue customers": parted by them, though nobody says "by" */
  group: 0.3,
  /** "Average grade": what rows are worth, as against what they cost */
  worth: 0.2,
  /** Each table further away, or named later */
  step: 0.1,
  /** A table that is empty or knows no time */
  unlikely: 0.05
};

/** What a rule adds to a reading, and the phrases that say so. */
export type Part = Partial<Intent> & { used?: Phrase[]; cost?: number };

/** Every rule has this shape, and stands alone: it looks at what there is, and tells what that may mean. */
export type Rule<Seen = Reading> = (seen: Seen) => Part[];

/** Whether a reading that is the best one may still be another than was meant. */
export type Doubt = (reading: Reading) => boolean;

export function add(reading: Reading, { used = [], cost = 0, filters = [], ...part }: Part): Reading {
  return {
    ...reading,
    ...part,
    filters: [...reading.filters, ...filters],
    used: [...reading.used, ...used],
    cost: reading.cost + cost
  };
}

/** The phrases of a kind that have no part yet. */
export const open = <Kind extends Phrase['is']>({ question, used }: Reading, kind: Kind) =>
  question.phrases.filter((phrase): phrase is Of<Kind> => phrase.is === kind && !used.includes(phrase));
