export { default as List } from './breadcrumb-list.svelte';
export { default as Item } from './breadcrumb-item.svelte';
export { default as Link } from './breadcrumb-link.svelte';
export { default as Page } from './breadcrumb-page.svelte';
export { default as Separator } from './breadcrumb-separator.svelte';
