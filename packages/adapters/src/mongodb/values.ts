import {
  BSON,
  Binary,
  type BSONRegExp,
  type BSONSymbol,
  type Code,
  type DBRef,
  type Double,
  type Long,
  type Timestamp
} from 'mongodb';

/** Keeps every digit and option; a text of broken letters must not end the whole read. */
const EXACTLY = { promoteLongs: false, bsonRegExp: true, validation: { utf8: false } };

/** A document as it comes from the server, as plain JSON. */
export const parseDocument = (bytes: Uint8Array) =>
  mongoDocToPlain(BSON.deserialize(bytes, EXACTLY)) as Record<string, unknown>;

/** A value of a document as plain JSON: identifiers, dates and wide numbers become texts. */
export function mongoDocToPlain(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value;
  if (Array.isArray(value)) return value.map(mongoDocToPlain);
  if (value instanceof Date) return toIsoText(value);
  // A document may have a field of that name too, but never the type itself.
  const type = isDocument(value) ? null : (value as { _bsontype?: string })._bsontype;
  return type ? plainOf(type, value) : plainDocument(value);
}

const isDocument = (value: object) => [Object.prototype, null].includes(Object.getPrototypeOf(value));

function plainDocument(document: object): Record<string, unknown> {
  const plain: Record<string, unknown> = {};
  for (const [key, value] of Object.entries(document)) {
    if (key === '__proto__')
      Object.defineProperty(plain, key, { value: mongoDocToPlain(value), enumerable: true });
    else plain[key] = mongoDocToPlain(value);
  }
  return plain;
}

/** The database stores dates of millions of years ahead, for which the runtime has no figures left. */
const toIsoText = (date: Date) => (Number.isNaN(date.getTime()) ? String(date) : date.toISOString());

function plainOf(type: string, value: object): unknown {
  switch (type) {
    case 'Int32':
    case 'Double':
      return (value as Double).valueOf();
    case 'Long': {
      const number = (value as Long).toNumber();
      return Number.isSafeInteger(number) ? number : String(value);
    }
    case 'Timestamp': {
      const { t, i } = value as Timestamp;
      return { t, i };
    }
    case 'Binary': {
      const { sub_type, position, buffer } = value as Binary;
      const bytes = Buffer.from(buffer.buffer, buffer.byteOffset, position);
      if (sub_type !== Binary.SUBTYPE_UUID || position !== 16) return bytes.toString('base64');
      return bytes.toString('hex').replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
    }
    case 'BSONRegExp': {
      const { pattern, options } = value as BSONRegExp;
      return `/${pattern}/${options}`;
    }
    case 'BSONSymbol':
      return (value as BSONSymbol).value;
    case 'Code':
      return (value as Code).code;
    case 'DBRef': {
      const { collection, oid, db } = value as DBRef;
      return { $ref: collection, $id: mongoDocToPlain(oid), ...(db && { $db: db }) };
    }
    case 'MinKey':
      return { $minKey: 1 };
    case 'MaxKey':
      return { $maxKey: 1 };
    default:
      // Identifiers and exact decimals write themselves.
      return String(value);
  }
}
