/*
 * Turns a decrypted secret into labelled rows for display. `connectionFields` picks a reader by
 * type, and each reader copies only named parts, so a password or private key is never put in a
 * row on purpose. A reader may throw on malformed input, since the caller turns that into an empty
 * list.
 */
import {
  DEFAULT_PORT_BY_PROTOCOL,
  getConnectionTypeEntry,
  parseConnectionUri,
  parseOdbcString
} from '$lib/connections/connectionTypes';
import { m } from '$messages';
import { isBigQuery } from './connectionSecret';

export interface ConnectionField {
  label: string;
  value: string;
}

const UNKNOWN = '—';

/** What a connection's secret says of the database, without the password or key; nothing for what can't be read. */
export function connectionFields(type: string, secret: string): ConnectionField[] {
  try {
    if (isBigQuery(getConnectionTypeEntry(type))) return bigQueryFields(secret);
    return type === 'as400' ? as400Fields(secret) : uriFields(secret);
  } catch {
    return [];
  }
}

function bigQueryFields(secret: string): ConnectionField[] {
  const { projectId, credentials, location } = JSON.parse(secret);
  // An empty `projectId` falls back to the key's own project, hence `||` and not `??`. The
  // location gets a row only when it is set.
  return [
    { label: m.conn_label_project(), value: projectId || credentials?.project_id || UNKNOWN },
    { label: m.conn_detail_service_account(), value: credentials?.client_email || UNKNOWN },
    ...(location ? [{ label: m.conn_label_location(), value: location }] : [])
  ];
}

function as400Fields(secret: string): ConnectionField[] {
  const parts = parseOdbcString(secret);
  // Takes the first of the keys that is present, even with an empty value: `SYSTEM=;PORT=8471`
  // gives an empty server and dashes for user and database.
  const first = (...keys: string[]) => parts.get(keys.find((key) => parts.has(key)) ?? '') ?? UNKNOWN;
  return serverFields(
    first('system', 'server', 'hostname'),
    first('port'),
    first('uid', 'user', 'user id'),
    first('default libraries', 'database', 'dsn')
  );
}

function uriFields(secret: string): ConnectionField[] {
  const { url, hostname, port, username, database } = parseConnectionUri(secret);
  // A slash in the password ends the server's part too early, and the rest of it would pass for the database.
  if (database.includes('@')) return [];
  return serverFields(
    hostname,
    port || DEFAULT_PORT_BY_PROTOCOL[url.protocol] || UNKNOWN,
    username || UNKNOWN,
    database || UNKNOWN
  );
}

const serverFields = (server: string, port: string, username: string, database: string) => [
  { label: m.conn_detail_server(), value: server },
  { label: m.conn_detail_port(), value: port },
  { label: m.conn_detail_username(), value: username },
  { label: m.conn_detail_database(), value: database }
];
