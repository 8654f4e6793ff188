import type {
  Connection,
  ConnectionList,
  Conversation,
  ConversationMessageShare
} from '@halcyr/shared/dataService';
import { conversationTitle } from '$lib/data/conversationTitle';
import { shareDisplayTitle } from '$lib/data/shareTitle';
import { m } from '$messages';

export interface Breadcrumb {
  label: string;
  href?: string;
  editable?: {
    /** The whole text, where the label is cut. */
    value?: string;
    onSave: (text: string) => Promise<unknown>;
    ariaLabel: string;
  };
}

/** What the address leads to, as far as it has loaded. */
export interface Location {
  url: URL;
  params: Record<string, string>;
  /** The one that the page shows, or the conversation's. */
  environment?: Pick<ConnectionList, 'name'> | null;
  conversation?: Pick<Conversation, 'name'> | null;
  share?: Partial<ConversationMessageShare> | null;
  connection?: Pick<Connection, 'name'>;
}

/** Stores a new name for what the address leads to. */
export type Rename = Record<
  'environment' | 'conversation' | 'share' | 'connection',
  (id: string, name: string) => Promise<unknown>
>;

/** Stands for a name that hasn't come yet. */
const UNKNOWN = '…';

export function breadcrumbsFor(
  { url, params, environment, conversation, share, connection }: Location,
  rename: Rename
): Breadcrumb[] {
  const { pathname } = url;
  const { id, conversationId, shareId } = params;

  if (pathname === '/') return [{ label: m.breadcrumb_home() }];
  if (pathname === '/environments') return [{ label: m.breadcrumb_environments() }];
  if (pathname.startsWith('/environments/') && id) {
    const onSave = (name: string) => rename.environment(id, name);
    return [
      { label: m.breadcrumb_environments(), href: '/environments' },
      {
        label: environment?.name ?? UNKNOWN,
        ...(environment && { editable: { onSave, ariaLabel: m.env_rename() } })
      }
    ];
  }
  if (pathname.startsWith('/chat/') && conversationId) {
    const onSave = (name: string) => rename.conversation(conversationId, name);
    return [
      ...(environment?.name ? [{ label: environment.name }] : []),
      {
        label: conversationTitle(conversation),
        editable: { onSave, ariaLabel: m.chat_rename() }
      }
    ];
  }
  if (pathname.startsWith('/shared/') && shareId) {
    const isFromSomebody = share && share.sharedBy !== share.sharedWith;
    return [
      isFromSomebody
        ? { label: m.shared_with_me(), href: '/shared' }
        : { label: m.shared_saved(), href: '/shared?scope=saved' },
      {
        label: share ? shareDisplayTitle(share) : UNKNOWN,
        editable: {
          ...(share && { value: shareDisplayTitle(share, Infinity) }),
          onSave: (title) => rename.share(shareId, title),
          ariaLabel: m.chat_rename()
        }
      }
    ];
  }
  if (pathname === '/connections') return [{ label: m.breadcrumb_connections() }];
  if (pathname.startsWith('/connections/') && id) {
    const onSave = (name: string) => rename.connection(id, name);
    return [
      { label: m.breadcrumb_connections(), href: '/connections' },
      {
        label: connection?.name ?? m.breadcrumb_connection(),
        ...(connection && { editable: { onSave, ariaLabel: m.conn_rename() } })
      }
    ];
  }
  return [{ label: 'Halcyr' }];
}

/** Pages whose trail is only the product's name. */
const OWN_TITLES: Record<string, (url: URL) => string> = {
  '/connections/add': () => m.nav_add_database(),
  '/connections/workers': () => m.workers_title(),
  '/shared': ({ searchParams }) =>
    searchParams.get('scope') === 'saved' ? m.shared_saved() : m.shared_with_me()
};

/** What a screen reader says after each change of page, and what the system calls the window. */
export function pageTitle(url: URL, crumbs: Breadcrumb[]): string {
  const name = OWN_TITLES[url.pathname]?.(url) ?? crumbs.findLast(({ label }) => label !== UNKNOWN)?.label;
  return `${name} – Halcyr`;
}

/** From a conversation to the tables that it asks about. */
export function openDiagramHref(
  { pathname }: URL,
  conversation: Pick<Conversation, '_id' | 'connectionListId'> | null | undefined
): string | null {
  if (!pathname.startsWith('/chat/') || !conversation?.connectionListId) return null;
  return `/environments/${conversation.connectionListId}?section=diagram&from=${conversation._id}`;
}

export function backToConversationHref({ pathname, searchParams }: URL): string | null {
  const from = searchParams.get('from');
  return pathname.startsWith('/environments/') && from ? `/chat/${encodeURIComponent(from)}` : null;
}
