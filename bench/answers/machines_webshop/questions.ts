import type { Question } from '../../answers.ts';

/** Today, for the one who asks. */
export const TODAY = '2026-10-14';
const TOP = 'fetch first 1 rows with ties';
/** The text once for each of these conditions or words in place of its {}. */
const each = (text: string, ...fillings: string[]) =>
  fillings.map((filling) => text.replaceAll('{}', filling));

// webshop
const ORDERS = ["status<>'cancelled'", 'true', "status in ('shipped','delivered')", "status='delivered'"];
/** Those that count as orders where it's about how many. */
const COUNTED = ORDERS.slice(0, 2);
const YEAR = "ordered_at>='2026-01-01'";
const LINES =
  'from order_items i join orders o on o.id=order_id join products p on p.id=product_id join categories c on c.id=category_id';
/** What was sold in a time: as paid, without shipping, or the plants alone. */
const revenue = (from: string, to: string) => [
  ...each(
    `select sum(total_amount) from orders where ordered_at>='${from}' and ordered_at<'${to}' and {}`,
    ...ORDERS
  ),
  ...each(
    `select sum(total_amount-shipping_cost) from orders where ordered_at>='${from}' and ordered_at<'${to}' and {}`,
    ...ORDERS
  ),
  ...each(
    `select sum(quantity*unit_price) ${LINES} where ordered_at>='${from}' and ordered_at<'${to}' and {}`,
    ...ORDERS
  )
];
const RETURNED = 'from returns r join order_items i on i.id=order_item_id join products p on p.id=product_id';

// machines
const HIRES = ["h_del='N' and h_stat in ('O','B')", "h_del='N' and h_stat<>'X'", "h_del='N'"];
const BOTH = 'from rm_hire join rm_mach on m_no=h_mach';
/** Income of a time, by the day on which a machine went out or came back. */
const income = (from: number, to: number) =>
  each(`select sum(h_amt) from rm_hire where h_del='N' and {} between ${from} and ${to}`, 'h_out', 'h_back');
const REPAIRS = "from rm_rep where r_del='N'";
const OVERDUE = "from rm_hire join rm_cust on c_no=h_cust where h_del='N' and h_stat='O' and h_due<20261014";
const FRIDAY = "from rm_hire join rm_mach on m_no=h_mach where h_del='N' and h_stat='R' and h_out=20261016";

export const QUESTIONS: Record<string, Question[]> = {
  webshop: [
    [
      'count',
      'how many orders came in yesterday',
      ...each(
        "select count(*) from orders where ordered_at>='2026-10-13' and ordered_at<'2026-10-14' and {}",
        ...COUNTED
      )
    ],
    ['count', 'how many customers do we have', 'select count(*) from customers where deleted_at is null'],
    [
      'count',
      'كم طلبًا وصلنا هذا الشهر؟',
      ...each("select count(*) from orders where ordered_at>='2026-10-01' and {}", ...COUNTED)
    ],
    [
      'count',
      'how many plants are sold out',
      'select count(*) from inventory where quantity=0',
      'select count(*) from inventory join products on id=product_id where quantity=0 and is_active'
    ],
    ['total', 'revenue last month', ...revenue('2026-09-01', '2026-10-01')],
    ['total', 'كم بلغ إجمالي المبيعات في الربع الثالث؟', ...revenue('2026-07-01', '2026-10-01')],
    [
      'total',
      'how much money did we refund this year?',
      "select sum(refund_amount) from returns where refunded_at>='2026-01-01'",
      "select sum(refund_amount) from returns where requested_at>='2026-01-01'"
    ],
    [
      'total',
      'how many roses have we sold this year',
      ...each(`select sum(quantity) ${LINES} where c.name='Roses' and ${YEAR} and {}`, ...ORDERS)
    ],
    [
      'average',
      "what's the average order value this year",
      ...each(`select avg(total_amount) from orders where ${YEAR} and {}`, ...ORDERS),
      ...each(`select avg(total_amount-shipping_cost) from orders where ${YEAR} and {}`, ...ORDERS),
      ...each(`select sum(quantity*unit_price)/count(distinct o.id) ${LINES} where ${YEAR} and {}`, ...ORDERS)
    ],
    [
      'average',
      'average rating of Lavender Hidcote',
      ...each(
        "select avg(rating) from reviews r join products p on p.id=product_id where name='Lavender Hidcote' and {}",
        'true',
        'is_published'
      )
    ],
    [
      'average',
      'ما متوسط تكلفة الشحن للطلب الواحد؟',
      ...each('select avg(shipping_cost) from orders where {}', ...ORDERS),
      ...each('select avg(shipping_cost) from orders where shipping_cost>0 and {}', ...ORDERS)
    ],
    [
      'best',
      'best selling plant this year',
      ...each(
        `select p.name ${LINES} where ${YEAR} and {} group by 1 order by sum(quantity) desc ${TOP}`,
        ...ORDERS
      ),
      ...each(
        `select p.name ${LINES} where ${YEAR} and {} group by 1 order by sum(quantity*unit_price) desc ${TOP}`,
        ...ORDERS
      ),
      ...each(
        `select p.name ${LINES} where ${YEAR} and {} group by 1 order by count(distinct o.id) desc ${TOP}`,
        ...ORDERS
      )
    ],
    [
      'best',
      'which customer has spent the most with us?',
      ...each(
        `select last_name from customers c join orders o on c.id=customer_id where {} group by c.id order by sum(total_amount) desc ${TOP}`,
        ...ORDERS
      ),
      ...each(
        `select email from customers c join orders o on c.id=customer_id where {} group by c.id order by sum(total_amount) desc ${TOP}`,
        ...ORDERS
      )
    ],
    [
      'best',
      'ما أكثر نبتة يرجعها الزبائن؟',
      ...each(
        `select p.name ${RETURNED} where {} group by 1 order by count(*) desc ${TOP}`,
        'true',
        "status<>'rejected'",
        "status='refunded'"
      ),
      ...each(
        `select p.name ${RETURNED} where {} group by 1 order by sum(r.quantity) desc ${TOP}`,
        'true',
        "status<>'rejected'",
        "status='refunded'"
      )
    ],
    [
      'group',
      'returns by reason',
      ...each(
        'select reason, count(*) from returns where {} group by 1',
        'true',
        "status<>'rejected'",
        "status='refunded'"
      ),
      'select reason, sum(quantity) from returns group by 1'
    ],
    [
      'group',
      'sales per category this year',
      ...each(`select c.name, sum(quantity*unit_price) ${LINES} where ${YEAR} and {} group by 1`, ...ORDERS),
      ...each(`select c.name, sum(quantity) ${LINES} where ${YEAR} and {} group by 1`, ...ORDERS),
      ...each(`select c.name, count(distinct o.id) ${LINES} where ${YEAR} and {} group by 1`, ...ORDERS),
      ...each(`select c.name, count(*) ${LINES} where ${YEAR} and {} group by 1`, ...ORDERS)
    ],
    [
      'group',
      'عدد العملاء في كل مدينة',
      'select city, count(*) from customers where deleted_at is null group by 1'
    ],
    [
      'month',
      'orders per month this year',
      ...each(
        `select to_char(ordered_at,'YYYY-MM'), count(*) from orders where ${YEAR} and {} group by 1 order by 1`,
        ...COUNTED
      )
    ],
    [
      'month',
      'monthly revenue 2025',
      ...each(
        "select to_char(ordered_at,'YYYY-MM'), sum(total_amount) from orders where extract(year from ordered_at)=2025 and {} group by 1 order by 1",
        ...ORDERS
      ),
      ...each(
        "select to_char(ordered_at,'YYYY-MM'), sum(total_amount-shipping_cost) from orders where extract(year from ordered_at)=2025 and {} group by 1 order by 1",
        ...ORDERS
      ),
      ...each(
        `select to_char(ordered_at,'YYYY-MM'), sum(quantity*unit_price) ${LINES} where extract(year from ordered_at)=2025 and {} group by 1 order by 1`,
        ...ORDERS
      )
    ],
    [
      'list',
      'show me the last 5 orders',
      ...each('select order_number from orders where {} order by ordered_at desc limit 5', ...COUNTED),
      ...each('select id from orders where {} order by ordered_at desc limit 5', ...COUNTED)
    ],
    [
      'list',
      'which orders still have to be shipped?',
      ...each("select {} from orders where shipped_at is null and status<>'cancelled'", 'order_number', 'id'),
      ...each("select {} from orders where status='paid'", 'order_number', 'id')
    ],
    [
      'list',
      '1 star reviews since june',
      ...each(
        "select p.name from reviews r join products p on p.id=product_id where rating=1 and r.created_at>='2026-06-01' and {}",
        'true',
        'is_published'
      ),
      ...each(
        "select id from reviews where rating=1 and created_at>='2026-06-01' and {}",
        'true',
        'is_published'
      ),
      ...each(
        "select to_char(created_at,'YYYY-MM-DD HH24:MI') from reviews where rating=1 and created_at>='2026-06-01' and {}",
        'true',
        'is_published'
      )
    ],
    [
      'list',
      'اعرض آخر خمس مرتجعات',
      'select id from returns order by requested_at desc limit 5',
      "select to_char(requested_at,'YYYY-MM-DD HH24:MI') from returns order by requested_at desc limit 5",
      `select p.name, r.reason ${RETURNED} order by requested_at desc limit 5`
    ],
    [
      'detail',
      'phone number of Amina Haddad?',
      "select phone from customers where first_name='Amina' and last_name='Haddad'"
    ],
    [
      'detail',
      "what's the status of order GP-11292",
      "select status from orders where order_number='GP-11292'"
    ],
    [
      'detail',
      'how many olive trees do we have in stock',
      "select quantity from inventory join products on id=product_id where name='Olive Tree'"
    ],
    [
      'follow',
      ['how many orders did we get in may', 'and in june?'],
      ...each(
        "select count(*) from orders where ordered_at>='2026-06-01' and ordered_at<'2026-07-01' and {}",
        ...COUNTED
      )
    ],
    [
      'follow',
      ['revenue in september 2026', 'and in september 2025?'],
      ...revenue('2025-09-01', '2025-10-01')
    ],
    [
      'hard',
      'which plants do we need to reorder?',
      ...each(
        'select name from inventory join products on id=product_id where {}',
        'quantity<=reorder_level',
        'quantity<reorder_level',
        'quantity<=reorder_level and is_active',
        'quantity<=reorder_level and next_delivery_on is null'
      )
    ],
    [
      'hard',
      'are there plants that nobody bought this year? which ones',
      ...each(
        `select name from products where id not in (select product_id from order_items i join orders o on o.id=order_id where ${YEAR} and {})`,
        ...ORDERS
      ),
      ...each(
        `select name from products where is_active and id not in (select product_id from order_items i join orders o on o.id=order_id where ${YEAR} and {})`,
        ...ORDERS
      )
    ],
    [
      'hard',
      'what percentage of our orders gets returned',
      ...each(
        'select 100.0*(select count(distinct order_id) from returns join order_items i on i.id=order_item_id)/count(*) from orders where {}',
        ...ORDERS
      ),
      ...each('select 100.0*(select count(*) from returns)/count(*) from orders where {}', ...ORDERS),
      ...each(
        "select 100.0*(select count(distinct order_id) from returns join order_items i on i.id=order_item_id where status<>'rejected')/count(*) from orders where {}",
        ...ORDERS
      ),
      ...each(
        "select 100.0*(select count(distinct order_id) from returns join order_items i on i.id=order_item_id where status='refunded')/count(*) from orders where {}",
        ...ORDERS
      )
    ],
    [
      'hard',
      'how many customers ordered last year but not this year',
      ...['true', 'deleted_at is null'].flatMap((kept) =>
        each(
          `select count(*) from customers c where ${kept} and exists (select from orders where customer_id=c.id and extract(year from ordered_at)=2025 and {}) and not exists (select from orders where customer_id=c.id and ${YEAR} and {})`,
          ...COUNTED
        )
      )
    ],
    ['unknown', 'how many people visited the shop website last week'],
    ['unknown', 'what profit margin do we make on roses'],
    ['unknown', 'كم زبونًا ترك سلة التسوق دون إتمام الشراء؟']
  ],
  machines: [
    ['count', 'how many machines do we have', "select count(*) from rm_mach where m_del='N'"],
    [
      'count',
      'how many machines are out on hire right now?',
      "select count(*) from rm_mach where m_del='N' and m_stat='H'",
      "select count(*) from rm_hire where h_del='N' and h_stat='O'"
    ],
    [
      'count',
      'كم عملية تأجير بدأت في سبتمبر؟',
      ...each('select count(*) from rm_hire where h_out between 20260901 and 20260930 and {}', ...HIRES)
    ],
    [
      'count',
      'how many rentals last week',
      ...each('select count(*) from rm_hire where h_out between 20261005 and 20261011 and {}', ...HIRES),
      ...each('select count(*) from rm_hire where h_out between 20261004 and 20261010 and {}', ...HIRES),
      ...each('select count(*) from rm_hire where h_out between 20261007 and 20261013 and {}', ...HIRES),
      ...each('select count(*) from rm_hire where h_out between 20261008 and 20261014 and {}', ...HIRES)
    ],
    [
      'count',
      'how many trade customers have we got',
      "select count(*) from rm_cust where c_type='T' and c_del='N'"
    ],
    ['total', 'total rental income this year', ...income(20260101, 20261231)],
    ['total', 'إجمالي إيرادات التأجير في الربع الثاني من هذا العام', ...income(20260401, 20260630)],
    [
      'total',
      'what did the generators bring in in 2025?',
      ...each(
        `select sum(h_amt) ${BOTH} where m_type='GE' and h_del='N' and {} between 20250101 and 20251231`,
        'h_out',
        'h_back'
      ),
      ...each(
        `select sum(h_amt) ${BOTH} where m_type='GE' and h_del='N' and m_del='N' and {} between 20250101 and 20251231`,
        'h_out',
        'h_back'
      )
    ],
    [
      'average',
      'how many days does a rental last on average',
      ...each('select avg(h_days) from rm_hire where {}', ...HIRES.slice(0, 2)),
      "select avg(to_date(h_back::text,'YYYYMMDD')-to_date(h_out::text,'YYYYMMDD')) from rm_hire where h_del='N' and h_stat='B'"
    ],
    [
      'average',
      'ما متوسط سعر الإيجار اليومي للحفارات؟',
      "select avg(m_rate) from rm_mach where m_type='EX' and m_del='N'",
      ...each(`select avg(h_rate) ${BOTH} where m_type='EX' and {}`, ...HIRES)
    ],
    [
      'best',
      'which machine made us the most money this year',
      ...each(
        `select h_mach from rm_hire where h_del='N' and {}>=20260101 group by 1 order by sum(h_amt) desc nulls last ${TOP}`,
        'h_out',
        'h_back'
      )
    ],
    [
      'best',
      "who's our biggest customer?",
      ...each(
        `select c_name from rm_hire join rm_cust on c_no=h_cust where h_del='N' and {} group by c_no,1 order by sum(h_amt) desc nulls last ${TOP}`,
        'true',
        'h_out>=20260101'
      ),
      ...each(
        `select c_name from rm_hire join rm_cust on c_no=h_cust where {} group by c_no,1 order by count(*) desc ${TOP}`,
        ...HIRES
      )
    ],
    [
      'best',
      'which machine has been repaired most often',
      ...each(
        `select r_mach ${REPAIRS} and {} group by 1 order by count(*) desc ${TOP}`,
        'true',
        "r_fault<>'SV'",
        'r_done>0'
      )
    ],
    [
      'best',
      'oldest machine we still have',
      `select m_no from rm_mach where m_del='N' order by m_year ${TOP}`,
      `select m_desc, m_year from rm_mach where m_del='N' order by m_year ${TOP}`
    ],
    [
      'group',
      'rentals by type of machine this year',
      ...['m_type', "(select k_text from rm_code where k_type='MTYPE' and k_code=m_type)"].flatMap((type) => [
        ...each(`select ${type}, count(*) ${BOTH} where h_out>=20260101 and {} group by 1`, ...HIRES),
        ...each(
          `select ${type}, count(*) ${BOTH} where h_out between 20260101 and 20261014 and {} group by 1`,
          ...HIRES
        )
      ])
    ],
    [
      'group',
      'عدد التأجيرات لكل فرع هذا العام',
      ...['h_depot', '(select d_name from rm_depot where d_code=h_depot)'].flatMap((depot) => [
        ...each(`select ${depot}, count(*) from rm_hire where h_out>=20260101 and {} group by 1`, ...HIRES),
        ...each(
          `select ${depot}, count(*) from rm_hire where h_out between 20260101 and 20261014 and {} group by 1`,
          ...HIRES
        )
      ])
    ],
    [
      'group',
      'repair costs by kind of fault',
      `select r_fault, sum(r_cost) ${REPAIRS} group by 1`,
      `select (select k_text from rm_code where k_type='FAULT' and k_code=r_fault), sum(r_cost) ${REPAIRS} group by 1`
    ],
    [
      'month',
      'rentals per month this year',
      ...each(
        "select to_char(to_date(h_out::text,'YYYYMMDD'),'YYYY-MM'), count(*) from rm_hire where h_out>=20260101 and {} group by 1 order by 1",
        ...HIRES
      ),
      ...each(
        "select to_char(to_date(h_out::text,'YYYYMMDD'),'YYYY-MM'), count(*) from rm_hire where h_out between 20260101 and 20261014 and {} group by 1 order by 1",
        ...HIRES
      )
    ],
    [
      'month',
      'تكاليف الإصلاح شهريًا في 2025',
      ...each(
        `select to_char(to_date({}::text,'YYYYMMDD'),'YYYY-MM'), sum(r_cost) ${REPAIRS} and {} between 20250101 and 20251231 group by 1 order by 1`,
        'r_in',
        'r_done'
      )
    ],
    [
      'list',
      'which machines are in the workshop?',
      "select m_no from rm_mach where m_del='N' and m_stat='W'"
    ],
    ['list', 'show me the overdue rentals', ...each(`select {} ${OVERDUE}`, 'h_no', 'h_mach', 'c_name')],
    ['list', 'which machines are reserved for friday', ...each(`select {} ${FRIDAY}`, 'h_mach', 'm_desc')],
    [
      'list',
      'customers on stop',
      ...each("select {} from rm_cust where c_stop='Y' and c_del='N'", 'c_name', 'c_no')
    ],
    ['detail', "what's the day rate for EX109", "select m_rate from rm_mach where m_no='EX109'"],
    [
      'detail',
      'phone number of Rashid Groundworks',
      "select c_tel from rm_cust where c_name='Rashid Groundworks'"
    ],
    [
      'detail',
      'في أي فرع توجد الآلة GE132؟',
      "select m_depot from rm_mach where m_no='GE132'",
      "select d_name from rm_mach join rm_depot on d_code=m_depot where m_no='GE132'"
    ],
    [
      'follow',
      ['how many rentals did Norwick have in august', 'and Selham?'],
      ...each(
        "select count(*) from rm_hire where h_depot='SE' and h_out between 20260801 and 20260831 and {}",
        ...HIRES
      )
    ],
    [
      'follow',
      ['what did repairs cost us in july', 'and in august?'],
      ...each(`select sum(r_cost) ${REPAIRS} and {} between 20260801 and 20260831`, 'r_in', 'r_done')
    ],
    [
      'hard',
      "which machines haven't been rented out at all this year",
      ...each(
        "select m_no from rm_mach where m_del='N' and m_no not in (select h_mach from rm_hire where h_out>=20260101 and {})",
        ...HIRES
      )
    ],
    [
      'hard',
      'how many rentals came back late this year',
      ...each(
        "select count(*) from rm_hire where h_del='N' and h_stat='B' and h_back>h_due and {}>=20260101",
        'h_back',
        'h_out',
        'h_due'
      ),
      "select count(*) from rm_hire where h_del='N' and h_out>=20260101 and (h_stat='B' and h_back>h_due or h_stat='O' and h_due<20261014)"
    ],
    [
      'hard',
      'what percentage of the machines is out at the moment?',
      "select 100.0*count(*) filter (where m_stat='H')/count(*) from rm_mach where m_del='N'"
    ],
    [
      'hard',
      'how does rental income this year compare with last year',
      ...each(
        "select sum(h_amt) filter (where {} between 20260101 and 20261231), sum(h_amt) filter (where {} between 20250101 and 20251231) from rm_hire where h_del='N'",
        'h_out',
        'h_back'
      ),
      ...each(
        "select sum(h_amt) filter (where {} between 20260101 and 20261014), sum(h_amt) filter (where {} between 20250101 and 20251014) from rm_hire where h_del='N'",
        'h_out',
        'h_back'
      )
    ],
    ['unknown', 'how much diesel did the machines use last month'],
    ['unknown', 'how many hours are on the clock of EX110'],
    ['unknown', 'متى ينتهي تأمين الآلة EX109؟']
  ]
};
