import { describe, expect, it } from 'vitest';
import {
  analyzeCallUsage,
  callUsageValues,
  mergeCallDiagnostics,
  parseCallDiagnostic,
  sanitizeModelLabel,
  type CallDiagnostic
} from './llmCallUsage';

const row = (callNumber: number, fields: Partial<CallDiagnostic> = {}): CallDiagnostic => ({
  callNumber,
  segmentId: 's',
  requestedModel: 'm',
  reportedModel: null,
  provider: 'openai',
  blockStart: callNumber - 1,
  blockEndExclusive: callNumber,
  status: 'completed',
  usageReported: true,
  usageAvailable: true,
  inputTokens: 100,
  outputTokens: 10,
  freshInputTokens: null,
  cacheReadTokens: 80,
  cacheWriteTokens: null,
  cacheDetail: 'complete',
  cacheReadAvailable: true,
  cacheWriteAvailable: false,
  durationMs: null,
  costUsd: 0.01,
  costSource: 'computed',
  ...fields
});
const text = { type: 'text' as const, text: 'x' };

it.each<[string, object, boolean]>([
  ['as it should be, with more than asked for', { _id: 'x' }, true],
  ['without a nullable field', { reportedModel: undefined }, false],
  ['with call 0', { callNumber: 0 }, false],
  ['of an unknown provider', { provider: 'other' }, false],
  ['with half a token', { inputTokens: 1.5 }, false],
  ['with an odd range', { blockStart: 2.5 }, true]
])('a row %s is taken: %s', (_, fields, isTaken) => {
  expect(parseCallDiagnostic({ ...row(1), ...fields }) !== null).toBe(isTaken);
});

it('completes what one row lacks by the other, and lets neither contradict', () => {
  const first = row(3, { outputTokens: null, usageReported: false, cacheDetail: 'unreported' });
  const second = row(3, { inputTokens: null, outputTokens: 20, cacheDetail: 'invalid' });
  expect(mergeCallDiagnostics(first, second)).toMatchObject({
    inputTokens: 100,
    outputTokens: 20,
    usageReported: true,
    cacheDetail: 'invalid'
  });
  expect(mergeCallDiagnostics(row(3, { inputTokens: 0 }), row(3))).toBeNull();
  expect(mergeCallDiagnostics(row(3), row(3, { blockEndExclusive: 9 }))).toBeNull();
});

it.each<[Partial<CallDiagnostic>, object, string]>([
  [{}, { cacheRead: 80, cacheWrite: 0, fresh: 20 }, 'exact'],
  [{ provider: 'anthropic' }, { cacheRead: 80, cacheWrite: null, fresh: null }, 'exact'],
  [
    { cacheWriteAvailable: true, cacheWriteTokens: 30 },
    { cacheRead: null, cacheWrite: null, fresh: null },
    'exact'
  ],
  [{ freshInputTokens: 25 }, { fresh: null }, 'exact'],
  [{ cacheDetail: 'invalid' }, { cacheRead: null, cacheWrite: null }, 'exact'],
  [{ usageReported: false }, { input: null, output: null }, 'unavailable'],
  [{ usageAvailable: false, outputTokens: null }, { input: 100, output: null }, 'lower-bound']
])('of a call with %j it knows %j', (fields, values, usageState) => {
  expect(callUsageValues(row(1, fields))).toMatchObject({ usageState, values });
});

describe('an answer', () => {
  const analyze = (rows: object[], blocks: object[] = [text, text], upCount: unknown = rows.length) =>
    analyzeCallUsage({ rows, blocks: blocks as never, upCount, pagesComplete: true });

  it('gives each visible block its call, and each call one place', () => {
    const blocks = [
      { type: 'thinking', text: ' ' },
      text,
      { type: 'tool_use', text: '', toolCallId: 't' },
      { type: 'tool_result', text: '1', toolCallId: 't' }
    ];
    const { entries, anchorByBlock, callByBlock } = analyze(
      [row(1, { blockStart: 0, blockEndExclusive: 3 }), row(2, { blockStart: 3, blockEndExclusive: 4 })],
      blocks
    );
    expect(entries.map(({ rangeState }) => rangeState)).toEqual(['anchored', 'no-visible-block']);
    expect([...anchorByBlock]).toEqual([[1, 1]]);
    expect([...callByBlock]).toEqual([
      [1, 1],
      [2, 1]
    ]);
  });

  it('leaves a block that two calls claim to neither', () => {
    const { entries } = analyze([
      row(1, { blockEndExclusive: 2 }),
      row(2),
      row(3, { blockStart: -1 }),
      row(4, { blockStart: 1, blockEndExclusive: 1 })
    ]);
    expect(entries.map(({ rangeState }) => rangeState)).toEqual([
      'overlapping',
      'overlapping',
      'invalid',
      'no-visible-block'
    ]);
  });

  it('sums what is known, and says whether that is all', () => {
    expect(analyze([row(1), row(2)]).totals).toMatchObject({
      coverageComplete: true,
      inputTokens: 200,
      costUsd: 0.02,
      costState: 'complete',
      cacheHitRatio: 0.8
    });
    expect(analyze([row(1), row(3)], undefined, '5').totals).toMatchObject({
      expectedCalls: 3,
      missingCalls: 1,
      costState: 'lower-bound'
    });
    expect(analyze([row(1), row(1, { inputTokens: 5 }), {}]).totals).toMatchObject({
      conflictingCalls: 1,
      malformedRows: 1,
      inputTokens: 0,
      costUsd: null
    });
    expect(analyze([]).totals).toMatchObject({
      expectedCalls: 0,
      costState: 'unavailable',
      cacheHitRatio: null
    });
  });
});

it.each([
  ['  abc\u200b  ', 'abc'],
  ['a\tb\n\nc', 'a b c'],
  ['x'.repeat(100), `${'x'.repeat(79)}…`],
  ['\u0007', null],
  [7, null]
])('the model %j is labelled %s', (label, shown) => expect(sanitizeModelLabel(label)).toBe(shown));
