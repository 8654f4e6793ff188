import type { BigQuery, QueryResultsOptions, RowMetadata, TableField } from '@google-cloud/bigquery';
import type { CallOptions } from '../shared/contract.ts';
import { CONNECT_TIMEOUT_MS, QUERY_TIMEOUT_MS } from '../shared/limits.ts';
import { withSession } from '../sql/withSession.ts';

export interface ResultPage {
  rows: RowMetadata[];
  /** How many rows the whole result has, where the service tells. */
  total?: number;
  fields: TableField[];
}

/** Hands over at most `maxRows` rows, in pages of the size that the service finds right. */
export type ReadPages = (maxRows: number) => AsyncGenerator<ResultPage>;

/** Runs a statement as a job; whatever happens, nothing of it goes on running on the service. */
export function runJob<T>(
  client: BigQuery,
  query: string,
  { signal, statementMs }: CallOptions & { statementMs?: number },
  work: (readPages: ReadPages) => Promise<T>
): Promise<T> {
  const limits = { connectMs: CONNECT_TIMEOUT_MS, statementMs };
  return withSession({ connect: () => startJob(client, query) }, '', limits, signal, (job) =>
    work(job.readPages)
  );
}

async function startJob(client: BigQuery, query: string) {
  const [job] = await client.createQueryJob({ query, jobTimeoutMs: QUERY_TIMEOUT_MS });
  let isRunning = true;

  async function* readPages(maxRows: number): AsyncGenerator<ResultPage> {
    let next: QueryResultsOptions | null | undefined = {};
    for (let left = maxRows; next && left > 0;) {
      // By itself the client would take the first page for all of it once it is given a number of rows.
      const options: QueryResultsOptions = {
        ...next,
        maxResults: left,
        autoPaginate: false,
        wrapIntegers: true
      };
      const [rows, following, answer] = await job.getQueryResults(options);
      next = following;
      if (!answer?.jobComplete) continue;
      isRunning = false;
      left -= rows.length;
      const total = answer.totalRows === undefined ? undefined : Number(answer.totalRows);
      yield { rows, total, fields: answer.schema?.fields ?? [] };
    }
  }

  return {
    readPages,
    async close() {
      if (isRunning) await job.cancel().catch(() => {});
    }
  };
}
