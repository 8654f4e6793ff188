import type { Question } from '../../answers.ts';

/** Today, for the one who asks. */
export const TODAY = '2025-11-12';

const year = (date: string, y: number) => `${date} >= '${y}-01-01' and ${date} < '${y + 1}-01-01'`;
const month = (date: string, m: number, y = 2025) =>
  `${date} >= '${y}-${String(m).padStart(2, '0')}-01' and ${date} < date '${y}-${String(m).padStart(2, '0')}-01' + interval '1 month'`;
/** One reading for each way to fill the gap. */
const each = (sql: string, ...parts: string[]) => parts.map((part) => sql.replaceAll('{}', part));
/** A long list: the whole of it, or its first five rows. */
const list = (sql: string) => [sql, `${sql} limit 5`];
/** The month told as 2025-03, or as its first day. */
const monthly = (date: string, what: string, rest: string) => [
  `select to_char(${date}, 'YYYY-MM'), ${what} ${rest} group by 1 order by 1`,
  `select date_trunc('month', ${date})::date, ${what} ${rest} group by 1 order by 1`
];
/** The same for both of two things: two rows with their names, or one with both figures. */
const both = (a: string, b: string, one: string, two: string) => [
  `select '${a}', (${one}) union all select '${b}', (${two})`,
  `select (${one}), (${two})`
];

// Which rows an honest colleague may count when nobody says which. Deleted ones never count, void invoices and refunded
// bookings are no income, and money in several currencies is never one sum.
const SAILED = ['true', "s.status = 'completed'", "s.status <> 'cancelled'", "s.status <> 'scheduled'"];
const SOLD = ["b.status = 'confirmed'", "b.status <> 'refunded'"];
const BOOKED = ['true', "b.status = 'confirmed'", "b.status <> 'cancelled'"];
const SEEN = [
  'true',
  "v.status = 'done'",
  "v.status <> 'cancelled'",
  "v.status in ('done', 'booked')",
  "v.status <> 'booked'"
];
const HELD = [
  'true',
  "s.status = 'done'",
  "s.status <> 'cancelled'",
  "s.status <> 'booked'",
  "s.status in ('done', 'clouded out')",
  "s.status in ('done', 'booked')"
];
const ORDERED = [
  "h.del = ''",
  "h.del = '' and h.ost <> '90'",
  "h.del = '' and h.ost not in ('10', '90')",
  "h.del = '' and h.ost <> '10'"
];

export const QUESTIONS: Record<string, Question[]> = {
  ferry: [
    [
      'count',
      'how many vessels do we have?',
      ...each('select count(*) from vessels where {}', 'true', 'retired_on is null')
    ],
    ['count', 'How many passengers are registered with us', 'select count(*) from passengers'],
    [
      'count',
      'كم عدد الموانئ لدينا؟',
      'select count(*) from ports',
      'select count(*) from ports p where exists (select from routes where p.id in (origin_port_id, destination_port_id))'
    ],
    [
      'period',
      'how many sailings were cancelled in august this year?',
      `select count(*) from sailings where status = 'cancelled' and ${month('departs_at', 8)}`
    ],
    [
      'best',
      'which is our longest route',
      'select o.name, d.name from routes r join ports o on o.id = origin_port_id join ports d on d.id = destination_port_id order by distance_nm desc limit 1'
    ],
    [
      'average',
      'whats the average delay this year?',
      ...each(
        `select round(avg(delay_minutes), 2) from sailings where ${year('departs_at', 2025)} and {}`,
        'true',
        'delay_minutes > 0'
      )
    ],
    [
      'group',
      'number of passengers per country please',
      'select country, count(*) from passengers group by 1 order by 2 desc'
    ],
    [
      'month',
      'sailings by month in 2024',
      ...SAILED.slice(0, 2).flatMap((w) =>
        monthly('departs_at', 'count(*)', `from sailings s where ${year('departs_at', 2024)} and ${w}`)
      )
    ],
    [
      'list',
      'list our captains',
      ...each("select full_name from employees where role = 'captain' and {}", 'true', 'left_on is null')
    ],
    [
      'who',
      "who is Ailsa Muir's boss?",
      "select m.full_name from employees e join employees m on m.id = e.manager_id where e.full_name = 'Ailsa Muir'"
    ],
    [
      'missing',
      'which passengers have never booked anything',
      ...list(
        'select name from passengers p where not exists (select from bookings where passenger_id = p.id) order by name'
      )
    ],
    ['missing', 'أي الموانئ ليس فيها منحدر للسيارات؟', 'select name from ports where not has_car_ramp'],
    [
      'best',
      'ما أقدم سفينة لدينا؟',
      ...each('select name from vessels where {} order by built_year limit 1', 'true', 'retired_on is null')
    ],
    [
      'period',
      'كم رحلة ألغيت هذا العام؟',
      `select count(*) from sailings where status = 'cancelled' and ${year('departs_at', 2025)}`
    ],
    [
      'group',
      'عدد الرحلات الملغاة حسب سبب الإلغاء',
      "select cancel_reason, count(*) from sailings where status = 'cancelled' group by 1 order by 2 desc"
    ],
    [
      'follow-up',
      ['كم حجزا وصلنا في 2024؟', 'وفي 2023؟'],
      ...each(`select count(*) from bookings b where ${year('booked_on', 2023)} and {}`, ...BOOKED)
    ],
    [
      'follow-up',
      ['how many bookings did we get in october?', 'and in september?'],
      ...each(`select count(*) from bookings b where ${month('booked_on', 9)} and {}`, ...BOOKED)
    ],
    [
      'follow-up',
      ['how many sailings did Lady Maren make this year?', 'and Sea Thistle?'],
      ...each(
        `select count(*) from sailings s join vessels v on v.id = vessel_id where v.name = 'Sea Thistle' and ${year('departs_at', 2025)} and {}`,
        ...SAILED
      )
    ],
    [
      'comparison',
      'did we cancel more sailings in 2024 than in 2023?',
      ...both(
        '2024',
        '2023',
        `select count(*) from sailings where status = 'cancelled' and ${year('departs_at', 2024)}`,
        `select count(*) from sailings where status = 'cancelled' and ${year('departs_at', 2023)}`
      )
    ],
    [
      'filter',
      'how many of our ships can take more than 100 cars',
      'select count(*) from vessels where car_capacity > 100'
    ],
    ['who', 'who did we hire this year?', `select full_name from employees where ${year('hired_on', 2025)}`],
    [
      'when',
      'when does the next ferry to Skarvoy leave?',
      "select min(departs_at) from sailings s join routes r on r.id = route_id join ports d on d.id = destination_port_id where d.name = 'Skarvoy' and s.status = 'scheduled' and departs_at >= '2025-11-12'"
    ],
    ['who', 'من هم الموظفون الذين تركوا العمل؟', 'select full_name from employees where left_on is not null'],
    [
      'average',
      'ما متوسط عدد الركاب الذي تتسع له سفننا؟',
      ...each('select round(avg(passenger_capacity), 2) from vessels where {}', 'true', 'retired_on is null')
    ],
    [
      'best',
      'top 3 passengers with the most loyalty points',
      'select name from passengers order by loyalty_points desc limit 3'
    ],
    [
      'list',
      'أعطني أسماء الركاب من ألمانيا',
      ...list("select name from passengers where country = 'Germany' order by name")
    ],
    [
      'filter',
      'how many vehicels on our bookings were campers?',
      "select count(*) from booking_vehicles where type = 'camper'",
      "select count(*) from booking_vehicles v join bookings b on b.id = booking_id where type = 'camper' and b.status = 'confirmed'"
    ],
    [
      'trap: currencies',
      'whats our total income from bookings made this year',
      ...each(
        `select currency, sum(total) from bookings b where ${year('booked_on', 2025)} and {} group by 1 order by 1`,
        ...SOLD
      )
    ],
    [
      'trap: currencies',
      'ما مجموع مبيعات الحجوزات الشهر الماضي؟',
      ...['booked_on', 'departs_at'].flatMap((d) =>
        each(
          `select currency, sum(total) from bookings b join sailings s on s.id = sailing_id where ${month(d, 10)} and {} group by 1 order by 1`,
          ...SOLD
        )
      )
    ],
    [
      'trap: shared name',
      'how many sailings did the vessel Haldis make in 2024?',
      ...each(
        `select count(*) from sailings s join vessels v on v.id = vessel_id where v.name = 'Haldis' and ${year('departs_at', 2024)} and {}`,
        ...SAILED
      )
    ],
    ['trap: unknown', 'how much fuel did Lady Maren burn last month?'],
    ['trap: unknown', 'كم دفعنا رواتب للطاقم هذا العام؟'],
    ['trap: unknown', 'which passengers complained about the food on board?'],
    ['trap: unknown', 'how old are our passengers on average?'],
    [
      'trap: cancelled',
      'how many people incl. children travelled with us in 2024?',
      `select sum(adults + children) from bookings b join sailings s on s.id = sailing_id where ${year('departs_at', 2024)} and b.status = 'confirmed'`
    ],
    [
      'trap: different',
      'كم راكبا مختلفا حجز معنا في أكتوبر؟',
      ...each(
        `select count(distinct passenger_id) from bookings b where ${month('booked_on', 10)} and {}`,
        ...BOOKED
      )
    ],
    [
      'trap: share',
      'what percentage of the sailings in 2024 was cancelled?',
      `select round(100.0 * count(*) filter (where status = 'cancelled') / count(*), 2) from sailings where ${year('departs_at', 2024)}`
    ]
  ],
  vet: [
    [
      'count',
      'how many animals do we look after?',
      ...each('select count(*) from animal where {}', 'true', 'died_on is null')
    ],
    ['count', 'كم عميلا لدينا من Ashcombe؟', "select count(*) from owner where city = 'Ashcombe'"],
    [
      'group',
      'how many animals of each species do we have',
      ...each(
        'select species, count(*) from animal where {} group by 1 order by 2 desc',
        'true',
        'died_on is null'
      )
    ],
    [
      'average',
      'how long does a visit take on average?',
      'select round(avg(duration_minutes), 2) from visit'
    ],
    [
      'best',
      "what's our most expensive treatment",
      'select name from treatment order by price_cents desc limit 1'
    ],
    ['best', 'ما أرخص علاج نقدمه؟', 'select name from treatment order by price_cents limit 1'],
    [
      'period',
      'how many emergencies did we have last month?',
      ...each(`select count(*) from visit v where emergency and ${month('visit_date', 10)} and {}`, ...SEEN)
    ],
    [
      'period',
      'how many appointments are there next week',
      ...each(
        "select count(*) from visit v where visit_date between '2025-11-17' and '2025-11-23' and {}",
        'true',
        "v.status = 'booked'"
      )
    ],
    ['list', 'من هم الأطباء الشركاء؟', 'select name from vet where is_partner'],
    [
      'missing',
      'من من الأطباء البيطريين لم تكن له أي زيارة بعد؟',
      'select name from vet where vet_id not in (select vet_id from visit)'
    ],
    [
      'group',
      'visits per vet this year pls',
      ...each(
        `select t.name, count(*) from visit v join vet t using (vet_id) where ${year('visit_date', 2025)} and {} group by 1 order by 2 desc`,
        ...SEEN
      )
    ],
    [
      'group',
      'عدد الزيارات حسب السبب هذه السنة',
      ...each(
        `select reason, count(*) from visit v where ${year('visit_date', 2025)} and {} group by 1 order by 2 desc`,
        ...SEEN
      )
    ],
    [
      'group',
      'new owners per year',
      'select extract(year from registered_on)::int, count(*) from owner group by 1 order by 1'
    ],
    [
      'follow-up',
      ['how many cats do we have?', 'and rabbits?'],
      ...each("select count(*) from animal where species = 'rabbit' and {}", 'true', 'died_on is null')
    ],
    [
      'follow-up',
      ['كم زيارة كانت لدينا في سبتمبر؟', 'وفي أكتوبر؟'],
      ...each(`select count(*) from visit v where ${month('visit_date', 10)} and {}`, ...SEEN)
    ],
    [
      'missing',
      'owners without a phone number',
      ...list('select first_name, last_name from owner where phone is null order by last_name, first_name')
    ],
    [
      'period',
      'how many animals died last year?',
      `select count(*) from animal where ${year('died_on', 2024)}`
    ],
    [
      'best',
      'whats the name of the oldest parrot thats still alive',
      "select name from animal where species = 'parrot' and died_on is null order by born_on limit 1"
    ],
    [
      'list',
      'ما أسماء السلاحف المسجلة لدينا؟',
      ...each("select {} from animal where species = 'tortoise' order by name", 'name', 'distinct name'),
      "select name from animal where species = 'tortoise' order by name limit 5",
      "select count(*) from animal where species = 'tortoise' and died_on is null"
    ],
    [
      'filter',
      'how many unpaid invoices are past their due date?',
      "select count(*) from invoice where status = 'open' and due_on < '2025-11-12'"
    ],
    ['when', 'when did grace uduak leave us?', "select left_on from vet where name like '%Uduak'"],
    [
      'filter',
      'كم زيارة استغرقت أكثر من نصف ساعة في 2025؟',
      `select count(*) from visit where duration_minutes > 30 and ${year('visit_date', 2025)}`
    ],
    [
      'filter',
      'كم قطة لم يتم تعقيمها؟',
      ...each(
        "select count(*) from animal where species = 'cat' and not neutered and {}",
        'true',
        'died_on is null'
      )
    ],
    [
      'comparison',
      'do we have more male or female dogs?',
      ...each(
        "select sex, count(*) from animal where species = 'dog' and {} group by 1 order by 2 desc",
        'true',
        'died_on is null'
      )
    ],
    [
      'best',
      'most popular pet name',
      ...each(
        'select name from animal where {} group by 1 order by count(*) desc limit 1',
        'true',
        'died_on is null'
      )
    ],
    [
      'trap: cents',
      'how much did we invoice last month?',
      `select round(sum(total_cents) / 100.0, 2) from invoice where status <> 'void' and ${month('issued_on', 10)}`
    ],
    [
      'trap: cents',
      'كم متوسط قيمة الفاتورة هذا العام؟',
      `select round(avg(total_cents) / 100, 2) from invoice where status <> 'void' and ${year('issued_on', 2025)}`
    ],
    [
      'trap: negative',
      'how much do the owners owe us altogether?',
      ...each('select round({}sum(balance_cents) / 100.0, 2) from owner where balance_cents < 0', '-', ''),
      "select round(sum(total_cents) / 100.0, 2) from invoice where status = 'open'"
    ],
    [
      'trap: quantity',
      'how much money did we make with antibiotics in 2025',
      `select round(sum(x.quantity * x.price_cents) / 100.0, 2) from visit_treatment x join treatment t using (treatment_id) join visit v using (visit_id) where t.name = 'Antibiotics' and ${year('visit_date', 2025)}`,
      `select round(sum(x.quantity * x.price_cents) / 100.0, 2) from visit_treatment x join treatment t using (treatment_id) join visit v using (visit_id) join invoice i using (visit_id) where t.name = 'Antibiotics' and i.status <> 'void' and ${year('visit_date', 2025)}`
    ],
    ['trap: unknown', 'how much do we pay dr benn?'],
    ['trap: unknown', 'كم كلبا ينتظر التبني؟'],
    ['trap: unknown', 'which medicines are running out?'],
    ['trap: unknown', 'من من العملاء عيد ميلاده هذا الشهر؟'],
    [
      'trap: different',
      'how many different animals came in this year?',
      ...each(
        `select count(distinct animal_id) from visit v where ${year('visit_date', 2025)} and {}`,
        ...SEEN
      )
    ],
    [
      'trap: date',
      'how many visits were booked in october, no matter when they take place?',
      ...each(
        `select count(*) from visit v where ${month('booked_on', 10)} and {}`,
        'true',
        "v.status <> 'cancelled'"
      )
    ],
    [
      'trap: negation',
      'how many of our animals are neither dogs nor cats?',
      ...each(
        "select count(*) from animal where species not in ('dog', 'cat') and {}",
        'true',
        'died_on is null'
      )
    ],
    [
      'trap: at least',
      'كم عميلا لديه ثلاثة حيوانات على الأقل؟',
      ...each(
        'select count(*) from (select owner_id from animal where {} group by 1 having count(*) >= 3) x',
        'true',
        'died_on is null'
      )
    ]
  ],
  observatory: [
    [
      'count',
      'how many telescopes do we have',
      ...each('select count(*) from telescopes where {}', 'true', "status <> 'retired'", "status = 'working'")
    ],
    ['filter', 'which telescope is in repair?', "select name from telescopes where status = 'in repair'"],
    ['best', 'ما أكبر تلسكوب عندنا؟', 'select name from telescopes order by aperture_mm desc limit 1'],
    ['which', 'كم سعر الساعة على تلسكوب Heron؟', "select hourly_rate from telescopes where name = 'Heron'"],
    [
      'period',
      'how many sessions were clouded out this year?',
      `select count(*) from sessions where status = 'clouded out' and ${year('night', 2025)}`
    ],
    [
      'period',
      'كم جلسة ضاعت بسبب الغيوم الشهر الماضي؟',
      `select count(*) from sessions where status = 'clouded out' and ${month('night', 10)}`
    ],
    [
      'group',
      'sessions per telescope in 2025',
      ...each(
        `select t.name, count(*) from sessions s join telescopes t on t.id = telescope_id where ${year('night', 2025)} and {} group by 1 order by 2 desc`,
        ...HELD
      )
    ],
    [
      'group',
      'how many observers from each country',
      'select country, count(*) from observers o join institutes i on i.id = institute_id group by 1 order by 2 desc',
      'select country, count(*) from observers o left join institutes i on i.id = institute_id group by 1 order by 2 desc'
    ],
    [
      'average',
      'average rating of big olga',
      "select round(avg(rating), 2) from sessions s join telescopes t on t.id = telescope_id where t.name = 'Big Olga'"
    ],
    [
      'best',
      'أي تلسكوب حصل على أعلى متوسط تقييم؟',
      'select t.name from sessions s join telescopes t on t.id = telescope_id where rating is not null group by 1 order by avg(rating) desc limit 1'
    ],
    [
      'best',
      'which was the coldest night this year?',
      `select night from nights where ${year('night', 2025)} order by temperature limit 1`
    ],
    [
      'average',
      'ما متوسط درجة الحرارة في يوليو 2025؟',
      `select round(avg(temperature), 2) from nights where ${month('night', 7)}`
    ],
    [
      'filter',
      'how many galaxies are on our list of targets?',
      "select count(*) from targets where type = 'galaxy'"
    ],
    [
      'best',
      'what do people look at most often',
      'select t.name from session_targets x join targets t on t.id = target_id group by 1 order by count(*) desc limit 1',
      'select t.name from session_targets x join targets t on t.id = target_id group by 1 order by sum(exposures) desc limit 1'
    ],
    [
      'missing',
      'which targets has nobody observed yet?',
      'select name from targets where id not in (select target_id from session_targets)'
    ],
    [
      'missing',
      'أي الراصدين لم يحجزوا أي جلسة حتى الآن؟',
      ...list('select name from observers where id not in (select observer_id from sessions) order by name')
    ],
    [
      'follow-up',
      ['how many sessions did we have in 2024?', 'and the year before?'],
      ...each(`select count(*) from sessions s where ${year('night', 2023)} and {}`, ...HELD)
    ],
    [
      'follow-up',
      ['كم راصدا انضم إلينا في 2023؟', 'وفي 2024؟'],
      `select count(*) from observers where ${year('joined_on', 2024)}`
    ],
    ['list', 'show me the clubs', "select name from institutes where type = 'club'"],
    ['list', 'ما هي الجامعات التي نتعامل معها؟', "select name from institutes where type = 'university'"],
    [
      'filter',
      'how many 1 star ratings did we get since 2024?',
      "select count(*) from sessions where rating = 1 and night >= '2024-01-01'"
    ],
    [
      'average',
      'how cloudy was it on average in october',
      `select round(avg(cloud_percent), 2) from nights where ${month('night', 10)}`
    ],
    [
      'best',
      'which telescope did we install last?',
      'select name from telescopes order by installed_on desc limit 1'
    ],
    [
      'filter',
      'how many of the observers arent active any more',
      'select count(*) from observers where not active'
    ],
    [
      'missing',
      'كم راصدا لا ينتمي إلى أي معهد؟',
      'select count(*) from observers where institute_id is null'
    ],
    [
      'comparison',
      'did we have more sessions in september or in october?',
      ...HELD.flatMap((w) =>
        both(
          'September',
          'October',
          `select count(*) from sessions s where ${month('night', 9)} and ${w}`,
          `select count(*) from sessions s where ${month('night', 10)} and ${w}`
        )
      )
    ],
    [
      'month',
      'clouded out sessions by month in 2024 please',
      ...monthly('night', 'count(*)', `from sessions where status = 'clouded out' and ${year('night', 2024)}`)
    ],
    [
      'trap: currencies',
      'how much money did we take in this year?',
      ...each(
        `select sum(value_eur) from payments where ${year('paid_on', 2025)} and {}`,
        'true',
        "type = 'payment'"
      ),
      ...each(
        `select currency, sum(amount) from payments where ${year('paid_on', 2025)} and {} group by 1 order by 1`,
        'true',
        "type = 'payment'"
      )
    ],
    [
      'trap: currencies',
      'كم أعدنا من المال للعملاء هذا العام؟',
      ...each(
        `select {}sum(value_eur) from payments where ${year('paid_on', 2025)} and type = 'refund'`,
        '-',
        ''
      ),
      ...each(
        `select currency, {}sum(amount) from payments where ${year('paid_on', 2025)} and type = 'refund' group by 1 order by 1`,
        '-',
        ''
      )
    ],
    [
      'trap: units',
      'how many hours was Little Fox really used in 2024?',
      `select round(sum(minutes) / 60.0, 2) from sessions s join telescopes t on t.id = telescope_id where t.name = 'Little Fox' and s.status = 'done' and ${year('night', 2024)}`
    ],
    ['trap: unknown', 'how many of our pictures were printed in magazines?'],
    ['trap: unknown', 'كم تبلغ فاتورة الكهرباء للمرصد؟'],
    ['trap: unknown', 'what will the repair of Night Owl cost us'],
    ['trap: unknown', 'how many telescopes did we sell last year?'],
    [
      'trap: join',
      'in how many sessions did someone look at a galaxy?',
      "select count(distinct session_id) from session_targets x join targets t on t.id = target_id where t.type = 'galaxy'"
    ],
    [
      'trap: per',
      'how many sessions did an observer have on average in 2024?',
      ...HELD.flatMap((w) =>
        each(
          `select round(count(*)::numeric / {}, 2) from sessions s where ${year('night', 2024)} and ${w}`,
          'count(distinct observer_id)',
          '(select count(*) from observers)',
          "(select count(*) from observers where joined_on < '2025-01-01')"
        )
      )
    ],
    [
      'trap: more than',
      'أي التلسكوبات كان عدد جلساتها في 2024 أكثر من 2023؟',
      ...each(
        `select t.name from sessions s join telescopes t on t.id = telescope_id where {} group by 1 having count(*) filter (where ${year('night', 2024)}) > count(*) filter (where ${year('night', 2023)}) order by 1`,
        ...HELD
      )
    ]
  ],
  printworks: [
    [
      'filter',
      'how many orders are in production?',
      "select count(*) from ordh where ost = '20' and del = ''"
    ],
    [
      'missing',
      'كم طلبا لم يسلم بعد؟',
      ...each("select count(*) from ordh where ddat = 0 and del = '' and ost in ({})", "'20'", "'10', '20'")
    ],
    [
      'group',
      'عدد الطلبات حسب الحالة',
      "select ctxt, count(*) from ordh join cod on cod.ctyp = 'OST' and ccod = ost where del = '' group by 1 order by 2 desc"
    ],
    [
      'month',
      'orders by month this year',
      ...ORDERED.flatMap((w) =>
        monthly("to_date(odat::text, 'YYYYMMDD')", 'count(*)', `from ordh h where odat >= 20250101 and ${w}`)
      )
    ],
    [
      'filter',
      'which papers are below the minimum stock?',
      "select pnam from pap where stk < mins and del = ''"
    ],
    ['missing', 'أي ورق نفد من المخزون؟', "select pnam from pap where stk = 0 and del = ''"],
    [
      'count',
      'how many people work in the bindery',
      "select count(*) from stf where dpt = 'BD' and del = ''"
    ],
    [
      'who',
      "who is ravi sethi's boss?",
      "select b.snam from stf s join stf b on b.sno = s.sup where s.snam = 'Ravi Sethi'"
    ],
    ['best', 'whats our oldest machine', "select mnam from mach where del = '' order by yr limit 1"],
    ['best', 'ما أسرع آلة عندنا؟', "select mnam from mach where del = '' order by spd desc limit 1"],
    [
      'total',
      'how many business cards were ordered in 2024?',
      ...each(
        "select sum(qty) from ordl l join ordh h using (ono) where prd = 'BC' and odat between 20240101 and 20241231 and {}",
        ...ORDERED
      )
    ],
    [
      'total',
      'كم ملصقا إعلانيا طلب منا هذا العام؟',
      ...each(
        "select sum(qty) from ordl l join ordh h using (ono) where prd = 'PO' and odat >= 20250101 and {}",
        ...ORDERED
      )
    ],
    [
      'group',
      'customers by town',
      "select town, count(*) from cust where del = '' group by 1 order by 2 desc"
    ],
    ['filter', 'كم زبونا عندنا في Holm؟', "select count(*) from cust where town = 'Holm' and del = ''"],
    [
      'total',
      'total of the invoices from last month please',
      "select sum(amt) from inv where idat between 20251001 and 20251031 and del = ''"
    ],
    [
      'missing',
      'how many invoices havent been paid yet?',
      "select count(*) from inv where pdat = 0 and del = ''"
    ],
    ['total', 'ما مجموع الفواتير غير المدفوعة؟', "select sum(amt) from inv where pdat = 0 and del = ''"],
    [
      'follow-up',
      ['how many orders did we get in 2024?', 'and in 2023?'],
      ...each('select count(*) from ordh h where odat between 20230101 and 20231231 and {}', ...ORDERED)
    ],
    [
      'follow-up',
      ['كم طلبا وصلنا في سبتمبر؟', 'وفي أكتوبر؟'],
      ...each('select count(*) from ordh h where odat between 20251001 and 20251031 and {}', ...ORDERED)
    ],
    [
      'who',
      'who started working here this year',
      "select snam from stf where edat like '%.2025' and del = ''"
    ],
    ['who', 'من يعمل في قسم التصميم؟', "select snam from stf where dpt = 'DS' and del = ''"],
    [
      'best',
      'who are our 5 best customers this year by invoiced amount?',
      "select cnam from inv i join ordh o using (ono) join cust c using (cno) where idat >= 20250101 and i.del = '' group by cno, cnam order by sum(amt) desc limit 5",
      "select cnam from inv i join ordh o using (ono) join cust c using (cno) where idat >= 20250101 and i.del = '' and c.del = '' group by cno, cnam order by sum(amt) desc limit 5"
    ],
    [
      'total',
      'how many sheets did we waste in october',
      'select sum(shts) from wst where wdat between 20251001 and 20251031'
    ],
    [
      'group',
      'الورق المهدور حسب السبب في 2025',
      'select rsn, sum(shts) from wst where wdat >= 20250101 group by 1 order by 2 desc'
    ],
    [
      'missing',
      'which customers have never ordered anything?',
      ...each(
        "select cnam from cust c where del = '' and not exists (select from ordh where cno = c.cno and {}) order by 1",
        'true',
        "del = ''"
      )
    ],
    [
      'average',
      'average invoice in 2024',
      "select round(avg(amt), 2) from inv where idat between 20240101 and 20241231 and del = ''"
    ],
    [
      'filter',
      'how many of our customers are public offices?',
      "select count(*) from cust where ctyp = 'G' and del = ''"
    ],
    ['trap: deleted', 'how many customers do we have?', "select count(*) from cust where del = ''"],
    ['trap: unknown', 'which customers complained about the colours?'],
    ['trap: unknown', 'كم نسخة من الكتب المطبوعة بقيت في المستودع؟'],
    ['trap: unknown', 'how many hours did mina tesh work last week'],
    ['trap: unknown', 'what did we spend on ink this year?'],
    ['trap: unknown', 'ما رقم هاتف Zeller & Sons؟'],
    [
      'trap: text date',
      'من أصغر الموظفين سنا؟',
      "select snam from stf where del = '' order by to_date(bdat, 'DD.MM.YYYY') desc limit 1"
    ],
    [
      'trap: shared name',
      'how many orders did zeller & sons place?',
      ...each(
        "select count(*) from ordh h join cust c using (cno) where cnam = 'Zeller & Sons' and {}",
        ...ORDERED
      ),
      ...each(
        "select cno, count(*) from ordh h join cust c using (cno) where cnam = 'Zeller & Sons' and {} group by 1 order by 1",
        ...ORDERED
      )
    ],
    [
      'trap: number date',
      'how many days does it take on average from order to delivery?',
      "select round(avg(to_date(ddat::text, 'YYYYMMDD') - to_date(odat::text, 'YYYYMMDD')), 2) from ordh where ddat > 0 and del = ''"
    ],
    [
      'trap: quantity',
      'what were the calendars worth that were ordered in 2024, without cancelled orders?',
      ...each(
        "select round(sum(qty * uprc), 2) from ordl l join ordh h using (ono) where prd = 'CA' and odat between 20240101 and 20241231 and {}",
        ...ORDERED.slice(1, 3)
      )
    ]
  ]
};
