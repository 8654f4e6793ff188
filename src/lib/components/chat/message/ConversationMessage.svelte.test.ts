/*
 * Renders conversation messages in a browser and follows them through a turn: growing from agent
 * events, giving way to the stored row, asking questions, failing, and offering their actions.
 * Running answers come from `startTurn`, which feeds events into a real `ChatState`; the other
 * tests build finished or half-finished rows with `row` and `block` and move them on by
 * rerendering. Several tests compare heights or DOM nodes before and after such a step, so the
 * first measurement has to be taken before the rerender.
 */
import { flushSync } from 'svelte';
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { mergeConversationMessages } from '$lib/chat/conversationMessages';
import { createConversationViewState } from '$lib/chat/conversationViewState.svelte';
import { createAiEventHandlers } from '$lib/stores/aiEvents';
import { ChatState } from '$lib/stores/chatState.svelte';
import type { ChatMessage, MessageBlock } from '$lib/types/chat';
import '../../../../app.css';
import Fixture from './message-fixture.svelte';

/**
 * Mixes the constructs that are delicate while text is still arriving: bold, inline code, a table
 * cell with a line break and a formula, a list, a fence, and a formula in the last paragraph.
 */
const ANSWER = `Two regions carried **the growth**, says \`orders\`.

| Region | May |
| :-- | --: |
| North | 231,900<br>net, $x^2$ |

1. Paid, not placed.
2. Refunds taken out:

\`\`\`sql
select 1 < 2;
\`\`\`

The end, with $x^2$.`;

const QUESTIONS = {
  questions: [
    {
      question: 'Which date counts?',
      header: 'Date',
      multiSelect: false,
      options: [
        { label: 'Paid', description: 'As in the books' },
        { label: 'Placed', description: '' }
      ]
    },
    {
      question: 'Which regions?',
      header: 'Regions',
      multiSelect: true,
      options: ['North', 'South', 'West'].map((label) => ({ label, description: '' }))
    }
  ]
};

const client = {};
const writeText = vi.fn();

/**
 * Defaults to a finished, empty assistant message. There is no nonce unless a test gives one, and
 * later fields win over the defaults.
 */
const row = (fields: Partial<ChatMessage>): ChatMessage => ({
  _id: 'stored',
  _creationTime: Date.now(),
  conversationId: 'c',
  role: 'assistant',
  content: '',
  status: 'complete',
  ...fields
});

const block = (
  type: MessageBlock['type'],
  text: string,
  fields: Partial<MessageBlock> = {}
): MessageBlock => ({
  type,
  text,
  ...fields
});

beforeEach(() => {
  // The mock is shared by the whole file and nothing restores it after a test, so calls left from
  // the test before are dropped here.
  vi.spyOn(navigator.clipboard, 'writeText').mockImplementation(
    writeText.mockReset().mockResolvedValue(undefined)
  );
});

/** A running turn, as the agent's events make it and the conversation shows it. */
function startTurn() {
  const state = new ChatState(Date.now);
  state.startEntry('c', { nonce: 'n', requestNonce: 'r', model: 'm' });
  // The events sent below name just the nonce, so this entry is what leads from 'n' to
  // conversation 'c'.
  state.assistantNonceToConversationId.set('n', 'c');
  const live = state.streamingAssistants.get('c')!;
  // With nothing stored, optimistic or finished, the live entry is the one source of the message.
  // It is merged once; what later events add has to reach the view through this same object.
  const [message] = mergeConversationMessages({
    conversationId: 'c',
    stored: [],
    snapshot: null,
    optimistic: [],
    finished: [],
    live
  });
  const { onBlockStart, onBlockDelta } = createAiEventHandlers(state);
  return {
    message,
    // The cast lets a test send just the event fields it needs.
    begin: (blockType: string, blockIndex: number) =>
      onBlockStart({ nonce: 'n', blockType, blockIndex } as never),
    say: (delta: string, blockIndex = 0) => onBlockDelta({ nonce: 'n', blockIndex, delta } as never)
  };
}

test('an answer grows, and the stored one takes its place in the same elements', async () => {
  const turn = startTurn();
  const screen = await render(Fixture, { client, message: turn.message });
  await expect.element(screen.getByRole('status', { name: 'Assistant is responding' })).toBeInTheDocument();

  turn.begin('text', 0);
  await screen.rerender({ client, message: turn.message });
  // Bursts: several pieces arrive between two updates of the view.
  for (let at = 0; at < ANSWER.length; at += 7) {
    // Pieces of seven characters also cut through markup such as `**` and the fence, so the view
    // meets unfinished markdown on the way.
    turn.say(ANSWER.slice(at, at + 7));
    // `at` runs 0, 7, 14 and so on, so this flushes at 0, 35, 70, which is once in five pieces;
    // the line below waits for a frame at 0, 77, 154.
    if (at % 5 === 0) flushSync();
    if (at % 11 === 0) await new Promise(requestAnimationFrame);
  }
  const prose = () => screen.container.querySelector('.prose')!;
  // Without the code itself, which gets its colours when it is all there.
  const elements = () => [...prose().querySelectorAll('p, strong, td, li, figure, .katex')];
  // Carries the nonce of the running turn but an `_id` of its own, as the element check below
  // needs the two to count as one message.
  const stored = row({ nonce: 'n', blocks: [block('text', ANSWER)] });
  // Whitespace is dropped, so the comparison rests on the words and not on how the markup is
  // spaced.
  const textOf = (element: Element) => element.textContent!.replace(/\s/g, '');
  // A second, separate rendering of the stored answer supplies the text that the streamed one has
  // to arrive at.
  const whole = textOf(
    (await render(Fixture, { client, message: stored })).container.querySelector('.prose')!
  );
  await expect.poll(() => textOf(prose())).toBe(whole);
  const before = elements();
  // The markdown gives two paragraphs, one bold run, two body cells, two list items and two
  // formulas, nine in all, which leaves two matches for figures.
  expect(before).toHaveLength(11);

  await screen.rerender({ client, message: stored });
  const after = elements();
  expect(after).toHaveLength(11);
  // Compares the nodes themselves: elements built anew with the same text would fail here.
  expect(after.every((element, index) => element === before[index])).toBe(true);
  expect(textOf(prose())).toBe(whole);
});

test('an answer begins no lower than its placeholder was, which would move the question', async () => {
  const turn = startTurn();
  const screen = await render(Fixture, { client, message: turn.message });
  const answer = screen.getByRole('article').element() as HTMLElement;
  // Taken while the placeholder still stands, before the first block takes its place.
  const { offsetHeight } = answer;
  turn.begin('tool_use', 0);
  await expect
    .element(screen.getByRole('status', { name: 'Assistant is responding' }))
    .not.toBeInTheDocument();
  expect(answer.offsetHeight).toBe(offsetHeight);
});

test('a running answer that comes back into view shows what it has, and goes on', async () => {
  const turn = startTurn();
  turn.begin('thinking', 0);
  turn.say('Let me see', 0);
  turn.begin('text', 1);
  turn.say('So far ', 1);
  // Rendered after the first pieces have arrived, so the view has to start from text it did not
  // see coming in.
  const screen = await render(Fixture, { client, message: turn.message });
  const prose = screen.container.querySelector<HTMLElement>('.prose');
  await expect.element(prose).toHaveTextContent('So far');
  turn.say('so **good**', 1);
  await expect.element(prose).toHaveTextContent('So far so good');
  // Only the last block is being written, and the reasoning before it is folded.
  await expect
    .element(screen.getByRole('button', { name: 'Thinking' }))
    .toHaveAttribute('aria-expanded', 'false');
});

test('reasoning is open while it is written, unless the reader closes it', async () => {
  const blocks = [block('thinking', 'Hm')];
  // Both calls share the same blocks, so the `streaming` flag is what separates reasoning being
  // written from reasoning that is done.
  const props = (streaming: boolean) => ({ client, message: row({ blocks }), streaming });
  const screen = await render(Fixture, props(true));
  const trigger = screen.getByRole('button', { name: 'Thinking' });
  await expect.element(trigger).toHaveAttribute('aria-expanded', 'true');
  await trigger.click();
  await expect.element(trigger).toHaveAttribute('aria-expanded', 'false');
  await trigger.click();
  // The reader has just opened it again, yet the end of the writing folds it; the click after that
  // shows it can still be opened.
  await screen.rerender(props(false));
  await expect.element(trigger).toHaveAttribute('aria-expanded', 'false');
  await trigger.click();
  await expect.element(screen.getByText('Hm')).toBeVisible();
});

test('a second card with the same choices opens without an answer', async () => {
  // Both cards carry identical JSON and differ in `toolCallId` alone, so a choice kept by the
  // content of the questions would show up in both.
  const ask = (toolCallId: string) =>
    block('tool_use', JSON.stringify(QUESTIONS), { toolName: 'ask_user', toolCallId });
  const screen = await render(Fixture, {
    client,
    viewState: createConversationViewState(),
    message: row({ conversationId: 'c', status: 'awaiting_user', blocks: [ask('a'), ask('b')] }),
    onAskUserSubmit: vi.fn()
  });
  const placed = screen.getByRole('button', { name: 'Placed' });
  await placed.first().click();
  await expect.element(placed.first()).toHaveAttribute('aria-pressed', 'true');
  await expect.element(placed.last()).toHaveAttribute('aria-pressed', 'false');
});

test('questions are answered by keyboard alone', async () => {
  const ask = block('tool_use', JSON.stringify(QUESTIONS), { toolName: 'ask_user', toolCallId: 'q' });
  const onAskUserSubmit = vi.fn();
  const props = {
    client,
    message: row({ status: 'awaiting_user', streamDelta: null, blocks: [ask] }),
    onAskUserSubmit
  };
  const screen = await render(Fixture, props);
  await expect.element(screen.getByRole('group', { name: 'Clarification questions' })).toBeVisible();
  await expect
    .element(screen.getByRole('group', { name: 'Which regions?' }).getByRole('button', { name: 'Other' }))
    .toBeVisible();
  const submit = screen.getByRole('button', { name: 'Submit answer' });
  await expect.element(submit).toBeDisabled();

  // The first Tab reaches "Paid" and the space picks it; the next reaches "Placed" and Enter picks
  // that. As this question takes one answer, "Paid" has to be released.
  await userEvent.keyboard('{Tab} {Tab}{Enter}');
  await expect.element(screen.getByRole('button', { name: 'Paid' })).toHaveAttribute('aria-pressed', 'false');
  await expect
    .element(screen.getByRole('button', { name: 'Placed' }))
    .toHaveAttribute('aria-pressed', 'true');
  // Past "Other" to West, then back to North, and words of one's own.
  await userEvent.keyboard('{Tab}{Tab}{Tab}{Tab} {Shift>}{Tab}{Tab}{/Shift} {Tab}{Tab}{Tab}{Enter}');
  // Typed without a further Tab, so Enter on "Other" must have put the focus into the text field.
  // The blanks at both ends are there to be trimmed.
  await userEvent.keyboard(' the islands ');
  await userEvent.keyboard('{Tab}{Enter}');
  // The regions come in the order they were picked, West before North, and not in the order of the
  // options.
  expect(onAskUserSubmit).toHaveBeenCalledExactlyOnceWith('q', [
    { selected: ['Placed'] },
    { selected: ['West', 'North'], otherText: 'the islands' }
  ]);

  const state = { conversationId: 'c', toolCallId: 'q', submissionNonce: 's', submitting: true };
  // Passes just the changed prop; the message and the submit handler from the first render stay in
  // force.
  await screen.rerender({ getAskUserState: () => state });
  await expect.element(submit).toBeDisabled();
  await screen.rerender({ getAskUserState: () => ({ ...state, submitting: false, error: 'Too late.' }) });
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Too late.');
  await expect.element(submit).toBeEnabled();

  // Listed in the opposite order to the questions and without North, which was picked above. The
  // card has to show the stored result, matched by header, in the order of the questions.
  const answers = [
    { header: 'Regions', selected: ['West'], other: 'the islands' },
    { header: 'Date', selected: ['Placed'] }
  ];
  const result = block('tool_result', JSON.stringify({ answers }), { toolCallId: 'q' });
  await screen.rerender({ message: row({ status: 'pending', blocks: [ask, result] }) });
  await expect.element(screen.getByText('Answered')).toBeVisible();
  expect(
    screen
      .getByRole('listitem')
      .elements()
      .map((item) => item.textContent?.trim())
  ).toEqual(['Placed', 'West', expect.stringMatching(/Other\s*the islands/)]);
});

test('questions that fold up once they are answered leave their room to the rest of the answer', async () => {
  const ask = block('tool_use', JSON.stringify(QUESTIONS), { toolName: 'ask_user', toolCallId: 'q' });
  const screen = await render(Fixture, { client, message: row({ status: 'awaiting_user', blocks: [ask] }) });
  const answer = screen.getByRole('article').element() as HTMLElement;
  // The height with the questions still open, which the answer must hold while it goes on.
  const height = answer.offsetHeight;

  const answers = [
    { header: 'Date', selected: ['Paid'] },
    { header: 'Regions', selected: ['West'] }
  ];
  const result = block('tool_result', JSON.stringify({ answers }), { toolCallId: 'q' });
  const blocks = [ask, result, block('text', 'So far')];
  await screen.rerender({ message: row({ status: 'pending', streaming: true, blocks }) });
  // Checked twice: at once after the result arrives, and again below when the options have gone
  // from the page, since folding could shrink the answer at either point.
  expect(answer.offsetHeight).toBe(height);
  await expect.poll(() => screen.getByRole('button', { name: 'Paid' }).elements()).toEqual([]);
  expect(answer.offsetHeight).toBe(height);

  // The same blocks in a finished row: with the turn over, the held room is given back.
  await screen.rerender({ message: row({ blocks }) });
  await expect.poll(() => answer.offsetHeight).toBeLessThan(height);
});

test('the figures of a stored answer wait until it is over', async () => {
  // The metadata is there from the start, so its absence can't be what keeps the details button
  // away while the status is pending.
  const message = row({ status: 'pending', content: 'So far', metadata: { requestMessageId: 'question' } });
  const screen = await render(Fixture, { client, message });
  const details = screen.getByRole('button', { name: 'Show message details' });
  expect(details.elements()).toEqual([]);
  await screen.rerender({ message: { ...message, status: 'complete' } });
  await expect.element(details).toBeVisible();
});

test('a failed answer keeps its height when the stored one takes its place', async () => {
  const blocks = [block('text', 'I begin')];
  const failed: Partial<ChatMessage> = { status: 'error', errorMessage: 'Too busy.', blocks };
  const live = { _id: 'answer', streaming: false, streamDelta: null };
  const screen = await render(Fixture, { client, message: row({ ...failed, ...live }) });
  const answer = screen.getByRole('article').element() as HTMLElement;
  const height = answer.offsetHeight;
  // Here the nonce equals the `_id` of the live row, while the stored row has another `_id`; this
  // links the two.
  const stored = { nonce: 'answer', metadata: { requestMessageId: 'question' } };
  await screen.rerender({ message: row({ ...failed, ...stored }) });
  // The details button comes with the stored row and could add height, so the measurement waits
  // until it is visible.
  await expect.element(screen.getByRole('button', { name: 'Show message details' })).toBeVisible();
  expect(answer.offsetHeight).toBe(height);
});

test('half-answered questions are found again as they were left', async () => {
  const ask = block('tool_use', JSON.stringify(QUESTIONS), { toolName: 'ask_user', toolCallId: 'q' });
  const onAskUserSubmit = vi.fn();
  const message = row({ status: 'awaiting_user', streamDelta: null, blocks: [ask] });
  // One view state serves both renderings. It is what carries the choices over the unmount.
  const props = { client, message, onAskUserSubmit, viewState: createConversationViewState() };
  const left = await render(Fixture, props);
  await left.getByRole('button', { name: 'Paid' }).click();
  // Each question has its own "Other"; the last belongs to the regions.
  await left.getByRole('button', { name: 'Other' }).last().click();
  await left.getByRole('textbox', { name: 'Other' }).fill('the islands');
  await left.unmount();

  const screen = await render(Fixture, props);
  await screen.getByRole('button', { name: 'Submit answer' }).click();
  // Words of one's own are enough for an answer: the regions have nothing selected, and submitting
  // still works.
  expect(onAskUserSubmit).toHaveBeenCalledExactlyOnceWith('q', [
    { selected: ['Paid'] },
    { selected: [], otherText: 'the islands' }
  ]);
});

test('questions without an answer are locked once the turn is over', async () => {
  const ask = block('tool_use', JSON.stringify(QUESTIONS), { toolName: 'ask_user', toolCallId: 'q' });
  // The row is complete by default. A submit handler is passed all the same, so the lock can't
  // come from a missing one.
  const screen = await render(Fixture, { client, message: row({ blocks: [ask] }), onAskUserSubmit: vi.fn() });
  for (const name of ['Paid', 'Submit answer'])
    await expect.element(screen.getByRole('button', { name })).toBeDisabled();
});

test('everything on an answer has a name, and copies what it says', async () => {
  // Holds one of everything that puts a control on the answer, plus an empty thinking block that
  // should leave no trace.
  const message = row({
    nonce: 'trace-1234',
    model: 'm',
    metadata: {
      secondsToComplete: 12.5,
      readChars: 1000,
      pricing: { total: 0.00999, model: 'm', trace: 't' },
      followUps: []
    },
    blocks: [
      block('thinking', ''),
      block('thinking', 'Hm'),
      block('tool_use', '{"sql":"select 1"}', { toolName: 'read', toolCallId: 'a' }),
      block('tool_result', '{"rows":[]}', { toolName: 'read', toolCallId: 'a' }),
      block('text', ANSWER)
    ]
  });
  const onFollowUpSelect = vi.fn();
  const screen = await render(Fixture, {
    client,
    message,
    organizationId: 'o',
    currentUserId: 'me',
    followUpSuggestions: [{ kind: 'narrow', question: 'And the north?' }],
    onFollowUpSelect
  });
  // Exact, because names otherwise match by substring and regardless of case.
  const named = (name: string) => screen.getByRole('button', { name, exact: true });
  await expect.element(screen.getByRole('article', { name: 'Agent' })).toBeVisible();
  // The call and its result share the id 'a' and must appear as one group, not two.
  expect(screen.getByRole('group', { name: 'Result from read' }).elements()).toHaveLength(1);
  expect(named('Thinking').elements()).toHaveLength(1);

  // The response is copied as its markdown source. In the table the line break becomes a newline,
  // so that cell is quoted, and the formula loses its dollar signs.
  const copies = {
    'Copy response': ANSWER,
    'Copy table': 'Region\tMay\nNorth\t"231,900\nnet, x^2"',
    'Copy code': 'select 1 < 2;'
  };
  for (const [name, text] of Object.entries(copies)) {
    await named(name).click();
    expect(writeText).toHaveBeenLastCalledWith(text);
  }

  // The total of 0.00999 is shown to four decimals, which rounds it up to 0.0100.
  const price = named('Cost breakdown for this turn: $0.0100');
  await price.hover();
  await expect.element(price).toHaveAccessibleDescription(/Provider-reported total/);
  await expect.element(named('Save for later')).toBeEnabled();
  await expect.element(named('Share response')).toBeEnabled();
  // The trace ID can be copied only once the details are open, so the button is looked for before
  // and after.
  expect(named('Copy trace ID').elements()).toEqual([]);
  await named('Show message details').click();
  await named('Copy trace ID').click();
  expect(writeText).toHaveBeenLastCalledWith('trace-1234');
  await expect.element(screen.getByText('1.0kr')).toBeVisible();
  await expect.element(named('Hide message details')).toHaveAttribute('aria-expanded', 'true');

  await screen.getByText('And the north?').click();
  expect(onFollowUpSelect).toHaveBeenCalledExactlyOnceWith('And the north?');
  // Collects buttons with neither text nor an `aria-label`, such as an icon that a screen reader
  // could not announce.
  const nameless = screen
    .getByRole('button')
    .elements()
    .filter((button) => !button.textContent?.trim() && !button.getAttribute('aria-label'));
  expect(nameless).toEqual([]);
});
