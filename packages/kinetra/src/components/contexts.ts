import { getContext, setContext } from 'svelte';
import type { NodeGroup, VisualElement } from '../engine';
import type { FeatureBundle } from '../features';
import type { MotionDomProjectionAdapter } from '../layout/projectionAdapter';
import type { AnimationOptions, Point } from '../types';
import type { AnimatePresenceContext } from '../utils/presence';

/** What a part of the screen sets for the motion elements in it. Its fields may be reactive getters. */
export interface MotionConfigProps {
  /** Lies under the `transition` of each element. */
  transition?: AnimationOptions;
  /** "user" follows the system's setting; without it everything moves. */
  reducedMotion?: 'always' | 'never' | 'user';
  skipAnimations?: boolean;
  /** Turns a point of the page into one of the element, where something scales or turns the page. */
  transformPagePoint?: (point: Point) => Point;
}

export interface LazyMotionContext {
  getFeatures(): FeatureBundle | undefined;
}

export interface LayoutGroupContext {
  /** Makes the `layoutId`s in it its own. */
  id?: string;
  /** Those whose layout changes together. */
  group?: NodeGroup;
  forceRender?: () => void;
}

/** Tells what stands in an `AnimatePresence` whether it still belongs there. */
export interface PresenceChildContext {
  readonly isPresent: boolean;
  readonly safeToRemove: () => void;
  readonly register: (id: unknown) => () => void;
  readonly onExitComplete: (id: unknown) => void;
}

/** A value that the elements inside may follow: reading it is tracked. */
export interface Followed<T> {
  readonly current: T;
}

function slot<T>(description: string) {
  const key = Symbol(description);
  return {
    key,
    get: () => getContext<T | undefined>(key),
    set: (value: T) => void setContext(key, value)
  };
}

export const { get: getMotionConfig, set: setMotionConfig } = slot<MotionConfigProps>('motionConfig');
export const { get: getLazyMotionContext, set: setLazyMotionContext } = slot<LazyMotionContext>('lazyMotion');

export const {
  key: LAYOUT_GROUP_CONTEXT_KEY,
  get: getLayoutGroupContext,
  set: setLayoutGroupContext
} = slot<LayoutGroupContext>('layout-group');

export const { get: getAnimatePresenceContext, set: setAnimatePresenceContext } =
  slot<AnimatePresenceContext>('animate-presence-context');
/** 0 directly inside an `AnimatePresence`, one more with each motion element. */
export const { get: getPresenceDepth, set: setPresenceDepth } = slot<number>('presence-depth-context');
export const { get: getPresenceChildContext, set: setPresenceChildContext } =
  slot<PresenceChildContext>('presence-child-context');

export const {
  key: VARIANT_CONTEXT_KEY,
  get: getVariantContext,
  set: setVariantContext
} = slot<Followed<string | undefined>>('variant-context');
export const {
  key: INITIAL_FALSE_CONTEXT_KEY,
  get: getInitialFalseContext,
  set: setInitialFalseContext
} = slot<boolean>('initial-false-context');
export const {
  key: INITIAL_VARIANT_CONTEXT_KEY,
  get: getInitialVariantContext,
  set: setInitialVariantContext
} = slot<string | string[] | undefined>('initial-variant-context');
export const {
  key: CUSTOM_CONTEXT_KEY,
  get: getCustomContext,
  set: setCustomContext
} = slot<Followed<unknown>>('custom-context');

export const {
  key: VISUAL_ELEMENT_TREE_CONTEXT_KEY,
  get: getVisualElementParent,
  set: setVisualElementParent
} = slot<VisualElement>('kinetra:visual-element-parent');
export const {
  key: MOTION_DOM_PROJECTION_CONTEXT_KEY,
  get: getMotionDomProjectionParent,
  set: setMotionDomProjectionParent
} = slot<MotionDomProjectionAdapter>('kinetra:projection-parent');

/** Gives a shared layout its name in the window: two groups may use the same id. */
export const scopeLayoutId = (groupId: string | undefined, layoutId: string): string =>
  groupId ? `${groupId}-${layoutId}` : layoutId;
