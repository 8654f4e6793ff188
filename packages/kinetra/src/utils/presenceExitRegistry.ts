/** Learns from those who take part in it when the last one has played its exit. */
export interface PresenceExitRegistry {
  /** Takes part in this and later cycles until the returned function is called. */
  register(id: unknown): () => void;
  /** Starts a cycle; gives back what each participant calls with its id when it is done. */
  begin(onComplete: () => void): (id: unknown) => void;
  cancel(): void;
}

export function createPresenceExitRegistry(): PresenceExitRegistry {
  const participants = new Map<unknown, { complete: boolean }>();
  let cycle = 0;
  /** Absent between cycles. */
  let finish: (() => void) | undefined;
  /** A cycle that nobody took part in doesn't end by itself. */
  let participated = false;

  function cancel() {
    cycle++;
    finish = undefined;
  }

  function checkCompletion() {
    if (!finish || !participated) return;
    for (const { complete } of participants.values()) if (!complete) return;
    const callback = finish;
    cancel();
    callback();
  }

  return {
    register(id) {
      const participant = { complete: false };
      participants.set(id, participant);
      if (finish) participated = true;
      return () => {
        if (participants.get(id) !== participant) return;
        participants.delete(id);
        checkCompletion();
      };
    },
    begin(onComplete) {
      cancel();
      finish = onComplete;
      participated = participants.size > 0;
      for (const participant of participants.values()) participant.complete = false;
      const own = cycle;
      return (id) => {
        const participant = participants.get(id);
        if (!finish || cycle !== own || !participant) return;
        participant.complete = true;
        checkCompletion();
      };
    },
    cancel
  };
}
