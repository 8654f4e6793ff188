/** Watches on the page, shared by all motion elements. */
import { clearTransform, SIZE_ANIMATION_ATTRIBUTE } from './sizeCorrection';

type Stop = () => void;

const MOVE_RETRY_MS = 1000;
/**
 * Stands for "none in view" as a threshold: a plain 0 would become 1 in `watch`, while this value
 * is crossed as soon as a sliver shows.
 */
const BARELY_VISIBLE = 0.0000001;
const WATCHED_ANCESTORS = 4;
const OWN_ATTRIBUTES = { attributes: true, attributeFilter: ['class', 'data-presence-layout-hold'] };
const SUBTREE_CHILDREN = { childList: true, subtree: true };
/**
 * The old value has to be asked for: `changesLayout` compares it with the present style.
 */
const ANCESTOR_STYLE = { attributes: true, attributeFilter: ['style', 'class'], attributeOldValue: true };

/** Written in every frame of an animation, and no reason to measure. */
const WITHOUT_LAYOUT = new Set([
  ...['transform', 'transform-origin', 'translate', 'rotate', 'scale', 'will-change', 'opacity', 'filter']
]);

/** Scale, movement and turn of an element, as computed; null where it stands in space. */
export function readComputedTransform(
  element: Element
): { scale: number; x: number; y: number; rotate: number } | null {
  const { transform } = getComputedStyle(element);
  if (transform.includes('matrix3d')) return null;
  // With "none" there is no match, the list stays empty and the neutral values below are returned.
  const numbers = /matrix\(([^)]+)\)/.exec(transform)?.[1].split(',').map(Number) ?? [];
  const [a, b, , , x, y] = numbers;
  if (numbers.length !== 6 || !Number.isFinite(a) || !Number.isFinite(b)) {
    return { scale: 1, x: 0, y: 0, rotate: 0 };
  }
  // Scale and angle come from the first column alone: matrix(0, 2, -2, 0, 10, 5) gives scale 2, x
  // 10, y 5 and rotate 90.
  return {
    scale: Math.hypot(a, b),
    x: Number.isFinite(x) ? x : 0,
    y: Number.isFinite(y) ? y : 0,
    rotate: (Math.atan2(b, a) * 180) / Math.PI
  };
}

/**
 * Tells where in the window an element is, soon and whenever that changes, for any reason: the view that is watched is
 * cut down to its rectangle, which it then can't leave unnoticed.
 */
export function observeElementMove(element: Element, onMove: (rect: DOMRect) => void): Stop {
  if (typeof IntersectionObserver !== 'function') return () => {};
  let observer: IntersectionObserver | undefined;
  let retry: ReturnType<typeof setTimeout> | undefined;
  let isStopped = false;

  function observe(options: IntersectionObserverInit, onEntry: (entry: IntersectionObserverEntry) => void) {
    const callback = (entries: IntersectionObserverEntry[]) => onEntry(entries[entries.length - 1]);
    // With the document as root the margins also hold inside a frame. Browsers that take only an
    // element as root throw here, and get the default root.
    try {
      observer = new IntersectionObserver(callback, { ...options, root: element.ownerDocument });
    } catch {
      observer = new IntersectionObserver(callback, options);
    }
    observer.observe(element);
  }

  function end() {
    observer?.disconnect();
    clearTimeout(retry);
  }

  // Replaces the watch before it, so at most one observer and one timer are alive. `isStopped` is
  // asked because `onMove` may itself have stopped everything just before this call. A rect
  // without area gets no new watch.
  function watch(rect: DOMRect, wanted = 1) {
    end();
    if (isStopped || !rect.width || !rect.height) return;
    const { clientWidth, clientHeight } = element.ownerDocument.documentElement;
    // In the order of a root margin: top, right, bottom, left. In a window of 1000 by 800, a rect
    // at left 100, top 50, sized 200 by 100, gives 50, 700, 650, 100.
    const insets = [rect.top, clientWidth - rect.right, clientHeight - rect.bottom, rect.left];
    const threshold = Math.min(Math.max(wanted, 0), 1) || 1;
    let isFirst = true;
    // Rounding down leaves the watched area slightly larger than the rect, never smaller;
    // otherwise a fractional position would look partly cut off.
    observe(
      { threshold, rootMargin: insets.map((inset) => `${-Math.floor(inset)}px`).join(' ') },
      ({ boundingClientRect: now, intersectionRatio: share }) => {
        // An observer reports once right after it starts, without anything having moved.
        const wasFirst = isFirst;
        isFirst = false;
        if ((['left', 'top', 'width', 'height'] as const).some((side) => now[side] !== rect[side])) {
          onMove(now);
          watch(now);
        } else if (share !== threshold) {
          // Out of view from the start: looks again after the pause, and goes on so while nothing
          // shows. Otherwise the present share becomes the threshold: at 0.5 the new observer's
          // first report equals it and is ignored, and the next shift crosses it.
          if (wasFirst && share === 0) retry = setTimeout(() => watch(now, BARELY_VISIBLE), MOVE_RETRY_MS);
          else watch(now, share || 1);
        }
      }
    );
  }

  // The first report brings the starting rect without forcing a layout; `watch` then puts its own
  // observer in place of this one.
  observe({ threshold: 0 }, ({ boundingClientRect }) => {
    onMove(boundingClientRect);
    watch(boundingClientRect);
  });
  return () => {
    isStopped = true;
    end();
  };
}

let resizeObserver: ResizeObserver | undefined;
/**
 * Holds its elements strongly, so each stays here until its last callback is stopped. The same
 * function given twice for an element counts once.
 */
const resizeCallbacks = new Map<Element, Set<() => void>>();

export function observeResize(element: Element, onResize: () => void): Stop {
  if (typeof ResizeObserver !== 'function') return () => {};
  resizeObserver ??= new ResizeObserver((entries) => {
    for (const { target } of entries)
      for (const callback of [...(resizeCallbacks.get(target) ?? [])]) callback();
  });
  const callbacks = resizeCallbacks.get(element) ?? new Set();
  if (callbacks.size === 0) {
    resizeCallbacks.set(element, callbacks);
    resizeObserver.observe(element);
  }
  callbacks.add(onResize);
  return () => {
    if (!callbacks.delete(onResize) || callbacks.size > 0) return;
    resizeCallbacks.delete(element);
    resizeObserver?.unobserve(element);
  };
}

type MutationHandler = (records: MutationRecord[]) => void;

const mutationWatches = new Map<
  string,
  WeakMap<Node, { observer: MutationObserver; handlers: Set<MutationHandler> }>
>();

/** One observer for each element and kind of change, however many want to know. */
export function observeMutations(
  element: Node,
  options: MutationObserverInit,
  onChange: MutationHandler
): Stop {
  // The text is the key, so equal options written in another order of properties get an observer
  // of their own.
  const kind = JSON.stringify(options);
  const watches = mutationWatches.get(kind) ?? new WeakMap();
  mutationWatches.set(kind, watches);
  let watch = watches.get(element);
  if (!watch) {
    const handlers = new Set<MutationHandler>();
    const observer = new MutationObserver((records) => {
      for (const handler of [...handlers]) handler(records);
    });
    observer.observe(element, options);
    watch = { observer, handlers };
    watches.set(element, watch);
  }
  const { observer, handlers } = watch;
  handlers.add(onChange);
  return () => {
    if (!handlers.delete(onChange) || handlers.size > 0) return;
    observer.disconnect();
    if (watches.get(element) === watch) watches.delete(element);
  };
}

const layoutStyles = (text: string | null) =>
  (text ?? '')
    .split(';')
    .map((declaration) => {
      // A value may contain colons itself, as in a URL, so the rest is joined again. "width: 10px;
      // opacity: 0.5" becomes "width:10px".
      const [name, ...value] = declaration.split(':');
      return [name.trim().toLowerCase(), value.join(':').trim()];
    })
    .filter(([name]) => name && !WITHOUT_LAYOUT.has(name))
    .map((declaration) => declaration.join(':'))
    .join(';');

/**
 * A class change always counts. For a style, the old value is compared with what stands there now,
 * not with what that single record wrote.
 */
const changesLayout = ({ attributeName, oldValue, target }: MutationRecord) =>
  attributeName !== 'style' ||
  layoutStyles(oldValue) !== layoutStyles((target as Element).getAttribute('style'));

function ancestorsOf(element: Element): Element[] {
  const ancestors: Element[] = [];
  let ancestor = element.parentElement;
  while (ancestor && ancestors.length < WATCHED_ANCESTORS) {
    ancestors.push(ancestor);
    ancestor = ancestor.parentElement;
  }
  return ancestors;
}

/** Calls `onChange` when something in or around the element may have changed its layout, at most twice a frame. */
export function observeLayoutChanges(element: HTMLElement, onChange: () => void): Stop {
  let ancestors: Element[] = [];
  let ancestorWatches: Stop[] = [];
  let followUp: number | undefined;

  // Runs again on each check, since the element may have been moved to another parent; an
  // unchanged chain keeps its watches.
  function watchAncestors() {
    const present = ancestorsOf(element);
    const isSame =
      present.length === ancestors.length && present.every((one, index) => one === ancestors[index]);
    if (isSame) return;
    ancestorWatches.forEach((stop) => stop());
    ancestors = present;
    ancestorWatches = ancestors.map((ancestor) =>
      observeMutations(ancestor, ANCESTOR_STYLE, (records) => {
        if (records.some(changesLayout)) check();
      })
    );
    // Children that come or go anywhere under the parent, siblings included, can push the element.
    if (ancestors[0]) ancestorWatches.push(observeMutations(ancestors[0], SUBTREE_CHILDREN, check));
  }

  function check() {
    // `closest` begins with the element itself. During its own size animation nothing is reported;
    // during that of an ancestor each check is passed on at once, without a follow-up.
    const resized = element.closest(`[${SIZE_ANIMATION_ATTRIBUTE}]`);
    if (resized) {
      clearTransform(element);
      if (resized !== element) onChange();
      return;
    }
    watchAncestors();
    // Of three changes before the next frame, the first calls `onChange` at once and the other two
    // are covered by the single call in that frame.
    if (followUp !== undefined) return;
    followUp = requestAnimationFrame(() => {
      // Cleared before the call, so that a change after it can report again.
      followUp = undefined;
      onChange();
    });
    onChange();
  }

  watchAncestors();
  const watches = [
    observeResize(element, check),
    observeMutations(element, OWN_ATTRIBUTES, check),
    observeMutations(element, SUBTREE_CHILDREN, check)
  ];
  // `ancestorWatches` is read only now, because `watchAncestors` may have replaced the list since
  // the start.
  return () => {
    for (const stop of [...watches, ...ancestorWatches]) stop();
    if (followUp !== undefined) cancelAnimationFrame(followUp);
  };
}
