import type { ServerNotification } from '@modelcontextprotocol/sdk/types.js';
import type { AgentOrigin } from '@halcyr/shared/messages';
import { errorMessage } from '../base/logs.ts';
import type { AskLedger, AskResult } from './askLedger.ts';
import { runAsk, type AskDeps, type AskProgress } from './askTurn.ts';
import type { DataFunctions } from './dataFunctions.ts';
import { textBlock, wholeCharacters, type ToolResult } from './results.ts';

const PROGRESS_CHARACTERS = 400;

export interface AskArguments {
  conversationId?: string;
  environmentId?: string;
  question: string;
  model?: string;
  requestId?: string;
  callerModel?: string;
}

/** What the toolkit tells of the request that brought a call. */
export interface CallContext {
  signal: AbortSignal;
  _meta?: { progressToken?: string | number };
  sendNotification(notification: ServerNotification): Promise<void>;
}

export interface AskToolDeps {
  ledger: AskLedger;
  data: DataFunctions;
  turns: AskDeps;
}

const answer = (
  conversationId: string | null,
  { text, metadata, warnings, timedOut }: AskResult
): ToolResult => ({
  content: [textBlock(text), textBlock(JSON.stringify({ conversationId, metadata, warnings, timedOut }))]
});

/** Tells whoever asked how the turn is getting on, when they want to know. */
function notifier({ _meta, sendNotification }: CallContext): ((progress: AskProgress) => void) | undefined {
  const progressToken = _meta?.progressToken;
  if (progressToken === undefined) return undefined;
  let sent = 0;
  return (progress) => {
    const message =
      progress.kind === 'text'
        ? wholeCharacters(progress.textSoFar.slice(-PROGRESS_CHARACTERS))
        : `${progress.toolName}: ${progress.phase}`;
    const params = { progressToken, progress: ++sent, message };
    sendNotification({ method: 'notifications/progress', params }).catch(() => {});
  };
}

/** Asks in a conversation, or in a new one of an environment; throws with the reason when nothing comes of it. */
export async function ask(
  { conversationId, environmentId, question, model, requestId, callerModel }: AskArguments,
  context: CallContext,
  { ledger, data, turns }: AskToolDeps,
  originOf: (callerModel?: string) => AgentOrigin
): Promise<ToolResult> {
  if (Boolean(conversationId) === Boolean(environmentId))
    throw new Error('provide exactly one of conversationId or environmentId');
  const reservation = ledger.reserveAsk(requestId);
  if (reservation.cached) return answer(ledger.getAskRequestConversationId(requestId), reservation.cached);

  const agentOrigin = originOf(callerModel);
  let asked: string;
  try {
    if (environmentId)
      asked = (await data.createConversation(environmentId, model, agentOrigin)).conversationId;
    else {
      asked = conversationId!;
      // A turn that runs or is about to keeps its model.
      reservation.claim(asked);
      if (model !== undefined) await data.updateConversationModel(asked, model);
    }
  } catch (error) {
    reservation.rollback();
    throw error;
  }

  const result = await runAsk(
    {
      conversationId: asked,
      question,
      requestId,
      agentOrigin,
      reservation,
      signal: context.signal,
      onProgress: notifier(context)
    },
    turns
  );
  if (!result.timedOut)
    await data.settleConversation(asked).catch((error) => {
      result.warnings.push(`settle_failed: ${errorMessage(error)}`);
    });
  return answer(asked, result);
}
