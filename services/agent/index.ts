import type { WebSocket } from 'ws';
import { WebSocketServer } from 'ws';
import type { AgentOrigin } from '@halcyr/shared/messages';
import type { Conversation, ConversationMessage, Id } from '../documents.ts';
import type { Service, ServiceContext } from '../index.ts';
import { listen, type Listening } from '../listen.ts';
import { nameConversation, planRecap, writeRecap } from './afterwards.ts';
import { answerMessage } from './answer.ts';
import { createLink, type Frame, type Link } from './link.ts';
import { DEFAULT_MODEL, listModels } from './models.ts';
import { acceptAnswers, reasonToReject, waitingCall } from './questions.ts';
import { findScene } from './scenes.ts';
import { Turn, TurnFailure, type Stage } from './turn.ts';

const LARGEST_FRAME = 1024 * 1024;

/** Answers questions over the desktop's socket, without a language model behind it. */
export function createAgentBackend(context: ServiceContext): Service {
  const { store, switches, tokens, clock } = context;
  const links = new Set<Link>();
  const ending = new AbortController();
  const sockets = new WebSocketServer({ noServer: true, maxPayload: LARGEST_FRAME });
  let listening: Listening | null = null;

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
          ? { type: 'auth:ok', userId: link.user._id }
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
          models: listModels(clock()),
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
    const model = modelOf(conversation);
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
    const scene = findScene(switches.agent.nextScene ?? content);
    switches.agent.nextScene = null;
    const turn = await Turn.begin(stage, link, question, model);
    await play(turn, () => (scene ? scene(turn, stage) : answerMessage(turn, store, content)));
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
    const [first, ...others] = accepted.answers.map(({ selected, other }) => [
      ...selected,
      ...(other ? [other] : [])
    ]);
    await play(turn, async () => {
      await turn.takeAnswers(accepted);
      for (const choice of first)
        await answerMessage(turn, store, [question, choice, ...others.flat()].join(' '));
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
    planRecap(stage, turn.conversation._id, turn.messageId);
  }

  function modelOf({ _id, model }: Conversation): string {
    const answers = store.list(
      'conversationMessages',
      (message) => message.conversationId === _id && message.status === 'complete'
    );
    return model || answers.at(-1)?.model || DEFAULT_MODEL;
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
      for (const { _id } of store.list('streamSnapshots')) store.delete('streamSnapshots', _id);
      for (const { _id, conversationId } of store.list(
        'conversationMessages',
        (row) => row.status === 'pending' || row.status === 'resuming'
      )) {
        const errorMessage = 'The agent was restarted before it had finished.';
        store.patch('conversationMessages', _id, { status: 'error', errorMessage });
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
      tidyUp();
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

function readFrame(text: string): Frame | null {
  try {
    const frame = JSON.parse(text) as Frame | null;
    return typeof frame?.type === 'string' ? frame : null;
  } catch {
    return null;
  }
}
