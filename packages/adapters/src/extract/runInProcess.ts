import { mkdtemp, rename, rm } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { Worker } from 'node:worker_threads';
import type { ParquetContent } from '../shared/contract.ts';
import { LAUNCHER } from './launcher.ts';

type Task =
  { kind: 'jsonl'; jsonlPath: string } | { kind: 'query'; provider: string; uri: string; sql: string };

/** What a process has to do; everything it writes goes into `folder`, the result as `rows.parquet`. */
export type Job = Task & { folder: string };

export interface Answer {
  content?: ParquetContent & { database?: string; sql?: string };
  failure?: { name: string; message: string; code?: string };
}

/**
 * Runs the task in a process of its own, which leaves a Parquet file at `parquetPath`. All else it writes lies
 * in a folder that only the user may enter and that is gone whatever happens.
 */
export async function runInProcess(
  task: Task,
  parquetPath: string,
  signal?: AbortSignal
): Promise<NonNullable<Answer['content']>> {
  signal?.throwIfAborted();
  const folder = await mkdtemp(join(dirname(parquetPath), 'halcyr-extract-'));
  try {
    const { content, failure } = await answerOf({ ...task, folder }, signal);
    if (failure) throw Object.assign(new Error(failure.message), failure);
    if (!content) throw new Error('extract_process_ended');
    await rename(join(folder, 'rows.parquet'), parquetPath);
    return content;
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}

/** Ends when the process has ended, so that nothing writes into its folder afterwards. */
function answerOf(job: Job, signal: AbortSignal | undefined): Promise<Answer> {
  return new Promise((resolve, reject) => {
    const thread = new Worker(LAUNCHER, { eval: true, workerData: { ...entryPoint(), job } });
    let answer: Answer = {};
    const stop = () => thread.postMessage('stop');
    signal?.addEventListener('abort', stop);
    thread.on('message', (message: Answer) => (answer = message));
    thread.on('error', reject);
    thread.on('exit', () => {
      signal?.removeEventListener('abort', stop);
      if (signal?.aborted) reject(signal.reason);
      else resolve(answer);
    });
  });
}

/** The file lies beside the bundled host as `extractProcess.js`, and runs from its source while developing. */
function entryPoint(): { entry: string; execArgv: string[] } {
  if (!import.meta.url.endsWith('.ts'))
    return { entry: fileURLToPath(new URL('./extractProcess.js', import.meta.url)), execArgv: [] };
  const loader = pathToFileURL(createRequire(import.meta.url).resolve('tsx')).href;
  return { entry: fileURLToPath(new URL('./process.ts', import.meta.url)), execArgv: ['--import', loader] };
}
