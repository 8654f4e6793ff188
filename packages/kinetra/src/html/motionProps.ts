const MOTION_PROPS = new Set(
  `tag key variants inherit custom initial animate exit transition onAnimationStart onAnimationComplete
  transformTemplate whileHover whileTap whileFocus whileInView whileDrag whilePan viewport
  onHoverStart onHoverEnd onTapStart onTap onTapCancel onFocusStart onFocusEnd onInViewStart onInViewEnd
  onPanSessionStart onPanStart onPan onPanEnd drag dragConstraints dragElastic dragMomentum dragTransition
  dragDirectionLock dragPropagation dragSnapToOrigin dragListener dragControls onDragStart onDrag onDragEnd
  onDirectionLock onDragTransitionEnd layout layoutId layoutScroll layoutDependency onProjectionUpdate
  onLayoutMeasure motionValueChild`.split(/\s+/)
);

/** What belongs to the element itself, attachments under their symbol keys included. */
export function elementAttributes(props: object): Record<PropertyKey, unknown> {
  const attributes: Record<PropertyKey, unknown> = {};
  for (const key of Reflect.ownKeys(props)) {
    if (typeof key === 'symbol' || !MOTION_PROPS.has(key)) attributes[key] = Reflect.get(props, key);
  }
  return attributes;
}
