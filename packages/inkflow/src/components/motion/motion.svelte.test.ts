import { createRawSnippet, tick } from 'svelte';
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { LetterFades } from './letterFades';
import MotionFixture from './motion-fixture.svelte';

const frame = () => new Promise((resolve) => requestAnimationFrame(resolve));

/** A stream that is drawn with effects, and how to add to it. */
async function stream(props: Record<string, unknown> = {}) {
  const { container, component, rerender } = await render(MotionFixture, props);
  const write = async (text: string) => {
    component.write(text);
    await frame();
    await tick();
  };
  return { container, write, rerender };
}

/** What fades in at the moment, piece by piece. */
const fading = () =>
  [...CSS.highlights.values()]
    .flatMap((highlight) => [...highlight] as StaticRange[])
    .sort((a, b) => a.startOffset - b.startOffset)
    .map(({ startContainer, startOffset, endOffset }) =>
      startContainer.textContent!.slice(startOffset, endOffset)
    );

// The page has one set of marks.
beforeEach(() => vi.waitFor(() => expect(fading()).toEqual([])));

test('new letters fade in, each by itself, and are plain text all the time', async () => {
  const { container, write } = await stream();
  await write('ab ce\u0301 👩‍👩‍👧');
  expect(fading()).toEqual(['a', 'b', 'c', 'e\u0301', '👩‍👩‍👧']);
  await vi.waitFor(() => expect(fading()).toEqual([]));
  await write('d **bold**');
  expect(fading()).toEqual(expect.arrayContaining(['d', 'b', 'o', 'l']));
  expect(fading()).not.toContain('a');
  expect(container.textContent).toBe('ab ce\u0301 👩‍👩‍👧d bold');
  await vi.waitFor(() => expect(fading()).toEqual([]));
});

test('a letter waits its turn and then grows stronger step by step', () => {
  let draw = (_now: number) => {};
  const fades = new LetterFades((next) => (draw = next));
  const text = document.body.appendChild(document.createTextNode('ab'));
  fades.add(text, 0, 1, 0, 'rgb(1, 2, 3)', 1000);
  fades.add(text, 1, 2, 20, 'rgb(1, 2, 3)', 1000);
  const strengths = [1000, 1020, 1090, 1110, 1179, 1199, 1200].map((now) => {
    draw(now);
    return fading().length;
  });
  expect(strengths).toEqual([2, 2, 2, 2, 2, 1, 0]);
  text.remove();
});

test('what has been seen never fades again, whatever becomes of it', async () => {
  const { container, write } = await stream();
  await write('Heading');
  await vi.waitFor(() => expect(fading()).toEqual([]));
  await write('\n==');
  expect(container.querySelector('h1')?.textContent).toBe('Heading');
  expect(fading()).toEqual([]);
  await write('\n\n$x$');
  await write(' y');
  const formula = container.querySelector('.katex')!.parentElement!;
  await vi.waitFor(() => expect(getComputedStyle(formula).opacity).toBe('1'));
});

test.each([
  ['that the effects end', true],
  ['without effects', false]
])('a mark in the text survives that more comes, %s', async (_name, enabled) => {
  const { container, write, rerender } = await stream({ enabled });
  await write('A first sentence.');
  const text = container.querySelector('p span')!.firstChild!;
  getSelection()!.setBaseAndExtent(text, 2, text, 7);
  await write(' And `a');
  await write(' second`.');
  await rerender({ enabled: false });
  await write(' And a third.');
  expect(getSelection()!.toString()).toBe('first');
  expect(container.textContent).toBe('A first sentence. And a second. And a third.');
});

test('a mark in code survives that its line grows', async () => {
  const { container, write } = await stream();
  await write('```\nselect 1\nfrom ord');
  const line = container.querySelector('code')!.lastChild!;
  getSelection()!.setBaseAndExtent(line, line.textContent!.length - 3, line, line.textContent!.length);
  await write('ers\nwhere 1');
  expect(getSelection()!.toString()).toBe('ord');
  expect(container.textContent).toContain('select 1\nfrom orders\nwhere 1');
});

test('without effects the text is just there', async () => {
  const { container, write } = await stream({ enabled: false });
  await write('abc $x$');
  expect(fading()).toEqual([]);
  expect(container.textContent).toContain('abc');
});

test('words rise, are wiped in like ink, or are drawn by the caller', async () => {
  const words = await stream({ preset: 'rise-words', ink: true });
  await words.write('Hello world');
  const inks = [...words.container.querySelectorAll<HTMLElement>('[data-ink-wipe]')];
  expect(inks.map((ink) => [ink.innerText, ink.style.animationDelay, ink.style.animationDuration])).toEqual([
    ['Hello', '0s', '0.8s'],
    ['world', '0.04s', '0.8s']
  ]);
  expect(inks[0].querySelector('span')!.style.display).toBe('inline-block');
  await vi.waitFor(() => expect(getComputedStyle(inks[1].querySelector('span')!).opacity).toBe('1'));
  expect(words.container.innerText).toBe('Hello world');

  const segment = createRawSnippet((part: () => { text: string }) => ({
    render: () => `<i>${part().text}</i>`
  }));
  const own = await stream({ preset: undefined, segment });
  await own.write('a b');
  expect([...own.container.querySelectorAll('i')].map(({ textContent }) => textContent)).toEqual([
    'a',
    ' ',
    'b'
  ]);
});
