import type { Connection, ConnectionList, Conversation } from '@halcyr/shared/dataService';
import type { ConvexClient } from 'convex/browser';
import type { HostBridge } from '$bridge/channels';
import type { PrimeRequest, Unsubscribe } from '$bridge/types';
import { api } from '$lib/data/convex/api';
import type { CapabilityStore } from '$lib/data/environmentConnections';
import { errorMessage } from '$lib/utils/errorMessage';
import { primeConversation, primeInputsFor } from './primeConversation';

export interface PrimeBridgeOptions {
  client: Pick<ConvexClient, 'action' | 'query'>;
  capabilities: CapabilityStore & { readonly firstLoad: Promise<void> };
  host: Pick<HostBridge, 'connections' | 'mcp'>;
  /** Who is signed in, and for which organization. */
  account(): { userId: string | undefined; organizationId: string | undefined };
}

/**
 * Primes a conversation whenever the host asks for it. A request that another user or organization has overtaken
 * gets no answer. Ends with the returned function.
 */
export function answerPrimeRequests({
  client,
  capabilities,
  host,
  account
}: PrimeBridgeOptions): Unsubscribe {
  let isMounted = true;
  /** The host repeats a request until it is answered. */
  const heard = new Set<string>();

  async function prime(request: PrimeRequest, isCurrent: () => boolean): Promise<number> {
    const { requestId, conversationId, clerkOrgId } = request;
    const conversation: Conversation | null = await client.query(api.conversations.get, {
      id: conversationId
    });
    if (!isCurrent()) return 0;
    if (!conversation) throw new Error('conversation_not_found');
    const { connectionListId, organizationId } = conversation;
    const [environment, organizationConnections]: [ConnectionList | null, Connection[]] = await Promise.all([
      client.query(api.connectionLists.get, { id: connectionListId }),
      client.query(api.connections.list, { organizationId })
    ]);
    // Sooner, a driver that is there would count as missing, and the screens would overtake this attempt.
    await capabilities.firstLoad;
    if (!isCurrent()) return 0;
    if (!environment) throw new Error('environment_not_found');
    const inputs = primeInputsFor(conversation, environment, organizationConnections, capabilities, 'mcp');
    if (inputs.missingReason) throw new Error(`local_driver_unavailable: ${inputs.missingReason}`);
    return primeConversation(
      client,
      clerkOrgId,
      conversationId,
      inputs.connections,
      { ...inputs.context, requestId, isCurrent },
      host.connections
    );
  }

  async function answer(request: PrimeRequest): Promise<void> {
    const { requestId } = request;
    if (heard.has(requestId)) return;
    heard.add(requestId);
    const asked = account();
    const isCurrent = () => {
      const { userId, organizationId } = account();
      return isMounted && userId === asked.userId && organizationId === asked.organizationId;
    };
    const outcome = await prime(request, isCurrent).then(
      (count) => ({ ok: true, count }),
      (error) => ({ ok: false, error: errorMessage(error) })
    );
    if (isCurrent()) await host.mcp.primeDone({ requestId, ...outcome });
  }

  const unsubscribe = host.mcp.onPrimeRequest((request) => void answer(request));
  return () => {
    isMounted = false;
    unsubscribe();
  };
}
