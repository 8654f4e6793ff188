import { Popover } from 'bits-ui';

export const { Root, Trigger, Close } = Popover;
export { default as Content } from './popover-content.svelte';
