import { createContext } from 'svelte';
import type { Area } from './relationCurve';

/** Which part of the canvas is worth drawing, in canvas units. */
export interface CanvasView {
  /** What is seen, with enough around it for the next steps of a movement; null while all is too small to be read. */
  readonly readable: Area | null;
  /**
   * Where a large diagram's lines have their dashes; null while they are plain. Absent for other diagrams, whose lines
   * are always drawn whole.
   */
  readonly dashed: Area | null | undefined;
}

export const [useCanvasView, provideCanvasView] = createContext<CanvasView>();
