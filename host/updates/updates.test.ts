import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createMemoryShell, type MemoryShell } from '../desktop/memoryShell.ts';
import { createUpdates, type Updates } from './index.ts';

let shell: MemoryShell;
let updates: Updates;
let isQuitting: boolean;
let pushed: unknown[];

function create(isDev = false): void {
  updates = createUpdates({
    updater: shell.updater,
    isReplaced: () => shell.isReplaced(),
    startAnew: shell.startAnew,
    version: '1.0.0',
    feedUrl: 'https://feed.example',
    isDev,
    send: (...[, payload]) => void pushed.push(payload),
    clock: {
      now: Date.now,
      after(ms, action) {
        const timer = setTimeout(action, ms);
        return () => clearTimeout(timer);
      }
    },
    isQuitting: () => isQuitting,
    announceInstall() {
      isQuitting = true;
      return () => void (isQuitting = false);
    }
  });
}

const asked = (call: string) => shell.asked.filter(([name]) => name === call).length;

beforeEach(() => {
  vi.useFakeTimers();
  for (const level of ['log', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  shell = createMemoryShell();
  isQuitting = false;
  pushed = [];
  create();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('looks for a newer version soon after the start and then every half hour, until it is stopped', async () => {
  updates.startTimers();
  vi.advanceTimersByTime(2999);
  expect(asked('check')).toBe(0);
  vi.advanceTimersByTime(1);
  expect(asked('check')).toBe(1);
  vi.advanceTimersByTime(90 * 60 * 1000);
  expect(asked('check')).toBe(4);
  updates.stop();
  vi.advanceTimersByTime(90 * 60 * 1000);
  expect(asked('check')).toBe(4);
});

it('starts what has been installed by hand meanwhile', async () => {
  shell.isReplaced = () => true;
  await updates.handlers['update:check']!();
  expect([asked('startAnew'), asked('check')]).toEqual([1, 0]);
});

it('tells the window of each step, and keeps what a step says nothing about', () => {
  shell.tellOfUpdate({ type: 'checking' });
  shell.tellOfUpdate({ type: 'error', message: 'offline' });
  shell.tellOfUpdate({ type: 'available', version: '2.0.0' });
  shell.tellOfUpdate({ type: 'progress', percent: 41.6 });
  const expected = {
    status: 'downloading',
    currentVersion: '1.0.0',
    availableVersion: '2.0.0',
    downloadPercent: 42,
    error: 'offline'
  };
  expect(pushed).toHaveLength(4);
  expect(pushed.at(-1)).toEqual(expected);
  expect(updates.handlers['update:get-state']!()).toEqual(expected);
});

it('installs once, and can try again when that failed', async () => {
  const install = vi.spyOn(shell.updater, 'quitAndInstall').mockRejectedValueOnce(new Error('no room'));
  updates.handlers['update:install']!();
  updates.handlers['update:install']!();
  expect(install).toHaveBeenCalledOnce();
  expect(updates.handlers['update:check']!()).toEqual({ status: 'up-to-date' });
  expect(asked('check')).toBe(0);
  await vi.waitFor(() => expect(isQuitting).toBe(false));
  updates.handlers['update:install']!();
  expect(install).toHaveBeenCalledTimes(2);
});

it('plays any state while developing, and installs nothing there', () => {
  expect(updates.handlers['update:_simulate']).toBeUndefined();
  create(true);
  expect(updates.handlers['update:_simulate']!({ status: 'downloaded' })).toMatchObject({
    status: 'downloaded'
  });
  updates.handlers['update:install']!();
  expect(asked('quitAndInstall')).toBe(0);
});
