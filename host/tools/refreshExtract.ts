import type { DbAdapter } from '@halcyr/adapters/shared';
import { createLog, errorMessage } from '../base/logs.ts';
import type { RequestHandlers } from '../bridge/channels.ts';
import type { ConversationConnectionCache } from './connectionCache.ts';
import type { ExtractToolResult, LocalExtract } from './localExtract.ts';
import { redactData, redactSecrets } from './redact.ts';

const log = createLog('extracts');

export interface RefreshOptions {
  cache: Pick<ConversationConnectionCache, 'getConnections' | 'ensure'>;
  getAdapter(type: string | undefined): DbAdapter;
  runExtract(extract: LocalExtract): Promise<ExtractToolResult>;
  getSignal?(): AbortSignal;
}

/** Runs an extract's query anew; the result becomes the next version of the extract. */
export function createExtractRefresh({
  cache,
  getAdapter,
  runExtract,
  getSignal
}: RefreshOptions): RequestHandlers['extracts:refresh'] {
  return async function refreshExtract(run) {
    const { conversationId, rootExtractId, input } = run ?? {};
    const connectionId = input?.connectionId;
    if (!conversationId || !rootExtractId || typeof connectionId !== 'string' || !connectionId)
      return { ok: false, error: 'invalid_payload' };
    const signal = getSignal?.();
    const entry =
      cache.getConnections(conversationId)?.get(connectionId) ??
      (await cache.ensure(conversationId))?.get(connectionId);
    if (!entry) return { ok: false, error: 'connection_not_primed' };
    try {
      const { extractId } = await runExtract({
        entry,
        adapter: getAdapter(entry.type),
        input,
        conversationId,
        lineageId: rootExtractId,
        signal
      });
      return { ok: true, extractId };
    } catch (error) {
      const { uri } = entry;
      const statements = typeof input.sql === 'string' && input.sql.trim() ? [input.sql] : [];
      const reason = redactData(redactSecrets(errorMessage(error), uri), statements, uri).slice(0, 200);
      log.error('refresh failed', JSON.stringify({ conversationId, rootExtractId, connectionId, reason }));
      return { ok: false, error: 'refresh_failed' };
    }
  };
}
