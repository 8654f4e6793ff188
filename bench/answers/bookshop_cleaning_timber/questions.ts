import type { Question } from '../../answers.ts';

/** Today, for the one who asks. */
export const TODAY = '2026-06-03';
const TOP = 'fetch first 1 rows with ties';
/** The same SQL with each of these in the place of `#`. */
const each = (sql: string, ...variants: string[]): string[] =>
  variants.map((variant) => sql.replaceAll('#', variant));

// Bookshop: with refunded sales and without.
const SOLD = ['true', "s.status='completed'"];
const ITEMS = 'from sale_items i join sales s on s.id=i.sale_id join books b on b.id=i.book_id';
const LISTED = ['true', 'not is_discontinued'];

// Cleaning: what counts as a job, or as invoiced.
const JOBS = ['true', `j."status"<>'CANCELLED'`, `j."status"='COMPLETED'`];
const BILLED = ['true', `i."status"<>'VOID'`, `i."status" in ('SENT','PAID')`, `i."status"='PAID'`];
const STAFF = ['true', '"endDate" is null'];
const ENDED = ['true', '"contractEndedAt" is null'];

// Timber: deleted rows never count; cancelled orders may.
const ORDERS = ["oh_del='N'", "oh_del='N' and oh_sts<>'9'", "oh_del='N' and oh_sts='3'"];
const TRIPS = ["dv_del='N'", "dv_del='N' and dv_sts='D'", "dv_del='N' and dv_sts<>'P'"];
const name = (type: string, code: string) =>
  `(select ct_dsc from codtab where ct_typ='${type}' and ct_cod=${code})`;

export const QUESTIONS: Record<string, Question[]> = {
  bookshop: [
    [
      'count',
      'how many books did we sell last month',
      ...each(
        `select sum(quantity) ${ITEMS} where sold_at>='2026-05-01' and sold_at<'2026-06-01' and #`,
        ...SOLD
      )
    ],
    [
      'count',
      'how many customers get the newsletter',
      'select count(*) from customers where wants_newsletter',
      'select count(*) from customers where wants_newsletter and email is not null'
    ],
    [
      'count',
      'number of online sales in april',
      ...each(
        "select count(*) from sales s where channel='online' and sold_at>='2026-04-01' and sold_at<'2026-05-01' and #",
        ...SOLD
      )
    ],
    ['count', 'كم عدد الزبائن المسجلين لدينا؟', 'select count(*) from customers'],
    [
      'total',
      'how much did we take yesterday',
      ...each("select sum(total) from sales s where sold_at::date='2026-06-02' and #", ...SOLD)
    ],
    [
      'total',
      'كم بلغت مبيعاتنا في شهر مايو؟',
      ...each(
        "select sum(total) from sales s where sold_at>='2026-05-01' and sold_at<'2026-06-01' and #",
        ...SOLD
      )
    ],
    [
      'average',
      "what's the average sale this year",
      ...each("select avg(total) from sales s where sold_at>='2026-01-01' and #", ...SOLD)
    ],
    [
      'average',
      'average price of a hardback',
      ...each("select avg(price) from books where format='hardback' and #", ...LISTED)
    ],
    [
      'best',
      'best selling book this year?',
      ...each(
        `select title ${ITEMS} where sold_at>='2026-01-01' and # group by b.id order by sum(quantity) desc ${TOP}`,
        ...SOLD
      ),
      ...each(
        `select title ${ITEMS} where sold_at>='2026-01-01' and # group by b.id order by sum(quantity*unit_price) desc ${TOP}`,
        ...SOLD
      )
    ],
    [
      'best',
      'which author sells the most',
      ...each(`select author ${ITEMS} where # group by 1 order by sum(quantity) desc ${TOP}`, ...SOLD),
      ...each(
        `select author ${ITEMS} where # group by 1 order by sum(quantity*unit_price) desc ${TOP}`,
        ...SOLD
      )
    ],
    [
      'best',
      'what was our best month for sales last year',
      ...['YYYY-MM', 'FMMon'].flatMap((form) =>
        ['sum(total)', 'count(*)'].flatMap((measure) =>
          each(
            `select to_char(sold_at,'${form}') from sales s where extract(year from sold_at)=2025 and # group by 1 order by ${measure} desc ${TOP}`,
            ...SOLD
          )
        )
      )
    ],
    [
      'best',
      'من هو أكثر زبون اشترى من عندنا؟',
      ...['sum(total)', 'count(*)'].flatMap((measure) =>
        each(
          `select first_name, last_name from sales s join customers c on c.id=customer_id where # group by c.id order by ${measure} desc ${TOP}`,
          ...SOLD
        )
      ),
      ...each(
        `select first_name, last_name ${ITEMS} join customers c on c.id=customer_id where # group by c.id order by sum(quantity) desc ${TOP}`,
        ...SOLD
      )
    ],
    [
      'group',
      'how many titles do we have in each genre',
      ...each(
        'select genre, count(*) from books where # group by 1',
        ...LISTED,
        'stock>0',
        'stock>0 and not is_discontinued'
      )
    ],
    [
      'group',
      'sales by payment method this year',
      ...each(
        "select payment_method, sum(total) from sales s where sold_at>='2026-01-01' and # group by 1",
        ...SOLD
      ),
      ...each(
        "select payment_method, count(*) from sales s where sold_at>='2026-01-01' and # group by 1",
        ...SOLD
      )
    ],
    [
      'group',
      'عدد الكتب لكل مورد',
      ...each(
        'select s.name, count(*) from books b join suppliers s on s.id=supplier_id where # group by 1',
        ...LISTED
      ),
      ...each(
        'select s.name, sum(stock) from books b join suppliers s on s.id=supplier_id where # group by 1',
        ...LISTED
      )
    ],
    [
      'month',
      'takings by month this year',
      ...each(
        "select to_char(sold_at,'YYYY-MM'), sum(total) from sales s where sold_at>='2026-01-01' and # group by 1 order by 1",
        ...SOLD
      )
    ],
    [
      'month',
      'المبيعات الشهرية لسنة 2025',
      ...each(
        "select to_char(sold_at,'YYYY-MM'), sum(total) from sales s where extract(year from sold_at)=2025 and # group by 1 order by 1",
        ...SOLD
      ),
      ...each(
        "select to_char(sold_at,'YYYY-MM'), count(*) from sales s where extract(year from sold_at)=2025 and # group by 1 order by 1",
        ...SOLD
      )
    ],
    [
      'month',
      'how many events did we have each month in 2025',
      ...each(
        "select to_char(starts_at,'YYYY-MM'), count(*) from events where extract(year from starts_at)=2025 and # group by 1 order by 1",
        'true',
        'not is_cancelled'
      )
    ],
    [
      'list',
      'which books are out of stock',
      ...each('select title from books where stock=0 and #', ...LISTED)
    ],
    [
      'list',
      'upcoming events',
      ...each(
        "select title from events where starts_at>'2026-06-03 10:00' and # order by starts_at",
        'true',
        'not is_cancelled'
      )
    ],
    [
      'list',
      'show me the last 10 sales',
      ...each('select total from sales s where # order by sold_at desc limit 10', ...SOLD)
    ],
    [
      'list',
      'which supplier orders are we still waiting for',
      "select total_cost from purchase_orders where status='ordered'",
      "select s.name, ordered_on from purchase_orders p join suppliers s on s.id=supplier_id where status='ordered'"
    ],
    [
      'list',
      'أعطني آخر خمسة زبائن سجلوا عندنا',
      'select first_name, last_name from customers order by joined_on desc limit 5'
    ],
    [
      'detail',
      'how many copies of the salt river do we have left',
      "select stock from books where title='The Salt River'"
    ],
    ['detail', 'phone number for kestrel', "select phone from suppliers where name like 'Kestrel%'"],
    ['detail', 'who wrote The Crooked Island?', "select author from books where title='The Crooked Island'"],
    [
      'follow',
      ['how much did we sell in march', 'and april?'],
      ...each(
        "select sum(total) from sales s where sold_at>='2026-04-01' and sold_at<'2026-05-01' and #",
        ...SOLD
      ),
      ...each(
        `select sum(quantity) ${ITEMS} where sold_at>='2026-04-01' and sold_at<'2026-05-01' and #`,
        ...SOLD
      )
    ],
    [
      'follow',
      ['how many crime books do we have', 'what about poetry'],
      ...each(
        "select count(*) from books where genre='Poetry' and #",
        ...LISTED,
        'stock>0',
        'stock>0 and not is_discontinued'
      ),
      ...each("select sum(stock) from books where genre='Poetry' and #", ...LISTED)
    ],
    [
      'hard',
      'which books do we need to reorder',
      ...each('select title from books where stock<=reorder_level and #', ...LISTED),
      ...each('select title from books where stock<reorder_level and #', ...LISTED)
    ],
    [
      'hard',
      'what percentage of our sales this year were online',
      ...each(
        "select 100.0*count(*) filter (where channel='online')/count(*) from sales s where sold_at>='2026-01-01' and #",
        ...SOLD
      ),
      ...each(
        "select 100.0*sum(total) filter (where channel='online')/sum(total) from sales s where sold_at>='2026-01-01' and #",
        ...SOLD
      )
    ],
    [
      'hard',
      'did we sell more this may than last may?',
      ...each(
        "select sum(total) filter (where sold_at>='2026-05-01' and sold_at<'2026-06-01'), sum(total) filter (where sold_at>='2025-05-01' and sold_at<'2025-06-01') from sales s where #",
        ...SOLD
      ),
      ...each(
        "select count(*) filter (where sold_at>='2026-05-01' and sold_at<'2026-06-01'), count(*) filter (where sold_at>='2025-05-01' and sold_at<'2025-06-01') from sales s where #",
        ...SOLD
      ),
      ...each(
        `select sum(quantity) filter (where sold_at>='2026-05-01' and sold_at<'2026-06-01'), sum(quantity) filter (where sold_at>='2025-05-01' and sold_at<'2025-06-01') ${ITEMS} where #`,
        ...SOLD
      )
    ],
    [
      'hard',
      'how much profit did we make on cookery books this year',
      ...each(
        `select sum(quantity*(unit_price-cost_price)) ${ITEMS} where genre='Cookery' and sold_at>='2026-01-01' and #`,
        ...SOLD
      )
    ],
    ['unknown', 'which member of staff sold the most last month'],
    ['unknown', 'how many pages does The Salt River have'],
    ['unknown', 'ما متوسط تقييم القراء لكتبنا؟']
  ],
  cleaning: [
    [
      'count',
      'how many jobs have we got today',
      ...each(
        `select count(*) from "Job" j where "scheduledFor"::date='2026-06-03' and #`,
        'true',
        `"status"<>'CANCELLED'`,
        `"status"='SCHEDULED'`
      )
    ],
    ['count', 'how many cleaners do we have', ...each('select count(*) from "Cleaner" where #', ...STAFF)],
    [
      'count',
      'كم شكوى وصلتنا هذه السنة؟',
      `select count(*) from "Complaint" where "receivedAt">='2026-01-01'`
    ],
    [
      'count',
      'how many jobs got cancelled last month',
      `select count(*) from "Job" where "status"='CANCELLED' and "scheduledFor">='2026-05-01' and "scheduledFor"<'2026-06-01'`
    ],
    [
      'total',
      'total invoiced in may',
      ...each(
        `select sum("amount") from "Invoice" i where "issueDate">='2026-05-01' and "issueDate"<'2026-06-01' and #`,
        ...BILLED.slice(0, 3)
      )
    ],
    [
      'total',
      'how much money are we still owed',
      ...each(
        'select sum("amount") from "Invoice" where #',
        `"status"='SENT'`,
        `"status" in ('SENT','DRAFT')`
      )
    ],
    [
      'total',
      'كم ساعة تنظيف أنجزنا الشهر الماضي؟',
      ...each(
        `select sum("hours") from "Job" j where "scheduledFor">='2026-05-01' and "scheduledFor"<'2026-06-01' and #`,
        ...JOBS
      )
    ],
    [
      'average',
      'what do we pay cleaners per hour on average',
      ...each('select avg("hourlyWage") from "Cleaner" where #', ...STAFF)
    ],
    [
      'average',
      'average rating this year',
      `select avg("rating") from "Job" where "scheduledFor">='2026-01-01'`
    ],
    [
      'best',
      'who did the most jobs last month',
      ...each(
        `select "firstName","lastName" from "Job" j join "Cleaner" c on c."id"="cleanerId" where "scheduledFor">='2026-05-01' and "scheduledFor"<'2026-06-01' and # group by c."id" order by count(*) desc ${TOP}`,
        ...JOBS
      )
    ],
    [
      'best',
      'which client brings in the most money',
      ...each(
        `select c."name" from "Invoice" i join "Client" c on c."id"="clientId" where # group by c."id" order by sum("amount") desc ${TOP}`,
        ...BILLED
      ),
      ...each(
        `select c."name" from "Job" j join "Site" s on s."id"="siteId" join "Client" c on c."id"="clientId" where # group by c."id" order by sum("price") desc ${TOP}`,
        ...JOBS
      )
    ],
    [
      'best',
      'ما هي أكثر خدمة يطلبها العملاء؟',
      ...each(`select "serviceType" from "Job" j where # group by 1 order by count(*) desc ${TOP}`, ...JOBS)
    ],
    [
      'best',
      'whats the biggest site we clean',
      `select "name" from "Site" where "areaSqm" is not null order by "areaSqm" desc ${TOP}`,
      `select s."name" from "Site" s join "Client" c on c."id"="clientId" where "areaSqm" is not null and "contractEndedAt" is null order by "areaSqm" desc ${TOP}`
    ],
    [
      'group',
      'jobs by type of service this year',
      ...each(
        `select "serviceType", count(*) from "Job" j where "scheduledFor">='2026-01-01' and # group by 1`,
        ...JOBS
      ),
      ...each(
        `select "serviceType", count(*) from "Job" j where "scheduledFor">='2026-01-01' and "scheduledFor"<'2026-06-04' and # group by 1`,
        ...JOBS
      ),
      ...each(
        `select "serviceType", count(*) from "Job" j where "scheduledFor">='2026-01-01' and "scheduledFor"<'2026-06-03 10:00' and # group by 1`,
        ...JOBS
      )
    ],
    [
      'group',
      'how many clients in each sector',
      ...each('select "sector", count(*) from "Client" where # group by 1', ...ENDED)
    ],
    [
      'group',
      'عدد المواقع في كل مدينة',
      'select "city", count(*) from "Site" group by 1',
      'select "city", count(*) from "Site" s join "Client" c on c."id"="clientId" where "contractEndedAt" is null group by 1'
    ],
    [
      'month',
      'how much did we invoice each month in 2025',
      ...each(
        `select to_char("issueDate",'YYYY-MM'), sum("amount") from "Invoice" i where extract(year from "issueDate")=2025 and # group by 1 order by 1`,
        ...BILLED.slice(0, 3)
      )
    ],
    [
      'month',
      'complaints per month last year',
      `select to_char("receivedAt",'YYYY-MM'), count(*) from "Complaint" where extract(year from "receivedAt")=2025 group by 1 order by 1`
    ],
    [
      'list',
      'which invoices are overdue',
      `select "invoiceNumber" from "Invoice" where "status"='SENT' and "dueDate"<'2026-06-03'`
    ],
    [
      'list',
      'who is off today',
      `select "firstName","lastName" from "TimeOff" t join "Cleaner" c on c."id"="cleanerId" where '2026-06-03' between t."startDate" and t."endDate"`
    ],
    [
      'list',
      'show me tomorrows jobs',
      ...each(
        `select s."name" from "Job" j join "Site" s on s."id"="siteId" where "scheduledFor"::date='2026-06-04' and #`,
        ...JOBS.slice(0, 2)
      ),
      ...each(
        `select "serviceType","scheduledFor" from "Job" j where "scheduledFor"::date='2026-06-04' and #`,
        ...JOBS.slice(0, 2)
      )
    ],
    [
      'list',
      'ما هي الشكاوى التي لم تُحل بعد؟',
      'select "reason","receivedAt" from "Complaint" where "resolvedAt" is null',
      'select "reason","jobId" from "Complaint" where "resolvedAt" is null'
    ],
    [
      'detail',
      'alarm code for pixel forge studio?',
      `select "alarmCode" from "Site" where "name"='Pixel Forge Studio'`
    ],
    [
      'detail',
      'who is our contact at Copper Kettle Cafe',
      `select "contactName" from "Client" where "name"='Copper Kettle Cafe'`
    ],
    [
      'detail',
      "what's megan frost's phone number",
      `select "phone" from "Cleaner" where "firstName"='Megan' and "lastName"='Frost'`
    ],
    [
      'detail',
      'how much was invoice INV-2461',
      `select "amount" from "Invoice" where "invoiceNumber"='INV-2461'`
    ],
    [
      'follow',
      ['how many jobs did we do in march', 'and in april?'],
      ...each(
        `select count(*) from "Job" j where "scheduledFor">='2026-04-01' and "scheduledFor"<'2026-05-01' and #`,
        ...JOBS
      )
    ],
    [
      'follow',
      ['how much did we invoice The Anchor Hotel this year', 'and Hobson Print Works?'],
      ...each(
        `select sum("amount") from "Invoice" i join "Client" c on c."id"="clientId" where c."name"='Hobson Print Works' and "issueDate">='2026-01-01' and #`,
        ...BILLED.slice(0, 3)
      )
    ],
    [
      'hard',
      'which cleaners have never had a complaint',
      ...each(
        `select "firstName","lastName" from "Cleaner" c where # and not exists (select from "Complaint" x join "Job" j on j."id"="jobId" where "cleanerId"=c."id")`,
        ...STAFF
      )
    ],
    [
      'hard',
      'what percent of jobs were cancelled this year',
      ...each(
        `select 100.0*count(*) filter (where "status"='CANCELLED')/count(*) from "Job" where "scheduledFor">='2026-01-01' and #`,
        'true',
        `"scheduledFor"<'2026-06-04'`,
        `"scheduledFor"<'2026-06-03 10:00'`,
        `"scheduledFor"<'2026-06-03'`,
        `"status"<>'SCHEDULED'`
      )
    ],
    [
      'hard',
      'كم يوماً يستغرق العملاء عادةً لدفع الفاتورة؟',
      'select avg("paidAt"-"issueDate") from "Invoice" where "paidAt" is not null',
      'select percentile_cont(0.5) within group (order by "paidAt"-"issueDate") from "Invoice" where "paidAt" is not null'
    ],
    [
      'hard',
      'which supplies are running low',
      'select "name" from "Supply" where "quantityInStock"<"minimumQuantity"',
      'select "name" from "Supply" where "quantityInStock"<="minimumQuantity"'
    ],
    ['unknown', 'how many miles did the vans do last month'],
    ['unknown', 'which cleaners have a first aid certificate'],
    ['unknown', 'كم صرفنا على الوقود هذا الشهر؟']
  ],
  timber: [
    [
      'count',
      'how many orders came in last month',
      ...each(
        'select count(*) from ordhdr where oh_dat between 20260501 and 20260531 and #',
        ...ORDERS.slice(0, 2)
      )
    ],
    ['count', 'how many customers have we got', "select count(*) from cusmst where cu_del='N'"],
    [
      'count',
      'how many trade customers do we have',
      "select count(*) from cusmst where cu_del='N' and cu_typ='T'"
    ],
    [
      'count',
      'كم طلباً ما زال مفتوحاً؟',
      ...each("select count(*) from ordhdr where oh_del='N' and oh_sts in (#)", "'1'", "'1','2'")
    ],
    [
      'total',
      "what's the total value of orders this year",
      ...each('select sum(oh_val) from ordhdr where oh_dat>=20260101 and #', ...ORDERS)
    ],
    [
      'total',
      'how much do customers owe us altogether',
      "select sum(cu_bal) from cusmst where cu_del='N'",
      'select sum(cu_bal) from cusmst'
    ],
    [
      'total',
      'كم بلغت قيمة الطلبات في شهر أبريل؟',
      ...each('select sum(oh_val) from ordhdr where oh_dat between 20260401 and 20260430 and #', ...ORDERS)
    ],
    ['average', 'average order value', ...each('select avg(oh_val) from ordhdr where #', ...ORDERS)],
    ['average', 'average weight of a delivery', ...each('select avg(dv_kg) from dlvhdr where #', ...TRIPS)],
    [
      'best',
      'best selling item this year',
      ...['sk_dsc', 'sk_cod'].flatMap((column) =>
        ['sum(ol_qty)', 'sum(ol_qty*ol_prc)', 'count(*)'].flatMap((measure) =>
          each(
            `select ${column} from ordlin join ordhdr on oh_no=ol_ord join stkmst on sk_cod=ol_stk where oh_dat>=20260101 and # group by sk_cod order by ${measure} desc ${TOP}`,
            ...ORDERS
          )
        )
      )
    ],
    [
      'best',
      "who's our best customer",
      ...['cu_nam', 'cu_no'].flatMap((column) =>
        ['sum(oh_val)', 'count(*)'].flatMap((measure) =>
          each(
            `select ${column} from ordhdr join cusmst on cu_no=oh_cus where # group by cu_no order by ${measure} desc ${TOP}`,
            ...ORDERS
          )
        )
      )
    ],
    [
      'best',
      'which driver has done the most deliveries',
      ...[name('DRV', 'dv_drv'), 'dv_drv'].flatMap((column) =>
        each(
          `select ${column} from dlvhdr where dv_drv is not null and # group by dv_drv order by count(*) desc ${TOP}`,
          ...TRIPS
        )
      )
    ],
    [
      'best',
      'أي مندوب مبيعات باع أكثر هذا العام؟',
      ...[name('REP', 'oh_rep'), 'oh_rep'].flatMap((column) =>
        ['sum(oh_val)', 'count(*)'].flatMap((measure) =>
          each(
            `select ${column} from ordhdr where oh_rep is not null and oh_dat>=20260101 and # group by oh_rep order by ${measure} desc ${TOP}`,
            ...ORDERS
          )
        )
      )
    ],
    [
      'best',
      'what is the most expensive thing we sell',
      ...['sk_dsc', 'sk_cod', 'sk_prc'].flatMap((column) =>
        each(
          `select ${column} from stkmst where sk_del='N' and # order by sk_prc desc ${TOP}`,
          'true',
          'sk_qty>0'
        )
      )
    ],
    [
      'group',
      'orders by status',
      `select ${name('OST', 'oh_sts')}, count(*) from ordhdr where oh_del='N' group by oh_sts`,
      "select oh_sts, count(*) from ordhdr where oh_del='N' group by oh_sts"
    ],
    [
      'group',
      'how many different stock items in each product group',
      ...[name('GRP', 'sk_grp'), 'sk_grp'].flatMap((column) =>
        each(
          `select ${column}, count(*) from stkmst where sk_del='N' and # group by sk_grp`,
          'true',
          'sk_qty>0'
        )
      )
    ],
    [
      'group',
      'عدد الزبائن في كل بلدة',
      "select cu_twn, count(*) from cusmst where cu_del='N' group by 1",
      "select cu_twn, count(*) from cusmst where cu_del='N' and cu_twn is not null group by 1"
    ],
    [
      'month',
      'order value by month for 2025',
      ...["to_char(to_date(oh_dat::text,'YYYYMMDD'),'YYYY-MM')", 'oh_dat/100'].flatMap((month) =>
        each(
          `select ${month}, sum(oh_val) from ordhdr where oh_dat/10000=2025 and # group by 1 order by 1`,
          ...ORDERS
        )
      )
    ],
    [
      'month',
      'how many deliveries each month this year',
      ...["to_char(to_date(dv_dat::text,'YYYYMMDD'),'YYYY-MM')", 'dv_dat/100'].flatMap((month) =>
        each(
          `select ${month}, count(*) from dlvhdr where dv_dat/10000=2026 and # group by 1 order by 1`,
          ...TRIPS,
          "dv_del='N' and dv_dat<=20260603"
        )
      )
    ],
    [
      'list',
      'what are we out of stock of',
      "select sk_dsc from stkmst where sk_del='N' and sk_qty=0",
      "select sk_cod from stkmst where sk_del='N' and sk_qty=0"
    ],
    [
      'list',
      'which deliveries are still planned',
      "select dv_no from dlvhdr where dv_del='N' and dv_sts='P'",
      "select dv_ord from dlvhdr where dv_del='N' and dv_sts='P'"
    ],
    [
      'list',
      'اعرض آخر خمسة طلبات',
      ...each(
        'select oh_no from ordhdr where # order by oh_dat desc, oh_no desc limit 5',
        ...ORDERS.slice(0, 2)
      ),
      ...each('select oh_no from ordhdr where # order by oh_dat desc, oh_no limit 5', ...ORDERS.slice(0, 2))
    ],
    [
      'detail',
      'how many birch plywood 12mm have we got',
      "select sk_qty from stkmst where sk_dsc='Birch plywood 12mm'"
    ],
    [
      'detail',
      'which bay is the cedar deck board 48x155 in',
      "select sk_bay from stkmst where sk_dsc='Cedar deck board 48x155'"
    ],
    ['detail', 'phone number for Jessop & Sons', "select cu_tel from cusmst where cu_nam='Jessop & Sons'"],
    ['detail', 'price of oak planed 31x75?', "select sk_prc from stkmst where sk_dsc='Oak planed 31x75'"],
    [
      'follow',
      ['how many orders did we get in february', 'and in march?'],
      ...each(
        'select count(*) from ordhdr where oh_dat between 20260301 and 20260331 and #',
        ...ORDERS.slice(0, 2)
      )
    ],
    [
      'follow',
      ['how many deliveries did Sid Perrin do this year', 'and Moira Keel?'],
      ...each("select count(*) from dlvhdr where dv_drv='17' and dv_dat>=20260101 and #", ...TRIPS)
    ],
    [
      'hard',
      'which customers are over their credit limit',
      "select cu_nam from cusmst where cu_del='N' and cu_bal>cu_crl",
      "select cu_no from cusmst where cu_del='N' and cu_bal>cu_crl"
    ],
    [
      'hard',
      'which open orders are late',
      ...each(
        "select oh_no from ordhdr where oh_del='N' and oh_req<20260603 and oh_sts in (#)",
        "'1'",
        "'1','2'"
      )
    ],
    [
      'hard',
      'how much oak did we sell last year',
      ...['sum(ol_qty)', 'sum(ol_qty*ol_prc)'].flatMap((measure) =>
        each(
          `select ${measure} from ordlin join ordhdr on oh_no=ol_ord join stkmst on sk_cod=ol_stk where sk_spc='OAK' and oh_dat/10000=2025 and #`,
          ...ORDERS
        )
      )
    ],
    [
      'hard',
      'ما نسبة الطلبات الملغاة هذا العام؟',
      "select 100.0*count(*) filter (where oh_sts='9')/count(*) from ordhdr where oh_del='N' and oh_dat>=20260101",
      "select 100.0*sum(oh_val) filter (where oh_sts='9')/sum(oh_val) from ordhdr where oh_del='N' and oh_dat>=20260101"
    ],
    ['unknown', 'what is the moisture content of the oak'],
    ['unknown', 'who signed for the last delivery'],
    ['unknown', 'كم ساعة إضافية عمل السائقون هذا الشهر؟']
  ]
};
