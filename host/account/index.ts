import type { RequestHandlers, SendToWindow } from '../bridge/channels.ts';
import type { CookieStore, SecretStore } from '../desktop/types.ts';
import { createLog, errorMessage, errorName } from '../base/logs.ts';
import { createSession, type AccountScope } from './session.ts';
import { createSessionCookie } from './sessionCookie.ts';
import { createSignInState, parseCallback, signInUrl } from './signIn.ts';
import { createTokenBroker, type TokenBroker } from './tokens.ts';
import { openWebPage } from './webPages.ts';

export type { AccountScope } from './session.ts';
export type { TokenBroker } from './tokens.ts';

const log = createLog('auth');

/** How long signing out waits for a silent web site; the user is signed out here all the same. */
const REVOKE_PATIENCE_MS = 3000;

/** The window as signing in needs it. */
export interface AccountWindow {
  readonly cookies: CookieStore;
  restoreAndFocus(): Promise<void>;
}

export interface AccountOptions {
  credentialFile: string;
  secrets: SecretStore;
  webUrl: string;
  authUrl: string;
  /** The custom scheme that brings the browser back. */
  scheme: string;
  window(): AccountWindow | null;
  appServerUrl(): string | null;
  /** Further origins whose session cookie goes at sign-out. */
  otherOrigins: string[];
  openExternal(url: string): Promise<void>;
  send: SendToWindow;
  /** What other rooms keep for the account and drop when it changes. */
  invalidateAccountCaches(): void;
  /** The pinned organization of the model list goes at sign-out only. */
  forgetModelsOrganization(): void;
  connectAgent(): void;
  disconnectAgent(): void;
  now?: () => number;
}

/** The signed-in user as the other rooms of the host know it. */
export interface Account {
  /** The signed-in account, or null. */
  readonly scope: AccountScope | null;
  readonly tokens: TokenBroker;
  readonly handlers: Pick<RequestHandlers, 'auth:sign-in' | 'auth:sign-out' | 'web:open'>;
  /** Restores the stored session. */
  loadSessionId(): Promise<void>;
  /** Tells the app server who is signed in; before the window loads its page. */
  syncAppSessionCookie(): Promise<void>;
  /** What the window's requests say of it. */
  cookieHeader(): string | undefined;
  /** Takes an address of the custom scheme; never fails. */
  handleDeepLink(url: string): Promise<void>;
}

export function createAccount(options: AccountOptions): Account {
  const { webUrl, scheme, send, now } = options;
  const session = createSession({
    credentialFile: options.credentialFile,
    secrets: options.secrets,
    invalidateAccountCaches() {
      tokens.clear();
      options.invalidateAccountCaches();
    }
  });
  const tokens = createTokenBroker({
    webUrl,
    account: () => session.scope,
    onRevoked: () => void signOutHere(),
    now
  });
  const cookie = createSessionCookie({
    cookies: () => options.window()?.cookies ?? null,
    appServerUrl: options.appServerUrl,
    otherOrigins: options.otherOrigins,
    sessionId: () => session.scope?.sessionId ?? null,
    now
  });
  const signInState = createSignInState(now);

  /** Everything but the cookie is gone at once; resolves when the cookie is gone too. */
  function signOutHere(): Promise<void> {
    session.clearSessionId();
    options.forgetModelsOrganization();
    return cookie.clearAppSessionCookie();
  }

  async function revoke(sessionId: string): Promise<void> {
    try {
      await fetch(`${webUrl}/api/sign-out`, {
        method: 'POST',
        headers: { Authorization: `Bearer ${sessionId}` }
      });
    } catch (error) {
      createLog('auth:sign-out').error('remote revoke failed:', errorMessage(error));
    }
  }

  const patienceEnds = () => new Promise((resolve) => setTimeout(resolve, REVOKE_PATIENCE_MS).unref());

  async function completeSignIn(url: string): Promise<void> {
    const callback = parseCallback(url, scheme);
    const window = options.window();
    if (!callback || !window) return;
    if (!signInState.consume(callback.state)) {
      log.warn('deep-link rejected: state mismatch or expired');
      return;
    }
    // Storing may wait for the user to unlock the keychain; signing in doesn't.
    void session.persistSessionId(callback.sessionId);
    const account = session.scope;
    await cookie.syncAppSessionCookie();
    if (!account?.isCurrent()) return;
    if (callback.token && callback.exp) tokens.seed('convex', callback.token, callback.exp);
    send('auth:signed-in');
    options.connectAgent();
    await window.restoreAndFocus();
  }

  return {
    get scope() {
      return session.scope;
    },
    tokens,
    loadSessionId: session.loadSessionId,
    syncAppSessionCookie: cookie.syncAppSessionCookie,
    cookieHeader: cookie.header,
    async handleDeepLink(url) {
      try {
        await completeSignIn(url);
      } catch (error) {
        // The address carries the session id and a token, and an error's message may repeat it.
        console.error('Failed to parse deep link:', errorName(error));
      }
    },
    handlers: {
      async 'auth:sign-in'(choice) {
        const page = signInUrl(options.authUrl, scheme, signInState.begin(), choice);
        try {
          await options.openExternal(page);
        } catch (error) {
          log.warn(
            'the browser for signing in did not open:',
            errorMessage(error),
            `Open this address yourself: ${page}`
          );
          throw error;
        }
        return { ok: true };
      },
      async 'auth:sign-out'() {
        const sessionId = session.scope?.sessionId;
        await signOutHere();
        options.disconnectAgent();
        if (sessionId) await Promise.race([revoke(sessionId), patienceEnds()]);
        return { ok: true };
      },
      'web:open': (page) => openWebPage(webUrl, page, options.openExternal)
    }
  };
}
