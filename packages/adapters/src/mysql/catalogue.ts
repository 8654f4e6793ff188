import type { CatalogueQueries } from '../sql/catalogue.ts';

/** The database of the address, or all of them when it names none. */
const SCHEMAS = `table_schema = coalesce(database(), table_schema)
  and table_schema not in ('information_schema', 'mysql', 'performance_schema', 'sys')`;

export const catalogue: CatalogueQueries = {
  relations: `
    select table_schema as db, table_name as relation,
      if(table_type like '%VIEW', 'view', 'table') as kind,
      if(table_type like '%VIEW', null, table_rows) as estimate
    from information_schema.tables where ${SCHEMAS} order by table_schema, table_name`,

  fields: `
    select table_schema as db, table_name as relation, column_name as field,
      concat(if(column_type = 'tinyint(1)', 'boolean', data_type), if(is_nullable = 'YES', '|null', '')) as type
    from information_schema.columns where ${SCHEMAS} order by table_schema, table_name, ordinal_position`,

  keys: `
    select table_schema as db, table_name as relation, constraint_name as \`key\`, column_name as field,
      if(referenced_table_schema = table_schema, referenced_table_name,
        concat(referenced_table_schema, '.', referenced_table_name)) as target,
      referenced_column_name as target_field
    from information_schema.key_column_usage
    where ${SCHEMAS} and (constraint_name = 'PRIMARY' or referenced_table_name is not null)
    order by table_schema, table_name, constraint_name, ordinal_position`
};
