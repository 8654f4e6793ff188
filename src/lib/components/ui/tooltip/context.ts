import { getContext, setContext } from 'svelte';

const PROVIDER = Symbol('tooltip provider');

export const markTooltipProvider = () => setContext(PROVIDER, true);
export const hasTooltipProvider = () => getContext(PROVIDER) === true;
