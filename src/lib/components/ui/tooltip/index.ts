import { Tooltip } from 'bits-ui';

export const { Trigger } = Tooltip;
export { default as Provider } from './tooltip-provider.svelte';
export { default as Root } from './tooltip.svelte';
export { default as Titles } from './titles.svelte';
export { default as Content } from './tooltip-content.svelte';
