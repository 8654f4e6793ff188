import type { ShareResponse, ShareResponseResult, WorkerFailure } from '../bridge/types.ts';
import { isFilled, type WorkerRequest } from './workerRequest.ts';

/** From the window, so nothing of it is certain. */
type Share = { [Field in keyof ShareResponse]?: unknown };

const isTextList = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every((item) => typeof item === 'string');

/** Gives members of the organization a copy of an answer; never fails. */
export function createShareResponse(request: WorkerRequest) {
  return async function shareResponse(share: Share): Promise<ShareResponseResult | WorkerFailure> {
    const { conversationId, messageId, recipientIds, note } = share ?? {};
    if (!isFilled(conversationId)) return { ok: false, error: 'missing_conversation_id' };
    if (!isFilled(messageId)) return { ok: false, error: 'missing_message_id' };
    if (!Array.isArray(recipientIds) || recipientIds.length === 0)
      return { ok: false, error: 'missing_recipients' };

    const words = typeof note === 'string' ? note.trim() : '';
    const answer = await request('/shares', {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ conversationId, messageId, recipientIds, ...(words && { note: words }) })
    });
    return answer.ok ? parseShareWorkerResponse(answer.data) : answer;
  };
}

export function parseShareWorkerResponse(data: unknown): ShareResponseResult | WorkerFailure {
  if (typeof data !== 'object' || data === null || Array.isArray(data))
    return { ok: false, error: 'invalid_share_response' };
  const { sharedCount, shareIds, failedRecipientIds } = data as Record<string, unknown>;
  if (!Number.isInteger(sharedCount) || Number(sharedCount) < 0)
    return { ok: false, error: 'invalid_shared_count' };
  if (!isTextList(shareIds)) return { ok: false, error: 'invalid_share_ids' };
  if (failedRecipientIds === undefined) return { ok: true, sharedCount: Number(sharedCount), shareIds };
  if (!isTextList(failedRecipientIds)) return { ok: false, error: 'invalid_failed_recipients' };
  return { ok: true, sharedCount: Number(sharedCount), shareIds, failedRecipientIds };
}
