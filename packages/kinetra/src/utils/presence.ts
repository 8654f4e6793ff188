import { createSubscriber } from 'svelte/reactivity';
import type { AnimationOptions, Target } from '../types';
import { animate, type AnimationControl } from './animate';
import {
  containsStatefulCloneContent,
  createExitClone,
  createPlaceholder,
  drawnScaleOf,
  placeClone,
  placePoppedClone,
  positioningParentOf,
  raiseClone,
  type ViewportRect
} from './exitClone';
import {
  captureScrollSnapshot,
  measurePopLayoutSnapshot,
  measureScrollDelta,
  observeStyleChanges,
  readAnimatedValues,
  snapshotComputedStyle,
  snapshotLayoutStyle,
  type AnimatedValues,
  type LayoutStyleSnapshot,
  type PopLayoutSnapshot,
  type ScrollSnapshot,
  type StyleSnapshot
} from './presenceSnapshots';
import { whenHidden } from './frames';
import { mergeTransitions } from './transitions';

const DEFAULT_EXIT_SECONDS = 0.35;

export type PresenceMode = 'sync' | 'wait' | 'popLayout';

export interface AnimatePresenceOptions {
  /** False: what is there at the start doesn't play its entrance. */
  initial?: boolean;
  mode?: PresenceMode;
  custom?: unknown;
  getCustom?: () => unknown;
  onExitComplete?: () => void;
  /** Called just before `onExitComplete`. */
  forceRender?: () => void;
}

/** Where a running exit stands, for the element of the same key that comes back. */
export interface ExitHandoff {
  from: AnimatedValues;
  /** What the values were before the exit. */
  base: AnimatedValues;
}

/** Leads those that come and go in one `AnimatePresence`. */
export interface AnimatePresenceContext {
  readonly initial: boolean;
  readonly mode: PresenceMode;
  /** With what exits are resolved; reactive. */
  readonly custom: unknown;
  getCustom(): unknown;
  setCustom(value: unknown): void;
  shouldAnimateEnter(key: string): boolean;
  isEnterBlocked(key?: string): boolean;
  /** Calls `callback` once, when those that wait may enter, unless the returned function is called before. */
  onEnterUnblocked(callback: () => void): () => void;
  readonly onExitComplete: (() => void) | undefined;
  registerChild(
    key: string,
    element: Element,
    exit: Target | undefined,
    transition: AnimationOptions,
    resolveExit?: (custom: unknown) => Target | undefined
  ): void;
  /** `settled`: no animation runs on the child any more. */
  updateChildState(key: string, rect: DOMRect, style: CSSStyleDeclaration, settled?: boolean): void;
  updateChildAnimatedStyle(key: string, opacity: string, transform: string): void;
  /** The child is torn down: its exit starts. */
  unregisterChild(key: string): void;
  dispose(): void;
  /** Ends the running exit of a key that comes back. */
  takeExitHandoff(key: string): ExitHandoff | undefined;
  notifyExitStart(): void;
  notifyExitComplete(): void;
}

interface PresenceChildRecord {
  element: Element;
  exit: Target | undefined;
  resolveExit: ((custom: unknown) => Target | undefined) | undefined;
  mergedTransition: AnimationOptions;
  lastRect: ViewportRect;
  lastStyleSnapshot: StyleSnapshot;
  lastLayoutStyle: LayoutStyleSnapshot;
  lastPopLayoutSnapshot: PopLayoutSnapshot | undefined;
  insertionParent: HTMLElement | null;
  lastScrollSnapshot: ScrollSnapshot;
  stopObservingStyle: () => void;
  /** The next sibling that this controller knows. */
  lastNextSibling: Element | null;
  lastAnimatedOpacity: string | undefined;
}

interface ActiveExit {
  clone: HTMLElement;
  child: PresenceChildRecord;
  placeholder: HTMLElement | undefined;
  slotParent: HTMLElement;
  cancelled: boolean;
  frame: number | undefined;
  base: AnimatedValues | undefined;
  animation: AnimationControl | undefined;
  stopWatching: () => void;
}

const isInWindow = typeof window !== 'undefined';

/**
 * The framework takes an element out of the page before anyone hears of it. What leaves is therefore drawn once more,
 * from snapshots kept while it lived, and the copy plays the exit.
 */
export function createAnimatePresenceContext(options: AnimatePresenceOptions): AnimatePresenceContext {
  const mode = options.mode ?? 'sync';
  const children = new Map<string, PresenceChildRecord>();
  const activeExits = new Map<string, ActiveExit>();
  const exitPlaceholders = new Map<string, HTMLElement>();
  const seenKeys = new Set<string>();
  const exitedKeys = new Set<string>();
  const enterUnblockedCallbacks = new Set<() => void>();
  let disposed = false;
  let inFlightExits = 0;
  let enterBlocked = false;

  let storedCustom = options.custom;
  const customSubscribers = new Set<() => void>();
  const followCustom = createSubscriber((update) => {
    customSubscribers.add(update);
    return () => customSubscribers.delete(update);
  });
  const getCustom = () => options.getCustom?.() ?? storedCustom;

  let isInitialRenderPhase = options.initial === false;
  let initialFrame: number | undefined;
  if (isInitialRenderPhase && isInWindow) {
    initialFrame = requestAnimationFrame(() => {
      initialFrame = requestAnimationFrame(() => (isInitialRenderPhase = false));
    });
  }

  let refreshFrame: number | undefined;
  const structureObserver =
    isInWindow && typeof MutationObserver === 'function'
      ? new MutationObserver(() => {
          restoreExits();
          scheduleSnapshotRefresh();
        })
      : undefined;

  function scheduleSnapshotRefresh() {
    if (disposed) return;
    refreshFrame ??= requestAnimationFrame(() => {
      refreshFrame = undefined;
      for (const child of children.values()) if (child.element.isConnected) refreshLook(child);
    });
  }

  function refreshLook(child: PresenceChildRecord) {
    child.lastStyleSnapshot = snapshotComputedStyle(getComputedStyle(child.element), child.element);
  }

  function refreshSiblingAnchors() {
    const known = new Set<Element>(exitPlaceholders.values());
    for (const { element } of children.values()) known.add(element);
    for (const child of children.values()) {
      if (!child.element.isConnected) continue;
      let sibling = child.element.nextElementSibling;
      while (sibling && !known.has(sibling)) sibling = sibling.nextElementSibling;
      child.lastNextSibling = sibling;
    }
  }

  /** Before which node a child stands or stood; null at the end. */
  function resolvePlaceholderAnchor(child: PresenceChildRecord): Element | null {
    if (child.element.isConnected) return child.element;
    let anchor = child.lastNextSibling;
    if (!anchor || anchor.isConnected) return anchor;
    const byElement = new Map(Array.from(children.values(), (one) => [one.element, one]));
    while (anchor && !anchor.isConnected) anchor = byElement.get(anchor)?.lastNextSibling ?? null;
    return anchor;
  }

  function insertAtAnchor(node: HTMLElement, parent: HTMLElement, anchor: Element | null | undefined) {
    parent.insertBefore(node, anchor?.parentNode === parent ? anchor : null);
  }

  /** The framework takes along what stands among the nodes of an element that it removes. */
  function restoreExits() {
    for (const { clone, child, placeholder, slotParent } of activeExits.values()) {
      if (clone.isConnected || !slotParent.isConnected) continue;
      const anchor = resolvePlaceholderAnchor(child);
      if (placeholder) insertAtAnchor(placeholder, slotParent, anchor);
      insertAtAnchor(clone, slotParent, placeholder ?? anchor);
    }
  }

  function removeExitPlaceholder(key: string, placeholder = exitPlaceholders.get(key)) {
    if (!placeholder) return;
    placeholder.remove();
    // A later exit of the same key keeps its own.
    if (exitPlaceholders.get(key) === placeholder) exitPlaceholders.delete(key);
    refreshSiblingAnchors();
    scheduleSnapshotRefresh();
  }

  function releaseEnters() {
    if (mode !== 'wait' || !enterBlocked) return;
    enterBlocked = false;
    notifyEnterUnblocked();
  }

  function notifyEnterUnblocked() {
    const callbacks = [...enterUnblockedCallbacks];
    enterUnblockedCallbacks.clear();
    for (const callback of callbacks) {
      try {
        callback();
      } catch (error) {
        console.error('[presence] onEnterUnblocked callback error:', error);
      }
    }
  }

  function startExit() {
    if (disposed) return;
    if (mode === 'wait') enterBlocked = true;
    inFlightExits++;
  }

  function finishExit() {
    if (disposed || --inFlightExits > 0) return;
    options.forceRender?.();
    options.onExitComplete?.();
    releaseEnters();
  }

  /** The others wait for the one that came first. */
  const isFirst = (key: string) => children.keys().next().value === key;

  /** An exit that is taken back isn't complete. */
  function cancelExit() {
    if (--inFlightExits === 0) releaseEnters();
  }

  const resolveExitOf = ({ resolveExit, exit }: PresenceChildRecord) => resolveExit?.(getCustom()) ?? exit;

  /** A new element under the key keeps its record. */
  function forget(key: string, child: PresenceChildRecord) {
    if (children.get(key)?.element !== child.element) return;
    // Where no exit ends, nothing else would ever let those in who wait for this one.
    const isAwaited = mode === 'wait' && inFlightExits === 0 && isFirst(key);
    children.delete(key);
    if (isAwaited) notifyEnterUnblocked();
  }

  function removeExit(key: string, exit: ActiveExit) {
    if (activeExits.get(key) === exit) activeExits.delete(key);
    exit.stopWatching();
    exit.clone.remove();
    forget(key, exit.child);
    removeExitPlaceholder(key, exit.placeholder);
  }

  function runExit(key: string, exit: ActiveExit) {
    exit.frame = undefined;
    if (exit.cancelled || disposed) return;
    const definition = resolveExitOf(exit.child);
    if (!definition) return removeExit(key, exit);
    const { ease, transition, ...keyframes } = definition;
    const settings = mergeTransitions(
      { duration: DEFAULT_EXIT_SECONDS },
      exit.child.mergedTransition,
      transition,
      ease ? { ease: ease as AnimationOptions['ease'] } : undefined
    );
    startExit();
    exit.base = readAnimatedValues(exit.clone, Object.keys(keyframes));
    exit.animation = animate(exit.clone, keyframes, settings);
    const end = () => {
      if (exit.cancelled || disposed) return;
      removeExit(key, exit);
      finishExit();
    };
    exit.animation.finished.then(end, end);
  }

  /** Nobody sees it. */
  function skipExit(key: string, exit: ActiveExit) {
    if (exit.frame !== undefined) {
      cancelAnimationFrame(exit.frame);
      runExit(key, exit);
    }
    exit.animation?.stop();
  }

  function scrolledRectOf({ lastRect, lastScrollSnapshot }: PresenceChildRecord): ViewportRect {
    const { left, top, width, height } = lastRect;
    const scrolled = measureScrollDelta(lastScrollSnapshot);
    return { left: left - scrolled.x, top: top - scrolled.y, width, height };
  }

  function drawExit(key: string, child: PresenceChildRecord) {
    restoreExits();
    const { element } = child;
    const isLive = element.isConnected;
    let rect: ViewportRect = isLive ? element.getBoundingClientRect() : child.lastRect;
    if (isLive) {
      const style = getComputedStyle(element);
      child.lastStyleSnapshot = snapshotComputedStyle(style, element);
      child.lastLayoutStyle = snapshotLayoutStyle(style);
      child.lastScrollSnapshot = captureScrollSnapshot(element);
      if (mode === 'popLayout') child.lastPopLayoutSnapshot = measurePopLayoutSnapshot(element, style);
    }

    const insertionParent = [element.parentElement, child.insertionParent].find(
      (parent) => parent?.isConnected
    );
    const slotParent = insertionParent ?? element.ownerDocument.body;
    const positioningParent = positioningParentOf(slotParent);
    const anchor = resolvePlaceholderAnchor(child);
    let placeholder: HTMLElement | undefined;
    const isInFlow = !['absolute', 'fixed'].includes(child.lastLayoutStyle.position);
    if (mode !== 'popLayout' && isInFlow && insertionParent) {
      placeholder = createPlaceholder(element, rect, drawnScaleOf(positioningParent), child.lastLayoutStyle);
      insertAtAnchor(placeholder, insertionParent, anchor);
      exitPlaceholders.set(key, placeholder);
    }
    if (!isLive) {
      const measured = placeholder?.getBoundingClientRect();
      rect = measured && (measured.width > 0 || measured.height > 0) ? measured : scrolledRectOf(child);
    }

    const clone = createExitClone(element, child.lastStyleSnapshot, child.lastAnimatedOpacity, mode);
    if (mode === 'popLayout' && child.lastPopLayoutSnapshot) {
      placePoppedClone(clone, child.lastPopLayoutSnapshot);
    } else {
      placeClone(clone, rect, positioningParent);
    }
    raiseClone(clone, [slotParent, positioningParent]);
    insertAtAnchor(clone, slotParent, placeholder ?? anchor);

    const exit: ActiveExit = {
      clone,
      child,
      placeholder,
      slotParent,
      cancelled: false,
      frame: undefined,
      base: undefined,
      animation: undefined,
      stopWatching: whenHidden(() => skipExit(key, exit))
    };
    activeExits.set(key, exit);
    exit.frame = requestAnimationFrame(() => runExit(key, exit));
  }

  return {
    initial: options.initial !== false,
    mode,
    onExitComplete: options.onExitComplete,
    get custom() {
      followCustom();
      return getCustom();
    },
    getCustom,
    setCustom(value) {
      if (Object.is(value, storedCustom)) return;
      storedCustom = value;
      for (const update of [...customSubscribers]) update();
    },
    shouldAnimateEnter: (key) => exitedKeys.has(key) || !isInitialRenderPhase || seenKeys.has(key),
    isEnterBlocked(key) {
      if (disposed || mode !== 'wait') return false;
      if (inFlightExits > 0) return true;
      // Of several that come at once the first may enter; each would else wait for the others.
      return key !== undefined && children.size > 0 && !isFirst(key);
    },
    onEnterUnblocked(callback) {
      if (disposed) return () => {};
      enterUnblockedCallbacks.add(callback);
      return () => enterUnblockedCallbacks.delete(callback);
    },

    registerChild(key, element, exit, mergedTransition, resolveExit) {
      if (disposed) return;
      if (exitedKeys.has(key)) removeExitPlaceholder(key);
      const style = getComputedStyle(element);
      seenKeys.add(key);
      exitedKeys.delete(key);
      children.get(key)?.stopObservingStyle();
      const child: PresenceChildRecord = {
        element,
        exit,
        resolveExit,
        mergedTransition,
        lastRect: element.getBoundingClientRect(),
        lastStyleSnapshot: snapshotComputedStyle(style, element),
        lastLayoutStyle: snapshotLayoutStyle(style),
        lastPopLayoutSnapshot: mode === 'popLayout' ? measurePopLayoutSnapshot(element, style) : undefined,
        insertionParent: element.parentElement,
        lastScrollSnapshot: captureScrollSnapshot(element),
        stopObservingStyle: observeStyleChanges(element, () => refreshLook(child)),
        lastNextSibling: null,
        lastAnimatedOpacity: undefined
      };
      children.set(key, child);
      if (element.parentElement) structureObserver?.observe(element.parentElement, { childList: true });
      refreshSiblingAnchors();
      scheduleSnapshotRefresh();
    },

    updateChildState(key, rect, style, settled = false) {
      const child = children.get(key);
      if (!child || rect.width <= 0 || rect.height <= 0) return;
      const { element } = child;
      child.lastRect = rect;
      child.lastLayoutStyle = snapshotLayoutStyle(style);
      if (settled && element.isConnected) child.lastStyleSnapshot = snapshotComputedStyle(style, element);
      child.lastScrollSnapshot = captureScrollSnapshot(element);
      if (mode === 'popLayout') child.lastPopLayoutSnapshot = measurePopLayoutSnapshot(element, style);
    },

    updateChildAnimatedStyle(key, opacity) {
      const child = children.get(key);
      if (child) child.lastAnimatedOpacity = opacity;
    },

    unregisterChild(key) {
      const child = children.get(key);
      if (disposed || !child) return;
      exitedKeys.add(key);
      child.stopObservingStyle();
      scheduleSnapshotRefresh();
      const hasExit = child.exit || child.resolveExit;
      if (hasExit && !containsStatefulCloneContent(child.element)) return drawExit(key, child);
      forget(key, child);
      refreshSiblingAnchors();
    },

    takeExitHandoff(key) {
      const exit = activeExits.get(key);
      if (!exit?.clone.isConnected) return undefined;
      const from = readAnimatedValues(exit.clone, Object.keys(resolveExitOf(exit.child) ?? {}));
      const { base = from, animation, child } = exit;
      exit.cancelled = true;
      exit.stopWatching();
      animation?.stop();
      activeExits.delete(key);
      exit.clone.remove();
      removeExitPlaceholder(key, exit.placeholder);
      forget(key, child);
      refreshSiblingAnchors();
      if (animation) cancelExit();
      return { from, base };
    },

    notifyExitStart: startExit,
    notifyExitComplete: finishExit,

    dispose() {
      if (disposed) return;
      disposed = true;
      structureObserver?.disconnect();
      for (const frame of [initialFrame, refreshFrame]) if (frame !== undefined) cancelAnimationFrame(frame);
      for (const child of children.values()) child.stopObservingStyle();
      for (const exit of activeExits.values()) {
        exit.cancelled = true;
        exit.stopWatching();
        if (exit.frame !== undefined) cancelAnimationFrame(exit.frame);
        exit.animation?.stop();
        exit.clone.remove();
      }
      for (const placeholder of exitPlaceholders.values()) placeholder.remove();
      for (const table of [children, activeExits, exitPlaceholders, seenKeys, exitedKeys]) table.clear();
      enterUnblockedCallbacks.clear();
      customSubscribers.clear();
      inFlightExits = 0;
      enterBlocked = false;
    }
  };
}
