import { createHash } from 'node:crypto';
import type { ErrorReporting } from '../base/errorReporting.ts';
import type { JsonlSink } from '../base/logs.ts';
import type { ConnectionCacheEntry } from './connectionCache.ts';
import type { ToolCallRequest } from './toolCalls.ts';

/** Notes one phase of a tool call, with metadata only. */
export type TracePhase = (phase: string, data?: Record<string, unknown>) => void;

export interface CallSinks {
  reporting: Pick<ErrorReporting, 'traceToolPhase' | 'traceToolPayloadSize'>;
  sqlAudit: JsonlSink;
  toolTrace: JsonlSink;
}

/** What a call came to; `logged` is its error without anything of the statement. */
export type CallOutcome = { result: Record<string, any> } | { error: string; logged: string };

/** What is kept of one tool call: never its statement, its connection string or its rows. */
export interface CallRecord {
  /** Milliseconds since the request arrived. */
  elapsed(): number;
  trace: TracePhase;
  audit(outcome: CallOutcome, entry: ConnectionCacheEntry | undefined): void;
}

export function openCallRecord(
  { toolCallId, traceId, toolName, conversationId, input }: ToolCallRequest,
  { reporting, sqlAudit, toolTrace }: CallSinks,
  now: () => number
): CallRecord {
  const startedAt = now();
  const elapsed = () => now() - startedAt;
  const connectionId = input?.connectionId || null;

  return {
    elapsed,
    trace(phase, data = {}) {
      const ids = { toolCallId, toolName, conversationId, connectionId: connectionId as string | null };
      const elapsedMs = elapsed();
      toolTrace.append({ phase, traceId: traceId ?? null, ...ids, elapsedMs, ...data });
      reporting.traceToolPhase({ phase, traceId, ...ids, elapsedMs, data });
    },
    audit(outcome, entry) {
      const result = 'result' in outcome ? outcome.result : null;
      const sql = typeof input?.sql === 'string' ? input.sql : null;
      sqlAudit.append({
        conversationId,
        connectionId,
        type: entry?.type ?? null,
        toolName,
        operation: input?.operation ?? null,
        accessLevel: entry?.accessLevel ?? null,
        sqlLen: sql?.length ?? null,
        // Tells repeated runs of one query without keeping it.
        sqlHash: sql ? createHash('sha256').update(sql).digest('hex').slice(0, 16) : null,
        elapsedMs: elapsed(),
        returned: result?.returned ?? null,
        hasMore: result?.hasMore ?? null,
        success: result !== null,
        error: 'logged' in outcome ? outcome.logged : null
      });
    }
  };
}
