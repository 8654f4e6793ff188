import { APP_SESSION_COOKIE } from '@halcyr/shared/sessionCookie';
import type { CookieStore } from '../desktop/types.ts';

const DAY_SEC = 24 * 60 * 60;
const LIFETIME_SEC = 7 * DAY_SEC;
const CHECK_INTERVAL_MS = 5000;

/** Shows the app server who is signed in, by a cookie that no script of the page can read. */
export interface SessionCookie {
  /** Writes the cookie of the signed-in account, or removes it when there is none. */
  syncAppSessionCookie(): Promise<void>;
  /** The cookie as a request names it; absent when nobody is signed in. */
  header(): string | undefined;
  /** Removes the cookie from every origin that may hold one; never fails. */
  clearAppSessionCookie(): Promise<void>;
}

export interface SessionCookieOptions {
  /** The window's cookies, or null while there is no window. */
  cookies(): CookieStore | null;
  /** The origin that the window loads, or null before it is known. */
  appServerUrl(): string | null;
  /** Further origins that an earlier run may have used. */
  otherOrigins: string[];
  sessionId(): string | null;
  now?: () => number;
}

export function createSessionCookie(options: SessionCookieOptions): SessionCookie {
  const { cookies, appServerUrl, otherOrigins, sessionId, now = Date.now } = options;

  let renewal: NodeJS.Timeout | undefined;

  async function clearAppSessionCookie(): Promise<void> {
    clearInterval(renewal);
    const store = cookies();
    const urls = new Set([appServerUrl(), ...otherOrigins].filter((url) => url !== null));
    await Promise.allSettled([...urls].map((url) => store?.remove(url, APP_SESSION_COOKIE)));
  }

  async function syncAppSessionCookie(): Promise<void> {
    clearInterval(renewal);
    const [url, value] = [appServerUrl(), sessionId()];
    if (!url) return;
    if (!value) return clearAppSessionCookie();
    // An application that stays open for weeks would otherwise ask its user to sign in, who is signed in. One long timer
    // would come too late: it stands still while the machine sleeps.
    const renewAt = now() + DAY_SEC * 1000;
    renewal = setInterval(() => {
      if (now() >= renewAt) syncAppSessionCookie().catch(() => {});
    }, CHECK_INTERVAL_MS).unref();
    await cookies()?.set({
      url,
      name: APP_SESSION_COOKIE,
      value,
      httpOnly: true,
      sameSite: 'lax',
      path: '/',
      expirationDate: Math.floor(now() / 1000) + LIFETIME_SEC
    });
  }

  return {
    syncAppSessionCookie,
    clearAppSessionCookie,
    header() {
      const value = sessionId();
      return value ? `${APP_SESSION_COOKIE}=${value}` : undefined;
    }
  };
}
