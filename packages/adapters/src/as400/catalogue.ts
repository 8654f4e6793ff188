import type { CatalogueQueries } from '../sql/catalogue.ts';

/** Of the libraries named, else of all but the system's own. */
export function catalogueOf(libraries: string[]): CatalogueQueries {
  const inScope = (schema: string) =>
    libraries.length
      ? `${schema} in (${libraries.map((library) => `'${library.replaceAll("'", "''")}'`)})`
      : `${schema} not like 'Q%' and ${schema} not like 'SYS%' and ${schema} not like '#%'`;
  // Counting the rows of each table of the whole system could take minutes.
  const [estimate, counts] = libraries.length
    ? [
        's.number_rows',
        `left join qsys2.systablestat s on s.table_schema = t.table_schema and s.table_name = t.table_name
           and ${inScope('s.table_schema')}`
      ]
    : ['cast(null as bigint)', ''];

  return {
    relations: `
      select trim(t.table_schema) || '.' || trim(t.table_name) as "relation",
        case t.table_type when 'V' then 'view' when 'L' then 'view' when 'M' then 'materialized_view'
          else 'table' end as "kind",
        case when t.table_type in ('V', 'L') then null else ${estimate} end as "estimate"
      from qsys2.systables t ${counts}
      where t.table_type in ('T', 'P', 'V', 'L', 'M') and t.file_type <> 'S' and ${inScope('t.table_schema')}
      order by t.table_schema, t.table_name`,

    fields: `
      select trim(c.table_schema) || '.' || trim(c.table_name) as "relation", trim(c.column_name) as "field",
        lower(trim(c.data_type)) || case c.is_nullable when 'Y' then '|null' else '' end as "type"
      from qsys2.syscolumns c where ${inScope('c.table_schema')}
      order by c.table_schema, c.table_name, c.ordinal_position`,

    keys: `
      select trim(k.table_schema) || '.' || trim(k.table_name) as "relation", k.constraint_name as "key",
        trim(k.column_name) as "field", trim(p.table_schema) || '.' || trim(p.table_name) as "target",
        trim(p.column_name) as "target_field"
      from qsys2.syscst c
      join qsys2.syskeycst k on k.constraint_schema = c.constraint_schema and k.constraint_name = c.constraint_name
      left join qsys2.sysrefcst r
        on r.constraint_schema = c.constraint_schema and r.constraint_name = c.constraint_name
      left join qsys2.syskeycst p on p.constraint_schema = r.unique_constraint_schema
        and p.constraint_name = r.unique_constraint_name and p.ordinal_position = k.ordinal_position
      where c.constraint_type in ('PRIMARY KEY', 'FOREIGN KEY') and ${inScope('k.table_schema')}
      order by k.table_schema, k.table_name, k.constraint_name, k.ordinal_position`
  };
}
