import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import Family from '../testing/Family.svelte';
import List from '../testing/List.svelte';
import Measured from '../testing/Measured.svelte';
import Tabs from '../testing/Tabs.svelte';
import { readComputedTransform } from './layout/observers';
import { MotionDomProjectionAdapter } from './layout/projectionAdapter';

const byId = (id: string) => document.querySelector<HTMLElement>(`[data-testid="${id}"]`)!;
const topOf = (id: string) => byId(id).getBoundingClientRect().top;
const leftOf = (id: string) => byId(id).getBoundingClientRect().left;
const nextFrame = () => new Promise(requestAnimationFrame);
const frames = async (count: number) => {
  for (let frame = 0; frame < count; frame++) await nextFrame();
};

/** Where an element is drawn from now on, frame by frame, until it rests. */
async function film(read: () => number): Promise<number[]> {
  const places = [read()];
  let still = 0;
  while (still < 12) {
    await nextFrame();
    const place = read();
    still = place === places.at(-1) ? still + 1 : 0;
    places.push(place);
  }
  return places;
}

const isSteady = (places: number[]) => {
  const steps = places.slice(1).map((place, index) => place - places[index]);
  return steps.every((step) => step >= -0.5) || steps.every((step) => step <= 0.5);
};

// What comes in the frame in which another element leaves may glide from there.
beforeEach(() => frames(2));

test.each([
  ['rows', {}],
  ['rows of a group', { grouped: true }]
])('%s glide to their new places', async (_, props) => {
  const screen = await render(List, { ...props, rows: ['a', 'b', 'c'] });
  await frames(4);
  const [first, second] = [topOf('a'), topOf('b')];
  await screen.rerender({ rows: ['b', 'a', 'c'] });
  const [a, b] = await Promise.all([film(() => topOf('a')), film(() => topOf('b'))]);
  expect([a[0], a.at(-1), b[0], b.at(-1)]).toEqual([first, second, second, first]);
  expect([isSteady(a), isSteady(b)]).toEqual([true, true]);
  expect(a.some((place) => place > first + 5 && place < second - 5)).toBe(true);
});

test('scrolling is no reason to glide', async () => {
  const screen = await render(List, { rows: ['a', 'b', 'c', 'd', 'e'] });
  await frames(4);
  byId('scroller').scrollTop = 60;
  await frames(3);
  const before = topOf('c');
  expect(new Set(await film(() => topOf('c')))).toEqual(new Set([before]));
  await screen.rerender({ rows: ['a', 'b', 'c', 'd', 'e', 'f'] });
  expect(new Set(await film(() => topOf('c')))).toEqual(new Set([before]));
  await screen.rerender({ rows: ['b', 'a', 'c', 'd', 'e', 'f'] });
  const [a, c] = await Promise.all([film(() => topOf('a')), film(() => topOf('c'))]);
  expect(new Set(c)).toEqual(new Set([before]));
  expect([a[0], a.at(-1)]).toEqual([before - 80, before - 40]);
});

test('those of a group glide into the place of one that has gone, under ids of their own', async () => {
  const screen = await render(List, {
    grouped: true,
    rows: ['a', 'b'],
    layout: false,
    row: { layoutId: 'row' }
  });
  await frames(4);
  expect(byId('b').dataset.layoutId).toBe('group-row');
  const [first, second] = ['a', 'b'].map(topOf);
  await screen.rerender({ rows: ['b'] });
  const places = await film(() => topOf('b'));
  expect([places.at(-1), isSteady(places)]).toEqual([first, true]);
  expect(places[0]).toBeLessThanOrEqual(second);
});

test('rows follow what grows beside them', async () => {
  const onProjectionUpdate = vi.fn();
  const onLayoutMeasure = vi.fn();
  const screen = await render(List, { rows: ['a'], row: { onProjectionUpdate, onLayoutMeasure } });
  await frames(4);
  const before = topOf('a');
  expect(onLayoutMeasure.mock.calls[0][0]).toMatchObject({ y: { min: before, max: before + 40 } });
  await screen.rerender({ hint: 'new' });
  const places = await film(() => topOf('a'));
  expect([places[0], places.at(-1)]).toEqual([before, before + 50]);
  expect(isSteady(places)).toBe(true);
  expect(onProjectionUpdate).toHaveBeenCalledOnce();
  expect(onProjectionUpdate.mock.calls[0][0]).toMatchObject({
    hasLayoutChanged: true,
    delta: { y: { translate: 50 } }
  });
});

test('where an element lies is told without what moves around it', async () => {
  const onLayoutMeasure = vi.fn();
  const child = { layout: true, onLayoutMeasure };
  const screen = await render(Family, { parent: { initial: false, animate: { x: 0 } }, child });
  await frames(4);
  await screen.rerender({ parent: { animate: { x: 300 }, transition: { duration: 1 } } });
  await expect.poll(() => leftOf('parent')).toBeGreaterThan(50);
  onLayoutMeasure.mockClear();
  byId('child').append(document.createElement('hr'));
  await frames(2);
  expect(new Set(onLayoutMeasure.mock.calls.map(([{ x }]) => x.min))).toEqual(new Set([0]));
});

test('whoever wants less motion finds them there at once', async () => {
  const screen = await render(List, { rows: ['a', 'b', 'c'], config: { reducedMotion: 'always' } });
  await frames(4);
  const places = ['a', 'b'].map(topOf);
  await screen.rerender({ rows: ['b', 'a', 'c'] });
  expect(['b', 'a'].map(topOf)).toEqual(places);
  expect(new Set(await film(() => topOf('a')))).toEqual(new Set([places[1]]));
});

test('what moved the whole list before is no reason to glide later', async () => {
  const screen = await render(List, { rows: ['a', 'b', 'c'] });
  await frames(4);
  await screen.rerender({ space: 50 });
  await frames(4);
  const [first, second, third] = ['a', 'b', 'c'].map(topOf);
  await screen.rerender({ rows: ['b', 'a', 'c'] });
  const [a, c] = await Promise.all([film(() => topOf('a')), film(() => topOf('c'))]);
  expect([a[0], a.at(-1)]).toEqual([first, second]);
  expect(new Set(c)).toEqual(new Set([third]));
});

test.each(['outer', 'inner'])(
  'what glides along rests in its place, also when the %s one was read alone',
  async (read) => {
    const [above, outer, inner] = Array.from({ length: 3 }, () => document.createElement('div'));
    inner.style.height = '20px';
    outer.append(inner);
    document.body.append(above, outer);
    const around = new MotionDomProjectionAdapter();
    const inside = new MotionDomProjectionAdapter({ parent: around });
    for (const adapter of [around, inside])
      adapter.updateOptions({ layout: true, transition: { duration: 0.3 } });
    around.mount(outer);
    const before = around.refreshLayout()!;
    above.style.height = '100px';
    around.commitObservedLayoutChange(before);
    inside.mount(inner);
    await frames(3);
    above.style.height = '60px';
    (read === 'outer' ? around : inside).refreshLayout();
    const places = await film(() => inner.getBoundingClientRect().top - outer.getBoundingClientRect().top);
    for (const adapter of [inside, around]) adapter.unmount();
    for (const element of [above, outer]) element.remove();
    expect(places.at(-1)).toBe(0);
  }
);

test('a mark glides from the tab that had it', async () => {
  const screen = await render(Tabs, { chosen: 'one' });
  await frames(4);
  const [from, to] = [leftOf('one'), leftOf('three')];
  await screen.rerender({ chosen: 'three' });
  const places = await film(() => leftOf('mark'));
  expect([places[0], places.at(-1)]).toEqual([from, to]);
  expect(isSteady(places)).toBe(true);
  await screen.rerender({ chosen: 'two' });
  await frames(6);
  const underway = leftOf('mark');
  await screen.rerender({ chosen: 'one' });
  const back = await film(() => leftOf('mark'));
  expect(Math.abs(back[0] - underway)).toBeLessThan(20);
  expect(back.at(-1)).toBe(from);
});

test('a mark that was moved as soon as it stood glides from where it is', async () => {
  const screen = await render(Tabs, { chosen: 'one', layoutId: 'moved mark' });
  screen.container.style.paddingTop = '100px';
  await frames(10);
  await screen.rerender({ chosen: 'three' });
  const places = await film(() => topOf('mark'));
  expect(new Set(places)).toEqual(new Set([topOf('one')]));
});

test('what has text in it grows by its real size, also while the text goes on growing', async () => {
  const transition = { duration: 0.6, ease: 'linear' };
  await render(Family, { parent: { layout: true, transition }, child: { layout: 'position' } });
  await frames(4);
  const text = () => byId('child').getBoundingClientRect();
  const { width, top, height } = text();
  const add = () => {
    const line = document.createElement('div');
    line.style.height = '100px';
    byId('child').append(line);
  };
  add();
  await nextFrame();
  const growth = film(() => byId('parent').offsetHeight);
  expect(byId('parent').offsetHeight).toBeLessThan(height + 100);
  expect([text().height, text().width, text().top]).toEqual([height + 100, width, top]);
  add();
  const heights = await growth;
  expect(heights.at(-1)).toBe(Math.round(height + 200));
  expect(isSteady(heights)).toBe(true);
});

test('what was moved by itself in something that grows is still there afterwards', async () => {
  const child = { layout: true, initial: false as const, animate: { x: 30 } };
  await render(Family, { parent: { layout: true, transition: { duration: 0.2 } }, child });
  await frames(4);
  byId('child').append(document.createElement('hr'));
  await frames(3);
  byId('child').append(document.createElement('hr'));
  await film(() => byId('parent').offsetHeight);
  expect(leftOf('child') - leftOf('parent')).toBe(30);
});

test('an element that takes a measured height glides to the first new one, too', async () => {
  const screen = await render(Measured, { lines: 2 });
  await frames(4);
  await screen.rerender({ lines: 10 });
  const heights = await film(() => byId('box').offsetHeight);
  expect([heights[0], heights.at(-1)]).toEqual([40, 200]);
  expect(heights.some((height) => height > 50 && height < 190)).toBe(true);
});

test('what changes while an element grows holds afterwards', async () => {
  const parent = { layout: true, transition: { duration: 0.3 } };
  const screen = await render(Family, {
    parent: { ...parent, style: 'width: 300px' },
    child: { layout: true }
  });
  await frames(4);
  const size = () => {
    const { width, height } = byId('parent').getBoundingClientRect();
    return [width, height];
  };
  const [, line] = size();
  const add = () =>
    byId('child').append(Object.assign(document.createElement('div'), { textContent: 'more' }));
  add();
  await frames(3);
  await screen.rerender({ parent: { ...parent, style: 'width: 200px' } });
  await frames(3);
  add();
  await expect.poll(size).toEqual([200, line * 3]);
  await film(() => size()[0]);
  expect(size()).toEqual([200, line * 3]);
});

test.each([
  ['none', { scale: 1, x: 0, y: 0, rotate: 0 }],
  ['translate(10px, 20px) scale(2)', { scale: 2, x: 10, y: 20, rotate: 0 }],
  ['rotate(90deg)', { scale: 1, x: 0, y: 0, rotate: 90 }],
  ['translateZ(5px) rotateY(9deg)', null]
])('the computed transform %s is read back', (transform, parts) => {
  const element = document.body.appendChild(document.createElement('div'));
  element.style.transform = transform;
  const read = readComputedTransform(element);
  element.remove();
  if (!parts) return expect(read).toBeNull();
  for (const [name, value] of Object.entries(parts)) {
    expect(read?.[name as 'x']).toBeCloseTo(value);
  }
});
