import { createRawSnippet, hydrate, tick } from 'svelte';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { commands } from 'vitest/browser';
import { KatexRenderer, markedKatex } from '../katex';
import Inkflow from './Inkflow.svelte';

const ran = vi.fn();
const errors = vi.spyOn(console, 'error').mockImplementation(() => {});

// Whatever a text makes the browser load, nothing answers.
const base = document.createElement('base');
base.href = 'http://127.0.0.1:9/';

beforeEach(() => {
  document.head.append(base);
  Object.assign(window, { ran });
  ran.mockClear();
  errors.mockClear();
});

afterEach(() => {
  base.remove();
  expect(ran).not.toHaveBeenCalled();
});

const SCRIPT = 'javascript:parent.ran()';

/** The same address in the disguises that browsers see through. */
const ADDRESSES = [
  SCRIPT,
  'JaVaScRiPt:parent.ran()',
  '  \t\u00a0javascript:parent.ran()',
  '\u0001javascript:parent.ran()',
  'java\tscript:parent.ran()',
  'java&#10;script:parent.ran()',
  '&#106;avascript:parent.ran()',
  'javascript&colon;parent.ran()',
  'javascript&#x3a;parent.ran()',
  'vbscript:parent.ran()',
  'data:text/html,<script>parent.ran()</script>',
  'DATA:text/html;base64,PHNjcmlwdD5wYXJlbnQucmFuKCk8L3NjcmlwdD4='
];

const FORMS: [string, (address: string) => string][] = [
  ['link', (address) => `[click](<${address}>)`],
  ['reference', (address) => `[click][x]\n\n[x]: <${address}>`],
  ['autolink', (address) => `<${address}>`],
  ['image', (address) => `![click](<${address}>)`],
  ['inline html', (address) => `so <a href="${address}">click</a>`],
  ['block html', (address) => `<div><a HREF='${address}'>click</a></div>`],
  ['frame', (address) => `<iframe src="${address}"></iframe>`],
  ['form', (address) => `<form action="${address}"><button formaction="${address}">click</button></form>`],
  ['embed', (address) => `<embed src="${address}"> <img src="${address}">`]
];

test.each(FORMS)('no address runs anything: %s', async (_form, write) => {
  const { container } = await render(Inkflow, {
    source: `${ADDRESSES.map(write).join('\n\n')}\n\nThe end.`,
    lazy: false
  });
  for (const element of container.querySelectorAll('*')) {
    for (const name of ['href', 'src', 'action', 'formaction']) {
      const value = element.getAttribute(name);
      if (value === null) continue;
      expect(['http:', 'https:', 'mailto:', 'tel:']).toContain(new URL(value, document.baseURI).protocol);
    }
  }
  expect(container.textContent).toContain('The end.');
});

test('no attribute runs anything, and broken ones take nothing with them', async () => {
  const source = [
    '<img src="http://127.0.0.1:9/none.png" onerror="ran()" ONLOAD=ran() x">',
    '<div><b onclick="ran()" onmouseover=\'ran()\' class="kept" CLASS="second" "=" ="x" 1a="y" @click="ran()">bold</b></div>',
    '<input value="text" checked autofocus onfocus="ran()">',
    '<iframe srcdoc="<script>parent.ran()</script>" SRCDOC="<script>parent.ran()</script>"></iframe>',
    '<script>ran()</script>',
    '<svg onload="ran()"><script>ran()</script></svg>',
    '<math><mtext><img src=x onerror=ran()></mtext></math>',
    '<details open ontoggle="ran()"><summary>more</summary>inside</details>',
    '`<img src=x onerror=ran()>` and ![<img src=x onerror=ran()>](http://127.0.0.1:9/none.png "\\" onerror=ran()")',
    'The end.'
  ].join('\n\n');
  const { container } = await render(Inkflow, { source, lazy: false });
  container.addEventListener('click', (event) => event.preventDefault(), { capture: true });
  await new Promise((resolve) => setTimeout(resolve, 100));
  for (const element of container.querySelectorAll('*')) {
    expect(element.getAttributeNames().filter((name) => /^on|^srcdoc$/i.test(name))).toEqual([]);
    element.dispatchEvent(new MouseEvent('click', { cancelable: true }));
  }
  expect(container.querySelector('script, svg')).toBeNull();
  expect(container.querySelector('b')?.className).toBe('kept');
  expect(container.querySelector('input')?.getAttribute('value')).toBe('text');
  expect(container.textContent).toContain('The end.');
  expect(errors).not.toHaveBeenCalled();
});

test('no attribute acts on the page around the text, whatever draws the element', async () => {
  const acting =
    'popover=manual popovertarget=p interestfor=p command=show-modal commandfor=p closedby=none for=p form=f ' +
    'action=/x formaction=/x ping=/x download srcset=/x poster=/x background=/x src=/x autofocus tabindex=1 ' +
    'accesskey=a contenteditable role=alert aria-live=assertive aria-owns=p data-state=open is=x-y slot=a ' +
    'rows=9999 height=9999 style="columns:2;background:u\\72l(/x);height:9999px" constructor=y =z';
  const source = ['div', 'button', 'label', 'a', 'dialog', 'input', 'table'].map(
    (tag) => `<div><${tag} ${acting} title="kept">x</${tag}></div>`
  );
  const given: unknown[] = [];
  const html_table = createRawSnippet((inputs: () => { attributes: unknown }) => ({
    render: () => `<i>${given.push(inputs().attributes)}</i>`
  }));
  const { container } = await render(Inkflow, { source: source.join('\n\n'), html_table });
  const elements = [...container.querySelectorAll('[title]')];
  expect(elements).toHaveLength(source.length - 1);
  for (const element of elements) expect(element.getAttributeNames()).toEqual(['title']);
  expect(given).toEqual([{ title: 'kept' }]);
});

test.each([
  '<form name="createElement">x</form>',
  '<img name="createTextNode">',
  '<form class="x"><input name="getAttribute"><button id="remove">x</button></form>'
])('no name takes the place of what the page calls: %s', async (source) => {
  const { container, rerender } = await render(Inkflow, { source });
  await rerender({ source: `${source}\n\n<p class="y">more</p>` });
  await rerender({ source: 'The **end**.' });
  expect(container.textContent).toBe('The end.');
  expect(errors).not.toHaveBeenCalled();
});

test.each([
  ['quotes', `${'>'.repeat(300)} deep`],
  ['quotes that the lexer gives up on', `${'>'.repeat(20_000)} deep`],
  ['elements', `${'<div>'.repeat(300)}deep${'</div>'.repeat(300)}`],
  ['brackets', `${'['.repeat(100_000)} deep`],
  ['a formula of many pages', `$$${'x+'.repeat(50_000)}deep$$`],
  ['a formula that writes many pages', `$$\\def\\x{deep${'a'.repeat(2000)}}${'\\x'.repeat(900)}$$`],
  ['a rule in a formula', '$$deep\\rule{1em}{9999999em}$$'],
  ['a rule far below a formula', '$$deep\\rule[-9999999em]{1em}{1em}$$'],
  ['braces in a formula', `$$${'{'.repeat(20_000)}deep${'}'.repeat(20_000)}$$`]
])('a text without measure stays readable, and the message with it: %s', async (_name, nested) => {
  const { container } = await render(Inkflow, {
    source: `Before.\n\n${nested}\n\nAfter.`,
    extensions: [markedKatex()],
    renderers: { blockKatex: KatexRenderer }
  });
  await tick();
  for (const text of ['Before.', 'deep', 'After.']) expect(container.textContent).toContain(text);
  expect(container.scrollHeight).toBeLessThan(100_000);
});

test('what the server sent is taken over as it stands, attributes included', async () => {
  const props = {
    source: [
      '# Title',
      '<p class="a b" style="COLOR : red" hidden title="&quot;x&quot;">text</p>',
      '<input value="text" checked disabled> <select><option>a</option><option selected>b</option></select>',
      '<textarea rows="2">one <b>two</b></textarea>',
      '<iframe title="frame">inside</iframe>',
      '> > quoted',
      '![alt](http://127.0.0.1:9/none.png)',
      '| a |\n|--:|\n| b |',
      '```js\n\ncode\n```',
      'The end.'
    ].join('\n\n')
  };
  const [html] = await commands.renderOnServer('/packages/inkflow/src/components/Inkflow.svelte', [props]);
  const target = document.createElement('div');
  target.innerHTML = html;
  document.body.append(target);
  const describe = () =>
    [...target.querySelectorAll('*')].map((element) => [
      element.tagName,
      Object.fromEntries([...element.attributes].map(({ name, value }) => [name, value]))
    ]);
  const sent = describe();
  const elements = [...target.querySelectorAll('h1, p, input, select, textarea, iframe, img, pre')];
  const warnings = vi.spyOn(console, 'warn');
  hydrate(Inkflow, { target, props });
  await tick();
  expect(warnings.mock.calls).toEqual([]);
  expect(errors.mock.calls).toEqual([]);
  expect(describe()).toEqual(sent);
  expect(elements.filter((element) => !target.contains(element))).toEqual([]);
  const { container } = await render(Inkflow, props);
  expect(container.innerText).toBe(target.innerText);
  target.remove();
});
