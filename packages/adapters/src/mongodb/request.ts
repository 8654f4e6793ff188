import type { Document, MongoClient, Sort } from 'mongodb';
import { AdapterError } from '../shared/adapterError.ts';
import type { ToolInput } from '../shared/contract.ts';
import { MAX_READ_ROW_BYTES } from '../shared/limits.ts';
import { rowTooLarge } from '../shared/records.ts';
import { parseDocument } from './values.ts';

/** Keeps what is under way small; the server's own batches are of 16 MB. */
const BATCH_SIZE = 2000;
const WRITE_STAGES = ['$out', '$merge'];
/** They hold the users' password hashes and the keys of the cluster, the second one in the log of all writes. */
const REFUSED_DATABASES: unknown[] = ['admin', 'local'];
/** Where a database keeps what other people asked, and the stage that tells it. */
const REFUSED_COLLECTION = 'system.profile';
const REFUSED_STAGE = '$planCacheStats';

/** What the agent wants to read, once it is certain that it reads only. */
export interface MongoRequest {
  database: string;
  collection: string;
  operation: 'find' | 'aggregate';
  filter: Document;
  projection?: Document;
  sort?: Sort;
  pipeline: Document[];
}

export function checkRequest(input: ToolInput): MongoRequest {
  const { database, collection, operation = 'find', filter, projection, sort, pipeline } = input;
  if (!isName(database)) throw new AdapterError('missing_database');
  if (!isName(collection)) throw new AdapterError('missing_collection');
  refuseRelation({ db: database, coll: collection });
  if (operation !== 'find' && operation !== 'aggregate')
    throw new AdapterError(`invalid_operation:${operation}`);
  const stages = Array.isArray(pipeline) ? pipeline : [];
  if (operation === 'aggregate') {
    if (!Array.isArray(pipeline)) throw new AdapterError('missing_pipeline');
    const stage = findWriteStage(stages);
    if (stage) throw new AdapterError(`refused_write_stage:${stage}`);
    refuseRelation(stages);
  }
  return {
    database,
    collection,
    operation,
    filter: (filter ?? {}) as Document,
    projection: (projection ?? undefined) as Document | undefined,
    sort: (sort ?? undefined) as Sort | undefined,
    pipeline: stages
  };
}

/** Stages at any depth may join collections, some of them from other databases. */
function refuseRelation(value: unknown): void {
  if (typeof value !== 'object' || value === null) return;
  const { db, coll, from, $unionWith } = value as Document;
  if (coll && REFUSED_DATABASES.includes(db)) throw new AdapterError(`refused_relation:${db}`);
  if ([coll, from, $unionWith].includes(REFUSED_COLLECTION))
    throw new AdapterError(`refused_relation:${REFUSED_COLLECTION}`);
  if (REFUSED_STAGE in value) throw new AdapterError(`refused_stage:${REFUSED_STAGE}`);
  Object.values(value).forEach(refuseRelation);
}

const isName = (value: unknown): value is string => typeof value === 'string' && value !== '';

/** A stage is a document of one field. Inside other stages the server itself allows none that writes. */
export function findWriteStage(pipeline: readonly unknown[]): string | null {
  const names = pipeline.map((stage) => (typeof stage === 'object' && stage ? Object.keys(stage)[0] : ''));
  return names.find((name) => WRITE_STAGES.includes(name)) ?? null;
}

/** The documents of the whole result, or of the `window` of it that a read wants. */
export async function* readDocuments(
  client: MongoClient,
  request: MongoRequest,
  window?: { skip: number; limit: number; maxTimeMS: number }
): AsyncGenerator<Record<string, unknown>> {
  const { operation, filter, projection, sort, pipeline } = request;
  const collection = client.db(request.database).collection(request.collection);
  // Taken apart one by one here, a large result needs a third of the memory and half the time.
  const options = { raw: true, batchSize: BATCH_SIZE, maxTimeMS: window?.maxTimeMS };
  const cursor =
    operation === 'find'
      ? collection.find(filter, { projection, sort, skip: window?.skip, limit: window?.limit, ...options })
      : collection.aggregate(window ? [...pipeline, { $limit: window.limit }] : pipeline, options);
  for await (const found of cursor) {
    const bytes = found as Uint8Array;
    if (window && bytes.length > MAX_READ_ROW_BYTES) throw rowTooLarge(MAX_READ_ROW_BYTES);
    yield parseDocument(bytes);
  }
}
