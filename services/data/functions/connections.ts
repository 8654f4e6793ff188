import { DATABASE_TYPES } from '@halcyr/shared/databases';
import { z } from 'zod';
import type { Id } from '../../documents.ts';
import {
  action,
  type Call,
  membershipOf,
  mutation,
  notFound,
  query,
  refuse,
  Refused,
  requireAdmin,
  requireMember,
  requireName
} from '../call.ts';

const connectionType = z.string().refine((type) => DATABASE_TYPES.some((known) => known === type));

function requireActiveWorker(call: Call, workerId: Id, organizationId: Id): void {
  const worker = call.store.get('connectorWorkers', workerId);
  if (worker?.organizationId !== organizationId || worker.status !== 'active')
    refuse('This worker is not an active worker of the organization.');
}

export const connections = {
  'connections:lookupIds': query(
    { clerkUserId: z.string(), clerkOrgId: z.string().optional() },
    (call, { clerkUserId, clerkOrgId }) => {
      if (clerkUserId !== call.user.clerkUserId) return null;
      const [organization] = call.store.list(
        'organizations',
        (row) => row.clerkOrgId === clerkOrgId && membershipOf(call, row._id) !== null
      );
      return organization ? { organizationId: organization._id } : null;
    }
  ),

  'connections:list': query({ organizationId: z.string() }, (call, { organizationId }) => {
    requireMember(call, organizationId);
    return call.store.list('connections', (row) => row.organizationId === organizationId);
  }),

  'connections:create': mutation(
    {
      name: z.string(),
      type: connectionType,
      encryptedUri: z.string().regex(/^[0-9a-f]{24}:[0-9a-f]{32}:([0-9a-f]{2})+$/),
      accessLevel: z.string(),
      organizationId: z.string(),
      runtime: z.enum(['local', 'connector']).optional(),
      connectorWorkerId: z.string().optional()
    },
    (call, { encryptedUri, accessLevel, ...fields }) => {
      requireAdmin(call, fields.organizationId);
      if (fields.runtime === 'connector')
        requireActiveWorker(call, fields.connectorWorkerId ?? '', fields.organizationId);
      const uris = [{ encryptedUri, accessLevel }];
      return call.store.insert('connections', { ...fields, name: requireName(fields.name), uris })._id;
    }
  ),

  'connections:update': mutation(
    {
      connectionId: z.string(),
      name: z.string().optional(),
      connectorWorkerId: z.string().optional()
    },
    (call, { connectionId, name, connectorWorkerId }) => {
      const connection = call.store.get('connections', connectionId) ?? notFound('connection');
      requireAdmin(call, connection.organizationId);
      if (name !== undefined) call.store.patch('connections', connectionId, { name: requireName(name) });
      if (connectorWorkerId !== undefined) {
        requireActiveWorker(call, connectorWorkerId, connection.organizationId);
        call.store.patch('connections', connectionId, { connectorWorkerId });
      }
    }
  ),

  'connectionActions:getOrgEncryptionKey': action({ clerkOrgId: z.string() }, (call, { clerkOrgId }) => {
    const [organization] = call.store.list('organizations', (row) => row.clerkOrgId === clerkOrgId);
    if (!organization || !membershipOf(call, organization._id))
      throw new Refused('You are not a member of this organization.', 'FORBIDDEN');
    return organization.encryptionKey;
  })
};
