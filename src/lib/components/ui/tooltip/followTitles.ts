const DELAY_MS = 400;
/** So soon after one has closed, its neighbour opens without a wait. */
const NEIGHBOUR_MS = 300;

export interface TitleTip {
  anchor: HTMLElement;
  text: string;
}

const isCut = (element: Element): boolean =>
  (element.scrollWidth > element.clientWidth || element.scrollHeight > element.clientHeight) &&
  getComputedStyle(element).overflow !== 'visible';

/** A name that can be read whole needs no repetition. */
const isNeeded = ({ anchor, text }: TitleTip): boolean =>
  !anchor.textContent.includes(text) || [anchor, ...anchor.querySelectorAll('*')].some(isCut);

/**
 * Reports the `title` of the element that the pointer or the keyboard's focus rests on, and null when it is to go.
 * Meanwhile the attribute is empty: the browser would show it too, in a way of its own.
 */
export function followTitles(show: (tip: TitleTip | null) => void): () => void {
  let current: TitleTip | null = null;
  let isShown = false;
  let closedAt = -Infinity;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function take(text: string): void {
    const { anchor } = current!;
    current = { anchor, text };
    anchor.title = '';
    if (text !== anchor.ariaLabel) anchor.ariaDescription = text;
  }

  function open(): void {
    clearTimeout(timer);
    if (!current || !isNeeded(current)) return;
    isShown = true;
    show(current);
  }

  function close(): void {
    clearTimeout(timer);
    if (!isShown) return;
    isShown = false;
    closedAt = performance.now();
    show(null);
  }

  /** What the title says may change under the pointer, as "Copy" to "Copied!". */
  const changes = new MutationObserver(() => {
    if (!current?.anchor.title) return;
    take(current.anchor.title);
    open();
  });

  function leave(): void {
    close();
    if (!current) return;
    changes.disconnect();
    const { anchor, text } = current;
    if (!anchor.title) anchor.title = text;
    anchor.ariaDescription = null;
    current = null;
  }

  function enter(target: EventTarget | null, delay: number): void {
    const anchor = target instanceof Element ? target.closest<HTMLElement>('[title]') : null;
    if (anchor && anchor === current?.anchor) return;
    leave();
    if (!anchor?.title) return;
    current = { anchor, text: anchor.title };
    take(anchor.title);
    changes.observe(anchor, { attributeFilter: ['title'] });
    timer = setTimeout(open, performance.now() - closedAt < NEIGHBOUR_MS ? 0 : delay);
  }

  const listening = new AbortController();
  const options = { signal: listening.signal, capture: true, passive: true };
  document.addEventListener(
    'pointerover',
    ({ target, pointerType }) => pointerType !== 'touch' && enter(target, DELAY_MS),
    options
  );
  document.documentElement.addEventListener('pointerleave', leave, { signal: listening.signal });
  document.addEventListener(
    'focusin',
    ({ target }) => target instanceof Element && target.matches(':focus-visible') && enter(target, 0),
    options
  );
  document.addEventListener('focusout', leave, options);
  for (const type of ['pointerdown', 'keydown', 'wheel', 'scroll'] as const)
    document.addEventListener(type, close, options);

  return () => {
    leave();
    listening.abort();
  };
}
