export { default as KatexRenderer } from './KatexRenderer.svelte';
export * from './markedKatex';
