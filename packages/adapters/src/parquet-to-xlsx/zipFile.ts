import { open } from 'node:fs/promises';
import { cpus } from 'node:os';
import { promisify } from 'node:util';
import { constants, crc32, deflateRaw } from 'node:zlib';

const compress = promisify(deflateRaw);

/** Pieces of this size are compressed side by side; smaller ones compress less well. */
const PIECE = 4 * 1024 * 1024;
const LARGEST = 0xffffffff;
/** The first of January 1980: a file made twice from the same rows is the same. */
const DATE = 0x21;

interface Entry {
  name: string;
  crc: number;
  size: number;
  packed: number;
  offset: number;
  /** Sizes and place stand in a field for large numbers. */
  isHuge: boolean;
}

/** Writes a zip archive piece by piece, so that a file in it may be larger than memory. */
export async function createZipFile(path: string) {
  const file = await open(path, 'wx', 0o600);
  const entries: Entry[] = [];
  let position = 0;

  /** A disk that is nearly full takes a part of the bytes, without an error. */
  async function writeAt(bytes: Buffer, place: number): Promise<void> {
    for (let written = 0; written < bytes.length;)
      written += (await file.write(bytes, written, bytes.length - written, place + written)).bytesWritten;
  }

  async function write(...parts: Buffer[]): Promise<void> {
    for (const part of parts) {
      await writeAt(part, position);
      position += part.length;
    }
  }

  return {
    /** Adds a file with the given content, which comes as text and is kept to 4 GB unless `isHuge`. */
    async add(
      name: string,
      content: Iterable<string> | AsyncIterable<string>,
      { isHuge = false } = {}
    ): Promise<void> {
      const entry: Entry = { name, crc: 0, size: 0, packed: 0, offset: position, isHuge };
      position += localHeader(entry).length;

      const running: Promise<Buffer>[] = [];
      const finish = async () => {
        const packed = await running.shift()!;
        entry.packed += packed.length;
        await write(packed);
      };
      const start = async (bytes: Buffer, isLast = false) => {
        entry.crc = crc32(bytes, entry.crc);
        entry.size += bytes.length;
        // Pieces that end on a whole byte can be compressed apart and put one behind the other.
        const finishFlush = isLast ? constants.Z_FINISH : constants.Z_SYNC_FLUSH;
        running.push(compress(bytes, { level: 2, finishFlush }));
        if (running.length >= Math.min(4, cpus().length)) await finish();
      };

      let gathered: string[] = [];
      let length = 0;
      for await (const text of content) {
        gathered.push(text);
        length += text.length;
        if (length < PIECE) continue;
        await start(Buffer.from(gathered.join('')));
        gathered = [];
        length = 0;
      }
      await start(Buffer.from(gathered.join('')), true);
      while (running.length > 0) await finish();

      if (!isHuge && Math.max(entry.size, entry.packed) >= LARGEST)
        throw new Error('The table is too large for a workbook.');
      await writeAt(localHeader(entry), entry.offset);
      entries.push(entry);
    },

    /** Writes the list of contents; the archive is nothing without it. */
    async close(): Promise<void> {
      const start = position;
      await write(...entries.map(listing));
      await write(...ending(entries.length, start, position - start));
      await file.close();
    },

    abandon: () => file.close()
  };
}

/** The fields that both a file's own header and its place in the list have. */
function common({ crc, size, packed, name, isHuge }: Entry, extra: Buffer): Buffer {
  const fields = Buffer.alloc(26);
  fields.writeUInt16LE(isHuge ? 45 : 20, 0);
  // Names are UTF-8.
  fields.writeUInt16LE(0x0800, 2);
  fields.writeUInt16LE(8, 4);
  fields.writeUInt16LE(0, 6);
  fields.writeUInt16LE(DATE, 8);
  fields.writeUInt32LE(crc, 10);
  fields.writeUInt32LE(isHuge ? LARGEST : packed, 14);
  fields.writeUInt32LE(isHuge ? LARGEST : size, 18);
  fields.writeUInt16LE(Buffer.byteLength(name), 22);
  fields.writeUInt16LE(extra.length, 24);
  return fields;
}

/** Sizes and places beyond 4 GB stand in a field of their own. */
function longField(values: number[]): Buffer {
  if (values.length === 0) return Buffer.alloc(0);
  const field = Buffer.alloc(4 + 8 * values.length);
  field.writeUInt16LE(1, 0);
  field.writeUInt16LE(8 * values.length, 2);
  values.forEach((value, index) => field.writeBigUInt64LE(BigInt(value), 4 + 8 * index));
  return field;
}

function localHeader(entry: Entry): Buffer {
  const extra = longField(entry.isHuge ? [entry.size, entry.packed] : []);
  return Buffer.concat([Buffer.from('PK\x03\x04'), common(entry, extra), Buffer.from(entry.name), extra]);
}

function listing(entry: Entry): Buffer {
  const extra = longField(entry.isHuge ? [entry.size, entry.packed, entry.offset] : []);
  const rest = Buffer.alloc(14);
  rest.writeUInt32LE(entry.isHuge ? LARGEST : entry.offset, 10);
  return Buffer.concat([
    Buffer.from('PK\x01\x02'),
    Buffer.from([45, 0]),
    common(entry, extra),
    rest,
    Buffer.from(entry.name),
    extra
  ]);
}

function ending(count: number, start: number, size: number): Buffer[] {
  const isHuge = start + size >= LARGEST;
  const end = Buffer.alloc(22);
  end.write('PK\x05\x06', 'latin1');
  end.writeUInt16LE(count, 8);
  end.writeUInt16LE(count, 10);
  end.writeUInt32LE(isHuge ? LARGEST : size, 12);
  end.writeUInt32LE(isHuge ? LARGEST : start, 16);
  if (!isHuge) return [end];

  const long = Buffer.alloc(56);
  long.write('PK\x06\x06', 'latin1');
  long.writeBigUInt64LE(44n, 4);
  long.writeUInt16LE(45, 12);
  long.writeUInt16LE(45, 14);
  for (const at of [24, 32]) long.writeBigUInt64LE(BigInt(count), at);
  long.writeBigUInt64LE(BigInt(size), 40);
  long.writeBigUInt64LE(BigInt(start), 48);
  const locator = Buffer.alloc(20);
  locator.write('PK\x06\x07', 'latin1');
  locator.writeBigUInt64LE(BigInt(start + size), 8);
  locator.writeUInt32LE(1, 16);
  return [long, locator, end];
}
