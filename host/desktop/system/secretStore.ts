import { AsyncEntry } from '@napi-rs/keyring';
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import type { SecretStore } from '../types.ts';

const CIPHER = 'aes-256-gcm';
const KEY_BYTES = 32;
const NONCE_BYTES = 12;
const TAG_BYTES = 16;

/** The one password of the keychain that the store lives by. */
export interface KeychainEntry {
  getPassword(): Promise<string | null>;
  setPassword(password: string): Promise<void>;
}

/** The user's keychain; on Linux never the kernel's key ring, which forgets everything at a restart. */
export const keychainEntry = (application: string): KeychainEntry =>
  new AsyncEntry(application, 'encryption key', { linux: { store: 'secret-service' } });

export interface KeychainStore extends SecretStore {
  /** True while the keychain is being asked; it may wait for the user to unlock it. */
  readonly isAsking: boolean;
}

/** Encrypts with a random key that stays in the keychain; bytes are nonce, tag and ciphertext. */
export function createSecretStore(openEntry: () => KeychainEntry): KeychainStore {
  let key: Promise<Buffer> | undefined;
  let isAsking = false;
  // Asked once a run: each question may show the user a prompt to unlock the keychain.
  const getKey = () => (key ??= askForKey());

  async function askForKey(): Promise<Buffer> {
    isAsking = true;
    try {
      return await readKey(openEntry);
    } finally {
      isAsking = false;
    }
  }

  return {
    get isAsking() {
      return isAsking;
    },
    isAvailable: () =>
      getKey().then(
        () => true,
        () => false
      ),
    async encrypt(text) {
      const nonce = randomBytes(NONCE_BYTES);
      const cipher = createCipheriv(CIPHER, await getKey(), nonce);
      const ciphertext = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
      return Buffer.concat([nonce, cipher.getAuthTag(), ciphertext]);
    },
    async decrypt(bytes) {
      const tagEnd = NONCE_BYTES + TAG_BYTES;
      const decipher = createDecipheriv(CIPHER, await getKey(), bytes.subarray(0, NONCE_BYTES), {
        authTagLength: TAG_BYTES
      });
      decipher.setAuthTag(bytes.subarray(NONCE_BYTES, tagEnd));
      return Buffer.concat([decipher.update(bytes.subarray(tagEnd)), decipher.final()]).toString('utf8');
    }
  };
}

async function readKey(openEntry: () => KeychainEntry): Promise<Buffer> {
  const entry = openEntry();
  const kept = Buffer.from((await entry.getPassword()) ?? '', 'base64');
  if (kept.length === KEY_BYTES) return kept;
  const key = randomBytes(KEY_BYTES);
  await entry.setPassword(key.toString('base64'));
  return key;
}
