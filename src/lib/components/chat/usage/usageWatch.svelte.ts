import type { callDiagnosticsQuery } from '$lib/data/convex/frontend/llmMessageCalls';

const RELEASE_GRACE_MS = 400;

/** Only who came by keyboard wants to look at a block; a click focuses it too. */
function isFocusVisible(element: Element): boolean {
  try {
    return element.matches(':focus-visible');
  } catch {
    return true;
  }
}

/**
 * What a staff member looks at in one answer. The records of its model calls are loaded while there is anything,
 * and a moment longer: the way from one block to the next doesn't give them up.
 */
export class UsageWatch {
  pointedBlock = $state<number | null>(null);
  focusedBlock = $state<number | null>(null);
  /** The call whose card stands open. */
  openCall = $state<number | null>(null);
  isWanted = $state(false);
  /** The records, while they are wanted. */
  calls = $state.raw<ReturnType<typeof callDiagnosticsQuery> | null>(null);
  #release: ReturnType<typeof setTimeout> | undefined;

  /** For the element around the block at this place. */
  listeners(index: number) {
    return {
      onpointerenter: () => {
        this.pointedBlock = index;
        this.#want();
      },
      onpointerleave: () => {
        if (this.pointedBlock === index) this.pointedBlock = null;
        this.#releaseSoon();
      },
      onfocusin: ({ target, currentTarget }: FocusEvent) => {
        if (target === currentTarget && !isFocusVisible(target as Element)) return;
        this.focusedBlock = index;
        this.#want();
      },
      onfocusout: () => {
        if (this.focusedBlock === index) this.focusedBlock = null;
        this.#releaseSoon();
      }
    };
  }

  setCard = (callNumber: number, isOpen: boolean) => {
    if (isOpen) {
      this.openCall = callNumber;
      this.#want();
    } else if (this.openCall === callNumber) {
      this.openCall = null;
      this.#releaseSoon();
    }
  };

  get #isLooking(): boolean {
    return (this.pointedBlock ?? this.focusedBlock ?? this.openCall) !== null;
  }

  #want(): void {
    clearTimeout(this.#release);
    this.isWanted = true;
  }

  #releaseSoon(): void {
    if (this.#isLooking || !this.isWanted) return;
    clearTimeout(this.#release);
    this.#release = setTimeout(() => (this.isWanted = this.#isLooking), RELEASE_GRACE_MS);
  }
}
