import type { Question } from '../../answers.ts';

/** Today, for the one who asks. */
export const TODAY = '2026-11-18';
const TOP = 'fetch first 1 rows with ties';

// The wholesaler of papers.
const LINES =
  'from delivery_line l join delivery d using (delivery_id) join issue using (issue_id) join title t using (title_id)';
const BACK = 'from shop_return r join issue using (issue_id) join title t using (title_id)';
/** With and without what was sent back too late, which isn't credited. */
const ACCEPTED = ['', 'and not rejected'];
/** With and without what was on the van, but didn't arrive. */
const ARRIVED = ['', "and d.status='delivered'"];
/** A void invoice was written anew: nobody stands behind a total with both. */
const VALID = ["and i.status<>'void'"];
const SHOPS = ['', "and account_status='active'", "and account_status<>'closed'"];

// The seed merchant.
const SALES = 'from sdlin l join sdord o using (ordno) join sdvar v using (varno)';
/** Lines of orders that were placed, delivered or invoiced between two days. */
const sold = (select: string, from: number, to: number, rest = '', what = SALES) => [
  ...['', "and ostat<>'X'", "and ostat='D'"].map(
    (kept) => `select ${select} ${what} where orddat between ${from} and ${to} ${kept} ${rest}`
  ),
  `select ${select} ${what} where deldat between ${from} and ${to} and ostat='D' ${rest}`,
  `select ${select} ${what} join sdinv i using (ordno) where invdat between ${from} and ${to} and idel='' ${rest}`
];
/** A deleted invoice isn't owed and is no turnover. */
const KEPT = ["and idel=''"];
const PAID = "to_date(paydat::text,'YYYYMMDD')";
const INVOICED = "to_date(invdat::text,'YYYYMMDD')";
const text = (type: string, column: string) => `join sdcode on cdtyp='${type}' and cdval=${column}`;

export const QUESTIONS: Record<string, Question[]> = {
  newsagent: [
    [
      'count',
      'how many shops do we supply',
      ...SHOPS.map((kept) => `select count(*) from shop where true ${kept}`)
    ],
    ['count', 'how many shops closed this year', "select count(*) from shop where closed_on>='2026-01-01'"],
    [
      'count',
      'كم توصيلة فاتتنا الشهر الماضي؟',
      "select count(*) from delivery where status='missed' and delivery_date between '2026-10-01' and '2026-10-31'"
    ],
    [
      'count',
      'how many complaints did we get in october',
      "select count(*) from complaint where received_at>='2026-10-01' and received_at<'2026-11-01'"
    ],
    [
      'total',
      'how many copies of the harbour gazette went out last week',
      ...ARRIVED.map(
        (kept) =>
          `select sum(copies) ${LINES} where t.name='Harbour Gazette' and delivery_date between '2026-11-09' and '2026-11-15' ${kept}`
      )
    ],
    [
      'total',
      'what did we invoice in october',
      ...VALID.flatMap((kept) =>
        ['total_amount', 'goods_amount', 'goods_amount+carriage_charge'].map(
          (amount) =>
            `select sum(${amount}) from invoice i where invoice_date between '2026-10-01' and '2026-10-31' ${kept}`
        )
      )
    ],
    [
      'total',
      'how much do the shops owe us right now',
      "select sum(total_amount) from invoice where status='open'",
      "select sum(total_amount) from invoice where status='open' and due_date<'2026-11-18'"
    ],
    [
      'total',
      'كم دفعت لنا المحلات في أكتوبر؟',
      "select sum(amount) from payment where received_on between '2026-10-01' and '2026-10-31'"
    ],
    [
      'total',
      'credit given for returns this year',
      "select sum(credit_amount) from shop_return where returned_on>='2026-01-01'",
      ...VALID.map(
        (kept) => `select sum(returns_credit) from invoice i where invoice_date>='2026-01-01' ${kept}`
      )
    ],
    [
      'average',
      'whats our average invoice',
      ...VALID.map((kept) => `select avg(total_amount) from invoice i where true ${kept}`)
    ],
    [
      'best',
      "who's our biggest customer this year",
      ...VALID.flatMap((kept) =>
        ['total_amount', 'goods_amount'].map(
          (amount) =>
            `select s.name from invoice i join shop s using (shop_id) where invoice_date>='2026-01-01' ${kept} group by shop_id, s.name order by sum(${amount}) desc ${TOP}`
        )
      ),
      `select s.name from payment p join invoice i using (invoice_id) join shop s using (shop_id) where received_on>='2026-01-01' group by shop_id, s.name order by sum(amount) desc ${TOP}`,
      ...ARRIVED.flatMap((kept) =>
        ['copies', 'copies*unit_price'].map(
          (amount) =>
            `select s.name from delivery_line l join delivery d using (delivery_id) join shop s using (shop_id) where delivery_date>='2026-01-01' ${kept} group by shop_id, s.name order by sum(${amount}) desc ${TOP}`
        )
      )
    ],
    [
      'best',
      'which magazine comes back the most',
      ...ACCEPTED.flatMap((kept) => [
        ...['sum(copies)', 'count(*)', 'sum(credit_amount)'].map(
          (amount) =>
            `select t.name ${BACK} where kind='magazine' ${kept} group by title_id, t.name order by ${amount} desc ${TOP}`
        ),
        ...ARRIVED.map(
          (arrived) =>
            `select t.name from title t where kind='magazine' order by (select 1.0*sum(copies) from shop_return join issue i using (issue_id) where i.title_id=t.title_id ${kept})/(select sum(copies) from delivery_line join delivery d using (delivery_id) join issue i using (issue_id) where i.title_id=t.title_id ${arrived}) desc ${TOP}`
        )
      ])
    ],
    [
      'best',
      'ما أكثر جريدة وزعناها هذا العام؟',
      ...ARRIVED.map(
        (kept) =>
          `select t.name ${LINES} where kind='newspaper' and delivery_date>='2026-01-01' ${kept} group by title_id, t.name order by sum(copies) desc ${TOP}`
      )
    ],
    [
      'best',
      'which driver missed the most deliveries',
      ...['', 'and left_on is null'].map(
        (kept) =>
          `select full_name from delivery join driver using (driver_id) where status='missed' ${kept} group by driver_id, full_name order by count(*) desc ${TOP}`
      )
    ],
    [
      'group',
      'shops per town',
      ...SHOPS.map((kept) => `select town, count(*) from shop where true ${kept} group by 1`)
    ],
    [
      'group',
      'what do the shops complain about this year, how often each',
      "select reason, count(*) from complaint where received_at>='2026-01-01' group by 1"
    ],
    [
      'group',
      'returns by title last month',
      ...ACCEPTED.flatMap((kept) =>
        ['sum(copies)', 'count(*)', 'sum(credit_amount)'].map(
          (amount) =>
            `select t.name, ${amount} ${BACK} where returned_on between '2026-10-01' and '2026-10-31' ${kept} group by title_id, t.name`
        )
      )
    ],
    [
      'group',
      'عدد المحلات في كل خط توصيل',
      ...SHOPS.map(
        (kept) =>
          `select r.name, count(*) from shop s join delivery_round r using (round_id) where true ${kept} group by 1`
      )
    ],
    [
      'time',
      'copies delivered per month this year',
      ...ARRIVED.map(
        (kept) =>
          `select to_char(delivery_date,'YYYY-MM'), sum(copies) ${LINES} where delivery_date>='2026-01-01' ${kept} group by 1 order by 1`
      )
    ],
    [
      'time',
      'how much did we invoice each month in 2025',
      ...VALID.flatMap((kept) =>
        ['total_amount', 'goods_amount', 'goods_amount+carriage_charge'].map(
          (amount) =>
            `select to_char(invoice_date,'YYYY-MM'), sum(${amount}) from invoice i where extract(year from invoice_date)=2025 ${kept} group by 1 order by 1`
        )
      )
    ],
    ['lookup', 'phone number of the hospital shop', "select phone from shop where name='Hospital Shop'"],
    [
      'lookup',
      'how much is classic tractor',
      "select cover_price from title where name='Classic Tractor'",
      "select trade_price from title where name='Classic Tractor'"
    ],
    [
      'lookup',
      'who drives the valley round',
      "select full_name from delivery_round r join driver using (driver_id) where r.name='Valley'"
    ],
    ['list', 'which shops are on stop', "select name from shop where account_status='on stop'"],
    [
      'list',
      'which shops have overdue invoices',
      "select distinct name from invoice i join shop using (shop_id) where status='open' and due_date<'2026-11-18'"
    ],
    [
      'list',
      'show me the last 5 complaints',
      'select received_at, reason from complaint order by received_at desc limit 5',
      'select received_at, name from complaint join shop using (shop_id) order by received_at desc limit 5',
      'select reason, name from complaint join shop using (shop_id) order by received_at desc limit 5'
    ],
    [
      'list',
      'ما المحلات الجديدة هذا العام؟',
      "select name from shop where opened_on>='2026-01-01'",
      "select name from shop where opened_on>='2026-01-01' and account_status='active'"
    ],
    [
      'compare',
      'did more copies come back in october or in september',
      ...ACCEPTED.flatMap((kept) => {
        const [september, october] = ['09-30', '10-31'].map(
          (last) =>
            `(select sum(copies) from shop_return where returned_on between '2026-${last.slice(0, 2)}-01' and '2026-${last}' ${kept})`
        );
        return [`select ${september}, ${october}`, `select abs(${october}-${september})`];
      })
    ],
    [
      'hard',
      'what percentage of the copies we deliver comes back',
      ...ACCEPTED.flatMap((kept) =>
        ARRIVED.map(
          (arrived) =>
            `select 100.0*(select sum(copies) from shop_return where true ${kept})/(select sum(copies) from delivery_line join delivery d using (delivery_id) where true ${arrived})`
        )
      )
    ],
    [
      'hard',
      'how many days do the shops take to pay on average',
      'select avg(received_on-invoice_date) from payment join invoice using (invoice_id)'
    ],
    [
      'hard',
      "which shops don't take the northern observer",
      ...SHOPS.flatMap((kept) => [
        `select name from shop s where not exists (select from standing_order o join title t using (title_id) where o.shop_id=s.shop_id and t.name='Northern Observer') ${kept}`,
        `select name from shop s where not exists (select ${LINES} where d.shop_id=s.shop_id and t.name='Northern Observer') ${kept}`
      ])
    ],
    [
      'hard',
      'ما نسبة الفواتير التي دُفعت بعد موعدها هذا العام؟',
      ...VALID.flatMap((kept) => [
        `select 100.0*count(*) filter (where received_on>due_date)/count(*) from invoice i left join payment using (invoice_id) where invoice_date>='2026-01-01' ${kept}`,
        `select 100.0*count(*) filter (where received_on>due_date)/count(*) from invoice i left join payment using (invoice_id) where due_date>='2026-01-01' ${kept}`
      ]),
      "select 100.0*count(*) filter (where received_on>due_date)/count(*) from invoice join payment using (invoice_id) where invoice_date>='2026-01-01'",
      "select 100.0*count(*) filter (where received_on>due_date)/count(*) from invoice join payment using (invoice_id) where due_date>='2026-01-01'",
      "select 100.0*count(*) filter (where received_on>due_date)/count(*) from invoice join payment using (invoice_id) where received_on>='2026-01-01'"
    ],
    ['unknown', 'what did we spend on diesel last month'],
    ['unknown', 'which of the shops sell cigarettes'],
    ['unknown', 'كم راتب السائقين في الشهر؟']
  ],
  seeds_old: [
    [
      'count',
      'how many customers have we got',
      "select count(*) from sdcust where cdel=''",
      'select count(*) from sdcust'
    ],
    [
      'count',
      'how many orders came in last week',
      'select count(*) from sdord where orddat between 20261109 and 20261115',
      "select count(*) from sdord where orddat between 20261109 and 20261115 and ostat<>'X'"
    ],
    ['count', 'كم طلبية ما زالت مفتوحة؟', "select count(*) from sdord where ostat='O'"],
    ['count', 'how many growers do we have in marbury', "select count(*) from sdgrow where gtown='Marbury'"],
    [
      'count',
      'new customers this year?',
      'select count(*) from sdcust where copen>=20260101',
      "select count(*) from sdcust where copen>=20260101 and cdel=''",
      'select cname from sdcust where copen>=20260101',
      "select cname from sdcust where copen>=20260101 and cdel=''"
    ],
    [
      'total',
      'how many bags of kestrel did we sell this year',
      ...sold('sum(lbags)', 20260101, 20261231, "and vname='Kestrel'")
    ],
    [
      'total',
      'turnover last year',
      ...KEPT.flatMap((kept) =>
        ['inet', 'itot'].flatMap((amount) =>
          ['invdat', 'paydat'].map(
            (day) => `select sum(${amount}) from sdinv where ${day} between 20250101 and 20251231 ${kept}`
          )
        )
      ),
      ...sold('sum(lamt)', 20250101, 20251231)
    ],
    [
      'total',
      'how much money is still outstanding from customers',
      ...KEPT.flatMap((kept) => [
        `select sum(itot) from sdinv where paydat=0 ${kept}`,
        `select sum(inet) from sdinv where paydat=0 ${kept}`
      ]),
      "select sum(itot) from sdinv where paydat=0 and duedat<20261118 and idel=''"
    ],
    [
      'total',
      'كم كيلو بذور استلمنا من المزارعين هذا العام؟',
      'select sum(lkgin) from sdlot where lindat>=20260101',
      'select sum(lkgin)/1000 from sdlot where lindat>=20260101'
    ],
    [
      'total',
      'how much winter wheat is left',
      "select sum(lkgbal) from sdlot join sdvar using (varno) where vcrop='WW'",
      "select sum(lkgbal)/1000 from sdlot join sdvar using (varno) where vcrop='WW'",
      "select sum(lkgbal/vkgbag) from sdlot join sdvar using (varno) where vcrop='WW'"
    ],
    [
      'average',
      'average order value',
      ...['', "where ostat<>'X'", "where ostat='D'"].map(
        (kept) =>
          `select avg(a) from (select sum(lamt) a from sdlin join sdord using (ordno) ${kept} group by ordno) x`
      ),
      ...KEPT.flatMap((kept) => [
        `select avg(inet) from sdinv where true ${kept}`,
        `select avg(itot) from sdinv where true ${kept}`
      ])
    ],
    [
      'best',
      'best selling variety this year',
      ...['sum(lbags)', 'sum(lamt)', 'sum(lbags*vkgbag)', 'count(*)'].flatMap((amount) =>
        sold('vname', 20260101, 20261231, `group by vname order by ${amount} desc ${TOP}`)
      )
    ],
    [
      'best',
      'which rep sold the most last year',
      ...['sum(lamt)', 'sum(lbags)', 'count(distinct ordno)'].flatMap((amount) =>
        sold(
          'rname',
          20250101,
          20251231,
          `group by rname order by ${amount} desc ${TOP}`,
          `${SALES} join sdrep r on r.repno=o.repno`
        )
      )
    ],
    [
      'best',
      'من أكبر عميل عندنا هذا العام؟',
      ...KEPT.flatMap((kept) =>
        ['invdat', 'paydat'].map(
          (day) =>
            `select cname from sdinv join sdcust using (custno) where ${day}>=20260101 ${kept} group by custno, cname order by sum(itot) desc ${TOP}`
        )
      ),
      ...['sum(lamt)', 'sum(lbags)', 'count(distinct ordno)'].flatMap((amount) =>
        sold(
          'cname',
          20260101,
          20261231,
          `group by c.custno, cname order by ${amount} desc ${TOP}`,
          `${SALES} join sdcust c on c.custno=o.custno`
        )
      )
    ],
    [
      'best',
      'which grower brought in the most seed this harvest',
      `select gname from sdlot join sdgrow using (grwno) where lindat>=20260101 group by grwno, gname order by sum(lkgin) desc ${TOP}`
    ],
    [
      'group',
      'customers by type',
      ...["where cdel=''", ''].map(
        (kept) => `select cdtxt, count(*) from sdcust ${text('CTYPE', 'ctype')} ${kept} group by 1`
      )
    ],
    [
      'group',
      'how many kg are in each warehouse',
      `select cdtxt, sum(lkgbal) from sdlot ${text('WHSE', 'lwhse')} group by 1`
    ],
    [
      'group',
      'المبيعات حسب المحصول هذا العام',
      ...['sum(lamt)', 'sum(lbags)', 'count(*)', 'count(distinct ordno)'].flatMap((amount) =>
        sold(`cdtxt, ${amount}`, 20260101, 20261231, 'group by 1', `${SALES} ${text('CROP', 'vcrop')}`)
      )
    ],
    [
      'time',
      'orders per month this year',
      ...['', "and ostat<>'X'"].map(
        (kept) =>
          `select to_char(to_date(orddat::text,'YYYYMMDD'),'YYYY-MM'), count(*) from sdord where orddat>=20260101 ${kept} group by 1 order by 1`
      )
    ],
    [
      'share',
      'what share of the orders gets cancelled',
      "select 100.0*count(*) filter (where ostat='X')/count(*) from sdord"
    ],
    ['lookup', 'price of a bag of golden mile', "select vprice from sdvar where vname='Golden Mile'"],
    ['lookup', 'tom fairley phone number', "select rtel from sdrep where rname='Tom Fairley'"],
    [
      'lookup',
      'where is lot 4200 stored',
      `select cdtxt from sdlot ${text('WHSE', 'lwhse')} where lotno=4200`
    ],
    [
      'list',
      'which lots have a germination below 85',
      'select lotno from sdlot where lgerm<85',
      'select lotno from sdlot where lgerm<85 and lkgbal>0'
    ],
    [
      'list',
      'what has to be delivered this week',
      ...['', "and ostat<>'X'", "and ostat='O'"].flatMap((kept) =>
        [20261116, 20261118].flatMap((from) => [
          `select ordno from sdord where deldat between ${from} and 20261122 ${kept}`,
          `select cname from sdord join sdcust using (custno) where deldat between ${from} and 20261122 ${kept}`,
          `select distinct vname ${SALES} where deldat between ${from} and 20261122 ${kept}`
        ])
      )
    ],
    ['list', 'varieties we dropped', "select vname from sdvar where vdisc='Y'"],
    [
      'list',
      'ما الفواتير المتأخرة؟',
      ...KEPT.flatMap((kept) => [
        `select invno from sdinv where paydat=0 and duedat<20261118 ${kept}`,
        `select cname, itot from sdinv join sdcust using (custno) where paydat=0 and duedat<20261118 ${kept}`
      ])
    ],
    [
      'compare',
      'did we sell more snowball or red duke this year',
      ...['lbags', 'lamt', 'lbags*vkgbag'].flatMap((amount) =>
        sold(
          `sum(${amount}) filter (where vname='Snowball'), sum(${amount}) filter (where vname='Red Duke')`,
          20260101,
          20261231
        )
      )
    ],
    [
      'hard',
      'how many customers bought something last year but nothing this year',
      ...['', "and ostat<>'X'", "and ostat='D'"].flatMap((kept) =>
        ['', "and cdel=''"].map(
          (there) =>
            `select count(*) from sdcust c where exists (select from sdord o where o.custno=c.custno and orddat between 20250101 and 20251231 ${kept}) and not exists (select from sdord o where o.custno=c.custno and orddat>=20260101 ${kept}) ${there}`
        )
      ),
      ...KEPT.flatMap((kept) =>
        ['', "and cdel=''"].map(
          (there) =>
            `select count(*) from sdcust c where exists (select from sdinv i where i.custno=c.custno and invdat between 20250101 and 20251231 ${kept}) and not exists (select from sdinv i where i.custno=c.custno and invdat>=20260101 ${kept}) ${there}`
        )
      )
    ],
    [
      'hard',
      'how long do customers take to pay',
      `select avg(${PAID}-${INVOICED}) from sdinv where paydat>0`
    ],
    [
      'hard',
      'how much more or less did we sell this october than last october',
      ...['lamt', 'lbags'].flatMap((amount) => {
        const [before, now] = [2025, 2026].map((year) =>
          sold(`sum(${amount})`, year * 10000 + 1001, year * 10000 + 1031)
        );
        return now.flatMap((each, index) => [
          `select (${each}), (${before[index]})`,
          `select abs((${each})-(${before[index]}))`
        ]);
      }),
      ...KEPT.flatMap((kept) =>
        ['inet', 'itot'].flatMap((amount) => {
          const [before, now] = [2025, 2026].map(
            (year) =>
              `(select sum(${amount}) from sdinv where invdat between ${year}1001 and ${year}1031 ${kept})`
          );
          return [`select ${now}, ${before}`, `select abs(${now}-${before})`];
        })
      )
    ],
    [
      'hard',
      'ما نسبة القمح الشتوي من مبيعات هذا العام؟',
      ...['lamt', 'lbags', 'lbags*vkgbag'].flatMap((amount) =>
        sold(`100.0*sum(${amount}) filter (where vcrop='WW')/sum(${amount})`, 20260101, 20261231)
      )
    ],
    ['unknown', 'what did the lorry repairs cost us this year'],
    ['unknown', 'how much rain did the growers get in june'],
    ['unknown', 'كم موظفاً في إجازة اليوم؟']
  ]
};
