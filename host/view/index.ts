import { writeFile } from 'node:fs/promises';
import { errorMessage } from '../base/logs.ts';
import { startThread } from '../base/ownThread.ts';
import { saveWhole } from '../base/saveWhole.ts';
import type { RequestHandlers } from '../bridge/channels.ts';
import type { DiagramPdf } from '../bridge/types.ts';
import type { ShellWindow } from '../desktop/types.ts';

/** The diagram's PDF, made in a thread of its own. */
export function drawDiagram(diagram: DiagramPdf): Promise<Uint8Array> {
  return new Promise((resolve, reject) => {
    const thread = startThread(new URL('./erdPdfThread.ts', import.meta.url), { diagram });
    thread.on('message', ({ pdf, error }: { pdf?: Uint8Array; error?: string }) => {
      if (pdf) resolve(pdf);
      else reject(new Error(error));
      void thread.terminate();
    });
    thread.on('error', reject);
    thread.on('exit', () => reject(new Error('The diagram could not be drawn.')));
  });
}

/** Saves diagrams where the user says. `leaving` is raised when that user signs out. */
export function createView(
  window: () => Pick<ShellWindow, 'showSaveDialog'> | null,
  leaving: () => AbortSignal | undefined
): Pick<RequestHandlers, 'view:generate-and-save-pdf'> {
  return {
    async 'view:generate-and-save-pdf'(diagram) {
      const shown = window();
      if (!shown) return { ok: false, error: 'main_window_unavailable' };
      if (!Array.isArray(diagram?.nodes) || diagram.nodes.length === 0)
        return { ok: false, error: 'no_nodes' };
      const unwanted = leaving();
      try {
        const { canceled, filePath } = await shown.showSaveDialog({
          title: diagram.saveDialogTitle || 'Save diagram as PDF',
          defaultPath: diagram.defaultFilename || 'diagram.pdf',
          filters: [{ name: 'PDF', extensions: ['pdf'] }]
        });
        if (canceled || !filePath) return { ok: false, cancelled: true };
        const pdf = await drawDiagram(diagram);
        await saveWhole(filePath, (path) => writeFile(path, pdf), unwanted);
        return { ok: true, filePath };
      } catch (error) {
        // Whoever comes next needn't hear of it.
        if (unwanted?.aborted) return { ok: false, cancelled: true };
        return { ok: false, error: errorMessage(error) };
      }
    }
  };
}
