/**
 * The process of one extract. Its work would hold up the host's event loop, the conversion engine never gives
 * its memory back, and a crash of native code ends only this process.
 */
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import type { Answer, Job } from './runInProcess.ts';

const lostParent = new AbortController();

process.umask(0o077);
process.once('message', async (job: Job & { folder: string }) => {
  process.on('disconnect', () => lostParent.abort(new Error('aborted')));
  const answer = await run(job).then(
    (content): Answer => ({ content }),
    (error: Error & { code?: string }): Answer => ({
      failure: { name: error.name, message: error.message, code: error.code }
    })
  );
  if (process.connected) process.send!(answer, () => process.disconnect());
  // Nobody is left to clear up behind this process.
  else rmSync(job.folder, { recursive: true, force: true });
});

async function run(job: Job & { folder: string }): Promise<Answer['content']> {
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
  return storeQuery(engine, job.uri, job.sql, parquetPath, lostParent.signal);
}
