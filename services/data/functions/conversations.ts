import { CONVERSATIONS_LISTED } from '@halcyr/shared/dataService';
import { z } from 'zod';
import type { Conversation } from '../../documents.ts';
import type { Patch } from '../../store.ts';
import {
  type Call,
  mutation,
  query,
  Refused,
  requireConversation,
  requireEnvironment,
  requireName,
  visibleConversation
} from '../call.ts';

/** Of the listed conversations: however many are pinned, new ones still have their place. */
const PINNED_LISTED = CONVERSATIONS_LISTED / 2;
/** Nor does much work in one organization push out those of another. */
const LISTED_OF_EACH_ORGANIZATION = CONVERSATIONS_LISTED / 5;

const id = { id: z.string() };

/** A mutation that sets some fields of the caller's own conversation. */
const change = (fields: (call: Call) => Patch<Conversation>) =>
  mutation(id, (call, { id }) => {
    requireConversation(call, id);
    call.store.patch('conversations', id, fields(call));
  });

const lastActivity = (row: Conversation) => row.lastActivityAt ?? row._creationTime;

export const conversations = {
  'conversations:list': query(
    { includeRecap: z.boolean().optional(), archived: z.boolean().optional() },
    (call, { includeRecap = false, archived = false }) => {
      const newestFirst = call.store
        .list(
          'conversations',
          (row) => row.userId === call.user._id && (row.archivedAt !== undefined) === archived
        )
        .sort((a, b) => lastActivity(b) - lastActivity(a));
      // A pinned one stays, however old it grows.
      const pinned = newestFirst.filter(({ isPinned }) => isPinned).slice(0, PINNED_LISTED);
      const counts = new Map<string, number>();
      const ofEach = newestFirst.filter(({ organizationId }) => {
        const count = (counts.get(organizationId) ?? 0) + 1;
        counts.set(organizationId, count);
        return count <= LISTED_OF_EACH_ORGANIZATION;
      });
      const wanted = new Set([...pinned, ...ofEach, ...newestFirst]);
      const kept = new Set([...wanted].slice(0, CONVERSATIONS_LISTED));
      return newestFirst
        .filter((row) => kept.has(row))
        .map(({ intentRecap, ...row }) => (includeRecap ? { ...row, intentRecap } : row));
    }
  ),

  'conversations:get': query(id, (call, { id }) => visibleConversation(call, id)),

  'conversations:getRecap': query(id, (call, { id }) => {
    const conversation = visibleConversation(call, id);
    return (
      conversation && {
        intentRecap: conversation.intentRecap,
        recapUpdatedAt: conversation.recapUpdatedAt
      }
    );
  }),

  'conversations:create': mutation(
    {
      connectionListId: z.string(),
      model: z.string().optional(),
      agentOrigin: z
        .object({
          clientName: z.string(),
          clientVersion: z.string().optional(),
          callerModel: z.string().optional()
        })
        .optional()
    },
    (call, fields) => {
      const { organizationId } = requireEnvironment(call, fields.connectionListId);
      return call.store.insert('conversations', {
        ...fields,
        userId: call.user._id,
        organizationId,
        lastActivityAt: call.now
      })._id;
    }
  ),

  'conversations:rename': mutation({ ...id, name: z.string() }, (call, { id, name }) => {
    requireConversation(call, id);
    call.store.patch('conversations', id, { name: requireName(name) });
  }),

  'conversations:updateModel': mutation({ ...id, model: z.string() }, (call, { id, model }) => {
    requireConversation(call, id);
    call.store.patch('conversations', id, { model });
  }),

  'conversations:setPinned': mutation({ ...id, pinned: z.boolean() }, (call, { id, pinned }) => {
    requireConversation(call, id);
    call.store.patch('conversations', id, { isPinned: pinned });
  }),

  'conversations:archive': change((call) => ({ archivedAt: call.now })),
  'conversations:unarchive': change(() => ({ archivedAt: undefined })),
  'conversations:settle': change((call) => ({ settledAt: call.now })),
  'conversations:unsettle': change(() => ({ settledAt: undefined })),

  'conversationMessages:listByConversation': query(
    { conversationId: z.string(), limit: z.number().int().positive().optional() },
    (call, { conversationId, limit = Infinity }) => {
      requireConversation(call, conversationId);
      return call.store
        .list('conversationMessages', (row) => row.conversationId === conversationId)
        .slice(-limit);
    }
  ),

  'conversationStreamSnapshots:getForConversation': query(
    { conversationId: z.string() },
    (call, { conversationId }) => {
      requireConversation(call, conversationId);
      return (
        call.store.list('streamSnapshots', (row) => row.conversationId === conversationId).at(-1) ?? null
      );
    }
  ),

  'llmMessageCalls:adminListForTurn': query(
    {
      messageId: z.string(),
      paginationOpts: z.object({
        numItems: z.number(),
        cursor: z.string().nullable(),
        endCursor: z.string().nullish()
      })
    },
    (call, { messageId, paginationOpts: { numItems, cursor, endCursor } }) => {
      if (!call.user.isStaff) throw new Refused('Only staff may see usage diagnostics.', 'FORBIDDEN');
      const rows = call.store.list('llmMessageCalls', (row) => row.messageId === messageId);
      const start = Number(cursor ?? 0);
      const end = endCursor ? Number(endCursor) : Math.min(start + numItems, rows.length);
      return { page: rows.slice(start, end), isDone: end >= rows.length, continueCursor: String(end) };
    }
  )
};
