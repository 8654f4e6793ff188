import type { Question } from '../../answers.ts';

/** Today, for the one who asks. */
export const TODAY = '2026-12-09';

const TOP = 'fetch first 1 rows with ties';
/** A reading for every way to choose one of each list. */
const mix = (make: (...parts: string[]) => string, ...lists: string[][]): string[] =>
  lists
    .reduce<string[][]>((all, list) => all.flatMap((chosen) => list.map((part) => [...chosen, part])), [[]])
    .map((parts) => make(...parts));
const within = (column: string, from: string, to: string) => `${column}>='${from}' and ${column}<'${to}'`;
const MONTHS = ['YYYY-MM', 'FMMonth'];

// cinema
const TICKETS =
  'from tickets t join screenings s on s.id=screening_id join films f on f.id=film_id join halls h on h.id=hall_id';
/** When a ticket counts: when it was sold, or when the film was shown. */
const WHEN = ['sold_at', 'starts_at'];
const KEPT = ['true', 'not refunded'];
const HELD = ['true', 'not cancelled'];
const SNACKS = 'from snack_sales x join snacks n on n.id=snack_id';

// translation
const PROJECTS =
  'from "Project" p join "Client" c on c.id=p."clientId" left join "Translator" t on t.id=p."translatorId"';
const INVOICES = 'from "Invoice" i join "Client" c on c.id=i."clientId"';
const REAL = ['true', "status<>'cancelled'", "status not in ('cancelled','quoted')", "status='delivered'"];

// pharmacy
const LINES = 'from pm_tline join pm_till on ti_no=tl_till join pm_item on it_no=tl_item';
const DONE = ['true', "ti_stat='C'"];
const ITEM = ['true', "it_del='N'"];

export const QUESTIONS: Record<string, Question[]> = {
  cinema: [
    [
      'count',
      'how many tickets did we sell in november',
      ...mix(
        (w, k) => `select count(*) ${TICKETS} where ${within(w, '2026-11-01', '2026-12-01')} and ${k}`,
        WHEN,
        KEPT
      )
    ],
    [
      'total',
      'ticket revenue this year',
      ...mix(
        (w, k) => `select sum(price) ${TICKETS} where ${within(w, '2026-01-01', '2027-01-01')} and ${k}`,
        WHEN,
        KEPT
      ),
      ...mix(
        (k) =>
          `select sum(price) ${TICKETS} where ${within('starts_at', '2026-01-01', '2026-12-10')} and ${k}`,
        KEPT
      )
    ],
    [
      'best',
      'which film sold the most tickets?',
      ...mix((k) => `select title ${TICKETS} where ${k} group by f.id order by count(*) desc ${TOP}`, KEPT)
    ],
    [
      'list',
      'what are we showing in the next 7 days',
      ...mix(
        (from, to, h) =>
          `select distinct title from screenings join films f on f.id=film_id where ${within('starts_at', from, to)} and ${h}`,
        ['2026-12-09 10:00', '2026-12-10'],
        ['2026-12-16', '2026-12-16 10:00', '2026-12-17'],
        HELD
      ),
      ...mix(
        (from, to, h) =>
          `select title, starts_at from screenings join films f on f.id=film_id where ${within('starts_at', from, to)} and ${h}`,
        ['2026-12-09 10:00', '2026-12-10'],
        ['2026-12-16', '2026-12-16 10:00', '2026-12-17'],
        HELD
      )
    ],
    [
      'total',
      'كم بلغت مبيعات السناكات الشهر الماضي',
      ...mix(
        (v) => `select sum(${v}) ${SNACKS} where ${within('sold_at', '2026-11-01', '2026-12-01')}`,
        ['amount', 'quantity']
      )
    ],
    [
      'follow',
      ['how many tickets did we sell in october', 'and in september?'],
      ...mix(
        (w, k) => `select count(*) ${TICKETS} where ${within(w, '2026-09-01', '2026-10-01')} and ${k}`,
        WHEN,
        KEPT
      )
    ],
    [
      'detail',
      'how long is The Glass Piano',
      "select duration_minutes from films where title='The Glass Piano'"
    ],
    [
      'group',
      'tickets by type, adults children students etc',
      ...mix((k) => `select ticket_type, count(*) from tickets where ${k} group by 1`, KEPT)
    ],
    [
      'count',
      'how many people work here at the moment',
      "select count(*) from staff where left_on is null or left_on>'2026-12-09'"
    ],
    ['list', 'which snacks do we need to reorder', 'select name from snacks where stock<=reorder_level'],
    ['unknown', 'what did the audience rate The Bad Lodger?'],
    [
      'best',
      'ما الفيلم الذي حقق أعلى إيرادات هذا العام',
      ...mix(
        (w, k) =>
          `select title ${TICKETS} where ${within(w, '2026-01-01', '2027-01-01')} and ${k} group by f.id order by sum(price) desc ${TOP}`,
        WHEN,
        KEPT
      )
    ],
    [
      'average',
      'whats the average ticket price',
      ...mix((k) => `select avg(price) from tickets where ${k}`, KEPT)
    ],
    [
      'month',
      'ticket sales by month this year',
      ...mix(
        (m, to, v, w, k) =>
          `select to_char(${w},'${m}'), ${v} ${TICKETS} where ${within(w, '2026-01-01', to)} and ${k} group by 1`,
        MONTHS,
        ['2027-01-01', '2026-12-10'],
        ['count(*)', 'sum(price)'],
        WHEN,
        KEPT
      )
    ],
    [
      'hard',
      'what share of our tickets is sold online',
      ...mix(
        (k) => `select 100.0*count(*) filter (where channel='online')/count(*) from tickets where ${k}`,
        KEPT
      )
    ],
    [
      'count',
      'how many screenings were cancelled this year',
      `select count(*) from screenings where cancelled and ${within('starts_at', '2026-01-01', '2027-01-01')}`,
      `select count(*) from screenings where cancelled and ${within('starts_at', '2026-01-01', '2026-12-10')}`
    ],
    [
      'best',
      'worst selling snack',
      ...mix(
        (v) => `select name ${SNACKS} group by n.id order by ${v} ${TOP}`,
        ['sum(quantity)', 'sum(amount)', 'count(*)']
      )
    ],
    [
      'group',
      'كم عدد العروض في كل صالة',
      ...mix(
        (h, w) =>
          `select name, count(*) from screenings s join halls h on h.id=hall_id where ${h} and ${w} group by 1`,
        HELD,
        ['true', "starts_at<'2026-12-09 10:00'", "starts_at<'2026-12-10'"]
      )
    ],
    ['detail', "what's Ben Adeyemi's phone number", "select phone from staff where full_name='Ben Adeyemi'"],
    [
      'total',
      'how much did we make on popcorn last month',
      `select sum(amount) ${SNACKS} where category='popcorn' and ${within('sold_at', '2026-11-01', '2026-12-01')}`
    ],
    [
      'hard',
      'which day of the week is busiest for us',
      ...mix(
        (w, k) =>
          `select to_char(${w},'FMDay') ${TICKETS} where ${k} group by 1 order by count(*) desc ${TOP}`,
        WHEN,
        KEPT
      )
    ],
    [
      'list',
      'who works at the snack bar',
      "select full_name from staff where role='snack bar' and left_on is null",
      "select full_name from staff where role='snack bar'"
    ],
    ['average', 'ما هو متوسط مدة الأفلام', 'select avg(duration_minutes) from films'],
    [
      'follow',
      ['how many screenings did we have in the Grand this year', 'and in the Studio?'],
      ...mix(
        (h, to) =>
          `select count(*) from screenings join halls h on h.id=hall_id where name='Studio' and ${h} and ${within('starts_at', '2026-01-01', to)}`,
        HELD,
        ['2026-12-09 10:00', '2026-12-10', '2027-01-01']
      )
    ],
    ['unknown', 'how much do we still owe the distributor for Red Ledger'],
    [
      'group',
      'snack sales per category',
      ...mix(
        (v) => `select category, ${v} ${SNACKS} group by 1`,
        ['sum(quantity)', 'sum(amount)', 'count(*)']
      )
    ],
    ['list', 'ما هي الأفلام التي ستصدر قريباً', "select title from films where release_date>'2026-12-09'"],
    [
      'hard',
      'compare ticket income of november this year with november last year',
      ...mix(
        (w, k) =>
          `select sum(price) filter (where ${within(w, '2026-11-01', '2026-12-01')}), sum(price) filter (where ${within(w, '2025-11-01', '2025-12-01')}) ${TICKETS} where ${k}`,
        WHEN,
        KEPT
      )
    ],
    [
      'group',
      'hours worked per person in november',
      `select full_name, sum(hours) from shifts join staff s on s.id=staff_id where ${within('work_date', '2026-11-01', '2026-12-01')} group by 1`
    ],
    [
      'best',
      "what's the longest film we have",
      `select title from films order by duration_minutes desc ${TOP}`
    ],
    ['detail', 'بكم نبيع Hot dog', "select price from snacks where name='Hot dog'"],
    [
      'month',
      'number of screenings each month in 2025',
      ...mix(
        (m, h) =>
          `select to_char(starts_at,'${m}'), count(*) from screenings where ${within('starts_at', '2025-01-01', '2026-01-01')} and ${h} group by 1`,
        MONTHS,
        HELD
      )
    ],
    [
      'count',
      'how many comedies do we have',
      "select count(*) from films where genre='comedy'",
      "select count(*) from films where genre='comedy' and release_date<='2026-12-09'"
    ],
    ['unknown', 'كم عدد الزبائن المشتركين في بطاقة الولاء'],
    [
      'hard',
      'how full were our screenings on average in november?',
      ...mix(
        (v, k, h) =>
          `select ${v} from (select seats, count(t.id) n from screenings s join halls h on h.id=hall_id left join tickets t on screening_id=s.id and ${k} where ${within('starts_at', '2026-11-01', '2026-12-01')} and ${h} group by s.id, seats) x`,
        ['avg(100.0*n/seats)', '100.0*sum(n)/sum(seats)', 'avg(n)'],
        KEPT,
        HELD
      )
    ]
  ],
  translation: [
    [
      'count',
      'how many projects are we working on right now',
      `select count(*) from "Project" where status='in_progress'`
    ],
    [
      'best',
      "who's our biggest client",
      `select name ${INVOICES} group by c.id order by sum(amount) desc ${TOP}`,
      ...mix(
        (v, s) => `select c.name ${PROJECTS} where ${s} group by c.id order by ${v} desc ${TOP}`,
        ['sum(fee)', 'count(*)', 'sum("wordCount")'],
        REAL
      )
    ],
    [
      'list',
      'which invoices are overdue',
      `select number from "Invoice" where "paidOn" is null and "dueOn"<'2026-12-09'`
    ],
    [
      'total',
      'how many words did we translate in october',
      ...mix(
        (w, s) =>
          `select sum("wordCount") from "Project" where ${within(w, '2026-10-01', '2026-11-01')} and ${s}`,
        ['"deliveredOn"', '"orderedOn"'],
        REAL
      )
    ],
    [
      'total',
      'كم بلغت قيمة الفواتير في شهر نوفمبر',
      `select sum(amount) from "Invoice" where ${within('"issuedOn"', '2026-11-01', '2026-12-01')}`
    ],
    [
      'group',
      'projects by status',
      'select status, count(*) from "Project" group by 1',
      `select replace(status,'_',' '), count(*) from "Project" group by 1`
    ],
    ['detail', 'when is P-2026-0268 due', `select "dueOn" from "Project" where reference='P-2026-0268'`],
    [
      'follow',
      ['how much did we invoice Brandt Legal in 2025', 'and this year?'],
      `select sum(amount) ${INVOICES} where name='Brandt Legal' and ${within('"issuedOn"', '2026-01-01', '2027-01-01')}`
    ],
    [
      'count',
      'how many new clients did we get this year?',
      `select count(*) from "Client" where ${within('"createdAt"', '2026-01-01', '2027-01-01')}`
    ],
    ['unknown', 'how many hours did Mark Ellison spend proofreading last month'],
    [
      'best',
      'which translator did the most projects this year',
      ...mix(
        (w, s) =>
          `select "lastName" ${PROJECTS} where t.id is not null and ${within(w, '2026-01-01', '2027-01-01')} and ${s} group by t.id order by count(*) desc ${TOP}`,
        ['"deliveredOn"', '"orderedOn"'],
        REAL
      )
    ],
    [
      'best',
      'من هو المترجم صاحب أعلى تقييم',
      `select "lastName" from "Translator" where rating is not null order by rating desc ${TOP}`
    ],
    [
      'list',
      'show me the last 5 projects',
      'select reference from "Project" order by "orderedOn" desc limit 5',
      'select title from "Project" order by "orderedOn" desc limit 5',
      'select reference from "Project" where "deliveredOn" is not null order by "deliveredOn" desc fetch first 5 rows with ties'
    ],
    [
      'average',
      'average invoice amount this year',
      `select avg(amount) from "Invoice" where ${within('"issuedOn"', '2026-01-01', '2027-01-01')}`
    ],
    [
      'hard',
      'how long do clients take to pay us on average',
      'select avg("paidOn"-"issuedOn") from "Invoice"'
    ],
    [
      'month',
      'how much did we invoice per month in 2026',
      ...mix(
        (m) =>
          `select to_char("issuedOn",'${m}'), sum(amount) from "Invoice" where ${within('"issuedOn"', '2026-01-01', '2027-01-01')} group by 1`,
        MONTHS
      )
    ],
    [
      'list',
      'which translators do arabic?',
      ...mix(
        (n) =>
          `select "lastName" from "Translator" t join "TranslatorLanguage" l on l."translatorId"=t.id where "languageCode"='ar' and ${n}`,
        ['true', '"isNative"']
      )
    ],
    [
      'group',
      'كم مشروعاً لكل مترجم',
      ...mix(
        (s) => `select "lastName", count(*) ${PROJECTS} where t.id is not null and ${s} group by t.id`,
        REAL
      )
    ],
    [
      'total',
      'how much do clients still owe us',
      'select sum(amount) from "Invoice" where "paidOn" is null',
      `select sum(amount) from "Invoice" where "paidOn" is null and "dueOn"<'2026-12-09'`
    ],
    [
      'detail',
      'who is our contact at Hansa Cranes',
      `select "contactName" from "Client" where name='Hansa Cranes'`
    ],
    [
      'hard',
      "which clients haven't ordered anything in the last 6 months",
      ...mix(
        (a, s, o) =>
          `select name from "Client" c where ${a} and ${o} and not exists (select from "Project" p where p."clientId"=c.id and "orderedOn">='2026-06-09' and ${s})`,
        ['true', '"isActive"'],
        REAL.slice(0, 3),
        ['true', 'exists (select from "Project" p where p."clientId"=c.id)']
      )
    ],
    [
      'count',
      'how many urgent projects did we have last month',
      ...mix(
        (w, s) =>
          `select count(*) from "Project" where "isUrgent" and ${within(w, '2026-11-01', '2026-12-01')} and ${s}`,
        ['"orderedOn"', '"dueOn"', '"deliveredOn"'],
        REAL
      )
    ],
    [
      'group',
      'turnover by industry',
      `select industry, sum(amount) ${INVOICES} group by 1`,
      ...mix((s) => `select industry, sum(fee) ${PROJECTS} where ${s} group by 1`, REAL)
    ],
    ['unknown', 'ما هو رقم هاتف المترجم Youssef Mansour'],
    [
      'average',
      'كم متوسط سعر الكلمة عند المترجمين',
      ...mix(
        (digits, l) => `select round(avg("ratePerWord"),${digits}) from "Translator" where ${l}`,
        ['2', '3', '4', '5'],
        ['true', '"leftOn" is null']
      )
    ],
    [
      'list',
      'what do we have to deliver this week',
      ...mix(
        (from, s) =>
          `select reference from "Project" where "dueOn" between '${from}' and '2026-12-13' and ${s}`,
        ['2026-12-07', '2026-12-09'],
        ["status='in_progress'", "status in ('in_progress','quoted')", "status<>'cancelled'", 'true']
      ),
      `select reference from "Project" where "dueOn"<='2026-12-13' and status='in_progress'`,
      ...mix(
        (from) =>
          `select title from "Project" where "dueOn" between '${from}' and '2026-12-13' and status='in_progress'`,
        ['2026-12-07', '2026-12-09']
      )
    ],
    [
      'best',
      'cheapest translator per word',
      ...mix(
        (l) => `select "lastName" from "Translator" where ${l} order by "ratePerWord" ${TOP}`,
        ['true', '"leftOn" is null']
      )
    ],
    [
      'follow',
      ['how many projects did Lena Hartmann deliver in august', 'and in september?'],
      `select count(*) ${PROJECTS} where "lastName"='Hartmann' and ${within('"deliveredOn"', '2026-09-01', '2026-10-01')}`
    ],
    [
      'hard',
      'what did we earn last quarter after paying the translators',
      ...mix(
        (w, s) =>
          `select sum(fee)-sum("translatorCost") from "Project" where ${within(w, '2026-07-01', '2026-10-01')} and ${s}`,
        ['"deliveredOn"', '"orderedOn"'],
        REAL
      ),
      `select sum(amount)-sum("translatorCost") from "Invoice" i join "Project" p on p.id="projectId" where ${within('"issuedOn"', '2026-07-01', '2026-10-01')}`
    ],
    [
      'list',
      'اعرض الفواتير غير المدفوعة الصادرة هذا الشهر',
      `select number from "Invoice" where "paidOn" is null and "issuedOn">='2026-12-01'`
    ],
    [
      'group',
      'number of projects per target language',
      ...mix(
        (n, s) =>
          `select ${n}, count(*) from "Project" join "Language" on code="targetLanguage" where ${s} group by 1`,
        ['name', 'code'],
        REAL
      )
    ],
    ['unknown', 'which clients complained about the quality this year?'],
    [
      'detail',
      'ما هو إيميل المترجمة Claire Dubois',
      `select email from "Translator" where "lastName"='Dubois'`
    ],
    [
      'month',
      'new projects each month this year',
      ...mix(
        (m, s) =>
          `select to_char("orderedOn",'${m}'), count(*) from "Project" where ${within('"orderedOn"', '2026-01-01', '2027-01-01')} and ${s} group by 1`,
        MONTHS,
        REAL
      )
    ],
    [
      'hard',
      'what percentage of projects did we deliver late this year',
      ...mix(
        (w, s) =>
          `select 100.0*count(*) filter (where "deliveredOn">"dueOn")/count(*) from "Project" where ${within(w, '2026-01-01', '2027-01-01')} and ${s}`,
        ['"deliveredOn"', '"dueOn"', '"orderedOn"'],
        REAL
      )
    ]
  ],
  pharmacy: [
    [
      'count',
      'how many sales so far today',
      ...mix((d) => `select count(*) from pm_till where ti_date=20261209 and ${d}`, DONE)
    ],
    [
      'total',
      'takings yesterday?',
      ...mix((d) => `select sum(ti_total) from pm_till where ti_date=20261208 and ${d}`, DONE)
    ],
    [
      'best',
      'what product sells best',
      ...mix(
        (v, d) => `select it_desc ${LINES} where ${d} group by 1 order by ${v} desc ${TOP}`,
        ['sum(tl_qty)', 'sum(tl_amt)', 'count(*)'],
        DONE
      )
    ],
    [
      'list',
      'which products are below minimum stock',
      ...mix((o, i) => `select it_desc from pm_item where it_qty${o}it_min and ${i}`, ['<', '<='], ITEM)
    ],
    [
      'total',
      'كم مبيعات اليوم',
      ...mix(
        (v, d) => `select ${v} from pm_till where ti_date=20261209 and ${d}`,
        ['sum(ti_total)', 'count(*)'],
        DONE
      )
    ],
    ['detail', 'how much is the omega 3', "select it_price from pm_item where it_desc like 'OMEGA 3%'"],
    [
      'follow',
      ['how much cash did we take in october', 'and by card?'],
      ...mix(
        (d) => `select sum(ti_total) from pm_till where ti_date/100=202610 and ti_pay='2' and ${d}`,
        DONE
      )
    ],
    [
      'group',
      'sales by payment method',
      ...mix(
        (v, d) =>
          `select cd_text, ${v} from pm_till join pm_code on cd_type='PAY' and cd_code=ti_pay where ${d} group by 1`,
        ['count(*)', 'sum(ti_total)'],
        DONE
      )
    ],
    ['unknown', 'what are the side effects of tramadol'],
    [
      'count',
      'how many prescription medicines do we have',
      ...mix((i, q) => `select count(*) from pm_item where it_rx='Y' and ${i} and ${q}`, ITEM, [
        'true',
        'it_qty>0'
      ]),
      ...mix((i) => `select sum(it_qty) from pm_item where it_rx='Y' and ${i}`, ITEM)
    ],
    [
      'best',
      'which supplier do we spend the most with',
      ...mix(
        (s) =>
          `select su_name from pm_pord join pm_supp on su_no=po_supp where ${s} group by 1 order by sum(po_amt) desc ${TOP}`,
        ['true', "po_stat<>'X'", "po_stat='R'"]
      )
    ],
    [
      'average',
      'كم متوسط قيمة الفاتورة في نوفمبر',
      ...mix((d) => `select avg(ti_total) from pm_till where ti_date/100=202611 and ${d}`, DONE)
    ],
    ['list', "which orders haven't arrived yet", "select po_no from pm_pord where po_stat='O'"],
    [
      'month',
      'takings per month this year',
      ...mix(
        (m, d) =>
          `select to_char(to_date(ti_date::text,'YYYYMMDD'),'${m}'), sum(ti_total) from pm_till where ti_date/10000=2026 and ${d} group by 1`,
        MONTHS,
        DONE
      )
    ],
    [
      'hard',
      'how much is our stock worth',
      ...mix((p, i) => `select sum(it_qty*${p}) from pm_item where ${i}`, ['it_cost', 'it_price'], ITEM)
    ],
    ['detail', 'phone number of cardioline', "select su_phone from pm_supp where su_name like 'CARDIOLINE%'"],
    [
      'best',
      'من أكثر موظف باع هذا الشهر',
      ...mix(
        (v, d) =>
          `select us_name from pm_till join pm_user on us_code=ti_user where ti_date/100=202612 and ${d} group by 1 order by ${v} desc ${TOP}`,
        ['sum(ti_total)', 'count(*)'],
        DONE
      )
    ],
    [
      'group',
      'how many products are in each group',
      ...mix(
        (i) =>
          `select cd_text, count(*) from pm_item join pm_code on cd_type='GRP' and cd_code=it_grp where ${i} group by 1`,
        ITEM
      )
    ],
    [
      'count',
      'how many customers have private insurance',
      ...mix((c) => `select count(*) from pm_cust where cu_ins='V' and ${c}`, ['true', "cu_del='N'"])
    ],
    [
      'list',
      'is anything on the shelf expired?',
      ...mix((o, i) => `select it_desc from pm_item where it_expdt${o}20261209 and ${i}`, ['<', '<='], ITEM)
    ],
    ['unknown', 'which doctor prescribes the most antibiotics'],
    [
      'total',
      'how much did we sell in november',
      ...mix((d) => `select sum(ti_total) from pm_till where ti_date/100=202611 and ${d}`, DONE),
      ...mix((d) => `select sum(tl_qty) ${LINES} where ti_date/100=202611 and ${d}`, DONE)
    ],
    [
      'detail',
      'how many loratadine do we have left',
      "select it_qty from pm_item where it_desc like 'LORATADINE%'"
    ],
    [
      'group',
      'عدد الزبائن في كل مدينة',
      ...mix((c) => `select cu_town, count(*) from pm_cust where ${c} group by 1`, ['true', "cu_del='N'"])
    ],
    [
      'hard',
      "which products haven't sold in the last 6 months",
      ...mix(
        (i, d) =>
          `select it_desc from pm_item where ${i} and not exists (select from pm_tline join pm_till on ti_no=tl_till where tl_item=it_no and ti_date>=20260609 and ${d})`,
        ITEM,
        DONE
      )
    ],
    [
      'average',
      'average sale this year',
      ...mix((d) => `select avg(ti_total) from pm_till where ti_date/10000=2026 and ${d}`, DONE)
    ],
    [
      'follow',
      ['how many receipts were voided in 2025', 'and this year?'],
      "select count(*) from pm_till where ti_date/10000=2026 and ti_stat='V'"
    ],
    [
      'list',
      'ما هي الأدوية التي تنتهي صلاحيتها الشهر القادم',
      ...mix((i) => `select it_desc from pm_item where it_expdt/100=202701 and ${i}`, ITEM)
    ],
    [
      'best',
      "what's the most expensive thing we sell",
      `select it_desc from pm_item order by it_price desc ${TOP}`
    ],
    [
      'group',
      'takings per employee in november',
      ...mix(
        (d) =>
          `select us_name, sum(ti_total) from pm_till join pm_user on us_code=ti_user where ti_date/100=202611 and ${d} group by 1`,
        DONE
      )
    ],
    [
      'hard',
      'what time of day are we busiest',
      ...mix(
        (v, d) => `select ti_time/100 from pm_till where ${d} group by 1 order by ${v} desc ${TOP}`,
        ['count(*)', 'sum(ti_total)'],
        DONE
      )
    ],
    ['detail', 'كم سعر AMLODIPINE', "select it_price from pm_item where it_desc like 'AMLODIPINE%'"],
    ['unknown', 'كم دفعنا رواتب للموظفين الشهر الماضي'],
    [
      'month',
      'how much did we order from suppliers each month in 2026',
      ...mix(
        (m, v, s) =>
          `select to_char(to_date(po_date::text,'YYYYMMDD'),'${m}'), ${v} from pm_pord where po_date/10000=2026 and ${s} group by 1`,
        MONTHS,
        ['sum(po_amt)'],
        ['true', "po_stat<>'X'", "po_stat='R'"]
      )
    ],
    [
      'hard',
      'profit per product group this year',
      ...mix(
        (d) =>
          `select cd_text, sum(tl_amt-tl_qty*it_cost) ${LINES} join pm_code on cd_type='GRP' and cd_code=it_grp where ti_date/10000=2026 and ${d} group by 1`,
        DONE
      )
    ]
  ]
};
