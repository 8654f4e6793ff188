import { flushSync } from 'svelte';
import { afterEach, expect, it, vi } from 'vitest';
import { createReadMarks } from './readMarks.svelte';

afterEach(() => void vi.useRealTimers());

it('tries every half minute until it worked, one call at a time, and for each answer', async () => {
  vi.useFakeTimers();
  const calls: string[] = [];
  let isBroken = true;
  let share = $state.raw<{ _id: string; readAt?: number }>({ _id: 'a' });
  const stop = $effect.root(() =>
    createReadMarks(
      () => share,
      async (id) => {
        calls.push(id);
        if (isBroken) throw new Error('refused');
      }
    )
  );
  const pass = async (ms: number) => {
    flushSync();
    await vi.advanceTimersByTimeAsync(ms);
    flushSync();
  };

  await pass(0);
  share = { _id: 'a' };
  await pass(29_999);
  expect(calls).toEqual(['a']);
  await pass(1);
  await pass(30_000);
  expect(calls).toEqual(['a', 'a', 'a']);
  share = { _id: 'b' };
  isBroken = false;
  await pass(0);
  share = { _id: 'c', readAt: 1 };
  await pass(60_000);
  expect(calls).toEqual(['a', 'a', 'a', 'b']);
  share = { _id: 'a' };
  await pass(0);
  expect(calls).toEqual(['a', 'a', 'a', 'b', 'a']);
  stop();
});
