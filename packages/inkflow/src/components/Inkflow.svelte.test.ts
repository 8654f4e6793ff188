import type { MarkedExtension } from 'marked';
import { createRawSnippet, tick } from 'svelte';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { Html } from './html';
import Inkflow from './Inkflow.svelte';

const DOCUMENT = `# Sales *by month*

The first paragraph stands, with \`code\`, a [link](https://example.com/?a=1&b=2) and <b class="x">raw html</b>.

1. one
2. two
   - nested

| Month | Sum |
|:------|----:|
| May   |   1 |
| June  |   2 |

\`\`\`sql
select 1;

select 2;
\`\`\`

> quoted [late]

## Sales *by month*

[late]: https://example.com/late

The end.
`;

const errors = vi.spyOn(console, 'error').mockImplementation(() => {});
const warnings = vi.spyOn(console, 'warn').mockImplementation(() => {});

beforeEach(() => {
  errors.mockClear();
  warnings.mockClear();
});

afterEach(() => {
  expect(errors.mock.calls).toEqual([]);
  expect(warnings.mock.calls).toEqual([]);
});

/** What stands in the page, without the marks that the framework leaves. */
const markup = (element: Element) => element.innerHTML.replace(/<!--.*?-->/gs, '');

const frame = () => new Promise((resolve) => requestAnimationFrame(resolve));

async function htmlOf(props: Record<string, unknown>): Promise<string> {
  const { container } = await render(Inkflow, props);
  await tick();
  return markup(container);
}

test('a growing text keeps the elements that stand, the selection in them, and ends as if parsed at once', async () => {
  const { container, component, rerender } = await render(Inkflow, { source: '', streaming: true });
  const standing: { element: Element; html: string }[] = [];
  let selected: Range | undefined;
  for (let from = 0; from < DOCUMENT.length; from += 7) {
    component.writeChunk(DOCUMENT.slice(from, from + 7));
    await frame();
    await tick();
    if (!selected && container.querySelector('code') && container.querySelector('ol')) {
      for (const element of container.querySelectorAll('h1, h1 em, p, p code, p b')) {
        standing.push({ element, html: markup(element) });
      }
      window.getSelection()!.selectAllChildren(container.querySelector('p')!);
      selected = window.getSelection()!.getRangeAt(0);
    }
  }
  await rerender({ source: DOCUMENT, streaming: false });
  await tick();
  expect(standing.length).toBeGreaterThan(4);
  for (const { element, html } of standing) {
    expect(container.contains(element)).toBe(true);
    expect(markup(element)).toBe(html);
  }
  expect(window.getSelection()!.toString()).toContain('The first paragraph stands');
  expect(markup(container)).toBe(await htmlOf({ source: DOCUMENT }));
  expect(container.querySelector('blockquote a')?.getAttribute('href')).toBe('https://example.com/late');
  expect([...container.querySelectorAll('h1, h2')].map(({ id }) => id)).toEqual([
    'sales-by-month',
    'sales-by-month-1'
  ]);
});

test('overrides, renderers and blocked types draw in their order, with the inputs of the token', async () => {
  const override = (name: string) =>
    createRawSnippet((inputs: () => Record<string, unknown>) => ({
      render: () => `<mark>${name}: ${inputs().text ?? Object.keys(inputs()).join(' ')}</mark>`
    }));
  const source =
    'a `b`\n\n```js\ncode\n```\n\n<table><tr><td>x</td></tr></table>\n\n<IFRAME src="https://example.com">in</IFRAME>\n\n---\n\n<x-y>kept</x-y>';
  const html = await htmlOf({
    source,
    code: override('code'),
    html_TABLE: override('table'),
    renderers: { hr: null, html: { IFRAME: null } }
  });
  expect(html.replace(/\s+/g, ' ')).toMatch(
    /^<p>a <code>b<\/code><\/p><mark>code: code<\/mark>\s*<mark>table: attributes children<\/mark>\s*(<p>)?kept(<\/p>)?\s*$/
  );
});

test('no text gets lost beside the tags of html that spans several blocks', async () => {
  const source = '<details>\nfirst\n\n*second*\n\n</details>\nthird\n\n<div>\nfourth';
  const { container } = await render(Inkflow, { source });
  expect(container.innerHTML.replace(/<!--.*?-->/gs, '').replace(/\s+/g, '')).toBe(
    '<details>first<p><em>second</em></p></details>thirdfourth'
  );
});

test('a placeholder in angle brackets stays, the tag of an element that is still open does not show', async () => {
  const source =
    'postgres://<user>:<password>@<host>:5432/<db>, a List<Object>, **press <Enter>**, <Button />, a <b>\n\n<Menu>';
  const { container, rerender } = await render(Inkflow, { source });
  expect(container.textContent).toBe(
    'postgres://<user>:<password>@<host>:5432/<db>, a List<Object>, press <Enter>, <Button />, a <Menu>'
  );
  const html_table = createRawSnippet(() => ({ render: () => '<i>table</i>' }));
  await rerender({ source: '<table><tr><td>first', html_table, renderers: { html: { td: Html.div } } });
  expect(container.textContent).toBe('tablefirst');
});

test('a token list is drawn as it is and keeps its elements when a root is rebuilt', async () => {
  const text = { type: 'text', raw: 'a', text: 'a' };
  const first = { type: 'paragraph', raw: 'a', tokens: [text] };
  const { container, rerender } = await render(Inkflow, { source: [first], streaming: true });
  const paragraph = container.querySelector('p');
  await rerender({ source: [{ ...first, tokens: [text, { type: 'text', raw: 'b', text: '<b>' }] }] });
  expect(container.querySelector('p')).toBe(paragraph);
  expect(paragraph?.textContent).toBe('a<b>');
});

test('of two slow parses only the latest is shown, and a failed one shows nothing', async () => {
  const waiting: (() => void)[] = [];
  const slow: MarkedExtension = {
    async: true,
    walkTokens: (token) =>
      token.type === 'paragraph' ? new Promise<void>((resolve) => waiting.push(resolve)) : undefined
  };
  const parsed = vi.fn();
  const { container, rerender } = await render(Inkflow, { source: 'first', extensions: [slow], parsed });
  await rerender({ source: 'second' });
  await vi.waitFor(() => expect(waiting).toHaveLength(2));
  expect(parsed).not.toHaveBeenCalled();
  waiting[1]();
  await vi.waitFor(() => expect(container.textContent).toBe('second'));
  waiting[0]();
  await frame();
  expect(container.textContent).toBe('second');

  const failing: MarkedExtension = { async: true, walkTokens: () => Promise.reject(new Error('no')) };
  await rerender({ extensions: [failing] });
  await vi.waitFor(() => expect(container.textContent).toBe(''));
  expect(errors.mock.calls).toEqual([['[inkflow] async walkTokens failed:', new Error('no')]]);
  errors.mockClear();
});

test('an image loads when it comes near, and a failed one is marked until its source changes', async () => {
  const picture = (colour: string) =>
    URL.createObjectURL(
      new Blob(
        [`<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><path fill="${colour}"/></svg>`],
        {
          type: 'image/svg+xml'
        }
      )
    );
  const far = document.createElement('div');
  far.style.height = '5000px';
  document.body.prepend(far);
  onTestFinished(() => far.remove());
  const token = (href: string) => [{ type: 'image', raw: '', text: 'alt', href }];
  const props = { sanitizeUrl: (url: string) => url };
  const { container, rerender } = await render(Inkflow, { ...props, source: token(picture('red')) });
  const image = () => container.querySelector('img')!;
  await frame();
  await frame();
  expect(image().hasAttribute('src')).toBe(false);
  image().scrollIntoView();
  await vi.waitFor(() => expect(image().className).toContain('fade-in'));
  const loaded = image();
  await rerender({ source: token('blob:nothing') });
  await vi.waitFor(() => expect(image().className).toContain('error'));
  expect(image()).not.toBe(loaded);
  await rerender({ source: token(picture('blue')) });
  await vi.waitFor(() => expect(image().className).toContain('fade-in'));
  expect(image().className).not.toContain('error');
});
