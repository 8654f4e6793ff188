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
