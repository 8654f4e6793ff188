import {
  animateMotionValue,
  frame,
  motionValue,
  setDragLock,
  transformProps,
  visualElementStore,
  type MotionValue
} from '../engine';
import { observeResize } from '../layout/observers';
import type {
  DragControls,
  DragProps,
  DragTransition,
  PanCallback,
  PanInfo,
  Point,
  Target,
  TargetValue,
  TransformTemplate
} from '../types';
import { runInFrame } from '../utils/frames';
import {
  addPixelOffset,
  AXES,
  composeDragTransform,
  constrainFromStart,
  constrainWithElastic,
  dragInertiaDefaults,
  isElementConstraint,
  measureDragConstraints,
  perAxis,
  pixelsOf,
  splitDragElastic,
  type Axis,
  type PerAxis,
  type Range
} from './dragMath';
import { attachPanGesture, type PanHandlers } from './pan';

const LOCK_DISTANCE = 4;
/** How far an element without constraints may slide. */
const FREE_RANGE = 1_000_000;
const SETTLED_DISTANCE = 0.01;
const FREE: Range = { min: -Infinity, max: Infinity };
const HOME: Range = { min: 0, max: 0 };

type Values = Record<string, TargetValue>;

export interface DragOptions {
  axis: DragProps['drag'];
  constraints?: DragProps['dragConstraints'];
  elastic?: DragProps['dragElastic'];
  momentum?: boolean;
  transition?: DragTransition;
  directionLock?: boolean;
  /** False: only the controls start a drag. */
  listener?: boolean;
  controls?: DragControls;
  callbacks?: {
    onStart?: PanCallback;
    onMove?: PanCallback;
    onEnd?: PanCallback;
    onDirectionLock?: (axis: Axis) => void;
    onTransitionEnd?: () => void;
  };
  /** The targets whose transforms the drag adds to. */
  baselineSources?: { initial?: Target; animate?: Target };
  getBaseTransformValues?: () => Values;
  getBaseTransform?: () => string;
  transformTemplate?: TransformTemplate;
  transformPagePoint?: (point: Point) => Point;
  /** Takes no lock, so that several elements can be dragged at once. */
  propagation?: boolean;
  snapToOrigin?: DragProps['dragSnapToOrigin'];
  boundMotionValues?: Partial<PerAxis<MotionValue>>;
}

export interface DragController {
  /** Ends it; a drag that runs goes on until the pointer comes up. */
  (): void;
  /** The element's own place has moved: it stays under the pointer. */
  adjustOrigin(dx: number, dy: number): void;
  updateOptions(options: DragOptions): void;
}

/** What carries the offset of an axis after the release. */
interface ReleaseValue {
  value: MotionValue;
  base: number;
  /** Nobody else draws it. */
  isLocal: boolean;
}

interface Release {
  stop(): void;
  /** Something else moves the element now. */
  handOff(): void;
}

function transformValuesOf(target: Target = {}): Values {
  const values: Values = {};
  for (const [name, value] of Object.entries(target)) {
    const resting = Array.isArray(value) ? value.at(-1) : value;
    const isDrawn = typeof resting === 'string' || typeof resting === 'number';
    if (isDrawn && transformProps.has(name)) values[name] = resting;
  }
  return values;
}

export function createDragController(element: HTMLElement, initialOptions: DragOptions): DragController {
  let options = initialOptions;
  let elastic = splitDragElastic(options.elastic);
  let baseline: Values = {};
  /** How far the element may go, counted from `constraintOrigin`. */
  let box: PerAxis<Range> | undefined;
  let constraintOrigin = perAxis(() => 0);

  const offset = perAxis(() => 0);
  let dragStartOffset = { ...offset };
  /** How far the layout has moved an axis that isn't dragged. */
  const originAdjustment = perAxis(() => 0);
  const axisWritten = perAxis(() => false);
  const localValues: Partial<PerAxis<MotionValue<number>>> = {};
  let dragging = false;
  let lockedAxis: Axis | undefined;
  let snapToCursorNext = false;
  let isDisposed = false;
  let releaseLock: (() => void) | null = null;
  let release: Release | undefined;
  let observed: Element | undefined;
  let stopObserving: (() => void)[] = [];

  const drags = (axis: Axis) => options.axis === axis || !['x', 'y', false, undefined].includes(options.axis);
  const boundValue = (axis: Axis) => options.boundMotionValues?.[axis];
  const visualElement = () => visualElementStore.get(element);
  const toElement = (point: Point) => options.transformPagePoint?.(point) ?? point;
  const largestElastic = () => Math.max(elastic.x.min, elastic.x.max, elastic.y.min, elastic.y.max);
  const snaps = (axis: Axis) => options.snapToOrigin === true || options.snapToOrigin === axis;
  const boundsOf = (axis: Axis): Range =>
    box ? { min: constraintOrigin[axis] + box[axis].min, max: constraintOrigin[axis] + box[axis].max } : FREE;

  function resolveConstraints() {
    box = measureDragConstraints(element, options.constraints, options.transformPagePoint);
    constraintOrigin = isElementConstraint(options.constraints) ? { ...offset } : perAxis(() => 0);
  }

  function derive() {
    elastic = splitDragElastic(options.elastic);
    const { initial, animate } = options.baselineSources ?? {};
    baseline = { ...transformValuesOf(initial), ...transformValuesOf(animate) };
    // The size of the one that is observed tells itself, and the element then keeps its share of the way.
    if (!observed || options.constraints !== observed) resolveConstraints();
    observeConstraints();
  }

  function releaseValue(axis: Axis): ReleaseValue {
    const bound = boundValue(axis);
    if (bound) return { value: bound, base: 0, isLocal: false };
    const base = pixelsOf(options.getBaseTransformValues?.()[axis] ?? baseline[axis]);
    const value = base === undefined ? undefined : visualElement()?.getValue(axis, base);
    if (value && base !== undefined) return { value, base, isLocal: false };
    return { value: (localValues[axis] ??= motionValue(offset[axis])), base: 0, isLocal: true };
  }

  function render(next: PerAxis<number>, writes = perAxis(() => true)) {
    for (const axis of AXES) {
      if (!drags(axis) || !writes[axis]) continue;
      offset[axis] = next[axis];
      const bound = boundValue(axis);
      if (bound && bound.get() !== next[axis]) bound.set(next[axis]);
    }
    const values: Values = { ...options.getBaseTransformValues?.(), ...baseline };
    const base = perAxis((axis) => values[axis]);
    const changed = AXES.filter((axis) => {
      const isDrawn = drags(axis) && !boundValue(axis);
      const shift = isDrawn ? offset[axis] : drags(axis) ? 0 : originAdjustment[axis];
      if (isDrawn || shift !== 0) values[axis] = addPixelOffset(base[axis], shift);
      return writes[axis] && (isDrawn || shift !== 0);
    });

    const node = visualElement();
    if (!node) {
      if (changed.length === 0) return;
      const authored = options.getBaseTransform?.() ?? '';
      element.style.transform = composeDragTransform(values, authored, options.transformTemplate) || 'none';
      return;
    }
    if (changed.length > 0) {
      for (const [name, value] of Object.entries(values)) {
        const isOwn = name === 'x' || name === 'y';
        if (!isOwn && node.getStaticValue(name) === undefined) node.setStaticValue(name, value);
      }
      for (const axis of changed) axisWritten[axis] = true;
      for (const axis of AXES) {
        if (!writes[axis] || !axisWritten[axis] || boundValue(axis)) continue;
        node.getValue(axis, base[axis] ?? 0)?.set(values[axis] ?? 0);
      }
    }
    node.render();
  }

  /** Something drawn between two frames of the engine may have written an older place. */
  function renderOnceMore() {
    requestAnimationFrame(() => {
      if (!dragging && !release) render(offset);
    });
  }

  function press(event: PointerEvent) {
    try {
      element.setPointerCapture(event.pointerId);
    } catch {
      // It has left the page, or the pointer is none that can be held.
    }
    release?.stop();
    for (const axis of AXES.filter(drags)) {
      const { value, base } = releaseValue(axis);
      value.stop();
      const present = parseFloat(value.get() ?? 0);
      if (!Number.isNaN(present)) offset[axis] = present - base;
    }
    if (!snapToCursorNext) return;
    snapToCursorNext = false;
    const point = toElement({ x: event.clientX, y: event.clientY });
    const { left, top, right, bottom } = element.getBoundingClientRect();
    const [start, end] = [toElement({ x: left, y: top }), toElement({ x: right, y: bottom })];
    render(perAxis((axis) => offset[axis] + point[axis] - (start[axis] + end[axis]) / 2));
  }

  function start(event: PointerEvent, info: PanInfo) {
    if (isDisposed) return;
    if (!options.propagation) {
      releaseLock?.();
      releaseLock = setDragLock(options.axis as boolean);
      if (!releaseLock) return;
    }
    resolveConstraints();
    dragging = true;
    element.dispatchEvent(new CustomEvent('kinetra:drag-start'));
    element.dataset.kinetraDragActive = 'true';
    lockedAxis = undefined;
    dragStartOffset = { ...offset };
    setWhileDrag(true);
    frame.update(() => runInFrame(() => options.callbacks?.onStart?.(event, info)), false, true);
  }

  function setWhileDrag(isActive: boolean) {
    const node = visualElement();
    if (node?.getProps().whileDrag) void node.animationState?.setActive('whileDrag', isActive);
  }

  function move(event: PointerEvent, info: PanInfo) {
    if (!dragging) return;
    const { x, y } = info.offset;
    const canLock = options.directionLock && !lockedAxis && drags('x') && drags('y');
    if (canLock && Math.hypot(x, y) >= LOCK_DISTANCE) {
      lockedAxis = Math.abs(x) > Math.abs(y) ? 'x' : 'y';
      options.callbacks?.onDirectionLock?.(lockedAxis);
    }
    render(
      perAxis((axis) => {
        const from = dragStartOffset[axis];
        if (!drags(axis) || (lockedAxis && lockedAxis !== axis)) return from;
        const wanted = from + info.offset[axis];
        return box ? constrainFromStart(wanted, from, boundsOf(axis), elastic[axis]) : wanted;
      })
    );
    frame.update(() => runInFrame(() => options.callbacks?.onMove?.(event, info)), false, true);
  }

  function end(event: PointerEvent, info: PanInfo) {
    if (!dragging) return;
    dragging = false;
    releaseLock?.();
    releaseLock = null;
    delete element.dataset.kinetraDragActive;
    setWhileDrag(false);
    try {
      element.releasePointerCapture(event.pointerId);
    } catch {
      // It was never held.
    }
    const isCancelled = event.type === 'pointercancel';
    if (isCancelled) comeToRest();
    else if (options.momentum === false) settle();
    else slide(info.velocity);
    frame.postRender(() => {
      if (!element.isConnected) render(perAxis(() => 0));
      runInFrame(() => options.callbacks?.onEnd?.(event, info));
    });
  }

  const releasedAxes = () => AXES.filter((axis) => drags(axis) && (!lockedAxis || lockedAxis === axis));

  const restingOffset = () =>
    perAxis((axis) => {
      if (lockedAxis && lockedAxis !== axis) return dragStartOffset[axis];
      if (!drags(axis)) return offset[axis];
      return snaps(axis) ? 0 : constrainWithElastic(offset[axis], boundsOf(axis));
    });

  function comeToRest() {
    render(restingOffset());
    options.callbacks?.onTransitionEnd?.();
  }

  const releaseSettings = () => ({ ...dragInertiaDefaults(largestElastic()), ...options.transition });

  const finite = (bound: number | undefined, base: number) =>
    bound !== undefined && Number.isFinite(bound) ? bound + base : undefined;

  /** Lets go of the element, which slides on. */
  function slide(velocity: Point) {
    const { min, max, ...settings } = releaseSettings();
    const animations = releasedAxes().map((axis) => {
      const constrained = box ? boundsOf(axis) : undefined;
      const limits = snaps(axis) ? HOME : { min: min ?? constrained?.min, max: max ?? constrained?.max };
      return {
        axis,
        from: offset[axis],
        transition: { ...settings, type: 'inertia', velocity: velocity[axis] },
        limits,
        clamp: snaps(axis)
          ? HOME
          : (constrained ?? { min: offset[axis] - FREE_RANGE, max: offset[axis] + FREE_RANGE })
      };
    });
    startRelease(animations);
  }

  /** Without momentum the element only comes back to where it may be. */
  function settle() {
    const target = restingOffset();
    if (largestElastic() === 0) {
      render(target);
      return startRelease([]);
    }
    const { timeConstant, bounceStiffness, bounceDamping, restDelta, restSpeed } = releaseSettings();
    const rest = { velocity: 0, restDelta, restSpeed };
    const back = { ...rest, type: 'inertia', power: 0, timeConstant, bounceStiffness, bounceDamping };
    const spring = { ...rest, type: 'spring', stiffness: bounceStiffness, damping: bounceDamping };
    const animations: ReleaseAnimation[] = [];
    for (const axis of releasedAxes()) {
      const bounds = snaps(axis) ? HOME : boundsOf(axis);
      const from = offset[axis];
      const isOutside = from < bounds.min || from > bounds.max;
      if (!isOutside && Math.abs(from - target[axis]) <= SETTLED_DISTANCE) {
        offset[axis] = target[axis];
        continue;
      }
      animations.push({
        axis,
        from,
        to: isOutside ? undefined : target[axis],
        transition: isOutside ? back : spring,
        limits: isOutside ? bounds : {},
        clamp: bounds
      });
    }
    startRelease(animations);
  }

  interface ReleaseAnimation {
    axis: Axis;
    from: number;
    to?: number;
    transition: object;
    limits: Partial<Range>;
    /** Where the offset must be in the end. */
    clamp: Range;
  }

  function startRelease(animations: ReleaseAnimation[]) {
    const followed = animations.map((animation) => ({ ...animation, ...releaseValue(animation.axis) }));
    const subscriptions: (() => void)[] = [];
    let isOver = false;
    const finish = () => {
      if (isOver) return false;
      isOver = true;
      for (const unsubscribe of subscriptions) unsubscribe();
      if (release === own) release = undefined;
      return true;
    };
    const complete = () => {
      if (!finish()) return;
      for (const { axis, clamp, value, base } of followed) {
        offset[axis] = constrainWithElastic(offset[axis], clamp);
        value.set(offset[axis] + base);
      }
      if (followed.length === 0 || followed.some(({ isLocal }) => isLocal)) render(offset);
      renderOnceMore();
      options.callbacks?.onTransitionEnd?.();
    };
    const own: Release = {
      stop() {
        if (!finish()) return;
        for (const { value } of followed) value.stop();
        renderOnceMore();
      },
      handOff: () => void finish()
    };
    release = own;

    const running = followed.map(({ axis, from, to = from, transition, limits, value, base, isLocal }) => {
      value.jump(from + base);
      subscriptions.push(
        value.on('change', (latest) => {
          offset[axis] = Number(latest) - base;
          if (isLocal) render(offset, { x: axis === 'x', y: axis === 'y' });
        })
      );
      const finished = value.start(
        animateMotionValue(axis, value, [from + base, to + base], {
          ...transition,
          min: finite(limits.min, base),
          max: finite(limits.max, base),
          isSync: true
        })
      );
      // Only now: its own start is no sign that somebody else has taken the value.
      subscriptions.push(value.on('animationStart', own.handOff), value.on('animationCancel', own.handOff));
      return finished;
    });
    if (running.length === 0) complete();
    else void Promise.all(running).then(complete);
  }

  function observeConstraints() {
    const { constraints } = options;
    const next = isElementConstraint(constraints) ? constraints : undefined;
    if (next === observed) return;
    for (const stop of stopObserving) stop();
    observed = next;
    stopObserving = next ? [observeResize(element, keepPlace), observeResize(next, keepPlace)] : [];
  }

  /** An element that rests at a quarter of its way rests there when the way has become longer. */
  function keepPlace() {
    if (!box) return resolveConstraints();
    const before = perAxis(boundsOf);
    release?.stop();
    const share = perAxis((axis) => {
      const { min, max } = before[axis];
      if (!Number.isFinite(max - min)) return undefined;
      return max === min ? 0 : Math.min(Math.max((offset[axis] - min) / (max - min), 0), 1);
    });
    resolveConstraints();
    if (!box) return;
    const moved = perAxis((axis) => drags(axis) && offset[axis] !== 0);
    const next = perAxis((axis) => {
      const { min, max } = boundsOf(axis);
      const part = share[axis];
      if (!moved[axis]) return offset[axis];
      return part === undefined ? constrainWithElastic(offset[axis], { min, max }) : min + part * (max - min);
    });
    if (AXES.some((axis) => next[axis] !== offset[axis])) render(next, moved);
  }

  const handlers: PanHandlers = { onSessionStart: press, onStart: start, onMove: move, onSessionEnd: end };
  const panOptions = () => ({
    transformPagePoint: options.transformPagePoint,
    trackScrollFrom: element,
    continueSessionAfterDetach: true,
    pointerDownListener: false,
    scheduleHandlers: false
  });

  derive();
  const pan = attachPanGesture(element, handlers, panOptions());
  const listen = (event: PointerEvent) => {
    if (options.listener !== false) pan.start(event);
  };
  element.addEventListener('pointerdown', listen);
  options.controls?._bind?.(
    element,
    (event, snapToCursor = false) => {
      snapToCursorNext = snapToCursor;
      pan.start(event);
    },
    () => release?.stop()
  );

  const dispose = () => {
    isDisposed = true;
    pan();
    release?.handOff();
    for (const stop of stopObserving) stop();
    stopObserving = [];
    element.removeEventListener('pointerdown', listen);
  };
  return Object.assign(dispose, {
    adjustOrigin(dx: number, dy: number) {
      if (!dragging) return;
      const shift = { x: dx, y: dy };
      for (const axis of AXES) {
        dragStartOffset[axis] += shift[axis];
        if (!drags(axis)) originAdjustment[axis] += shift[axis];
      }
      render(perAxis((axis) => offset[axis] + (drags(axis) ? shift[axis] : 0)));
    },
    updateOptions(next: DragOptions) {
      options = next;
      derive();
      pan.update(handlers, panOptions());
    }
  });
}
