export { default as ChatInput, type ChatInputProps } from './ChatInput.svelte';
export { default as ComposerNotice } from './ComposerNotice.svelte';
