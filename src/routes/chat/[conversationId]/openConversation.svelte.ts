import { auth } from '$lib/auth/auth';
import {
  isLiveEntryStored,
  mergeConversationMessages,
  needsStreamSnapshot,
  ofConversation
} from '$lib/chat/conversationMessages';
import { conversationPresentation } from '$lib/chat/conversationPresentation';
import type { ConversationWorkspace } from '$lib/chat/conversationWorkspace.svelte';
import { useConnectionCapabilities } from '$lib/connections/capabilities';
import { primeConversation, primeInputsFor } from '$lib/connections/primeConversation';
import { isConvexAccessDenied } from '$lib/data/convex/errors';
import * as connectionLists from '$lib/data/convex/frontend/connectionLists';
import * as connections from '$lib/data/convex/frontend/connections';
import * as conversationMessages from '$lib/data/convex/frontend/conversationMessages';
import * as conversations from '$lib/data/convex/frontend/conversations';
import * as streamSnapshots from '$lib/data/convex/frontend/conversationStreamSnapshots';
import { getConvexClientContext } from '$lib/data/convex/frontend/setup';
import { orgLookupQuery } from '$lib/data/orgLookup';
import { desktopBridge } from '$lib/desktopBridge';
import { clearConfirmedOptimisticMessages, clearSettledStream, getChatState } from '$lib/stores/chatStore';
import { isFinal, type ChatMessage } from '$lib/types/chat';

/**
 * The conversation on screen: follows its stored and its running messages, and has the host keep its databases ready.
 * Belongs into a component's set-up.
 */
export function openConversation(id: () => string, workspace: ConversationWorkspace) {
  const client = getConvexClientContext();
  const capabilities = useConnectionCapabilities();
  const activeOrganization = orgLookupQuery();

  const document = conversations.getQuery(id);
  const environment = connectionLists.getQuery(() => document.data?.connectionListId);
  const organizationConnections = connections.listQuery(() => document.data ?? undefined);
  // Once the preloader has subscribed to them, they are here at once.
  const stored = conversationMessages.listQuery(() =>
    workspace.isWarmed(id()) && !workspace.isRejected(id()) ? id() : null
  );

  const chat = $derived(getChatState(id()));
  const live = $derived(chat.streamingAssistant);
  const conversation = $derived(document.data?._id === id() ? document.data : null);
  const rows = $derived(stored.data && ofConversation(id(), stored.data));
  const snapshot = streamSnapshots.getForConversationQuery(() =>
    needsStreamSnapshot({ stored: rows ?? [], finished: chat.finishedAnswers, live }) ? id() : null
  );
  const messages = $derived(
    mergeConversationMessages({
      conversationId: id(),
      stored: rows ?? [],
      snapshot: snapshot.data,
      optimistic: chat.optimisticMessages,
      finished: chat.finishedAnswers,
      live
    })
  );
  const { kind: presentation } = $derived(
    conversationPresentation({
      conversationReady: document.data !== undefined,
      conversationAvailable: conversation !== null,
      conversationError: document.error,
      messagesReady: rows !== undefined,
      messagesError: stored.error,
      hasContent: messages.length > 0
    })
  );
  const primeInputs = $derived(
    conversation && environment.data && organizationConnections.data
      ? primeInputsFor(conversation, environment.data, organizationConnections.data, capabilities, 'ui')
      : null
  );

  $effect(() => {
    const { epoch } = workspace;
    if (document.data === null || isConvexAccessDenied(document.error)) workspace.reject(id(), epoch);
    else if (conversation) workspace.authorize(id(), epoch);
  });

  $effect(() => {
    const clerkOrgId = auth.organization?.id;
    if (!primeInputs || !clerkOrgId) return;
    // Until the page is left for the organization just chosen, whose key opens none of these connections.
    if (activeOrganization.data?.organizationId !== conversation?.organizationId) return;
    // Another user's or organization's connections are another matter.
    void workspace.epoch;
    const conversationId = id();
    if (primeInputs.missingReason) {
      desktopBridge.connections.clearConversation({ conversationId }).catch(() => {});
      return;
    }
    let isCurrent = true;
    const context = { ...primeInputs.context, isCurrent: () => isCurrent };
    primeConversation(client, clerkOrgId, conversationId, primeInputs.connections, context).catch((error) =>
      console.error('[chat][prime] preparation failed:', error)
    );
    return () => void (isCurrent = false);
  });

  $effect(() => clearConfirmedOptimisticMessages(id(), rows ?? []));

  $effect(() => {
    if (live && isFinal(live.status) && isLiveEntryStored(rows ?? [], live))
      clearSettledStream(id(), live.nonce);
  });

  $effect(() => (rows ? workspace.sessions.activate(id(), workspace.epoch, rows) : undefined));

  return {
    /** Null until it is known, and when it isn't the user's to see. */
    get conversation() {
      return conversation;
    },
    /** Oldest first; absent until they have been read. */
    get stored(): ChatMessage[] | undefined {
      return rows;
    },
    /** What is shown: the stored messages and those that aren't stored yet. */
    get messages() {
      return messages;
    },
    get presentation() {
      return presentation;
    },
    /** Nothing is on its way in it. */
    get isQuiet() {
      return (
        !chat.streaming &&
        !live &&
        chat.finishedAnswers.length === 0 &&
        chat.optimisticMessages.length === 0 &&
        messages.every(({ status = 'complete' }) => isFinal(status))
      );
    },
    /** Which driver this computer lacks for one of its databases, or null; also while it is being looked for. */
    get missingReason() {
      return (capabilities.loaded && primeInputs?.missingReason) || null;
    }
  };
}

export type OpenConversation = ReturnType<typeof openConversation>;
