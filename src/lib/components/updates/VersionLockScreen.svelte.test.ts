import { afterEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import type { UpdateState, VersionMismatch } from '$bridge/types';
import '../../../app.css';
import VersionLockScreen from './VersionLockScreen.svelte';

afterEach(() => {
  vi.unstubAllGlobals();
  document.body.style.pointerEvents = '';
});

async function open(state: Partial<UpdateState> = {}) {
  let push: (state: UpdateState) => void;
  let mismatch: (versions: VersionMismatch) => void;
  const known: UpdateState = {
    status: 'idle',
    currentVersion: '1.0.0',
    availableVersion: null,
    downloadPercent: 0,
    error: null,
    ...state
  };
  const update = {
    check: vi.fn(() => Promise.reject(new Error('offline'))),
    download: vi.fn(async () => {}),
    install: vi.fn(async () => {}),
    getState: async () => known,
    onState: (listener: typeof push) => {
      push = listener;
      return () => {};
    }
  };
  const ws = {
    onVersionMismatch: (listener: typeof mismatch) => {
      mismatch = listener;
      return () => {};
    }
  };
  vi.stubGlobal('hostBridge', { update, ws });
  const screen = await render(VersionLockScreen);
  return {
    update,
    lock: screen.getByRole('alertdialog'),
    heading: (name: string) => expect.element(screen.getByRole('heading', { name })).toBeVisible(),
    button: (name: string) => screen.getByRole('button', { name }),
    tell: (change: Partial<UpdateState>) => push({ ...known, ...change }),
    expect: (expectedVersion: string) => mismatch({ currentVersion: '1.0.0', expectedVersion })
  };
}

it('leads from the wanted version to the restart, and lets nobody past', async () => {
  const { update, lock, heading, button, tell, expect: want } = await open();
  // As an open menu leaves the page.
  document.body.style.pointerEvents = 'none';
  await expect.element(lock).not.toBeInTheDocument();
  want('2.0.0');
  await heading('Update Required');
  expect(update.check).toHaveBeenCalledOnce();
  await userEvent.keyboard('{Escape}{Escape}');
  await expect.element(lock).toHaveTextContent('1.0.0 → 2.0.0');

  tell({ status: 'available', availableVersion: '2.0.1' });
  await vi.waitFor(() => expect(update.download).toHaveBeenCalledOnce());
  tell({ status: 'downloading', availableVersion: '2.0.1', downloadPercent: 42 });
  await heading('Downloading Update');
  await expect.element(lock).toHaveTextContent('Version 2.0.1 is downloading.');
  await expect.element(lock.getByRole('progressbar')).toHaveAttribute('aria-valuenow', '42');

  tell({ status: 'downloaded', availableVersion: '2.0.1' });
  await button('Restart Now').click();
  await heading('Restarting…');
  await vi.waitFor(() => expect(update.install).toHaveBeenCalledOnce());
  tell({ status: 'error', error: 'There is no room for the new version.' });
  await heading('Update Failed');
});

it('says why an update failed, and tries again', async () => {
  const { update, lock, heading, button, tell, expect: want } = await open({ status: 'downloaded' });
  want('2.0.0');
  // What the host had reached before shows at once.
  await heading('Ready to Update');
  tell({ status: 'error', error: 'The update server is silent.' });
  await expect.element(lock.getByText('The update server is silent.')).toBeVisible();
  await button('Retry').click();
  expect(update.check).toHaveBeenCalledTimes(2);
  expect(update.download).not.toHaveBeenCalled();
});
