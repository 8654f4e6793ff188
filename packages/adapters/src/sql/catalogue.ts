import type { CollectionInfo, DatabaseInfo, ForeignKey } from '../shared/contract.ts';
import { toRecord, type SqlSession } from './engine.ts';

/** Questions to an engine's catalogue. Each row names its table by `relation` and, if need be, its database by `db`. */
export interface CatalogueQueries {
  /** `kind`, `estimate` */
  relations: string;
  /** `field`, `type`; in the order of the columns */
  fields: string;
  /** One row a column: `key`, `field`, and for a foreign key `target`, `target_field`. */
  keys: string;
}

export async function readCatalogue(
  session: SqlSession,
  queries: CatalogueQueries
): Promise<DatabaseInfo['databases']> {
  const databases = new Map<
    unknown,
    { collections: CollectionInfo[]; named: Map<unknown, CollectionInfo> }
  >();
  const find = (row: Row) => databases.get(row.db ?? session.database)?.named.get(row.relation);

  // Each row finds its place as it comes: a second walk over a large catalogue would hold everything else up.
  await forEachRow(session, queries.relations, (row) => {
    const { db = session.database, relation: name, kind, estimate: estimatedCount } = row;
    const collection: CollectionInfo = { name, kind, estimatedCount, schema: { fields: [] } };
    if (!databases.has(db)) databases.set(db, { collections: [], named: new Map() });
    const { collections, named } = databases.get(db)!;
    collections.push(collection);
    named.set(name, collection);
  });
  await forEachRow(session, queries.fields, (row) =>
    find(row)?.schema.fields.push({ name: row.field, types: [row.type] })
  );

  const foreignKeys = new Map<string, ForeignKey>();
  await forEachRow(session, queries.keys, (row) => {
    const schema = find(row)?.schema;
    if (!schema) return;
    if (row.target === null) {
      (schema.primaryKey ??= []).push(row.field);
      return;
    }
    const id = JSON.stringify([row.db, row.relation, row.key]);
    const key: ForeignKey = foreignKeys.get(id) ?? {
      columns: [],
      references: row.target,
      referencedColumns: []
    };
    if (!foreignKeys.has(id)) (schema.foreignKeys ??= []).push(key);
    foreignKeys.set(id, key);
    key.columns.push(row.field);
    key.referencedColumns.push(row.target_field);
  });
  if (databases.size === 0 && session.database) return [{ name: session.database, collections: [] }];
  return [...databases].map(([name, { collections }]) => ({ name: name as string, collections }));
}

type Row = Record<string, any>;

async function forEachRow(session: SqlSession, sql: string, onRow: (row: Row) => unknown): Promise<void> {
  await session.read(sql, (row, columns) => void onRow(toRecord(row, columns)));
}
