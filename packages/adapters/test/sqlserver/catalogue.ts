/** What a new database of the server holds: the catalogue as far as it is asked here, and functions that the engine lacks. */
export const NEW_DATABASE = `
  create schema dbo;
  create schema sys;

  create view sys.schemas as
    select schema_name as name, oid::int as schema_id from duckdb_schemas() where database_name = current_database();
  create view sys.tables as
    select table_name as name, table_oid::int as object_id, schema_oid::int as schema_id, estimated_size as size
    from duckdb_tables() where database_name = current_database();
  create view sys.columns as
    select table_oid::int as object_id, column_name as name, column_index::int as column_id
    from duckdb_columns() where database_name = current_database();
  create view sys.partitions as select object_id, 1 as index_id, 1 as partition_number, size as rows from sys.tables;

  create view sys.indexes as
    select table_oid::int as object_id, 1 as index_id, 'PK_' || table_name as name, true as is_primary_key
    from duckdb_constraints() where database_name = current_database() and constraint_type = 'PRIMARY KEY';
  create view sys.index_columns as
    select table_oid::int as object_id, 1 as index_id, unnest(constraint_column_indexes)::int + 1 as column_id,
      unnest(range(1, len(constraint_column_indexes) + 1))::int as key_ordinal
    from duckdb_constraints() where database_name = current_database() and constraint_type = 'PRIMARY KEY';
  create view sys.foreign_keys as
    select constraint_index::int as object_id, 'FK_' || table_name || '_' || constraint_index as name,
      table_oid::int as parent_object_id
    from duckdb_constraints() where database_name = current_database() and constraint_type = 'FOREIGN KEY';
  create view sys.foreign_key_columns as
    select keys.key_id as constraint_object_id, keys.place as constraint_column_id, keys.table_id as parent_object_id,
      keys.column_id as parent_column_id, referenced.object_id as referenced_object_id,
      columns.column_id as referenced_column_id
    from (
      select constraint_index::int as key_id, table_oid::int as table_id, schema_oid::int as schema_id, referenced_table,
        unnest(constraint_column_indexes)::int + 1 as column_id, unnest(referenced_column_names) as referenced_column,
        unnest(range(1, len(constraint_column_indexes) + 1))::int as place
      from duckdb_constraints() where database_name = current_database() and constraint_type = 'FOREIGN KEY'
    ) keys
    join sys.tables referenced on referenced.name = keys.referenced_table and referenced.schema_id = keys.schema_id
    join sys.columns columns on columns.object_id = referenced.object_id and columns.name = keys.referenced_column;

  create view sys.information_schema_tables as
    select current_database() as table_catalog, table_schema, table_name, table_type
    from information_schema.tables where table_catalog = current_database() and table_schema <> 'sys';
  create view sys.information_schema_columns as
    select table_schema, table_name, column_name, ordinal_position, is_nullable,
      case regexp_extract(data_type, '^[A-Z_ ]+')
        when 'VARCHAR' then 'nvarchar' when 'INTEGER' then 'int' when 'BOOLEAN' then 'bit' when 'TIMESTAMP' then 'datetime2'
        when 'DOUBLE' then 'float' when 'BLOB' then 'varbinary' else lower(regexp_extract(data_type, '^[A-Z_ ]+')) end as data_type
    from information_schema.columns where table_catalog = current_database() and table_schema <> 'sys';

  create macro sys.fn_my_permissions(securable, class) as table
    select unnest(getvariable('permissions')) as permission_name;

  use dbo;
  create macro db_name() as current_database();
  create macro server_value(name) as case lower(name) when 'version' then 'SQL Server for tests' when 'servername' then 'TEST' end;
  create macro dateadd(part, number, moment) as moment + (number * case part
    when 'year' then interval 1 year when 'quarter' then interval 3 months when 'month' then interval 1 month
    when 'week' then interval 7 days when 'day' then interval 1 day when 'hour' then interval 1 hour
    when 'minute' then interval 1 minute else interval 1 second end);
  create macro datetrunc(part, moment) as date_trunc(part, moment);
  create macro eomonth(moment) as last_day(moment);
  create macro datefromparts(years, months, days) as make_date(years, months, days);
  create macro iif(condition, yes, no) as case when condition then yes else no end;
  create macro charindex(part, whole) as instr(whole, part);
  create macro stuff(whole, place, size, part) as left(whole, place - 1) || part || substring(whole, place + size);
  create macro replicate(part, times) as repeat(part, times);
  create macro square(number) as number * number;
  create macro newid() as uuid();
`;
