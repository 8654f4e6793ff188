import { createRawSnippet, type ComponentProps } from 'svelte';
import { afterEach, describe, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import JsonView from './JsonView.svelte';

const DATA = { user: { name: 'Ada', tags: ['a', 'b'] }, empty: {}, none: [], last: null };

async function open(props: Partial<ComponentProps<typeof JsonView>> = {}) {
  const screen = await render(JsonView, { data: DATA, ...props });
  const tree = screen.container.querySelector<HTMLElement>('[role=tree]')!;
  const expanders = () => [...tree.querySelectorAll<HTMLElement>('[role=button]')];
  return {
    screen,
    tree,
    expanders,
    text: () => tree.innerText.replace(/\s+/g, ' ').trim(),
    tabStops: () => expanders().filter((button) => button.tabIndex === 0),
    row: (label: string) =>
      [...tree.querySelectorAll<HTMLElement>('[role=treeitem]')].findLast((row) =>
        row.textContent.includes(label)
      )!
  };
}

afterEach(() => vi.restoreAllMocks());

describe('what is shown', () => {
  test('every kind of value, with commas between and none after the last', async () => {
    const { text } = await open({
      data: {
        text: 'say "hi"',
        '': -0,
        big: 10n,
        nothing: undefined,
        at: new Date(0),
        run: () => 1,
        list: [1e21, [], true]
      }
    });
    expect(text()).toBe(
      '{ text: "say "hi"", "": 0, big: 10n, nothing: undefined, at: 1970-01-01T00:00:00.000Z, run: function() { }, list: [ 1e+21, [], true ] }'
    );
  });

  test('quotes and commas follow the style', async () => {
    const data = { a: 'x\n"y"', 'b"c': 'z' };
    const written = { stringifyStringValues: true, quotesForFieldNames: true };
    expect((await open({ data, style: written })).text()).toBe('{ "a": "x\\n\\"y\\"", "b"c": "z" }');
    const bare = { noQuotesForStringValues: true, hideCommas: true };
    expect((await open({ data, style: bare })).text()).toBe('{ a: x "y" b"c: z }');
  });

  test('the entries of the data may be the first rows', async () => {
    expect((await open({ compactTopLevel: true, data: ['x', { a: 1 }] })).text()).toBe('0: "x" 1: { a: 1 }');
    expect((await open({ compactTopLevel: true, data: 'x' })).text()).toBe('"x"');
  });

  test('a callback replaces the value and leaves its surroundings', async () => {
    const number = createRawSnippet<[{ value: number; level: number }]>((props) => ({
      render: () => `<b>${props().value}@${props().level}</b>`
    }));
    expect((await open({ data: { a: [1, 2] }, number })).text()).toBe('{ a: [ 1@2, 2@2 ] }');
  });
});

test('nothing is built below a node before it is expanded', async () => {
  const deep = vi.fn(() => 1);
  const data = {
    a: {
      get inner() {
        return deep();
      }
    }
  };
  const { text, expanders } = await open({ data, shouldExpandNode: (level) => level < 1 });
  expect(text()).toBe('{ a: { } }');
  expect(deep).not.toHaveBeenCalled();
  expanders()[1].click();
  await expect.poll(text).toBe('{ a: { inner: 1 } }');
});

test('the arrow keys go from expander to expander, open and close', async () => {
  const { expanders, tabStops, row } = await open();
  const [root, user, tags] = expanders();
  expect(tabStops()).toEqual([root]);
  await userEvent.tab();
  expect(document.activeElement).toBe(root);
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  expect(document.activeElement).toBe(tags);
  expect(tabStops()).toEqual([tags]);
  await userEvent.keyboard('{ArrowDown}');
  expect(document.activeElement).toBe(root);
  await userEvent.keyboard('{ArrowUp}{ArrowUp}{ArrowLeft}');
  await expect.element(row('user')).toHaveAttribute('aria-expanded', 'false');
  expect(user.getAttribute('aria-label')).toBe('expand JSON');
  await userEvent.keyboard('{Enter} {ArrowDown}');
  expect(document.activeElement).toBe(root);
  expect(row('user').getAttribute('aria-expanded')).toBe('false');
});

test('a node that closes over the focus takes it', async () => {
  const { expanders, tabStops } = await open();
  const [root, , tags] = expanders();
  tags.focus();
  tags.click();
  expect(tabStops()).toEqual([tags]);
  root.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowLeft', bubbles: true }));
  await expect.poll(() => document.activeElement).toBe(root);
  expect(tabStops()).toEqual([root]);
});

test('the user may be refused, a new strategy never is', async () => {
  const beforeExpandChange = vi.fn(() => false);
  const { screen, expanders, row } = await open({ beforeExpandChange });
  expanders()[1].click();
  await userEvent.keyboard('{ArrowLeft}');
  expect(beforeExpandChange).toHaveBeenLastCalledWith({
    level: 1,
    value: DATA.user,
    field: 'user',
    newExpandValue: false
  });
  expect(row('user').getAttribute('aria-expanded')).toBe('true');
  await screen.rerender({ shouldExpandNode: (level: number) => level < 1 });
  await expect.poll(() => row('user').getAttribute('aria-expanded')).toBe('false');
});

test('labels and summaries toggle where that is asked for', async () => {
  const { screen, row } = await open({ clickToExpandNode: true });
  const expanded = () => row('user').getAttribute('aria-expanded');
  await screen.getByText('user:').click();
  expect(expanded()).toBe('false');
  const summary = row('user').querySelector<HTMLElement>('[class*=collapsed-content]')!;
  summary.click();
  await expect.poll(expanded).toBe('true');
});

test('the misspelt style key still names the expanders, with a warning', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const ariaLables = { collapseJson: 'close', expandJson: 'open' };
  const { expanders } = await open({ style: { ariaLables } });
  expect(expanders()[0].getAttribute('aria-label')).toBe('close');
  expect(warn).toHaveBeenCalledOnce();
  const { expanders: named } = await open({
    style: { ariaLables, ariaLabels: { ...ariaLables, collapseJson: 'fold' } }
  });
  expect(named()[0].getAttribute('aria-label')).toBe('fold');
  expect(warn).toHaveBeenCalledOnce();
});
