import { createAnthropic } from '@ai-sdk/anthropic';
import { createGoogleGenerativeAI } from '@ai-sdk/google';
import { createOpenAI } from '@ai-sdk/openai';
import { createOpenAICompatible } from '@ai-sdk/openai-compatible';
import { createOpenRouter } from '@openrouter/ai-sdk-provider';
import { extractReasoningMiddleware, wrapLanguageModel, type LanguageModel, type ProviderMetadata } from 'ai';
import type { ThinkingEffort } from '@halcyr/shared/messages';
import { isOwnServer, labelOf, type ProviderAccess, type ProviderId } from './access.ts';
import { anthropicLevels, googleLevels, openaiLevels, openrouterLevels } from './levels.ts';

/** A model as its provider lists it. */
export interface ListedModel {
  /** As the provider calls it. */
  name: string;
  displayName: string;
  /** In milliseconds. */
  releasedAt?: number;
  levels?: ThinkingEffort[];
}

export interface Provider {
  id: ProviderId;
  /** As people call it. */
  label: string;
  access: ProviderAccess;
  /** Those that can hold a conversation and call tools. Throws what the provider answered. */
  list(): Promise<ListedModel[]>;
  model(name: string): LanguageModel;
  /** What makes a call think as much as the user wishes, and show it. */
  optionsFor(model: ListedModel, level: ThinkingEffort | undefined): ProviderMetadata;
  /** The one to begin with, when several fit the newest. */
  usual: RegExp;
}

const PATIENCE = 10_000;

export class ListingFailed extends Error {
  constructor(
    readonly statusCode: number,
    readonly responseBody: string
  ) {
    const words = /"message":\s*("(\\.|[^"\\])+")/.exec(responseBody)?.[1];
    super(words ? JSON.parse(words) : `The models could not be listed (HTTP ${statusCode}).`);
  }
}

async function getJson(url: string, headers: Record<string, string>): Promise<any> {
  const response = await fetch(url, { headers, signal: AbortSignal.timeout(PATIENCE) });
  if (!response.ok) throw new ListingFailed(response.status, (await response.text()).slice(0, 2000));
  return response.json();
}

const bearer = (key: string | undefined): Record<string, string> =>
  key ? { Authorization: `Bearer ${key}` } : {};

/** Without the slash that people leave at the end. */
const trim = (url: string) => url.replace(/\/+$/, '');

export function connect(access: ProviderAccess): Provider {
  const createClient = isOwnServer(access) ? createOwnServerClient : CLIENTS[access.provider];
  return { id: access.provider, label: labelOf(access), access, ...createClient(access) };
}

type Client = Omit<Provider, 'id' | 'label' | 'access'>;

const CLIENTS: Record<ProviderId, (access: ProviderAccess) => Client> = {
  anthropic(access) {
    const url = trim(access.url ?? 'https://api.anthropic.com/v1');
    const create = createAnthropic({ apiKey: access.key!, baseURL: url });
    return {
      usual: /sonnet/,
      async list() {
        const headers = { 'x-api-key': access.key!, 'anthropic-version': '2023-06-01' };
        const { data } = await getJson(`${url}/models?limit=1000`, headers);
        return data.map((model: any) => ({
          name: model.id,
          displayName: model.display_name ?? model.id,
          releasedAt: Date.parse(model.created_at) || undefined,
          levels: anthropicLevels(model)
        }));
      },
      model: (name) => create(name),
      optionsFor({ name }, level) {
        // Older ones know neither; from 4.7 on they keep their thoughts to themselves unless asked.
        const isAdaptive = !/claude-3|-4-[015](-|$)|-4-20\d{6}/.test(name);
        // These refuse their own thoughts back when anything before them has changed, as the date or a note.
        const isBound = /-5-5|fable-5-[12]/.test(name);
        const thinking = {
          type: 'adaptive',
          ...(!name.includes('-4-6') && { display: 'summarized' }),
          ...(isBound && { blockBinding: { prefixMismatchBehavior: 'drop_block' } })
        };
        return {
          anthropic: {
            cacheControl: { type: 'ephemeral' },
            ...(level && { effort: level }),
            ...(level && isAdaptive && { thinking })
          }
        };
      }
    };
  },

  openai(access) {
    const url = trim(access.url ?? 'https://api.openai.com/v1');
    const create = createOpenAI({ apiKey: access.key ?? '', baseURL: url });
    return {
      usual: /^gpt-[\d.]+(-sol)?$/,
      async list() {
        const { data } = await getJson(`${url}/models`, bearer(access.key));
        return data
          .filter(({ id }: any) => /^(gpt-([5-9]|4\.1|4o)|o\d)/.test(id) && !NOT_FOR_TALK.test(id))
          .map(({ id, created }: any) => ({
            name: id,
            displayName: id.replace(/^gpt-/, 'GPT-').replace(/-(?=[a-z])/g, ' '),
            releasedAt: created ? created * 1000 : undefined,
            levels: openaiLevels(id)
          }));
      },
      model: (name) =>
        wrapLanguageModel({
          model: create.responses(name),
          // Left open, it would make the model fill in all that may be left out.
          middleware: {
            specificationVersion: 'v3',
            transformParams: async ({ params }) => ({
              ...params,
              tools: params.tools?.map((tool) => ({ ...tool, strict: false }))
            })
          }
        }),
      // Their reasoning comes back sealed, and is kept here instead of there.
      optionsFor: (_, level) => ({ openai: { store: false, ...(level && { reasoningEffort: level }) } })
    };
  },

  google(access) {
    const url = trim(access.url ?? 'https://generativelanguage.googleapis.com/v1beta');
    const create = createGoogleGenerativeAI({ apiKey: access.key!, baseURL: url });
    return {
      usual: /^gemini-[\d.]+-flash$/,
      async list() {
        const { models } = await getJson(`${url}/models?pageSize=1000`, { 'x-goog-api-key': access.key! });
        return models
          .map((model: any) => ({ ...model, id: model.name.replace(/^models\//, '') }))
          .filter(
            ({ id, supportedGenerationMethods = [] }: any) =>
              /^gemini-/.test(id) &&
              !NOT_FOR_TALK.test(id) &&
              supportedGenerationMethods.includes('generateContent')
          )
          .map(({ id, displayName }: any) => ({
            name: id,
            displayName: displayName ?? id,
            levels: googleLevels(id)
          }))
          .sort((a: ListedModel, b: ListedModel) => b.name.localeCompare(a.name, 'en', { numeric: true }));
      },
      model: (name) => create(name),
      optionsFor: (_, level): ProviderMetadata =>
        level ? { google: { thinkingConfig: { thinkingLevel: level, includeThoughts: true } } } : {}
    };
  },

  openrouter(access) {
    const url = trim(access.url ?? 'https://openrouter.ai/api/v1');
    const create = createOpenRouter({ apiKey: access.key, baseURL: url, compatibility: 'strict' });
    return {
      usual: /sonnet/,
      async list() {
        const { data } = await getJson(`${url}/models`, bearer(access.key));
        return data
          .filter(({ supported_parameters: known = [] }: any) => known.includes('tools'))
          .map((model: any) => ({
            name: model.id,
            displayName: model.name ?? model.id,
            releasedAt: model.created ? model.created * 1000 : undefined,
            levels: openrouterLevels(model)
          }));
      },
      model: (name) => create.chat(name, { usage: { include: true } }),
      optionsFor: (_, level): ProviderMetadata =>
        level ? { openrouter: { reasoning: { effort: level } } } : {}
    };
  }
};

/** Models for pictures, voices, searches and the like, and dated copies of others. */
const NOT_FOR_TALK =
  /audio|realtime|transcribe|tts|image|search|instruct|embedding|live|robotics|computer-use|chat-latest|-20\d\d-\d\d-\d\d$|-\d{3,4}$/;

/** A server on one's own machine or network, which often knows the older half of the protocol only. */
function createOwnServerClient(access: ProviderAccess): Client {
  let url = trim(access.url!);
  return {
    usual: /^/,
    async list() {
      const headers = bearer(access.key);
      const { data } = await getJson(`${url}/models`, headers).catch(async (error) => {
        // The address alone is how such servers introduce themselves.
        if (!(error instanceof ListingFailed && error.statusCode === 404) || /\/v\d+$/.test(url)) throw error;
        const found = await getJson(`${url}/v1/models`, headers);
        url += '/v1';
        return found;
      });
      return data
        .filter(({ id }: any) => !/embed|whisper|rerank/i.test(id))
        .map(({ id, created }: any) => ({
          name: id,
          displayName: id
            .split(/[\\/]/)
            .at(-1)
            .replace(/\.gguf$/, ''),
          releasedAt: created ? created * 1000 : undefined
        }));
    },
    model: (name) =>
      wrapLanguageModel({
        model: createOpenAICompatible({
          name: 'openai',
          apiKey: access.key,
          baseURL: url,
          includeUsage: true
        })(name),
        // Some send their reasoning as part of the text.
        middleware: extractReasoningMiddleware({ tagName: 'think' })
      }),
    optionsFor: () => ({})
  };
}
