import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import { createReadStream, createWriteStream } from 'node:fs';
import { open, rename, rm, stat } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { pipeline } from 'node:stream/promises';
import { EXTRACT_COMPARE_ROW_CAP, sharedColumnKeys, type ColumnDescriptor } from '@halcyr/shared/extracts';
import type { Extract, Id, User } from '../documents.ts';
import type { Service, ServiceContext } from '../service.ts';
import { bearerToken, listen, readJson, sendJson, type Listening } from '../listen.ts';
import { diffRows } from './diff.ts';
import { createParquetReader } from './parquet.ts';
import { shareAnswer } from './shares.ts';
import { newStorageKey, storagePath } from './storage.ts';

const PAGE = { usual: 500, most: 5000 };
const DOWNLOAD_LIFE = 5 * 60_000;
const UPLOAD_LIFE = 60 * 60_000;

/** What a route answers instead of its usual body. */
class Refused extends Error {
  constructor(
    readonly status: number,
    message: string
  ) {
    super(message);
  }
}

interface StoredFile {
  columns: ColumnDescriptor[];
  rowCount: number;
  storageKey: string;
}

interface Call {
  user: User;
  ids: Id[];
  query: URLSearchParams;
  request: IncomingMessage;
}

/** Pages, compares and shares stored results, and is the object storage behind them. */
export function createExtractsService(context: ServiceContext): Service {
  const { store, switches, tokens, clock, dataFolder } = context;
  const parquet = createParquetReader();
  const secret = randomBytes(32);
  let listening: Listening | null = null;

  const routes: [string, RegExp, (call: Call) => unknown][] = [
    ['GET', /^\/extracts\/([^/]+)\/rows$/, ({ user, ids, query }) => rows(ownFile(user, ids[0]), query)],
    [
      'GET',
      /^\/shared-extracts\/([^/]+)\/rows$/,
      ({ user, ids, query }) => rows(sharedFile(user, ids[0]), query)
    ],
    ['GET', /^\/extracts\/([^/]+)\/diff\/([^/]+)$/, diff],
    [
      'GET',
      /^\/extracts\/([^/]+)\/download-url$/,
      ({ user, ids }) => download(ownFile(user, ids[0]).storageKey, 'extract.parquet')
    ],
    [
      'GET',
      /^\/shared-extracts\/([^/]+)\/download-url$/,
      ({ user, ids }) => download(sharedFile(user, ids[0]).storageKey, 'extract.parquet')
    ],
    ['GET', /^\/(?:shared-)?artifacts\/([^/]+)\/download-url$/, report],
    ['POST', /^\/shares$/, share],
    ['POST', /^\/extracts\/([^/]+)\/upload-url$/, beginUpload],
    ['POST', /^\/extracts\/([^/]+)\/upload-complete$/, completeUpload]
  ];

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const url = new URL(request.url ?? '/', 'http://localhost');
    try {
      if (url.pathname.startsWith('/storage/')) return await serveObject(url, request, response);
      const user = tokens.userOf(bearerToken(request));
      if (!user) throw new Refused(401, 'Your session has ended. Sign in again.');
      for (const [method, path, run] of routes) {
        const match = path.exec(url.pathname);
        if (!match || method !== request.method) continue;
        const ids = match.slice(1).map(decodeURIComponent);
        return sendJson(response, 200, await run({ user, ids, query: url.searchParams, request }));
      }
      throw new Refused(404, 'There is nothing at this address.');
    } catch (error) {
      if (!(error instanceof Refused)) throw error;
      response.writeHead(error.status, { 'Content-Type': 'text/plain; charset=utf-8' }).end(error.message);
    }
  }

  function owns(user: User, conversationId: Id): boolean {
    return (
      store.get('conversations', conversationId)?.userId === user._id && !switches.denied.has(conversationId)
    );
  }

  function ownExtract(user: User, id: Id): Extract {
    const extract = store.get('extracts', id);
    if (!extract || !owns(user, extract.conversationId))
      throw new Refused(404, 'This extract does not exist.');
    return extract;
  }

  function ownFile(user: User, id: Id): StoredFile {
    const { columns, rowCount, status, storageKey } = ownExtract(user, id);
    if (status !== 'uploaded' || !storageKey) throw new Refused(409, 'This extract is not ready.');
    return { columns, rowCount, storageKey };
  }

  function sharedFile(user: User, id: Id): StoredFile {
    const extract = store.get('sharedExtracts', id);
    if (!extract || !canView(user, extract.shareId))
      throw new Refused(404, 'This extract is no longer shared.');
    return extract;
  }

  function canView(user: User, shareId: Id): boolean {
    const share = store.get('shares', shareId);
    return share !== null && [share.sharedBy, share.sharedWith].includes(user._id);
  }

  async function pathOf({ storageKey }: StoredFile): Promise<string> {
    const path = storagePath(dataFolder, storageKey);
    await stat(path).catch(() => {
      throw new Refused(410, 'The file of this extract is gone.');
    });
    return path;
  }

  async function rows(file: StoredFile, query: URLSearchParams) {
    const offset = wholeNumber(query.get('offset'), 0);
    const limit = Math.min(wholeNumber(query.get('limit'), PAGE.usual), PAGE.most);
    const page = await parquet.rows(await pathOf(file), file.columns, offset, limit);
    return { rows: page, offset, limit, total: file.rowCount };
  }

  async function diff({ user, ids, query }: Call) {
    const versions = ids.map((id) => ownFile(user, id));
    const paths = await Promise.all(versions.map(pathOf));
    if (Math.max(...versions.map(({ rowCount }) => rowCount)) > EXTRACT_COMPARE_ROW_CAP)
      throw new Refused(413, `Only versions of up to ${EXTRACT_COMPARE_ROW_CAP} rows can be compared.`);
    const shared = sharedColumnKeys(versions[0].columns, versions[1].columns);
    const key = query.getAll('key');
    const stranger = key.find((column) => !shared.includes(column));
    if (stranger !== undefined) throw new Refused(400, `The column "${stranger}" is not in both versions.`);
    const [before, after] = await Promise.all(
      paths.map((path, index) => parquet.rows(path, versions[index].columns, 0, EXTRACT_COMPARE_ROW_CAP))
    );
    return diffRows(before, after, shared, key);
  }

  function report({ user, ids }: Call) {
    const artifact = store.get('artifacts', ids[0]);
    const allowed =
      artifact && (artifact.shareId ? canView(user, artifact.shareId) : owns(user, artifact.conversationId));
    if (!allowed) throw new Refused(404, 'This report does not exist.');
    return download(artifact.storageKey, artifact.filename);
  }

  async function share({ user, request }: Call) {
    const { conversationId, messageId, recipientIds, note } = await readBody(request);
    const conversation = owns(user, conversationId) ? store.get('conversations', conversationId) : null;
    const message = store.get('conversationMessages', messageId);
    if (!conversation || !message || message.conversationId !== conversationId)
      throw new Refused(404, 'This answer does not exist.');
    if (message.role !== 'assistant' || message.status !== 'complete')
      throw new Refused(409, 'Only a finished answer can be shared.');
    if (!Array.isArray(recipientIds) || recipientIds.length === 0)
      throw new Refused(400, 'Name at least one recipient.');
    return shareAnswer(store, user, conversation, message, recipientIds.map(String), note && String(note));
  }

  async function beginUpload({ user, ids, request }: Call) {
    if (ownExtract(user, ids[0]).status !== 'pending')
      throw new Refused(409, 'This extract has its file already.');
    const { sizeBytes } = await readBody(request);
    if (!Number.isSafeInteger(sizeBytes) || sizeBytes <= 0)
      throw new Refused(400, 'The size of the file is missing.');
    const storageKey = newStorageKey('parquet');
    store.patch('extracts', ids[0], { storageKey, sizeBytes });
    return { url: sign('PUT', storageKey, UPLOAD_LIFE, { size: String(sizeBytes) }), storageKey };
  }

  async function completeUpload({ user, ids }: Call) {
    const { status, storageKey, sizeBytes } = ownExtract(user, ids[0]);
    if (status === 'failed' || !storageKey) throw new Refused(409, 'No upload is under way.');
    if (!(await isParquet(storagePath(dataFolder, storageKey), sizeBytes)))
      throw new Refused(422, 'The uploaded file is incomplete.');
    if (status === 'pending') store.patch('extracts', ids[0], { status: 'uploaded', uploadedAt: clock() });
    return { storageKey, sizeBytes };
  }

  const download = (storageKey: string, filename: string) => ({
    url: sign('GET', storageKey, DOWNLOAD_LIFE),
    filename
  });

  /** An address that opens one object for one kind of access, until it expires. */
  function sign(method: string, key: string, life: number, fields: Record<string, string> = {}): string {
    const query = new URLSearchParams({ ...fields, expires: String(clock() + life) });
    const signature = signatureOf(method, key, query);
    return `http://127.0.0.1:${context.ports.extracts}/storage/${key}?${query}&signature=${signature}`;
  }

  const signatureOf = (method: string, key: string, query: URLSearchParams) =>
    createHmac('sha256', secret).update(`${method} ${key} ${query}`).digest('hex');

  async function serveObject(url: URL, request: IncomingMessage, response: ServerResponse): Promise<void> {
    const key = url.pathname.slice('/storage/'.length);
    const query = new URLSearchParams(url.search);
    const given = Buffer.from(query.get('signature') ?? '');
    query.delete('signature');
    const expected = Buffer.from(signatureOf(request.method ?? '', key, query));
    if (given.length !== expected.length || !timingSafeEqual(given, expected))
      throw new Refused(403, 'This address is not valid.');
    if (Number(query.get('expires')) <= clock()) throw new Refused(403, 'This address has expired.');
    const path = storagePath(dataFolder, key);

    if (request.method === 'PUT') {
      await receiveObject(request, path, Number(query.get('size')));
      response.writeHead(200).end();
      return;
    }
    const size = await stat(path).then(
      (file) => file.size,
      () => {
        throw new Refused(404, 'The file is gone.');
      }
    );
    const type = key.endsWith('.pdf') ? 'application/pdf' : 'application/vnd.apache.parquet';
    response.writeHead(200, { 'Content-Type': type, 'Content-Length': size });
    await pipeline(createReadStream(path), response).catch(() => response.destroy());
  }

  return {
    async start() {
      listening = await listen(context.ports.extracts, { request: answer });
      context.ports.extracts = listening.port;
    },
    async stop() {
      await listening?.close();
      parquet.close();
    }
  };
}

async function receiveObject(request: IncomingMessage, path: string, size: number): Promise<void> {
  const unfinished = `${path}.part`;
  let received = 0;
  try {
    await pipeline(
      request,
      async function* (chunks: AsyncIterable<Buffer>) {
        for await (const chunk of chunks) {
          received += chunk.length;
          if (received > size) throw new Refused(413, 'The file is larger than announced.');
          yield chunk;
        }
      },
      createWriteStream(unfinished, { mode: 0o600 })
    );
    await rename(unfinished, path);
  } catch (error) {
    await rm(unfinished, { force: true });
    throw error;
  }
}

async function isParquet(path: string, size: number | undefined): Promise<boolean> {
  const file = await open(path).catch(() => null);
  if (!file) return false;
  try {
    const { buffer } = await file.read(Buffer.alloc(4), 0, 4, 0);
    return buffer.toString() === 'PAR1' && (await file.stat()).size === size;
  } finally {
    await file.close();
  }
}

async function readBody(request: IncomingMessage): Promise<any> {
  try {
    return await readJson(request);
  } catch {
    throw new Refused(400, 'The request is not JSON.');
  }
}

function wholeNumber(text: string | null, usual: number): number {
  if (text === null) return usual;
  const value = Number(text);
  if (!Number.isSafeInteger(value) || value < 0) throw new Refused(400, `"${text}" is not a row number.`);
  return value;
}
