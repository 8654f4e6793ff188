import type { CatalogueQueries } from '../sql/catalogue.ts';

/** Names keep their case: a database may be set to tell "tables" from "TABLES", in its catalogue too. */
const OWN = `TABLE_SCHEMA NOT IN ('sys', 'INFORMATION_SCHEMA')`;

/**
 * Each table is named with its schema. Row counts come from \`sys.partitions\`, which every login may read; heaps and
 * clustered indexes (0 and 1) hold each row once.
 */
export const catalogue: CatalogueQueries = {
  relations: `
    SELECT CONCAT(t.TABLE_SCHEMA, '.', t.TABLE_NAME) AS relation,
      CASE t.TABLE_TYPE WHEN 'VIEW' THEN 'view' ELSE 'table' END AS kind, counted.estimate
    FROM INFORMATION_SCHEMA.TABLES t
    LEFT JOIN (
      SELECT s.name AS table_schema, st.name AS table_name, CAST(SUM(p.rows) AS bigint) AS estimate
      FROM sys.partitions p
      JOIN sys.tables st ON st.object_id = p.object_id
      JOIN sys.schemas s ON s.schema_id = st.schema_id
      WHERE p.index_id IN (0, 1) GROUP BY s.name, st.name
    ) counted ON counted.table_schema = t.TABLE_SCHEMA AND counted.table_name = t.TABLE_NAME
    WHERE t.${OWN} ORDER BY t.TABLE_SCHEMA, t.TABLE_NAME`,

  fields: `
    SELECT CONCAT(c.TABLE_SCHEMA, '.', c.TABLE_NAME) AS relation, c.COLUMN_NAME AS field,
      CONCAT(c.DATA_TYPE, CASE c.IS_NULLABLE WHEN 'YES' THEN '|null' ELSE '' END) AS type
    FROM INFORMATION_SCHEMA.COLUMNS c WHERE c.${OWN}
    ORDER BY c.TABLE_SCHEMA, c.TABLE_NAME, c.ORDINAL_POSITION`,

  keys: `
    SELECT CONCAT(s.name, '.', t.name) AS relation, i.name AS [key], c.name AS field,
      NULL AS target, NULL AS target_field, ic.key_ordinal AS place
    FROM sys.indexes i
    JOIN sys.index_columns ic ON ic.object_id = i.object_id AND ic.index_id = i.index_id
    JOIN sys.columns c ON c.object_id = ic.object_id AND c.column_id = ic.column_id
    JOIN sys.tables t ON t.object_id = i.object_id
    JOIN sys.schemas s ON s.schema_id = t.schema_id
    WHERE i.is_primary_key = 1
    UNION ALL
    SELECT CONCAT(s.name, '.', t.name), f.name, c.name, CONCAT(rs.name, '.', rt.name), rc.name, fc.constraint_column_id
    FROM sys.foreign_keys f
    JOIN sys.foreign_key_columns fc ON fc.constraint_object_id = f.object_id
    JOIN sys.columns c ON c.object_id = fc.parent_object_id AND c.column_id = fc.parent_column_id
    JOIN sys.columns rc ON rc.object_id = fc.referenced_object_id AND rc.column_id = fc.referenced_column_id
    JOIN sys.tables t ON t.object_id = fc.parent_object_id
    JOIN sys.schemas s ON s.schema_id = t.schema_id
    JOIN sys.tables rt ON rt.object_id = fc.referenced_object_id
    JOIN sys.schemas rs ON rs.schema_id = rt.schema_id
    ORDER BY relation, [key], place`
};
