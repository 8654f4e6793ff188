import type { Question } from '../../answers.ts';

/** Today, for the one who asks: a Wednesday. */
export const TODAY = '2026-10-14';
const TOP = 'fetch first 1 rows with ties';

/** The same SQL for each of several ways to see it, in place of its `$`. */
const ways = (ways: string[], ...texts: string[]) =>
  texts.flatMap((text) => ways.map((way) => text.replaceAll('$', way)));

// Furniture.
const KEPT = ['', "and order_status<>'cancelled'"];
const IN = ['', 'and amount>0'];
const LINES =
  'from order_line join sales_order using (order_id) join product using (product_id) join category using (category_id)';
const BUYERS = 'from sales_order join customer using (customer_id)';
const SELLERS = 'from sales_order join employee on employee_id=sold_by';
const THIS_YEAR = "order_date>='2026-01-01'";
const within = (column: string, month: string) => `to_char(${column},'YYYY-MM')='${month}'`;
const NET = 'line_amount*(100-discount_pct)/100.0';
const PAID = '(select coalesce(sum(amount),0) from payment p where p.order_id=o.order_id)';

// Physio.
const HELD = ['', `and "status"<>'CANCELLED'`, `and "status"='COMPLETED'`];
const COMING = ['', `and "status"<>'CANCELLED'`, `and "status"='SCHEDULED'`];
const VALID = ['', `and "status"<>'VOID'`];
const LISTED = ['', 'and "archivedAt" is null'];
const AT_WORK = 'from "Appointment" join "Therapist" t on t."id"="therapistId"';
const THIS_WEEK = `"startsAt">='2026-10-12' and "startsAt"<'2026-10-19'`;

export const QUESTIONS: Record<string, Question[]> = {
  furniture: [
    [
      'count',
      'how many orders this month',
      ...ways(KEPT, `select count(*) from sales_order where order_date>='2026-10-01' $`)
    ],
    [
      'count',
      'how many orders are still open',
      "select count(*) from sales_order where order_status in ('new','in workshop','ready')"
    ],
    [
      'count',
      'كم توصيلة عندنا هذا الأسبوع؟',
      ...ways(
        ['', "and delivery_status<>'failed'", "and delivery_status='planned'"],
        "select count(*) from delivery where delivery_date between '2026-10-12' and '2026-10-18' $"
      )
    ],
    [
      'total',
      'revenue last month',
      ...ways(KEPT, `select sum(total_amount) from sales_order where ${within('order_date', '2026-09')} $`),
      ...ways(IN, `select sum(amount) from payment where ${within('payment_date', '2026-09')} $`)
    ],
    [
      'total',
      'كم بعنا بالمجموع هذه السنة؟',
      ...ways(
        KEPT,
        `select sum(total_amount) from sales_order where ${THIS_YEAR} $`,
        `select count(*) from sales_order where ${THIS_YEAR} $`,
        `select sum(qty) ${LINES} where ${THIS_YEAR} $`
      )
    ],
    [
      'total',
      'how much came in by card in september',
      ...ways(
        IN,
        `select sum(amount) from payment where payment_method='card' and ${within('payment_date', '2026-09')} $`
      )
    ],
    [
      'total',
      'what did we give back in refunds this year',
      "select -sum(amount) from payment where amount<0 and payment_date>='2026-01-01'",
      "select sum(refund_amount) from complaint where complaint_date>='2026-01-01'",
      "select sum(refund_amount) from complaint where resolved_date>='2026-01-01'",
      "select (select -sum(amount) from payment where amount<0 and payment_date>='2026-01-01')+(select sum(refund_amount) from complaint where resolved_date>='2026-01-01')",
      "select (select -sum(amount) from payment where amount<0 and payment_date>='2026-01-01')+(select sum(refund_amount) from complaint where complaint_date>='2026-01-01')"
    ],
    [
      'average',
      'whats our average order worth',
      ...ways(KEPT, 'select avg(total_amount) from sales_order where true $')
    ],
    [
      'average',
      'كم متوسط سعر الكنبات عندنا؟',
      "select avg(list_price) from product join category using (category_id) where category_name='Sofas'"
    ],
    [
      'best',
      'who sold the most this year',
      ...ways(
        KEPT,
        `select first_name, last_name ${SELLERS} where ${THIS_YEAR} $ group by employee_id order by sum(total_amount) desc ${TOP}`,
        `select first_name, last_name ${SELLERS} where ${THIS_YEAR} $ group by employee_id order by count(*) desc ${TOP}`
      )
    ],
    [
      'best',
      'best selling sofa?',
      ...ways(
        KEPT,
        `select product_name ${LINES} where category_name='Sofas' $ group by 1 order by sum(qty) desc ${TOP}`,
        `select product_name ${LINES} where category_name='Sofas' $ group by 1 order by count(*) desc ${TOP}`,
        `select product_name ${LINES} where category_name='Sofas' $ group by 1 order by sum(line_amount) desc ${TOP}`
      )
    ],
    [
      'best',
      'which town do most of our customers live in',
      `select town from customer group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'best',
      'من أفضل زبون عندنا هذه السنة؟',
      ...ways(
        KEPT,
        `select first_name, last_name ${BUYERS} where ${THIS_YEAR} $ group by customer.customer_id order by sum(total_amount) desc ${TOP}`,
        `select first_name, last_name ${BUYERS} where ${THIS_YEAR} $ group by customer.customer_id order by count(*) desc ${TOP}`
      ),
      `select first_name, last_name ${BUYERS} join payment using (order_id) where payment_date>='2026-01-01' group by customer.customer_id order by sum(amount) desc ${TOP}`
    ],
    ['group', 'orders by status', 'select order_status, count(*) from sales_order group by 1'],
    [
      'group',
      'sales per category this year',
      ...ways(
        KEPT,
        ...['sum(line_amount)', `sum(${NET})`, 'sum(qty)', 'count(*)', 'count(distinct order_id)'].map(
          (figure) => `select category_name, ${figure} ${LINES} where ${THIS_YEAR} $ group by 1`
        )
      )
    ],
    [
      'group',
      'how many deliveries did each driver do last month',
      ...ways(
        ['', "and delivery_status='delivered'"],
        `select first_name, count(*) from delivery join employee on employee_id=driver_id where ${within('delivery_date', '2026-09')} $ group by 1`
      )
    ],
    [
      'list',
      'whats out of stock',
      ...ways(['', 'and not discontinued'], 'select product_name from product where stock_qty=0 $')
    ],
    [
      'list',
      'which complaints are not resolved yet',
      'select complaint_date, reason from complaint where resolved_date is null'
    ],
    [
      'list',
      'deliveries next week',
      "select delivery_date from delivery where delivery_date between '2026-10-19' and '2026-10-25'",
      "select delivery_date from delivery where delivery_date between '2026-10-18' and '2026-10-24'"
    ],
    [
      'share',
      'what percentage of orders gets cancelled',
      "select 100.0*count(*) filter (where order_status='cancelled')/count(*) from sales_order"
    ],
    [
      'time',
      'sales by month this year',
      ...ways(
        KEPT,
        `select to_char(order_date,'YYYY-MM'), sum(total_amount) from sales_order where ${THIS_YEAR} $ group by 1 order by 1`,
        `select to_char(order_date,'YYYY-MM'), count(*) from sales_order where ${THIS_YEAR} $ group by 1 order by 1`,
        `select to_char(order_date,'YYYY-MM'), sum(qty) ${LINES} where ${THIS_YEAR} $ group by 1 order by 1`
      ),
      ...ways(
        IN,
        "select to_char(payment_date,'YYYY-MM'), sum(amount) from payment where payment_date>='2026-01-01' $ group by 1 order by 1"
      )
    ],
    [
      'lookup',
      'when does the sprinter have to go to inspection',
      "select next_inspection from vehicle where model like '%Sprinter'"
    ],
    [
      'lookup',
      'how much is the walnut desk',
      "select list_price from product where product_name='Walnut desk'"
    ],
    ['lookup', 'status of order A21386', "select order_status from sales_order where order_no='A21386'"],
    ['lookup', 'ما رقم هاتف Yusuf Aydin؟', "select phone from employee where last_name='Aydin'"],
    [
      'compare',
      'did we sell more in august or in september',
      ...ways(
        KEPT,
        ...['sum(total_amount)', 'count(*)'].map(
          (figure) =>
            `select (select ${figure} from sales_order where ${within('order_date', '2026-08')} $), (select ${figure} from sales_order where ${within('order_date', '2026-09')} $)`
        ),
        `select (select sum(qty) ${LINES} where ${within('order_date', '2026-08')} $), (select sum(qty) ${LINES} where ${within('order_date', '2026-09')} $)`
      )
    ],
    [
      'compare',
      'number of orders this year vs last year',
      ...ways(
        KEPT,
        ...['2025-12-31', '2025-10-14'].map(
          (end) =>
            `select (select count(*) from sales_order where ${THIS_YEAR} $), (select count(*) from sales_order where order_date between '2025-01-01' and '${end}' $)`
        )
      )
    ],
    [
      'total',
      'how many hours did joao work in the workshop in september',
      ...['start_date', 'finish_date'].map(
        (column) =>
          `select sum(hours_worked) from workshop_job where employee_id=7 and ${within(column, '2026-09')}`
      )
    ],
    [
      'hard',
      'who still owes us money',
      // For what they have already, or for all that they ordered.
      ...["order_status in ('delivered','collected')", "order_status<>'cancelled'"].map(
        (which) =>
          `select distinct first_name, last_name from sales_order o join customer using (customer_id) where ${which} and total_amount>${PAID}`
      )
    ],
    [
      'hard',
      'how long do people wait for their delivery on average',
      "select avg(delivery_date-order_date) from delivery join sales_order using (order_id) where delivery_status='delivered'",
      "select avg(delivery_date-order_date) from delivery join sales_order using (order_id) where delivery_status<>'failed'",
      'select avg(delivery_date-order_date) from delivery join sales_order using (order_id)',
      "select avg(delivery_date-order_date)/7 from delivery join sales_order using (order_id) where delivery_status='delivered'"
    ],
    [
      'hard',
      'ما المنتجات التي لم نبع منها شيئاً هذا الشهر؟',
      ...['', 'and not discontinued'].flatMap((offered) =>
        ways(
          KEPT,
          `select product_name from product p where not exists (select from order_line l join sales_order using (order_id) where l.product_id=p.product_id and order_date>='2026-10-01' $) ${offered}`
        )
      )
    ],
    [
      'hard',
      'how many customers came back and ordered a second time',
      ...ways(
        KEPT,
        'select count(*) from (select 1 from sales_order where true $ group by customer_id having count(*)>1) x',
        'select count(*) from (select 1 from sales_order where true $ group by customer_id having count(distinct order_date)>1) x',
        'select count(*) from (select 1 from sales_order where true $ group by customer_id having count(*)=2) x'
      )
    ],
    ['unknown', 'how many people came into the showroom on saturday'],
    ['unknown', 'what rent do we pay for the shop'],
    ['unknown', 'كم صرفنا على وقود السيارات الشهر الماضي؟']
  ],
  physio: [
    [
      'count',
      'how many patients do we have today',
      ...ways(
        COMING.slice(0, 2),
        `select count(*) from "Appointment" where "startsAt"::date='2026-10-14' $`,
        `select count(distinct "patientId") from "Appointment" where "startsAt"::date='2026-10-14' $`
      )
    ],
    [
      'count',
      'how many no shows last month',
      `select count(*) from "Appointment" where "status"='NO_SHOW' and ${within('"startsAt"', '2026-09')}`
    ],
    [
      'count',
      'how many new patients did we get in september',
      ...ways(LISTED, `select count(*) from "Patient" where ${within('"createdAt"', '2026-09')} $`),
      `select count(*) from (select 1 from "Appointment" group by "patientId" having ${within('min("startsAt")', '2026-09')}) x`,
      `select count(*) from (select 1 from "Appointment" where "status"='COMPLETED' group by "patientId" having ${within('min("startsAt")', '2026-09')}) x`
    ],
    [
      'count',
      'كم مريضاً على قائمة الانتظار الآن؟',
      'select count(*) from "WaitingListEntry" where "resolvedAt" is null',
      'select count(distinct "patientId") from "WaitingListEntry" where "resolvedAt" is null'
    ],
    [
      'count',
      'how many appointments does samira have this week',
      ...ways(COMING, `select count(*) ${AT_WORK} where "name"='Samira Toumi' and ${THIS_WEEK} $`)
    ],
    [
      'total',
      'how much did we invoice in september',
      ...ways(VALID, `select sum("total") from "Invoice" where ${within('"issuedAt"', '2026-09')} $`)
    ],
    [
      'total',
      'how much money is still outstanding',
      `select sum("total") from "Invoice" where "status"='OPEN'`,
      `select sum("total") from "Invoice" where "status"='OPEN' and "dueAt"<'2026-10-14'`
    ],
    [
      'total',
      'كم كان دخلنا الشهر الماضي؟',
      `select sum("total") from "Invoice" where ${within('"paidAt"', '2026-09')}`,
      ...ways(
        [...VALID, `and "status"='PAID'`],
        `select sum("total") from "Invoice" where ${within('"issuedAt"', '2026-09')} $`
      ),
      `select sum("price") from "Appointment" where "status"='COMPLETED' and ${within('"startsAt"', '2026-09')}`
    ],
    ['average', 'average invoice amount', ...ways(VALID, 'select avg("total") from "Invoice" where true $')],
    [
      'average',
      'how many patients do we treat per day on average',
      ...ways(
        HELD,
        ...['count(*)', 'count(distinct "patientId")'].map(
          (figure) =>
            `select avg(n) from (select ${figure} n from "Appointment" where "startsAt"<'2026-10-14 10:00' $ group by "startsAt"::date) x`
        ),
        ...['count(*)', 'count(distinct "patientId")'].map(
          (figure) =>
            `select avg(n) from (select ${figure} n from "Appointment" where "startsAt"<'2026-10-14' $ group by "startsAt"::date) x`
        )
      )
    ],
    [
      'best',
      'which therapist had the most patients last month',
      ...ways(
        HELD,
        ...['count(*)', 'count(distinct "patientId")'].map(
          (figure) =>
            `select "name" ${AT_WORK} where ${within('"startsAt"', '2026-09')} $ group by 1 order by ${figure} desc ${TOP}`
        )
      )
    ],
    [
      'best',
      'which doctor sends us the most people',
      ...['count(*)', 'count(distinct "patientId")'].map(
        (figure) =>
          `select "name" from "Prescription" join "Doctor" d on d."id"="doctorId" group by 1 order by ${figure} desc ${TOP}`
      )
    ],
    [
      'best',
      'ما أكثر تشخيص يتكرر عند مرضانا؟',
      ...['count(*)', 'count(distinct "patientId")'].map(
        (figure) => `select "diagnosis" from "Prescription" group by 1 order by ${figure} desc ${TOP}`
      )
    ],
    [
      'best',
      'whats our busiest weekday',
      ...ways(
        HELD,
        `select trim(to_char("startsAt",'Day')) from "Appointment" where true $ group by 1 order by count(*) desc ${TOP}`,
        `select trim(to_char("startsAt",'Day')) from "Appointment" where "startsAt"<'2026-10-14 10:00' $ group by 1 order by count(*) desc ${TOP}`
      )
    ],
    [
      'group',
      'patients per insurer',
      ...ways(
        LISTED,
        'select i."name", count(*) from "Patient" join "Insurer" i on i."id"="insurerId" where true $ group by 1'
      )
    ],
    [
      'group',
      'appointments this month by status',
      ...['"status"', `replace("status"::text,'_',' ')`].flatMap((status) =>
        ways(
          ['', `and "startsAt"<'2026-10-14 10:00'`],
          `select ${status}, count(*) from "Appointment" where ${within('"startsAt"', '2026-10')} $ group by 1`
        )
      )
    ],
    [
      'group',
      'عدد المواعيد لكل معالج هذا الأسبوع',
      ...ways(COMING, `select "name", count(*) ${AT_WORK} where ${THIS_WEEK} $ group by 1`)
    ],
    [
      'list',
      'who is off sick today',
      `select "name" from "Absence" join "Therapist" t on t."id"="therapistId" where "kind"='SICK' and '2026-10-14' between "startDate" and "endDate"`
    ],
    [
      'list',
      'lukas appointments tomorrow',
      ...ways(
        COMING,
        `select "startsAt" ${AT_WORK} where "name"='Lukas Meinert' and "startsAt"::date='2026-10-15' $ order by 1`
      )
    ],
    [
      'list',
      'open invoices over 200 euros',
      `select "number", "total" from "Invoice" where "status"='OPEN' and "total">200`
    ],
    [
      'list',
      'أعطني آخر 5 مرضى جدد',
      ...ways(
        LISTED,
        'select "firstName", "lastName" from "Patient" where true $ order by "createdAt" desc limit 5'
      )
    ],
    [
      'share',
      'whats our no show rate',
      ...ways(
        ['', `and "startsAt"<'2026-10-14 10:00'`],
        ...['true', `"status"<>'CANCELLED'`, `"status" in ('COMPLETED','NO_SHOW')`].map(
          (which) =>
            `select 100.0*count(*) filter (where "status"='NO_SHOW')/count(*) from "Appointment" where ${which} $`
        )
      )
    ],
    [
      'time',
      'new patients per month this year',
      ...ways(
        LISTED,
        `select to_char("createdAt",'YYYY-MM'), count(*) from "Patient" where "createdAt">='2026-01-01' $ group by 1 order by 1`
      )
    ],
    [
      'time',
      'revenue by month in 2026',
      ...ways(
        [...VALID, `and "status"='PAID'`],
        `select to_char("issuedAt",'YYYY-MM'), sum("total") from "Invoice" where "issuedAt">='2026-01-01' $ group by 1 order by 1`
      ),
      `select to_char("paidAt",'YYYY-MM'), sum("total") from "Invoice" where "paidAt">='2026-01-01' group by 1 order by 1`,
      `select to_char("startsAt",'YYYY-MM'), sum("price") from "Appointment" where "startsAt">='2026-01-01' and "status"='COMPLETED' group by 1 order by 1`
    ],
    [
      'lookup',
      'price of lymphatic drainage',
      `select "price" from "Treatment" where "name"='Lymphatic drainage'`
    ],
    ['lookup', 'dr drexlers phone number', `select "phone" from "Doctor" where "name"='Dr. Drexler'`],
    [
      'lookup',
      'when is leila amann coming next',
      `select min("startsAt") from "Appointment" join "Patient" p on p."id"="patientId" where "firstName"='Leila' and "lastName"='Amann' and "startsAt">='2026-10-14 10:00' and "status"='SCHEDULED'`
    ],
    [
      'compare',
      'cancellations in august vs september',
      `select (select count(*) from "Appointment" where "status"='CANCELLED' and ${within('"startsAt"', '2026-08')}), (select count(*) from "Appointment" where "status"='CANCELLED' and ${within('"startsAt"', '2026-09')})`
    ],
    [
      'hard',
      'how many of our patients are over 65',
      ...ways(
        LISTED,
        `select count(*) from "Patient" where extract(year from age(date '2026-10-14',"dateOfBirth"))>65 $`,
        `select count(*) from "Patient" where extract(year from age(date '2026-10-14',"dateOfBirth"))>=65 $`,
        `select count(*) from "Patient" where 2026-extract(year from "dateOfBirth")>65 $`
      )
    ],
    [
      'hard',
      'which patients missed 3 or more appointments this year without telling us',
      `select "firstName", "lastName" from "Appointment" a join "Patient" p on p."id"="patientId" where "status"='NO_SHOW' and "startsAt">='2026-01-01' group by p."id" having count(*)>=3`
    ],
    [
      'hard',
      'كم ساعة عالج Lukas المرضى الشهر الماضي؟',
      ...ways(
        HELD.slice(1),
        `select extract(epoch from sum("endsAt"-"startsAt"))/3600 ${AT_WORK} where "name"='Lukas Meinert' and ${within('"startsAt"', '2026-09')} $`
      )
    ],
    [
      'hard',
      'how many patients havent been here for half a year',
      ...LISTED.flatMap((listed) => [
        ...ways(
          HELD,
          `select count(*) from "Patient" p where not exists (select from "Appointment" where "patientId"=p."id" and "startsAt">='2026-04-14' and "startsAt"<'2026-10-14 10:00' $) ${listed}`,
          `select count(*) from "Patient" p where not exists (select from "Appointment" where "patientId"=p."id" and "startsAt">='2026-04-14' $) ${listed}`,
          `select count(*) from "Patient" p where (select max("startsAt") from "Appointment" where "patientId"=p."id" and "startsAt"<'2026-10-14 10:00' $)<'2026-04-14' ${listed}`,
          `select count(*) from "Patient" p where (select max("startsAt") from "Appointment" where "patientId"=p."id" $)<'2026-04-14' ${listed}`
        )
      ])
    ],
    ['unknown', 'how happy are the patients with our work'],
    ['unknown', 'what did we spend on massage oil this year'],
    ['unknown', 'كم ندفع إيجاراً للعيادة في الشهر؟']
  ]
};
