import type { Snippet } from 'svelte';

/** What a list currently holds and draws, for whoever looks into it. */
export interface ChatDebugInfo {
  totalMessages: number;
  renderedCount: number;
  measuredCount: number;
  startIndex: number;
  endIndex: number;
  totalHeight: number;
  scrollTop: number;
  viewportHeight: number;
  isFollowingBottom: boolean;
  averageHeight: number;
  heightCacheVersion: number;
}

export interface ThreadreelProps<Message> {
  /** The whole conversation, oldest first. */
  messages: readonly Message[];
  /** Unique, and the same for as long as the message is. */
  getMessageId: (message: Message) => string;
  /** Draws the content of one message; told its index in the conversation. */
  renderMessage: Snippet<[message: Message, index: number]>;
  header?: Snippet;
  footer?: Snippet;

  /** Height in px of a message that was never drawn; 72 by default. */
  estimatedMessageHeight?: number;
  /** How near to the bottom counts as there, in px; 48 by default. */
  followBottomThresholdPx?: number;
  /** How many messages are drawn beyond each end of the visible ones; 6 by default. */
  overscan?: number;

  /** Asks for older messages. Comes with every scroll event near the top, so it must bear repetition. */
  onNeedHistory?: () => void;
  onFollowBottomChange?: (isFollowing: boolean) => void;
  onDebugInfo?: (info: ChatDebugInfo) => void;

  containerClass?: string;
  viewportClass?: string;
  viewportLabel?: string;
  /** Begins the test id of each of the list's elements; without it they have none. */
  testId?: string;
}

export interface ScrollOptions {
  smooth?: boolean;
}
