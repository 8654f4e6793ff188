import { mkdir, readdir, rm, stat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { ExtractsRoom } from '../extracts/index.ts';

const MCP_EXTRACTS_DIR_MAX_BYTES = 512 * 1024 * 1024;

export interface DownloadedExtract {
  path: string;
  filename: string;
  sizeBytes: number;
  cached: boolean;
}

type Source = Pick<ExtractsRoom, 'mintExtractDownloadUrl' | 'streamExtractToFile'>;

const fileSize = async (path: string): Promise<number | null> => {
  const found = await stat(path).catch(() => null);
  return found?.isFile() ? found.size : null;
};

/** The extracts that outside agents have downloaded; an extract never changes, so its file serves again. */
export function createExtractFolder(folder: string, { mintExtractDownloadUrl, streamExtractToFile }: Source) {
  /** Files being written, by the name that they will get. */
  const unfinished = new Set<string>();
  /** Changes with the account. */
  let generation = 0;

  const isBeingWritten = (name: string) =>
    [...unfinished].some((target) => name === target || name.startsWith(`.${target}.tmp-`));

  async function sweepExtractDir(kept: string): Promise<void> {
    const files: { path: string; size: number; modifiedAt: number }[] = [];
    for (const name of await readdir(folder).catch(() => [])) {
      const path = join(folder, name);
      const found = await stat(path).catch(() => null);
      if (found?.isFile() && !isBeingWritten(name))
        files.push({ path, size: found.size, modifiedAt: found.mtimeMs });
    }
    let total = files.reduce((sum, { size }) => sum + size, 0);
    for (const { path, size } of files.sort((a, b) => a.modifiedAt - b.modifiedAt)) {
      if (total <= MCP_EXTRACTS_DIR_MAX_BYTES) return;
      if (path === kept) continue;
      await rm(path, { force: true }).catch(() => {});
      total -= size;
    }
  }

  async function findDownloaded(extractId: string): Promise<DownloadedExtract | null> {
    const prefix = `${extractId}-`;
    // A name that begins with a dot is that of a file which is still being written.
    const name = (await readdir(folder)).find((name) => name.startsWith(prefix) && !name.startsWith('.'));
    const sizeBytes = name && (await fileSize(join(folder, name)));
    if (!name || !sizeBytes) return null;
    return { path: join(folder, name), filename: name.slice(prefix.length), sizeBytes, cached: true };
  }

  return {
    /** Throws with the reason when it can't be had. */
    async download(extractId: string): Promise<DownloadedExtract> {
      if (/[/\\\0]/.test(extractId)) throw new Error('invalid_extract_id');
      const own = generation;
      await mkdir(folder, { recursive: true, mode: 0o700 });
      const downloaded = extractId ? await findDownloaded(extractId) : null;
      if (downloaded) return downloaded;

      const minted = await mintExtractDownloadUrl(extractId);
      if (!minted.ok) throw new Error(minted.error);
      const filename = basename(minted.filename.replaceAll('\\', '/'));
      if (!filename) throw new Error('invalid_download_filename');
      const name = `${extractId}-${filename}`;
      const path = join(folder, name);
      unfinished.add(name);
      try {
        const streamed = await streamExtractToFile(minted.url, path);
        if (!streamed.ok) throw new Error(streamed.error);
        if (own !== generation) {
          await rm(path, { force: true });
          throw new Error('auth_transition');
        }
        await sweepExtractDir(path);
        return { path, filename, sizeBytes: streamed.sizeBytes, cached: false };
      } finally {
        unfinished.delete(name);
      }
    },

    /** Another account must not find them. */
    async empty(): Promise<void> {
      generation++;
      for (const name of await readdir(folder).catch(() => []))
        if (!isBeingWritten(name))
          await rm(join(folder, name), { force: true, recursive: true }).catch(() => {});
    }
  };
}

export type ExtractFolder = ReturnType<typeof createExtractFolder>;
