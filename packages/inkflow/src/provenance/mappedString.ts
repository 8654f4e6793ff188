/** A stretch of the streamed source, the whole document's. */
export interface SourceSpan {
  start: number;
  end: number;
}

/** A stretch of a text and what it stands for. */
export interface MappedRun {
  outputStart: number;
  outputEnd: number;
  /**
   * "copy": unit for unit its one source. "replacement": every unit stands for all of the sources, which the lexer
   * wrote otherwise. "synthetic": the lexer's own, standing for nothing.
   */
  mode: 'copy' | 'replacement' | 'synthetic';
  sources: readonly SourceSpan[];
}

/**
 * A text that knows for each of its characters where in the source it comes from. The runs cover it without a gap.
 * Nobody changes one; every operation gives a new one.
 */
export interface MappedString {
  readonly value: string;
  readonly runs: readonly MappedRun[];
}

export const EMPTY: MappedString = { value: '', runs: [] };

/** The text as it stands in the source from `base` on. */
export function mappedSource(text: string, base = 0): MappedString {
  if (text === '') return EMPTY;
  const sources = [{ start: base, end: base + text.length }];
  return { value: text, runs: [{ outputStart: 0, outputEnd: text.length, mode: 'copy', sources }] };
}

export function sliceMapped(view: MappedString, start = 0, end = view.value.length): MappedString {
  if (start === 0 && end >= view.value.length) return view;
  if (start >= end) return EMPTY;
  const runs: MappedRun[] = [];
  for (let index = runAt(view.runs, start); view.runs[index]?.outputStart < end; index++) {
    const run = view.runs[index];
    const left = Math.max(start, run.outputStart);
    const right = Math.min(end, run.outputEnd);
    const [source] = run.sources;
    const sources =
      run.mode === 'copy'
        ? [{ start: source.start + left - run.outputStart, end: source.start + right - run.outputStart }]
        : run.sources;
    runs.push({ outputStart: left - start, outputEnd: right - start, mode: run.mode, sources });
  }
  return { value: view.value.slice(start, end), runs };
}

/** Which run a position lies in. A text in quotes has one for each line, and is cut line by line. */
function runAt(runs: readonly MappedRun[], position: number): number {
  let [first, last] = [0, runs.length];
  while (first < last) {
    const middle = (first + last) >> 1;
    if (runs[middle].outputEnd <= position) first = middle + 1;
    else last = middle;
  }
  return first;
}

export function concatMapped(...views: readonly MappedString[]): MappedString {
  const filled = views.filter(({ value }) => value !== '');
  if (filled.length < 2) return filled[0] ?? EMPTY;
  const runs: MappedRun[] = [];
  let length = 0;
  for (const view of filled) {
    for (const run of view.runs) appendRun(runs, run, length);
    length += view.value.length;
  }
  return { value: filled.map(({ value }) => value).join(''), runs };
}

/** Adds a run `shift` units further on; one that continues a copy becomes part of it. */
function appendRun(runs: MappedRun[], { outputStart, outputEnd, mode, sources }: MappedRun, shift: number) {
  const last = runs.at(-1);
  if (last?.mode === 'copy' && mode === 'copy' && last.sources[0].end === sources[0].start) {
    runs[runs.length - 1] = {
      ...last,
      outputEnd: outputEnd + shift,
      sources: [{ start: last.sources[0].start, end: sources[0].end }]
    };
  } else {
    runs.push({ outputStart: outputStart + shift, outputEnd: outputEnd + shift, mode, sources });
  }
}

export const sourcesOf = ({ runs }: MappedString): SourceSpan[] => runs.flatMap(({ sources }) => sources);

/** A text that the lexer wrote in place of the input. */
export function replacementMapped(text: string, input: MappedString): MappedString {
  if (text === '') return EMPTY;
  const mode = input.runs.length > 0 ? 'replacement' : 'synthetic';
  return { value: text, runs: [{ outputStart: 0, outputEnd: text.length, mode, sources: sourcesOf(input) }] };
}

export function trimMapped(view: MappedString, endOnly = false): MappedString {
  const end = view.value.trimEnd().length;
  const start = endOnly ? 0 : view.value.length - view.value.trimStart().length;
  return start >= end ? EMPTY : sliceMapped(view, start, end);
}

/** Replaces what a pattern of the lexer's matches, by place; the rest keeps its sources. */
export function replaceMapped(
  view: MappedString,
  pattern: RegExp,
  replace: (match: RegExpExecArray, matched: MappedString) => MappedString
): MappedString {
  const search = new RegExp(pattern.source, pattern.flags);
  const parts: MappedString[] = [];
  let cursor = 0;
  for (let match = search.exec(view.value); match; match = search.exec(view.value)) {
    const end = match.index + match[0].length;
    if (search.global && end === match.index)
      throw new Error('Provenance adapter requires consuming replacements');
    parts.push(sliceMapped(view, cursor, match.index), replace(match, sliceMapped(view, match.index, end)));
    cursor = end;
    if (!search.global) break;
  }
  return cursor === 0 && parts.length === 0 ? view : concatMapped(...parts, sliceMapped(view, cursor));
}

export const removeMapped = (view: MappedString, pattern: RegExp): MappedString =>
  replaceMapped(view, pattern, () => EMPTY);

/** Gives the view back when it says what the lexer said. */
export function assertMappedValue(view: MappedString, expected: string, label: string): MappedString {
  if (view.value === expected) return view;
  const [is, was] = [view.value, expected].map((text) => JSON.stringify(text));
  throw new Error(`Provenance adapter drift (${label}): ${is} != ${was}`);
}
