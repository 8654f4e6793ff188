import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { createFallbackBridge } from '$bridge/hostBridge';
import type { ModelsPayload } from '$bridge/types';
import { createConversationViewState } from '$lib/chat/conversationViewState.svelte';
import { createChatStore } from '$lib/stores/createChatStore';
import '../../../app.css';
import Composer from './composer-fixture.svelte';
import type { Recap } from './RecapTrigger.svelte';

const READY: ModelsPayload = {
  status: 'ready',
  models: [
    { id: 'openai-gpt-5.5', displayName: 'GPT 5.5', provider: 'openai' },
    { id: 'google-gemini-4-argon', displayName: 'Gemini 4 Argon', provider: 'google' }
  ]
};

/** A composer over a real chat store, whose host takes or refuses each question. */
async function open(
  payload = READY,
  { model = 'openai-gpt-5.5', ...recap }: Recap & { model?: string } = {}
) {
  const bridge = createFallbackBridge();
  const chat = vi.fn(async (_question: { content: string }) => ({ ok: true }));
  const ai = { ...bridge.ai, getModels: async () => payload, chat };
  const store = createChatStore({
    host: () => ({ ...bridge, ai }),
    now: Date.now,
    newNonce: () => crypto.randomUUID()
  });
  const viewState = createConversationViewState();
  store.keepDrafts(viewState);
  store.setModel(model);
  store.subscribeAiEvents();
  const screen = await render(Composer, { store, viewState, ...recap });
  const box = screen.getByRole('textbox');
  return { screen, store, viewState, chat, box, element: box.element() as HTMLTextAreaElement };
}

const sendButton = page.getByRole('button', { name: 'Send' });
const asked = (chat: Awaited<ReturnType<typeof open>>['chat']) =>
  chat.mock.calls.map(([{ content }]) => content);

test('Enter sends the trimmed text, Shift+Enter breaks the line', async () => {
  const { chat, box } = await open();
  await expect.element(box).toHaveFocus();
  await expect.element(sendButton).toBeDisabled();

  await userEvent.keyboard('  {Enter}{Shift>}{Enter}{/Shift}{Enter}');
  await expect.element(box).toHaveValue('  \n');
  await userEvent.keyboard('How many{Shift>}{Enter}{/Shift}orders?');
  await expect.element(sendButton).toBeEnabled();
  await userEvent.keyboard('{Enter}');

  expect(asked(chat)).toEqual(['How many\norders?']);
  await expect.element(box).toHaveValue('');
  await expect.element(box).toHaveFocus();

  await userEvent.keyboard('And now?{Enter}');
  await expect.element(box).toHaveValue('And now?');
  expect(chat).toHaveBeenCalledOnce();
});

test('an input method keeps the Enter that ends its composition', async () => {
  const { chat, box, element } = await open();
  await userEvent.keyboard('にほん');
  const enter = { key: 'Enter', bubbles: true, cancelable: true };
  expect(element.dispatchEvent(new KeyboardEvent('keydown', { ...enter, isComposing: true }))).toBe(true);
  await expect.element(box).toHaveValue('にほん');
  element.dispatchEvent(new KeyboardEvent('keydown', enter));
  expect(asked(chat)).toEqual(['にほん']);
});

test('a question that the host refuses stands in the box again', async () => {
  const { chat, box, element } = await open();
  chat.mockResolvedValue({ ok: false });
  const question = 'Why?\n'.repeat(4).trim();
  await box.fill(question);
  const { offsetHeight } = element;
  await sendButton.click();
  await expect.element(box).toHaveValue(question);
  expect(element.offsetHeight).toBe(offsetHeight);
  await expect.element(sendButton).toBeEnabled();
});

test('each conversation keeps its text and caret', async () => {
  const { screen, box, element } = await open();
  await userEvent.keyboard('first{ArrowLeft}{ArrowLeft}');
  await expect.poll(() => element.selectionStart).toBe(3);
  // The browser tells of a moved caret in a task of its own.
  await new Promise((resolve) => setTimeout(resolve));

  await screen.rerender({ conversationId: 'two' });
  await expect.element(box).toHaveValue('');
  await userEvent.keyboard('second');

  await screen.rerender({ conversationId: 'one' });
  await expect.element(box).toHaveValue('first');
  await userEvent.keyboard('-');
  await expect.element(box).toHaveValue('fir-st');
  await screen.rerender({ conversationId: 'two' });
  await expect.element(box).toHaveValue('second');
});

test('the box grows with its text up to 200 px, and shrinks after sending', async () => {
  const { box, element } = await open();
  const oneRow = element.offsetHeight;
  await box.fill('a\nb\nc');
  expect(element.offsetHeight).toBeGreaterThan(oneRow);
  await box.fill('line\n'.repeat(40));
  expect(element.offsetHeight).toBe(200);
  expect(element.scrollHeight).toBeGreaterThan(200);
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => element.offsetHeight).toBe(oneRow);
});

test.each([
  [{ status: 'loading' }, 'Loading models…'],
  [{ status: 'error' }, 'Unable to load models. Try again or contact your organization admin.'],
  [{ status: 'ready' }, 'No models available. Ask your organization admin to add a provider key.']
] as const)('with the models at %o nothing is sent, and the reason stands there', async (payload, reason) => {
  const { screen, chat, box } = await open({ models: [], ...payload });
  await expect.element(screen.getByRole('status')).toHaveTextContent(reason);
  await userEvent.keyboard('Anyone?{Enter}');
  await expect.element(box).toHaveValue('Anyone?');
  await expect.element(sendButton).toBeDisabled();
  await expect.element(page.getByText('~2 tokens')).toBeVisible();
  expect(chat).not.toHaveBeenCalled();
});

test('where rules answer, it says so and how to get a model, and counts no tokens', async () => {
  const rules = { id: 'rules', displayName: 'Built-in rules', provider: 'halcyr' };
  await open({ status: 'ready', models: [rules] }, { model: 'rules' });
  await page.getByRole('button', { name: 'Built-in rules' }).click();
  await expect.element(page.getByText(/\.env/)).toBeVisible();
  await expect.element(page.getByText(/tokens/)).not.toBeInTheDocument();
});

test('a conversation whose model is gone goes on with another one', async () => {
  const { screen, chat } = await open(READY, { model: 'anthropic-opus-4.1' });
  const unavailable =
    'This conversation’s model is unavailable. Select an available model to send a new message.';
  const tools = screen.getByRole('toolbar', { name: 'Select a model' });
  await expect.element(tools.getByText(`anthropic-opus-4.1 — ${unavailable}`)).toBeVisible();
  await expect.element(screen.getByRole('status')).toHaveTextContent(unavailable);

  await userEvent.keyboard('Go on');
  await screen.getByRole('button', { name: 'Select model' }).click();
  await page.getByRole('gridcell', { name: 'Gemini 4 Argon' }).click();
  await expect.element(screen.getByRole('status')).toHaveTextContent('');
  await expect.element(tools).toHaveTextContent(/^Gemini 4 Argon$/);
  await sendButton.click();
  expect(asked(chat)).toEqual(['Go on']);
});

test('the recap opens for pointer and keyboard, its sentiment only with a reason', async () => {
  const { screen } = await open(READY, {
    intentRecap: 'About **orders**',
    sentiment: 'positive',
    sentimentReason: 'All answered.'
  });
  const trigger = screen.getByRole('button', { name: 'Summary' });
  await trigger.hover();
  await expect.element(page.getByText('Going well:')).toBeVisible();
  await expect.element(page.getByText('orders')).toHaveStyle({ fontWeight: '600' });

  await screen.rerender({ intentRecap: ' ' });
  await expect.element(page.getByText('A conversation summary will show here')).toBeVisible();
  expect(page.getByText('Going well:').query()).toBeNull();
  await screen.getByRole('textbox').hover();
  await expect.element(page.getByText('A conversation summary will show here')).not.toBeInTheDocument();

  await userEvent.tab();
  await userEvent.tab();
  await expect.element(trigger).toHaveFocus();
  await expect.element(page.getByText('A conversation summary will show here')).toBeVisible();
});
