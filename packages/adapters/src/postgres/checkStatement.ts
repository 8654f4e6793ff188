import { AdapterError } from '../shared/adapterError.ts';

const READING = new Set(['SelectStmt', 'VariableShowStmt']);
const WRITING = new Set([
  'InsertStmt',
  'UpdateStmt',
  'DeleteStmt',
  'MergeStmt',
  'intoClause',
  'lockingClause'
]);

/**
 * Functions that reach files, programs, the network, other sessions or settings, or run SQL that stands in a
 * text. All of `pg_` with exceptions, so that a new version of the server opens nothing.
 */
const REFUSED_NAME = new RegExp(
  '^(pg_|lo_(close|creat|create|export|from_bytea|get|import|lseek(64)?|open|put|tell(64)?|truncate(64)?|unlink)$' +
    '|loread$|lowrite$|binary_upgrade|dblink|postgres_fdw|(query|cursor)_to_xml|(table|schema|database)_to_xml' +
    '|current_setting$|set_config$|nextval$|setval$|ts_stat$|ts_rewrite$|crosstab|connectby$|xpath_table$|gin_clean' +
    '|brin_(de)?summarize|currtid|http(_get|_post|_put|_patch|_delete|_head)?$|heap_force_|get_raw_page$|autoprewarm' +
    '|query_export_to_s3$|invoke$|run_command_on_|oracle_execute$|pgpool_|pldbg_|f(open|copy|remove|rename)$)'
);
const ALLOWED_NAME = new RegExp(
  '^pg_(typeof|lsn|size_pretty|size_bytes|(total_)?relation_size|table_size|indexes_size|database_size|column_size' +
    '|get_(expr|viewdef|constraintdef|indexdef|functiondef|function_.*|triggerdef|ruledef|partkeydef|keywords' +
    '|serial_sequence|userbyid|statisticsobjdef)|.*_is_visible|encoding_to_char|postmaster_start_time' +
    '|backend_pid|is_in_recovery|sleep|collation_for|input_is_valid|partition_(tree|root|ancestors)' +
    '|stat_get_(live_|dead_)?tuples\\w*|stat_get_(numscans|lastscan|(last_)?(auto)?(vacuum|analyze)_\\w+' +
    '|mod_since_analyze|ins_since_vacuum)|current_wal_(flush_|insert_)?lsn|last_(wal_(receive|replay)_lsn' +
    '|xact_replay_timestamp)|wal_lsn_diff|is_wal_replay_paused|conf_load_time|timezone_names|client_encoding' +
    '|has_role|describe_object|sequence_last_value|tablespace_size|get_partition_constraintdef|sequence_parameters' +
    '|index(_column)?_has_property|column_compression|xact_commit_timestamp|blocking_pids)$'
);
/**
 * Relations that hold secrets or other people's statements. A column's statistics also tell password hashes, a
 * role's row its private settings, and the options of a foreign server its keys; what is long of all that lies in
 * tables called `pg_toast_…`. A session lent by a pooler keeps what others have prepared in it.
 */
const REFUSED_RELATION = new RegExp(
  '^(pg_(authid|shadow|roles|user|user_mappings?|subscription|largeobject|hba_file_rules|ident_file_mappings' +
    '|stat_(activity|statements|monitor|kcache_detail)|store_plans|qualstats\\w*|prepared_statements|cursors' +
    '|statistic|stats|toast_\\d+|(file_|db_role_)?settings?|foreign_(server|table|data_wrapper))' +
    '|decrypted_secrets|powa_\\w+|_pg_(user_mappings|foreign_\\w+)' +
    '|(user_mapping|foreign_(server|table|data_wrapper))_options)$'
);
/** How replicas log in to one another, under a name that a table of one's own may have too. */
const isReplicaLogin = ({ schemaname, relname }: Node) =>
  schemaname === 'pglogical' && relname === 'node_interface';
const INSTEAD: Record<string, string> = {
  pg_settings: ' (a setting is told by: show name)',
  pg_roles: ' (roles are told by information_schema.enabled_roles)',
  pg_user: ' (roles are told by information_schema.enabled_roles)'
};
/** How a replica logs in to its main server, commands with their keys, and what applications keep for themselves. */
const REFUSED_SETTING = /^all$|conninfo$|_command$|\./i;

/** From each sign in a long row of them the parser reads on to its end, for minutes. */
const LONGEST_OPERATOR = 1000;

/** Holds the statement against the server's own grammar, so that no way of writing a name can hide it. */
export async function checkStatement(text: string): Promise<string> {
  if (text.match(/[~!@#^&|`?+\-*/%<>=]+/g)?.some((signs) => signs.length > LONGEST_OPERATOR))
    throw new AdapterError(`refused_unparseable_sql:more than ${LONGEST_OPERATOR} signs in a row`);
  // The parser takes a moment to load, which a start without PostgreSQL needn't wait for.
  const { parse } = await import('libpg-query');
  const { stmts = [] } = await parse(text).catch((error: Error) => {
    throw new AdapterError(`refused_unparseable_sql:${error.message.slice(0, 80)}`);
  });
  if (stmts.length === 0) throw new AdapterError('refused_non_read_statement:empty');
  if (stmts.length > 1) throw new AdapterError('refused_multi_statement_sql');

  const [{ stmt, stmt_location: start = 0, stmt_len: length }] = stmts;
  const [[kind, node]] = Object.entries(stmt as Record<string, Node>);
  if (!READING.has(kind) && !(kind === 'ExplainStmt' && isHarmlessExplain(node)))
    throw new AdapterError(`refused_non_read_statement:${kind.replace(/Stmt$/, '').toUpperCase()}`);
  if (kind === 'VariableShowStmt' && REFUSED_SETTING.test(node.name))
    throw new AdapterError(`refused_setting:${node.name}`);
  refuseInside(node, functionAliases(node));

  // The parser counts in bytes.
  const sql = Buffer.from(text).subarray(start, length && start + length);
  return sql.toString().trim();
}

/** Only what is sorted gains by it: for a few rows in any order, the server would search without its other processes. */
export async function limitRows(sql: string, rows: number): Promise<string> {
  const { parse } = await import('libpg-query');
  const { SelectStmt: select } = (await parse(sql)).stmts![0].stmt as Node;
  return !select?.sortClause || select.limitCount ? sql : `${sql}\nlimit ${rows}`;
}

type Node = Record<string, any>;

function isHarmlessExplain({ query, options = [] }: Node): boolean {
  return 'SelectStmt' in query && !options.some((option: Node) => option.DefElem.defname === 'analyze');
}

function refuseInside(node: unknown, aliases: FunctionAliases): void {
  if (Array.isArray(node)) return node.forEach((item) => refuseInside(item, aliases));
  if (typeof node !== 'object' || node === null) return;
  for (const [key, value] of Object.entries(node)) {
    if (WRITING.has(key)) throw new AdapterError(`refused_write:${key}`);
    for (const name of calledNames(key, value, aliases))
      if (REFUSED_NAME.test(name) && !ALLOWED_NAME.test(name) && !asksHarmlessSetting(name, value))
        throw new AdapterError(
          `refused_function:${name}${name === 'current_setting' ? INSTEAD.pg_settings : ''}`
        );
    if (key === 'relname' && (REFUSED_RELATION.test(value) || isReplicaLogin(node)))
      throw new AdapterError(`refused_relation:${value}${INSTEAD[value] ?? ''}`);
    refuseInside(value, aliases);
  }
}

/** A function of one argument can also be called like a column: `('file'::text).pg_read_file`. */
function calledNames(kind: string, node: Node, aliases: FunctionAliases): string[] {
  if (kind === 'FuncCall') return textsOf(node.funcname).slice(-1);
  if (kind === 'A_Indirection') return textsOf(node.indirection);
  if (kind !== 'ColumnRef') return [];
  const [alias, name] = textsOf(node.fields);
  const columns = aliases.get(alias) ?? aliases.get('');
  return name && columns && !columns.every((known) => known.includes(name)) ? [name] : [];
}

/**
 * Names that stand for a function's result, whose "columns" may be calls, with the columns that each use of the
 * name surely has. Those of a table or subquery are always columns: no function here takes its row.
 */
type FunctionAliases = Map<string, string[][]>;

function functionAliases(node: unknown, found: FunctionAliases = new Map()): FunctionAliases {
  if (typeof node !== 'object' || node === null) return found;
  for (const [key, value] of Object.entries(node)) {
    if (key === 'RangeFunction') {
      const { functions, alias, coldeflist = [] } = value as Node;
      const called = textsOf(functions[0].List.items[0].FuncCall?.funcname);
      // The server makes up a name for some that are no ordinary call, so any may be meant.
      const name = alias?.aliasname ?? called.at(-1) ?? '';
      const columns = coldeflist.map((column: Node) => column.ColumnDef.colname);
      found.set(name, [...(found.get(name) ?? []), [...textsOf(alias?.colnames), ...columns]]);
    }
    functionAliases(value, found);
  }
  return found;
}

const textsOf = (parts: Node[] = []): string[] => parts.flatMap((part) => part.String?.sval ?? []);

/** `current_setting` tells what `show` would tell, as long as the name can be read here. */
function asksHarmlessSetting(name: string, { args }: Node): boolean {
  const setting = name === 'current_setting' && args?.[0].A_Const?.sval?.sval;
  return Boolean(setting) && !REFUSED_SETTING.test(setting);
}
