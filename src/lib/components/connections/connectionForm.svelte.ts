import type { ConnectorWorker, NewConnection } from '@halcyr/shared/dataService';
import type { ConvexClient } from 'convex/browser';
import type { HostBridge } from '$bridge/channels';
import type { ConnectionTested } from '$lib/analytics/events';
import { getConnectionTypeEntry } from '$lib/connections/connectionTypes';
import { testViaConnectorWorker } from '$lib/connections/connectorJobs';
import { isWorkerOnline } from '$lib/connections/connectorWorkers';
import { backendMessage } from '$lib/data/backendMessage';
import { api } from '$lib/data/convex/api';
import { m } from '$messages';
import { buildSecret, hasSecret, isBigQuery, type SecretFields } from './connectionSecret';
import { explainResult, type ConnectionResult } from './explainFailure';

/** Everything that a test's result depends on; the name isn't part of it. */
export interface ConnectionInput extends SecretFields {
  runtimeChoice: 'local' | 'connector';
  workerId: string | null;
}

/** What somebody has entered so far. */
export interface Entered {
  name: string;
  input: ConnectionInput;
}

export interface ConnectionFormOptions {
  client: Pick<ConvexClient, 'action' | 'mutation' | 'onUpdate'>;
  host: Pick<HostBridge['connections'], 'encrypt' | 'test'>;
  /** The sign-in service's id of the organization. */
  clerkOrgId(): string | undefined;
  /** The data service's; absent while it loads, null when there is none. */
  organizationId(): string | null | undefined;
  /** Absent while they load. */
  workers(): ConnectorWorker[] | undefined;
  /** Whether this computer can reach IBM i itself, and what to tell the user when not. */
  as400(): { available: boolean; reason?: string };
  now(): number;
  onTested(tested: ConnectionTested): void;
  create(connection: NewConnection): Promise<unknown>;
  onSaved(): Promise<void>;
}

export type ConnectionForm = ReturnType<typeof createConnectionForm>;

const NOTHING: ConnectionInput = {
  type: null,
  uri: '',
  bqProjectId: '',
  bqLocation: '',
  bqKeyJson: '',
  runtimeChoice: 'local',
  workerId: null
};

/** A connection that is being set up: its fields, the test of them, and the saving. */
export function createConnectionForm(options: ConnectionFormOptions, entered?: Entered) {
  const { client, host, now } = options;
  let name = $state(entered?.name ?? '');
  /** Replaced with every edit, so that a result belongs to exactly what was tested. */
  let input = $state.raw(entered?.input ?? NOTHING);
  let outcome = $state.raw<{ of: ConnectionInput; result: ConnectionResult } | null>(null);
  let isTesting = $state(false);
  let isSaving = $state(false);

  const entry = $derived(input.type === null ? undefined : getConnectionTypeEntry(input.type));
  const isConnectorOnly = $derived(entry !== undefined && !entry.supportedRuntimes.includes('local'));
  const offersRuntimes = $derived(entry !== undefined && entry.supportedRuntimes.length > 1);
  const isConnector = $derived(isConnectorOnly || (offersRuntimes && input.runtimeChoice === 'connector'));

  const workerId = $derived(isConnector ? input.workerId : null);
  const activeWorkers = $derived(options.workers()?.filter(({ status }) => status === 'active'));
  const worker = $derived(activeWorkers?.find(({ _id }) => _id === workerId));

  const blockedReason = $derived.by(() => {
    if (isConnector) {
      if (!worker) return m.conn_test_worker_required();
      return isWorkerOnline(worker, now()) ? null : m.conn_test_worker_offline({ name: worker.name });
    }
    const { available, reason } = options.as400();
    return input.type === 'as400' && !available ? (reason ?? m.conn_driver_missing_as400()) : null;
  });

  const canTest = $derived(!isTesting && hasSecret(input) && blockedReason === null);
  const canSave = $derived(
    !isSaving &&
      options.organizationId() !== undefined &&
      name.trim() !== '' &&
      hasSecret(input) &&
      (!isConnector || workerId !== null)
  );

  async function encrypt(plaintext: string): Promise<string> {
    const clerkOrgId = options.clerkOrgId();
    if (!clerkOrgId) throw new Error(m.conn_no_organization());
    const key = await client.action(api.connectionActions.getOrgEncryptionKey, { clerkOrgId });
    const encrypted = await host.encrypt({ plaintext, key });
    if (!encrypted) throw new Error(m.conn_needs_desktop());
    return encrypted;
  }

  /** A worker gets the secret only encrypted; it has the organization's key too. */
  async function probe(type: string, secret: string): Promise<ConnectionResult> {
    const result = workerId
      ? await testViaConnectorWorker(client, {
          targetWorkerId: workerId,
          type,
          encryptedUri: await encrypt(secret)
        })
      : await host.test({ uri: secret, type });
    return explainResult(result, { type, secret });
  }

  async function test(): Promise<void> {
    const tested = input;
    const { type } = tested;
    if (type === null || !hasSecret(tested) || isTesting) return;
    const about = { type, isConnector };
    /** Drops what is no longer about the fields as they stand. */
    const report = (result: ConnectionResult, stage: ConnectionTested['stage']) => {
      if (tested !== input) return;
      outcome = { of: tested, result };
      options.onTested({ ...about, result, stage });
    };

    outcome = null;
    if (blockedReason) return report({ ok: false, error: blockedReason }, 'blocked');
    const built = buildSecret(tested);
    if (!built.ok) return report(built, 'secret');
    isTesting = true;
    try {
      report(await probe(type, built.secret), 'probe');
    } catch (error) {
      report({ ok: false, error: backendMessage(error) }, 'exception');
    } finally {
      isTesting = false;
    }
  }

  async function save(): Promise<void> {
    const { type } = input;
    if (type === null || !canSave) return;
    const fail = (error: string) => (outcome = { of: input, result: { ok: false, error } });
    const built = buildSecret(input);
    if (!built.ok) return void fail(built.error);
    const connection = {
      name: name.trim(),
      type,
      accessLevel: 'readWrite',
      ...(workerId && { runtime: 'connector' as const, connectorWorkerId: workerId })
    };
    isSaving = true;
    try {
      const organizationId = options.organizationId();
      if (!organizationId) throw new Error(m.conn_no_organization());
      const encryptedUri = await encrypt(built.secret);
      await options.create({ ...connection, encryptedUri, organizationId });
      await options.onSaved();
    } catch (error) {
      fail(backendMessage(error));
    } finally {
      isSaving = false;
    }
  }

  return {
    get name() {
      return name;
    },
    set name(value) {
      name = value;
    },
    get input() {
      return input;
    },
    edit(change: Partial<ConnectionInput>): void {
      input = { ...input, ...change };
    },
    /** Another type begins anew; only the name stays. */
    chooseType(type: string): void {
      if (type !== input.type) input = { ...NOTHING, type };
    },

    get entry() {
      return entry;
    },
    get isBigQuery() {
      return isBigQuery(entry);
    },
    /** The user may choose between this computer and a worker. */
    get offersRuntimes() {
      return offersRuntimes;
    },
    get isConnector() {
      return isConnector;
    },
    /** Absent while they load. */
    get activeWorkers() {
      return activeWorkers;
    },
    get worker() {
      return worker;
    },

    /** Why nothing can be tested as things are, or null. */
    get blockedReason() {
      return blockedReason;
    },
    get canTest() {
      return canTest;
    },
    get canSave() {
      return canSave;
    },
    get isTesting() {
      return isTesting;
    },
    get isSaving() {
      return isSaving;
    },
    /** Of the last test or saving, until a field that it depends on changes. */
    get result() {
      return outcome?.of === input ? outcome.result : null;
    },
    test,
    save
  };
}
