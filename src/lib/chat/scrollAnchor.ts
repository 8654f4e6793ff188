export const MESSAGE_ATTRIBUTE = 'data-conversation-message-id';
export const ROW_ATTRIBUTE = 'data-row-index';
/** Each shows that the reader has taken over, and ends a programmatic restore. */
export const USER_SCROLL_INPUT_EVENTS = ['wheel', 'touchstart', 'pointerdown', 'keydown'] as const;

/** Milliseconds for which a restored table is kept in its place while its rows settle. */
const RESTORE_WINDOW = 500;
const TOLERANCE = 0.5;

/** The reader's place in a conversation. */
export interface ReadingAnchor {
  /** The message at the top of the viewport. */
  messageId: string;
  /** Pixels from the viewport's top to the message's. */
  offset: number;
  followBottom: boolean;
  beforeId?: string;
  afterId?: string;
}

const topOf = (element: Element): number => element.getBoundingClientRect().top;

export function captureReadingAnchor(
  viewport: Element,
  orderedMessageIds: string[],
  followBottom: boolean
): ReadingAnchor | undefined {
  const top = topOf(viewport);
  const messages = [...viewport.querySelectorAll(`[${MESSAGE_ATTRIBUTE}]`)];
  const message = messages.find((item) => item.getBoundingClientRect().bottom > top) ?? messages.at(-1);
  const messageId = message?.getAttribute(MESSAGE_ATTRIBUTE);
  if (!message || !messageId) return undefined;
  const index = orderedMessageIds.indexOf(messageId);
  return {
    messageId,
    offset: topOf(message) - top,
    followBottom,
    beforeId: orderedMessageIds[index - 1],
    afterId: index < 0 ? undefined : orderedMessageIds[index + 1]
  };
}

/** The message to return to: where the anchor's own has gone, the one after it, else the one before. */
export function readingAnchorTarget(
  { messageId, afterId, beforeId }: ReadingAnchor,
  orderedMessageIds: string[]
): string | undefined {
  return [messageId, afterId, beforeId].find((id) => id && orderedMessageIds.includes(id));
}

/** Pixels by which to scroll on for the element to stand at the offset; nothing while it isn't rendered. */
export function readingAnchorError(
  viewport: Element,
  key: string,
  desiredOffset: number,
  attribute = MESSAGE_ATTRIBUTE
): number | undefined {
  const element = viewport.querySelector(`[${attribute}="${CSS.escape(key)}"]`);
  return element ? topOf(element) - topOf(viewport) - desiredOffset : undefined;
}

export function readingAnchorCorrection(
  viewport: Element,
  anchor: ReadingAnchor,
  orderedMessageIds: string[]
): { targetId?: string; error?: number } {
  const targetId = readingAnchorTarget(anchor, orderedMessageIds);
  if (!targetId) return {};
  const offset = targetId === anchor.messageId ? anchor.offset : 0;
  return { targetId, error: readingAnchorError(viewport, targetId, offset) };
}

export function listenForUserScrollInput(target: EventTarget, listener: () => void): () => void {
  for (const type of USER_SCROLL_INPUT_EVENTS)
    target.addEventListener(type, listener, { capture: true, passive: true });
  return () => {
    for (const type of USER_SCROLL_INPUT_EVENTS)
      target.removeEventListener(type, listener, { capture: true });
  };
}

/** Where the reader was in a table. */
export interface TablePosition {
  /** The first visible row. */
  row: number;
  /** Pixels from the viewport's top to the row's. */
  offset: number;
  left: number;
  rowCount: number;
}

export interface RetainTablePositionOptions {
  /** Where positions are kept, in its member `table`; absent, nothing is kept. */
  choices?: { table?: unknown };
  key: string;
  viewport(): HTMLElement | null | undefined;
  rowCount(): number;
  firstVisibleRow(): number;
  scrollToIndex(index: number, options: { align: 'start' }): void;
  /** False while the table's pane is hidden. */
  enabled?(): boolean;
  /** False while the rows in view are still arriving. */
  layoutReady?(): boolean;
  /** Pixels of rows that pass by for each one scrolled: more than one in a table too long for any element. */
  rowsPerScroll?(): number;
}

/** Brings a reader who comes back to a long table to the row they left it at. */
export function retainTablePosition({
  choices,
  key,
  viewport: findViewport,
  rowCount,
  firstVisibleRow,
  scrollToIndex,
  enabled = () => true,
  layoutReady = () => true,
  rowsPerScroll = () => 1
}: RetainTablePositionOptions) {
  let isMounted = false;
  /** The position being restored; nothing is captured meanwhile, since the scrolling isn't the reader's. */
  let target: TablePosition | null = null;
  let deadline = 0;
  let captureFrame = 0;
  let restoreFrame = 0;
  let stopListening = () => {};

  const positions = () => choices?.table as Record<string, TablePosition> | undefined;
  const clampRow = (row: number) => Math.max(0, Math.min(row, rowCount() - 1));
  const connectedViewport = () => {
    const viewport = findViewport();
    return viewport?.isConnected ? viewport : null;
  };

  function capture(suspending = false): void {
    const viewport = connectedViewport();
    if ((!enabled() && !suspending) || !choices || !viewport || rowCount() === 0 || target) return;
    const row = clampRow(firstVisibleRow());
    const frame = viewport.getBoundingClientRect();
    const rect = viewport.querySelector(`[${ROW_ATTRIBUTE}="${row}"]`)?.getBoundingClientRect();
    // A hidden table must not forget where it was.
    if (!rect?.height || !frame.width || !frame.height) return;
    const position = { row, offset: rect.top - frame.top, left: viewport.scrollLeft, rowCount: rowCount() };
    if (!choices.table) choices.table = {};
    positions()![key] = position;
  }

  function onScroll(): void {
    if (!isMounted || !enabled() || target) return;
    capture();
    cancelAnimationFrame(captureFrame);
    captureFrame = requestAnimationFrame(() => capture());
  }

  function cancel(): void {
    cancelAnimationFrame(captureFrame);
    cancelAnimationFrame(restoreFrame);
    target = null;
  }

  function restore(): void {
    const stored = positions()?.[key];
    if (!stored || rowCount() === 0 || !enabled()) return;
    target = { ...stored, row: clampRow(stored.row) };
    scrollToIndex(target.row, { align: 'start' });
    correctFor(RESTORE_WINDOW);
  }

  function correctFor(duration: number): void {
    cancelAnimationFrame(restoreFrame);
    restoreFrame = requestAnimationFrame(() => {
      // Not before the first frame, which may come late when a whole conversation is drawn.
      deadline = performance.now() + duration;
      correct();
    });
  }

  function correct(): void {
    const viewport = connectedViewport();
    if (!isMounted || !enabled() || !target || !viewport) return;
    const error = readingAnchorError(viewport, String(target.row), target.offset, ROW_ATTRIBUTE);
    // Rows that were measured meanwhile may have put the row elsewhere.
    if (error === undefined) scrollToIndex(target.row, { align: 'start' });
    else if (Math.abs(error) > TOLERANCE) viewport.scrollTop += error / rowsPerScroll();
    viewport.scrollLeft = target.left;
    if (performance.now() < deadline) restoreFrame = requestAnimationFrame(correct);
    else if (layoutReady()) target = null;
  }

  function destroy(): void {
    if (!isMounted) return;
    capture();
    isMounted = false;
    cancel();
    stopListening();
  }

  return {
    /** Once the table and its scroll container exist. */
    mount(): () => void {
      isMounted = true;
      const viewport = findViewport();
      if (viewport) stopListening = listenForUserScrollInput(viewport, () => enabled() && cancel());
      restore();
      return destroy;
    },
    onScroll,
    /** With `suspending`, also while the table is disabled. */
    capture,
    cancel,
    /** The rows in view have changed. */
    notifyLayout(): void {
      if (isMounted && enabled() && target) correctFor(layoutReady() ? RESTORE_WINDOW : 0);
    },
    destroy
  };
}
