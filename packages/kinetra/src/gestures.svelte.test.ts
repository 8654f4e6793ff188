import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import Draggable from '../testing/Draggable.svelte';
import Family from '../testing/Family.svelte';
import { Button, Div, type MotionProps, type PanInfo } from './index';
import type { DragControls } from './types';

const box = () => document.querySelector<HTMLElement>('[data-testid="box"]')!;
const place = () => {
  const { left, top } = box().getBoundingClientRect();
  return [left - 50, top - 50];
};
const frames = async (count: number) => {
  for (let frame = 0; frame < count; frame++) await new Promise(requestAnimationFrame);
};
const QUICK = { duration: 0.05 };

/** One pointer, as the browser reports it; the moves are relative to where it went down. */
function pointer(element: Element = box()) {
  const { left, top, width, height } = element.getBoundingClientRect();
  const start = { x: left + width / 2, y: top + height / 2 };
  const send = (type: string, [x, y]: [number, number]) =>
    element.dispatchEvent(
      new PointerEvent(type, {
        clientX: start.x + x,
        clientY: start.y + y,
        isPrimary: true,
        bubbles: true,
        pointerId: 1
      })
    );
  send('pointerdown', [0, 0]);
  return {
    async move(...to: [number, number]) {
      send('pointermove', to);
      await frames(2);
    },
    async release(at: [number, number], type = 'pointerup') {
      send(type, at);
      await frames(2);
    }
  };
}

async function draggable(props: MotionProps & { framed?: boolean } = {}) {
  const screen = await render(Draggable, { dragMomentum: false, dragElastic: 0, ...props });
  await frames(4);
  return screen;
}

test('hover, press and focus show while they last, and tell', async () => {
  const told: string[] = [];
  const tell = (name: string) => () => told.push(name);
  const screen = await render(Button, {
    'data-testid': 'box',
    transition: QUICK,
    whileHover: { opacity: 0.5 },
    whileTap: { x: 10 },
    whileFocus: { y: 5 },
    onHoverStart: tell('hover'),
    onHoverEnd: tell('left'),
    onTapStart: tell('press'),
    onTap: tell('tap'),
    onTapCancel: tell('cancel'),
    onFocusStart: tell('focus'),
    onFocusEnd: tell('blur')
  });
  await frames(3);
  await userEvent.hover(box());
  await expect.poll(() => getComputedStyle(box()).opacity).toBe('0.5');
  await userEvent.click(box());
  await userEvent.unhover(box());
  await expect.poll(() => [getComputedStyle(box()).opacity, box().style.transform]).toEqual(['1', 'none']);
  expect(told).toEqual(['hover', 'press', 'tap', 'left']);

  told.length = 0;
  box().blur();
  box().focus({ focusVisible: true } as FocusOptions);
  await expect.poll(() => box().style.transform).toBe('translateY(5px)');
  await screen.rerender({ disabled: true });
  box().dispatchEvent(new PointerEvent('pointerdown', { isPrimary: true, bubbles: true }));
  await frames(2);
  expect(told.filter((name) => name !== 'blur')).toEqual(['focus']);
});

test('a turned element is as large after a hover as before, also when its target went and came meanwhile', async () => {
  const turned = {
    'data-testid': 'box',
    initial: false as const,
    animate: { rotate: 90 },
    transition: QUICK
  };
  const whileHover = { scale: 1.5 };
  const screen = await render(Div, { ...turned, whileHover, style: 'width: 50px; height: 50px' });
  const look = () => box().style.transform;
  await frames(3);
  await userEvent.hover(box());
  await expect.poll(look).toBe('scale(1.5) rotate(90deg)');
  await screen.rerender({ whileHover: undefined });
  await expect.poll(look).toBe('rotate(90deg)');
  await userEvent.unhover(box());
  await frames(3);
  await screen.rerender({ whileHover });
  await frames(10);
  expect(look()).toBe('rotate(90deg)');
});

test('a callback that fails stops nothing else', async () => {
  const failed = vi.spyOn(window, 'reportError').mockReturnValue();
  const onHoverStart = () => {
    throw new Error('broken');
  };
  await render(Button, {
    'data-testid': 'box',
    transition: QUICK,
    whileHover: { opacity: 0.5 },
    onHoverStart
  });
  await frames(3);
  await userEvent.hover(box());
  await expect.poll(() => failed.mock.calls.length).toBe(1);
  await userEvent.unhover(box());
  await expect.poll(() => getComputedStyle(box()).opacity).toBe('1');
  failed.mockRestore();
});

test('what comes into view stays so with `once`', async () => {
  const onInViewStart = vi.fn();
  const onInViewEnd = vi.fn();
  const root = vi.fn(() => null);
  const viewport = { once: true, amount: 'all' as const, root };
  await render(Div, { 'data-testid': 'box', style: 'height: 9px', viewport, onInViewStart, onInViewEnd });
  await expect.poll(() => onInViewStart).toHaveBeenCalledOnce();
  expect(root).toHaveBeenCalledOnce();
  box().style.marginTop = '9000px';
  await frames(5);
  expect(onInViewEnd).not.toHaveBeenCalled();
});

test('a pan begins when the pointer means it', async () => {
  const told: [string, PanInfo['offset']][] = [];
  const tell =
    (name: string) =>
    (_: PointerEvent, { offset }: PanInfo) =>
      void told.push([name, offset]);
  await render(Div, {
    'data-testid': 'box',
    style: 'height: 50px; touch-action: none',
    transition: QUICK,
    whilePan: { opacity: 0.5 },
    onPanSessionStart: tell('down'),
    onPanStart: tell('start'),
    onPan: tell('pan'),
    onPanEnd: tell('end')
  });
  await frames(3);
  await pointer().release([0, 0]);
  expect(told).toEqual([['down', { x: 0, y: 0 }]]);

  told.length = 0;
  const hand = pointer();
  await hand.move(2, 0);
  expect(told.map(([name]) => name)).toEqual(['down']);
  await hand.move(0, 30);
  expect(told.slice(1, 3)).toEqual([
    ['start', { x: 0, y: 30 }],
    ['pan', { x: 0, y: 30 }]
  ]);
  await expect.poll(() => getComputedStyle(box()).opacity).toBe('0.5');
  await hand.release([900, 900], 'pointercancel');
  expect(told.at(-1)).toEqual(['end', { x: 0, y: 30 }]);
  await expect.poll(() => getComputedStyle(box()).opacity).toBe('1');
});

test('an element follows the hand, and goes on from where it was left', async () => {
  const [onDragStart, onDragEnd, onDragTransitionEnd] = [vi.fn(), vi.fn(), vi.fn()];
  await draggable({
    onDragStart,
    onDragEnd,
    onDragTransitionEnd,
    whileDrag: { opacity: 0.5 },
    transition: QUICK
  });
  const hand = pointer();
  await hand.move(2, 0);
  expect(place()).toEqual([0, 0]);
  await hand.move(40, 30);
  expect(place()).toEqual([40, 30]);
  expect(box().dataset.kinetraDragActive).toBe('true');
  await expect.poll(() => getComputedStyle(box()).opacity).toBe('0.5');
  await hand.release([40, 30]);
  expect('kinetraDragActive' in box().dataset).toBe(false);
  for (const told of [onDragStart, onDragEnd, onDragTransitionEnd]) expect(told).toHaveBeenCalledOnce();

  const again = pointer();
  await again.move(10, 0);
  await again.release([10, 0]);
  expect(place()).toEqual([50, 30]);
});

test.each([
  ['on one axis', { drag: 'x' }, [40, 30], [40, 0]],
  ['within bounds', { dragConstraints: { right: 20, top: 0, bottom: 10 } }, [40, 30], [20, 10]],
  ['in its frame', { framed: true }, [900, -20], [200, 0]],
  ['beyond bounds with some give', { dragConstraints: { right: 20 }, dragElastic: 0.5 }, [40, 0], [30, 0]],
  ['on the first axis that it takes', { dragDirectionLock: true }, [40, 30], [40, 0]]
] as [string, MotionProps, [number, number], number[]][])('a drag %s', async (_, props, to, end) => {
  await draggable(props);
  const hand = pointer();
  await hand.move(...to);
  expect(place()).toEqual(end);
  await hand.release(to, 'pointercancel');
});

test('a thrown element slides on, stops under the hand, and stays in its bounds', async () => {
  const onDragTransitionEnd = vi.fn();
  await draggable({ dragMomentum: true, dragConstraints: { left: 0, right: 150 }, onDragTransitionEnd });
  const hand = pointer();
  for (const x of [10, 25, 40, 55]) await hand.move(x, 0);
  // Let go in the movement: a hand that rests first throws nothing.
  void hand.move(70, 0);
  await hand.release([70, 0]);
  await expect.poll(() => place()[0]).toBeGreaterThan(70);
  const again = pointer();
  await frames(2);
  const caught = place()[0];
  await frames(4);
  expect(place()[0]).toBe(caught);
  await again.release([0, 0]);
  expect(onDragTransitionEnd).not.toHaveBeenCalled();
});

test('released without momentum, it comes back into its bounds or home', async () => {
  const screen = await draggable({ dragConstraints: { right: 20 }, dragElastic: 1 });
  const hand = pointer();
  await hand.move(80, 0);
  expect(place()).toEqual([80, 0]);
  await hand.release([80, 0]);
  await expect.poll(() => Math.round(place()[0])).toBe(20);
  await screen.rerender({ dragSnapToOrigin: true });
  const again = pointer();
  await again.move(-10, 0);
  await again.release([-10, 0]);
  await expect.poll(() => Math.round(place()[0])).toBe(0);
});

test('it keeps its share of a frame that grows, and its place when its slot moves', async () => {
  const screen = await draggable({ framed: true, layout: true });
  const hand = pointer();
  await hand.move(100, 0);
  await hand.release([100, 0]);
  await screen.rerender({ frameWidth: 500 });
  await expect.poll(() => place()[0]).toBe(200);

  const again = pointer();
  await again.move(10, 0);
  const before = place();
  await screen.rerender({ style: 'width: 100px; height: 100px; margin-left: 30px' });
  await frames(5);
  expect(place()).toEqual(before);
  await again.release([10, 0]);
});

test('what is in it stays in it when its slot moves', async () => {
  const parent = { drag: true, layout: true as const, style: 'width: 100px; height: 50px' };
  const screen = await render(Family, { parent, child: { layout: true } });
  const [outer, inner] = ['parent', 'child'].map((id) =>
    document.querySelector<HTMLElement>(`[data-testid="${id}"]`)!
  );
  await frames(4);
  const hand = pointer(outer);
  await hand.move(30, 0);
  screen.container.style.paddingTop = '100px';
  await frames(3);
  expect(inner.getBoundingClientRect().top).toBe(outer.getBoundingClientRect().top);
  await hand.release([30, 0]);
});

test('controls start a drag from elsewhere, under the pointer if they want', async () => {
  let start: ((event: PointerEvent, snapToCursor?: boolean) => void) | undefined;
  const dragControls: DragControls = { _bind: (_, begin) => (start = begin) };
  await draggable({ dragListener: false, dragControls });
  const hand = pointer();
  await hand.move(40, 0);
  expect(place()).toEqual([0, 0]);
  await hand.release([40, 0]);
  start!(new PointerEvent('pointerdown', { clientX: 200, clientY: 180, isPrimary: true }), true);
  await frames(2);
  expect(place()).toEqual([100, 80]);
});
