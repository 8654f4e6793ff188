import { DropdownMenu } from 'bits-ui';

export const { Root, Trigger, Group, RadioGroup, Sub } = DropdownMenu;
export { default as Content } from './dropdown-menu-content.svelte';
export { default as Item } from './dropdown-menu-item.svelte';
export { default as CheckboxItem } from './dropdown-menu-checkbox-item.svelte';
export { default as RadioItem } from './dropdown-menu-radio-item.svelte';
export { default as Label } from './dropdown-menu-label.svelte';
export { default as GroupHeading } from './dropdown-menu-group-heading.svelte';
export { default as Separator } from './dropdown-menu-separator.svelte';
export { default as Shortcut } from './dropdown-menu-shortcut.svelte';
export { default as SubTrigger } from './dropdown-menu-sub-trigger.svelte';
export { default as SubContent } from './dropdown-menu-sub-content.svelte';
