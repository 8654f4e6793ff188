import { cancelFrame, frame } from '../engine';

/** Runs something in a frame. If it threw there, the engine would stand still for good, and all that moves with it. */
export function runInFrame(callback: () => void): void {
  try {
    callback();
  } catch (error) {
    reportError(error);
  }
}

/**
 * Runs `callback` before the next frame is drawn; whatever it starts is drawn in that frame already. Returns how to
 * cancel it. Thousands of elements share one request to the browser.
 */
export function nextFrame(callback: () => void, step: 'setup' | 'read' = 'setup'): () => void {
  let isCancelled = false;
  const run = () => {
    if (!isCancelled) runInFrame(callback);
  };
  frame[step](run);
  return () => {
    // The engine no longer knows it while it goes through the frame.
    isCancelled = true;
    cancelFrame(run);
  };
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
