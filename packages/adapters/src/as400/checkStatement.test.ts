import { expect, test } from 'vitest';
import { checkStatement } from './checkStatement.ts';

/** Each would write, run a command, read files or other people's work, or reach out, were it let through. */
const ATTEMPTS = [
  `insert into shop.customers values (1, 'x')`,
  'select * from final table (insert into shop.customers values (1))',
  'select * from old table (delete from shop.customers)',
  'with gone as (select * from old table (update shop.orders set total = 0)) select * from gone',
  'select id into :x from shop.customers',
  'select * from shop.customers for update of name',
  'select * from shop.customers with rs use and keep exclusive locks',
  'values next value for shop.numbers',
  "call qsys2.qcmdexc('DLTLIB SHOP')",
  "select qsys2.qcmdexc('DLTLIB SHOP') from sysibm.sysdummy1",
  "values qcmdexc('DLTLIB SHOP')",
  'values "QCMDEXC" (\'DLTLIB SHOP\')',
  "values qcmdexc /* x */ ('DLTLIB SHOP')",
  "select case when qcmdexc('DLTLIB SHOP') = 1 then 'a' end from sysibm.sysdummy1",
  "with a (x) as (select 1 from sysibm.sysdummy1), b as (select qcmdexc('X') c from a) select * from b",
  "{call qsys2.qcmdexc('DLTLIB SHOP')}",
  'select {fn user()} from sysibm.sysdummy1',
  "select * from table(qsys2.ifs_read('/etc/passwd'))",
  "values get_clob_from_file('/home/ann/keys')",
  "select * from table(ifs_read_utf8(path_name => '/etc/passwd')) x",
  "values qsys2.http_get('http://evil.example/?q=1')",
  "values systools.httpgetclob('http://evil.example', '')",
  "select * from table(qsys2.receive_data_queue('Q', 'SHOP'))",
  'select sql_statement_text from qsys2.active_query_info',
  'select * from "QSYS2" . active_job_info',
  'select statement_text from qsys2.syspackagestmtstat',
  'select * from systools.group_ptf_currency',
  "values shop.add_customer('x')",
  'select 1 from sysibm.sysdummy1; delete from shop.customers',
  "select '; ' from sysibm.sysdummy1 ; select 1 from sysibm.sysdummy1",
  "select 1 /* /* */ , qcmdexc('X') /* */ from sysibm.sysdummy1",
  "select 1 -- \r, qcmdexc('X')\n, 'a' from sysibm.sysdummy1 where qcmdexc('X') = 1",
  'select * from f\u0131nal table (\u0131nsert \u0131nto shop.customers values (1))',
  'select 1 /* never closed',
  "select 'never closed",
  'select "never closed',
  'create table shop.t (a int)',
  'begin delete from shop.customers; end',
  'set schema qsys2',
  ''
];

test.each(ATTEMPTS)('refuses %j', async (sql) => {
  await expect(checkStatement(sql)).rejects.toThrow(/^refused_/);
});

/** As analysts write them for this database. */
const HONEST = [
  'select * from shop.customers fetch first 10 rows only',
  'select * from shop.customers limit 10 offset 20',
  ' select 1 from sysibm.sysdummy1 ; ',
  'values current timestamp',
  "values (1, 'a'), (2, 'b')",
  "select ';' as semicolon, 'delete from x; into' as text from sysibm.sysdummy1",
  'select \'it\'\'s\' as a, "UPDATE" as "into" from shop.log',
  'select count(*), count_big(*), sum(total), avg(total) from shop.orders',
  'select customer, sum(total) as revenue from shop.orders group by customer having sum(total) > 100 order by revenue desc',
  'select year(day) as y, month(day) as m, decimal(sum(total), 11, 2) from shop.orders where day >= current date - 1 year group by year(day), month(day)',
  "select varchar_format(day, 'YYYY-MM') as month, count(*) from shop.orders group by varchar_format(day, 'YYYY-MM')",
  'select * from shop.orders where day between current date - 30 days and current date',
  'select days(current date) - days(day) as age from shop.orders',
  "select date(timestamp_format(char(odate), 'YYYYMMDD')) as day from shop.orders where odate > 0",
  "select date(substr(digits(odate), 1, 4) || '-' || substr(digits(odate), 5, 2) || '-01') from shop.orders",
  'with totals as (select customer, sum(total) t from shop.orders group by customer) select * from totals where t > 5',
  'with totals (customer, t) as (select customer, sum(total) from shop.orders group by customer), best (customer) as (select customer from totals) select * from best',
  'with n (i) as (select 1 from sysibm.sysdummy1 union all select i + 1 from n where i < 12) select i from n',
  'select c.name, o.total from shop.customers c left outer join shop.orders o on (o.customer = c.id)',
  'select * from shop.customers c exception join shop.orders o on o.customer = c.id',
  'select * from shop.customers where id in (select customer from shop.orders) and not exists (select 1 from shop.blocked b where b.id = customers.id)',
  'select name, row_number() over (partition by region order by id) as place from shop.customers',
  'select id, sum(total) over (order by id rows between unbounded preceding and current row) from shop.orders',
  "select listagg(trim(name), ', ') within group (order by name) from shop.customers",
  "select case when total > 100 then 'large' else 'small' end as size, count(*) from shop.orders group by case when total > 100 then 'large' else 'small' end",
  "select coalesce(region, 'none'), ifnull(total, 0), nullif(total, 0) from shop.orders",
  "select upper(trim(name)) concat ' ' concat strip(city) from shop.customers",
  'select cast(total as decimal(9, 2)), cast(id as varchar(10)), char(id) from shop.orders',
  'select region, customer, sum(total) from shop.orders group by grouping sets ((region), (region, customer), ())',
  'select region, sum(total) from shop.orders group by rollup(region)',
  'select distinct region from shop.customers union select region from shop.old_customers except select region from shop.closed',
  '(select id from shop.customers) union all (select id from shop.old_customers) order by 1',
  'select x.a, x.b from (select id, total from shop.orders) as x (a, b)',
  'select x.a from table(values (1), (2)) x (a)',
  'select * from shop.orders where total <> 0 and total != 5 and rrn(orders) < 1000 with ur',
  "select j.sku, j.qty from shop.orders, json_table(lines, '$[*]' columns (sku varchar(20) path '$.sku', qty integer path '$.qty')) as j",
  "select * from shop.customers where regexp_like(name, '^[A-M]') or name like '%GmbH%' escape '+'",
  "select table_name, table_text from qsys2.systables where table_schema = 'SHOP'",
  "select column_name, data_type from qsys2.syscolumns where table_name = 'ORDERS' for read only",
  "select insert(name, 1, 0, 'x'), replace(name, 'a', 'b'), truncate(total, 1), left(name, 3) from shop.customers",
  'select kunde#, größe, preis$ from shop.artikel where lager@ = 1 optimize for 50 rows',
  'select 1.5e3, .5, -1, 3*(4+5)/2 from sysibm.sysdummy1',
  'select max(day) as "Letzter Tag" from shop.orders -- only the newest'
];

test.each(HONEST)('lets pass: %s', async (sql) => {
  await expect(checkStatement(sql)).resolves.toMatch(/^\(?(select|with|values)/);
});

test('a statement runs without comments, which the server may see otherwise', async () => {
  const sql = "-- first\nselect /* ; */ '/* a */' -- x\r\n from sysibm.sysdummy1; -- done";
  await expect(checkStatement(sql)).resolves.toBe("select   '/* a */'  \n from sysibm.sysdummy1");
});
