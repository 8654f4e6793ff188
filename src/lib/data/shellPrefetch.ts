import type {
  Connection,
  ConnectionList,
  ConnectionListSubscription,
  ConversationDigest,
  LookupIds
} from '@halcyr/shared/dataService';
import { page } from '$app/state';
import { auth } from '$lib/auth/auth';
import type { AuthSnapshot } from '$lib/schemas/auth';

/** First data of the shell's live queries, read by the app server for this page. */
export interface ShellPrefetch {
  /** Null, or without an id, while the organization isn't known to the backend. */
  ids: LookupIds | null;
  subscriptions: ConnectionListSubscription[];
  conversations: ConversationDigest[];
  /** Absent, like `connections`, without the organization's id. */
  environments?: ConnectionList[];
  connections?: Connection[];
}

/** Never what was read for another user or organization than the present ones. */
export function getShellPrefetch(): ShellPrefetch | null | undefined {
  const { ssr, auth: server } = page.data as { ssr?: ShellPrefetch | null; auth?: AuthSnapshot };
  const isOurs =
    server?.me?.user.id === auth.user?.id && server?.me?.activeOrganization?.id === auth.organization?.id;
  return isOurs ? ssr : null;
}
