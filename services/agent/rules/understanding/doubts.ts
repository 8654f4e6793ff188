import { MONEY } from './doubts/money.ts';
import { ROWS } from './doubts/rows.ts';
import { TIMES } from './doubts/times.ts';
import type { Doubt } from './rule.ts';

/** What the words leave open, though each has its part. Such a question is refused, since a figure would be a guess. */
export const DOUBTS: Doubt[] = [...ROWS, ...MONEY, ...TIMES];
