import { Dialog } from 'bits-ui';

export const { Root, Trigger, Close } = Dialog;
export { default as Content } from './dialog-content.svelte';
export { default as Header } from './dialog-header.svelte';
export { default as Title } from './dialog-title.svelte';
export { default as Description } from './dialog-description.svelte';
export { default as Footer } from './dialog-footer.svelte';
