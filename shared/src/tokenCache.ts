/** A token is used again only while more than this is left of its life. */
const REFRESH_BUFFER_SEC = 20;

export interface ExpiringToken {
  token: string;
  /** Seconds since the epoch. */
  exp: number;
}

/** Short-lived tokens by name, each asked for once however many callers want it at the same time. */
export interface TokenCache {
  /** A token that is still good for a while: the kept one unless a new one is demanded, else what `mint` brings. */
  get(name: string, mint: () => Promise<ExpiringToken>, mustBeNew?: boolean): Promise<string>;
  set(name: string, token: ExpiringToken): void;
  /** Forgets the kept token, not one that is on its way. */
  forget(name: string): void;
  /** Forgets every token, those on their way included: their callers get them, nobody else does. */
  clear(): void;
}

/** How long a token lives, as its maker has written into it; this computer's clock may be wrong. */
function lifeOf({ token, exp }: ExpiringToken): number {
  try {
    return exp - JSON.parse(Buffer.from(token.split('.')[1], 'base64url').toString()).iat || Infinity;
  } catch {
    return Infinity;
  }
}

export function createTokenCache(now: () => number = Date.now): TokenCache {
  const kept = new Map<string, ExpiringToken>();
  const keep = (name: string, token: ExpiringToken) =>
    void kept.set(name, { ...token, exp: Math.min(token.exp, now() / 1000 + lifeOf(token)) });
  const minting = new Map<string, Promise<ExpiringToken>>();

  async function mintOnce(name: string, mint: () => Promise<ExpiringToken>): Promise<ExpiringToken> {
    const request = mint();
    minting.set(name, request);
    try {
      const minted = await request;
      if (minting.get(name) === request) keep(name, minted);
      return minted;
    } finally {
      if (minting.get(name) === request) minting.delete(name);
    }
  }

  return {
    async get(name, mint, mustBeNew = false) {
      const known = kept.get(name);
      if (!mustBeNew && known && known.exp - now() / 1000 > REFRESH_BUFFER_SEC) return known.token;
      return (await (minting.get(name) ?? mintOnce(name, mint))).token;
    },
    set: keep,
    forget: (name) => void kept.delete(name),
    clear() {
      kept.clear();
      minting.clear();
    }
  };
}
