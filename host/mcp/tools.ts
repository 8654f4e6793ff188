import { McpServer } from '@modelcontextprotocol/sdk/server/mcp.js';
import type { AgentOrigin } from '@halcyr/shared/messages';
import * as z from 'zod';
import { createLog } from '../base/logs.ts';
import type { ExtractsRoom } from '../extracts/index.ts';
import { ask, type AskToolDeps, type CallContext } from './askTool.ts';
import type { ExtractFolder } from './extractFolder.ts';
import { errorResult, toolResult, type ToolResult } from './results.ts';

const log = createLog('mcp');

export interface McpToolDeps extends AskToolDeps, Pick<ExtractsRoom, 'fetchExtractRows'> {
  version: string;
  isSignedIn(): boolean;
  getCachedModels(): unknown[] | null;
  downloads: Pick<ExtractFolder, 'download'>;
}

const MODELS_NOTE =
  'The list is empty until the app WebSocket has authenticated. These are the valid values for ask and create_conversation model arguments.';

const text = z.string();
const conversationId = text.describe('Conversation id, from ask or list_conversations.');
const callerModel = text.optional().describe('Your own model id, for attribution.');

/** The protocol server of one session; every tool acts as the signed-in user. */
export function buildMcpServer(deps: McpToolDeps): McpServer {
  const { data } = deps;
  const server = new McpServer({ name: 'halcyr', version: deps.version });

  /** Names the agent as it introduced itself when the session began. */
  function buildAgentOrigin(callerModel?: string): AgentOrigin {
    const client = server.server.getClientVersion();
    return {
      clientName: client?.name || 'unknown-mcp-client',
      ...(client?.version && { clientVersion: client.version }),
      ...(callerModel && { callerModel })
    };
  }

  /** Runs a tool for the signed-in user; whatever fails is told to the agent. */
  async function guarded(toolName: string, body: () => Promise<ToolResult>): Promise<ToolResult> {
    const startedAt = performance.now();
    try {
      if (!deps.isSignedIn()) throw new Error('not_signed_in: open the Halcyr app and sign in, then retry');
      return await body();
    } catch (error) {
      return errorResult(error);
    } finally {
      log.info(`tool ${toolName} completed in ${Math.round(performance.now() - startedAt)}ms`);
    }
  }

  function register<Shape extends z.ZodRawShape>(
    name: string,
    title: string,
    description: string,
    inputSchema: Shape,
    run: (args: z.output<z.ZodObject<Shape>>, context: CallContext) => Promise<unknown>
  ): void {
    const call = (args: unknown, context: unknown) =>
      guarded(name, async () => {
        const result = await run(args as z.output<z.ZodObject<Shape>>, context as CallContext);
        return isToolResult(result) ? result : toolResult(result);
      });
    server.registerTool(name, { title, description, inputSchema }, call as never);
  }

  register(
    'list_workspaces',
    'List workspaces',
    "List the signed-in user's workspaces, the root of the hierarchy workspace → environment → conversation. Pass a workspaceId to list_environments.",
    {},
    () => data.listWorkspaces()
  );
  register(
    'list_environments',
    'List environments',
    'List the environments of a workspace. Pass an environmentId to list_conversations or create_conversation.',
    { workspaceId: text.describe('Workspace (organization) id, from list_workspaces.') },
    ({ workspaceId }) => data.listEnvironments(workspaceId)
  );
  register(
    'list_conversations',
    'List conversations',
    "List the user's 100 most recently active conversations. An environmentId filters within that window.",
    { environmentId: text.optional().describe('Environment (connection list) id, from list_environments.') },
    ({ environmentId }) => data.listConversations(environmentId)
  );
  register(
    'get_messages',
    'Get conversation messages',
    'Read the message history of a conversation from list_conversations.',
    { conversationId, limit: z.number().optional().describe('Maximum number of messages.') },
    ({ conversationId, limit }) => data.getMessages(conversationId, limit)
  );
  register(
    'list_extracts',
    'List conversation extracts',
    'List the extracts made for a conversation. Ask for an extract first, then call this with the conversationId before you read rows with get_extract_rows or save the Parquet file with download_extract.',
    { conversationId },
    ({ conversationId }) => data.listExtracts(conversationId)
  );
  register(
    'get_extract_rows',
    'Get extract rows',
    'Read one page of an extract as JSON rows: ask for an extract, find its extractId with list_extracts, then page with offset and limit.',
    {
      extractId: text.describe('Extract id, from list_extracts.'),
      offset: z.number().optional().describe('First row, counted from 0.'),
      limit: z.number().optional().describe('Most rows per page, capped by the server at 5000.')
    },
    async (page) => {
      const answer = await deps.fetchExtractRows(page);
      if (!answer.ok) throw new Error(answer.error);
      const { rows, offset, limit, total } = answer;
      return { rows, offset, limit, total };
    }
  );
  register(
    'download_extract',
    'Download extract parquet',
    'Download an extract as a local Parquet file, whose path works with DuckDB, pandas or another analysis tool on this computer. Repeated calls for the same extractId return the same file.',
    { extractId: text.describe('Extract id, from list_extracts.') },
    async ({ extractId }) => {
      const file = await deps.downloads.download(extractId);
      if (!file.cached) log.info(`download_extract extractId=${extractId} sizeBytes=${file.sizeBytes}`);
      return file;
    }
  );
  register(
    'create_conversation',
    'Create a conversation',
    'Create a conversation inside an environment from list_environments.',
    {
      environmentId: text.describe('Environment id, from list_environments.'),
      model: text.optional().describe('Model id for the conversation, from list_models.'),
      callerModel
    },
    ({ environmentId, model, callerModel }) =>
      data.createConversation(environmentId, model, buildAgentOrigin(callerModel))
  );
  register(
    'list_models',
    'List models',
    'List the model ids that the signed-in application has cached: the valid values of the model argument of ask and create_conversation.',
    {},
    async () => ({ models: deps.getCachedModels() ?? [], note: MODELS_NOTE })
  );
  register(
    'ask',
    'Ask Halcyr',
    "Ask a question in an existing conversation, or start a new one in an environment. A turn may take minutes while database tools run; partial output streams as progress notifications. The conversation must belong to the signed-in user. Completed turns are filed into the collapsed Settled group of the sidebar, and a later ask un-settles them. The result's JSON block carries the conversationId for follow-up asks.",
    {
      conversationId: text
        .optional()
        .describe(
          'Continues an existing conversation, from create_conversation, list_conversations or an earlier ask.'
        ),
      environmentId: text
        .optional()
        .describe('Starts a new conversation in that environment and asks there.'),
      question: text.min(1),
      model: text.optional().describe('Model id for the conversation; stays until it is changed again.'),
      requestId: text
        .optional()
        .describe('Idempotency key: calling again with the same requestId never starts a second turn.'),
      callerModel
    },
    (args, context) => ask(args, context, deps, buildAgentOrigin)
  );
  return server;
}

const isToolResult = (result: unknown): result is ToolResult =>
  typeof result === 'object' && result !== null && 'content' in result && Array.isArray(result.content);
