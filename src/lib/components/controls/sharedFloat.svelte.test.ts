import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createSharedFloat } from './sharedFloat.svelte';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('opens for the trigger that is rested on, and stays while the pointer crosses over to it', () => {
  const [first, second] = [document.createElement('p'), document.createElement('p')];
  const float = createSharedFloat<string>();
  const content = () => (float.isOpen ? float.subject?.content : null);

  float.rest(first, 'first');
  vi.advanceTimersByTime(349);
  expect(content()).toBeNull();
  vi.advanceTimersByTime(1);
  expect(content()).toBe('first');

  float.leave();
  vi.advanceTimersByTime(100);
  float.stay();
  vi.advanceTimersByTime(1000);
  expect(content()).toBe('first');

  float.leave();
  float.rest(second, 'second');
  vi.advanceTimersByTime(120);
  expect(content()).toBeNull();
  vi.advanceTimersByTime(230);
  expect(content()).toBe('second');

  float.leave();
  float.rest(first, 'first');
  float.leave();
  vi.advanceTimersByTime(1000);
  expect(content()).toBeNull();
});

it('waits for the pointer to move, where a trigger comes under one that rests', () => {
  const float = createSharedFloat<string>();
  const trigger = document.createElement('p');
  const { onpointerenter, onpointermove } = float.trigger('info');
  trigger.addEventListener('pointerenter', onpointerenter);
  trigger.addEventListener('pointermove', onpointermove);

  trigger.dispatchEvent(new PointerEvent('pointerenter'));
  vi.advanceTimersByTime(1000);
  expect(float.isOpen).toBe(false);
  trigger.dispatchEvent(new PointerEvent('pointermove'));
  vi.advanceTimersByTime(350);
  expect(float.isOpen).toBe(true);
});
