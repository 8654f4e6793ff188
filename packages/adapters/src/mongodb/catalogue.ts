import { Long, ObjectId, Timestamp, type Document, type MongoClient } from 'mongodb';
import type { DbEngine } from '../engines.ts';
import type { CollectionInfo, DatabaseInfo, FieldInfo } from '../shared/contract.ts';
import { createAdapterLog, nameAndCode, noted } from '../shared/log.ts';
import { mapWithConcurrency } from '../shared/mapWithConcurrency.ts';
import { withMongoClient } from './session.ts';

const SAMPLE_SIZE = 25;
const IGNORED_DATABASES = ['admin', 'local', 'config'];
/** Each call on its way takes a connection of its own. */
const CATALOGUE_CONCURRENCY = 15;

const log = createAdapterLog('mongo');

/** Every collection that the user can see, with the fields that a few of its documents have. */
export const runGetDatabaseInfo: DbEngine['getDatabaseInfo'] = (uri, options) =>
  noted('mongo', 'runGetDatabaseInfo ', { uriLen: uri.length }, async () => {
    const databases = await withMongoClient(uri, listCollections, options);
    const totalCollections = databases.reduce((sum, { collections }) => sum + collections.length, 0);
    return [
      { provider: 'mongodb', databases },
      { databaseCount: databases.length, totalCollections }
    ];
  });

async function listCollections(client: MongoClient): Promise<DatabaseInfo['databases']> {
  const { databases } = await client.db('admin').admin().listDatabases();
  const names = databases.map(({ name }) => name).filter((name) => !IGNORED_DATABASES.includes(name));
  const listings = await mapWithConcurrency(names, CATALOGUE_CONCURRENCY, (name) =>
    client.db(name).listCollections({}, { nameOnly: true }).toArray()
  );
  const found = listings.flatMap((listing, index) => listing.map(({ name }) => [names[index], name]));
  const collections = await mapWithConcurrency(found, CATALOGUE_CONCURRENCY, ([database, name]) =>
    inspectCollection(client, database, name)
  );
  return names.map((name, index) => ({ name, collections: collections.splice(0, listings[index].length) }));
}

async function inspectCollection(
  client: MongoClient,
  database: string,
  name: string
): Promise<CollectionInfo> {
  const collection = client.db(database).collection(name);
  const [count, sample] = await Promise.allSettled([
    collection.estimatedDocumentCount(),
    collection.find({}, { limit: SAMPLE_SIZE }).toArray()
  ]);
  if (count.status === 'rejected') log.warn('estimatedDocumentCount failed', nameAndCode(count.reason));
  if (sample.status === 'rejected') log.warn('sample find failed', nameAndCode(sample.reason));
  return {
    name,
    estimatedCount: count.status === 'fulfilled' ? count.value : null,
    schema: { fields: inferSchemaFromDocs(sample.status === 'fulfilled' ? sample.value : []) }
  };
}

function inferSchemaFromDocs(documents: Document[]): FieldInfo[] {
  const fields = new Map<string, Set<string>>();
  for (const [name, value] of documents.flatMap((document) => Object.entries(document)))
    fields.set(name, (fields.get(name) ?? new Set()).add(describeValue(value)));
  return [...fields].map(([name, types]) => ({ name, types: [...types] }));
}

function describeValue(value: unknown): string {
  if (typeof value !== 'object') return typeof value;
  if (value === null) return 'null';
  if (Array.isArray(value)) return 'array';
  if (value instanceof Date) return 'date';
  if (value instanceof ObjectId) return 'ObjectId';
  // The driver leaves the widest numbers in a box.
  return value instanceof Long && !(value instanceof Timestamp) ? 'number' : 'object';
}
