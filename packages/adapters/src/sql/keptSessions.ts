import type { SessionLimits, SqlEngine, SqlSession } from './engine.ts';

/** The agent asks in bursts, and connecting anew takes many times as long as a small question. */
const REST_MS = 45_000;
/** A login that has been changed or withdrawn counts from then on at the latest. */
const LONGEST_LIFE_MS = 5 * 60_000;
const MOST_RESTING = 2;
/**
 * How long a session that has rested may take to answer before a new one is opened: the computer may have slept. Where
 * connecting took longer, the server is far away, and it may take as long again.
 */
const WAKE_MS = 1_000;

/** A session that can serve another call as if it were new. */
export interface LastingSession extends SqlSession {
  /** Ends the work and has the server forget all of it; false where it can't serve again. */
  forget(): Promise<boolean>;
  /** Begins new work after that, as read-only as the first. */
  begin(): Promise<void>;
}

interface Origin {
  uri: string;
  openedAt: number;
  connectMs: number;
  /** How often sessions had been closed when it was handed out. */
  round: number;
}

interface Resting<Session> {
  session: Session & LastingSession;
  origin: Origin;
  /** Settles when the server has forgotten the work before. */
  isClean: Promise<boolean>;
  timer: NodeJS.Timeout;
}

export interface KeptSessions<Session extends SqlSession> extends Pick<SqlEngine<Session>, 'connect'> {
  /** Takes a session back whose work ended well, and keeps it for a while if it can. */
  giveBack(session: Session): void;
  /** Closes what rests, of one address or of all; what is in use closes when it is given back. */
  closeResting(uri?: string): void;
}

const isLasting = <Session extends SqlSession>(session: Session): session is Session & LastingSession =>
  'forget' in session;

/** Sessions that serve one call after another, all with the same limits. */
export function keepSessions<Session extends SqlSession>(
  connect: SqlEngine<Session>['connect'],
  now = Date.now
): KeptSessions<Session> {
  const resting = new Map<string, Resting<Session>[]>();
  const lent = new WeakMap<SqlSession, Origin>();
  let round = 0;

  function take(uri: string): Resting<Session> | undefined {
    const others = resting.get(uri);
    const rested = others?.pop();
    if (others?.length === 0) resting.delete(uri);
    clearTimeout(rested?.timer);
    return rested;
  }

  /** Closes it, unless somebody has taken it. */
  function drop(rested: Resting<Session>): void {
    const others = resting.get(rested.origin.uri);
    const place = others?.indexOf(rested) ?? -1;
    if (place < 0) return;
    others!.splice(place, 1);
    clearTimeout(rested.timer);
    void rested.session.close();
  }

  function closeAll(uri: string): void {
    for (let rested = take(uri); rested; rested = take(uri)) void rested.session.close();
  }

  async function wakes({ session, origin, isClean }: Resting<Session>): Promise<boolean> {
    let timer: NodeJS.Timeout | undefined;
    const patienceMs = Math.max(WAKE_MS, origin.connectMs);
    const silence = new Promise<false>((resolve) => (timer = setTimeout(resolve, patienceMs, false)));
    const begun = isClean.then(async (clean) => {
      if (clean) await session.begin();
      return clean;
    });
    try {
      return await Promise.race([begun, silence]);
    } catch {
      return false;
    } finally {
      clearTimeout(timer);
    }
  }

  return {
    async connect(uri: string, limits: SessionLimits, abandoned?: AbortSignal) {
      // It may go out of use while the server still answers.
      const asked = round;
      const rested = take(uri);
      if (rested) {
        const isYoung = now() - rested.origin.openedAt < LONGEST_LIFE_MS;
        if (isYoung && (await wakes(rested))) {
          lent.set(rested.session, { ...rested.origin, round: asked });
          return rested.session;
        }
        void rested.session.close();
        // The others have slept as long, and nobody should wait for each of them.
        closeAll(uri);
      }
      const startedAt = now();
      const session = await connect(uri, limits, abandoned);
      const openedAt = now();
      lent.set(session, { uri, openedAt, connectMs: openedAt - startedAt, round: asked });
      return session;
    },

    giveBack(session) {
      const origin = lent.get(session)!;
      const others = resting.get(origin.uri) ?? [];
      if (!isLasting(session) || origin.round !== round || others.length >= MOST_RESTING)
        return void session.close();
      const rested: Resting<Session> = {
        session,
        origin,
        isClean: session.forget().catch(() => false),
        timer: setTimeout(() => drop(rested), REST_MS).unref()
      };
      others.push(rested);
      resting.set(origin.uri, others);
      void rested.isClean.then((isClean) => isClean || drop(rested));
    },

    closeResting(uri) {
      round++;
      for (const address of uri === undefined ? [...resting.keys()] : [uri]) closeAll(address);
    }
  };
}
