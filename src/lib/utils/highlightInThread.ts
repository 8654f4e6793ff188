export type HighlightInput = [code: string, language: string, dark: boolean];
export type HighlightOrder = [id: number, ...HighlightInput];
/** Null where the code couldn't be coloured. */
export type HighlightAnswer = [id: number, html: string | null];

const waiting = new Map<number, (html: string | null) => void>();
let thread: Worker | null = null;
let orders = 0;

function startThread(): Worker {
  const started = new Worker(new URL('./highlightThread.ts', import.meta.url), { type: 'module' });
  started.onmessage = ({ data: [id, html] }: MessageEvent<HighlightAnswer>) => {
    waiting.get(id)?.(html);
    waiting.delete(id);
  };
  started.onerror = () => {
    started.terminate();
    thread = null;
    for (const answer of waiting.values()) answer(null);
    waiting.clear();
  };
  return started;
}

/** The code as safe markup, coloured beside the window's own work; null where that fails. */
export function highlightInThread(...input: HighlightInput): Promise<string | null> {
  thread ??= startThread();
  const id = ++orders;
  thread.postMessage([id, ...input] satisfies HighlightOrder);
  return new Promise((answer) => waiting.set(id, answer));
}
