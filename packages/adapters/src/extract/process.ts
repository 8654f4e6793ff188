/**
 * The process of one extract. Its work would hold up the host's event loop, the conversion engine never gives
 * its memory back, and a crash of native code ends only this process.
 */
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { loadEngine } from '../engines.ts';
import { AdapterError } from '../shared/adapterError.ts';
import type { Answer, Job, LogLine } from './runInProcess.ts';

for (const level of ['log', 'warn', 'error'] as const)
  console[level] = (...values) => {
    if (process.connected) process.send!({ level, text: values.map(String).join(' ') } satisfies LogLine);
  };

process.once('message', (job: Job) => void answer(job));

async function answer(job: Job): Promise<void> {
  process.umask(0o077);
  const lostHost = new AbortController();
  process.on('disconnect', () => lostHost.abort(new Error('aborted')));
  const result = await run(job, lostHost.signal).then(
    (stored): Answer => ({ stored }),
    (error: Error & { code?: string }): Answer => {
      const { name, message, code } = error;
      return { failure: { name, message, code }, facts: error instanceof AdapterError ? error.facts : null };
    }
  );
  if (process.connected) {
    process.send!(result);
    return;
  }
  // Nobody is left to clear up behind this process.
  rmSync(job.folder, { recursive: true, force: true });
  process.exit();
}

async function run({ provider, uri, input, folder }: Job, signal: AbortSignal) {
  const engine = await loadEngine(provider);
  return engine.store(uri, input, join(folder, 'rows.parquet'), { signal });
}
