import type { HostMessage, PageMessage } from '../wire.ts';

type Listener = (...payload: unknown[]) => void;

export interface Transport {
  invoke(channel: string, ...args: unknown[]): Promise<unknown>;
  subscribe(channel: string, listener: Listener): () => void;
  platform: string;
}

/** The page's end of the bridge: numbers its calls, and hands the host's answers and events on. */
export function createTransport(
  post: (message: PageMessage) => void,
  platform: string
): Transport & { receive(message: HostMessage): void } {
  const calls = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  const subscriptions = new Map<string, Set<{ listener: Listener }>>();
  let lastId = 0;

  return {
    platform,
    invoke: (channel, ...args) =>
      new Promise((resolve, reject) => {
        const id = ++lastId;
        post({ type: 'call', id, channel, args });
        calls.set(id, { resolve, reject });
      }),
    subscribe(channel, listener) {
      // Wrapped, so that the same listener may be subscribed twice.
      const subscription = { listener };
      const all = subscriptions.get(channel) ?? new Set();
      subscriptions.set(channel, all.add(subscription));
      return () => all.delete(subscription);
    },
    receive(message) {
      if (message.type === 'event') {
        for (const { listener } of [...(subscriptions.get(message.channel) ?? [])]) {
          try {
            listener(...message.payload);
          } catch (error) {
            reportError(error);
          }
        }
        return;
      }
      const call = calls.get(message.id);
      calls.delete(message.id);
      if (message.type === 'answer') call?.resolve(message.value);
      else call?.reject(new Error(message.message));
    }
  };
}
