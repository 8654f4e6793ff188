import type { DashboardTableSection } from '@halcyr/shared/python-dashboards';
import type { Component, Snippet } from 'svelte';
import { RUN_CODE_TOOL_NAME } from '$lib/chat/resultPresentation';
import { m } from '$messages';
import { parseCategorizeResult, summarizeCategorize, type CategorizeView } from '../analysis/categorize';
import CategorizeResult from '../analysis/CategorizeResult.svelte';
import { listedOutputs, parseRunCodeResult, summarizeRunCode, type RunCodeView } from '../analysis/runCode';
import RunCodeArtifacts from '../analysis/RunCodeArtifacts.svelte';
import RunCodeResult from '../analysis/RunCodeResult.svelte';

/** A table that a tool call stored. */
export interface ToolOutput {
  extractId: string;
  name: string;
  rowCount: number;
}

/** How a tool's results are shown by more than the card's own means. */
export interface ToolView<View = unknown> {
  /** Null for results that it can't show; never throws. Stays the same function, since kept results are found by it. */
  parse(result: unknown, query: unknown): View | null;
  title(): string;
  /** In one line, without the duration. */
  summary(view: View): string;
  isError?(view: View): boolean;
  /** The name of the tab that shows the tool's input. */
  queryTab?(): string;
  outputs?(view: View): ToolOutput[];
  /** The body draws the tabs and buttons itself. */
  customTabs?: true;
  /** Stands below the header, also of a collapsed card. */
  Artifacts?: Component<{
    view: View;
    shared?: boolean;
    dashboardTable?: Snippet<[section: DashboardTableSection]>;
  }>;
  Body?: Component<{ view: View }>;
}

const CATEGORIZE_TOOL_NAME = 'categorize';

const runCode: ToolView<RunCodeView> = {
  parse: parseRunCodeResult,
  title: m.chat_run_code_title,
  summary: summarizeRunCode,
  isError: ({ failure }) => failure !== null,
  queryTab: m.chat_run_code_tab_code,
  outputs: listedOutputs,
  Artifacts: RunCodeArtifacts,
  Body: RunCodeResult
};

const categorize: ToolView<CategorizeView> = {
  parse: parseCategorizeResult,
  title: m.chat_categorize_title,
  summary: summarizeCategorize,
  customTabs: true,
  Body: CategorizeResult
};

/** The tools with a view of their own, by name. */
export const TOOL_VIEWS: Readonly<Record<string, ToolView>> = {
  [RUN_CODE_TOOL_NAME]: runCode as ToolView,
  [CATEGORIZE_TOOL_NAME]: categorize as ToolView
};

/** The titles of tools without one. */
export const TOOL_TITLES: Readonly<Record<string, () => string>> = { extract: m.chat_extract_title };

/** A tool may have any name, that of a member of every object too. */
const entryOf = <Entry>(table: Readonly<Record<string, Entry>>, name = ''): Entry | undefined =>
  Object.hasOwn(table, name) ? table[name] : undefined;

export const toolViewOf = (toolName?: string): ToolView | undefined => entryOf(TOOL_VIEWS, toolName);

export function toolTitle(toolName?: string): string {
  const title = toolViewOf(toolName)?.title ?? entryOf(TOOL_TITLES, toolName);
  if (title) return title();
  return toolName ? m.chat_tool_result_from({ name: toolName }) : m.chat_tool_result();
}
