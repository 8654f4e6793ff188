import { createContext } from 'svelte';
import type { Area } from './relationCurve';

/**
 * Where a large diagram's lines are drawn with their dashes, in canvas units; null while they are plain. Absent for
 * other diagrams, whose lines are always drawn whole.
 */
export const [useVisibleArea, provideVisibleArea] = createContext<() => Area | null | undefined>();
