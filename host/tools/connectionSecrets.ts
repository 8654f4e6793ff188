import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import type { RequestHandlers } from '../bridge/channels.ts';

const CIPHER = 'aes-256-gcm';
const TAG_BYTES = 16;

/**
 * Encrypts as "iv:tag:ciphertext", each in hex. The connector workers read and write the same form. The key is 32
 * bytes in hex; any other length fails.
 */
export function encrypt(plaintext: string, key: string): string {
  const iv = randomBytes(12);
  const cipher = createCipheriv(CIPHER, Buffer.from(key, 'hex'), iv, { authTagLength: TAG_BYTES });
  const ciphertext = Buffer.concat([cipher.update(plaintext, 'utf8'), cipher.final()]);
  return [iv, cipher.getAuthTag(), ciphertext].map((part) => part.toString('hex')).join(':');
}

/** Fails on a wrong key, and on a text that is damaged or was changed. */
export function decrypt(encrypted: string, key: string): string {
  const [iv, tag, ciphertext] = encrypted.split(':').map((part) => Buffer.from(part, 'hex'));
  if (!ciphertext) throw new Error('The encrypted text is malformed.');
  // A shorter tag would be easier to forge.
  const decipher = createDecipheriv(CIPHER, Buffer.from(key, 'hex'), iv, { authTagLength: TAG_BYTES });
  decipher.setAuthTag(tag);
  return Buffer.concat([decipher.update(ciphertext), decipher.final()]).toString('utf8');
}

export const secretHandlers: Pick<
  RequestHandlers,
  'connections:encrypt' | 'connections:decrypt' | 'connections:generate-key'
> = {
  'connections:encrypt': ({ plaintext, key }) => encrypt(plaintext, key),
  'connections:decrypt': ({ ciphertext, key }) => decrypt(ciphertext, key),
  'connections:generate-key': () => randomBytes(32).toString('hex')
};
