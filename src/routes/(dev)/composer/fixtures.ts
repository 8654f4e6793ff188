import type { ModelsPayload, ModelSummary } from '$bridge/types';
import { MODEL_DESCRIPTIONS } from '$lib/components/composer/modelDescriptions';
import { providerFromModelId } from '$lib/stores/models';

const DAY_MS = 86_400_000;
const day = (fromNow: number) => new Date(Date.now() + fromNow * DAY_MS).toISOString().slice(0, 10);

const nameOf = (id: string) =>
  id
    .replace(/^[^-]+-/, '')
    .split('-')
    .map((word) =>
      word === 'gpt' || word === 'glm' ? word.toUpperCase() : word[0].toUpperCase() + word.slice(1)
    )
    .join(' ');

/** Every model that has a description, in each state that the picker shows. */
const catalogue: ModelSummary[] = Object.keys(MODEL_DESCRIPTIONS).map((id, index) => ({
  id,
  displayName: nameOf(id),
  provider: providerFromModelId(id)!,
  releasedAt: day(-12 * (index + 1)),
  ...(index % 7 === 4 && { retiresAt: day(45) }),
  ...(index % 5 !== 3 && { accessible: index % 6 !== 5 }),
  ...(index % 3 !== 2 && {
    reasoningLevels:
      index % 2 ? ['low', 'medium', 'high'] : ['none', 'minimal', 'low', 'medium', 'high', 'xhigh', 'max'],
    thinkingEffort: 'medium'
  })
}));

const longNames = catalogue.map((model) => ({
  ...model,
  displayName: `${model.displayName} with extended context for quarterly financial reconciliation (preview build)`
}));

export interface Sample {
  payload: ModelsPayload;
  model?: string;
  text?: string;
  /** How the host answers a question. */
  refuses?: boolean;
  recap?: { intentRecap: string; sentiment: 'mixed'; sentimentReason: string; isSummarizing?: boolean };
}

const ready: ModelsPayload = { models: catalogue, status: 'ready' };

export const SAMPLES: Record<string, Sample> = {
  usual: {
    payload: ready,
    recap: {
      intentRecap:
        '### Revenue by region\n\nCompares the **last four quarters** and asks why the north fell behind.\n\n- Source: `orders`, `refunds`\n- Open: whether returns are counted twice',
      sentiment: 'mixed',
      sentimentReason: 'Two queries ran out of time before the index was found.'
    }
  },
  writing: {
    payload: ready,
    text: 'Which customers ordered in each of the last four quarters, and how did their average basket change? Leave out everything that was refunded within fourteen days.\n\nShow it by region, largest first.',
    recap: {
      intentRecap: 'An earlier recap.',
      sentiment: 'mixed',
      sentimentReason: 'One answer was corrected.',
      isSummarizing: true
    }
  },
  arabic: { payload: ready, text: 'ما هي أكثر عشرة منتجات مبيعًا في الربع الأخير؟' },
  refused: { payload: ready, refuses: true, text: 'This question comes back.' },
  loading: { payload: { models: [], status: 'loading' } },
  failed: { payload: { models: [], status: 'error' } },
  none: { payload: { models: [], status: 'ready' } },
  retired: { payload: ready, model: 'anthropic-opus-4.1' },
  long: { payload: { models: longNames, status: 'ready' } }
};
