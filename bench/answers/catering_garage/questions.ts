import type { Question } from '../../answers.ts';

/** Today, for the one who asks. */
export const TODAY = '2026-04-15';
const TOP = 'fetch first 1 rows with ties';
/** The SQL with each of the choices in the place of `{1}`, `{2}` and so on. */
const ways = (sql: string, ...choices: string[][]): string[] =>
  choices.reduce(
    (all, each, index) =>
      all.flatMap((text) => each.map((choice) => text.replaceAll(`{${index + 1}}`, choice))),
    [sql]
  );
/** A span of days, the last one not in it. */
const within = (column: string, from: string, to: string) => `${column}>='${from}' and ${column}<'${to}'`;

// Catering: which events and which invoices count.
const EVENTS = ['true', "e.status<>'cancelled'", "e.status='completed'"];
const PLANNED = ['true', "e.status<>'cancelled'", "e.status='confirmed'"];
const INVOICES = ['true', "i.status<>'void'", "i.status='paid'", "i.status not in ('void','draft')"];
const AMOUNT = ['"totalAmount"', '"netAmount"'];
const INVOICE = 'invoice i join event e on e.id="eventId" join client c on c.id="clientId"';
const WHEN = ['"issuedOn"', '"eventDate"', '"paidOn"'];

// Garage: days are numbers, and deleted rows are gone.
const JOBS = ['true', 'jb_st<>90', 'jb_st in (40,50)', 'jb_st=50'];
const DAY = ['jb_in', 'jb_out', 'jb_paid'];
const JOB = "gjob j join gveh on ve_reg=jb_reg join gcust on cu_no=ve_cuno where j.rec_st='A'";
const TYPE = ['jb_typ', "(select co_txt from gcode where co_grp='JBTYP' and co_val=jb_typ)"];
const MECHANIC = ['jb_mecd', '(select me_nm from gmech where me_cd=jb_mecd)'];

export const QUESTIONS: Record<string, Question[]> = {
  catering: [
    [
      'count',
      'how many events did we do last month',
      ...ways(
        `select count(*) from event e where ${within('"eventDate"', '2026-03-01', '2026-04-01')} and {1}`,
        EVENTS
      )
    ],
    [
      'count',
      'How many weddings do we have coming up?',
      ...ways(
        `select count(*) from event e where type='wedding' and "eventDate">='2026-04-15' and {1}`,
        PLANNED
      )
    ],
    [
      'count',
      'كم مناسبة أُلغيت هذه السنة؟',
      ...ways(`select count(*) from event where status='cancelled' and {1}`, [
        within('"eventDate"', '2026-01-01', '2027-01-01'),
        within('"eventDate"', '2026-01-01', '2026-04-16'),
        within('"eventDate"', '2026-01-01', '2026-04-15')
      ])
    ],
    [
      'count',
      'how many waiters have we got at the moment',
      `select count(*) from employee where role='waiter' and "leftOn" is null`
    ],
    [
      'total',
      'how much did we invoice in february',
      ...ways(
        `select sum({2}) from invoice i where ${within('"issuedOn"', '2026-02-01', '2026-03-01')} and {1}`,
        INVOICES,
        AMOUNT
      )
    ],
    [
      'total',
      'How many guests did we feed in total in 2025?',
      ...ways(
        `select sum(guests) from event e where ${within('"eventDate"', '2025-01-01', '2026-01-01')} and {1}`,
        EVENTS
      )
    ],
    [
      'total',
      'كم مجموع الفواتير التي لم تُدفع بعد؟',
      ...ways(
        `select sum({2}) from invoice where "paidOn" is null and {1}`,
        ["status<>'void'", "status='sent'"],
        AMOUNT
      )
    ],
    [
      'total',
      'how many hours did Priya Nair work in march',
      `select sum(hours) from shift join employee p on p.id="employeeId" where "fullName"='Priya Nair' and ${within('"startsAt"', '2026-03-01', '2026-04-01')}`
    ],
    [
      'average',
      'كم متوسط عدد الضيوف في حفلات الزفاف؟',
      ...ways(`select avg(guests) from event e where type='wedding' and {1}`, [
        ...EVENTS,
        `"eventDate"<='2026-04-15'`
      ])
    ],
    ['average', "what's our average rating", 'select avg(rating) from event'],
    [
      'best',
      'who is our biggest client?',
      ...ways(
        `select c.name from ${INVOICE} where {1} group by c.id order by sum({2}) desc ${TOP}`,
        INVOICES,
        AMOUNT
      ),
      ...ways(
        `select c.name from event e join client c on c.id="clientId" where {1} group by c.id order by {2} desc ${TOP}`,
        EVENTS,
        ['count(*)', 'sum(guests)', 'max(guests)']
      )
    ],
    [
      'best',
      'most popular menu',
      ...ways(
        `select m.name from event e join menu m on m.id="menuId" where {1} group by m.id order by {2} desc ${TOP}`,
        EVENTS,
        ['count(*)', 'sum(guests)']
      )
    ],
    [
      'best',
      'ما القاعة التي نعمل فيها أكثر من غيرها؟',
      ...ways(
        `select v.name from event e join venue v on v.id="venueId" where {1} group by v.id order by count(*) desc ${TOP}`,
        EVENTS
      )
    ],
    [
      'best',
      'which dish costs us the most to make',
      `select name from dish order by "costPerPortion" desc ${TOP}`
    ],
    [
      'best',
      'what was the biggest event we ever did?',
      ...ways(
        `select {2} from event e where {1} and "eventDate"<='2026-04-15' order by guests desc ${TOP}`,
        EVENTS,
        ['title', 'guests']
      ),
      ...ways(
        `select {2} from invoice i join event e on e.id="eventId" where {1} order by "totalAmount" desc ${TOP}`,
        INVOICES,
        ['title', '"totalAmount"', '"netAmount"']
      )
    ],
    [
      'group',
      'number of events by type this year',
      ...ways(`select type, count(*) from event e where {2} and {1} group by 1`, EVENTS, [
        within('"eventDate"', '2026-01-01', '2027-01-01'),
        within('"eventDate"', '2026-01-01', '2026-04-16')
      ])
    ],
    [
      'group',
      'عدد الموظفين حسب الوظيفة',
      'select role, count(*) from employee where "leftOn" is null group by 1',
      'select role, count(*) from employee group by 1'
    ],
    [
      'group',
      'How much do we make from companies, charities and private clients?',
      ...ways(`select c.kind, sum({2}) from ${INVOICE} where {1} group by 1`, INVOICES, AMOUNT),
      ...ways(
        `select c.kind, sum(guests*"pricePerGuest") from event e join client c on c.id="clientId" where {1} group by 1`,
        EVENTS
      )
    ],
    [
      'month',
      'turnover per month in 2025',
      ...ways(
        `select to_char({3},'YYYY-MM'), sum({2}) from ${INVOICE} where ${within('{3}', '2025-01-01', '2026-01-01')} and {1} group by 1 order by 1`,
        INVOICES,
        AMOUNT,
        WHEN
      ),
      ...ways(
        `select to_char("eventDate",'YYYY-MM'), sum(guests*"pricePerGuest") from event e where ${within('"eventDate"', '2025-01-01', '2026-01-01')} and {1} group by 1 order by 1`,
        EVENTS
      )
    ],
    [
      'month',
      'عدد المناسبات في كل شهر من السنة الماضية',
      ...ways(
        `select to_char("eventDate",'YYYY-MM'), count(*) from event e where ${within('"eventDate"', '2025-01-01', '2026-01-01')} and {1} group by 1 order by 1`,
        EVENTS
      )
    ],
    [
      'list',
      'which invoices are overdue?',
      `select number from invoice where "dueOn"<'2026-04-15' and "paidOn" is null and status<>'void'`
    ],
    [
      'list',
      'show me our last 5 events',
      ...ways(
        `select title from event e where "eventDate"{2}'2026-04-15' and {1} order by "eventDate" desc limit 5`,
        EVENTS,
        ['<', '<=']
      )
    ],
    [
      'list',
      "who's working on friday",
      `select distinct "fullName" from shift join employee p on p.id="employeeId" where "startsAt"::date='2026-04-17'`
    ],
    [
      'list',
      'what vegetarian menus do we offer',
      'select name from menu where "isVegetarian" and "discontinuedOn" is null'
    ],
    ['detail', 'phone number of Kestrel Software', `select phone from client where name='Kestrel Software'`],
    [
      'detail',
      "What's on the Garden Feast menu?",
      `select d.name from dish d join menu m on m.id="menuId" where m.name='Garden Feast'`
    ],
    [
      'follow',
      ['how many events did we have in june 2025', 'and in july?'],
      ...ways(
        `select count(*) from event e where ${within('"eventDate"', '2025-07-01', '2025-08-01')} and {1}`,
        EVENTS
      )
    ],
    [
      'follow',
      ['total invoiced in 2025', 'and the year before?'],
      ...ways(
        `select sum({2}) from invoice i where ${within('"issuedOn"', '2024-01-01', '2025-01-01')} and {1}`,
        INVOICES,
        AMOUNT
      )
    ],
    [
      'hard',
      'how much did we spend on staff wages in the first quarter',
      `select sum(hours*"hourlyWage") from shift join employee p on p.id="employeeId" where ${within('"startsAt"', '2026-01-01', '2026-04-01')}`
    ],
    [
      'hard',
      'what percentage of bookings got cancelled last year?',
      ...ways(
        `select 100*avg((status='cancelled')::int) from event where ${within('{1}', '2025-01-01', '2026-01-01')}`,
        ['"eventDate"', '"bookedOn"']
      )
    ],
    [
      'hard',
      'how many days does it take clients to pay us on average',
      'select avg("paidOn"-"issuedOn") from invoice where "paidOn" is not null'
    ],
    [
      'hard',
      'which events in may have no staff yet',
      ...ways(
        `select title from event e where ${within('"eventDate"', '2026-05-01', '2026-06-01')} and {1} and not exists (select from shift where "eventId"=e.id)`,
        ["status<>'cancelled'", "status='confirmed'"]
      )
    ],
    ['unknown', 'how many clients found us through instagram'],
    ['unknown', 'how much did we pay our food suppliers in march?'],
    ['unknown', 'كم سيارة توصيل عندنا؟']
  ],
  garage: [
    [
      'count',
      'how many cars did we repair in march',
      ...ways(
        `select count({3}) from gjob where rec_st='A' and {2} between 20260301 and 20260331 and {1}`,
        JOBS,
        ['jb_in', 'jb_out'],
        ['*', 'distinct jb_reg']
      )
    ],
    ['count', 'how many customers do we have?', "select count(*) from gcust where rec_st='A'"],
    [
      'count',
      'كم سيارة عندنا في الورشة الآن؟',
      ...ways(
        `select count({2}) from gjob where rec_st='A' and {1}`,
        ['jb_st in (20,30)', 'jb_st=20'],
        ['*', 'distinct jb_reg']
      )
    ],
    [
      'count',
      'How many diesels are on our books?',
      "select count(*) from gveh where rec_st='A' and ve_fuel='D'"
    ],
    [
      'total',
      'كم كان دخلنا الشهر الماضي؟',
      ...ways(
        `select sum(jb_tot) from gjob where rec_st='A' and {2} between 20260301 and 20260331 and {1}`,
        JOBS,
        DAY
      )
    ],
    [
      'total',
      'how many hours has Liam Brody worked this year',
      ...ways(`select sum(jb_hrs) from gjob where rec_st='A' and jb_mecd='LBR' and {1}>=20260101`, [
        'jb_in',
        'jb_out'
      ])
    ],
    [
      'total',
      'how much do customers still owe us',
      "select sum(jb_tot) from gjob where rec_st='A' and jb_paid=0"
    ],
    [
      'total',
      'What are the parts we have in stock worth altogether?',
      ...ways(`select sum(pa_stk*{1}) from gpart where rec_st='A'`, ['pa_cost', 'pa_prc'])
    ],
    ['average', 'average bill', ...ways(`select avg(jb_tot) from gjob where rec_st='A' and {1}`, JOBS)],
    [
      'average',
      'how many hours does a service take on average',
      "select avg(jb_hrs) from gjob where rec_st='A' and jb_typ='SV'"
    ],
    [
      'best',
      "who's our best customer",
      ...ways(`select cu_nm from ${JOB} and {1} group by cu_no order by {2} desc ${TOP}`, JOBS, [
        'coalesce(sum(jb_tot),0)',
        'count(*)'
      ])
    ],
    [
      'best',
      'Which mechanic did the most jobs last year?',
      ...ways(
        `select {3} from gjob where rec_st='A' and {2} between 20250101 and 20251231 and {1} group by jb_mecd order by count(*) desc ${TOP}`,
        JOBS,
        ['jb_in', 'jb_out'],
        MECHANIC
      )
    ],
    [
      'best',
      'ما أكثر ماركة سيارات تأتي إلى الورشة؟',
      ...ways(`select ve_make from ${JOB} and {1} group by 1 order by {2} desc ${TOP}`, JOBS, [
        'count(*)',
        'count(distinct ve_reg)'
      ]),
      `select ve_make from gveh where rec_st='A' group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'best',
      'most expensive job we ever did',
      ...ways(`select {1} from gjob where rec_st='A' and jb_tot is not null order by jb_tot desc ${TOP}`, [
        'jb_no',
        'jb_tot'
      ])
    ],
    [
      'best',
      'what part do we use the most',
      ...ways(
        `select {2} from gjlin join gpart on pa_no=jl_pano join gjob j on jb_no=jl_job where j.rec_st='A' group by pa_no order by {1} desc ${TOP}`,
        ['sum(jl_qty)', 'count(*)'],
        ['pa_desc', 'pa_no']
      )
    ],
    [
      'group',
      'jobs by type this year',
      ...ways(`select {2}, count(*) from gjob where rec_st='A' and {3} and {1} group by jb_typ`, JOBS, TYPE, [
        'jb_in>=20260101',
        'jb_in between 20260101 and 20260415',
        'jb_out>=20260101'
      ])
    ],
    [
      'group',
      'how many customers in each town',
      "select cu_town, count(*) from gcust where rec_st='A' group by 1"
    ],
    [
      'group',
      'عدد السيارات حسب نوع الوقود',
      ...ways(`select {1}, count(*) from gveh where rec_st='A' group by ve_fuel`, [
        've_fuel',
        "(select co_txt from gcode where co_grp='FUEL' and co_val=ve_fuel)"
      ])
    ],
    [
      'month',
      'number of jobs per month in 2025',
      ...ways(
        `select to_char(to_date({2}::text,'YYYYMMDD'),'YYYY-MM'), count(*) from gjob where rec_st='A' and {2} between 20250101 and 20251231 and {1} group by 1 order by 1`,
        JOBS,
        ['jb_in', 'jb_out']
      )
    ],
    [
      'month',
      'What did we make on labour each month this year?',
      ...ways(
        `select to_char(to_date({2}::text,'YYYYMMDD'),'YYYY-MM'), sum(jb_lab) from gjob where rec_st='A' and {2}>=20260101 and {1} group by 1 order by 1`,
        JOBS,
        DAY
      )
    ],
    [
      'list',
      'ما القطع التي يجب أن نطلبها من جديد؟',
      ...ways(`select {2} from gpart where rec_st='A' and pa_stk{1}pa_min`, ['<', '<='], ['pa_desc', 'pa_no'])
    ],
    [
      'list',
      'which cars are waiting for parts',
      ...ways(`select {1} from gjob where rec_st='A' and jb_st=30`, ['jb_reg', 'jb_no'])
    ],
    [
      'list',
      'what were the last 4 jobs that came in',
      ...ways(
        `select {2} from gjob where rec_st='A' and jb_in<=20260415 and {1} order by {3} desc limit 4`,
        ['true', 'jb_st<>90'],
        ['jb_no', 'jb_reg'],
        ['jb_in', 'jb_no']
      )
    ],
    [
      'detail',
      'who owns AY65 DCH',
      "select cu_nm from gveh join gcust on cu_no=ve_cuno where ve_reg='AY65 DCH'"
    ],
    ['detail', 'ما رقم هاتف Hallam Tyres؟', "select su_tel from gsupp where su_nm='HALLAM TYRES'"],
    [
      'detail',
      'how many front brake pads do we have left?',
      "select pa_stk from gpart where pa_desc='BRAKE PADS FRONT'"
    ],
    [
      'follow',
      ['how many tyre jobs did we do in january', 'and in february?'],
      ...ways(
        `select count(*) from gjob where rec_st='A' and jb_typ='TY' and {2} between 20260201 and 20260228 and {1}`,
        JOBS,
        ['jb_in', 'jb_out']
      )
    ],
    [
      'follow',
      ['how much did we take in 2025', 'how much of that was parts?'],
      ...ways(
        `select sum(jb_prt) from gjob where rec_st='A' and {2} between 20250101 and 20251231 and {1}`,
        JOBS,
        DAY
      )
    ],
    [
      'hard',
      'how many days does a car stay with us on average',
      ...ways(
        `select avg(to_date(jb_out::text,'YYYYMMDD')-to_date(jb_in::text,'YYYYMMDD')+{1}) from gjob where rec_st='A' and jb_out>0`,
        ['0', '1']
      )
    ],
    [
      'hard',
      'how much profit did we make on parts last year',
      ...ways(
        `select sum(jl_qty*(jl_prc-pa_cost)) from gjlin join gpart on pa_no=jl_pano join gjob j on jb_no=jl_job where j.rec_st='A' and {2} between 20250101 and 20251231 and {1}`,
        JOBS,
        DAY
      )
    ],
    [
      'hard',
      'Did we earn more in the first quarter than in the same quarter last year?',
      ...ways(
        `select sum(jb_tot) filter (where {2} between 20260101 and 20260331), sum(jb_tot) filter (where {2} between 20250101 and 20250331) from gjob where rec_st='A' and {1}`,
        JOBS,
        DAY
      )
    ],
    [
      'hard',
      'how many customers came in more than 5 times last year',
      ...ways(
        `select count(*) from (select cu_no from ${JOB} and {2} between 20250101 and 20251231 and {1} group by 1 having count(*)>5) c`,
        JOBS,
        ['jb_in', 'jb_out']
      )
    ],
    ['unknown', 'how many cars did we sell last year'],
    ['unknown', 'how many days of holiday does June Tallis have left?'],
    ['unknown', 'كم ندفع إيجارًا للورشة في الشهر؟']
  ]
};
