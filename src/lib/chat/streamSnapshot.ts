import type { StreamSnapshot } from '@halcyr/shared/dataService';
import type { ChatMessage } from '$lib/types/chat';

/** A turn's first stretch: afterwards its row holds its own progress. */
export const isSnapshotTarget = ({ role, status }: ChatMessage): boolean =>
  role === 'assistant' && status === 'pending';

/** The rows, with the answer that is being written as far as the snapshot knows it. */
export function overlayStreamSnapshot(
  rows: ChatMessage[],
  snapshot: StreamSnapshot | null | undefined
): ChatMessage[] {
  const index = rows.findIndex((row) => row._id === snapshot?.messageId && isSnapshotTarget(row));
  if (!snapshot || index < 0) return rows;
  const { content, blocks } = snapshot;
  return rows.with(index, { ...rows[index], content, blocks });
}
