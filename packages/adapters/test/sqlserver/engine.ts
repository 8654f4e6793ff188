import { setTimeout as delay } from 'node:timers/promises';
import {
  DuckDBInstance,
  ResultReturnType,
  type DuckDBConnection,
  type DuckDBResult,
  type DuckDBType
} from '@duckdb/node-api';
import { NEW_DATABASE } from './catalogue.ts';
import { splitBatch, translate } from './translate.ts';

/** A failure as the server words and numbers it. */
export class ServerError extends Error {
  constructor(
    readonly number: number,
    message: string
  ) {
    super(message);
  }
}

export interface ResultSet {
  columns: { name: string; type: DuckDBType }[];
  rows: AsyncIterable<any[][]>;
}

export interface Account {
  password: string;
  permissions: string[];
}

/** `dbo.wait(60)` takes a minute, unless the client gives up before. */
const WAIT = /\bdbo\.wait\((\d+)\)/i;

const WRITING = ['INSERT', 'UPDATE', 'DELETE', 'ALTER', 'CONTROL'];

/** Who may log in by default: "sa" may do everything, "analyst" only read. */
export const accounts = (password: string): Record<string, Account> => ({
  sa: { password, permissions: ['CONNECT', 'SELECT', 'VIEW DATABASE STATE', 'SHOWPLAN', ...WRITING] },
  analyst: { password, permissions: ['CONNECT', 'SELECT'] }
});

export class Engine {
  /** Every batch that clients have sent, after the settings of their greeting. */
  readonly received: string[] = [];
  readonly running = new Set<string>();

  private constructor(
    private readonly instance: DuckDBInstance,
    private readonly administrator: DuckDBConnection,
    private readonly logins: Record<string, Account>
  ) {}

  static async open(logins: Record<string, Account>, databases: string[]): Promise<Engine> {
    const instance = await DuckDBInstance.create(':memory:');
    const administrator = await instance.connect();
    await administrator.run(`set timezone = 'UTC'`);
    for (const name of databases)
      await administrator.run(`attach ':memory:' as ${name}; use ${name}; ${NEW_DATABASE}`);
    await administrator.run(`use ${databases[0]}.dbo`);
    return new Engine(instance, administrator, logins);
  }

  /** Runs a statement in the engine's own SQL. The table `running` holds what clients wait for. */
  async run(statement: string): Promise<Record<string, unknown>[]> {
    const texts = [...this.running].map((text) => `('${text.replaceAll("'", "''")}')`);
    await this.administrator.run(
      `create or replace temp table running as select * from (values ${texts.join() || '(null)'}) t(text) where text is not null`
    );
    return (await this.administrator.runAndReadAll(statement)).getRowObjectsJson();
  }

  async logIn(user: string, password: string, database: string): Promise<Session> {
    const account = this.logins[user];
    if (account?.password !== password) throw new ServerError(18456, `Login failed for user '${user}'.`);
    const connection = await this.instance.connect();
    try {
      await connection.run(`use ${JSON.stringify(database || 'master')}.dbo`);
    } catch {
      connection.closeSync();
      throw new ServerError(
        4060,
        `Cannot open database "${database}" requested by the login. The login failed.`
      );
    }
    const permissions = account.permissions.map((name) => `'${name}'`).join();
    await connection.run(`set timezone = 'UTC'; set variable permissions = [${permissions}]`);
    return new Session(this, connection, database || 'master', account.permissions);
  }
}

export class Session {
  #showsPlans = false;
  /** Whether every statement begins a transaction that only a commit ends well. */
  #beginsItself = false;
  #inTransaction = false;
  #cancelled = new AbortController();

  constructor(
    private readonly engine: Engine,
    private readonly connection: DuckDBConnection,
    readonly database: string,
    private readonly permissions: string[]
  ) {}

  async *execute(batch: string): AsyncGenerator<ResultSet> {
    const statements = splitBatch(batch);
    if (/^set implicit_transactions on$/im.test(batch)) this.#beginsItself = true;
    if (statements.every((statement) => /^set (?!showplan)/i.test(statement))) return;
    this.engine.received.push(batch);
    this.engine.running.add(batch);
    this.#cancelled = new AbortController();
    try {
      for (const statement of statements) {
        const found = await this.#start(statement, statements.length);
        if (found) yield found;
      }
    } catch (error) {
      await this.#rollBack();
      throw error instanceof ServerError ? error : inServersWords(error as Error);
    } finally {
      if (this.#cancelled.signal.aborted) await this.#rollBack();
      this.engine.running.delete(batch);
    }
  }

  /** As with XACT_ABORT, a failure or the client's wish to stop undoes everything. */
  async #rollBack(): Promise<void> {
    if (this.#inTransaction) await this.connection.run('rollback').catch(() => {});
    this.#inTransaction = false;
  }

  cancel(): void {
    this.#cancelled.abort();
    this.connection.interrupt();
  }

  close(): void {
    this.cancel();
    this.connection.closeSync();
  }

  async #start(statement: string, companions: number): Promise<ResultSet | null> {
    const showplan = /^set showplan_all (on|off)$/i.exec(statement);
    if (showplan) {
      if (companions > 1)
        throw new ServerError(1067, 'The SET SHOWPLAN statements must be the only statements in the batch.');
      this.#showsPlans = showplan[1].toLowerCase() === 'on';
      return null;
    }
    if (/^set\b/i.test(statement)) return null;
    const transaction = /^(begin|commit|rollback)( tran(saction)?)?$/i.exec(statement);
    if (transaction) {
      this.#inTransaction = transaction[1].toLowerCase() === 'begin';
      await this.connection.run(transaction[1]);
      return null;
    }
    this.#checkPermission(statement);
    if (this.#showsPlans) return this.#plan(statement.replace(WAIT, '1'));
    if (this.#beginsItself && !this.#inTransaction) {
      await this.connection.run('begin');
      this.#inTransaction = true;
    }
    const seconds = Number(WAIT.exec(statement)?.[1] ?? 0);
    if (seconds) await delay(seconds * 1000, undefined, { signal: this.#cancelled.signal });
    return resultSet(await this.connection.stream(translate(statement.replace(WAIT, '1'))));
  }

  #checkPermission(statement: string): void {
    const needed = /^\s*(insert|update|delete|alter|create|drop|truncate)\b/i
      .exec(statement)?.[1]
      .toUpperCase();
    if (needed && !this.permissions.includes('CONTROL'))
      throw new ServerError(229, `The ${needed} permission was denied on the object.`);
    const view = this.#showsPlans ? 'SHOWPLAN' : /\bsys\.dm_/i.test(statement) ? 'VIEW DATABASE STATE' : null;
    if (view && !this.permissions.includes(view))
      throw new ServerError(262, `${view} permission denied in database '${this.database}'.`);
  }

  async #plan(statement: string): Promise<ResultSet | null> {
    const explained = await this.connection.runAndReadAll(`explain (format json) ${translate(statement)}`);
    const [root] = JSON.parse(String(explained.getRows()[0][1])) as PlanNode[];
    const rows: unknown[][] = [[statement, 1, 1, 0, null, null, null, null, null, null, null, 'SELECT']];
    const add = (node: PlanNode, parent: number) => {
      const id = rows.length + 1;
      const estimate = Number(node.extra_info['Estimated Cardinality'] ?? 1);
      const operation = node.name.trim();
      rows.push([
        `|--${operation}`,
        1,
        id,
        parent,
        operation,
        operation,
        null,
        estimate,
        0.01,
        0.001,
        0.011,
        'PLAN_ROW'
      ]);
      for (const child of node.children) add(child, id);
    };
    add(root, 1);
    const values = rows.map((row) => `(${row.map(literal).join()})`).join();
    return resultSet(
      await this.connection.stream(
        `select StmtText, StmtId::int as StmtId, NodeId::int as NodeId, Parent::int as Parent, PhysicalOp, LogicalOp,
           Argument::varchar as Argument, EstimateRows::float as EstimateRows, EstimateIO::float as EstimateIO,
           EstimateCPU::float as EstimateCPU, TotalSubtreeCost::float as TotalSubtreeCost, Type
         from (values ${values}) t(StmtText, StmtId, NodeId, Parent, PhysicalOp, LogicalOp, Argument, EstimateRows,
           EstimateIO, EstimateCPU, TotalSubtreeCost, Type)`
      )
    );
  }
}

interface PlanNode {
  name: string;
  children: PlanNode[];
  extra_info: Record<string, string>;
}

const literal = (value: unknown) =>
  typeof value === 'string' ? `'${value.replaceAll("'", "''")}'` : String(value);

/** Null for a statement that has nothing to show. */
function resultSet(result: DuckDBResult): ResultSet | null {
  if (result.returnType !== ResultReturnType.QUERY_RESULT) {
    result.closeSync();
    return null;
  }
  const types = result.columnTypes();
  async function* chunks() {
    try {
      for (let chunk; (chunk = await result.fetchChunk())?.rowCount;) yield chunk.getRows();
    } finally {
      result.closeSync();
    }
  }
  return {
    columns: result.columnNames().map((name, index) => ({ name, type: types[index] })),
    rows: chunks()
  };
}

function inServersWords(error: Error): ServerError {
  const [, relation] = /Table with name (\S+) does not exist/.exec(error.message) ?? [];
  if (relation) return new ServerError(208, `Invalid object name '${relation}'.`);
  const [, near] = /syntax error at or near "(.*?)"/.exec(error.message) ?? [];
  if (near) return new ServerError(102, `Incorrect syntax near '${near}'.`);
  return new ServerError(50_000, error.message);
}
