import type { ConnectionList, ConnectionListSubscription } from '@halcyr/shared/dataService';
import { selectFollowedEnvironments } from '$lib/data/environmentConnections';

type Environment = Pick<ConnectionList, '_id' | 'connectionIds' | 'summary'>;

/** The connections that lie in an environment the user follows. */
export function subscribedConnectionIds(
  environments: Environment[],
  subscriptions: ConnectionListSubscription[]
): Set<string> {
  const followed = selectFollowedEnvironments(environments, subscriptions);
  return new Set(followed.flatMap(({ connectionIds }) => connectionIds));
}

/** By connection id; the first environment with a summary speaks for its connections. */
export function summaryByConnectionId(environments: Environment[]): Map<string, string> {
  const summaries = environments.flatMap(({ summary, connectionIds }) =>
    summary ? connectionIds.map((id): [string, string] => [id, summary]) : []
  );
  return new Map(summaries.reverse());
}
