import { createContext } from 'svelte';
import type { Area } from './relationCurve';

/** What of the canvas is worth drawing. */
export interface CanvasView {
  /** Whether a table's columns are drawn, by its id. */
  readonly readable: ReadonlyMap<string, boolean>;
  /**
   * Where a large diagram's lines have their dashes; null while they are plain. Absent for other diagrams, whose lines
   * are always drawn whole.
   */
  readonly dashed: Area | null | undefined;
}

export const [useCanvasView, provideCanvasView] = createContext<CanvasView>();
