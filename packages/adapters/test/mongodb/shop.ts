import { DuckDBInstance } from '@duckdb/node-api';
import type { Document } from 'mongodb';
import { SAMPLE } from '../sample.ts';
import type { Data } from './server.ts';

/** The sample shop as one would keep it in documents: an order holds what was bought. */
export async function createShop(): Promise<Data[string]> {
  const database = await (await DuckDBInstance.create(':memory:')).connect();
  for (const statement of SAMPLE) await database.run(statement);
  const read = async (sql: string): Promise<Document[]> =>
    (await database.runAndReadAll(sql)).getRowObjectsJS();
  return {
    customers: await read('select id as _id, name, city, country from customers'),
    products: await read('select id as _id, name, category, price::double as price from products'),
    orders: await read(
      `select o.id::int as _id, customer_id, struct_pack(name := p.name, category := p.category) as product, ordered_at,
         total::double as total, paid
       from orders o left join products p on p.id = product_id order by o.id`
    )
  };
}
