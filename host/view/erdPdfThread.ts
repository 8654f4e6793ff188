/** The thread in which one diagram becomes a PDF: a large one would hold up the host for seconds. */
import { parentPort, workerData } from 'node:worker_threads';
import type { DiagramPdf } from '../bridge/types.ts';
import { buildErdPdf } from './buildErdPdf.ts';

const { nodes, edges, legend } = workerData.diagram as DiagramPdf;
buildErdPdf(nodes, Array.isArray(edges) ? edges : [], legend).then(
  (pdf) => parentPort!.postMessage({ pdf }),
  (error: Error) => parentPort!.postMessage({ error: error.message || String(error) })
);
