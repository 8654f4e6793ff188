export { default as ArmedAction } from './ArmedAction.svelte';
export { default as ArmedActionGroup } from './ArmedActionGroup.svelte';
