import { expect, it } from 'vitest';
import { render } from 'vitest-browser-svelte';
import AgentOriginDetails from './AgentOriginDetails.svelte';
import ProviderLogo from './providers/ProviderLogo.svelte';

it('tells of a coding agent what is known', async () => {
  const agentOrigin = { clientName: 'Coder', clientVersion: '', callerModel: 'model-9' };
  const { container } = await render(AgentOriginDetails, { agentOrigin });
  const rows = [...container.querySelectorAll('dl > div')].map((row) => row.textContent?.trim());
  expect(container.textContent).toContain('Asked by Coder');
  expect(rows.map((row) => row?.replace(/\s+/g, ' '))).toEqual(['Client Coder', 'Agent model model-9']);
});

it.each([
  [{ model: 'openai-gpt-5.5' }, 'OpenAI'],
  [{ provider: 'google', model: 'openai-gpt-5.5' }, 'Google'],
  [{ provider: 'unknown', model: 'openai-gpt-5.5' }, undefined],
  [{ model: 'gpt-5.5' }, undefined],
  [{}, undefined]
])('draws the logo that %o names', async (props, label) => {
  const { container } = await render(ProviderLogo, props);
  expect(container.querySelector('svg')?.getAttribute('aria-label')).toBe(label);
});
