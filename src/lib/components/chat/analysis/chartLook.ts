import type { ChartLook } from '@halcyr/result-visuals/chart-option';

/** The application's own tokens for what a chart is framed with; `_theme` makes the caller read them anew. */
export function chartLook(_theme: string): ChartLook {
  if (typeof document === 'undefined') return {};
  const tokens = getComputedStyle(document.documentElement);
  const token = (name: string) => tokens.getPropertyValue(`--${name}`).trim() || undefined;
  return {
    font: token('font-sans'),
    line: token('color-border'),
    panel: token('color-panel'),
    text: token('color-foreground')
  };
}
