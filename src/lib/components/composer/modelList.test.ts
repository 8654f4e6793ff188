/*
 * Checks the picker's pure functions for order, filtering, badges and reasoning level. The current
 * time is passed in as a fixed `now`, so the results don't depend on the day of the run.
 */
import { describe, expect, it } from 'vitest';
import type { ModelSummary } from '$bridge/types';
import { filterModels, isNew, isRetiringSoon, reasoningFor, sortByRelease } from './modelList';

const now = Date.parse('2030-06-15T12:00:00Z');
/**
 * The provider is the id up to its first dash: `openai-gpt-5.5` belongs to `openai`.
 */
const model = (id: string, rest: Partial<ModelSummary> = {}): ModelSummary => ({
  id,
  displayName: id,
  provider: id.split('-')[0],
  ...rest
});
const ids = (models: ModelSummary[]) => models.map(({ id }) => id);

it('lists the newest first, equal days in their order and models without a date last', () => {
  const models = [
    model('undated'),
    model('old', { releasedAt: '2029-01-01' }),
    model('unreadable', { releasedAt: 'soon' }),
    model('first', { releasedAt: '2030-05-01' }),
    model('second', { releasedAt: '2030-05-01' })
  ];
  // Missing and unreadable dates both count as minus infinity. Their difference is NaN, which
  // sorting treats as equal, so these two keep their order.
  expect(ids(sortByRelease(models))).toEqual(['first', 'second', 'old', 'undated', 'unreadable']);
});

describe('filtering', () => {
  const models = [
    model('openrouter-kimi-k3', { displayName: 'Kimi K3' }),
    model('openai-gpt-5.5', { displayName: 'GPT 5.5' }),
    model('google-gone', { displayName: 'Gone', retiresAt: '2030-06-15' })
  ];
  // `lost` is a favorite without a model and must not turn up. `google-gone` retired at midnight
  // UTC, twelve hours before `now`.
  const filter = (tab: string, search = '') =>
    ids(filterModels(models, { tab, search, favorites: new Set(['openai-gpt-5.5', 'lost']), now }));

  // `flagship` stands in no name or provider here, so that row depends on the description's
  // wording.
  it.each([
    ['all', '', ['openrouter-kimi-k3', 'openai-gpt-5.5']],
    ['all', '   ', ['openrouter-kimi-k3', 'openai-gpt-5.5']],
    ['favorites', '', ['openai-gpt-5.5']],
    ['google', '', []],
    ['all', ' OPENROUTER ', ['openrouter-kimi-k3']],
    ['all', 'flagship', ['openai-gpt-5.5']],
    ['openai', 'kimi', []]
  ])('shows on %s, searching for "%s": %j', (tab, search, expected) => {
    expect(filter(tab, search)).toEqual(expected);
  });
});

it('tells new models and those that will retire', () => {
  // Midnight of 17 May is 29.5 days before `now`, that of 16 May 30.5; the limit is 30.
  expect(isNew(model('a', { releasedAt: '2030-05-17' }), now)).toBe(true);
  expect(isNew(model('a', { releasedAt: '2030-05-16' }), now)).toBe(false);
  expect(isNew(model('a'), now)).toBe(false);
  expect(isRetiringSoon(model('a', { retiresAt: '2035-01-01' }), now)).toBe(true);
  expect(isRetiringSoon(model('a', { retiresAt: 'never' }), now)).toBe(false);
});

it.each([
  ['the user’s choice', { thinkingEffort: 'low' }, 'high', 'high'],
  ['the model’s own, once the chosen level is gone', { thinkingEffort: 'medium' }, 'max', 'medium'],
  ['the first, when neither is offered', { thinkingEffort: 'xhigh' }, 'max', 'low'],
  ['none for a model without levels', { reasoningLevels: [], thinkingEffort: 'low' }, 'low', undefined]
] as const)('reasons at %s', (_, rest, preferred, expected) => {
  // `rest` comes last, so that a row can replace the levels with an empty list.
  const levels = { reasoningLevels: ['low', 'medium', 'high'], ...rest } as Partial<ModelSummary>;
  expect(reasoningFor(model('a', levels), { a: preferred })).toBe(expected);
});
