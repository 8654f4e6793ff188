import { createRawSnippet, mount, unmount } from 'svelte';
import { createAttachmentKey } from 'svelte/attachments';
import { expect, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import Family from '../testing/Family.svelte';
import Held from '../testing/Held.svelte';
import { motionValue, optimizedAppearDataAttribute } from './engine';
import { animate, Button, Div, type MotionProps } from './index';
import type { ControlledElement } from './types';
import { REDUCED_MOTION_QUERY } from './utils/reducedMotion.svelte';

const text = (value: string) => createRawSnippet(() => ({ render: () => `<span>${value}</span>` }));
const byId = (id: string) => document.querySelector<HTMLElement>(`[data-testid="${id}"]`)!;
const styleOf = (id: string) => getComputedStyle(byId(id));
const frames = async (count: number) => {
  for (let frame = 0; frame < count; frame++) await new Promise(requestAnimationFrame);
};
const QUICK = { duration: 0.05 };
const LONG = { duration: 60 };

test('an element starts where it is told, animates, and hands its own attributes on', async () => {
  const attached = vi.fn();
  const pressed = vi.fn();
  const screen = await render(Button, {
    'aria-label': 'Archive',
    onclick: pressed,
    style: 'color: rgb(1, 2, 3);',
    initial: { opacity: 0, x: 4 },
    animate: { opacity: 0.5, x: 0 },
    transition: QUICK,
    children: text('Go'),
    [createAttachmentKey()]: attached
  });

  const button = screen.getByRole('button', { name: 'Archive' }).element() as HTMLButtonElement;
  expect(button.style.cssText).toBe('color: rgb(1, 2, 3); opacity: 0; transform: translateX(4px);');
  expect(
    button
      .getAttributeNames()
      .filter((name) => name !== optimizedAppearDataAttribute)
      .sort()
  ).toEqual(['aria-label', 'style']);
  expect(attached).toHaveBeenCalledWith(button);
  button.click();
  expect(pressed).toHaveBeenCalledOnce();
  await expect.poll(() => button.style.cssText).toBe('color: rgb(1, 2, 3); opacity: 0.5; transform: none;');
});

test('a new target is animated to, a new style is drawn around it', async () => {
  const screen = await render(Div, {
    'data-testid': 'box',
    initial: false,
    animate: { x: 10 },
    style: 'top: 1px; color: red'
  });
  expect(byId('box').style.transform).toBe('translateX(10px)');
  await screen.rerender({ animate: { x: 100 }, transition: LONG });
  await frames(4);
  await screen.rerender({ style: 'color: blue; transform: none' });
  await frames(2);
  const { top, color, transform } = byId('box').style;
  expect([top, color]).toEqual(['', 'blue']);
  expect(parseFloat(transform.slice('translateX('.length))).toBeGreaterThan(10);
});

test('a movement that is interrupted in the moment of its end is still replaced by the next', async () => {
  const screen = await render(Div, { 'data-testid': 'box', initial: false, animate: { x: 0 } });
  const moveTo = (x: number, duration: number) =>
    screen.rerender({ animate: { x }, transition: { duration } });
  await moveTo(10, 0.05);
  await frames(2);
  const end = performance.now() + 60;
  while (performance.now() < end);
  await moveTo(500, 1);
  await frames(2);
  await moveTo(20, 0.05);
  await expect.poll(() => byId('box').style.transform).toBe('translateX(20px)');
  await frames(4);
  expect(byId('box').style.transform).toBe('translateX(20px)');
});

test('no entrance with `initial` false, for those inside with variants neither', async () => {
  const variants = { shown: { opacity: 0.5 }, small: { opacity: 0.2 } };
  const child = { variants, onAnimationStart: vi.fn() };
  const screen = await render(Family, {
    parent: { variants, initial: false, animate: 'shown', transition: QUICK },
    child: { ...child, transition: QUICK }
  });
  expect([styleOf('parent').opacity, styleOf('child').opacity]).toEqual(['0.5', '0.5']);
  await screen.rerender({ parent: { variants, initial: false, animate: 'small', transition: QUICK } });
  await expect.poll(() => [styleOf('parent').opacity, styleOf('child').opacity]).toEqual(['0.2', '0.2']);
});

test('a custom value reaches the variants of those inside, and follows', async () => {
  const variants = { shown: (n: number) => ({ x: n * 10 }) };
  const parent = { variants, initial: false as const, animate: 'shown' };
  const screen = await render(Family, {
    parent: { ...parent, custom: 1 },
    child: { variants, transition: QUICK }
  });
  expect(byId('child').style.transform).toBe('translateX(10px)');
  await screen.rerender({ parent: { ...parent, custom: 2 } });
  await expect.poll(() => byId('parent').style.transform).toBe('translateX(20px)');
});

test('"+=" counts from where the element is, once', async () => {
  const screen = await render(Div, {
    'data-testid': 'box',
    initial: false,
    animate: { x: 64 },
    transition: { duration: 0 }
  });
  await frames(3);
  await screen.rerender({ animate: { x: '+=50' } });
  await expect.poll(() => byId('box').style.transform).toBe('translateX(114px)');
  await screen.rerender({ class: 'other' });
  await frames(4);
  expect(byId('box').style.transform).toBe('translateX(114px)');
});

test('whoever wants less motion sees nothing move, on the way out neither', async () => {
  const screen = await render(Family, {
    config: { reducedMotion: 'always' },
    parent: { initial: { x: 50, opacity: 0 }, animate: { x: 0, opacity: 1 }, transition: QUICK },
    child: { variants: { a: { scale: 2 } }, animate: 'a' }
  });
  expect(byId('parent').style.transform).toBe('');
  await expect.poll(() => styleOf('parent').opacity).toBe('1');
  expect([styleOf('parent').transform, styleOf('child').transform]).toEqual(['none', 'none']);
  await screen.rerender({ parent: { animate: { x: 9, opacity: 0.5 }, transition: QUICK } });
  await expect.poll(() => styleOf('parent').opacity).toBe('0.5');
  expect(styleOf('parent').transform).toBe('none');
});

test('a motion value is drawn as text', async () => {
  const value = motionValue(1);
  await render(Div, { 'data-testid': 'box', children: value });
  expect(byId('box').textContent).toBe('1');
  value.set(2);
  await expect.poll(() => byId('box').textContent).toBe('2');
});

test('what is animated on press can be reached by keyboard', async () => {
  const whileTap = { scale: 0.9 };
  await render(Family, { parent: { whileTap }, child: { whileTap, ...{ tabIndex: -1 } } });
  expect([byId('parent').tabIndex, byId('child').tabIndex]).toEqual([0, -1]);
});

test('controls drive an element from code', async () => {
  let element: ControlledElement | undefined;
  const controls = {
    start: () => {},
    subscribe(subscriber: ControlledElement) {
      element = subscriber;
      return () => (element = undefined);
    }
  };
  const screen = await render(Div, {
    'data-testid': 'box',
    animate: controls,
    transition: QUICK,
    variants: { far: { x: [0, 70], transitionEnd: { opacity: 0.5 } } }
  });
  element!.set('far');
  await expect.poll(() => byId('box').style.cssText).toBe('opacity: 0.5; transform: translateX(70px);');
  await element!.start({ x: '+=10' });
  expect(byId('box').style.transform).toBe('translateX(80px)');
  await screen.unmount();
  expect(element).toBeUndefined();
});

test('an animation from code ends at its target, or where it is stopped', async () => {
  const element = document.body.appendChild(document.createElement('div'));
  await animate(element, { opacity: 0.5, '--x': ['100%', '-100%'] }, QUICK).finished;
  await frames(2);
  expect(element.style.cssText).toBe('opacity: 0.5; --x: -100%;');

  const endless = animate(element, { x: [0, 100] }, { ...QUICK, repeat: Infinity });
  await frames(3);
  endless.stop();
  await endless.finished;
  const onUpdate = vi.fn();
  await animate(0, 1, { ...QUICK, onUpdate }).finished;
  expect(onUpdate).toHaveBeenLastCalledWith(1);
  const long = animate(0, 1, { ...LONG, onUpdate });
  await frames(2);
  long.complete();
  await long.finished;
  expect(onUpdate).toHaveBeenLastCalledWith(1);
  element.remove();
});

const leaving = (exit: MotionProps = {}) => ({
  'data-testid': 'leaver',
  initial: { opacity: 0 },
  animate: { opacity: 1 },
  exit: { opacity: 0 },
  transition: QUICK,
  ...exit
});

/** Ends what runs on an element, as if its time were over. */
const endAnimations = (id: string) =>
  byId(id)
    .getAnimations()
    .forEach((animation) => animation.finish());
const isLeaving = (id: string) => expect.poll(() => byId(id).getAnimations().length).toBeGreaterThan(0);
const still = { initial: false as const, transition: LONG };

test('held content leaves when the slowest exit in it has ended', async () => {
  const onExitComplete = vi.fn();
  const inner = { ...leaving(still), 'data-testid': 'inner' };
  const screen = await render(Held, { onExitComplete, parent: leaving(still), child: inner });
  await frames(3);
  await screen.rerender({ present: false });
  await isLeaving('leaver');
  await isLeaving('inner');
  endAnimations('leaver');
  await expect.poll(() => styleOf('leaver').opacity).toBe('0');
  await frames(3);
  expect(byId('leaver')).not.toBeNull();
  expect(onExitComplete).not.toHaveBeenCalled();
  endAnimations('inner');
  await expect.poll(() => byId('leaver')).toBeNull();
  expect(onExitComplete).toHaveBeenCalledOnce();
  expect(document.querySelectorAll('[data-clone]')).toHaveLength(0);
  await screen.rerender({ present: true });
  await expect.poll(() => byId('leaver') && styleOf('leaver').opacity).toBe('1');
});

test('content that comes back before it has left stays, and is whole again', async () => {
  const exit = { opacity: 0, x: 9 };
  const inner = { ...leaving(still), 'data-testid': 'inner' };
  const screen = await render(Held, { parent: leaving({ ...still, exit }), child: inner });
  await frames(3);
  const element = byId('leaver');
  await screen.rerender({ present: false });
  await isLeaving('leaver');
  expect(element.inert).toBe(true);
  await screen.rerender({ present: true, parent: leaving({ exit }) });
  expect(byId('leaver')).toBe(element);
  expect(element.inert).toBe(false);
  const look = () => [styleOf('leaver').opacity, element.style.transform];
  await expect.poll(look).toEqual(['1', 'none']);

  // Its own exit may have ended, and only something in it held it.
  await screen.rerender({ present: false });
  await expect.poll(look).toEqual(['0', 'translateX(9px)']);
  await frames(3);
  await screen.rerender({ present: true });
  expect(byId('leaver')).toBe(element);
  await expect.poll(look).toEqual(['1', 'none']);
});

test('with "wait", held content comes back only after it has left', async () => {
  const screen = await render(Held, { present: true, mode: 'wait', parent: leaving() });
  await expect.poll(() => styleOf('leaver').opacity).toBe('1');
  await screen.rerender({ present: false });
  await expect.poll(() => byId('leaver')).toBeNull();
  await screen.rerender({ present: true });
  expect(byId('leaver')).toBeNull();
  await expect.poll(() => byId('leaver') && styleOf('leaver').opacity).toBe('1');
});

test('a page that asks for it shows how far each element is', async () => {
  const { search } = location;
  const address = new URL(location.href);
  address.search = `${search || '?'}&@isPlaywright=true`;
  history.replaceState(null, '', address);
  await render(Family, { parent: { initial: { x: 1 }, animate: { x: 0 } } });
  const shown = ({ dataset }: HTMLElement) => [dataset.playwright, dataset.isLoaded, dataset.path];
  expect([byId('parent'), byId('child')].map(shown)).toEqual([
    ['true', 'initial', '1'],
    ['true', 'ready', '4']
  ]);
  await expect.poll(() => shown(byId('parent'))).toEqual(['true', 'ready', '1']);
  history.replaceState(null, '', new URL(search, location.href));
});

interface Session {
  send(method: string, parameters?: object): Promise<{ metrics: { name: string; value: number }[] }>;
}

/** Has the system ask for less motion, or no longer. */
async function prefer(value: 'reduce' | 'no-preference') {
  const told = vi.fn();
  matchMedia(REDUCED_MOTION_QUERY).addEventListener('change', told, { once: true });
  const features = [{ name: 'prefers-reduced-motion', value }];
  await (cdp() as unknown as Session).send('Emulation.setEmulatedMedia', { features });
  // A busy browser now and then keeps the news until something on the page changes.
  const isTold = () => {
    byId('parent').style.order += 1;
    return told.mock.calls.length > 0;
  };
  await expect.poll(isTold).toBe(true);
}

test('the system may change its mind about motion', async () => {
  const parent = { initial: false as const, transition: QUICK };
  const screen = await render(Family, {
    config: { reducedMotion: 'user' },
    parent: { ...parent, animate: { x: 10, opacity: 0.5 } }
  });
  expect(byId('parent').style.transform).toBe('translateX(10px)');
  await prefer('reduce');
  await screen.rerender({ parent: { ...parent, animate: { x: 90, opacity: 0.2 } } });
  await expect.poll(() => styleOf('parent').opacity).toBe('0.2');
  expect(byId('parent').style.transform).toBe('translateX(10px)');
  await prefer('no-preference');
  await expect.poll(() => byId('parent').style.transform).toBe('translateX(90px)');
});

test('whoever asks for less motion in the middle of one finds everything in its place', async () => {
  const variants = { far: { x: 80 }, near: { x: [20, 0], opacity: 1 } };
  await render(Family, {
    config: { reducedMotion: 'user' },
    parent: { variants, initial: 'far', animate: 'near', transition: LONG },
    child: { variants, transition: LONG }
  });
  await frames(3);
  expect(styleOf('child').transform).not.toBe('none');
  await prefer('reduce');
  await expect
    .poll(() => [styleOf('parent').transform, styleOf('child').transform])
    .toEqual(['none', 'none']);
  await prefer('no-preference');
});

test('nothing is left of elements that went in mid-animation', async () => {
  const session = cdp() as unknown as Session;
  await session.send('Performance.enable');
  const left = async () => {
    await frames(5);
    await session.send('HeapProfiler.collectGarbage');
    const { metrics } = await session.send('Performance.getMetrics');
    return ['Nodes', 'JSEventListeners'].map((name) => metrics.find((one) => one.name === name)!.value);
  };
  const busy: MotionProps = {
    ...leaving({ transition: LONG }),
    layout: true,
    layoutId: 'busy',
    drag: true,
    whileHover: { scale: 2 },
    whileTap: { scale: 1 },
    whileInView: { rotate: 3 },
    onPan: () => {}
  };
  const cycle = async () => {
    const props = $state({ present: true, parent: busy, child: { ...busy, layoutId: 'other' } });
    const held = mount(Held, { target: document.body, props });
    await frames(3);
    props.present = false;
    await frames(1);
    await unmount(held);
  };
  for (let turn = 0; turn < 3; turn++) await cycle();
  const before = await left();
  for (let turn = 0; turn < 30; turn++) await cycle();
  const after = await left();
  expect(after.map((count, index) => count - before[index] < 15)).toEqual([true, true]);
  expect(document.getAnimations()).toHaveLength(0);
});
