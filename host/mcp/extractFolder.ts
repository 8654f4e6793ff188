import { mkdir, readdir, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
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

/** A file's name may have 255 bytes, of which the id and the mark of an unfinished file take their part. */
const MAX_NAME_BYTES = 170;
const fitting = (name: string) => Buffer.from(name).subarray(-MAX_NAME_BYTES).toString();

/** The extracts that outside agents have downloaded; an extract never changes, so its file serves again. */
export function createExtractFolder(folder: string, { mintExtractDownloadUrl, streamExtractToFile }: Source) {
  /** By extract id; whoever asks for the same one meanwhile gets the same file. */
  const running = new Map<string, Promise<DownloadedExtract>>();
  /** Changes with the account. */
  let generation = 0;

  const isBeingWritten = (name: string) =>
    [...running.keys()].some((extractId) => name.replace(/^\./, '').startsWith(`${extractId}-`));

  async function sweepExtractDir(): Promise<void> {
    const files: { name: string; size: number; modifiedAt: number }[] = [];
    for (const name of await readdir(folder).catch(() => [])) {
      const found = await stat(join(folder, name)).catch(() => null);
      if (found?.isFile()) files.push({ name, size: found.size, modifiedAt: found.mtimeMs });
    }
    let total = files.reduce((sum, { size }) => sum + size, 0);
    for (const { name, size } of files.sort((a, b) => a.modifiedAt - b.modifiedAt)) {
      if (total <= MCP_EXTRACTS_DIR_MAX_BYTES) return;
      if (isBeingWritten(name)) continue;
      await rm(join(folder, name), { force: true }).catch(() => {});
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

  async function findOrFetch(extractId: string): Promise<DownloadedExtract> {
    const own = generation;
    await mkdir(folder, { recursive: true, mode: 0o700 });
    const downloaded = extractId ? await findDownloaded(extractId) : null;
    if (downloaded) return downloaded;

    const minted = await mintExtractDownloadUrl(extractId);
    if (!minted.ok) throw new Error(minted.error);
    const filename = fitting(minted.filename.split(/[/\\]/).at(-1)!);
    if (!filename) throw new Error('invalid_download_filename');
    const path = join(folder, `${extractId}-${filename}`);
    const streamed = await streamExtractToFile(minted.url, path);
    if (own !== generation) {
      await rm(path, { force: true });
      throw new Error('auth_transition');
    }
    if (!streamed.ok) throw new Error(streamed.error);
    await sweepExtractDir();
    return { path, filename, sizeBytes: streamed.sizeBytes, cached: false };
  }

  return {
    /** Throws with the reason when it can't be had. */
    async download(extractId: string): Promise<DownloadedExtract> {
      if (/[/\\\0]/.test(extractId)) throw new Error('invalid_extract_id');
      const download =
        running.get(extractId) ?? findOrFetch(extractId).finally(() => running.delete(extractId));
      running.set(extractId, download);
      return download;
    },

    /** Another account must not find them. */
    async empty(): Promise<void> {
      generation++;
      for (const name of await readdir(folder).catch(() => []))
        await rm(join(folder, name), { force: true, recursive: true }).catch(() => {});
    }
  };
}

export type ExtractFolder = ReturnType<typeof createExtractFolder>;
