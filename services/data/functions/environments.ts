import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import type { EnvironmentMemory, ErDiagram, Id } from '../../documents.ts';
import {
  type Call,
  membershipOf,
  mutation,
  notFound,
  query,
  refuse,
  requireEnvironment,
  requireMember,
  requireName
} from '../call.ts';

const MEMORY_LENGTH = 500;
const MEMORIES_PER_SCOPE = 50;

const connectionListId = { connectionListId: z.string() };

function memoriesOf(call: Call, connectionListId: Id, scope: EnvironmentMemory['scope']) {
  return call.store.list(
    'environmentMemories',
    (row) =>
      row.connectionListId === connectionListId &&
      row.scope === scope &&
      (scope === 'shared' || row.userId === call.user._id)
  );
}

function requireMemory(call: Call, id: Id): void {
  const memory = call.store.get('environmentMemories', id) ?? notFound('memory');
  requireEnvironment(call, memory.connectionListId);
  if (memory.scope === 'user' && memory.userId !== call.user._id) notFound('memory');
}

function requireShort(content: string): string {
  if (content.length > MEMORY_LENGTH) refuse(`Memory too long: at most ${MEMORY_LENGTH} characters.`);
  return content;
}

function diagramOf(call: Call, connectionListId: Id): ErDiagram | null {
  requireEnvironment(call, connectionListId);
  return call.store.list('erDiagrams', (row) => row.connectionListId === connectionListId)[0] ?? null;
}

function requireDiagram(call: Call, connectionListId: Id): ErDiagram {
  return diagramOf(call, connectionListId) ?? notFound('diagram');
}

function subscriptionsOf(call: Call, connectionListId: Id) {
  return call.store.list(
    'connectionListSubscriptions',
    (row) => row.userId === call.user._id && row.connectionListId === connectionListId
  );
}

function follow(call: Call, connectionListId: Id): void {
  if (subscriptionsOf(call, connectionListId).length === 0)
    call.store.insert('connectionListSubscriptions', { userId: call.user._id, connectionListId });
}

export const environments = {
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
      // The window asks for one whenever a conversation begins with a connection, and none can be removed.
      const same = call.store.list(
        'connectionLists',
        (row) =>
          row.organizationId === organizationId &&
          row.name === environment.name &&
          String(row.connectionIds) === String(connectionIds)
      );
      const { _id } = same[0] ?? call.store.insert('connectionLists', environment);
      // An environment that nobody follows would show nowhere.
      follow(call, _id);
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
      follow(call, connectionListId);
    }
  ),

  'connectionListSubscriptions:unsubscribe': mutation(
    { connectionListId: z.string() },
    (call, { connectionListId }) => {
      for (const { _id } of subscriptionsOf(call, connectionListId))
        call.store.delete('connectionListSubscriptions', _id);
    }
  ),

  'memories:list': query(connectionListId, (call, { connectionListId }) => {
    requireEnvironment(call, connectionListId);
    return {
      shared: memoriesOf(call, connectionListId, 'shared'),
      mine: memoriesOf(call, connectionListId, 'user')
    };
  }),

  'memories:create': mutation(
    { ...connectionListId, scope: z.enum(['shared', 'user']), content: z.string() },
    (call, { connectionListId, scope, content }) => {
      requireEnvironment(call, connectionListId);
      requireShort(content);
      if (memoriesOf(call, connectionListId, scope).length >= MEMORIES_PER_SCOPE)
        refuse(`Memory limit reached: at most ${MEMORIES_PER_SCOPE}.`);
      const memory = { connectionListId, scope, content, userId: call.user._id };
      return call.store.insert('environmentMemories', memory)._id;
    }
  ),

  'memories:update': mutation({ id: z.string(), content: z.string() }, (call, { id, content }) => {
    requireMemory(call, id);
    call.store.patch('environmentMemories', id, { content: requireShort(content) });
  }),

  'memories:remove': mutation({ id: z.string() }, (call, { id }) => {
    requireMemory(call, id);
    call.store.delete('environmentMemories', id);
  }),

  'erDiagrams:getByConnectionListId': query(connectionListId, (call, { connectionListId }) =>
    diagramOf(call, connectionListId)
  ),

  'erDiagrams:updateNodePosition': mutation(
    { ...connectionListId, schema: z.string().optional(), table: z.string(), x: z.number(), y: z.number() },
    (call, { connectionListId, schema, table, x, y }) => {
      const diagram = requireDiagram(call, connectionListId);
      const nodes = diagram.nodes.map((node) =>
        node.schema === schema && node.table === table ? { ...node, position: { x, y } } : node
      );
      call.store.patch('erDiagrams', diagram._id, { nodes });
    }
  ),

  'erDiagrams:addEdge': mutation(
    {
      ...connectionListId,
      fromSchema: z.string().optional(),
      fromTable: z.string(),
      fromColumn: z.string(),
      toSchema: z.string().optional(),
      toTable: z.string(),
      toColumn: z.string(),
      source: z.literal('user')
    },
    (call, { connectionListId, ...fields }) => {
      const diagram = requireDiagram(call, connectionListId);
      const edge = { ...fields, id: randomUUID(), reason: '' };
      call.store.patch('erDiagrams', diagram._id, { edges: [...diagram.edges, edge] });
    }
  ),

  'erDiagrams:removeEdge': mutation(
    { ...connectionListId, edgeId: z.string() },
    (call, { connectionListId, edgeId }) => {
      const diagram = requireDiagram(call, connectionListId);
      const edges = diagram.edges.filter((edge) => edge.id !== edgeId);
      call.store.patch('erDiagrams', diagram._id, { edges });
    }
  )
};
