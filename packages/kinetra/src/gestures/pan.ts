/*
 * Turns pointer events into pan callbacks that carry point, delta, offset and velocity. A
 * pointerdown opens a session that listens on the window until the pointer comes up or is
 * cancelled. Move events only record the latest position; the engine's update step turns it into a
 * history entry and calls the handlers. The history feeds all the figures: its first entry is the
 * origin of the offset, its last the base of the delta, and its recent part gives the velocity.
 * Unless scheduling is turned off, handlers are wrapped to run in frame steps and to fall silent
 * once the attachment is dead.
 */
import { cancelFrame, frame, frameData, isPrimaryPointer, time } from '../engine';
import type { PanCallback, PanInfo, Point } from '../types';
import { runInFrame } from '../utils/frames';

const DEFAULT_THRESHOLD = 3;
const VELOCITY_WINDOW = 0.1;

export interface PanHandlers {
  /** The pointer went down. */
  onSessionStart?: PanCallback;
  /** It has moved far enough to mean it. */
  onStart?: PanCallback;
  onMove?: PanCallback;
  onEnd?: PanCallback;
  /** The pointer came up after any movement, however small. */
  onSessionEnd?: PanCallback;
}

export interface PanOptions {
  /** False: the handlers run at once, not in the engine's steps. */
  scheduleHandlers?: boolean;
  contextWindow?: Window;
  distanceThreshold?: number;
  /** What scrolls around this element counts as movement. */
  trackScrollFrom?: Element;
  transformPagePoint?: (point: Point) => Point;
  /** False: the owner calls `start`. */
  pointerDownListener?: boolean;
  /** A pan goes on after the end of its attachment until the pointer comes up. */
  continueSessionAfterDetach?: boolean;
}

interface HistoryEntry extends Point {
  timestamp: number;
}

const pagePoint = ({ pageX, pageY }: PointerEvent): Point => ({ x: pageX, y: pageY });
const subtract = (a: Point, b: Point): Point => ({ x: a.x - b.x, y: a.y - b.y });

/** Pixels per second over the last part of the way, `window` in seconds. */
export function computePanVelocity(history: HistoryEntry[], window: number): Point {
  const newest = history.at(-1);
  if (!newest || history.length < 2) return { x: 0, y: 0 };
  const span = window * 1000;
  // Takes the latest entry older than the window, so the measured time is usually a little longer
  // than `window`. If none is that old, the first entry serves.
  let sample = history.findLast(({ timestamp }) => newest.timestamp - timestamp > span) ?? history[0];
  // A rest before the movement would damp it.
  if (sample === history[0] && history.length > 2 && newest.timestamp - sample.timestamp > span * 2) {
    sample = history[1];
  }
  const seconds = (newest.timestamp - sample.timestamp) / 1000;
  // Entries with the same timestamp would otherwise divide by zero.
  if (seconds === 0) return { x: 0, y: 0 };
  const speed = (distance: number) => (distance / seconds === Infinity ? 0 : distance / seconds);
  return { x: speed(newest.x - sample.x), y: speed(newest.y - sample.y) };
}

type SessionOptions = Required<Pick<PanOptions, 'contextWindow' | 'distanceThreshold'>> &
  Pick<PanOptions, 'transformPagePoint'> & { element?: Element };

/** One gesture, from the pointer's going down to its coming up. */
export class PanGestureSession {
  /**
   * Oldest first. `infoAt` needs at least one entry, which the constructor pushes before it calls
   * a handler or adds a listener.
   */
  private readonly history: HistoryEntry[] = [];
  private hasStarted = false;
  /**
   * Stays null until the first move; a press without one ends with neither `onEnd` nor
   * `onSessionEnd`.
   */
  private lastMoveEvent: PointerEvent | null = null;
  /** On the page, before any transform. */
  private lastRawMovePoint: Point = { x: 0, y: 0 };
  private lastMovePoint: Point = { x: 0, y: 0 };
  private hasPendingMove = false;
  private readonly scrollPositions = new Map<EventTarget, Point>();
  /**
   * Every listener of the session carries this signal, so a single abort removes them all.
   */
  private readonly listening = new AbortController();

  constructor(
    event: PointerEvent,
    private handlers: PanHandlers,
    private readonly options: SessionOptions
  ) {
    if (!isPrimaryPointer(event)) return;
    const start = this.transformPoint(pagePoint(event));
    this.history.push({ ...start, timestamp: frameData.timestamp });
    handlers.onSessionStart?.(event, this.infoAt(start));

    const { contextWindow, element } = options;
    const { signal } = this.listening;
    // Capturing on the window hears the pointer outside the element too, and even where something
    // further down stops propagation.
    const listenerOptions = { passive: true, capture: true, signal };
    contextWindow.addEventListener('pointermove', this.handlePointerMove, listenerOptions);
    contextWindow.addEventListener('pointerup', this.handlePointerUp, listenerOptions);
    contextWindow.addEventListener('pointercancel', this.handlePointerUp, listenerOptions);
    if (element) this.startScrollTracking(element);
  }

  updateHandlers(handlers: PanHandlers): void {
    this.handlers = handlers;
  }

  /** Without any callback. */
  end(): void {
    this.listening.abort();
    this.scrollPositions.clear();
    // The update is scheduled to repeat, so it would go on after the session if it weren't
    // cancelled. That takes the same function object, hence the arrow function in a field.
    cancelFrame(this.updatePoint);
  }

  transformPoint(point: Point): Point {
    return this.options.transformPagePoint?.(point) ?? { ...point };
  }

  /**
   * Must be called before the point itself is pushed, or the delta would be zero.
   */
  private infoAt(point: Point): PanInfo {
    return {
      point,
      delta: subtract(point, this.history[this.history.length - 1]),
      offset: subtract(point, this.history[0]),
      velocity: computePanVelocity(this.history, VELOCITY_WINDOW)
    };
  }

  /**
   * Several moves between two frames collapse into one. No distance is lost, as the delta is
   * measured from the last history entry.
   */
  private readonly handlePointerMove = (event: PointerEvent): void => {
    this.lastMoveEvent = event;
    this.lastRawMovePoint = pagePoint(event);
    this.lastMovePoint = this.transformPoint(this.lastRawMovePoint);
    this.hasPendingMove = true;
    frame.update(this.updatePoint, true);
  };

  /** Runs in every frame from the first move on, so that the speed of a pointer that rests falls to nothing. */
  private readonly updatePoint = (): void => {
    // A scroll can schedule this before the pointer has moved at all, and there is no event to
    // hand on then.
    if (!this.lastMoveEvent) return;
    this.hasPendingMove = false;
    // Transformed again in each frame, because scrolling may have shifted the raw point since the
    // last move event.
    this.lastMovePoint = this.transformPoint(this.lastRawMovePoint);
    const info = this.infoAt(this.lastMovePoint);
    const { x, y } = info.offset;
    // Nothing enters the history below the threshold, so the first delta covers the whole way:
    // with a threshold of 3, a move to 2 px is held back and one to 5 px reports a delta of 5.
    if (!this.hasStarted && Math.hypot(x, y) < this.options.distanceThreshold) return;
    this.history.push({ ...this.lastMovePoint, timestamp: time.now() });
    if (!this.hasStarted) this.handlers.onStart?.(this.lastMoveEvent, info);
    this.hasStarted = true;
    this.handlers.onMove?.(this.lastMoveEvent, info);
  };

  private readonly handlePointerUp = (event: PointerEvent): void => {
    // A quick flick may end before any frame has handled its last move; without this, `onStart`
    // and `onMove` could be skipped.
    if (this.hasPendingMove) this.updatePoint();
    this.end();
    if (!this.lastMoveEvent) return;
    const isCancelled = event.type === 'pointercancel';
    // The coordinates of a cancel event aren't used; the last known point stands in for them.
    const info = this.infoAt(isCancelled ? this.lastMovePoint : this.transformPoint(pagePoint(event)));
    if (this.hasStarted) this.handlers.onEnd?.(event, info);
    this.handlers.onSessionEnd?.(event, info);
  };

  private startScrollTracking(element: Element): void {
    const { contextWindow } = this.options;
    const { signal } = this.listening;
    for (let ancestor = element.parentElement; ancestor; ancestor = ancestor.parentElement) {
      const { overflowX, overflowY } = getComputedStyle(ancestor);
      if (!/auto|scroll/.test(`${overflowX} ${overflowY}`)) continue;
      this.scrollPositions.set(ancestor, { x: ancestor.scrollLeft, y: ancestor.scrollTop });
    }
    this.scrollPositions.set(contextWindow, { x: contextWindow.scrollX, y: contextWindow.scrollY });
    // Scroll events of elements don't bubble, so they are caught in the capture phase. When the
    // page itself scrolls the target is the document, which isn't in the map, so the next listener
    // passes the window explicitly.
    const follow = ({ target }: Event) => this.handleScroll(target);
    contextWindow.addEventListener('scroll', follow, { capture: true, signal });
    contextWindow.addEventListener('scroll', () => this.handleScroll(contextWindow), { signal });
  }

  private handleScroll(target: EventTarget | null): void {
    const recorded = target && this.scrollPositions.get(target);
    if (!recorded) return;
    const { contextWindow } = this.options;
    const { scrollLeft, scrollTop } = target as Element;
    const isWindow = target === contextWindow;
    const present = isWindow
      ? { x: contextWindow.scrollX, y: contextWindow.scrollY }
      : { x: scrollLeft, y: scrollTop };
    const delta = subtract(present, recorded);
    if (delta.x === 0 && delta.y === 0) return;
    // The page moves under the pointer, or what the element stands in moves on the page.
    const [moved, sign] = isWindow ? [this.lastRawMovePoint, 1] : [this.history[0], -1];
    // Both cases make the offset grow by the scroll. Without a transform, 40 px down adds 40 to
    // the pointer's y for the window, or takes 40 from the origin's y for an ancestor. The points
    // are changed in place.
    moved.x += sign * delta.x;
    moved.y += sign * delta.y;
    // The new baseline keeps the next scroll event from counting this distance again.
    this.scrollPositions.set(target, present);
    frame.update(this.updatePoint, true);
  }
}

/**
 * Holds the wrappers, not the originals, so that a handler that is already wrapped isn't scheduled
 * twice.
 */
const wrapped = new WeakSet<PanCallback>();

/** Lets the handlers run in the engine's steps, as long as somebody wants to hear them. */
export function wrapPanHandlers(handlers: PanHandlers, isAlive: () => boolean): PanHandlers {
  const wrap = (handler: PanCallback | undefined, schedule: (run: () => void) => void) => {
    if (!handler || wrapped.has(handler)) return handler;
    const wrapper: PanCallback = (event, info) =>
      schedule(() => {
        // Asked when the step runs and not when it was scheduled, so a detach in between silences
        // the handler.
        if (isAlive()) runInFrame(() => handler(event, info));
      });
    wrapped.add(wrapper);
    return wrapper;
  };
  const update = (run: () => void) => void frame.update(run, false, true);
  const postRender = (run: () => void) => void frame.postRender(run);
  return {
    onSessionStart: wrap(handlers.onSessionStart, update),
    onStart: wrap(handlers.onStart, update),
    onMove: wrap(handlers.onMove, update),
    onEnd: wrap(handlers.onEnd, postRender),
    onSessionEnd: wrap(handlers.onSessionEnd, postRender)
  };
}

export interface PanAttachment {
  (): void;
  update(handlers: PanHandlers, options?: PanOptions): void;
  start(event: PointerEvent): void;
}

export function attachPanGesture(
  element: Element,
  initialHandlers: PanHandlers,
  initialOptions: PanOptions = {}
): PanAttachment {
  // Without a window, as on a server, callers get an attachment of the same shape that does
  // nothing.
  if (typeof window === 'undefined') return Object.assign(() => {}, { update() {}, start() {} });
  let options = initialOptions;
  let session: PanGestureSession | undefined;
  let isDetached = false;
  let isAlive = true;
  const prepare = (handlers: PanHandlers) =>
    options.scheduleHandlers === false ? handlers : wrapPanHandlers(handlers, () => isAlive);
  let handlers = prepare(initialHandlers);

  const start = (event: PointerEvent) => {
    if (isDetached || !isPrimaryPointer(event)) return;
    // The former session, if still running, ends without its end callbacks.
    session?.end();
    session = new PanGestureSession(event, handlers, {
      contextWindow: options.contextWindow ?? element.ownerDocument.defaultView ?? window,
      distanceThreshold: options.distanceThreshold ?? DEFAULT_THRESHOLD,
      transformPagePoint: options.transformPagePoint,
      element: options.trackScrollFrom
    });
  };
  const listener = start as EventListener;
  // Read only here: a later `update` neither adds nor removes this listener.
  if (options.pointerDownListener !== false) element.addEventListener('pointerdown', listener);

  const detach = () => {
    isDetached = true;
    element.removeEventListener('pointerdown', listener);
    // `isAlive` stays true here so that wrapped handlers are still heard until the pointer comes
    // up, while `isDetached` already bars new sessions.
    if (session && options.continueSessionAfterDetach) return;
    isAlive = false;
    session?.end();
    session = undefined;
  };
  return Object.assign(detach, {
    start,
    update(next: PanHandlers, nextOptions = options) {
      // Set before `prepare`, which reads `scheduleHandlers` from it. A running session takes the
      // new handlers but keeps the threshold, window and transform it began with.
      options = nextOptions;
      handlers = prepare(next);
      session?.updateHandlers(handlers);
    }
  });
}
