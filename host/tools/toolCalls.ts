import type { DbAdapter, ToolInput } from '@halcyr/adapters/shared';
import { createLog, errorMessage } from '../base/logs.ts';
import { openCallRecord, type CallSinks, type CallOutcome, type TracePhase } from './callRecord.ts';
import type { ConnectionCacheEntry, ConversationConnectionCache } from './connectionCache.ts';
import { Refused, describeFailure } from './failures.ts';
import type { ExtractToolResult, LocalExtract } from './localExtract.ts';
import { sendReply, writeReply, type ReplySocket } from './reply.ts';

const log = createLog('tool');
const note = (message: string, fields: object) => log.info(message, JSON.stringify(fields));

/** The agent's call of a database tool. */
export interface ToolCallRequest {
  toolCallId: string;
  /** Belongs to the assistant message that the call is part of. */
  traceId?: string;
  toolName: string;
  conversationId: string;
  input?: ToolInput;
}

export interface ToolCallOptions extends CallSinks {
  cache: Pick<ConversationConnectionCache, 'getConnections' | 'ensure' | 'cachedConversationIds'>;
  getAdapter(type: string | undefined): DbAdapter;
  runExtract(extract: LocalExtract): Promise<ExtractToolResult>;
  /** Aborted when the account changes, and when the host stops. */
  getSignal?(): AbortSignal;
  now?: () => number;
}

export type HandleToolCallRequest = (socket: ReplySocket, request: ToolCallRequest) => Promise<void>;

/** Answers the agent's database calls, each exactly once, on the socket that brought it. */
export function createToolCallHandler(options: ToolCallOptions): HandleToolCallRequest {
  const { cache, getAdapter, runExtract, getSignal, now = Date.now } = options;

  async function findEntry(
    { conversationId, input }: ToolCallRequest,
    trace: TracePhase
  ): Promise<ConnectionCacheEntry> {
    const connectionId = input?.connectionId;
    if (typeof connectionId !== 'string' || !connectionId) {
      log.warn('missing connectionId in input');
      throw new Refused('missing_connectionId');
    }
    let connections = cache.getConnections(conversationId);
    if (!connections?.has(connectionId)) {
      connections = await cache.ensure(conversationId);
      trace('reprime_attempted', { entryRestored: connections?.has(connectionId) ?? false });
    }
    const entry = connections?.get(connectionId);
    note('cache lookup', {
      conversationId,
      connections: [...(connections?.keys() ?? [])],
      found: entry !== undefined,
      cached: cache.cachedConversationIds()
    });
    if (!entry) throw new Refused('connection_not_primed');
    return entry;
  }

  function resolveAdapter(type: string | undefined): DbAdapter {
    try {
      return getAdapter(type);
    } catch (error) {
      throw new Refused(errorMessage(error));
    }
  }

  async function run(
    request: ToolCallRequest,
    entry: ConnectionCacheEntry,
    trace: TracePhase,
    signal: AbortSignal | undefined
  ): Promise<object> {
    const { toolName, toolCallId, conversationId, input = {} } = request;
    const { uri, type, accessLevel = null } = entry;
    const adapter = resolveAdapter(type);
    trace('adapter_resolved', { type, accessLevel });
    const connection = { connectionId: input.connectionId, type, accessLevel };

    switch (toolName) {
      case 'get_database_info': {
        const adapterOperation = 'getDatabaseInfo';
        trace('adapter_start', { adapterOperation });
        note('invoking getDatabaseInfo', connection);
        const info = await adapter.getDatabaseInfo(uri, { signal });
        const databaseCount = info.databases.length;
        const totalCollections = info.databases.reduce((sum, { collections }) => sum + collections.length, 0);
        trace('adapter_complete', { adapterOperation, databaseCount, totalCollections });
        note('getDatabaseInfo returned', { ...connection, databaseCount, totalCollections });
        return info;
      }
      case 'read': {
        const adapterOperation = 'read';
        trace('adapter_start', { adapterOperation });
        note('invoking read', { ...connection, operation: input.operation ?? 'find' });
        const result = await adapter.read(uri, input, { signal });
        const { operation, returned, hasMore } = result;
        trace('adapter_complete', { adapterOperation, returned, hasMore });
        note('read returned', { ...connection, operation, returned, hasMore });
        return result;
      }
      case 'extract':
        return runExtract({ entry, adapter, input, conversationId, nonce: toolCallId, trace, signal });
      default:
        log.warn('unknown tool requested:', toolName);
        throw new Refused(`unknown_tool:${toolName}`);
    }
  }

  return async function handleToolCallRequest(socket, request) {
    const { toolCallId, toolName, conversationId, input } = request;
    const record = openCallRecord(request, options, now);
    const { elapsed, trace } = record;
    const signal = getSignal?.();
    const inputKeys = input && typeof input === 'object' ? Object.keys(input) : null;
    trace('request_received', {
      inputKeys,
      sqlLen: typeof input?.sql === 'string' ? input.sql.length : null
    });
    const connectionId = input?.connectionId;
    note('tool_call_request received', { toolName, toolCallId, conversationId, inputKeys, connectionId });

    let entry: ConnectionCacheEntry | undefined;
    let outcome: CallOutcome;
    let text: string;
    try {
      entry = await findEntry(request, trace);
      const result = await run(request, entry, trace, signal);
      outcome = { result: { ...result, durationMs: elapsed() } };
      record.audit(outcome, entry);
      text = writeReply(toolCallId, outcome);
    } catch (error) {
      if (error instanceof Refused) {
        outcome = { error: error.message, logged: error.message };
        trace('preflight_failed', { error: error.message });
      } else {
        const elapsedMs = elapsed();
        const { stack, ...failure } = describeFailure(error, { ...request, uri: entry?.uri, elapsedMs });
        outcome = failure;
        log.error(`${toolName} failed:`, stack);
        trace('tool_failed', { error: failure.logged, elapsedMs });
      }
      record.audit(outcome, entry);
      text = writeReply(toolCallId, outcome);
    }
    await sendReply(socket, text, outcome, request, record, options.reporting);
  };
}
