import type { ModelSummary } from '../models.ts';

export type ProviderId = Exclude<ModelSummary['provider'], 'halcyr'>;

/** A key, and where it leads. */
export interface ProviderAccess {
  provider: ProviderId;
  /** Missing for a server of one's own that asks for none. */
  key?: string;
  /** Another server that speaks the provider's protocol. */
  url?: string;
}

const LABELS: Record<ProviderId, string> = {
  anthropic: 'Anthropic',
  openai: 'OpenAI',
  google: 'Google',
  openrouter: 'OpenRouter'
};

/** A model server on one's own machine or network, which speaks the protocol of OpenAI. */
export const isOwnServer = ({ provider, url }: ProviderAccess): boolean =>
  provider === 'openai' && url !== undefined && !/(^|\.)openai\.com$/.test(new URL(url).hostname);

/** As people call it; a server of one's own by its address. */
export const labelOf = (access: ProviderAccess): string =>
  isOwnServer(access) ? new URL(access.url!).host : LABELS[access.provider];

export const namesOf = (accesses: ProviderAccess[]): string =>
  new Intl.ListFormat('en').format(accesses.map(labelOf));

/** The names under which people keep their keys. */
const SETTINGS: Record<ProviderId, string> = {
  anthropic: 'ANTHROPIC_API_KEY',
  openai: 'OPENAI_API_KEY',
  google: 'GOOGLE_GENERATIVE_AI_API_KEY',
  openrouter: 'OPENROUTER_API_KEY'
};

export const settingOf = ({ provider }: ProviderAccess): string => SETTINGS[provider];

export function readAccess(settings: Record<string, string | undefined>): ProviderAccess[] {
  return (Object.keys(SETTINGS) as ProviderId[]).flatMap((provider) => {
    const key = settings[SETTINGS[provider]]?.trim() || undefined;
    const url = provider === 'openai' ? addressOf(settings.OPENAI_BASE_URL) : undefined;
    return key || url ? [{ provider, key, url }] : [];
  });
}

/** People leave out the beginning when they mean a machine beside them. */
function addressOf(setting = ''): string | undefined {
  const url = /^https?:\/\//.test(setting.trim()) ? setting.trim() : `http://${setting.trim()}`;
  return URL.canParse(url) ? url : undefined;
}
