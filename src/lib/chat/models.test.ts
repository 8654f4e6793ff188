/*
 * Checks how saved model settings are merged under canonical ids and how a provider is read from
 * an id's beginning.
 */
import { expect, it } from 'vitest';
import { canonicalModelPreferences, providerFromModelId } from './models';

it('keeps settings under canonical ids, where their own value wins over the alias', () => {
  const [alias, canonical] = ['openai-gpt-5.6', 'openai-gpt-5.6-sol'];
  expect(canonicalModelPreferences({ [alias]: 'high' })).toEqual({ [canonical]: 'high' });
  expect(canonicalModelPreferences({ [canonical]: 'low', [alias]: 'high' })).toEqual({ [canonical]: 'low' });
  // Null counts as not saved: 'high' is written first, and the null entry is then skipped.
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
