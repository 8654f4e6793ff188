import type { WebSocket } from 'ws';
import { WebSocketServer } from 'ws';
import type { AgentOrigin } from '@halcyr/shared/messages';
import type { Conversation, ConversationMessage, Id } from '../documents.ts';
import type { Service, ServiceContext } from '../service.ts';
import { listen, type Listening } from '../listen.ts';
import { lookBack, nameConversation, writeRecap } from './afterwards.ts';
import type { Answerer } from './answerer.ts';
import { createLink, type Frame, type Link } from './link.ts';
import { acceptAnswers, reasonToReject, waitingCall } from './questions.ts';
import { createRuleAnswerer } from './rules/index.ts';
import { chooseScene } from './scenes.ts';
import { Turn, TurnFailure, type Stage } from './turn.ts';

const LARGEST_FRAME = 1024 * 1024;

/** Answers questions over the desktop's socket: with the language models whose keys are there, else by rules. */
export function createAgentBackend(context: ServiceContext): Service {
  const { store, switches, tokens, clock } = context;
  const links = new Set<Link>();
  const ending = new AbortController();
  const sockets = new WebSocketServer({ noServer: true, maxPayload: LARGEST_FRAME });
  let listening: Listening | null = null;
  let answerer: Answerer;

  const stage: Stage = {
    ...context,
    signal: ending.signal,
    async tell(conversationId, frame) {
      const followers = [...links].filter((link) => link.follows(conversationId));
      await Promise.all(followers.map((link) => link.send(frame)));
    }
  };

  function connect(socket: WebSocket): void {
    const link = createLink(socket, switches);
    links.add(link);
    socket.on('close', () => links.delete(link));
    socket.on('error', () => socket.terminate());
    socket.on('message', (data) => {
      const frame = readFrame(String(data));
      if (!frame) return;
      receive(link, frame).catch((error) => {
        if (!ending.signal.aborted) console.error(error);
      });
    });
  }

  async function receive(link: Link, frame: Frame): Promise<void> {
    if (frame.type === 'auth') {
      link.user = tokens.userOf(String(frame.token));
      return link.send(
        link.user
          ? {
              type: 'auth:ok',
              userId: link.user._id,
              expectedClientVersion: switches.agent.expectedClientVersion ?? undefined
            }
          : { type: 'auth:error', message: 'The session has ended.' }
      );
    }
    if (frame.type === 'ping') return link.send({ type: 'pong' });
    if (!link.user) return link.send({ type: 'auth:error', message: 'Sign in first.' });
    switch (frame.type) {
      case 'subscribe_conversation':
        return link.subscribe(findConversation(link, frame)?._id ?? null);
      case 'unsubscribe_conversation':
        return link.subscribe(null);
      case 'list_models':
        return link.send({
          type: 'models_list',
          requestId: frame.requestId,
          organizationId: frame.organizationId ?? null,
          models: await answerer.listModels(),
          status: 'ready'
        });
      case 'tool_call_response':
        return link.takeToolResponse(frame);
      case 'send_message':
        return takeQuestion(link, frame);
      case 'submit_tool_answer':
        return takeAnswers(link, frame);
    }
  }

  /** The conversation that a frame names, when it is the user's own. */
  function findConversation(link: Link, frame: Frame): Conversation | null {
    const conversation = store.get('conversations', String(frame.conversationId));
    const isOwn = conversation?.userId === link.user?._id && !switches.denied.has(conversation?._id ?? '');
    return isOwn ? conversation : null;
  }

  async function takeQuestion(link: Link, frame: Frame): Promise<void> {
    const conversation = findConversation(link, frame);
    const content = typeof frame.content === 'string' ? frame.content.trim() : '';
    const nonce = String(frame.nonce);
    if (!conversation || !content) {
      const error = conversation ? 'The question is empty.' : 'This conversation is not available.';
      return link.send({ type: 'assistant_error', nonce, requestNonce: nonce, error });
    }
    const { _id: conversationId } = conversation;
    link.follow(conversationId);
    const model = await chooseModel(conversation);
    const question = store.transact(() => {
      abandonQuestions(conversationId);
      store.patch('conversations', conversationId, { settledAt: undefined, lastActivityAt: clock() });
      return store.insert('conversationMessages', {
        conversationId,
        role: 'user',
        content,
        nonce,
        ...(frame.agentOrigin ? { agentOrigin: frame.agentOrigin as AgentOrigin } : {})
      });
    });
    await link.send({ type: 'message_sent', conversationId, nonce });
    const turn = await Turn.begin(stage, link, question, model);
    const canPromptUser = frame.canPromptUser !== false;
    const scene = chooseScene(stage, conversation, content);
    // What is played was written by no model.
    if (scene && stage.providers.length > 0) turn.calls = [];
    await play(turn, () =>
      scene ? scene(turn, stage) : answerer.answer(turn, { text: content, canPromptUser })
    );
  }

  async function takeAnswers(link: Link, frame: Frame): Promise<void> {
    const { toolCallId, submissionNonce } = frame;
    const conversation = findConversation(link, frame);
    const row = conversation && lastAnswer(conversation._id);
    const waiting = row && waitingCall(row);
    const accepted = waiting && acceptAnswers(waiting.questions, frame.answers);
    const reason = reasonToReject(row?.status, waiting?.toolCallId, toolCallId, accepted);
    if (!row || !accepted || reason) {
      const { conversationId } = frame;
      return link.send({ type: 'tool_answer_rejected', conversationId, submissionNonce, toolCallId, reason });
    }
    link.follow(row.conversationId);
    const turn = Turn.resume(stage, link, row);
    await link.send({ type: 'tool_answer_accepted', submissionNonce });
    const question = store.get('conversationMessages', row.metadata?.requestMessageId ?? '')?.content ?? '';
    await play(turn, async () => {
      await turn.takeAnswers(accepted);
      await answerer.resume(turn, question, accepted);
    });
  }

  /** Runs a turn to its end, or until it waits for the user. */
  async function play(turn: Turn, work: () => Promise<void>): Promise<void> {
    try {
      await work();
      if (turn.isWaiting) return;
      await turn.finish();
    } catch (error) {
      if (ending.signal.aborted) return;
      if (!(error instanceof TurnFailure)) console.error(error);
      await turn.fail(error instanceof TurnFailure ? error : new TurnFailure('The agent failed.'));
    }
    nameConversation(stage, turn.conversation);
    await lookBack(stage, answerer, turn);
  }

  /** The conversation's own model, else that of its newest answer, while they are offered. */
  async function chooseModel({ _id, model }: Conversation): Promise<string> {
    const answers = store.list(
      'conversationMessages',
      (message) => message.conversationId === _id && message.status === 'complete'
    );
    const offered = (await answerer.listModels()).map(({ id }) => id);
    return [model, answers.at(-1)?.model].find((id) => id && offered.includes(id)) ?? offered[0];
  }

  /** A conversation that keeps to a model which is gone could not be gone on with. */
  async function forgetLostModels(): Promise<void> {
    const offered = (await answerer.listModels()).map(({ id }) => id);
    if (ending.signal.aborted) return;
    store.transact(() => {
      for (const { _id, model } of store.list('conversations'))
        if (model && !offered.includes(model)) store.patch('conversations', _id, { model: undefined });
    });
  }

  function lastAnswer(conversationId: Id): ConversationMessage | undefined {
    return store
      .list(
        'conversationMessages',
        (row) => row.conversationId === conversationId && row.role === 'assistant'
      )
      .at(-1);
  }

  /** A new question means that the ones still waiting won't be answered. */
  function abandonQuestions(conversationId: Id): void {
    for (const { _id } of store.list(
      'conversationMessages',
      (row) => row.conversationId === conversationId && row.status === 'awaiting_user'
    ))
      store.patch('conversationMessages', _id, { status: 'complete' });
  }

  /** Closes what was under way when the services were last ended. */
  function tidyUp(): void {
    store.transact(() => {
      const snapshots = store.list('streamSnapshots');
      for (const { _id } of snapshots) store.delete('streamSnapshots', _id);
      for (const { _id, conversationId } of store.list(
        'conversationMessages',
        (row) => row.status === 'pending' || row.status === 'resuming'
      )) {
        const errorMessage = 'The agent was restarted before it had finished.';
        // What it had said by then, people have read.
        const { content, blocks } = snapshots.find(({ messageId }) => messageId === _id) ?? {};
        const said = blocks && { content, blocks };
        store.patch('conversationMessages', _id, { ...said, status: 'error', errorMessage });
        store.patch('conversations', conversationId, {
          lastAssistantStatus: 'error',
          lastFinishedAt: clock()
        });
      }
      for (const { _id } of store.list('conversations')) writeRecap(stage, _id);
    });
  }

  return {
    async start() {
      answerer = await createAnswerer(stage);
      tidyUp();
      void forgetLostModels();
      listening = await listen(context.ports.agent, {
        request: (_, response) => void response.writeHead(426).end('This service speaks WebSocket at /ws.'),
        upgrade(request, socket, head) {
          if (!/^\/ws(\?|$)/.test(request.url ?? '')) return void socket.destroy();
          sockets.handleUpgrade(request, socket, head, connect);
        }
      });
      context.ports.agent = listening.port;
    },
    async stop() {
      ending.abort();
      for (const socket of sockets.clients) socket.terminate();
      await listening?.close();
    }
  };
}

async function createAnswerer(stage: Stage): Promise<Answerer> {
  if (stage.providers.length === 0) return createRuleAnswerer(stage);
  // Loading the providers' clients takes a while, so only who uses them does.
  const { createModelAnswerer } = await import('./model/index.ts');
  return createModelAnswerer(stage, stage.providers);
}

function readFrame(text: string): Frame | null {
  try {
    const frame = JSON.parse(text) as Frame | null;
    return typeof frame?.type === 'string' ? frame : null;
  } catch {
    return null;
  }
}
