import type { ConnectorJob } from '@halcyr/shared/dataService';
import type { ConvexClient } from 'convex/browser';
import { api } from '$lib/data/convex/api';
import { m } from '$messages';

const CONNECTOR_JOB_TIMEOUT_MS = 90_000;

export type JobOutcome = { ok: true; result?: string } | { ok: false; error: string };

type JobClient = Pick<ConvexClient, 'mutation' | 'onUpdate'>;

/** Null while the job waits or runs. */
function outcomeOf(job: ConnectorJob | null): JobOutcome | null {
  switch (job?.status) {
    case 'completed':
      return { ok: true, result: job.result };
    case 'failed':
      return { ok: false, error: job.error || 'failed' };
    case 'expired':
      return { ok: false, error: m.conn_test_worker_not_picked_up() };
    default:
      return null;
  }
}

/** Follows a job of a connector worker to its end, or until the time is up. */
export function waitForConnectorJob(
  client: Pick<JobClient, 'onUpdate'>,
  jobId: string,
  { timeoutMs = CONNECTOR_JOB_TIMEOUT_MS }: { timeoutMs?: number } = {}
): Promise<JobOutcome> {
  return new Promise((resolve) => {
    const settle = (outcome: JobOutcome) => {
      clearTimeout(timer);
      unsubscribe();
      resolve(outcome);
    };
    const timer = setTimeout(() => settle({ ok: false, error: m.conn_test_worker_timeout() }), timeoutMs);
    const unsubscribe = client.onUpdate(
      api.connectorJobs.get,
      { jobId },
      (job) => {
        const outcome = outcomeOf(job);
        if (outcome) settle(outcome);
      },
      ({ message }) => settle({ ok: false, error: message })
    );
  });
}

/** Tests a connection that is not saved yet, on the worker of the user's choice. */
export async function testViaConnectorWorker(
  client: JobClient,
  { targetWorkerId, ...connection }: { targetWorkerId: string; type: string; encryptedUri: string }
): Promise<JobOutcome> {
  const input = JSON.stringify(connection);
  const jobId = await client.mutation(api.connectorJobs.enqueueTest, { targetWorkerId, input });
  return waitForConnectorJob(client, jobId);
}

/** Tests a saved connection on the worker that it runs on. */
export async function testConnectionViaConnector(
  client: JobClient,
  connectionId: string
): Promise<JobOutcome> {
  const jobId = await client.mutation(api.connectorJobs.enqueue, { connectionId, kind: 'test', input: '{}' });
  return waitForConnectorJob(client, jobId);
}
