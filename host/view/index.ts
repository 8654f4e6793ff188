import { writeFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { pathToFileURL } from 'node:url';
import { Worker } from 'node:worker_threads';
import { errorMessage } from '../base/logs.ts';
import { saveWhole } from '../base/saveWhole.ts';
import type { RequestHandlers } from '../bridge/channels.ts';
import type { DiagramPdf } from '../bridge/types.ts';
import type { ShellWindow } from '../desktop/types.ts';

/** A thread can't be given a TypeScript file, so while developing it loads what understands them first. */
const THREAD = `
  const { workerData } = require('node:worker_threads');
  const ready = workerData.loader ? import(workerData.loader).then(({ register }) => register()) : Promise.resolve();
  ready.then(() => import(workerData.entry));
`;

function threadFiles(): { entry: string; loader?: string } {
  if (!import.meta.url.endsWith('.ts')) return { entry: new URL('./erdPdfThread.js', import.meta.url).href };
  const loader = pathToFileURL(createRequire(import.meta.url).resolve('tsx/package.json'));
  return {
    entry: new URL('./erdPdfThread.ts', import.meta.url).href,
    loader: new URL('dist/esm/api/index.mjs', loader).href
  };
}

/** The diagram's PDF, made in a thread of its own. */
export function drawDiagram(diagram: DiagramPdf): Promise<Uint8Array> {
  return new Promise((resolve, reject) => {
    const thread = new Worker(THREAD, { eval: true, workerData: { ...threadFiles(), diagram } });
    thread.on('message', ({ pdf, error }: { pdf?: Uint8Array; error?: string }) => {
      if (pdf) resolve(pdf);
      else reject(new Error(error));
      void thread.terminate();
    });
    thread.on('error', reject);
    thread.on('exit', () => reject(new Error('The diagram could not be drawn.')));
  });
}

/** Saves diagrams where the user says. */
export function createView(
  window: () => Pick<ShellWindow, 'showSaveDialog'> | null
): Pick<RequestHandlers, 'view:generate-and-save-pdf'> {
  return {
    async 'view:generate-and-save-pdf'(diagram) {
      const shown = window();
      if (!shown) return { ok: false, error: 'main_window_unavailable' };
      if (!Array.isArray(diagram?.nodes) || diagram.nodes.length === 0)
        return { ok: false, error: 'no_nodes' };
      try {
        const { canceled, filePath } = await shown.showSaveDialog({
          title: diagram.saveDialogTitle || 'Save diagram as PDF',
          defaultPath: diagram.defaultFilename || 'diagram.pdf',
          filters: [{ name: 'PDF', extensions: ['pdf'] }]
        });
        if (canceled || !filePath) return { ok: false, cancelled: true };
        const pdf = await drawDiagram(diagram);
        await saveWhole(filePath, (path) => writeFile(path, pdf));
        return { ok: true, filePath };
      } catch (error) {
        return { ok: false, error: errorMessage(error) };
      }
    }
  };
}
