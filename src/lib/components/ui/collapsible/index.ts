import { Collapsible } from 'bits-ui';

export const { Root, Trigger } = Collapsible;
export { default as Content } from './collapsible-content.svelte';
