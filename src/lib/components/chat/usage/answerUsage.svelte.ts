import { auth } from '$lib/auth/auth';
import { getConversationPaneActivity } from '$lib/chat/paneActivity';
import { getUserContext } from '$lib/contexts/user';
import { analyzeCallUsage, callModelLabel, type CallUsageEntry } from '$lib/helpers/llmCallUsage';
import { getChatState } from '$lib/stores/chatStore';
import { isFinal, type ChatMessage, type MessageBlock } from '$lib/types/chat';
import { UsageWatch } from './usageWatch.svelte';

export interface WatchedAnswer {
  message: ChatMessage;
  blocks: MessageBlock[];
  streaming: boolean;
  sharedExtracts: boolean;
  organizationId?: string;
}

/** How a block takes part in showing the usage. */
export interface BlockUsage {
  entry: CallUsageEntry;
  modelLabel: string | null;
  /** The call's chip stands here. */
  hasChip: boolean;
  isActive: boolean;
}

/** Null for a message that has no records, or none that could be asked for here. */
function recordedId({ message, streaming, sharedExtracts, organizationId }: WatchedAnswer): string | null {
  const { _id, nonce, conversationId, role, status } = message;
  const isStored = Boolean(_id && conversationId) && _id !== nonce && isFinal(status);
  return role === 'assistant' && isStored && !streaming && !sharedExtracts && organizationId ? _id : null;
}

/**
 * What the model calls of an answer used, for staff who look at it. For everybody else `watch` is null, and nothing
 * is asked for.
 */
export function createAnswerUsage(answer: () => WatchedAnswer) {
  const user = getUserContext();
  const pane = getConversationPaneActivity();

  const messageId = $derived.by(() => {
    if (!user?.usageDiagnosticsStaff || !pane.active || !auth.user?.id) return null;
    return recordedId(answer());
  });
  /** Whoever comes to another answer, organization or account begins anew. */
  const scope = $derived(
    messageId && [auth.user?.id, auth.organization?.id, answer().organizationId, messageId].join('|')
  );
  const watch = $derived(scope ? new UsageWatch() : null);

  const analysis = $derived.by(() => {
    const calls = watch?.isWanted && watch.calls;
    if (!calls || calls.error || calls.status !== 'Exhausted') return null;
    const { blocks, message } = answer();
    return analyzeCallUsage({
      rows: calls.results,
      blocks,
      upCount: message.metadata?.upCount,
      pagesComplete: true
    });
  });
  const activeCall = $derived.by(() => {
    if (!analysis || !watch) return null;
    const callOf = (block: number | null) => (block === null ? undefined : analysis.callByBlock.get(block));
    return callOf(watch.pointedBlock) ?? callOf(watch.focusedBlock) ?? watch.openCall;
  });

  return {
    get watch() {
      return watch;
    },
    get messageId() {
      return messageId;
    },
    get expectedCalls() {
      return analysis?.totals.expectedCalls ?? 0;
    },
    /** For the element around a block. Texts hold nothing else that the keyboard could get to. */
    host(block: MessageBlock, index: number) {
      if (!watch) return {};
      const isStop = block.type === 'text' && block.text.trim() !== '';
      return { role: 'group', ...(isStop && { tabindex: 0 }), ...watch.listeners(index) } as const;
    },
    of(index: number): BlockUsage | null {
      const callNumber = analysis?.callByBlock.get(index);
      const entry = analysis?.entries.find((each) => each.callNumber === callNumber);
      if (!entry) return null;
      return {
        entry,
        modelLabel: callModelLabel(entry.call, (model) => getChatState().getModelDisplayName(model)),
        hasChip: analysis?.anchorByBlock.get(index) === callNumber,
        isActive: activeCall === callNumber
      };
    }
  };
}
