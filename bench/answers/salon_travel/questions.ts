import type { Question } from '../../answers.ts';

/** Today, for the one who asks: a Wednesday. */
export const TODAY = '2026-10-14';

/** SQL for each choice among the wordings in its places. */
const ways = (text: TemplateStringsArray, ...places: (string | string[])[]): string[] =>
  places.reduce<string[]>(
    (made, place, index) => made.flatMap((sql) => [place].flat().map((each) => sql + each + text[index + 1])),
    [text[0]]
  );
const TOP = 'fetch first 1 rows with ties';
/** A column's day in a period: from its first day until before the next one's. */
const within = (column: string, first: string, next: string) =>
  `${column}>='${first}' and ${column}<'${next}'`;

// travel
const KEPT = ['', "and status<>'cancelled'", "and status='confirmed'"];
const GOING = ["and status<>'cancelled'", "and status='confirmed'"];
const TRIPS =
  'booking join departure using (departure_id) join tour using (tour_id) join destination using (destination_id)';
const THIS_YEAR = [
  within('booked_at', '2026-01-01', '2027-01-01'),
  within('departs_on', '2026-01-01', '2027-01-01'),
  within('departs_on', '2026-01-01', '2026-10-15')
];
const NO_REFUNDS = ['', "and type<>'refund'"];
const NOVEMBER = within('departs_on', '2026-11-01', '2026-12-01');
const RUNNING = ['', 'and not cancelled'];

// salon
const VALID = ['', 'and not voided'];
const TAKEN = ['sum(total)', 'sum(total+tip)'];
const HELD = [
  '',
  "and status<>'cancelled'",
  "and status not in ('cancelled','no-show')",
  "and status='done'"
];
const SEPTEMBER = within('issued_at', '2026-09-01', '2026-10-01');
const SOLD = 'receipt_products p join receipts r on r.id=receipt_id join products on products.id=product_id';

export const QUESTIONS: Record<string, Question[]> = {
  travel: [
    [
      'count',
      'how many bookings did we get last month',
      ...ways`select count(*) from booking where ${within('booked_at', '2026-09-01', '2026-10-01')} ${KEPT}`
    ],
    [
      'count',
      'how many people get our newsletter',
      'select count(*) from customer where newsletter',
      'select count(*) from customer where newsletter and email is not null'
    ],
    [
      'count',
      'how many people are travelling with us in november',
      ...ways`select sum(persons) from booking join departure using (departure_id) where ${[NOVEMBER, "departs_on<'2026-12-01' and returns_on>='2026-11-01'"]} ${GOING}`
    ],
    [
      'count',
      'كم حجزاً وصلنا عن طريق الموقع هذا الشهر؟',
      ...ways`select count(*) from booking where channel='website' and booked_at>='2026-10-01' ${KEPT}`
    ],
    [
      'total',
      'total sales in september',
      ...ways`select ${['sum(total_price)', 'count(*)']} from booking where ${within('booked_at', '2026-09-01', '2026-10-01')} ${KEPT}`
    ],
    [
      'total',
      'how much money came in last week',
      ...ways`select sum(amount) from payment where ${[within('paid_on', '2026-10-05', '2026-10-12'), within('paid_on', '2026-10-04', '2026-10-11')]} ${NO_REFUNDS}`
    ],
    [
      'total',
      'كم المبلغ الذي أعدناه للزبائن هذا العام؟',
      ...ways`select ${['sum(amount)', '-sum(amount)']} from payment where type='refund' and paid_on>='2026-01-01'`
    ],
    [
      'average',
      'whats a booking worth on average',
      ...ways`select avg(total_price) from booking where true ${KEPT}`
    ],
    [
      'best',
      'which destination is most popular this year',
      ...ways`select name from ${TRIPS} where ${THIS_YEAR} ${KEPT} group by 1 order by ${['count(*)', 'sum(persons)']} desc ${TOP}`
    ],
    [
      'best',
      'who sold the most trips this year',
      ...ways`select name from booking join employee using (employee_id) where booked_at>='2026-01-01' ${KEPT} group by 1 order by ${['count(*)', 'sum(persons)', 'sum(total_price)']} desc ${TOP}`
    ],
    [
      'best',
      "what's the most expensive tour we offer",
      `select title from tour where on_sale order by list_price desc ${TOP}`,
      `select title from tour join departure using (tour_id) where departs_on>='2026-10-14' group by 1 order by max(price_per_person) desc ${TOP}`
    ],
    [
      'best',
      'ما الرحلة التي حصلت على أفضل تقييم؟',
      `select title from review join ${TRIPS.replace('booking', 'booking using (booking_id)')} group by 1 order by avg(rating) desc ${TOP}`
    ],
    [
      'best',
      'our best customer?',
      ...ways`select first_name, last_name from booking join customer using (customer_id) where true ${KEPT} group by customer_id, first_name, last_name order by ${['count(*)', 'sum(total_price)']} desc ${TOP}`,
      `select first_name, last_name from payment join booking using (booking_id) join customer using (customer_id) group by customer_id, first_name, last_name order by sum(amount) desc ${TOP}`
    ],
    [
      'group',
      'bookings by channel',
      ...ways`select channel, count(*) from booking where true ${KEPT} group by 1`
    ],
    [
      'group',
      'how many tours do we have in each country',
      ...ways`select country, count(*) from tour join destination using (destination_id) where ${['true', 'on_sale']} group by 1`
    ],
    [
      'group',
      'where do our customers live',
      ...ways`select city, count(*) from customer where ${['true', 'city is not null']} group by 1`,
      'select distinct city from customer where city is not null'
    ],
    [
      'group',
      'المبيعات حسب الوجهة هذا العام',
      ...ways`select name, ${['sum(total_price)', 'count(*)']} from ${TRIPS} where ${THIS_YEAR} ${KEPT} group by 1`
    ],
    [
      'time',
      'bookings per month this year',
      ...ways`select to_char(booked_at,'YYYY-MM'), count(*) from booking where booked_at>='2026-01-01' ${KEPT} group by 1 order by 1`
    ],
    [
      'time',
      'how much did customers pay us each month in 2025',
      ...ways`select to_char(paid_on,'YYYY-MM'), sum(amount) from payment where ${within('paid_on', '2025-01-01', '2026-01-01')} ${NO_REFUNDS} group by 1 order by 1`
    ],
    [
      'list',
      'next 5 departures',
      ...ways`select departs_on, title from departure join tour using (tour_id) where departs_on>='2026-10-14' ${RUNNING} order by departs_on limit 5`
    ],
    [
      'list',
      'which upcoming trips still have no guide',
      ...ways`select departs_on, title from departure join tour using (tour_id) where departs_on>='2026-10-14' and guide_id is null ${RUNNING} order by 1`
    ],
    [
      'list',
      'ما الرحلات التي تنطلق الشهر القادم؟',
      ...ways`select departs_on, title from departure join tour using (tour_id) where ${NOVEMBER} ${RUNNING} order by 1`
    ],
    [
      'list',
      'who is going on the sri lanka round trip in november',
      ...ways`select distinct ${['first_name, last_name', 'full_name']} from ${TRIPS} join customer using (customer_id) join traveller using (booking_id) where title='Sri Lanka Round Trip' and ${NOVEMBER} ${GOING}`
    ],
    ['lookup', 'nadia rahal phone number', "select phone from guide where name='Nadia Rahal'"],
    ['lookup', 'how many nights is sahara stars', "select nights from tour where title='Sahara Stars'"],
    [
      'lookup',
      'when does the next nile cruise leave',
      "select min(departs_on) from departure join tour using (tour_id) where title='Nile Cruise' and departs_on>='2026-10-14' and not cancelled"
    ],
    [
      'lookup',
      'whose booking is MT24719',
      "select first_name, last_name from booking join customer using (customer_id) where reference='MT24719'"
    ],
    [
      'compare',
      'did we get more bookings this september than last september',
      ...ways`select count(*) filter (where ${within('booked_at', '2026-09-01', '2026-10-01')}), count(*) filter (where ${within('booked_at', '2025-09-01', '2025-10-01')}) from booking where true ${KEPT}`
    ],
    [
      'hard',
      'which november trips still have seats and how many',
      ...ways`select title, departs_on, seats-coalesce(sum(persons) filter (where true ${GOING}),0) from departure join tour using (tour_id) left join booking using (departure_id) where ${NOVEMBER} and not cancelled group by departure_id, title having seats>coalesce(sum(persons) filter (where true ${GOING}),0)`
    ],
    [
      'hard',
      "who hasn't paid in full for a trip that leaves in the next 4 weeks",
      ...ways`select first_name, last_name from booking b join departure using (departure_id) join customer using (customer_id) where departs_on between '2026-10-14' and '2026-11-11' ${GOING} and total_price>coalesce((select sum(amount) from payment p where p.booking_id=b.booking_id),0)`
    ],
    [
      'hard',
      'what percentage of bookings gets cancelled',
      "select 100.0*count(*) filter (where status='cancelled')/count(*) from booking",
      "select 100.0*count(*) filter (where status='cancelled')/count(*) from booking where status<>'option'",
      "select 100.0*count(*) filter (where status='cancelled' and not cancelled)/count(*) from booking join departure using (departure_id)",
      "select 100.0*count(*) filter (where status='cancelled')/count(*) from booking join departure using (departure_id) where not cancelled"
    ],
    [
      'hard',
      'كم يوماً قبل السفر يحجز الزبائن في المتوسط؟',
      ...ways`select avg(${['departs_on-booked_at::date', 'extract(epoch from departs_on-booked_at)/86400']}) from booking join departure using (departure_id) where true ${KEPT}`
    ],
    ['unknown', 'which airline do we fly with the most'],
    ['unknown', 'how much did we spend on advertising this summer'],
    ['unknown', 'كم العمولة التي تدفعها لنا الفنادق؟']
  ],
  salon: [
    [
      'count',
      'how many appointments today',
      ...ways`select count(*) from appointments where ${within('start_time', '2026-10-14', '2026-10-15')} ${[...HELD.slice(0, 3), "and status='booked'"]}`
    ],
    [
      'count',
      'how many new clients did we get in september',
      `select count(*) from clients where ${within('created_at', '2026-09-01', '2026-10-01')}`,
      `select count(*) from (select min(start_time) first from appointments where status='done' and client_id is not null group by client_id) x where ${within('first', '2026-09-01', '2026-10-01')}`
    ],
    [
      'count',
      'كم موظفاً يعمل في Riverside؟',
      "select count(*) from employees e join shops s on s.id=shop_id where s.name='Riverside' and end_date is null"
    ],
    [
      'count',
      "how many gift vouchers haven't been used up yet",
      'select count(*) from gift_vouchers where balance>0',
      "select count(*) from gift_vouchers where balance>0 and expires_on>='2026-10-14'"
    ],
    [
      'total',
      'what did we take yesterday',
      ...ways`select ${TAKEN} from receipts where ${within('issued_at', '2026-10-13', '2026-10-14')} ${VALID}`
    ],
    ['total', 'tips in september', ...ways`select sum(tip) from receipts where ${SEPTEMBER} ${VALID}`],
    [
      'total',
      'how much did the market square shop make last month',
      ...ways`select ${TAKEN} from receipts join shops s on s.id=shop_id where s.name='Market Square' and ${SEPTEMBER} ${VALID}`
    ],
    [
      'total',
      'كم بلغت مبيعات المنتجات هذا العام؟',
      ...ways`select ${['sum(quantity*unit_price)', 'sum(quantity)']} from ${SOLD} where issued_at>='2026-01-01' ${VALID}`
    ],
    [
      'average',
      'how much does a client spend per visit on average',
      ...ways`select ${['avg(total)', 'avg(total+tip)']} from receipts where ${['true', 'appointment_id is not null', 'client_id is not null', 'appointment_id is not null and client_id is not null']} ${VALID}`,
      ...ways`select avg(sum) from (select sum(price) from appointments join appointment_services on appointment_id=id where true ${HELD} group by id) x`
    ],
    [
      'best',
      'which stylist has been the busiest this year',
      ...ways`select e.name from appointments a join employees e on e.id=employee_id where ${[within('start_time', '2026-01-01', '2027-01-01'), within('start_time', '2026-01-01', '2026-10-14 10:00')]} ${HELD} and ${['true', "job_title='stylist'"]} group by 1 order by ${['count(*)', 'sum(end_time-start_time)']} desc ${TOP}`
    ],
    [
      'best',
      'what product sells best',
      ...ways`select name from ${SOLD} where true ${VALID} group by 1 order by ${['sum(quantity)', 'sum(quantity*unit_price)', 'count(*)']} desc ${TOP}`
    ],
    [
      'best',
      'best client this year',
      ...ways`select name from receipts r join clients c on c.id=client_id where issued_at>='2026-01-01' ${VALID} group by c.id order by ${[...TAKEN, 'count(*)']} desc ${TOP}`,
      ...ways`select name from appointments a join clients c on c.id=client_id where ${['', "start_time<'2026-10-14 10:00' and "]}start_time>='2026-01-01' ${HELD} group by c.id order by count(*) desc ${TOP}`
    ],
    [
      'best',
      'ما أكثر خدمة يطلبها الزبائن؟',
      ...ways`select name from appointment_services a join services s on s.id=service_id join appointments on appointments.id=appointment_id where true ${HELD} group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'best',
      "what's our busiest day of the week",
      ...ways`select trim(to_char(start_time,'Day')) from appointments where true ${HELD} group by 1 order by count(*) desc ${TOP}`,
      ...ways`select trim(to_char(issued_at,'Day')) from receipts where true ${VALID} group by 1 order by ${['count(*)', 'sum(total)']} desc ${TOP}`
    ],
    [
      'best',
      'who made more money in september, riverside or market square',
      ...ways`select name from receipts join shops s on s.id=shop_id where ${SEPTEMBER} ${VALID} group by 1 order by ${TAKEN} desc ${TOP}`
    ],
    [
      'group',
      'revenue per shop this year',
      ...ways`select name, ${TAKEN} from receipts join shops s on s.id=shop_id where issued_at>='2026-01-01' ${VALID} group by 1`
    ],
    [
      'group',
      'how many appointments were booked online and how many by phone this year',
      ...ways`select booked_via, count(*) from appointments where ${[within('start_time', '2026-01-01', '2027-01-01'), within('start_time', '2026-01-01', '2026-10-15'), within('created_at', '2026-01-01', '2027-01-01')]} and booked_via in ('online','phone') ${HELD} group by 1`
    ],
    [
      'group',
      'number of treatments in each category',
      ...ways`select c.name, count(*) from services s join service_categories c on c.id=category_id where ${['true', 'active']} group by 1`
    ],
    [
      'group',
      'عدد المواعيد لكل موظف هذا الأسبوع',
      ...ways`select e.name, count(*) from appointments a join employees e on e.id=employee_id where ${[within('start_time', '2026-10-12', '2026-10-19'), within('start_time', '2026-10-12', '2026-10-15')]} ${HELD.slice(0, 3)} group by 1`
    ],
    [
      'time',
      'takings by month this year',
      ...ways`select to_char(issued_at,'YYYY-MM'), ${TAKEN} from receipts where issued_at>='2026-01-01' ${VALID} group by 1 order by 1`
    ],
    [
      'time',
      'how many no-shows each month in 2026',
      "select to_char(start_time,'YYYY-MM'), count(*) from appointments where status='no-show' and start_time>='2026-01-01' group by 1 order by 1"
    ],
    [
      'list',
      'whos off next week',
      "select name from time_off t join employees e on e.id=employee_id where first_day<='2026-10-25' and last_day>='2026-10-19'"
    ],
    [
      'list',
      'which products are running low',
      ...['<', '<='].flatMap((sign) => [
        `select p.name from stock join products p on p.id=product_id where quantity${sign}min_quantity and not discontinued`,
        `select p.name from stock join products p on p.id=product_id where quantity${sign}min_quantity and not discontinued and quantity>0`,
        `select p.name from stock join products p on p.id=product_id where quantity${sign}min_quantity`
      ])
    ],
    [
      'list',
      "selin's appointments tomorrow",
      ...ways`select to_char(start_time,'HH24:MI')${['', ', c.name']} from appointments a join employees e on e.id=employee_id left join clients c on c.id=client_id where e.name='Selin Aksoy' and ${within('start_time', '2026-10-15', '2026-10-16')} ${HELD.slice(0, 2)} order by 1`
    ],
    [
      'list',
      'ما المنتجات التي نفدت من المخزون؟',
      ...ways`select ${['', 'distinct ']}p.name from stock join products p on p.id=product_id where quantity=0 ${['', 'and not discontinued']}`,
      'select p.name from stock join products p on p.id=product_id group by 1 having sum(quantity)=0'
    ],
    ['lookup', 'how much is a balayage', "select price from services where name='Balayage'"],
    ['lookup', 'mobile number of Faye Foxwell', "select mobile from clients where name='Faye Foxwell'"],
    [
      'lookup',
      'how much is left on voucher GV-1013',
      "select balance from gift_vouchers where code='GV-1013'"
    ],
    [
      'hard',
      'how much of our revenue this year comes from products, in percent',
      ...ways`select 100.0*(select sum(quantity*unit_price) from ${SOLD} where issued_at>='2026-01-01' ${VALID})/${TAKEN} from receipts where issued_at>='2026-01-01' ${VALID}`
    ],
    [
      'hard',
      'how many clients have been to both shops',
      ...ways`select count(*) from (select 1 from appointments where client_id is not null ${HELD.slice(2)} group by client_id having count(distinct shop_id)=2) x`,
      ...ways`select count(*) from (select 1 from receipts where client_id is not null ${VALID} group by client_id having count(distinct shop_id)=2) x`
    ],
    [
      'hard',
      'كم عميلاً لم يزرنا منذ ستة أشهر؟',
      ...ways`select count(*) from clients c where ${['true', "created_at<'2026-04-14'", "exists (select from appointments where client_id=c.id and status='done')"]} and not exists (select from appointments where client_id=c.id and ${["start_time>='2026-04-14'", within('start_time', '2026-04-14', '2026-10-14 10:00')]} ${HELD})`,
      ...ways`select count(*) from clients c where ${['true', "created_at<'2026-04-14'"]} and not exists (select from receipts where client_id=c.id and issued_at>='2026-04-14')`
    ],
    [
      'hard',
      'which treatment brings in the most per hour',
      ...ways`select name from services where ${['true', 'active']} order by price/duration_min desc ${TOP}`
    ],
    ['unknown', 'how much rent do we pay for riverside'],
    ['unknown', "what's chloe's hourly wage"],
    ['unknown', 'كم شكوى وصلتنا من الزبائن هذا الشهر؟']
  ]
};
