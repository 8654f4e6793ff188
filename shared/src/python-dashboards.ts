import * as z from 'zod';
import { EXTRACT_COLUMN_TYPES } from './extracts.ts';
import {
  ChartVisualSchema,
  currency,
  decimals,
  KPIVisualSchema,
  label,
  PYTHON_RESULT_LIMITS,
  safeName,
  title,
  UNSAFE_KEYS,
  utf8Bytes,
  type ChartVisual,
  type KPIVisual
} from './python-visuals.ts';

/** The caps of a dashboard; those of the layout count every level of it. */
export const PYTHON_DASHBOARD_LIMITS = {
  dashboardsMax: 1,
  tabsMax: 8,
  nestedTabLevelsMax: 1,
  gridsMax: 24,
  boxesMax: 24,
  sectionsMax: 24,
  chartsMax: 4,
  tableFilesMax: 10,
  outputFilesMax: 10,
  bytesMax: 32_768,
  runBytesMax: 32_768,
  messageBytesMax: 131_072,
  columnFormatsMax: 128,
  columnFormatsBytesMax: 16_384
} as const;

const LIMITS = PYTHON_DASHBOARD_LIMITS;

/** The most that one table section grows by when its table is stored as an extract. */
export const TABLE_IDENTITY_BYTES_MAX = 15 + PYTHON_RESULT_LIMITS.nameMax;
export const PERSISTED_BYTES_MAX = LIMITS.bytesMax + LIMITS.tableFilesMax * TABLE_IDENTITY_BYTES_MAX;

const DEPTH_MAX = 20;

export const DASHBOARD_ERROR_CODES = [
  'dashboard_invalid',
  'dashboard_too_large',
  'dashboard_run_budget_exceeded',
  'dashboard_message_budget_exceeded'
] as const;
export type DashboardErrorCode = (typeof DASHBOARD_ERROR_CODES)[number];

export const DASHBOARD_TABLE_ERROR_CODES = [
  'table_unavailable',
  'table_registration_failed',
  'table_copy_failed'
] as const;

type InputError = Extract<DashboardErrorCode, 'dashboard_invalid' | 'dashboard_too_large'>;

/** The refusal of a value that is being looked at. */
class Refused extends Error {
  constructor(readonly code: InputError) {
    super(code);
  }
}

const invalid = () => new Refused('dashboard_invalid');
const tooLarge = () => new Refused('dashboard_too_large');

/** The bytes that a plain value takes as JSON text. */
function scalarBytes(value: unknown, budget: number): number {
  if (typeof value === 'string') {
    if (value.length > budget || utf8Bytes(value) > budget) throw tooLarge();
    return utf8Bytes(JSON.stringify(value));
  }
  if (typeof value === 'number' && !Number.isFinite(value)) throw invalid();
  return JSON.stringify(value).length;
}

function isScalar(value: unknown): boolean {
  return value === null || ['string', 'number', 'boolean'].includes(typeof value);
}

/** The values inside a list or a plain object, and the bytes that its own signs and keys take. */
function open(value: unknown, budget: number, waiting: number): { members: unknown[]; bytes: number } {
  if (typeof value !== 'object' || value === null) throw invalid();
  const isList = Array.isArray(value);
  if (!isList && ![Object.prototype, null].includes(Object.getPrototypeOf(value))) throw invalid();
  const keys = Object.keys(value);
  const count = isList ? value.length : keys.length;
  if (count > budget || waiting + count > budget) throw tooLarge();
  // A list with holes, or with names beside its places.
  if (isList && keys.length !== count) throw invalid();

  const members: unknown[] = [];
  let bytes = 0;
  for (const key of keys) {
    if (UNSAFE_KEYS.includes(key)) throw invalid();
    if (key.length > budget) throw tooLarge();
    const descriptor = Object.getOwnPropertyDescriptor(value, key);
    if (!descriptor || !('value' in descriptor)) throw invalid();
    if (!isList && descriptor.value === undefined) continue;
    if (!isList) bytes += utf8Bytes(JSON.stringify(key)) + 1;
    members.push(descriptor.value);
  }
  return { members, bytes: bytes + 2 + Math.max(0, members.length - 1) };
}

/**
 * Whether a value is worth being looked at by the rules: anything may stand there, and the cost of refusing it is
 * bounded by the budget.
 */
export function inputError(value: unknown, budget: number = LIMITS.bytesMax): InputError | undefined {
  const stack = [{ value, depth: 0 }];
  let bytes = 0;
  let nodes = 0;
  try {
    while (stack.length > 0) {
      const entry = stack.pop()!;
      if (++nodes > budget || entry.depth > DEPTH_MAX) throw invalid();
      if (isScalar(entry.value)) bytes += scalarBytes(entry.value, budget);
      else {
        const opened = open(entry.value, budget, stack.length);
        bytes += opened.bytes;
        for (const member of opened.members) stack.push({ value: member, depth: entry.depth + 1 });
      }
      if (bytes > budget) throw tooLarge();
    }
    return undefined;
  } catch (error) {
    return error instanceof Refused ? error.code : 'dashboard_invalid';
  }
}

export const boundedInput = (budget: number) =>
  z.unknown().superRefine((value, context) => {
    const code = inputError(value, budget);
    if (code) context.addIssue({ code: 'custom', message: code });
  });

const id = safeName.regex(/^[\w-]+$/);
const fig = z.int().min(1).max(Number.MAX_SAFE_INTEGER);
const filename = z.string().regex(/^[\w-]+\.parquet$/);
const rowCount = z.int().min(0).max(Number.MAX_SAFE_INTEGER);
const span = z.int().min(1).max(4);

const columns = z
  .array(z.strictObject({ key: safeName, type: z.enum(EXTRACT_COLUMN_TYPES) }))
  .min(1)
  .refine((list) => new Set(list.map(({ key }) => key)).size === list.length, 'duplicate columns');

const columnFormat = z
  .strictObject({
    format: z.enum(['number', 'currency', 'percent', 'text']),
    decimals: decimals.optional(),
    currency: currency.optional(),
    prefix: label.optional(),
    suffix: label.optional()
  })
  .refine(
    (format) => (format.format === 'currency') === (format.currency !== undefined),
    'a currency belongs to an amount, and only to one'
  );

/** Checked as a plain object first: a record's schema drops a key named `__proto__` unseen. */
export const DashboardColumnFormatsSchema = z
  .custom<object>((value) => {
    if (typeof value !== 'object' || value === null || Array.isArray(value)) return false;
    const keys = Object.keys(value);
    return (
      keys.length <= LIMITS.columnFormatsMax &&
      !keys.some((key) => UNSAFE_KEYS.includes(key)) &&
      utf8Bytes(JSON.stringify(value)) <= LIMITS.columnFormatsBytesMax
    );
  }, 'not a set of column formats')
  .pipe(z.record(safeName, columnFormat));
export type DashboardColumnFormats = z.infer<typeof DashboardColumnFormatsSchema>;

const tableFields = {
  fig,
  kind: z.literal('table'),
  title: title.optional(),
  filename,
  columnFormats: DashboardColumnFormatsSchema.optional()
};

const found = { columns, rowCount };
const perhapsFound = { columns: columns.optional(), rowCount: rowCount.optional() };

/** A table as the analysis names it, as the sandbox checked it, and as it is stored. */
const authorTable = z.strictObject(tableFields);
const runTable = z.union([
  z.strictObject({ ...tableFields, ...found }),
  z.strictObject({ ...tableFields, ...perhapsFound, tableError: z.literal('table_unavailable') })
]);
export const DashboardTableSectionSchema = z.union([
  z.strictObject({ ...tableFields, ...found, extractId: id }),
  z.strictObject({ ...tableFields, ...perhapsFound, tableError: z.enum(DASHBOARD_TABLE_ERROR_CODES) })
]);

const chartSection = z.strictObject({ fig, kind: z.literal('chart'), item: ChartVisualSchema });
const kpiSection = z.strictObject({ fig, kind: z.literal('kpi'), item: KPIVisualSchema });

const figuresBox = z.strictObject({ id, span, figs: z.array(fig).min(1).max(LIMITS.sectionsMax) });
const listOf = <Schema extends z.ZodType>(schema: Schema, max: number) => z.array(schema).min(1).max(max);
const gridOf = <Box extends z.ZodType>(box: Box) =>
  z.strictObject({ id, boxes: listOf(box, LIMITS.boxesMax) });
const tabOf = <Grid extends z.ZodType>(grid: Grid) =>
  z.strictObject({ id, label: title, grids: listOf(grid, LIMITS.gridsMax) });

const nestedTab = tabOf(gridOf(figuresBox));
const tabsBox = z.strictObject({ id, span, tabs: listOf(nestedTab, LIMITS.tabsMax) });
const tab = tabOf(gridOf(z.union([tabsBox, figuresBox])));

export type DashboardTab = z.infer<typeof tab>;
export type DashboardNestedTab = z.infer<typeof nestedTab>;
export type DashboardBox = DashboardTab['grids'][number]['boxes'][number];
export type DashboardTableSection = z.infer<typeof DashboardTableSectionSchema>;
export type DashboardSection =
  z.infer<typeof chartSection> | z.infer<typeof kpiSection> | DashboardTableSection;

interface Checked {
  tabs: DashboardTab[];
  sections: { fig: number; kind: string }[];
}

/** A chart inside a dashboard keeps to the same lengths as everything around it. */
function isChartTidy({ title, xAxis, xAxisLabel, yAxisLabel, colorBy, series, columns, data }: ChartVisual) {
  const { nameMax, titleMax, cellStringMax } = PYTHON_RESULT_LIMITS;
  const names = [xAxis, colorBy, ...columns.map(({ name }) => name), ...series.map(({ key }) => key)];
  const texts = [title, xAxisLabel, yAxisLabel, ...series.flatMap(({ label, stack }) => [label, stack])];
  return (
    names.every((name) => (name?.length ?? 0) <= nameMax) &&
    texts.every((text) => (text?.length ?? 0) <= titleMax) &&
    data.every((row) =>
      Object.entries(row).every(
        ([key, cell]) =>
          safeName.safeParse(key).success && (typeof cell !== 'string' || cell.length <= cellStringMax)
      )
    )
  );
}

function isKpiTidy({ title, comparison }: KPIVisual): boolean {
  return Math.max(title.length, comparison?.label.length ?? 0) <= PYTHON_RESULT_LIMITS.titleMax;
}

/** Every figure has one place, and every place its figure. */
function checkLayout({ tabs, sections }: Checked, report: (message: string) => void): void {
  const kinds = new Map(sections.map((section) => [section.fig, section.kind]));
  const ids = new Set<string>();
  const placed = new Set<number>();
  const counts = { tabs: 0, grids: 0, boxes: 0 };
  const enter = (level: keyof typeof counts, id: string) => {
    counts[level]++;
    if (ids.has(id)) report('duplicate layout id');
    ids.add(id);
  };
  const walk = (tab: DashboardTab | DashboardNestedTab) => {
    enter('tabs', tab.id);
    for (const grid of tab.grids) {
      enter('grids', grid.id);
      for (const box of grid.boxes) {
        enter('boxes', box.id);
        if ('tabs' in box) box.tabs.forEach(walk);
        else {
          for (const figure of box.figs) {
            if (placed.has(figure)) report('figure appears more than once');
            if (!kinds.has(figure)) report('dangling figure');
            placed.add(figure);
          }
          if (box.figs.length > 1 && box.figs.some((figure) => kinds.get(figure) !== 'kpi'))
            report('cards must contain only KPIs');
        }
      }
    }
  };
  tabs.forEach(walk);
  if (counts.tabs > LIMITS.tabsMax || counts.grids > LIMITS.gridsMax || counts.boxes > LIMITS.boxesMax)
    report('layout count exceeded');
  if (sections.some((section) => !placed.has(section.fig))) report('orphan figure');
}

export function dashboardSchema<Table extends z.ZodType<{ fig: number; kind: 'table'; filename: string }>>(
  table: Table
) {
  return z
    .strictObject({
      kind: z.literal('dashboard'),
      title,
      tabs: listOf(tab, LIMITS.tabsMax),
      sections: listOf(z.union([chartSection, kpiSection, table]), LIMITS.sectionsMax)
    })
    .superRefine((dashboard, context) => {
      const report = (message: string) => context.addIssue({ code: 'custom', message });
      const sections = dashboard.sections as (DashboardSection & { columns?: { key: string }[] })[];
      const tables = sections.filter((section) => section.kind === 'table');
      for (const section of sections) {
        if (section.kind === 'kpi' && !isKpiTidy(section.item)) report('KPI text too long');
        if (section.kind === 'chart' && !isChartTidy(section.item))
          report('chart text too long or unsafe key');
      }
      if (new Set(sections.map((section) => section.fig)).size < sections.length) report('duplicate figure');
      if (sections.filter(({ kind }) => kind === 'chart').length > LIMITS.chartsMax)
        report('too many charts');
      const files = new Set(tables.map((section) => section.filename));
      if (tables.length > LIMITS.tableFilesMax || files.size < tables.length)
        report('invalid table file count or duplicate filename');
      for (const { columns, columnFormats } of tables)
        for (const key of Object.keys((columns && columnFormats) ?? {}))
          if (!columns!.some((column) => column.key === key)) report('unknown format column');
      checkLayout({ tabs: dashboard.tabs, sections }, report);
    });
}

export const PythonDashboardEnvelopeSchema = boundedInput(LIMITS.bytesMax).pipe(
  z.strictObject({ version: z.literal(1), item: dashboardSchema(authorTable) })
);
export const PythonDashboardRunSchema = boundedInput(LIMITS.bytesMax).pipe(dashboardSchema(runTable));
export const PythonDashboardResultSchema = boundedInput(PERSISTED_BYTES_MAX).pipe(
  dashboardSchema(DashboardTableSectionSchema)
);
export type PythonDashboard = z.infer<typeof PythonDashboardResultSchema>;

/** Reads the dashboard of a stored run, whatever stands there. */
export function parsePythonDashboardResult(
  value: unknown
):
  | { dashboard: PythonDashboard; dashboardError?: undefined }
  | { dashboard?: undefined; dashboardError: InputError } {
  const dashboardError = inputError(value, PERSISTED_BYTES_MAX);
  if (dashboardError) return { dashboardError };
  try {
    const { data } = PythonDashboardResultSchema.safeParse(value);
    if (data) return { dashboard: data };
  } catch {
    // It was no dashboard.
  }
  return { dashboardError: 'dashboard_invalid' };
}
