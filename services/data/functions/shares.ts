import { z } from 'zod';
import type { Id, Share } from '../../documents.ts';
import { type Call, mutation, notFound, query, Refused, requireMember } from '../call.ts';

const listArgs = { organizationId: z.string(), includeArchived: z.boolean().optional() };

/** Newest first, of those that the caller received from `isSender`. */
function received(
  call: Call,
  { organizationId, includeArchived }: { organizationId: Id; includeArchived?: boolean },
  isSender: (userId: Id) => boolean
): Omit<Share, 'answerBlocks'>[] {
  requireMember(call, organizationId);
  return call.store
    .list(
      'shares',
      (row) =>
        row.organizationId === organizationId &&
        row.sharedWith === call.user._id &&
        isSender(row.sharedBy) &&
        (includeArchived || row.archivedAt === undefined)
    )
    .map(({ answerBlocks, ...share }) => share)
    .reverse();
}

function requireReceived(call: Call, id: Id): Share {
  const share = call.store.get('shares', id);
  return share?.sharedWith === call.user._id ? share : notFound('shared answer');
}

export const shares = {
  'src/routes/conversationMessageShares/queries:listSavedByMe': query(listArgs, (call, args) =>
    received(call, args, (sender) => sender === call.user._id)
  ),

  'src/routes/conversationMessageShares/queries:listSharedWithMe': query(listArgs, (call, args) =>
    received(call, args, (sender) => sender !== call.user._id)
  ),

  'src/routes/conversationMessageShares/queries:listMySavesForConversation': query(
    { conversationId: z.string() },
    (call, { conversationId }) =>
      call.store
        .list(
          'shares',
          (row) =>
            row.conversationId === conversationId &&
            row.sharedBy === call.user._id &&
            row.sharedWith === call.user._id &&
            row.archivedAt === undefined
        )
        .map(({ _id, sourceMessageId }) => ({ sourceMessageId, shareId: _id }))
  ),

  'src/routes/conversationMessageShares/queries:get': query({ id: z.string() }, (call, { id }) => {
    const share = call.store.get('shares', id);
    return share?.sharedWith === call.user._id ? share : null;
  }),

  'src/routes/conversationMessageShares/mutations:archive': mutation({ id: z.string() }, (call, { id }) => {
    requireReceived(call, id);
    call.store.patch('shares', id, { archivedAt: call.now });
  }),

  'src/routes/conversationMessageShares/mutations:updateTitle': mutation(
    { id: z.string(), title: z.string() },
    (call, { id, title }) => {
      requireReceived(call, id);
      call.store.patch('shares', id, { title });
    }
  ),

  'src/routes/conversationMessageShares/mutations:markRead': mutation(
    { ids: z.array(z.string()) },
    (call, { ids }) => {
      for (const id of ids) {
        const share = requireReceived(call, id);
        call.store.patch('shares', id, { readAt: share.readAt ?? call.now });
      }
    }
  ),

  'src/routes/sharedConversationExtracts/queries:getForViewer': query(
    { sharedExtractId: z.string() },
    (call, { sharedExtractId }) => {
      const extract = call.store.get('sharedExtracts', sharedExtractId);
      const share = extract && call.store.get('shares', extract.shareId);
      if (share?.sharedWith !== call.user._id)
        throw new Refused('This extract was not shared with you.', 'FORBIDDEN');
      const { columns, rowCount, storageKey } = extract!;
      return { sharedExtractId, columns, rowCount, storageKey, status: 'uploaded' };
    }
  )
};
