import type { Connection, ConnectorWorker } from '@halcyr/shared/dataService';
import type { ConvexClient } from 'convex/browser';
import type { HostBridge } from '$bridge/channels';
import type { PrimeEntry } from '$bridge/types';
import { isWorkerOnline } from './connectorWorkers';
import { decryptConnectionUris, isLocal, isTransientConvexDrop } from './decryptUris';

const STATUS_POLL_INTERVAL_MS = 60_000;
/** Hundreds of databases may lie on one server, which lets only so many in at a time. */
const TESTED_AT_ONCE = 16;
/** Meanwhile results are shown together, this often: a few silent databases would hold back all the others. */
const SHOWN_EVERY_MS = 500;

/** By connection id; a connection without an entry has no result yet. */
export type ConnectionStatuses = Record<string, { ok: boolean }>;

export interface ConnectionStatusDeps {
  client: Pick<ConvexClient, 'action'>;
  clerkOrgId: string | undefined;
  connections: Pick<Connection, '_id' | 'type' | 'runtime' | 'connectorWorkerId' | 'uris'>[];
  /** Absent while they load. */
  workers: ConnectorWorker[] | undefined;
}

/** One health value for each connection of the organization, for all screens of the window together. */
export function createStatusPoller(
  host: Pick<HostBridge['connections'], 'decrypt' | 'getStatuses' | 'test'>
) {
  let localStatuses = $state.raw<ConnectionStatuses>({});
  let connectorStatuses = $state.raw<ConnectionStatuses>({});
  const statuses = $derived({ ...localStatuses, ...connectorStatuses });

  let deps: ConnectionStatusDeps | null = null;
  /** Results for earlier inputs are dropped. */
  let generation = 0;
  let isTesting = false;
  let subscribers = 0;
  let stopPolling = () => {};

  async function loadCachedStatuses(): Promise<void> {
    try {
      const known = Object.entries(await host.getStatuses());
      localStatuses = Object.fromEntries(known.map(([id, { ok }]) => [id, { ok }]));
    } catch (error) {
      console.error('[connection-status] failed to load cached statuses', error);
    }
  }

  async function test({ uri, type = '', connectionId }: PrimeEntry): Promise<{ ok: boolean }> {
    const { ok } = await host.test({ uri, type, connectionId }).catch(() => ({ ok: false }));
    return { ok };
  }

  async function testEach(entries: PrimeEntry[], show: (results: ConnectionStatuses) => void): Promise<void> {
    let results: ConnectionStatuses = {};
    const showNew = () => {
      if (Object.keys(results).length > 0) show(results);
      results = {};
    };
    const timer = setInterval(showNew, SHOWN_EVERY_MS);
    const waiting = entries.values();
    const testNext = async () => {
      for (const entry of waiting) {
        const status = await test(entry);
        results[entry.connectionId] = status;
      }
    };
    await Promise.all(Array.from({ length: TESTED_AT_ONCE }, testNext));
    clearInterval(timer);
    showNew();
  }

  async function testAll(): Promise<void> {
    if (!deps || isTesting) return;
    const { client, clerkOrgId, connections } = deps;
    const local = connections.filter(isLocal);
    if (local.length === 0 || !clerkOrgId) return;
    const own = generation;
    isTesting = true;
    try {
      const entries = await decryptConnectionUris(client, clerkOrgId, local, host);
      await testEach(entries, (results) => {
        if (own === generation) localStatuses = { ...localStatuses, ...results };
      });
    } catch (error) {
      if (isTransientConvexDrop(error)) {
        console.warn('[connection-status] transient drop; retrying next tick', error);
      } else {
        console.error('[connection-status] decrypt failed; clearing stale status', error);
        localStatuses = {};
      }
    } finally {
      isTesting = false;
    }
  }

  function applyConnectorStatuses({ connections, workers }: ConnectionStatusDeps): void {
    if (!workers) return;
    const now = Date.now();
    const online = workers.filter((worker) => isWorkerOnline(worker, now)).map(({ _id }) => _id);
    connectorStatuses = Object.fromEntries(
      connections
        .filter((connection) => !isLocal(connection))
        .map(({ _id, connectorWorkerId = '' }) => [_id, { ok: online.includes(connectorWorkerId) }])
    );
  }

  function pollWhenVisible(): void {
    if (document.visibilityState !== 'visible') return;
    void testAll();
    if (deps) applyConnectorStatuses(deps);
  }

  function startPolling(): () => void {
    const timer = setInterval(pollWhenVisible, STATUS_POLL_INTERVAL_MS);
    document.addEventListener('visibilitychange', pollWhenVisible);
    return () => {
      clearInterval(timer);
      document.removeEventListener('visibilitychange', pollWhenVisible);
    };
  }

  return {
    get statuses() {
      return statuses;
    },

    /** Polls until the returned function of the last user is called. */
    join(): () => void {
      if (++subscribers === 1) {
        void loadCachedStatuses();
        stopPolling = startPolling();
      }
      return () => {
        if (--subscribers > 0) return;
        stopPolling();
        deps = null;
      };
    },

    /** Takes what a screen knows; several screens may push the same. */
    updateDeps(next: ConnectionStatusDeps): void {
      const isChanged =
        deps?.client !== next.client ||
        deps.clerkOrgId !== next.clerkOrgId ||
        deps.connections.length !== next.connections.length ||
        deps.connections.some(({ _id }, index) => _id !== next.connections[index]._id);
      deps = next;
      applyConnectorStatuses(next);
      if (!isChanged) return;
      generation++;
      void testAll();
    }
  };
}
