import { readFileSync, rmSync } from 'node:fs';
import { createLog, errorName } from '../base/logs.ts';
import { replaceFile } from '../desktop/system/replaceFile.ts';
import type { SecretStore } from '../desktop/types.ts';

const log = createLog('auth');

/** One signed-in account; ask it after every wait whether the answer is still wanted. */
export interface AccountScope {
  readonly sessionId: string;
  /** False for good once the user has signed out or another account has signed in. */
  isCurrent(): boolean;
  /** Raised at that moment, for what would go on by itself. */
  readonly left: AbortSignal;
}

/** Keeps the session id: in memory, and encrypted on disk where this machine can encrypt. */
export interface Session {
  /** The signed-in account, or null. */
  readonly scope: AccountScope | null;
  /** Restores the stored session. */
  loadSessionId(): Promise<void>;
  /** Holds the session at once; resolves when it is stored or cannot be. */
  persistSessionId(sessionId: string): Promise<void>;
  clearSessionId(): void;
}

export interface SessionOptions {
  credentialFile: string;
  secrets: SecretStore;
  /** Drops everything that belongs to the account held so far. */
  invalidateAccountCaches(): void;
}

export function createSession({ credentialFile, secrets, invalidateAccountCaches }: SessionOptions): Session {
  let scope: AccountScope | null = null;
  let leave = () => {};

  function hold(sessionId: string): void {
    leave();
    const leaving = new AbortController();
    leave = () => leaving.abort();
    scope = { sessionId, isCurrent: () => !leaving.signal.aborted, left: leaving.signal };
  }

  async function store(account: AccountScope): Promise<void> {
    try {
      if (!(await secrets.isAvailable())) {
        log.warn('no keychain here: the session is held in memory only, the next launch needs a new sign-in');
        return;
      }
      const credential = await secrets.encrypt(account.sessionId);
      if (account.isCurrent()) replaceFile(credentialFile, credential);
    } catch (error) {
      log.error('failed to persist session credential:', errorName(error));
    }
  }

  return {
    get scope() {
      return scope;
    },
    async loadSessionId() {
      try {
        const credential = readFileSync(credentialFile);
        if (await secrets.isAvailable()) hold(await secrets.decrypt(credential));
      } catch {
        // No credential, or one that this keychain cannot read: signed out.
      }
    },
    persistSessionId(sessionId) {
      if (scope?.sessionId !== sessionId) {
        invalidateAccountCaches();
        hold(sessionId);
      }
      return store(scope!);
    },
    clearSessionId() {
      scope = null;
      leave();
      invalidateAccountCaches();
      try {
        rmSync(credentialFile, { force: true });
      } catch (error) {
        log.error('failed to delete session credential:', errorName(error));
      }
    }
  };
}
