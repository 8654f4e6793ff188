import type { ThinkingEffort } from '$lib/types/chat';
import { m } from '$messages';

export const EFFORT_SHORT_LABELS: Record<ThinkingEffort, () => string> = {
  none: m.model_picker_effort_none,
  minimal: m.model_picker_effort_minimal,
  low: m.model_picker_effort_low,
  medium: m.model_picker_effort_medium,
  high: m.model_picker_effort_high,
  xhigh: m.model_picker_effort_xhigh,
  max: m.model_picker_effort_max
};

/** The level's name wherever one stands: in the picker and below an answer. An unknown level names itself. */
export const effortShortLabel = (level: ThinkingEffort): string =>
  Object.hasOwn(EFFORT_SHORT_LABELS, level) ? EFFORT_SHORT_LABELS[level]() : level;
