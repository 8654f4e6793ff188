import { CONVEX, createAuthedConvexClient } from '../base/dataService.ts';

/** The sign-in service's id of the organization that a conversation belongs to. */
export async function resolveConvexMeta(
  fetchFreshJwt: (template: string) => Promise<string>,
  conversationId: string
): Promise<{ clerkOrgId: string }> {
  const client = await createAuthedConvexClient(fetchFreshJwt);
  const [conversation, organizations] = await Promise.all([
    client.query(CONVEX.conversationsGet, { id: conversationId }),
    client.query(CONVEX.organizationsListMine, {})
  ]);
  const own = organizations.find((row) => row.organizationId === conversation?.organizationId);
  if (!own) throw new Error('org_not_found_for_conversation');
  return { clerkOrgId: own.id };
}
