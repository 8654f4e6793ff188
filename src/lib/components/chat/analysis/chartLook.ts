import type { ChartLook } from '@halcyr/result-visuals/chart-option';
import { createSubscriber } from 'svelte/reactivity';

const followPage = createSubscriber((update) => {
  const changes = new MutationObserver(update);
  changes.observe(document.documentElement, { attributeFilter: ['class'] });
  return () => changes.disconnect();
});

/** The theme that the page is drawn in; it takes a new one some time after it was chosen. */
export function pageTheme(): 'dark' | 'light' {
  followPage();
  return typeof document !== 'undefined' && document.documentElement.classList.contains('dark')
    ? 'dark'
    : 'light';
}

let paper: CanvasRenderingContext2D | null = null;

/** How wide a text is in the size of those around a chart. */
function measureIn(font = 'sans-serif'): (text: string) => number {
  paper ??= document.createElement('canvas').getContext('2d')!;
  paper.font = `12px ${font}`;
  return (text) => paper!.measureText(text).width;
}

/** The application's own tokens for what a chart is framed with; `_theme` makes the caller read them anew. */
export function chartLook(_theme: string): ChartLook {
  if (typeof document === 'undefined') return {};
  const tokens = getComputedStyle(document.documentElement);
  const token = (name: string) => tokens.getPropertyValue(`--${name}`).trim() || undefined;
  const font = token('font-sans');
  return {
    font,
    measure: measureIn(font),
    line: token('color-border'),
    panel: token('color-panel'),
    text: token('color-foreground')
  };
}
