import type { Snippet } from 'svelte';

export type TargetValue = string | number;

/** Transition settings; those of a single value stand under its name. */
export interface AnimationOptions {
  type?: 'spring' | 'tween' | 'keyframes' | 'inertia';
  duration?: number;
  delay?: number;
  ease?: string | number[] | string[];
  stiffness?: number;
  damping?: number;
  mass?: number;
  bounce?: number;
  repeat?: number;
  repeatType?: 'loop' | 'reverse' | 'mirror';
  repeatDelay?: number;
  times?: number[];
  [value: string]: unknown;
}

/** Values to animate to: one, or a list of keyframes. */
export type Target = {
  [value: string]: TargetValue | (TargetValue | null)[] | AnimationOptions | Target | undefined;
} & { transition?: AnimationOptions; transitionEnd?: Target };

export type Variants = Record<string, Target | ((custom: any) => Target)>;
export type Definition = Target | string | string[];
export type LayoutAnimation = boolean | 'position' | 'x' | 'y' | 'size' | 'both' | 'preserve-aspect';

export interface ViewportOptions {
  root?: Element;
  margin?: string;
  amount?: 'some' | 'all' | number;
  once?: boolean;
}

export interface MotionProps {
  key?: string | number;
  variants?: Variants;
  inherit?: boolean;
  custom?: unknown;
  initial?: Definition | false;
  animate?: Definition;
  exit?: Definition;
  transition?: AnimationOptions;
  onAnimationStart?: (definition: Definition) => void;
  onAnimationComplete?: (definition: Definition) => void;
  transformTemplate?: (values: Record<string, TargetValue>, generated: string) => string;
  style?: string | Record<string, TargetValue> | null;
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
  layout?: LayoutAnimation;
  layoutId?: string;
  layoutScroll?: boolean;
  layoutDependency?: unknown;
  children?: Snippet;
}
