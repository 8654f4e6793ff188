const FORCED_EXIT_MS = 5000;

/** How the host stops. */
export interface Shutdown {
  readonly isQuitting: boolean;
  /** An update quits and restarts the application by itself: no forced exit may cut it short. */
  announceInstall(): void;
  /** Stops all recurring and background work; repeating it does no harm. */
  beginShutdown(): void;
}

/** `stop` ends the host's work, `exit` the process when something keeps it alive all the same. */
export function createShutdown(stop: () => void, exit: () => void): Shutdown {
  let isQuitting = false;
  return {
    get isQuitting() {
      return isQuitting;
    },
    announceInstall() {
      isQuitting = true;
    },
    beginShutdown() {
      const isFirst = !isQuitting;
      isQuitting = true;
      stop();
      if (isFirst) setTimeout(exit, FORCED_EXIT_MS).unref();
    }
  };
}
