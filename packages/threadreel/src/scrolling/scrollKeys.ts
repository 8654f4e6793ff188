import type { ScrollDirection } from './chatScrollIntent';

export type KeyScroll =
  { kind: 'step'; direction: ScrollDirection; distance: number } | { kind: 'home' } | { kind: 'end' };

const ARROW_STEP_PX = 40;
const PAGE_SHARE = 0.85;

/** What a key does to the list; null for keys that are none of its business. */
export function scrollForKey(
  { key, code, shiftKey }: Pick<KeyboardEvent, 'key' | 'code' | 'shiftKey'>,
  viewportHeight: number
): KeyScroll | null {
  const is = (...names: string[]) => names.includes(key) || names.includes(code);
  const step = (direction: ScrollDirection, size: number): KeyScroll => ({
    kind: 'step',
    direction,
    distance: direction === 'up' ? -size : size
  });
  const page = PAGE_SHARE * viewportHeight;

  if (is('ArrowUp')) return step('up', ARROW_STEP_PX);
  if (is('ArrowDown')) return step('down', ARROW_STEP_PX);
  if (is('PageUp')) return step('up', page);
  if (is('PageDown')) return step('down', page);
  if (is(' ', 'Space', 'Spacebar')) return step(shiftKey ? 'up' : 'down', page);
  if (is('Home')) return { kind: 'home' };
  if (is('End')) return { kind: 'end' };
  return null;
}
