import type { ConversationMessageShare } from '@halcyr/shared/dataService';

type Titled = Partial<
  Pick<ConversationMessageShare, 'title' | 'conversationTitle' | 'questionContent' | 'answerContent'>
>;

export function shareDisplayTitle(share: Titled, maxLength = 80): string {
  const candidates = [share.title, share.conversationTitle, share.questionContent, share.answerContent];
  const title = candidates.map((text) => text?.trim()).find(Boolean) ?? 'Shared response';
  return title.length > maxLength ? `${title.slice(0, maxLength - 1)}…` : title;
}
