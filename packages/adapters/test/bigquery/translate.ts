import { Dialect, ast, parse, transpile } from '@polyglot-sql/sdk';

/** The statements of a script in the words of the engine behind the server. */
export function translate(sql: string): string[] {
  const {
    success,
    sql: statements,
    error
  } = transpile(withPlainNames(sql), Dialect.BigQuery, Dialect.DuckDB);
  if (!success) throw new Error(`Syntax error: ${error}`);
  return statements!.map((statement) =>
    statement
      .replace(/ AS DECIMAL\)/g, ' AS DECIMAL(38, 9))')
      .replace(/\bARRAY_AGG\(([^()]*) LIMIT (\d+)\)/g, '(ARRAY_AGG($1))[1:$2]')
  );
}

/** The tables that a statement names, each by the names of its dataset and its own. */
export function tablesOf(sql: string): { datasetId: string; tableId: string }[] {
  const { ast: found } = parse(withPlainNames(sql), Dialect.BigQuery);
  const tables = [found].flat().flatMap((statement) => ast.getTables(statement as never)) as any[];
  return tables.map(({ table }) => ({ datasetId: table.schema.name, tableId: table.name.name }));
}

/** One pair of quotes may hold a whole path, and each dataset has a catalogue of its own. */
function withPlainNames(sql: string): string {
  return sql
    .replace(/\bbignumeric\s+('[^']*')/gi, 'bignumeric_of($1)')
    .replace(/`([^`]+)`/g, (_, path: string) => path.replaceAll('.', '`.`').replace(/^|$/g, '`'))
    .replace(
      /(?:`?[\w-]+`?\.)?`?(\w+)`?\.`?INFORMATION_SCHEMA`?\.`?(TABLES|COLUMNS)`?/gi,
      (_, dataset: string, list: string) => `${list.toLowerCase()}_of('${dataset}')`
    );
}

/** What the translation leaves to the engine. */
export const MACROS = [
  'create macro bignumeric_of(digits) as cast(digits as decimal(38, 20))',
  ...['tables', 'columns'].map(
    (list) =>
      `create macro ${list}_of(dataset) as table select * from information_schema.${list} where table_schema = dataset`
  )
];
