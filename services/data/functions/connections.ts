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
  requireEnvironment,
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
  }),

  'connectionLists:list': query({ organizationId: z.string() }, (call, { organizationId }) => {
    requireMember(call, organizationId);
    return call.store.list('connectionLists', (row) => row.organizationId === organizationId);
  }),

  'connectionLists:get': query({ id: z.string() }, (call, { id }) => {
    const environment = call.store.get('connectionLists', id);
    return environment && membershipOf(call, environment.organizationId) ? environment : null;
  }),

  'connectionLists:create': mutation(
    { name: z.string(), connectionIds: z.array(z.string()), organizationId: z.string() },
    (call, { name, connectionIds, organizationId }) => {
      requireMember(call, organizationId);
      for (const id of connectionIds)
        if (call.store.get('connections', id)?.organizationId !== organizationId) notFound('connection');
      const environment = { name: requireName(name), connectionIds, organizationId };
      const { _id } = call.store.insert('connectionLists', environment);
      // An environment that nobody follows would show nowhere.
      call.store.insert('connectionListSubscriptions', { userId: call.user._id, connectionListId: _id });
      return _id;
    }
  ),

  'connectionLists:rename': mutation({ id: z.string(), name: z.string() }, (call, { id, name }) => {
    requireEnvironment(call, id);
    call.store.patch('connectionLists', id, { name: requireName(name) });
  }),

  'connectionListSubscriptions:list': query({}, (call) =>
    call.store
      .list('connectionListSubscriptions', (row) => row.userId === call.user._id)
      .map(({ connectionListId }) => ({ connectionListId }))
  ),

  'connectionListSubscriptions:subscribe': mutation(
    { connectionListId: z.string() },
    (call, { connectionListId }) => {
      requireEnvironment(call, connectionListId);
      if (subscriptionsOf(call, connectionListId).length === 0)
        call.store.insert('connectionListSubscriptions', { userId: call.user._id, connectionListId });
    }
  ),

  'connectionListSubscriptions:unsubscribe': mutation(
    { connectionListId: z.string() },
    (call, { connectionListId }) => {
      for (const { _id } of subscriptionsOf(call, connectionListId))
        call.store.delete('connectionListSubscriptions', _id);
    }
  )
};

function subscriptionsOf(call: Call, connectionListId: Id) {
  return call.store.list(
    'connectionListSubscriptions',
    (row) => row.userId === call.user._id && row.connectionListId === connectionListId
  );
}
