const FRAME_MS = 16;

export const STREAM_FLUSH_MEASURE = 'inkflow:stream-flush';

/** Runs the callback before the next frame is drawn, unless the returned function is called first. */
export function requestFlush(callback: () => void): () => void {
  if (typeof requestAnimationFrame === 'function') {
    const frame = requestAnimationFrame(callback);
    return () => cancelAnimationFrame?.(frame);
  }
  const timer = setTimeout(callback, FRAME_MS);
  return () => clearTimeout(timer);
}

/** Measures stay in the window's timeline for good, so they are taken only when somebody asked for them. */
export function isStreamFlushProfilingEnabled(): boolean {
  return (
    (globalThis as { __inkflowProfile?: unknown }).__inkflowProfile === true &&
    typeof performance?.now === 'function' &&
    typeof performance.measure === 'function'
  );
}

export function profileStreamFlush(flush: () => void, detail: { sourceLength: number }): void {
  if (!isStreamFlushProfilingEnabled()) return flush();
  const start = performance.now();
  try {
    flush();
  } finally {
    performance.measure(STREAM_FLUSH_MEASURE, { start, end: performance.now(), detail });
  }
}
