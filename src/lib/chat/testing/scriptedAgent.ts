import type { ChatMessage, MessageBlock } from '$lib/types/chat';
import type { StoredConversation } from './openWindow';

export const QUESTIONS = [
  {
    question: 'Which year?',
    header: 'Year',
    multiSelect: false,
    options: [
      { label: '2024', description: '' },
      { label: '2025', description: '' }
    ]
  }
];

/**
 * The backend's side of one conversation. What it does lands in two queues, the events of the link and the states of
 * the stored conversation, each of which reaches the window in order but at its own pace.
 */
export function createScriptedAgent(conversationId: string) {
  const events: [channel: string, payload: Record<string, unknown>][] = [];
  const states: StoredConversation[] = [];
  const rows: ChatMessage[] = [];
  let answer: ChatMessage;
  let blocks: MessageBlock[] = [];
  let isFirstStretch = true;
  let turns = 0;

  const tell = (channel: string, payload: object = {}) =>
    events.push([channel, { conversationId, nonce: answer.nonce, ...payload }]);

  /** The row learns of finished blocks only, the snapshot (later the row) of every word. */
  function store(status?: ChatMessage['status'], isProgress = false): void {
    const content = blocks.map(({ type, text }) => (type === 'text' ? text : '')).join('');
    const progress = { content, blocks: blocks.map((block) => ({ ...block })) };
    if (status) answer.status = status;
    if (!isProgress || !isFirstStretch) Object.assign(answer, progress);
    const snapshot =
      isFirstStretch && answer.status === 'pending' ? { messageId: answer._id, ...progress } : null;
    states.push({ rows: rows.map((row) => ({ ...row })), snapshot });
  }

  function say(type: 'text' | 'thinking', text: string): void {
    const blockIndex = blocks.push({ type, text: '' }) - 1;
    tell('ai:block-start', { blockIndex, blockType: type });
    store();
    for (const delta of text.match(/\S+\s*/g)!) {
      blocks[blockIndex].text += delta;
      tell('ai:block-delta', { blockIndex, delta });
      store(undefined, true);
    }
  }

  function startTool(toolName: string, text: string): string {
    const toolCallId = `call-${turns}-${blocks.length}`;
    blocks.push({ type: 'tool_use', text, toolCallId, toolName });
    tell('ai:tool-start', { toolCallId, toolName });
    store();
    return toolCallId;
  }

  function completeTool(toolCallId: string, toolName: string, text: string): void {
    blocks.push({ type: 'tool_result', text, toolCallId, toolName });
    tell('ai:tool-complete', { toolCallId, toolName, resultText: text });
    store();
  }

  return {
    events,
    states,
    /** The blocks of the answer as they truly are. */
    get blocks() {
      return blocks;
    },
    takeQuestion({ content, nonce }: { content: string; nonce: string }): void {
      turns++;
      blocks = [];
      isFirstStretch = true;
      const question = { _id: `question-${turns}`, _creationTime: turns, conversationId, content, nonce };
      rows.push({ ...question, role: 'user' });
      states.push({ rows: rows.map((row) => ({ ...row })) });
      answer = {
        _id: `answer-${turns}`,
        _creationTime: turns,
        conversationId,
        role: 'assistant',
        content: '',
        nonce: `assistant-${turns}`,
        model: 'openai-gpt-5.5',
        metadata: { requestMessageId: question._id }
      };
      rows.push(answer);
      tell('ai:start', { requestNonce: nonce, model: answer.model });
      store('pending');
    },
    say,
    useTool(toolName: string): void {
      completeTool(startTool(toolName, '{}'), toolName, '{"ok":true}');
    },
    ask(): void {
      const questionsJson = JSON.stringify({ questions: QUESTIONS });
      const toolCallId = startTool('ask_user', questionsJson);
      tell('ai:awaiting-input', { toolCallId, questionsJson });
      isFirstStretch = false;
      store('awaiting_user');
    },
    takeAnswer({ toolCallId, submissionNonce }: { toolCallId: string; submissionNonce: string }): void {
      store('resuming');
      tell('ai:answer-accepted', { submissionNonce });
      tell('ai:resumed', { model: answer.model });
      completeTool(toolCallId, 'ask_user', '{"answers":[{"header":"Year","selected":["2025"]}]}');
    },
    finish(): void {
      tell('ai:done', { metadata: {} });
      store('complete');
    }
  };
}
