/**
 * The driver, with all that is taken from its inside or changed there. That holds for one version alone, and another
 * could round money without a word.
 */
import { Connection, type ConnectionConfiguration } from 'tedious';
import { TYPE } from 'tedious/lib/data-type.js';
import { NotEnoughDataError, Result } from 'tedious/lib/token/helpers.js';
import * as valueParser from 'tedious/lib/value-parser.js';
import driver from 'tedious/package.json' with { type: 'json' };
import { AdapterError } from '../shared/adapterError.ts';
import { WRITTEN_TYPES } from './values.ts';

export type { ColumnMetadata } from 'tedious/lib/token/colmetadata-token-parser.js';

type Read = typeof valueParser.readValue;

/** The next major version needs Node.js 22. */
const KNOWN_VERSION = '19.2.2';

/** A connection that hands over every value whole, and tells each of its failures. */
export function createConnection(settings: ConnectionConfiguration): Connection {
  if (driver.version !== KNOWN_VERSION)
    throw new Error(
      `The driver of SQL Server is ${driver.version}, and what is changed in it fits ${KNOWN_VERSION}.`
    );
  keepValuesWhole();
  const connection = new Connection(settings);
  tellParserFailures(connection);
  if (settings.options?.encrypt) insistOnEncryption(connection);
  return connection;
}

/** The driver itself would go on, and send the password in the clear, when a server says that it can't encrypt. */
function insistOnEncryption(connection: Connection): void {
  const negotiate = connection.performTlsNegotiation.bind(connection);
  connection.performTlsNegotiation = async (...args) => {
    await negotiate(...args);
    if (!connection.messageIo.tlsNegotiationComplete)
      throw new AdapterError('encryption_not_offered: The server does not support encrypted connections.');
  };
}

/** What the driver can't read would otherwise end the process, and leave the statement waiting. */
function tellParserFailures(connection: Connection): void {
  const create = connection.createTokenStreamParser.bind(connection);
  connection.createTokenStreamParser = (...args) => {
    const parser = create(...args);
    parser.parser.on('error', (error) => connection.emit('error', error));
    return parser;
  };
}

/** Has the driver hand over every value with all that the server sent. */
export function keepValuesWhole(): void {
  const parser = (valueParser as unknown as { default: { readValue: Read } }).default;
  const driversOwn = parser.readValue;
  if (driversOwn.name === readWhole.name) return;
  parser.readValue = readWhole;

  function readWhole(...[bytes, offset, metadata, options]: Parameters<Read>): Result<unknown> {
    if (metadata.type.name === 'Variant') return readVariant(bytes, offset, metadata, options);
    const found = WRITTEN_TYPES[metadata.type.name];
    if (!found) return driversOwn(bytes, offset, metadata, options);
    const [write, fixedLength] = found;
    let start = offset;
    let length = fixedLength;
    if (length === undefined) {
      if (bytes.length <= offset) throw new NotEnoughDataError(offset + 1);
      length = bytes[start++];
      if (length === 0) return new Result(null, start);
    }
    if (bytes.length < start + length) throw new NotEnoughDataError(start + length);
    return new Result(write(bytes, start, length, metadata.scale ?? 0), start + length);
  }

  /** A value that brings its own type along. */
  function readVariant(...[bytes, offset, metadata, options]: Parameters<Read>): Result<unknown> {
    if (bytes.length < offset + 4) throw new NotEnoughDataError(offset + 4);
    const length = bytes.readUInt32LE(offset);
    const end = offset + 4 + length;
    if (bytes.length < end) throw new NotEnoughDataError(end);
    const type = length > 0 ? TYPE[bytes[offset + 4]].name : '';
    const found = WRITTEN_TYPES[type];
    if (!found || type === 'Bit') return driversOwn(bytes, offset, metadata, options);
    const properties = bytes[offset + 5];
    const start = offset + 6 + properties;
    const scale = properties > 0 ? bytes[start - 1] : 0;
    return new Result(found[0](bytes, start, end - start, scale), end);
  }
}
