import { createHash, createPrivateKey, createPublicKey, sign, type KeyObject } from 'node:crypto';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join, relative } from 'node:path';
import {
  releaseAddress,
  releaseTarget,
  type Release,
  type SignedRelease
} from '../../host/desktop/system/updater/release.ts';

/** The maker's key, from a file that never comes near the sources. */
export function readSigningKey(file: string): KeyObject {
  const key = createPrivateKey(readFileSync(file));
  if (key.asymmetricKeyType !== 'ed25519') throw new Error(`${file} holds no Ed25519 key.`);
  return key;
}

export const publicKeyOf = (key: KeyObject): string =>
  createPublicKey(key).export({ type: 'spki', format: 'pem' }).toString();

export function signRelease(release: Release, key: KeyObject): SignedRelease {
  const text = JSON.stringify(release);
  return { release: text, signature: sign(null, Buffer.from(text), key).toString('base64') };
}

/** Makes `file` the newest release of the feed in `folder`; all of them lie in it. */
export function publish(
  folder: string,
  key: KeyObject,
  { version, file, installer }: { version: string; file: string; installer?: string }
): void {
  const content = readFileSync(file);
  const release: Release = {
    version,
    target: releaseTarget(),
    file: relative(folder, file),
    size: content.length,
    sha512: createHash('sha512').update(content).digest('hex'),
    ...(installer && { installer: relative(folder, installer) })
  };
  mkdirSync(folder, { recursive: true });
  writeFileSync(releaseAddress(folder), JSON.stringify(signRelease(release, key)));
  writeFileSync(join(folder, 'public-key.pem'), publicKeyOf(key));
}
