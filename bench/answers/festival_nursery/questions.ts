import type { Question } from '../../answers.ts';

/** Today, for the one who asks. */
export const TODAY = '2026-07-08';
const TOP = 'fetch first 1 rows with ties';
/** The same query with each of these conditions in the place of `[]`. */
const each = (sql: string, ...conditions: string[]): string[] =>
  conditions.map((condition) => sql.replaceAll('[]', condition));

// Festival
const REFUNDS = ['true', 'refunded_at is null'];
const ACTS = ['true', "status<>'cancelled'", "status='confirmed'"];
const HERE = ['true', 'withdrew_on is null'];
const PLAYS = 'from performance p join artist a on a.id=artist_id join stage s on s.id=stage_id';

// Nursery
const VOID = ['true', "salsts<>'V'", "salsts='P'"];
const KEPT = ['true', "pltdel<>'D'"];
const SOLD = 'from sallin join salhdr on salno=slnsal join pltmas on pltno=slnplt';
const code = (type: string, column: string) => `join codtab on codtyp='${type}' and codval=${column}`;
const MONTH = "to_char(to_date(saldat::text,'YYYYMMDD'),'YYYY-MM')";

export const QUESTIONS: Record<string, Question[]> = {
  festival: [
    [
      'count',
      'how many acts are playing this year',
      ...each(
        "select count(distinct artist_id) from performance where starts_at>='2026-01-01' and []",
        ...ACTS
      )
    ],
    [
      'count',
      'how many tickets did we sell in june',
      ...each(
        "select sum(quantity) from ticket_sale where sold_at>='2026-06-01' and sold_at<'2026-07-01' and []",
        ...REFUNDS
      )
    ],
    [
      'count',
      'كم متطوع عندنا في فريق Bar؟',
      ...each(
        "select count(*) from volunteer where team='Bar' and []",
        ...HERE,
        "signed_up_on>='2026-01-01'",
        "signed_up_on>='2026-01-01' and withdrew_on is null"
      )
    ],
    [
      'total',
      'ticket revenue so far this year',
      ...each("select sum(total_amount) from ticket_sale where sold_at>='2026-01-01' and []", ...REFUNDS)
    ],
    [
      'total',
      'how much did we take at the box office last month',
      ...each(
        "select sum(total_amount) from ticket_sale where channel='box office' and sold_at>='2026-06-01' and sold_at<'2026-07-01' and []",
        ...REFUNDS
      )
    ],
    [
      'total',
      'total volunteer hours in 2025',
      ...each(
        'select sum(hours) from volunteer_shift where extract(year from shift_date)=2025 and []',
        'true',
        "status='done'"
      )
    ],
    [
      'total',
      'كم بلغ إجمالي مبيعات التذاكر في مايو؟',
      ...each(
        "select sum(total_amount) from ticket_sale where sold_at>='2026-05-01' and sold_at<'2026-06-01' and []",
        ...REFUNDS
      ),
      ...each(
        "select sum(quantity) from ticket_sale where sold_at>='2026-05-01' and sold_at<'2026-06-01' and []",
        ...REFUNDS
      )
    ],
    [
      'average',
      'whats the average fee we pay an artist',
      ...each('select avg(fee) from performance where []', ...ACTS),
      ...each("select avg(fee) from performance where starts_at<'2026-07-09' and []", ...ACTS),
      ...each("select avg(fee) from performance where starts_at>='2026-01-01' and []", ...ACTS)
    ],
    [
      'average',
      'how many tickets do people buy per order on average?',
      ...each('select avg(quantity) from ticket_sale where []', ...REFUNDS)
    ],
    [
      'best',
      'whats our best selling ticket',
      ...['sum(quantity)', 'count(*)', 'sum(total_amount)'].flatMap((measure) =>
        each(
          `select t.name from ticket_sale s join ticket_type t on t.id=ticket_type_id where [] group by 1 order by ${measure} desc ${TOP}`,
          ...REFUNDS
        )
      )
    ],
    ['best', 'which stage holds the most people', `select name from stage order by capacity desc ${TOP}`],
    [
      'best',
      'who was the most expensive artist last year',
      ...each(
        `select a.name ${PLAYS} where extract(year from starts_at)=2025 and fee is not null and [] order by fee desc ${TOP}`,
        ...ACTS
      )
    ],
    [
      'best',
      'أي مسرح فيه أكبر عدد من العروض هذه السنة؟',
      ...each(
        `select s.name ${PLAYS} where starts_at>='2026-01-01' and [] group by 1 order by count(*) desc ${TOP}`,
        ...ACTS
      )
    ],
    [
      'group',
      'tickets sold by channel this year',
      ...each(
        "select channel, sum(quantity) from ticket_sale where sold_at>='2026-01-01' and [] group by 1",
        ...REFUNDS
      )
    ],
    [
      'group',
      'how many volunteers are in each team',
      ...each(
        'select team, count(*) from volunteer where team is not null and [] group by 1',
        ...HERE,
        "signed_up_on>='2026-01-01'",
        "signed_up_on>='2026-01-01' and withdrew_on is null"
      )
    ],
    [
      'group',
      'عدد البائعين حسب الفئة',
      'select category, count(*) from vendor group by 1',
      'select category, count(*) from vendor where id in (select vendor_id from vendor_booking where festival_year=2026) group by 1'
    ],
    [
      'month',
      'ticket income per month in 2025',
      ...each(
        "select to_char(sold_at,'YYYY-MM'), sum(total_amount) from ticket_sale where extract(year from sold_at)=2025 and [] group by 1 order by 1",
        ...REFUNDS
      )
    ],
    [
      'month',
      'new volunteers each month this year',
      ...each(
        "select to_char(signed_up_on,'YYYY-MM'), count(*) from volunteer where signed_up_on>='2026-01-01' and [] group by 1 order by 1",
        ...HERE
      )
    ],
    [
      'list',
      'show me the last 5 refunds',
      'select buyer_name from ticket_sale where refunded_at is not null order by refunded_at desc limit 5',
      'select id from ticket_sale where refunded_at is not null order by refunded_at desc limit 5',
      'select total_amount, refunded_at from ticket_sale where refunded_at is not null order by refunded_at desc limit 5'
    ],
    [
      'list',
      'which vendors havent paid for their pitch yet',
      ...each(
        'select distinct name from vendor v join vendor_booking b on v.id=vendor_id where paid_on is null and []',
        'true',
        'festival_year=2026'
      )
    ],
    [
      'list',
      "who's playing on the River Stage on 8 August",
      ...each(
        `select a.name ${PLAYS} where s.name='River Stage' and starts_at::date='2026-08-08' and [] order by starts_at`,
        ...ACTS
      )
    ],
    [
      'list',
      'which artists have cancelled this year?',
      `select a.name ${PLAYS} where starts_at>='2026-01-01' and status='cancelled'`
    ],
    [
      'list',
      'آخر 5 طلبات تذاكر',
      'select buyer_name from ticket_sale order by sold_at desc limit 5',
      'select id from ticket_sale order by sold_at desc limit 5',
      'select total_amount, sold_at from ticket_sale order by sold_at desc limit 5'
    ],
    ['detail', 'phone number of Dough & Co', "select phone from vendor where name='Dough & Co'"],
    [
      'detail',
      'when is Midnight Choir on this year',
      `select starts_at ${PLAYS} where a.name='Midnight Choir' and starts_at>='2026-01-01'`,
      `select starts_at::date ${PLAYS} where a.name='Midnight Choir' and starts_at>='2026-01-01'`
    ],
    ['detail', 'كم سعر تذكرة VIP؟', "select price from ticket_type where name='VIP'"],
    [
      'follow',
      ['how many tickets did we sell in april', 'and in may?'],
      ...each(
        "select sum(quantity) from ticket_sale where sold_at>='2026-05-01' and sold_at<'2026-06-01' and []",
        ...REFUNDS
      )
    ],
    [
      'follow',
      ['how many volunteers need a size L t-shirt', 'and XL?'],
      ...each(
        "select count(*) from volunteer where tshirt_size='XL' and []",
        ...HERE,
        "signed_up_on>='2026-01-01'",
        "signed_up_on>='2026-01-01' and withdrew_on is null"
      ),
      "select count(distinct v.id) from volunteer v join volunteer_shift s on v.id=volunteer_id where tshirt_size='XL' and shift_date>='2026-01-01'"
    ],
    [
      'hard',
      'which vendors were here last year but havent booked for this year',
      'select name from vendor where id in (select vendor_id from vendor_booking where festival_year=2025) and id not in (select vendor_id from vendor_booking where festival_year=2026)'
    ],
    [
      'hard',
      'what percentage of tickets sold last year got refunded',
      ...['sum(quantity)', 'count(*)', 'sum(total_amount)'].map(
        (measure) =>
          `select 100.0*${measure} filter (where refunded_at is not null)/${measure} from ticket_sale where extract(year from sold_at)=2025`
      )
    ],
    [
      'hard',
      'how much more did we make from tickets this june than last june',
      ...each(
        "select sum(case when sold_at>='2026-01-01' then total_amount else -total_amount end) from ticket_sale where to_char(sold_at,'YYYY-MM') in ('2025-06','2026-06') and []",
        ...REFUNDS
      ),
      ...each(
        "select sum(total_amount) from ticket_sale where to_char(sold_at,'YYYY-MM') in ('2025-06','2026-06') and [] group by extract(year from sold_at)",
        ...REFUNDS
      )
    ],
    [
      'hard',
      'which volunteers missed more than one shift last year',
      "select full_name from volunteer v join volunteer_shift s on v.id=volunteer_id where status='no-show' and extract(year from shift_date)=2025 group by v.id having count(*)>1"
    ],
    ['unknown', 'how much did the food stalls sell last year'],
    ['unknown', 'how many people actually came through the gates on the saturday last year'],
    ['unknown', 'كم كلفنا استئجار معدات الصوت السنة الماضية؟']
  ],
  nursery: [
    [
      'count',
      'how many customers have we got',
      ...each('select count(*) from cusmas where []', 'true', "cusdel<>'D'")
    ],
    [
      'count',
      'how many sales did we do yesterday',
      ...each('select count(*) from salhdr where saldat=20260707 and []', ...VOID)
    ],
    [
      'count',
      'how many different roses do we sell',
      ...each(
        "select count(*) from pltmas where pltcat='RO' and []",
        ...KEPT,
        'pltqty>0',
        "pltqty>0 and pltdel<>'D'"
      )
    ],
    [
      'count',
      'كم عملية بيع ألغيت هذه السنة؟',
      "select count(*) from salhdr where salsts='V' and saldat>=20260101"
    ],
    [
      'total',
      'takings in june',
      ...each('select sum(saltot) from salhdr where saldat between 20260601 and 20260630 and []', ...VOID)
    ],
    [
      'total',
      'how much have we ordered from Rosewood Nurseries this year',
      ...each(
        "select sum(purtot) from purhdr join supmas on supno=pursup where supnam='Rosewood Nurseries' and purdat>=20260101 and []",
        'true',
        "pursts<>'X'",
        "pursts='R'"
      )
    ],
    [
      'total',
      'كم مجموع مبيعات شهر مايو؟',
      ...each('select sum(saltot) from salhdr where saldat between 20260501 and 20260531 and []', ...VOID)
    ],
    [
      'average',
      "what's the average sale this year",
      ...each('select avg(saltot) from salhdr where saldat>=20260101 and []', ...VOID)
    ],
    [
      'average',
      'average price of our trees',
      ...each("select avg(pltprc) from pltmas where pltcat='TR' and []", ...KEPT)
    ],
    [
      'best',
      'whats our best selling plant this year',
      ...['sum(slnqty)', 'sum(slnamt)', 'count(*)'].flatMap((measure) =>
        each(
          `select pltnam ${SOLD} where saldat>=20260101 and [] group by 1 order by ${measure} desc ${TOP}`,
          ...VOID
        )
      )
    ],
    [
      'best',
      'who is our biggest customer',
      ...['sum(saltot)', 'count(*)'].flatMap((measure) =>
        each(
          `select cusnam from salhdr join cusmas on cusno=salcus where [] group by cusno, cusnam order by ${measure} desc ${TOP}`,
          ...VOID
        )
      )
    ],
    [
      'best',
      'most expensive plant we have',
      ...each(`select pltnam from pltmas where [] order by pltprc desc ${TOP}`, ...KEPT, 'pltqty>0')
    ],
    [
      'best',
      'مين أكثر موظف باع هذه السنة؟',
      ...['sum(saltot)', 'count(*)'].flatMap((measure) =>
        each(
          `select empnam from salhdr join empmas on empno=salemp where saldat>=20260101 and [] group by 1 order by ${measure} desc ${TOP}`,
          ...VOID
        )
      )
    ],
    [
      'group',
      'sales by plant category this year',
      ...['codtxt', 'pltcat'].flatMap((label) =>
        ['sum(slnamt)', 'sum(slnqty)'].flatMap((measure) =>
          each(
            `select ${label}, ${measure} ${SOLD} ${code('PLTCAT', 'pltcat')} where saldat>=20260101 and [] group by 1`,
            ...VOID
          )
        )
      )
    ],
    [
      'group',
      'how many customers of each type',
      ...['codtxt', 'custyp'].flatMap((label) =>
        each(
          `select ${label}, count(*) from cusmas ${code('CUSTYP', 'custyp')} where [] group by 1`,
          'true',
          "cusdel<>'D'"
        )
      )
    ],
    [
      'group',
      'how many plants are in each greenhouse',
      ...['hsenam', 'hseno'].flatMap((label) =>
        ['sum(pltqty)', 'count(*)'].flatMap((measure) =>
          each(
            `select ${label}, ${measure} from pltmas join hsemas on hseno=plthse where [] group by 1`,
            ...KEPT
          )
        )
      )
    ],
    [
      'group',
      'المبيعات حسب طريقة الدفع هذه السنة',
      ...['codtxt', 'salpay'].flatMap((label) =>
        ['sum(saltot)', 'count(*)'].flatMap((measure) =>
          each(
            `select ${label}, ${measure} from salhdr ${code('SALPAY', 'salpay')} where saldat>=20260101 and [] group by 1`,
            ...VOID
          )
        )
      )
    ],
    [
      'month',
      'sales by month for 2025',
      ...['sum(saltot)', 'count(*)'].flatMap((measure) =>
        each(
          `select ${MONTH}, ${measure} from salhdr where saldat between 20250101 and 20251231 and [] group by 1 order by 1`,
          ...VOID
        )
      )
    ],
    [
      'month',
      'how much did we order from suppliers each month this year',
      ...each(
        "select to_char(to_date(purdat::text,'YYYYMMDD'),'YYYY-MM'), sum(purtot) from purhdr where purdat>=20260101 and [] group by 1 order by 1",
        'true',
        "pursts<>'X'",
        "pursts='R'"
      )
    ],
    [
      'list',
      'which plants are out of stock',
      ...each('select pltnam from pltmas where pltqty<=0 and []', ...KEPT)
    ],
    [
      'list',
      'what do we need to reorder',
      ...each('select pltnam from pltmas where pltqty<pltmin and []', ...KEPT),
      ...each('select pltnam from pltmas where pltqty<=pltmin and []', ...KEPT)
    ],
    [
      'list',
      'which supplier orders are still open',
      "select purno from purhdr where pursts='O'",
      "select supnam, purtot from purhdr join supmas on supno=pursup where pursts='O'"
    ],
    [
      'list',
      'آخر خمس مبيعات',
      ...each('select salno from salhdr where [] order by saldat desc, salno desc limit 5', ...VOID),
      ...each('select saltot from salhdr where [] order by saldat desc, salno desc limit 5', ...VOID)
    ],
    ['detail', 'how much is the Olive Tree', "select pltprc from pltmas where pltnam='Olive Tree'"],
    ['detail', 'phone number for Brandt Bulbs', "select suptel from supmas where supnam='Brandt Bulbs'"],
    [
      'detail',
      'كم بقي عندنا من Lavender Hidcote؟',
      "select pltqty from pltmas where pltnam='Lavender Hidcote'"
    ],
    [
      'follow',
      ['total sales in april', 'and march?'],
      ...each('select sum(saltot) from salhdr where saldat between 20260301 and 20260331 and []', ...VOID)
    ],
    [
      'follow',
      ['how many landscapers are customers of ours', 'and resellers?'],
      ...each("select count(*) from cusmas where custyp='R' and []", 'true', "cusdel<>'D'")
    ],
    [
      'hard',
      "which plants haven't sold at all this year",
      ...['true', "salsts<>'V'"].flatMap((sold) =>
        each(
          `select pltnam from pltmas where pltno not in (select slnplt from sallin join salhdr on salno=slnsal where saldat>=20260101 and ${sold}) and []`,
          ...KEPT
        )
      )
    ],
    [
      'hard',
      'how much profit did we make on roses this year',
      ...each(
        `select sum(slnamt-slnqty*pltcst) ${SOLD} where pltcat='RO' and saldat>=20260101 and []`,
        ...VOID
      )
    ],
    [
      'hard',
      'what is all our stock worth',
      ...each('select sum(pltqty*pltprc) from pltmas where []', ...KEPT),
      ...each('select sum(pltqty*pltcst) from pltmas where []', ...KEPT)
    ],
    [
      'hard',
      'which landscapers bought from us last year but not yet this year',
      ...['true', "salsts<>'V'"].flatMap((sold) =>
        each(
          `select cusnam from cusmas where custyp='L' and cusno in (select salcus from salhdr where saldat between 20250101 and 20251231 and ${sold}) and cusno not in (select salcus from salhdr where saldat>=20260101 and ${sold}) and []`,
          'true',
          "cusdel<>'D'"
        )
      )
    ],
    ['unknown', 'when were the roses last sprayed'],
    ['unknown', 'how many customers have a loyalty card'],
    ['unknown', 'كم دفعنا رواتب الشهر الماضي؟']
  ]
};
