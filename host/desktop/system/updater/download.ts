import { createHash } from 'node:crypto';
import { open, rm } from 'node:fs/promises';
import type { Release } from './release.ts';
import { UpdateError } from './updateError.ts';

/** A connection that brings nothing for so long is given up. */
const SILENCE_LIMIT_MS = 60_000;

/**
 * Loads a release's file to `path`, where it stands only when every byte is as signed. `onProgress` hears of each
 * further whole percent.
 */
export async function downloadRelease(
  address: string,
  { size, sha512 }: Pick<Release, 'size' | 'sha512'>,
  path: string,
  onProgress: (percent: number) => void
): Promise<void> {
  const silence = new AbortController();
  const startTimer = () => setTimeout(() => silence.abort(), SILENCE_LIMIT_MS).unref();
  let timer = startTimer();
  const hash = createHash('sha512');
  let received = 0;
  let percent = 0;

  const file = await open(path, 'w', 0o700);
  try {
    const response = await fetch(address, { signal: silence.signal });
    if (!response.ok || !response.body)
      throw new UpdateError(
        `The new version can't be downloaded at the moment (${response.status}). Try again in a few minutes.`
      );
    for await (const chunk of response.body) {
      clearTimeout(timer);
      timer = startTimer();
      received += chunk.length;
      if (received > size) break;
      hash.update(chunk);
      await file.writeFile(chunk);
      const reached = Math.floor((received / size) * 100);
      if (reached > percent) onProgress((percent = reached));
    }
    if (received !== size || hash.digest('hex') !== sha512)
      throw new UpdateError('The new version arrived damaged, so it was thrown away. Try again.');
    // Nothing may take its place before all of it is on the disk.
    await file.sync();
    await file.close();
  } catch (error) {
    await file.close();
    await rm(path, { force: true });
    throw error;
  } finally {
    clearTimeout(timer);
  }
}
