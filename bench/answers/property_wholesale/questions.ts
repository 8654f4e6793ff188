import type { Question } from '../../answers.ts';

/** Today, for the one who asks. */
export const TODAY = '2026-07-22';
const TOP = 'fetch first 1 rows with ties';
const FLAT = 'join flats f on f.id=flat_id join buildings b on b.id=building_id';
const LET =
  'from leases l join flats f on f.id=flat_id join buildings b on b.id=building_id join tenants t on t.id=tenant_id';
/** A query for all repairs, for those that weren't cancelled, and for those that are done; `?` is the place of the condition. */
const repairs = (sql: string) =>
  ['true', "status<>'cancelled'", "status='done'"].map((each) => sql.replace('?', each));
/** A query for all orders, for those that weren't cancelled, and for those that were delivered. */
const orders = (sql: string) => ['true', "oh_stat<>'X'", "oh_stat='D'"].map((each) => sql.replace('?', each));
/** The same of a time, by the day of the order or of the delivery. */
const sales = (sql: string, from: number, to: number) => [
  ...orders(sql.replace('?', `oh_date between ${from} and ${to} and ?`)),
  sql.replace('?', `oh_deldt between ${from} and ${to} and oh_stat='D'`)
];
const LINES = 'from orddtl join ordhdr on oh_ord=od_ord join itmmas on im_item=od_item';

export const QUESTIONS: Record<string, Question[]> = {
  property: [
    ['count', 'how many flats do we manage?', 'select count(*) from flats'],
    [
      'count',
      'كم عدد المستأجرين عندنا؟',
      'select count(*) from tenants',
      "select count(distinct tenant_id) from leases where status='active'"
    ],
    [
      'count',
      'how many repairs were reported last week',
      ...[
        ['2026-07-13', '2026-07-20'],
        ['2026-07-12', '2026-07-19'],
        ['2026-07-15', '2026-07-22'],
        ['2026-07-15', '2026-07-23'],
        ['2026-07-16', '2026-07-23']
      ].map(
        ([from, to]) => `select count(*) from repairs where reported_at>='${from}' and reported_at<'${to}'`
      )
    ],
    [
      'count',
      'how many urgent repairs have we had this year',
      ...repairs("select count(*) from repairs where priority='urgent' and reported_at>='2026-01-01' and ?")
    ],
    ['count', 'How many of our buildings have a lift?', 'select count(*) from buildings where has_lift'],
    [
      'total',
      'how much rent came in last month',
      "select sum(amount) from rent_payments where paid_on>='2026-06-01' and paid_on<'2026-07-01'",
      "select sum(amount) from rent_payments where due_date>='2026-06-01' and due_date<'2026-07-01' and paid_on is not null"
    ],
    [
      'total',
      'what did we spend on plumbing in 2025',
      "select sum(cost) from repairs where category='plumbing' and extract(year from reported_at)=2025",
      "select sum(cost) from repairs where category='plumbing' and extract(year from completed_on)=2025",
      "select sum(cost) from repairs r join contractors c on c.id=contractor_id where trade='plumbing' and extract(year from reported_at)=2025",
      "select sum(cost) from repairs r join contractors c on c.id=contractor_id where trade='plumbing' and extract(year from completed_on)=2025"
    ],
    [
      'total',
      'كم صرفنا على الصيانة في الربع الأول من هذه السنة؟',
      "select sum(cost) from repairs where reported_at>='2026-01-01' and reported_at<'2026-04-01'",
      "select sum(cost) from repairs where completed_on>='2026-01-01' and completed_on<'2026-04-01'"
    ],
    [
      'average',
      "what's the average rent for a 2 bedroom flat",
      "select avg(monthly_rent) from leases l join flats f on f.id=flat_id where bedrooms=2 and status='active'",
      "select avg(monthly_rent) from leases l join flats f on f.id=flat_id where bedrooms=2 and status in ('active','signed')",
      "select avg(monthly_rent) from leases l join flats f on f.id=flat_id where bedrooms=2 and status<>'cancelled'",
      'select avg(monthly_rent) from leases l join flats f on f.id=flat_id where bedrooms=2'
    ],
    ['average', 'average cost of a repair?', 'select avg(cost) from repairs'],
    [
      'average',
      'how big are our flats on average',
      'select avg(area_sqm) from flats',
      'select avg(bedrooms) from flats'
    ],
    [
      'best',
      'which building has the most repairs',
      ...repairs(`select b.name from repairs r ${FLAT} where ? group by 1 order by count(*) desc ${TOP}`)
    ],
    [
      'best',
      'whats the biggest flat we have',
      'select max(area_sqm) from flats',
      `select flat_number, name from flats f join buildings b on b.id=building_id order by area_sqm desc ${TOP}`
    ],
    [
      'best',
      'most expensive repair last year',
      'select max(cost) from repairs where extract(year from reported_at)=2025',
      `select description from repairs where extract(year from reported_at)=2025 and cost is not null order by cost desc ${TOP}`,
      'select max(cost) from repairs where extract(year from completed_on)=2025',
      `select description from repairs where extract(year from completed_on)=2025 and cost is not null order by cost desc ${TOP}`
    ],
    [
      'best',
      'ما هو أعلى إيجار شهري عندنا؟',
      'select max(monthly_rent) from leases',
      "select max(monthly_rent) from leases where status='active'"
    ],
    [
      'group',
      'عدد الشقق في كل مبنى',
      'select name, count(*) from flats f join buildings b on b.id=building_id group by 1'
    ],
    [
      'group',
      'repairs by category this year',
      ...repairs("select category, count(*) from repairs where reported_at>='2026-01-01' and ? group by 1")
    ],
    [
      'group',
      'how many jobs has each contractor done for us',
      ...repairs(
        'select company_name, count(*) from repairs r join contractors c on c.id=contractor_id where ? group by 1'
      )
    ],
    [
      'group',
      'rent payments by payment method',
      'select method, count(*) from rent_payments where method is not null group by 1',
      'select method, sum(amount) from rent_payments where method is not null group by 1'
    ],
    [
      'month',
      'rent received per month this year',
      "select to_char(paid_on,'YYYY-MM'), sum(amount) from rent_payments where paid_on>='2026-01-01' group by 1 order by 1",
      "select to_char(due_date,'YYYY-MM'), sum(amount) from rent_payments where due_date>='2026-01-01' and paid_on is not null group by 1 order by 1"
    ],
    [
      'month',
      'number of repairs by month in 2025',
      ...repairs(
        "select to_char(reported_at,'YYYY-MM'), count(*) from repairs where extract(year from reported_at)=2025 and ? group by 1 order by 1"
      )
    ],
    [
      'list',
      'show me the last 10 repairs',
      'select description, reported_at::date from repairs order by repairs.reported_at desc limit 10',
      'select id, reported_at::date from repairs order by repairs.reported_at desc limit 10',
      "select description, reported_at::date from repairs where status<>'cancelled' order by repairs.reported_at desc limit 10",
      "select description, completed_on from repairs where status='done' order by completed_on desc, reported_at desc limit 10"
    ],
    [
      'list',
      'which leases end next month?',
      "select l.id, end_date from leases l where end_date>='2026-08-01' and end_date<'2026-09-01'",
      `select t.first_name, t.last_name ${LET} where end_date>='2026-08-01' and end_date<'2026-09-01'`,
      `select b.name, flat_number ${LET} where end_date>='2026-08-01' and end_date<'2026-09-01'`
    ],
    [
      'list',
      'اعرض طلبات الصيانة المفتوحة',
      "select description, reported_at::date from repairs where status='open'",
      "select id, description from repairs where status='open'",
      "select description, reported_at::date from repairs where status in ('open','scheduled')",
      "select id, description from repairs where status in ('open','scheduled')"
    ],
    [
      'detail',
      'phone number of joel keller',
      "select phone from tenants where first_name='Joel' and last_name='Keller'"
    ],
    ['detail', 'متى تم بناء Linden House؟', "select year_built from buildings where name='Linden House'"],
    [
      'follow',
      ['كم طلب صيانة وصلنا في مايو؟', 'وفي يونيو؟'],
      ...repairs(
        "select count(*) from repairs where reported_at>='2026-06-01' and reported_at<'2026-07-01' and ?"
      ).slice(0, 2)
    ],
    [
      'follow',
      ['how many flats are there in Harbour View', 'and in Station Terrace?'],
      "select count(*) from flats f join buildings b on b.id=building_id where name='Station Terrace'"
    ],
    [
      'hard',
      'which flats are empty at the moment',
      "select name, flat_number from flats f join buildings b on b.id=building_id where not exists (select from leases where flat_id=f.id and status='active')",
      "select flat_number from flats f where not exists (select from leases where flat_id=f.id and status='active')",
      "select name, flat_number from flats f join buildings b on b.id=building_id where not exists (select from leases where flat_id=f.id and status in ('active','signed'))"
    ],
    [
      'hard',
      "who hasn't paid their July rent yet?",
      "select distinct first_name, last_name from rent_payments p join leases l on l.id=lease_id join tenants t on t.id=tenant_id where due_date='2026-07-01' and paid_on is null"
    ],
    [
      'hard',
      'who lives in flat 4C in Cedar Court',
      `select first_name, last_name ${LET} where b.name='Cedar Court' and flat_number='4C' and status='active'`
    ],
    [
      'hard',
      'how many days does it take on average until a repair is done',
      'select avg(completed_on-reported_at::date) from repairs',
      'select avg(extract(epoch from completed_on-reported_at)/86400) from repairs'
    ],
    ['unknown', 'which tenants have a dog?'],
    ['unknown', 'when does the gas safety certificate for Mill Row expire'],
    ['unknown', 'كم موقف سيارات يوجد في Harbour View؟']
  ],
  wholesale: [
    [
      'count',
      'how many customers have we got',
      "select count(*) from cusmas where cm_del='N'",
      'select count(*) from cusmas'
    ],
    [
      'count',
      'how many orders came in yesterday?',
      ...orders('select count(*) from ordhdr where oh_date=20260721 and ?').slice(0, 2)
    ],
    [
      'count',
      'كم طلبية ألغيت هذا العام؟',
      "select count(*) from ordhdr where oh_stat='X' and oh_date>=20260101"
    ],
    [
      'count',
      'how many hotels do we supply',
      "select count(*) from cusmas where cm_type='HO' and cm_del='N'",
      "select count(*) from cusmas where cm_type='HO'",
      "select count(distinct oh_cust) from ordhdr join cusmas on cm_no=oh_cust where cm_type='HO'",
      "select count(distinct oh_cust) from ordhdr join cusmas on cm_no=oh_cust where cm_type='HO' and cm_del='N'"
    ],
    [
      'total',
      'what were our total sales in June',
      ...sales('select sum(oh_total) from ordhdr where ?', 20260601, 20260630)
    ],
    [
      'total',
      'turnover so far this year',
      ...sales('select sum(oh_total) from ordhdr where ?', 20260101, 20260722)
    ],
    [
      'total',
      'كم بلغت مبيعاتنا في الربع الثاني من 2026؟',
      ...sales('select sum(oh_total) from ordhdr where ?', 20260401, 20260630)
    ],
    [
      'total',
      'how many bags of mozzarella did we sell this year',
      ...sales(`select sum(od_qty) ${LINES} where im_desc like 'MOZZARELLA%' and ?`, 20260101, 20260722)
    ],
    [
      'average',
      'average order value this year',
      ...sales('select avg(oh_total) from ordhdr where ?', 20260101, 20260722)
    ],
    [
      'average',
      'ما متوسط الحد الائتماني للعملاء؟',
      "select avg(cm_crlim) from cusmas where cm_del='N'",
      'select avg(cm_crlim) from cusmas'
    ],
    [
      'best',
      "who's our biggest customer",
      ...orders(
        `select cm_name from ordhdr join cusmas on cm_no=oh_cust where ? group by 1 order by sum(oh_total) desc ${TOP}`
      ),
      ...orders(
        `select cm_name from ordhdr join cusmas on cm_no=oh_cust where ? group by 1 order by count(*) desc ${TOP}`
      )
    ],
    [
      'best',
      'best selling product this year?',
      ...sales(
        `select im_desc ${LINES} where ? group by 1 order by sum(od_qty) desc ${TOP}`,
        20260101,
        20260722
      ),
      ...sales(
        `select im_desc ${LINES} where ? group by 1 order by sum(od_amt) desc ${TOP}`,
        20260101,
        20260722
      )
    ],
    [
      'best',
      'which rep sold the most last month',
      ...sales(
        `select rp_name from ordhdr join repmas on rp_code=oh_rep where ? group by 1 order by sum(oh_total) desc ${TOP}`,
        20260601,
        20260630
      )
    ],
    [
      'best',
      'أي صنف كميته في المخزن هي الأقل؟',
      `select im_desc from itmmas order by im_stock ${TOP}`,
      `select im_desc from itmmas where im_del='N' order by im_stock ${TOP}`
    ],
    [
      'group',
      'sales per rep this year',
      ...sales(
        'select rp_name, sum(oh_total) from ordhdr join repmas on rp_code=oh_rep where ? group by 1',
        20260101,
        20260722
      ),
      ...sales('select oh_rep, sum(oh_total) from ordhdr where ? group by 1', 20260101, 20260722)
    ],
    [
      'group',
      'customers by town',
      "select cm_town, count(*) from cusmas where cm_town is not null and cm_del='N' group by 1",
      'select cm_town, count(*) from cusmas where cm_town is not null group by 1'
    ],
    [
      'group',
      'how many products do we have in each product group',
      ...["im_del='N'", 'true'].flatMap((each) => [
        `select ct_text, count(*) from itmmas join codtab on ct_tab='IGRP' and ct_code=im_grp where ${each} group by 1`,
        `select im_grp, count(*) from itmmas where ${each} group by 1`
      ])
    ],
    [
      'group',
      'عدد الطلبيات حسب الحالة',
      "select ct_text, count(*) from ordhdr join codtab on ct_tab='OSTA' and ct_code=oh_stat group by 1",
      'select oh_stat, count(*) from ordhdr group by 1'
    ],
    [
      'month',
      'sales by month this year',
      ...orders(
        "select to_char(to_date(oh_date::text,'YYYYMMDD'),'YYYY-MM'), sum(oh_total) from ordhdr where oh_date>=20260101 and ? group by 1 order by 1"
      ),
      "select to_char(to_date(oh_deldt::text,'YYYYMMDD'),'YYYY-MM'), sum(oh_total) from ordhdr where oh_deldt>=20260101 and oh_stat='D' group by 1 order by 1"
    ],
    [
      'month',
      'How many orders did we get per month in 2025?',
      ...orders(
        "select to_char(to_date(oh_date::text,'YYYYMMDD'),'YYYY-MM'), count(*) from ordhdr where oh_date between 20250101 and 20251231 and ? group by 1 order by 1"
      ).slice(0, 2)
    ],
    [
      'list',
      'show the last 10 orders',
      ...orders('select oh_ord from ordhdr where ? order by oh_date desc, oh_ord desc limit 10').slice(0, 2)
    ],
    [
      'list',
      'which orders are still open',
      "select oh_ord from ordhdr where oh_stat='O'",
      "select oh_ord from ordhdr where oh_stat in ('O','P')"
    ],
    [
      'list',
      'اعرض العملاء في CASTLEBY',
      "select cm_name from cusmas where cm_town='CASTLEBY' and cm_del='N'",
      "select cm_name from cusmas where cm_town='CASTLEBY'"
    ],
    ['list', 'list our suppliers in Italy', "select sm_name from supmas where sm_ctry='IT'"],
    ['detail', 'phone number for hotel jasmine', "select cm_tel from cusmas where cm_name='HOTEL JASMINE'"],
    [
      'detail',
      'how much basmati rice is in stock',
      "select im_stock from itmmas where im_desc like 'BASMATI%'"
    ],
    [
      'follow',
      ['how many customers does Rita Voss look after', 'and Tom Baxter?'],
      "select count(*) from cusmas where cm_rep='TB' and cm_del='N'",
      "select count(*) from cusmas where cm_rep='TB'"
    ],
    [
      'follow',
      ['total sales in april', 'and in may?'],
      ...sales('select sum(oh_total) from ordhdr where ?', 20260501, 20260531)
    ],
    [
      'hard',
      'which products are below their reorder level',
      "select im_desc from itmmas where im_stock<im_reord and im_del='N'",
      'select im_desc from itmmas where im_stock<im_reord',
      "select im_desc from itmmas where im_stock<=im_reord and im_del='N'",
      'select im_desc from itmmas where im_stock<=im_reord'
    ],
    [
      'hard',
      "which customers haven't ordered anything this year?",
      ...["cm_del='N'", 'true'].flatMap((each) =>
        orders(
          `select cm_name from cusmas where ${each} and not exists (select from ordhdr where oh_cust=cm_no and oh_date>=20260101 and ?)`
        ).slice(0, 2)
      )
    ],
    [
      'hard',
      'how much did we make on each product group this year, after what the goods cost us',
      ...sales(
        `select ct_text, sum(od_amt-od_qty*im_cost) ${LINES} join codtab on ct_tab='IGRP' and ct_code=im_grp where ? group by 1`,
        20260101,
        20260722
      ),
      ...sales(`select im_grp, sum(od_amt-od_qty*im_cost) ${LINES} where ? group by 1`, 20260101, 20260722)
    ],
    [
      'hard',
      'did we sell more this June than last June?',
      ...orders(
        'select sum(oh_total) from ordhdr where oh_date/100 in (202506,202606) and ? group by oh_date/100'
      ),
      "select sum(oh_total) from ordhdr where oh_deldt/100 in (202506,202606) and oh_stat='D' group by oh_deldt/100"
    ],
    ['unknown', 'which driver delivers to Cafe Anchor?'],
    ['unknown', 'how much do our customers still owe us'],
    ['unknown', 'متى تنتهي صلاحية الزبادي الموجود في المخزن؟']
  ]
};
