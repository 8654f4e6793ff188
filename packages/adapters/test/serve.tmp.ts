import { startPostgres, startMariadb } from './servers.ts';
import { writeFileSync } from 'node:fs';
const [p, m] = await Promise.all([startPostgres(), startMariadb()]);
const src = (await import('node:fs')).readFileSync('/work/main/bench/adapters.ts', 'utf8');
await p.run(
  `create table facts as select i::bigint as id, (i % 1000)::int as shop, 'Customer ' || i as customer,
         md5(i::text) as code, (i * 0.37)::numeric(12, 2) as total, timestamptz '2020-01-01' + i * interval '1 minute' as at,
         date '2020-01-01' + i % 2000 as day, i % 3 = 0 as paid, jsonb_build_object('n', i, 'tag', 'a') as extra,
         case when i % 5 > 0 then i / 7.0::float8 end as score
       from generate_series(1, 1000000) i`,
  'alter table facts add primary key (id)'
);
await m!.run(
  `create table facts (id bigint primary key, shop int, customer varchar(40), code char(32), total decimal(12, 2),
         at datetime, day date, paid tinyint(1), extra json, score double)`,
  `insert into facts select seq, seq % 1000, concat('Customer ', seq), md5(seq), seq * 0.37,
         date_add('2020-01-01', interval seq minute), date_add('2020-01-01', interval seq % 2000 day), seq % 3 = 0,
         concat('{"n": ', seq, ', "tag": "a"}'), if(seq % 5 > 0, seq / 7, null)
       from seq_1_to_1000000`
);
writeFileSync(
  '/tmp/servers.json',
  JSON.stringify({ p: { uri: p.uri, login: p.login }, m: { uri: m!.uri, login: m!.login }, pid: process.pid })
);
console.log('ready');
process.on('SIGTERM', async () => {
  await Promise.all([p.stop(), m!.stop()]);
  process.exit(0);
});
setInterval(() => {}, 1000);
