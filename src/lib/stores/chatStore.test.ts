import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { ChatMessage } from '$lib/types/chat';
import { openWindow, settle } from '../chat/testing/openWindow';
import { createScriptedAgent } from '../chat/testing/scriptedAgent';

const ID = 'conversation';
const NO_HOST = { ok: false, error: 'WebSocket not ready' };

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

async function open(answerOf?: Parameters<typeof openWindow>[0]) {
  const window = openWindow(answerOf);
  await settle();
  window.show(ID);
  await settle();
  return window;
}

const asStored = (nonce: string, content: string): ChatMessage => ({
  _id: `stored-${nonce}`,
  _creationTime: 1,
  conversationId: ID,
  role: 'user',
  content,
  nonce
});

/** Both connections of the window, lost and found. */
function reconnect(window: Awaited<ReturnType<typeof open>>): void {
  window.emit('ws:status', 'disconnected');
  window.chat.noteDataConnection(false);
  window.emit('ws:status', 'connected');
  window.chat.noteDataConnection(true);
}

const textsOf = (messages: ChatMessage[]) => messages.map(({ content }) => content);

describe('a question that nobody takes', () => {
  it.each([
    ['the host refuses it', () => NO_HOST],
    [
      'the host fails',
      () => {
        throw new Error('gone');
      }
    ]
  ])('goes back into the draft when %s', async (_, answerOf) => {
    const window = await open((channel) => (channel === 'ai:chat' ? answerOf() : { ok: true }));
    window.chat.sendMessage(ID, '  how many? ');
    expect(textsOf(window.messages(ID))).toEqual(['how many?', '']);
    await settle();
    expect(window.messages(ID)).toEqual([]);
    expect(window.chat.getChatState(ID).streaming).toBe(false);
    expect(window.draft(ID)).toBe('how many?');
  });

  it('goes back with the reason in view when the turn fails before it starts', async () => {
    const window = await open();
    window.chat.sendMessage(ID, 'how many?');
    await settle();
    window.emit('ai:error', { nonce: 'request-1', error: 'no credit' });
    expect(window.messages(ID)).toMatchObject([
      { role: 'assistant', status: 'error', errorMessage: 'no credit' }
    ]);
    expect(window.draft(ID)).toBe('how many?');
  });

  it('goes back when nothing can be asked, after the composer has emptied the draft', async () => {
    const window = await open();
    window.chat.resetModels('error');
    window.chat.sendMessage(ID, 'how many?');
    window.workspace.viewState.draft(ID).text = '';
    await settle();
    expect(window.draft(ID)).toBe('how many?');
  });

  it('goes back ahead of what has been written meanwhile, but not when it is stored', async () => {
    const window = await open();
    window.chat.sendMessage(ID, 'first');
    window.workspace.viewState.draft(ID).text = 'something else';
    window.emit('ai:error', { nonce: 'request-1', error: 'no' });
    expect(window.draft(ID)).toBe('first\n\nsomething else');
    window.store(ID, { rows: [asStored('request-1', 'first')] });
    expect(window.draft(ID)).toBe('something else');

    window.workspace.viewState.draft(ID).text = '';
    window.chat.sendMessage(ID, 'second');
    window.store(ID, { rows: [asStored('request-2', 'second')] });
    window.emit('ai:error', { nonce: 'request-2', error: 'no' });
    expect(window.draft(ID)).toBe('');
    expect(textsOf(window.messages(ID))).toEqual(['second', '']);
  });

  it('never reaches the next user', async () => {
    let refuse = (_: unknown) => {};
    const window = await open((channel) =>
      channel === 'ai:chat' ? new Promise((resolve) => (refuse = resolve)) : { ok: true }
    );
    window.chat.sendMessage(ID, 'secret');
    window.workspace.resetScope('somebody else');
    refuse(NO_HOST);
    await settle();
    expect(window.draft(ID)).toBe('');
  });

  it('takes only its own traces with it', async () => {
    const refusals: ((answer: unknown) => void)[] = [];
    const window = await open((channel) =>
      channel === 'ai:chat' ? new Promise((resolve) => refusals.push(resolve)) : { ok: true }
    );
    window.chat.sendMessage(ID, 'first');
    window.emit('ai:error', { nonce: 'request-1', error: 'no' });
    window.chat.sendMessage(ID, 'second');
    refusals[0](NO_HOST);
    await settle();
    expect(textsOf(window.messages(ID))).toEqual(['second', '']);
    expect(window.chat.getChatState(ID).streaming).toBe(true);
  });
});

describe('what was on its way when the link dropped', () => {
  it('counts as refused when the stored rows lack the question 10 s after both connections are back', async () => {
    const window = await open();
    window.chat.sendMessage(ID, 'how many?');
    await settle();
    vi.advanceTimersByTime(60_000);
    expect(window.chat.getChatState(ID).streaming).toBe(true);

    window.emit('ws:status', 'disconnected');
    window.chat.noteDataConnection(false);
    window.emit('ws:status', 'connected');
    vi.advanceTimersByTime(60_000);
    expect(window.chat.getChatState(ID).streaming).toBe(true);
    window.chat.noteDataConnection(true);
    vi.advanceTimersByTime(9_999);
    expect(window.chat.getChatState(ID).streaming).toBe(true);
    vi.advanceTimersByTime(1);
    expect(window.chat.getChatState(ID).streaming).toBe(false);
    expect(window.messages(ID)).toEqual([]);
    expect(window.draft(ID)).toBe('how many?');
  });

  it.each([
    ['unchanged text leaves the draft again', 'how many?', ''],
    ['text that was changed stays', 'how many orders?', 'how many orders?']
  ])('a row that comes later after all: %s', async (_, edited, left) => {
    const window = await open();
    window.chat.sendMessage(ID, 'how many?');
    reconnect(window);
    vi.advanceTimersByTime(10_000);
    window.workspace.viewState.draft(ID).text = edited;
    window.store(ID, { rows: [asStored('request-1', 'how many?')] });
    expect(window.draft(ID)).toBe(left);
    expect(textsOf(window.messages(ID))).toEqual(['how many?']);
  });

  it('goes on when its answer shows that the question arrived', async () => {
    const window = await open();
    window.chat.sendMessage(ID, 'how many?');
    reconnect(window);
    window.emit('ai:start', { requestNonce: 'request-1', nonce: 'a', model: 'm' });
    vi.advanceTimersByTime(60_000);
    expect(window.chat.getChatState(ID).streaming).toBe(true);
    expect(window.draft(ID)).toBe('');
  });

  it('lets one ask again when the question was stored, and its answer never begun', async () => {
    const window = await open();
    window.chat.sendMessage(ID, 'how many?');
    window.store(ID, { rows: [asStored('request-1', 'how many?')] });
    reconnect(window);
    vi.advanceTimersByTime(10_000);
    expect(window.chat.getChatState(ID).streaming).toBe(false);
    expect(textsOf(window.messages(ID))).toEqual(['how many?']);
    expect(window.draft(ID)).toBe('');
  });

  async function openQuestions() {
    const agent = createScriptedAgent(ID);
    const window = await open((channel, payload) => {
      if (channel === 'ai:chat') agent.takeQuestion(payload);
      return { ok: true };
    });
    window.chat.sendMessage(ID, 'how many?');
    agent.ask();
    for (const event of agent.events.splice(0)) window.emit(...event);
    window.store(ID, agent.states.pop()!);
    const { toolCallId } = window.messages(ID).at(-1)!.blocks![0];
    void window.chat.submitToolAnswer(ID, toolCallId!, [{ selected: ['2025'] }]);
    await settle();
    const view = window.chat.getChatState(ID);
    return { window, agent, view, answerState: () => view.getToolAnswerState(toolCallId!) };
  }

  it('makes the card answerable again when the answer was lost', async () => {
    const { window, view, answerState } = await openQuestions();
    expect(answerState()).toMatchObject({ submitting: true });
    reconnect(window);
    vi.advanceTimersByTime(10_000);
    expect(answerState()).toMatchObject({
      submitting: false,
      error: 'This question is no longer awaiting an answer.'
    });
    expect(view.streaming).toBe(false);
    expect(window.messages(ID).at(-1)).toMatchObject({ status: 'awaiting_user' });
  });

  it('knows from the stored row that an answer arrived, though nobody said so', async () => {
    const { window, agent, view, answerState } = await openQuestions();
    agent.takeAnswer(window.calls.findLast(([channel]) => channel === 'ai:answer')![1]);
    agent.ask();
    reconnect(window);
    window.store(ID, agent.states.pop()!);
    vi.advanceTimersByTime(60_000);
    expect(answerState()).toMatchObject({ submitting: false, error: undefined });
    expect(view.streaming).toBe(false);
    expect(window.messages(ID).at(-1)).toMatchObject({ status: 'awaiting_user', blocks: agent.blocks });
  });

  it.each([
    ['stale_question', 'This question changed before the answer arrived. Review it and try again.', false],
    ['invalid_answers', 'That answer is no longer valid. Review the choices and try again.', false],
    ['not_waiting', 'This question is no longer awaiting an answer.', false],
    ['resume_in_progress', undefined, true]
  ])('shows why the backend rejects an answer: %s', async (reason, error, streaming) => {
    const { window, view, answerState } = await openQuestions();
    const { submissionNonce } = answerState()!;
    window.emit('ai:answer-rejected', { submissionNonce, conversationId: ID, reason });
    expect(answerState()).toMatchObject({ submitting: false, error });
    expect(view.streaming).toBe(streaming);
  });
});

describe('a running turn', () => {
  function arrange(id = ID) {
    const agent = createScriptedAgent(id);
    const window = openWindow((channel, payload) => {
      if (channel === 'ai:chat' && payload.conversationId === id) {
        agent.takeQuestion(payload);
        agent.say('text', 'one two three four');
      }
      return { ok: true };
    });
    const tell = (count: number) => agent.events.splice(0, count).forEach((event) => window.emit(...event));
    return { agent, window, tell };
  }

  it('is drawn from what is stored after the user comes back, as after a reload', async () => {
    const { agent, window, tell } = arrange();
    await settle();
    window.show(ID);
    window.chat.sendMessage(ID, 'go');
    await settle();
    tell(3);
    window.store(ID, agent.states[2]);
    window.show('other');
    await settle();
    agent.events.splice(0, 1);
    window.store(ID, agent.states[4]);
    window.show(ID);
    expect(window.messages(ID).at(-1)).toMatchObject({ content: 'one two ', status: 'pending' });
    tell(1);
    expect(window.messages(ID).at(-1)).toMatchObject({ content: 'one two ' });
    window.store(ID, agent.states.at(-1)!);
    expect(window.messages(ID).at(-1)).toMatchObject({ content: 'one two three four' });

    agent.finish();
    window.store(ID, agent.states.at(-1)!);
    expect(window.messages(ID)).toHaveLength(2);
    expect(window.chat.getChatState(ID)).toMatchObject({ streaming: false, streamingAssistant: null });
  });

  it('grows word by word from the first on when it was asked for on the home page', async () => {
    const { agent, window, tell } = arrange();
    await settle();
    window.show('other');
    window.show(null);
    await settle();
    window.chat.sendMessage(ID, 'go');
    await settle();
    tell(4);
    window.show(ID);
    window.store(ID, agent.states[1]);
    tell(1);
    const answer = window.messages(ID).at(-1)!;
    expect(answer).toMatchObject({ content: 'one two three ', streaming: true, streamDelta: { seq: 3 } });
  });

  it('stays below its question while another window asks something else', async () => {
    const { agent, window, tell } = arrange();
    await settle();
    window.show(ID);
    window.chat.sendMessage(ID, 'go');
    await settle();
    tell(3);
    const theirs = asStored('foreign', 'theirs');
    const { rows } = agent.states.at(-1)!;
    const answer = { ...rows[1], _id: 'other', nonce: 'other', metadata: { requestMessageId: theirs._id } };
    window.store(ID, { rows: [...rows, theirs, answer as ChatMessage] });
    expect(textsOf(window.messages(ID))).toEqual(['go', 'one ', 'theirs', '']);
  });

  it('that was begun elsewhere keeps the composer waiting until its row has ended', async () => {
    const { agent, window } = arrange();
    await settle();
    window.show(ID);
    agent.takeQuestion({ content: 'from another window', nonce: 'foreign' });
    window.store(ID, agent.states.at(-1)!);
    expect(window.chat.getChatState(ID)).toMatchObject({ streaming: true, streamingAssistant: null });
    window.chat.sendMessage(ID, 'me too');
    expect(window.messages(ID)).toHaveLength(2);
    agent.finish();
    window.store(ID, agent.states.at(-1)!);
    expect(window.chat.getChatState(ID).streaming).toBe(false);
  });
});

describe('conversations in the background', () => {
  it('settle five turns at once, each in its own conversation', async () => {
    const ids = ['a', 'b', 'c', 'd', 'e'];
    const agents = new Map(ids.map((id) => [id, createScriptedAgent(id)]));
    const window = openWindow((channel, payload) => {
      if (channel === 'ai:chat') agents.get(payload.conversationId)!.takeQuestion(payload);
      return { ok: true };
    });
    await settle();
    for (const id of ids) {
      window.show(id);
      await settle();
      window.chat.sendMessage(id, `question ${id}`);
      await settle();
    }
    expect(ids.map((id) => window.chat.getChatState(id).streaming)).toEqual(ids.map(() => true));
    for (const id of ids) {
      const agent = agents.get(id)!;
      agent.say('text', `answer ${id}`);
      agent.finish();
      window.store(id, agent.states.at(-1)!);
    }
    for (const id of ids) {
      window.show(id);
      expect(textsOf(window.messages(id))).toEqual([`question ${id}`, `answer ${id}`]);
      expect(window.chat.getChatState(id).streaming).toBe(false);
    }
  });

  it('are forgotten only when nothing of them is on its way any more', async () => {
    const agent = createScriptedAgent(ID);
    const window = await open();
    window.chat.sendMessage(ID, 'go');
    window.show('other');
    await settle();
    window.workspace.release(ID);
    expect(textsOf(window.messages(ID))).toEqual(['go']);
    expect(window.chat.getChatState(ID).streaming).toBe(true);
    agent.takeQuestion({ content: 'go', nonce: 'request-1' });
    window.chat.clearConfirmedOptimisticMessages(ID, agent.states[0].rows);
    expect(window.chat.getChatState(ID).streaming).toBe(false);
  });
});

describe('the model catalogue', () => {
  const model = (id: string, extra: object = {}) => ({ id, displayName: id, provider: 'openai', ...extra });

  it('keeps a loaded list while the host loads anew, and knows access that a push leaves out', async () => {
    const window = await open();
    const view = window.chat.getChatState();
    window.emit('ai:models', { models: [model('a', { accessible: false }), model('b')], status: 'ready' });
    window.emit('ai:models', { models: [], status: 'loading' });
    expect(view.models.map(({ id, accessible }) => [id, accessible])).toEqual([
      ['a', false],
      ['b', undefined]
    ]);
    window.emit('ai:models', { models: [model('a'), model('b', { accessible: null })], status: 'ready' });
    expect(view.models.map(({ accessible }) => accessible)).toEqual([false, null]);
    window.emit('ai:models', { models: [model('a', { accessible: null })], status: 'ready' });
    expect(view.models.map(({ accessible }) => accessible)).toEqual([null]);
  });

  it('drops its first answer when a push or a reset came before it', async () => {
    const window = openWindow();
    window.chat.resetModels('error');
    await settle();
    expect(window.chat.getChatState().modelsStatus).toBe('error');
  });

  it('says why nothing can be asked', async () => {
    vi.setSystemTime('2026-03-01T12:00:00Z');
    const window = await open();
    const view = window.chat.getChatState();
    const reasons = [view.modelAccessReason];
    window.chat.setModel('openai-gpt-5.6');
    reasons.push(view.modelAccessReason);
    window.emit('ai:models', { models: [model('openai-gpt-5.6-sol', { retiresAt: '2026-03-02' })] });
    reasons.push(view.modelAccessReason);
    vi.setSystemTime('2026-03-02T00:00:00Z');
    reasons.push(view.modelAccessReason);
    window.chat.resetModels();
    reasons.push(view.modelAccessReason);
    expect(reasons).toEqual([
      null,
      'This conversation’s model is unavailable. Select an available model to send a new message.',
      null,
      'No models available. Ask your organization admin to add a provider key.',
      'Loading models…'
    ]);
  });
});
