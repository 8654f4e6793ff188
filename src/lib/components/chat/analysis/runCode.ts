import {
  DASHBOARD_ERROR_CODES,
  parsePythonDashboardResult,
  type DashboardErrorCode,
  type PythonDashboard
} from '@halcyr/shared/python-dashboards';
import { parseReportSummaries, type ReportSummary } from '@halcyr/shared/python-reports';
import { parsePythonVisualSummary, type VisualError } from '@halcyr/shared/python-visual-summary';
import type { PythonVisual } from '@halcyr/shared/python-visuals';
import { formatInteger } from '$lib/format';
import { isRecord } from '$lib/utils/json';
import { m } from '$messages';
import type { ToolOutput } from '../tool-result/toolViews';

export const RUN_CODE_FAILURE_COPY = {
  timeout: m.chat_run_code_failure_timeout,
  inputUnavailable: m.chat_run_code_failure_input_unavailable,
  inputTooLarge: m.chat_run_code_failure_input_too_large,
  tooManyOutputs: m.chat_run_code_failure_too_many_outputs,
  limitReached: m.chat_run_code_failure_limit_reached,
  unavailable: m.chat_run_code_failure_unavailable,
  pythonError: m.chat_run_code_failure_python_error,
  unknown: m.chat_run_code_failure_unknown
};

export type RunCodeFailure = keyof typeof RUN_CODE_FAILURE_COPY;

export interface RunCodeFailedOutput {
  name: string;
  reason: string;
}

export type RunCodeReportSummary = Omit<ReportSummary, 'kind'>;

/** What one run of Python came to, read from a result of any age. */
export interface RunCodeView {
  dashboard?: PythonDashboard;
  dashboardError?: DashboardErrorCode;
  failure: RunCodeFailure | null;
  failureDetail: string;
  stderr: string;
  outputs: ToolOutput[];
  failedOutputs: RunCodeFailedOutput[];
  result: Record<string, unknown> | null;
  visuals: PythonVisual[];
  /** Each visual's place among those that the run returned. */
  visualPositions: number[];
  visualErrors: VisualError[];
  reports: RunCodeReportSummary[];
}

export const asString = (value: unknown): string => (typeof value === 'string' ? value : '');
export const stripParquet = (filename: string): string => filename.replace(/\.parquet$/i, '');

const FAILURES: [RegExp, RunCodeFailure][] = [
  [/\btimeout\b/, 'timeout'],
  [/input_too_large/, 'inputTooLarge'],
  [/too_many_outputs/, 'tooManyOutputs'],
  [/limit reached/i, 'limitReached'],
  [/input_fetch_failed|input_not_found|^Extract /, 'inputUnavailable'],
  [/execution_failed|unavailable|failed to authorize/i, 'unavailable']
];

export const classifyRunCodeError = (error: string): RunCodeFailure =>
  FAILURES.find(([sign]) => sign.test(error))?.[1] ?? 'unknown';

/** Of a traceback, the line that says what went wrong. */
export const lastMeaningfulLine = (stderr: string): string =>
  stderr
    .split('\n')
    .map((line) => line.trim())
    .findLast(Boolean) ?? '';

function parseDashboard(result: Record<string, unknown>): Pick<RunCodeView, 'dashboard' | 'dashboardError'> {
  const known = DASHBOARD_ERROR_CODES.find((code) => code === result.dashboardError);
  if (known) return { dashboardError: known };
  return Object.hasOwn(result, 'dashboard') ? parsePythonDashboardResult(result.dashboard) : {};
}

function parseOutputs(outputs: unknown): ToolOutput[] {
  if (!Array.isArray(outputs)) return [];
  return outputs.flatMap((output) => {
    const extractId = isRecord(output) ? asString(output.extractId) : '';
    if (!extractId) return [];
    const { filename, rowCount } = output;
    return {
      extractId,
      name: stripParquet(asString(filename)) || extractId,
      rowCount: typeof rowCount === 'number' ? rowCount : 0
    };
  });
}

function parseFailedOutputs(outputs: unknown): RunCodeFailedOutput[] {
  if (!Array.isArray(outputs)) return [];
  return outputs
    .filter((output) => typeof output === 'object' && output !== null)
    .map(({ filename, error }) => ({ name: stripParquet(asString(filename)), reason: asString(error) }));
}

function parseFailure({ error, exitCode }: Record<string, unknown>, stderr: string) {
  const text = asString(error);
  if (text) return { failure: classifyRunCodeError(text), failureDetail: text };
  if (typeof exitCode === 'number' && exitCode !== 0)
    return { failure: 'pythonError' as const, failureDetail: lastMeaningfulLine(stderr) };
  return { failure: null, failureDetail: '' };
}

/** Takes what it recognises; null for what is no result of a run. */
export function parseRunCodeResult(result: unknown): RunCodeView | null {
  if (!isRecord(result)) return null;
  const stderr = asString(result.stderr);
  const { visuals, positions, errors } = parsePythonVisualSummary(result.visuals, result.visualErrors);
  return {
    ...parseDashboard(result),
    ...parseFailure(result, stderr),
    stderr,
    outputs: parseOutputs(result.outputs),
    failedOutputs: parseFailedOutputs(result.failedOutputs),
    result: isRecord(result.result) && Object.keys(result.result).length > 0 ? result.result : null,
    visuals,
    visualPositions: positions,
    visualErrors: errors,
    reports: parseReportSummaries(result.reports).map(({ kind: _, ...report }) =>
      report.artifactId || report.reportError ? report : { ...report, reportError: 'render_unavailable' }
    )
  };
}

const DASHBOARD_ERROR_COPY: Record<DashboardErrorCode, () => string> = {
  dashboard_invalid: m.chat_dashboard_invalid,
  dashboard_too_large: m.chat_dashboard_too_large,
  dashboard_run_budget_exceeded: m.chat_dashboard_run_budget,
  dashboard_message_budget_exceeded: m.chat_dashboard_message_budget
};

export const dashboardErrorCopy = (code: DashboardErrorCode): string => DASHBOARD_ERROR_COPY[code]();

/** The tables that aren't shown by the dashboard already. */
export function listedOutputs({ outputs, dashboard }: RunCodeView): ToolOutput[] {
  const shown = new Set(
    dashboard?.sections.map((section) =>
      section.kind === 'table' && 'extractId' in section ? section.extractId : undefined
    )
  );
  return outputs.filter(({ extractId }) => !shown.has(extractId));
}

/** How many tabs a dashboard has at all levels. */
export function countTabs({ tabs }: PythonDashboard): number {
  const boxes = tabs.flatMap(({ grids }) => grids.flatMap((grid) => grid.boxes));
  return boxes.reduce((count, box) => count + ('tabs' in box ? box.tabs.length : 0), tabs.length);
}

/** "1 thing" has a text of its own. */
const counted = (count: number, one: () => string, many: (inputs: { count: string }) => string): string[] => {
  if (count === 0) return [];
  return [count === 1 ? one() : many({ count: formatInteger(count) })];
};

/** A run in one line. */
export function summarizeRunCode(view: RunCodeView): string {
  const { dashboard, dashboardError, failure, failureDetail, result, visuals, visualErrors, reports } = view;
  const notShown =
    visualErrors.length > 0
      ? [m.chat_run_code_summary_visual_errors({ count: formatInteger(visualErrors.length) })]
      : [];
  if (failure) {
    const detail = failure === 'pythonError' && failureDetail ? [failureDetail] : [];
    return [RUN_CODE_FAILURE_COPY[failure](), ...detail, ...notShown].join(' · ');
  }

  const tables = listedOutputs(view);
  const parts = [
    ...(dashboard
      ? [
          m.chat_dashboard_summary({
            tabs: formatInteger(countTabs(dashboard)),
            figures: formatInteger(dashboard.sections.length)
          })
        ]
      : []),
    ...(dashboardError ? [dashboardErrorCopy(dashboardError)] : []),
    ...counted(tables.length, m.chat_run_code_summary_tables_one, m.chat_run_code_summary_tables_many),
    ...(tables.length === 1
      ? [m.chat_run_code_summary_rows({ count: formatInteger(tables[0].rowCount) })]
      : []),
    ...counted(
      Object.keys(result ?? {}).length,
      m.chat_run_code_summary_values_one,
      m.chat_run_code_summary_values_many
    ),
    ...(visuals.length > 0
      ? [m.chat_run_code_summary_visuals({ count: formatInteger(visuals.length) })]
      : []),
    ...notShown
  ];
  if (reports.some(({ artifactId }) => artifactId)) parts.push(m.chat_run_code_summary_reports_one());
  else if (reports.some(({ reportError }) => reportError))
    parts.push(m.chat_run_code_summary_reports_unavailable());
  return parts.join(' · ') || m.chat_run_code_summary_empty();
}
