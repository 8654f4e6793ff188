import * as z from 'zod';

/** The caps of everything that a Python analysis gives back. */
export const PYTHON_RESULT_LIMITS = {
  titleMax: 200,
  nameMax: 128,
  cellStringMax: 1000,
  paragraphMax: 4000,
  decimalsMax: 6,
  seriesMax: 10,
  chartRowsMax: 1000,
  colorGroupsMax: 12,
  visualsMax: 5,
  textParagraphsMax: 20,
  tableRowsMax: 15,
  tableColumnsMax: 10,
  sectionsMax: 24,
  denseSectionsMax: 12,
  leadMax: 8,
  metaLinesMax: 6,
  reportChartBytesMax: 102_400
} as const;

const LIMITS = PYTHON_RESULT_LIMITS;

/** Names that mean something to every JavaScript object. */
export const UNSAFE_KEYS: readonly string[] = ['__proto__', 'constructor', 'prototype'];

const encoder = new TextEncoder();
export const utf8Bytes = (text: string): number => encoder.encode(text).length;

const MOMENT = /^(\d{4})-(\d\d)-(\d\d)(?:T(\d\d):(\d\d):(\d\d)(?:\.(\d+))?(?:Z|[+-](\d\d):?(\d\d))?)?$/;

/** A day or a moment that exists; 24:00:00 is the end of its day. */
export function isoDate(text: string): boolean {
  const parts = MOMENT.exec(text);
  if (!parts) return false;
  const [year, month, day, hours, minutes, seconds, fraction, offsetHours, offsetMinutes] = parts
    .slice(1)
    .map((part) => Number(part ?? 0));
  const isLeapYear = (year % 4 === 0 && year % 100 !== 0) || year % 400 === 0;
  const days = [31, isLeapYear ? 29 : 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31][month - 1] ?? 0;
  const isEndOfDay = hours === 24 && minutes + seconds + fraction === 0;
  return (
    year > 0 &&
    day >= 1 &&
    day <= days &&
    (hours < 24 || isEndOfDay) &&
    Math.max(minutes, seconds, offsetMinutes) < 60 &&
    offsetHours < 24
  );
}

const text = (min: number, max: number) => z.string().min(min).max(max);
export const title = text(1, LIMITS.titleMax);
export const label = text(0, LIMITS.titleMax);
export const decimals = z.int().min(0).max(LIMITS.decimalsMax);
export const currency = z.string().regex(/^[A-Z]{3}$/);

export const safeName = text(1, LIMITS.nameMax).refine((name) => !UNSAFE_KEYS.includes(name), 'unsafe name');

const isSafeNumber = (value: unknown): value is number =>
  typeof value === 'number' && Number.isFinite(value) && Math.abs(value) <= Number.MAX_SAFE_INTEGER;
export const finiteSafeNumber = z.custom<number>(isSafeNumber, 'not a safe number');

export type Cell = string | number | boolean | null;

const isCell = (value: unknown): value is Cell =>
  value === null ||
  typeof value === 'boolean' ||
  isSafeNumber(value) ||
  (typeof value === 'string' && value.length <= LIMITS.cellStringMax);
export const cell = z.custom<Cell>(isCell, 'not a cell');

export const seriesSchema = z
  .strictObject({
    key: safeName,
    type: z.enum(['bar', 'line', 'scatter']),
    label: label.optional(),
    stack: label.optional()
  })
  .refine(({ type, stack }) => type !== 'scatter' || stack === undefined, 'points cannot be stacked');

export const columnSchema = z.strictObject({
  name: safeName,
  type: z.enum(['number', 'string', 'boolean', 'date'])
});
type Column = z.infer<typeof columnSchema>;

/** Checked by hand: `z.record` drops a key named `__proto__` unseen, and is slow on a thousand rows. */
const row = z.unknown().transform((value, context): Record<string, Cell> => {
  const isPlain = typeof value === 'object' && value !== null && !Array.isArray(value);
  const cells = isPlain ? Object.entries(value) : [];
  if (isPlain && cells.every(([, content]) => isCell(content))) return Object.fromEntries(cells);
  context.addIssue({ code: 'custom', message: 'not a row of cells' });
  return z.NEVER;
});

/** There may be any number: the first fault ends the search. */
const columnList = z
  .array(z.unknown())
  .min(1)
  .transform((list, context): Column[] => {
    const columns: Column[] = [];
    for (const [index, column] of list.entries()) {
      const { data, error } = columnSchema.safeParse(column);
      if (error) {
        context.addIssue({ code: 'custom', message: error.issues[0].message, path: [index] });
        return z.NEVER;
      }
      columns.push(data);
    }
    return columns;
  });

function fits(content: Cell | undefined, type: Column['type'] | undefined): boolean {
  if (content === null) return true;
  return typeof content === (type === 'number' || type === 'boolean' ? type : 'string');
}

export const ChartVisualSchema = z
  .strictObject({
    kind: z.literal('chart'),
    title,
    xAxis: safeName,
    xAxisLabel: label.optional(),
    yAxisLabel: label.optional(),
    colorBy: safeName.optional(),
    series: z.array(seriesSchema).min(1).max(LIMITS.seriesMax),
    columns: columnList,
    // Counted before any is looked at.
    data: z.array(z.unknown()).max(LIMITS.chartRowsMax).pipe(z.array(row))
  })
  .superRefine(({ xAxis, colorBy, series, columns, data }, context) => {
    let isBroken = false;
    const report = (message: string, ...path: (string | number)[]) => {
      isBroken = true;
      context.addIssue({ code: 'custom', message, path });
    };
    const types = new Map(columns.map(({ name, type }) => [name, type]));
    const plotted = new Set(series.map(({ key }) => key));
    if (types.size < columns.length) report('duplicate columns');
    for (const name of [xAxis, ...series.map(({ key }) => key), ...(colorBy === undefined ? [] : [colorBy])])
      if (!types.has(name)) report('referenced column missing');
    for (const { name, type } of columns) {
      if (name === xAxis && type === 'boolean') report('x axis must be number, string or date');
      if (plotted.has(name) && type !== 'number') report('series columns must be numeric');
    }
    for (const [index, cells] of data.entries()) {
      // One row's faults tell enough; a hostile chart has millions.
      if (isBroken) return;
      const keys = Object.keys(cells);
      if (keys.length !== columns.length || columns.some(({ name }) => !Object.hasOwn(cells, name)))
        report('row shape mismatch', 'data', index);
      for (const key of keys) {
        const [content, type] = [cells[key], types.get(key)];
        if (!type) report('unknown cell', 'data', index, key);
        if (!fits(content, type)) report('column type mismatch', 'data', index, key);
        else if (type === 'date' && content !== null && !isoDate(content as string))
          report('invalid ISO date', 'data', index, key);
      }
    }
    if (colorBy === undefined) return;
    const groups = new Set(data.map((cells) => JSON.stringify(cells[colorBy])));
    if (groups.size > LIMITS.colorGroupsMax) report('too many color groups');
  });

export const comparisonSchema = z.strictObject({
  value: finiteSafeNumber.nullable(),
  format: z.enum(['number', 'percent']),
  decimals,
  label,
  sentiment: z.enum(['positive', 'negative', 'neutral']).default('neutral')
});

export const KPIVisualSchema = z
  .strictObject({
    kind: z.literal('kpi'),
    title,
    value: finiteSafeNumber.nullable(),
    format: z.enum(['number', 'currency', 'percent']),
    decimals: decimals.default(2),
    currency: currency.optional(),
    comparison: comparisonSchema.optional()
  })
  .refine(
    (kpi) => (kpi.format === 'currency') === (kpi.currency !== undefined),
    'a currency belongs to an amount, and only to one'
  );

export const PythonVisualSchema = z.discriminatedUnion('kind', [ChartVisualSchema, KPIVisualSchema]);

/** What an analysis hands over; its items are checked one by one. */
export const PythonVisualsEnvelopeSchema = z.strictObject({
  version: z.literal(1),
  items: z.array(z.unknown()).max(LIMITS.visualsMax)
});

export type ChartVisual = z.infer<typeof ChartVisualSchema>;
export type ChartSeries = z.infer<typeof seriesSchema>;
export type KPIVisual = z.infer<typeof KPIVisualSchema>;
export type PythonVisual = z.infer<typeof PythonVisualSchema>;
