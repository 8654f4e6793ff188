import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { parseEnv } from '@halcyr/shared/dotEnv';
import { namesOf, readAccess } from './agent/model/access.ts';
import { findOurs } from './identity.ts';
import { createServices } from './index.ts';
import { PortTaken } from './listen.ts';
import { DEFAULT_PORTS } from './service.ts';

const PURPOSES = {
  web: 'web site',
  agent: 'agent backend',
  extracts: 'extracts service',
  data: 'data service'
} as const;

const ports = Object.values(DEFAULT_PORTS);
const owners = await Promise.all(ports.map(findOurs));
if (owners.every(Boolean)) {
  // Whoever has started us reads it.
  console.log(`The local services already run, started in ${owners[0]}; they are used as they are.`);
  process.exit(0);
}

/**
 * Keys of language models stay in this process; the application reads the same file for other names. A key in the
 * environment is there for other programs: nobody has said yet that rows may go to its provider.
 */
function readKeys(): NodeJS.Dict<string> {
  try {
    return Object.fromEntries(parseEnv(readFileSync(resolve(import.meta.dirname, '../.env'), 'utf8')));
  } catch {
    return {};
  }
}

const providers = readAccess(readKeys());
const services = createServices({
  providers,
  dataFolder: resolve(import.meta.dirname, '../.data/services'),
  fresh: process.argv.includes('--fresh')
});
services.switches.agent.inventsModels = process.argv.includes('--invented-models');
services.switches.agent.expectedClientVersion = process.env.HALCYR_EXPECTED_VERSION || null;

async function stop(code: number): Promise<void> {
  process.exitCode = code;
  await services.stop();
}
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.once(signal, () => void stop(0));
// Whoever started us may be killed before it can end us.
const parent = process.ppid;
const watch = setInterval(() => {
  if (process.ppid === parent) return;
  clearInterval(watch);
  void stop(0);
}, 500).unref();

try {
  await services.start();
  if (process.exitCode === undefined) report();
} catch (error) {
  const taken = error instanceof PortTaken ? error.port : null;
  const name = (Object.keys(PURPOSES) as (keyof typeof PURPOSES)[]).find(
    (name) => DEFAULT_PORTS[name] === taken
  );
  console.error(
    name
      ? `Port ${taken}, which the ${PURPOSES[name]} needs, is taken by another program. End that program and start again.`
      : error
  );
  await stop(1);
}

/** In one piece: whoever has started us reads it. */
function report(): void {
  const lines = Object.entries(PURPOSES).map(
    ([name, purpose]) =>
      `  ${purpose.padEnd(17)} http://localhost:${services.ports[name as keyof typeof PURPOSES]}`
  );
  if (services.sampleDatabaseUri)
    lines.push(`  sample database   ${services.sampleDatabaseUri.replace(/:[^:@/]+@/, ':…@')}`);
  if (providers.length > 0) lines.push(`  answers come      from ${namesOf(providers)}`);
  console.log(['Local services, on this machine only:', ...lines].join('\n'));
}
