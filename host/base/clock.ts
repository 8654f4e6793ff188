/** Time as a room of the host is given it. */
export interface Clock {
  /** Milliseconds since the epoch. */
  now(): number;
  /** Runs `action` once, after `ms`, unless the returned function is called before. */
  after(ms: number, action: () => void): () => void;
}

/** A pending timer never keeps the host from ending. */
export const systemClock: Clock = {
  now: () => Date.now(),
  after(ms, action) {
    const timer = setTimeout(action, ms).unref();
    return () => clearTimeout(timer);
  }
};
