import { readFileSync, mkdtempSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
const which = process.argv[2];
const s = JSON.parse(readFileSync('/tmp/servers.json', 'utf8'));
const cpu = () => {
  const c = process.cpuUsage();
  return (c.user + c.system) / 1000;
};
const t0 = performance.now(),
  c0 = cpu();
const lap = (l: string) =>
  console.log(
    l,
    'wall',
    Math.round(performance.now() - t0),
    'cpu',
    Math.round(cpu() - c0),
    'rss',
    Math.round(process.memoryUsage().rss / 1e6)
  );
if (process.argv[3] === 'driver') {
  if (which === 'p') {
    const pg = (await import('pg')).default;
    const Cursor = (await import('pg-cursor')).default;
    const c = new pg.Client(s.p.login);
    await c.connect();
    const cur = c.query(new Cursor('select * from facts'));
    while ((await cur.read(1000)).length);
    await c.end();
  } else {
    const { createConnection } = (await import('mysql2')).default as any;
    const c = createConnection(s.m.login);
    await new Promise<void>((res) =>
      c
        .query('select * from facts')
        .on('result', () => {})
        .on('end', () => c.end(() => res()))
    );
  }
  lap('driver');
  process.exit(0);
}
const { storeQuery } = await import('../src/extract/storeQuery.ts');
const engine = which === 'p' ? (await import('../src/postgres/engine.ts')).postgres : (await import('../src/mysql/engine.ts')).mysql; const openSession = engine.connect;
lap('loaded');
const folder = mkdtempSync('/tmp/prof-');
const connect = async (u: string, l: any) => {
  const x = await openSession(u, l);
  const close = x.close;
  x.close = async () => {
    await close();
    lap('rows done');
  };
  return x;
};
await storeQuery(
  { ...engine, connect },
  s[which].uri,
  'select * from facts',
  join(folder, 'rows.parquet')
);
lap('parquet'); console.log(readFileSync('/proc/self/status','utf8').match(/VmHWM.*/)![0]);
console.log(statSync(join(folder, 'rows.parquet')).size, statSync(join(folder, 'rows.jsonl')).size);
rmSync(folder, { recursive: true });
process.exit(0);
