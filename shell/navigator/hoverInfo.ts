import { createContext, type Snippet } from 'svelte';
import type { createSharedFloat } from '$lib/components/controls/sharedFloat.svelte';

export const [useHoverInfo, provideHoverInfo] =
  createContext<ReturnType<typeof createSharedFloat<Snippet>>>();
