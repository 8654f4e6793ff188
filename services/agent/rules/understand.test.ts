import { expect, it } from 'vitest';
import { readTables } from '../catalogue.ts';
import { writeStatement } from './statement.ts';
import { understand } from './understand.ts';
import { giveExamples, suggestNext } from './wording.ts';

const COLUMNS = {
  customers: 'id integer,name text,country text,signed_up_on date',
  products: 'id integer,name text,category text,price numeric',
  employees: 'id integer,name text,team text,salary numeric',
  orders: 'id integer,customer_id integer,status text,ordered_at timestamptz,total numeric',
  order_items: 'order_id integer,product_id integer,quantity integer,unit_price numeric'
};

const tables = readTables({
  provider: 'postgres',
  databases: [
    {
      name: 'company',
      collections: Object.entries(COLUMNS).map(([name, columns]) => ({
        name,
        schema: {
          fields: columns.split(',').map((column) => {
            const [field, type] = column.split(' ');
            return { name: field, types: [type] };
          })
        }
      }))
    }
  ]
});

function ask(question: string): string | null {
  const intent = understand(question, tables);
  return (intent && writeStatement(intent, 'postgres')?.sql.replace(/\s+/g, ' ')) ?? null;
}

const perMonth = `SELECT to_char(orders.ordered_at, 'YYYY-MM') AS month, count(*) AS orders FROM orders GROUP BY 1 ORDER BY 1 DESC`;
const topCustomers =
  'SELECT customers.name AS customer, sum(orders.total) AS revenue FROM orders JOIN customers ON customers.id = orders.customer_id GROUP BY customers.name ORDER BY 2 DESC';

it.each([
  ['how many orders per month?', perMonth],
  ['كم عدد الطلبات لكل شهر؟', perMonth],
  ['Top customers', topCustomers],
  ['أفضل العملاء', topCustomers],
  [
    'revenue by category',
    'SELECT products.category AS category, sum(order_items.quantity * order_items.unit_price) AS revenue FROM order_items JOIN products ON products.id = order_items.product_id GROUP BY products.category ORDER BY 2 DESC'
  ],
  [
    'Which country has the most customers?',
    'SELECT customers.country AS country, count(*) AS customers FROM customers GROUP BY customers.country ORDER BY 2 DESC'
  ],
  [
    'what was the revenue in 2025',
    `SELECT sum(orders.total) AS revenue FROM orders WHERE orders.ordered_at >= '2025-01-01' AND orders.ordered_at < '2026-01-01'`
  ],
  [
    'average salary by team',
    'SELECT employees.team AS team, round(avg(employees.salary), 2) AS average_salary FROM employees GROUP BY employees.team ORDER BY 2 DESC'
  ],
  ['latest orders', 'SELECT * FROM orders ORDER BY orders.ordered_at DESC'],
  ['What is the weather like?', null],
  ['orders by moon phase', null]
])('%s', (question, sql) => {
  expect(ask(question)).toBe(sql);
});

it('names the words that it leaves out', () => {
  expect(understand('customers in Germany', tables)?.ignored).toEqual(['germany']);
  expect(understand('best products in 2025', tables)?.ignored).toEqual(['2025']);
  expect(understand('how many orders last year', tables)?.ignored).toEqual(['last', 'year']);
});

it.each(['en', 'ar'] as const)('understands everything that it suggests itself (%s)', (language) => {
  const questions = giveExamples(tables, language);
  for (const question of questions) {
    const intent = understand(question, tables);
    expect(intent, question).toMatchObject({ ignored: [] });
    const next = suggestNext(intent!, [{ month: '2025-12', orders: 3 }], language);
    // One step further each, without going round in circles.
    questions.push(...next.map((each) => each.question).filter((each) => !questions.includes(each)));
  }
  expect(questions.length).toBeGreaterThan(5);
});
