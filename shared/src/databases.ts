export type DatabaseRuntime = 'local' | 'connector';

/** What every side needs to know of one kind of database. */
export interface DatabaseFacts {
  name: string;
  /** What a connection string may begin with, in lower case; none where a key takes its place. */
  schemes: string[];
  /** Used where an address names none. */
  port?: number;
  /** Where it can be asked from: this computer, or a connector worker in the customer's network. */
  runtimes: DatabaseRuntime[];
}

const ANYWHERE: DatabaseRuntime[] = ['local', 'connector'];

/** By the `type` that is stored with each connection, in the order in which the screens offer them. */
export const DATABASES = {
  postgres: {
    name: 'PostgreSQL',
    schemes: ['postgres://', 'postgresql://'],
    port: 5432,
    runtimes: ANYWHERE
  },
  mysql: { name: 'MySQL', schemes: ['mysql://', 'mariadb://'], port: 3306, runtimes: ANYWHERE },
  mssql: { name: 'SQL Server', schemes: ['mssql://', 'sqlserver://'], port: 1433, runtimes: ANYWHERE },
  mongodb: {
    name: 'MongoDB',
    schemes: ['mongodb://', 'mongodb+srv://'],
    port: 27017,
    runtimes: ANYWHERE
  },
  bigquery: { name: 'BigQuery', schemes: [], runtimes: ANYWHERE },
  as400: { name: 'AS/400', schemes: ['system=', 'driver='], port: 8471, runtimes: ANYWHERE },
  db2_luw: { name: 'Db2', schemes: ['db2://'], port: 50000, runtimes: ['connector'] }
} satisfies Record<string, DatabaseFacts>;

export type DatabaseType = keyof typeof DATABASES;

export const DATABASE_TYPES = Object.keys(DATABASES) as DatabaseType[];
