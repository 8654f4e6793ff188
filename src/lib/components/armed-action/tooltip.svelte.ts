import { createContext } from 'svelte';
import { createSharedFloat } from '../controls/sharedFloat.svelte';

interface Tip {
  label: string;
  side: 'top' | 'bottom' | 'start' | 'end';
}

const create = () => createSharedFloat<Tip>({ openDelay: 400, closeDelay: 0 });

export const [useActionTooltip, setActionTooltip] = createContext<ReturnType<typeof create>>();

/** One tooltip for all actions of a group. */
export const provideActionTooltip = () => setActionTooltip(create());
