import { mkdtemp, rename, rm } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { Worker } from 'node:worker_threads';
import type { Provider, StoredResult } from '../engines.ts';
import { AdapterError, type FailureFacts } from '../shared/adapterError.ts';
import type { ToolInput } from '../shared/contract.ts';
import { CONNECT_TIMEOUT_MS, QUERY_TIMEOUT_MS } from '../shared/limits.ts';
import { LAUNCHER } from './launcher.ts';

interface Extract {
  provider: Provider;
  uri: string;
  input: ToolInput;
}

/** A workbook to be made from a Parquet file. */
interface Workbook {
  workbookOf: string;
}

/** An operation of an engine that answers without a file. */
interface Call {
  provider: Provider;
  operation: 'test' | 'getDatabaseInfo' | 'read' | 'listDrivers';
  args: unknown[];
}

/** What a process has to do; everything it writes goes into `folder`, the file that is wanted under `RESULT`. */
export type Job = ((Extract | Workbook) & { folder: string }) | Call;
export const RESULT = 'result';

export interface Answer {
  /** Missing where the process ended by itself. */
  result?: unknown;
  failure?: { name: string; message: string; code?: string };
  /** Comes with an adapter's own failure. */
  facts?: FailureFacts | null;
}

export interface LogLine {
  level: 'log' | 'warn' | 'error';
  text: string;
}

/**
 * Does the work in a process of its own, which leaves the file at `path`. All else it writes lies in a folder that
 * only the user may enter and that is gone whatever happens.
 */
export function runInProcess(work: Extract, path: string, signal?: AbortSignal): Promise<StoredResult>;
export function runInProcess(work: Workbook, path: string, signal?: AbortSignal): Promise<unknown>;
export async function runInProcess(
  work: Extract | Workbook,
  path: string,
  signal?: AbortSignal
): Promise<unknown> {
  signal?.throwIfAborted();
  const folder = await mkdtemp(join(dirname(path), 'halcyr-extract-'));
  try {
    const result = await resultOf({ ...work, folder }, signal);
    await rename(join(folder, RESULT), path);
    return result;
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}

/** Longer than all limits of a call together, in case that native code holds up the clocks of its process. */
const LONGEST_CALL_MS = CONNECT_TIMEOUT_MS + QUERY_TIMEOUT_MS + 10_000;

/** Has the engine do one operation in a process of its own. */
export function callInProcess(call: Call, signal?: AbortSignal): Promise<any> {
  const clock = AbortSignal.timeout(LONGEST_CALL_MS);
  return resultOf(call, signal ? AbortSignal.any([signal, clock]) : clock);
}

async function resultOf(job: Job, signal: AbortSignal | undefined): Promise<unknown> {
  signal?.throwIfAborted();
  const { result, failure, facts } = await answerOf(job, signal);
  if (failure && facts) throw new AdapterError(failure.message, facts);
  if (failure) throw Object.assign(new Error(failure.message), failure);
  if (result === undefined)
    throw new AdapterError('folder' in job ? 'extract_process_ended' : 'process_ended');
  return result;
}

/** Ends when the process has ended, so that nothing writes into its folder afterwards. */
function answerOf(job: Job, signal: AbortSignal | undefined): Promise<Answer> {
  return new Promise((resolve, reject) => {
    const thread = new Worker(LAUNCHER, { eval: true, workerData: { ...entryPoint(), job } });
    let answer: Answer = {};
    const stop = () => thread.postMessage('stop');
    signal?.addEventListener('abort', stop);
    thread.on('message', (message: Answer | LogLine) => {
      if ('level' in message) console[message.level](message.text);
      else answer = message;
    });
    thread.on('error', reject);
    thread.on('exit', () => {
      signal?.removeEventListener('abort', stop);
      if (signal?.aborted) reject(signal.reason);
      else resolve(answer);
    });
  });
}

/** Rows are short-lived; left to itself the process would keep a hundred megabytes of them before it clears up. */
const LEAN = ['--max-semi-space-size=4', '--expose-gc'];

/** The file lies beside the bundled host as `extractProcess.js`, and runs from its source while developing. */
function entryPoint(): { entry: string; execArgv: string[] } {
  if (!import.meta.url.endsWith('.ts'))
    return { entry: fileURLToPath(new URL('./extractProcess.js', import.meta.url)), execArgv: LEAN };
  const loader = pathToFileURL(createRequire(import.meta.url).resolve('tsx')).href;
  return {
    entry: fileURLToPath(new URL('./process.ts', import.meta.url)),
    execArgv: [...LEAN, '--import', loader]
  };
}
