import { getContext, setContext } from 'svelte';

/** Lets one action of a group wait for its confirmation at a time. */
export interface ConfirmGate {
  /** How long an action stays armed. */
  readonly timeoutMs: number;
  readonly armedId: string | null;
  /** The action whose trigger lies under a confirm button: the armed one, and for a moment the last one. */
  readonly coveredId: string | null;
  isArmed(id: string): boolean;
  isCovered(id: string): boolean;
  /** Arms the action in place of any other, or disarms it. */
  toggle(id: string): void;
  reset(): void;
  /** Stops the timers. */
  dispose(): void;
}

export function createConfirmGate(timeoutMs = 4000, coverLingerMs = 160): ConfirmGate {
  let armedId = $state<string | null>(null);
  let coveredId = $state<string | null>(null);
  let timer: ReturnType<typeof setTimeout> | undefined;

  function arm(id: string): void {
    clearTimeout(timer);
    armedId = coveredId = id;
    timer = setTimeout(reset, timeoutMs);
  }

  function reset(): void {
    if (armedId === null) return;
    clearTimeout(timer);
    armedId = null;
    timer = setTimeout(() => (coveredId = null), coverLingerMs);
  }

  return {
    timeoutMs,
    get armedId() {
      return armedId;
    },
    get coveredId() {
      return coveredId;
    },
    isArmed: (id) => armedId === id,
    isCovered: (id) => coveredId === id,
    toggle: (id) => (armedId === id ? reset() : arm(id)),
    reset,
    dispose: () => clearTimeout(timer)
  };
}

const ARMED_ACTION_KEY = Symbol.for('halcyr.armed-action-group');

export function setArmedActionGate(gate: ConfirmGate): ConfirmGate {
  return setContext(ARMED_ACTION_KEY, gate);
}

export function getArmedActionGate(): ConfirmGate {
  const gate = getContext<ConfirmGate | undefined>(ARMED_ACTION_KEY);
  if (!gate) throw new Error('<ArmedAction> must be rendered inside an <ArmedActionGroup>');
  return gate;
}
