import { isLiveTurn, type ChatState } from './chatState.svelte';

/** How long stored rows may take to show what had been handed to the agent's link before it dropped. */
const ARRIVAL_GRACE = 10_000;

/**
 * The link may drop with a question or answer that the host has just given it. Nobody reports such a loss: it shows
 * in the stored rows, once both connections are back.
 */
export function createArrivalCheck(state: ChatState, refuse: (nonce: string) => void) {
  const isUp = { agent: true, data: true };
  const doubtful = new Set<string>();
  let timer: ReturnType<typeof setTimeout> | undefined;

  function refuseMissing(): void {
    const missing = [...doubtful].filter((nonce) => state.handedOver.has(nonce));
    doubtful.clear();
    missing.forEach(refuse);
  }

  function loseAgent(): void {
    for (const nonce of state.handedOver) doubtful.add(nonce);
    for (const entry of state.streamingAssistants.values()) if (isLiveTurn(entry)) entry.hasGaps = true;
  }

  return function noteConnection(connection: keyof typeof isUp, connected: boolean): void {
    if (isUp[connection] === connected) return;
    isUp[connection] = connected;
    clearTimeout(timer);
    if (connection === 'agent' && !connected) loseAgent();
    if (isUp.agent && isUp.data && doubtful.size > 0) timer = setTimeout(refuseMissing, ARRIVAL_GRACE);
  };
}
