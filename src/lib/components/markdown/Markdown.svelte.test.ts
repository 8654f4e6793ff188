import { Html, type Renderers } from '@halcyr/inkflow';
import { createRawSnippet } from 'svelte';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { copyFormulasAsWritten } from './copyFormulasAsWritten';
import Markdown from './Markdown.svelte';

const formulas = (container: Element) =>
  [...container.querySelectorAll('annotation')].map((annotation) => annotation.textContent);

test('formulas are typeset, prices are text, and a caller may draw either another way', async () => {
  const source = 'From $5,000 to $x^2$ and **bold**.\n\n$$\ny\n$$\n\n$\\frac{1$ is broken.';
  const { container, rerender } = await render(Markdown, { source, extensions: [] });
  expect(formulas(container)).toEqual(['x^2', 'y']);
  expect(container.textContent).toContain('From $5,000 to');
  expect(container.textContent).toContain('\\frac{1 is broken.');

  const renderers: Partial<Renderers> = { strong: Html.mark, blockKatex: null };
  await rerender({ renderers });
  expect(formulas(container)).toEqual(['x^2']);
  expect(container.querySelector('mark')?.textContent).toBe('bold');

  const inlineKatex = createRawSnippet((inputs: () => { text: string }) => ({
    render: () => `<i>${inputs().text}</i>`
  }));
  await rerender({ inlineKatex });
  expect(container.querySelector('i')?.textContent).toBe('x^2');
});

test('a marked formula is copied as it was written', async () => {
  const { container } = await render(Markdown, { source: 'The share is $\\frac{r}{t}$.' });
  container.className = 'prose';
  getSelection()!.selectAllChildren(container);
  copyFormulasAsWritten();
  expect(String(getSelection()).replace(/\s+/g, ' ').trim()).toBe('The share is \\frac{r}{t} .');
});

test('a stream is fed through the component', async () => {
  const { container, component } = await render(Markdown, { source: '', streaming: true });
  component.resetStream('So far $a');
  component.writeChunk('$ and **mo');
  component.writeChunk('re**.');
  await vi.waitFor(() => expect(container.querySelector('strong')?.textContent).toBe('more'));
  expect(formulas(container)).toEqual(['a']);
});

test('in a list, a block keeps its distance from the words above it', async () => {
  const { container } = await render(Markdown, { source: '1. Run this:\n   ~~~\n   code\n   ~~~' });
  container.className = 'prose';
  const words = document.createRange();
  words.selectNodeContents(container.querySelector('li')!);
  words.setEndBefore(container.querySelector('pre')!);
  const gap =
    container.querySelector('pre')!.getBoundingClientRect().top - words.getBoundingClientRect().bottom;
  expect(gap).toBeGreaterThan(5);
});

test.each(['2024.', '100.'])('the number %s before an item is seen whole', async (number) => {
  const { container } = await render(Markdown, { source: `${number} Revenue grew` });
  container.className = 'prose';
  const item = container.querySelector('li')!;
  const room = item.getBoundingClientRect().left - container.getBoundingClientRect().left;
  item.innerHTML = `<span style="font-variant-numeric: tabular-nums">${number}</span>`;
  expect(item.firstElementChild!.getBoundingClientRect().width).toBeLessThan(room);
});

test('items keep the numbers that they were given, as far as these rise', async () => {
  const { container, rerender } = await render(Markdown, { source: '2. Two\n5. Five\n6. Six' });
  const numbers = () => [...container.querySelectorAll('li')].map((item) => item.getAttribute('value'));
  expect(container.querySelector('ol')!.start).toBe(2);
  expect(numbers()).toEqual([null, '5', null]);
  await rerender({ source: '1. One\n1. Two\n1. Three' });
  expect(numbers()).toEqual([null, null, null]);
});

test('nothing in a text can cover what stands around it', async () => {
  const source = [
    '<div style="position: fixed; inset: 0; z-index: 9999">over all</div>',
    '<a href="https://example.com" style="position: absolute; inset: -3000px">over all</a>',
    '<p style="transform: scale(50)">over all</p>',
    '<p style="margin: -500px; padding: 500px">over all</p>',
    '$\\rule{500em}{500em}$'
  ].join('\n\n');
  const { container } = await render(Markdown, { source });
  container.className = 'prose';
  container.style.cssText = 'margin: 200px; width: 300px; height: 100px';
  for (const [x, y] of [
    [180, 250],
    [520, 250],
    [300, 180],
    [300, 320]
  ]) {
    expect(container.contains(document.elementFromPoint(x, y))).toBe(false);
  }
});

test('a text submits nothing, has ids of its own, and none of the application’s classes', async () => {
  const source =
    '# Bits c1\n\n<a id="c2" href="#bits-c1">up</a> <form action="/x"><button CLASS="blur">go</button></form>';
  const { container } = await render(Markdown, { source });
  expect(container.querySelector('[class]')).toBeNull();
  expect(container.querySelector('form')).toBeNull();
  expect([...container.querySelectorAll('[id]')].map(({ id }) => id)).toEqual(['text-bits-c1', 'text-c2']);
  expect(container.querySelector('a')!.hash).toBe('#text-bits-c1');
});

test.each(['2025-12', '-5%'])('a bold %s reads from the left among Arabic words', async (figure) => {
  const { container } = await render(Markdown, { source: `الأعلى **${figure}** بقيمة 223` });
  Object.assign(container, { className: 'prose', dir: 'rtl' });
  const text = [...container.querySelector('strong')!.childNodes].find((node) => node.textContent)!;
  const [first, last] = [0, figure.length - 1].map((start) => {
    const characters = document.createRange();
    characters.setStart(text, start);
    characters.setEnd(text, start + 1);
    return characters.getBoundingClientRect().left;
  });
  expect(first).toBeLessThan(last);
});

test('an Arabic sentence in an English text reads from the right, wherever it stands', async () => {
  const sentence = 'SQL Server أسرع من MySQL';
  const source = `They say:\n\n# ${sentence}\n\n${sentence}\n\n- Or so:\n- ${sentence}\n\n> 1. ${sentence}\n\n|a|\n|-|\n|${sentence}|`;
  const { container } = await render(Markdown, { source });
  Object.assign(container, { className: 'prose', dir: 'ltr' });
  const texts = document.createTreeWalker(container, NodeFilter.SHOW_TEXT);
  const leftOf = (text: Node, word: string) => {
    const range = document.createRange();
    range.setStart(text, text.textContent!.indexOf(word));
    range.setEnd(text, text.textContent!.indexOf(word) + word.length);
    return range.getBoundingClientRect().left;
  };
  let found = 0;
  while (texts.nextNode()) {
    const text = texts.currentNode;
    if (!text.textContent!.includes(sentence)) continue;
    found++;
    expect(leftOf(text, 'MySQL')).toBeLessThan(leftOf(text, 'SQL Server'));
  }
  expect(found).toBe(5);
});

test('an English sentence in an Arabic text reads from the left', async () => {
  const source = 'كتب العملاء عن التوصيل:\n\n- Delivery was late (3 days)!\n- **MySQL**: قاعدة بيانات';
  const { container } = await render(Markdown, { source });
  const turned = [...container.querySelectorAll('bdi[dir=ltr]')].map(({ textContent }) => textContent);
  expect(turned).toEqual(['Delivery was late (3 days)!']);
});

test('a bold month stays in one line at any width, and a bold sentence breaks', async () => {
  const { container } = await render(Markdown, {
    source: 'The highest is **2025-12** of all.\n\n**It is the highest of all that there are.**'
  });
  const [month, sentence] = container.querySelectorAll('strong');
  for (let width = 100; width < 200; width += 5) {
    container.style.width = `${width}px`;
    expect(month.getClientRects(), `${width} px`).toHaveLength(1);
    expect(sentence.getClientRects().length).toBeGreaterThan(1);
  }
});
