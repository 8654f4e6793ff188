import * as z from 'zod';
import {
  cell,
  ChartVisualSchema,
  isoDate,
  KPIVisualSchema,
  PYTHON_RESULT_LIMITS as LIMITS,
  safeName,
  utf8Bytes,
  type Cell
} from './python-visuals.ts';
import { MAX_PDF_BYTES } from './reportLimits.ts';

export const ARTIFACT_ID_PATTERN = /^[\w-]{1,128}$/;
const MAX_PDF_PAGES = 20;

export const REPORT_ERROR_CODES = [
  'render_unavailable',
  'render_failed',
  'render_timeout',
  'report_invalid',
  'report_limit_reached',
  'report_too_large',
  'storage_failed'
] as const;
export type ReportErrorCode = (typeof REPORT_ERROR_CODES)[number];

export const isReportErrorCode = (value: unknown): value is ReportErrorCode =>
  REPORT_ERROR_CODES.includes(value as ReportErrorCode);

const isWithin = (value: unknown, max: number): boolean =>
  Number.isInteger(value) && Number(value) >= 1 && Number(value) <= max;

export const isValidPdfArtifactMetadata = (sizeBytes: unknown, pages: unknown): boolean =>
  isWithin(sizeBytes, MAX_PDF_BYTES) && isWithin(pages, MAX_PDF_PAGES);

const heading = z.string().min(1).max(LIMITS.titleMax);
const paragraph = z.string().max(LIMITS.paragraphMax);

type ColumnType = 'string' | 'number' | 'boolean' | 'date';

const fits = (content: Cell, type: ColumnType | undefined): boolean =>
  content === null ||
  (type === 'date' ? typeof content === 'string' && isoDate(content) : typeof content === type);

const textSection = z.strictObject({
  kind: z.literal('text'),
  heading: heading.optional(),
  paragraphs: z.array(paragraph).min(1).max(LIMITS.textParagraphsMax)
});

const cardSection = z.strictObject({ kind: z.literal('card'), heading, body: paragraph });

const tableSection = z
  .strictObject({
    kind: z.literal('table'),
    title: heading.optional(),
    caption: paragraph.optional(),
    columns: z
      .array(
        z.strictObject({
          key: safeName,
          label: heading,
          type: z.enum(['string', 'number', 'boolean', 'date'])
        })
      )
      .min(1)
      .max(LIMITS.tableColumnsMax),
    rows: z.array(z.array(cell)).max(LIMITS.tableRowsMax)
  })
  .superRefine(({ columns, rows }, context) => {
    const report = (message: string, ...path: (string | number)[]) =>
      context.addIssue({ code: 'custom', message, path });
    if (new Set(columns.map(({ key }) => key)).size < columns.length) report('duplicate table columns');
    rows.forEach((row, index) => {
      if (row.length !== columns.length) report('table row width mismatch', 'rows', index);
      row.forEach((content, place) => {
        const type = columns[place]?.type;
        if (!type || !fits(content, type)) report('table cell type mismatch', 'rows', index, place);
      });
    });
  });

const chartSection = ChartVisualSchema.refine(
  (chart) => utf8Bytes(JSON.stringify(chart)) <= LIMITS.reportChartBytesMax,
  'report chart exceeds 100 KiB'
);

export const ReportSectionSchema = z.discriminatedUnion('kind', [
  textSection,
  cardSection,
  tableSection,
  chartSection,
  KPIVisualSchema
]);

const ADDRESS = /https?:\/\/|www\./i;

/** The places of all texts that hold a web address. */
function addressesIn(value: unknown, path: (string | number)[] = []): (string | number)[][] {
  if (typeof value === 'string') return ADDRESS.test(value) ? [path] : [];
  if (typeof value !== 'object' || value === null) return [];
  return Object.entries(value).flatMap(([key, member]) =>
    addressesIn(member, [...path, Array.isArray(value) ? Number(key) : key])
  );
}

/** The document that is made into a PDF elsewhere. */
export const PythonReportSchema = z
  .strictObject({
    kind: z.literal('report'),
    title: heading,
    lead: z.array(paragraph).max(LIMITS.leadMax).optional(),
    meta: z
      .strictObject({
        date: z.string().max(LIMITS.titleMax).optional(),
        lines: z.array(heading).max(LIMITS.metaLinesMax).optional()
      })
      .optional(),
    sections: z.array(ReportSectionSchema).max(LIMITS.sectionsMax),
    footnote: paragraph.optional()
  })
  .superRefine((document, context) => {
    const report = (message: string, path: (string | number)[]) =>
      context.addIssue({ code: 'custom', message, path });
    const dense = document.sections.filter(({ kind }) => kind === 'chart' || kind === 'table');
    if (dense.length > LIMITS.denseSectionsMax)
      report(`report supports at most ${LIMITS.denseSectionsMax} chart/table sections`, ['sections']);
    for (const path of addressesIn(document)) report('report text cannot contain URLs', path);
  });

export const PythonReportsEnvelopeSchema = z.strictObject({
  version: z.literal(1),
  items: z.array(z.unknown()).max(1)
});

/** What a run stores of its report: where the file is, or why there is none. */
export interface ReportSummary {
  kind: 'report';
  title: string;
  reportError?: ReportErrorCode;
  artifactId?: string;
  pages?: number;
  sizeBytes?: number;
}

const reportSummaryCandidate = z.object({
  kind: z.literal('report'),
  title: z.string().min(1),
  artifactId: z.unknown().optional(),
  pages: z.unknown().optional(),
  sizeBytes: z.unknown().optional(),
  reportError: z.unknown().optional()
});

/** Reads the reports of a stored run, whatever stands there: the first one, as far as it can be trusted. */
export function parseReportSummaries(reports: unknown): ReportSummary[] {
  if (!Array.isArray(reports)) return [];
  const { data } = reportSummaryCandidate.safeParse(reports[0]);
  if (!data) return [];
  const summary: ReportSummary = { kind: 'report', title: data.title.slice(0, LIMITS.titleMax) };
  const { artifactId, pages, sizeBytes, reportError } = data;
  if (isReportErrorCode(reportError)) return [{ ...summary, reportError }];
  if (
    typeof artifactId === 'string' &&
    ARTIFACT_ID_PATTERN.test(artifactId) &&
    isValidPdfArtifactMetadata(sizeBytes, pages)
  )
    return [{ ...summary, artifactId, pages: Number(pages), sizeBytes: Number(sizeBytes) }];
  return [summary];
}
