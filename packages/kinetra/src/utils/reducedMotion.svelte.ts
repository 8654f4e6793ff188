import { getMotionConfig } from '../components/contexts';
import type { Target } from '../types';
import { TRANSFORM_KEYS } from './guards';

export const REDUCED_MOTION_QUERY = '(prefers-reduced-motion: reduce)';

export interface ReducedMotionState {
  /** Whether less motion is wanted; reactive. False where nobody can be asked. */
  readonly current: boolean;
  /** Calls `run` now and on every change until the returned function is called. */
  subscribe(run: (reduced: boolean) => void): () => void;
}

/** A state that tells its readers of each change, and its setter. */
export function createBooleanSnapshot(initial: boolean): [ReducedMotionState, (value: boolean) => void] {
  let held = $state(initial);
  let subscribers: ((value: boolean) => void)[] = [];
  const state: ReducedMotionState = {
    get current() {
      return held;
    },
    subscribe(run) {
      subscribers = [...subscribers.filter((one) => one !== run), run];
      run(held);
      return () => {
        subscribers = subscribers.filter((one) => one !== run);
      };
    }
  };
  const set = (value: boolean) => {
    if (value === held) return;
    held = value;
    for (const run of subscribers) run(value);
  };
  return [state, set];
}

export const staticState = (value: boolean): ReducedMotionState => ({
  current: value,
  subscribe(run) {
    run(value);
    return () => {};
  }
});

let systemState: ReducedMotionState | undefined;

/** Follows the system's setting. A page asks once: thousands of letters may want to know. */
export function useReducedMotion(): ReducedMotionState {
  if (typeof window === 'undefined' || typeof matchMedia !== 'function') return staticState(false);
  if (!systemState) {
    const query = matchMedia(REDUCED_MOTION_QUERY);
    const [state, set] = createBooleanSnapshot(query.matches);
    query.addEventListener('change', ({ matches }) => set(matches));
    systemState = state;
  }
  return systemState;
}

/** Whether the motion elements here hold still: the policy of their configuration, with the system's setting. */
export function useReducedMotionConfig(): ReducedMotionState {
  const config = getMotionConfig();
  const system = useReducedMotion();
  const resolve = () => {
    const policy = config?.reducedMotion ?? 'never';
    return policy === 'always' || (policy !== 'never' && system.current);
  };
  if (!config || typeof window === 'undefined') return staticState(resolve());
  return {
    get current() {
      return resolve();
    },
    subscribe(run) {
      let told: boolean | undefined;
      return $effect.root(() => {
        $effect.pre(() => {
          const reduced = resolve();
          if (reduced !== told) run((told = reduced));
        });
      });
    }
  };
}

/** Leaves out what moves; colours and opacity still change. */
export function filterReducedMotionKeyframes<T extends Target | undefined>(target: T, reduced: boolean): T {
  if (!reduced || !target) return target;
  return Object.fromEntries(Object.entries(target).filter(([name]) => !TRANSFORM_KEYS.has(name))) as T;
}
