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

/** Reports every wheel, touch and key input that scrolls `element`. */
export function attachScrollIntentListeners(
  element: HTMLElement,
  report: (intent: ScrollIntentReport) => void
): { destroy: () => void } {
  const listeners = new AbortController();
  const { signal } = listeners;
  const passive = { signal, passive: true };
  const firstTouchY = (event: TouchEvent) => event.touches[0]?.clientY ?? null;
  let touchY: number | null = null;

  element.addEventListener('wheel', (event) => report({ direction: getWheelDirection(event) }), passive);
  element.addEventListener('touchstart', (event) => (touchY = firstTouchY(event)), passive);
  element.addEventListener(
    'touchmove',
    (event) => {
      const currentY = firstTouchY(event);
      const direction = getTouchDirection(touchY, currentY);
      touchY = currentY ?? touchY;
      report({ direction });
    },
    passive
  );
  element.addEventListener('touchend', () => (touchY = null), passive);
  element.addEventListener('touchcancel', () => (touchY = null), passive);
  element.addEventListener(
    'keydown',
    (event) => {
      const direction = getKeyDirection(event);
      if (direction) report({ direction });
    },
    { signal }
  );
  return { destroy: () => listeners.abort() };
}
