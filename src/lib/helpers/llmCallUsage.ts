import type { LlmMessageCall } from '@halcyr/shared/dataService';
import type { MessageBlock } from '$lib/types/chat';
import { isRecord } from '$lib/utils/json';

/**
 * What each model call of an answer used, for staff. What isn't known is null, never zero; rows that contradict
 * each other say nothing at all.
 */

export type CallDiagnostic = Omit<LlmMessageCall, '_id' | '_creationTime' | 'messageId'>;

const PROVIDERS = ['anthropic', 'openai', 'openrouter', 'google'];
/** They never report what they write into their cache, and charge nothing for it. */
const NO_CACHE_WRITE_PROVIDERS = ['openai', 'google'];
const STATUSES = ['completed', 'failed'];
const CACHE_DETAILS = ['complete', 'partial', 'unreported', 'invalid'];
const COST_SOURCES = ['computed', 'provider-reported'];
const CACHE_DETAIL_RANK = { unreported: 0, invalid: 1, partial: 2, complete: 3 };
const MODEL_LABEL_MAX = 80;

const IDENTITY_FIELDS = [
  'segmentId',
  'requestedModel',
  'provider',
  'blockStart',
  'blockEndExclusive',
  'status'
] as const;
const ENRICHABLE_FIELDS = [
  'reportedModel',
  'inputTokens',
  'outputTokens',
  'freshInputTokens',
  'cacheReadTokens',
  'cacheWriteTokens',
  'durationMs',
  'costUsd',
  'costSource'
] as const;
const MONOTONIC_FLAGS = [
  'usageReported',
  'usageAvailable',
  'cacheReadAvailable',
  'cacheWriteAvailable'
] as const;

const isCount = (value: unknown): value is number => Number.isSafeInteger(value) && Number(value) >= 0;
const isNullableCount = (value: unknown) => value === null || isCount(value);
const isNullableCost = (value: unknown) =>
  value === null || (typeof value === 'number' && Number.isFinite(value) && value >= 0);
const isText = (value: unknown) => typeof value === 'string';
const isFlag = (value: unknown) => typeof value === 'boolean';
const isNumber = (value: unknown) => typeof value === 'number';
const oneOf = (values: string[]) => (value: unknown) => values.includes(value as string);

const FIELDS: Record<keyof CallDiagnostic, (value: unknown) => boolean> = {
  callNumber: (value) => isCount(value) && value >= 1,
  segmentId: isText,
  requestedModel: isText,
  reportedModel: (value) => value === null || isText(value),
  provider: oneOf(PROVIDERS),
  blockStart: isNumber,
  blockEndExclusive: isNumber,
  status: oneOf(STATUSES),
  usageReported: isFlag,
  usageAvailable: isFlag,
  inputTokens: isNullableCount,
  outputTokens: isNullableCount,
  freshInputTokens: isNullableCount,
  cacheReadTokens: isNullableCount,
  cacheWriteTokens: isNullableCount,
  cacheDetail: oneOf(CACHE_DETAILS),
  cacheReadAvailable: isFlag,
  cacheWriteAvailable: isFlag,
  durationMs: isNullableCount,
  costUsd: isNullableCost,
  costSource: (value) => value === null || oneOf(COST_SOURCES)(value)
};

/** Null for a row that breaks any rule: none is trusted in part. */
export function parseCallDiagnostic(row: unknown): CallDiagnostic | null {
  if (!isRecord(row)) return null;
  const fields = Object.entries(FIELDS);
  if (!fields.every(([name, isValid]) => isValid(row[name]))) return null;
  return Object.fromEntries(fields.map(([name]) => [name, row[name]])) as unknown as CallDiagnostic;
}

/** What two rows of one call tell together; null when they contradict each other. */
export function mergeCallDiagnostics(a: CallDiagnostic, b: CallDiagnostic): CallDiagnostic | null {
  if (IDENTITY_FIELDS.some((field) => a[field] !== b[field])) return null;
  if (ENRICHABLE_FIELDS.some((field) => a[field] !== null && b[field] !== null && a[field] !== b[field]))
    return null;
  return {
    ...a,
    ...Object.fromEntries(ENRICHABLE_FIELDS.map((field) => [field, a[field] ?? b[field]])),
    ...Object.fromEntries(MONOTONIC_FLAGS.map((flag) => [flag, a[flag] || b[flag]])),
    cacheDetail:
      CACHE_DETAIL_RANK[b.cacheDetail] > CACHE_DETAIL_RANK[a.cacheDetail] ? b.cacheDetail : a.cacheDetail
  };
}

export interface CallUsageValues {
  /** Input and output are exact. */
  usageKnown: boolean;
  usageState: 'exact' | 'lower-bound' | 'unavailable';
  values: Record<'input' | 'output' | 'cacheRead' | 'cacheWrite' | 'fresh' | 'costUsd', number | null>;
}

export function callUsageValues(call: CallDiagnostic): CallUsageValues {
  const input = call.usageReported ? call.inputTokens : null;
  const output = call.usageReported ? call.outputTokens : null;
  const usageKnown = call.usageAvailable && input !== null && output !== null;

  let cacheRead: number | null = null;
  let cacheWrite: number | null = null;
  if (call.usageReported && call.cacheDetail !== 'invalid') {
    if (call.cacheReadAvailable) cacheRead = call.cacheReadTokens;
    if (call.cacheWriteAvailable) cacheWrite = call.cacheWriteTokens;
    else if (cacheRead !== null && NO_CACHE_WRITE_PROVIDERS.includes(call.provider)) cacheWrite = 0;
    if (usageKnown && (cacheRead ?? 0) + (cacheWrite ?? 0) > input) cacheRead = cacheWrite = null;
  }
  const derived =
    usageKnown && cacheRead !== null && cacheWrite !== null ? input - cacheRead - cacheWrite : null;
  const fresh = [null, derived].includes(call.freshInputTokens) ? derived : null;

  return {
    usageKnown,
    usageState: usageKnown ? 'exact' : input !== null || output !== null ? 'lower-bound' : 'unavailable',
    values: { input, output, cacheRead, cacheWrite, fresh, costUsd: call.costUsd }
  };
}

/** Whether a block shows anything. */
export function isVisibleUsageBlock(
  { type, text, toolCallId }: Pick<MessageBlock, 'type' | 'text' | 'toolCallId'>,
  toolUseIds: ReadonlySet<string>
): boolean {
  switch (type) {
    case 'thinking':
    case 'text':
      return text.trim() !== '';
    case 'tool_use':
      return true;
    case 'tool_result':
      return !toolCallId || !toolUseIds.has(toolCallId);
    default:
      return false;
  }
}

export interface CallUsageEntry extends CallUsageValues {
  callNumber: number;
  call: CallDiagnostic;
  conflict: boolean;
  rangeState: 'conflict' | 'invalid' | 'overlapping' | 'anchored' | 'no-visible-block';
  anchorIndex: number | null;
  /** The blocks that show what the call wrote. */
  blockIndices: number[];
}

export interface CallUsageAnalysis {
  entries: CallUsageEntry[];
  /** The block beside which a call's usage is shown, and its call number. */
  anchorByBlock: Map<number, number>;
  callByBlock: Map<number, number>;
  totals: ReturnType<typeof totalsOf>;
}

export interface CallUsageInput {
  rows: unknown[];
  blocks: Pick<MessageBlock, 'type' | 'text' | 'toolCallId'>[];
  upCount: unknown;
  pagesComplete: boolean;
}

interface Group {
  call: CallDiagnostic;
  variants: CallDiagnostic[];
  conflict: boolean;
}

const UNKNOWN: CallUsageValues = {
  usageKnown: false,
  usageState: 'unavailable',
  values: { input: null, output: null, cacheRead: null, cacheWrite: null, fresh: null, costUsd: null }
};

function groupRows(rows: unknown[]): { groups: Map<number, Group>; malformedRows: number } {
  const groups = new Map<number, Group>();
  let malformedRows = 0;
  for (const row of rows) {
    const call = parseCallDiagnostic(row);
    if (!call) {
      malformedRows++;
      continue;
    }
    const group = groups.get(call.callNumber);
    if (!group) {
      groups.set(call.callNumber, { call, variants: [call], conflict: false });
      continue;
    }
    group.variants.push(call);
    if (group.conflict) continue;
    const merged = mergeCallDiagnostics(group.call, call);
    if (merged) group.call = merged;
    else group.conflict = true;
  }
  return { groups, malformedRows };
}

export function analyzeCallUsage({
  rows,
  blocks,
  upCount,
  pagesComplete
}: CallUsageInput): CallUsageAnalysis {
  const { groups, malformedRows } = groupRows(rows);
  const toolUseIds = new Set(
    blocks.flatMap(({ type, toolCallId }) => (type === 'tool_use' && toolCallId ? [toolCallId] : []))
  );
  const isValid = ({ blockStart, blockEndExclusive }: CallDiagnostic) =>
    isCount(blockStart) &&
    isCount(blockEndExclusive) &&
    blockStart <= blockEndExclusive &&
    blockEndExclusive <= blocks.length;
  const claims = [...groups.values()]
    .flatMap(({ variants }) => variants)
    .filter((call) => isValid(call) && call.blockEndExclusive > call.blockStart);
  const isContested = (call: CallDiagnostic) =>
    call.blockEndExclusive > call.blockStart &&
    claims.some(
      (other) =>
        other.callNumber !== call.callNumber &&
        other.blockStart < call.blockEndExclusive &&
        call.blockStart < other.blockEndExclusive
    );

  const anchorByBlock = new Map<number, number>();
  const callByBlock = new Map<number, number>();
  const entries = [...groups]
    .sort(([a], [b]) => a - b)
    .map(([callNumber, { call, conflict }]): CallUsageEntry => {
      const visible: number[] = [];
      if (!conflict && isValid(call))
        for (let index = call.blockStart; index < call.blockEndExclusive; index++)
          if (isVisibleUsageBlock(blocks[index], toolUseIds)) visible.push(index);
      const rangeState = conflict
        ? 'conflict'
        : !isValid(call)
          ? 'invalid'
          : isContested(call)
            ? 'overlapping'
            : visible.length > 0
              ? 'anchored'
              : 'no-visible-block';
      const blockIndices = rangeState === 'anchored' ? visible : [];
      if (blockIndices.length > 0) anchorByBlock.set(blockIndices[0], callNumber);
      for (const index of blockIndices) callByBlock.set(index, callNumber);
      return {
        callNumber,
        call,
        conflict,
        rangeState,
        anchorIndex: blockIndices[0] ?? null,
        blockIndices,
        ...(conflict ? UNKNOWN : callUsageValues(call))
      };
    });
  return {
    entries,
    anchorByBlock,
    callByBlock,
    totals: totalsOf(entries, { malformedRows, upCount, pagesComplete })
  };
}

type Value = keyof CallUsageValues['values'];

/** How many of the entries know a value, and its sum over them. */
function sumOf(entries: CallUsageEntry[], value: Value): { calls: number; sum: number } {
  const known = entries.flatMap(({ values }) => values[value] ?? []);
  return { calls: known.length, sum: known.reduce((total, each) => total + each, 0) };
}

function totalsOf(
  entries: CallUsageEntry[],
  {
    malformedRows,
    upCount,
    pagesComplete
  }: { malformedRows: number; upCount: unknown; pagesComplete: boolean }
) {
  const trusted = entries.filter(({ conflict }) => !conflict);
  const usable = trusted.filter(({ usageKnown }) => usageKnown);
  const expectedCalls = Math.max(isCount(upCount) ? upCount : 0, entries.at(-1)?.callNumber ?? 0);
  const missingCalls = expectedCalls - entries.length;
  const conflictingCalls = entries.length - trusted.length;
  const coverageComplete =
    pagesComplete && expectedCalls > 0 && missingCalls + conflictingCalls + malformedRows === 0;
  const isComplete = (calls: number) => coverageComplete && calls === expectedCalls;

  const input = sumOf(trusted, 'input');
  const output = sumOf(trusted, 'output');
  const cacheRead = sumOf(trusted, 'cacheRead');
  const cacheWrite = sumOf(trusted, 'cacheWrite');
  const fresh = sumOf(usable, 'fresh');
  const cost = sumOf(trusted, 'costUsd');
  const hits = usable.filter(({ values }) => values.cacheRead !== null);
  const hitInput = sumOf(hits, 'input').sum;
  const tokensComplete = isComplete(usable.length);
  const priced = trusted.filter(({ values }) => values.costUsd !== null);

  return {
    expectedCalls,
    recordedCalls: entries.length,
    missingCalls,
    conflictingCalls,
    malformedRows,
    pagesComplete,
    coverageComplete,
    usageCalls: usable.length,
    partialUsageCalls: trusted.filter(({ usageState }) => usageState === 'lower-bound').length,
    inputCalls: input.calls,
    inputTokens: input.sum,
    outputCalls: output.calls,
    outputTokens: output.sum,
    tokensComplete,
    cacheReadCalls: cacheRead.calls,
    cacheReadTokens: cacheRead.sum,
    cacheReadComplete: isComplete(cacheRead.calls),
    cacheWriteCalls: cacheWrite.calls,
    cacheWriteTokens: cacheWrite.sum,
    cacheWriteComplete: isComplete(cacheWrite.calls),
    cacheHitCalls: hits.length,
    cacheHitRatio: hitInput === 0 ? null : sumOf(hits, 'cacheRead').sum / hitInput,
    cacheHitComplete: isComplete(hits.length),
    freshCalls: fresh.calls,
    freshInputTokens: fresh.sum,
    freshComplete: tokensComplete && fresh.calls === expectedCalls,
    pricedCalls: cost.calls,
    costUsd: cost.calls > 0 ? cost.sum : null,
    costState:
      isComplete(cost.calls) && priced.every(({ usageKnown }) => usageKnown)
        ? ('complete' as const)
        : cost.calls > 0
          ? ('lower-bound' as const)
          : ('unavailable' as const)
  };
}

/** Signs that are not seen, or turn the reading direction of what stands around them. */
const UNSEEN = /[\u0000-\u001f\u007f-\u009f\u200b-\u200f\u202a-\u202e\u2066-\u2069\ufeff]/g; // eslint-disable-line no-control-regex

/** A model's name as it may stand on the screen; null when there is nothing to show. */
export function sanitizeModelLabel(label: unknown): string | null {
  if (typeof label !== 'string') return null;
  const text = label.replace(/\s+/g, ' ').replace(UNSEEN, '').trim();
  if (text.length <= MODEL_LABEL_MAX) return text || null;
  return `${text.slice(0, MODEL_LABEL_MAX - 1)}…`;
}

export const callModelLabel = (
  { requestedModel }: Pick<CallDiagnostic, 'requestedModel'>,
  displayName: (modelId: string) => string
): string | null => sanitizeModelLabel(displayName(requestedModel)) ?? sanitizeModelLabel(requestedModel);
