export { default as EditableText } from './EditableText.svelte';
