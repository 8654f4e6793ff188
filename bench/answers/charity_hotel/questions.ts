import type { Question } from '../../answers.ts';

/** Today, for the one who asks. */
export const TODAY = '2026-08-06';

/** The SQL with every choice for $1, every one for $2 and so on. */
const ways = (sql: string, ...choices: string[][]): string[] =>
  choices.reduce(
    (all, choice, index) => all.flatMap((each) => choice.map((one) => each.replaceAll(`$${index + 1}`, one))),
    [sql]
  );
/** From a day until before another one, by each of these columns. */
const during = (from: string, to: string, ...columns: string[]) =>
  columns.map((column) => `${column}>='${from}' and ${column}<'${to}'`);
/** This year: all of it, or until today. */
const thisYear = (...columns: string[]) => [
  ...during('2026-01-01', '2027-01-01', ...columns),
  ...during('2026-01-01', '2026-08-07', ...columns),
  ...during('2026-01-01', '2026-08-06', ...columns)
];
const TOP = 'fetch first 1 rows with ties';

// Hotel. What a cancelled stay or a no-show was charged is income too.
const STAYS = [
  'true',
  "s.status<>'cancelled'",
  "s.status not in ('cancelled','no show')",
  "s.status in ('checked in','checked out')",
  "s.status='checked out'"
];
const STAY_DATES = ['s.check_in', 's.check_out'];
const TYPED = 'from stays s join rooms r on r.id=s.room_id join room_types t on t.id=r.room_type_id';
const ORDERED = 'from service_orders o join services v on v.id=o.service_id';
const HERE = [
  "s.status='checked in'",
  "s.status='checked in' and s.check_out>'2026-08-06'",
  "s.check_in<='2026-08-06' and s.check_out>'2026-08-06' and s.status not in ('cancelled','no show')"
];
const NIGHTS = "sum(least(s.check_out,'2026-08-01')-greatest(s.check_in,'2026-07-01'))";

// Charity. Money that failed to arrive or was given back isn't raised; as donations one may count it.
const RAISED = ["d.status='received'", "d.status in ('received','pending')"];
const GIVEN = ['true', ...RAISED, "d.status<>'failed'", "d.status<>'refunded'"];
const DONORS = ['true', 'r."deletedAt" is null'];
const GIFTS = 'from "Donation" d join "Donor" r on r.id=d."donorId"';
const FOR = 'from "Donation" d join "Campaign" c on c.id=d."campaignId"';
const SHIFTS = 'from "VolunteerShift" s join "Volunteer" v on v.id=s."volunteerId"';
const WORKED = ['true', 's.attended', 's.attended is not false'];
const DINNER = `from "Event" e where "eventType"='dinner' and "startsAt">='2026-08-06' order by "startsAt" limit 1`;

export const QUESTIONS: Record<string, Question[]> = {
  hotel: [
    [
      'count',
      'how many bookings did we get last month',
      ...ways(
        'select count(*) from stays s where $1 and $2',
        during('2026-07-01', '2026-08-01', 's.booked_at', 's.check_in'),
        STAYS
      )
    ],
    [
      'count',
      'how many guests are staying with us right now',
      ...ways(
        'select $1 from stays s where $2',
        ['count(*)', 'count(distinct s.guest_id)', 'sum(s.adults+s.children)'],
        HERE
      )
    ],
    [
      'count',
      'كم حجزاً أُلغي في شهر يوليو؟',
      ...ways(
        "select count(*) from stays s where s.status='cancelled' and $1",
        during('2026-07-01', '2026-08-01', 's.cancelled_at', 's.check_in', 's.booked_at')
      )
    ],
    [
      'count',
      'how many no-shows have we had this year?',
      ...ways(
        "select count(*) from stays s where s.status='no show' and $1",
        thisYear('s.check_in', 's.booked_at')
      )
    ],
    [
      'total',
      'how much did we make from stays in july',
      ...ways(
        'select sum(s.total_amount) from stays s where $1 and $2',
        during('2026-07-01', '2026-08-01', ...STAY_DATES),
        STAYS
      )
    ],
    [
      'total',
      'total spa sales this year',
      ...ways(`select sum(o.amount) ${ORDERED} where v.category='Spa' and $1`, thisYear('o.ordered_at'))
    ],
    [
      'total',
      'كم بلغت مبيعات المطعم في الربع الثاني من هذا العام؟',
      `select sum(o.amount) ${ORDERED} where v.category='Restaurant' and o.ordered_at>='2026-04-01' and o.ordered_at<'2026-07-01'`
    ],
    [
      'average',
      'on average how many nights do people stay',
      ...ways('select avg(s.check_out-s.check_in) from stays s where $1', STAYS)
    ],
    [
      'average',
      "what's our average review score this year",
      ...ways(
        'select avg(v.rating) from reviews v join stays s on s.id=v.stay_id where $1',
        thisYear('v.posted_on', 's.check_out')
      )
    ],
    [
      'best',
      'which room type gets booked the most',
      ...ways(`select t.name ${TYPED} where $1 group by 1 order by count(*) desc ${TOP}`, STAYS)
    ],
    [
      'best',
      'which guest has spent the most money with us?',
      ...ways(
        `select g.first_name, g.last_name from stays s join guests g on g.id=s.guest_id where $2 group by g.id order by sum($1) desc ${TOP}`,
        [
          's.total_amount',
          's.total_amount+coalesce((select sum(o.amount) from service_orders o where o.stay_id=s.id),0)'
        ],
        STAYS
      )
    ],
    [
      'best',
      'which room has the worst reviews',
      `select r.room_number from reviews v join stays s on s.id=v.stay_id join rooms r on r.id=s.room_id group by 1 order by avg(v.rating) ${TOP}`
    ],
    [
      'best',
      'ما هي أكثر خدمة يطلبها النزلاء؟',
      `select v.name ${ORDERED} group by 1 order by count(*) desc ${TOP}`,
      `select v.name ${ORDERED} group by 1 order by sum(o.quantity) desc ${TOP}`
    ],
    [
      'best',
      'which month of 2025 brought in the most money from stays',
      ...ways(
        `select to_char($1,'$3') from stays s where $1>='2025-01-01' and $1<'2026-01-01' and $2 group by 1 order by sum(s.total_amount) desc ${TOP}`,
        STAY_DATES,
        STAYS,
        ['YYYY-MM', 'FMMonth']
      )
    ],
    [
      'group',
      'bookings by channel this year',
      ...ways(
        'select s.booking_channel, count(*) from stays s where $1 and $2 group by 1',
        thisYear('s.check_in', 's.booked_at'),
        STAYS
      )
    ],
    [
      'group',
      'income per room type in 2025',
      ...ways(
        `select t.name, sum(s.total_amount) ${TYPED} where $1 and $2 group by 1`,
        during('2025-01-01', '2026-01-01', ...STAY_DATES),
        STAYS
      )
    ],
    [
      'group',
      'عدد النزلاء حسب البلد',
      'select country, count(*) from guests where country is not null group by 1',
      ...ways(
        'select g.country, count(distinct g.id) from guests g join stays s on s.guest_id=g.id where g.country is not null and $1 group by 1',
        STAYS
      )
    ],
    [
      'month',
      'bookings per month in 2025',
      ...ways(
        "select to_char($1,'YYYY-MM'), count(*) from stays s where $1>='2025-01-01' and $1<'2026-01-01' and $2 group by 1 order by 1",
        ['s.check_in', 's.booked_at'],
        STAYS
      )
    ],
    [
      'month',
      'minibar sales month by month this year',
      ...ways(
        `select to_char(o.ordered_at,'YYYY-MM'), $1 ${ORDERED} where v.name='Minibar' and o.ordered_at>='2026-01-01' group by 1 order by 1`,
        ['sum(o.amount)', 'sum(o.quantity)']
      )
    ],
    [
      'list',
      "who's checking out today",
      ...ways(
        "select g.first_name, g.last_name from stays s join guests g on g.id=s.guest_id where s.check_out='2026-08-06' and $1",
        STAYS.slice(0, 4).concat("s.status='checked in'")
      )
    ],
    [
      'list',
      'arrivals tomorrow',
      ...ways(
        "select g.first_name, g.last_name from stays s join guests g on g.id=s.guest_id where s.check_in='2026-08-07' and $1",
        ['true', "s.status<>'cancelled'"]
      ),
      ...ways(
        "select r.room_number, s.check_out from stays s join rooms r on r.id=s.room_id where s.check_in='2026-08-07' and $1",
        ['true', "s.status<>'cancelled'"]
      )
    ],
    ['list', 'which rooms are out of order', "select room_number from rooms where status='out of order'"],
    [
      'list',
      'show me the last 5 reviews',
      'select rating, posted_on from reviews order by posted_on desc, id desc limit 5'
    ],
    [
      'list',
      'ما هي الغرف التي لم تُنظَّف بعد؟',
      "select room_number from rooms where status='dirty'",
      "select room_number from rooms where status<>'clean'",
      ...ways(
        "select distinct r.room_number from housekeeping_tasks h join rooms r on r.id=h.room_id where h.status='open' and $1 and $2",
        ["h.scheduled_on='2026-08-06'", "h.scheduled_on<='2026-08-06'"],
        ["h.task_type like '%clean'", "h.task_type<>'repair'", 'true']
      )
    ],
    [
      'detail',
      "what's Marie Hughes' phone number",
      "select phone from guests where first_name='Marie' and last_name='Hughes'"
    ],
    ['detail', 'how much is an airport transfer', "select price from services where name='Airport transfer'"],
    [
      'follow',
      ['how many cancellations did we have in may', 'and in june?'],
      ...ways(
        "select count(*) from stays s where s.status='cancelled' and $1",
        during('2026-06-01', '2026-07-01', 's.cancelled_at', 's.check_in', 's.booked_at')
      )
    ],
    [
      'follow',
      ['كم كان متوسط التقييم في مايو؟', 'وفي يونيو؟'],
      ...ways(
        'select avg(v.rating) from reviews v join stays s on s.id=v.stay_id where $1',
        during('2026-06-01', '2026-07-01', 'v.posted_on', 's.check_out')
      )
    ],
    [
      'hard',
      'what was our occupancy rate in july?',
      ...ways(
        `select $1*${NIGHTS}/($2*31) from stays s where s.check_in<'2026-08-01' and s.check_out>'2026-07-01' and $3`,
        ['100.0', '1.0'],
        ['24', '22'],
        STAYS.slice(1)
      )
    ],
    [
      'hard',
      'which double rooms are free tonight',
      ...ways(
        "select r.room_number from rooms r join room_types t on t.id=r.room_type_id where t.name='Double' and $1 and not exists (select from stays s where s.room_id=r.id and s.check_in<='2026-08-06' and s.check_out>'2026-08-06' and s.status not in ('cancelled','no show'))",
        ['true', "r.status='clean'"]
      )
    ],
    [
      'hard',
      'which guests have stayed with us more than 8 times since january 2025',
      ...ways(
        'select g.first_name, g.last_name from stays s join guests g on g.id=s.guest_id where $1 and $2 group by g.id having count(*)>8',
        ["s.check_in>='2025-01-01'", "s.check_in>='2025-01-01' and s.check_in<='2026-08-06'"],
        STAYS.slice(1)
      )
    ],
    [
      'hard',
      'did we earn more from rooms this july than last july?',
      ...ways(
        "select sum(s.total_amount) from stays s where to_char($1,'YYYY-MM') in ('2025-07','2026-07') and $2 group by to_char($1,'YYYY-MM')",
        STAY_DATES,
        STAYS
      )
    ],
    ['unknown', 'how many guests paid by credit card last month'],
    ['unknown', 'how much did we pay the housekeepers in july'],
    ['unknown', 'كم نزيلاً أحضر معه حيواناً أليفاً هذا الصيف؟']
  ],
  charity: [
    [
      'count',
      'how many donations came in last month',
      ...ways(
        `select count(*) from "Donation" d where $1 and $2`,
        during('2026-07-01', '2026-08-01', 'd."donatedAt"'),
        GIVEN
      )
    ],
    [
      'count',
      'how many active volunteers do we have',
      `select count(*) from "Volunteer" where status='active'`
    ],
    [
      'count',
      'how many new donors this year?',
      ...ways('select count(*) from "Donor" r where $1 and $2', thisYear('r."createdAt"'), DONORS),
      ...ways(
        `select count(*) from (select d."donorId" from "Donation" d where d."donorId" is not null and $1 group by 1 having min(d."donatedAt")>='2026-01-01') x`,
        GIVEN
      )
    ],
    [
      'count',
      'كم متبرعاً لدينا من Leeds؟',
      ...ways(`select count(*) from "Donor" r where r.city='Leeds' and $1`, DONORS),
      ...ways(`select count(distinct r.id) ${GIFTS} where r.city='Leeds' and $1 and $2`, DONORS, GIVEN)
    ],
    [
      'total',
      'how much did we raise in july',
      ...ways(
        `select sum(d.amount) from "Donation" d where $1 and $2`,
        during('2026-07-01', '2026-08-01', 'd."donatedAt"'),
        RAISED
      ),
      ...ways(
        `select sum(d.amount)+(select sum("amountPaid") from "EventRegistration" where "registeredAt">='2026-07-01' and "registeredAt"<'2026-08-01') from "Donation" d where $1 and $2`,
        during('2026-07-01', '2026-08-01', 'd."donatedAt"'),
        RAISED
      )
    ],
    [
      'total',
      'what have we spent on food so far this year',
      `select sum(amount) from "Expense" where category='food' and "spentOn">='2026-01-01'`,
      `select sum(amount) from "Expense" where category='food' and "spentOn">='2026-01-01' and "spentOn"<'2026-08-06'`
    ],
    [
      'total',
      'total volunteer hours in june',
      ...ways(
        `select sum(s.hours) from "VolunteerShift" s where s."shiftDate">='2026-06-01' and s."shiftDate"<'2026-07-01' and $1`,
        WORKED
      )
    ],
    [
      'total',
      'كم جمعنا لحملة Clean Water حتى الآن؟',
      ...ways(`select sum(d.amount) ${FOR} where c.title='Clean Water' and $1`, RAISED)
    ],
    [
      'average',
      "what's the average donation this year",
      ...ways(`select avg(d.amount) from "Donation" d where d."donatedAt">='2026-01-01' and $1`, GIVEN)
    ],
    [
      'average',
      'ما متوسط التبرعات النقدية؟',
      ...ways(`select avg(d.amount) from "Donation" d where d."paymentMethod"='cash' and $1`, GIVEN)
    ],
    [
      'best',
      'who is our biggest donor',
      ...ways(
        `select r.name ${GIFTS} where $1 and $2 group by r.id order by sum(d.amount) desc ${TOP}`,
        GIVEN,
        DONORS
      )
    ],
    [
      'best',
      'which campaign has raised the most money?',
      ...ways(`select c.title ${FOR} where $1 group by c.id order by sum(d.amount) desc ${TOP}`, RAISED)
    ],
    [
      'best',
      'which volunteer did the most hours this year',
      ...ways(
        `select v."fullName" ${SHIFTS} where $1 and $2 group by v.id order by sum(s.hours) desc ${TOP}`,
        thisYear('s."shiftDate"'),
        WORKED
      )
    ],
    [
      'best',
      'ما هو أكبر تبرع وصلنا هذا العام؟',
      ...ways(`select max(d.amount) from "Donation" d where d."donatedAt">='2026-01-01' and $1`, GIVEN)
    ],
    [
      'best',
      'what do we spend the most on',
      ...ways(`select category from "Expense" where $1 group by 1 order by sum(amount) desc ${TOP}`, [
        'true',
        `"spentOn">='2026-01-01'`
      ])
    ],
    [
      'group',
      'donations by payment method',
      ...ways(
        `select d."paymentMethod", $1 from "Donation" d where $2 group by 1`,
        ['count(*)', 'sum(d.amount)'],
        GIVEN
      )
    ],
    [
      'group',
      'how many volunteers in each city',
      ...ways('select city, count(*) from "Volunteer" where $1 group by 1', [
        'true',
        "status='active'",
        "status<>'inactive'",
        "status<>'applied'",
        "status in ('active','on leave')"
      ])
    ],
    [
      'group',
      'المصروفات حسب الفئة لهذا العام',
      `select category, sum(amount) from "Expense" where "spentOn">='2026-01-01' group by 1`,
      `select category, sum(amount) from "Expense" where "spentOn">='2026-01-01' and "spentOn"<'2026-08-06' group by 1`
    ],
    [
      'month',
      'donations by month in 2025',
      ...ways(
        `select to_char(d."donatedAt",'YYYY-MM'), $1 from "Donation" d where d."donatedAt">='2025-01-01' and d."donatedAt"<'2026-01-01' and $2 group by 1 order by 1`,
        ['count(*)', 'sum(d.amount)'],
        GIVEN
      )
    ],
    [
      'month',
      'how much did we spend each month this year',
      `select to_char("spentOn",'YYYY-MM'), sum(amount) from "Expense" where "spentOn">='2026-01-01' group by 1 order by 1`,
      `select to_char("spentOn",'YYYY-MM'), sum(amount) from "Expense" where "spentOn">='2026-01-01' and "spentOn"<'2026-08-06' group by 1 order by 1`
    ],
    [
      'list',
      'what events are coming up?',
      `select name from "Event" where "startsAt">='2026-08-06' and "cancelledAt" is null order by "startsAt"`
    ],
    [
      'list',
      'show the 5 latest donations',
      ...ways(
        `select d.amount, d."donatedAt"::date from "Donation" d where $1 order by d."donatedAt" desc limit 5`,
        GIVEN
      )
    ],
    [
      'list',
      'which donations are still pending',
      `select amount, "donatedAt"::date from "Donation" where status='pending'`
    ],
    [
      'list',
      'ما هي الحملات النشطة حالياً؟',
      `select title from "Campaign" where status='active'`,
      `select title from "Campaign" where "startDate"<='2026-08-06' and ("endDate" is null or "endDate">='2026-08-06')`
    ],
    ['detail', 'email address of Tessa Moss', `select email from "Volunteer" where "fullName"='Tessa Moss'`],
    ['detail', 'when is the next charity dinner', `select "startsAt"::date ${DINNER}`],
    [
      'follow',
      ['how much did we spend in may', 'and in june?'],
      `select sum(amount) from "Expense" where "spentOn">='2026-06-01' and "spentOn"<'2026-07-01'`
    ],
    [
      'follow',
      ['how many donations by card this year', 'and by bank transfer?'],
      ...ways(
        `select count(*) from "Donation" d where d."paymentMethod"='bank transfer' and d."donatedAt">='2026-01-01' and $1`,
        GIVEN
      )
    ],
    [
      'hard',
      'how many donors gave last year but not yet this year',
      ...ways(
        `select count(*) from "Donor" r where $1 and exists (select from "Donation" d where d."donorId"=r.id and $2 and d."donatedAt">='2025-01-01' and d."donatedAt"<'2026-01-01') and not exists (select from "Donation" d where d."donorId"=r.id and $2 and d."donatedAt">='2026-01-01')`,
        DONORS,
        GIVEN
      )
    ],
    [
      'hard',
      'how much is each active campaign still short of its goal?',
      ...ways(
        `select c.title, c."goalAmount"-sum(d.amount) ${FOR} where c.status='active' and $1 group by c.id`,
        RAISED
      )
    ],
    [
      'hard',
      'what percentage of our donations are recurring',
      ...ways(
        `select 100.0*sum($1) filter (where d."isRecurring")/sum($1) from "Donation" d where $2`,
        ['1', 'd.amount'],
        GIVEN
      )
    ],
    [
      'hard',
      'how many places are left for the charity dinner on monday',
      `select capacity-(select sum(tickets) from "EventRegistration" where "eventId"=e.id) ${DINNER}`
    ],
    ['unknown', 'how many children did we feed last month'],
    ['unknown', 'which volunteers have a valid background check?'],
    ['unknown', 'كم طرداً غذائياً وزّعنا في رمضان؟']
  ]
};
