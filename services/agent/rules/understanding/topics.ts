import type { Question } from './question.ts';
import type { Rule } from './rule.ts';
import { AMOUNTS } from './topics/amounts.ts';
import { COUNTS } from './topics/counts.ts';
import { MONEY } from './topics/money.ts';
import { ROWS } from './topics/rows.ts';

/** What a question is about. What the other rules make of each decides which one was meant. */
export const TOPICS: Rule<Question>[] = [...ROWS, ...COUNTS, ...MONEY, ...AMOUNTS];
