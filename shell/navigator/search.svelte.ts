const SEARCH_DEBOUNCE_MS = 200;

/** A search box whose list follows a moment after the last key. */
export function createSearch() {
  let text = $state('');
  let term = $state('');
  let timer: ReturnType<typeof setTimeout> | undefined;

  return {
    get text() {
      return text;
    },
    set text(next: string) {
      text = next;
      clearTimeout(timer);
      timer = setTimeout(() => (term = next.trim().toLowerCase()), SEARCH_DEBOUNCE_MS);
    },
    /** What to look for, in lower case; empty while nothing is searched for. */
    get term() {
      return term;
    },
    clear(): void {
      clearTimeout(timer);
      text = term = '';
    },
    dispose: () => clearTimeout(timer)
  };
}
