import type { ConvexClient } from 'convex/browser';
import { waitForConnectorJob } from '$lib/connections/connectorJobs';
import { api } from '$lib/data/convex/api';
import { assignLineage } from '$lib/data/convex/frontend/extracts';
import { desktopBridge } from '$lib/desktopBridge';
import { isRecord, parseJsonOrNull } from '$lib/utils/json';

/** A connector worker may have a long query to run. */
export const REFRESH_CONNECTOR_TIMEOUT_MS = 15 * 60_000;

/** What an extract was asked with, as far as a refresh reads it. */
export interface RefreshableInput extends Record<string, unknown> {
  connectionId: string;
}

export const isRefreshableInput = (value: unknown): value is RefreshableInput =>
  isRecord(value) && typeof value.connectionId === 'string' && value.connectionId !== '';

export interface Refresh {
  client: Pick<ConvexClient, 'mutation' | 'onUpdate'>;
  conversationId: string;
  /** The first version. */
  rootExtractId: string;
  input: RefreshableInput;
}

/** Asks an extract's query anew; whether there is a new version. Never rejects. */
export async function refreshExtract(refresh: Refresh): Promise<boolean> {
  const { conversationId, rootExtractId, input } = refresh;
  try {
    const answer = await desktopBridge.extracts.refresh({ conversationId, rootExtractId, input });
    if (answer.ok || answer.error !== 'connection_not_primed') return answer.ok;
    return await refreshByWorker(refresh);
  } catch {
    return false;
  }
}

/** For a connection that this computer can't reach. */
async function refreshByWorker({ client, conversationId, rootExtractId, input }: Refresh): Promise<boolean> {
  const __meta = { conversationId, toolCallId: `refresh-${crypto.randomUUID()}` };
  const jobId = await client.mutation(api.connectorJobs.enqueue, {
    connectionId: input.connectionId,
    kind: 'extract',
    input: JSON.stringify({ ...input, __meta })
  });
  const job = await waitForConnectorJob(client, jobId, { timeoutMs: REFRESH_CONNECTOR_TIMEOUT_MS });
  const result = job.ok ? parseJsonOrNull(job.result) : null;
  const extractId = isRecord(result) ? result.extractId : null;
  if (typeof extractId !== 'string' || !extractId) return false;
  await assignLineage(client, extractId, rootExtractId);
  return true;
}
