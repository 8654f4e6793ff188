import type { RequestHandlers } from './channels.ts';

type Handle = (channel: string, handler: (...args: any[]) => unknown) => void;

/** Registers the host's handlers; the window's calls on any other channel reject. */
export function registerHandlers(handle: Handle, handlers: Partial<RequestHandlers>): void {
  for (const [channel, handler] of Object.entries(handlers)) handle(channel, handler);
}
