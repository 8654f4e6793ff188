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
 * text. All of `pg_` with exceptions, so that a new version of the server opens nothing; not all of `lo_`,
 * since columns bear such names too.
 */
const REFUSED_NAME = new RegExp(
  '^(pg_|lo_(close|creat|create|export|from_bytea|get|import|lseek(64)?|open|put|tell(64)?|truncate(64)?|unlink)$' +
    '|loread$|lowrite$|binary_upgrade|dblink|postgres_fdw|(query|cursor)_to_xml|(table|schema|database)_to_xml' +
    '|current_setting$|set_config$|nextval$|setval$|ts_stat$|ts_rewrite$|crosstab|connectby$|xpath_table$|gin_clean' +
    '|brin_(de)?summarize|currtid|http(_get|_post|_put|_patch|_delete|_head)?$|heap_force_|get_raw_page$' +
    '|query_export_to_s3$|invoke$|run_command_on_|oracle_execute$)'
);
const ALLOWED_NAME = new RegExp(
  '^pg_(typeof|size_pretty|size_bytes|(total_)?relation_size|table_size|indexes_size|database_size|column_size' +
    '|get_(expr|viewdef|constraintdef|indexdef|functiondef|function_.*|triggerdef|ruledef|partkeydef' +
    '|serial_sequence|userbyid|statisticsobjdef)|.*_is_visible|encoding_to_char|postmaster_start_time' +
    '|backend_pid|is_in_recovery|sleep|collation_for|input_is_valid|partition_(tree|root|ancestors))$'
);
/** Relations that hold secrets or other people's statements; a column's statistics also tell password hashes. */
const REFUSED_RELATION = new RegExp(
  '^(pg_(authid|shadow|user_mappings?|subscription|largeobject|hba_file_rules|stat_activity|stat_statements' +
    '|statistic|stats|(file_|db_role_)?settings?)|_pg_user_mappings|user_mapping_options)$'
);
/** How a replica logs in to its main server, with the password. */
const REFUSED_SETTING = /^(all|primary_conninfo)$/i;

/** Holds the statement against the server's own grammar, so that no way of writing a name can hide it. */
export async function checkStatement(text: string): Promise<string> {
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
  refuseInside(node);

  // The parser counts in bytes.
  const sql = Buffer.from(text).subarray(start, length && start + length);
  return sql.toString().trim();
}

type Node = Record<string, any>;

function isHarmlessExplain({ query, options = [] }: Node): boolean {
  return 'SelectStmt' in query && !options.some((option: Node) => option.DefElem.defname === 'analyze');
}

function refuseInside(node: unknown): void {
  if (Array.isArray(node)) return node.forEach(refuseInside);
  if (typeof node !== 'object' || node === null) return;
  for (const [key, value] of Object.entries(node)) {
    if (WRITING.has(key)) throw new AdapterError(`refused_write:${key}`);
    for (const name of calledNames(key, value))
      if (REFUSED_NAME.test(name) && !ALLOWED_NAME.test(name))
        throw new AdapterError(
          `refused_function:${name} (to read a column of that name, leave out its table)`
        );
    if (key === 'relname' && REFUSED_RELATION.test(value))
      throw new AdapterError(`refused_relation:${value}`);
    refuseInside(value);
  }
}

/** A function of one argument can also be called like a column: `('file'::text).pg_read_file`. */
function calledNames(kind: string, node: Node): string[] {
  const names = (parts: Node[] = []) => parts.flatMap((part) => part.String?.sval ?? []);
  if (kind === 'FuncCall') return names(node.funcname).slice(-1);
  if (kind === 'A_Indirection') return names(node.indirection);
  if (kind === 'ColumnRef' && node.fields.length > 1) return names(node.fields).slice(-1);
  return [];
}
