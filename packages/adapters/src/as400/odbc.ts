import koffi, { type KoffiFunc } from 'koffi';

/** The driver manager is part of Windows; elsewhere it comes with the drivers that need it. */
const MANAGERS: Partial<Record<NodeJS.Platform, string[]>> = {
  win32: ['odbc32.dll'],
  darwin: ['libodbc.2.dylib', '/usr/local/lib/libodbc.2.dylib', '/opt/homebrew/lib/libodbc.2.dylib'],
  linux: ['libodbc.so.2', 'libodbc.so.1']
};

/** Numbers of the ODBC interface. */
const ENVIRONMENT = 1;
const CONNECTION = 2;
const STATEMENT = 3;
const NO_DATA = 100;
const TEXT_LENGTH = -3;
const NULL_VALUE = -1;
const NO_TOTAL = -4;
const AS_TEXT = -8;
const AS_BYTES = -2;
const VERSION = { attribute: 200, odbc3: 3 };
const ACCESS_MODE = { attribute: 101, readOnly: 1 };
const LOGIN_TIMEOUT = { attribute: 103 };
const ESCAPE_SCAN = { attribute: 2, off: 1 };

type Handle = unknown;
type OdbcFunction = KoffiFunc<(...args: any[]) => number>;

export interface OdbcColumn {
  name: string;
  /** The number of the type in ODBC. */
  type: number;
}

export interface OdbcStatement {
  columns: OdbcColumn[];
  /** The values of the next row, a text each or bytes where `asBytes` says so; null behind the last row. */
  next(asBytes: boolean[], maxBytes: number): Promise<(string | Buffer | null)[] | null>;
  close(): void;
}

export interface OdbcConnection {
  run(sql: string): Promise<OdbcStatement>;
  /** Asks the server to end what runs; the statement that waits for it fails. */
  cancel(): Promise<void>;
  close(): void;
}

export interface Odbc {
  /** Names of the installed drivers. */
  drivers(): string[];
  connect(connectionString: string, timeoutMs: number): Promise<OdbcConnection>;
}

/** A failure in the words of the driver, with its five-letter state as the code. */
export class OdbcError extends Error {
  override name = 'OdbcError';
  constructor(
    message: string,
    readonly code: string
  ) {
    super(message);
  }
}

export class RowTooLong extends Error {}

/** How long rows may be taken in a row before timers and messages get their turn. */
const BURST_MS = 20;

/** Calls the system's driver manager, which loads the drivers; throws where there is none. */
export function loadOdbc(): Odbc {
  const lib = loadManager();
  const declare = (signature: string): OdbcFunction => lib.func(signature);
  const allocHandle = declare('short SQLAllocHandle(short type, void *parent, _Out_ void **handle)');
  const freeHandle = declare('short SQLFreeHandle(short type, void *handle)');
  const setEnvAttr = declare('short SQLSetEnvAttr(void *env, int attribute, intptr value, int length)');
  const setConnectAttr = declare(
    'short SQLSetConnectAttrW(void *connection, int attribute, intptr value, int length)'
  );
  const setStmtAttr = declare(
    'short SQLSetStmtAttrW(void *statement, int attribute, intptr value, int length)'
  );
  const nextDriver = declare(
    'short SQLDriversW(void *env, ushort direction, void *name, short max, void *length, void *more, short maxMore, void *moreLength)'
  );
  const driverConnect = declare(
    'short SQLDriverConnectW(void *connection, void *window, str16 text, short length, void *out, short max, void *outLength, ushort completion)'
  );
  const disconnect = declare('short SQLDisconnect(void *connection)');
  const execDirect = declare('short SQLExecDirectW(void *statement, str16 sql, int length)');
  const numResultCols = declare('short SQLNumResultCols(void *statement, void *count)');
  const describeCol = declare(
    'short SQLDescribeColW(void *statement, ushort index, void *name, short max, void *length, void *type, void *size, void *digits, void *nullable)'
  );
  const fetch = declare('short SQLFetch(void *statement)');
  const getData = declare(
    'short SQLGetData(void *statement, ushort index, short type, void *buffer, int64 max, void *length)'
  );
  const cancelStatement = declare('short SQLCancel(void *statement)');
  const getDiagRec = declare(
    'short SQLGetDiagRecW(short type, void *handle, short index, void *state, void *native, void *text, short max, void *length)'
  );

  const texts = Buffer.alloc(8192);
  const small = Buffer.alloc(64);
  const textAt = (letters: number) => texts.toString('utf16le', 0, Math.min(letters * 2, texts.length - 2));

  function check(result: number, type: number, handle: Handle): void {
    if (result === 0 || result === 1) return;
    const state = Buffer.alloc(12);
    const messages: string[] = [];
    let code = 'HY000';
    for (let index = 1; index < 5; index++) {
      const found = getDiagRec(type, handle, index, state, small, texts, texts.length / 2, small.subarray(8));
      if (found !== 0 && found !== 1) break;
      if (index === 1) code = state.toString('utf16le', 0, 10);
      // Drivers begin with their maker, themselves and the source, each in brackets.
      messages.push(textAt(small.readInt16LE(8)).replace(/^(\[[^\]]*\])+\s*/, ''));
    }
    throw new OdbcError(messages.join(' ').trim() || 'The ODBC driver failed without a word.', code);
  }

  function allocate(type: number, parent: Handle): Handle {
    const out: Handle[] = [null];
    check(allocHandle(type, parent, out), type - 1, parent);
    return out[0];
  }

  /** Runs outside of the event loop, for what may wait for the server. */
  const later = (call: OdbcFunction, ...args: unknown[]) =>
    new Promise<number>((resolve, reject) =>
      call.async(...args, (error: Error | null, result: number) => (error ? reject(error) : resolve(result)))
    );

  const environment = allocate(ENVIRONMENT, null);
  check(setEnvAttr(environment, VERSION.attribute, VERSION.odbc3, 0), ENVIRONMENT, environment);

  function describe(statement: Handle): OdbcColumn[] {
    check(numResultCols(statement, small), STATEMENT, statement);
    return Array.from({ length: small.readInt16LE() }, (_, index) => {
      const [length, type, size, digits, nullable] = [0, 8, 16, 24, 32].map((at) => small.subarray(at));
      const result = describeCol(
        statement,
        index + 1,
        texts,
        texts.length / 2,
        length,
        type,
        size,
        digits,
        nullable
      );
      check(result, STATEMENT, statement);
      return { name: textAt(length.readInt16LE()), type: type.readInt16LE() };
    });
  }

  const chunk = Buffer.alloc(64 * 1024);
  const length = new Int32Array(2);

  /** The value in as many pieces as it needs. */
  function valueOf(
    statement: Handle,
    column: number,
    asBytes: boolean,
    maxBytes: number
  ): Buffer | string | null {
    const [type, room] = asBytes ? [AS_BYTES, chunk.length] : [AS_TEXT, chunk.length - 2];
    const pieces: Buffer[] = [];
    for (let taken = 0; ; taken += room) {
      if (taken > maxBytes) throw new RowTooLong();
      const result = getData(statement, column, type, chunk, chunk.length, length);
      if (result === NO_DATA) break;
      check(result, STATEMENT, statement);
      const [left] = length;
      if (left === NULL_VALUE) return null;
      const isCut = left === NO_TOTAL || left > room;
      if (!isCut && pieces.length === 0)
        return asBytes ? Buffer.from(chunk.subarray(0, left)) : chunk.toString('utf16le', 0, left);
      pieces.push(Buffer.from(chunk.subarray(0, isCut ? room : left)));
      if (!isCut) break;
    }
    const whole = Buffer.concat(pieces);
    return asBytes ? whole : whole.toString('utf16le');
  }

  return {
    drivers() {
      const names: string[] = [];
      // 2 asks for the first, 1 for the next.
      for (let direction = 2; ; direction = 1) {
        const result = nextDriver(environment, direction, texts, texts.length / 2, small, null, 0, null);
        if (result === NO_DATA) return names;
        check(result, ENVIRONMENT, environment);
        names.push(textAt(small.readInt16LE()));
      }
    },

    async connect(connectionString, timeoutMs) {
      const connection = allocate(CONNECTION, environment);
      // Drivers may lack either; the statement's own check doesn't rest on them.
      setConnectAttr(connection, ACCESS_MODE.attribute, ACCESS_MODE.readOnly, 0);
      setConnectAttr(connection, LOGIN_TIMEOUT.attribute, Math.ceil(timeoutMs / 1000), 0);
      const result = await later(
        driverConnect,
        connection,
        null,
        connectionString,
        TEXT_LENGTH,
        null,
        0,
        null,
        0
      );
      check(result, CONNECTION, connection);
      let running: Handle | null = null;

      return {
        async run(sql) {
          const statement = allocate(STATEMENT, connection);
          running = statement;
          // What stands in braces would else be rewritten on its way.
          setStmtAttr(statement, ESCAPE_SCAN.attribute, ESCAPE_SCAN.off, 0);
          check(await later(execDirect, statement, sql, TEXT_LENGTH), STATEMENT, statement);
          const columns = describe(statement);
          let isFirst = true;
          let burstStart = 0;
          return {
            columns,
            async next(asBytes, maxBytes) {
              // Handing each row to another thread and back would take longer than fetching it.
              if (Date.now() - burstStart > BURST_MS) {
                await new Promise(setImmediate);
                burstStart = Date.now();
              }
              const result = isFirst ? await later(fetch, statement) : fetch(statement);
              isFirst = false;
              if (result === NO_DATA) return null;
              check(result, STATEMENT, statement);
              let left = maxBytes;
              return columns.map((_, index) => {
                const value = valueOf(statement, index + 1, asBytes[index], left);
                left -= value === null ? 0 : value.length;
                if (left < 0) throw new RowTooLong();
                return value;
              });
            },
            close() {
              running = null;
              freeHandle(STATEMENT, statement);
            }
          };
        },
        async cancel() {
          if (running) await later(cancelStatement, running);
        },
        close() {
          disconnect(connection);
          freeHandle(CONNECTION, connection);
        }
      };
    }
  };
}

function loadManager(): ReturnType<typeof koffi.load> {
  let failure: unknown;
  for (const name of MANAGERS[process.platform] ?? ['libodbc.so']) {
    try {
      return koffi.load(name);
    } catch (error) {
      failure = error;
    }
  }
  throw failure;
}
