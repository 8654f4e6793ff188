import { parse, stringify } from 'devalue';

/** What the page tells the host. */
export type PageMessage =
  | { type: 'ready' }
  | { type: 'loaded' }
  | { type: 'call'; id: number; channel: string; args: unknown[] }
  | { type: 'open'; url: string }
  | { type: 'cookies' };

/** What the host tells the page. */
export type HostMessage =
  | { type: 'event'; channel: string; payload: unknown[] }
  | { type: 'answer'; id: number; value: unknown }
  | { type: 'failure'; id: number; message: string };

// A view would cross with the whole buffer that it looks into.
const trimView = (value: unknown) =>
  value instanceof Uint8Array && value.byteLength < value.buffer.byteLength && new Uint8Array(value);

/** A database's column may be called so, and the format has no records with that name. */
const entriesWithProto = (value: unknown) =>
  typeof value === 'object' && value !== null && Object.hasOwn(value, '__proto__') && Object.entries(value);

/** Copies plain data, byte arrays and absent values to text; throws on functions and class instances. */
export function encode(message: PageMessage | HostMessage): string {
  return stringify(message, { Bytes: trimView, Entries: entriesWithProto });
}

export function decode<Message extends PageMessage | HostMessage>(text: string): Message {
  return parse(text, { Bytes: (bytes) => bytes, Entries: Object.fromEntries });
}
