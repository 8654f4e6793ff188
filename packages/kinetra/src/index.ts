export { default as Div } from './html/div.svelte';
export { default as Span } from './html/span.svelte';
export { default as Ul } from './html/ul.svelte';
export { default as Li } from './html/li.svelte';
export { default as Button } from './html/button.svelte';
export { default as AnimatePresence } from './components/animate-presence.svelte';
export { setMotionConfig, type MotionConfigProps } from './components/contexts';
export { useLayoutScroll } from './layout/layoutScroll';
export { animate, type AnimationControl } from './utils/animate';
export { useReducedMotion, type ReducedMotionState } from './utils/reducedMotion.svelte';
export type {
  AnimationControls,
  AnimationOptions,
  LayoutAnimation,
  MotionProps,
  PanInfo,
  Target,
  Variants
} from './types';
