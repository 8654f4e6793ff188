/** Copies of how an element looks and where it stands, to draw it once more after it has left the page. */
import { readTransformValue, transformProps } from '../engine';
import { toKebabCase } from './style';

/** Computed values by their CSS names. */
export type StyleSnapshot = Map<string, string>;

const LAYOUT_FIELDS = [
  ...(['position', 'display', 'margin', 'boxSizing', 'flex', 'alignSelf'] as const),
  ...(['gridColumnStart', 'gridColumnEnd', 'gridRowStart', 'gridRowEnd'] as const)
] as const;

export type LayoutStyleSnapshot = Record<(typeof LAYOUT_FIELDS)[number], string>;

/** Relative to the offset parent, in pixels. */
export interface PopLayoutSnapshot {
  width: number;
  height: number;
  top: number;
  left: number;
  right: number;
  bottom: number;
  direction: string;
}

export type ScrollSnapshot = { element: Element; scrollLeft: number; scrollTop: number }[];

/** A value by the name of what was animated. */
export type AnimatedValues = Record<string, string | number>;

export const STYLE_PROBE_ATTRIBUTE = 'data-presence-style-probe';
const PROBE = 'line-height';
const RATIO_TOLERANCE = 1e-4;

/** The entries of an exit that are no values. */
export const nonValueExitKeys = new Set(['transition', 'transitionEnd', 'ease']);

export function snapshotComputedStyle(style: CSSStyleDeclaration, element: Element): StyleSnapshot {
  const snapshot: StyleSnapshot = new Map();
  for (const name of style) {
    const value = name === 'line-height' ? snapshotLineHeight(element, style) : style.getPropertyValue(name);
    if (value) snapshot.set(name, value);
  }
  return snapshot;
}

export const snapshotLayoutStyle = (style: CSSStyleDeclaration): LayoutStyleSnapshot =>
  Object.fromEntries(LAYOUT_FIELDS.map((name) => [name, style[name]])) as LayoutStyleSnapshot;

/**
 * The line height as it was declared: one without a unit follows the font size, and the computed value doesn't
 * tell. Nothing where it can't be found out; the style sheets then go on deciding.
 */
export function snapshotLineHeight(element: Element, style: CSSStyleDeclaration): string | undefined {
  const computed = style.lineHeight;
  if (!computed || computed === 'normal') return computed;
  const typed = element.computedStyleMap?.().get('line-height');
  if (typed) return typed.toString();

  const fontSize = parseFloat(style.fontSize);
  const lineHeight = parseFloat(computed);
  if (!element.isConnected || !(fontSize > 0) || !Number.isFinite(lineHeight)) return computed;
  if (lineHeight === 0) return '0';
  return probeLineHeight(element, fontSize, lineHeight, computed);
}

/** Gives the element an invisible child of twice the font size for a moment, and sees whether its lines grow too. */
function probeLineHeight(element: Element, fontSize: number, lineHeight: number, computed: string) {
  const root = element.getRootNode() as Document | ShadowRoot;
  if (!('adoptedStyleSheets' in root) || typeof CSSStyleSheet !== 'function') return undefined;
  const sheets = [...root.adoptedStyleSheets];
  const attribute = element.getAttribute(STYLE_PROBE_ATTRIBUTE);
  try {
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(
      `[${STYLE_PROBE_ATTRIBUTE}="${PROBE}"]::after { display: none !important; font-size: ${fontSize * 2}px !important; line-height: inherit !important }`
    );
    element.setAttribute(STYLE_PROBE_ATTRIBUTE, PROBE);
    root.adoptedStyleSheets = [...sheets, sheet];
    const probe = getComputedStyle(element, '::after');
    const probeSize = parseFloat(probe.fontSize);
    const probeHeight = parseFloat(probe.lineHeight);
    if (probeSize !== fontSize * 2) return undefined;
    const grows = Math.abs(probeHeight / lineHeight - 2) < RATIO_TOLERANCE;
    return grows ? String(probeHeight / probeSize) : computed;
  } finally {
    root.adoptedStyleSheets = sheets;
    if (attribute === null) element.removeAttribute(STYLE_PROBE_ATTRIBUTE);
    else element.setAttribute(STYLE_PROBE_ATTRIBUTE, attribute);
  }
}

function readNumericStyle(value: string, ...fallbacks: number[]): number {
  return [parseFloat(value), ...fallbacks].find(Number.isFinite) ?? 0;
}

export function measurePopLayoutSnapshot(element: Element, style: CSSStyleDeclaration): PopLayoutSnapshot {
  const { offsetWidth, offsetHeight, offsetTop = 0, offsetLeft = 0, offsetParent } = element as HTMLElement;
  const rect = element.getBoundingClientRect();
  const width = readNumericStyle(style.width, offsetWidth, rect.width);
  const height = readNumericStyle(style.height, offsetHeight, rect.height);
  const parent = offsetParent instanceof HTMLElement ? offsetParent : { offsetWidth: 0, offsetHeight: 0 };
  return {
    width,
    height,
    top: offsetTop,
    left: offsetLeft,
    right: parent.offsetWidth - width - offsetLeft,
    bottom: parent.offsetHeight - height - offsetTop,
    direction: style.direction || 'ltr'
  };
}

/** Keeps a leaving element where it stood, on the side from which its line begins. */
export function resolvePopLayoutStyles(
  snapshot: PopLayoutSnapshot,
  anchorX: 'left' | 'right' = 'left',
  anchorY: 'top' | 'bottom' = 'top'
): Record<string, string> {
  const horizontal = (anchorX === 'left') === (snapshot.direction !== 'rtl') ? 'left' : 'right';
  const vertical = anchorY === 'bottom' ? 'bottom' : 'top';
  return {
    position: 'absolute',
    width: `${snapshot.width}px`,
    height: `${snapshot.height}px`,
    [horizontal]: `${snapshot[horizontal]}px`,
    [vertical]: `${snapshot[vertical]}px`
  };
}

function canElementScroll(element: Element): boolean {
  const overflows =
    element.scrollHeight > element.clientHeight + 1 || element.scrollWidth > element.clientWidth + 1;
  if (!overflows) return false;
  const { overflow, overflowX, overflowY } = getComputedStyle(element);
  return /auto|scroll|overlay/.test(`${overflow} ${overflowX} ${overflowY}`);
}

/** How far everything around an element is scrolled. */
export function captureScrollSnapshot(element: Element): ScrollSnapshot {
  const { body, documentElement, scrollingElement } = element.ownerDocument;
  const scrollers: Element[] = [];
  let ancestor = element.parentElement;
  while (ancestor && ancestor !== body && ancestor !== documentElement) {
    if (canElementScroll(ancestor)) scrollers.push(ancestor);
    ancestor = ancestor.parentElement;
  }
  if (scrollers.length === 0 && scrollingElement) scrollers.push(scrollingElement);
  return scrollers.map((scroller) => ({
    element: scroller,
    scrollLeft: scroller.scrollLeft,
    scrollTop: scroller.scrollTop
  }));
}

/** How far it has been scrolled since. */
export function measureScrollDelta(snapshot: ScrollSnapshot): { x: number; y: number } {
  const delta = { x: 0, y: 0 };
  for (const { element, scrollLeft, scrollTop } of snapshot) {
    if (!element.isConnected) continue;
    delta.x += element.scrollLeft - scrollLeft;
    delta.y += element.scrollTop - scrollTop;
  }
  return delta;
}

/**
 * Calls `onChange` when the element may look different. Styles written on it in every frame, as an animation does,
 * count only once a frame passes without one.
 */
export function observeStyleChanges(element: Element, onChange: () => void): () => void {
  if (typeof MutationObserver !== 'function') return () => {};
  let frame: number | undefined;
  let wasWritten = false;

  const tell = () => {
    if (element.isConnected) onChange();
  };
  const settle = () => {
    frame = undefined;
    if (!wasWritten) return tell();
    wasWritten = false;
    frame = requestAnimationFrame(settle);
  };
  const isOwnStyle = ({ attributeName, target }: MutationRecord) =>
    attributeName === 'style' && target === element;

  const observer = new MutationObserver((records) => {
    const counting = records.filter(
      (record) =>
        record.attributeName !== STYLE_PROBE_ATTRIBUTE &&
        (record.attributeName !== 'style' || isOwnStyle(record))
    );
    if (counting.length === 0) return;
    if (!counting.every(isOwnStyle)) return tell();
    wasWritten = true;
    frame ??= requestAnimationFrame(settle);
  });
  observer.observe(element, { attributes: true, childList: true, subtree: true });
  return () => {
    observer.disconnect();
    if (frame !== undefined) cancelAnimationFrame(frame);
  };
}

export function readAnimatedValues(element: Element, names: string[]): AnimatedValues {
  const style = getComputedStyle(element);
  const values: AnimatedValues = {};
  for (const name of names) {
    if (nonValueExitKeys.has(name)) continue;
    if (transformProps.has(name)) {
      values[name] = readTransformValue(element as HTMLElement, name);
      continue;
    }
    const value = style.getPropertyValue(name.startsWith('--') ? name : toKebabCase(name)).trim();
    if (value) values[name] = name === 'opacity' ? Number(value) : value;
  }
  return values;
}
