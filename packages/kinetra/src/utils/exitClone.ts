/** The copy on which an element that has left the page plays its exit, and what keeps its place meanwhile. */
import { resolvePopLayoutStyles } from './presenceSnapshots';
import type { LayoutStyleSnapshot, PopLayoutSnapshot, StyleSnapshot } from './presenceSnapshots';

export const PLACEHOLDER_ATTRIBUTE = 'data-presence-placeholder';

/** A copy of these would be empty. */
const statefulCloneContentSelector = 'canvas, iframe, video, audio';

export type ViewportRect = Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>;

export const containsStatefulCloneContent = (element: Element): boolean =>
  element.matches(statefulCloneContentSelector) ||
  element.querySelector(statefulCloneContentSelector) !== null;

const px = (value: number) => `${value}px`;

const styleOf = (element: Element) => (element as HTMLElement).style;

/** An invisible element of the same size and place in the layout. */
export function createPlaceholder(
  element: Element,
  { width, height }: ViewportRect,
  scale: { x: number; y: number },
  layout: LayoutStyleSnapshot
): HTMLElement {
  const placeholder = element.ownerDocument.createElement(element.tagName.toLowerCase());
  placeholder.setAttribute(PLACEHOLDER_ATTRIBUTE, 'true');
  const { display, margin, boxSizing, position: _, ...slot } = layout;
  Object.assign(placeholder.style, {
    display: display === 'contents' ? 'block' : display,
    width: px(width / scale.x),
    height: px(height / scale.y),
    margin,
    boxSizing,
    position: 'static',
    visibility: 'hidden',
    pointerEvents: 'none',
    ...Object.fromEntries(Object.entries(slot).filter(([, value]) => value))
  });
  return placeholder;
}

function resetTransforms(element: Element) {
  for (const name of ['transform', '-webkit-transform', '-ms-transform', '-moz-transform']) {
    styleOf(element).setProperty(name, 'none');
  }
}

/** A copy with the look that the element last had, out of reach of pointer, keyboard and screen reader. */
export function createExitClone(
  element: Element,
  look: StyleSnapshot,
  animatedOpacity: string | undefined,
  mode: string
): HTMLElement {
  const clone = element.cloneNode(true) as HTMLElement;
  clone.removeAttribute('id');
  const style = styleOf(clone);
  for (const [name, value] of look) {
    if (!/transform/i.test(name) && !style.getPropertyValue(name)) style.setProperty(name, value);
  }
  if (animatedOpacity) style.opacity = animatedOpacity;
  resetTransforms(clone);
  Object.assign(style, { pointerEvents: 'none', visibility: 'visible', boxSizing: 'border-box' });
  if (['none', 'contents'].includes(look.get('display') ?? '')) style.display = 'block';
  clone.inert = true;
  clone.setAttribute('aria-hidden', 'true');
  clone.dataset.clone = 'true';
  clone.dataset.exiting = 'true';
  clone.dataset.mode = mode;
  return clone;
}

/** What an absolutely placed child of `parent` is placed in: one without a box doesn't count. */
export function positioningParentOf(parent: HTMLElement): HTMLElement {
  let candidate = parent;
  while (
    candidate !== candidate.ownerDocument.body &&
    candidate.parentElement &&
    getComputedStyle(candidate).display === 'contents'
  ) {
    candidate = candidate.parentElement;
  }
  return candidate;
}

/** How much larger an element is drawn than it is laid out, by transforms and zooms around it. */
export function drawnScaleOf(element: HTMLElement): { x: number; y: number } {
  const { width, height } = element.getBoundingClientRect();
  // A layout size is rounded, which is no scale.
  const ratio = (drawn: number, size: number) => (size > 0 && Math.abs(drawn - size) >= 1 ? drawn / size : 1);
  return { x: ratio(width, element.offsetWidth), y: ratio(height, element.offsetHeight) };
}

const clearOffsets = { left: '', right: '', top: '', bottom: '' };

/** Lays the clone exactly over a part of the window. */
export function placeClone(clone: HTMLElement, rect: ViewportRect, parent: HTMLElement): void {
  const frame = parent.getBoundingClientRect();
  const scale = drawnScaleOf(parent);
  if (getComputedStyle(parent).position === 'static') parent.style.position = 'relative';
  Object.assign(clone.style, clearOffsets, {
    position: 'absolute',
    top: px((rect.top - frame.top) / scale.y - parent.clientTop + parent.scrollTop),
    left: px((rect.left - frame.left) / scale.x - parent.clientLeft + parent.scrollLeft),
    width: px(rect.width / scale.x),
    height: px(rect.height / scale.y),
    gridArea: 'auto',
    margin: '0'
  });
}

/** Leaves the clone where its element stood among those that now close the gap. */
export function placePoppedClone(clone: HTMLElement, snapshot: PopLayoutSnapshot): void {
  const { style } = clone;
  Object.assign(style, clearOffsets, resolvePopLayoutStyles(snapshot));
  // Its margins, which it keeps, are in the offsets already.
  for (const side of ['top', 'left', 'right'] as const) {
    const margin = style.getPropertyValue(`margin-${side}`);
    if (style[side] && parseFloat(margin)) style[side] = `calc(${style[side]} - ${margin})`;
  }
}

/** The place of an element in the stack. What leaves tells its own; to ask the page for each would take long. */
const levelOf = (element: Element) =>
  element.hasAttribute(PLACEHOLDER_ATTRIBUTE)
    ? 'auto'
    : (element.hasAttribute('data-clone') ? styleOf(element) : getComputedStyle(element)).zIndex;

/** Draws the clone over its siblings. */
export function raiseClone(clone: HTMLElement, parents: HTMLElement[]): void {
  let highest = 0;
  for (const parent of new Set(parents)) {
    for (const sibling of parent.children) {
      const level = sibling === clone ? NaN : parseInt(levelOf(sibling), 10);
      if (level > highest) highest = level;
    }
  }
  clone.style.zIndex = String(highest + 1);
}
