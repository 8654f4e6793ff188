import type { Connection, ConnectorWorker } from '@halcyr/shared/dataService';
import type { ConvexClient } from 'convex/browser';
import { untrack } from 'svelte';
import type { HostBridge } from '$bridge/channels';
import { getConnectionTypeEntry } from '$lib/connections/connectionTypes';
import { testConnectionViaConnector } from '$lib/connections/connectorJobs';
import { isWorkerOnline } from '$lib/connections/connectorWorkers';
import { decryptSecret, isLocal } from '$lib/connections/decryptUris';
import { backendMessage } from '$lib/data/backendMessage';
import { createSupersede } from '$lib/utils/supersede';
import { m } from '$messages';
import { explainResult, type ConnectionResult } from './explainFailure';

export interface ConnectionDetailOptions {
  client: Pick<ConvexClient, 'action' | 'mutation' | 'onUpdate'>;
  host: Pick<HostBridge['connections'], 'decrypt' | 'test'>;
  connection(): Connection;
  /** The sign-in service's id of the organization. */
  clerkOrgId(): string | undefined;
  /** Absent while they load. */
  workers(): ConnectorWorker[] | undefined;
  /** Whether this computer can reach IBM i itself, and what to tell the user when not. */
  as400(): { available: boolean; reason?: string };
  /** Settles when the connection runs on the worker. */
  rebind(workerId: string): Promise<unknown>;
}

/**
 * One connection that is looked after: its secret, the test of it and the worker that it runs on. Belongs to a single
 * connection; the next one needs another.
 */
export function createConnectionDetail(options: ConnectionDetailOptions) {
  const { client, host, connection } = options;
  /** The plain text lives here alone, beside what it was decrypted from. */
  let opened = $state.raw<{ ciphertext: string; secret: string } | null>(null);
  let isUnreadable = $state(false);
  let result = $state.raw<ConnectionResult | null>(null);
  let isTesting = $state(false);
  const supersede = createSupersede();
  /** Being bound; shown as chosen until that is decided. */
  let nextWorkerId = $state<string | null>(null);
  let rebindError = $state<string | null>(null);

  const type = $derived(connection().type);
  const isConnector = $derived(!isLocal(connection()));
  const ciphertext = $derived(connection().uris.at(0)?.encryptedUri);
  const secret = $derived(opened && opened.ciphertext === ciphertext ? opened.secret : null);
  const boundWorker = $derived(
    isConnector ? options.workers()?.find(({ _id }) => _id === connection().connectorWorkerId) : undefined
  );
  const worker = $derived(boundWorker?.status === 'active' ? boundWorker : undefined);

  /** When the workers last told of themselves. */
  const now = $derived((void options.workers(), Date.now()));

  const blockedReason = $derived.by(() => {
    if (isConnector) {
      if (!options.workers()) return null;
      if (!worker) return m.conn_test_worker_required();
      return isWorkerOnline(worker, now) ? null : m.conn_test_worker_offline({ name: worker.name });
    }
    const entry = getConnectionTypeEntry(type);
    if (entry && !entry.supportedRuntimes.includes('local'))
      return m.conn_connector_runtime_required({ label: entry.label() });
    const { available, reason } = options.as400();
    return type === 'as400' && !available ? (reason ?? m.conn_driver_missing_as400()) : null;
  });
  const canTest = $derived(
    !isTesting && blockedReason === null && (isConnector ? worker !== undefined : secret !== null)
  );

  async function decrypt(clerkOrgId: string, ciphertext: string): Promise<void> {
    isUnreadable = false;
    const text = await decryptSecret(client, clerkOrgId, ciphertext, host).catch(() => null);
    if (text) opened = { ciphertext, secret: text };
    else isUnreadable = true;
  }

  // A failed attempt is repeated when the connection changes.
  $effect(() => {
    const ciphertext = connection().uris.at(0)?.encryptedUri;
    const clerkOrgId = options.clerkOrgId();
    if (ciphertext && clerkOrgId && untrack(() => secret === null)) void decrypt(clerkOrgId, ciphertext);
  });

  return {
    get now() {
      return now;
    },
    get isConnector() {
      return isConnector;
    },
    /** Null until it is decrypted. */
    get secret() {
      return secret;
    },
    /** The last attempt to decrypt the secret has failed. */
    get isUnreadable() {
      return isUnreadable && secret === null;
    },
    /** The one that the connection belongs to, even if it was revoked. */
    get boundWorker() {
      return boundWorker;
    },
    /** The one that tests the connection. */
    get worker() {
      return worker;
    },
    get chosenWorkerId() {
      return nextWorkerId ?? worker?._id ?? '';
    },
    get rebindError() {
      return rebindError;
    },
    /** Why the connection can't be tested as things are, or null. */
    get blockedReason() {
      return blockedReason;
    },
    get canTest() {
      return canTest;
    },
    get isTesting() {
      return isTesting;
    },
    get result() {
      return result;
    },

    async test(): Promise<void> {
      if (!canTest) return;
      const about = { type, secret: secret ?? '' };
      const isLatest = supersede();
      isTesting = true;
      result = null;
      try {
        const outcome = isConnector
          ? await testConnectionViaConnector(client, connection()._id)
          : await host.test({ uri: about.secret, type });
        if (isLatest()) result = explainResult(outcome, about);
      } catch (error) {
        console.error('[connection] the test could not be started:', backendMessage(error));
      } finally {
        isTesting = false;
      }
    },

    async rebind(workerId: string): Promise<void> {
      if (!workerId) return;
      nextWorkerId = workerId;
      rebindError = null;
      try {
        await options.rebind(workerId);
        // What one worker reaches says nothing of the next one.
        supersede();
        result = null;
      } catch (error) {
        rebindError = backendMessage(error);
      } finally {
        nextWorkerId = null;
      }
    }
  };
}
