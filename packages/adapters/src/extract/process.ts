/**
 * The process of one extract, workbook or call of an installed driver. Its work would hold up the host's event loop, the conversion engine never gives
 * its memory back, and a crash of native code ends only this process.
 */
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { loadEngine } from '../engines.ts';
import { AdapterError } from '../shared/adapterError.ts';
import { RESULT, type Answer, type Job, type LogLine } from './runInProcess.ts';

for (const level of ['log', 'warn', 'error'] as const)
  console[level] = (...values) => {
    if (process.connected) process.send!({ level, text: values.map(String).join(' ') } satisfies LogLine);
  };

process.once('message', (job: Job) => void work(job));

async function work(job: Job): Promise<void> {
  process.umask(0o077);
  const lostHost = new AbortController();
  process.on('disconnect', () => lostHost.abort(new Error('aborted')));
  const answer = await run(job, lostHost.signal).then(
    (result): Answer => ({ result }),
    (error: Error & { code?: string }): Answer => {
      const { name, message, code } = error;
      return { failure: { name, message, code }, facts: error instanceof AdapterError ? error.facts : null };
    }
  );
  if (process.connected) {
    process.send!(answer);
    return;
  }
  // Nobody is left to clear up behind this process.
  if ('folder' in job) rmSync(job.folder, { recursive: true, force: true });
  process.exit();
}

async function run(job: Job, signal: AbortSignal) {
  if ('operation' in job) {
    const call = (await loadEngine(job.provider))[job.operation] as (...args: unknown[]) => Promise<unknown>;
    return (await call(...job.args, { signal })) ?? null;
  }
  const path = join(job.folder, RESULT);
  if ('workbookOf' in job) {
    const { writeWorkbook } = await import('../parquet-to-xlsx/writeWorkbook.ts');
    await writeWorkbook(job.workbookOf, path);
    return {};
  }
  const engine = await loadEngine(job.provider);
  return engine.store(job.uri, job.input, path, { signal });
}
