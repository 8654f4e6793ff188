import { Lexer } from 'marked';
import { IncrementalParser } from '../packages/inkflow/src/parser';
import type { Row } from '../scripts/bench.ts';
import { median } from './_times.ts';

const ANSWER_LENGTH = 200_000;
const PIECE = 8;
const SAMPLES = 100;
const OPTIONS = { gfm: true };

/** A section as language models write them; the number keeps the sections apart. */
const section = (number: number): string => `## ${number}. What the figures say

The revenue of **region ${number}** rose by 12 % against the year before, mostly because of \`orders.total\`,
which [the report](https://example.com/reports/${number}) explains in detail. Two things stand out:

1. Returning customers buy *more often*, though not for more.
2. New customers come from the campaign of March.
   - Half of them through a search.

| Month | Orders | Share |
| :---- | -----: | ----: |
| March | ${number * 31} | 12 % |
| April | ${number * 37} | 14 % |

\`\`\`sql
select month, count(*) from orders where region = ${number} group by month;
\`\`\`

`;

function longAnswer(): string {
  let answer = '';
  for (let number = 1; answer.length < ANSWER_LENGTH; number++) answer += section(number);
  return answer.slice(0, ANSWER_LENGTH);
}

function measure(run: () => void): number {
  const start = performance.now();
  run();
  return performance.now() - start;
}

const sum = (times: number[]): number => times.reduce((total, time) => total + time, 0);
const milliseconds = (time: number): string => `${time.toFixed(time < 10 ? 3 : 0)} ms`;

/** Every flush of a streamed answer, each with the text so far as a component would pass it. */
function streamAnswer(answer: string): number[] {
  const parser = new IncrementalParser(OPTIONS);
  const times: number[] = [];
  let text = '';
  for (let at = 0; at < answer.length; at += PIECE) {
    const before = text;
    const piece = answer.slice(at, at + PIECE);
    text += piece;
    times.push(measure(() => parser.update(text, before, piece)));
  }
  return times;
}

/** One lex of the whole text at evenly spread flushes. */
function relexAnswer(answer: string): number[] {
  return Array.from({ length: SAMPLES }, (_, sample) => {
    const text = answer.slice(0, Math.round(((sample + 1) / SAMPLES) * answer.length));
    return measure(() => new Lexer({ ...OPTIONS }).lex(text));
  });
}

/** The time to a hostile text's first tokens. */
const parseOnce = (text: string): number => measure(() => new IncrementalParser(OPTIONS).update(text));

/** Lines of 50 KB in which the lexer would look for the end of something at every character. */
const ENDLESS = ['_', '*', '\\( ', 'a'].map((piece) => `Name: ${piece.repeat(50_000 / piece.length)}@`);

/** What a streamed answer costs to parse, beside lexing the whole text again at each flush. */
export async function run(): Promise<Row[]> {
  const answer = longAnswer();
  streamAnswer(answer.slice(0, ANSWER_LENGTH / 10));
  const flushes = streamAnswer(answer);
  const relexes = relexAnswer(answer);
  const ratio = (sum(relexes) / SAMPLES / sum(flushes)) * flushes.length;
  const lastFlush = median(flushes.slice(-1000));
  const endless = Math.max(...ENDLESS.map(parseOnce));
  const hugeLine = parseOnce('lorem ipsum dolor. '.repeat(263_000));
  return [
    {
      name: '200 KB streamed by 8 characters, of lexing it all each time',
      value: `1/${Math.round(ratio)}`,
      aim: 'at most 1/20',
      holds: ratio >= 20
    },
    {
      name: 'a flush at 200 KB, in the middle',
      value: milliseconds(lastFlush),
      aim: 'under 1 ms',
      holds: lastFlush < 1
    },
    { name: 'one lex of the whole 200 KB', value: milliseconds(median(relexes.slice(-10))) },
    { name: 'a line of 5 MB', value: milliseconds(hugeLine), aim: 'within 2 s', holds: hugeLine < 2000 },
    {
      name: '50 KB of "_", "*", "\\( " or letters before an "@", the slowest',
      value: milliseconds(endless),
      aim: 'within 0.3 s',
      holds: endless < 300
    },
    { name: 'a line of 300 KB', value: milliseconds(parseOnce('lorem ipsum dolor. '.repeat(15_800))) },
    { name: '100,000 opening brackets', value: milliseconds(parseOnce('['.repeat(100_000))) }
  ];
}
