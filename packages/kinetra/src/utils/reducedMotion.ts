import { MediaQuery } from 'svelte/reactivity';

export const REDUCED_MOTION_QUERY = '(prefers-reduced-motion: reduce)';

export interface ReducedMotionState {
  /** Whether the system asks for reduced motion; reactive. False where nobody can be asked. */
  readonly current: boolean;
  /** Calls `run` now and on every change until the returned function is called. */
  subscribe(run: (reduced: boolean) => void): () => void;
}

export function useReducedMotion(): ReducedMotionState {
  const query = new MediaQuery(REDUCED_MOTION_QUERY, false);
  return {
    get current() {
      return query.current;
    },
    subscribe(run) {
      if (typeof matchMedia !== 'function') {
        run(false);
        return () => {};
      }
      const list = matchMedia(REDUCED_MOTION_QUERY);
      const tell = () => run(list.matches);
      tell();
      list.addEventListener('change', tell);
      return () => list.removeEventListener('change', tell);
    }
  };
}
