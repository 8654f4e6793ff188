import type { MotionProps } from '../types';

const MOTION_PROPS = new Set(
  `key variants inherit custom initial animate exit transition onAnimationStart onAnimationComplete
  transformTemplate style class whileHover whileTap whileFocus whileInView whileDrag whilePan viewport
  onHoverStart onHoverEnd onTapStart onTap onTapCancel onFocusStart onFocusEnd onInViewStart onInViewEnd
  onPanSessionStart onPanStart onPan onPanEnd drag dragConstraints dragElastic dragMomentum dragTransition
  dragDirectionLock dragPropagation dragSnapToOrigin dragListener dragControls onDragStart onDrag onDragEnd
  onDirectionLock onDragTransitionEnd layout layoutId layoutScroll layoutDependency onProjectionUpdate
  onLayoutMeasure motionValueChild children`.split(/\s+/)
);

export type ContainerProps = MotionProps & { class?: unknown };
export type Attributes = Record<PropertyKey, unknown>;

/** Parts what moves the element from what belongs to it, attachments under their symbol keys included. */
export function splitProps(props: object): { own: ContainerProps; attributes: Attributes } {
  const own: Attributes = {};
  const attributes: Attributes = {};
  for (const key of Reflect.ownKeys(props)) {
    const isOwn = typeof key === 'string' && MOTION_PROPS.has(key);
    (isOwn ? own : attributes)[key] = Reflect.get(props, key);
  }
  return { own, attributes };
}
