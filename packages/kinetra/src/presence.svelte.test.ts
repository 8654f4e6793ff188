import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import Exits from '../testing/Exits.svelte';
import Held from '../testing/Held.svelte';
import { snapshotLineHeight } from './utils/presenceSnapshots';

const byId = (id: string) => document.querySelector<HTMLElement>(`[data-testid="${id}"]:not([data-clone])`)!;
const clones = () => [...document.querySelectorAll<HTMLElement>('[data-clone]')];
const placeholders = () => document.querySelectorAll('[data-presence-placeholder]').length;
const frames = async (count: number) => {
  for (let frame = 0; frame < count; frame++) await new Promise(requestAnimationFrame);
};
const settled = () => expect.poll(() => clones().length + placeholders()).toBe(0);

const FADE = { initial: { opacity: 0 }, animate: { opacity: 1 }, exit: { opacity: 0 } };
const SLOW = { ...FADE, transition: { duration: 0.3 } };

test('what leaves is drawn in its place until its exit has ended', async () => {
  const onExitComplete = vi.fn();
  const item = { ...SLOW, class: 'id' };
  const screen = await render(Exits, { keys: ['a', 'b'], item, onExitComplete });
  await expect.poll(() => getComputedStyle(byId('a')).opacity).toBe('1');
  const before = [byId('a'), byId('b')].map((element) => element.getBoundingClientRect().top);
  await screen.rerender({ keys: ['b'] });

  const [clone] = clones();
  expect(clone.textContent).toBe('a');
  expect([clone.inert, getComputedStyle(clone).pointerEvents]).toEqual([true, 'none']);
  await expect.poll(() => Number(getComputedStyle(clone).opacity)).toBeLessThan(1);
  expect([clone, byId('b')].map((element) => element.getBoundingClientRect().top)).toEqual(before);
  await settled();
  expect(byId('b').getBoundingClientRect().top).toBe(before[0]);
  expect(onExitComplete).toHaveBeenCalledOnce();
});

test.each([
  ['with a border', 'sync', 'position: relative; border: 10px solid'],
  ['that is drawn larger', 'sync', 'transform: scale(1.5)'],
  ['that scrolls', 'sync', 'height: 60px; overflow: auto'],
  ['with a border', 'popLayout', 'position: relative; border: 10px solid'],
  ['that is read from the right', 'popLayout', 'position: relative; direction: rtl']
] as const)('what leaves stands still in a parent %s (%s)', async (_, mode, style) => {
  const item = { exit: { opacity: 0 }, transition: { duration: 60 }, style: 'height: 40px; margin: 7px' };
  const screen = await render(Exits, { keys: ['a', 'b', 'c'], item, mode });
  byId('stage').style.cssText += style;
  byId('stage').scrollTop = 30;
  await frames(4);
  const place = (element: Element) => {
    const { left, top, width, height } = element.getBoundingClientRect();
    return [left, top, width, height].map(Math.round);
  };
  const before = place(byId('b'));
  await screen.rerender({ keys: ['a', 'c'] });
  expect(place(clones()[0])).toEqual(before);
});

test('several exits end once', async () => {
  const onExitComplete = vi.fn();
  const screen = await render(Exits, { keys: ['a', 'b', 'c'], item: SLOW, onExitComplete });
  await frames(30);
  await screen.rerender({ keys: [] });
  expect(clones()).toHaveLength(3);
  await settled();
  expect(onExitComplete).toHaveBeenCalledOnce();
});

test('who comes back goes on from where the exit stands', async () => {
  const onExitComplete = vi.fn();
  const item = { ...FADE, initial: false as const, transition: { duration: 60, ease: 'linear' } };
  const screen = await render(Exits, { keys: ['a'], item, onExitComplete });
  await frames(3);
  await screen.rerender({ keys: [] });
  const [exit] = await vi.waitUntil(
    () => clones()[0].getAnimations().length > 0 && clones()[0].getAnimations()
  );
  exit.currentTime = 30_000;
  await screen.rerender({ keys: ['a'], item: SLOW });
  expect(clones()).toHaveLength(0);
  expect(Number(byId('a').style.opacity)).toBeCloseTo(0.5);
  await expect.poll(() => getComputedStyle(byId('a')).opacity).toBe('1');
  expect(onExitComplete).not.toHaveBeenCalled();
});

test('with "popLayout" the others close the gap at once', async () => {
  const screen = await render(Exits, { keys: ['a', 'b'], item: SLOW, mode: 'popLayout' });
  await frames(30);
  const before = byId('a').getBoundingClientRect();
  await screen.rerender({ keys: ['b'] });
  await frames(2);
  expect(byId('b').getBoundingClientRect().top).toBe(before.top);
  expect(clones()[0].getBoundingClientRect().width).toBe(before.width);
  await settled();
});

test('with "wait" nothing enters before the last has left', async () => {
  const screen = await render(Exits, { keys: ['a'], item: SLOW, mode: 'wait' });
  await expect.poll(() => getComputedStyle(byId('a')).opacity).toBe('1');
  const height = byId('stage').offsetHeight;
  await screen.rerender({ keys: ['b'] });
  await frames(3);
  expect(getComputedStyle(byId('b')).display).toBe('none');
  expect(byId('stage').offsetHeight).toBe(height);
  await settled();
  await expect.poll(() => getComputedStyle(byId('b')).opacity).toBe('1');
  expect(getComputedStyle(byId('b')).display).toBe('block');
  expect(byId('stage').getAttributeNames().sort()).toEqual(['data-testid', 'style']);
  expect(byId('stage').style.height).toBe('');
});

test('with "wait", who is there stays when another one comes', async () => {
  const screen = await render(Exits, { keys: ['a'], item: SLOW, mode: 'wait' });
  await expect.poll(() => getComputedStyle(byId('a')).opacity).toBe('1');
  await screen.rerender({ keys: ['a', 'b'] });
  await frames(3);
  await screen.rerender({ item: { ...SLOW, class: 'other' } });
  await frames(3);
  expect(['a', 'b'].map((id) => getComputedStyle(byId(id)).display)).toEqual(['block', 'none']);
});

test('with "wait", of two that come at once one is seen, and the other when that has left', async () => {
  const screen = await render(Exits, { keys: ['a', 'b'], item: SLOW, mode: 'wait' });
  await frames(4);
  expect(['a', 'b'].map((id) => getComputedStyle(byId(id)).display)).toEqual(['block', 'none']);
  await screen.rerender({ keys: ['b'] });
  await expect.poll(() => getComputedStyle(byId('b')).display).toBe('block');
});

test('with "wait", who leaves without an exit keeps nobody waiting', async () => {
  const shown = () => ['a', 'b'].map((id) => byId(id) && getComputedStyle(byId(id)).display);
  const screen = await render(Exits, { keys: ['a', 'b'], item: SLOW, mode: 'wait' });
  await frames(4);
  // It is back before its exit has begun.
  await screen.rerender({ keys: ['b'] });
  await screen.rerender({ keys: ['a', 'b'] });
  await expect.poll(shown).toEqual(['none', 'block']);
  // It can't be drawn once more.
  byId('b').append(document.createElement('canvas'));
  await screen.rerender({ keys: ['a'] });
  await expect.poll(shown).toEqual(['block', null]);
});

test('several that wait at once leave no size behind', async () => {
  const screen = await render(Exits, { keys: ['a'], item: SLOW, mode: 'wait' });
  await frames(4);
  await screen.rerender({ keys: ['b', 'c'] });
  await settled();
  await expect.poll(() => getComputedStyle(byId('c')).opacity).toBe('1');
  expect(byId('stage').style.height).toBe('');
});

test('an exit that comes to nothing keeps nobody waiting', async () => {
  const item = { ...FADE, variants: {}, exit: 'missing', transition: { duration: 0.05 } };
  const screen = await render(Exits, { keys: ['a'], item, mode: 'wait' });
  await frames(10);
  await screen.rerender({ keys: ['b'] });
  await expect.poll(() => getComputedStyle(byId('b')).opacity).toBe('1');
  expect(getComputedStyle(byId('b')).display).toBe('block');
});

test('what is kept until it has left goes, whatever comes and goes in it meanwhile', async () => {
  const late = await render(Held, { parent: SLOW });
  const emptied = await render(Held, { parent: {}, child: SLOW });
  await frames(4);
  await late.rerender({ present: false });
  await frames(2);
  await late.rerender({ child: SLOW });
  await emptied.rerender({ present: false, child: undefined });
  await expect
    .poll(() => [late, emptied].map(({ container }) => container.textContent.trim()))
    .toEqual(['', '']);
});

test('with `initial` false only later ones enter', async () => {
  const screen = await render(Exits, { keys: ['a'], item: SLOW, initial: false });
  expect(getComputedStyle(byId('a')).opacity).toBe('1');
  await frames(4);
  await screen.rerender({ keys: ['a', 'b'] });
  expect(getComputedStyle(byId('b')).opacity).toBe('0');
});

test('another key on the same element makes it leave and enter in place', async () => {
  const starts: unknown[] = [];
  const item = {
    ...FADE,
    transition: { duration: 0.05 },
    onAnimationStart: (target: unknown) => starts.push(target)
  };
  const screen = await render(Exits, { keys: ['a'], item: { ...item, key: 1 } });
  await expect.poll(() => getComputedStyle(byId('a')).opacity).toBe('1');
  await frames(4);
  starts.length = 0;
  await screen.rerender({ item: { ...item, key: 2 } });
  await expect.poll(() => starts.length).toBeGreaterThan(1);
  expect(starts[0]).toEqual({ opacity: 0 });
  await expect.poll(() => getComputedStyle(byId('a')).opacity).toBe('1');
});

test('a picture that cannot be copied leaves at once, and a key is asked for', async () => {
  const screen = await render(Exits, { keys: ['a'], item: SLOW });
  await frames(4);
  byId('a').append(document.createElement('canvas'));
  await screen.rerender({ keys: [] });
  expect(clones()).toHaveLength(0);
  await expect(render(Exits, { keys: ['a'], item: { key: null } })).rejects.toThrow('must have a `key` prop');
});

test('nothing is left when the whole place goes during an exit', async () => {
  const onExitComplete = vi.fn();
  const screen = await render(Exits, { keys: ['a', 'b'], item: SLOW, onExitComplete });
  await frames(30);
  await screen.rerender({ keys: ['b'] });
  await frames(3);
  await screen.unmount();
  expect(clones().length + placeholders()).toBe(0);
  await frames(30);
  expect(onExitComplete).not.toHaveBeenCalled();
});

test.each([
  ['1.5', '1.5'],
  ['30px', '30px'],
  ['0', '0'],
  ['normal', 'normal']
])('a line height of %s is kept as it was declared', (declared, kept) => {
  const element = document.body.appendChild(document.createElement('p'));
  element.style.lineHeight = declared;
  const typed = vi.spyOn(element, 'computedStyleMap');
  const read = () => snapshotLineHeight(element, getComputedStyle(element));
  const sheets = document.adoptedStyleSheets.length;
  expect(read()).toBe(kept);
  // Where the browser doesn't tell, a probe does, and leaves nothing behind.
  typed.mockReturnValue({ get: () => undefined } as never);
  expect(read()).toBe(kept);
  expect([document.adoptedStyleSheets.length, element.getAttributeNames()]).toEqual([sheets, ['style']]);
  element.remove();
});

test('in a hidden window, which draws no frames, what leaves is gone at once', async () => {
  // Opaque from the start: an exit that begins where it ends is over at once.
  const forever = { ...FADE, initial: false as const, transition: { duration: 60 } };
  const onExitComplete = vi.fn();
  const rows = await render(Exits, { keys: ['a', 'b', 'c'], item: forever, onExitComplete });
  const held = await render(Held, { parent: forever, onExitComplete });
  const isHeld = () => held.container.textContent.includes('outside');
  await frames(3);
  await rows.rerender({ keys: ['b', 'c'] });
  await held.rerender({ present: false });
  await frames(3);
  expect([clones().length, isHeld()]).toEqual([1, true]);

  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  try {
    document.dispatchEvent(new Event('visibilitychange'));
    await expect.poll(() => [clones().length + placeholders(), isHeld()]).toEqual([0, false]);
    expect(onExitComplete).toHaveBeenCalledTimes(2);
    await rows.rerender({ keys: ['c'] });
    await expect.poll(() => clones().length + placeholders()).toBe(0);
    expect(onExitComplete).toHaveBeenCalledTimes(3);
  } finally {
    hidden.mockRestore();
  }
});
