import type { Question } from '../../answers.ts';

/** Today, for the one who asks: a Wednesday. */
export const TODAY = '2026-10-14';
const TOP = 'fetch first 1 rows with ties';

const BILLED = 'from invoice i join client c using (client_id)';
/** Invoices that count: without the cancelled ones, without drafts, or all. */
const COUNTED = ["i.status not in ('cancelled','draft')", "i.status<>'cancelled'", 'true'];
/** Amounts of invoices, without or with tax, by the day of the invoice or of the payment. */
const billed = (sql: (amount: string, day: string, kept: string) => string) =>
  ['net_amount', 'gross_amount'].flatMap((amount) => [
    ...COUNTED.map((kept) => sql(amount, 'invoice_date', kept)),
    sql(amount, 'invoice_date', "i.status='paid'"),
    sql(amount, 'paid_on', "i.status='paid'")
  ]);
const BOOKED = 'from freelancer_booking b join freelancer f using (freelancer_id)';
const AWAY = 'from absence join employee using (employee_id)';
const LOGGED = 'from time_entry t join employee e using (employee_id)';

/** A number as a date. */
const day = (column: string) => `to_date(${column}::text,'YYYYMMDD')`;
const MILK = 'from mlkdlv m join frmmst f using (fmno)';
const SOLD = 'from ordlin l join ordhdr h using (ohno) join prdmst p using (pdno)';
const GROUP = "join codtab on cdtyp='PDGRP' and cdval=pdgrp";
const RETURNED = 'from retgds join prdmst using (pdno)';
/** With all milk, or without the rejected. */
const TAKEN = ['true', "mdgrd<>'R'"];
/** Orders that count: without the cancelled ones, the delivered ones, or all. */
const ORDERS = ["ohsts<>'X'", "ohsts='D'", 'true'];

export const QUESTIONS: Record<string, Question[]> = {
  agency: [
    [
      'count',
      'how many projects are running right now',
      "select count(*) from project where status='running'"
    ],
    [
      'list',
      'who still hasnt paid us',
      ...["i.status='sent'", "i.status='sent' and due_date<'2026-10-14'"].flatMap((kept) => [
        `select distinct company_name ${BILLED} where ${kept}`,
        `select invoice_no ${BILLED} where ${kept}`
      ])
    ],
    [
      'total',
      'how much did we invoice in september',
      ...['net_amount', 'gross_amount'].flatMap((amount) =>
        COUNTED.map(
          (kept) =>
            `select sum(${amount}) from invoice i where invoice_date between '2026-09-01' and '2026-09-30' and ${kept}`
        )
      )
    ],
    [
      'lookup',
      'jonas feldkamp day rate?',
      "select day_rate from freelancer where full_name='Jonas Feldkamp'"
    ],
    [
      'time',
      'when is the norrvik winter campaign due',
      "select deadline from project where title='Norrvik winter campaign'"
    ],
    [
      'best',
      "who's our biggest client",
      ...['2000-01-01', '2026-01-01', '2025-10-14'].flatMap((first) =>
        billed(
          (amount, date, kept) =>
            `select company_name ${BILLED} where ${kept} and ${date}>='${first}' group by client_id, 1 order by sum(${amount}) desc ${TOP}`
        )
      ),
      ...['true', "p.status<>'cancelled'"].flatMap((kept) =>
        ['count(*)', 'sum(budget)'].map(
          (size) =>
            `select company_name from project p join client c using (client_id) where ${kept} group by client_id, 1 order by ${size} desc ${TOP}`
        )
      )
    ],
    [
      'group',
      'hours per person last week',
      `select first_name, last_name, sum(hours) ${LOGGED} where work_date between '2026-10-05' and '2026-10-11' group by employee_id, 1, 2`
    ],
    [
      'list',
      "who's off next week",
      `select first_name, last_name ${AWAY} where first_day<='2026-10-25' and last_day>='2026-10-19'`,
      `select first_name, last_name ${AWAY} where first_day<='2026-10-25' and last_day>='2026-10-19' and absence_type='vacation'`
    ],
    [
      'total',
      'how many sick days did we have this year',
      "select sum(working_days) from absence where absence_type='sick' and first_day>='2026-01-01'"
    ],
    [
      'average',
      'whats the average budget for a website',
      ...['true', "status<>'cancelled'", "status='completed'", "status not in ('cancelled','planned')"].map(
        (kept) => `select avg(budget) from project where project_type='Website' and ${kept}`
      )
    ],
    [
      'list',
      'deadlines this week',
      "select title from project where deadline between '2026-10-12' and '2026-10-18'",
      "select title, deadline from project where deadline between '2026-10-14' and '2026-10-18'"
    ],
    [
      'best',
      'which freelancer do we book the most',
      ...['true', "status='confirmed'"].flatMap((kept) =>
        ["'2000-01-01'", "'2026-01-01'"].flatMap((first) =>
          ["'2099-01-01'", "'2026-10-14'"].flatMap((last) =>
            ['count(*)', 'sum(days)', 'sum(fee)'].map(
              (size) =>
                `select full_name ${BOOKED} where ${kept} and start_date between ${first} and ${last} group by freelancer_id, 1 order by ${size} desc ${TOP}`
            )
          )
        )
      )
    ],
    [
      'compare',
      'did we win more pitches this year than last year',
      ...['2025-12-31', '2025-10-14'].map(
        (last) =>
          `select count(*) filter (where pitch_date>='2026-01-01'), count(*) filter (where pitch_date between '2025-01-01' and '${last}') from pitch where outcome='won'`
      )
    ],
    [
      'share',
      'how much of our time is billable',
      ...['2000-01-01', '2026-01-01', '2026-10-01', '2026-09-01'].map(
        (first) =>
          `select 100*sum(hours) filter (where billable)/sum(hours) from time_entry where work_date>='${first}'`
      ),
      'select sum(hours) from time_entry where billable',
      "select sum(hours) from time_entry where billable and work_date>='2026-01-01'"
    ],
    [
      'lookup',
      'whos our contact at bluefin travel',
      "select full_name from contact join client using (client_id) where company_name='Bluefin Travel' and is_primary",
      "select full_name from contact join client using (client_id) where company_name='Bluefin Travel'"
    ],
    [
      'time',
      'when did marlowe bank last pay',
      `select max(paid_on) ${BILLED} where company_name='Marlowe Bank'`
    ],
    [
      'group',
      'turnover by month this year',
      ...billed(
        (amount, date, kept) =>
          `select to_char(${date},'YYYY-MM'), sum(${amount}) from invoice i where ${kept} and ${date}>='2026-01-01' group by 1 order by 1`
      )
    ],
    [
      'group',
      'how many clients does each account manager have',
      ...['true', "status='active'", "status<>'former'"].map(
        (kept) =>
          `select first_name, last_name, count(*) from client join employee on employee_id=account_manager_id where ${kept} group by employee_id, 1, 2`
      )
    ],
    [
      'list',
      'i need a freelancer for motion design',
      "select full_name from freelancer where skill='Motion design' and available",
      "select full_name from freelancer where skill='Motion design'"
    ],
    [
      'count',
      'how many invoices are overdue',
      "select count(*) from invoice where status='sent' and due_date<'2026-10-14'"
    ],
    [
      'total',
      'what did we spend on taxis this year',
      "select sum(amount) from expense where category='Taxi' and expense_date>='2026-01-01'"
    ],
    [
      'best',
      'most expensive project we ever did',
      ...['true', "status<>'cancelled'", "status='completed'", "status not in ('cancelled','planned')"].map(
        (kept) => `select title from project where ${kept} order by budget desc ${TOP}`
      ),
      ...['net_amount', 'gross_amount'].flatMap((amount) =>
        COUNTED.map(
          (kept) =>
            `select title from invoice i join project using (project_id) where ${kept} group by project_id, 1 order by sum(${amount}) desc ${TOP}`
        )
      )
    ],
    [
      'count',
      'كم عميلاً جديداً كسبنا هذا العام؟',
      "select count(*) from client where client_since>='2026-01-01'",
      "select count(*) from pitch where outcome='won' and pitch_date>='2026-01-01'"
    ],
    [
      'total',
      'كم ساعة اشتغلنا في شهر سبتمبر؟',
      "select sum(hours) from time_entry where work_date between '2026-09-01' and '2026-09-30'",
      "select sum(hours) from time_entry where work_date between '2026-09-01' and '2026-09-30' and project_id is not null"
    ],
    [
      'best',
      'من أغلى مستقل عندنا؟',
      `select full_name from freelancer order by day_rate desc ${TOP}`,
      `select full_name ${BOOKED} group by freelancer_id, 1 order by sum(fee) desc ${TOP}`,
      `select full_name ${BOOKED} where status='confirmed' group by freelancer_id, 1 order by sum(fee) desc ${TOP}`
    ],
    [
      'group',
      'عدد المشاريع حسب النوع',
      ...['true', "status<>'cancelled'", "status='running'"].map(
        (kept) => `select project_type, count(*) from project where ${kept} group by 1`
      )
    ],
    [
      'total',
      'كم دفعنا للمستقلين الشهر الماضي؟',
      "select sum(fee) from freelancer_booking where paid_on between '2026-09-01' and '2026-09-30'",
      "select sum(fee) from freelancer_booking where start_date between '2026-09-01' and '2026-09-30' and status='confirmed'"
    ],
    [
      'list',
      'مين في إجازة اليوم؟',
      `select first_name, last_name ${AWAY} where '2026-10-14' between first_day and last_day and absence_type='vacation'`,
      `select first_name, last_name ${AWAY} where '2026-10-14' between first_day and last_day`
    ],
    [
      'hard',
      'how long do clients take to pay on average',
      'select avg(paid_on-invoice_date) from invoice',
      "select avg(paid_on-invoice_date) from invoice where invoice_date>='2026-01-01'",
      'select company_name, avg(paid_on-invoice_date) from invoice join client using (client_id) where paid_on is not null group by client_id, 1'
    ],
    [
      'hard',
      'which running projects are already over their planned hours',
      ...['true', 'billable'].map(
        (kept) =>
          `select title from project join time_entry using (project_id) where status='running' and ${kept} group by project_id, 1 having sum(hours)>planned_hours`
      )
    ],
    [
      'hard',
      'active clients we have no project for at the moment',
      ...[
        "='running'",
        "in ('running','on hold')",
        "in ('running','planned')",
        "in ('running','on hold','planned')"
      ].map(
        (state) =>
          `select company_name from client c where status='active' and not exists (select from project p where p.client_id=c.client_id and p.status ${state})`
      )
    ],
    [
      'hard',
      'who logged less than 30 hours last week',
      `select first_name, last_name ${LOGGED} where work_date between '2026-10-05' and '2026-10-11' group by employee_id, 1, 2 having sum(hours)<30`,
      "select first_name, last_name from employee e left join time_entry t on t.employee_id=e.employee_id and work_date between '2026-10-05' and '2026-10-11' where end_date is null group by e.employee_id, 1, 2 having coalesce(sum(hours),0)<30"
    ],
    ['unknown', 'how many clicks did the medora ads get'],
    ['unknown', 'what rent do we pay for the office'],
    ['unknown', 'كم متابعاً جديداً جاءنا على إنستغرام هذا الشهر؟']
  ],
  dairy: [
    [
      'total',
      'how much milk came in yesterday',
      ...TAKEN.map((kept) => `select sum(mdltr) from mlkdlv where mddat=20261013 and ${kept}`)
    ],
    [
      'count',
      'how many farmers do we have',
      "select count(*) from frmmst where fmdel=' '",
      'select count(*) from frmmst',
      'select count(distinct fmno) from mlkdlv where mddat>=20261001',
      'select count(distinct fmno) from mlkdlv where mddat between 20260901 and 20260930'
    ],
    [
      'group',
      'litres per route last month',
      ...TAKEN.map(
        (kept) =>
          `select runam, sum(mdltr) ${MILK} join rutmst on runo=fmruno where mddat between 20260901 and 20260930 and ${kept} group by 1`
      )
    ],
    [
      'best',
      'who brought us the most milk in september',
      ...TAKEN.map(
        (kept) =>
          `select fmnam ${MILK} where mddat between 20260901 and 20260930 and ${kept} group by fmno, 1 order by sum(mdltr) desc ${TOP}`
      )
    ],
    ['lookup', 'brandreth phone number', "select fmtel from frmmst where fmnam='Brandreth H.'"],
    [
      'list',
      'what are we running low on',
      "select pdnam from prdmst where pdstk<pdmin and pdstk>0 and pddel=' '",
      "select pdnam from prdmst where pdstk<pdmin and pddel=' '",
      'select pdnam from prdmst where pdstk<=pdmin'
    ],
    [
      'lookup',
      'how much is the farmhouse cheddar',
      "select pdprc from prdmst where pdnam='Farmhouse cheddar 400g'"
    ],
    [
      'total',
      'how much do the shops still owe us',
      "select sum(ohamt) from ordhdr where ohsts='D' and ohpdt=0",
      "select sum(ohamt) from ordhdr where ohsts<>'X' and ohpdt=0",
      "select shnam, sum(ohamt) from ordhdr join shpmst using (shno) where ohsts='D' and ohpdt=0 group by shno, 1",
      "select shnam, sum(ohamt) from ordhdr join shpmst using (shno) where ohsts<>'X' and ohpdt=0 group by shno, 1"
    ],
    [
      'list',
      'which orders go out tomorrow',
      ...["ohsts<>'X'", 'true'].flatMap((kept) => [
        `select ohno from ordhdr where ohdlv=20261015 and ${kept}`,
        `select shnam from ordhdr join shpmst using (shno) where ohdlv=20261015 and ${kept}`
      ])
    ],
    [
      'group',
      'sales per product group this year',
      ...['ohdat', 'ohdlv'].flatMap((date) =>
        ORDERS.flatMap((kept) =>
          ['olamt', 'olqty'].map(
            (size) =>
              `select cdtxt, sum(${size}) ${SOLD} ${GROUP} where ${date} between 20260101 and 20261231 and ${kept} group by 1`
          )
        )
      )
    ],
    [
      'best',
      'which product do shops send back most',
      ...['count(*)', 'sum(rgqty)', 'sum(rgamt)'].flatMap((size) =>
        [0, 20260101].map(
          (first) =>
            `select pdnam ${RETURNED} where rgdat>=${first} group by pdno, 1 order by ${size} desc ${TOP}`
        )
      )
    ],
    [
      'average',
      'average fat this month',
      ...TAKEN.flatMap((kept) => [
        `select avg(mdfat) from mlkdlv where mddat>=20261001 and ${kept}`,
        `select sum(mdfat*mdltr)/sum(mdltr) from mlkdlv where mddat>=20261001 and ${kept}`
      ])
    ],
    [
      'count',
      'how many deliveries did we have to reject this year',
      "select count(*) from mlkdlv where mdgrd='R' and mddat>=20260101"
    ],
    [
      'time',
      'when did fenwick last deliver',
      `select ${day('max(mddat)')} ${MILK} where fmnam='Fenwick L.'`,
      `select max(mddat) ${MILK} where fmnam='Fenwick L.'`
    ],
    [
      'compare',
      'did we sell more cheese in september than in august',
      ...['ohdat', 'ohdlv'].flatMap((date) =>
        ORDERS.flatMap((kept) =>
          ['olamt', 'olqty'].map(
            (size) =>
              `select sum(${size}) filter (where div(${date},100)=202609), sum(${size}) filter (where div(${date},100)=202608) ${SOLD} where pdgrp='C' and ${kept}`
          )
        )
      )
    ],
    [
      'share',
      'how much of the milk this year was second grade',
      ...TAKEN.flatMap((kept) => [
        `select 100*sum(mdltr) filter (where mdgrd='B')/sum(mdltr) from mlkdlv where mddat>=20260101 and ${kept}`,
        `select 100.0*count(*) filter (where mdgrd='B')/count(*) from mlkdlv where mddat>=20260101 and ${kept}`
      ]),
      "select sum(mdltr) from mlkdlv where mddat>=20260101 and mdgrd='B'"
    ],
    ['lookup', 'who drives the lake route', "select rudrv from rutmst where runam='Lake route'"],
    [
      'total',
      'what did we pay the farmers in august',
      ...['fpnet', 'fpgrs'].flatMap((amount) => [
        `select sum(${amount}) from frmpay where div(fppdt,100)=202608`,
        `select sum(${amount}) from frmpay where fpper=202608`,
        `select sum(${amount}) from frmpay where fpper=202608 and fppdt>0`
      ])
    ],
    [
      'best',
      'best customer last year?',
      ...['ohdat', 'ohdlv', 'ohpdt'].flatMap((date) =>
        ORDERS.flatMap((kept) =>
          ['sum(ohamt)', 'count(*)'].map(
            (size) =>
              `select shnam from ordhdr join shpmst using (shno) where div(${date},10000)=2025 and ${kept} group by shno, 1 order by ${size} desc ${TOP}`
          )
        )
      )
    ],
    [
      'count',
      'cancelled orders this year',
      "select count(*) from ordhdr where ohsts='X' and ohdat>=20260101",
      "select count(*) from ordhdr where ohsts='X' and ohdlv>=20260101",
      "select ohno from ordhdr where ohsts='X' and ohdat>=20260101"
    ],
    ['list', 'which farmers are new this year', 'select fmnam from frmmst where fmjdt>=20260101'],
    [
      'list',
      'what expires this week',
      ...[20261012, 20261014].flatMap((first) => [
        `select btno from batch where btexp between ${first} and 20261018`,
        `select distinct pdnam from batch join prdmst using (pdno) where btexp between ${first} and 20261018`
      ])
    ],
    [
      'total',
      'كم لتر حليب وصلنا اليوم؟',
      ...TAKEN.map((kept) => `select sum(mdltr) from mlkdlv where mddat=20261014 and ${kept}`)
    ],
    [
      'count',
      'كم طلبية جاءتنا في سبتمبر؟',
      'select count(*) from ordhdr where div(ohdat,100)=202609',
      "select count(*) from ordhdr where div(ohdat,100)=202609 and ohsts<>'X'"
    ],
    [
      'best',
      'ما أكثر منتج مبيعاً هذا العام؟',
      ...ORDERS.flatMap((kept) =>
        ['sum(olqty)', 'sum(olamt)', 'count(*)'].map(
          (size) =>
            `select pdnam ${SOLD} where ohdat>=20260101 and ${kept} group by pdno, 1 order by ${size} desc ${TOP}`
        )
      )
    ],
    [
      'group',
      'عدد المحلات في كل مدينة',
      "select shtwn, count(*) from shpmst where shdel=' ' group by 1",
      'select shtwn, count(*) from shpmst group by 1'
    ],
    [
      'average',
      'كم متوسط قيمة الطلبية؟',
      ...ORDERS.flatMap((kept) =>
        [0, 20260101].map((first) => `select avg(ohamt) from ordhdr where ohdat>=${first} and ${kept}`)
      )
    ],
    [
      'list',
      'من هم المزارعون في Netherby؟',
      "select fmnam from frmmst where fmvil='Netherby' and fmdel=' '",
      "select fmnam from frmmst where fmvil='Netherby'"
    ],
    [
      'hard',
      "which farmers haven't delivered anything for two weeks",
      ...["fmdel=' '", 'true'].map(
        (kept) =>
          `select fmnam from frmmst f where ${kept} and not exists (select from mlkdlv m where m.fmno=f.fmno and mddat>=20260930)`
      )
    ],
    [
      'hard',
      'who gets the most milk out of each cow',
      ...[0, 20260101, 20260901].flatMap((first) =>
        ['avg', 'sum'].map(
          (size) =>
            `select fmnam ${MILK} where mddat>=${first} group by fmno, 1, fmcow order by ${size}(mdltr)/fmcow desc ${TOP}`
        )
      )
    ],
    [
      'hard',
      'shops that ordered last year but not anymore this year',
      ...['true', "ohsts<>'X'"].map(
        (kept) =>
          `select shnam from ordhdr join shpmst using (shno) where ${kept} group by shno, 1 having max(ohdat) between 20250101 and 20251231`
      )
    ],
    [
      'hard',
      'are we paying more per litre than last year',
      ...[20251231, 20251014].flatMap((last) =>
        TAKEN.flatMap((kept) =>
          ['avg(mdprc)', 'sum(mdamt)/sum(mdltr)'].map((price) => {
            const year = (first: number, end: number) =>
              `(select ${price} from mlkdlv where mddat between ${first} and ${end} and ${kept})`;
            return `select ${year(20260101, 20261014)}, ${year(20250101, last)}`;
          })
        )
      )
    ],
    ['unknown', 'how many calves were born this year'],
    ['unknown', 'how warm is it in the cold store right now'],
    ['unknown', 'كم كانت فاتورة الكهرباء الشهر الماضي؟']
  ]
};
