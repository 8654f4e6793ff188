import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import type { ShareResponse } from '$bridge/types';
import { auth } from '$lib/auth/auth';
import type { ChatMessage } from '$lib/types/chat';
import Fixture from './message-fixture.svelte';

const members = ['Ada', 'Ben', 'Cy', 'Di', 'Ed'].map((name) => ({
  userId: name.toLowerCase(),
  clerkUserId: `clerk_${name}`,
  name,
  email: `${name}@example.com`
}));

const client = {
  client: { localQueryResult: () => members },
  onUpdate: (_query: unknown, _args: unknown, tell: (result: unknown) => void) => {
    tell(members);
    return () => {};
  },
  mutation: vi.fn()
};

const shareResponse = vi.fn<(share: ShareResponse) => Promise<unknown>>();

const message: ChatMessage = {
  _id: 'm',
  _creationTime: 0,
  conversationId: 'c',
  role: 'assistant',
  content: 'Done.',
  status: 'complete'
};
const props = { client, message, organizationId: 'o', currentUserId: 'ada' };

beforeEach(() => {
  vi.stubGlobal('hostBridge', { extracts: { shareResponse: shareResponse.mockReset() } });
  client.mutation.mockReset().mockResolvedValue(null);
  const user = { id: 'clerk_Ada', firstName: 'Ada', lastName: null, fullName: 'Ada', imageUrl: null };
  auth.hydrateFromServer({ signedIn: true, me: { user, organizations: [], activeOrganization: null } });
});

/** An answer of the host that comes when the test says so. */
function answerLater() {
  const { promise, resolve } = Promise.withResolvers<unknown>();
  shareResponse.mockReturnValueOnce(promise);
  return resolve;
}

test('whoever has not got the answer stays picked, and the dialog with them', async () => {
  const screen = await render(Fixture, props);
  await screen.getByRole('button', { name: 'Share response' }).dblClick();
  const dialog = screen.getByRole('dialog', { name: 'Share response' });
  const member = (name: string) => dialog.getByRole('button', { name: new RegExp(`^${name}`) });
  const share = dialog.getByRole('button', { name: 'Share', exact: true });
  await expect.element(share).toBeDisabled();
  expect(member('Ada').elements()).toEqual([]);

  for (const name of ['Ben', 'Cy', 'Di']) await member(name).click();
  await dialog.getByRole('textbox', { name: 'Note' }).fill('See May.');
  let answer = answerLater();
  await share.click();
  await member('Ed').click();
  answer({ ok: true, sharedCount: 2, shareIds: ['1', '2'], failedRecipientIds: ['cy'] });
  await expect.element(dialog.getByRole('alert')).toHaveTextContent(/Shared with 2 recipients/);
  await expect.element(member('Ben')).toHaveAttribute('aria-pressed', 'false');
  await expect.element(member('Ed')).toHaveAttribute('aria-pressed', 'true');

  answer = answerLater();
  await share.click();
  await member('Ben').click();
  answer({ ok: true, sharedCount: 2, shareIds: ['3', '4'] });
  await expect.element(member('Ed')).toHaveAttribute('aria-pressed', 'false');
  await expect.element(member('Ben')).toHaveAttribute('aria-pressed', 'true');

  shareResponse.mockResolvedValueOnce({ ok: false, error: 'not_signed_in' });
  await share.click();
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('not_signed_in');
  shareResponse.mockResolvedValueOnce({ ok: true, sharedCount: 1, shareIds: ['5'] });
  await share.click();
  await expect.element(dialog).not.toBeInTheDocument();
  const sent = (recipientIds: string[]) => [
    { conversationId: 'c', messageId: 'm', recipientIds, note: 'See May.' }
  ];
  expect(shareResponse.mock.calls).toEqual([['ben', 'cy', 'di'], ['cy', 'ed'], ['ben'], ['ben']].map(sent));

  await screen.getByRole('button', { name: 'Share response' }).click();
  await expect.element(dialog.getByRole('textbox', { name: 'Note' })).toHaveValue('');
});

test('a save shows at once, and can be withdrawn before the list of saves knows it', async () => {
  const screen = await render(Fixture, props);
  const save = screen.getByRole('button', { name: 'Save for later' });
  const saved = screen.getByRole('button', { name: 'Remove saved response' });
  const answer = answerLater();
  await save.click();
  await expect.element(saved).toHaveAttribute('aria-disabled', 'true');
  answer({ ok: true, sharedCount: 1, shareIds: ['new'] });
  await expect.element(saved).toHaveAttribute('aria-disabled', 'false');
  expect(shareResponse.mock.lastCall![0]).toMatchObject({ messageId: 'm', recipientIds: ['ada'] });

  await saved.click();
  await expect.element(save).toHaveAttribute('aria-disabled', 'false');
  expect(client.mutation).toHaveBeenCalledExactlyOnceWith(expect.anything(), { id: 'new' });
  // The list is late in both.
  await screen.rerender({ savedShareId: 'new' });
  await expect.element(save).toBeInTheDocument();
  await screen.rerender({ savedShareId: undefined });
  await expect.element(save).toBeInTheDocument();
});

test.each(['before', 'after'])(
  'a save that was taken out elsewhere is no longer shown: listed %s the host answers',
  async (order) => {
    const screen = await render(Fixture, props);
    const saved = screen.getByRole('button', { name: 'Remove saved response' });
    const answer = answerLater();
    await screen.getByRole('button', { name: 'Save for later' }).click();
    if (order === 'before') await screen.rerender({ savedShareId: 'new' });
    answer({ ok: true, sharedCount: 1, shareIds: ['new'] });
    await expect.element(saved).toHaveAttribute('aria-disabled', 'false');
    await screen.rerender({ savedShareId: 'new' });
    await expect.element(saved).toBeInTheDocument();
    await screen.rerender({ savedShareId: undefined });
    await expect.element(screen.getByRole('button', { name: 'Save for later' })).toBeInTheDocument();
  }
);

test('a change that fails is taken back and said', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const screen = await render(Fixture, { ...props, savedShareId: 'old' });
  const saved = screen.getByRole('button', { name: 'Remove saved response' });
  client.mutation.mockRejectedValueOnce(new Error('offline'));
  await saved.click();
  await expect.element(screen.getByRole('alert')).toHaveTextContent(/Couldn't update saved state/);
  await expect.element(saved).toHaveAttribute('aria-disabled', 'false');

  await saved.click();
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
  shareResponse.mockResolvedValueOnce({ ok: true, sharedCount: 0, shareIds: [] });
  await screen.getByRole('button', { name: 'Save for later' }).click();
  await expect.element(screen.getByRole('alert')).toBeInTheDocument();
  await expect.element(screen.getByRole('button', { name: 'Save for later' })).toBeInTheDocument();
});

test.each<[string, object]>([
  ['is not stored yet', { message: { ...message, streaming: false, streamDelta: null } }],
  ['failed', { message: { ...message, status: 'error' } }],
  ['belongs to no organization', { organizationId: undefined }]
])('an answer that %s can be neither saved nor shared', async (_, changed) => {
  const screen = await render(Fixture, { ...props, ...changed });
  expect(screen.getByRole('button', { name: /Save|Share/ }).elements()).toEqual([]);
});
