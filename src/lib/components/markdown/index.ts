export { default as Markdown } from './Markdown.svelte';
export { markdownExtensions, markdownRenderers } from './markdownSetup';
