export { default as Fade } from './Fade.svelte';
export { default as FadeCharacters } from './FadeCharacters.svelte';
export { default as InkWipe } from './InkWipe.svelte';
export { default as MotionText } from './MotionText.svelte';
export { default as StreamingText } from './StreamingText.svelte';
