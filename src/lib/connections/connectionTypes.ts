import type { ConnectionUri } from '@halcyr/connection-uri';
import {
  DATABASES,
  DATABASE_TYPES,
  type DatabaseFacts,
  type DatabaseRuntime,
  type DatabaseType
} from '@halcyr/shared/databases';
import { brandGlyphs } from './brandGlyphs';

export {
  parseConnectionUri,
  parseOdbcString,
  sanitizeConnectionUri,
  type ConnectionUri
} from '@halcyr/connection-uri';

export type ConnectionRuntime = DatabaseRuntime;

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

/** What only the screens need; an address is its own example. */
const LOOKS: Record<
  DatabaseType,
  Pick<ConnectionTypeEntry, 'iconPath' | 'configKind' | 'semicolonUnsafeCredentials'> & { example?: string }
> = {
  postgres: { iconPath: brandGlyphs.postgres },
  mysql: { iconPath: brandGlyphs.mysql },
  mssql: { iconPath: brandGlyphs.mssql },
  mongodb: { iconPath: brandGlyphs.mongodb },
  bigquery: { iconPath: brandGlyphs.bigquery, configKind: 'bigquery', example: 'my-project-123' },
  as400: { iconPath: brandGlyphs.as400, example: 'SYSTEM=host;UID=user;PWD=password' },
  db2_luw: { iconPath: brandGlyphs.db2, semicolonUnsafeCredentials: true }
};

/** In the order in which the screens offer them. */
export const connectionTypes: ConnectionTypeEntry[] = DATABASE_TYPES.map((type) => {
  const { name, schemes, port, runtimes }: DatabaseFacts = DATABASES[type];
  const { example = `${schemes[0]}user:password@host:${port}/database`, ...looks } = LOOKS[type];
  return {
    type,
    label: () => name,
    schemes,
    placeholder: () => example,
    supportedRuntimes: runtimes,
    ...looks
  };
});

/** By the protocol of an address. One that looks its servers up by name has no port. */
export const DEFAULT_PORT_BY_PROTOCOL: Record<string, string> = Object.fromEntries(
  Object.values<DatabaseFacts>(DATABASES).flatMap(({ schemes, port }) =>
    schemes
      .filter((scheme) => port && /^\w+:/.test(scheme))
      .map((scheme) => [scheme.replace('//', ''), String(port)])
  )
);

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
