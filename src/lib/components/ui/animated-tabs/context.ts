import { getContext, setContext } from 'svelte';

export const TABS_CTX = Symbol('animated-tabs');

export interface AnimatedTabsContext {
  /** As it was when the root was made. */
  animated: boolean;
  /** Shared by the indicators of one root, so that it glides from trigger to trigger. */
  layoutId: string;
  value: () => string;
}

export const setAnimatedTabs = (context: AnimatedTabsContext) => setContext(TABS_CTX, context);
export const getAnimatedTabs = () => getContext<AnimatedTabsContext>(TABS_CTX);
