import { AsyncEntry } from '@napi-rs/keyring';
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { setImmediate as nextRound } from 'node:timers/promises';
import type { SecretStore } from '../types.ts';

const CIPHER = 'aes-256-gcm';
const KEY_BYTES = 32;
const NONCE_BYTES = 12;
const TAG_BYTES = 16;

/** Each try that gets no answer takes two seconds. */
const MOST_TRIES = 3;
const isUnanswered = (error: unknown) => /did not receive a reply/i.test(String(error));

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
      return await readKeyPatiently(openEntry, MOST_TRIES);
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

/** A keychain that is only just starting, as after a cold boot, isn't missing: the user would be signed out. */
async function readKeyPatiently(openEntry: () => KeychainEntry, tries: number): Promise<Buffer> {
  try {
    return await readKey(openEntry);
  } catch (error) {
    if (tries === 1 || !isUnanswered(error)) throw error;
    await nextRound();
    return readKeyPatiently(openEntry, tries - 1);
  }
}

async function readKey(openEntry: () => KeychainEntry): Promise<Buffer> {
  const entry = openEntry();
  const kept = Buffer.from((await entry.getPassword()) ?? '', 'base64');
  if (kept.length === KEY_BYTES) return kept;
  const key = randomBytes(KEY_BYTES);
  await entry.setPassword(key.toString('base64'));
  return key;
}
