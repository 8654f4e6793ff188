export { default as Animated_tabs } from './animated-tabs.svelte';
export { default as Animated_tabs_list } from './animated-tabs-list.svelte';
export { default as Animated_tabs_trigger } from './animated-tabs-trigger.svelte';
export { default as Animated_tabs_content } from './animated-tabs-content.svelte';
