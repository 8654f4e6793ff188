import { setTimeout as delay } from 'node:timers/promises';
import { AdapterError } from '../shared/adapterError.ts';
import { MAX_ROW_BYTES } from '../shared/limits.ts';
import { rowTooLarge } from '../shared/records.ts';
import type { SessionLimits, SqlSession } from '../sql/engine.ts';
import { isBytes, resultColumns } from './columns.ts';
import { readAddress } from './connectionString.ts';
import { OdbcError, RowTooLong, loadOdbc, type Odbc } from './odbc.ts';

const GOODBYE_MS = 2000;
/** As the driver was and is called, with more behind it on some systems. */
const DRIVER = /^(IBM i|iSeries|Client) Access ODBC/i;

/** A session also knows which libraries its unqualified names are looked for in. */
export interface As400Session extends SqlSession {
  libraries: string[];
}

export async function listDrivers(): Promise<string[]> {
  return loadOdbc()
    .drivers()
    .filter((name) => DRIVER.test(name));
}

export async function openSession(uri: string, limits: SessionLimits): Promise<As400Session> {
  const { odbc, driver } = findDriver();
  const { connectionString, libraries, database } = readAddress(uri, driver);
  const connection = await odbc.connect(connectionString, limits.connectMs);
  const { statementMs, rowBytes = MAX_ROW_BYTES } = limits;
  let isRunning = false;

  return {
    database,
    libraries,

    async read(sql, onRow) {
      isRunning = true;
      let ranTooLong = false;
      // The driver's own limit goes by the server's estimate, and would refuse what is quick in fact.
      const clock = statementMs
        ? setTimeout(() => {
            ranTooLong = true;
            void connection.cancel();
          }, statementMs)
        : undefined;
      try {
        const statement = await connection.run(sql);
        const columns = resultColumns(statement.columns);
        const asBytes = statement.columns.map(isBytes);
        for (let row; (row = await statement.next(asBytes, rowBytes));) {
          if (ranTooLong) throw new OdbcError('canceled', 'HY008');
          if (onRow(row, columns) === false) break;
        }
        statement.close();
        return columns;
      } catch (error) {
        if (error instanceof RowTooLong) throw rowTooLarge(rowBytes);
        if (!ranTooLong) throw error;
        throw new AdapterError('statement timeout: the statement was ended', {
          phase: 'query',
          limitMs: statementMs,
          cause: error
        });
      } finally {
        clearTimeout(clock);
        isRunning = false;
      }
    },

    async close() {
      // The process ends soon, and the connection with it; a driver that is stuck isn't waited for.
      if (isRunning) await Promise.race([connection.cancel(), delay(GOODBYE_MS)]);
      else connection.close();
    }
  };
}

function findDriver(): { odbc: Odbc; driver: string } {
  let odbc: Odbc | undefined;
  try {
    odbc = loadOdbc();
  } catch {
    // Without a driver manager there is no driver either.
  }
  const driver = odbc?.drivers().find((name) => DRIVER.test(name));
  if (!odbc || !driver)
    throw new AdapterError(
      'as400_driver_missing: The IBM i Access ODBC driver is not installed on this computer.'
    );
  return { odbc, driver };
}
