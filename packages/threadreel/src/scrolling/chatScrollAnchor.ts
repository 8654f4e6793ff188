import {
  calculateOffsetForIndex,
  MESSAGE_ID_ATTRIBUTE,
  type ChatHeightCache,
  type GetMessageId
} from '../measurement/chatMeasurement';

/** A message and where it stands: from the viewport's upper edge down to its own. */
export interface ChatScrollAnchor {
  messageId: string;
  offsetFromViewportTop: number;
}

/** What places messages in the scroll range; `topGap` is the free space above a short conversation. */
export interface AnchorLayout<Message> {
  messages: readonly Message[];
  getMessageId: GetMessageId<Message>;
  heightCache: ChatHeightCache;
  estimatedHeight: number;
  topGap: number;
  headerHeight: number;
}

function topOf<Message>(layout: AnchorLayout<Message>, index: number): number {
  const { messages, getMessageId, heightCache, estimatedHeight } = layout;
  const offset = calculateOffsetForIndex(messages, index, getMessageId, heightCache, estimatedHeight);
  return layout.topGap + layout.headerHeight + offset;
}

export function captureAnchorAtIndex<Message>(
  layout: AnchorLayout<Message> & { visibleStart: number; scrollTop: number }
): ChatScrollAnchor | null {
  const { messages, getMessageId, visibleStart, scrollTop } = layout;
  if (messages.length === 0) return null;
  const index = Math.min(messages.length - 1, Math.max(0, visibleStart));
  return {
    messageId: getMessageId(messages[index]),
    offsetFromViewportTop: topOf(layout, index) - scrollTop
  };
}

/** The scroll position that puts the anchor's message back in its place; none when it has left the list. */
export function resolveAnchorScrollTop<Message>(
  layout: AnchorLayout<Message> & { anchor: ChatScrollAnchor }
): number | null {
  const { messages, getMessageId, heightCache, estimatedHeight, anchor } = layout;
  heightCache.sync(messages, getMessageId, estimatedHeight);
  const index = heightCache.getIndexForId(anchor.messageId);
  return index === -1 ? null : Math.max(0, topOf(layout, index) - anchor.offsetFromViewportTop);
}

/** The first drawn message that reaches into the viewport, as it stands on the page. */
export function captureDomScrollAnchor(viewport: Element, slice: Element): ChatScrollAnchor | null {
  const viewportTop = viewport.getBoundingClientRect().top;
  for (const item of slice.querySelectorAll(`[${MESSAGE_ID_ATTRIBUTE}]`)) {
    const { top, bottom } = item.getBoundingClientRect();
    const messageId = item.getAttribute(MESSAGE_ID_ATTRIBUTE);
    if (messageId && bottom > viewportTop + 1) return { messageId, offsetFromViewportTop: top - viewportTop };
  }
  return null;
}
