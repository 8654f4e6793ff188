import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping.js';
import type { Readable, Writable } from 'node:stream';

type Commands = ProtocolMapping.Commands;
type Events = ProtocolMapping.Events;

/** One conversation with the browser: with the browser itself, or with one of its pages. */
export interface Session {
  send<M extends keyof Commands>(
    method: M,
    ...params: Commands[M]['paramsType']
  ): Promise<Commands[M]['returnType']>;
  on<E extends keyof Events>(event: E, listener: (...params: Events[E]) => void): () => void;
}

interface Message {
  id?: number;
  method?: string;
  params?: unknown;
  result?: unknown;
  error?: { message: string };
  sessionId?: string;
}

interface Pending {
  method: string;
  resolve(result: any): void;
  reject(error: Error): void;
}

/** For a request that nobody waits for: a closing window leaves it unanswered. */
export const ignoreClosing = () => {};

/** Speaks the browser's debugging protocol: JSON messages, each ended by a zero byte. */
export class PipeClient {
  readonly browser = this.session('');
  #pending = new Map<number, Pending>();
  #listeners = new Map<string, Set<(params: any) => void>>();
  #lastId = 0;
  #chunks: Buffer[] = [];
  #output: Writable;
  #closed = false;

  constructor(output: Writable, input: Readable) {
    this.#output = output;
    input.on('data', (chunk: Buffer) => this.#receive(chunk));
    input.on('close', () => this.#close());
    // A browser that went away shows as a closed input; the write error adds nothing.
    input.on('error', () => this.#close());
    output.on('error', () => this.#close());
  }

  session(sessionId: string): Session {
    return {
      send: (method, ...[params]) =>
        new Promise((resolve, reject) => {
          if (this.#closed) return reject(new Error(`${method}: the browser has ended`));
          const id = ++this.#lastId;
          this.#pending.set(id, { method, resolve, reject });
          this.#output.write(`${JSON.stringify({ id, method, params, ...(sessionId && { sessionId }) })}\0`);
        }),
      on: (event, listener) => {
        const key = `${sessionId} ${event}`;
        const listeners = this.#listeners.get(key) ?? new Set();
        this.#listeners.set(key, listeners.add(listener as (params: any) => void));
        return () => listeners.delete(listener as (params: any) => void);
      }
    };
  }

  #receive(chunk: Buffer): void {
    let start = 0;
    for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
      this.#chunks.push(chunk.subarray(start, end));
      const text = Buffer.concat(this.#chunks).toString();
      this.#chunks = [];
      start = end + 1;
      try {
        this.#dispatch(JSON.parse(text) as Message);
      } catch (error) {
        // What came along with it would be lost, and with it where the next message begins.
        console.error('[window] message refused:', (error as Error).message);
      }
    }
    if (start < chunk.length) this.#chunks.push(chunk.subarray(start));
  }

  #dispatch({ id, method, params, result, error, sessionId = '' }: Message): void {
    if (id === undefined) {
      for (const listener of [...(this.#listeners.get(`${sessionId} ${method}`) ?? [])]) listener(params);
      return;
    }
    const pending = this.#pending.get(id);
    this.#pending.delete(id);
    if (error) pending?.reject(new Error(`${pending.method}: ${error.message}`));
    else pending?.resolve(result);
  }

  #close(): void {
    if (this.#closed) return;
    this.#closed = true;
    for (const { method, reject } of this.#pending.values())
      reject(new Error(`${method}: the browser has ended`));
    this.#pending.clear();
  }
}
