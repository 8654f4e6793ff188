import { createRawSnippet } from 'svelte';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import Threadreel from './Threadreel.svelte';
import type { ThreadreelProps } from './types';

interface Message {
  id: string;
  height: number;
}

const VIEWPORT_HEIGHT = 600;
const style = document.createElement('style');
style.textContent = `.list { height: ${VIEWPORT_HEIGHT}px; width: 500px } .list p { margin: 11.2px 0 }`;
document.head.append(style);

const errors: string[] = [];
window.addEventListener('error', (event) => errors.push(event.message));
// Frames come as they do, but time passes only where a test lets it.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] }));
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  expect(errors.splice(0)).toEqual([]);
});

/** Heights as uneven as those of real messages, fractions of a pixel among them. */
const messagesFrom = (first: number, count: number): Message[] =>
  Array.from({ length: count }, (_, index) => ({
    id: `m${first + index}`,
    height: 40.4 + (((first + index) * 7919) % 23) * 24.3
  }));

const renderMessage = createRawSnippet((message: () => Message, index: () => number) => ({
  render: () => `<div style="min-height: ${message().height}px">${message().id}, number ${index()}</div>`
}));

/** What the next frame has put on the screen. */
const painted = () =>
  new Promise<void>((resolve) => {
    requestAnimationFrame(() => {
      const channel = new MessageChannel();
      channel.port1.onmessage = () => resolve();
      channel.port2.postMessage(null);
    });
  });

async function frames(count: number): Promise<void> {
  for (let frame = 0; frame < count; frame++) await painted();
}

/** Lets so much time pass that nothing is left to wait for. */
async function rested(): Promise<void> {
  for (let round = 0; round < 2; round++) {
    vi.advanceTimersByTime(1000);
    await frames(3);
  }
}

async function open(messages: Message[], props: Partial<ThreadreelProps<Message>> = {}) {
  const list = await render(Threadreel<Message>, {
    messages,
    getMessageId: (message) => message.id,
    renderMessage,
    containerClass: 'list',
    testId: 'list',
    ...props
  });
  const viewport = list.getByTestId('list-viewport').element() as HTMLElement;
  const item = (id: string) => viewport.querySelector<HTMLElement>(`[data-message-id="${id}"]`);
  const topOf = (element: Element | null) =>
    element ? element.getBoundingClientRect().top - viewport.getBoundingClientRect().top : NaN;
  return {
    ...list,
    viewport,
    item,
    topOf,
    top: (id: string) => topOf(item(id)),
    items: () => [...viewport.querySelectorAll<HTMLElement>('[data-message-id]')],
    gapBelow: () => viewport.scrollHeight - viewport.clientHeight - viewport.scrollTop,
    /** The first message that begins inside the viewport. */
    firstShown: () =>
      [...viewport.querySelectorAll('[data-message-id]')].find((element) => topOf(element) >= 0)!,
    wheel: (deltaY: number) => {
      viewport.dispatchEvent(new WheelEvent('wheel', { deltaY }));
      viewport.scrollTop += deltaY;
    },
    press: (key: string, init: KeyboardEventInit = {}) => {
      const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...init });
      viewport.dispatchEvent(event);
      return event;
    }
  };
}

/** Runs `work` and gives how far `position` moved between any two frames meanwhile. */
async function movement(position: () => number, work: () => Promise<void>): Promise<number> {
  const seen: number[] = [position()];
  let isDone = false;
  const watching = (async () => {
    while (!isDone) {
      await painted();
      seen.push(position());
    }
  })();
  await work();
  isDone = true;
  await watching;
  return Math.max(...seen) - Math.min(...seen);
}

test('opens at the bottom in its first frame, with only the messages near it on the page', async () => {
  const list = await open(messagesFrom(0, 5000), { overscan: 4 });
  await painted();
  expect(list.gapBelow()).toBeLessThan(1);
  const items = list.items();
  const visible = items.filter(
    (item) => list.topOf(item) + item.offsetHeight > 0 && list.topOf(item) < VIEWPORT_HEIGHT
  );
  expect(items.at(-1)?.dataset.messageId).toBe('m4999');
  expect(items.length - visible.length).toBeLessThanOrEqual(4);
  expect(list.item('m4999')?.textContent).toBe('m4999, number 4999');
  expect(list.component.isAtBottom()).toBe(true);
});

test('a short conversation stands at the bottom, an empty one is empty', async () => {
  const list = await open([{ id: 'a', height: 100 }]);
  await painted();
  expect(list.top('a')).toBe(500);
  await list.rerender({ messages: [] });
  await painted();
  expect(list.items()).toEqual([]);
});

test('takes the focus from a message that is scrolled away, so that the keys go on scrolling', async () => {
  const list = await open(messagesFrom(0, 50));
  await painted();
  const inner = list.item('m49')!.firstElementChild as HTMLElement;
  inner.tabIndex = 0;
  inner.focus();
  list.wheel(-300);
  await rested();
  expect(document.activeElement).toBe(inner);
  list.wheel(-9000);
  await rested();
  expect(list.item('m49')).toBeNull();
  expect(document.activeElement).toBe(list.viewport);
});

const PARAGRAPH = `<p>${'An answer that goes on for a while. '.repeat(28)}</p>`;

/** Streams 50 KB into the last message, some in each frame; the message is a new object each time. */
async function stream(list: Awaited<ReturnType<typeof open>>, messages: Message[]): Promise<void> {
  const last = messages[messages.length - 1];
  for (let written = 0; written < 50_000; written += PARAGRAPH.length) {
    list.item(last.id)?.firstElementChild?.insertAdjacentHTML('beforeend', PARAGRAPH);
    await list.rerender({ messages: [...messages.slice(0, -1), { ...last }] });
    await painted();
  }
}

async function loadImage(image: HTMLImageElement, height: number): Promise<void> {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="300" height="${height}"/>`;
  image.src = `data:image/svg+xml,${encodeURIComponent(svg)}`;
  await image.decode();
}

test('where drawing takes long, a leap fills the view from its top down, and moves nothing', async () => {
  const { viewport, items, topOf } = await open(messagesFrom(0, 300));
  await rested();
  let time = performance.now();
  vi.spyOn(performance, 'now').mockImplementation(() => (time += 20));
  viewport.scrollTop = viewport.scrollHeight / 2;
  await painted();

  const seen = () => items().filter((item) => item.checkVisibility());
  const [first] = seen();
  const bottom = () => Math.max(...seen().map((item) => topOf(item) + item.offsetHeight));
  const top = topOf(first);
  expect(top).toBeLessThanOrEqual(0);
  expect(bottom()).toBeLessThan(VIEWPORT_HEIGHT);

  await rested();
  expect(topOf(first)).toBeCloseTo(top, 0);
  expect(bottom()).toBeGreaterThan(VIEWPORT_HEIGHT);
  expect(seen()).toEqual(items());
});

test('at the bottom, the view follows what arrives in every frame', async () => {
  const messages = messagesFrom(0, 50);
  const list = await open(messages);
  await painted();
  expect(await movement(list.gapBelow, () => stream(list, messages))).toBeLessThan(1);
  expect(list.gapBelow()).toBeLessThan(1);
});

test('a last message that becomes shorter doesn’t take the list away from the bottom', async () => {
  const messages = [...messagesFrom(0, 50), { id: 'awaited', height: 300 }];
  const list = await open(messages);
  await rested();
  const content = list.item('awaited')!.firstElementChild as HTMLElement;
  content.style.minHeight = '100px';
  // The browser holds on to the list's end, and may tell of it before the new height.
  expect(list.gapBelow()).toBeGreaterThan(100);
  list.viewport.dispatchEvent(new Event('scroll'));
  content.style.minHeight = '900px';
  await rested();
  expect(list.gapBelow()).toBeLessThanOrEqual(1);

  // The next message may come when the browser has already moved the list, but not yet told of it.
  await new Promise(requestAnimationFrame);
  content.style.minHeight = '600px';
  expect(list.gapBelow()).toBeGreaterThan(100);
  await list.rerender({ messages: [...messages, { id: 'next', height: 100 }] });
  await expect.poll(list.gapBelow).toBeLessThanOrEqual(1);
});

test('a turn of the wheel counts however late the list moves, and whatever has arrived by then', async () => {
  const list = await open(messagesFrom(0, 50));
  await rested();
  const before = list.top('m49');
  list.viewport.dispatchEvent(new WheelEvent('wheel', { deltaY: -400 }));
  await rested();
  list.viewport.scrollTop -= 400;
  (list.item('m49')!.firstElementChild as HTMLElement).style.minHeight = '900px';
  await rested();
  expect(list.top('m49') - before).toBeCloseTo(400, 0);
});

test('the text under the eyes stands still while an answer arrives below and images load around it', async () => {
  const messages = messagesFrom(0, 50);
  const list = await open(messages);
  await painted();
  const answer = list.item('m49')!;
  answer.firstElementChild!.innerHTML = `<img>${PARAGRAPH.repeat(12)}`;
  await frames(2);
  list.wheel(-800);
  await frames(2);

  const paragraph = [...answer.querySelectorAll('p')].find((element) => list.topOf(element) > 0)!;
  expect(list.topOf(answer)).toBeLessThan(0);
  const moved = await movement(
    () => list.topOf(paragraph),
    async () => {
      await stream(list, messages);
      await rested();
      await loadImage(answer.querySelector('img')!, 333);
      await stream(list, messages);
    }
  );
  expect(moved).toBeLessThanOrEqual(1);
});

test('a card that still rises into its place takes nothing along', async () => {
  const messages = messagesFrom(0, 50);
  const list = await open(messages);
  await painted();
  const answer = list.item('m49')!;
  answer.firstElementChild!.innerHTML = `<div>${PARAGRAPH.repeat(12)}</div>`;
  const card = answer.querySelector('div > div') as HTMLElement;
  await frames(2);
  card.style.translate = '0 6px';
  list.wheel(-800);
  await rested();
  const moved = await movement(
    () => list.top('m49'),
    async () => {
      card.style.translate = '';
      await stream(list, messages);
    }
  );
  expect(moved).toBeLessThan(1);
});

test('images that load in messages above leave the text where it is', async () => {
  const list = await open(messagesFrom(0, 50));
  await painted();
  list.wheel(-1500);
  await rested();
  const shown = list.firstShown();
  const above = list.items().filter((item) => list.topOf(item) < -item.offsetHeight);
  expect(above.length).toBeGreaterThan(2);
  const moved = await movement(
    () => list.topOf(shown),
    async () => {
      for (const item of [...above, ...above, ...above]) {
        const image = item.firstElementChild!.appendChild(new Image());
        await loadImage(image, 120.7);
        await frames(2);
      }
    }
  );
  expect(moved).toBeLessThanOrEqual(1);
});

test('an image that loads further up doesn’t carry away who scrolls down', async () => {
  const list = await open(messagesFrom(0, 50));
  await painted();
  list.wheel(-1500);
  await rested();
  const shown = list.firstShown();
  const above = list.items().find((item) => list.topOf(item) < -item.offsetHeight)!;
  const before = list.topOf(shown);
  list.wheel(30);
  await painted();
  await loadImage(above.firstElementChild!.appendChild(new Image()), 900);
  await frames(3);
  expect(Math.abs(before - 30 - list.topOf(shown))).toBeLessThanOrEqual(1);
});

test.each([
  { direction: 'up', by: -120, from: 'm299' },
  { direction: 'down', by: 120, from: 'm100' }
])(
  'scrolling $direction past messages never drawn before moves the text by what was scrolled',
  async ({ by, from }) => {
    const list = await open(messagesFrom(0, 300));
    await painted();
    list.component.scrollToMessage(from);
    await rested();
    for (let turn = 0; turn < 40; turn++) {
      const shown = list.items().find((item) => list.topOf(item) >= Math.max(0, by))!;
      const before = list.topOf(shown);
      list.wheel(by);
      await painted();
      expect(Math.abs(before - by - list.topOf(shown))).toBeLessThanOrEqual(1);
    }
  }
);

test('a message scrolled to stands at the upper edge, to the pixel', async () => {
  const list = await open(messagesFrom(0, 1000));
  await painted();
  for (const id of ['m400', 'm31', 'm777', 'm0']) {
    list.component.scrollToMessage(id);
    await frames(2);
    expect(Math.abs(list.top(id))).toBeLessThanOrEqual(1);
    expect(list.component.isAtBottom()).toBe(false);
  }
  list.component.scrollToMessage('unknown');
  await frames(2);
  expect(Math.abs(list.top('m0'))).toBeLessThanOrEqual(1);
  list.component.scrollToBottom();
  await frames(2);
  expect(list.gapBelow()).toBeLessThan(1);
});

test('a smooth way to a message ends there too, through messages drawn before or not', async () => {
  const list = await open(messagesFrom(0, 60));
  await painted();
  for (const id of ['m58', 'm20', 'm22']) {
    list.component.scrollToMessage(id, { smooth: true });
    await expect.poll(() => Math.abs(list.top(id))).toBeLessThanOrEqual(1);
  }
  list.component.scrollToBottom({ smooth: true });
  await expect.poll(list.gapBelow).toBeLessThan(1);
});

test('older messages put before the others move neither the text nor its elements', async () => {
  const list = await open(messagesFrom(100, 50));
  await painted();
  list.wheel(-1500);
  await rested();
  const shown = list.firstShown();
  const moved = await movement(
    () => list.topOf(shown),
    async () => {
      await list.rerender({ messages: messagesFrom(80, 70) });
      await frames(3);
      await list.rerender({ messages: messagesFrom(0, 150) });
      await frames(3);
    }
  );
  expect(moved).toBeLessThanOrEqual(1);

  list.component.scrollToBottom();
  await frames(3);
  const last = list.item('m149');
  await list.rerender({ messages: messagesFrom(-20, 170) });
  await frames(2);
  expect(list.gapBelow()).toBeLessThan(1);
  expect(list.item('m149')).toBe(last);
});

test('a small turn of the wheel comes back to the bottom, a larger one leaves it', async () => {
  const onFollowBottomChange = vi.fn();
  const list = await open(messagesFrom(0, 50), { onFollowBottomChange });
  await painted();
  list.wheel(-30);
  await painted();
  expect(list.gapBelow()).toBeGreaterThan(25);
  vi.advanceTimersByTime(150);
  await frames(2);
  expect(list.gapBelow()).toBeLessThan(1);
  expect(onFollowBottomChange).not.toHaveBeenCalled();

  list.wheel(-100);
  await rested();
  expect(list.gapBelow()).toBeGreaterThan(95);
  expect(onFollowBottomChange.mock.calls).toEqual([[false]]);
  list.wheel(100);
  await painted();
  expect(onFollowBottomChange.mock.calls).toEqual([[false], [true]]);
});

const RESULT = '<div style="height: 0; transition: height 160ms"></div>';

test.each([
  { opener: 'button', card: `<section><button aria-expanded="false">Result</button>${RESULT}</section>` },
  { opener: 'summary', card: `<details><summary>Result</summary>${RESULT}</details>` }
])('what a $opener opens comes into view, and moves it only for that', async ({ card }) => {
  for (const count of [1, 31]) {
    const list = await open(messagesFrom(30, count));
    const last = list.items().at(-1)!;
    const openIn = async (height: number) => {
      if (last.children.length > 1) last.firstElementChild!.remove();
      last.insertAdjacentHTML('afterbegin', card);
      list.component.scrollToBottom();
      await rested();
      const [button, result] = [...last.firstElementChild!.children] as HTMLElement[];
      button.onclick = () => (result.style.height = `${height}px`);
      const top = list.topOf(button);
      const moved = await movement(
        () => list.topOf(button),
        async () => {
          button.click();
          await expect.poll(() => result.clientHeight).toBe(height);
          await rested();
        }
      );
      return { button, result, top, moved };
    };
    expect((await openIn(40)).moved).toBeLessThanOrEqual(1);
    const { button, result, top } = await openIn(400);
    await expect.poll(() => list.topOf(result) + 400).toBeCloseTo(VIEWPORT_HEIGHT, 0);
    expect(list.topOf(button)).toBeLessThan(top);
    expect((await openIn(VIEWPORT_HEIGHT)).moved).toBeLessThanOrEqual(1);
    await list.unmount();
  }
});

test('what is closed near the bottom folds up without a jump', async () => {
  const list = await open(messagesFrom(0, 31));
  await rested();
  const last = list.item('m30')!;
  last.insertAdjacentHTML('afterbegin', '<button aria-expanded="false">Result</button><div></div>');
  await rested();
  const [button, result] = [...last.children] as HTMLElement[];
  const resize = (height: number) => void (result.style.height = `${height}px`);
  // More than there is room for below its button, so that the list stays where it is.
  button.onclick = () => resize(VIEWPORT_HEIGHT);
  button.click();
  await rested();
  button.ariaExpanded = 'true';
  button.onclick = null;
  const moved = await movement(
    () => list.topOf(button),
    async () => {
      button.click();
      for (const height of [300, 100, 40, 20, 0]) {
        resize(height);
        await frames(2);
      }
      await rested();
    }
  );
  expect(moved).toBeLessThanOrEqual(1);
  expect(list.component.isAtBottom()).toBe(true);
});

test('a window made larger doesn’t take the list away from the bottom', async () => {
  const list = await open(messagesFrom(0, 50));
  await rested();
  list.viewport.parentElement!.style.height = '800px';
  // A browser moves the list, and tells so, before it tells of the new size.
  list.viewport.scrollTop -= 100;
  list.viewport.dispatchEvent(new Event('scroll'));
  await rested();
  expect([list.component.isAtBottom(), list.gapBelow() < 1]).toEqual([true, true]);
});

test('the keys scroll, but not those typed into a message', async () => {
  const onNeedHistory = vi.fn();
  // As high as expected, so that a message that is first drawn moves nothing.
  const messages = messagesFrom(0, 50).map(({ id }) => ({ id, height: 200 }));
  const list = await open(messages, { onNeedHistory, estimatedMessageHeight: 200 });
  await painted();
  const { viewport } = list;
  const position = async (key: string, init?: KeyboardEventInit) => {
    const before = viewport.scrollTop;
    expect(list.press(key, init).defaultPrevented).toBe(true);
    await painted();
    return viewport.scrollTop - before;
  };
  expect(await position('ArrowUp')).toBe(-40);
  expect(list.component.isAtBottom()).toBe(false);
  expect(await position('PageUp')).toBe(-510);
  expect(onNeedHistory).not.toHaveBeenCalled();
  await position('Home');
  expect(viewport.scrollTop).toBe(0);
  expect(list.top('m0')).toBe(0);
  expect(onNeedHistory).toHaveBeenCalled();
  expect(await position(' ')).toBe(510);
  expect(await position(' ', { shiftKey: true })).toBe(-510);
  await position('End');
  expect(list.gapBelow()).toBeLessThan(1);
  expect(list.component.isAtBottom()).toBe(true);

  expect(list.press('Home', { ctrlKey: true }).defaultPrevented).toBe(false);
  const field = list.item('m49')!.appendChild(document.createElement('input'));
  const typed = new KeyboardEvent('keydown', { key: 'Home', bubbles: true, cancelable: true });
  field.dispatchEvent(typed);
  expect(typed.defaultPrevented).toBe(false);
});

test('what the reader scrolls inside a message stands still while the last one grows', async () => {
  const list = await open(messagesFrom(0, 50));
  await rested();
  const last = list.item('m49')!;
  const table = list.item('m48')!.appendChild(document.createElement('div'));
  table.innerHTML = '<div style="height: 900px"></div>';
  table.style.cssText = 'height: 200px; overflow: auto';
  await rested();
  const moved = await movement(
    () => list.topOf(table),
    async () => {
      table.dispatchEvent(new WheelEvent('wheel', { deltaY: 30, bubbles: true }));
      table.scrollTop += 30;
      for (let grown = 1; grown < 10; grown++) {
        (last.firstElementChild as HTMLElement).style.minHeight = `${551 + grown * 15}px`;
        await rested();
      }
    }
  );
  expect(moved).toBeLessThanOrEqual(1);
});

test('the scrollbar takes the reader to the very first message, at one height all the way', async () => {
  const list = await open(messagesFrom(0, 300), { estimatedMessageHeight: 60 });
  await rested();
  const { viewport } = list;
  const height = viewport.scrollHeight;
  const way = height - viewport.clientHeight;
  viewport.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  for (let share = 1; share >= 0; share -= 0.1) {
    viewport.scrollTop = share * way;
    await frames(3);
    expect(viewport.scrollHeight).toBe(height);
  }
  viewport.scrollTop = 0.5 * way;
  await frames(3);
  const middle = list.firstShown();
  expect(Number(middle.textContent.match(/\d+/))).toBeGreaterThan(120);
  const top = list.topOf(middle);
  // Messages around the view are drawn, and take their heights.
  await rested();
  expect(Math.abs(list.topOf(middle) - top)).toBeLessThanOrEqual(1);
  window.dispatchEvent(new PointerEvent('pointerup'));
  await frames(3);
  expect(Math.abs(list.topOf(middle) - top)).toBeLessThanOrEqual(1);
  expect(viewport.scrollHeight).toBeGreaterThan(height);
});

test('who lets go of the scrollbar at its end sees what has arrived below meanwhile', async () => {
  const messages = messagesFrom(0, 60);
  const list = await open(messages);
  await rested();
  list.viewport.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  await list.rerender({ messages: [...messages, ...messagesFrom(60, 3)] });
  await rested();
  window.dispatchEvent(new PointerEvent('pointerup'));
  await rested();
  expect(list.gapBelow()).toBeLessThanOrEqual(1);
});

test('a stored message that takes a streamed one’s place a moment later moves nothing', async () => {
  const standing = messagesFrom(0, 50);
  const list = await open([...standing, { id: 'live', height: 333 }]);
  await rested();
  const last = list.item('m49')!;
  const moved = await movement(
    () => list.topOf(last),
    async () => {
      // In a frame that is painted at once, while the list's own work has to wait for the next.
      await new Promise(requestAnimationFrame);
      await list.rerender({ messages: standing });
      await frames(5);
      expect(list.item('live')).toBe(null);
      await list.rerender({ messages: [...standing, { id: 'stored', height: 333 }] });
      await rested();
    }
  );
  expect(moved).toBeLessThanOrEqual(1);

  await list.rerender({ messages: standing });
  await rested();
  expect(Math.abs(list.topOf(last) + last.offsetHeight - VIEWPORT_HEIGHT)).toBeLessThanOrEqual(1);
});

test('an appended message glides into view, unless the user prefers less motion', async () => {
  const list = await open(messagesFrom(0, 50));
  await rested();
  const appendAndWatch = async (count: number) => {
    const gaps: number[] = [];
    await list.rerender({ messages: [...messagesFrom(0, 50), ...messagesFrom(1000, count)] });
    for (let frame = 0; frame < 40; frame++) {
      await painted();
      gaps.push(list.gapBelow());
    }
    expect(gaps.at(-1)).toBeLessThan(1);
    return gaps.filter((gap) => gap > 1);
  };
  const gaps = await appendAndWatch(1);
  expect(gaps.length).toBeGreaterThan(3);
  expect(gaps).toEqual([...gaps].sort((a, b) => b - a));

  await rested();
  vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: true } as MediaQueryList);
  expect((await appendAndWatch(2)).length).toBeLessThanOrEqual(1);
});

test('right to left, with a header and a footer that change their height', async () => {
  document.documentElement.dir = 'rtl';
  const bar = (name: string) => createRawSnippet(() => ({ render: () => `<div id="${name}">${name}</div>` }));
  const list = await open(messagesFrom(0, 50), { header: bar('header'), footer: bar('footer') });
  await painted();
  const items = list.items();
  for (const item of items) {
    const { left, right } = item.getBoundingClientRect();
    expect([left, right]).toEqual([
      items[0].getBoundingClientRect().left,
      list.viewport.getBoundingClientRect().right
    ]);
  }
  document.getElementById('footer')!.style.height = '90px';
  await painted();
  expect(list.gapBelow()).toBeLessThan(1);

  list.component.scrollToMessage('m20');
  await rested();
  document.getElementById('header')!.style.height = '200px';
  await frames(2);
  expect(Math.abs(list.top('m20'))).toBeLessThanOrEqual(1);
  document.documentElement.dir = '';
});

test('a list that is gone does nothing more', async () => {
  const onFollowBottomChange = vi.fn();
  const list = await open(messagesFrom(0, 50), { onFollowBottomChange });
  await painted();
  list.wheel(-20);
  await list.rerender({ messages: messagesFrom(0, 49) });
  const { viewport } = list;
  await list.unmount();
  const moved = vi.spyOn(viewport, 'scrollTop', 'set');
  await rested();
  expect(moved).not.toHaveBeenCalled();
  expect(onFollowBottomChange).not.toHaveBeenCalled();
});
