import type { DbEngine } from '../engines.ts';
import { QUERY_TIMEOUT_MS, clampLimit } from '../shared/limits.ts';
import { noted } from '../shared/log.ts';
import { gatherWithinCap } from '../shared/records.ts';
import { checkRequest, readDocuments } from './request.ts';
import { withMongoClient } from './session.ts';

/** Answers at most `limit` documents, and whether there are more. */
export const runReadQuery: DbEngine['read'] = async (uri, args, { signal } = {}) => {
  const request = checkRequest(args);
  const { database, collection, operation } = request;
  const place = { database, collection, operation };
  const limit = clampLimit(args.limit);
  const skip = clampSkip(args.skip);
  return noted('mongo:read', '', { operation, limit, skip, uriLen: uri.length }, async () => {
    const retryHint = 'Retry with a lower `limit` or tighter filter/projection.';
    const window = { skip, limit: limit + 1, maxTimeMS: QUERY_TIMEOUT_MS };
    const gathered = await withMongoClient(
      uri,
      (client) =>
        gatherWithinCap({ limit, place, retryHint }, async (keep) => {
          for await (const document of readDocuments(client, request, window)) if (!keep(document)) break;
        }),
      { signal, statementMs: QUERY_TIMEOUT_MS }
    );
    const result = { provider: 'mongodb', ...place, ...gathered, ...(operation === 'find' && { skip }) };
    return [result, { operation, returned: result.returned, hasMore: result.hasMore }];
  });
};

const clampSkip = (skip: unknown) => (Number.isFinite(skip) ? Math.max(0, Math.floor(skip as number)) : 0);
