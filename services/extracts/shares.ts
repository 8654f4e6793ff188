import type { Conversation, ConversationMessage, Extract, Id, User } from '../documents.ts';
import type { Store } from '../store.ts';

export interface SharingResult {
  sharedCount: number;
  shareIds: Id[];
  failedRecipientIds?: Id[];
}

/** Gives each recipient a frozen copy of the answer; only members of the organization can have one. */
export function shareAnswer(
  store: Store,
  sharer: User,
  conversation: Conversation,
  answer: ConversationMessage,
  recipientIds: Id[],
  note?: string
): SharingResult {
  const recipients = [...new Set(recipientIds)];
  const isMember = (userId: Id) =>
    store.list(
      'memberships',
      (membership) =>
        membership.userId === userId && membership.organizationId === conversation.organizationId
    ).length > 0;
  const failedRecipientIds = recipients.filter((id) => !isMember(id));
  const shareIds = recipients.filter(isMember).map((id) => findSave(id) ?? store.transact(() => copyFor(id)));
  return {
    sharedCount: shareIds.length,
    shareIds,
    ...(failedRecipientIds.length > 0 && { failedRecipientIds })
  };

  function findSave(recipientId: Id): Id | undefined {
    if (recipientId !== sharer._id) return;
    return store.list(
      'shares',
      (share) =>
        share.sharedBy === sharer._id &&
        share.sharedWith === sharer._id &&
        share.sourceMessageId === answer._id &&
        share.archivedAt === undefined
    )[0]?._id;
  }

  function copyFor(recipientId: Id): Id {
    const share = store.insert('shares', {
      organizationId: conversation.organizationId,
      conversationId: conversation._id,
      sourceMessageId: answer._id,
      conversationTitle: conversation.name,
      questionContent:
        store.get('conversationMessages', answer.metadata?.requestMessageId ?? '')?.content ?? '',
      answerContent: answer.content,
      answerBlocks: answer.blocks ?? [],
      model: answer.model ?? '',
      note: note?.trim() || undefined,
      sharedByName: [sharer.firstName, sharer.lastName].filter(Boolean).join(' ') || sharer.email,
      sharedByImageUrl: sharer.imageUrl,
      sharedBy: sharer._id,
      sharedWith: recipientId
    });
    const copies = copyFiles(share._id);
    const answerBlocks = share.answerBlocks.map((block) => ({
      ...block,
      text: copies.reduce((text, [id, copyId]) => text.replaceAll(`"${id}"`, `"${copyId}"`), block.text)
    }));
    store.patch('shares', share._id, { answerBlocks });
    return share._id;
  }

  /**
   * Copies the extracts and reports that the answer shows, and tells which id became which. What an analysis has only
   * read stays the sharer's.
   */
  function copyFiles(shareId: Id): [Id, Id][] {
    const text = (answer.blocks ?? []).map((block) => block.text).join();
    const isShown = (field: string) => (document: { _id: Id; conversationId: Id }) =>
      document.conversationId === conversation._id && text.includes(`"${field}":"${document._id}"`);
    const extracts = store.list('extracts', isShown('extractId')).flatMap((extract): [Id, Id][] => {
      const { columns, rowCount, storageKey, status } = newestVersion(extract);
      // Whoever gets the answer is told that the rows aren't there.
      if (status !== 'uploaded' || !storageKey) return [];
      return [[extract._id, store.insert('sharedExtracts', { shareId, columns, rowCount, storageKey })._id]];
    });
    const reports = store
      .list('artifacts', isShown('artifactId'))
      .filter((artifact) => artifact.shareId === undefined)
      .map(({ _id, _creationTime, ...report }): [Id, Id] => [
        _id,
        store.insert('artifacts', { ...report, shareId })._id
      ]);
    return [...extracts, ...reports];
  }

  function newestVersion(root: Extract): Extract {
    const refreshes = store.list(
      'extracts',
      (extract) => extract.lineageId === root._id && extract.status === 'uploaded'
    );
    return refreshes.at(-1) ?? root;
  }
}
