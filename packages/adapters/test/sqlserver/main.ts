/**
 * A little SQL Server for tests and for trying out the application, as a process of its own:
 * `node --import tsx packages/adapters/test/sqlserver/main.ts` prints its address. Started by a test, it gets its
 * settings and statements as messages.
 */
import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { Engine, accounts } from './engine.ts';
import { createProtocolServer } from './protocol.ts';
import { SAMPLE } from '../sample.ts';

export interface Ports {
  port: number;
  /** The same server, as if it had no encryption. */
  plainPort: number;
}
export type Question = { id: number } & ({ run: string[] } | { received: true });
export type Answer = { id: number; rows?: unknown[]; failure?: string };

// Not to be taken for a process of the application.
process.title = 'sqlserver';

const password = process.env.SQLSERVER_PASSWORD ?? 'analyst';
const engine = await Engine.open(accounts(password), ['shop', 'master']);

async function listen(canEncrypt: boolean, wantedPort = 0): Promise<number> {
  const server = createProtocolServer(engine, { canEncrypt }).listen(wantedPort, '127.0.0.1');
  await once(server, 'listening');
  return (server.address() as AddressInfo).port;
}

if (process.send) {
  process.send({ port: await listen(true), plainPort: await listen(false) } satisfies Ports);
} else {
  for (const statement of SAMPLE) await engine.run(statement);
  const port = await listen(true, Number(process.argv[2] ?? 0));
  console.log(`mssql://analyst:${password}@127.0.0.1:${port}/shop`);
}

let work = Promise.resolve();
process.on('message', (question: Question) => {
  const reply = (answer: object) => process.send!({ id: question.id, ...answer });
  work = work.then(async () => {
    try {
      let rows: unknown[] = [];
      if ('received' in question) rows = engine.received.splice(0);
      else for (const statement of question.run) rows = await engine.run(statement);
      reply({ rows });
    } catch (error) {
      reply({ failure: (error as Error).message });
    }
  });
});
// Whoever started it is gone.
process.on('disconnect', () => process.exit());
