import type { ConnectionList, ConversationDigest } from '@halcyr/shared/dataService';
import type { EnvironmentPresence } from '$lib/connections/environmentPresence';

/** An environment that the user follows, as the navigator draws it. */
export interface EnvironmentEntry {
  connectionList: ConnectionList;
  presence: EnvironmentPresence;
  /** Why this computer can't use it. */
  unavailableReason: string | null;
}

export interface ConversationEntry {
  conv: ConversationDigest;
  environment: EnvironmentEntry;
}

export interface ConversationFilter {
  /** Null lists the conversations of all environments. */
  scopeId: string | null;
  /** In lower case; empty while nothing is searched for. */
  term: string;
  /** In lower case, by conversation id. */
  recaps: Map<string, string>;
}

/** Pinned ones first, then the newest. */
export function compareConversations(a: ConversationDigest, b: ConversationDigest): number {
  return (
    Number(b.isPinned === true) - Number(a.isPinned === true) ||
    b._creationTime - a._creationTime ||
    a._id.localeCompare(b._id)
  );
}

/** The rows to show, in order; those of environments that the user doesn't follow are left out. */
export function listConversations(
  rows: ConversationDigest[],
  environments: EnvironmentEntry[],
  { scopeId, term, recaps }: ConversationFilter
): { active: ConversationEntry[]; settled: ConversationEntry[] } {
  const inScope = environments.filter(
    ({ connectionList }) => scopeId === null || connectionList._id === scopeId
  );
  const byId = new Map(
    inScope.map((environment) => [
      environment.connectionList._id,
      { environment, matches: environment.connectionList.name.toLowerCase().includes(term) }
    ])
  );

  const entries = rows.flatMap((conv): ConversationEntry[] => {
    const found = byId.get(conv.connectionListId);
    if (!found) return [];
    const matches =
      found.matches || conv.name?.toLowerCase().includes(term) || recaps.get(conv._id)?.includes(term);
    return matches ? [{ conv, environment: found.environment }] : [];
  });
  entries.sort((a, b) => compareConversations(a.conv, b.conv));

  const isSettled = ({ conv }: ConversationEntry) => conv.settledAt !== undefined;
  return { active: entries.filter((entry) => !isSettled(entry)), settled: entries.filter(isSettled) };
}
