import { CHANNELS, type HostBridge } from '$bridge/channels';
import { createFallbackBridge } from '$bridge/hostBridge';

/** Members that only the chat screen uses, on `hostBridge` itself. */
const DIRECT = ['answer', 'onResumed', 'onAwaitingInput', 'onAnswerAccepted', 'onAnswerRejected'] as const;

type DesktopBridge = Omit<HostBridge, 'ai'> & {
  ai: Omit<
    HostBridge['ai'],
    (typeof DIRECT)[number] | 'subscribeConversation' | 'unsubscribeConversation'
  > & {
    subscribeConversation(conversationId: string): void;
    unsubscribeConversation(): void;
  };
  /** False during server rendering and outside the desktop application. */
  readonly available: boolean;
};

declare global {
  interface Window {
    /** Set by the host before the page's own scripts run. */
    readonly hostBridge?: HostBridge;
  }
}

type AnyGroup = Record<string, (...args: unknown[]) => unknown>;

const fallback = createFallbackBridge();

function getAPI(): HostBridge | undefined {
  return typeof window === 'undefined' ? undefined : window.hostBridge;
}

/** The host's own bridge; where there is none, a stand-in that answers harmlessly. */
export function getHostBridge(): HostBridge {
  return getAPI() ?? fallback;
}

function wrapGroup(name: keyof typeof CHANNELS): AnyGroup {
  const members = Object.keys(CHANNELS[name]).filter(
    (member) => name !== 'ai' || !(DIRECT as readonly string[]).includes(member)
  );
  const call =
    (member: string) =>
    (...args: unknown[]) =>
      (getHostBridge()[name] as unknown as AnyGroup)[member](...args);
  return Object.fromEntries(members.map((member) => [member, call(member)]));
}

const groups = Object.fromEntries(
  (Object.keys(CHANNELS) as (keyof typeof CHANNELS)[]).map((name) => [name, wrapGroup(name)])
) as unknown as HostBridge;

/** The screens' way to the host. Where there is none, its members answer harmlessly instead. */
export const desktopBridge: DesktopBridge = {
  ...groups,
  ai: {
    ...groups.ai,
    subscribeConversation: (conversationId) => void groups.ai.subscribeConversation(conversationId),
    unsubscribeConversation: () => void groups.ai.unsubscribeConversation()
  },
  get available() {
    return getAPI() !== undefined;
  },
  get platform() {
    return getAPI()?.platform ?? 'unknown';
  }
};
