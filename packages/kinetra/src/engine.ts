/** The engine that animates, with the types that it lacks or has too narrow. Nothing else imports it. */
// Held at 14.1: from 14.2 on the browser itself moves elements, and where they lie without that can't be measured.
import * as engine from 'motion-dom';
import type { AnimationOptions, Definition, Target, TargetValue, TransformTemplate } from './types';

export * from 'motion-dom';

/** The props that the engine gets of a motion element. */
export type NodeProps = Record<string, any>;

/** Tells an element inside a held presence child whether it still belongs there. */
export interface NodePresence {
  id: string;
  isPresent: boolean;
  register?: (id: unknown) => () => void;
  onExitComplete?: (id: unknown) => void;
  initial?: false;
  custom?: unknown;
}

/** One element, as the engine knows it. */
export type VisualElement = {
  getProps(): NodeProps;
  update(props: NodeProps, presence: NodePresence | null): void;
  presenceContext: NodePresence | null;
  prevPresenceContext?: NodePresence | null;
  /** What its values were before they were animated: those that it was made with, and those read since. */
  initialValues: Record<string, TargetValue>;
  baseTarget: Record<string, TargetValue>;
} & engine.VisualElement<any>;

export interface VisualElementOptions {
  parent?: VisualElement;
  props: NodeProps;
  presenceContext: NodePresence | null;
  reducedMotionConfig?: engine.ReducedMotionConfig;
  skipAnimations?: boolean;
  blockInitialAnimation?: boolean;
  visualState: { latestValues: Record<string, TargetValue>; renderState: object };
}

type VisualElementClass<Kind> = new (
  options: VisualElementOptions,
  settings: { allowProjection: boolean }
) => Kind & VisualElement;

export const HTMLVisualElement = engine.HTMLVisualElement as VisualElementClass<engine.HTMLVisualElement>;
export const SVGVisualElement = engine.SVGVisualElement as VisualElementClass<engine.SVGVisualElement>;
export const visualElementStore = engine.visualElementStore as WeakMap<Element, VisualElement>;

/** What an element can do besides being drawn. */
export const Feature = engine.Feature as abstract new (
  node: VisualElement
) => engine.Feature<any> & { node: VisualElement };

export const setFeatureDefinitions = engine.setFeatureDefinitions as (
  definitions: Record<string, { isEnabled(props: NodeProps): boolean; Feature?: unknown } | undefined>
) => void;

/** One element in a layout animation. */
export type ProjectionNode = engine.IProjectionNode<any> & { pendingAnimation?: engine.Process };

export const HTMLProjectionNode = engine.HTMLProjectionNode as unknown as new (
  latestValues: VisualElement['latestValues'],
  parent: ProjectionNode | undefined
) => ProjectionNode;

export const toEngineTransition = (options: AnimationOptions | undefined): engine.Transition | undefined =>
  options as engine.Transition | undefined;

export const animateVisualElement = engine.animateVisualElement as (
  node: VisualElement,
  definition: Definition,
  options?: { transitionOverride?: AnimationOptions; custom?: unknown }
) => Promise<void>;

export const animateTarget = engine.animateTarget as (
  node: VisualElement,
  target: Target
) => engine.AnimationPlaybackControlsWithThen[];

export const animateMotionValue = engine.animateMotionValue as (
  name: string,
  value: engine.MotionValue,
  keyframes: number[],
  options: AnimationOptions
) => engine.StartAnimation;

export const isControllingVariants = engine.isControllingVariants as (props: NodeProps) => boolean;

export const resolveVariant = engine.resolveVariant as (
  node: VisualElement,
  definition: Definition,
  custom: unknown
) => Target | undefined;

export const resolveVariantFromProps = engine.resolveVariantFromProps as (
  props: NodeProps,
  definition: Definition
) => Target | undefined;

export const buildTransform = engine.buildTransform as (
  values: Record<string, TargetValue>,
  transform: object,
  template?: TransformTemplate
) => string;

export const buildHTMLStyles = engine.buildHTMLStyles as (
  state: engine.HTMLRenderState,
  values: Record<string, TargetValue>,
  template?: TransformTemplate
) => void;

export const mapEasingToNativeEasing = engine.mapEasingToNativeEasing as (
  ease: AnimationOptions['ease'],
  milliseconds: number
) => string | string[] | undefined;
