import { createRequire } from 'node:module';
import { pathToFileURL } from 'node:url';
import { Worker } from 'node:worker_threads';

/** A thread can't be given a TypeScript file, so while developing it loads what understands them first. */
const WITH_LOADER = `
  const { workerData } = require('node:worker_threads');
  import(workerData.loader).then(({ register }) => register()).then(() => import(workerData.entry));
`;

/** Runs a file in a thread of its own. The bundled host has it, as a script, beside its own code. */
export function startThread(file: URL, data: object = {}): Worker {
  if (!import.meta.url.endsWith('.ts'))
    return new Worker(new URL(file.href.replace(/\.ts$/, '.cjs')), { workerData: data });
  const tsx = pathToFileURL(createRequire(import.meta.url).resolve('tsx/package.json'));
  const loader = new URL('dist/esm/api/index.mjs', tsx).href;
  return new Worker(WITH_LOADER, { eval: true, workerData: { ...data, entry: file.href, loader } });
}
