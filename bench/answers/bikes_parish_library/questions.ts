import type { Question } from '../../answers.ts';

/** Today, for the one who asks. */
export const TODAY = '2026-06-17';

/** The same SQL with each of these in place of a word in it. */
const each = (word: string, values: string[], ...queries: string[]): string[] =>
  queries.flatMap((sql) => values.map((value) => sql.replaceAll(word, value)));
const TOP = 'fetch first 1 rows with ties';

/** Sales with and without those that were refunded. */
const sales = (...queries: string[]) => each('SOLD', ['true', 'refunded_at is null'], ...queries);
/** Repairs by the day they came in, were finished or were fetched, with and without cancelled ones. */
const repairs = (...queries: string[]) =>
  each(
    'DAY',
    ['received_at', 'finished_at', 'collected_at'],
    ...each(
      'DONE',
      ['true', "status<>'cancelled'", "status in ('ready','collected')", "status='collected'"],
      ...queries
    )
  );
const ITEMS = 'from sale_items i join products p on p.id=product_id join sales s on s.id=sale_id where SOLD';
const OPEN = "status not in ('collected','cancelled')";
const UNFINISHED = "status not in ('ready','collected','cancelled')";

const LOANS = 'from lb_loan join lb_copy on cp_no=lo_copy join lb_titl on ti_no=cp_titl';
const BRANCH = "join lb_code on cd_typ='BRN' and cd_val=cp_brch";
const live = (column: string, ...queries: string[]) => each('LIVE', ['true', `${column}=0`], ...queries);
const month = (column: string) => `substr(${column}::text,1,4)||'-'||substr(${column}::text,5,2)`;

export const QUESTIONS: Record<string, Question[]> = {
  bikes: [
    [
      'count',
      'how many repairs did we do last month',
      ...repairs("select count(*) from repairs where DONE and DAY>='2026-05-01' and DAY<'2026-06-01'")
    ],
    ['count', 'how many bikes are ready for pickup', "select count(*) from repairs where status='ready'"],
    [
      'count',
      'how many repairs are still open?',
      `select count(*) from repairs where ${OPEN}`,
      `select count(*) from repairs where ${UNFINISHED}`
    ],
    ['count', 'كم زبون مشترك في النشرة البريدية؟', 'select count(*) from customers where newsletter'],
    [
      'total',
      'total shop sales in april',
      ...sales("select sum(total) from sales where SOLD and sold_at>='2026-04-01' and sold_at<'2026-05-01'")
    ],
    [
      'total',
      'how much did repairs bring in in the first quarter',
      ...repairs("select sum(price) from repairs where DONE and DAY>='2026-01-01' and DAY<'2026-04-01'")
    ],
    [
      'total',
      'بكم بعنا هذا الشهر؟',
      ...sales("select sum(total) from sales where SOLD and sold_at>='2026-06-01'")
    ],
    ['average', 'average price of a repair', ...repairs('select avg(price) from repairs where DONE')],
    [
      'average',
      'what do people spend on average per purchase in the shop',
      ...sales('select avg(total) from sales where SOLD')
    ],
    [
      'best',
      'which mechanic did the most repairs this year',
      ...repairs(
        `select m.name from repairs r join mechanics m on m.id=mechanic_id where DONE and DAY>='2026-01-01' group by m.id order by count(*) desc ${TOP}`
      )
    ],
    [
      'best',
      'whats our best selling product',
      ...sales(
        `select p.name ${ITEMS} group by p.id order by sum(quantity) desc ${TOP}`,
        `select p.name ${ITEMS} group by p.id order by count(*) desc ${TOP}`,
        `select p.name ${ITEMS} group by p.id order by sum(quantity*unit_price) desc ${TOP}`
      )
    ],
    [
      'best',
      'most expensive bike we sell',
      ...each(
        'KIND',
        ["category='Bikes'", "category in ('Bikes','E-bikes')"],
        `select name from products where KIND order by price desc ${TOP}`,
        'select max(price) from products where KIND'
      )
    ],
    [
      'best',
      'who is our best customer?',
      ...sales(
        `select first_name, last_name from sales s join customers c on c.id=customer_id where SOLD group by c.id order by sum(total) desc ${TOP}`,
        `select first_name, last_name from sales s join customers c on c.id=customer_id where SOLD group by c.id order by count(*) desc ${TOP}`
      ),
      `select first_name, last_name from customers c order by coalesce((select sum(total) from sales where customer_id=c.id and refunded_at is null),0)+coalesce((select sum(price) from repairs join bicycles b on b.id=bicycle_id where b.customer_id=c.id),0) desc ${TOP}`
    ],
    [
      'best',
      'ما أكثر ماركة دراجات تأتينا للتصليح؟',
      `select brand from repairs r join bicycles b on b.id=bicycle_id group by 1 order by count(*) desc ${TOP}`,
      `select brand from repairs r join bicycles b on b.id=bicycle_id where status<>'cancelled' group by 1 order by count(*) desc ${TOP}`,
      `select brand from repairs r join bicycles b on b.id=bicycle_id group by 1 order by count(distinct b.id) desc ${TOP}`
    ],
    [
      'group',
      'repairs per mechanic',
      ...repairs(
        'select m.name, count(*) from repairs r join mechanics m on m.id=mechanic_id where DONE group by m.id'
      )
    ],
    [
      'group',
      'sales by payment method',
      ...sales(
        'select payment_method, sum(total) from sales where SOLD group by 1',
        'select payment_method, count(*) from sales where SOLD group by 1'
      )
    ],
    [
      'month',
      'sales per month this year',
      ...sales(
        "select to_char(sold_at,'YYYY-MM'), sum(total) from sales where SOLD and sold_at>='2026-01-01' group by 1 order by 1",
        "select to_char(sold_at,'YYYY-MM'), count(*) from sales where SOLD and sold_at>='2026-01-01' group by 1 order by 1"
      )
    ],
    [
      'month',
      'how many repairs per month in 2025',
      ...repairs(
        "select to_char(DAY,'YYYY-MM'), count(*) from repairs where DONE and extract(year from DAY)=2025 group by 1 order by 1"
      )
    ],
    [
      'month',
      'المبيعات شهراً بشهر في 2025',
      ...sales(
        "select to_char(sold_at,'YYYY-MM'), sum(total) from sales where SOLD and extract(year from sold_at)=2025 group by 1 order by 1",
        "select to_char(sold_at,'YYYY-MM'), count(*) from sales where SOLD and extract(year from sold_at)=2025 group by 1 order by 1"
      )
    ],
    [
      'list',
      'which products are running low',
      ...each(
        'LIVE',
        ['true', 'not discontinued', 'stock>0'],
        'select name from products where stock<=min_stock and LIVE',
        'select name from products where stock<min_stock and LIVE'
      )
    ],
    [
      'list',
      'show me the last 10 sales',
      ...sales('select sold_at::date, total from sales where SOLD order by sales.sold_at desc limit 10')
    ],
    [
      'list',
      'which repairs are late',
      ...each(
        'LATE',
        [OPEN, UNFINISHED],
        "select id from repairs where LATE and promised_for<'2026-06-17'",
        "select problem, promised_for from repairs where LATE and promised_for<'2026-06-17'"
      )
    ],
    [
      'list',
      'اعرض آخر خمس تصليحات',
      ...repairs(
        'select id from repairs where DONE and DAY is not null order by DAY desc limit 5',
        'select problem, DAY::date from repairs where DONE and DAY is not null order by DAY desc limit 5'
      )
    ],
    [
      'detail',
      'phone number of Beatrix Ashdown',
      "select phone from customers where first_name='Beatrix' and last_name='Ashdown'"
    ],
    ['detail', 'how much is the folding lock', "select price from products where name='Folding Lock'"],
    [
      'detail',
      'متى بدأ Owen Pritchard العمل عندنا؟',
      "select hired_on from mechanics where name='Owen Pritchard'"
    ],
    [
      'follow',
      ['how many sales did we have in march', 'and in april?'],
      ...sales("select count(*) from sales where SOLD and sold_at>='2026-04-01' and sold_at<'2026-05-01'")
    ],
    [
      'follow',
      ['how many repairs did Leila do this year', 'and Tomasz?'],
      ...repairs(
        "select count(*) from repairs r join mechanics m on m.id=mechanic_id where DONE and m.name like 'Tomasz%' and DAY>='2026-01-01'"
      )
    ],
    [
      'hard',
      "which products haven't sold in the last 6 months",
      ...sales(
        ...each(
          'LIVE',
          ['true', 'not discontinued', 'stock>0'],
          "select name from products p where LIVE and not exists (select from sale_items i join sales s on s.id=sale_id where product_id=p.id and SOLD and sold_at>='2025-12-17')",
          "select name from products p where LIVE and not exists (select from sale_items i join sales s on s.id=sale_id where product_id=p.id and SOLD and sold_at>='2025-12-01')"
        )
      )
    ],
    [
      'hard',
      'what percentage of repairs got cancelled last year',
      "select 100.0*count(*) filter (where status='cancelled')/count(*) from repairs where extract(year from received_at)=2025"
    ],
    [
      'hard',
      'did we sell more this may than last may?',
      ...sales(
        "select sum(total) from sales where SOLD and to_char(sold_at,'YYYY-MM') in ('2025-05','2026-05') group by to_char(sold_at,'YYYY-MM')",
        "select count(*) from sales where SOLD and to_char(sold_at,'YYYY-MM') in ('2025-05','2026-05') group by to_char(sold_at,'YYYY-MM')"
      )
    ],
    [
      'hard',
      'how much profit did we make on helmets this year',
      ...sales(
        `select sum(quantity*(unit_price-cost_price)) ${ITEMS} and category='Helmets' and sold_at>='2026-01-01'`
      )
    ],
    ['unknown', 'how many bikes did we rent out last weekend'],
    ['unknown', "what's Marta Silveira's phone number"],
    ['unknown', 'كم ساعة إضافية عمل الفنيون الشهر الماضي؟']
  ],
  parish_library: [
    ['count', 'how many books are out on loan right now', 'select count(*) from lb_loan where lo_ret=0'],
    [
      'count',
      'how many members do we have?',
      ...live(
        'bo_del',
        'select count(*) from lb_borr where LIVE',
        'select count(*) from lb_borr where LIVE and bo_exp>=20260617'
      )
    ],
    [
      'count',
      'كم كتاباً أعرنا في شهر مايو؟',
      ...each(
        'WHAT',
        ['*', 'distinct lo_copy', 'distinct cp_titl'],
        `select count(WHAT) ${LOANS} where lo_out/100=202605`
      )
    ],
    [
      'count',
      'how many reservations are still waiting',
      "select count(*) from lb_resv where rs_sts='W'",
      "select count(*) from lb_resv where rs_sts in ('W','R')"
    ],
    [
      'total',
      'total fines in 2025',
      'select sum(fi_amt) from lb_fine where fi_date/10000=2025',
      "select sum(fi_amt) from lb_fine where fi_date/10000=2025 and fi_sts<>'W'",
      "select sum(fi_amt) from lb_fine where fi_date/10000=2025 and fi_sts='P'",
      'select sum(fi_amt) from lb_fine where fi_paid/10000=2025'
    ],
    ['total', 'how much in fines is still unpaid', "select sum(fi_amt) from lb_fine where fi_sts='U'"],
    [
      'total',
      'كم أنفقنا على شراء الكتب هذه السنة؟',
      ...live('cp_del', 'select sum(cp_cost) from lb_copy where LIVE and cp_acq>=20260101')
    ],
    [
      'average',
      "what's the average fine",
      ...each('STS', ['true', "fi_sts<>'W'", "fi_sts='P'"], 'select avg(fi_amt) from lb_fine where STS')
    ],
    [
      'average',
      'how much does a book cost us on average',
      ...live('cp_del', 'select avg(cp_cost) from lb_copy where LIVE')
    ],
    [
      'best',
      'most borrowed book this year',
      `select ti_name ${LOANS} where lo_out>=20260101 group by ti_no order by count(*) desc ${TOP}`
    ],
    [
      'best',
      'which member borrows the most',
      ...live(
        'bo_del',
        `select bo_forn, bo_surn from lb_loan join lb_borr on bo_no=lo_borr where LIVE group by bo_no order by count(*) desc ${TOP}`
      ),
      `select bo_forn, bo_surn from lb_loan join lb_borr on bo_no=lo_borr where lo_out>=20260101 group by bo_no order by count(*) desc ${TOP}`
    ],
    [
      'best',
      'which branch lends the most books',
      `select cd_txt ${LOANS} ${BRANCH} group by 1 order by count(*) desc ${TOP}`,
      `select cp_brch, count(*) ${LOANS} group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'best',
      'من هو المؤلف الذي تُستعار كتبه أكثر من غيره؟',
      `select ti_auth ${LOANS} group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'group',
      'members by category',
      ...live(
        'bo_del',
        ...each(
          'EXP',
          ['true', 'bo_exp>=20260617'],
          "select cd_txt, count(*) from lb_borr join lb_code on cd_typ='CAT' and cd_val=bo_cat where LIVE and EXP group by 1",
          'select bo_cat, count(*) from lb_borr where LIVE and EXP group by 1'
        )
      )
    ],
    [
      'group',
      'how many loans per genre this year',
      `select cd_txt, count(*) ${LOANS} join lb_code on cd_typ='CLS' and cd_val=ti_cls where lo_out>=20260101 group by 1`,
      `select ti_cls, count(*) ${LOANS} where lo_out>=20260101 group by 1`
    ],
    [
      'group',
      'عدد الإعارات في كل فرع',
      `select cd_txt, count(*) ${LOANS} ${BRANCH} group by 1`,
      `select cp_brch, count(*) ${LOANS} group by 1`
    ],
    [
      'month',
      'loans per month in 2025',
      `select ${month('lo_out')}, count(*) from lb_loan where lo_out/10000=2025 group by 1 order by 1`
    ],
    [
      'month',
      'new members by month this year',
      ...live(
        'bo_del',
        `select ${month('bo_join')}, count(*) from lb_borr where LIVE and bo_join>=20260101 group by 1 order by 1`
      )
    ],
    ['list', 'which books are overdue', `select ti_name ${LOANS} where lo_ret=0 and lo_due<20260617`],
    [
      'list',
      'the last 10 books we bought',
      'select ti_name from lb_copy join lb_titl on ti_no=cp_titl order by cp_acq desc limit 10',
      'select ti_name from lb_copy join lb_titl on ti_no=cp_titl where cp_del=0 and ti_del=0 order by cp_acq desc limit 10'
    ],
    [
      'list',
      'what books do we have by Samir Farouk',
      ...live('ti_del', "select ti_name from lb_titl where LIVE and ti_auth='Samir Farouk'"),
      "select distinct ti_name from lb_titl join lb_copy on cp_titl=ti_no where ti_del=0 and cp_del=0 and ti_auth='Samir Farouk'"
    ],
    [
      'list',
      'اعرض آخر خمسة أعضاء انضموا إلى المكتبة',
      ...live('bo_del', 'select bo_forn, bo_surn from lb_borr where LIVE order by bo_join desc limit 5')
    ],
    [
      'detail',
      'ما رقم هاتف Doris Pettifer؟',
      "select bo_tel from lb_borr where bo_forn='Doris' and bo_surn='Pettifer'"
    ],
    [
      'detail',
      "when does Arthur Quill's membership expire",
      "select to_date(bo_exp::text,'YYYYMMDD') from lb_borr where bo_forn='Arthur' and bo_surn='Quill'",
      "select bo_exp from lb_borr where bo_forn='Arthur' and bo_surn='Quill'"
    ],
    ['detail', 'who wrote The Salt Road', "select ti_auth from lb_titl where ti_name='The Salt Road'"],
    [
      'detail',
      'how many copies of The Last Widow do we have',
      ...live(
        'cp_del',
        "select count(*) from lb_copy join lb_titl on ti_no=cp_titl where LIVE and ti_name='The Last Widow'"
      ),
      "select count(*) from lb_copy join lb_titl on ti_no=cp_titl where cp_del=0 and cp_sts<>'M' and ti_name='The Last Widow'"
    ],
    [
      'follow',
      ['how many loans did we have in april', 'and in may?'],
      'select count(*) from lb_loan where lo_out/100=202605'
    ],
    [
      'follow',
      ['how many books did the Saltmarsh branch lend this year', 'and the mobile van?'],
      ...each(
        'WHAT',
        ['*', 'distinct lo_copy', 'distinct cp_titl'],
        `select count(WHAT) ${LOANS} where cp_brch='03' and lo_out>=20260101`
      )
    ],
    [
      'hard',
      'how many books were returned late last year',
      'select count(*) from lb_loan where lo_ret>lo_due and lo_ret/10000=2025',
      'select count(*) from lb_loan where lo_ret>lo_due and lo_out/10000=2025',
      'select count(*) from lb_loan where lo_ret>lo_due and lo_due/10000=2025',
      'select count(distinct lo_copy) from lb_loan where lo_ret>lo_due and lo_ret/10000=2025'
    ],
    [
      'hard',
      'what percentage of our books are missing',
      ...live('cp_del', "select 100.0*count(*) filter (where cp_sts='M')/count(*) from lb_copy where LIVE")
    ],
    [
      'hard',
      "how many members haven't borrowed anything this year",
      ...live(
        'bo_del',
        ...each(
          'EXP',
          ['true', 'bo_exp>=20260617'],
          'select count(*) from lb_borr where LIVE and EXP and not exists (select from lb_loan where lo_borr=bo_no and lo_out>=20260101)'
        )
      )
    ],
    [
      'hard',
      'do juniors borrow more than seniors?',
      ...live(
        'bo_del',
        ...each(
          'WHEN',
          ['true', 'lo_out>=20260101'],
          "select count(*) from lb_loan join lb_borr on bo_no=lo_borr where bo_cat in ('J','S') and LIVE and WHEN group by bo_cat"
        )
      ),
      "select 1.0*count(lo_no)/count(distinct bo_no) from lb_borr left join lb_loan on bo_no=lo_borr where bo_cat in ('J','S') group by bo_cat"
    ],
    ['unknown', 'how many people came to the reading group in may'],
    ['unknown', 'how many e-books were downloaded last month'],
    ['unknown', 'كم زائراً دخل المكتبة الأسبوع الماضي؟']
  ]
};
