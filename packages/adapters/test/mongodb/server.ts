/**
 * A small MongoDB server for tests and for looking at the application: the real protocol and login on a socket,
 * with a query engine over documents in memory behind it.
 */
import { once } from 'node:events';
import { createServer, type AddressInfo, type Socket } from 'node:net';
import { Aggregator, Query } from 'mingo';
import { BSON, Long, type Document } from 'mongodb';
import { createLogin } from './login.ts';
import { encode, encodeList, speakWire, withField } from './wire.ts';

interface OpenCursor {
  ns: string;
  found: Document[];
  /** How many of them have been sent. */
  sent: number;
}

/** Documents by database and collection. */
export type Data = Record<string, Record<string, Document[]>>;

export interface MongodbServer {
  uri: string;
  port: number;
  data: Data;
  /** Every command that clients have sent, but for greetings, logins and goodbyes. */
  commands: Document[];
  /** Commands that get no answer while it holds their name, unless they bring a time limit. */
  silent: Set<string>;
  /** Commands such as "count shop.orders" that the user has no right to. */
  forbidden: Set<string>;
  /** How many commands wait for an answer, on connections that are still open. */
  waiting(): number;
  /** Ends every connection; new ones are taken. */
  disconnect(): void;
  stop(): Promise<void>;
}

export const MONGODB_PASSWORD = 'p@ss?w#rd';

const LARGEST_BATCH = 16 * 1024 * 1024;
const FIRST_BATCH = 101;
const GREETINGS = ['hello', 'ismaster', 'isMaster', 'saslStart', 'saslContinue', 'endSessions'];

class Failure extends Error {
  constructor(
    readonly code: number,
    readonly codeName: string,
    message: string
  ) {
    super(message);
  }
}

export async function startMongodb(data: Data, { port = 0 } = {}): Promise<MongodbServer> {
  const passwords = { reader: MONGODB_PASSWORD };
  const sockets = new Set<Socket>();
  const waiting = new Map<object, Socket>();
  const commands: Document[] = [];
  const silent = new Set<string>();
  const forbidden = new Set<string>();
  const cursors = new Map<string, OpenCursor>();
  let lastCursor = 0;

  const server = createServer((socket) => {
    const login = createLogin(passwords);
    let isIn = false;
    sockets.add(socket);
    socket.on('error', () => {});
    socket.on('close', () => sockets.delete(socket));

    speakWire(socket, async (command) => {
      const [name] = Object.keys(command);
      try {
        if (GREETINGS.includes(name)) return BSON.serialize({ ...greet(name, command), ok: 1 });
        commands.push(command);
        // As with the real one, which tells anybody that it is there.
        if (!isIn && name !== 'ping')
          throw new Failure(13, 'Unauthorized', `Command ${name} requires authentication`);
        const target = typeof command[name] === 'string' ? `${command.$db}.${command[name]}` : command.$db;
        if (forbidden.has(`${name} ${target}`))
          throw new Failure(13, 'Unauthorized', `not authorized on ${command.$db} to execute command`);
        if (silent.has(name)) await holdBack(command);
        return run(name, command);
      } catch (error) {
        const { code = 2, codeName = 'BadValue', message } = error as Failure;
        return BSON.serialize({ ok: 0, errmsg: message, code, codeName });
      }
    });

    function greet(name: string, command: Document): Document {
      if (name === 'endSessions') return {};
      if (name === 'saslStart') return login.start(command);
      if (name === 'saslContinue') {
        const accepted = login.finish(command);
        if (!accepted) throw new Failure(18, 'AuthenticationFailed', 'Authentication failed.');
        isIn = true;
        return accepted;
      }
      return {
        isWritablePrimary: true,
        helloOk: true,
        maxBsonObjectSize: LARGEST_BATCH,
        maxMessageSizeBytes: 48_000_000,
        maxWriteBatchSize: 100_000,
        localTime: new Date(),
        minWireVersion: 0,
        maxWireVersion: 21,
        ...(command.saslSupportedMechs && { saslSupportedMechs: ['SCRAM-SHA-256'] }),
        ...(command.speculativeAuthenticate && {
          speculativeAuthenticate: login.start(command.speculativeAuthenticate)
        })
      };
    }

    function holdBack({ maxTimeMS }: Document): Promise<never> {
      const call = {};
      waiting.set(call, socket);
      socket.on('close', () => waiting.delete(call));
      return new Promise((_, reject) => {
        if (!maxTimeMS) return;
        const error = new Failure(50, 'MaxTimeMSExpired', 'operation exceeded time limit');
        setTimeout(() => {
          waiting.delete(call);
          reject(error);
        }, maxTimeMS).unref();
      });
    }
  });

  function run(name: string, command: Document): Uint8Array {
    const { $db } = command;
    const collections = data[$db] ?? {};
    const ns = `${$db}.${command[name]}`;
    const documents = collections[command[name]] ?? [];
    switch (name) {
      case 'ping':
      case 'killCursors':
        return BSON.serialize({ ok: 1 });
      case 'listDatabases': {
        const databases = Object.keys(data).map((each) => ({ name: each, sizeOnDisk: 1, empty: false }));
        return BSON.serialize({ databases, ok: 1 });
      }
      case 'listCollections': {
        const found = Object.keys(collections).map((each) => ({ name: each, type: 'collection' }));
        return open(`${$db}.$cmd.listCollections`, found, Infinity);
      }
      case 'count':
        return BSON.serialize({ n: documents.length, ok: 1 });
      case 'find': {
        const { filter = {}, projection, sort, skip, limit, batchSize } = command;
        const cursor = new Query(filter).find<Document>(documents, projection);
        if (sort) cursor.sort(sort);
        if (skip) cursor.skip(skip);
        if (limit) cursor.limit(limit);
        return open(ns, cursor.all(), batchSize);
      }
      case 'aggregate': {
        const collectionResolver = (other: string) => (collections[other] ??= []);
        const found = new Aggregator(command.pipeline, { collectionResolver }).run(documents);
        return open(ns, found, command.cursor?.batchSize);
      }
      case 'getMore': {
        const id = String(command.getMore);
        const cursor = cursors.get(id);
        if (!cursor) throw new Failure(43, 'CursorNotFound', `cursor id ${id} not found`);
        return page(id, cursor, 'nextBatch', command.batchSize);
      }
      default:
        throw new Failure(59, 'CommandNotFound', `no such command: '${name}'`);
    }
  }

  function open(ns: string, found: Document[], batchSize = FIRST_BATCH): Uint8Array {
    const id = String(++lastCursor);
    const cursor = { ns, found, sent: 0 };
    cursors.set(id, cursor);
    return page(id, cursor, 'firstBatch', batchSize);
  }

  function page(id: string, cursor: OpenCursor, name: string, size = Infinity): Uint8Array {
    const { ns, found } = cursor;
    const batch: Uint8Array[] = [];
    for (let bytes = 0; cursor.sent < found.length && batch.length < size; cursor.sent++) {
      const next = encode(found[cursor.sent]);
      bytes += next.length;
      if (batch.length > 0 && bytes > LARGEST_BATCH) break;
      batch.push(next);
    }
    const isDone = cursor.sent === found.length;
    if (isDone) cursors.delete(id);
    const head = BSON.serialize({ id: Long.fromString(isDone ? '0' : id), ns });
    return withField(
      BSON.serialize({ ok: 1 }),
      'document',
      'cursor',
      withField(head, 'array', name, encodeList(batch))
    );
  }

  server.listen(port, '127.0.0.1');
  await once(server, 'listening');
  const { port: taken } = server.address() as AddressInfo;
  const disconnect = () => sockets.forEach((socket) => socket.destroy());
  return {
    uri: `mongodb://reader:${MONGODB_PASSWORD}@127.0.0.1:${taken}/?authSource=admin`,
    port: taken,
    data,
    commands,
    silent,
    forbidden,
    waiting: () => waiting.size,
    disconnect,
    async stop() {
      disconnect();
      server.close();
      await once(server, 'close');
    }
  };
}
