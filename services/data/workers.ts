import type { ConnectorJob, ConnectorWorker, Id } from '../documents.ts';
import { storeExtract } from '../extracts/storage.ts';
import { openInvoices } from '../seedLedger.ts';
import type { ServiceContext } from '../service.ts';

const HEARTBEAT = 30_000;
const WORKING_TIME = 800;
const PICK_UP_LIMIT = 60_000;
const INSTALLING_TIME = 8_000;

/**
 * Plays the connector workers: one that was ever seen stays online and takes jobs, and so does a newly registered one,
 * as if somebody installed it at once. The others never do.
 */
export function playWorkers(context: ServiceContext): () => void {
  const { store, clock } = context;
  const timers = new Map<Id, NodeJS.Timeout>();
  const startedAt = clock();

  function install({ _id }: ConnectorWorker): void {
    const connect = () => {
      timers.delete(_id);
      if (store.get('connectorWorkers', _id)?.status === 'active')
        store.patch('connectorWorkers', _id, { lastSeenAt: clock(), version: '1.8.2' });
    };
    timers.set(_id, setTimeout(connect, INSTALLING_TIME));
  }

  function beat(): void {
    store.transact(() => {
      for (const { _id } of store.list('connectorWorkers', ({ status, lastSeenAt }) =>
        Boolean(status === 'active' && lastSeenAt)
      ))
        store.patch('connectorWorkers', _id, { lastSeenAt: clock() });
    });
  }

  function schedule(job: ConnectorJob): void {
    const worker = store.get('connectorWorkers', job.workerId);
    const isOnline = worker?.status === 'active' && worker.lastSeenAt !== null;
    const finish = () => {
      timers.delete(job._id);
      // A test may have ended the job in its own way.
      if (store.get('connectorJobs', job._id)?.status !== 'waiting') return;
      store.patch('connectorJobs', job._id, isOnline ? work(job) : { status: 'expired' });
    };
    timers.set(job._id, setTimeout(finish, isOnline ? WORKING_TIME : PICK_UP_LIMIT));
  }

  function work({ kind, input, organizationId }: ConnectorJob): Partial<ConnectorJob> {
    if (kind === 'test') return { status: 'completed', result: '{"ok":true}' };
    try {
      const { conversationId, toolCallId: nonce } = JSON.parse(input).__meta;
      if (store.get('conversations', conversationId)?.organizationId !== organizationId)
        throw new Error('This conversation does not exist.');
      // Whatever was asked: the worker has nothing but the ledger's open invoices.
      const earlier = store.list('extracts', (row) => row.conversationId === conversationId);
      const { columns, rows } = openInvoices(earlier.length);
      const extract = { conversationId, toolName: 'extract', nonce, columns };
      const { _id: extractId } = storeExtract(context, extract, rows);
      return { status: 'completed', result: JSON.stringify({ extractId, rowCount: rows.length }) };
    } catch (error) {
      return { status: 'failed', error: String(error) };
    }
  }

  beat();
  const heartbeat = setInterval(beat, HEARTBEAT);
  const stopListening = store.onChange((types) => {
    if (types.has('connectorWorkers'))
      store
        .list(
          'connectorWorkers',
          ({ _id, status, lastSeenAt, _creationTime }) =>
            status === 'active' && lastSeenAt === null && _creationTime > startedAt && !timers.has(_id)
        )
        .forEach(install);
    if (!types.has('connectorJobs')) return;
    store
      .list('connectorJobs', ({ _id, status }) => status === 'waiting' && !timers.has(_id))
      .forEach(schedule);
  });
  return () => {
    clearInterval(heartbeat);
    stopListening();
    timers.forEach(clearTimeout);
  };
}
