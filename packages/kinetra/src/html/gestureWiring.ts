import { animateVisualElement, transformProps } from '../engine';
import { createDragController, type DragController, type DragOptions } from '../gestures/drag';
import { createGestures, type Gestures } from '../gestures/gestures';
import { attachPanGesture, type PanAttachment, type PanHandlers } from '../gestures/pan';
import type { AnimationOptions, GestureProps, Target, TargetValue } from '../types';
import { isNotEmpty } from '../utils/guards';
import {
  extractTransform,
  getStyleMotionValues,
  isMotionStyleObject,
  resolveMotionStyle
} from '../utils/style';
import { resolveWhile } from '../utils/variants';
import { readBaseTarget } from '../utils/visualElement';
import type { MotionElement } from './motionElement.svelte';

/** Lets one motion element answer the pointer and the keyboard, from the moment that it stands. */
export class GestureWiring {
  drag: DragController | undefined;
  private gestures: Gestures | undefined;
  private pan: PanAttachment | undefined;
  /** What `whilePan` has changed, to go back to. */
  private beforePan: Target | undefined;

  constructor(private readonly host: MotionElement) {}

  sync(): void {
    const { element, isReady, now } = this.host;
    if (!element || !isReady) return;
    if (now.features.gestures) {
      this.gestures ??= createGestures(element, this.host.visualElement!, this.liveProps);
      this.gestures.sync();
    } else {
      this.gestures?.detach();
    }
    this.syncPan(element);
    this.syncDrag(element);
  }

  unmount(): void {
    this.gestures?.detach();
    this.endPan();
    this.drag?.();
    this.drag = undefined;
  }

  /** The callbacks of the moment in which they are called. */
  private readonly liveProps: GestureProps = new Proxy(
    {},
    { get: (_, name) => this.host.now.own[name as keyof GestureProps] }
  );

  private get whilePan(): Target | undefined {
    const { own, variants, custom } = this.host.now;
    return resolveWhile(own.whilePan, variants, custom);
  }

  private syncPan(element: HTMLElement) {
    const { own, features, config } = this.host.now;
    const { onPan, onPanStart, onPanEnd, onPanSessionStart } = own;
    const isWanted =
      features.gestures &&
      !own.drag &&
      Boolean(onPan || onPanStart || onPanEnd || onPanSessionStart || own.whilePan);
    if (!isWanted) return this.endPan();
    const options = { transformPagePoint: config?.transformPagePoint };
    const handlers: PanHandlers = {
      onSessionStart: onPanSessionStart,
      onStart: (event, info) => {
        this.startWhilePan();
        onPanStart?.(event, info);
      },
      onMove: onPan,
      onEnd: (event, info) => {
        this.endWhilePan();
        onPanEnd?.(event, info);
      }
    };
    if (this.pan) this.pan.update(handlers, options);
    else this.pan = attachPanGesture(element, handlers, options);
  }

  private endPan() {
    this.pan?.();
    this.pan = undefined;
    this.endWhilePan();
  }

  private startWhilePan() {
    const target = this.whilePan;
    const node = this.host.visualElement!;
    if (!isNotEmpty(target)) return;
    this.beforePan = {};
    for (const name of Object.keys(target).filter((name) => name !== 'transition')) {
      this.beforePan[name] = readBaseTarget(node, name) ?? node.readValue(name, target[name] as TargetValue);
    }
    this.animateTo(target, target.transition ? undefined : this.host.now.transition);
  }

  private endWhilePan() {
    if (!this.beforePan) return;
    this.animateTo(this.beforePan, this.host.now.transition);
    this.beforePan = undefined;
  }

  private animateTo(target: Target, transitionOverride: AnimationOptions | undefined) {
    void animateVisualElement(this.host.visualElement!, target, { transitionOverride });
  }

  private syncDrag(element: HTMLElement) {
    const { own, features } = this.host.now;
    if (!features.drag || !own.drag || own.dragConstraints === null) {
      this.drag?.();
      this.drag = undefined;
    } else if (this.drag) {
      this.drag.updateOptions(this.dragOptions());
    } else {
      this.drag = createDragController(element, this.dragOptions());
      try {
        own.dragControls?.subscribe?.(element);
      } catch {
        // The controls are the caller's, and the element can be dragged without them.
      }
    }
  }

  private dragOptions(): DragOptions {
    const { own, initialKeyframes, animateKeyframes, config } = this.host.now;
    const { style } = own;
    const { x, y } = getStyleMotionValues(style) ?? {};
    return {
      axis: own.drag,
      constraints: own.dragConstraints,
      elastic: own.dragElastic,
      momentum: own.dragMomentum,
      transition: own.dragTransition,
      directionLock: own.dragDirectionLock,
      listener: own.dragListener,
      controls: own.dragControls,
      callbacks: {
        onStart: own.onDragStart,
        onMove: own.onDrag,
        onEnd: own.onDragEnd,
        onDirectionLock: own.onDirectionLock,
        onTransitionEnd: own.onDragTransitionEnd
      },
      baselineSources: { initial: initialKeyframes, animate: animateKeyframes },
      getBaseTransformValues: () => {
        const values = isMotionStyleObject(style) ? Object.entries(resolveMotionStyle(style)) : [];
        return Object.fromEntries(
          values.filter(
            ([name, value]) => transformProps.has(name) && ['string', 'number'].includes(typeof value)
          )
        ) as Record<string, TargetValue>;
      },
      getBaseTransform: () => extractTransform(style),
      transformTemplate: own.transformTemplate,
      transformPagePoint: config?.transformPagePoint,
      propagation: own.dragPropagation,
      snapToOrigin: own.dragSnapToOrigin,
      boundMotionValues: x || y ? { x, y } : undefined
    };
  }
}
