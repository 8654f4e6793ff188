/** A shared layout passes from the element that leaves to the next one of the same id, which glides from there. */
import type { Rect } from '../types';
import { observeElementMove } from './observers';
import type { MotionDomProjectionAdapter } from './projectionAdapter';

export interface LayoutIdRegistry {
  /** Keeps where an element of this id was last drawn. */
  snapshot(id: string, rect: Rect): void;
  /** Hands it to the first that asks. */
  consume(id: string): { rect: Rect } | undefined;
}

const entries = new Map<string, { rect: Rect }>();

const layoutIdRegistry: LayoutIdRegistry = {
  snapshot: (id, rect) => void entries.set(id, { rect }),
  consume(id) {
    const entry = entries.get(id);
    entries.delete(id);
    return entry;
  }
};

export const getLayoutIdRegistry = (): LayoutIdRegistry => layoutIdRegistry;

/**
 * Follows where an element is drawn: once it has left, it can't be measured. The returned function hands its place
 * over, under the id that it has by then.
 */
export function trackLayoutId(
  element: HTMLElement,
  adapter: MotionDomProjectionAdapter,
  scopedId: () => string | undefined
): () => void {
  let lastDrawn: Rect | null = null;
  const take = () => {
    lastDrawn = adapter.currentVisualPageRect() ?? lastDrawn;
  };
  take();
  const stops = [
    adapter.onMeasure(take),
    adapter.onProjectionCommit(take),
    observeElementMove(element, (rect) => {
      if (!element.isConnected || adapter.isDrawnAt(rect)) return;
      adapter.measurePageRect('measure', { silent: true });
      take();
    })
  ];
  return () => {
    for (const stop of stops) stop();
    take();
    const id = scopedId();
    if (id && lastDrawn) layoutIdRegistry.snapshot(id, lastDrawn);
  };
}
