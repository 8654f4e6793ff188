import { createCopying, type CopyStatus } from '$lib/components/controls/copying.svelte';

/** How long a row tells that its value was copied. */
const FEEDBACK_TIME = 2000;

/** Objects as indented JSON, anything else as plain text. */
const clipboardText = (value: unknown): string =>
  typeof value === 'object' ? JSON.stringify(value, null, 2) : String(value);

/** Rows lie in one another: the innermost is the one that is meant. */
const rowOf = (target: EventTarget | null): HTMLElement | null =>
  target instanceof Element ? target.closest<HTMLElement>('.json-row') : null;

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
  copiedRow = $state.raw<HTMLElement | null>(null);
  readonly #rows = new WeakMap<HTMLElement, CopyableRow>();
  readonly #copying = createCopying(FEEDBACK_TIME, (status) => this.#tell(status));
  readonly destroy = this.#copying.destroy;

  /** How copying went, while there is something to tell. */
  get copyStatus(): CopyStatus | null {
    return this.#copied?.status ?? null;
  }

  get #copied(): CopyableRow | undefined {
    return this.copiedRow ? this.#rows.get(this.copiedRow) : undefined;
  }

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

  #copyValue(row: HTMLElement): void {
    this.#tell(null);
    this.copiedRow = row;
    void this.#copying.copy(() => clipboardText(this.#copied?.value()));
  }

  #tell(status: CopyStatus | null): void {
    if (this.#copied) this.#copied.status = status;
  }
}
