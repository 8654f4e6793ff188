export { default as Threadreel } from './Threadreel.svelte';
export type { ChatDebugInfo, ScrollOptions, ThreadreelProps } from './types';
