import type { ModelMessage, ToolResultPart } from 'ai';
import type { ConversationMessage } from '../../documents.ts';
import { tellTool } from './tools.ts';

/** Answers that are told with their tool calls; of older ones the words must do. */
const TOLD_WHOLE = 3;
const LONGEST_OLD_RESULT = 6000;
const MOST_MESSAGES = 40;

const tellResult = (toolCallId: string, toolName: string, value: string): ToolResultPart => ({
  type: 'tool-result',
  toolCallId,
  toolName,
  output: { type: 'text', value }
});

/** Results for the calls of a model's message. */
export const toolMessage = (
  results: { toolCallId: string; toolName: string; value: string }[]
): ModelMessage => ({
  role: 'tool',
  content: results.map(({ toolCallId, toolName, value }) => tellResult(toolCallId, toolName, value))
});

/** What was asked and answered before, from the stored rows, oldest first. */
export function retell(rows: ConversationMessage[]): ModelMessage[] {
  const latest = rows.slice(-MOST_MESSAGES);
  // No provider takes a conversation that begins with an answer.
  const recent = latest.slice(latest.findIndex(({ role }) => role === 'user'));
  const whole = new Set(recent.filter(({ role }) => role === 'assistant').slice(-TOLD_WHOLE));
  return recent.flatMap((row): ModelMessage[] => {
    if (row.role === 'user') return [{ role: 'user', content: row.content }];
    if (whole.has(row)) return retellAnswer(row);
    return row.content ? [{ role: 'assistant', content: row.content }] : [];
  });
}

function retellAnswer({ blocks = [] }: ConversationMessage): ModelMessage[] {
  const results = new Map(
    blocks.filter(({ type }) => type === 'tool_result').map((block) => [block.toolCallId, block.text])
  );
  const messages: ModelMessage[] = [];
  const words: string[] = [];
  // Words and the call after them are one message: Google refuses a call that follows another of the model's.
  const takeWords = () =>
    words.length > 0 ? [{ type: 'text' as const, text: words.splice(0).join('\n\n') }] : [];
  for (const { type, text, toolCallId = '', toolName = '' } of blocks) {
    if (type === 'text' && text.trim()) words.push(text);
    const result = results.get(toolCallId);
    // A call without its result is refused by every provider.
    if (type !== 'tool_use' || result === undefined) continue;
    const input = JSON.parse(text) as object;
    const name = toolName === 'run_code' ? 'show_figures' : toolName;
    messages.push(
      {
        role: 'assistant',
        content: [...takeWords(), { type: 'tool-call', toolCallId, toolName: name, input }]
      },
      toolMessage([
        { toolCallId, toolName: name, value: tellTool(toolName, JSON.parse(result), '', LONGEST_OLD_RESULT) }
      ])
    );
  }
  if (words.length > 0) messages.push({ role: 'assistant', content: takeWords() });
  return messages;
}
