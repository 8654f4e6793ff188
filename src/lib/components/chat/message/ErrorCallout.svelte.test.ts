/*
 * Checks what a failed answer tells the reader: which wording an error code gets, when there is no
 * alert, and what members and administrators are offered when a key is missing. Messages come from
 * `failed`, while `signIn` sets the role in the shared `auth` store, which outlives a single test.
 */
import { setMode } from 'mode-watcher';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { auth } from '$lib/auth/auth';
import type { ChatMessage } from '$lib/types/chat';
import Fixture from './message-fixture.svelte';

const failed = (fields: Partial<ChatMessage>) => ({
  client: {},
  message: {
    _id: 'm',
    _creationTime: 0,
    role: 'assistant' as const,
    content: 'half an ans',
    status: 'error' as const,
    ...fields
  }
});

/**
 * The role doubles as the user's id, so changing the role also changes the user.
 */
function signIn(role: string) {
  const activeOrganization = { id: 'org_1', name: 'Org', slug: 'org', imageUrl: null, role, isActive: true };
  const user = { id: role, firstName: null, lastName: null, fullName: null, imageUrl: null };
  auth.hydrateFromServer({ signedIn: true, me: { user, organizations: [], activeOrganization } });
}

test.each<[Partial<ChatMessage>, string | null]>([
  [{ errorCode: 'PROVIDER_MODEL_UNAVAILABLE' }, "You don't have access to this model."],
  [{ errorCode: 'OPENROUTER_MODEL_UNAVAILABLE' }, "This model isn't enabled for your organization."],
  [{ errorCode: 'SOMETHING_NEW' }, "Couldn't generate response"],
  [{ errorMessage: 'upstream: 500 secret' }, "Couldn't generate response"],
  [{ errorMessage: '  ' }, null],
  [{ errorCode: 'SOMETHING_NEW', status: 'complete' }, null]
])('%j reads %s', async (fields, text) => {
  const screen = await render(Fixture, failed(fields));
  if (text) await expect.element(screen.getByRole('alert')).toHaveTextContent(text);
  else expect(screen.getByRole('alert').elements()).toEqual([]);
  // Raw error text must not reach the page; the fourth case is the one that carries this word.
  expect(screen.container.textContent).not.toContain('upstream');
});

test('a missing key can be mended by an administrator', async () => {
  // Opening fails on purpose, so the click also runs through the rejected promise.
  const open = vi.fn().mockRejectedValue(new Error('gone'));
  vi.stubGlobal('hostBridge', { web: { open } });
  setMode('dark');
  signIn('org:member');
  const screen = await render(Fixture, failed({ errorCode: 'BYO_KEY_REQUIRED' }));
  await expect.element(screen.getByText('Ask an organization admin to add an API key.')).toBeVisible();

  // Signs in anew without a rerender, so the callout on the page has to follow the store.
  signIn('org:admin');
  await screen.getByRole('button', { name: 'Add API key' }).click();
  expect(open).toHaveBeenCalledExactlyOnceWith({
    path: '/org/settings/llm-keys',
    locale: 'en',
    theme: 'dark'
  });
});
