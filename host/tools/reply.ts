import { CF_WS_INBOUND_LIMIT_BYTES } from '../base/errorReporting.ts';
import { createLog, errorMessage } from '../base/logs.ts';
import type { CallRecord, CallSinks, CallOutcome } from './callRecord.ts';
import type { ToolCallRequest } from './toolCalls.ts';

const log = createLog('tool');

/** The socket that brought a request, as far as its reply needs it. */
export interface ReplySocket {
  send(text: string, done: (error?: Error | null) => void): void;
}

/** Writes the one reply of a call. Throws for a text that the backend would refuse together with the socket. */
export function writeReply(toolCallId: string, outcome: CallOutcome): string {
  const content = 'result' in outcome ? { result: outcome.result } : { error: outcome.error };
  const text = JSON.stringify({ type: 'tool_call_response', toolCallId, ...content });
  const bytes = Buffer.byteLength(text);
  if (bytes <= CF_WS_INBOUND_LIMIT_BYTES) return text;
  throw new Error(
    `payload_too_large: ${bytes} bytes exceeds the ${CF_WS_INBOUND_LIMIT_BYTES} that one reply may have. ` +
      'Ask for less at once; of a large catalogue, read the parts you need with queries.'
  );
}

/** Sends the reply; a failure is noted and never repeated. */
export async function sendReply(
  socket: ReplySocket,
  text: string,
  outcome: CallOutcome,
  { toolCallId, toolName, conversationId }: ToolCallRequest,
  { elapsed, trace }: CallRecord,
  reporting: CallSinks['reporting']
): Promise<void> {
  const result = 'result' in outcome ? outcome.result : {};
  const error = 'logged' in outcome ? outcome.logged : null;
  const byteLen = Buffer.byteLength(text);
  const hasError = error !== null;
  const hasResult = !hasError;
  reporting.traceToolPayloadSize({
    toolName,
    byteLen,
    metadata: {
      toolCallId,
      conversationId,
      ...pick(result, 'operation', 'database', 'collection'),
      docCount: Array.isArray(result.records) ? result.records.length : null,
      hasError
    }
  });
  const sending = { toolCallId, toolName, elapsedMs: elapsed(), byteLen, hasResult, hasError, error };
  log.info('sending tool_call_response', JSON.stringify(sending));
  const facts = pick(result, 'returned', 'hasMore', 'rowCount', 'extractId', 'sizeBytes');
  trace('reply_sending', { byteLen, hasResult, hasError, error, ...facts });
  try {
    await new Promise<void>((resolve, reject) =>
      socket.send(text, (failure) => (failure ? reject(failure) : resolve()))
    );
  } catch (failure) {
    log.error('tool_call_response send failed:', errorMessage(failure));
    trace('reply_send_failed', { error: errorMessage(failure) });
  }
}

const pick = (source: Record<string, unknown>, ...keys: string[]) =>
  Object.fromEntries(keys.map((key) => [key, source[key] ?? null]));
