/**
 * A small BigQuery for tests and for looking at the application: the service's own interface and login, with an
 * embedded database behind it. Clients are led to it by `BIGQUERY_EMULATOR_HOST`.
 */
import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { gunzipSync } from 'node:zlib';
import { DuckDBInstance } from '@duckdb/node-api';
import { isSignedBy, issueKey, type ServiceAccountKey } from './login.ts';
import { MACROS, tablesOf, translate } from './translate.ts';
import { fieldOf, rowOf, type Field } from './values.ts';

export interface BigqueryServer {
  /** What `BIGQUERY_EMULATOR_HOST` has to say. */
  address: string;
  key: ServiceAccountKey;
  /** The connection string, with changes to its members. */
  config(changes?: object): string;
  /** Runs statements of the engine behind it, and answers the last one's rows. */
  run(...statements: string[]): Promise<Record<string, any>[]>;
  /** Every statement that clients have sent. */
  received: string[];
  /** How the service behaves. */
  behaviour: {
    /** The most rows of one page, as if they were too large for more. */
    pageRows: number;
    /** The most entries of one page of a listing. */
    pageEntries: number;
    /** Jobs run until they are cancelled or their time is up. */
    neverEnds: boolean;
    /** The last page of a result gets lost. */
    losesLastPage: boolean;
  };
  /** How many jobs run. */
  running(): number;
  stop(): Promise<void>;
}

interface Job {
  id: string;
  sql: string;
  state: 'RUNNING' | 'DONE';
  fields: Field[];
  rows: unknown[][];
  failure?: Failure;
  dryRun: boolean;
}

export class Failure extends Error {
  constructor(
    readonly status: number,
    readonly reason: string,
    message: string
  ) {
    super(message);
  }
}

const PROJECT = 'lantern-shop';

export async function startBigquery(statements: string[] = [], { port = 0 } = {}): Promise<BigqueryServer> {
  const key = issueKey(PROJECT);
  const received: string[] = [];
  const behaviour = { pageRows: 10_000, pageEntries: 50, neverEnds: false, losesLastPage: false };
  const jobs = new Map<string, Job>();

  const engine = await DuckDBInstance.create(':memory:');
  const database = await engine.connect();
  await database.run(`attach ':memory:' as "${PROJECT}"; use "${PROJECT}"`);
  const read = (sql: string) => database.runAndReadAll(sql);
  async function run(...all: string[]): Promise<Record<string, any>[]> {
    let rows: Record<string, any>[] = [];
    for (const sql of all) rows = (await read(sql)).getRowObjectsJS();
    return rows;
  }
  await run(...MACROS, ...statements);

  async function answer(request: IncomingMessage): Promise<unknown> {
    const { pathname, searchParams: query } = new URL(request.url!, 'http://localhost');
    const [, , project, room, name, part, table] = pathname.split('/').map(decodeURIComponent);
    const body = await readBody(request);
    if (!isSignedBy(key, request.headers.authorization))
      throw new Failure(
        401,
        'authError',
        'Request had invalid authentication credentials. Expected OAuth 2 access token, login cookie or other valid authentication credential.'
      );
    if (project !== PROJECT)
      throw new Failure(
        403,
        'accessDenied',
        `Access Denied: Project ${project}: User does not have bigquery.jobs.create permission in project ${project}.`
      );

    if (room === 'jobs' && request.method === 'POST') {
      if (part !== 'cancel') return describeJob(await begin(body));
      const job = findJob(name);
      end(job, new Failure(499, 'stopped', 'Job execution was cancelled: User requested cancellation'));
      return { job: describeJob(job) };
    }
    if (room === 'jobs') return describeJob(findJob(name));
    if (room === 'queries') {
      const job = name ? findJob(name) : await begin({ configuration: { query: body } });
      return readResults(job, query);
    }
    if (room === 'datasets' && !name) {
      const schemas = await run(
        `select distinct schema_name as id from information_schema.schemata
         where catalog_name = '${PROJECT}' and schema_name not in ('main', 'information_schema', 'pg_catalog') order by 1`
      );
      const datasets = schemas.map(({ id }) => ({
        datasetReference: { projectId: PROJECT, datasetId: id },
        id
      }));
      return listPage('datasets', datasets, query);
    }
    if (room === 'datasets' && part === 'tables' && !table) {
      const found = await run(
        `select table_name as id from information_schema.tables where table_schema = '${name}' order by 1`
      );
      const tables = found.map(({ id }) => ({
        tableReference: { projectId: PROJECT, datasetId: name, tableId: id },
        id
      }));
      return listPage('tables', tables, query);
    }
    if (room === 'datasets' && table) return describeTable(name, table);
    throw new Failure(404, 'notFound', 'Not found');
  }

  async function begin({ jobReference, configuration }: any): Promise<Job> {
    const { query, dryRun = false } = configuration;
    const sql: string = query.query;
    received.push(sql);
    const job: Job = {
      id: jobReference?.jobId ?? randomUUID(),
      sql,
      state: 'DONE',
      fields: [],
      rows: [],
      dryRun
    };
    jobs.set(job.id, job);
    try {
      for (const statement of translate(sql)) {
        const result = await read(dryRun ? `explain ${statement}` : statement);
        const types = result.columnTypes();
        job.fields = result.columnNames().map((each, index) => fieldOf(each, types[index]));
        job.rows = dryRun ? [] : result.getRows();
      }
    } catch (error) {
      throw new Failure(400, 'invalidQuery', (error as Error).message);
    }
    const limit = Number(configuration.jobTimeoutMs);
    if (behaviour.neverEnds && !dryRun) {
      job.state = 'RUNNING';
      const tooLate = new Failure(400, 'stopped', `Operation timed out after ${limit / 1000} seconds.`);
      if (limit) setTimeout(() => end(job, tooLate), limit).unref();
    }
    return job;
  }

  function end(job: Job, failure: Failure): void {
    if (job.state === 'RUNNING') Object.assign(job, { state: 'DONE', failure });
  }

  function findJob(id: string): Job {
    const job = jobs.get(id);
    if (!job) throw new Failure(404, 'notFound', `Not found: Job ${PROJECT}:${id}`);
    return job;
  }

  function describeJob({ id, sql, state, failure, dryRun }: Job) {
    const errorResult = failure && { reason: failure.reason, message: failure.message };
    const query = {
      totalBytesProcessed: '1048576',
      totalBytesProcessedAccuracy: 'PRECISE',
      statementType: 'SELECT',
      referencedTables: dryRun ? tablesOf(sql).map((table) => ({ projectId: PROJECT, ...table })) : []
    };
    return {
      id: `${PROJECT}:${id}`,
      jobReference: { projectId: PROJECT, jobId: id, location: 'EU' },
      configuration: { query: { query: sql }, dryRun },
      status: { state, ...(errorResult && { errorResult, errors: [errorResult] }) },
      statistics: { totalBytesProcessed: '1048576', query }
    };
  }

  async function readResults({ id, state, failure, fields, rows }: Job, query: URLSearchParams) {
    const jobReference = { projectId: PROJECT, jobId: id, location: 'EU' };
    if (state === 'RUNNING') {
      // The real one holds the call for ten seconds.
      await new Promise((resolve) => setTimeout(resolve, 50));
      return { jobReference, jobComplete: false };
    }
    if (failure) throw failure;
    const start = Number(query.get('pageToken') ?? 0);
    const stop = start + Math.min(behaviour.pageRows, Number(query.get('maxResults') ?? Infinity));
    const hasMore =
      stop < rows.length && !(behaviour.losesLastPage && stop + behaviour.pageRows >= rows.length);
    return {
      jobReference,
      jobComplete: true,
      schema: { fields },
      totalRows: String(rows.length),
      rows: rows.slice(start, stop).map((row) => rowOf(row, fields)),
      ...(hasMore && { pageToken: String(stop) })
    };
  }

  async function describeTable(dataset: string, table: string) {
    const where = `where schema_name = '${dataset}'`;
    const [found] = await run(
      `select 'TABLE' as type, estimated_size as rows from duckdb_tables() ${where} and table_name = '${table}'
       union all select 'VIEW', null from duckdb_views() ${where} and view_name = '${table}'`
    );
    if (!found) throw new Failure(404, 'notFound', `Not found: Table ${PROJECT}:${dataset}.${table}`);
    const result = await read(`from "${dataset}"."${table}" limit 0`);
    const required = await run(
      `select column_name as name from duckdb_columns() ${where} and table_name = '${table}' and not is_nullable`
    );
    const types = result.columnTypes();
    const fields = result.columnNames().map((name, index) => {
      const field = fieldOf(name, types[index]);
      return required.some((each) => each.name === name) ? { ...field, mode: 'REQUIRED' } : field;
    });
    return {
      tableReference: { projectId: PROJECT, datasetId: dataset, tableId: table },
      type: found.type,
      ...(found.rows !== null && { numRows: String(found.rows) }),
      schema: { fields }
    };
  }

  function listPage(name: string, entries: object[], query: URLSearchParams) {
    const start = Number(query.get('pageToken') ?? 0);
    const stop = start + behaviour.pageEntries;
    return {
      [name]: entries.slice(start, stop),
      ...(stop < entries.length && { nextPageToken: String(stop) })
    };
  }

  const server = createServer(async (request, response) => {
    const send = (status: number, body: unknown) =>
      response.writeHead(status, { 'Content-Type': 'application/json' }).end(JSON.stringify(body));
    try {
      send(200, await answer(request));
    } catch (error) {
      const { status = 500, reason = 'internalError', message } = error as Failure;
      send(status, { error: { code: status, message, errors: [{ message, domain: 'global', reason }] } });
    }
  });
  server.listen(port, '127.0.0.1');
  await once(server, 'listening');

  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    key,
    config: (changes) => JSON.stringify({ credentials: key, ...changes }),
    run,
    received,
    behaviour,
    running: () => [...jobs.values()].filter(({ state }) => state === 'RUNNING').length,
    async stop() {
      server.close();
      server.closeAllConnections();
      await once(server, 'close');
      database.closeSync();
      engine.closeSync();
    }
  };
}

async function readBody(request: IncomingMessage): Promise<any> {
  const chunks: Buffer[] = [];
  for await (const chunk of request) chunks.push(chunk as Buffer);
  const raw = Buffer.concat(chunks);
  const text = request.headers['content-encoding'] === 'gzip' ? gunzipSync(raw) : raw;
  return text.length > 0 ? JSON.parse(String(text)) : {};
}
