const DEBOUNCE_MS = 800;
const CHECK_MS = 800;

export interface EditingOptions {
  /** The stored text. */
  value(): string;
  /** Settles when the text is stored. */
  save(text: string): Promise<unknown>;
}

/** A name that is edited in place and saves itself. */
export function createEditing({ value, save }: EditingOptions) {
  let isOpen = $state(false);
  let draft = $state('');
  /** Being saved; shown until the stored text catches up. */
  let pending = $state<string | null>(null);
  let isChecked = $state(false);

  /** What the field was opened with, or has last saved. */
  let untouched: string | null = null;
  let saveTimer: ReturnType<typeof setTimeout> | undefined;
  let checkTimer: ReturnType<typeof setTimeout> | undefined;

  async function store(): Promise<void> {
    const text = draft.trim();
    // A field that was only opened may hold an older name than the one that has arrived since.
    if (!text || text === (pending ?? value()) || text === untouched) return;
    untouched = null;
    pending = text;
    try {
      await save(text);
      untouched = text;
      isChecked = true;
      clearTimeout(checkTimer);
      checkTimer = setTimeout(() => (isChecked = false), CHECK_MS);
    } catch {
      // The old name shows again.
    } finally {
      if (pending === text) pending = null;
    }
  }

  function end(): void {
    clearTimeout(saveTimer);
    isOpen = false;
  }

  return {
    get isOpen() {
      return isOpen;
    },
    get pending() {
      return pending;
    },
    /** Tells for a moment that the text has been saved. */
    get isChecked() {
      return isChecked;
    },
    get draft() {
      return draft;
    },
    set draft(text: string) {
      if (text === draft) return;
      draft = text;
      clearTimeout(saveTimer);
      saveTimer = setTimeout(() => void store(), DEBOUNCE_MS);
    },
    open(): void {
      draft = pending ?? value();
      untouched = draft.trim();
      isOpen = true;
    },
    /** Saves what the user has typed. */
    close(): void {
      if (!isOpen) return;
      end();
      void store();
    },
    /** Forgets what was typed since the last save. */
    cancel: end,
    dispose(): void {
      clearTimeout(saveTimer);
      clearTimeout(checkTimer);
    }
  };
}
