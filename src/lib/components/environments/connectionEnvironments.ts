import type { ConnectionList, ConnectionListSubscription } from '$lib/data/convex/documents';

type Environment = Pick<ConnectionList, '_id' | 'connectionIds' | 'summary'>;

/** The connections that lie in an environment the user follows. */
export function subscribedConnectionIds(
  environments: Environment[],
  subscriptions: ConnectionListSubscription[]
): Set<string> {
  const followed = new Set(subscriptions.map(({ connectionListId }) => connectionListId));
  return new Set(environments.filter(({ _id }) => followed.has(_id)).flatMap((row) => row.connectionIds));
}

/** By connection id; the first environment with a summary speaks for its connections. */
export function summaryByConnectionId(environments: Environment[]): Map<string, string> {
  const summaries = environments.flatMap(({ summary, connectionIds }) =>
    summary ? connectionIds.map((id): [string, string] => [id, summary]) : []
  );
  return new Map(summaries.reverse());
}
