import { plainText } from './logs.ts';

/** What one thread tells another of a value. As it is, an error would lose its name, and functions stop the message. */
export type Packed = string | { name: string; message: string; stack?: string; cause?: Packed };

export function pack(value: unknown): Packed {
  if (!(value instanceof Error)) return plainText(value);
  const { name, message, stack, cause } = value;
  return { name, message, stack, ...(cause !== undefined && { cause: pack(cause) }) };
}

export function unpack(value: Packed): unknown {
  if (typeof value === 'string') return value;
  const { name, message, stack, cause } = value;
  const error = new Error(message, cause === undefined ? {} : { cause: unpack(cause) });
  return Object.defineProperties(error, { name: { value: name }, stack: { value: stack } });
}
