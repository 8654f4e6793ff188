import { setMode } from 'mode-watcher';
import { afterEach, expect, it, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import LoginScreen from './LoginScreen.svelte';

afterEach(() => void vi.unstubAllGlobals());

it('hands over to the browser once, and lets the user try again when that fails', async () => {
  let fail = () => {};
  const signIn = vi.fn(() => new Promise((_, reject) => (fail = () => reject(new Error('no browser')))));
  vi.stubGlobal('hostBridge', { auth: { signIn } });
  setMode('dark');
  const screen = await render(LoginScreen);
  const createAccount = screen.getByRole('button', { name: 'Create an account' });
  await createAccount.click();
  expect(signIn).toHaveBeenCalledExactlyOnceWith({ mode: 'sign-up', locale: 'en', theme: 'dark' });
  await expect.element(createAccount).toBeDisabled();
  await expect.element(screen.getByRole('button', { name: 'Waiting for browser...' })).toBeDisabled();
  await expect.element(screen.getByText(/browser window has been opened/)).toBeVisible();

  fail();
  await expect.element(screen.getByRole('button', { name: 'Sign in' })).toBeEnabled();

  await createAccount.click();
  await expect.element(createAccount).toBeDisabled();
  window.dispatchEvent(new Event('focus'));
  await expect.element(createAccount).toBeEnabled();
});

it('says why a user without an organization does not come in, and where to get one', async () => {
  const open = vi.fn(async () => ({ ok: true }));
  vi.stubGlobal('hostBridge', { web: { open } });
  const screen = await render(LoginScreen, { needsOrganization: true });
  await expect.element(screen.getByText(/don't belong to an organization yet/)).toBeVisible();
  await screen.getByRole('button', { name: 'Add organization' }).click();
  expect(open).toHaveBeenCalledWith(expect.objectContaining({ path: '/organizations/new' }));
  await expect.element(screen.getByRole('button', { name: 'Log out' })).toBeVisible();
});

it('offers the languages and themes, with the resolved theme checked', async () => {
  setMode('light');
  const screen = await render(LoginScreen);
  await screen.getByRole('button', { name: 'Language' }).click();
  await expect.element(screen.getByRole('menuitemradio', { name: 'English' })).toBeChecked();
  await screen.getByRole('menuitemradio', { name: 'English' }).click();
  await screen.getByRole('button', { name: 'Theme' }).click();
  await screen.getByRole('menuitemradio', { name: 'Dark' }).click();
  await screen.getByRole('button', { name: 'Theme' }).click();
  await expect.element(screen.getByRole('menuitemradio', { name: 'Dark' })).toBeChecked();
  await expect.element(screen.getByRole('menuitemradio', { name: 'System' })).not.toBeChecked();
});
