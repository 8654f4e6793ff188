import { z } from 'zod';
import type { Extract, Id } from '../../documents.ts';
import { type Call, mutation, notFound, query, refuse, requireConversation } from '../call.ts';

const column = z.object({
  key: z.string(),
  type: z.enum(['integer', 'number', 'string', 'boolean', 'date', 'object', 'unknown'])
});

function requireExtract(call: Call, id: Id): Extract {
  const extract = call.store.get('extracts', id) ?? notFound('extract');
  requireConversation(call, extract.conversationId);
  return extract;
}

/** The first version that a later one of this conversation may join. */
function requireRoot(call: Call, id: Id, conversationId: Id): void {
  const root = requireExtract(call, id);
  if (root.lineageId !== undefined || root.conversationId !== conversationId)
    refuse('This extract is not the first version of one in this conversation.');
}

export const extracts = {
  'src/routes/extracts/queries:listByConversation': query(
    { conversationId: z.string() },
    (call, { conversationId }) => {
      requireConversation(call, conversationId);
      return call.store.list('extracts', (row) => row.conversationId === conversationId).reverse();
    }
  ),

  'src/routes/extracts/queries:listVersions': query({ rootId: z.string() }, (call, { rootId }) => {
    const root = requireExtract(call, rootId);
    return [root, ...call.store.list('extracts', (row) => row.lineageId === rootId)];
  }),

  'src/routes/extracts/mutations:create': mutation(
    {
      conversationId: z.string(),
      toolName: z.string(),
      nonce: z.string().optional(),
      lineageId: z.string().optional(),
      columns: z.array(column),
      rowCount: z.number().int().nonnegative()
    },
    (call, fields) => {
      requireConversation(call, fields.conversationId);
      if (fields.lineageId) requireRoot(call, fields.lineageId, fields.conversationId);
      return call.store.insert('extracts', { ...fields, status: 'pending' })._id;
    }
  ),

  'src/routes/extracts/mutations:markFailed': mutation(
    { id: z.string(), error: z.string().max(200) },
    (call, { id, error }) => {
      if (requireExtract(call, id).status === 'uploaded') refuse('An uploaded extract never changes.');
      call.store.patch('extracts', id, { status: 'failed', error });
    }
  ),

  'src/routes/extracts/mutations:assignLineage': mutation(
    { id: z.string(), lineageId: z.string() },
    (call, { id, lineageId }) => {
      requireRoot(call, lineageId, requireExtract(call, id).conversationId);
      if (id === lineageId) refuse('An extract is no later version of itself.');
      call.store.patch('extracts', id, { lineageId });
    }
  )
};
