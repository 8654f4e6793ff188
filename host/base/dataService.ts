import type { ConvexHttpClient } from 'convex/browser';
import { makeFunctionReference } from 'convex/server';
import { fetchWithTimeout } from './fetchWithTimeout.ts';
import type { DataReference, FunctionName } from '@halcyr/shared/dataService';

const refer = <Name extends FunctionName>(name: Name) =>
  makeFunctionReference<
    DataReference<Name>['_type'],
    DataReference<Name>['_args'],
    DataReference<Name>['_returnType']
  >(name);

/** Every function of the data service that the host calls. */
export const CONVEX = {
  conversationsGet: refer('conversations:get'),
  conversationsList: refer('conversations:list'),
  conversationsCreate: refer('conversations:create'),
  conversationsUpdateModel: refer('conversations:updateModel'),
  conversationsSettle: refer('conversations:settle'),
  conversationMessagesListByConversation: refer('conversationMessages:listByConversation'),
  organizationsListMine: refer('organizations:listMine'),
  connectionListsList: refer('connectionLists:list'),
  extractsListByConversation: refer('src/routes/extracts/queries:listByConversation'),
  extractsCreate: refer('src/routes/extracts/mutations:create'),
  extractsMarkFailed: refer('src/routes/extracts/mutations:markFailed')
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
  const { ConvexHttpClient } = await import('convex/browser');
  const token = await fetchFreshJwt('convex');
  const client = new ConvexHttpClient(convexUrl, {
    logger: false,
    fetch: (url, options) => fetchWithTimeout(url as string, options)
  });
  client.setAuth(token);
  return client;
}
