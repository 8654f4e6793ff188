import { beforeEach, expect, it, vi } from 'vitest';
import type { ConversationMessage } from '../services/documents.ts';
import type { Switches } from '../services/switches.ts';
import { useApplication } from './support/useApplication.ts';

type Frame = Parameters<NonNullable<Switches['agent']['beforeFrame']>>[0];

const CONVERSATIONS = [
  'Revenue by category',
  'Year in review 2025',
  'Our best customers',
  'Orders waiting to be shipped',
  'Forecast for spring'
];

const app = useApplication();
const eventually = <Result>(check: () => Result) => vi.waitFor(check, { interval: 50 });
const plain = (markdown: string) => markdown.replaceAll('*', '');

beforeEach(() => {
  Object.assign(app.services.switches.agent, { beforeFrame: null, fullSpeed: false });
});
const pane = () => app.page.locator('[data-pane-active="true"]');
const messages = () => pane().getByRole('article');
const viewport = () => pane().getByTestId('conversation-viewport-viewport');

const answers = () => app.services.store.list('conversationMessages', ({ role }) => role === 'assistant');

/** Asks in the open conversation or on the home page, and gives the id of the answer that begins. */
async function ask(question: string, box = 'Ask a question'): Promise<string> {
  const before = answers().length;
  await app.page.getByPlaceholder(box).fill(question);
  // While the agent comes back, a question stays in its field.
  const send = { name: /^(Send|Start chat)$/, disabled: false };
  await app.page.getByRole('button', send).first().waitFor();
  await app.page.keyboard.press('Enter');
  return eventually(() => {
    expect(answers().length).toBeGreaterThan(before);
    return answers().at(-1)!._id;
  });
}

const stored = (answerId: string): ConversationMessage =>
  app.services.store.get('conversationMessages', answerId)!;

const finished = (answerId: string) =>
  eventually(() => {
    expect(stored(answerId).status).toBe('complete');
    return stored(answerId);
  });

/** What the last answer on the screen says, without what stands around it. */
const lastText = async () => (await messages().last().locator('.prose').allInnerTexts()).join('\n');

/** Holds back the frame that `isHeld` picks, and everything of its turn after it. */
function hold(isHeld: (frame: Frame) => boolean) {
  const { agent } = app.services.switches;
  let release = () => {};
  const released = new Promise<void>((resolve) => (release = resolve));
  const reached = new Promise<void>((resolve) => {
    agent.beforeFrame = (frame) => {
      if (!isHeld(frame)) return;
      resolve();
      return released;
    };
  });
  return {
    reached,
    release() {
      agent.beforeFrame = null;
      agent.fullSpeed = true;
      release();
    }
  };
}

/** Lets the window draw some frames, however long that takes it. */
const drawFrames = (count = 20) =>
  app.page.evaluate(async (count) => {
    for (let frame = 0; frame < count; frame++) await new Promise(requestAnimationFrame);
  }, count);

/** Notes in every frame what each message on the page says, until the returned function is called. */
async function watch(): Promise<() => Promise<string[][]>> {
  const watching = await app.page.evaluateHandle(() => {
    const frames: string[][] = [];
    let frame = 0;
    const look = () => {
      const texts = document.querySelectorAll('[data-pane-active="true"] article');
      frames.push([...texts].map((message) => message.textContent!));
      frame = requestAnimationFrame(look);
    };
    look();
    return {
      end() {
        cancelAnimationFrame(frame);
        return frames;
      }
    };
  });
  return () => watching.evaluate((watched) => watched.end());
}

it('answers from the database word by word, asks back, and goes on', async () => {
  await app.openConversation('Revenue by category');
  const end = await watch();
  // However slow the window is, it can draw each word by itself.
  const { agent } = app.services.switches;
  agent.beforeFrame = ({ type }) => (type === 'assistant_block_delta' ? drawFrames(1) : undefined);
  const { blocks: found } = await finished(await ask('Orders by month'));
  const { records } = JSON.parse(found!.findLast(({ type }) => type === 'tool_result')!.text);
  expect(records.length).toBeGreaterThan(12);
  await eventually(async () => expect(await lastText()).toContain(records[11].month));
  const lengths = (await end()).map((texts) => texts.at(-1)!.length);
  agent.beforeFrame = null;
  // In far smaller steps than those in which it is stored.
  expect(new Set(lengths).size).toBeGreaterThan(10);

  const asking = await ask('ask me');
  const card = pane().getByRole('group', { name: 'Clarification questions' });
  await card.getByRole('button', { name: 'Orders by month' }).click();
  await card.getByRole('button', { name: '2025' }).click();
  await card.getByRole('button', { name: 'Submit answer' }).click();
  // Who answers by the keyboard goes on from there.
  const composer = app.page.getByPlaceholder('Ask a question');
  await eventually(async () =>
    expect(await composer.evaluate((box) => box === document.activeElement)).toBe(true)
  );
  const { blocks } = await finished(asking);
  expect(blocks!.map(({ toolName }) => toolName)).toContain('read');

  const again = await finished(await ask('How many employees are there?'));
  await eventually(async () => expect(await lastText()).toContain(plain(again.blocks!.at(-1)!.text)));
});

it('answers what was asked while the window still started', async () => {
  await app.openConversation('Revenue by category');
  const before = answers().length;
  await app.page.reload({ waitUntil: 'commit' });
  await app.page.getByPlaceholder('Ask a question').fill('How many orders are there?');
  await app.page.keyboard.press('Enter');
  await eventually(() => expect(answers()).toHaveLength(before + 1));
  await finished(answers().at(-1)!._id);
});

it('finds five conversations where they were read, while all of them are being written', async () => {
  const words = new Map<unknown, number>();
  const { release } = hold(({ type, status, conversationId }) => {
    const count = (words.get(conversationId) ?? 0) + Number(type === 'assistant_block_delta');
    words.set(conversationId, count);
    // Several screens, and never the end, though the words of a conversation that isn't open are not counted.
    return count > 600 || type === 'assistant_complete' || status === 'complete';
  });
  const place = () =>
    viewport().evaluate((list) => {
      const { top } = list.getBoundingClientRect();
      const rows = [...list.querySelectorAll<HTMLElement>('[data-conversation-message-id]')];
      const row = rows.find((item) => item.getBoundingClientRect().bottom > top)!;
      return { id: row.dataset.conversationMessageId, offset: row.getBoundingClientRect().top - top };
    });

  const answers: string[] = [];
  for (const name of CONVERSATIONS) {
    await app.openConversation(name);
    answers.push(await ask('long answer'));
  }
  const places = new Map<string, Awaited<ReturnType<typeof place>>>();
  for (const [index, name] of CONVERSATIONS.entries()) {
    await app.openConversation(name);
    await eventually(async () =>
      expect(await viewport().evaluate((list) => list.scrollTop)).toBeGreaterThan(1200)
    );
    await viewport().hover();
    await app.page.mouse.wheel(0, -400 - 70 * index);
    // The list glides for a while. Where it stood before tells nothing: it follows an answer that grows meanwhile.
    const stand = () =>
      viewport().evaluate(({ scrollTop, scrollHeight, clientHeight }) => ({
        scrollTop,
        isAtEnd: scrollHeight - clientHeight - scrollTop < 200
      }));
    await eventually(async () => {
      const { scrollTop } = await stand();
      await drawFrames();
      expect(await stand()).toEqual({ scrollTop, isAtEnd: false });
    });
    places.set(name, await place());
  }
  for (const name of [...CONVERSATIONS, ...CONVERSATIONS.toReversed()]) {
    await app.openConversation(name);
    const { id, offset } = places.get(name)!;
    // At the border of two messages a hair's breadth decides which one is the first; only where they stand counts.
    const found = await viewport().evaluate(
      (list, id) =>
        list.querySelector(`[data-conversation-message-id="${id}"]`)!.getBoundingClientRect().top -
        list.getBoundingClientRect().top,
      id
    );
    expect(Math.abs(found - offset), name).toBeLessThanOrEqual(1);
  }
  expect(answers.map((id) => stored(id).status)).toEqual(answers.map(() => 'pending'));
  release();
  for (const id of answers) await finished(id);
});

/** Begins a conversation on the home page. */
async function begin(question: string): Promise<string> {
  await app.page.getByRole('link', { name: 'Home' }).first().click();
  return ask(question, 'Ask your data a question');
}

/** The window shows the same answer, once, as when it reads everything anew. */
async function expectWhole(answerId: string): Promise<void> {
  await finished(answerId);
  const isSaveable = () => messages().last().getByRole('button', { name: 'Save for later' }).waitFor();
  await isSaveable();
  const text = await lastText();
  expect(await messages().count()).toBe(2);
  await app.page.reload();
  await isSaveable();
  expect(await lastText()).toBe(text);
  expect(text).toContain('12. What the figures say');
}

it('shows a running turn once and whole after the window was reloaded', async () => {
  let words = 0;
  const { reached, release } = hold(({ type }) => type === 'assistant_block_delta' && ++words > 60);
  const id = await begin('long answer');
  await reached;
  await app.page.reload();
  await eventually(async () => expect(await lastText()).toContain('Three things stand out'));
  expect(await messages().count()).toBe(2);
  release();
  await expectWhole(id);
});

it('completes an answer whose socket broke in the middle', async () => {
  const { agent } = app.services.switches;
  let words = 0;
  agent.beforeFrame = ({ type }) => {
    if (type !== 'assistant_block_delta' || ++words !== 60) return;
    agent.fullSpeed = true;
    return 'close';
  };
  await expectWhole(await begin('long answer'));
});

it.each([
  ['its event comes first', ({ type, status }: Frame) => type === 'row' && status === 'complete'],
  ['its stored row comes first', ({ type }: Frame) => type === 'assistant_complete']
])('keeps a finished answer on the screen when %s', async (_, isHeld) => {
  const { reached, release } = hold(isHeld);
  const id = await begin('How many orders are there?');
  await reached;
  const end = await watch();
  await drawFrames();
  release();
  const answer = plain((await finished(id)).blocks!.at(-1)!.text);
  // Only a stored answer can be saved.
  await messages().last().getByRole('button', { name: 'Save for later' }).waitFor();
  await drawFrames();
  const frames = await end();
  const whole = frames.slice(frames.findIndex((texts) => texts.at(-1)!.includes(answer)));
  expect(whole.length).toBeGreaterThan(5);
  for (const texts of whole) {
    expect(texts).toHaveLength(2);
    expect(texts[1]).toContain(answer);
  }
});
