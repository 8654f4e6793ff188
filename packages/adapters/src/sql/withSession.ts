import { AdapterError } from '../shared/adapterError.ts';
import type { SessionLimits, SqlEngine, SqlSession } from './engine.ts';

/** How long a server may stay silent after the time at which it should have ended the statement itself. */
const GRACE_MS = 4000;

/** Runs `work` in a session of its own; whatever happens, nothing of it goes on running on the server. */
export async function withSession<T>(
  engine: Pick<SqlEngine, 'connect'>,
  uri: string,
  limits: SessionLimits,
  signal: AbortSignal | undefined,
  work: (session: SqlSession) => Promise<T>
): Promise<T> {
  signal?.throwIfAborted();
  let giveUp!: (reason: unknown) => void;
  const givenUp = new Promise<never>((_, reject) => (giveUp = reject));
  const onAbort = () => giveUp(signal?.reason);
  signal?.addEventListener('abort', onAbort);

  const connecting = engine.connect(uri, limits);
  let session: SqlSession | undefined;
  let silence: NodeJS.Timeout | undefined;
  try {
    session = await Promise.race([connecting, givenUp]);
    if (limits.statementMs) {
      const error = new AdapterError('statement timeout: the server no longer answers', {
        phase: 'query',
        limitMs: limits.statementMs
      });
      silence = setTimeout(() => giveUp(error), limits.statementMs + GRACE_MS);
    }
    const result = await Promise.race([work(session), givenUp]);
    // Nobody needs to wait for the server's goodbye.
    void session.close();
    return result;
  } catch (error) {
    if (session) await session.close();
    else
      void connecting.then(
        (late) => late.close(),
        () => {}
      );
    throw error;
  } finally {
    clearTimeout(silence);
    signal?.removeEventListener('abort', onAbort);
  }
}
