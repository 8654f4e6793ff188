import { startMariadb } from './servers.ts';
import { writeFileSync } from 'node:fs';
import { build } from 'esbuild';
const source = '/work/main/packages/adapters/src';
await build({ entryPoints: { storeQuery: `${source}/extract/storeQuery.ts`, engine: `${source}/mysql/engine.ts`, wp: `${source}/extract/writeParquet.ts` }, outdir: '/work/main/dist/loop-adapters', bundle: true, splitting: true, format: 'esm', platform: 'node', external: ['@duckdb/node-api', 'libpg-query', 'pg-native'], banner: { js: `import { createRequire as requireFrom } from 'node:module'; const require = requireFrom(import.meta.url);` } });
const m = (await startMariadb())!;
await m.run(`create table facts (id bigint primary key, shop int, customer varchar(40), code char(32), total decimal(12, 2),
         at datetime, day date, paid tinyint(1), extra json, score double)`,
      `insert into facts select seq, seq % 1000, concat('Customer ', seq), md5(seq), seq * 0.37,
         date_add('2020-01-01', interval seq minute), date_add('2020-01-01', interval seq % 2000 day), seq % 3 = 0,
         concat('{"n": ', seq, ', "tag": "a"}'), if(seq % 5 > 0, seq / 7, null) from seq_1_to_1000000`);
writeFileSync('/tmp/mserver.json', JSON.stringify({ uri: m.uri, login: m.login, pid: process.pid }));
console.log('ready'); process.on('SIGTERM', async () => { await m.stop(); process.exit(0); }); setInterval(() => {}, 1000);
