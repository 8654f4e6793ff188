import { createHmac, randomBytes } from 'node:crypto';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { dirname, join, resolve } from 'node:path';

/** Every service answers this path, so that a second start knows its own kind on a port. */
export const IDENTITY_PATH = '/halcyr-services';

/** A secret that only this user's programs can read. */
function userKey(): string {
  const file = join(homedir(), '.cache', 'halcyr', 'services.key');
  try {
    return readFileSync(file, 'utf8');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error;
  }
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 });
  writeFileSync(file, randomBytes(32).toString('hex'), { mode: 0o600 });
  return readFileSync(file, 'utf8');
}

/** The copy of the project that these services belong to; others of this user's copies share them. */
const FOLDER = resolve(import.meta.dirname, '..');

const proof = (port: number, challenge: string) =>
  createHmac('sha256', userKey()).update(`${port} ${challenge}`).digest('hex');

/** What only a service of this user can answer to `challenge`, and only on its own port; behind it, whose it is. */
export const proveIdentity = (port: number, challenge: string): string =>
  `${proof(port, challenge)} ${FOLDER}`;

/**
 * The folder of the copy whose services answer on `port`; null unless they are this user's own. Those of another user
 * would keep, and could read, every database password that is entered here.
 */
export async function findOurs(port: number): Promise<string | null> {
  const challenge = randomBytes(16).toString('hex');
  try {
    const response = await fetch(`http://127.0.0.1:${port}${IDENTITY_PATH}?${challenge}`, {
      signal: AbortSignal.timeout(1000)
    });
    const [, given, folder] = /^(\S+) (.+)$/.exec(await response.text())!;
    return given === proof(port, challenge) ? folder : null;
  } catch {
    return null;
  }
}
