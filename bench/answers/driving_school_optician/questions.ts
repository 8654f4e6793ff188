import type { Question } from '../../answers.ts';

/** Today, for the one who asks. */
export const TODAY = '2026-04-29';
const TOP = 'fetch first 1 rows with ties';

// The driving school
/** All lessons, those that weren't cancelled, and those that were given. */
const lessons = (write: (from: string) => string) =>
  ['true', `l."status"<>'CANCELLED'`, `l."status"='COMPLETED'`].map((status) =>
    write(`from "Lesson" l join "Instructor" i on i."id"=l."instructorId" where ${status}`)
  );
/** All payments, and those that weren't refunded. */
const payments = (write: (from: string) => string) =>
  ['true', '"refundedAt" is null'].map((kept) => write(`from "Payment" where ${kept}`));
const during = (column: string, from: string, to: string) => `and ${column}>='${from}' and ${column}<'${to}'`;
const PRACTICAL = `from "Exam" e where "type"='PRACTICAL'`;

// The optician
/** Orders without the cancelled ones, and with them. */
const orders = (write: (from: string) => string) =>
  [`or_del=0 and or_st<>'9'`, 'or_del=0'].map((kept) => write(`from op_ord where ${kept}`));
const ordersWith = (join: string, write: (from: string) => string) =>
  orders((from) => write(from.replace('op_ord', `op_ord ${join}`)));
const TESTS = 'from op_tst where ts_del=0';

export const QUESTIONS: Record<string, Question[]> = {
  driving_school: [
    [
      'count',
      'how many active students do we have right now',
      `select count(*) from "Student" where "status"='ACTIVE'`
    ],
    [
      'count',
      'how many lessons did we have in march',
      ...lessons((from) => `select count(*) ${from} ${during('"startsAt"', '2026-03-01', '2026-04-01')}`)
    ],
    [
      'count',
      'How many people passed their driving test this year?',
      `select count(*) ${PRACTICAL} and "passed" and "examDate">='2026-01-01'`
    ],
    [
      'count',
      'كم طالب جديد سجّل عندنا هذا الشهر؟',
      `select count(*) from "Student" where "registeredAt">='2026-04-01'`
    ],
    [
      'count',
      'how many no-shows last month',
      `select count(*) from "Lesson" where "status"='NO_SHOW' ${during('"startsAt"', '2026-03-01', '2026-04-01')}`
    ],
    [
      'total',
      'how much did students pay us last month',
      ...payments((from) => `select sum("amount") ${from} ${during('"paidAt"', '2026-03-01', '2026-04-01')}`)
    ],
    [
      'total',
      'what did we spend on fuel in the first quarter',
      `select sum("amount") from "CarExpense" where "category"='FUEL' ${during('"spentOn"', '2026-01-01', '2026-04-01')}`
    ],
    [
      'total',
      'كم صرفنا على تصليح السيارات السنة الماضية',
      `select sum("amount") from "CarExpense" where "category"='REPAIR' ${during('"spentOn"', '2025-01-01', '2026-01-01')}`
    ],
    [
      'average',
      'how long is a lesson on average?',
      ...lessons((from) => `select avg("durationMinutes") ${from}`)
    ],
    ['average', 'average repair bill', `select avg("amount") from "CarExpense" where "category"='REPAIR'`],
    [
      'best',
      'which instructor has given the most lessons this year',
      ...['i."firstName", i."lastName"', 'i."firstName"', 'i."lastName"'].flatMap((name) =>
        lessons(
          (from) =>
            `select ${name} ${from} and "startsAt">='2026-01-01' group by i."id" order by count(*) desc ${TOP}`
        )
      )
    ],
    [
      'best',
      'which car costs us the most money',
      ...['"plate"', '"make", "model"'].flatMap((name) =>
        ['2024-01-01', '2026-01-01'].map(
          (since) =>
            `select ${name} from "CarExpense" join "Car" c on c."id"="carId" where "spentOn">='${since}' group by c."id" order by sum("amount") desc ${TOP}`
        )
      )
    ],
    [
      'best',
      'ما هي الدورة الأكثر إقبالاً من الطلاب؟',
      `select c."name" from "Student" s join "Course" c on c."id"="courseId" group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'group',
      'how did our students hear about us',
      'select "referralSource", count(*) from "Student" group by 1',
      'select "referralSource", count(*) from "Student" where "referralSource" is not null group by 1'
    ],
    [
      'group',
      'payments this year by cash, card and transfer',
      ...['sum("amount")', 'count(*)'].flatMap((figure) =>
        payments((from) => `select "method", ${figure} ${from} and "paidAt">='2026-01-01' group by 1`)
      )
    ],
    [
      'group',
      'how many students does each instructor have',
      ...['i."firstName"', 'i."lastName"'].flatMap((name) =>
        ['true', `s."status"='ACTIVE'`, 'i."leftOn" is null'].map(
          (kept) =>
            `select ${name}, count(*) from "Student" s join "Instructor" i on i."id"=s."instructorId" where ${kept} group by 1`
        )
      )
    ],
    [
      'group',
      'عدد الطلاب في كل مدينة',
      'select "town", count(*) from "Student" group by 1',
      `select "town", count(*) from "Student" where "status"='ACTIVE' group by 1`
    ],
    [
      'month',
      'income per month in 2025',
      ...payments(
        (from) =>
          `select to_char("paidAt",'YYYY-MM'), sum("amount") ${from} ${during('"paidAt"', '2025-01-01', '2026-01-01')} group by 1 order by 1`
      ),
      // What the lessons brought, whenever they were paid.
      ...lessons(
        (from) =>
          `select to_char("startsAt",'YYYY-MM'), sum("price") ${from} ${during('"startsAt"', '2025-01-01', '2026-01-01')} group by 1 order by 1`
      ).slice(1)
    ],
    [
      'month',
      'new students each month this year',
      `select to_char("registeredAt",'YYYY-MM'), count(*) from "Student" where "registeredAt">='2026-01-01' group by 1 order by 1`
    ],
    [
      'list',
      'who has a driving test coming up?',
      `select "firstName", "lastName" from "Exam" e join "Student" s on s."id"="studentId" where "type"='PRACTICAL' and "examDate">='2026-04-29' order by "examDate"`
    ],
    [
      'list',
      'show me the last 5 payments',
      'select "amount" from "Payment" order by "paidAt" desc fetch first 5 rows only'
    ],
    [
      'list',
      'when does the insurance run out on each car',
      'select "plate", "insuranceExpiresOn" from "Car" where "soldOn" is null',
      'select "plate", "insuranceExpiresOn" from "Car"',
      'select "make", "model", "insuranceExpiresOn" from "Car" where "soldOn" is null'
    ],
    [
      'list',
      'مين عنده درس بكرة؟',
      ...lessons((from) => from)
        .slice(0, 2)
        .map(
          (from) =>
            `select s."firstName", s."lastName" ${from.replace('where', 'join "Student" s on s."id"="studentId" where')} ${during('"startsAt"', '2026-04-30', '2026-05-01')}`
        )
    ],
    [
      'detail',
      "what's Rania Chowdhury's phone number",
      `select "phone" from "Student" where "firstName"='Rania' and "lastName"='Chowdhury'`
    ],
    [
      'detail',
      'when did Hannah Price start working here',
      `select "hiredOn" from "Instructor" where "firstName"='Hannah' and "lastName"='Price'`
    ],
    ['detail', 'how much is the intensive course?', `select "price" from "Course" where "name"='Intensive'`],
    [
      'follow',
      ['how many lessons did Claire give in february', 'and in march?'],
      ...lessons(
        (from) =>
          `select count(*) ${from} and i."firstName"='Claire' ${during('"startsAt"', '2026-03-01', '2026-04-01')}`
      )
    ],
    [
      'follow',
      ['كم صرفنا على البنزين في يناير؟', 'وفي فبراير؟'],
      `select sum("amount") from "CarExpense" where "category"='FUEL' ${during('"spentOn"', '2026-02-01', '2026-03-01')}`
    ],
    [
      'hard',
      "what's our pass rate for the driving test this year",
      `select 100*avg("passed"::int) ${PRACTICAL} and "examDate">='2026-01-01'`,
      `select avg("passed"::int) ${PRACTICAL} and "examDate">='2026-01-01'`,
      // Of the people, not of the tests.
      `select 100.0*count(distinct "studentId") filter (where "passed")/count(distinct "studentId") ${PRACTICAL} and "passed" is not null and "examDate">='2026-01-01'`
    ],
    [
      'hard',
      'how many lessons does a student take on average before they pass the driving test',
      ...[`l."status"='COMPLETED'`, `l."status"<>'CANCELLED'`].flatMap((status) =>
        ['l."startsAt"<e."examDate"', 'true'].map(
          (before) =>
            `select avg(n) from (select count(l."id") n from "Exam" e left join "Lesson" l on l."studentId"=e."studentId" and ${status} and ${before} where "type"='PRACTICAL' and "passed" group by e."id") x`
        )
      )
    ],
    [
      'hard',
      'compare what students paid us in march with march last year',
      ...payments(
        (from) =>
          `select sum("amount") filter (where "paidAt">='2026-01-01'), sum("amount") filter (where "paidAt"<'2026-01-01') ${from} and to_char("paidAt",'YYYY-MM') in ('2025-03','2026-03')`
      )
    ],
    [
      'hard',
      'which active students have no lesson booked',
      `select "firstName", "lastName" from "Student" s where "status"='ACTIVE' and not exists (select 1 from "Lesson" l where l."studentId"=s."id" and l."status"='SCHEDULED')`,
      `select "firstName", "lastName" from "Student" s where "status"='ACTIVE' and not exists (select 1 from "Lesson" l where l."studentId"=s."id" and "startsAt">='2026-04-29')`
    ],
    ['unknown', 'how many km did we drive in march'],
    ['unknown', 'which instructor gets the best reviews from students?'],
    ['unknown', 'كم راتب المدرب مارتن كيلر']
  ],
  optician: [
    ['count', 'how many customers do we have', 'select count(*) from op_cus where cu_del=0'],
    [
      'count',
      'how many eye tests did we do last month',
      `select count(*) ${TESTS} and ts_dt between 20260301 and 20260331`
    ],
    [
      'count',
      'how many glasses are ready and waiting to be collected?',
      "select count(*) from op_ord where or_del=0 and or_st='3'"
    ],
    [
      'count',
      'كم طلب انلغى هذي السنة',
      "select count(*) from op_ord where or_del=0 and or_st='9' and or_dt>=20260101"
    ],
    [
      'total',
      'how much did we sell in march',
      ...orders((from) => `select sum(or_tot) ${from} and or_dt between 20260301 and 20260331`),
      // With what the eye tests brought.
      `select sum(or_tot)+(select sum(ts_fee) ${TESTS} and ts_dt between 20260301 and 20260331) from op_ord where or_del=0 and or_st<>'9' and or_dt between 20260301 and 20260331`
    ],
    [
      'total',
      'كم مجموع المبيعات في الربع الأول من هذا العام؟',
      ...orders((from) => `select sum(or_tot) ${from} and or_dt between 20260101 and 20260331`),
      `select sum(or_tot)+(select sum(ts_fee) ${TESTS} and ts_dt between 20260101 and 20260331) from op_ord where or_del=0 and or_st<>'9' and or_dt between 20260101 and 20260331`
    ],
    [
      'total',
      'how much discount did we give last year',
      ...orders((from) => `select sum(or_disc) ${from} and or_dt between 20250101 and 20251231`)
    ],
    ['total', 'total fees from eye tests this year', `select sum(ts_fee) ${TESTS} and ts_dt>=20260101`],
    ['average', 'average order value?', ...orders((from) => `select avg(or_tot) ${from}`)],
    [
      'average',
      'كم متوسط سعر الإطار عندنا؟',
      'select avg(fr_sell) from op_frm where fr_del=0',
      'select avg(fr_sell) from op_frm where fr_del=0 and fr_qty>0'
    ],
    [
      'best',
      'whats our best selling frame brand',
      ...['count(*)', 'sum(or_frpx)', 'sum(or_tot)'].flatMap((figure) =>
        ordersWith(
          'join op_frm on fr_no=or_fr',
          (from) => `select fr_brand ${from} group by 1 order by ${figure} desc ${TOP}`
        )
      )
    ],
    [
      'best',
      'who did the most eye tests last year',
      `select sf_nam from op_tst join op_stf on sf_cd=ts_sf where ts_del=0 and ts_dt between 20250101 and 20251231 group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'best',
      'what is the most expensive frame we have',
      ...['fr_del=0', 'fr_del=0 and fr_qty>0'].flatMap((kept) =>
        ['fr_model', 'fr_no', 'fr_sell'].map(
          (name) => `select ${name} from op_frm where ${kept} order by fr_sell desc ${TOP}`
        )
      )
    ],
    [
      'best',
      'مين أكثر زبون اشترى من عندنا؟',
      ...['count(*)', 'sum(or_tot)'].flatMap((figure) =>
        ordersWith(
          'join op_cus on cu_no=or_cu',
          (from) => `select cu_fnam, cu_lnam ${from} group by cu_no,1,2 order by ${figure} desc ${TOP}`
        )
      )
    ],
    ['group', 'customers by town', 'select cu_town, count(*) from op_cus where cu_del=0 group by 1'],
    [
      'group',
      'how many orders are there in each status',
      "select cd_txt, count(*) from op_ord join op_cod on cd_typ='ORST' and cd_val=or_st where or_del=0 group by 1"
    ],
    [
      'group',
      'how much has each sales person sold this year',
      ...ordersWith(
        'join op_stf on sf_cd=or_sf',
        (from) => `select sf_nam, sum(or_tot) ${from} and or_dt>=20260101 group by 1`
      )
    ],
    [
      'group',
      'عدد فحوصات النظر حسب النوع هذا العام',
      "select cd_txt, count(*) from op_tst join op_cod on cd_typ='TKND' and cd_val=ts_knd where ts_del=0 and ts_dt>=20260101 group by 1"
    ],
    [
      'month',
      'sales by month for 2025',
      ...['sum(or_tot)', 'count(*)'].flatMap((figure) =>
        orders(
          (from) =>
            `select to_char(to_date(or_dt::text,'YYYYMMDD'),'YYYY-MM'), ${figure} ${from} and or_dt between 20250101 and 20251231 group by 1 order by 1`
        )
      )
    ],
    [
      'month',
      'eye tests per month this year',
      `select to_char(to_date(ts_dt::text,'YYYYMMDD'),'YYYY-MM'), count(*) ${TESTS} and ts_dt>=20260101 group by 1 order by 1`
    ],
    [
      'list',
      'which frames are out of stock?',
      'select fr_model from op_frm where fr_del=0 and fr_qty=0',
      'select fr_no from op_frm where fr_del=0 and fr_qty=0'
    ],
    [
      'list',
      'show the last 10 orders',
      ...['or_no desc', 'or_dt desc, or_no desc', 'or_dt desc, or_no'].flatMap((order) =>
        orders((from) => `select or_no ${from} order by ${order} fetch first 10 rows only`)
      )
    ],
    [
      'list',
      'which orders are in the workshop right now',
      "select or_no from op_ord where or_del=0 and or_st='2'"
    ],
    [
      'list',
      'مين الزبائن اللي نظاراتهم جاهزة وما استلموها لسا؟',
      "select cu_fnam, cu_lnam from op_ord join op_cus on cu_no=or_cu where or_del=0 and or_st='3'",
      "select distinct cu_fnam, cu_lnam from op_ord join op_cus on cu_no=or_cu where or_del=0 and cu_del=0 and or_st='3'"
    ],
    [
      'detail',
      'phone number of Victor Bassett please',
      "select cu_tel from op_cus where cu_del=0 and cu_fnam='VICTOR' and cu_lnam='BASSETT'"
    ],
    [
      'detail',
      'when was Kate Drummond last here for an eye test',
      ...["to_date(max(ts_dt)::text,'YYYYMMDD')", 'max(ts_dt)'].map(
        (date) =>
          `select ${date} from op_tst join op_cus on cu_no=ts_cu where ts_del=0 and cu_fnam='KATE' and cu_lnam='DRUMMOND'`
      )
    ],
    [
      'follow',
      ['how many orders did we get in january', 'and in february?'],
      ...orders((from) => `select count(*) ${from} and or_dt between 20260201 and 20260228`)
    ],
    [
      'follow',
      ['how much did Nadia Wells sell last month', 'and Tom Crane?'],
      ...orders((from) => `select sum(or_tot) ${from} and or_sf='TC' and or_dt between 20260301 and 20260331`)
    ],
    [
      'hard',
      'how many days does it take on average from the order until the customer collects the glasses',
      "select avg(to_date(or_coldt::text,'YYYYMMDD')-to_date(or_dt::text,'YYYYMMDD')) from op_ord where or_del=0 and or_coldt>0"
    ],
    [
      'hard',
      'which frames have we never sold',
      ...['fr_model', 'fr_no'].flatMap((name) =>
        orders(
          (from) =>
            `select ${name} from op_frm where fr_del=0 and not exists (select 1 ${from} and or_fr=fr_no)`
        )
      )
    ],
    [
      'hard',
      'how many customers are overdue for their next eye test?',
      ...['cu_del=0', 'true'].flatMap((kept) =>
        ['<', '<='].map(
          (before) =>
            `select count(*) from (select ts_cu from op_tst join op_cus on cu_no=ts_cu where ts_del=0 and ${kept} group by 1 having max(ts_next)${before}20260429) x`
        )
      )
    ],
    [
      'hard',
      'how much profit did we make on frames last year',
      ...ordersWith(
        'join op_frm on fr_no=or_fr',
        (from) => `select sum(or_frpx-fr_buy) ${from} and or_dt between 20250101 and 20251231`
      ),
      // After the discount.
      "select sum(or_frpx-fr_buy-or_disc) from op_ord join op_frm on fr_no=or_fr where or_del=0 and or_st<>'9' and or_dt between 20250101 and 20251231"
    ],
    ['unknown', 'which customers still owe us money'],
    ['unknown', 'how many pairs of glasses were sold online this year?'],
    ['unknown', 'متى تنتهي كفالة الطلب رقم 51020']
  ]
};
