export { buttonClass, default as Button } from './button.svelte';
export type { ButtonProps, ButtonSize, ButtonVariant } from './button.svelte';
