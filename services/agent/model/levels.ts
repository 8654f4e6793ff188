import type { ThinkingEffort } from '@halcyr/shared/messages';

/** How much thought models take: as their providers list it, and by their names where they list nothing of it. */

const ALL: ThinkingEffort[] = ['none', 'minimal', 'low', 'medium', 'high', 'xhigh', 'max'];
const upTo = (highest: ThinkingEffort, lowest: ThinkingEffort = 'low'): ThinkingEffort[] =>
  ALL.slice(ALL.indexOf(lowest), ALL.indexOf(highest) + 1).filter(
    (level) => level !== 'minimal' || lowest === 'minimal'
  );

const known = (levels: unknown[]): ThinkingEffort[] => ALL.filter((level) => levels.includes(level));

export function anthropicLevels({ id, capabilities }: any): ThinkingEffort[] | undefined {
  const { effort } = capabilities ?? {};
  if (effort) {
    const levels = known(Object.keys(effort).filter((level) => effort[level]?.supported));
    return levels.length > 0 ? levels : undefined;
  }
  if (/claude-3|-4-[01](-|$)|-4-20\d{6}|(sonnet|haiku)-4-5/.test(id)) return undefined;
  if (/-4-5/.test(id)) return upTo('high');
  return /-4-6/.test(id) ? ['low', 'medium', 'high', 'max'] : upTo('max');
}

export function openaiLevels(id: string): ThinkingEffort[] | undefined {
  if (/^o\d/.test(id)) return upTo('high');
  const [, major, minor = '0', variant = ''] = /^gpt-(\d+)(?:\.(\d+))?(.*)$/.exec(id) ?? [];
  const version = Number(major) + Number(minor) / 10;
  if (!(version >= 5)) return undefined;
  if (version < 5.1) return upTo('high', 'minimal');
  if (version < 5.6) return variant.includes('pro') ? upTo('xhigh', 'medium') : upTo('high', 'none');
  return /^-(astra|sol)$/.test(variant) && version !== 5.6 && id !== 'gpt-6-sol'
    ? upTo('max')
    : upTo('max', 'none');
}

export function googleLevels(id: string): ThinkingEffort[] | undefined {
  const version = Number(/^gemini-(\d+(\.\d+)?)/.exec(id)?.[1]);
  if (!(version >= 3)) return undefined;
  return /^gemini-3-pro/.test(id) ? ['low', 'high'] : upTo('high');
}

export function openrouterLevels({ reasoning, supported_parameters: parameters = [] }: any) {
  const listed = known(reasoning?.supported_efforts ?? []);
  if (listed.length > 0) return listed;
  return parameters.includes('reasoning') ? upTo('high') : undefined;
}
