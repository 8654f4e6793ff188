import { MESSAGE_ID_ATTRIBUTE } from '../measurement/chatMeasurement';

/** The text at the viewport's upper edge, inside a message that begins further up. */
export interface Eyeline {
  item: Element;
  element: Element;
  /** From the message's top down to the element's. */
  depth: number;
}

const depthOf = (element: Element, item: Element) =>
  element.getBoundingClientRect().top - item.getBoundingClientRect().top;

/** None where a message begins right at the edge: it is then enough to hold the message. */
export function findEyeline(viewport: Element, slice: Element): Eyeline | null {
  const edge = viewport.getBoundingClientRect().top;
  const reachesIn = (element: Element) => {
    const { bottom, height } = element.getBoundingClientRect();
    return height > 0 && bottom > edge + 1;
  };
  const beginsAbove = (element: Element) => element.getBoundingClientRect().top < edge;

  const item = [...slice.children].find(
    (child) => child.hasAttribute(MESSAGE_ID_ATTRIBUTE) && reachesIn(child)
  );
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
