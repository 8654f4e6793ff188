import type { Snippet } from 'svelte';
import type { MotionValue, Transition } from './engine';

export type TargetValue = string | number;

/** One step of an animation; null stands for the value at that moment, "+=20" for so much more than it. */
export type Keyframe = TargetValue | null | undefined;

/** Transition settings; those of a single value stand under its name. */
export type AnimationOptions = Omit<Transition, 'type' | 'ease'> & {
  type?: 'spring' | 'tween' | 'keyframes' | 'inertia' | false;
  ease?: string | number[] | string[] | ((progress: number) => number);
  [value: string]: any;
};

/** Values to animate to: one, or a list of keyframes. */
export type Target = {
  [value: string]: Keyframe | Keyframe[] | AnimationOptions | Target;
} & { transition?: AnimationOptions; transitionEnd?: Target };

export type Variants = Record<string, Target | ((custom: any) => Target)>;
export type Definition = Target | string | string[];

/** Drives a motion element from code. */
export interface AnimationControls {
  start(definition: Definition, transitionOverride?: AnimationOptions): unknown;
  /** Called by each element that is given the controls; gives back how to end it. */
  subscribe?(element: ControlledElement): () => void;
}

export interface ControlledElement {
  start(definition: Definition, transitionOverride?: AnimationOptions): Promise<unknown>;
  set(definition: Definition | ((custom: unknown) => Definition)): void;
  stop(): void;
}

export type LayoutAnimation = boolean | 'position' | 'x' | 'y' | 'size' | 'both' | 'preserve-aspect';
export type MotionStyle = Record<string, TargetValue | MotionValue | null | undefined>;
export type TransformTemplate = (values: Record<string, TargetValue>, generated: string) => string;

export interface Point {
  x: number;
  y: number;
}

export interface Box {
  x: { min: number; max: number };
  y: { min: number; max: number };
}

/** In page space: scrolling doesn't change it. */
export interface Rect {
  left: number;
  top: number;
  width: number;
  height: number;
}

export interface LayoutChange {
  layout: Box;
  snapshot: Box;
  delta: { x: AxisDelta; y: AxisDelta };
  hasLayoutChanged: boolean;
}

interface AxisDelta {
  translate: number;
  scale: number;
  origin: number;
  originPoint: number;
}

export interface ViewportOptions {
  root?: Element | (() => Element | null | undefined) | null;
  margin?: string;
  amount?: 'some' | 'all' | number;
  once?: boolean;
}

/** A pointer's way since it went down, in page pixels; `velocity` is in pixels per second. */
export interface PanInfo {
  point: Point;
  delta: Point;
  offset: Point;
  velocity: Point;
}

export type PanCallback = (event: PointerEvent, info: PanInfo) => void;

export interface Sides<Value = number> {
  top?: Value;
  left?: Value;
  right?: Value;
  bottom?: Value;
}

/** How a released element comes to rest. */
export interface DragTransition {
  power?: number;
  timeConstant?: number;
  bounceStiffness?: number;
  bounceDamping?: number;
  restDelta?: number;
  restSpeed?: number;
  min?: number;
  max?: number;
  modifyTarget?: (target: number) => number;
}

/** Starts drags of an element from elsewhere. */
export interface DragControls {
  _bind?(
    element: Element,
    start: (event: PointerEvent, snapToCursor?: boolean) => void,
    stop: () => void
  ): void;
  subscribe?(element: Element): void;
}

export interface GestureProps {
  whileHover?: Definition;
  whileTap?: Definition;
  whileFocus?: Definition;
  whileInView?: Definition;
  whileDrag?: Definition;
  whilePan?: Definition;
  viewport?: ViewportOptions;
  onHoverStart?: () => void;
  onHoverEnd?: () => void;
  onTapStart?: () => void;
  onTap?: () => void;
  onTapCancel?: () => void;
  onFocusStart?: () => void;
  onFocusEnd?: () => void;
  onInViewStart?: () => void;
  onInViewEnd?: () => void;
  onPanSessionStart?: PanCallback;
  onPanStart?: PanCallback;
  onPan?: PanCallback;
  onPanEnd?: PanCallback;
}

export interface DragProps {
  drag?: boolean | 'x' | 'y';
  /** How far the element may go, or the element that it stays inside. */
  dragConstraints?: Sides | Element | null;
  /** How far it gives beyond that: 0 not at all, 1 freely. */
  dragElastic?: boolean | number | Sides;
  dragMomentum?: boolean;
  dragTransition?: DragTransition;
  dragDirectionLock?: boolean;
  dragPropagation?: boolean;
  dragSnapToOrigin?: boolean | 'x' | 'y';
  dragListener?: boolean;
  dragControls?: DragControls;
  onDragStart?: PanCallback;
  onDrag?: PanCallback;
  onDragEnd?: PanCallback;
  onDirectionLock?: (axis: 'x' | 'y') => void;
  onDragTransitionEnd?: () => void;
}

export interface LayoutProps {
  /** Glides to its new place when its layout changes. */
  layout?: LayoutAnimation;
  /** Glides from where the last element of this id was drawn. */
  layoutId?: string;
  /** Marks what scrolls around elements with `layout`, so that they don't take a scroll for a move. */
  layoutScroll?: boolean;
  layoutDependency?: unknown;
  onProjectionUpdate?: (change: LayoutChange) => void;
  onLayoutMeasure?: (box: Box) => void;
}

export interface MotionProps extends GestureProps, DragProps, LayoutProps {
  key?: string | number | null;
  variants?: Variants;
  inherit?: boolean;
  custom?: unknown;
  initial?: Definition | false;
  animate?: Definition | AnimationControls;
  exit?: Definition;
  transition?: AnimationOptions;
  onAnimationStart?: (definition: Definition) => void;
  onAnimationComplete?: (definition: Definition) => void;
  transformTemplate?: TransformTemplate;
  style?: string | MotionStyle | null;
  children?: Snippet | MotionValue;
  motionValueChild?: MotionValue;
}
