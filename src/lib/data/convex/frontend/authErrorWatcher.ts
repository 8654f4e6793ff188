import { isConvexUnauthenticated } from '../errors';

const WINDOW_MS = 60_000;
const MAX_ATTEMPTS = 3;

/** Checks the session anew when the backend refuses the token, but not for ever. */
export function createAuthErrorWatcher(recheckSession: () => void, now: () => number = Date.now) {
  let attempts: number[] = [];

  return (error: unknown): void => {
    if (!error || !isConvexUnauthenticated(error)) return;
    attempts = attempts.filter((at) => now() - at < WINDOW_MS);
    if (attempts.length >= MAX_ATTEMPTS) {
      console.warn(
        '[convex-auth-watcher] auth error persists after',
        MAX_ATTEMPTS,
        'refresh attempts; giving up until session state changes'
      );
      return;
    }
    attempts.push(now());
    console.warn('[convex-auth-watcher] auth error from Convex; re-checking session state');
    recheckSession();
  };
}
