import { LinkPreview } from 'bits-ui';

export const { Trigger } = LinkPreview;
export { default as Root } from './hover-card.svelte';
export { default as Content } from './hover-card-content.svelte';
