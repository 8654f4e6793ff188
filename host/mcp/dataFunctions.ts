import type { AgentOrigin } from '@halcyr/shared/messages';
import { CONVEX, createAuthedConvexClient } from '../base/dataService.ts';

/** What outside agents read and change at the data service, each call with a client of its own. */
export function createDataFunctions(fetchFreshJwt: (template: string) => Promise<string>) {
  const client = () => createAuthedConvexClient(fetchFreshJwt);

  return {
    async listWorkspaces() {
      const rows = await (await client()).query(CONVEX.organizationsListMine, {});
      return rows.map(({ organizationId, id, name, slug, role }) => ({
        workspaceId: organizationId,
        clerkOrgId: id,
        name,
        slug: slug ?? null,
        role
      }));
    },

    async listEnvironments(workspaceId: string) {
      const rows = await (await client()).query(CONVEX.connectionListsList, { organizationId: workspaceId });
      return rows.map(({ _id, name, connectionIds, summary }) => ({
        environmentId: _id,
        name,
        connectionCount: connectionIds.length,
        summary: summary ?? null
      }));
    },

    async listConversations(environmentId?: string) {
      const rows = await (await client()).query(CONVEX.conversationsList, {});
      return rows
        .filter(({ connectionListId }) => !environmentId || connectionListId === environmentId)
        .map(({ _id, name, connectionListId, model, lastActivityAt, lastAssistantStatus }) => ({
          conversationId: _id,
          name: name ?? null,
          environmentId: connectionListId,
          model: model ?? null,
          lastActivityAt,
          lastAssistantStatus: lastAssistantStatus ?? null
        }));
    },

    async getMessages(conversationId: string, limit?: number) {
      const rows = await (
        await client()
      ).query(CONVEX.conversationMessagesListByConversation, { conversationId, ...(limit && { limit }) });
      return rows.map(({ _id, _creationTime, role, content, status, model, errorMessage, agentOrigin }) => ({
        messageId: _id,
        role,
        content,
        status: status ?? null,
        model: model ?? null,
        errorMessage: errorMessage ?? null,
        agentOrigin: agentOrigin ?? null,
        createdAt: _creationTime
      }));
    },

    async listExtracts(conversationId: string) {
      const rows = await (await client()).query(CONVEX.extractsListByConversation, { conversationId });
      return rows.map((row) => ({
        extractId: row._id,
        lineageId: row.lineageId ?? null,
        toolName: row.toolName,
        status: row.status,
        rowCount: row.rowCount ?? null,
        sizeBytes: row.sizeBytes ?? null,
        columns: (row.columns ?? []).map(({ key, type }) => ({ name: key, type })),
        createdAt: row._creationTime,
        uploadedAt: row.uploadedAt ?? null
      }));
    },

    async createConversation(environmentId: string, model?: string, agentOrigin?: AgentOrigin) {
      const conversation = {
        connectionListId: environmentId,
        ...(model && { model }),
        ...(agentOrigin && { agentOrigin })
      };
      return { conversationId: await (await client()).mutation(CONVEX.conversationsCreate, conversation) };
    },

    async updateConversationModel(id: string, model: string) {
      await (await client()).mutation(CONVEX.conversationsUpdateModel, { id, model });
    },

    async settleConversation(id: string) {
      await (await client()).mutation(CONVEX.conversationsSettle, { id });
    }
  };
}

export type DataFunctions = ReturnType<typeof createDataFunctions>;
