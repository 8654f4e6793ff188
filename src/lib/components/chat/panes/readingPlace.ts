import {
  captureReadingAnchor,
  listenForUserScrollInput,
  MESSAGE_ATTRIBUTE,
  readingAnchorCorrection,
  readingAnchorTarget,
  type ReadingAnchor
} from '$lib/chat/scrollAnchor';

/** Milliseconds after which the reader sees the list, wherever it stands. */
const RESTORE_LIMIT = 500;
const STILL_FRAMES = 2;
const TOLERANCE = 1;

export interface ReadingPlaceOptions {
  list(): {
    isAtBottom(): boolean;
    scrollToBottom(): void;
    scrollToMessage(id: string): void;
  };
  /** The messages', in their order. */
  ids(): string[];
  anchor(): ReadingAnchor | undefined;
  saveAnchor(anchor: ReadingAnchor): void;
  /** The list stands where the reader left it. */
  onrestored(): void;
}

/** Remembers where a conversation is read, and brings the reader who comes back to that place. */
export function createReadingPlace({ list, ids, anchor, saveAnchor, onrestored }: ReadingPlaceOptions) {
  /** What the list looked like when it was hidden. */
  let hidden: { ids: string[]; width: number; height: number } | null = null;

  /** The list is on screen from here on, until the returned function is called. */
  return function enter(viewport: HTMLElement): () => void {
    const kept = anchor();
    const correction = () => (kept ? readingAnchorCorrection(viewport, kept, ids()) : {});
    const isNear = (error = Infinity) => Math.abs(error) <= TOLERANCE;
    let endRestore: (() => void) | null = null;

    function capture(): void {
      const current = captureReadingAnchor(viewport, ids(), list().isAtBottom());
      if (current) saveAnchor(current);
    }

    /** Corrects the list in each frame until nothing is left to correct. */
    function restore(correct: () => boolean): void {
      let stillFrames = 0;
      let frame = 0;
      const follow = () => {
        frame = requestAnimationFrame(() => {
          stillFrames = correct() ? stillFrames + 1 : 0;
          if (stillFrames < STILL_FRAMES) return follow();
          finish();
          capture();
        });
      };
      const size = new ResizeObserver(() => (stillFrames = 0));
      const timer = setTimeout(() => {
        correct();
        finish();
      }, RESTORE_LIMIT);
      const stopListening = listenForUserScrollInput(viewport, finish);
      endRestore = () => {
        endRestore = null;
        cancelAnimationFrame(frame);
        clearTimeout(timer);
        size.disconnect();
        stopListening();
      };
      size.observe(viewport);
      follow();
    }

    function finish(): void {
      endRestore?.();
      onrestored();
    }

    function isAsLeft(): boolean {
      const { width, height, ids: known = [] } = hidden ?? {};
      const current = ids();
      return (
        width === viewport.clientWidth &&
        height === viewport.clientHeight &&
        known.length === current.length &&
        known.every((id, index) => id === current[index]) &&
        (!kept || kept.followBottom || isNear(correction().error))
      );
    }

    let knownHeight: number | undefined;
    /** What still arrives in the message would move its place: the list then holds on to the text in view. */
    function isWhole(messageId = ''): boolean {
      const message = viewport.querySelector<HTMLElement>(
        `[${MESSAGE_ATTRIBUTE}="${CSS.escape(messageId)}"]`
      );
      const isSteady = message?.offsetHeight === knownHeight;
      knownHeight = message?.offsetHeight;
      return isSteady && !message?.querySelector('[aria-busy="true"]');
    }

    const onscroll = () => endRestore || capture();
    viewport.addEventListener('scroll', onscroll, { passive: true });

    const target = kept && !kept.followBottom && readingAnchorTarget(kept, ids());
    if ((!kept && !hidden) || isAsLeft()) finish();
    else if (target) {
      list().scrollToMessage(target);
      restore(() => {
        const { targetId, error } = correction();
        const isStill = isWhole(targetId);
        // Above the messages there may have been free space that is no longer there.
        const isAtTop = viewport.scrollTop <= 0 && (error ?? 0) < 0;
        if (isNear(error) || isAtTop) return isStill;
        // The list may have been too short at first to leave its end, and would go back there.
        if (list().isAtBottom()) list().scrollToMessage(target);
        viewport.scrollTop += correction().error ?? 0;
        return false;
      });
    } else {
      restore(() => {
        const isAtEnd = viewport.scrollHeight - viewport.clientHeight - viewport.scrollTop <= TOLERANCE;
        if (!isAtEnd) list().scrollToBottom();
        return isAtEnd;
      });
    }

    return () => {
      endRestore?.();
      viewport.removeEventListener('scroll', onscroll);
      hidden = { ids: ids(), width: viewport.clientWidth, height: viewport.clientHeight };
    };
  };
}
