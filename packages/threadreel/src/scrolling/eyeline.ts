import { MESSAGE_ID_ATTRIBUTE } from '../measurement/chatMeasurement';

/** The text at the viewport's upper edge, inside a message that begins further up. */
export interface Eyeline {
  item: HTMLElement;
  element: HTMLElement;
  /** From the message's top down to the element's. */
  depth: number;
}

/** As laid out: a card that is just rising into its place, or is pressed, has not moved the text. */
function depthOf(element: HTMLElement, item: HTMLElement): number {
  let depth = -item.offsetTop;
  let part: Element | null = element;
  while (part instanceof HTMLElement && part !== item.offsetParent) {
    depth += part.offsetTop;
    part = part.offsetParent;
  }
  return depth;
}

/** None where a message begins right at the edge: it is then enough to hold the message. */
export function findEyeline(viewport: Element, slice: Element): Eyeline | null {
  const edge = viewport.getBoundingClientRect().top;
  const reachesIn = (element: Element): element is HTMLElement => {
    const { bottom, height } = element.getBoundingClientRect();
    return element instanceof HTMLElement && height > 0 && bottom > edge + 1;
  };
  const beginsAbove = (element: Element) => element.getBoundingClientRect().top < edge;

  const item = [...slice.children]
    .filter((child) => child.hasAttribute(MESSAGE_ID_ATTRIBUTE))
    .find(reachesIn);
  let element = item;
  while (element && beginsAbove(element)) {
    const inner = [...element.children].find(reachesIn);
    if (!inner) break;
    element = inner;
  }
  return item && element && element !== item ? { item, element, depth: depthOf(element, item) } : null;
}

/** How far what grew above the text, in the same message, has pushed it down since. */
export function eyelineShift({ item, element, depth }: Eyeline): number {
  return element.isConnected ? depthOf(element, item) - depth : 0;
}
