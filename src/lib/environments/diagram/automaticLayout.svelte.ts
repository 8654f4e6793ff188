import type { ErDiagram } from '@halcyr/shared/dataService';
import { layoutGraphOf } from './erDiagram';
import { layoutInThread, type Places } from './layoutInThread';

/**
 * The places of tables that nobody has moved yet, null before the first layout. Worked out anew when tables or
 * relations change, and only for a diagram that needs it.
 */
export function createAutomaticLayout(
  diagram: () => Pick<ErDiagram, 'nodes' | 'edges'> | null | undefined,
  layout = layoutInThread
) {
  let places = $state.raw<Places | null>(null);
  /** As text: equal graphs are one. */
  const graph = $derived.by(() => {
    const current = diagram();
    const needsPlaces = current?.nodes.some(({ position }) => !position) ?? false;
    return current && needsPlaces ? JSON.stringify(layoutGraphOf(current)) : null;
  });

  $effect(() => {
    if (graph !== null) return layout(JSON.parse(graph), (result) => (places = result));
  });

  return {
    get places() {
      return places;
    }
  };
}
