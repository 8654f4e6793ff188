/** Keeps one expander of a tree in the tab order and lets the arrow keys go from one to the next. */
export interface ExpanderNavigation {
  /** Until the returned function is called. */
  register(button: HTMLElement): () => void;
  /** Makes it the one that the tab key reaches. */
  activate(button: HTMLElement): void;
  /** Focuses the next expander, or with −1 the one before, past those that are hidden. */
  move(button: HTMLElement, direction: 1 | -1): void;
}

interface Entry {
  button: HTMLElement;
  previous?: Entry;
  next?: Entry;
}

const follows = (button: HTMLElement, other: HTMLElement): boolean =>
  (other.compareDocumentPosition(button) & Node.DOCUMENT_POSITION_FOLLOWING) !== 0;

const isHidden = (button: HTMLElement): boolean => button.closest('[inert], [aria-hidden="true"]') !== null;

export function createExpanderNavigation(): ExpanderNavigation {
  const entries = new WeakMap<HTMLElement, Entry>();
  /** The ends of the list, which is in document order. */
  let first: Entry | undefined;
  let last: Entry | undefined;
  let active: Entry | undefined;
  /** Nobody has chosen the active expander yet: it is the first, whichever that becomes. */
  let isSeed = false;

  function makeActive(entry: Entry, seed: boolean): void {
    if (active && active !== entry) active.button.tabIndex = -1;
    entry.button.tabIndex = 0;
    active = entry;
    isSeed = seed;
  }

  function insert(entry: Entry): void {
    let next: Entry | undefined;
    if (last && !follows(entry.button, last.button)) {
      next = first;
      while (next && !follows(next.button, entry.button)) next = next.next;
    }
    entry.next = next;
    entry.previous = next ? next.previous : last;
    if (entry.previous) entry.previous.next = entry;
    else first = entry;
    if (next) next.previous = entry;
    else last = entry;
  }

  function release(button: HTMLElement): void {
    const entry = entries.get(button);
    if (!entry) return;
    entries.delete(button);
    const { previous, next } = entry;
    if (previous) previous.next = next;
    else first = next;
    if (next) next.previous = previous;
    else last = previous;
    if (active !== entry) return;
    active = undefined;
    const neighbour = next ?? previous;
    if (neighbour) makeActive(neighbour, isSeed);
  }

  return {
    register(button) {
      if (!entries.has(button)) {
        const entry: Entry = { button };
        entries.set(button, entry);
        insert(entry);
        if (button.tabIndex === 0) makeActive(entry, false);
        else if (!active || isSeed) makeActive(first!, true);
      }
      return () => release(button);
    },

    activate(button) {
      const entry = entries.get(button);
      if (entry) makeActive(entry, false);
    },

    move(button, direction) {
      const start = entries.get(button);
      if (!start) return;
      const step = (entry: Entry) => (direction === 1 ? (entry.next ?? first) : (entry.previous ?? last))!;
      let candidate = step(start);
      while (candidate !== start && isHidden(candidate.button)) candidate = step(candidate);
      if (candidate === start) return;
      makeActive(candidate, false);
      candidate.button.focus();
    }
  };
}
