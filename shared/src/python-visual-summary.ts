import * as z from 'zod';
import { PYTHON_RESULT_LIMITS, PythonVisualSchema, type PythonVisual } from './python-visuals.ts';

const MAX = PYTHON_RESULT_LIMITS.visualsMax;

export const VISUAL_ERROR_CODES = [
  'visuals_invalid',
  'visual_invalid',
  'visual_too_large',
  'visual_run_budget_exceeded',
  'visual_message_budget_exceeded',
  'visual_count_exceeded'
] as const;

/** `index` is the visual's place among those that the analysis made; -1 stands for the whole run. */
const visualError = z.object({
  index: z
    .int()
    .min(-1)
    .max(MAX - 1),
  code: z.enum(VISUAL_ERROR_CODES)
});
export type VisualError = z.infer<typeof visualError>;

export interface PythonVisualSummary {
  visuals: PythonVisual[];
  /** The place of each among those that the analysis made. */
  positions: number[];
  errors: VisualError[];
}

export function dedupeErrors(errors: VisualError[]): VisualError[] {
  const first = new Map<string, VisualError>();
  for (const error of errors) {
    const key = `${error.index} ${error.code}`;
    if (!first.has(key)) first.set(key, error);
  }
  return [...first.values()];
}

/** Reads the visuals of a stored run, whatever stands there; what can't be shown leaves an error. */
export function parsePythonVisualSummary(visuals: unknown, visualErrors?: unknown): PythonVisualSummary {
  const errors = (Array.isArray(visualErrors) ? visualErrors.slice(0, MAX) : []).flatMap(
    (entry) => read(visualError, entry) ?? []
  );
  const summary: PythonVisualSummary = { visuals: [], positions: [], errors };
  if (visuals === undefined || visuals === null) return { ...summary, errors: dedupeErrors(errors) };
  if (!Array.isArray(visuals)) {
    errors.push({ index: -1, code: 'visuals_invalid' });
    return { ...summary, errors: dedupeErrors(errors).slice(0, MAX) };
  }

  const claimed = new Set(errors.map((error) => error.index).filter((index) => index >= 0));
  if (Math.min(visuals.length, MAX) + claimed.size > MAX) {
    claimed.clear();
    errors.push({ index: -1, code: 'visuals_invalid' });
  }
  let position = 0;
  for (const entry of visuals.slice(0, MAX)) {
    while (claimed.has(position)) position++;
    const visual = read(PythonVisualSchema, entry);
    if (visual) {
      summary.visuals.push(visual);
      summary.positions.push(position);
    } else errors.push({ index: position, code: 'visual_invalid' });
    position++;
  }
  const tooMany: VisualError = { index: -1, code: 'visual_count_exceeded' };
  if (visuals.length > MAX) errors.push(tooMany);
  summary.errors = dedupeErrors(errors);
  if (summary.errors.length > MAX)
    summary.errors = dedupeErrors([...summary.errors.slice(0, MAX - 1), tooMany]);
  return summary;
}

/** Null for what breaks a rule, and for what fails while it is looked at. */
function read<Schema extends z.ZodType>(schema: Schema, value: unknown): z.infer<Schema> | null {
  try {
    return schema.safeParse(value).data ?? null;
  } catch {
    return null;
  }
}
