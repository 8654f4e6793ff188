/**
 * How far a reading goes beyond the words of a question: nothing where they say it outright. The cheapest reading is
 * taken, so only the order of these figures matters.
 */
export const COSTS = {
  /** For each word that finds no part: more than all else together. */
  leftOut: 100,
  /** Rows that nobody named, but that belong to somebody who is: "who was absent" */
  otherRows: 2,
  /** A figure of a column that is only mentioned: "salary" */
  unaskedSum: 1.5,
  /** Money that nobody mentioned: "top 5 customers" */
  unaskedMoney: 1.2,
  /** Rows that are told by what one of them says: "what tea do we sell" */
  unnamedRows: 1,
  /** "How many customers ordered": each of them once */
  once: 0.6,
  /** People as "who" */
  people: 0.6,
  /** "Orders by status": their number, though nobody says so */
  count: 0.5,
  /** "Customers by orders": rows that another thing is put in order by */
  rankedRows: 0.5,
  /** "Did sales grow": the time to compare with */
  time: 0.5,
  /** "Revenue customers": parted by them, though nobody says "by" */
  group: 0.3,
  /** What rows are worth, as against what they cost: "average grade" */
  worth: 0.2,
  /** Each table further away, or named later */
  step: 0.1,
  /** A table that is empty, repeats others or knows no time */
  unlikely: 0.05
};
