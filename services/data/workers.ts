import type { ConnectorJob, Id } from '../documents.ts';
import type { ServiceContext } from '../service.ts';

const HEARTBEAT = 30_000;
const WORKING_TIME = 800;
const PICK_UP_LIMIT = 60_000;

/** Plays the connector workers: one that was ever seen stays online and takes jobs, the others never do. */
export function playWorkers({ store, clock }: ServiceContext): () => void {
  const timers = new Map<Id, NodeJS.Timeout>();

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
    const outcome: Partial<ConnectorJob> = !isOnline
      ? { status: 'expired' }
      : job.kind === 'test'
        ? { status: 'completed', result: '{"ok":true}' }
        : { status: 'failed', error: 'This demonstration worker has no database to read from.' };
    const finish = () => {
      timers.delete(job._id);
      // A test may have ended the job in its own way.
      if (store.get('connectorJobs', job._id)?.status === 'waiting')
        store.patch('connectorJobs', job._id, outcome);
    };
    timers.set(job._id, setTimeout(finish, isOnline ? WORKING_TIME : PICK_UP_LIMIT));
  }

  beat();
  const heartbeat = setInterval(beat, HEARTBEAT);
  const stopListening = store.onChange((types) => {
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
