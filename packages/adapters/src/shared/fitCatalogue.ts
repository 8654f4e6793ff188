import { setImmediate as pause } from 'node:timers/promises';
import type { CollectionInfo, DatabaseInfo } from './contract.ts';
import { MAX_RECORDS_BYTES } from './limits.ts';

/** How many tables are measured before others get their turn. */
const AT_ONCE = 200;

/**
 * The catalogue as far as one reply may hold it. Of a large one every table is named, and those with the most rows
 * keep their fields; `note` tells the agent what is missing, and what to do about it.
 */
export async function fitCatalogue(info: DatabaseInfo): Promise<DatabaseInfo> {
  const all = info.databases.flatMap(({ collections }) => collections);
  const sizes = new Map<CollectionInfo, number>();
  for (const [index, collection] of all.entries()) {
    if (index % AT_ONCE === 0) await pause();
    sizes.set(collection, sizeOf(collection));
  }
  let room = MAX_RECORDS_BYTES - sizeOf(info.databases.map(({ name }) => ({ name, collections: [] })));
  const total = [...sizes.values()].reduce((sum, size) => sum + size, 0);
  if (total <= room) return info;

  const largestFirst = all.toSorted((a, b) => (b.estimatedCount ?? -1) - (a.estimatedCount ?? -1));
  const fitting = new Map<CollectionInfo, CollectionInfo>();
  for (const collection of largestFirst) {
    const named = { ...collection, schema: { fields: [] } };
    const size = sizeOf(named);
    if (size > room) break;
    room -= size;
    fitting.set(collection, named);
  }
  let whole = 0;
  for (const collection of fitting.keys()) {
    const size = sizes.get(collection)! - sizeOf(fitting.get(collection));
    if (size > room) break;
    room -= size;
    fitting.set(collection, collection);
    whole++;
  }
  const left = all.length - fitting.size;
  return {
    ...info,
    note:
      `This catalogue is too large for one reply. Only the ${whole} largest of ${all.length} tables have their ` +
      `fields here${left > 0 ? `, and ${left} are not listed at all` : ''}. ` +
      'Look up the fields of another one with a query before you use it.',
    databases: info.databases.map(({ name, collections }) => ({
      name,
      collections: collections.flatMap((collection) => fitting.get(collection) ?? [])
    }))
  };
}

/** With the comma behind it. */
const sizeOf = (value: unknown) => Buffer.byteLength(JSON.stringify(value)) + 1;
