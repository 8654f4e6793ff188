const FORCED_EXIT_MS = 5000;

/** A part of the host that keeps something running. */
export interface Room {
  /** Ends all of it at once; repeating it does no harm. */
  stop(): void;
}

/** How the host stops. */
export interface Shutdown {
  readonly isQuitting: boolean;
  /** Names what there is to stop, in its order. */
  willStop(...rooms: Room[]): void;
  /**
   * An update quits and restarts the application by itself: no forced exit may cut it short. The returned function
   * takes the announcement back.
   */
  announceInstall(): () => void;
  /** Stops all recurring and background work; repeating it does no harm. */
  beginShutdown(): void;
}

/** `exit` ends the process when something keeps it alive all the same. */
export function createShutdown(exit: () => void): Shutdown {
  const rooms: Room[] = [];
  let isQuitting = false;
  return {
    get isQuitting() {
      return isQuitting;
    },
    willStop: (...more) => void rooms.push(...more),
    announceInstall() {
      isQuitting = true;
      return () => void (isQuitting = false);
    },
    beginShutdown() {
      const isFirst = !isQuitting;
      isQuitting = true;
      for (const room of rooms) room.stop();
      if (isFirst) setTimeout(exit, FORCED_EXIT_MS).unref();
    }
  };
}
