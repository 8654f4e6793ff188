/**
 * A little BigQuery for trying out the application and for measuring, as a process of its own:
 * `node --import tsx packages/adapters/test/bigquery/main.ts` tells how to reach it. Whoever starts it from code gets
 * that as a message, and a table of as many facts as `FACTS` says.
 */
import { SAMPLE } from '../sample.ts';
import { startBigquery } from './server.ts';

// Not to be taken for a process of the application.
process.title = 'bigquery';

const inShop = (statements: string[]) => [
  'create schema shop',
  'set schema = shop',
  ...statements,
  'set schema = main'
];

if (process.send) {
  const facts = `create table facts as select i as id, (i % 1000)::int as shop, 'Customer ' || i as customer,
    md5(i::varchar) as code, (i * 0.37)::decimal(12, 2) as total, timestamptz '2020-01-01' + i * interval 1 minute as at,
    date '2020-01-01' + (i % 2000)::int as day, i % 3 = 0 as paid, struct_pack(n := i, tag := 'a') as extra,
    case when i % 5 > 0 then i / 7.0::double end as score from range(${process.env.FACTS}) t(i)`;
  const { address, config } = await startBigquery(inShop([facts]));
  process.send({ address, uri: config() });
  process.on('disconnect', () => process.exit());
} else {
  const { address, key } = await startBigquery(inShop(SAMPLE), { port: Number(process.argv[2] ?? 0) });
  console.log(
    `Start the application with BIGQUERY_EMULATOR_HOST=${address}, and add a connection with this key:`
  );
  console.log(JSON.stringify(key));
}
