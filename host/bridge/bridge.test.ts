import { expect, expectTypeOf, it, vi } from 'vitest';
import { CHANNELS, type RequestHandlers, type SendToWindow } from './channels.ts';
import { createFallbackBridge, createHostBridge } from './hostBridge.ts';
import { registerHandlers } from './register.ts';

/** Host and page joined by copies of plain data. */
function connect(handlers: Partial<RequestHandlers>) {
  const registered = new Map<string, (...args: any[]) => unknown>();
  const listeners = new Map<string, Set<(payload: unknown) => void>>();
  registerHandlers((channel, handler) => registered.set(channel, handler), handlers);
  const bridge = createHostBridge({
    platform: 'linux',
    async invoke(channel, ...args) {
      const handler = registered.get(channel);
      if (!handler) throw new Error(`No handler for ${channel}`);
      return structuredClone(await handler(...structuredClone(args)));
    },
    subscribe(channel, listener) {
      const own = listeners.get(channel) ?? new Set();
      listeners.set(channel, own.add(listener));
      return () => own.delete(listener);
    }
  });
  const send: SendToWindow = (channel, payload?: unknown) =>
    listeners.get(channel)?.forEach((listener) => listener(payload));
  return { bridge, send };
}

it('gives every member a channel of its own', () => {
  const channels = Object.values(CHANNELS).flatMap((group) => Object.values(group));
  expect(new Set(channels.map(({ channel }) => channel)).size).toBe(channels.length);
});

it('hands the arguments over as they are and answers what the handler answers', async () => {
  const getModels = vi.fn((..._args: unknown[]) => ({ models: [], status: 'ready' as const }));
  const upload = vi.fn(() => ({ ok: true as const, storageKey: 'k', sizeBytes: 3 }));
  const { bridge } = connect({ 'ai:get-models': getModels, 'extracts:upload': upload });

  await expect(bridge.ai.getModels('org', true)).resolves.toEqual({ models: [], status: 'ready' });
  expect(getModels).toHaveBeenCalledExactlyOnceWith('org', true);
  const bytes = Uint8Array.of(1, 2, 3);
  await bridge.extracts.upload({ extractId: 'e', bytes });
  expect(upload).toHaveBeenCalledWith({ extractId: 'e', bytes });
});

it('rejects when the handler fails or there is none, except for the simulated update', async () => {
  const { bridge } = connect({
    'connections:encrypt': () => {
      throw new Error('bad key');
    }
  });
  await expect(bridge.connections.encrypt({ plaintext: 'a', key: 'b' })).rejects.toThrow('bad key');
  await expect(bridge.auth.signOut()).rejects.toThrow('auth:sign-out');
  await expect(bridge.update._simulate({ status: 'available' })).resolves.toBeNull();
});

it('ends exactly the subscription that was given up', () => {
  const { bridge, send } = connect({});
  const [first, second] = [vi.fn(), vi.fn()];
  const stop = bridge.ai.onBlockDelta(first);
  bridge.ai.onBlockDelta(second);
  stop();
  const delta = { type: 'assistant_block_delta', nonce: 'n', blockIndex: 0, delta: 'Hi' } as const;
  send('ai:block-delta', delta);
  expect(first).not.toHaveBeenCalled();
  expect(second).toHaveBeenCalledExactlyOnceWith(delta);
});

it('answers harmlessly where no host is present', async () => {
  const bridge = createFallbackBridge();
  await expect(bridge.ws.getStatus()).resolves.toBe('disconnected');
  await expect(bridge.web.open({ path: '/' })).resolves.toEqual({ ok: false });
  await expect(bridge.extracts.getRows({ extractId: 'e' })).resolves.toMatchObject({ ok: false, error: /./ });
  await expect(
    bridge.ai.answer({ conversationId: 'c', toolCallId: 't', submissionNonce: 's', answers: [] })
  ).rejects.toThrow();
  expect(bridge.auth.onSignedIn(() => {})()).toBeUndefined();
});

it('types members, handlers and events by the table', () => {
  const { bridge, send } = connect({});
  expectTypeOf(bridge.ws.getStatus).returns.resolves.toEqualTypeOf<
    'connected' | 'connecting' | 'disconnected'
  >();
  expectTypeOf<RequestHandlers['ws:set-org']>().parameter(0).toEqualTypeOf<string>();
  // @ts-expect-error a status is one of three words
  send('ws:status', 'gone');
  send('auth:signed-in');
});
