import { cancelFrame, frame } from 'motion-dom';

/**
 * Runs `callback` before the next frame is drawn; whatever it starts is drawn in that frame already. Returns how to
 * cancel it. Thousands of elements share one request to the browser.
 */
export function nextFrame(callback: () => void): () => void {
  const run = () => callback();
  frame.setup(run);
  return () => cancelFrame(run);
}

/** Calls `callback` when the window is hidden, or is already: no frame is drawn there, so nothing that moves ends. */
export function whenHidden(callback: () => void): () => void {
  const watching = new AbortController();
  const { signal } = watching;
  const check = () => {
    if (document.hidden && !signal.aborted) callback();
  };
  document.addEventListener('visibilitychange', check, { signal });
  queueMicrotask(check);
  return () => watching.abort();
}
