import { afterEach, expect, it, vi } from 'vitest';
import { desktopBridge } from './desktopBridge';

afterEach(() => void vi.unstubAllGlobals());

it('answers harmlessly without a host', async () => {
  expect([desktopBridge.available, desktopBridge.platform]).toEqual([false, 'unknown']);
  await expect(desktopBridge.ws.getStatus()).resolves.toBe('disconnected');
  await expect(desktopBridge.update.getState()).resolves.toMatchObject({ currentVersion: '0.0.0' });
  expect(desktopBridge.ai.subscribeConversation('c')).toBeUndefined();
  expect(desktopBridge.ai.onDone(() => {})()).toBeUndefined();
  expect(Object.keys(desktopBridge.ai)).not.toContain('answer');
});

it('uses a host from the moment it is there, and passes its answers and failures through', async () => {
  const hostBridge = {
    platform: 'linux',
    ai: { getModels: vi.fn(async () => ({ models: [] })), subscribeConversation: vi.fn(async () => {}) },
    connections: { decrypt: vi.fn().mockRejectedValue(new Error('bad key')) }
  };
  vi.stubGlobal('window', { hostBridge });
  expect([desktopBridge.available, desktopBridge.platform]).toEqual([true, 'linux']);
  await desktopBridge.ai.getModels('org', true);
  expect(hostBridge.ai.getModels).toHaveBeenCalledExactlyOnceWith('org', true);
  expect(desktopBridge.ai.subscribeConversation('c')).toBeUndefined();
  expect(hostBridge.ai.subscribeConversation).toHaveBeenCalledWith('c');
  await expect(desktopBridge.connections.decrypt({ ciphertext: '', key: '' })).rejects.toThrow('bad key');
});
