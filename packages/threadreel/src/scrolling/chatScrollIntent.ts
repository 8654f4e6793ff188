import { Countdown, windowClock, type ListClock } from './listClock';

export type ScrollDirection = 'up' | 'down';

export interface ChatScrollIntentOptions {
  timeoutMs?: number;
  onIntentStart?: () => void;
  onIntentEnd?: () => void;
}

/** Whether the user is scrolling: from the first wheel, touch or key input until a moment after the last. */
export class ChatScrollIntent {
  private readonly countdown: Countdown;

  constructor(
    private readonly options: ChatScrollIntentOptions = {},
    clock: ListClock = windowClock
  ) {
    this.countdown = new Countdown(clock, options.timeoutMs ?? 150, options.onIntentEnd);
  }

  get isActive(): boolean {
    return this.countdown.isRunning;
  }

  mark(): void {
    const starts = !this.isActive;
    this.countdown.start();
    if (starts) this.options.onIntentStart?.();
  }

  destroy(): void {
    if (!this.isActive) return;
    this.countdown.cancel();
    this.options.onIntentEnd?.();
  }
}

export const CHAT_SCROLL_KEYS: readonly string[] = [
  'ArrowUp',
  'ArrowDown',
  'PageUp',
  'PageDown',
  'Home',
  'End',
  ' '
];

const directionOf = (distance: number): ScrollDirection | null =>
  distance > 0 ? 'down' : distance < 0 ? 'up' : null;

export const getWheelDirection = (event: Pick<WheelEvent, 'deltaY'>) => directionOf(event.deltaY);

export function getTouchDirection(previousY: number | null, currentY: number | null): ScrollDirection | null {
  return previousY === null || currentY === null ? null : directionOf(previousY - currentY);
}

export function getKeyDirection({
  key,
  shiftKey
}: Pick<KeyboardEvent, 'key' | 'shiftKey'>): ScrollDirection | null {
  if (!CHAT_SCROLL_KEYS.includes(key)) return null;
  const isUp = ['ArrowUp', 'PageUp', 'Home'].includes(key) || (key === ' ' && shiftKey);
  return isUp ? 'up' : 'down';
}

export interface ScrollIntentReport {
  direction: ScrollDirection | null;
}

function canScroll(element: Element, direction: ScrollDirection): boolean {
  const { scrollTop, scrollHeight, clientHeight } = element;
  if (scrollHeight - clientHeight < 1) return false;
  const { overflowY, overscrollBehaviorY } = getComputedStyle(element);
  if (overflowY !== 'auto' && overflowY !== 'scroll') return false;
  const room = direction === 'down' ? scrollHeight - clientHeight - scrollTop : scrollTop;
  // One that keeps the rest to itself takes the input at its end too.
  return room >= 1 || overscrollBehaviorY !== 'auto';
}

/** Whether something inside `list`, from the event's target up, scrolls in its place. */
function scrollsInside(list: Element, target: EventTarget | null, direction: ScrollDirection): boolean {
  let element = target instanceof Element ? target : null;
  while (element && element !== list) {
    if (canScroll(element, direction)) return true;
    element = element.parentElement;
  }
  return false;
}

/** Typing and moving the caret scroll nothing. */
const TYPED_INTO = 'input, textarea, select, [contenteditable]';

/** Reports every wheel, touch and key input that scrolls `element`, and those that scroll something inside it. */
export function attachScrollIntentListeners(
  element: HTMLElement,
  report: (intent: ScrollIntentReport) => void,
  reportInside?: () => void
): { destroy: () => void } {
  const listeners = new AbortController();
  const { signal } = listeners;
  const passive = { signal, passive: true };
  const firstTouchY = (event: TouchEvent) => event.touches[0]?.clientY ?? null;
  let touchY: number | null = null;
  const tell = ({ target }: Event, direction: ScrollDirection | null) => {
    if (!direction) return;
    if (scrollsInside(element, target, direction)) reportInside?.();
    else report({ direction });
  };

  element.addEventListener('wheel', (event) => tell(event, getWheelDirection(event)), passive);
  element.addEventListener('touchstart', (event) => (touchY = firstTouchY(event)), passive);
  element.addEventListener(
    'touchmove',
    (event) => {
      const currentY = firstTouchY(event);
      const direction = getTouchDirection(touchY, currentY);
      touchY = currentY ?? touchY;
      tell(event, direction);
    },
    passive
  );
  element.addEventListener('touchend', () => (touchY = null), passive);
  element.addEventListener('touchcancel', () => (touchY = null), passive);
  element.addEventListener(
    'keydown',
    (event) => {
      const isTyped = event.target instanceof Element && event.target.closest(TYPED_INTO) !== null;
      if (!isTyped) tell(event, getKeyDirection(event));
    },
    { signal }
  );
  return { destroy: () => listeners.abort() };
}
