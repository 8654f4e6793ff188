import type { ConversationDigest } from '@halcyr/shared/dataService';
import { m } from '$messages';

/** The conversation's name, or what it is called until it has one. */
export const conversationTitle = (
  conversation: Pick<ConversationDigest, 'name'> | null | undefined
): string => conversation?.name?.trim() || m.nav_new_conversation();
