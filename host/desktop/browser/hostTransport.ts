import type { Session } from './pipeClient.ts';
import { decode, encode, type HostMessage, type PageMessage } from './wire.ts';

export type Handlers = ReadonlyMap<string, (...args: any[]) => unknown>;

interface TransportOptions {
  session: Session;
  binding: string;
  handlers: Handlers;
  mainFrame: string;
  /** Hears all that the page tells besides its calls. */
  onMessage(message: Exclude<PageMessage, { type: 'call' }>): void;
}

const LARGEST_BATCH = 10_000;

/** Whoever waited for the messages went away with the document. */
const documentGone = () => undefined;

/** One document of the application that listens; another takes its place after a reload. */
interface Listener {
  queue: string[];
  isSending: boolean;
  /** The page's receiving function, once it has been picked up. */
  receiver?: string;
}

/** The host's end of the bridge. It hears only the main frame of the application's own origin. */
export class HostTransport {
  origin = '';
  #options: TransportOptions;
  #context?: number;
  #listener?: Listener;

  constructor(options: TransportOptions) {
    this.#options = options;
    const { session, binding, mainFrame } = options;
    session.on('Runtime.executionContextCreated', ({ context: { id, origin, auxData } }) => {
      if (auxData?.isDefault && auxData.frameId === mainFrame)
        this.#enter(origin === this.origin ? id : undefined);
    });
    session.on('Runtime.executionContextDestroyed', ({ executionContextId }) => {
      if (executionContextId === this.#context) this.#enter(undefined);
    });
    session.on('Runtime.executionContextsCleared', () => this.#enter(undefined));
    session.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
      if (name === binding && executionContextId === this.#context) this.#hear(decode<PageMessage>(payload));
    });
  }

  /** Pushes one event; dropped when no page listens. */
  send(channel: string, payload: unknown[]): void {
    this.#deliver(this.#listener, { type: 'event', channel, payload });
  }

  #enter(context: number | undefined): void {
    this.#context = context;
    this.#listener = undefined;
  }

  #hear(message: PageMessage): void {
    if (message.type === 'call') return void this.#answer(message);
    if (message.type === 'ready') void this.#pickUpReceiver();
    this.#options.onMessage(message);
  }

  async #answer({ id, channel, args }: Extract<PageMessage, { type: 'call' }>): Promise<void> {
    const caller = this.#listener;
    try {
      const handler = this.#options.handlers.get(channel);
      if (!handler) throw new Error(`No handler for ${channel}`);
      this.#deliver(caller, { type: 'answer', id, value: await handler(...args) });
    } catch (error) {
      const message = error instanceof Error ? error.message : String(error);
      this.#deliver(caller, { type: 'failure', id, message });
    }
  }

  async #pickUpReceiver(): Promise<void> {
    const listener: Listener = { queue: [], isSending: false };
    this.#listener = listener;
    const name = JSON.stringify(this.#options.binding);
    const evaluation = this.#options.session.send('Runtime.evaluate', {
      contextId: this.#context,
      expression: `{ const receiver = globalThis[${name}]; delete globalThis[${name}]; receiver; }`
    });
    listener.receiver = await evaluation.then(({ result }) => result.objectId, documentGone);
    void this.#flush(listener);
  }

  #deliver(listener: Listener | undefined, message: HostMessage): void {
    if (!listener || listener !== this.#listener) return;
    listener.queue.push(encode(message));
    void this.#flush(listener);
  }

  /** One call at a time carries all that waits: order is kept, and a busy page gets fewer, larger batches. */
  async #flush(listener: Listener): Promise<void> {
    if (listener.isSending || !listener.receiver) return;
    listener.isSending = true;
    await null;
    while (listener.queue.length > 0 && listener === this.#listener) {
      const batch = listener.queue.splice(0, LARGEST_BATCH);
      await this.#options.session
        .send('Runtime.callFunctionOn', {
          objectId: listener.receiver,
          functionDeclaration: 'function (...texts) { this(...texts); }',
          arguments: batch.map((value) => ({ value }))
        })
        .catch(documentGone);
    }
    listener.isSending = false;
  }
}
