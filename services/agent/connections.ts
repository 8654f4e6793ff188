import { DATABASES, type DatabaseType } from '@halcyr/shared/databases';
import type { Connection, Conversation } from '../documents.ts';
import type { Store } from '../store.ts';

/** The databases of a conversation that its desktop can ask. */
export function localConnections(store: Store, { connectionListId }: Conversation): Connection[] {
  const ids = store.get('connectionLists', connectionListId)?.connectionIds ?? [];
  return ids.flatMap((id) => {
    const connection = store.get('connections', id);
    return connection && connection.runtime !== 'connector' ? connection : [];
  });
}

/** What kind of database it is, as people call it. */
export const kindOf = ({ type }: Connection): string => DATABASES[type as DatabaseType]?.name ?? type;
