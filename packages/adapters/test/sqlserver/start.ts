import { fork } from 'node:child_process';
import { once } from 'node:events';
import { fileURLToPath } from 'node:url';
import type { TestServer } from '../servers.ts';
import type { Answer, Ports, Question } from './main.ts';

export interface SqlserverTestServer extends TestServer {
  /** The same server, as if it had no encryption. */
  plainPort: number;
  /** The batches that clients have sent since the last time. */
  received(): Promise<string[]>;
}

const PASSWORD = 'p@ss?w#rd';

/** A SQL Server of our own, since none can be installed. `run` speaks the SQL of the engine behind it. */
export async function startSqlserver(): Promise<SqlserverTestServer> {
  const server = fork(fileURLToPath(new URL('main.ts', import.meta.url)), {
    execArgv: ['--import', 'tsx'],
    env: { ...process.env, SQLSERVER_PASSWORD: PASSWORD }
  });
  const [{ port, plainPort }] = (await once(server, 'message')) as [Ports];
  const waiting = new Map<number, { resolve(rows: any[]): void; reject(error: Error): void }>();
  server.on('message', (answer: Answer) => {
    const { resolve, reject } = waiting.get(answer.id)!;
    waiting.delete(answer.id);
    if (answer.failure === undefined) resolve(answer.rows!);
    else reject(new Error(answer.failure));
  });
  let lastId = 0;
  const ask = (question: { run: string[] } | { received: true }) =>
    new Promise<any[]>((resolve, reject) => {
      waiting.set(++lastId, { resolve, reject });
      server.send({ id: lastId, ...question } satisfies Question);
    });
  const end = async () => {
    if (server.exitCode !== null || server.signalCode !== null) return;
    server.kill('SIGKILL');
    await once(server, 'exit');
  };
  return {
    login: { host: '127.0.0.1', port, user: 'sa', password: PASSWORD, database: 'shop' },
    uri: `mssql://sa:${PASSWORD}@127.0.0.1:${port}/shop`,
    plainPort,
    run: (...statements) => ask({ run: statements }),
    received: () => ask({ received: true }),
    kill: end,
    stop: end
  };
}
