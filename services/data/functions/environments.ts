import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import type { EnvironmentMemory, ErDiagram, Id } from '../../documents.ts';
import { type Call, mutation, notFound, query, refuse, requireEnvironment } from '../call.ts';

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

export const environments = {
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
