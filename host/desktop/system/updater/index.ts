import { EventEmitter } from 'node:events';
import { accessSync, constants } from 'node:fs';
import { dirname } from 'node:path';
import gt from 'semver/functions/gt.js';
import valid from 'semver/functions/valid.js';
import type { Updater, UpdateNotice } from '../../types.ts';
import { downloadRelease } from './download.ts';
import { fetchRelease, type Release } from './release.ts';
import { nextFile, putInPlace, unpack } from './singleFile.ts';
import { UpdateError } from './updateError.ts';

export interface UpdaterOptions {
  version: string;
  /** Checks the signature of each release; a copy without one never updates itself. */
  publicKey?: string;
  /** The one file that the application is; absent where it is anything else. */
  file?: string;
  /** Says why it can't update itself, where it isn't a single file. */
  obstacle?: string;
  /** A version that was put in place and didn't start. */
  failedVersion?: string;
  /** Ends the application and starts the file that has taken its place. */
  restart(version: string): Promise<void>;
}

/** Updates a single-file application from a signed feed. */
export function createUpdater(options: UpdaterOptions): Updater {
  const { version, publicKey, file, failedVersion, restart } = options;
  const { obstacle = "This copy of Halcyr can't update itself." } = options;
  const notices = new EventEmitter<{ notice: [UpdateNotice] }>();
  const tell = (notice: UpdateNotice) => void notices.emit('notice', notice);
  let feed = '';
  let release: Release | null = null;
  let isDownloaded = false;
  let downloading: Promise<void> | null = null;

  const addressOf = (path: string) => new URL(path, `${feed}/`).href;
  /** Where a user gets the release by hand. */
  const byHand = ({ version, installer, file }: Release) =>
    `Get version ${version} from ${addressOf(installer ?? file)}`;

  /** Tells a failure and passes it on. */
  async function telling<Result>(work: () => Promise<Result>): Promise<Result> {
    try {
      return await work();
    } catch (error) {
      const failure = explain(error);
      tell({ type: 'error', message: failure.message });
      throw failure;
    }
  }

  function explain(error: unknown): UpdateError {
    if (error instanceof UpdateError) return error;
    const { code, name } = error as NodeJS.ErrnoException;
    if (code === 'ENOSPC' || code === 'EDQUOT')
      return new UpdateError(
        `There is no room for the new version. Free about ${Math.ceil((release!.size * 6) / 1e8) * 100} MB on the disk and try again.`,
        error
      );
    if (code === 'EACCES' || code === 'EPERM' || code === 'EROFS')
      return new UpdateError(
        `Halcyr isn't allowed to change the folder it is in (${dirname(file!)}), so it can't update itself. ${byHand(release!)}`,
        error
      );
    if (name === 'AbortError' || name === 'TypeError')
      return new UpdateError(
        'The connection broke off before the new version had arrived. Try again.',
        error
      );
    return new UpdateError(`The update failed: ${(error as Error).message}`, error);
  }

  async function download(): Promise<void> {
    if (!release) throw new UpdateError('There is no newer version to download.');
    const found = release;
    if (isDownloaded) return tell({ type: 'downloaded', version: found.version });
    if (!file) throw new UpdateError(`${obstacle} ${byHand(found)}`);
    accessSync(dirname(file), constants.W_OK);
    tell({ type: 'progress', percent: 0 });
    await downloadRelease(addressOf(found.file), found, nextFile(file), (percent) =>
      tell({ type: 'progress', percent })
    );
    await unpack(nextFile(file));
    isDownloaded = true;
    tell({ type: 'downloaded', version: found.version });
  }

  return {
    isAvailable: publicKey !== undefined,
    setFeed(address) {
      feed = address.replace(/\/+$/, '');
    },
    onNotice(listener) {
      notices.on('notice', listener);
      return () => notices.off('notice', listener);
    },

    check: () =>
      telling(async () => {
        tell({ type: 'checking' });
        if (!publicKey)
          throw new UpdateError(
            "This copy of Halcyr was built without signed updates, so it can't update itself. Ask whoever gave it to you for a newer one."
          );
        const found = await fetchRelease(feed, publicKey);
        // Never back to an older one, however well it is signed: its faults are known.
        const isNewer = valid(found.version) !== null && gt(found.version, version);
        isDownloaded &&= found.version === release?.version;
        release = isNewer ? found : null;
        if (!isNewer) return tell({ type: 'none' });
        if (found.version === failedVersion)
          throw new UpdateError(
            `Version ${found.version} didn't start on this computer, so version ${version} is back. ${byHand(found)}`
          );
        tell({ type: 'available', version: found.version });
      }),

    download: () => (downloading ??= telling(download).finally(() => (downloading = null))),

    quitAndInstall: () =>
      telling(async () => {
        if (!file || !release || !isDownloaded)
          throw new UpdateError('No new version has been downloaded yet.');
        putInPlace(file);
        isDownloaded = false;
        await restart(release.version);
      })
  };
}
