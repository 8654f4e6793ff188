/** How long a row tells that its value was copied. */
const FEEDBACK_TIME = 2000;

export type CopyStatus = 'copied' | 'failed';

/** Objects as indented JSON, anything else as plain text. */
const clipboardText = (value: unknown): string =>
  typeof value === 'object' ? JSON.stringify(value, null, 2) : String(value);

/** Rows lie in one another: the innermost is the one that is meant. */
const rowOf = (target: EventTarget | null): HTMLElement | null =>
  target instanceof Element ? target.closest<HTMLElement>('.json-row') : null;

interface Feedback {
  row: HTMLElement;
  status: CopyStatus;
}

export class CopyableRow {
  /** Null once there is nothing more to tell; undefined while the row was never copied. */
  status = $state.raw<CopyStatus | null | undefined>();

  constructor(readonly value: () => unknown) {}
}

/**
 * Which row of a tree the user is at, and which one was copied. A tree may have thousands of rows, so
 * the tree listens for all of them.
 */
export class JsonTreeState {
  hoveredRow = $state.raw<HTMLElement | null>(null);
  focusedRow = $state.raw<HTMLElement | null>(null);
  feedback = $state.raw<Feedback | null>(null);
  readonly #rows = new WeakMap<HTMLElement, CopyableRow>();
  #feedbackTimer: ReturnType<typeof setTimeout> | undefined;
  /** Only the newest attempt may tell of its end. */
  #copyRequest = 0;

  register(element: HTMLElement, row: CopyableRow): void {
    this.#rows.set(element, row);
  }

  onclick = (event: MouseEvent): void => {
    const row = rowOf(event.target);
    if (!row || (event.target as Element).closest('.json-toggle')) return;
    event.stopPropagation();
    if (!getSelection()?.toString()) this.#copyValue(row);
  };

  onkeydown = (event: KeyboardEvent): void => {
    const row = rowOf(event.target);
    if (!row || event.target !== row || (event.key !== 'Enter' && event.key !== ' ')) return;
    event.preventDefault();
    event.stopPropagation();
    this.#copyValue(row);
  };

  onpointerover = (event: PointerEvent): void => {
    if (event.pointerType !== 'touch') this.hoveredRow = rowOf(event.target);
  };
  onpointerleave = (): void => {
    this.hoveredRow = null;
  };
  onfocusin = (event: FocusEvent): void => {
    const row = rowOf(event.target);
    this.focusedRow = row === event.target ? row : null;
  };
  onfocusout = (): void => {
    this.focusedRow = null;
  };

  async #copyValue(row: HTMLElement): Promise<void> {
    const request = ++this.#copyRequest;
    this.#tell(null);
    let status: CopyStatus = 'copied';
    try {
      await navigator.clipboard.writeText(clipboardText(this.#rows.get(row)?.value()));
    } catch {
      status = 'failed';
    }
    if (request !== this.#copyRequest) return;
    this.#tell({ row, status });
    this.#feedbackTimer = setTimeout(() => this.#tell(null), FEEDBACK_TIME);
  }

  #tell(feedback: Feedback | null): void {
    clearTimeout(this.#feedbackTimer);
    const before = this.feedback && this.#rows.get(this.feedback.row);
    if (before) before.status = null;
    this.feedback = feedback;
    const now = feedback && this.#rows.get(feedback.row);
    if (now) now.status = feedback.status;
  }

  destroy(): void {
    this.#copyRequest += 1;
    clearTimeout(this.#feedbackTimer);
  }
}
