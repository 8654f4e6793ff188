/**
 * The process of one extract. Its work would hold up the host's event loop, the conversion engine never gives
 * its memory back, and a crash of native code ends only this process.
 */
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import type { Answer, Job } from './runInProcess.ts';

process.once('message', (job: Job) => void answer(job));

async function answer(job: Job): Promise<void> {
  process.umask(0o077);
  const lostHost = new AbortController();
  process.on('disconnect', () => lostHost.abort(new Error('aborted')));
  const result = await run(job, lostHost.signal).then(
    (content): Answer => ({ content }),
    (error: Error & { code?: string }): Answer => ({
      failure: { name: error.name, message: error.message, code: error.code }
    })
  );
  if (process.connected) {
    process.send!(result);
    return;
  }
  // Nobody is left to clear up behind this process.
  rmSync(job.folder, { recursive: true, force: true });
  process.exit();
}

async function run(job: Job, signal: AbortSignal): Promise<Answer['content']> {
  const parquetPath = join(job.folder, 'rows.parquet');
  if (job.kind === 'jsonl') {
    const { storeJsonl } = await import('./storeJsonl.ts');
    return storeJsonl(job.jsonlPath, parquetPath);
  }
  const { storeQuery } = await import('./storeQuery.ts');
  const engine =
    job.provider === 'postgres'
      ? (await import('../postgres/engine.ts')).postgres
      : (await import('../mysql/engine.ts')).mysql;
  return storeQuery(engine, job.uri, job.sql, parquetPath, signal);
}
