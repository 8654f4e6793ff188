import { isControllingVariants } from '../engine';
import {
  getAnimatePresenceContext,
  getCustomContext,
  getInitialFalseContext,
  getInitialVariantContext,
  getLayoutGroupContext,
  getLazyMotionContext,
  getMotionConfig,
  getMotionDomProjectionParent,
  getPresenceChildContext,
  getPresenceDepth,
  getVariantContext,
  getVisualElementParent,
  setCustomContext,
  setInitialFalseContext,
  setInitialVariantContext,
  setPresenceDepth,
  setVariantContext,
  type Followed
} from '../components/contexts';
import { useReducedMotionConfig } from '../utils/reducedMotion.svelte';
import type { Description } from './description';
import type { ContainerProps } from './motionProps';

let keyCounter = 0;

const labelOf = (definition: unknown) => (typeof definition === 'string' ? definition : undefined);

/** Tells its readers only when the value itself has changed. */
function followed<T>(read: () => T): Followed<T> {
  const value = $derived.by(read);
  return {
    get current() {
      return value;
    }
  };
}

/** What a motion element follows of everything around it, and hands on to those inside. */
export class Surroundings {
  readonly config = getMotionConfig();
  readonly lazyMotion = getLazyMotionContext();
  readonly reducedMotion = useReducedMotionConfig();
  readonly presence = getAnimatePresenceContext();
  readonly presenceChild = getPresenceChildContext();
  readonly layoutGroup = getLayoutGroupContext();
  readonly visualElement = getVisualElementParent();
  readonly adapter = getMotionDomProjectionParent();
  readonly hasInitialFalse = getInitialFalseContext();
  /** Under which the element leaves and comes back. */
  readonly presenceKey: string;
  /** Stands directly in an `AnimatePresence`, which plays its exit. */
  readonly isPresenceRoot: boolean;
  /** Was there when everything appeared, and only what comes later enters. */
  readonly skipsEntrance: boolean;
  readonly initialLabel: string | string[] | undefined;

  private readonly customAround = getCustomContext();
  private readonly variantsAround: Followed<string | undefined> | undefined;
  private readonly labelAtCreation: string | undefined;

  constructor({ key, inherit }: ContainerProps) {
    const depth = getPresenceDepth();
    const hasKey = key !== undefined && key !== null;
    if (this.presence && depth === 0 && !hasKey) {
      throw new Error(
        'motion elements that are direct children of AnimatePresence must have a `key` prop. Example: <motion.div key="unique-id" />'
      );
    }
    if (depth !== undefined) setPresenceDepth(depth + 1);
    this.presenceKey = hasKey ? String(key) : `motion-${++keyCounter}`;
    this.isPresenceRoot = this.presence !== undefined && depth === 0 && !this.presenceChild;
    this.skipsEntrance = this.presence?.shouldAnimateEnter(this.presenceKey) === false;
    if (inherit === false) return;
    this.variantsAround = getVariantContext();
    this.labelAtCreation = this.variantsAround?.current;
    this.initialLabel = getInitialVariantContext();
  }

  /** What the nearest element with variants animates to. */
  get label(): string | undefined {
    return this.variantsAround?.current ?? this.labelAtCreation;
  }

  get custom(): unknown {
    return this.customAround?.current;
  }

  /** An element that has nothing to say lets those around it speak. */
  publish(props: ContainerProps, now: () => Description, isMounted: () => boolean): void {
    const { own } = now();
    const { animate, initial, whileHover, whileTap, whileFocus, whileInView, whileDrag } = own;
    if (initial === false) setInitialFalseContext(true);

    if (own.variants || labelOf(animate) || this.variantsAround) {
      const publishedLabel = () => {
        const { variants, animate, effectiveAnimate } = now();
        const label = labelOf(animate);
        if (!isMounted()) return label ?? (variants && this.labelAtCreation);
        return variants && (label ?? labelOf(effectiveAnimate));
      };
      setVariantContext(followed(publishedLabel));
    }

    const gestures = { whileHover, whileTap, whileFocus, whileInView, whileDrag };
    const controlsVariants = isControllingVariants({ animate, initial, ...gestures });
    const ownLabel = typeof initial === 'string' || Array.isArray(initial) ? initial : undefined;
    const initialLabel = controlsVariants ? ownLabel : this.initialLabel;
    if (initialLabel !== getInitialVariantContext()) setInitialVariantContext(initialLabel);

    if ('custom' in props) setCustomContext(followed(() => now().custom));
  }
}
