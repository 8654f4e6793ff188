import {
  isoDate,
  PYTHON_RESULT_LIMITS,
  PythonVisualSchema,
  type Cell,
  type ChartSeries
} from '@halcyr/shared/python-visuals';

type Row = Record<string, unknown>;

const MIDNIGHT = /^\d{4}-\d\d-\d\dT00:00:00(\.0+)?(Z|\+00:?00)?$/;

export interface ChartWish {
  title: string;
  /** Column along the axis below. */
  x: string;
  /** Columns that are drawn, each as a series. */
  y: string[];
  type: ChartSeries['type'];
  xLabel?: string;
  yLabel?: string;
  /** A column whose values part the rows into colors. */
  colorBy?: string;
  isStacked?: boolean;
}

/** A number, as well where the database gave its digits as text to keep them exact. */
export function numberOf(value: unknown): number | null {
  const isNumeric = typeof value === 'number' || (typeof value === 'string' && /^-?\d+(\.\d+)?$/.test(value));
  return isNumeric && Number.isFinite(Number(value)) ? Number(value) : null;
}

/** A chart of rows that a database gave, not checked yet. */
export function drawChart(wish: ChartWish, records: Row[]): object {
  const { title, x, y, type, xLabel, yLabel, colorBy } = wish;
  const names = [...new Set([x, ...y, ...(colorBy ? [colorBy] : [])])];
  const columns = names.map((name) => ({ name, type: typeOf(records.map((row) => row[name])) }));
  // Databases give a month or a day as the moment at which it begins.
  const days = new Set(
    columns
      .filter(({ name, type }) => type === 'date' && records.every((row) => MIDNIGHT.test(String(row[name]))))
      .map(({ name }) => name)
  );
  const cell = (row: Row, { name, type }: (typeof columns)[number]) =>
    days.has(name) ? String(row[name]).slice(0, 10) : cellOf(row[name], type);
  return {
    kind: 'chart',
    title,
    xAxis: x,
    ...(xLabel && { xAxisLabel: xLabel }),
    ...(yLabel && { yAxisLabel: yLabel }),
    ...(colorBy && { colorBy }),
    series: y.map((key) => ({
      key,
      type,
      label: key.replaceAll('_', ' '),
      ...(wish.isStacked && type !== 'scatter' && { stack: 'all' })
    })),
    columns,
    data: records.map((row) => Object.fromEntries(columns.map((column) => [column.name, cell(row, column)])))
  };
}

function typeOf(values: unknown[]): 'number' | 'boolean' | 'date' | 'string' {
  const known = values.filter((value) => value !== null && value !== undefined);
  if (known.length === 0 || known.every((value) => numberOf(value) !== null)) return 'number';
  if (known.every((value) => typeof value === 'boolean')) return 'boolean';
  return known.every((value) => typeof value === 'string' && isoDate(value)) ? 'date' : 'string';
}

function cellOf(value: unknown, type: ReturnType<typeof typeOf>): Cell {
  if (value === null || value === undefined) return null;
  if (type === 'number') return numberOf(value);
  if (type === 'boolean') return value as boolean;
  return (typeof value === 'string' ? value : JSON.stringify(value)).slice(
    0,
    PYTHON_RESULT_LIMITS.cellStringMax
  );
}

/** The result of an analysis that shows these charts and key figures, or what is wrong with one of them. */
export function showVisuals(visuals: object[]): { ok: true; visuals: object[] } | { error: string } {
  const { visualsMax } = PYTHON_RESULT_LIMITS;
  if (visuals.length > visualsMax) return { error: `At most ${visualsMax} can be shown at once.` };
  const checked = visuals.map((visual) => PythonVisualSchema.safeParse(visual));
  const faults = checked.flatMap(({ error }, index) =>
    error ? `${(visuals[index] as { title?: string }).title}: ${error.issues[0].message}` : []
  );
  if (faults.length > 0) return { error: faults.join('\n') };
  return { ok: true, visuals: checked.map(({ data }) => data!) };
}
