/** Runs in a thread of its own: takes one graph, and answers with its places. */
import type { LayoutGraph } from './erDiagram';
import { layoutErDiagram } from './layoutErDiagram';

addEventListener('message', ({ data }: MessageEvent<LayoutGraph>) => postMessage(layoutErDiagram(data)));
