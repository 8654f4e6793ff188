import type { Table, TableField } from '@google-cloud/bigquery';
import type { DbEngine } from '../engines.ts';
import type { CollectionInfo, FieldInfo } from '../shared/contract.ts';
import { noted } from '../shared/log.ts';
import { mapWithConcurrency } from '../shared/mapWithConcurrency.ts';
import { clientForConfig, parseConfig } from './client.ts';

/** One after another the calls would take minutes; all at once, the service would refuse them. */
const METADATA_CONCURRENCY = 15;

/** The tables of all datasets of the project, by the service's own lists, which need no location. */
export const runGetDatabaseInfo: DbEngine['getDatabaseInfo'] = async (uri, { signal } = {}) => {
  const config = parseConfig(uri);
  const client = clientForConfig(config);
  const { projectId: name } = config;
  return noted('bq', 'runGetDatabaseInfo ', { project: name }, async () => {
    const [datasets] = await client.getDatasets();
    const tables = await mapWithConcurrency(datasets, METADATA_CONCURRENCY, async (dataset) => {
      signal?.throwIfAborted();
      const [found] = await dataset.getTables();
      return found;
    });
    const collections = await mapWithConcurrency(tables.flat(), METADATA_CONCURRENCY, (table) => {
      signal?.throwIfAborted();
      return describeTable(table);
    });
    const info = { provider: 'bigquery', databases: [{ name, collections }] };
    return [info, { project: name, totalCollections: collections.length }];
  });
};

async function describeTable(table: Table): Promise<CollectionInfo> {
  const [{ type, numRows, schema }] = await table.getMetadata();
  const kind = tableTypeToKind(type);
  return {
    name: `${table.dataset.id}.${table.id}`,
    kind,
    estimatedCount: kind === 'view' || numRows === undefined ? null : Number(numRows),
    schema: { fields: (schema?.fields ?? []).map(toField) }
  };
}

function tableTypeToKind(type: string): CollectionInfo['kind'] {
  if (type === 'VIEW') return 'view';
  return type === 'MATERIALIZED_VIEW' ? 'materialized_view' : 'table';
}

const MARKS: Record<string, string> = { REPEATED: '[]', NULLABLE: '|null' };

const toField = ({ name, type, mode }: TableField): FieldInfo => ({
  name: name!,
  types: [type + (MARKS[mode!] ?? '')]
});
