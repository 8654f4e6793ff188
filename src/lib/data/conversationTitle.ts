import { m } from '$messages';
import type { ConversationDigest } from './convex/documents';

/** The conversation's name, or what it is called until it has one. */
export const conversationTitle = (
  conversation: Pick<ConversationDigest, 'name'> | null | undefined
): string => conversation?.name?.trim() || m.nav_new_conversation();
