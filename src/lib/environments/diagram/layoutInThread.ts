import type { LayoutGraph, Point } from './erDiagram';

export type Places = ReadonlyMap<string, Point>;

/** Lays the graph out beside the window's own work; the returned function ends that. */
export function layoutInThread(graph: LayoutGraph, tell: (places: Places) => void): () => void {
  const thread = new Worker(new URL('./layoutThread.ts', import.meta.url), { type: 'module' });
  thread.onmessage = ({ data }: MessageEvent<Places>) => {
    thread.terminate();
    tell(data);
  };
  thread.onerror = ({ message }) => {
    console.error('[er-canvas] layout failed:', message);
    tell(new Map(graph.nodes.map(({ id }) => [id, { x: 0, y: 0 }])));
  };
  thread.postMessage(graph);
  return () => thread.terminate();
}
