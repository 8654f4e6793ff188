import type { Question } from '../../answers.ts';

/** Today, for the one who asks. */
export const TODAY = '2026-10-28';
const TOP = 'fetch first 1 rows with ties';
/** The same SQL with each of several conditions in place of `$`. */
const each = (sql: string, ...conditions: string[]) =>
  conditions.map((condition) => sql.replaceAll('$', () => condition));

// riding
const BOOKED = 'from lesson_bookings b join lessons l on l.id=lesson_id';
// recruiting
const PLACED =
  'from "Placement" p join "Candidate" c on c.id="candidateId" join "Vacancy" v on v.id="vacancyId"';
// brewery
const DELIVERED = "dh_sts='D' and dh_del='N'";
const NOT_CANCELLED = "dh_sts<>'X' and dh_del='N'";
const NOT_DELETED = "dh_del='N'";
const YEAR = 'dh_dat between 20260101 and 20261231';
const SO_FAR = 'dh_dat between 20260101 and 20261028';
const LINES = 'from dlvlin join dlvhdr on dh_no=dl_no join prdmst on pr_cod=dl_prd';

export const QUESTIONS: Record<string, Question[]> = {
  riding: [
    [
      'count',
      'how many horses do we have',
      "select count(*) from horses where status<>'sold'",
      'select count(*) from horses'
    ],
    ['count', 'how many new riders this year', "select count(*) from riders where joined_on>='2026-01-01'"],
    [
      'count',
      'how many lessons got cancelled in september',
      "select count(*) from lessons where status='cancelled' and starts_at>='2026-09-01' and starts_at<'2026-10-01'"
    ],
    [
      'count',
      'كم درساً عندنا هذا الشهر؟',
      ...each(
        "select count(*) from lessons where starts_at>='2026-10-01' and $",
        "starts_at<'2026-11-01'",
        "starts_at<'2026-11-01' and status<>'cancelled'",
        "starts_at<'2026-10-29'",
        "starts_at<'2026-10-29' and status<>'cancelled'",
        "starts_at<'2026-11-01' and status='completed'"
      )
    ],
    [
      'total',
      'what did we spend on the vet in 2025',
      ...each('select sum(amount) from vet_bills where extract(year from $)=2025', 'visit_date', 'paid_on')
    ],
    ['total', 'total of unpaid vet bills', 'select sum(amount) from vet_bills where paid_on is null'],
    [
      'total',
      'كم كلّفنا العلف هذا العام؟',
      "select sum(cost) from feed_deliveries where delivered_on>='2026-01-01'"
    ],
    [
      'average',
      'what does a private lesson cost on average',
      ...each(
        `select avg(price) ${BOOKED} where lesson_type='private' and $`,
        'true',
        'cancelled_at is null',
        "starts_at>='2026-01-01'"
      )
    ],
    ['average', 'average vet bill', 'select avg(amount) from vet_bills'],
    [
      'best',
      'which horse costs us the most at the vet?',
      `select name from vet_bills v join horses h on h.id=horse_id group by h.id order by sum(amount) desc ${TOP}`
    ],
    [
      'best',
      'busiest instructor this year',
      ...each(
        `select first_name, last_name from lessons l join instructors i on i.id=instructor_id where starts_at>='2026-01-01' and $ group by i.id order by count(*) desc ${TOP}`,
        'true',
        "status='completed'"
      ),
      `select first_name, last_name from lessons l join instructors i on i.id=instructor_id where starts_at>='2026-01-01' and status='completed' group by i.id order by sum(duration_minutes) desc ${TOP}`
    ],
    ['best', 'whats our tallest horse', `select name from horses order by height_cm desc ${TOP}`],
    [
      'best',
      'من أكثر راكب حجز دروساً هذا العام؟',
      ...each(
        `select first_name, last_name ${BOOKED} join riders r on r.id=rider_id where $ group by r.id order by count(*) desc ${TOP}`,
        "starts_at>='2026-01-01'",
        "starts_at>='2026-01-01' and cancelled_at is null",
        "booked_at>='2026-01-01'",
        "booked_at>='2026-01-01' and cancelled_at is null"
      )
    ],
    [
      'group',
      'horses per stable',
      'select s.name, count(*) from horses h join stables s on s.id=stable_id group by 1'
    ],
    [
      'group',
      'how many riders at each level',
      'select level, count(*) from riders group by 1',
      'select level, count(*) from riders where is_active group by 1'
    ],
    [
      'group',
      'lesson income by type of lesson this year',
      ...each(
        `select lesson_type, sum(price) ${BOOKED} where $ group by 1`,
        "starts_at>='2026-01-01' and cancelled_at is null",
        "starts_at>='2026-01-01' and starts_at<'2026-10-29' and cancelled_at is null",
        "starts_at>='2026-01-01' and status='completed' and cancelled_at is null",
        "starts_at>='2026-01-01' and paid_on is not null",
        "paid_on>='2026-01-01'"
      )
    ],
    [
      'group',
      'عدد الخيول حسب السلالة',
      'select breed, count(*) from horses group by 1',
      "select breed, count(*) from horses where status<>'sold' group by 1"
    ],
    [
      'month',
      'lessons per month in 2025',
      ...each(
        "select to_char(starts_at,'YYYY-MM'), count(*) from lessons where extract(year from starts_at)=2025 and $ group by 1 order by 1",
        'true',
        "status='completed'"
      )
    ],
    [
      'month',
      'vet costs by month this year',
      ...each(
        "select to_char($,'YYYY-MM'), sum(amount) from vet_bills where $>='2026-01-01' group by 1 order by 1",
        'visit_date',
        'paid_on'
      )
    ],
    [
      'list',
      'last 5 vet visits',
      'select name, visit_date from vet_bills join horses h on h.id=horse_id order by visit_date desc limit 5'
    ],
    ['list', 'which horses are resting at the moment', "select name from horses where status='resting'"],
    [
      'list',
      'show me the vet bills we still have to pay',
      'select amount from vet_bills where paid_on is null'
    ],
    [
      'list',
      'ما الدروس الباقية هذا الشهر؟',
      ...each(
        "select starts_at from lessons where starts_at<'2026-11-01' and $",
        "starts_at>='2026-10-28 10:00' and status<>'cancelled'",
        "starts_at>'2026-10-28 10:00' and status<>'cancelled'",
        "starts_at>='2026-10-28' and status<>'cancelled'",
        "starts_at>='2026-10-29' and status<>'cancelled'",
        "starts_at>='2026-10-28'"
      )
    ],
    ['detail', 'what breed is Saffron?', "select breed from horses where name='Saffron'"],
    [
      'detail',
      'phone number of Layla Saleh',
      "select phone from riders where first_name='Layla' and last_name='Saleh'"
    ],
    [
      'detail',
      'في أي إسطبل الحصان Merlin؟',
      "select s.name from horses h join stables s on s.id=stable_id where h.name='Merlin'"
    ],
    [
      'follow',
      ['how many lessons did we give in may', 'and in june?'],
      ...each(
        "select count(*) from lessons where starts_at>='2026-06-01' and starts_at<'2026-07-01' and $",
        "status='completed'",
        'true'
      )
    ],
    [
      'follow',
      ['how much did we spend on feed in 2025', 'and in 2026?'],
      "select sum(cost) from feed_deliveries where delivered_on>='2026-01-01'"
    ],
    [
      'hard',
      "which horses haven't seen the vet in the last 6 months",
      ...each(
        "select name from horses h where $ and not exists (select from vet_bills where horse_id=h.id and visit_date>='2026-04-28')",
        'true',
        "status<>'sold'",
        "status not in ('sold','retired')"
      )
    ],
    [
      'hard',
      'what percentage of lessons was cancelled this year',
      ...each(
        "select 100.0*count(*) filter (where status='cancelled')/count(*) from lessons where starts_at>='2026-01-01' and $",
        'true',
        "starts_at<'2026-10-28 10:00'",
        "starts_at<'2026-10-29'",
        "starts_at<'2026-10-28'",
        "status<>'scheduled'"
      ),
      `select 100.0*count(cancelled_at)/count(*) ${BOOKED} where starts_at>='2026-01-01'`
    ],
    [
      'hard',
      'who still owes us money for lessons, and how much?',
      ...each(
        `select first_name, last_name, sum(price) ${BOOKED} join riders r on r.id=rider_id where paid_on is null and cancelled_at is null and $ group by r.id`,
        'true',
        "status='completed'",
        "starts_at<'2026-10-29'"
      )
    ],
    [
      'hard',
      'did we earn more from lessons this september than last september',
      ...each(
        `select sum(price) filter (where $>='2026-09-01' and $<'2026-10-01'), sum(price) filter (where $>='2025-09-01' and $<'2025-10-01') ${BOOKED} where cancelled_at is null`,
        'starts_at',
        'paid_on'
      ),
      `select sum(price) filter (where starts_at>='2026-09-01' and starts_at<'2026-10-01'), sum(price) filter (where starts_at>='2025-09-01' and starts_at<'2025-10-01') ${BOOKED} where paid_on is not null`
    ],
    ['unknown', 'when was Juniper last shod'],
    ['unknown', 'how much do we pay for horse insurance'],
    ['unknown', 'كم مسابقة فزنا بها هذا العام؟']
  ],
  recruiting: [
    [
      'count',
      'how many open vacancies do we have',
      `select count(*) from "Vacancy" where status='OPEN'`,
      `select sum(positions) from "Vacancy" where status='OPEN'`
    ],
    [
      'count',
      'how many people are out working for us right now',
      `select count(*) from "Placement" where status='ACTIVE'`,
      `select count(distinct "candidateId") from "Placement" where status='ACTIVE'`,
      `select count(*) from "Candidate" where status='PLACED'`
    ],
    [
      'count',
      'new candidates this month',
      `select count(*) from "Candidate" where "registeredAt">='2026-10-01'`
    ],
    [
      'count',
      'كم مرشحاً مسجّلاً لدينا؟',
      'select count(*) from "Candidate"',
      `select count(*) from "Candidate" where status<>'INACTIVE'`
    ],
    [
      'count',
      'how many timesheets are waiting for approval',
      `select count(*) from "Timesheet" where status='SUBMITTED'`
    ],
    [
      'total',
      'how much did we invoice last month?',
      `select sum("totalAmount") from "Invoice" where "issuedAt">='2026-09-01' and "issuedAt"<'2026-10-01'`
    ],
    [
      'total',
      'total overtime hours this year',
      ...each(
        `select sum("overtimeHours") from "Timesheet" where "weekEnding">='2026-01-01' and $`,
        'true',
        "status='APPROVED'",
        "status<>'REJECTED'"
      )
    ],
    [
      'total',
      'كم مجموع الفواتير غير المدفوعة؟',
      'select sum("totalAmount") from "Invoice" where "paidAt" is null',
      'select count(*) from "Invoice" where "paidAt" is null'
    ],
    [
      'average',
      'average pay rate for nurses',
      ...each(`select avg("payRate") ${PLACED} where $`, `"jobTitle"='Nurse'`, `profession='Nurse'`),
      `select avg("hourlyRate") from "Vacancy" where "jobTitle"='Nurse'`,
      `select avg("hourlyRate") from "Vacancy" where "jobTitle"='Nurse' and status<>'CANCELLED'`,
      `select avg("desiredHourlyRate") from "Candidate" where profession='Nurse'`
    ],
    [
      'best',
      'who is our biggest client',
      ...each(
        `select "companyName" from "Invoice" i join "Client" c on c.id="clientId" where $ group by c.id order by sum("totalAmount") desc ${TOP}`,
        'true',
        `"issuedAt">='2026-01-01'`
      ),
      `select "companyName" from "Placement" p join "Vacancy" v on v.id="vacancyId" join "Client" c on c.id="clientId" group by c.id order by count(*) desc ${TOP}`,
      `select "companyName" from "Vacancy" v join "Client" c on c.id="clientId" group by c.id order by count(*) desc ${TOP}`
    ],
    [
      'best',
      'which recruiter made the most placements this year',
      ...each(
        `select name from "Placement" p join "Recruiter" r on r.id="recruiterId" where "startDate">='2026-01-01' and $ group by r.id order by count(*) desc ${TOP}`,
        'true',
        `"startDate"<='2026-10-28'`,
        `p.status<>'TERMINATED'`
      )
    ],
    [
      'best',
      'best paid job we have open',
      `select "jobTitle" from "Vacancy" where status='OPEN' order by "hourlyRate" desc ${TOP}`
    ],
    [
      'best',
      'أي عميل أرسل لنا أكبر عدد من الوظائف هذا العام؟',
      ...each(
        `select "companyName" from "Vacancy" v join "Client" c on c.id="clientId" where "publishedAt">='2026-01-01' group by c.id order by $ desc ${TOP}`,
        'count(*)',
        'sum(positions)',
        "count(*) filter (where status<>'CANCELLED')"
      )
    ],
    [
      'group',
      'candidates by profession',
      'select profession, count(*) from "Candidate" group by 1',
      `select profession, count(*) from "Candidate" where status<>'INACTIVE' group by 1`
    ],
    [
      'group',
      'how many clients do we have in each industry',
      'select industry, count(*) from "Client" group by 1',
      'select industry, count(*) from "Client" where "isActive" group by 1'
    ],
    [
      'group',
      'placements per recruiter',
      'select name, count(*) from "Placement" p join "Recruiter" r on r.id="recruiterId" group by r.id',
      `select name, count(*) from "Placement" p join "Recruiter" r on r.id="recruiterId" where status<>'TERMINATED' group by r.id`
    ],
    [
      'group',
      'عدد المرشحين في كل مدينة',
      'select city, count(*) from "Candidate" group by 1',
      `select city, count(*) from "Candidate" where status<>'INACTIVE' group by 1`
    ],
    [
      'month',
      'how many placements started each month in 2025',
      `select to_char("startDate",'YYYY-MM'), count(*) from "Placement" where extract(year from "startDate")=2025 group by 1 order by 1`
    ],
    [
      'month',
      'invoiced amount by month this year',
      `select to_char("issuedAt",'YYYY-MM'), sum("totalAmount") from "Invoice" where "issuedAt">='2026-01-01' group by 1 order by 1`
    ],
    [
      'list',
      'which invoices are overdue?',
      `select "invoiceNumber" from "Invoice" where "paidAt" is null and "dueAt"<'2026-10-28'`
    ],
    [
      'list',
      'last 5 candidates that signed up',
      'select "firstName", "lastName" from "Candidate" order by "registeredAt" desc limit 5'
    ],
    ['list', 'show me all open vacancies', `select "jobTitle" from "Vacancy" where status='OPEN'`],
    [
      'list',
      'من الموظفون الذين تنتهي عقودهم الشهر القادم؟',
      ...each(
        `select "firstName", "lastName" ${PLACED} where "endDate">='2026-11-01' and "endDate"<'2026-12-01' and $`,
        'true',
        "p.status='ACTIVE'"
      )
    ],
    [
      'detail',
      'phone number for Ashby Packaging',
      `select "contactPhone" from "Client" where "companyName"='Ashby Packaging'`
    ],
    [
      'detail',
      'which recruiter looks after Brightwell Bakery',
      `select name from "Client" c join "Recruiter" r on r.id="recruiterId" where "companyName"='Brightwell Bakery'`
    ],
    [
      'detail',
      'ما مهنة Tess Newton؟',
      `select profession from "Candidate" where "firstName"='Tess' and "lastName"='Newton'`
    ],
    [
      'follow',
      ['how many placements started in august', 'and in september?'],
      `select count(*) from "Placement" where "startDate">='2026-09-01' and "startDate"<'2026-10-01'`
    ],
    [
      'follow',
      ['how much did we invoice Northgate Logistics this year', 'and Royal Oak Hotels?'],
      `select sum("totalAmount") from "Invoice" i join "Client" c on c.id="clientId" where "companyName"='Royal Oak Hotels' and "issuedAt">='2026-01-01'`
    ],
    [
      'hard',
      'available nurses in Hull with at least 5 years experience',
      `select "firstName", "lastName" from "Candidate" where profession='Nurse' and status='AVAILABLE' and city='Hull' and "yearsOfExperience">=5`
    ],
    [
      'hard',
      'what do we earn per hour on each kind of job, after paying the worker?',
      ...each(`select $, avg("billRate"-"payRate") ${PLACED} group by 1`, '"jobTitle"', 'profession'),
      `select "jobTitle", sum("hoursWorked"*("billRate"-"payRate"))/sum("hoursWorked") from "Timesheet" t join "Placement" p on p.id="placementId" join "Vacancy" v on v.id="vacancyId" group by 1`,
      `select "jobTitle", sum("hoursWorked"*("billRate"-"payRate"))/sum("hoursWorked") from "Timesheet" t join "Placement" p on p.id="placementId" join "Vacancy" v on v.id="vacancyId" where t.status='APPROVED' group by 1`
    ],
    [
      'hard',
      "which clients haven't given us a vacancy this year",
      ...each(
        `select "companyName" from "Client" c where $ and not exists (select from "Vacancy" where "clientId"=c.id and "publishedAt">='2026-01-01')`,
        'true',
        '"isActive"'
      )
    ],
    [
      'hard',
      'how many days does it take us on average to fill a vacancy',
      ...each(
        `select avg($) from "Vacancy" where status='FILLED'`,
        'extract(epoch from "closedAt"-"publishedAt")/86400',
        '"closedAt"::date-"publishedAt"::date',
        'extract(day from "closedAt"-"publishedAt")'
      ),
      `select avg("startDate"-"publishedAt"::date) ${PLACED}`
    ],
    ['unknown', 'how many interviews did we have last week'],
    ['unknown', 'which candidates have their own car'],
    ['unknown', 'كم مرشحاً رفض عرض العمل هذا العام؟']
  ],
  brewery: [
    [
      'count',
      'how many customers do we have',
      "select count(*) from cusmst where cm_del='N'",
      'select count(*) from cusmst'
    ],
    [
      'count',
      'how many deliveries did we do last month',
      ...each(
        'select count(*) from dlvhdr where dh_dat between 20260901 and 20260930 and $',
        DELIVERED,
        NOT_DELETED
      )
    ],
    ['count', 'how many brews did we have to dump', "select count(*) from brwhdr where bh_sts='D'"],
    [
      'count',
      'كم طلبية وصّلنا هذا الشهر؟',
      ...each(
        'select count(*) from dlvhdr where dh_dat between 20261001 and 20261031 and $',
        DELIVERED,
        NOT_CANCELLED
      )
    ],
    [
      'total',
      'how many litres did we brew in 2025',
      ...each(
        'select sum(bh_ltr) from brwhdr where bh_dat between 20250101 and 20251231 and $',
        'true',
        "bh_sts<>'D'"
      )
    ],
    [
      'total',
      'total sales this year',
      ...each(
        'select sum(dh_amt) from dlvhdr where $',
        `${YEAR} and ${DELIVERED}`,
        `${YEAR} and ${NOT_CANCELLED}`,
        `${SO_FAR} and ${NOT_CANCELLED}`
      )
    ],
    [
      'total',
      'كم المبلغ الذي لم يدفعه الزبائن بعد؟',
      ...each('select sum(dh_amt) from dlvhdr where dh_pdt=0 and $', DELIVERED, NOT_CANCELLED)
    ],
    [
      'average',
      'average value of a delivery',
      ...each('select avg(dh_amt) from dlvhdr where $', DELIVERED, NOT_CANCELLED, NOT_DELETED)
    ],
    [
      'best',
      'whats our best selling beer this year',
      ...each(
        `select pr_nam ${LINES} where ${YEAR} and ${DELIVERED} group by 1 order by $ desc ${TOP}`,
        'sum(dl_qty)',
        'sum(dl_amt)'
      )
    ],
    [
      'best',
      'who is our best customer',
      ...each(
        `select cm_nam from dlvhdr join cusmst on cm_no=dh_cus where ${DELIVERED} and $ group by 1 order by sum(dh_amt) desc ${TOP}`,
        'true',
        YEAR
      ),
      `select cm_nam from dlvhdr join cusmst on cm_no=dh_cus where ${DELIVERED} group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'best',
      'which driver did the most deliveries',
      ...each(
        `select $ from dlvhdr join codtab on ct_grp='DRV' and ct_cod=dh_drv where ${DELIVERED} group by 1 order by count(*) desc ${TOP}`,
        'ct_txt',
        'dh_drv'
      )
    ],
    [
      'best',
      'ما أقوى بيرة عندنا من حيث نسبة الكحول؟',
      `select pr_nam from prdmst order by pr_abv desc ${TOP}`
    ],
    [
      'group',
      'customers per town',
      "select cm_twn, count(*) from cusmst where cm_del='N' group by 1",
      'select cm_twn, count(*) from cusmst group by 1'
    ],
    [
      'group',
      'sales per beer this year',
      ...[
        `${YEAR} and ${DELIVERED}`,
        `${YEAR} and ${NOT_CANCELLED}`,
        `${SO_FAR} and ${NOT_CANCELLED}`
      ].flatMap((when) => each(`select pr_nam, sum($) ${LINES} where ${when} group by 1`, 'dl_amt', 'dl_qty'))
    ],
    [
      'group',
      'how many pubs, restaurants and shops do we supply',
      ...["cm_del='N'", 'true'].flatMap((which) =>
        each(
          `select $, count(*) from cusmst join codtab on ct_grp='CTYP' and ct_cod=cm_typ where ${which} group by 1`,
          'ct_txt',
          'cm_typ'
        )
      )
    ],
    [
      'group',
      'كم مرة خمّرنا كل نوع من البيرة؟',
      ...["bh_sts<>'P'", 'true', "bh_sts not in ('P','D')"].flatMap((which) => [
        `select pr_nam, count(*) from brwhdr join prdmst on pr_cod=bh_prd where ${which} group by 1`,
        `select ct_txt, count(*) from brwhdr join prdmst on pr_cod=bh_prd join codtab on ct_grp='STY' and ct_cod=pr_sty where ${which} group by 1`
      ])
    ],
    [
      'month',
      'deliveries per month in 2025',
      ...each(
        "select to_char(to_date(dh_dat::text,'YYYYMMDD'),'YYYY-MM'), count(*) from dlvhdr where dh_dat between 20250101 and 20251231 and $ group by 1 order by 1",
        DELIVERED,
        NOT_DELETED
      )
    ],
    [
      'month',
      'sales by month this year',
      ...each(
        "select to_char(to_date(dh_dat::text,'YYYYMMDD'),'YYYY-MM'), sum(dh_amt) from dlvhdr where $ group by 1 order by 1",
        `${YEAR} and ${DELIVERED}`,
        `${YEAR} and ${NOT_CANCELLED}`,
        `${SO_FAR} and ${NOT_CANCELLED}`
      )
    ],
    ['list', 'what do we need to reorder', "select im_dsc from itmmst where im_qoh<im_min and im_del='N'"],
    [
      'list',
      'whats fermenting right now?',
      "select bh_no from brwhdr where bh_sts='F'",
      "select pr_nam, bh_tnk from brwhdr join prdmst on pr_cod=bh_prd where bh_sts='F'",
      "select distinct pr_nam from brwhdr join prdmst on pr_cod=bh_prd where bh_sts='F'"
    ],
    ['list', 'which deliveries are still open', "select dh_no from dlvhdr where dh_sts='O' and dh_del='N'"],
    [
      'list',
      'last 5 brews',
      ...each(
        'select bh_no from brwhdr where $ order by bh_dat desc limit 5',
        "bh_sts<>'P'",
        'true',
        "bh_sts='K'"
      )
    ],
    [
      'list',
      'من زبائننا في Merrow؟',
      "select cm_nam from cusmst where cm_twn='Merrow' and cm_del='N'",
      "select cm_nam from cusmst where cm_twn='Merrow'"
    ],
    ['detail', 'how much pale malt is left', "select im_qoh from itmmst where im_cod='MPALE'"],
    ['detail', 'phone number of the Black Swan', "select cm_tel from cusmst where cm_nam='Black Swan'"],
    ['detail', 'كم سعر Midnight Stout؟', "select pr_prc from prdmst where pr_nam='Midnight Stout'"],
    [
      'follow',
      ['how much did we sell in july', 'and in august?'],
      ...each(
        'select sum(dh_amt) from dlvhdr where dh_dat between 20260801 and 20260831 and $',
        DELIVERED,
        NOT_CANCELLED
      )
    ],
    [
      'follow',
      ['how many deliveries did The Anchor get this year', 'and Red Lion?'],
      ...each(
        `select count(*) from dlvhdr join cusmst on cm_no=dh_cus where cm_nam='Red Lion' and ${YEAR} and $`,
        DELIVERED,
        NOT_CANCELLED,
        NOT_DELETED
      )
    ],
    [
      'hard',
      "which customers haven't had a delivery in the last 3 months",
      ...["cm_del='N'", 'true'].flatMap((which) =>
        each(
          `select cm_nam from cusmst where ${which} and not exists (select from dlvhdr where dh_cus=cm_no and dh_dat>=20260728 and $)`,
          DELIVERED,
          NOT_CANCELLED,
          NOT_DELETED
        )
      )
    ],
    [
      'hard',
      'how much pale malt did we use in september',
      "select -sum(sm_qty) from stkmov where sm_itm='MPALE' and sm_typ='U' and sm_dat between 20260901 and 20260930",
      "select -sum(sm_qty) from stkmov where sm_itm='MPALE' and sm_typ in ('U','W') and sm_dat between 20260901 and 20260930"
    ],
    [
      'hard',
      'what is everything in stock worth',
      "select sum(im_qoh*im_cst) from itmmst where im_del='N'",
      'select sum(im_qoh*im_cst) from itmmst'
    ],
    [
      'hard',
      'what percentage of our sales goes to pubs',
      ...each(
        "select 100*sum(dh_amt) filter (where cm_typ='P')/sum(dh_amt) from dlvhdr join cusmst on cm_no=dh_cus where $",
        DELIVERED,
        NOT_CANCELLED,
        `${YEAR} and ${DELIVERED}`,
        `${YEAR} and ${NOT_CANCELLED}`
      )
    ],
    ['unknown', 'which pubs still have our empty kegs'],
    ['unknown', 'what did we pay the drivers last month'],
    ['unknown', 'متى تنتهي صلاحية الشعير الموجود في المخزن؟']
  ]
};
