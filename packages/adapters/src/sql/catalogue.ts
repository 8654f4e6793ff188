import type { CollectionInfo, DatabaseInfo, ForeignKey } from '../shared/contract.ts';
import { query, type SqlSession } from './engine.ts';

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
  const relations = await query(session, queries.relations);
  const fields = await query(session, queries.fields);
  const keys = await query(session, queries.keys);

  const databases = new Map<string, CollectionInfo[]>();
  const collections = new Map<string, CollectionInfo>();
  const idOf = (row: Record<string, unknown>) => JSON.stringify([row.db, row.relation]);
  for (const row of relations) {
    const { db = session.database, relation: name, kind, estimate: estimatedCount } = row;
    const collection: CollectionInfo = { name, kind, estimatedCount, schema: { fields: [] } };
    collections.set(idOf(row), collection);
    databases.set(db, [...(databases.get(db) ?? []), collection]);
  }
  for (const row of fields)
    collections.get(idOf(row))?.schema.fields.push({ name: row.field, types: [row.type] });

  const foreignKeys = new Map<string, ForeignKey>();
  for (const row of keys) {
    const schema = collections.get(idOf(row))?.schema;
    if (!schema) continue;
    if (row.target === null) {
      (schema.primaryKey ??= []).push(row.field);
      continue;
    }
    const id = idOf(row) + row.key;
    const key: ForeignKey = foreignKeys.get(id) ?? {
      columns: [],
      references: row.target,
      referencedColumns: []
    };
    if (!foreignKeys.has(id)) (schema.foreignKeys ??= []).push(key);
    foreignKeys.set(id, key);
    key.columns.push(row.field);
    key.referencedColumns.push(row.target_field);
  }
  if (databases.size === 0 && session.database) databases.set(session.database, []);
  return [...databases].map(([name, found]) => ({ name, collections: found }));
}
