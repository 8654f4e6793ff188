import { Html, type Renderers } from '@halcyr/inkflow';
import { createRawSnippet } from 'svelte';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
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

test('a stream is fed through the component', async () => {
  const { container, component } = await render(Markdown, { source: '', streaming: true });
  component.resetStream('So far $a');
  component.writeChunk('$ and **mo');
  component.writeChunk('re**.');
  await vi.waitFor(() => expect(container.querySelector('strong')?.textContent).toBe('more'));
  expect(formulas(container)).toEqual(['a']);
});

test('nothing in a text can cover the window', async () => {
  const source = '<div style="position: fixed; inset: 0; z-index: 9999">over all</div>';
  const { container } = await render(Markdown, { source });
  container.className = 'prose';
  expect(container.querySelector('div')!.offsetHeight).toBeLessThan(innerHeight / 2);
});
