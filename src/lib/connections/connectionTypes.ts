import type { ConnectionUri } from '@halcyr/connection-uri';
import { brandGlyphs } from './brandGlyphs';

export { parseConnectionUri, sanitizeConnectionUri, type ConnectionUri } from '@halcyr/connection-uri';

export type ConnectionRuntime = 'local' | 'connector';

/** What the screens know about one kind of database. */
export interface ConnectionTypeEntry {
  /** As stored with a connection. */
  type: string;
  label(): string;
  /** Path data in a box of 24 by 24. */
  iconPath: string;
  /** What the connection string may begin with, in lower case. */
  schemes: string[];
  /** An example for the empty field. */
  placeholder(): string;
  /** Set up by a service-account key instead of a connection string. */
  configKind?: 'bigquery';
  supportedRuntimes: ConnectionRuntime[];
  /** The driver cuts a user name or password at a semicolon. */
  semicolonUnsafeCredentials?: true;
}

const ANYWHERE: ConnectionRuntime[] = ['local', 'connector'];

/** In the order in which the screens offer them. */
export const connectionTypes: ConnectionTypeEntry[] = [
  {
    type: 'postgres',
    label: () => 'PostgreSQL',
    iconPath: brandGlyphs.postgres,
    schemes: ['postgres://', 'postgresql://'],
    placeholder: () => 'postgres://user:password@host:5432/database',
    supportedRuntimes: ANYWHERE
  },
  {
    type: 'mysql',
    label: () => 'MySQL',
    iconPath: brandGlyphs.mysql,
    schemes: ['mysql://', 'mariadb://'],
    placeholder: () => 'mysql://user:password@host:3306/database',
    supportedRuntimes: ANYWHERE
  },
  {
    type: 'mssql',
    label: () => 'SQL Server',
    iconPath: brandGlyphs.mssql,
    schemes: ['mssql://', 'sqlserver://'],
    placeholder: () => 'mssql://user:password@host:1433/database',
    supportedRuntimes: ANYWHERE
  },
  {
    type: 'mongodb',
    label: () => 'MongoDB',
    iconPath: brandGlyphs.mongodb,
    schemes: ['mongodb://', 'mongodb+srv://'],
    placeholder: () => 'mongodb://user:password@host:27017/database',
    supportedRuntimes: ANYWHERE
  },
  {
    type: 'bigquery',
    label: () => 'BigQuery',
    iconPath: brandGlyphs.bigquery,
    schemes: [],
    placeholder: () => 'my-project-123',
    configKind: 'bigquery',
    supportedRuntimes: ANYWHERE
  },
  {
    type: 'as400',
    label: () => 'AS/400',
    iconPath: brandGlyphs.as400,
    schemes: ['system=', 'driver='],
    placeholder: () => 'SYSTEM=host;UID=user;PWD=password',
    supportedRuntimes: ANYWHERE
  },
  {
    type: 'db2_luw',
    label: () => 'Db2',
    iconPath: brandGlyphs.db2,
    schemes: ['db2://'],
    placeholder: () => 'db2://user:password@host:50000/database',
    supportedRuntimes: ['connector'],
    semicolonUnsafeCredentials: true
  }
];

/** By the protocol of a parsed connection string. */
export const DEFAULT_PORT_BY_PROTOCOL: Record<string, string> = {
  'postgres:': '5432',
  'postgresql:': '5432',
  'mysql:': '3306',
  'mariadb:': '3306',
  'mssql:': '1433',
  'sqlserver:': '1433',
  'mongodb:': '27017',
  'db2:': '50000'
};

/** Nothing for a type that this version doesn't know; stored connections may have one. */
export function getConnectionTypeEntry(type: string): ConnectionTypeEntry | undefined {
  return connectionTypes.find((entry) => entry.type === type);
}

export function hasSemicolonInCredentials({
  username,
  password
}: Pick<ConnectionUri, 'username' | 'password'>): boolean {
  return username.includes(';') || password.includes(';');
}
