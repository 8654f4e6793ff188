import type { Question } from '../../answers.ts';

/** Today, for the one who asks. */
export const TODAY = '2026-06-17';
const TOP = 'fetch first 1 rows with ties';

// The software company.
const ACCOUNT = 'join "Account" a on a.id="accountId"';
const RUNNING = '"canceledAt" is null';
/** What was invoiced: with or without tax, refunded or not, by date of issue or of payment. */
const invoiced = (first: string, next: string, customers = '') =>
  ['"netAmount"', '"totalAmount"'].flatMap((amount) =>
    [
      `"issuedAt">='${first}' and "issuedAt"<'${next}' and status<>'void'`,
      `"issuedAt">='${first}' and "issuedAt"<'${next}' and status not in ('void','refunded')`,
      `"issuedAt">='${first}' and "issuedAt"<'${next}' and status='paid'`,
      `"paidAt">='${first}' and "paidAt"<'${next}'`,
      `"paidAt">='${first}' and "paidAt"<'${next}' and status='paid'`
    ].map((kept) => `(select sum(${amount}) from "Invoice" where ${kept}${customers})`)
  );
const MAY = invoiced('2026-05-01', '2026-06-01');
const APRIL = invoiced('2026-04-01', '2026-05-01');
const REPLY = 'extract(epoch from avg("firstReplyAt"-"createdAt"))';

// The harbour.
const NOW = "'2026-06-17' between start_date and end_date and terminated_on is null";
const HERE = `boat_id in (select boat_id from berth_contract where ${NOW})`;
/** Visitors who came, or are expected. */
const CAME = "status not in ('cancelled','no show')";
const KEPT = "status<>'cancelled'";
const SOLD = 'from fuel_sale where not voided';
const within = (column: string, first: string, next: string) =>
  `${column}>='${first}' and ${column}<'${next}'`;
/** Berths that are taken: whoever is due today counts already, or not yet. */
const TAKEN = [
  "arrival<='2026-06-17' and departure>'2026-06-17' and status in ('moored','booked')",
  "arrival<='2026-06-17' and departure>='2026-06-17' and status in ('moored','booked')",
  "status='moored'"
].map(
  (visitors) =>
    `(select berth_id from berth_contract where ${NOW} union select berth_id from visitor_stay where ${visitors})`
);

export const QUESTIONS: Record<string, Question[]> = {
  saas: [
    [
      'count',
      'how many paying customers do we have right now',
      `select count(*) from "Subscription" where ${RUNNING}`,
      `select count(*) from "Account" where status='ACTIVE'`
    ],
    ['total', 'whats our mrr', `select sum(mrr) from "Subscription" where ${RUNNING}`],
    [
      'count',
      'how many signups did we get last month',
      `select count(*) from "Account" where "createdAt">='2026-05-01' and "createdAt"<'2026-06-01'`
    ],
    [
      'count',
      'كم عميلاً خسرنا هذا العام؟',
      `select count(*) from "Subscription" where "canceledAt">='2026-01-01'`
    ],
    [
      'best',
      'who is our biggest customer',
      ...['mrr', 'seats'].map(
        (size) => `select name from "Subscription" ${ACCOUNT} where ${RUNNING} order by ${size} desc ${TOP}`
      ),
      ...['"netAmount"', '"totalAmount"'].flatMap((amount) =>
        [
          "i.status<>'void'",
          "i.status='paid'",
          "i.status<>'void' and a.status='ACTIVE'",
          "i.status='paid' and a.status='ACTIVE'"
        ].map(
          (kept) =>
            `select a.name from "Invoice" i ${ACCOUNT} where ${kept} group by a.id order by sum(${amount}) desc ${TOP}`
        )
      ),
      `select a.name from "User" u ${ACCOUNT} where a.status='ACTIVE' group by a.id order by count(*) desc ${TOP}`,
      `select a.name from "User" u ${ACCOUNT} where a.status='ACTIVE' and "deactivatedAt" is null group by a.id order by count(*) desc ${TOP}`
    ],
    [
      'group',
      'customers by country',
      'select country, count(*) from "Account" group by 1',
      `select country, count(*) from "Account" where status='ACTIVE' group by 1`,
      'select country, count(*) from "Subscription" join "Account" a on a.id="accountId" group by 1'
    ],
    ['total', 'revenue in may', ...MAY.map((sum) => `select ${sum}`)],
    [
      'time',
      'invoiced per month this year',
      ...['"netAmount"', '"totalAmount"'].flatMap((amount) =>
        ["status<>'void'", "status not in ('void','refunded')"].map(
          (kept) =>
            `select to_char("issuedAt",'YYYY-MM'), sum(${amount}) from "Invoice" where "issuedAt">='2026-01-01' and ${kept} group by 1 order by 1`
        )
      )
    ],
    [
      'total',
      'كم المبلغ الذي لم يدفعه العملاء بعد؟',
      `select sum("totalAmount") from "Invoice" where status='open'`,
      `select sum("totalAmount") from "Invoice" where status='open' and "dueAt"<'2026-06-17'`
    ],
    [
      'list',
      'which customers are late with paying',
      `select distinct name from "Invoice" i ${ACCOUNT} where i.status='open' and "dueAt"<'2026-06-17'`,
      `select name from "Invoice" i ${ACCOUNT} where i.status='open' and "dueAt"<'2026-06-17'`
    ],
    [
      'total',
      'how much vat did we charge in the first quarter',
      `select sum("vatAmount") from "Invoice" where "issuedAt">='2026-01-01' and "issuedAt"<'2026-04-01' and status<>'void'`,
      `select sum("vatAmount") from "Invoice" where "issuedAt">='2026-01-01' and "issuedAt"<'2026-04-01' and status not in ('void','refunded')`
    ],
    [
      'best',
      'most popular plan?',
      `select name from "Subscription" join "Plan" p on p.id="planId" where ${RUNNING} group by 1 order by count(*) desc ${TOP}`,
      `select name from "Subscription" join "Plan" p on p.id="planId" group by 1 order by count(*) desc ${TOP}`,
      `select name from "Subscription" join "Plan" p on p.id="planId" where ${RUNNING} group by 1 order by sum(seats) desc ${TOP}`
    ],
    [
      'group',
      'why do people cancel',
      `select "cancelReason", count(*) from "Subscription" where "cancelReason" is not null group by 1`,
      `select "cancelReason", count(*) from "Subscription" where "canceledAt" is not null group by 1`,
      `select "cancelReason", count(*) from "Subscription" where "cancelReason" is not null group by 1 order by 2 desc ${TOP}`
    ],
    [
      'best',
      'من حل أكبر عدد من تذاكر الدعم الشهر الماضي؟',
      ...['solvedAt', 'createdAt'].map(
        (date) =>
          `select e.name from "Ticket" t join "Employee" e on e.id="assigneeId" where status='SOLVED' and "${date}">='2026-05-01' and "${date}"<'2026-06-01' group by 1 order by count(*) desc ${TOP}`
      )
    ],
    [
      'count',
      'how many tickets are still open',
      `select count(*) from "Ticket" where status<>'SOLVED'`,
      `select count(*) from "Ticket" where status='OPEN'`
    ],
    [
      'list',
      'show me the urgent tickets that arent solved yet',
      `select subject from "Ticket" where priority='urgent' and status<>'SOLVED'`,
      `select id from "Ticket" where priority='urgent' and status<>'SOLVED'`
    ],
    [
      'average',
      'average support rating this year',
      `select avg(rating) from "Ticket" where "createdAt">='2026-01-01'`,
      `select avg(rating) from "Ticket" where "solvedAt">='2026-01-01'`
    ],
    [
      'group',
      'عدد العملاء في كل قطاع',
      'select industry, count(*) from "Account" group by 1',
      `select industry, count(*) from "Account" where status='ACTIVE' group by 1`,
      'select industry, count(*) from "Subscription" join "Account" a on a.id="accountId" group by 1'
    ],
    [
      'lookup',
      'who is the account manager of Vesta Hotel',
      `select e.name from "Account" a join "Employee" e on e.id="accountManagerId" where a.name='Vesta Hotel'`
    ],
    [
      'lookup',
      'what plan is Tulp Logistics on',
      `select p.name from "Subscription" ${ACCOUNT} join "Plan" p on p.id="planId" where a.name='Tulp Logistics'`
    ],
    [
      'average',
      'how many seats does a customer have on average',
      `select avg(seats) from "Subscription" where ${RUNNING}`,
      'select avg(seats) from "Subscription"'
    ],
    [
      'list',
      'من يجرب البرنامج حالياً؟',
      `select name from "Account" where status='TRIAL'`,
      `select name from "Account" where "trialEndsAt">='2026-06-17'`
    ],
    [
      'compare',
      'was may better than april? revenue i mean',
      ...MAY.flatMap((may, index) => [`select ${may}, ${APRIL[index]}`, `select abs(${may}-${APRIL[index]})`])
    ],
    [
      'best',
      'which feature do people want the most',
      `select title from "FeatureRequest" where status<>'shipped' order by votes desc ${TOP}`,
      `select title from "FeatureRequest" order by votes desc ${TOP}`
    ],
    [
      'count',
      ['how many tickets came in in april', 'and may?'],
      `select count(*) from "Ticket" where "createdAt">='2026-05-01' and "createdAt"<'2026-06-01'`
    ],
    [
      'count',
      'how many users have never logged in',
      'select count(*) from "User" where "lastLoginAt" is null',
      'select count(*) from "User" where "lastLoginAt" is null and "deactivatedAt" is null',
      `select count(*) from "User" ${ACCOUNT} where "lastLoginAt" is null and status='ACTIVE'`,
      `select count(*) from "User" ${ACCOUNT} where "lastLoginAt" is null and "deactivatedAt" is null and status='ACTIVE'`,
      `select count(*) from "User" ${ACCOUNT} where "lastLoginAt" is null and "deactivatedAt" is null and status in ('ACTIVE','TRIAL')`
    ],
    [
      'total',
      'كم رسالة نصية أرسل عملاؤنا في مايو؟',
      `select sum("smsSent") from "MonthlyUsage" where month='2026-05-01'`
    ],
    [
      'total',
      'how much did we refund in 2026 so far',
      ...['"totalAmount"', '"netAmount"'].flatMap((amount) =>
        ['issuedAt', 'paidAt'].map(
          (date) => `select sum(${amount}) from "Invoice" where status='refunded' and "${date}">='2026-01-01'`
        )
      )
    ],
    [
      'hard',
      'how long do people wait for our first reply on average this year',
      ...['3600', '60', '86400'].map(
        (unit) => `select ${REPLY}/${unit} from "Ticket" where "createdAt">='2026-01-01'`
      ),
      `select floor(${REPLY}/3600), floor(${REPLY}/60)::int%60 from "Ticket" where "createdAt">='2026-01-01'`,
      `select to_char(avg("firstReplyAt"-"createdAt"),'FMHH24:MI') from "Ticket" where "createdAt">='2026-01-01'`,
      `select to_char(avg("firstReplyAt"-"createdAt"),'HH24:MI:SS') from "Ticket" where "createdAt">='2026-01-01'`
    ],
    [
      'hard',
      'what percentage of trials turn into paying customers',
      ...['true', "status<>'TRIAL'", `"trialEndsAt"<'2026-06-17'`].map(
        (over) =>
          `select 100.0*count(s.id)/count(*) from "Account" a left join "Subscription" s on s."accountId"=a.id where ${over}`
      )
    ],
    [
      'hard',
      'which paying customers havent logged in for a month',
      ...['2026-05-17', '2026-05-18'].map(
        (day) =>
          `select a.name from "Account" a join "User" u on u."accountId"=a.id where status='ACTIVE' group by a.id having max("lastLoginAt")<'${day}'`
      )
    ],
    [
      'hard',
      'how much did customers who signed up this year bring in so far',
      ...invoiced(
        '2026-01-01',
        '2026-06-18',
        ` and "accountId" in (select id from "Account" where "createdAt">='2026-01-01')`
      ).map((sum) => `select ${sum}`),
      ...invoiced(
        '2026-01-01',
        '2026-06-18',
        ` and "accountId" in (select "accountId" from "Subscription" where "startedAt">='2026-01-01')`
      ).map((sum) => `select ${sum}`)
    ],
    ['unknown', 'how much did we spend on google ads last month'],
    ['unknown', 'what does Priya earn'],
    ['unknown', 'كم ندفع لاستضافة الخوادم كل شهر؟']
  ],
  marina: [
    [
      'count',
      'how many boats do we have',
      'select count(*) from boat',
      `select count(*) from boat where ${HERE}`,
      `select count(*)+(select count(*) from visitor_stay where status='moored') from boat where ${HERE}`
    ],
    [
      'lookup',
      'which berth is Calypso in',
      `select code from berth_contract join berth using (berth_id) join boat using (boat_id) where name='Calypso' and ${NOW}`
    ],
    [
      'list',
      'who arrives today',
      `select boat_name from visitor_stay where arrival='2026-06-17' and ${KEPT}`,
      `select skipper from visitor_stay where arrival='2026-06-17' and ${KEPT}`
    ],
    [
      'total',
      'كم لتر ديزل بعنا الشهر الماضي؟',
      `select sum(litres) ${SOLD} and fuel='diesel' and ${within('sold_at', '2026-05-01', '2026-06-01')}`
    ],
    [
      'total',
      'how much fuel did we sell yesterday',
      `select sum(litres) ${SOLD} and ${within('sold_at', '2026-06-16', '2026-06-17')}`,
      `select sum(amount) ${SOLD} and ${within('sold_at', '2026-06-16', '2026-06-17')}`
    ],
    [
      'lookup',
      'phone number of the owner of Sirocco',
      "select phone from boat join customer using (customer_id) where boat.name='Sirocco'"
    ],
    [
      'list',
      'contracts that run out this month',
      ...['contract_id', 'boat.name', 'customer.name', 'code'].map(
        (told) =>
          `select ${told} from berth_contract join berth using (berth_id) join boat using (boat_id) join customer using (customer_id) where ${within('end_date', '2026-06-01', '2026-07-01')} and terminated_on is null`
      )
    ],
    [
      'total',
      'how much money do people still owe us',
      'select sum(amount) from invoice where paid_on is null and not cancelled',
      "select sum(amount) from invoice where paid_on is null and not cancelled and due_date<'2026-06-17'"
    ],
    [
      'list',
      'overdue invoices',
      ...['invoice_id', 'name', 'amount'].map(
        (told) =>
          `select ${told} from invoice join customer using (customer_id) where paid_on is null and not cancelled and due_date<'2026-06-17'`
      )
    ],
    [
      'best',
      'whats the biggest boat here',
      `select name from boat order by length_m desc ${TOP}`,
      `select name from boat where ${HERE} order by length_m desc ${TOP}`
    ],
    [
      'best',
      'من أي بلد يأتي معظم الزوار؟',
      `select country from visitor_stay where ${CAME} group by 1 order by count(*) desc ${TOP}`,
      `select country from visitor_stay where ${CAME} group by 1 order by sum(persons) desc ${TOP}`
    ],
    [
      'time',
      'visitors per month last year',
      ...['count(*)', 'sum(persons)'].map(
        (number) =>
          `select to_char(arrival,'YYYY-MM'), ${number} from visitor_stay where ${CAME} and ${within('arrival', '2025-01-01', '2026-01-01')} group by 1 order by 1`
      )
    ],
    [
      'count',
      'how many guest boats are here right now',
      "select count(*) from visitor_stay where status='moored'",
      `select count(*) from visitor_stay where arrival<='2026-06-17' and departure>'2026-06-17' and ${CAME}`,
      `select count(*) from visitor_stay where arrival<='2026-06-17' and departure>='2026-06-17' and ${CAME}`
    ],
    [
      'count',
      'how many jobs are open in the workshop',
      "select count(*) from work_order where status in ('waiting','in progress')"
    ],
    [
      'best',
      'which mechanic finished the most jobs this year',
      `select name from work_order join employee on employee_id=mechanic_id where finished>='2026-01-01' group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'list',
      'what parts do we need to reorder',
      'select name from part where in_stock<min_stock',
      'select name from part where in_stock<=min_stock'
    ],
    [
      'average',
      'ما متوسط فاتورة الورشة؟',
      'select avg(total) from work_order',
      'select avg(amount) from invoice where work_order_id is not null and not cancelled'
    ],
    [
      'total',
      'what did the workshop bring in this year',
      "select sum(total) from work_order where finished>='2026-01-01'",
      "select sum(total) from work_order where opened>='2026-01-01'",
      "select sum(amount) from invoice where work_order_id is not null and not cancelled and invoice_date>='2026-01-01'",
      "select sum(amount) from invoice where work_order_id is not null and not cancelled and invoice_date>='2026-01-01' and paid_on is not null",
      "select sum(amount) from invoice where work_order_id is not null and paid_on>='2026-01-01'"
    ],
    [
      'group',
      'how many sailing yachts and how many motor yachts do we have',
      ...['true', HERE].map(
        (kept) =>
          `select boat_type, count(*) from boat where boat_type in ('sailing yacht','motor yacht') and ${kept} group by 1`
      )
    ],
    [
      'list',
      'boats with expired insurance',
      "select name from boat where insured_until<'2026-06-17'",
      `select name from boat where insured_until<'2026-06-17' and ${HERE}`
    ],
    [
      'average',
      'how many nights do visitors stay on average',
      `select avg(departure-arrival) from visitor_stay where ${CAME}`,
      `select avg(departure-arrival) from visitor_stay where ${CAME} and arrival<='2026-06-17'`,
      "select avg(departure-arrival) from visitor_stay where status in ('left','moored')",
      "select avg(departure-arrival) from visitor_stay where status='left'"
    ],
    [
      'time',
      'مبيعات الوقود حسب الشهر هذا العام',
      ...['sum(amount)', 'sum(litres)', 'count(*)'].map(
        (number) =>
          `select to_char(sold_at,'YYYY-MM'), ${number} ${SOLD} and sold_at>='2026-01-01' group by 1 order by 1`
      )
    ],
    ['lookup', 'what does a night on V14 cost', "select nightly_rate from berth where code='V14'"],
    [
      'compare',
      'do we sell more diesel or petrol',
      ...['sum(litres)', 'sum(amount)', 'count(*)'].flatMap((number) =>
        ['2024-01-01', '2026-01-01'].flatMap((first) => {
          const sold = `select fuel, ${number} ${SOLD} and sold_at>='${first}' group by 1 order by 2 desc`;
          return [sold, `${sold} ${TOP}`];
        })
      )
    ],
    [
      'count',
      'how many new customers this year',
      "select count(*) from customer where customer_since>='2026-01-01'"
    ],
    [
      'count',
      ['how many visitors did we have in july 2025', 'and in august?'],
      ...['count(*)', 'sum(persons)'].map(
        (number) =>
          `select ${number} from visitor_stay where ${CAME} and ${within('arrival', '2025-08-01', '2025-09-01')}`
      ),
      `select count(*) from visitor_stay where ${CAME} and arrival<'2025-09-01' and departure>'2025-08-01'`
    ],
    [
      'group',
      'كم مرسى يوجد في كل رصيف؟',
      'select p.name, count(*) from berth join pier p using (pier_id) group by 1',
      'select p.name, count(*) from berth join pier p using (pier_id) where not out_of_service group by 1'
    ],
    [
      'best',
      'what do we get the most workshop jobs for',
      `select job from work_order group by 1 order by count(*) desc ${TOP}`,
      `select job from work_order where status<>'cancelled' group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'hard',
      'which berths are free right now',
      ...TAKEN.flatMap((taken) =>
        ['pier_id<5', 'pier_id=5', 'true'].map(
          (kept) => `select code from berth where not out_of_service and ${kept} and berth_id not in ${taken}`
        )
      )
    ],
    [
      'hard',
      'how full are we, in percent',
      ...TAKEN.flatMap((taken) =>
        ['pier_id<5', 'true', 'pier_id<5 and not out_of_service', 'not out_of_service'].map(
          (kept) =>
            `select 100.0*count(*) filter (where berth_id in ${taken})/count(*) from berth where ${kept}`
        )
      )
    ],
    [
      'hard',
      'did visitors bring in more this may than last may',
      ...[CAME, KEPT].flatMap((kept) =>
        ['arrival', 'departure'].flatMap((date) => {
          const [last, now] = ['2025', '2026'].map(
            (year) =>
              `(select sum(fee) from visitor_stay where ${kept} and ${within(date, `${year}-05-01`, `${year}-06-01`)})`
          );
          return [`select ${now}, ${last}`, `select abs(${now}-${last})`];
        })
      )
    ],
    [
      'hard',
      'كم عميلاً عنده أكثر من قارب؟',
      'select count(*) from (select 1 from boat group by customer_id having count(*)>1) x',
      `select count(*) from (select 1 from boat where ${HERE} group by customer_id having count(*)>1) x`
    ],
    ['unknown', 'how many people are on the waiting list for a berth'],
    ['unknown', 'what do we pay our supplier for the diesel'],
    ['unknown', 'كيف سيكون الطقس يوم السبت؟']
  ]
};
