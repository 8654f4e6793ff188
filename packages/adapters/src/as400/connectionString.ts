import { parseOdbcString, writeOdbcString } from '@halcyr/connection-uri';
import { AdapterError } from '../shared/adapterError.ts';

/**
 * What may be passed on to the driver, each with the other names that it goes by. Others could load a library,
 * write a file, change the password or lift the restriction to reading, on the computer of everyone who shares the
 * connection.
 */
const PASSED: Record<string, string[]> = {
  SYSTEM: ['system', 'server', 'hostname'],
  SERVER: ['server'],
  PORT: ['port'],
  UID: ['uid', 'user', 'user id'],
  PWD: ['pwd', 'password'],
  DATABASE: ['database'],
  DBQ: ['dbq', 'default libraries', 'defaultlibraries'],
  SSL: ['ssl'],
  CCSID: ['ccsid'],
  // Texts of old tables often have no code page, and would read as bytes.
  TRANSLATE: ['translate', 'forcetranslation'],
  LANGUAGEID: ['languageid'],
  SORTTYPE: ['sorttype'],
  SORTTABLE: ['sorttable'],
  SORTWEIGHT: ['sortweight']
};

const FIXED = {
  // Only SELECT is accepted.
  CONNTYPE: '2',
  // Else the driver stores what it has prepared as an object on the server.
  XDYNAMIC: '0',
  // Names with a point, which take no library for granted.
  NAM: '0',
  // No other login that the user keeps on this computer is tried.
  SIGNON: '2'
};

export interface As400Address {
  connectionString: string;
  /** The libraries that unqualified names are looked for in, in capitals. */
  libraries: string[];
  /** The database that is named, else the system. */
  database: string;
}

/** Makes the driver's connection string from the user's. */
export function readAddress(uri: string, driver: string): As400Address {
  const given = parseOdbcString(uri);
  const parts = new Map<string, string>([
    ['DRIVER', driver],
    ['UID', ''],
    ['PWD', ''],
    ['TRANSLATE', '1']
  ]);
  for (const [keyword, names] of Object.entries(PASSED)) {
    const name = names.find((name) => given.has(name));
    if (name) parts.set(keyword, given.get(name)!);
  }
  const system = parts.get('SYSTEM');
  if (!system) throw new AdapterError('invalid_as400_uri');

  // In one of the system's own libraries a statement could name its services without their prefix.
  const libraries = (parts.get('DBQ') ?? '')
    .toUpperCase()
    .split(/[\s,]+/)
    .filter((library) => library && !/^(QSYS|SYS)/.test(library));
  if (libraries.length) parts.set('DBQ', libraries.join(','));
  else parts.delete('DBQ');

  return {
    connectionString: writeOdbcString([...parts, ...Object.entries(FIXED)]),
    libraries,
    database: parts.get('DATABASE') || system
  };
}
