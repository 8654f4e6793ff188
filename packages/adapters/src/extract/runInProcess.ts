import { fork, type ChildProcess } from 'node:child_process';
import { mkdtemp, rename, rm } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import type { ParquetContent } from '../shared/contract.ts';

export type Job =
  { kind: 'jsonl'; jsonlPath: string } | { kind: 'query'; provider: string; uri: string; sql: string };

export interface Answer {
  content?: ParquetContent & { database?: string; sql?: string };
  failure?: { name: string; message: string; code?: string };
}

/** A process that was told to stop has this long to end its statement on the server. */
const STOP_MS = 5000;

/**
 * Runs the job in a process of its own, which leaves a Parquet file at `parquetPath`. All else it writes lies
 * in a folder that only the user may enter and that is gone whatever happens.
 */
export async function runInProcess(
  job: Job,
  parquetPath: string,
  signal?: AbortSignal
): Promise<NonNullable<Answer['content']>> {
  signal?.throwIfAborted();
  const folder = await mkdtemp(join(dirname(parquetPath), 'halcyr-extract-'));
  try {
    const { content, failure } = await answerOf(start(), { ...job, folder }, signal);
    if (failure) throw Object.assign(new Error(failure.message), failure);
    if (!content) throw new Error('extract_process_ended');
    await rename(join(folder, 'rows.parquet'), parquetPath);
    return content;
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}

/** The entry lies beside the bundled host as `extractProcess.js`, and runs from its source while developing. */
function start(): ChildProcess {
  const isSource = import.meta.url.endsWith('.ts');
  const entry = new URL(isSource ? './process.ts' : './extractProcess.js', import.meta.url);
  const loader = () => pathToFileURL(createRequire(import.meta.url).resolve('tsx')).href;
  return fork(fileURLToPath(entry), {
    execArgv: isSource ? ['--import', loader()] : [],
    stdio: ['ignore', 'ignore', 'inherit', 'ipc']
  });
}

/** Ends when the process has ended, so that nothing writes into its folder afterwards. */
function answerOf(
  child: ChildProcess,
  job: Job & { folder: string },
  signal: AbortSignal | undefined
): Promise<Answer> {
  return new Promise((resolve, reject) => {
    let answer: Answer = {};
    let kill: NodeJS.Timeout | undefined;
    const stop = () => {
      if (child.connected) child.disconnect();
      kill = setTimeout(() => child.kill('SIGKILL'), STOP_MS);
    };
    signal?.addEventListener('abort', stop);
    child.on('message', (message) => (answer = message as Answer));
    child.on('error', reject);
    child.on('exit', () => {
      clearTimeout(kill);
      signal?.removeEventListener('abort', stop);
      if (signal?.aborted) reject(signal.reason);
      else resolve(answer);
    });
    child.send(job);
  });
}
