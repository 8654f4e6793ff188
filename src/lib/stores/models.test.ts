import { expect, it } from 'vitest';
import {
  canonicalModelPreferences,
  DEFAULT_MODEL_ID,
  isModelRetired,
  pickAvailableModel,
  providerFromModelId,
  resolveModelSelection
} from './models';

it('keeps settings under canonical ids, where their own value wins over the alias', () => {
  const [alias, canonical] = ['openai-gpt-5.6', 'openai-gpt-5.6-sol'];
  expect(canonicalModelPreferences({ [alias]: 'high' })).toEqual({ [canonical]: 'high' });
  expect(canonicalModelPreferences({ [canonical]: 'low', [alias]: 'high' })).toEqual({ [canonical]: 'low' });
  expect(canonicalModelPreferences({ [alias]: 'high', [canonical]: null })).toEqual({ [canonical]: 'high' });
});

it.each([
  ['openrouter-kimi-k3', 'openrouter'],
  ['openai-gpt-5.5', 'openai'],
  ['gpt-5.5', null],
  ['', null],
  [undefined, null]
])('finds the provider of %s', (modelId, provider) => {
  expect(providerFromModelId(modelId)).toBe(provider);
});

const model = (id: string, retiresAt?: string) => ({ id, displayName: id, provider: 'openai', retiresAt });

it.each([
  ['2026-03-02', '2026-03-01T23:59:59.999Z', false],
  ['2026-03-02', '2026-03-02T00:00:00Z', true],
  ['someday', '2099-01-01T00:00:00Z', false],
  [undefined, '2099-01-01T00:00:00Z', false]
])('a model that retires at %s is retired at %s: %s', (retiresAt, now, isRetired) =>
  expect(isModelRetired({ retiresAt }, Date.parse(now))).toBe(isRetired)
);

it.each([
  ['the preferred one', [model('a'), model('b')], 'b', 'b'],
  ['the default', [model('a'), model(DEFAULT_MODEL_ID), model('b', '2020-01-01')], 'b', DEFAULT_MODEL_ID],
  ['the first that is left', [model('a', '2020-01-01'), model('b')], 'a', 'b'],
  ['none', [model('a', '2020-01-01')], 'a', null]
])('picks %s', (_, models, preferred, picked) => expect(pickAvailableModel(models, preferred)).toBe(picked));

it('prefers the saved model, then the newest good answer’s, then the default', () => {
  const answer = (model: string, status?: 'complete' | 'error') => ({
    role: 'assistant' as const,
    model,
    status
  });
  const catalog = [model('a'), model('b')];
  const history = [answer('a'), answer('b', 'complete'), answer('c', 'error')];
  expect(resolveModelSelection({ saved: 'gone', history, catalog })).toEqual({
    modelId: 'gone',
    source: 'saved'
  });
  expect(resolveModelSelection({ history, catalog })).toEqual({ modelId: 'b', source: 'history' });
  const outdated = [answer('a'), answer('gone')];
  expect(resolveModelSelection({ history: outdated, catalog }).modelId).toBe(DEFAULT_MODEL_ID);
  expect(resolveModelSelection({ catalog, defaultModelId: null })).toEqual({
    modelId: null,
    source: 'default'
  });
});
