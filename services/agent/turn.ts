import { randomUUID } from 'node:crypto';
import { setImmediate as nextTick, setTimeout as delay } from 'node:timers/promises';
import type { MessageBlock, MessageStatus, StoredMetadata } from '@halcyr/shared/messages';
import type { Conversation, ConversationMessage, Id } from '../documents.ts';
import type { ServiceContext } from '../service.ts';
import { inventCalls } from './invented.ts';
import type { Frame, Link } from './link.ts';
import { sumUp, type ModelCall } from './usage.ts';

/** Between two words of an answer that streams at reading speed. */
const WORD_DELAY = 22;
const PROGRESS_INTERVAL = 250;

export interface Stage extends ServiceContext {
  /** Sends an event to every socket that follows the conversation. */
  tell(conversationId: Id, frame: Frame): Promise<void>;
  /** Aborted when the service stops: nothing is written afterwards. */
  signal: AbortSignal;
}

export class TurnFailure extends Error {
  constructor(
    message: string,
    readonly code?: string
  ) {
    super(message);
  }
}

/** One answer while it is written: what it says streams to the windows and is kept in the store. */
export class Turn {
  followUps: StoredMetadata['followUps'];
  thinkingEffort: StoredMetadata['thinkingEffort'];
  /** What the models were asked for it; null where no model was. */
  calls: ModelCall[] | null = null;
  /** The turn has ended for now: the user's answers bring a new one. */
  isWaiting = false;
  private readonly blocks: MessageBlock[];
  private readonly startedAt: number;
  private progressAt = 0;

  private constructor(
    private readonly stage: Stage,
    private readonly link: Link,
    private readonly row: ConversationMessage,
    private readonly requestNonce: string,
    private snapshotId: Id | null
  ) {
    this.blocks = [...(row.blocks ?? [])];
    this.startedAt = stage.clock();
  }

  static async begin(stage: Stage, link: Link, question: ConversationMessage, model: string): Promise<Turn> {
    const { store } = stage;
    const nonce = randomUUID();
    const requestNonce = question.nonce;
    const { conversationId } = question;
    const [row] = await Promise.all([
      beforeRow(stage, conversationId, 'pending').then(() =>
        store.transact(() => {
          noteStatus(stage, conversationId, 'pending');
          return store.insert('conversationMessages', {
            conversationId,
            role: 'assistant',
            content: '',
            nonce,
            status: 'pending',
            blocks: [],
            model,
            metadata: { requestMessageId: question._id }
          });
        })
      ),
      stage.tell(conversationId, { type: 'assistant_start', requestNonce, nonce, model })
    ]);
    const progress = { conversationId, messageId: row._id, content: '', blocks: [] };
    return new Turn(stage, link, row, requestNonce, store.insert('streamSnapshots', progress)._id);
  }

  /** Takes up an answer that waited for the user: at once, so that a second submission finds it taken. */
  static resume(stage: Stage, link: Link, row: ConversationMessage): Turn {
    const { store } = stage;
    const question = store.get('conversationMessages', row.metadata?.requestMessageId ?? '');
    store.transact(() => {
      store.patch('conversationMessages', row._id, { status: 'resuming' });
      noteStatus(stage, row.conversationId, 'resuming');
    });
    return new Turn(stage, link, row, question?.nonce ?? '', null);
  }

  /** Gives the waiting question its answers. */
  async takeAnswers(answers: object): Promise<void> {
    await this.tell({ type: 'assistant_resumed', model: this.row.model });
    const { toolCallId, toolName } = this.blocks.at(-1)!;
    await this.completeTool(toolCallId!, toolName!, answers);
  }

  get conversation(): Conversation {
    return this.stage.store.get('conversations', this.row.conversationId)!;
  }

  get messageId(): Id {
    return this.row._id;
  }

  get model(): string {
    return this.row.model ?? '';
  }

  /** Its words alone. */
  get text(): string {
    return this.progress().content;
  }

  /** What has been said and done so far. */
  get said(): readonly MessageBlock[] {
    return this.blocks;
  }

  /** At reading speed. */
  async say(markdown: string): Promise<void> {
    const add = await this.open('text');
    for (const word of markdown.match(/\s*\S+\s*$|\s*\S+/g) ?? []) {
      await this.pause(1);
      await add(word);
    }
  }

  async think(markdown: string): Promise<void> {
    await (
      await this.open('thinking')
    )(markdown);
  }

  /** Begins a paragraph or a piece of reasoning, and gives what adds to it. */
  async open(type: 'text' | 'thinking'): Promise<(delta: string) => Promise<void>> {
    const blockIndex = this.blocks.push({ type, text: '' }) - 1;
    await this.tell({ type: 'assistant_block_start', blockIndex, blockType: type });
    await this.write({});
    return async (delta) => {
      this.blocks[blockIndex] = { type, text: this.blocks[blockIndex].text + delta };
      await this.tell({ type: 'assistant_block_delta', blockIndex, delta });
      this.keepProgress();
    };
  }

  /** Has the desktop run one of its database tools. A failure comes as {`error`}. */
  async callDesktop<Result extends object>(
    toolName: 'get_database_info' | 'read' | 'extract',
    input: object
  ): Promise<Result | { error: string }> {
    const toolCallId = await this.startTool(toolName, input);
    const conversationId = this.row.conversationId;
    const result = await this.link.callTool({ toolCallId, toolName, conversationId, input });
    await this.completeTool(toolCallId, toolName, result);
    return result as Result | { error: string };
  }

  /** Shows a tool that runs on the agent's own side. */
  async showTool(toolName: string, input: object, result: object): Promise<void> {
    const toolCallId = await this.startTool(toolName, input);
    await this.pause(20);
    await this.completeTool(toolCallId, toolName, result);
  }

  /** Shows the questions; the turn rests until they are answered. */
  async askUser(questions: object[]): Promise<void> {
    const questionsJson = JSON.stringify({ questions });
    const toolCallId = await this.startTool('ask_user', { questions });
    this.isWaiting = true;
    await this.write({ status: 'awaiting_user' });
    await this.tell({
      type: 'assistant_awaiting_input',
      toolCallId,
      questionsJson,
      blockCount: this.blocks.length
    });
  }

  async finish(): Promise<void> {
    const { store, clock, switches } = this.stage;
    const { messageId } = this;
    const invented = switches.agent.inventsModels ? inventCalls(this.blocks, this.model) : [];
    const calls = this.calls ?? invented;
    const metadata: StoredMetadata = {
      ...this.row.metadata,
      ...sumUp(calls, this.model, this.row.nonce),
      ...(this.thinkingEffort && { thinkingEffort: this.thinkingEffort }),
      secondsToComplete: Math.round((clock() - this.startedAt) / 1000),
      ...(this.followUps?.length && { followUps: this.followUps })
    };
    await Promise.all([
      this.write({ status: 'complete', metadata }, () => {
        for (const call of calls) store.insert('llmMessageCalls', { messageId, ...call });
      }),
      this.tell({ type: 'assistant_complete', metadata })
    ]);
  }

  /** Adds to a finished answer what was found out about it, and what that took: the last of the calls. */
  amend(followUps: StoredMetadata['followUps']): void {
    const { store } = this.stage;
    const { messageId } = this;
    const { metadata } = store.get('conversationMessages', messageId)!;
    store.transact(() => {
      store.insert('llmMessageCalls', { messageId, ...this.calls!.at(-1)! });
      store.patch('conversationMessages', messageId, {
        metadata: {
          ...metadata,
          ...sumUp(this.calls!, this.model, this.row.nonce),
          ...(followUps?.length && { followUps })
        }
      });
    });
  }

  async fail({ message, code }: TurnFailure): Promise<void> {
    await Promise.all([
      this.write({ status: 'error', errorMessage: message, ...(code && { errorCode: code }) }),
      this.tell({ type: 'assistant_error', error: message, ...(code && { code }) })
    ]);
  }

  private async startTool(toolName: string, input: object): Promise<string> {
    // No longer than every provider takes it when it is told of the call again.
    const toolCallId = `call_${randomUUID().replaceAll('-', '')}`;
    this.blocks.push({ type: 'tool_use', text: JSON.stringify(input), toolCallId, toolName });
    await this.tell({ type: 'tool_call_start', toolCallId, toolName });
    await this.write({});
    await this.tell({ type: 'tool_call_executing', toolCallId, toolName });
    return toolCallId;
  }

  private async completeTool(toolCallId: string, toolName: string, result: object): Promise<void> {
    const resultText = JSON.stringify(result);
    this.blocks.push({ type: 'tool_result', text: resultText, toolCallId, toolName });
    await this.tell({ type: 'tool_call_complete', toolCallId, toolName, resultText });
    await this.write({});
  }

  private async pause(words: number): Promise<void> {
    this.stage.signal.throwIfAborted();
    await (this.stage.switches.agent.fullSpeed ? nextTick() : delay(words * WORD_DELAY));
  }

  private tell(frame: Frame): Promise<void> {
    const { conversationId, nonce } = this.row;
    return this.stage.tell(conversationId, {
      ...frame,
      conversationId,
      nonce,
      requestNonce: this.requestNonce
    });
  }

  /** Brings the stored row up to what has been said. With a new status, the snapshot has done its service. */
  private async write(fields: Partial<ConversationMessage>, alongside?: () => void): Promise<void> {
    const { store, signal } = this.stage;
    const { _id, conversationId } = this.row;
    if (fields.status) await beforeRow(this.stage, conversationId, fields.status);
    signal.throwIfAborted();
    store.transact(() => {
      store.patch('conversationMessages', _id, { ...this.progress(), ...fields });
      if (fields.status) {
        noteStatus(this.stage, conversationId, fields.status);
        if (this.snapshotId) store.delete('streamSnapshots', this.snapshotId);
        this.snapshotId = null;
      } else if (this.snapshotId) store.patch('streamSnapshots', this.snapshotId, this.progress());
      alongside?.();
    });
  }

  private keepProgress(): void {
    const { store, clock, signal } = this.stage;
    signal.throwIfAborted();
    if (clock() - this.progressAt < PROGRESS_INTERVAL) return;
    this.progressAt = clock();
    if (this.snapshotId) store.patch('streamSnapshots', this.snapshotId, this.progress());
    else store.patch('conversationMessages', this.row._id, this.progress());
  }

  private progress(): { content: string; blocks: MessageBlock[] } {
    const texts = this.blocks.filter((block) => block.type === 'text').map((block) => block.text);
    return { content: texts.join('\n\n'), blocks: [...this.blocks] };
  }
}

/** A test may hold back a change of an answer's row as it can a frame. */
async function beforeRow(
  { switches, signal }: Stage,
  conversationId: Id,
  status: MessageStatus
): Promise<void> {
  await switches.agent.beforeFrame?.({ type: 'row', conversationId, status });
  signal.throwIfAborted();
}

function noteStatus({ store, clock }: Stage, conversationId: Id, status: MessageStatus): void {
  const isOver = status === 'complete' || status === 'error';
  store.patch('conversations', conversationId, {
    lastAssistantStatus: status,
    lastActivityAt: clock(),
    ...(isOver && { lastFinishedAt: clock() })
  });
}
