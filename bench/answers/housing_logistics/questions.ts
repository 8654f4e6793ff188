import type { Question } from '../../answers.ts';

/** Today, for the one who asks. */
export const TODAY = '2026-10-14';
const TOP = 'fetch first 1 rows with ties';
/** Every way to choose one condition of each list. */
const ways = (write: (...chosen: string[]) => string, ...lists: string[][]): string[] =>
  lists
    .reduce<string[][]>((rows, list) => rows.flatMap((row) => list.map((each) => [...row, each])), [[]])
    .map((row) => write(...row));
/** A column within [first, next). */
const within = (column: string, first: string, next: string) =>
  `${column}>='${first}' and ${column}<'${next}'`;

const KEPT = ['', " and status<>'cancelled'"];
const YEAR = ['2026-01-01', '2027-01-01'] as const;
/** What counts as revenue: parcels by day of booking or delivery, or invoices by their date or payment. */
const revenue = (shown: (day: string) => string, first: string, next: string, rest = '') => [
  ...ways(
    (day, kept) =>
      `select ${shown(day)} sum(price) from parcel where ${within(day, first, next)}${kept} ${rest}`,
    ['booked_at', 'delivered_at'],
    [...KEPT, " and status not in ('cancelled','lost')", " and status='delivered'"]
  ),
  ...ways(
    (amount, day, kept) =>
      `select ${shown(day)} sum(${amount}) from invoice where ${within(day, first, next)}${kept} ${rest}`,
    ['net_amount', 'total_amount'],
    ['invoice_date', 'paid_on'],
    KEPT
  )
];
const BY_CUSTOMER = 'from parcel join customer c using (customer_id)';
const ROUND = 'from delivery_attempt join route using (route_id) join courier using (courier_id)';
const LATE = "from parcel where promised_on<'2026-10-14' and delivered_at is null and status";
const delivered = (first: string, next: string) =>
  `select count(*) from parcel where ${within('delivered_at', first, next)}`;

const RUNNING = `"StartDate"<='2026-10-14' and ("EndDate" is null or "EndDate">='2026-10-14')`;
const LET = 'from "Tenancies" join "Tenants" using ("TenantId")';
const PLACE = 'from "Flats" f join "Buildings" b using ("BuildingId")';
const DONE = ['"CompletedOn"', '"ReportedAt"'];
const OPEN = `"Status" in ('New','Scheduled')`;
const BALANCE = `(select coalesce(sum("Amount"),0) from "RentCharges" c where c."TenancyId"=t."TenancyId" and "DueDate"<='2026-10-14')-(select coalesce(sum("Amount"),0) from "RentPayments" p where p."TenancyId"=t."TenancyId" and not "Bounced")`;

export const QUESTIONS: Record<string, Question[]> = {
  logistics: [
    [
      'count',
      'how many parcels were booked yesterday',
      ...ways(
        (kept) =>
          `select count(*) from parcel where ${within('booked_at', '2026-10-13', '2026-10-14')}${kept}`,
        KEPT
      )
    ],
    [
      'count',
      'how many parcels are out for delivery right now',
      "select count(*) from parcel where status='out_for_delivery'"
    ],
    [
      'count',
      'how many parcels did we lose this year',
      "select count(*) from parcel where status='lost' and booked_at>='2026-01-01'",
      "select count(*) from parcel where status='lost' and promised_on>='2026-01-01'",
      "select count(*) from claim where reason='lost' and opened_on>='2026-01-01'"
    ],
    [
      'count',
      'كم طردًا سلّمنا الأسبوع الماضي؟',
      delivered('2026-10-05', '2026-10-12'),
      delivered('2026-10-04', '2026-10-11'),
      delivered('2026-10-07', '2026-10-14'),
      delivered('2026-10-07', '2026-10-15'),
      delivered('2026-10-08', '2026-10-15')
    ],
    [
      'count',
      'how many vans do we have?',
      "select count(*) from vehicle where vehicle_type='van'",
      "select count(*) from vehicle where vehicle_type='van' and in_service"
    ],
    ['total', 'revenue last month', ...revenue(() => '', '2026-09-01', '2026-10-01')],
    [
      'total',
      'how much do customers still owe us',
      "select sum(total_amount) from invoice where status='open'"
    ],
    [
      'total',
      'what did we spend on fuel in september',
      `select sum(amount) from fuel_purchase where ${within('purchased_on', '2026-09-01', '2026-10-01')}`
    ],
    [
      'total',
      'كم كيلومترًا قطعت سياراتنا هذا الشهر؟',
      "select sum(distance_km) from route where route_date>='2026-10-01'"
    ],
    [
      'average',
      'average weight of a parcel',
      ...ways((kept) => `select avg(weight_kg) from parcel where true${kept}`, KEPT)
    ],
    [
      'best',
      "who's our biggest customer",
      ...ways(
        (since, kept, by) =>
          `select customer_name ${BY_CUSTOMER} where ${since}${kept} group by c.customer_id order by ${by} desc ${TOP}`,
        ['true', "booked_at>='2026-01-01'"],
        KEPT,
        ['count(*)', 'sum(price)']
      ),
      `select customer_name from invoice join customer c using (customer_id) where status<>'cancelled' group by c.customer_id order by sum(total_amount) desc ${TOP}`
    ],
    [
      'best',
      'which courier delivered the most parcels in september',
      `select first_name, last_name ${ROUND} where result='delivered' and ${within('attempted_at', '2026-09-01', '2026-10-01')} group by courier.courier_id order by count(*) desc ${TOP}`
    ],
    [
      'best',
      'where do most of our parcels go',
      ...ways(
        (kept) =>
          `select recipient_city from parcel where true${kept} group by 1 order by count(*) desc ${TOP}`,
        KEPT
      ),
      `select depot_name from parcel join depot on depot_id=destination_depot_id group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'best',
      'من أكثر عميل أرسل طرودًا هذا العام؟',
      ...ways(
        (kept) =>
          `select customer_name ${BY_CUSTOMER} where booked_at>='2026-01-01'${kept} group by c.customer_id order by count(*) desc ${TOP}`,
        KEPT
      )
    ],
    [
      'best',
      'which van costs us the most in diesel',
      ...ways(
        (since) =>
          `select plate_number from fuel_purchase join vehicle using (vehicle_id) where vehicle_type='van' and ${since} group by 1 order by sum(amount) desc ${TOP}`,
        ['true', "fuel_purchase.purchased_on>='2026-01-01'"]
      )
    ],
    ['group', 'parcels by status', 'select status, count(*) from parcel group by 1'],
    [
      'group',
      'how many parcels does each depot send out',
      ...ways(
        (name, kept) =>
          `select ${name}, count(*) from parcel join depot on depot_id=origin_depot_id where true${kept} group by 1`,
        ['depot_name', 'city'],
        KEPT
      )
    ],
    [
      'group',
      'عدد الطرود حسب نوع الخدمة هذا الشهر',
      ...ways(
        (kept) =>
          `select service_name, count(*) from parcel join service using (service_id) where booked_at>='2026-10-01'${kept} group by 1`,
        KEPT
      )
    ],
    [
      'time',
      'revenue per month this year',
      ...revenue((day) => `to_char(${day},'YYYY-MM'),`, ...YEAR, 'group by 1 order by 1')
    ],
    [
      'share',
      'what percentage of our parcels goes express',
      ...ways(
        (kept) =>
          `select 100.0*count(*) filter (where service_name='Express')/count(*) from parcel join service using (service_id) where true${kept}`,
        KEPT
      )
    ],
    [
      'list',
      'which parcels are late',
      `select tracking_number ${LATE} in ('booked','in_transit','out_for_delivery')`
    ],
    [
      'list',
      'overdue invoices',
      "select invoice_number from invoice where status='open' and due_date<'2026-10-14'",
      "select invoice_number from invoice where status='open' and due_date<='2026-10-14'"
    ],
    [
      'list',
      'pickups for tomorrow please',
      "select customer_name from pickup join customer using (customer_id) where pickup_date='2026-10-15'",
      "select pickup_id from pickup where pickup_date='2026-10-15'"
    ],
    [
      'list',
      'which vehicles are due for inspection this month',
      `select plate_number from vehicle where ${within('next_inspection_on', '2026-10-01', '2026-11-01')}`,
      "select plate_number from vehicle where next_inspection_on<'2026-11-01'"
    ],
    ['lookup', 'where is parcel NX4176505', "select status from parcel where tracking_number='NX4176505'"],
    ['lookup', 'phone number of the hull depot?', "select phone from depot where city='Hull'"],
    [
      'lookup',
      'متى موعد الفحص القادم للسيارة YK21 HTD؟',
      "select next_inspection_on from vehicle where plate_number='YK21 HTD'"
    ],
    [
      'compare',
      'did we ship more in september than in august',
      ...KEPT.flatMap((kept) => {
        const month = (first: string, next: string) =>
          `(select count(*) from parcel where ${within('booked_at', first, next)}${kept})`;
        const [august, september] = [month('2026-08-01', '2026-09-01'), month('2026-09-01', '2026-10-01')];
        return [`select ${august}, ${september}`, `select ${september}-${august}`];
      })
    ],
    [
      'hard',
      'what percentage of parcels arrives on time',
      ...ways(
        (among) =>
          `select 100.0*count(*) filter (where delivered_at::date<=promised_on)/count(*) from parcel where ${among}`,
        [
          'delivered_at is not null',
          "status<>'cancelled'",
          "status<>'cancelled' and promised_on<'2026-10-14'",
          "status in ('delivered','returned','lost')",
          "status in ('delivered','lost')",
          "status in ('delivered','returned')",
          "delivered_at>='2026-01-01'"
        ]
      )
    ],
    [
      'hard',
      "how many customers haven't sent anything in the last 3 months",
      ...ways(
        (kept, blocked, known) =>
          `select count(*) from customer c where not exists (select from parcel p where p.customer_id=c.customer_id and booked_at>='2026-07-14'${kept})${blocked}${known}`,
        KEPT,
        ['', ' and not is_blocked'],
        [
          '',
          " and registered_on<'2026-07-14'",
          ' and exists (select from parcel p where p.customer_id=c.customer_id)'
        ]
      )
    ],
    [
      'hard',
      'how long does a delivery take on average',
      'select avg(extract(epoch from delivered_at-booked_at))/86400 from parcel',
      'select avg(extract(epoch from delivered_at-booked_at))/3600 from parcel',
      'select avg(delivered_at::date-booked_at::date) from parcel'
    ],
    [
      'hard',
      'كم طردًا احتاج إلى أكثر من محاولة توصيل؟',
      'select count(*) from (select 1 from delivery_attempt group by parcel_id having count(*)>1) x',
      "select count(*) from (select 1 from delivery_attempt group by parcel_id having count(*)>1 and bool_or(result='delivered')) x"
    ],
    ['unknown', 'what rating do customers give our couriers'],
    ['unknown', 'how much do we pay our drivers per month'],
    ['unknown', 'كم مخالفة سرعة حصل عليها السائقون هذا العام؟']
  ],
  housing: [
    [
      'count',
      'how many flats are empty at the moment',
      `select count(*) from "Flats" where "Status"='Vacant'`,
      `select count(*) from "Flats" where "Status"<>'Occupied'`
    ],
    [
      'count',
      'how many tenants do we have',
      'select count(*) from "Tenants"',
      `select count(distinct "TenantId") from "Tenancies" where ${RUNNING}`
    ],
    ['count', 'how many repairs are still open', `select count(*) from "Repairs" where ${OPEN}`],
    [
      'count',
      'كم طلب إصلاح وصلنا هذا الشهر؟',
      `select count(*) from "Repairs" where "ReportedAt">='2026-10-01'`,
      `select count(*) from "Repairs" where "ReportedAt">='2026-10-01' and "Status"<>'Cancelled'`
    ],
    [
      'count',
      'how many people are waiting for a 2 bedroom flat',
      `select count(*) from "WaitingList" where "BedroomsNeeded"=2 and "Status"='Waiting'`,
      `select sum("HouseholdSize") from "WaitingList" where "BedroomsNeeded"=2 and "Status"='Waiting'`
    ],
    [
      'total',
      'how much rent came in last month',
      ...ways(
        (kept) =>
          `select sum("Amount") from "RentPayments" where ${within('"PaidOn"', '2026-09-01', '2026-10-01')}${kept}`,
        ['', ' and not "Bounced"']
      )
    ],
    [
      'total',
      'what have we spent on repairs so far this year',
      ...ways((day) => `select sum("Cost") from "Repairs" where ${day}>='2026-01-01'`, DONE)
    ],
    [
      'total',
      'كم دفع المستأجرون نقدًا هذا العام؟',
      `select sum("Amount") from "RentPayments" where "Method"='Cash' and "PaidOn">='2026-01-01'`
    ],
    [
      'total',
      'how much deposit money are we holding',
      'select sum("Deposit") from "Tenancies" where "DepositReturnedOn" is null',
      `select sum("Deposit") from "Tenancies" where ${RUNNING}`
    ],
    [
      'average',
      'average rent for a 2 bed?',
      'select avg("MonthlyRent") from "Flats" where "Bedrooms"=2',
      `select avg("MonthlyRent") from "Flats" where "Bedrooms"=2 and "Status"='Occupied'`,
      `select avg(t."MonthlyRent") from "Tenancies" t join "Flats" using ("FlatId") where "Bedrooms"=2 and ${RUNNING}`
    ],
    [
      'best',
      'which building has the most repairs',
      ...ways(
        (since, kept) =>
          `select b."Name" from "Repairs" r join "Flats" using ("FlatId") join "Buildings" b using ("BuildingId") where ${since}${kept} group by 1 order by count(*) desc ${TOP}`,
        ['true', `"ReportedAt">='2026-01-01'`, `r.${OPEN}`],
        ['', ` and r."Status"<>'Cancelled'`]
      )
    ],
    [
      'best',
      'what kind of repair do we get most often',
      ...ways(
        (what, kept) =>
          `select ${what} from "Repairs" where ${kept} group by 1 order by count(*) desc ${TOP}`,
        ['"Category"', '"Description"'],
        ['true', `"Status"<>'Cancelled'`]
      )
    ],
    [
      'best',
      'which contractor did we pay the most this year',
      ...ways(
        (day) =>
          `select "Name" from "Repairs" join "Contractors" using ("ContractorId") where ${day}>='2026-01-01' and "Cost" is not null group by 1 order by sum("Cost") desc ${TOP}`,
        DONE
      )
    ],
    [
      'best',
      'ما أكبر شقة عندنا؟',
      `select "FlatNumber", b."Name" ${PLACE} order by "AreaSqm" desc ${TOP}`,
      `select "FlatId" from "Flats" order by "AreaSqm" desc ${TOP}`
    ],
    [
      'best',
      'who has been living with us the longest',
      `select "FirstName", "LastName" ${LET} where ${RUNNING} order by "StartDate" ${TOP}`
    ],
    ['group', 'flats per building', `select b."Name", count(*) ${PLACE} group by 1`],
    [
      'group',
      'repair costs by category this year',
      ...ways(
        (day) => `select "Category", sum("Cost") from "Repairs" where ${day}>='2026-01-01' group by 1`,
        DONE
      )
    ],
    ['group', 'عدد الشقق حسب عدد غرف النوم', 'select "Bedrooms", count(*) from "Flats" group by 1'],
    [
      'time',
      'rent received per month this year',
      ...ways(
        (kept) =>
          `select to_char("PaidOn",'YYYY-MM'), sum("Amount") from "RentPayments" where "PaidOn">='2026-01-01'${kept} group by 1 order by 1`,
        ['', ' and not "Bounced"']
      )
    ],
    [
      'share',
      'what percent of the flats is occupied',
      `select 100.0*count(*) filter (where "Status"='Occupied')/count(*) from "Flats"`,
      `select 100.0*count(*) filter (where "Status"='Occupied')/count(*) from "Flats" where "Status"<>'Renovation'`
    ],
    [
      'list',
      'who is moving out next month',
      `select "FirstName", "LastName" ${LET} where ${within('"EndDate"', '2026-11-01', '2026-12-01')}`
    ],
    [
      'list',
      "urgent repairs that aren't done yet",
      ...ways(
        (what) => `select ${what} from "Repairs" where "Priority" in ('Urgent','Emergency') and ${OPEN}`,
        ['"Description"', '"RepairId"', '"FlatId", "Category"']
      )
    ],
    [
      'list',
      'show me the complaints nobody has resolved',
      'select "Subject" from "Complaints" where "ResolvedOn" is null',
      'select "ComplaintId" from "Complaints" where "ResolvedOn" is null'
    ],
    [
      'list',
      'which plumbers do we work with',
      `select "Name" from "Contractors" where "Trade"='Plumbing'`,
      `select "Name" from "Contractors" where "Trade"='Plumbing' and "IsActive"`
    ],
    [
      'lookup',
      "what's Victor Begum's phone number",
      `select "Phone" from "Tenants" where "FirstName"='Victor' and "LastName"='Begum'`
    ],
    [
      'lookup',
      'who lives in flat 18 in garden row',
      `select "FirstName", "LastName" ${LET} join "Flats" using ("FlatId") join "Buildings" b using ("BuildingId") where b."Name"='Garden Row' and "FlatNumber"=18 and ${RUNNING}`
    ],
    [
      'lookup',
      'ما رقم هاتف Fenwick Plumbing؟',
      `select "Phone" from "Contractors" where "Name"='Fenwick Plumbing'`
    ],
    [
      'compare',
      'did we spend more on heating or on plumbing this year',
      ...ways(
        (day) =>
          `select "Category", sum("Cost") from "Repairs" where "Category" in ('Heating','Plumbing') and ${day}>='2026-01-01' group by 1`,
        DONE
      ),
      ...ways(
        (day) =>
          `select "Trade", sum("Cost") from "Repairs" join "Contractors" using ("ContractorId") where "Trade" in ('Heating','Plumbing') and ${day}>='2026-01-01' group by 1`,
        DONE
      )
    ],
    [
      'hard',
      'who is behind with the rent',
      `select "FirstName", "LastName" from "Tenancies" t join "Tenants" using ("TenantId") where ${BALANCE}>0`,
      `select "FirstName", "LastName" from "Tenancies" t join "Tenants" using ("TenantId") where ${BALANCE}>0 and ${RUNNING}`
    ],
    [
      'hard',
      'how long does it take us to finish a repair on average',
      'select avg("CompletedOn"-"ReportedAt"::date) from "Repairs"',
      'select avg(extract(epoch from "CompletedOn"-"ReportedAt"))/86400 from "Repairs"',
      'select avg(extract(epoch from "CompletedOn"-"ReportedAt"))/3600 from "Repairs"'
    ],
    [
      'hard',
      "which flats haven't had a gas check in the last 12 months",
      ...ways(
        (what, since, kept) =>
          `select ${what} ${PLACE} where not exists (select from "GasChecks" g where g."FlatId"=f."FlatId" and ${since})${kept}`,
        ['b."Name", "FlatNumber"', '"FlatId"'],
        [`"CheckedOn">='2025-10-14'`, `"NextDueOn">='2026-10-14'`],
        ['', ` and "Status"='Occupied'`]
      )
    ],
    [
      'hard',
      'كم مستأجرًا يسكن عندنا منذ أكثر من عشر سنوات؟',
      `select count(*) from "Tenancies" where ${RUNNING} and "StartDate"<'2016-10-14'`
    ],
    ['unknown', 'how many of our tenants have a dog'],
    ['unknown', 'how much electricity did keel tower use last month'],
    ['unknown', 'كم موقف سيارات فارغًا لدينا؟']
  ]
};
