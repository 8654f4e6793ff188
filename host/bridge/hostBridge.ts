import { CHANNELS, type EventChannel, type HostBridge, type RequestChannel } from './channels.ts';
import type { BridgeTransport } from './types.ts';

type AnyRequest = RequestChannel<string, unknown[], unknown>;
type AnyChannel = AnyRequest | EventChannel<string, unknown>;

function buildBridge(member: (channel: AnyChannel) => unknown, platform: string): HostBridge {
  const groups = Object.entries(CHANNELS).map(([group, members]) => [
    group,
    Object.fromEntries(
      Object.entries(members).map(([name, channel]) => [name, member(channel as AnyChannel)])
    )
  ]);
  return { ...Object.fromEntries(groups), platform };
}

/** Builds the page's `hostBridge` over whatever carries its calls to the host. */
export function createHostBridge({ invoke, subscribe, platform }: BridgeTransport): HostBridge {
  return buildBridge((entry) => {
    if (entry.kind === 'event')
      return (listener: (payload: unknown) => void) => subscribe(entry.channel, listener);
    if (entry.settles)
      return (...args: unknown[]) => invoke(entry.channel, ...args).catch(() => entry.fallback?.());
    return (...args: unknown[]) => invoke(entry.channel, ...args);
  }, platform);
}

/** The same members where no host is present: harmless answers, and events that never come. */
export function createFallbackBridge(): HostBridge {
  return buildBridge((entry) => {
    if (entry.kind === 'event') return () => () => {};
    return async () => {
      if (!entry.fallback) throw new Error(`${entry.channel} needs the desktop application.`);
      return entry.fallback();
    };
  }, 'unknown');
}
