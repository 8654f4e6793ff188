export { default as Root } from './avatar.svelte';
export { default as Image } from './avatar-image.svelte';
export { default as Fallback } from './avatar-fallback.svelte';
