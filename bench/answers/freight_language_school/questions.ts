import type { Question } from '../../answers.ts';

/** Today, for the one who asks. */
export const TODAY = '2026-05-20';

const TOP = 'fetch first 1 rows with ties';
/** The SQL once for each of the ways in which its marks, such as `LIVE`, may be read. */
function each(sql: string, marks: Record<string, string[]>): string[] {
  let all = [sql];
  for (const [mark, ways] of Object.entries(marks))
    all = all.flatMap((one) => ways.map((way) => one.replaceAll(mark, way)));
  return all;
}

// The language school.
const PAID = { KEPT: ['true', 'not refunded'] };
const ENROLLED = 'from enrolments e join courses c on c.id=e.course_id';
const STUDYING = { STUDYING: ['true', "e.status<>'dropped'", "e.status='active'"] };
const WHO = { WHO: ['count(*)', 'count(distinct student_id)'] };
const GIVEN = { GIVEN: ["l.status='held'", 'true', "l.status<>'cancelled'"] };

// The forwarder. Deleted rows are gone; whether cancelled jobs count is open.
const LIVE = { LIVE: ['jb_del=0', "jb_del=0 and jb_stat<>'X'"] };
const DAY = { DAY: ['jb_date', 'jb_etd'] };
const INVOICED = 'from ftinv where iv_del=0';
const code = (field: string, column: string) => ({
  CODE: [column, `(select cd_text from fmcode where cd_field='${field}' and cd_code=${column})`]
});

export const QUESTIONS: Record<string, Question[]> = {
  language_school: [
    [
      'count',
      'how many students do we have?',
      'select count(*) from students',
      "select count(distinct student_id) from enrolments where status='active'",
      `select count(distinct student_id) ${ENROLLED} where status='active' and start_date<='2026-05-20'`
    ],
    [
      'count',
      'how many new students in April',
      "select count(*) from students where registered_at>='2026-04-01' and registered_at<'2026-05-01'"
    ],
    [
      'count',
      'how many lessons were cancelled last month',
      "select count(*) from lessons where status='cancelled' and starts_at>='2026-04-01' and starts_at<'2026-05-01'"
    ],
    ['count', 'كم مدرّس يعمل عندنا حاليًا؟', 'select count(*) from teachers where left_on is null'],
    [
      'count',
      'how many people dropped out this year',
      ...each(`select WHO ${ENROLLED} where status='dropped' and DATE>='2026-01-01'`, {
        ...WHO,
        DATE: ['enrolled_on', 'start_date', 'end_date']
      })
    ],
    [
      'total',
      'total payments in March',
      ...each(
        "select sum(amount) from payments where KEPT and paid_at>='2026-03-01' and paid_at<'2026-04-01'",
        PAID
      )
    ],
    [
      'total',
      'how much money did we take last year',
      ...each(
        "select sum(amount) from payments where KEPT and paid_at>='2025-01-01' and paid_at<'2026-01-01'",
        PAID
      )
    ],
    [
      'total',
      'كم مجموع ما دفعه الطلاب نقدًا هذا الشهر؟',
      ...each(
        "select sum(amount) from payments where KEPT and method='cash' and paid_at>='2026-05-01' and paid_at<'2026-06-01'",
        PAID
      )
    ],
    [
      'average',
      "what's the average price of an English course",
      "select avg(price) from courses where language='English'",
      "select avg(price) from courses where language='English' and end_date>='2026-05-20'",
      `select avg(fee) ${ENROLLED} where language='English'`
    ],
    [
      'average',
      'average final score in german',
      `select avg(final_score) ${ENROLLED} where language='German'`
    ],
    [
      'best',
      'which language is the most popular?',
      ...each(`select language ${ENROLLED} where STUDYING group by 1 order by WHO desc ${TOP}`, {
        ...STUDYING,
        ...WHO
      })
    ],
    [
      'best',
      'whats our most expensive course',
      `select title from courses order by price desc ${TOP}`,
      'select max(price) from courses'
    ],
    [
      'best',
      'من هو المدرّس الذي أعطى أكبر عدد من الدروس هذه السنة؟',
      ...each(
        `select NAME from lessons l join teachers t on t.id=l.teacher_id where GIVEN and starts_at>='2026-01-01' and starts_at<'BEFORE' group by t.id order by count(*) desc ${TOP}`,
        { ...GIVEN, BEFORE: ['2026-05-21', '2027-01-01'], NAME: ['first_name', 'last_name'] }
      )
    ],
    [
      'best',
      'which language had the fewest enrolments last year',
      ...each(
        `select language ${ENROLLED} where STUDYING and DATE>='2025-01-01' and DATE<'2026-01-01' group by 1 order by WHO ${TOP}`,
        { STUDYING: ['true', "e.status<>'dropped'"], ...WHO, DATE: ['enrolled_on', 'start_date'] }
      )
    ],
    ['group', 'students by nationality', 'select nationality, count(*) from students group by 1'],
    [
      'group',
      'how much was paid by card, cash and bank transfer this year',
      ...each(
        "select method, sum(amount) from payments where KEPT and paid_at>='2026-01-01' group by 1",
        PAID
      )
    ],
    [
      'group',
      'عدد الطلاب المسجلين في كل لغة',
      ...each(`select language, WHO ${ENROLLED} where STUDYING group by 1`, { ...WHO, ...STUDYING })
    ],
    [
      'group',
      'how many lessons did each teacher give last month',
      ...each(
        "select first_name, count(*) from lessons l join teachers t on t.id=l.teacher_id where GIVEN and starts_at>='2026-04-01' and starts_at<'2026-05-01' group by t.id",
        GIVEN
      )
    ],
    [
      'month',
      'income per month in 2025',
      ...each(
        "select to_char(paid_at,'YYYY-MM'), sum(amount) from payments where KEPT and extract(year from paid_at)=2025 group by 1 order by 1",
        PAID
      )
    ],
    [
      'month',
      'new students by month this year',
      "select to_char(registered_at,'YYYY-MM'), count(*) from students where registered_at>='2026-01-01' group by 1 order by 1"
    ],
    [
      'list',
      'show me the last 5 payments',
      ...each('select amount from payments where KEPT order by paid_at desc limit 5', PAID)
    ],
    [
      'list',
      'which courses start next month?',
      "select title from courses where start_date>='2026-06-01' and start_date<'2026-07-01'"
    ],
    [
      'list',
      'what lessons are on today',
      ...each(
        "select WHAT from lessons l join courses c on c.id=l.course_id where LEFT and starts_at>='2026-05-20' and starts_at<'2026-05-21'",
        {
          LEFT: ['true', "l.status<>'cancelled'", "l.status='scheduled'"],
          WHAT: ['title', 'l.id', 'starts_at']
        }
      )
    ],
    [
      'list',
      'من هم المدرسون الذين تركوا المدرسة؟',
      'select first_name, last_name from teachers where left_on is not null'
    ],
    [
      'detail',
      'phone number of Emre Yilmaz',
      "select phone from students where first_name='Emre' and last_name='Yilmaz'"
    ],
    ['detail', 'how many seats does the Vienna room have', "select seats from rooms where name='Vienna'"],
    [
      'follow',
      ['how many students signed up for Spanish this year', 'and for German?'],
      ...each(`select WHO ${ENROLLED} where STUDYING and language='German' and DATE>='2026-01-01'`, {
        ...WHO,
        STUDYING: ['true', "e.status<>'dropped'"],
        DATE: ['enrolled_on', 'start_date']
      }),
      `select count(distinct student_id) ${ENROLLED} join students s on s.id=student_id where language='German' and registered_at>='2026-01-01'`
    ],
    [
      'follow',
      ['how much did we get in payments this month?', 'and last month?'],
      ...each(
        "select sum(amount) from payments where KEPT and paid_at>='2026-04-01' and paid_at<'2026-05-01'",
        PAID
      )
    ],
    [
      'hard',
      'how much do students still owe us?',
      ...each(
        'select sum(greatest(fee-coalesce(paid,0),0)) from enrolments e left join (select enrolment_id, sum(amount) paid from payments where KEPT group by 1) p on enrolment_id=e.id where STUDYING',
        { ...PAID, STUDYING: ['true', "status<>'dropped'"] }
      )
    ],
    [
      'hard',
      'which of the courses running now still have free places',
      ...each(
        "select title from courses c where start_date<='2026-05-20' and end_date>='2026-05-20' and max_students>(select count(*) from enrolments e where course_id=c.id and STUDYING)",
        { STUDYING: ['true', "e.status<>'dropped'"] }
      )
    ],
    [
      'hard',
      'how many students does a course have on average?',
      ...each(
        `select avg(n) from (select count(*) n ${ENROLLED} where STUDYING and WHICH group by course_id) x`,
        {
          ...STUDYING,
          WHICH: ['true', "start_date<='2026-05-20'", "start_date<='2026-05-20' and end_date>='2026-05-20'"]
        }
      )
    ],
    [
      'hard',
      'ما نسبة الدروس الملغاة هذه السنة؟',
      ...each(
        "select SCALE*avg((status='cancelled')::int) from lessons where starts_at>='2026-01-01' and starts_at<'BEFORE'",
        { SCALE: ['100', '1'], BEFORE: ['2026-05-20', '2026-05-21', '2027-01-01'] }
      )
    ],
    ['unknown', 'which students were absent yesterday?'],
    ['unknown', "how did the students rate Owen's lessons"],
    ['unknown', 'كم كتابًا بعنا للطلاب الشهر الماضي؟']
  ],
  freight: [
    [
      'count',
      'how many jobs did we open in April',
      ...each('select count(*) from ftjob where LIVE and jb_date between 20260401 and 20260430', LIVE)
    ],
    [
      'count',
      'how many shipments are in transit right now?',
      "select count(*) from ftjob where jb_del=0 and jb_stat='T'"
    ],
    [
      'count',
      'how many air shipments this year',
      ...each("select count(*) from ftjob where LIVE and jb_mode='A' and DAY between 20260101 and UNTIL", {
        ...LIVE,
        ...DAY,
        UNTIL: ['20260520', '20261231']
      })
    ],
    [
      'count',
      'how many containers did we move last year',
      ...each('select count(*) from ftctr join ftjob on jb_no=ct_job where jb_del=0 and DAY/10000=2025', {
        DAY: [...DAY.DAY, 'jb_eta']
      })
    ],
    ['count', 'كم عدد العملاء لدينا؟', 'select count(*) from fmcust where cu_del=0'],
    [
      'total',
      'what did we invoice in March in total',
      `select sum(iv_amt) ${INVOICED} and iv_date between 20260301 and 20260331`
    ],
    [
      'total',
      'total weight shipped by air last year',
      ...each("select sum(jb_kgs) from ftjob where LIVE and jb_mode='A' and DAY/10000=2025", {
        ...LIVE,
        ...DAY
      })
    ],
    ['total', 'كم مجموع الفواتير غير المدفوعة؟', `select sum(iv_amt) ${INVOICED} and iv_paid=0`],
    ['average', 'average invoice amount this year', `select avg(iv_amt) ${INVOICED} and iv_date>=20260101`],
    [
      'average',
      'how heavy is a sea shipment on average',
      ...each("select avg(jb_kgs) from ftjob where LIVE and jb_mode='S'", LIVE)
    ],
    [
      'best',
      "who's our biggest customer?",
      `select cu_name from ftinv join fmcust on cu_no=iv_cust where iv_del=0 group by 1 order by sum(iv_amt) desc ${TOP}`,
      ...each(
        `select cu_name from ftjob join fmcust on cu_no=jb_cust where LIVE group by 1 order by count(*) desc ${TOP}`,
        LIVE
      )
    ],
    [
      'best',
      'which carrier do we use the most',
      ...each(
        `select NAME from ftjob join fmcarr on cr_code=jb_carr where LIVE group by 1 order by count(*) desc ${TOP}`,
        { ...LIVE, NAME: ['cr_name', 'cr_code'] }
      )
    ],
    [
      'best',
      'heaviest shipment this year',
      ...each(`select WHAT from ftjob where LIVE and DAY>=20260101 order by jb_kgs desc ${TOP}`, {
        ...LIVE,
        ...DAY,
        WHAT: ['jb_no', 'jb_kgs']
      })
    ],
    [
      'best',
      'ما هو الميناء الذي نصدّر إليه أكثر من غيره؟',
      ...each(
        `select NAME from ftjob join fmport on pt_code=jb_pod where LIVE and jb_dir='E' and MODE group by 1 order by count(*) desc ${TOP}`,
        { ...LIVE, NAME: ['pt_name', 'pt_code'], MODE: ['true', "jb_mode='S'"] }
      )
    ],
    [
      'group',
      'jobs by mode of transport',
      ...each('select CODE, count(*) from ftjob where LIVE group by 1', {
        ...LIVE,
        ...code('JB_MODE', 'jb_mode')
      })
    ],
    [
      'group',
      'imports vs exports this year',
      ...each('select CODE, count(*) from ftjob where LIVE and DAY>=20260101 group by 1', {
        ...LIVE,
        ...DAY,
        ...code('JB_DIR', 'jb_dir')
      })
    ],
    [
      'group',
      'عدد الشحنات حسب الحالة',
      ...each('select CODE, count(*) from ftjob where jb_del=0 group by 1', code('JB_STAT', 'jb_stat'))
    ],
    [
      'month',
      'turnover by month in 2025',
      `select to_char(to_date(iv_date::text,'YYYYMMDD'),'YYYY-MM'), sum(iv_amt) ${INVOICED} and iv_date/10000=2025 group by 1 order by 1`
    ],
    [
      'month',
      'number of sea shipments per month this year',
      ...each(
        "select to_char(to_date(DAY::text,'YYYYMMDD'),'YYYY-MM'), count(*) from ftjob where LIVE and jb_mode='S' and DAY between 20260101 and UNTIL group by 1 order by 1",
        { ...LIVE, ...DAY, UNTIL: ['20260520', '20261231'] }
      )
    ],
    [
      'list',
      'show me the last 10 jobs',
      ...each('select jb_no from ftjob where LIVE order by jb_date desc, jb_no WAY limit 10', {
        ...LIVE,
        WAY: ['desc', 'asc']
      })
    ],
    [
      'list',
      'which invoices are overdue?',
      `select iv_no ${INVOICED} and iv_paid=0 and iv_due<20260520`,
      `select iv_no ${INVOICED} and iv_paid=0 and iv_due<=20260520`
    ],
    [
      'list',
      "what's arriving this week",
      ...each('select jb_no from ftjob where jb_del=0 and STATE and jb_eta between WEEK', {
        STATE: ['true', "jb_stat<>'X'", "jb_stat not in ('X','D')"],
        WEEK: [
          '20260518 and 20260524',
          '20260517 and 20260523',
          '20260520 and 20260524',
          '20260520 and 20260523'
        ]
      })
    ],
    ['list', 'which shipments are held at customs', "select jb_no from ftjob where jb_del=0 and jb_stat='H'"],
    ['list', 'من هم عملاؤنا في مصر؟', "select cu_name from fmcust where cu_del=0 and cu_ctry='EG'"],
    ['detail', 'phone number of Cedar Pharma', "select cu_tel from fmcust where cu_name='Cedar Pharma'"],
    [
      'detail',
      'who is handling job 240873?',
      'select sf_name from ftjob join fmstaf on sf_init=jb_oper where jb_no=240873',
      'select jb_oper from ftjob where jb_no=240873'
    ],
    [
      'follow',
      ['how many export jobs did we have last year', 'and imports?'],
      ...each("select count(*) from ftjob where LIVE and jb_dir='I' and DAY/10000=2025", { ...LIVE, ...DAY })
    ],
    [
      'follow',
      ['how much did we invoice Hansa Textiles this year?', 'and last year?'],
      `select sum(iv_amt) ${INVOICED} and iv_date/10000=2025 and iv_cust=(select cu_no from fmcust where cu_name='Hansa Textiles')`
    ],
    [
      'hard',
      'what was our profit last quarter',
      `select (select sum(iv_amt) ${INVOICED} and iv_date between 20260101 and 20260331)-(select sum(cs_amt) from ftcost where cs_date between 20260101 and 20260331)`,
      'select (select sum(iv_amt) from ftinv join ftjob on jb_no=iv_job where iv_del=0 and jb_date between 20260101 and 20260331)-(select sum(cs_amt) from ftcost join ftjob on jb_no=cs_job where jb_date between 20260101 and 20260331)',
      'select sum(iv_amt-(select sum(cs_amt) from ftcost where cs_job=iv_job)) from ftinv where iv_del=0 and iv_date between 20260101 and 20260331'
    ],
    [
      'hard',
      "which customers haven't booked anything this year?",
      ...each(
        'select cu_name from fmcust where cu_del=0 and not exists (select from ftjob where jb_cust=cu_no and LIVE and jb_date>=20260101)',
        LIVE
      )
    ],
    [
      'hard',
      'how many days does a sea shipment from Shanghai take on average',
      ...each(
        "select avg(to_date(jb_eta::text,'YYYYMMDD')-to_date(jb_etd::text,'YYYYMMDD')) from ftjob where LIVE and jb_mode='S' and jb_pol='CNSHA'",
        { LIVE: [...LIVE.LIVE, "jb_del=0 and jb_stat='D'", "jb_del=0 and jb_stat in ('D','H')"] }
      )
    ],
    [
      'hard',
      'كم يومًا يحتاج العملاء في المتوسط لدفع الفاتورة؟',
      `select avg(to_date(iv_paid::text,'YYYYMMDD')-to_date(iv_date::text,'YYYYMMDD')) ${INVOICED} and iv_paid>0`
    ],
    ['unknown', 'how much CO2 did our air shipments cause last year'],
    ['unknown', "what's the name of the driver on job 240877?"],
    ['unknown', 'كم عرض سعر أرسلنا للعملاء هذا الشهر؟']
  ]
};
