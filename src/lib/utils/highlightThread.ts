/** Runs in a thread of its own: answers each piece of code with its markup, or with null where it can't be made. */
import { highlightCode } from './highlighter';
import type { HighlightAnswer, HighlightOrder } from './highlightInThread';

addEventListener('message', async ({ data: [id, ...input] }: MessageEvent<HighlightOrder>) => {
  const html = await highlightCode(...input).catch(() => null);
  postMessage([id, html] satisfies HighlightAnswer);
});
