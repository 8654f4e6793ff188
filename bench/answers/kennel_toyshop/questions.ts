import type { Question } from '../../answers.ts';

/** Today, for the one who asks: a Thursday. */
export const TODAY = '2026-11-12';
const TOP = 'fetch first 1 rows with ties';

// The toy shop
const within = (column: string, from: string, to = '2026-11-13') =>
  `${column}>='${from}' and ${column}<'${to}'`;
const ORDERS = 'from "Order" o';
const LINES = `from "OrderItem" i join "Order" o on o."id"=i."orderId" join "Product" p on p."id"=i."productId" join "Category" c on c."id"=p."categoryId"`;
/** A cancelled order was never paid: it is no sale. */
const SOLD = `o."status"<>'cancelled'`;
/** The orders of a time that count as sales: placed then, placed then and paid, or paid then. */
const sales = (from: string, to?: string) => [
  `${SOLD} and ${within('o."placedAt"', from, to)}`,
  `o."paidAt" is not null and ${within('o."placedAt"', from, to)}`,
  within('o."paidAt"', from, to)
];
/** With and without the shipping. */
const AMOUNTS = ['sum(o."total")', 'sum(o."subtotal"-o."discount")'];
/** Sales may also be told before discounts, or as a number. */
const FIGURES = [...AMOUNTS, 'sum(o."subtotal")', 'count(*)'];
const PIECES = 'sum(i."quantity")';
const LISTED = ['', 'and "discontinuedAt" is null'];
const REFUNDS = 'select coalesce(sum("refundAmount"),0) from "Return" r';
/** What was taken in a time, also less the refunds of that time or of those orders. */
const takings = (from: string, to?: string) =>
  sales(from, to).flatMap((kept) =>
    AMOUNTS.flatMap((amount) => [
      `select ${amount} ${ORDERS} where ${kept}`,
      `select ${amount}-(${REFUNDS} where ${within('"returnedAt"', from, to)}) ${ORDERS} where ${kept}`,
      `select ${amount}-(${REFUNDS} join "OrderItem" i on i."id"=r."orderItemId" join "Order" o on o."id"=i."orderId" where ${kept}) ${ORDERS} where ${kept}`
    ])
  );

// The kennel
const STAYS =
  'from stay s join pet p using (pet_id) join owner o using (owner_id) join room r using (room_id)';
const CAME = "s.status not in ('cancelled','no show')";
const NOT_CANCELLED = "s.status<>'cancelled'";
const GROOMING =
  'from grooming_appointment a join pet p using (pet_id) join owner o using (owner_id) join employee e using (employee_id)';
const UNPAID = 'from invoice i join owner o using (owner_id) where paid_on is null and not voided';
/** Whom "who" means: the animals or their owners. */
const WHO = ['p.pet_name', 'distinct p.pet_name', 'o.forename, o.surname', 'distinct o.forename, o.surname'];

export const QUESTIONS: Record<string, Question[]> = {
  toyshop: [
    ['total', 'how much did we take yesterday', ...takings('2026-11-11', '2026-11-12')],
    [
      'count',
      'how many web orders this week',
      ...['2026-11-09', '2026-11-08'].flatMap((monday) => [
        `select count(*) ${ORDERS} where "channel"='web' and ${within('"placedAt"', monday)}`,
        `select count(*) ${ORDERS} where "channel"='web' and ${SOLD} and ${within('"placedAt"', monday)}`
      ])
    ],
    [
      'count',
      'كم طلباً وصلنا اليوم؟',
      `select count(*) ${ORDERS} where ${within('"placedAt"', '2026-11-12')}`
    ],
    [
      'best',
      'best selling toy this year',
      ...sales('2026-01-01').flatMap((kept) =>
        [PIECES, 'count(*)', 'sum(i."quantity"*i."unitPrice")'].map(
          (figure) => `select p."title" ${LINES} where ${kept} group by 1 order by ${figure} desc ${TOP}`
        )
      )
    ],
    [
      'list',
      'what have we run out of',
      ...LISTED.map((kept) => `select "title" from "Product" where "stockQty"=0 ${kept}`)
    ],
    [
      'list',
      'anything running low on stock?',
      ...LISTED.flatMap((kept) =>
        ['"stockQty"<="minStock"', '"stockQty"<"minStock"'].flatMap((low) => [
          `select "title" from "Product" where ${low} ${kept}`,
          `select "title" from "Product" where ${low} and "stockQty">0 ${kept}`
        ])
      )
    ],
    ['lookup', 'how much is the balance bike', `select "price" from "Product" where "title"='Balance Bike'`],
    ['lookup', 'status of order TS-23247 please', `select "status" from "Order" where "orderNo"='TS-23247'`],
    [
      'best',
      'من أي مدينة يأتي معظم زبائننا؟',
      `select "city" from "Customer" where "city" is not null group by 1 order by count(*) desc ${TOP}`,
      `select "city" ${ORDERS} join "Customer" c on c."id"="customerId" where "city" is not null group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'group',
      'sales per month this year',
      ...[
        ['placedAt', SOLD],
        ['placedAt', 'o."paidAt" is not null'],
        ['paidAt', 'true']
      ].flatMap(([date, kept]) =>
        [...FIGURES.map((figure) => `${figure} ${ORDERS}`), `${PIECES} ${LINES}`].map(
          (rest) =>
            `select to_char(o."${date}",'YYYY-MM'), ${rest} where ${kept} and ${within(`o."${date}"`, '2026-01-01')} group by 1 order by 1`
        )
      )
    ],
    [
      'compare',
      'web shop vs store sales in october',
      ...sales('2026-10-01', '2026-11-01').flatMap((kept) => [
        ...FIGURES.map((figure) => `select "channel", ${figure} ${ORDERS} where ${kept} group by 1`),
        `select "channel", ${PIECES} ${LINES} where ${kept} group by 1`
      ])
    ],
    [
      'average',
      'whats the average online order worth',
      ...['"total"', '"subtotal"-"discount"', '"subtotal"'].flatMap((amount) =>
        ['', `and ${SOLD}`, 'and "paidAt" is not null'].map(
          (kept) => `select avg(${amount}) ${ORDERS} where "channel"='web' ${kept}`
        )
      )
    ],
    [
      'time',
      'when did we last get a delivery from holzner',
      `select max("receivedAt") from "PurchaseOrder" join "Supplier" s on s."id"="supplierId" where "companyName"='Holzner GmbH'`
    ],
    [
      'list',
      'which supplier deliveries are we still waiting for',
      ...['"companyName"', 'o."id"', '"expectedAt"', '"orderedAt"'].map(
        (told) =>
          `select ${told} from "PurchaseOrder" o join "Supplier" s on s."id"="supplierId" where "receivedAt" is null`
      )
    ],
    [
      'list',
      'ما القسائم السارية حالياً؟',
      `select "code" from "Voucher" where '2026-11-12' between "validFrom" and "validUntil"`
    ],
    [
      'count',
      'how many people get our newsletter',
      'select count(*) from "Customer" where "newsletter"',
      'select count(*) from "Customer" where "newsletter" and "email" is not null'
    ],
    [
      'group',
      'why do people return stuff',
      'select "reason", count(*) from "Return" group by 1',
      'select "reason", sum("refundAmount") from "Return" group by 1'
    ],
    [
      'total',
      'how much did we refund last month',
      `select sum("refundAmount") from "Return" where ${within('"returnedAt"', '2026-10-01', '2026-11-01')}`
    ],
    [
      'best',
      'who on the team sold the most in october',
      ...[...AMOUNTS, 'count(*)'].map(
        (figure) =>
          `select "fullName" ${ORDERS} join "Employee" e on e."id"="employeeId" where ${within('"placedAt"', '2026-10-01', '2026-11-01')} group by 1 order by ${figure} desc ${TOP}`
      ),
      `select "fullName" ${LINES} join "Employee" e on e."id"="employeeId" where ${within('"placedAt"', '2026-10-01', '2026-11-01')} group by 1 order by ${PIECES} desc ${TOP}`
    ],
    [
      'lookup',
      'كم قطعة بقيت من Fire Station في المخزن؟',
      `select "stockQty" from "Product" where "title"='Fire Station'`
    ],
    [
      'best',
      'whos our best customer',
      ...['', `and ${SOLD}`].flatMap((kept) =>
        [...AMOUNTS, 'count(*)'].map(
          (figure) =>
            `select "firstName", "lastName" ${ORDERS} join "Customer" c on c."id"="customerId" where true ${kept} group by c."id" order by ${figure} desc ${TOP}`
        )
      )
    ],
    [
      'count',
      'how many puzzles did we sell in october',
      ...sales('2026-10-01', '2026-11-01').flatMap((kept) => [
        `select ${PIECES} ${LINES} where c."name"='Puzzles' and ${kept}`,
        `select sum(i."quantity"-coalesce((select sum(r."quantity") from "Return" r where r."orderItemId"=i."id"),0)) ${LINES} where c."name"='Puzzles' and ${kept}`
      ])
    ],
    [
      'list',
      'bad reviews this year',
      ...['"stars"<=2', '"stars"=1'].flatMap((bad) =>
        ['p."title", "stars"', 'r."id"', 'r."createdAt", "stars"'].map(
          (told) =>
            `select ${told} from "Review" r join "Product" p on p."id"="productId" where ${bad} and ${within('r."createdAt"', '2026-01-01')}`
        )
      )
    ],
    [
      'list',
      'toys for a 2 year old under 20 euro',
      ...['"ageFrom"<=2', '"ageFrom"=2', '"ageFrom" between 1 and 2'].flatMap((age) =>
        ['', 'and "stockQty">0'].map(
          (kept) => `select "title" from "Product" where ${age} and "price"<20 ${kept}`
        )
      )
    ],
    [
      'count',
      ['how many orders did we get in september', 'and in october?'],
      `select count(*) ${ORDERS} where ${within('"placedAt"', '2026-10-01', '2026-11-01')}`,
      `select count(*) ${ORDERS} where ${SOLD} and ${within('"placedAt"', '2026-10-01', '2026-11-01')}`
    ],
    [
      'lookup',
      'phone number of emerald toys',
      `select "phone" from "Supplier" where "companyName"='Emerald Toys Ltd'`
    ],
    [
      'count',
      'paid web orders that havent been shipped',
      `select count(*) ${ORDERS} where "status"='paid'`,
      `select "orderNo" ${ORDERS} where "status"='paid'`,
      `select "id" ${ORDERS} where "status"='paid'`
    ],
    [
      'group',
      'كم منتجاً لدينا في كل فئة؟',
      ...['', 'where "discontinuedAt" is null', 'where "stockQty">0'].map(
        (kept) =>
          `select c."name", count(*) from "Product" p join "Category" c on c."id"="categoryId" ${kept} group by 1`
      ),
      `select c."name", sum("stockQty") from "Product" p join "Category" c on c."id"="categoryId" group by 1`
    ],
    [
      'hard',
      'how many customers bought something last year but nothing yet this year',
      ...['true', SOLD, 'o."paidAt" is not null'].map(
        (kept) =>
          `select count(*) from (select 1 ${ORDERS} where "customerId" is not null and ${kept} group by "customerId" having bool_or(extract(year from "placedAt")=2025) and not bool_or(extract(year from "placedAt")=2026)) x`
      )
    ],
    [
      'hard',
      'how long does it take us to ship an online order',
      ...['placedAt', 'paidAt'].flatMap((start) => [
        `select avg(extract(epoch from "shippedAt"-"${start}"))/86400 ${ORDERS}`,
        `select avg(extract(epoch from "shippedAt"-"${start}"))/3600 ${ORDERS}`,
        `select avg("shippedAt"::date-"${start}"::date) ${ORDERS}`
      ])
    ],
    [
      'hard',
      'which category makes us the most profit',
      ...['2024-01-01', '2026-01-01'].map(
        (from) =>
          `select c."name" ${LINES} where ${SOLD} and ${within('"placedAt"', from)} group by 1 order by sum(i."quantity"*(i."unitPrice"-p."purchasePrice")) desc ${TOP}`
      ),
      `select c."name" from "Product" p join "Category" c on c."id"="categoryId" group by 1 order by avg("price"-"purchasePrice") desc ${TOP}`
    ],
    [
      'hard',
      'ما نسبة طلبات الإنترنت التي أُرجع منها شيء هذا العام؟',
      ...[
        'true',
        SOLD,
        'o."paidAt" is not null',
        'o."shippedAt" is not null',
        `o."status"='delivered'`
      ].flatMap((kept) =>
        ['', 'and r."returnedAt">=\'2026-01-01\''].map(
          (back) =>
            `select 100.0*count(*) filter (where exists (select from "Return" r join "OrderItem" i on i."id"=r."orderItemId" where i."orderId"=o."id" ${back}))/count(*) ${ORDERS} where "channel"='web' and ${kept} and ${within('"placedAt"', '2026-01-01')}`
        )
      )
    ],
    ['unknown', 'how many people visited the website yesterday'],
    ['unknown', 'what do other shops charge for the balance bike'],
    ['unknown', 'كم أنفقنا على الإعلانات هذا الشهر؟']
  ],
  kennel: [
    [
      'list',
      'who is arriving today',
      ...WHO.map((who) => `select ${who} ${STAYS} where arrival='2026-11-12' and ${CAME}`)
    ],
    [
      'count',
      'how many dogs are in right now',
      `select count(*) ${STAYS} where species='dog' and s.status='checked in'`,
      ...["arrival<='2026-11-12'", "arrival<'2026-11-12'"].flatMap((from) =>
        ["departure>='2026-11-12'", "departure>'2026-11-12'"].map(
          (to) => `select count(*) ${STAYS} where species='dog' and ${CAME} and ${from} and ${to}`
        )
      )
    ],
    [
      'count',
      'كم قطة ستصل الأسبوع القادم؟',
      ...['2026-11-15', '2026-11-16'].flatMap((first) =>
        ['count(*)', 'count(distinct pet_id)'].map(
          (figure) =>
            `select ${figure} ${STAYS} where species='cat' and ${CAME} and arrival between '${first}' and date '${first}'+6`
        )
      )
    ],
    [
      'total',
      'how much did we invoice last month',
      ...['gross_amount', 'net_amount'].flatMap((amount) =>
        ['', 'and not voided'].map(
          (kept) =>
            `select sum(${amount}) from invoice where ${within('invoice_date', '2026-10-01', '2026-11-01')} ${kept}`
        )
      )
    ],
    [
      'list',
      'who still owes us money',
      ...['', "and due_date<'2026-11-12'"].flatMap((kept) => [
        `select distinct forename, surname ${UNPAID} ${kept}`,
        `select forename, surname ${UNPAID} ${kept}`
      ])
    ],
    ['count', 'كم فاتورة لم تُدفع بعد؟', `select count(*) ${UNPAID}`],
    [
      'lookup',
      "what's Susan Ashdown's mobile",
      "select mobile from owner where forename='Susan' and surname='Ashdown'"
    ],
    [
      'time',
      'when does ziggys vaccination run out',
      "select vaccinated_until from pet where pet_name='Ziggy'"
    ],
    [
      'list',
      'which pets have an expired vaccination',
      ...['', 'and died_on is null'].flatMap((kept) =>
        ['pet_name', 'distinct pet_name'].map(
          (told) => `select ${told} from pet where vaccinated_until<'2026-11-12' ${kept}`
        )
      )
    ],
    [
      'list',
      'grooming tomorrow?',
      ...['', "and status='planned'"].flatMap((kept) =>
        ['appointment_time', 'p.pet_name', 'appointment_id'].map(
          (told) => `select ${told} ${GROOMING} where appointment_time::date='2026-11-13' ${kept}`
        )
      )
    ],
    [
      'lookup',
      'how much do we charge for a full groom',
      "select list_price from grooming_service where service_name='Full groom'"
    ],
    [
      'lookup',
      'cat room price per night',
      "select distinct rate_per_night from room where room_type='cat room'"
    ],
    [
      'lookup',
      'is ziggy on any medication',
      "select medicine from medication join pet using (pet_id) where pet_name='Ziggy'"
    ],
    [
      'best',
      'which room gets booked the most',
      ...['true', CAME, NOT_CANCELLED].flatMap((kept) =>
        ['count(*)', 'sum(departure-arrival)'].map(
          (figure) => `select room_name ${STAYS} where ${kept} group by 1 order by ${figure} desc ${TOP}`
        )
      ),
      `select room_type ${STAYS} group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'group',
      'how many dogs and how many cats are on our books',
      'select species, count(*) from pet group by 1',
      'select species, count(*) from pet where died_on is null group by 1'
    ],
    [
      'best',
      'ما أكثر سلالة كلاب عندنا؟',
      `select breed from pet where species='dog' and breed is not null group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'average',
      'how long does a dog stay on average',
      ...['true', CAME, NOT_CANCELLED, "s.status='checked out'"].flatMap((kept) =>
        ['departure-arrival', 'departure-arrival+1'].map(
          (days) => `select avg(${days}) ${STAYS} where species='dog' and ${kept}`
        )
      )
    ],
    [
      'count',
      'how many bookings do we have for december',
      ...['true', CAME].flatMap((kept) => [
        `select count(*) ${STAYS} where ${kept} and ${within('arrival', '2026-12-01', '2027-01-01')}`,
        `select count(*) ${STAYS} where ${kept} and arrival<'2027-01-01' and departure>='2026-12-01'`,
        `select count(*) ${STAYS} where ${kept} and arrival<'2027-01-01' and departure>'2026-12-01'`
      ])
    ],
    [
      'group',
      'stays per month this year',
      ...['2026-11-12', '2026-11-13', '2027-01-01'].flatMap((to) =>
        ['true', CAME, NOT_CANCELLED].map(
          (kept) =>
            `select to_char(arrival,'YYYY-MM'), count(*) ${STAYS} where ${kept} and ${within('arrival', '2026-01-01', to)} group by 1 order by 1`
        )
      )
    ],
    [
      'group',
      'عدد الزبائن في كل بلدة',
      'select town, count(*) from owner group by 1',
      'select town, count(*) from owner where not banned group by 1'
    ],
    [
      'best',
      'which groomer had the most appointments last month',
      ...['', "and status='done'", "and status<>'cancelled'"].map(
        (kept) =>
          `select employee_name ${GROOMING} where ${within('appointment_time', '2026-10-01', '2026-11-01')} ${kept} group by 1 order by count(*) desc ${TOP}`
      )
    ],
    [
      'total',
      'what did grooming bring in this year',
      `select sum(price_charged) from grooming_appointment where ${within('appointment_time', '2026-01-01')}`,
      ...['gross_amount', 'net_amount'].flatMap((amount) => [
        `select sum(${amount}) from invoice where appointment_id is not null and not voided and ${within('invoice_date', '2026-01-01')}`,
        `select sum(${amount}) from invoice where appointment_id is not null and ${within('paid_on', '2026-01-01')}`
      ])
    ],
    [
      'count',
      'how many stays were cancelled this year',
      `select count(*) from stay where status='cancelled' and ${within('arrival', '2026-01-01', '2027-01-01')}`,
      `select count(*) from stay where status='cancelled' and ${within('arrival', '2026-01-01')}`,
      `select count(*) from stay where status='cancelled' and ${within('arrival', '2026-01-01', '2026-11-12')}`,
      `select count(*) from stay where status='cancelled' and ${within('booked_on', '2026-01-01')}`
    ],
    [
      'list',
      'show me the last 5 incidents',
      ...['happened_at, incident_type', 'incident_id', 'happened_at, pet_name'].map(
        (told) =>
          `select ${told} from incident join stay using (stay_id) join pet using (pet_id) order by happened_at desc limit 5`
      )
    ],
    [
      'best',
      'which dog has stayed with us the most',
      ...['true', CAME, NOT_CANCELLED, "s.status in ('checked in','checked out')"].flatMap((kept) =>
        ['count(*)', 'sum(departure-arrival)'].map(
          (figure) =>
            `select p.pet_name ${STAYS} where species='dog' and ${kept} group by pet_id, 1 order by ${figure} desc ${TOP}`
        )
      )
    ],
    [
      'count',
      ['how many cats did we have in july', 'and in august?'],
      ...['count(*)', 'count(distinct pet_id)'].flatMap((figure) => [
        `select ${figure} ${STAYS} where species='cat' and ${CAME} and ${within('arrival', '2026-08-01', '2026-09-01')}`,
        `select ${figure} ${STAYS} where species='cat' and ${CAME} and arrival<'2026-09-01' and departure>='2026-08-01'`,
        `select ${figure} ${STAYS} where species='cat' and ${CAME} and arrival<'2026-09-01' and departure>'2026-08-01'`
      ])
    ],
    [
      'count',
      'new customers this year',
      `select count(*) from owner where ${within('registered_on', '2026-01-01')}`
    ],
    [
      'list',
      'من سيغادر غداً؟',
      ...WHO.map((who) => `select ${who} ${STAYS} where departure='2026-11-13' and ${CAME}`)
    ],
    [
      'hard',
      'which dog runs are free tonight',
      `select room_name from room r where room_type='dog run' and not out_of_service and not exists (select from stay s where s.room_id=r.room_id and ${CAME} and arrival<='2026-11-12' and departure>'2026-11-12')`
    ],
    [
      'hard',
      'is anyone coming in this month whose vaccination will have run out by then',
      ...['2026-11-12', '2026-11-13'].flatMap((from) =>
        ['arrival', 'departure'].flatMap((day) =>
          WHO.map(
            (who) =>
              `select ${who} ${STAYS} where ${CAME} and ${within('arrival', from, '2026-12-01')} and vaccinated_until<${day}`
          )
        )
      )
    ],
    [
      'hard',
      'how many customers have more than one pet with us',
      ...['', 'where died_on is null'].map(
        (kept) => `select count(*) from (select 1 from pet ${kept} group by owner_id having count(*)>1) x`
      )
    ],
    [
      'hard',
      'ما نسبة الحجوزات التي أُلغيت هذا العام؟',
      ...[
        within('arrival', '2026-01-01', '2027-01-01'),
        within('arrival', '2026-01-01'),
        within('arrival', '2026-01-01', '2026-11-12'),
        within('booked_on', '2026-01-01')
      ].map(
        (kept) => `select 100.0*count(*) filter (where status='cancelled')/count(*) from stay where ${kept}`
      )
    ],
    ['unknown', 'how much dog food do we have left'],
    ['unknown', 'how many calls did we miss yesterday'],
    ['unknown', 'كم دفعنا رواتب الشهر الماضي؟']
  ]
};
