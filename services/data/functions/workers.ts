import { randomBytes } from 'node:crypto';
import { z } from 'zod';
import type { ConnectorWorker, Id } from '../../documents.ts';
import { encrypt } from '../../secrets.ts';
import {
  action,
  type Call,
  mutation,
  notFound,
  query,
  refuse,
  requireAdmin,
  requireMember,
  requireName
} from '../call.ts';

const workerId = { workerId: z.string() };

function requireManagedWorker(call: Call, id: Id): ConnectorWorker {
  const worker = call.store.get('connectorWorkers', id) ?? notFound('worker');
  requireAdmin(call, worker.organizationId);
  return worker;
}

export const workers = {
  'connectorWorkers:list': query({ organizationId: z.string() }, (call, { organizationId }) => {
    requireMember(call, organizationId);
    return call.store
      .list('connectorWorkers', (row) => row.organizationId === organizationId)
      .map(({ encryptedKey: _, ...worker }) => worker);
  }),

  'connectorWorkers:getEncryptedKey': query(
    workerId,
    (call, { workerId }) => requireManagedWorker(call, workerId).encryptedKey
  ),

  'connectorWorkers:rename': mutation({ ...workerId, name: z.string() }, (call, { workerId, name }) => {
    requireManagedWorker(call, workerId);
    call.store.patch('connectorWorkers', workerId, { name: requireName(name) });
  }),

  'connectorWorkers:revoke': mutation(workerId, (call, { workerId }) => {
    requireManagedWorker(call, workerId);
    call.store.patch('connectorWorkers', workerId, { status: 'revoked' });
  }),

  'connectorWorkers:remove': mutation(workerId, (call, { workerId }) => {
    if (requireManagedWorker(call, workerId).status !== 'revoked')
      refuse('Only a revoked worker can be removed.');
    if (call.store.list('connections', (row) => row.connectorWorkerId === workerId).length > 0)
      refuse('worker_has_connections');
    call.store.delete('connectorWorkers', workerId);
  }),

  'connectorActions:registerWorker': action(
    { organizationId: z.string(), name: z.string() },
    (call, { organizationId, name }) => {
      requireAdmin(call, organizationId);
      const key = `hcw_${randomBytes(24).toString('base64url')}`;
      call.store.insert('connectorWorkers', {
        organizationId,
        name: requireName(name),
        status: 'active',
        keyPrefix: key.slice(0, 8),
        lastSeenAt: null,
        encryptedKey: encrypt(key, call.store.get('organizations', organizationId)!.encryptionKey)
      });
      return { key };
    }
  ),

  'connectorJobs:enqueue': mutation(
    { connectionId: z.string(), kind: z.enum(['test', 'extract']), input: z.string() },
    (call, { connectionId, kind, input }) => {
      const connection = call.store.get('connections', connectionId) ?? notFound('connection');
      const { organizationId, connectorWorkerId } = connection;
      if (kind === 'test') requireAdmin(call, organizationId);
      else requireMember(call, organizationId);
      const workerId = connectorWorkerId ?? refuse('No worker serves this connection.');
      return call.store.insert('connectorJobs', { organizationId, workerId, kind, input, status: 'waiting' })
        ._id;
    }
  ),

  'connectorJobs:enqueueTest': mutation(
    { targetWorkerId: z.string(), input: z.string() },
    (call, { targetWorkerId, input }) => {
      const { organizationId } = requireManagedWorker(call, targetWorkerId);
      const job = {
        organizationId,
        workerId: targetWorkerId,
        kind: 'test',
        input,
        status: 'waiting'
      } as const;
      return call.store.insert('connectorJobs', job)._id;
    }
  ),

  'connectorJobs:get': query({ jobId: z.string() }, (call, { jobId }) => {
    const job = call.store.get('connectorJobs', jobId) ?? notFound('job');
    requireMember(call, job.organizationId);
    return job;
  })
};
