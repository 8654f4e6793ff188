import type { Socket } from 'node:net';
import { BSON, type Document } from 'mongodb';

const OP_REPLY = 1;
const OP_QUERY = 2004;
const OP_MSG = 2013;

/** Answers each command that arrives on the socket with one document of BSON. */
export function speakWire(socket: Socket, answer: (command: Document) => Promise<Uint8Array>): void {
  let received = Buffer.alloc(0);
  socket.on('data', (data) => {
    received = Buffer.concat([received, data]);
    while (received.length >= 4 && received.length >= received.readInt32LE(0)) {
      const message = received.subarray(0, received.readInt32LE(0));
      received = received.subarray(message.length);
      const isQuery = message.readInt32LE(12) === OP_QUERY;
      void answer(readCommand(message, isQuery)).then((body) => {
        if (socket.writable) socket.write(writeReply(message.readInt32LE(4), body, isQuery));
      });
    }
  });
}

/** Only a client's first greeting comes as a query; its name of the collection is followed by two numbers. */
function readCommand(message: Buffer, isQuery: boolean): Document {
  if (!isQuery) return BSON.deserialize(message.subarray(21));
  return { ...BSON.deserialize(message.subarray(message.indexOf(0, 20) + 9)), $db: 'admin' };
}

function writeReply(requestId: number, body: Uint8Array, isQuery: boolean): Buffer {
  const head = Buffer.alloc(isQuery ? 36 : 21);
  head.writeInt32LE(head.length + body.length, 0);
  head.writeInt32LE(requestId, 8);
  head.writeInt32LE(isQuery ? OP_REPLY : OP_MSG, 12);
  if (isQuery) head.writeInt32LE(1, 32);
  return Buffer.concat([head, body]);
}

const encoded = new WeakMap<Document, Uint8Array>();

/** A document's BSON, worked out once: an extract asks for all of them. */
export function encode(document: Document): Uint8Array {
  let bytes = encoded.get(document);
  if (!bytes) encoded.set(document, (bytes = BSON.serialize(document)));
  return bytes;
}

const TYPE = { document: 3, array: 4 };

/** A document of BSON with one more field, whose value is BSON already. */
export function withField(
  document: Uint8Array,
  type: keyof typeof TYPE,
  name: string,
  value: Uint8Array
): Buffer {
  return enclose([document.subarray(4, -1), field(type, name), value]);
}

export const encodeList = (items: readonly Uint8Array[]): Buffer =>
  enclose(items.flatMap((item, index) => [field('document', String(index)), item]));

const field = (type: keyof typeof TYPE, name: string) =>
  Buffer.from(`${String.fromCharCode(TYPE[type])}${name}\0`);

function enclose(content: readonly Uint8Array[]): Buffer {
  const whole = Buffer.concat([Buffer.alloc(4), ...content, Buffer.alloc(1)]);
  whole.writeInt32LE(whole.length);
  return whole;
}
