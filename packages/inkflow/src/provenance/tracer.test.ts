import { Marked } from 'marked';
import { expect, test } from 'vitest';
import { markedKatex } from '../katex/markedKatex';
import { lexAndClean, type ParseOptions } from '../parser';
import { seededRandom } from '../parser/testing/random';
import { randomMarkdown } from '../parser/testing/randomMarkdown';
import type { Token } from '../tokens';
import { childLists, type TokenNode } from '../tokens/nodeWalk';
import { ProvenanceCollector } from './collector';

// INKFLOW_DOCUMENTS=50000 traces more documents, INKFLOW_SEED=7 others, INKFLOW_SEED=new ones never seen.
const { INKFLOW_DOCUMENTS = '1000', INKFLOW_SEED = '1' } = process.env;
const SEED = INKFLOW_SEED === 'new' ? Date.now() % 1_000_000 : Number(INKFLOW_SEED);

const OPTIONS: ParseOptions[] = [
  { gfm: true },
  { gfm: true, breaks: true },
  new Marked().use(markedKatex({ singleDollarInline: true })).defaults as ParseOptions
];

/** Every token that shows a text of its own. */
const leavesOf = (tokens: readonly TokenNode[]): TokenNode[] =>
  tokens.flatMap((token) => {
    const lists = childLists(token);
    return lists.length > 0 ? lists.flatMap(leavesOf) : token.type === 'text' ? [token] : [];
  });

/** What is wrong with what is known of a text, if anything is. */
function findFault(leaf: TokenNode, source: string, collector: ProvenanceCollector): string | undefined {
  const record = collector.get(leaf);
  const text = leaf.text ?? leaf.raw!;
  const mapping = [record?.text, record?.raw].find((view) => view?.value === text);
  if (!record?.exact || !mapping) return 'nobody knows where it comes from';
  for (const { mode, outputStart, outputEnd, sources } of mapping.runs) {
    const [{ start, end } = { start: 0, end: 0 }] = sources;
    if (mode === 'copy' && source.slice(start, end) !== text.slice(outputStart, outputEnd))
      return `it isn't what stands at ${start}`;
  }
  return undefined;
}

test(`every character of a text is known to stand where it does (seed ${SEED})`, { timeout: 0 }, () => {
  let traced = 0;
  for (let number = 0; number < Number(INKFLOW_DOCUMENTS); number++) {
    const random = seededRandom(SEED * 1_000_000 + number);
    const options = random.pick(OPTIONS);
    const whole = randomMarkdown(random);
    const source = random.chance(0.5) ? whole : whole.slice(0, random.below(whole.length));
    const collector = new ProvenanceCollector();
    const base = random.below(100);
    const tokens = lexAndClean(source, options, false, { provenance: collector, baseOffset: base });
    for (const leaf of leavesOf(tokens)) {
      const fault = findFault(leaf, ' '.repeat(base) + source, collector);
      if (fault) expect.fail(`document ${number}: ${fault}: ${JSON.stringify([leaf.text, source])}`);
      traced++;
    }
  }
  expect(traced).toBeGreaterThan(Number(INKFLOW_DOCUMENTS));
});

const traceOf = (source: string) => {
  const collector = new ProvenanceCollector();
  const tokens = lexAndClean(source, OPTIONS[2], false, { provenance: collector });
  return { tokens, collector };
};

/** Where each character of the first text comes from: "3" from there, "3-7" for something written otherwise. */
function originsOf(source: string): string {
  const { tokens, collector } = traceOf(source);
  const { runs } = collector.get(leavesOf(tokens)[0])!.text!;
  return runs
    .flatMap(({ mode, outputStart, outputEnd, sources: [first] }) =>
      Array.from({ length: outputEnd - outputStart }, (_, index) =>
        mode === 'copy' ? `${first.start + index}` : `${first.start}-${first.end}`
      )
    )
    .join(' ');
}

test.each([
  ['a\r\nb', '0 1-3 3'],
  ['## ab ##', '3 4'],
  ['**ab**', '2 3'],
  ['a&#65;b', '0 1-6 6'],
  ['- [x] a', '6'],
  ['> a\n> b', '2 3 6'],
  ['| a\\|b |\n|-|', '2 4 5'],
  ['<div><b>a&amp;b</b></div>', '8 9-14 14']
])('a text leads back past all that the lexer took away or rewrote: %j', (source, origins) => {
  expect(originsOf(source)).toBe(origins);
});

// Cut from the whole again for each line, this would take minutes.
test('a text of thousands of quotes in quotes is traced to its end', () => {
  const source = '> > a\n> b\n'.repeat(1200);
  const { tokens, collector } = traceOf(source);
  const { sources } = collector.get(leavesOf(tokens)[0])!.text!.runs.at(-1)!;
  expect(sources).toEqual([{ start: source.length - 2, end: source.length - 1 }]);
});

test('of what an extension made only the place is known', () => {
  const { tokens, collector } = traceOf('so $x$');
  const formula = (tokens[0] as Token).tokens!.at(-1)!;
  expect(collector.get(formula)).toMatchObject({
    exact: false,
    opaque: true,
    sourceSpans: [{ start: 3, end: 6 }]
  });
});
