import { createCipheriv, createHmac, randomBytes, randomUUID, timingSafeEqual } from 'node:crypto';
import type { Id, User } from './documents.ts';
import type { Store } from './store.ts';
import type { Switches } from './switches.ts';

export interface Tokens {
  /** A new token of a session, each with its own id: the live client stops renewing when it meets the same twice. */
  mint(sessionId: Id): { token: string; exp: number };
  /** Whose token it is; null when it is forged, expired, or its session was revoked. */
  userOf(token: string | undefined): User | null;
}

export function createTokens(store: Store, switches: Switches, clock: () => number): Tokens {
  const [key = store.insert('signingKeys', { secret: randomBytes(32).toString('hex') })] =
    store.list('signingKeys');
  const sign = (text: string) => createHmac('sha256', key.secret).update(text).digest('base64url');

  return {
    mint(sessionId) {
      const session = store.get('sessions', sessionId);
      const user = session && store.get('users', session.userId);
      if (!user) throw new Error('The session is gone.');
      const iat = Math.floor(clock() / 1000);
      const exp = iat + switches.tokenLifetime;
      const body = [
        { alg: 'HS256', typ: 'JWT' },
        { sub: user.clerkUserId, sid: sessionId, iat, exp, jti: randomUUID() }
      ].map((part) => Buffer.from(JSON.stringify(part)).toString('base64url'));
      const text = body.join('.');
      return { token: `${text}.${sign(text)}`, exp };
    },
    userOf(token = '') {
      const [header, payload, signature = ''] = token.split('.');
      const expected = Buffer.from(sign(`${header}.${payload}`));
      const given = Buffer.from(signature);
      if (given.length !== expected.length || !timingSafeEqual(given, expected)) return null;
      const { sid, exp } = JSON.parse(Buffer.from(payload, 'base64url').toString()) as {
        sid: Id;
        exp: number;
      };
      const session = store.get('sessions', sid);
      if (!session || session.revokedAt !== undefined || exp * 1000 <= clock()) return null;
      return store.get('users', session.userId);
    }
  };
}

/** Encrypts as the application and the connector workers read it: `iv:tag:ciphertext` in hex, AES-256-GCM. */
export function encrypt(text: string, hexKey: string): string {
  const iv = randomBytes(12);
  const cipher = createCipheriv('aes-256-gcm', Buffer.from(hexKey, 'hex'), iv);
  const ciphertext = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
  return [iv, cipher.getAuthTag(), ciphertext].map((part) => part.toString('hex')).join(':');
}
