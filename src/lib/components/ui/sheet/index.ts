import { Dialog } from 'bits-ui';

export const { Root, Trigger, Close } = Dialog;
export { default as Content } from './sheet-content.svelte';
export { default as Header } from '../dialog/dialog-header.svelte';
export { default as Title } from '../dialog/dialog-title.svelte';
export { default as Description } from '../dialog/dialog-description.svelte';
export { default as Footer } from '../dialog/dialog-footer.svelte';
