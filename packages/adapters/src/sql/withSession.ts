import { AdapterError } from '../shared/adapterError.ts';
import type { SessionLimits } from './engine.ts';

/** How long a server may stay silent after the time at which the driver or itself should have given up. */
const GRACE_MS = 4000;

/** Runs `work` in a session that nobody else uses; whatever happens, nothing of it goes on running on the server. */
export async function withSession<Session extends { close(): Promise<void> }, T>(
  engine: {
    connect(uri: string, limits: SessionLimits, abandoned: AbortSignal): Promise<Session>;
    /** Takes back a session whose work ended well. */
    giveBack?(session: Session): void;
  },
  uri: string,
  limits: SessionLimits,
  signal: AbortSignal | undefined,
  work: (session: Session) => Promise<T>
): Promise<T> {
  signal?.throwIfAborted();
  let giveUp!: (reason: unknown) => void;
  const givenUp = new Promise<never>((_, reject) => (giveUp = reject));
  const onAbort = () => giveUp(signal?.reason);
  signal?.addEventListener('abort', onAbort);
  const startClock = (phase: 'connect' | 'query', limitMs: number, message: string) =>
    setTimeout(() => giveUp(new AdapterError(message, { phase, limitMs })), limitMs + GRACE_MS);

  const abandoned = new AbortController();
  // A driver's own clock stops at the login, but a server or a pooler can fall silent right behind it.
  let clock = startClock('connect', limits.connectMs, 'timeout expired');
  const connecting = Promise.resolve().then(() => engine.connect(uri, limits, abandoned.signal));
  let session: Session | undefined;
  try {
    session = await Promise.race([connecting, givenUp]);
    clearTimeout(clock);
    if (limits.statementMs)
      clock = startClock('query', limits.statementMs, 'statement timeout: the server no longer answers');
    const result = await Promise.race([work(session), givenUp]);
    // Nobody needs to wait for the server's goodbye.
    if (engine.giveBack) engine.giveBack(session);
    else void session.close();
    return result;
  } catch (error) {
    if (session) await session.close();
    else {
      abandoned.abort();
      void connecting.then(
        (late) => late.close(),
        () => {}
      );
    }
    throw error;
  } finally {
    clearTimeout(clock);
    signal?.removeEventListener('abort', onAbort);
  }
}
