import { expect, it } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { auth } from '$lib/auth/auth';
import Fixture from './gate-fixture.svelte';

it('opens to a new user once the data service knows of them, and closes behind them', async () => {
  const calls: string[] = [];
  const screen = await render(Fixture, {
    client: { setAuth: () => calls.push('introduce') },
    ask: () => void calls.push('ask')
  });
  const signIn = screen.getByRole('button', { name: 'Sign in' });
  await expect.element(signIn).toBeVisible();

  auth.hydrateFromServer({ signedIn: true, me: null });
  await expect.element(screen.getByText('The shell')).toBeVisible();
  expect(calls).toEqual(['introduce', 'ask']);

  auth.hydrateFromServer({ signedIn: false, me: null });
  await expect.element(signIn).toBeVisible();
});
