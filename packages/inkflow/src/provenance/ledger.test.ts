import { expect, test } from 'vitest';
import { buildParserOptions } from '../components/options';
import { StreamState } from '../components/stream/streamState.svelte';
import { seededRandom } from '../parser/testing/random';
import { randomMarkdown } from '../parser/testing/randomMarkdown';
import { childLists, type TokenNode } from '../tokens/nodeWalk';
import { exactRecord, ProvenanceCollector, type ProvenanceRecord } from './collector';
import { StreamingTextLedger } from './ledger';
import { mappedSource, replacementMapped } from './mappedString';

/** A ledger that is shown a text as one token, as it stands in the source. */
function follow(baseline: string, epoch = 1) {
  const ledger = new StreamingTextLedger(epoch, baseline);
  const show = (text: string, record: ProvenanceRecord = exactRecord(mappedSource(text))) => {
    const collector = new ProvenanceCollector();
    const token = { type: 'text', raw: text, text };
    collector.set(token, record);
    ledger.prepare([token], collector);
    return ledger.get(token)!;
  };
  return { ledger, show };
}

const describe = ({ ranges }: ReturnType<ReturnType<typeof follow>['show']>) =>
  ranges.map(
    ({ originId, change, batchId, revealedBeforeBatch }) =>
      `${originId} ${change} ${batchId}${revealedBeforeBatch ? ' known' : ''}`
  );

test('a character keeps its identity, and is new only in the update that brought it', () => {
  const { ledger, show } = follow('ab');
  expect(describe(show('ab'))).toEqual(['0:0 baseline 0', '0:1 baseline 0']);
  ledger.update('ab');
  expect(ledger.batchId).toBe(0);
  ledger.update('abc');
  expect(describe(show('abc'))).toEqual(['0:0 baseline 0 known', '0:1 baseline 0 known', '1:0 append 1']);
  ledger.update('abcd');
  expect(describe(show('abcd')).slice(2)).toEqual(['1:0 append 1 known', '2:0 append 2']);
});

test('what is written over a text is a revision where it differs, and what fills a gap was always there', () => {
  const { ledger, show } = follow('abcd');
  show('abcd');
  ledger.update('aXcd', { value: 'Xc', offset: 1 });
  expect(describe(show('aXcd'))).toEqual([
    '0:0 baseline 0 known',
    '1:0 revision 1',
    '0:2 baseline 0 known',
    '0:3 baseline 0 known'
  ]);
  ledger.update('aXcd  y', { value: 'y', offset: 6 });
  expect(describe(show('aXcd  y')).slice(4)).toEqual(['2:0 baseline 2', '2:1 baseline 2', '3:0 append 2']);
});

test('a text that was written otherwise stands for all of its source, one of unknown origin for nothing', () => {
  const { show } = follow('&#65;');
  const decoded = replacementMapped('A', mappedSource('&#65;'));
  expect(show('A', exactRecord(decoded))).toMatchObject({
    provenance: 'exact',
    ranges: [{ originId: '0:0:out:0' }]
  });
  const unknown = show('A', { exact: false, sourceSpans: [] });
  expect(unknown).toMatchObject({
    provenance: 'unknown',
    ranges: [],
    leafId: expect.stringMatching(/^unknown:/)
  });
});

test('a formula arrives once, however often it is parsed again', () => {
  const { ledger, show } = follow('');
  ledger.update('$x$');
  const formula = { exact: false, opaque: true as const, sourceSpans: [{ start: 0, end: 3 }] };
  expect(show('$x$', formula).arrival).toEqual({ change: 'append', batchId: 1, revealedBeforeBatch: false });
  ledger.update('$x$ ');
  expect(show('$x$', formula).arrival).toEqual({ change: 'append', batchId: 1, revealedBeforeBatch: true });
});

const leavesOf = (tokens: readonly TokenNode[]): TokenNode[] =>
  tokens.flatMap((token) => {
    const lists = childLists(token);
    return lists.length > 0 ? lists.flatMap(leavesOf) : [token];
  });

test('in a stream of any text nothing counts as new that has been shown', () => {
  const options = {};
  const extensions: never[] = [];
  let fresh = 0;
  for (let number = 0; number < 40; number++) {
    const random = seededRandom(number);
    let flush = () => {};
    const stream = new StreamState(
      () => ({
        source: '',
        streaming: true,
        streamingText: true,
        streamId: 1,
        options,
        extensions,
        parserOptions: buildParserOptions(options, extensions),
        isAsync: false
      }),
      (run) => {
        flush = run;
        return () => {};
      }
    );
    stream.seed();
    const source = randomMarkdown(random).replaceAll('\r', '');
    const shown = new Set<number>();
    for (let at = 0; at < source.length;) {
      const end = at + 1 + random.below(20);
      stream.writeChunk(source.slice(at, end));
      flush();
      at = end;
      const { collector, ledger } = stream.textTracking!;
      const showing: number[] = [];
      for (const leaf of leavesOf(stream.streamTokens)) {
        const record = collector.get(leaf);
        const metadata = ledger.get(leaf);
        const mapping = [record?.text, record?.raw].find((view) => view?.value === (leaf.text ?? leaf.raw));
        if (!metadata || !record?.exact || !mapping) continue;
        const positions = mapping.runs.flatMap(({ mode, outputStart, outputEnd, sources }) =>
          mode === 'copy'
            ? Array.from({ length: outputEnd - outputStart }, (_, index) => sources[0].start + index)
            : Array.from({ length: outputEnd - outputStart }, () => -1)
        );
        for (const { start, end } of mapping.runs.flatMap(({ sources }) => sources))
          for (let position = start; position < end; position++) showing.push(position);
        if (metadata.renderBatchId !== ledger.batchId) continue;
        for (const range of metadata.ranges) {
          const position = positions[range.start];
          if (position === -1) continue;
          const isKnown = shown.has(position);
          if (range.revealedBeforeBatch !== isKnown)
            expect.fail(`document ${number}: ${JSON.stringify([source.slice(0, at), leaf.text, range])}`);
          if (!isKnown) fresh++;
        }
      }
      for (const position of showing) shown.add(position);
    }
  }
  expect(fresh).toBeGreaterThan(1000);
});
