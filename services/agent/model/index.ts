import { generateText, streamText, type ModelMessage } from 'ai';
import type { Id } from '../../documents.ts';
import type { Answerer } from '../answerer.ts';
import { localConnections } from '../connections.ts';
import { languageOf } from '../language.ts';
import { TurnFailure, type Stage, type Turn } from '../turn.ts';
import type { ModelCall } from '../usage.ts';
import type { ProviderAccess } from './access.ts';
import { retell, toolMessage } from './history.ts';
import { writeInstructions } from './instructions.ts';
import { LOOK_BACK, readLookBack } from './lookBack.ts';
import { createModelOffers, type OfferedModel } from './offers.ts';
import { connect } from './providers.ts';
import { checkEnd, createSilence, measure, relay } from './relay.ts';
import { ASK_USER, describeTools, questionsSchema, runTool } from './tools.ts';
import { explain, recognize } from './troubles.ts';

/** Of one turn; then the model has to answer with what it has found. */
const LIMITS = { steps: 24, tokens: 1_500_000, time: 20 * 60_000 };
/** How long a model may say nothing at all. */
const LONGEST_SILENCE = 5 * 60_000;
const LOOK_BACK_PATIENCE = 60_000;

/** Lets language models answer, with the tools of the desktop. */
export function createModelAnswerer(stage: Stage, accesses: ProviderAccess[]): Answerer {
  // The package would print what it does without, with parts of the request.
  globalThis.AI_SDK_LOG_WARNINGS = false;
  const { store, clock, signal } = stage;
  const models = createModelOffers(accesses.map(connect), stage);

  /** As much thought as the user wishes this model to take. */
  function levelOf({ summary }: OfferedModel, userId: Id) {
    const [preferences] = store.list('userPreferences', (row) => row.userId === userId);
    const chosen = preferences?.modelReasoningPreferences?.[summary.id];
    return chosen && summary.reasoningLevels?.includes(chosen) ? chosen : summary.thinkingEffort;
  }

  /** What was said in the conversation up to this turn's question. */
  function past({ conversation, messageId }: Turn): ModelMessage[] {
    const rows = store.list('conversationMessages', (row) => row.conversationId === conversation._id);
    return retell(
      rows.slice(
        0,
        rows.findIndex(({ _id }) => _id === messageId)
      )
    );
  }

  function noteCall(turn: Turn, { model, provider }: OfferedModel, startedAt: number, call: CallNotes): void {
    const callNumber = (turn.calls ??= []).length + 1;
    turn.calls.push({
      ...call,
      callNumber,
      segmentId: `segment-${callNumber}`,
      requestedModel: model.name,
      provider: provider.id,
      durationMs: clock() - startedAt
    });
  }

  /** Goes on from what has been `said` in this turn until the model has nothing more to do. */
  async function converse(turn: Turn, said: ModelMessage[], canPromptUser: boolean): Promise<void> {
    const offered = await models.find(turn.model);
    const { provider, model } = offered;
    const { conversation } = turn;
    const connections = localConnections(store, conversation);
    const system = writeInstructions(stage, conversation, connections);
    const tools = describeTools(connections, canPromptUser);
    const before = past(turn);
    const deadline = clock() + LIMITS.time;
    turn.thinkingEffort = levelOf(offered, conversation.userId);
    turn.calls ??= [];

    for (;;) {
      const tokens = turn.calls.reduce((sum, call) => sum + (call.inputTokens ?? 0), 0);
      const isLast = turn.calls.length >= LIMITS.steps || tokens > LIMITS.tokens || clock() > deadline;
      const [startedAt, blockStart] = [clock(), turn.said.length];
      const silence = createSilence(LONGEST_SILENCE);
      const step = streamText({
        model: provider.model(model.name),
        system,
        messages: [...before, ...said, ...(isLast ? [ANSWER_NOW] : [])],
        tools,
        toolChoice: isLast ? 'none' : 'auto',
        providerOptions: provider.optionsFor(model, turn.thinkingEffort),
        abortSignal: AbortSignal.any([signal, silence.signal]),
        // By itself it prints the whole request, with the rows in it.
        onError: () => {}
      });
      const end = await relay(turn, silence.watch(step.fullStream));
      noteCall(turn, offered, startedAt, {
        ...measure(end),
        blockStart,
        blockEndExclusive: turn.said.length
      });
      checkEnd(end);

      const { messages } = await step.response;
      said.push(...messages.filter(({ role }) => role === 'assistant'));
      // Calls that made no sense have their answer already.
      const results = messages.flatMap((message) => (message.role === 'tool' ? message.content : []));
      const calls = (await step.toolCalls).filter((call) => !call.invalid);
      const question = calls.find(({ toolName }) => toolName === ASK_USER);
      for (const { toolCallId, toolName, input } of calls) {
        if (toolCallId === question?.toolCallId) continue;
        const value =
          toolName === ASK_USER ? 'Ask one thing at a time.' : await runTool(turn, store, toolName, input);
        results.push({ type: 'tool-result', toolCallId, toolName, output: { type: 'text', value } });
      }
      if (results.length > 0) said.push({ role: 'tool', content: results });
      if (question) return rest(turn, said, question.toolCallId, question.input);
      if (results.length > 0) continue;
      if (!hasAnswered(turn)) throw new Error('no output');
      return;
    }
  }

  /** Keeps the model's own messages: with the user's answers it wants its reasoning back. */
  async function rest(
    turn: Turn,
    messages: ModelMessage[],
    toolCallId: string,
    input: unknown
  ): Promise<void> {
    store.insert('restingTurns', { messageId: turn.messageId, messages, toolCallId, calls: turn.calls! });
    await turn.askUser(questionsSchema.parse(input).questions);
  }

  /** Troubles with a provider are told in the answer; only a model out of reach has a card of its own. */
  async function answer(turn: Turn, said: ModelMessage[], question: string, canPromptUser: boolean) {
    try {
      await converse(turn, said, canPromptUser);
    } catch (error) {
      signal.throwIfAborted();
      const trouble = recognize(error);
      console.error(`A model did not answer: ${trouble}.`);
      const offered = await models.offer();
      const { provider } = offered.find(({ summary }) => summary.id === turn.model) ?? offered[0];
      if (trouble !== 'noModel') return turn.say(explain(error, trouble, provider, languageOf(question)));
      const code =
        provider.id === 'openrouter' ? 'OPENROUTER_MODEL_UNAVAILABLE' : 'PROVIDER_MODEL_UNAVAILABLE';
      throw new TurnFailure('The provider does not offer this model.', code);
    }
  }

  return {
    listModels: async () => (await models.offer()).map(({ summary }) => summary),

    answer: (turn, { text, canPromptUser }) => answer(turn, [], text, canPromptUser),

    async resume(turn, question, { answers }) {
      const [resting] = store.list('restingTurns', ({ messageId }) => messageId === turn.messageId);
      const value = JSON.stringify({ answers });
      // The question may come from a time when no model answered.
      if (!resting) return answer(turn, [{ role: 'user', content: value }], question, true);
      store.delete('restingTurns', resting._id);
      turn.calls = [...resting.calls];
      const reply = toolMessage([{ toolCallId: resting.toolCallId, toolName: ASK_USER, value }]);
      return answer(turn, [...(resting.messages as ModelMessage[]), reply], question, true);
    },

    async lookBack(turn) {
      if (!turn.calls?.length) return null;
      const offered = await models.find(turn.model);
      const { provider, model, summary } = offered;
      const { name, intentRecap: recap } = turn.conversation;
      const startedAt = clock();
      const question = past(turn).at(-1)?.content;
      const notes = await generateText({
        model: provider.model(model.name),
        system: LOOK_BACK,
        prompt: JSON.stringify({ name, recap, question, answer: turn.text }),
        providerOptions: provider.optionsFor(model, summary.reasoningLevels?.[0]),
        maxRetries: 0,
        abortSignal: AbortSignal.any([signal, AbortSignal.timeout(LOOK_BACK_PATIENCE)])
      }).catch(() => null);
      if (!notes) return null;
      const blockStart = turn.said.length;
      noteCall(turn, offered, startedAt, { ...measure(notes), blockStart, blockEndExclusive: blockStart });
      return readLookBack(notes.text);
    }
  };
}

/** Words before a look-up tell nothing of what was found; those before a table or a chart may be all there is to say. */
const hasAnswered = ({ said }: Turn): boolean =>
  said.findLast(
    ({ type, toolName = '' }) =>
      type === 'text' ||
      (type === 'tool_result' && ['get_database_info', 'read', ASK_USER].includes(toolName))
  )?.type === 'text';

type CallNotes = Omit<ModelCall, 'callNumber' | 'segmentId' | 'requestedModel' | 'provider' | 'durationMs'>;

const ANSWER_NOW: ModelMessage = {
  role: 'user',
  content: 'That was the last call. Answer now with what you have found, and say what is missing.'
};
