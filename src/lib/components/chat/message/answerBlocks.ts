import type { MessageBlock } from '$lib/types/chat';

/** Which result belongs to which call. */
export interface ToolPairs {
  /** The latest result of a call; nothing while it runs. */
  resultOf(call: MessageBlock): MessageBlock | undefined;
  /** Whether a result is shown with its call, and not in a place of its own. */
  isPaired(result: MessageBlock): boolean;
}

export function pairToolBlocks(blocks: MessageBlock[]): ToolPairs {
  const results = new Map<string, MessageBlock>();
  const calls = new Set<string>();
  for (const block of blocks) {
    if (!block.toolCallId) continue;
    if (block.type === 'tool_result') results.set(block.toolCallId, block);
    if (block.type === 'tool_use') calls.add(block.toolCallId);
  }
  return {
    resultOf: ({ toolCallId }) => results.get(toolCallId ?? ''),
    isPaired: ({ toolCallId }) => calls.has(toolCallId ?? '')
  };
}
