import { ConvexHttpClient } from 'convex/browser';
import { makeFunctionReference } from 'convex/server';
import { fetchWithTimeout } from './fetchWithTimeout.ts';
import type { AgentOrigin } from '@halcyr/shared/messages';

const query = <Args extends Record<string, unknown>, Result>(name: string) =>
  makeFunctionReference<'query', Args, Result>(name);
const mutation = <Args extends Record<string, unknown>, Result = null>(name: string) =>
  makeFunctionReference<'mutation', Args, Result>(name);

export interface ConversationRow {
  _id: string;
  name?: string;
  connectionListId: string;
  model?: string;
  lastActivityAt?: number;
  lastAssistantStatus?: string;
}

export interface MessageRow {
  _id: string;
  _creationTime: number;
  role: string;
  content?: string;
  status?: string;
  model?: string;
  errorMessage?: string;
  agentOrigin?: AgentOrigin;
}

export interface OrganizationRow {
  /** Id in the data service; `id` is the sign-in service's. */
  organizationId: string;
  id: string;
  name: string;
  slug?: string | null;
  role: string;
}

export interface ConnectionListRow {
  _id: string;
  name: string;
  connectionIds: string[];
  summary?: string | null;
}

export interface ExtractRow {
  _id: string;
  _creationTime: number;
  lineageId?: string;
  toolName: string;
  status: string;
  rowCount: number;
  sizeBytes?: number;
  columns: { key: string; type: string }[];
  uploadedAt?: number;
}

export interface NewExtract extends Record<string, unknown> {
  conversationId: string;
  toolName: 'extract';
  /** The tool call's id. */
  nonce?: string;
  /** The first extract of the line that a refresh continues. */
  lineageId?: string;
  columns: unknown[];
  rowCount: number;
}

/** Every function of the data service that the host calls. */
export const CONVEX = {
  conversationsGet: query<{ id: string }, { organizationId: string } | null>('conversations:get'),
  conversationsList: query<Record<string, never>, ConversationRow[]>('conversations:list'),
  conversationsCreate: mutation<
    { connectionListId: string; model?: string; agentOrigin?: AgentOrigin },
    string
  >('conversations:create'),
  conversationsUpdateModel: mutation<{ id: string; model: string }>('conversations:updateModel'),
  conversationsSettle: mutation<{ id: string }>('conversations:settle'),
  conversationMessagesListByConversation: query<{ conversationId: string; limit?: number }, MessageRow[]>(
    'conversationMessages:listByConversation'
  ),
  organizationsListMine: query<Record<string, never>, OrganizationRow[]>('organizations:listMine'),
  connectionListsList: query<{ organizationId: string }, ConnectionListRow[]>('connectionLists:list'),
  extractsListByConversation: query<{ conversationId: string }, ExtractRow[]>(
    'src/routes/extracts/queries:listByConversation'
  ),
  extractsCreate: mutation<NewExtract, string>('src/routes/extracts/mutations:create'),
  extractsMarkFailed: mutation<{ id: string; error: string }>('src/routes/extracts/mutations:markFailed')
};

let convexUrl: string | null = null;

export function setConvexUrl(url: string): void {
  convexUrl = url;
}

/** A client of its own for each use, so that tool runs at the same time share no authentication. */
export async function createAuthedConvexClient(
  fetchFreshJwt: (template: string) => Promise<string>
): Promise<ConvexHttpClient> {
  if (!convexUrl) throw new Error('convex_url_not_set: call setConvexUrl() before createAuthedConvexClient');
  const token = await fetchFreshJwt('convex');
  const client = new ConvexHttpClient(convexUrl, {
    logger: false,
    fetch: (url, options) => fetchWithTimeout(url as string, options)
  });
  client.setAuth(token);
  return client;
}
