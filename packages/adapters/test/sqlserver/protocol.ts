import { once } from 'node:events';
import { createServer, type Server, type Socket } from 'node:net';
import type { Duplex } from 'node:stream';
import { createSecureContext, type SecureContext } from 'node:tls';
import { Bytes } from './bytes.ts';
import { selfSignedCertificate } from './certificate.ts';
import { wireColumn } from './columns.ts';
import { startEncryption } from './encryption.ts';
import { ServerError, type Engine, type ResultSet, type Session } from './engine.ts';
import { JSON_COLUMN } from './translate.ts';

const REQUEST = { batch: 1, attention: 6, login: 16, greeting: 18 };
const RESPONSE = 4;
const HEADER_BYTES = 8;
const DONE = { more: 1, error: 2, counted: 16, cancelled: 32 };
/** Results travel on when this much of them is ready. */
const PORTION_BYTES = 128 * 1024;
/** The server cuts the one text of a JSON result into pieces of this length. */
const JSON_PIECE = 2033;

const ENCRYPTION = { on: 1, none: 2 };

/** Answers clients in the server's own protocol (TDS 7.4), encrypted for those who ask for it and if it can. */
export function createProtocolServer(engine: Engine, { canEncrypt }: { canEncrypt: boolean }): Server {
  const certificate = canEncrypt ? createSecureContext(selfSignedCertificate()) : null;
  return createServer((socket) => new Client(socket, engine, certificate));
}

class Client {
  #packetSize = 4096;
  #unread = Buffer.alloc(0);
  #message: Buffer[] = [];
  #session: Session | undefined;
  #isCancelled = false;
  /** Requests are answered one after another; only the wish to end one overtakes it. */
  #work = Promise.resolve();

  #stream: Duplex;
  #encryption: ReturnType<typeof startEncryption> | undefined;

  constructor(
    private readonly socket: Socket,
    private readonly engine: Engine,
    private readonly certificate: SecureContext | null
  ) {
    this.#stream = socket;
    socket.setNoDelay(true);
    socket.on('error', () => {});
    socket.on('close', () => void this.#end());
    socket.on('data', (data) => this.#read(data));
  }

  async #end(): Promise<void> {
    this.#session?.cancel();
    await this.#work;
    this.#session?.close();
  }

  #read(data: Buffer): void {
    this.#unread = Buffer.concat([this.#unread, data]);
    while (this.#unread.length >= HEADER_BYTES) {
      const [type, status] = this.#unread;
      const length = this.#unread.readUInt16BE(2);
      if (length < HEADER_BYTES) return void this.socket.destroy();
      if (this.#unread.length < length) return;
      this.#message.push(this.#unread.subarray(HEADER_BYTES, length));
      this.#unread = this.#unread.subarray(length);
      if (!(status & 1)) continue;
      const message = Buffer.concat(this.#message);
      this.#message = [];
      if (type === REQUEST.attention) {
        this.#isCancelled = true;
        this.#session?.cancel();
      }
      this.#work = this.#work.then(() => this.#answer(type, message)).catch(() => void this.socket.destroy());
    }
  }

  async #answer(type: number, message: Buffer): Promise<void> {
    const out = new Bytes();
    if (type === REQUEST.greeting && this.#encryption) return this.#encryption.takeGreeting(message);
    if (type === REQUEST.greeting) {
      const encrypts = this.certificate !== null && wantsEncryption(message);
      const version = [16, 0, 0, 0, 0, 0];
      out.u8(0, 0, 11, 0, 6, 1, 0, 17, 0, 1, 0xff, ...version, encrypts ? ENCRYPTION.on : ENCRYPTION.none);
      await this.#send(out, true);
      if (encrypts) this.#encrypt();
      return;
    } else if (type === REQUEST.login) {
      await this.#logIn(out, message);
    } else if (type === REQUEST.batch) {
      this.#isCancelled = false;
      await this.#run(out, message.subarray(message.readUInt32LE(0)).toString('utf16le'));
    } else if (type === REQUEST.attention) {
      done(out, DONE.cancelled);
    } else {
      fail(out, new ServerError(50_000, `The server for tests knows no request of type ${type}.`));
    }
    await this.#send(out, true);
  }

  #encrypt(): void {
    const sendGreeting = (message: Buffer) => void this.socket.write(this.#packets(message, true));
    this.#encryption = startEncryption(this.socket, this.certificate!, sendGreeting);
    const { stream } = this.#encryption;
    stream.on('error', () => this.socket.destroy());
    stream.on('data', (data) => this.#read(data));
    stream.once('secure', () => (this.#stream = stream));
  }

  async #logIn(out: Bytes, message: Buffer): Promise<void> {
    const field = (place: number) => {
      const start = message.readUInt16LE(place);
      return message.subarray(start, start + 2 * message.readUInt16LE(place + 2));
    };
    const password = Buffer.from(field(44)).map((byte) => {
      const plain = byte ^ 0xa5;
      return ((plain & 15) << 4) | (plain >> 4);
    });
    try {
      const user = field(40).toString('utf16le');
      this.#session = await this.engine.logIn(
        user,
        Buffer.from(password).toString('utf16le'),
        field(68).toString('utf16le')
      );
    } catch (error) {
      const failure = error as ServerError;
      const user = field(40).toString('utf16le');
      token(out, 0xaa, (body) => describe(body, failure));
      if (failure.number !== 18456)
        token(out, 0xaa, (body) =>
          describe(body, new ServerError(18456, `Login failed for user '${user}'.`))
        );
      return done(out, DONE.error);
    }
    const packetSize = Math.min(message.readUInt32LE(8), 32_767);
    token(out, 0xe3, (body) => body.u8(1).shortText(this.#session!.database).shortText('master'));
    token(out, 0xad, (body) => body.u8(1, 0x74, 0, 0, 4).shortText('Microsoft SQL Server').u8(16, 0, 0, 0));
    token(out, 0xe3, (body) => body.u8(4).shortText(String(packetSize)).shortText('4096'));
    done(out, 0);
    this.#packetSize = packetSize;
  }

  async #run(out: Bytes, batch: string): Promise<void> {
    try {
      let isFirst = true;
      for await (const result of this.#session!.execute(batch)) {
        if (!isFirst) done(out, DONE.more);
        isFirst = false;
        await this.#sendRows(out, result);
      }
      done(out, 0);
    } catch (error) {
      if (this.#isCancelled) done(out, DONE.error);
      else fail(out, error as ServerError);
    }
  }

  async #sendRows(out: Bytes, { columns, rows }: ResultSet): Promise<void> {
    const isJson = columns[0].name === JSON_COLUMN;
    let types: ReturnType<typeof wireColumn>[] | undefined;
    const start = (first: any[][]) => {
      types = columns.map(({ type }, index) => wireColumn(type, isJson ? 0 : longestOf(first, index)));
      out.u8(0x81).u16(columns.length);
      columns.forEach(({ name }, index) => {
        out.u32(0).u16(9);
        types![index].describe(out);
        out.shortText(name);
      });
    };
    for await (const some of rows) {
      if (!types) start(some);
      for (const row of isJson ? piecesOf(some) : some) {
        out.u8(0xd1);
        for (let index = 0; index < row.length; index++) {
          const value = row[index];
          if (value === null) types![index].writeNull(out);
          else types![index].write(out, value);
        }
      }
      if (out.length > PORTION_BYTES) await this.#send(out, false);
      if (this.#isCancelled) throw new Error('cancelled');
    }
    if (!types) start([]);
  }

  /** Sends what is ready; the last packet of a message says so. */
  async #send(out: Bytes, isEnd: boolean): Promise<void> {
    const stream = this.#stream;
    if (stream.destroyed) throw new Error('The client has left.');
    if (stream.write(this.#packets(out.take(), isEnd))) return;
    const waiting = new AbortController();
    const { signal } = waiting;
    await Promise.race([once(stream, 'drain', { signal }), once(this.socket, 'close', { signal })]);
    waiting.abort();
  }

  #packets(body: Buffer, isEnd: boolean): Buffer {
    const room = this.#packetSize - HEADER_BYTES;
    const packets: Buffer[] = [];
    for (let at = 0; at < body.length || at === 0; at += room) {
      const part = body.subarray(at, at + room);
      const header = Buffer.alloc(HEADER_BYTES);
      header[0] = RESPONSE;
      header[1] = isEnd && at + room >= body.length ? 1 : 0;
      header.writeUInt16BE(part.length + HEADER_BYTES, 2);
      packets.push(header, part);
    }
    return Buffer.concat(packets);
  }
}

/** A greeting is a list of options, each with its place and length. */
function wantsEncryption(greeting: Buffer): boolean {
  for (let at = 0; greeting[at] !== 0xff; at += 5)
    if (greeting[at] === 1) return greeting[greeting.readUInt16BE(at + 1)] === ENCRYPTION.on;
  return false;
}

const longestOf = (rows: any[][], index: number) =>
  rows.reduce((longest, row) => Math.max(longest, row[index]?.length ?? 0), 0);

const piecesOf = ([[json]]: any[][]) =>
  Array.from({ length: Math.ceil(json.length / JSON_PIECE) }, (_, index) => [
    json.slice(index * JSON_PIECE, (index + 1) * JSON_PIECE)
  ]);

/** A part of an answer that begins with its length. */
function token(out: Bytes, type: number, write: (body: Bytes) => void): void {
  const body = new Bytes();
  write(body);
  out.u8(type).u16(body.length).raw(body.take());
}

const done = (out: Bytes, status: number) => void out.u8(0xfd).u16(status).u16(0xc1).i64(0n);

const describe = (body: Bytes, { number = 50_000, message }: ServerError) =>
  body.u32(number).u8(1, 16).text(message).shortText('TEST').shortText('').u32(1);

function fail(out: Bytes, error: ServerError): void {
  token(out, 0xaa, (body) => describe(body, error));
  done(out, DONE.error);
}
