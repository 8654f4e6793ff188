import { Client } from 'pg';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import type { Id } from '../documents.ts';
import { createServices, type Services } from '../index.ts';
import { openDesktop } from './scriptedDesktop.ts';
import { holds, isNone, isRefusal } from './testing/grading.ts';

// What people ask the sample database in their first minutes, in their own words, and SQL that gives the right answer.
// Null where a plain word on what was not understood is all that rules can give.

/** Cancelled orders brought nothing in. */
const revenue = (rest: string, select = '') => `
  select ${select} sum(o.total) from orders o join customers c on c.id = o.customer_id
  left join employees e on e.id = o.employee_id where o.status <> 'cancelled' and ${rest}`;
const sold = (rest: string, select = '') => `
  select ${select} sum(i.quantity * i.unit_price) from order_items i join products p on p.id = i.product_id
  join orders o on o.id = i.order_id where o.status <> 'cancelled' and ${rest}`;
const year = (number: number, column = 'o.ordered_at') => `extract(year from ${column}) = ${number}`;
const orders = (rest = 'true') => `select count(*) from orders o where ${rest}`;
const customers = (rest = 'true') => `select count(*) from customers where ${rest}`;
const BEST = 'group by 1 order by 2 desc limit 1';
const best = (column: string, rest = 'true') => `${revenue(rest, `${column},`)} ${BEST}`;

const GROWTH = `select after, before, round(100 * (after - before) / before) from
  (${revenue(year(2025))}) a (after), (${revenue(year(2024))}) b (before)`;
const BEST_MONTH = best(`to_char(o.ordered_at, 'YYYY-MM')`);
const BEST_MONTH_2025 = best(`to_char(o.ordered_at, 'YYYY-MM')`, year(2025));
const BEST_CUSTOMER = best('c.name');
const BEST_COUNTRY = best('c.country');
const BEST_PRODUCT = `${sold('true', 'p.name,')} ${BEST}`;
const BEST_SELLER = best('e.name', 'e.id is not null');
const BIGGEST_ORDER = `select total, id from orders where status <> 'cancelled' order by 1 desc limit 1`;
const ON_SALE = 'select count(*) from products where not discontinued';
const DEAREST = 'select name, price from products order by price desc limit 3';
const CHEAPEST = 'select name, price from products order by price limit 3';
const BEST_PAID = 'select name, salary from employees order by salary desc limit 1';
const AVERAGE_ORDER = `select avg(total) from orders where status <> 'cancelled'`;
const AVERAGE_ORDER_BY_COUNTRY =
  `select c.country, avg(o.total) from orders o join customers c on c.id = o.customer_id
  where o.status <> 'cancelled' ${BEST}`.replace('group', ' group');
const PAY_BY_TEAM = `select team, avg(salary) from employees ${BEST}`;
const NEWEST_ORDERS = 'select id, total from orders order by ordered_at desc limit 5';
const OVER_2000 = 'select count(*), max(total) from orders where total > 2000';
const BY_CITY = `select city, count(*) from customers ${BEST}`;
const BY_COUNTRY = `select country, count(*) from customers ${BEST}`;
const BY_STATUS = `select status, count(*) from orders ${BEST}`;
const BY_WEEK = `select to_char(ordered_at, 'IYYY-"W"IW'), count(*) from orders
  where ordered_at >= '2025-12-01' ${BEST}`;
const SHARE = `select round(100.0 * count(*) filter (where status = 'cancelled') / count(*), 1),
  count(*) filter (where status = 'cancelled'), count(*) from orders`;
const SILENT = `select count(*) from customers where id not in (select customer_id from orders where ordered_at >= '2025-07-15')`;
const DISCONTINUED = 'select count(*), min(name), max(name) from products where discontinued';
const TABLES = `select table_name from information_schema.tables where table_schema = 'public'`;

const ENGLISH: [string, string | null][] = [
  ['How many customers do we have?', customers()],
  ['How many orders did we get last month?', orders(`to_char(ordered_at, 'YYYY-MM') = '2025-12'`)],
  ['Top 5 customers by revenue', BEST_CUSTOMER],
  ['What was our revenue last year?', revenue(year(2025))],
  ['Show me revenue by month', BEST_MONTH],
  ['Which products sell best?', BEST_PRODUCT],
  ['What are our top 10 products?', BEST_PRODUCT],
  ['How many orders are pending?', orders(`status = 'pending'`)],
  ['revenue by country', BEST_COUNTRY],
  ['revenue by country last year', best('c.country', year(2025))],
  ['Who is our best customer?', BEST_CUSTOMER],
  ['What were our biggest orders?', BIGGEST_ORDER],
  ['What is the most expensive product?', DEAREST],
  ['Compare the revenue of 2024 and 2025', GROWTH],
  ['average order value', AVERAGE_ORDER],
  ['How many customers are from Germany?', customers(`country = 'Germany'`)],
  ['Which country brings in the most revenue?', BEST_COUNTRY],
  ['How much did we sell in 2025?', revenue(year(2025))],
  ['What was our best month?', BEST_MONTH],
  ['list all products', 'select count(*), min(name) from products'],
  ['Show me the latest orders', NEWEST_ORDERS],
  ['How many employees work here?', 'select count(*) from employees'],
  ["What's the average salary?", 'select avg(salary) from employees'],
  ['Average salary per team', PAY_BY_TEAM],
  ['Who is the highest paid employee?', BEST_PAID],
  ['Sales by category', `${sold('true', 'p.category,')} ${BEST}`],
  ['How many orders were cancelled in 2025?', orders(`status = 'cancelled' and ${year(2025)}`)],
  ['How many orders were returned?', orders(`status = 'returned'`)],
  ['top 3 countries by revenue', BEST_COUNTRY],
  [
    'best customers by orders',
    `select c.name, count(*) from orders o join customers c on c.id = customer_id ${BEST}`
  ],
  ['Revenue this year vs last year', GROWTH],
  ['How many new customers did we get in 2025?', customers(year(2025, 'signed_up_on'))],
  ['Which city has the most customers?', BY_CITY],
  ['Orders by status', BY_STATUS],
  ['Total revenue from hotels', revenue(`c.segment = 'Hotel'`)],
  ['Revenue in France in 2024', revenue(`c.country = 'France' and ${year(2024)}`)],
  ['How many orders came in through the web?', orders(`channel = 'web'`)],
  ['Which sales rep sold the most?', BEST_SELLER],
  ['How many products do we sell?', ON_SALE],
  [
    'What tea do we sell?',
    `select count(*), min(name) from products where category = 'Tea' and not discontinued`
  ],
  ['cheapest products', CHEAPEST],
  ['How much coffee did we sell last year?', sold(`p.category = 'Coffee' and ${year(2025)}`)],
  ['Orders over 2000', OVER_2000],
  ["Which customers haven't ordered in the last 6 months?", SILENT],
  ['What is our profit margin?', null],
  ['How is business going?', GROWTH],
  ['Show me a chart of revenue by month', BEST_MONTH],
  ['What data do you have?', TABLES],
  ['how many orders per week in december 2025', BY_WEEK],
  ['Did we grow compared to last year?', GROWTH],
  ['Which products are discontinued?', DISCONTINUED],
  ['revenue by quarter 2025', best(`to_char(o.ordered_at, 'YYYY-"Q"Q')`, year(2025))],
  ['Who are our customers in Paris?', `select count(*), min(name) from customers where city = 'Paris'`],
  ["what's the average order value by country", AVERAGE_ORDER_BY_COUNTRY],
  [
    'How many orders did we have in the first quarter of 2025?',
    orders(`to_char(ordered_at, 'YYYYQ') = '20251'`)
  ],
  ['Revenue per customer segment', best('c.segment')],
  [
    'Largest order in 2024',
    `select total, id from orders o where status <> 'cancelled' and ${year(2024)} order by 1 desc limit 1`
  ],
  ['What percentage of orders gets cancelled?', SHARE],
  ['customers by country', BY_COUNTRY],
  [
    'How many orders does Harbour Hotel have?',
    orders(`customer_id = (select id from customers where name = 'Harbour Hotel')`)
  ]
];

const ARABIC: [string, string | null][] = [
  ['كم عدد العملاء؟', customers()],
  ['كم طلب عندنا؟', orders()],
  ['أفضل 5 عملاء حسب الإيرادات', BEST_CUSTOMER],
  ['ما إيرادات العام الماضي؟', revenue(year(2025))],
  ['الإيرادات حسب الشهر', BEST_MONTH],
  ['ما هي المنتجات الأكثر مبيعًا؟', BEST_PRODUCT],
  ['من هم أفضل عملائنا؟', BEST_CUSTOMER],
  ['كم طلبًا قيد الانتظار؟', orders(`status = 'pending'`)],
  ['المبيعات حسب البلد', BEST_COUNTRY],
  ['كم بلغت مبيعاتنا في 2025؟', revenue(year(2025))],
  ['ما أغلى منتج لدينا؟', DEAREST],
  ['أرخص المنتجات', CHEAPEST],
  ['قارن إيرادات 2024 و2025', GROWTH],
  ['ما متوسط قيمة الطلب؟', AVERAGE_ORDER],
  ['كم عميلًا لدينا في الأردن؟', customers(`country = 'Jordan'`)],
  ['أي بلد يحقق أعلى إيرادات؟', BEST_COUNTRY],
  ['اعرض آخر الطلبات', NEWEST_ORDERS],
  ['كم عدد الموظفين؟', 'select count(*) from employees'],
  ['ما متوسط الرواتب؟', 'select avg(salary) from employees'],
  ['متوسط الراتب لكل فريق', PAY_BY_TEAM],
  ['من أعلى الموظفين راتبًا؟', BEST_PAID],
  ['المبيعات حسب الفئة', `${sold('true', 'p.category,')} ${BEST}`],
  ['كم عدد الطلبات الملغاة في 2025؟', orders(`status = 'cancelled' and ${year(2025)}`)],
  ['كم طلبًا تم إرجاعه؟', orders(`status = 'returned'`)],
  ['أكبر الطلبات', BIGGEST_ORDER],
  [
    'أكثر العملاء طلبًا',
    `select c.name, count(*) from orders o join customers c on c.id = customer_id ${BEST}`
  ],
  ['كم عميلًا جديدًا انضم إلينا في 2025؟', customers(year(2025, 'signed_up_on'))],
  ['أي مدينة فيها أكبر عدد من العملاء؟', BY_CITY],
  ['الطلبات حسب الحالة', BY_STATUS],
  ['إيرادات الفنادق', revenue(`c.segment = 'Hotel'`)],
  ['إيرادات مصر في 2024', revenue(`c.country = 'Egypt' and ${year(2024)}`)],
  ['ما هي المنتجات المتوفرة؟', ON_SALE],
  ['كم منتجًا نبيع؟', ON_SALE],
  ['ما أنواع الشاي لدينا؟', `select count(*), min(name) from products where category = 'Tea'`],
  ['كم طلبًا وصلنا الشهر الماضي؟', orders(`to_char(ordered_at, 'YYYY-MM') = '2025-12'`)],
  ['الإيرادات الشهرية لعام 2025', BEST_MONTH_2025],
  ['أفضل 3 دول من حيث المبيعات', BEST_COUNTRY],
  ['من أفضل بائع لدينا؟', BEST_SELLER],
  ['ما هو أفضل شهر في المبيعات؟', BEST_MONTH],
  ['هل زادت المبيعات مقارنة بالعام الماضي؟', GROWTH],
  ['الإيرادات حسب الربع في 2025', best(`to_char(o.ordered_at, 'YYYY-"Q"Q')`, year(2025))],
  ['من هم عملاؤنا في دبي؟', `select count(*) from customers where city = 'Dubai'`],
  ['ما نسبة الطلبات الملغاة؟', SHARE],
  ['كم ربحنا العام الماضي؟', null],
  ['اعرض رسمًا بيانيًا للإيرادات حسب الشهر', BEST_MONTH],
  ['الإيرادات حسب الشهر كرسم بياني', BEST_MONTH],
  ['ما البيانات المتوفرة؟', TABLES],
  ['الطلبات التي تزيد عن 2000', OVER_2000],
  ['عدد الطلبات لكل أسبوع في ديسمبر 2025', BY_WEEK],
  ['متوسط قيمة الطلب حسب البلد', AVERAGE_ORDER_BY_COUNTRY],
  [
    'أكبر طلب في 2024',
    `select total, id from orders o where status <> 'cancelled' and ${year(2024)} order by 1 desc limit 1`
  ],
  ['عدد العملاء حسب البلد', BY_COUNTRY],
  ['كم عدد الطلبات في الربع الأول من 2025؟', orders(`to_char(ordered_at, 'YYYYQ') = '20251'`)],
  ['كم بعنا من القهوة في 2025؟', sold(`p.category = 'Coffee' and ${year(2025)}`)],
  ['العملاء الذين لم يطلبوا منذ ستة أشهر', SILENT],
  ['ما المنتجات المتوقفة؟', DISCONTINUED],
  ['كم طلبًا جاء عبر الموقع؟', orders(`channel = 'web'`)],
  [
    'المبيعات اليومية في الأسبوع الماضي',
    best(`to_char(o.ordered_at, 'YYYY-MM-DD')`, `o.ordered_at >= '2025-12-29'`)
  ],
  ['أعلى 10 منتجات من حيث الإيرادات', BEST_PRODUCT],
  ['كيف حال المبيعات هذا العام؟', GROWTH],
  ['من هو مدير المبيعات؟', null]
];

const LEAST_TEA = `${sold(`p.category = 'Tea' and ${year(2025)}`, 'p.name,')} ${BEST.replace('desc', 'asc')}`;
const WORST_GERMAN = best('c.name', `c.country = 'Germany'`).replace('desc', 'asc');

const PIECES = `select sum(i.quantity) from order_items i join products p on p.id = i.product_id
  join orders o on o.id = i.order_id where p.name = 'Espresso Cup' and o.status <> 'cancelled'`;

/** Where a figure is easily had, and easily wrong. */
const TRICKY: [string, string | null][] = [
  ['من معنا الآن', null],
  ['top product in each category', null],
  ['top customers by city', null],
  ['average order value for tea', null],
  ['revenue by country and year', null],
  ['revenue from new customers', null],
  ['revenue of our oldest customers', null],
  ['How does our revenue compare to 2024?', null],
  ['revenue growth in 2025', GROWTH],
  [
    'Did orders grow in 2025?',
    `select after, before, round(100.0 * (after - before) / before) from (${orders(year(2025))}) a (after), (${orders(year(2024))}) b (before)`
  ],
  ['How many mugs did we sell?', PIECES.replace('Espresso Cup', 'Stoneware Mug')],
  ['revenu by contry', BEST_COUNTRY],
  ['Where do most of our customers come from?', BY_COUNTRY],
  ['who works in sales?', `select count(*), min(name) from employees where team = 'Sales'`],
  [
    'compare Germany and France in 2025',
    best('c.country', `c.country in ('Germany', 'France') and ${year(2025)}`)
  ],
  ['revenue from customers in Germany', revenue(`c.country = 'Germany'`)],
  ['how many orders between january and march 2025', orders(`to_char(ordered_at, 'YYYYQ') = '20251'`)],
  ['how many orders did we ship in december 2025?', orders(`to_char(shipped_at, 'YYYY-MM') = '2025-12'`)],
  ['how many orders have not been shipped', orders(`shipped_at is null and status <> 'cancelled'`)],
  [
    'How many customers bought coffee in 2025?',
    `select count(distinct customer_id) from orders o join order_items i on i.order_id = o.id
     join products p on p.id = i.product_id where category = 'Coffee' and ${year(2025)}`
  ],
  ['How many sales did we have last month?', orders(`to_char(ordered_at, 'YYYY-MM') = '2025-12'`)],
  ['orders without employee', orders('employee_id is null')],
  ['May I see the revenue?', revenue('true')],
  ['orders on 24 December 2025', orders(`ordered_at::date = '2025-12-24'`)],
  ['كم طلب في 24 ديسمبر 2025', orders(`ordered_at::date = '2025-12-24'`)],
  ['revenue between 1 and 15 december 2025', null],
  ['revenue after 2024', revenue(`ordered_at >= '2025-01-01'`)],
  ['الإيرادات حتى مارس 2024', revenue(`ordered_at < '2024-04-01'`)],
  ['how many orders above 1,500.50', orders('total > 1500.5')],
  ['orders with more than 3 items', null],
  ['worst selling tea last year', LEAST_TEA],
  ['worst customers in Germany', WORST_GERMAN],
  ['who sold the least in 2025', null],
  ['phone number of our best customer', null],
  ['top 10 customers with their country', null],
  ['cheapest coffee', `select name, price from products where category = 'Coffee' order by price limit 3`],
  ['average revenue per month', null],
  ['how many different products were ordered in 2025', null],
  [
    'how many products did Harbour Hotel buy',
    `select count(distinct product_id) from order_items i join orders o on o.id = i.order_id
     join customers c on c.id = o.customer_id where c.name = 'Harbour Hotel'`
  ],
  ['how many espresso cups did we sell', PIECES],
  ['total cost', null],
  ['كم مقهى لدينا في مصر', customers(`segment = 'Café' and country = 'Egypt'`)],
  ['highest salary per team', null],
  ['orders of at least 1000', null],
  ['how much did revenue increase from 2024 to 2025', GROWTH],
  ['revenue of December compared to last year', null],
  ['older customers', null],
  // The data ends in December, though nobody was hired for long.
  ['how many employees were hired this month', 'select 0'],
  ['revenue per hotel', null],
  ['is Lantern Café our best customer', null],
  ['revenue growth by country', best('c.country', year(2025))],
  [
    'percentage of cancelled orders in Germany',
    `select round(100.0 * count(*) filter (where status = 'cancelled') / count(*), 1),
     count(*) filter (where status = 'cancelled'), count(*)
     from orders o join customers c on c.id = o.customer_id where country = 'Germany'`
  ],
  ['المنتجات الأرخص من 10', 'select count(*), min(price) from products where price < 10'],
  ['إيرادات العملاء في مصر', revenue(`c.country = 'Egypt'`)]
];

let services: Services;
let desktop: Awaited<ReturnType<typeof openDesktop>>;
let database: Client;
let asker: Id;
const start = Date.now();

beforeAll(async () => {
  // Two weeks after the last order.
  const clock = () => Date.parse('2026-01-15') + Date.now() - start;
  services = createServices({ ports: { web: 0, agent: 0, extracts: 0, data: 0 }, clock });
  services.switches.agent.fullSpeed = true;
  await services.start();
  asker = services.store.list('users')[0]._id;
  desktop = await openDesktop(services, asker);
  database = new Client({ connectionString: services.sampleDatabaseUri! });
  await database.connect();
});
afterAll(async () => {
  await database.end();
  desktop.socket.close();
  await services.stop();
});

async function ask(question: string): Promise<string> {
  const { _id: connectionListId, organizationId } = services.store.list('connectionLists')[0];
  const conversation = { userId: asker, organizationId, connectionListId };
  const { _id: conversationId } = services.store.insert('conversations', conversation);
  await desktop.ask(conversationId, question);
  const rows = services.store.list('conversationMessages', (row) => row.conversationId === conversationId);
  return rows.at(-1)!.content.replace(/\\(.)/g, '$1');
}

describe.each([
  ['English', ENGLISH],
  ['Arabic', ARABIC],
  ['a tricky way', TRICKY]
])('newcomers in %s', (_, questions) => {
  it.each(questions)('%s', async (question, sql) => {
    const answer = await ask(question);
    if (!sql) return expect(isRefusal(answer), answer).toBe(true);
    const figures = [...answer.matchAll(/\*\*(.+?)\*\*/g)].map(([, figure]) => figure);
    const { rows } = await database.query({ text: sql, rowMode: 'array' });
    if (isNone(answer)) return expect(rows.flat().map(Number)).toEqual(rows.flat().map(() => 0));
    for (const cell of rows.flat()) expect(holds(answer, cell), `${cell} in: ${answer}`).toBe(true);
    // Nothing stands out that the database doesn't say.
    for (const figure of figures)
      expect(
        rows.flat().some((cell) => holds(figure, cell)),
        `${figure} from: ${rows}`
      ).toBe(true);
  });
});
