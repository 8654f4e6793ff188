/** Hover, press, focus and coming into view, each with a target of its own while it lasts. */
import { frame, hover, press, type VisualElement } from '../engine';
import type { GestureProps, ViewportOptions } from '../types';
import { runInFrame } from '../utils/frames';

type GestureState = 'whileHover' | 'whileTap' | 'whileFocus' | 'whileInView';
type Node = VisualElement;
type Detach = () => void;

/**
 * With 1 the whole element must be visible, with 0 it counts as soon as it touches the root. An
 * `amount` that is neither a number nor one of these keys falls back to 0 where it is looked up.
 */
const IN_VIEW_THRESHOLDS: Record<string, number> = { some: 0, all: 1 };

/**
 * Only activation depends on a target. The callbacks are queued separately by each attach
 * function, so a gesture with callbacks alone still reports its start and end.
 */
export function setGestureState(visualElement: Node, name: GestureState, isActive: boolean): void {
  const props = visualElement.getProps() as GestureProps;
  // It ends also where its target has been taken away meanwhile, which may come back.
  if (props[name] || !isActive) void visualElement.animationState?.setActive(name, isActive);
}

/**
 * The callback is picked when the event happens and runs later, in the postRender step, so
 * swapping the prop in between doesn't change which function runs.
 */
export function runAfterRender(callback: (() => void) | undefined): void {
  if (callback) frame.postRender(() => runInFrame(callback));
}

/**
 * The function returned from the inner callback is the end of that one hover. It reads
 * `callbacks.onHoverEnd` only then, so a handler replaced during the hover is the one called.
 */
export function attachHoverGesture(element: Element, visualElement: Node, callbacks: GestureProps): Detach {
  return hover(element, () => {
    setGestureState(visualElement, 'whileHover', true);
    runAfterRender(callbacks.onHoverStart);
    return () => {
      setGestureState(visualElement, 'whileHover', false);
      runAfterRender(callbacks.onHoverEnd);
    };
  });
}

export function attachTapGesture(element: Element, visualElement: Node, callbacks: GestureProps): Detach {
  const isDisabled = () => element instanceof HTMLButtonElement && element.disabled;
  return press(element, () => {
    // No end handler is returned here, so a press on a disabled button leads to no state, no
    // `onTap` and no `onTapCancel`.
    if (isDisabled()) return;
    setGestureState(visualElement, 'whileTap', true);
    runAfterRender(callbacks.onTapStart);
    return (_, { success }) => {
      // A button that its own press has disabled must not stay pressed.
      setGestureState(visualElement, 'whileTap', false);
      // Neither callback runs if the button became disabled during the press, though the state
      // above is reset regardless.
      if (!isDisabled()) runAfterRender(success ? callbacks.onTap : callbacks.onTapCancel);
    };
  });
}

export function attachFocusGesture(element: Element, visualElement: Node, callbacks: GestureProps): Detach {
  // Pairs the two events: a focus that wasn't visible, as after a mouse click, sets nothing, and
  // its blur must then not report an end.
  let isApplied = false;
  const isVisible = () => {
    try {
      return element.matches(':focus-visible');
    } catch {
      // `matches` throws on a selector the browser doesn't know; every focus then counts as
      // visible.
      return true;
    }
  };
  const start = () => {
    if (!isVisible()) return;
    isApplied = true;
    setGestureState(visualElement, 'whileFocus', true);
    runAfterRender(callbacks.onFocusStart);
  };
  const end = () => {
    if (!isApplied) return;
    isApplied = false;
    setGestureState(visualElement, 'whileFocus', false);
    runAfterRender(callbacks.onFocusEnd);
  };
  element.addEventListener('focus', start);
  element.addEventListener('blur', end);
  return () => {
    element.removeEventListener('focus', start);
    element.removeEventListener('blur', end);
  };
}

export function attachInViewGesture(
  element: Element,
  visualElement: Node,
  { root, margin, amount = 0, once }: ViewportOptions = {},
  callbacks: GestureProps
): Detach {
  if (typeof IntersectionObserver !== 'function') return () => {};
  let isInView = false;
  const observer = new IntersectionObserver(
    (entries) => {
      // One delivery may hold several entries for the element; only the newest tells where it is
      // now.
      const isIntersecting = entries.at(-1)?.isIntersecting;
      // An observer also reports right after `observe`. For an element out of view that says
      // false, which equals the initial value, so no end is reported without a start.
      if (isIntersecting === undefined || isIntersecting === isInView) return;
      isInView = isIntersecting;
      setGestureState(visualElement, 'whileInView', isInView);
      runAfterRender(isInView ? callbacks.onInViewStart : callbacks.onInViewEnd);
      // The first change that gets this far is an entry, so with `once` the element stays in its
      // in-view state.
      if (once) observer.disconnect();
    },
    {
      root: typeof root === 'function' ? root() : root,
      rootMargin: margin,
      threshold: typeof amount === 'number' ? amount : (IN_VIEW_THRESHOLDS[amount] ?? 0)
    }
  );
  observer.observe(element);
  return () => observer.disconnect();
}

/**
 * Gives the in-view gesture the common signature. This constant, and not `attachInViewGesture`, is
 * the key in the map of attached gestures.
 */
const attachInView: typeof attachHoverGesture = (element, visualElement, props) =>
  attachInViewGesture(element, visualElement, props.viewport, props);

const GESTURES: [attach: typeof attachHoverGesture, props: (keyof GestureProps)[]][] = [
  [attachHoverGesture, ['whileHover', 'onHoverStart', 'onHoverEnd']],
  [attachTapGesture, ['whileTap', 'onTapStart', 'onTap', 'onTapCancel']],
  [attachFocusGesture, ['whileFocus', 'onFocusStart', 'onFocusEnd']],
  [attachInView, ['whileInView', 'onInViewStart', 'onInViewEnd']]
];

export interface Gestures {
  /** Attaches each gesture that has a target or a callback by now. */
  sync(): void;
  detach(): void;
}

/**
 * `props` are read when they are due, so they may change while a gesture lasts. One that is attached stays so: nobody
 * would hear of its end else.
 */
export function createGestures(element: Element, visualElement: Node, props: GestureProps): Gestures {
  const attached = new Map<typeof attachHoverGesture, Detach>();
  let { viewport } = props;
  return {
    sync() {
      // Compared by identity: a new `viewport` object replaces the observer even if its fields are
      // equal. Deleting the entry lets the loop below attach it again.
      if (props.viewport !== viewport) {
        viewport = props.viewport;
        attached.get(attachInView)?.();
        attached.delete(attachInView);
      }
      for (const [attach, names] of GESTURES) {
        const isNew = !attached.has(attach) && names.some((name) => props[name]);
        if (isNew) attached.set(attach, attach(element, visualElement, props));
      }
    },
    detach() {
      for (const detach of attached.values()) detach();
      // Once emptied, the map lets a later `sync` attach everything anew.
      attached.clear();
    }
  };
}
