import type { Connection, ConnectionList } from '@halcyr/shared/dataService';
import { m } from '$messages';
import type { ConnectionCapabilitySubject } from './capabilities';
import type { ConnectionStatuses } from './status';

export type PresenceState = 'online' | 'offline' | 'connecting';

/** How an environment's databases are doing, taken together. */
export interface EnvironmentPresence {
  /** One of them at least is asked by a worker in the customer's network. */
  connector: boolean;
  state: PresenceState;
}

/** For an environment that nothing is known about yet. */
export const CONNECTING_PRESENCE: Readonly<EnvironmentPresence> = Object.freeze({
  connector: false,
  state: 'connecting'
});

type Environment = Pick<ConnectionList, '_id' | 'connectionIds'>;

/** By environment id. One known failure outweighs results that are still to come. */
export function computeEnvironmentPresence(
  environments: Environment[],
  connections: Pick<Connection, '_id' | 'runtime'>[],
  statuses: ConnectionStatuses
): Map<string, EnvironmentPresence> {
  const runtimes = new Map(connections.map(({ _id, runtime = 'local' }) => [_id, runtime]));

  function presenceOf({ connectionIds }: Environment): EnvironmentPresence {
    const known = connectionIds.filter((id) => runtimes.has(id));
    const isOffline = known.some((id) => statuses[id]?.ok === false);
    const isPending = known.length === 0 || known.some((id) => !statuses[id]);
    return {
      connector: known.some((id) => runtimes.get(id) === 'connector'),
      state: isOffline ? 'offline' : isPending ? 'connecting' : 'online'
    };
  }

  return new Map(environments.map((environment) => [environment._id, presenceOf(environment)]));
}

export const presenceStateText: Record<PresenceState, () => string> = {
  online: m.status_online,
  offline: m.status_offline,
  connecting: m.status_connecting
};

export const PRESENCE_COLOURS: Record<PresenceState, string> = {
  online: 'bg-success',
  offline: 'bg-destructive',
  connecting: 'bg-muted-foreground motion-safe:animate-pulse'
};

/** Of a single connection; without a result yet it is connecting. */
export function presenceStateOf(status: ConnectionStatuses[string] | undefined): PresenceState {
  if (!status) return 'connecting';
  return status.ok ? 'online' : 'offline';
}

/** "Local connection — Online". */
export function presenceTitle({ connector, state }: EnvironmentPresence): string {
  const place = connector ? m.nav_env_worker_connection() : m.nav_env_local_connection();
  return `${place} — ${presenceStateText[state]()}`;
}

/** By environment id: what the capability store must know to say whether this computer can use it. */
export function computeConnectionTypesByList(
  environments: Environment[],
  connections: Pick<Connection, '_id' | 'type' | 'runtime'>[]
): Map<string, Set<ConnectionCapabilitySubject>> {
  const subjects = new Map(connections.map(({ _id, type, runtime }) => [_id, { type, runtime }]));
  return new Map(
    environments.map(({ _id, connectionIds }) => [
      _id,
      new Set(connectionIds.flatMap((id) => subjects.get(id) ?? []))
    ])
  );
}
