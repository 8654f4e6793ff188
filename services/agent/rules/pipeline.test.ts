import { Aggregator } from 'mingo';
import { expect, it } from 'vitest';
import { readSchema } from '../catalogue.ts';
import { createPipelineWriter } from './pipeline.ts';
import { readQuestion } from './mentions.ts';
import { recognizeValues, type StoredValue } from './storedValues.ts';
import type { Statement } from './statement.ts';
import { understand } from './understanding/understand.ts';

const day = (text: string) => new Date(`${text}T12:00:00Z`);
const SHOP: Record<string, Record<string, unknown>[]> = {
  customers: [
    { _id: 1, name: 'Ada', country: 'Egypt' },
    { _id: 2, name: 'Bo', country: 'Norway' },
    { _id: 3, name: 'Cy', country: 'Norway' }
  ],
  orders: [
    { _id: 1, customer_id: 1, status: 'paid', ordered_at: day('2024-11-02'), total: 10 },
    { _id: 2, customer_id: 2, status: 'paid', ordered_at: day('2025-02-03'), total: 30 },
    { _id: 3, customer_id: 1, status: 'cancelled', ordered_at: day('2025-02-04'), total: 500 },
    { _id: 4, customer_id: 2, status: 'open', ordered_at: day('2025-05-05'), total: 5 }
  ]
};
const TYPES: Record<string, string> = { object: 'date' };
const schema = readSchema({
  provider: 'mongodb',
  databases: [
    {
      name: 'shop',
      collections: Object.entries(SHOP).map(([name, [document]]) => ({
        name,
        schema: {
          fields: Object.entries(document).map(([field, value]) => ({
            name: field,
            types: [TYPES[typeof value] ?? typeof value]
          }))
        }
      }))
    }
  ]
});
const writer = createPipelineWriter(schema);

function run({ query, limit }: Statement): object[] {
  const { database, collection, pipeline } = query as {
    database: string;
    collection: string;
    pipeline: object[];
  };
  expect(database).toBe('shop');
  const collectionResolver = (name: string) => SHOP[name];
  return new Aggregator(pipeline as any[], { collectionResolver }).run(SHOP[collection]).slice(0, limit);
}

function ask(question: string): object[] {
  const texts = schema.tables.flatMap((table) =>
    table.columns.filter(({ kind }) => kind === 'text').map((column) => ({ table, column }))
  );
  const stored = run(writer.categories(texts)).map((found: any): StoredValue => ({
    place: texts[found.place],
    value: found.value
  }));
  const mentions = recognizeValues(readQuestion(question, schema, '2026-01-15'), stored);
  const { intent, missing } = understand(mentions, schema, '2026-01-15');
  expect(missing).toEqual([]);
  return run(writer.write(intent!));
}

it.each<[question: string, records: object[]]>([
  ['how many orders are there?', [{ orders: 4 }]],
  [
    'revenue by quarter',
    [
      { quarter: '2025-Q2', revenue: 5 },
      { quarter: '2025-Q1', revenue: 30 },
      { quarter: '2024-Q4', revenue: 10 }
    ]
  ],
  ['top 1 customers', [{ customer: 'Bo', revenue: 35 }]],
  ['revenue by country in 2025', [{ country: 'Norway', revenue: 35 }]],
  ['average revenue in Norway', [{ average_revenue: 17.5 }]],
  ['revenue 2024 vs 2025', [{ year_2024: 10, year_2025: 35 }]],
  ['how many orders over 20?', [{ orders: 2 }]],
  ['what percentage of orders is cancelled?', [{ matching: 1, all_rows: 4, percent: 25 }]],
  ['customers without orders', [{ name: 'Cy', country: 'Norway' }]]
])('%s', (question, records) => expect(ask(question)).toEqual(records));

it('finds the newest moment, and names that are spelled a little differently', () => {
  const {
    tables: [customers, orders]
  } = schema;
  const place = (table: typeof customers, name: string) => ({
    table,
    column: table.columns.find((column) => column.name === name)!
  });
  expect(run(writer.newest(place(orders, 'ordered_at')))).toMatchObject([{ newest: day('2025-05-05') }]);
  expect(run(writer.spelledLike([place(customers, 'name')], ['Ado']))).toEqual([
    { place: 0, value: 'Ada', total: 1 }
  ]);
});
