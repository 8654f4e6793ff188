import type { Question } from '../../answers.ts';

/** Today, for the one who asks. */
export const TODAY = '2026-05-27';
const TOP = 'fetch first 1 rows with ties';

/** The same query for each of the ways to put what is in place of `@`. */
const each = (sql: string, ...ways: string[]) => ways.map((way) => sql.replaceAll('@', way));
/** Invoiced: before or after tax, with or without the cancelled ones. */
const invoiced = (sql: string) =>
  each(sql, 'net_amount', 'total_amount').flatMap((one) => [
    one,
    one.replace('where', "where status<>'cancelled' and")
  ]);
const CUSTOMER = 'from project p join customer c on c.id=p.customer_id';
const BILLED = 'from invoice i join project p on p.id=project_id join customer c on c.id=customer_id';

/** Trips that were made, or all that were ordered, with or without those to come; never the deleted ones. */
const trips = (sql: string) =>
  each(sql, "jb_rs='A' and jb_stat='D'", "jb_rs='A'", "jb_rs='A' and jb_stat<>'B'");
/** Takings: the fares, or the fares with the tips. */
const takings = (sql: string) => each(sql, 'sum(jb_fare)', 'sum(jb_fare+jb_tip)');
/** A number such as 20260527 as a month: 2026-05, or 202605. */
const months = (sql: string, column: string) =>
  each(sql, `to_char(to_date(${column}::text,'YYYYMMDD'),'YYYY-MM')`, `${column}/100`);
const CAR = 'from tx_job join tx_veh on vh_no=jb_vhno';
const ACCOUNT = "from tx_job join tx_acct on ac_no=jb_acno where jb_rs='A'";

export const QUESTIONS: Record<string, Question[]> = {
  carpentry: [
    [
      'count',
      'how many projects are we working on right now',
      "select count(*) from project where status='in_progress'"
    ],
    [
      'count',
      'how many quotes did we send last month',
      "select count(*) from quote where sent_on>='2026-04-01' and sent_on<'2026-05-01'"
    ],
    [
      'count',
      'how many kitchens did we finish last year?',
      "select count(*) from project where category='kitchen' and finished_on>='2025-01-01' and finished_on<'2026-01-01'"
    ],
    ['count', 'كم عميل عندنا في Ashby؟', "select count(*) from customer where town='Ashby'"],
    [
      'total',
      'how much did we invoice in march',
      ...invoiced("select sum(@) from invoice where issued_on>='2026-03-01' and issued_on<'2026-04-01'")
    ],
    [
      'total',
      'total hours worked last week',
      "select sum(hours) from time_entry where work_date>='2026-05-18' and work_date<'2026-05-25'",
      "select sum(hours) from time_entry where work_date>='2026-05-17' and work_date<'2026-05-24'"
    ],
    [
      'total',
      'how much money do customers still owe us',
      ...each("select sum(@) from invoice where status='sent'", 'total_amount', 'net_amount')
    ],
    [
      'total',
      'كم صرفنا على المواد هذه السنة؟',
      "select sum(quantity*unit_cost) from material_usage where used_on>='2026-01-01'"
    ],
    [
      'average',
      "what's the average price of a staircase",
      "select avg(agreed_price) from project where category='staircase'",
      "select avg(agreed_price) from project where category='staircase' and status<>'cancelled'",
      "select avg(agreed_price) from project where category='staircase' and status='completed'",
      "select avg(amount) from quote where title like '%staircase'",
      "select avg(amount) from quote where title like '%staircase' and status='accepted'",
      "select avg(amount) from quote where title like '%staircase' and status<>'draft'"
    ],
    [
      'average',
      'كم متوسط قيمة عروض الأسعار هذا العام؟',
      "select avg(amount) from quote where created_on>='2026-01-01'",
      "select avg(amount) from quote where created_on>='2026-01-01' and status<>'draft'",
      "select avg(amount) from quote where sent_on>='2026-01-01'"
    ],
    [
      'best',
      'who worked the most hours this month',
      `select first_name, last_name from time_entry t join employee e on e.id=employee_id where work_date>='2026-05-01' group by e.id order by sum(hours) desc ${TOP}`
    ],
    [
      'best',
      "who's our biggest customer?",
      ...each(
        `select c.name ${BILLED} where @ group by c.id order by sum(total_amount) desc ${TOP}`,
        'true',
        "i.status<>'cancelled'",
        "i.status='paid'"
      ),
      ...each(
        `select c.name ${CUSTOMER} where @ group by c.id order by sum(agreed_price) desc ${TOP}`,
        'true',
        "status<>'cancelled'",
        "status='completed'"
      ),
      ...each(
        `select c.name ${CUSTOMER} where @ group by c.id order by count(*) desc ${TOP}`,
        'true',
        "status<>'cancelled'"
      )
    ],
    [
      'best',
      'which material do we spend the most on',
      `select name from material_usage u join material m on m.id=material_id group by m.id order by sum(quantity*unit_cost) desc ${TOP}`
    ],
    ['group', 'projects by status', 'select status, count(*) from project group by 1'],
    [
      'group',
      'hours per person in april',
      "select first_name, last_name, sum(hours) from time_entry t join employee e on e.id=employee_id where work_date>='2026-04-01' and work_date<'2026-05-01' group by e.id"
    ],
    [
      'group',
      'average price for each type of project',
      ...each(
        'select category, avg(agreed_price) from project where @ group by 1',
        'true',
        "status<>'cancelled'",
        "status='completed'"
      )
    ],
    ['group', 'مجموع ساعات العمل حسب نوع المهمة', 'select task, sum(hours) from time_entry group by 1'],
    [
      'month',
      'how much have we invoiced per month this year',
      ...invoiced(
        "select to_char(issued_on,'YYYY-MM'), sum(@) from invoice where issued_on>='2026-01-01' group by 1 order by 1"
      )
    ],
    [
      'month',
      'number of quotes by month in 2025',
      ...each(
        "select to_char(@,'YYYY-MM'), count(*) from quote where extract(year from @)=2025 group by 1 order by 1",
        'created_on',
        'sent_on'
      ),
      "select to_char(created_on,'YYYY-MM'), count(*) from quote where extract(year from created_on)=2025 and status<>'draft' group by 1 order by 1"
    ],
    [
      'list',
      'which invoices are overdue',
      "select invoice_number from invoice where status='sent' and due_on<'2026-05-27'"
    ],
    [
      'list',
      'show me the last 3 quotes we sent',
      'select quote_number from quote where sent_on is not null order by sent_on desc limit 3'
    ],
    [
      'list',
      'what materials do we need to reorder?',
      'select name from material where stock_quantity<=reorder_level',
      'select name from material where stock_quantity<reorder_level'
    ],
    [
      'list',
      'المشاريع اللي موعد تسليمها الشهر الجاي',
      ...each(
        "select name, deadline from project where deadline>='2026-06-01' and deadline<'2026-07-01' and @",
        'true',
        "status<>'cancelled'",
        "status not in ('cancelled','completed')"
      )
    ],
    ['detail', 'phone number of the marwick hotel', "select phone from customer where name='Marwick Hotel'"],
    [
      'detail',
      'when was invoice INV-2025-090 paid',
      "select paid_on from invoice where invoice_number='INV-2025-090'"
    ],
    [
      'detail',
      'how much is a sheet of birch plywood',
      "select unit_price from material where name like 'Birch plywood%'"
    ],
    [
      'follow',
      ['how many hours did Yusuf work in april', 'and in may?'],
      "select sum(hours) from time_entry where employee_id=2 and work_date>='2026-05-01'"
    ],
    [
      'follow',
      ['how many quotes were rejected this year', 'and how many accepted?'],
      ...each(
        "select count(*) from quote where status='accepted' and @>='2026-01-01'",
        'decided_on',
        'created_on',
        'sent_on'
      )
    ],
    [
      'hard',
      'what percentage of our quotes gets accepted',
      ...each(
        "select 100.0*count(*) filter (where status='accepted')/count(*) from quote where @",
        'true',
        "status<>'draft'",
        "status not in ('draft','sent')",
        "status in ('accepted','rejected')"
      )
    ],
    [
      'hard',
      'which of the running projects have already taken more hours than we estimated',
      ...each(
        'select p.name from project p join time_entry t on t.project_id=p.id where status@ group by p.id having sum(hours)>estimated_hours',
        "='in_progress'",
        " in ('in_progress','on_hold')"
      )
    ],
    [
      'hard',
      'how many days does it take customers to pay, on average',
      'select avg(paid_on-issued_on) from invoice where paid_on is not null'
    ],
    [
      'hard',
      'قارن لي فواتير الربع الأول من هذه السنة بالربع الأول من السنة الماضية',
      ...invoiced(
        "select sum(@) filter (where issued_on>='2026-01-01'), sum(@) filter (where issued_on<'2026-01-01') from invoice where extract(quarter from issued_on)=1 and issued_on>='2025-01-01'"
      ),
      ...each(
        "select count(*) filter (where issued_on>='2026-01-01'), count(*) filter (where issued_on<'2026-01-01') from invoice where extract(quarter from issued_on)=1 and issued_on>='2025-01-01' and @",
        'true',
        "status<>'cancelled'"
      )
    ],
    ['unknown', 'how many days of holiday does Megan have left'],
    ['unknown', 'how much oak did we throw away as offcuts last month'],
    ['unknown', 'كم شكوى وصلتنا من العملاء هذا الشهر؟']
  ],
  taxi: [
    [
      'count',
      'how many trips yesterday',
      ...trips('select count(*) from tx_job where @ and jb_date=20260526')
    ],
    [
      'count',
      'how many drivers do we have',
      "select count(*) from tx_drv where dr_rs='A' and dr_end=0",
      "select count(*) from tx_drv where dr_rs='A'"
    ],
    [
      'count',
      'كم رحلة انلغت هذا الشهر؟',
      "select count(*) from tx_job where jb_rs='A' and jb_stat='X' and jb_date/100=202605"
    ],
    [
      'count',
      'how many no-shows have we had this year',
      "select count(*) from tx_job where jb_rs='A' and jb_stat='N' and jb_date/10000=2026"
    ],
    [
      'total',
      'what were our takings last month',
      ...takings("select @ from tx_job where jb_rs='A' and jb_date/100=202604")
    ],
    [
      'total',
      'كم كيلومتر قطعنا الشهر الماضي؟',
      "select sum(jb_km) from tx_job where jb_rs='A' and jb_date/100=202604"
    ],
    ['average', 'average fare', ...trips('select avg(jb_fare) from tx_job where @')],
    [
      'average',
      'how many km is a trip to the airport on average',
      ...trips("select avg(jb_km) from tx_job where @ and jb_tozn='AP'")
    ],
    [
      'best',
      'which driver brought in the most money last month?',
      ...takings(
        `select dr_name from tx_job join tx_drv on dr_no=jb_drno where jb_rs='A' and jb_date/100=202604 group by dr_name order by @ desc ${TOP}`
      )
    ],
    [
      'best',
      'busiest pickup area',
      ...trips(
        `select zn_name from tx_job join tx_zone on zn_cd=jb_fromzn where @ group by 1 order by count(*) desc ${TOP}`
      )
    ],
    [
      'best',
      'which car did the most trips this year',
      ...['vh_plate', 'vh_no'].flatMap((car) =>
        trips(
          `select ${car} ${CAR} where @ and jb_date between 20260101 and 20260527 group by 1 order by count(*) desc ${TOP}`
        )
      )
    ],
    [
      'best',
      'مين أكثر شركة طلبت منا رحلات هذه السنة؟',
      ...each(
        `select ac_name ${ACCOUNT} and jb_date/10000=2026 and @ group by 1 order by count(*) desc ${TOP}`,
        'true',
        "jb_stat='D'"
      )
    ],
    [
      'best',
      'longest trip we ever did',
      "select max(jb_km) from tx_job where jb_rs='A'",
      `select jb_no from tx_job where jb_rs='A' order by jb_km desc ${TOP}`
    ],
    [
      'group',
      'trips by payment method',
      ...trips(
        "select cd_text, count(*) from tx_job join tx_code on cd_type='PAY' and cd_val=jb_pay where @ group by 1"
      )
    ],
    [
      'group',
      'how many cars of each type do we have',
      "select cd_text, count(*) from tx_veh join tx_code on cd_type='VTYPE' and cd_val=vh_type where vh_rs='A' group by 1"
    ],
    [
      'group',
      'complaints this year by type',
      "select cd_text, count(*) from tx_cmpl join tx_code on cd_type='CPTYP' and cd_val=cp_type where cp_rs='A' and cp_date/10000=2026 group by 1"
    ],
    [
      'group',
      'إيراد كل سائق في شهر أبريل',
      ...takings(
        "select dr_name, @ from tx_job join tx_drv on dr_no=jb_drno where jb_rs='A' and jb_date/100=202604 group by 1"
      )
    ],
    [
      'month',
      'revenue by month in 2025',
      ...takings(
        "select MONTH, @ from tx_job where jb_rs='A' and jb_date/10000=2025 group by 1 order by 1"
      ).flatMap((sql) => months(sql.replace('MONTH', '@'), 'jb_date'))
    ],
    [
      'month',
      'how many complaints did we get each month this year',
      ...months(
        "select @, count(*) from tx_cmpl where cp_rs='A' and cp_date/10000=2026 group by 1 order by 1",
        'cp_date'
      )
    ],
    [
      'list',
      'bookings for tomorrow',
      "select jb_no from tx_job where jb_rs='A' and jb_date=20260528",
      "select jb_time, jb_fromzn from tx_job where jb_rs='A' and jb_date=20260528",
      "select left(lpad(jb_time::text,4,'0'),2)||':'||right(jb_time::text,2), zn_name from tx_job join tx_zone on zn_cd=jb_fromzn where jb_rs='A' and jb_date=20260528"
    ],
    [
      'list',
      'which complaints are still open?',
      ...each("select @ from tx_cmpl where cp_rs='A' and cp_closed=0", 'cp_no', 'cp_text')
    ],
    [
      'list',
      "which drivers' licences run out this year",
      ...each(
        "select dr_name from tx_drv where dr_rs='A' and @",
        'dr_licexp/10000=2026',
        'dr_licexp/10000=2026 and dr_end=0',
        'dr_licexp between 20260527 and 20261231'
      )
    ],
    [
      'list',
      'السيارات اللي انتهى فحصها',
      ...each("select @ from tx_veh where vh_rs='A' and vh_inspdt<20260527", 'vh_plate', 'vh_no', 'vh_make')
    ],
    ['detail', 'phone number of sheila grant', "select dr_tel from tx_drv where dr_name='Sheila Grant'"],
    [
      'detail',
      'who drove job 43850',
      'select dr_name from tx_job join tx_drv on dr_no=jb_drno where jb_no=43850'
    ],
    [
      'detail',
      'when is the next inspection of NV21 ESH',
      ...each(
        "select @ from tx_veh where vh_plate='NV21 ESH'",
        'vh_inspdt',
        "to_date(vh_inspdt::text,'YYYYMMDD')"
      )
    ],
    [
      'follow',
      ['how many trips did Hassan Mourad do in march', 'and in april?'],
      ...trips('select count(*) from tx_job where @ and jb_drno=212 and jb_date/100=202604')
    ],
    [
      'follow',
      ['how much did we spend on fuel in march', 'and april?'],
      "select sum(fl_amt) from tx_fuel where fl_rs='A' and fl_date/100=202604"
    ],
    [
      'hard',
      'at what hour of the day are we busiest',
      ...trips(`select jb_time/100 from tx_job where @ group by 1 order by count(*) desc ${TOP}`)
    ],
    [
      'hard',
      'which account customers have spent more than their credit limit this month',
      `select ac_name ${ACCOUNT} and jb_date/100=202605 group by ac_name, ac_crlim having sum(jb_fare)>ac_crlim`
    ],
    [
      'hard',
      'what percentage of trips got cancelled this year',
      ...each(
        "select 100.0*count(*) filter (where jb_stat='X')/count(*) from tx_job where jb_rs='A' and jb_date/10000=2026 and @",
        'true',
        'jb_date<=20260527',
        "jb_stat<>'B'"
      )
    ],
    [
      'hard',
      'كم نكسب على كل كيلومتر حسب نوع السيارة؟',
      ...each(
        `select cd_text, @ ${CAR} join tx_code on cd_type='VTYPE' and cd_val=vh_type where jb_rs='A' and jb_km>0 group by 1`,
        'sum(jb_fare)/sum(jb_km)',
        'sum(jb_fare+jb_tip)/sum(jb_km)',
        'avg(jb_fare/jb_km)'
      )
    ],
    ['unknown', 'how long do passengers wait for a car on average'],
    ['unknown', 'how many speeding fines did Viktor Danko get this year'],
    ['unknown', 'كم راتب Ibrahim Salman؟']
  ]
};
