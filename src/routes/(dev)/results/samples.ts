import type { ToolResult } from './toolResult';
import { analyses } from './analyses';
import { charts } from './charts';

const json = (value: unknown) => JSON.stringify(value);
const pick = <Value>(list: readonly Value[], n: number) => list[n % list.length];

const CITIES = ['Lisbon', 'Trondheim', 'الإسكندرية', 'Kraków', 'São Paulo', '京都'];
const STATES = ['paid', 'shipped', 'refunded', 'pending'];

const orders = (count: number) =>
  Array.from({ length: count }, (_, n) => ({
    order_id: 48_210 + n,
    customer: `Customer ${(n * 37) % 812}`,
    city: pick(CITIES, n * 5),
    status: pick(STATES, n * 7),
    total: Math.round(((n * 7919) % 90_000) + 995) / 100,
    is_gift: n % 9 === 0,
    ordered_at: `2026-0${1 + (n % 9)}-${10 + (n % 18)}T08:${10 + (n % 49)}:00Z`,
    note: n % 11 === 3 ? 'Leave it with the neighbour, ring twice' : null,
    address: { street: `Harbour Road ${n % 120}`, floor: n % 5 }
  }));

const read = (sql: string, records: object[], rest: object = {}): ToolResult => ({
  toolName: 'read',
  queryText: json({ connectionId: 'k57a', operation: 'query', sql, limit: 1000 }),
  text: json({
    provider: 'postgres',
    database: 'company',
    operation: 'query',
    records,
    returned: records.length,
    hasMore: false,
    limit: 1000,
    durationMs: 342,
    ...rest
  })
});

const ORDERS_SQL = `select o.id as order_id, c.name as customer, c.city, o.status, o.total, o.is_gift, o.ordered_at, o.note, o.address
from orders o join customers c on c.id = o.customer_id
where o.ordered_at >= '2026-01-01' and o.status <> 'cancelled' order by o.ordered_at desc limit 1000`;

const tables = ['customers', 'orders', 'order_items', 'products', 'suppliers'];

export const samples: Record<string, ToolResult> = {
  ...charts,
  catalogue: {
    toolName: 'get_database_info',
    queryText: json({ connectionId: 'k57a' }),
    text: json({
      provider: 'postgres',
      databases: [
        {
          name: 'company',
          collections: tables.map((name, n) => ({
            name,
            kind: 'table',
            estimatedCount: 1200 * (n + 1),
            schema: {
              fields: [
                { name: 'id', types: ['bigint'] },
                { name: 'name', types: ['text', 'null'] }
              ],
              primaryKey: ['id']
            }
          }))
        }
      ],
      durationMs: 21
    })
  },
  rows: read(ORDERS_SQL, orders(1000), { hasMore: true }),
  few: read(
    'select region, sum(net_amount) as revenue from orders group by region order by 2 desc',
    [
      { region: 'North', revenue: 231_900 },
      { region: 'West', revenue: 172_300.5 },
      { region: 'South', revenue: 98_010 }
    ],
    { durationMs: 1840 }
  ),
  count: read("select count(*) as orders from orders where status = 'pending'", [{ orders: 412 }], {
    durationMs: 9
  }),
  failed: {
    ...read('select region, sum(net_amont) from orders group by region', []),
    text: json({
      error:
        'read_failed: column "net_amont" does not exist. Perhaps you meant to reference the column "orders.net_amount".',
      durationMs: 12
    })
  },
  mongo: {
    toolName: 'read',
    queryText: json({
      operation: 'find',
      collection: 'events',
      filter: { kind: 'signup', at: { $gte: '2026-05-01' } },
      projection: { _id: 0, kind: 1 },
      sort: { at: -1 },
      limit: 20
    }),
    text: json({
      provider: 'mongodb',
      database: 'analytics',
      documents: [
        { kind: 'signup', at: '2026-05-04' },
        { kind: 'signup', at: '2026-05-03' }
      ],
      durationMs: 55
    })
  },
  empty: read("select * from orders where status = 'lost'", []),
  python: {
    toolName: 'run_code',
    queryText: json({
      code: "import pandas as pd\n\ndf = load('months')\n# the busy season\ndf.groupby('month').revenue.sum()"
    }),
    text: json({
      ok: true,
      exitCode: 0,
      stderr: '',
      outputs: [],
      result: { best: 'November' },
      durationMs: 640
    })
  },
  extract: {
    toolName: 'extract',
    queryText: json({ operation: 'query', sql: 'select * from orders' }),
    text: json({
      provider: 'postgres',
      database: 'company',
      extractId: 'j97c',
      columns: [{ key: 'id', type: 'integer' }],
      rowCount: 1_204_331,
      sizeBytes: 88_120_431,
      durationMs: 14_200
    })
  },
  plain: { toolName: 'record_relationship', text: 'Noted: orders.customer_id refers to customers.id.' },
  broken: { toolName: 'read', text: '{"records":[{"region":"North","sum":231900},{"regi' },
  hostile: {
    toolName: 'constructor',
    queryText: '{"__proto__":{"polluted":true}}',
    text: '{"rows":[{"__proto__":"<img src=x onerror=alert(1)>","constructor":"<b>bold</b>","":1}],"durationMs":-3}'
  },
  unnamed: { text: '' },
  ...analyses
};
