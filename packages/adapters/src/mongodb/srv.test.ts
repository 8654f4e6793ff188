import { expect, test, vi } from 'vitest';
import { preResolveMongoSrv } from './srv.ts';

type Records = { srv?: [name: string, port: number][]; txt?: string[][] };

const SERVERS: [string, number][] = [
  ['a.cluster.example', 1],
  ['b.cluster.example', 2],
  ['c.cluster.example', 3]
];

async function resolve(uri: string, { srv = SERVERS, txt }: Records = {}) {
  const asked: string[] = [];
  const resolved = await preResolveMongoSrv(uri, () => ({
    async resolveSrv(name) {
      asked.push(name);
      return srv.map(([name, port]) => ({ name, port, priority: 0, weight: 0 }));
    },
    async resolveTxt(name) {
      asked.push(name);
      if (txt) return txt;
      throw Object.assign(new Error('no records'), { code: 'ENODATA' });
    },
    cancel() {}
  }));
  return { resolved, asked };
}

const seeds = 'a.cluster.example:1,b.cluster.example:2,c.cluster.example:3';
const ONE: Records['srv'] = [SERVERS[0]];

test.each<[title: string, uri: string, resolved: string, records?: Records]>([
  ['a plain address', 'mongodb://u:p@a,b/db?x=1', 'mongodb://u:p@a,b/db?x=1'],
  ['a plain address with a typed password', 'mongodb://u:p@ss#@a/db', 'mongodb://u:p%40ss%23@a/db'],
  ['a scheme in capitals', 'MongoDB+SRV://x.cluster.example', 'MongoDB+SRV://x.cluster.example'],
  ['nothing but a name', 'mongodb+srv://x.cluster.example', `mongodb://${seeds}?tls=true`],
  [
    'login, database, port and options',
    'mongodb+srv://u:p@ss@x.cluster.example:99/shop?retryWrites=true',
    'mongodb://u:p%40ss@a.cluster.example:1/shop?retryWrites=true&authSource=admin&tls=true',
    { srv: ONE, txt: [['authSo', 'urce=admin']] }
  ],
  [
    'own options count more than those of the record',
    'mongodb+srv://x.cluster.example/?AuthSource=other&SSL=false',
    'mongodb://a.cluster.example:1/?AuthSource=other&SSL=false&replicaSet=rs0',
    { srv: ONE, txt: [['authSource=admin&replicaSet=rs0']] }
  ],
  [
    'fewer servers than there are',
    'mongodb+srv://x.cluster.example/?SRVMAXHOSTS=2&srvServiceName=shop&tls=true',
    'mongodb://a.cluster.example:1,b.cluster.example:2/?tls=true'
  ],
  [
    'no cap, so no conflict',
    'mongodb+srv://x.cluster.example/?srvMaxHosts=0&replicaSet=rs0&tls=true',
    `mongodb://${seeds}/?replicaSet=rs0&tls=true`
  ],
  [
    'servers elsewhere that the address allows',
    'mongodb+srv://x.cluster.example/?srvAllowedHostsSuffix=other.example&tls=true',
    'mongodb://a.other.example:1/?tls=true',
    { srv: [['a.other.example', 1]] }
  ]
])('%s', async (_, uri, resolved, records) => {
  expect((await resolve(uri, records)).resolved).toBe(resolved);
});

test('the service and the host are looked up by the names that the address gives', async () => {
  const { asked } = await resolve('mongodb+srv://x.cluster.example/?srvServiceName=shop');
  expect(asked).toEqual(['_shop._tcp.x.cluster.example', 'x.cluster.example']);
});

test.each<[message: string, records: Records, options?: string]>([
  ['dns_no_srv_records:x.cluster.example', { srv: [] }],
  ['mongodb_srv_too_many_txt_records:x.cluster.example:2', { txt: [['a'], ['b']] }],
  ['mongodb_srv_invalid_txt_option:readPreference', { txt: [['readPreference=secondary']] }],
  ['mongodb_srv_max_hosts_conflict:replicaSet', {}, '?srvMaxHosts=2&replicaSet=rs0'],
  ['mongodb_srv_max_hosts_conflict:loadBalanced', {}, '?srvMaxHosts=2&loadBalanced=true'],
  ['mongodb_srv_foreign_host:thief.example', { srv: [...SERVERS, ['thief.example', 1]] }],
  ['mongodb_srv_foreign_host:a.notcluster.example', { srv: [['a.notcluster.example', 1]] }],
  ['mongodb_srv_foreign_host:cluster.example', { srv: [['cluster.example', 1]] }]
])('%s', async (message, records, options = '') => {
  const { message: told } = await resolve(`mongodb+srv://u:p@x.cluster.example/${options}`, records).catch(
    (error) => error
  );
  expect(told).toBe(message);
});

test('a look-up without an answer is given up, and an unreadable address not repeated', async () => {
  vi.useFakeTimers();
  const silence = () => new Promise<never>(() => {});
  const resolver = { resolveSrv: async () => [], resolveTxt: silence, cancel: vi.fn() };
  const resolving = preResolveMongoSrv('mongodb+srv://x.example', () => resolver);
  const failure = expect(resolving).rejects.toThrow(/^dns_txt_timeout:x\.example$/);
  await vi.advanceTimersByTimeAsync(5000);
  await failure;
  expect(resolver.cancel).toHaveBeenCalledOnce();
  vi.useRealTimers();
  const unreadable = await preResolveMongoSrv('mongodb+srv://u:secret@x:port').catch((error) => error);
  expect(JSON.stringify({ ...unreadable, message: unreadable.message })).not.toContain('secret');
});
