import { expect, it } from 'vitest';
import { languageOf, type Language } from '../language.ts';
import { schemaOf } from '../testing/schemaOf.ts';
import { toEnglish } from './arabic/toEnglish.ts';
import { readCodes } from './codes.ts';
import { keepCurrenciesApart } from './currencies.ts';
import { explainFailure } from './failures.ts';
import { moveToData } from './periods.ts';
import { leadBack, leadOn } from './nextQuestions.ts';
import { loosen, readQuestion } from './mentions.ts';
import { partsOfNames, recognizeParts, recognizeValues, type StoredValue } from './storedValues.ts';
import { dateOf } from './conventions/times.ts';
import { findSql } from './pastedSql.ts';
import { createWriter } from './statement.ts';
import { understand } from './understanding/understand.ts';
import { describeRows } from './wording.ts';

const COLUMNS = {
  customers: 'id integer,name text,country text,signed_up_on date',
  products: 'id integer,name text,category text,price numeric,discontinued boolean',
  employees: 'id integer,name text,team text,salary numeric',
  orders:
    'id integer,customer_id integer,employee_id integer,status text,ordered_at timestamptz,total numeric,payment_method text',
  order_items: 'order_id integer,product_id integer,quantity integer,unit_price numeric'
};

const schema = schemaOf(COLUMNS);
const SHOP = schema;
const customers = schema.tables[0];
const country = { table: customers, column: customers.columns[2] };
const products = schema.tables[1];
const orders = schema.tables[3];
const STORED: StoredValue[] = [
  ...['Germany', "Côte d'Ivoire"].map((value) => ({ place: country, value })),
  { place: { table: products, column: products.columns[1] }, value: 'Sencha' },
  { place: { table: orders, column: orders.columns[6] }, value: 'cash' }
];

const read = (question: string) =>
  understand(
    recognizeValues(readQuestion(toEnglish(question).text, schema, '2026-01-15'), STORED),
    schema,
    '2026-01-15'
  );

function write(question: string, type: string): string | undefined {
  const { intent, missing } = read(question);
  expect(missing, question).toEqual([]);
  return intent
    ? (createWriter(type, schema)!.write(intent).query as { sql: string }).sql.replace(/\s+/g, ' ')
    : undefined;
}

it('writes for each database as it wants it', () => {
  expect(write("revenue by quarter in Cote d'Ivoire", 'mysql')).toBe(
    "SELECT concat(year(orders.ordered_at), '-Q', quarter(orders.ordered_at)) AS quarter, sum(orders.total) AS revenue " +
      'FROM shop.orders AS orders JOIN shop.customers AS customers ON customers.id = orders.customer_id ' +
      "WHERE customers.country = 'Côte d''Ivoire' AND left(lower(CAST(orders.status AS CHAR)), 4) NOT IN ('canc', 'void', 'fail', 'boun', 'reve', 'annu', 'aban', 'revo', 'dele', 'waiv', 'refu', 'decl', 'reje') GROUP BY 1 ORDER BY 1 DESC"
  );
  expect(write('top 3 customers', 'postgres')).toBe(
    'SELECT customers.name AS customer, sum(orders.total) AS revenue FROM shop.orders AS orders ' +
      'JOIN shop.customers AS customers ON customers.id = orders.customer_id ' +
      "WHERE left(lower(orders.status::text), 4) NOT IN ('canc', 'void', 'fail', 'boun', 'reve', 'annu', 'aban', 'revo', 'dele', 'waiv', 'refu', 'decl', 'reje') " +
      'GROUP BY customers.name, customers.id ORDER BY 2 DESC LIMIT 3'
  );
  expect(write("top 3 months by revenue in Cote d'Ivoire", 'mssql')).toBe(
    'SELECT TOP (3) convert(varchar(7), orders.ordered_at, 120) AS month, sum(orders.total) AS revenue ' +
      'FROM shop.orders AS orders JOIN shop.customers AS customers ON customers.id = orders.customer_id ' +
      "WHERE customers.country = N'Côte d''Ivoire' AND left(lower(CAST(orders.status AS nvarchar(400))), 4) NOT IN ('canc', 'void', 'fail', 'boun', 'reve', 'annu', 'aban', 'revo', 'dele', 'waiv', 'refu', 'decl', 'reje') GROUP BY convert(varchar(7), orders.ordered_at, 120) ORDER BY 2 DESC"
  );
  expect(write("revenue by quarter in Cote d'Ivoire", 'bigquery')).toBe(
    "SELECT concat(format_date('%Y-Q', CAST(orders.ordered_at AS DATE)), extract(quarter FROM orders.ordered_at)) AS quarter, " +
      'sum(orders.total) AS revenue FROM shop.orders AS orders JOIN shop.customers AS customers ON customers.id = orders.customer_id ' +
      "WHERE customers.country = 'Côte d\\'Ivoire' AND left(lower(CAST(orders.status AS STRING)), 4) NOT IN ('canc', 'void', 'fail', 'boun', 'reve', 'annu', 'aban', 'revo', 'dele', 'waiv', 'refu', 'decl', 'reje') GROUP BY 1 ORDER BY 1 DESC"
  );
});

it.each([
  ['revenue by moon phase', ['by', 'moon', 'phase']],
  ['revenue by country and year', ['year']],
  ['revenue without Germany and tax', ['tax']],
  ['median revenue', ['median']],
  ['how many customers are in the us?', ['USA']],
  ['how many employees work in IT?', ['IT']],
  ['orders not yet paid', ['not', 'yet', 'paid']],
  ['revenue of the first 10 customers', ['revenue', 'first']],
  ['كم ربحنا في 2025؟', ['profit']]
])('%s: says what it can make nothing of', (question, missing) => {
  expect(read(question).missing).toEqual(missing);
});

it.each([
  ['date_of_birth date,registered_at timestamp', 'registered_at'],
  ['booked_at timestamp,scheduled_at timestamp', 'scheduled_at'],
  ['birthdate date,joined_at timestamp', 'joined_at'],
  ['requested_on date,night date', 'night'],
  ['booked_on date,visit_date date', 'visit_date'],
  ['due_on date,completed_on date|null', 'due_on'],
  ['due_on date,paid_on date|null', 'paid_on'],
  ['died_on date', undefined],
  ['insured_until date', undefined],
  ['last_update timestamp', undefined]
])('of %s, %s is the time of a row', (columns, name) =>
  expect(dateOf(schemaOf({ visits: columns }).tables[0])?.name).toBe(name)
);

it.each([
  ['how many countries do we sell to', 'count(DISTINCT customers.country)'],
  ['how many customers ordered in 2025', 'count(DISTINCT customers.id)'],
  ["revenue without Germany and Cote d'Ivoire", "customers.country NOT IN ('Germany', 'Côte d''Ivoire')"],
  ['orders without Germany', 'LEFT JOIN shop.customers'],
  ['how many orders were paid in cash', "WHERE orders.payment_method = 'cash'"],
  ['revenue of products under 10 euros', 'products.price < 10'],
  ['price of Sencha', 'SELECT products.name, products.price'],
  ['customers who ordered at least 3 times', ')) > 2'],
  ['how much of our revenue comes from Germany', 'round(100.0 * sum(CASE WHEN customers.country'],
  ['is May better than April 2025', 'AS "2025-04"'],
  ['most popular products', 'count(*) AS order_items'],
  ['what is our busiest day of the week', "SELECT to_char(orders.ordered_at, 'FMDay') AS weekday"],
  ['which employee earns the most', 'ORDER BY employees.salary DESC'],
  ['top 2 employees by orders', 'count(*) AS orders'],
  ['average salary per team', 'GROUP BY employees.team'],
  ['did we have more orders in April or May 2025', 'AS "2025-05"'],
  ["compare Germany and Cote d'Ivoire", 'GROUP BY customers.country']
])('%s: is the likeliest reading', (question, part) => expect(write(question, 'postgres')).toContain(part));

it.each([
  'who has the most orders',
  'top customers by country',
  'customers with revenue over 1000',
  'average orders per customer',
  'employees in Germany',
  'is Germany our best country',
  'vehicles made by Germany'
])('%s: is told, and not guessed', (question) => {
  const { intent, missing } = read(question);
  expect(intent === null || missing.length > 0).toBe(true);
});

const LIBRARY = schemaOf({
  seasons: 'id integer,name text,starts_on date,ends_on date',
  branches: 'id integer,name text,opened_on date',
  members: 'id integer,full_name text,joined_on date,left_on date|null',
  workshops: 'id integer,title text,season_id integer,branch_id integer,held_on date,cancelled boolean',
  loans:
    'id integer,member_id integer,branch_id integer,lent_on date,due_on date,returned_on date|null,days integer,daily_fee numeric',
  orders: 'id integer,member_id integer,sold_on date',
  tickets: 'order_id integer,workshop_id integer,quantity integer,unit_price numeric,discount_pct numeric'
});
const OFFICE = schemaOf({
  clients: 'id integer,name text',
  employees: 'id integer,name text,start_date date,end_date date|null',
  absences: 'id integer,employee_id integer,first_day date,last_day date',
  bills:
    'id integer,client_id integer,issued_on date,due_date date,net_total numeric,gross_total numeric,status text,is_void boolean'
});
const OLD = schemaOf({
  tbl_cust: 'cust_no integer,cust_nm varchar,cty varchar,ctry_cd char,del_flg char',
  tbl_ord: 'ord_no integer,cust_no integer,ord_dt date,dlv_dt date,ord_sts varchar,amt_net numeric',
  tbl_fuel: 'fuel_no integer,fill_dt date,amt_grs numeric'
});
const NUMBERED = schemaOf({
  tbl_cust: 'cust_no integer,cust_nm varchar,crt_dt date(YYYYMMDD)',
  inv_hd: 'inv_no integer,cust_no integer,inv_dt date(YYYYMMDD),st character',
  inv_ln: 'inv_no integer,ln_no integer,qty integer,prc numeric'
});
const CLUB = schemaOf({
  members: 'id integer,last_name text,birthdate date,joined_at timestamp,deleted_at timestamp',
  trainers: 'id integer,last_name text,hired_on date',
  lessons: 'id integer,member_id integer,trainer_id integer,held_at timestamp,price numeric',
  payments: 'id integer,member_id integer,amount numeric,status text,due_on date,paid_at timestamp|null'
});

const PRINT = schemaOf({
  cust: 'cno integer,cnam varchar,del character',
  ordh: 'ono integer,cno integer,odat date(YYYYMMDD),qty integer',
  ordl: 'ono integer,lno integer,qty integer,prc numeric',
  inv: 'ino integer,ono integer,amt numeric',
  stf: 'sno integer,snam varchar,dpt character'
});
const KEYLESS = schemaOf({
  cust: 'cu_no integer,cu_nm varchar,del_fl character',
  wtkt: 'tk_no integer,tk_dt date,cu_no integer,net_kg integer,amt numeric,del_fl character',
  jobhdr: 'job_no integer,job_dt date',
  jobdtl: 'job_no integer,ln_no integer,descr varchar'
});
const MUSEUM = schemaOf({
  exhibitions: 'id integer,title text,opens_on date,closes_on date',
  ticket_sales:
    'id integer,exhibition_id integer,sold_at timestamp,quantity integer,unit_price numeric,refunded boolean',
  shop_sales: 'id integer,sold_at timestamp,quantity integer',
  artworks: 'id integer,title text,artist_id integer,year_made integer,acquired_on date',
  artists: 'id integer,name text,birth_date date',
  loans: 'id integer,artwork_id integer,borrower text,lent_on date',
  rooms: 'id integer,room_number text,room_type text,seats integer'
});
const BAKERY = schemaOf({
  sales: 'id integer,sold_at timestamp',
  sale_items: 'id integer,sale_id integer,quantity integer,unit_price numeric',
  deliveries: 'id integer,ordered_on date,delivered_on date|null'
});
const SCHOOL = schemaOf({
  students: 'id integer,full_name text,gender text,birth_date date,insurance text|null',
  absences: 'id integer,student_id integer,day date,no_show boolean',
  payments: 'id integer,student_id integer,method text,amount numeric,due_date date,paid_date date|null'
});
const NURSERY = schemaOf({
  customers: 'id integer,name text',
  products: 'id integer,name text,price numeric',
  inventory: 'product_id integer,quantity integer,reorder_level integer',
  orders: 'id integer,customer_id integer,status text,ordered_at date,shipped_at date|null,total numeric',
  returns:
    'id integer,order_id integer,requested_at date,status text,refund_amount numeric,refunded_at date|null'
});
const CHARITY = schemaOf({
  donors: 'id integer,name text',
  donations: 'id integer,donor_id integer,amount numeric,donated_at date',
  registrations: 'id integer,donor_id integer,amount_paid numeric,registered_at date',
  repairs: 'id integer,done_on date,cost numeric'
});
const LINES = schemaOf({
  customers: 'id integer,name text',
  products: 'id integer,name text',
  orders: 'id integer,customer_id integer,ordered_at date',
  order_items: 'order_id integer,product_id integer,quantity integer,unit_price numeric'
});
const KITCHEN = schemaOf({
  menus: 'id integer,name text,price numeric',
  dishes: 'id integer,menu_id integer,name text',
  orders: 'id integer,menu_id integer,ordered_on date,total numeric',
  tenants: 'id integer,name text',
  flats: 'id integer,name text,area_sqm numeric,bedrooms integer',
  stays: 'id integer,flat_id integer,start_date date,end_date date',
  expenses: 'id integer,category text,amount numeric,spent_on date',
  shifts: 'id integer,tenant_id integer,starts_at time,day date,hours integer',
  rent_payments: 'id integer,tenant_id integer,due_date date,amount numeric,paid_on date|null',
  repairs: 'id integer,scheduled_for date|null,reported_at date,kind text'
});
const HOTEL = schemaOf({
  leases: 'id integer,start_date date,end_date date,rent numeric',
  rooms: 'id integer,floor integer',
  guests: 'id integer,full_name text,created_at date',
  stays:
    'id integer,guest_id integer,room_id integer,check_in date,check_out date,status text,total_amount numeric'
});
const FERRY = schemaOf({
  ports: 'id integer,name text',
  routes: 'id integer,origin_port_id integer,destination_port_id integer,distance integer',
  vessels: 'id integer,name text',
  passengers: 'id integer,full_name text,email text,joined_on date',
  pets: 'id integer,passenger_id integer,name text',
  sailings:
    'id integer,vessel_id integer,departs_at timestamp,delay integer,rating integer,temperature numeric',
  bookings:
    'id integer,passenger_id integer,sailing_id integer,booked_on date,total_cents integer,currency text'
});
const DRIVING = schemaOf({
  instructors: 'id integer,full_name text,left_on date|null',
  students: 'id integer,full_name text,instructor_id integer,status StudentDateStatus,registered_at date',
  cars: 'id integer,plate text,purchased_on date',
  car_expenses: 'id integer,car_id integer,amount numeric,spent_on date',
  lessons: 'id integer,name text,starts_at timestamp',
  lesson_bookings: 'id integer,lesson_id integer,student_id integer,price numeric,booked_at timestamp',
  parts_used: 'id integer,car_id integer,used_on date,quantity integer,unit_cost numeric'
});
const LENDING = schemaOf({
  titles: 'id integer,name text',
  copies: 'id integer,title_id integer,acquired_on date',
  loans: 'id integer,copy_id integer,lent_on date,due_on date,returned_on date|null',
  parts: 'id integer,name text,stock integer,cost numeric,price numeric',
  technicians: 'id integer,name text',
  repairs: 'id integer,technician_id integer,done_on date,hours integer'
});
const HARBOUR = schemaOf({
  customers: 'id integer,name text',
  boats: 'id integer,customer_id integer,name text',
  work_orders: 'id integer,boat_id integer,opened_on date,total numeric',
  fuel_sales: 'id integer,boat_id integer,sold_on date,fuel text,amount numeric',
  visitor_stays: 'id integer,boat_name text,length_m numeric,arrival date,departure date',
  employees: 'id integer,name text,hired date,left_service date|null'
});
// Not told by names alone.
for (const step of ['origin_port', 'destination_port']) {
  const [to, from] = FERRY.tables;
  FERRY.references.push({
    from,
    column: `${step}_id`,
    to,
    toColumn: 'id',
    role: step.replace('_', ' '),
    isDeclared: true
  });
}

it.each([
  [
    'list all routes',
    FERRY,
    /origin_port.name AS origin_port.+ AS origin_port ON origin_port.id = routes.origin_port_id/
  ],
  ['how many vessels did we sell in 2025', FERRY, null],
  ['how many pets in 2025', FERRY, null],
  ['bookings over 100', FERRY, /round\(bookings.total_cents \/ 100.0, 2\) AS total.+total_cents > 10000/],
  ['how many sailings in the morning', FERRY, null],
  ['how many passengers did we have in 2025', FERRY, null],
  ['pets of passengers who only booked in 2025', FERRY, null],
  ['bookings in May for June', FERRY, null],
  ['bookings of no more than 5', FERRY, null],
  ['worst delay', FERRY, null],
  ['busiest trainer', CLUB, /count\(\*\) AS lessons .+GROUP BY trainers/],
  ['how much do members still owe us', CLUB, /sum\(payments.amount\) .+paid_at IS NULL/],
  ['lessons this weekend', CLUB, />= '2026-01-17' AND lessons.held_at < '2026-01-19'/],
  ['member lessons in 2025', CLUB, /FROM shop.lessons /],
  ['bookings in 2025 more than 2024', FERRY, null],
  ['sailings without a delay', FERRY, null],
  ['sailings with a delay', FERRY, /WHERE sailings.delay > 0/],
  ['total due in May 2025', CLUB, null],
  [
    'sum of overdue payments',
    CLUB,
    /sum\(payments.amount\) .+due_on < '2026-01-15' AND payments.paid_at IS NULL/
  ],
  ['artworks made in 1900', MUSEUM, null],
  ['who borrowed the most', MUSEUM, null],
  ['smallest payment', CLUB, /WHERE payments.amount > 0 /],
  [
    'weight per customer',
    KEYLESS,
    /sum\(ticket.net_kg\) .+ ON customer.cu_no = ticket.cu_no .+ticket.del_fl/
  ],
  ['lines by job', KEYLESS, /FROM shop.jobdtl .+ ON job.job_no = job_line.job_no/],
  ['top 3 exhibitions by ticket revenue', MUSEUM, /sum\(ticket_sales.quantity \* ticket_sales.unit_price\)/],
  ['how many tickets did we sell in 2025', MUSEUM, /sum\(ticket_sales.quantity\)/],
  ['shop revenue in 2025', MUSEUM, null],
  [
    'which exhibitions are open',
    MUSEUM,
    /opens_on <= '2026-01-15' AND exhibitions.closes_on >= '2026-01-15'/
  ],
  ['most popular room type', MUSEUM, null],
  ['best students', SCHOOL, null],
  ['compare students', SCHOOL, null],
  ['how many passengers came in May 2025', FERRY, null],
  ['كم طالبة لدينا', SCHOOL, null],
  ['من هو أكبر طالب', SCHOOL, /ORDER BY students.birth_date /],
  ['how many days were students absent', SCHOOL, null],
  ['students with insurance', SCHOOL, /WHERE students.insurance IS NOT NULL/],
  ['how many no shows in 2025', SCHOOL, /WHERE absences.no_show /],
  ['payments by method', SCHOOL, /sum\(payments.amount\) .+ WHERE payments.paid_date IS NOT NULL/],
  ['rooms with 20 seats', MUSEUM, /SELECT rooms.room_number, .+ WHERE rooms.seats = 20 /],
  ['revenue in 2025', NURSERY, /sum\(orders.total\)/],
  ['how much did we refund in 2025', NURSERY, /sum\(returns.refund_amount\)(?!.+(refunded_at|'refu'))/],
  ['which orders still have to be shipped', NURSERY, /shipped_at IS NULL .+'canc'/],
  ['who is our biggest donor', CHARITY, /sum\(donations.amount\)/],
  ['what did repairs cost in 2025', CHARITY, /sum\(repairs.cost\)/],
  [
    'how many guests do we have right now',
    HOTEL,
    /count\(DISTINCT guests.id\).+check_in <= '2026-01-15' AND stays.check_out >= '2026-01-16'/
  ],
  ['how many orders right now', NURSERY, null],
  ["who hasn't paid the rent for May 2025", KITCHEN, /paid_on IS NULL .+due_date >= '2025-05-01'/],
  ['how many repairs in 2025', KITCHEN, /repairs.reported_at >= '2025-01-01'/],
  [
    'how many customers ordered in 2024 but not in 2025',
    LINES,
    /NOT EXISTS .+ordered_at >= '2025-01-01'.+AND orders.ordered_at >= '2024-01-01'/
  ],
  ['products never sold in 2025', LINES, /NOT EXISTS .+ JOIN shop.orders .+ordered_at >= '2025-01-01'/],
  ['what percentage of customers ordered', LINES, /CASE WHEN EXISTS/],
  ['average number of orders per customer', LINES, /sum\(1\) \* 1.0 \/ count\(DISTINCT customers.id\)/],
  ['how long do guests stay on average', HOTEL, /check_out::timestamp - stays.check_in/],
  ['what do we spend the most on', KITCHEN, /sum\(expenses.amount\).+GROUP BY expenses.category/],
  ['what do we have to deliver this week', NURSERY, null],
  ['biggest flat', KITCHEN, /ORDER BY flats.area_sqm DESC/],
  ['2 bedroom flats', KITCHEN, /flats.bedrooms = 2/],
  ['total tenant hours in 2025', KITCHEN, /sum\(shifts.hours\).+shifts.day >= '2025-01-01'/],
  ['late payments', KITCHEN, /due_date < '2026-01-15' AND rent_payments.paid_on IS NULL/],
  ['which products do we need to reorder', NURSERY, /inventory.quantity <= inventory.reorder_level/],
  ['how many products are sold out', NURSERY, /count\(\*\).+inventory.quantity = 0/],
  ['who paid late most often', CLUB, /payments.paid_at > payments.due_on.+GROUP BY members/],
  ['gross revenue in 2025', OLD, null],
  ['biggest branch', LIBRARY, null],
  ['how many ratings', FERRY, null],
  [
    'which titles are overdue',
    LENDING,
    /titles.name AS title.+due_on < '2026-01-15' AND loans.returned_on IS NULL/
  ],
  ['how many titles did we lend in 2025', LENDING, /^SELECT count\(\*\).+FROM shop.loans/],
  ['what are the parts in stock worth', LENDING, /sum\(parts.stock \* parts.cost\)/],
  ['which employee did the most repairs', LENDING, /count\(\*\).+GROUP BY technicians/],
  ['average monthly rent', HOTEL, /avg\(leases.rent\)/],
  ['which products do we sell the most', LINES, /GROUP BY products/],
  ['temperature in May 2025', FERRY, /avg\(sailings.temperature\)/],
  ['percentage of cancelled workshops by branch', LIBRARY, null],
  ['workshops not this season', LIBRARY, null],
  ['who is the longest here', FERRY, null],
  ['how many customers', PRINT, /FROM shop.cust .+customer.del.+ NOT IN \('y',/],
  ['orders in 2025', PRINT, /FROM shop.ordh .+"order".odat >= 20250101 AND "order".odat < 20260101/],
  ['how many customers', OLD, /FROM shop.tbl_cust .+del_flg.+ NOT IN \('y',/],
  ['revenue by country', OLD, /ctry_cd AS .+ sum\("order".amt_net\) .+ord_sts.+ NOT IN \('canc',/],
  ['orders delivered in May 2025', OLD, /dlv_dt >= '2025-05-01'/],
  ['how much did we spend on fuel', OLD, /sum\(fuel.amt_grs\)/],
  ['how many members', CLUB, /members.deleted_at IS NULL/],
  ['revenue in 2025', CLUB, /sum\(payments.amount\) .+'fail'/],
  ['revenue by trainer', CLUB, null],
  ['total payments by status in 2025', CLUB, /GROUP BY payments.status/],
  ['customers since 2024', NUMBERED, /to_date\(.+customer.crt_dt END\)::text, 'YYYYMMDD'\) >= '2024-01-01'/],
  ['revenue in 2025', NUMBERED, null],
  ['revenue in 2025', HARBOUR, null],
  ['who leaves today', HARBOUR, null],
  ['how long do visitors stay on average', HARBOUR, /avg\(.+visitor_stays.departure/],
  ['which boat bought the most fuel', HARBOUR, null],
  ['loans due in May', LENDING, /due_on >= '2026-05-01'/],
  ['how many members do we have', LIBRARY, /WHERE members.left_on IS NULL/],
  [
    'how many members joined in 2025',
    LIBRARY,
    /WHERE members.joined_on >= '2025-01-01' AND members.joined_on < '2026-01-01'$/
  ],
  ['which loans are overdue', LIBRARY, /loans.due_on < '2026-01-15' AND loans.returned_on IS NULL/],
  ['which bills are overdue', OFFICE, /due_date < '2026-01-15' AND left\(.+NOT IN \(.+'paid'/],
  ['how many bills were there in 2025', OFFICE, /WHERE bills.issued_on >= '2025-01-01'/],
  ['revenue', OFFICE, /sum\(bills.gross_total\).+bills.is_void/],
  [
    'how many employees do we have',
    OFFICE,
    /employees.end_date IS NULL OR employees.end_date >= '2026-01-15'/
  ],
  ['absences in 2025', OFFICE, /absences.first_day <= '2025-12-31' AND absences.last_day >= '2025-01-01'/],
  [
    'when is the next workshop',
    LIBRARY,
    /NOT workshops.cancelled.+held_on >= '2026-01-15' .*ORDER BY workshops.held_on ASC LIMIT 1/
  ],
  [
    'how many workshops this season',
    LIBRARY,
    /seasons.starts_on <= '2026-01-15' AND seasons.ends_on >= '2026-01-15'/
  ],
  ['how many tickets did we sell in 2025', LIBRARY, /sum\(tickets.quantity\)/],
  ['revenue by workshop', LIBRARY, /unit_price \* \(1 - coalesce\(tickets.discount_pct, 0\) \/ 100.0\)/],
  ['how much did we earn with loans', LIBRARY, /sum\(loans.days \* loans.daily_fee\)/],
  ['number of sales by month', BAKERY, /count\(\*\) AS sales FROM shop.sales /],
  ['كم عدد المبيعات في 2025', BAKERY, /count\(\*\) AS sales FROM shop.sales /],
  ['sales by month', BAKERY, /sum\(sale_items.quantity \* sale_items.unit_price\)/],
  ['how many deliveries havent arrived yet', BAKERY, /WHERE deliveries.delivered_on IS NULL/],
  ['deliveries that arrived in May 2025', BAKERY, /delivered_on >= '2025-05-01'/],
  ['how many sales havent arrived yet', BAKERY, null],
  ['how many shops do we have', LIBRARY, /FROM shop.branches/],
  ['how many shows do we have', SHOP, null],
  ['which products dont we sell anymore', SHOP, /WHERE products.discontinued /],
  ['المنتجات التي لم نعد نبيعها', SHOP, /WHERE products.discontinued /],
  ['products no longer bought', SHOP, null],
  ['members no longer with us', LIBRARY, /WHERE members.left_on IS NOT NULL/],
  ['members no longer at a branch', LIBRARY, null],
  ['who is looking after order 12', SHOP, /employees.name AS employee, .+ WHERE orders.id = 12 /],
  ['who painted order 12', SHOP, null],
  ['which customer placed order 12', SHOP, /customers.name AS customer, .+ WHERE orders.id = 12 /],
  ['order number of Ada', SHOP, null],
  ['which leases run out next month', HOTEL, /WHERE leases.end_date >= '2026-02-01'/],
  [
    'which guest is in room 12',
    HOTEL,
    /guests.full_name AS guest, .+ WHERE stays.check_in <= '2026-01-15' .+ AND rooms.id = 12 /
  ],
  ['who is in room 12', HOTEL, null],
  ['which members havent returned loans yet', LIBRARY, /members.full_name .+returned_on IS NULL/],
  [
    'when is the next loan due',
    LIBRARY,
    /loans.returned_on IS NULL .+due_on >= '2026-01-15' ORDER BY loans.due_on ASC LIMIT 1/
  ],
  [
    'where is the next workshop',
    LIBRARY,
    /branches.name AS branch, .+ ORDER BY workshops.held_on ASC LIMIT 1/
  ],
  ['expired leases', HOTEL, /WHERE leases.end_date < '2026-01-15'/],
  ['when does lease 12 expire', HOTEL, /leases.end_date, .+ WHERE leases.id = 12 ORDER/],
  ['how many cars did we buy in 2025', DRIVING, /cars.purchased_on >= '2025-01-01'/],
  ['how many cars did we sell in 2025', DRIVING, null],
  ['how many students quit in 2025', DRIVING, null],
  ['how many students in 2025', DRIVING, /students.registered_at >= '2025-01-01'/],
  ['revenue by lesson in May 2025', DRIVING, /lessons.starts_at >= '2025-05-01'/],
  ['how much did parts cost in 2025', DRIVING, null],
  ['how many lessons were booked by the student', DRIVING, null],
  ['how many students are here right now', DRIVING, null],
  ['how many donations did we thank for', CHARITY, null],
  ['how many new donors donated in 2025', CHARITY, null],
  ['how many members who joined in 2025 have not borrowed', LIBRARY, null],
  ['revenue without orders', NURSERY, null],
  ['how many rooms have stays', HOTEL, null],
  ['which lesson is booked the least', DRIVING, /count\(\*\) .+ ORDER BY 2 ASC/],
  ['the last 3 sales', BAKERY, /ORDER BY sales.sold_at DESC LIMIT 3/],
  ['average order', LIBRARY, /\/ count\(DISTINCT orders.id\)/]
])('%s: no wrong figure of databases as they are', (question, schema, sql) => {
  const { intent, missing } = understand(
    readQuestion(toEnglish(question).text, schema, '2026-01-15'),
    schema,
    '2026-01-15'
  );
  const understood = missing.length === 0 ? intent : null;
  if (!sql) return expect(understood).toBeNull();
  const { query } = createWriter('postgres', schema)!.write(understood!);
  expect((query as { sql: string }).sql.replace(/\s+/g, ' ')).toMatch(sql);
});

it.each([
  ['revenue in 2025', ['EUR', 'NOK'], { group: { place: { column: { name: 'currency' } } } }],
  ['revenue in 2025', ['EUR'], null],
  ['revenue by month', ['EUR', 'NOK'], { currencies: ['EUR', 'NOK'] }],
  ['bookings over 100', ['EUR', 'NOK'], { currencies: ['EUR', 'NOK'] }],
  ['how many bookings', ['EUR', 'NOK'], null]
])('%s in %j: amounts of several currencies are never one', async (question, held, expected) => {
  const { intent } = understand(
    readQuestion(toEnglish(question).text, FERRY, '2026-01-15'),
    FERRY,
    '2026-01-15'
  );
  const writer = createWriter('postgres', FERRY);
  const read = async () => ({ records: held.map((currency) => ({ currency, bookings: 1 })), hasMore: false });
  const database = { schema: FERRY, writer, read, recognize: async () => [] };
  expect(await keepCurrenciesApart(database, intent!)).toMatchObject(expected ?? intent!);
});

it.each([
  ['how much green tea did we sell', ['Green Tea 100g', 'Tea, green']],
  ['how many croissants did we sell', ['Butter Croissant']],
  ['how many bottles did we sell', []],
  ['croissants', ['Butter Croissant']]
])('%s: names things by a part of their names', (question, values) => {
  const place = { table: products, column: products.columns[1] };
  const names = ['Green Tea 100g', 'Tea, green', 'Black Tea', 'Butter Croissant', 'Bottle Opener'];
  const mentions = readQuestion(question, schema, '2026-01-15');
  const read = recognizeParts(
    mentions,
    partsOfNames(mentions),
    names.map((value) => ({ place, value })),
    schema
  );
  expect(read.flatMap((each) => (each.is === 'value' ? each.found : [])).map(({ value }) => value)).toEqual(
    values
  );
});

it('finds what codes mean by the one kind of them that has all values of a column', async () => {
  const coded = schemaOf({ codes: 'kind text,code text,text text', bottles: 'id integer,color character' });
  const [codes, bottles] = coded.tables;
  codes.primaryKey = ['kind', 'code'];
  const told = [
    { kind: 'COL', code: 'R', text: 'red' },
    { kind: 'COL', code: 'W', text: 'white' },
    { kind: 'REG', code: 'W', text: 'west' }
  ];
  const held = ['R', 'W'].map((value) => ({ place: 0, value }));
  await readCodes(coded, createWriter('postgres', coded)!, async ({ query }) => ({
    records: JSON.stringify(query).includes('DISTINCT') ? held : told,
    hasMore: false
  }));
  expect([...bottles.columns[1].codes!]).toEqual([
    ['R', 'red'],
    ['W', 'white']
  ]);
});

it.each([
  ['products never bought', 'NOT EXISTS (SELECT 1 FROM shop.order_items'],
  ['orders without an employee', 'WHERE orders.employee_id IS NULL']
])('%s: finds what is not there', (question, condition) => {
  expect(write(question, 'postgres')).toContain(condition);
});

it.each([
  ['revenue last year', '2025-01-01', '2026-01-01'],
  ['revenue in the last 2 months', '2025-11-15', '2026-01-16'],
  ['revenue last week', '2026-01-05', '2026-01-12'],
  ['revenue in March', '2025-03-01', '2025-04-01'],
  ['revenue in March this year', '2026-03-01', '2026-04-01'],
  ['revenue from Q2 to Q3 2024', '2024-04-01', '2024-10-01'],
  ['revenue between May 1 and 5 June', '2025-05-01', '2025-06-06'],
  ['growth by month from March to June', '2025-03-01', '2025-07-01'],
  ['إيرادات الربع الثالث 2024', '2024-07-01', '2024-10-01'],
  ['revenue in the second quarter of last year', '2025-04-01', '2025-07-01'],
  ['revenue in the second half of 2024', '2024-07-01', '2025-01-01'],
  ['revenue of the first 2 months of the year', '2026-01-01', '2026-03-01'],
  ['revenue last friday', '2026-01-09', '2026-01-10'],
  ['revenue last december', '2025-12-01', '2026-01-01'],
  ['إيرادات آخر 3 أيام', '2026-01-12', '2026-01-16']
])('%s: from %s to %s', (question, from, to) => {
  expect(read(question)).toMatchObject({ missing: [], intent: { periods: [{ from, to }] } });
});

it.each([
  ['revenue in March', '2025-03-01', '2025-04-01'],
  ['revenue from March to June', '2025-03-01', '2025-07-01'],
  ['revenue since Q4', '2025-10-01', undefined]
])('%s: a year later, of the latest time that the data covers', (question, from, to) => {
  const { intent } = understand(
    readQuestion(toEnglish(question).text, schema, '2027-01-15'),
    schema,
    '2027-01-15'
  );
  const [period] = (intent && moveToData(intent.periods, '2025-12-31')) ?? [];
  expect([period?.from, period?.to]).toEqual([from, to]);
});

it.each<Language>(['en', 'ar'])(
  'knows questions that lead on from a refusal, and from their answers (%s)',
  (language) => {
    for (const schema of [SHOP, OLD, CLUB]) {
      const place = { schema, today: '2026-01-15', language };
      const offered = leadBack(null, [], place);
      expect(offered.length).toBeGreaterThan(1);
      const { intent } = understand(
        readQuestion(toEnglish(offered[0].question).text, schema, place.today),
        schema,
        place.today
      );
      expect(leadOn(intent!, [{ month: '2025-12', figure: 3 }], place).length).toBeGreaterThan(1);
    }
  }
);

it.each<[string, Language]>([
  ['How many orders did متجر الياسمين place?', 'en'],
  ['Revenue of متجر الياسمين للعطور', 'en'],
  [`SELECT id FROM customers WHERE name = 'متجر الياسمين'`, 'en'],
  ['كم عدد orders في December؟', 'ar'],
  ['قارن revenue و profit حسب العميل', 'ar'],
  ['اعرض name email city من customers', 'ar']
])('%s: is answered in the language of the question (%s)', (question, language) =>
  expect(languageOf(question)).toBe(language)
);

it.each([
  ['-- Revenue of the year\n/* by month */\nselect 1', '-- Revenue of the year\n/* by month */\nselect 1'],
  ['Please run this:\n```sql\nselect 1\n```\nThanks!', 'select 1'],
  ['(select 1) union (select 2)', '(select 1) union (select 2)'],
  ['with a as (select 1) select * from a', 'with a as (select 1) select * from a'],
  ['delete from orders', 'delete from orders'],
  ['select the best customers, please?', undefined],
  ['Select all customers from Germany', undefined],
  ['with taxes, how much did we sell', undefined],
  ['show me a table of customers', undefined],
  ['update me on the orders', undefined]
])('%s: is SQL or a question', (message, sql) => expect(findSql(message)?.sql).toBe(sql));

it.each([
  [
    'read_failed: refused_non_read_statement:DELETE (after 1ms)',
    /refused, since Halcyr only reads: \*\*DELETE\*\*/
  ],
  ['get_database_info_failed: connect ECONNREFUSED 127.0.0.1:5432 (after 2ms)', /can't be reached/],
  ['read_failed: column "nme" does not exist (after 3ms)', /> column "nme" does not exist$/],
  [
    'read_failed: invalid input syntax for type integer: "Bad ![](http://127.0.0.1:4444/x) <img src=x>" (after 3ms)',
    /"Bad !&#91;\]\(http:\/\/127\.0\.0\.1:4444\/x\) \\<img src=x>"$/
  ]
])('tells %s in plain words', (error, words) => expect(explainFailure(error, 'en')).toMatch(words));

it.each([
  ['https://a.example/b_c?d&e', 'https://a.example/b_c?d&e'],
  ['<a href="https://a.example/b_c">', String.raw`\<a href="https\://a.example/b_c">`],
  ['Ben & Co_1, a_b@c.example', 'Ben & Co_1, a_b@c.example'],
  ['$5 to $10', '$5 to $10'],
  ['$A$ &amp; *b*', String.raw`\$A\$ \&amp; \*b\*`]
])('%s: is told as it stands, whatever it means to markdown', (text, told) =>
  expect(describeRows([{ text }], false, 'en').split('\n').at(-1)).toBe(`| ${told} |`)
);

it('keeps the names that a query gives its columns in Arabic', () => {
  const [, , head] = describeRows([{ الفرق: 1, رقم_الطلب: 2, customer: 3 }], false, 'ar').split('\n');
  expect(head).toBe('| الفرق | رقم الطلب | العميل |');
});

it('shows small figures with their digits, and all of a column at one side', () => {
  const prices = [null, 12.5, 0.0000123, 9e-8, '0.00000000012345678901'].map((price) => ({ price }));
  expect(describeRows(prices, false, 'en').split('\n').slice(3)).toEqual([
    '| ---: |',
    '| – |',
    '| 12.500000 |',
    '| 0.000012 |',
    '| 0.00000009 |',
    '| 0.000000000123 |'
  ]);
});

it.each([
  ['who taught the most', 'lessons'],
  ['the last 5 things that were thrown away', 'waste'],
  ['which groups subscribed in May', 'subscriptions'],
  // Both mean people who belong here, and each is called by its own name.
  ['members who left', 'members'],
  ['users who left', 'users'],
  ['how many lessons came in', 'lessons']
])('%s: is told by %s', (question, table) => {
  const keeping = schemaOf({
    users: 'id integer,email text',
    members: 'id integer,full_name text,left_on date',
    lessons: 'id integer,member_id integer,held_on date',
    waste: 'id integer,thrown_on date,cost numeric',
    subscriptions: 'id integer,member_id integer,starts_on date'
  });
  const found = loosen(readQuestion(question, keeping, '2026-01-15'), keeping);
  expect(found.flatMap((each) => (each.is === 'table' ? each.table.label : []))).toEqual([table]);
});
