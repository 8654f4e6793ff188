import type { CatalogueQueries } from '../sql/catalogue.ts';

/** What the user may read. Partitions are left out; their table stands for all of them. */
const RELATIONS = `pg_class c join pg_namespace n on n.oid = c.relnamespace
  and c.relkind in ('r', 'p', 'f', 'v', 'm') and not c.relispartition
  and n.nspname !~ '^pg_' and n.nspname <> 'information_schema'
  and has_schema_privilege(n.oid, 'usage') and has_any_column_privilege(c.oid, 'select')`;

const NAME = `n.nspname || '.' || c.relname`;

/**
 * A table that was never analysed has no estimate (-1), but the server counts what is written to it. None counted
 * needn't mean empty: it may be a foreign table, or the counting began anew after an upgrade.
 */
const ESTIMATE = `sum(case when p.reltuples > 0 then p.reltuples
  else coalesce(nullif(pg_stat_get_live_tuples(p.oid), 0), nullif(p.reltuples, -1)) end)`;

/** The parts that hold rows. `pg_partition_tree` is no help: servers before version 12 don't have it. */
const PARTS_ESTIMATE = `with recursive part(id) as (
    select c.oid union all select i.inhrelid from part join pg_inherits i on i.inhparent = part.id)
  select ${ESTIMATE} from part join pg_class p on p.oid = part.id and p.relkind <> 'p'`;

export const catalogue: CatalogueQueries = {
  relations: `
    select ${NAME} as relation,
      case c.relkind when 'v' then 'view' when 'm' then 'materialized_view' else 'table' end as kind,
      case c.relkind
        when 'v' then null
        when 'p' then (${PARTS_ESTIMATE})
        else (select ${ESTIMATE} from pg_class p where p.oid = c.oid)
      end::bigint as estimate
    from ${RELATIONS} order by n.nspname, c.relname`,

  fields: `
    select ${NAME} as relation, a.attname as field,
      format_type(a.atttypid, null) || case when a.attnotnull then '' else '|null' end as type
    from ${RELATIONS} join pg_attribute a on a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped
      and has_column_privilege(c.oid, a.attnum, 'select')
    order by n.nspname, c.relname, a.attnum`,

  keys: `
    select ${NAME} as relation, k.conname as key, a.attname as field,
      tn.nspname || '.' || tc.relname as target, ta.attname as target_field
    from ${RELATIONS} join pg_constraint k on k.conrelid = c.oid and k.contype in ('p', 'f')
    cross join unnest(k.conkey, k.confkey) with ordinality u(num, target_num, place)
    join pg_attribute a on a.attrelid = c.oid and a.attnum = u.num
    left join pg_class tc on tc.oid = k.confrelid
    left join pg_namespace tn on tn.oid = tc.relnamespace
    left join pg_attribute ta on ta.attrelid = tc.oid and ta.attnum = u.target_num
    order by n.nspname, c.relname, k.conname, u.place`
};
