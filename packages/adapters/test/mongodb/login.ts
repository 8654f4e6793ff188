import { createHash, createHmac, pbkdf2Sync, randomBytes, timingSafeEqual } from 'node:crypto';
import { Binary, type Document } from 'mongodb';

const ITERATIONS = 4096;

/** The server's side of SCRAM-SHA-256 on one connection. Answers null when the login is refused. */
export function createLogin(passwords: Record<string, string>) {
  let conversation: { first: string; salted: Buffer; challenge: string } | null = null;

  return {
    start({ payload }: Document): Document {
      const first = textOf(payload).replace('n,,', '');
      const [, user, nonce] = /^n=(.*),r=(.*)$/.exec(first)!;
      const name = user.replaceAll('=2C', ',').replaceAll('=3D', '=');
      const salt = randomBytes(16);
      const challenge = `r=${nonce}${randomBytes(18).toString('base64')},s=${salt.toString('base64')},i=${ITERATIONS}`;
      // Whether there is such a user shows only at the end, as with a wrong password.
      const password = Object.hasOwn(passwords, name) ? passwords[name] : randomBytes(16);
      conversation = { first, salted: pbkdf2Sync(password, salt, ITERATIONS, 32, 'sha256'), challenge };
      return { conversationId: 1, done: false, payload: binary(challenge) };
    },

    finish({ payload }: Document): Document | null {
      if (!conversation) return null;
      const { first, salted, challenge } = conversation;
      const [, withoutProof, proof] = /^(.*),p=(.*)$/.exec(textOf(payload))!;
      const spoken = [first, challenge, withoutProof].join(',');
      const storedKey = createHash('sha256').update(sign(salted, 'Client Key')).digest();
      const signature = sign(storedKey, spoken);
      const clientKey = Buffer.from(proof, 'base64').map((byte, index) => byte ^ signature[index]);
      if (!timingSafeEqual(createHash('sha256').update(clientKey).digest(), storedKey)) return null;
      const answer = sign(sign(salted, 'Server Key'), spoken).toString('base64');
      return { conversationId: 1, done: true, payload: binary(`v=${answer}`) };
    }
  };
}

const sign = (key: Buffer, text: string) => createHmac('sha256', key).update(text).digest();
const binary = (text: string) => new Binary(Buffer.from(text));
const textOf = (payload: Binary) => Buffer.from(payload.value()).toString();
