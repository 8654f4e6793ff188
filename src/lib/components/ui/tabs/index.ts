export { default as Root } from './tabs.svelte';
export { default as List } from './tabs-list.svelte';
export { default as Trigger } from './tabs-trigger.svelte';
export { default as Content } from './tabs-content.svelte';
