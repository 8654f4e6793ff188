import { hydrate, unmount } from 'svelte';
import { beforeEach, expect, test } from 'vitest';
import { cdp, commands } from 'vitest/browser';
import { optimizedAppearDataAttribute } from './engine';
import { Div } from './index';
import { createOptimizedAppearData, createOptimizedAppearScript } from './utils/appear';

const run = (markup: string) => new Function(/<script>(.*)<\/script>/s.exec(markup)![1])();

// A window comes to life once, and entrances begin before that.
beforeEach(() => {
  for (const name of Object.keys(window)) {
    if (/^(__Kinetra|Motion)/.test(name)) Reflect.deleteProperty(window, name);
  }
});

test('whoever wants less motion sees an entrance without its way', async () => {
  const box = document.body.appendChild(document.createElement('div'));
  box.setAttribute(optimizedAppearDataAttribute, 'a"b');
  box.style.transform = 'translateX(100px)';
  const session = cdp() as unknown as { send(method: string, params: object): Promise<unknown> };
  const prefer = (value: string) =>
    session.send('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-reduced-motion', value }] });
  await prefer('reduce');
  const entries = createOptimizedAppearData({ opacity: 0, x: 100 }, { opacity: 1, x: 0 }, { duration: 60 });
  run(createOptimizedAppearScript('a"b', entries, true));
  await expect.poll(() => window.__KinetraAppear?.started).toEqual([{ id: 'a"b', name: 'opacity' }]);
  expect(getComputedStyle(box).transform).toBe('none');
  await prefer('no-preference');
  box.remove();
});

test('an entrance begins before the engine runs, and goes on in it', async () => {
  const props = {
    'data-testid': 'box',
    initial: { opacity: 0, x: 100 },
    animate: { opacity: 1, x: 0 },
    transition: { duration: 4, ease: 'linear' }
  };
  const still = { ...props, initial: false };
  const [body, other] = await commands.renderOnServer('/packages/kinetra/src/html/div.svelte', [
    props,
    still
  ]);
  expect(body).toContain('style="opacity: 0; transform: translateX(100px)"');
  expect(other).not.toContain('<script');
  expect(other).toContain('style="opacity: 1; transform: none"');

  const target = document.body.appendChild(document.createElement('div'));
  target.innerHTML = body;
  const box = target.querySelector<HTMLElement>('[data-testid="box"]')!;
  // What a page runs while it is read.
  run(body);
  const opacity = () => Number(getComputedStyle(box).opacity);
  const left = () => box.getBoundingClientRect().left;
  await expect.poll(opacity).toBeGreaterThan(0.05);
  expect(left()).toBeLessThan(99);
  expect(window.MotionHasOptimisedAnimation?.(box.getAttribute(optimizedAppearDataAttribute)!)).toBe(true);

  const before = [opacity(), left()];
  const component = hydrate(Div, { target, props: props as never });
  expect(target.querySelector('[data-testid="box"]')).toBe(box);
  for (let frame = 0; frame < 6; frame++) {
    await new Promise(requestAnimationFrame);
    const now = [opacity(), left()];
    expect(now[0]).toBeGreaterThanOrEqual(before[0]);
    expect(now[1]).toBeLessThanOrEqual(before[1]);
    before.splice(0, 2, ...now);
  }
  expect(before[0]).toBeLessThan(0.95);
  await expect.poll(opacity).toBe(1);
  await expect.poll(() => box.getAnimations()).toHaveLength(0);
  expect(box.style.transform).toBe('none');
  await unmount(component);
  target.remove();
});
