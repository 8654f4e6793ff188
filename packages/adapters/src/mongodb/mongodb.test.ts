import { readdirSync, mkdtempSync, rmSync } from 'node:fs';
import { createServer, type AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import {
  BSONRegExp,
  BSONSymbol,
  Binary,
  Code,
  DBRef,
  Decimal128,
  Double,
  Long,
  MaxKey,
  MinKey,
  ObjectId,
  Timestamp,
  UUID
} from 'mongodb';
// @ts-expect-error -- the driver tells no types of its inside
import { SizedMessageTransform } from 'mongodb/lib/cmap/connection.js';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { takeRows } from '../../test/extracted.ts';
import { startMongodb, type MongodbServer } from '../../test/mongodb/server.ts';
import { createClient } from './driver.ts';
import { mongodbAdapter as adapter } from './index.ts';
import { mongoDocToPlain } from './values.ts';

const id = new ObjectId('65a0c0ffee65a0c0ffee1234');
const uuid = '0f0e0d0c-0b0a-4908-8706-050403020100';
const at = new Date('2024-02-29T12:00:00.5Z');

const VALUES = {
  _id: id,
  text: 'مرحبا ☃ 😀',
  flag: true,
  nothing: null,
  ratio: 0.1,
  whole: new Double(3),
  safe: Long.fromString('9007199254740991'),
  wide: Long.fromString('-1152921504606846976'),
  exact: Decimal128.fromString('12345678901234567890.10'),
  at,
  first: new Date('0001-01-01T00:00:00Z'),
  last: new Date('+010000-01-01T00:00:00Z'),
  // As other languages write the last date that they know.
  never: Object.assign(new Date(), { getTime: () => Number.MAX_SAFE_INTEGER }),
  uuid: new UUID(uuid),
  oldUuid: new Binary(Buffer.from([0, 255]), Binary.SUBTYPE_UUID_OLD),
  bytes: new Binary(Buffer.from([0, 255])),
  stamp: new Timestamp({ t: 4_000_000_000, i: 7 }),
  pattern: new BSONRegExp('a/b', 's'),
  symbol: new BSONSymbol('x'),
  code: new Code('f()', { a: 1 }),
  ref: new DBRef('shops', id),
  refElsewhere: new DBRef('shops', id, 'other'),
  ends: [new MinKey(), new MaxKey()],
  nested: { list: [{ at }, [id]] }
};
const PLAIN = {
  ...VALUES,
  _id: id.toHexString(),
  whole: 3,
  safe: 9007199254740991,
  wide: '-1152921504606846976',
  exact: '12345678901234567890.10',
  at: '2024-02-29T12:00:00.500Z',
  first: '0001-01-01T00:00:00.000Z',
  last: '+010000-01-01T00:00:00.000Z',
  never: 'Invalid Date',
  uuid,
  oldUuid: 'AP8=',
  bytes: 'AP8=',
  stamp: { t: 4_000_000_000, i: 7 },
  pattern: '/a/b/s',
  symbol: 'x',
  code: 'f()',
  ref: { $ref: 'shops', $id: id.toHexString() },
  refElsewhere: { $ref: 'shops', $id: id.toHexString(), $db: 'other' },
  ends: [{ $minKey: 1 }, { $maxKey: 1 }],
  nested: { list: [{ at: '2024-02-29T12:00:00.500Z' }, [id.toHexString()]] }
};

let server: MongodbServer;
const orders = { database: 'shop', collection: 'orders' };
const read = (input: object) => adapter.read(server.uri, { ...orders, ...input });
const leftovers = () => readdirSync(tmpdir()).filter((name) => name.startsWith('halcyr-extract-'));

beforeAll(async () => {
  vi.stubEnv('TMPDIR', mkdtempSync(join(tmpdir(), 'mongodb-')));
  server = await startMongodb({
    admin: { secrets: [{ a: 1 }] },
    shop: {
      orders: Array.from({ length: 1500 }, (_, index) => ({
        _id: index,
        customer: index % 3 === 0 ? null : `c${index % 3}`,
        total: index / 4
      })),
      values: [VALUES],
      large: Array.from({ length: 200 }, (_, index) => ({ _id: index, text: 'é'.repeat(5000) })),
      empty: [],
      long: Array.from({ length: 2500 }, (_, index) => ({ _id: index }))
    },
    unused: {}
  });
});
afterAll(async () => {
  await server.stop();
  rmSync(tmpdir(), { recursive: true });
  vi.unstubAllEnvs();
});
beforeEach(() => void server.commands.splice(0));
afterEach(() => {
  server.silent.clear();
  server.forbidden.clear();
});

describe('the catalogue', () => {
  const collectionsOf = async (name: string) => {
    const { databases } = await adapter.getDatabaseInfo(server.uri);
    return databases.find((database) => database.name === name)!.collections;
  };

  test('tells the collections with the fields and kinds that some documents have', async () => {
    const { provider, databases } = await adapter.getDatabaseInfo(server.uri);
    expect(provider).toBe('mongodb');
    expect(databases.map(({ name }) => name)).toEqual(['shop', 'unused']);
    const [orders, values, , empty] = databases[0].collections;
    expect(orders).toEqual({
      name: 'orders',
      estimatedCount: 1500,
      schema: {
        fields: [
          { name: '_id', types: ['number'] },
          { name: 'customer', types: ['null', 'string'] },
          { name: 'total', types: ['number'] }
        ]
      }
    });
    expect(empty).toEqual({ name: 'empty', estimatedCount: 0, schema: { fields: [] } });
    const kinds = Object.fromEntries(values.schema.fields.map(({ name, types }) => [name, types.join()]));
    expect(kinds).toMatchObject({
      _id: 'ObjectId',
      flag: 'boolean',
      wide: 'number',
      exact: 'object',
      at: 'date',
      stamp: 'object',
      pattern: 'object',
      ends: 'array',
      nested: 'object'
    });
  });

  test('does without what the user may not see of a collection', async () => {
    server.forbidden.add('count shop.orders').add('find shop.values');
    const [orders, values] = await collectionsOf('shop');
    expect(orders).toMatchObject({ estimatedCount: null, schema: { fields: { length: 3 } } });
    expect(values).toMatchObject({ estimatedCount: 1, schema: { fields: [] } });
    server.forbidden.add('listCollections unused');
    await expect(collectionsOf('shop')).rejects.toThrow('not authorized');
  });
});

describe('a read', () => {
  test('finds up to the limit, and tells whether there is more', async () => {
    const input = {
      filter: { total: { $gte: 10 } },
      projection: { total: 1 },
      sort: { total: -1 },
      skip: 2.7,
      limit: 2
    };
    expect(await read(input)).toEqual({
      provider: 'mongodb',
      ...orders,
      operation: 'find',
      records: [
        { _id: 1497, total: 374.25 },
        { _id: 1496, total: 374 }
      ],
      returned: 2,
      hasMore: true,
      limit: 2,
      skip: 2
    });
    expect(await read({ filter: { _id: { $lt: 10 } }, limit: 10 })).toMatchObject({
      returned: 10,
      hasMore: false
    });
    expect(server.commands.find(({ find }) => find)).toMatchObject({ limit: 3, maxTimeMS: 45_000 });
  });

  test('aggregates', async () => {
    const group = { $group: { _id: '$customer', sum: { $sum: '$total' } } };
    const result = await read({ operation: 'aggregate', pipeline: [group, { $sort: { sum: 1 } }], skip: 1 });
    expect(result.records.map(({ _id }) => _id)).toEqual([null, 'c1', 'c2']);
    expect(result).not.toHaveProperty('skip');
    expect(await read({ operation: 'aggregate', pipeline: [], limit: 5 })).toMatchObject({
      returned: 5,
      hasMore: true
    });
  });

  test('gives every kind of value in a plain form that keeps all of it', async () => {
    const { records } = await read({ collection: 'values' });
    expect(records).toEqual([PLAIN]);
    const lookalike = { _bsontype: 'ObjectId', id: 'ab'.repeat(12), ['__proto__']: { a: 1 } };
    expect(JSON.stringify(mongoDocToPlain(lookalike))).toBe(JSON.stringify(lookalike));
  });

  test('refuses what is too large for one reply, before the host holds all of it', async () => {
    await expect(read({ collection: 'large', limit: 200 })).rejects.toThrow(
      /^payload_too_large: 8\d{5} bytes exceeds 819200 cap \(database=shop, collection=large, operation=find, returned=82\)\. Retry/
    );
  });

  const OPLOG = { from: { db: 'local', coll: 'oplog.rs' }, pipeline: [], as: 'writes' };
  test.each([
    ['missing_database', { database: '', operation: 'explain' }],
    ['missing_collection', { collection: undefined }],
    ['invalid_operation:explain', { operation: 'explain' }],
    ['refused_relation:admin', { database: 'admin', collection: 'system.users' }],
    [
      'refused_relation:local',
      { operation: 'aggregate', pipeline: [{ $facet: { a: [{ $lookup: OPLOG }] } }] }
    ],
    [
      'refused_relation:system.profile',
      { operation: 'aggregate', pipeline: [{ $unionWith: 'system.profile' }] }
    ],
    ['missing_pipeline', { operation: 'aggregate', pipeline: {} }],
    [
      'refused_stage:$planCacheStats',
      {
        operation: 'aggregate',
        pipeline: [{ $unionWith: { coll: 'x', pipeline: [{ $planCacheStats: {} }] } }]
      }
    ],
    ['refused_write_stage:$out', { operation: 'aggregate', pipeline: [{ $out: 'stolen' }] }],
    ['refused_write_stage:$out', { operation: 'aggregate', pipeline: [{ $out: { db: 'x', coll: 'y' } }] }],
    ['refused_write_stage:$merge', { operation: 'aggregate', pipeline: [null, {}, { $merge: 'orders' }] }]
  ])('%s: nothing reaches the server, nor by an extract', async (message, input) => {
    const exactly = new RegExp(`^${message.replace('$', '\\$')}$`);
    await expect(read(input)).rejects.toThrow(exactly);
    await expect(adapter.extract(server.uri, { ...orders, ...input })).rejects.toThrow(exactly);
    expect(server.commands).toEqual([]);
  });
});

describe('an extract', () => {
  test('holds every document, of whatever shape', async () => {
    const result = await adapter.extract(server.uri, { ...orders, sort: { _id: -1 }, limit: 3, skip: 1 });
    expect(result).toMatchObject({
      provider: 'mongodb',
      ...orders,
      operation: 'find',
      rowCount: 1500,
      columnDescriptors: [
        { key: '_id', type: 'integer' },
        { key: 'customer', type: 'string' },
        { key: 'total', type: 'number' }
      ]
    });
    const rows = await takeRows(result);
    expect(rows).toHaveLength(1500);
    expect(rows[0]).toEqual({ _id: 1499n, customer: 'c2', total: 374.75 });

    const pipeline = [{ $match: { nothing: null } }];
    const values = { database: 'shop', collection: 'values', operation: 'aggregate', pipeline };
    const [row] = await takeRows(await adapter.extract(server.uri, values));
    expect(row).toMatchObject({
      _id: PLAIN._id,
      text: PLAIN.text,
      safe: 9007199254740991n,
      wide: PLAIN.wide,
      exact: PLAIN.exact,
      never: PLAIN.never,
      nested: JSON.stringify(PLAIN.nested)
    });

    const empty = await adapter.extract(server.uri, { database: 'shop', collection: 'empty' });
    expect(empty).toMatchObject({ rowCount: 0, columns: [] });
    expect(await takeRows(empty)).toEqual([]);
  });

  test('that breaks off in the middle fails and leaves nothing behind', async () => {
    server.silent.add('getMore');
    const result = adapter.extract(server.uri, { database: 'shop', collection: 'long' });
    result.catch(() => {});
    await expect.poll(server.waiting).toBe(1);
    server.disconnect();
    await expect(result).rejects.toThrow(/closed/);
    expect(leftovers()).toEqual([]);
  });
});

describe('failures', () => {
  test('a wrong password is told, and the address is not', async () => {
    await expect(adapter.test(server.uri, { connectionId: 'abc' })).resolves.toBeUndefined();
    const failure = await adapter.test(server.uri.replace('p@ss?w#rd', 'secret')).catch((error) => error);
    expect(failure.message).toBe('Authentication failed.');
    await expect(adapter.test('nonsense')).rejects.toThrow(/^Invalid scheme/);
  });

  test.each([
    ['unreadable_ca_file:/dev/zero', 'tls=true&tlsCAFile=/dev/zero'],
    ['unreadable_ca_file:/dev/zero', 'tls=true&tlsCertificateKeyFile=/dev/zero'],
    ['unsupported_login:MONGODB-OIDC', 'authMechanism=MONGODB-OIDC&authMechanismProperties=ENVIRONMENT:k8s'],
    ['unsupported_login:MONGODB-AWS', 'authMechanism=MONGODB-AWS']
  ])("an address shared by others doesn't reach into this computer: %s", async (message, options) => {
    await expect(adapter.test(`mongodb://127.0.0.1:1/?${options}`)).rejects.toThrow(message);
  });

  // The driver would look for the next document for ever.
  test.each([
    ['one empty document', [5, 0, 0, 0, 0], true],
    ['a document without a length', [0, 0, 0, 0, 0], false],
    ['one that ends before it begins', [0xff, 0xff, 0xff, 0xff, 0], false],
    ['one longer than the message', [6, 0, 0, 0, 0], false]
  ])('an answer with %s', (_, document, isRead) => {
    createClient('mongodb://127.0.0.1');
    const answer = Buffer.from([
      26,
      0,
      0,
      0,
      ...new Array(8).fill(0),
      0xdd,
      7,
      0,
      0,
      0,
      0,
      0,
      0,
      0,
      ...document
    ]);
    const received = new SizedMessageTransform({ connection: {} });
    expect(received.push(answer)).toBe(isRead);
    received.bufferPool.append(Buffer.alloc(16));
    expect(received.bufferPool.getInt32()).toBe(-1);
  });

  test('a host that takes the call and says nothing', async () => {
    const silent = createServer(() => {}).listen(0, '127.0.0.1');
    await vi.waitUntil(() => silent.listening);
    const { port } = silent.address() as AddressInfo;
    await expect(adapter.test(`mongodb://127.0.0.1:${port}`)).rejects.toThrow(/timed out after 8000 ms/);
    silent.close();
  });

  test('cancelling a read or an extract ends it on the server too', async () => {
    for (const operation of ['read', 'extract'] as const) {
      server.silent.add('find');
      const cancelled = new AbortController();
      const result = adapter[operation](server.uri, orders, { signal: cancelled.signal });
      result.catch(() => {});
      await expect.poll(server.waiting).toBe(1);
      cancelled.abort(new Error('no longer wanted'));
      await expect(result).rejects.toThrow('no longer wanted');
      await expect.poll(server.waiting).toBe(0);
    }
    expect(leftovers()).toEqual([]);
  });
});
