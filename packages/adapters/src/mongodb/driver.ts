/** The driver, with what is changed in its inside. */
import { MongoClient, type MongoClientOptions } from 'mongodb';
// @ts-expect-error -- the driver tells no types of its inside
import { SizedMessageTransform } from 'mongodb/lib/cmap/connection.js';
// @ts-expect-error -- the same
import { BufferPool } from 'mongodb/lib/utils.js';

const HEADER_BYTES = 16;
/** Servers send 48 MB at most. */
const LONGEST_MESSAGE = 64 * 1024 * 1024;
const SHORTEST_DOCUMENT = 5;

/** Numbers of the two kinds of answers. */
const REPLY = 1;
const MESSAGE = 2013;

/** A client that ends a connection on which no sense can be made of the answers. */
export function createClient(uri: string, options?: MongoClientOptions): MongoClient {
  refuseDamagedMessages(SizedMessageTransform.prototype, BufferPool.prototype);
  return new MongoClient(uri, options);
}

/**
 * The driver looks for a message or a document of no length for ever, which holds up the whole process, and gathers
 * a message of 2 GB.
 */
function refuseDamagedMessages(
  messages: { push(message: Buffer | null): boolean },
  received: { getInt32(): number | null }
): void {
  if (Object.hasOwn(messages, 'push')) return;
  const { push } = messages;
  // Whoever is told that there is no room ends the connection.
  messages.push = function (message) {
    return (message === null || isSound(message)) && push.call(this, message);
  };
  const { getInt32 } = received;
  // All that is read this way is a message's size, and one below zero ends the connection too.
  received.getInt32 = function () {
    const size = getInt32.call(this);
    return size === null || (size >= HEADER_BYTES && size <= LONGEST_MESSAGE) ? size : -1;
  };
}

/** Whether the documents of an answer fill it from one end to the other. */
function isSound(message: Buffer): boolean {
  const kind = message.readInt32LE(12);
  if (kind !== REPLY && kind !== MESSAGE) return true;
  const hasChecksum = kind === MESSAGE && (message[HEADER_BYTES] & 1) === 1;
  const end = message.length - (hasChecksum ? 4 : 0);
  let at = HEADER_BYTES + (kind === REPLY ? 20 : 4);
  let count = 0;
  for (; at < end; count++) {
    // Each document of a message comes behind its kind.
    if (kind === MESSAGE && message[at++] !== 0) return false;
    const size = at + SHORTEST_DOCUMENT <= end ? message.readInt32LE(at) : 0;
    if (size < SHORTEST_DOCUMENT) return false;
    at += size;
  }
  return at === end && (kind === MESSAGE || message.readInt32LE(HEADER_BYTES + 16) === count);
}
