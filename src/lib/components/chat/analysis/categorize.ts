import { formatInteger, formatPercent } from '$lib/format';
import { isRecord } from '$lib/utils/json';
import { m } from '$messages';

/** Below it the tool itself isn't sure of a label. */
export const CATEGORIZE_LOW_CONFIDENCE = 0.6;

export interface CategorizeView {
  rows: number;
  sourceRows: number | null;
  sourceExtractId: string | null;
  /** Null for the full row. */
  contextColumns: string[] | null;
  labels: { label: string; description: string }[];
  distinctValues: number | null;
  durationMs: number | null;
  counts: { label: string; count: number; share: number }[];
  lowConfidenceRows: number;
  undecidedRows: number;
  decisionCalls: number | null;
  /** US dollars. */
  decisionCost: number | null;
}

const countOf = (value: unknown): number | null =>
  typeof value === 'number' && Number.isFinite(value) && value >= 0 ? value : null;
const textOf = (value: unknown): string | null => (typeof value === 'string' ? value : null);
const shareOf = (count: number, total: number): number => (total === 0 ? 0 : count / total);

function parseLabels(labels: unknown): CategorizeView['labels'] {
  const parsed = Object.entries(isRecord(labels) ? labels : {}).flatMap(([label, description]) =>
    typeof description === 'string' ? { label, description } : []
  );
  if (parsed.length > 0 && !parsed.some(({ label }) => label === 'other'))
    parsed.push({ label: 'other', description: m.chat_categorize_other_description() });
  return parsed;
}

function parseColumns(columns: unknown): string[] | null {
  return Array.isArray(columns) && columns.every((column) => typeof column === 'string') ? columns : null;
}

function parseCounts(counts: unknown, total: number): CategorizeView['counts'] {
  return Object.entries(isRecord(counts) ? counts : {})
    .flatMap(([label, value]) => {
      const count = countOf(value);
      return count ? { label, count, share: shareOf(count, total) } : [];
    })
    .sort((a, b) => b.count - a.count || a.label.localeCompare(b.label));
}

/** Null for what is no finished categorization. Older results lack what the tool's input still tells. */
export function parseCategorizeResult(parsed: unknown, input: unknown): CategorizeView | null {
  if (!isRecord(parsed) || parsed.ok !== true) return null;
  const rows = countOf(parsed.rowCount) ?? countOf(parsed.rows);
  if (rows === null) return null;
  const asked = isRecord(input) ? input : {};
  const askedColumn = typeof asked.column === 'string' ? [asked.column] : null;
  const sourceRows = countOf(parsed.sourceRowCount);
  return {
    rows,
    sourceRows,
    sourceExtractId: textOf(parsed.sourceExtractId ?? asked.input_extract_id),
    contextColumns: parseColumns(parsed.contextColumns ?? asked.columns ?? askedColumn),
    labels: parseLabels(parsed.labels ?? asked.labels),
    distinctValues: countOf(parsed.distinctValues),
    durationMs: countOf(parsed.durationMs),
    counts: parseCounts(parsed.counts, sourceRows ?? rows),
    lowConfidenceRows: countOf(parsed.lowConfidenceRows) ?? 0,
    undecidedRows: countOf(parsed.undecidedRows) ?? 0,
    decisionCalls: countOf(parsed.decisionCalls),
    decisionCost: countOf(parsed.decisionCost)
  };
}

export const summarizeCategorize = ({ rows, counts, lowConfidenceRows }: CategorizeView): string =>
  m.chat_categorize_summary({
    rows: formatInteger(rows),
    categories: formatInteger(counts.length),
    low: formatInteger(lowConfidenceRows)
  });

export interface CountRow {
  label: string;
  count: number;
  share: number;
  /** No label of the tool's. */
  muted: boolean;
}

/** Every row of the source table is in one of these. */
export function countRows({ rows, sourceRows, counts, undecidedRows }: CategorizeView): CountRow[] {
  const total = sourceRows ?? rows;
  const rest = (label: string, count: number): CountRow[] =>
    count > 0 ? [{ label, count, share: shareOf(count, total), muted: true }] : [];
  return [
    ...counts.map((row) => ({ ...row, muted: false })),
    ...rest(m.chat_categorize_unlabelled_label(), undecidedRows),
    ...rest(m.chat_categorize_not_selected(), total - rows)
  ];
}

export const lowConfidenceText = (count: number): string =>
  m.chat_categorize_low_confidence({
    count: formatInteger(count),
    threshold: formatPercent(CATEGORIZE_LOW_CONFIDENCE)
  });
