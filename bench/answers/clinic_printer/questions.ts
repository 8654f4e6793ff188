import type { Question } from '../../answers.ts';

/** Today, for the one who asks. */
export const TODAY = '2026-11-18';
const TOP = 'fetch first 1 rows with ties';
/** The SQL with each part of the first list in place of its first `#`, each of the second in place of its second, and so on. */
const each = (sql: string, ...lists: string[][]): string[] =>
  lists.reduce(
    (texts, parts) => texts.flatMap((text) => parts.map((part) => text.replace('#', part))),
    [sql]
  );

/** Clinic: appointments with and without those that didn't take place. */
const HELD = [
  'true',
  "a.status<>'cancelled'",
  "a.status not in ('cancelled','no_show')",
  "a.status='completed'"
];
/** This year to its end, until tonight, until now. */
const YEAR = ['2027-01-01', '2026-11-19', '2026-11-18 10:00'].map(
  (end) => `start_time>='2026-01-01' and start_time<'${end}'`
);
const VALID = ['true', "i.status<>'void'", "i.status='paid'"];
const PATIENTS = ['true', 'archived_on is null'];

/** Printers: a deleted call is none; a cancelled one may count. */
const CALLS = ["scdel='N'", "scdel='N' and scstat<>'X'", "scdel='N' and scstat='C'"];
const BILLS = ['true', "instat<>'V'", "instat='P'"];
const MONTH = (column: string): string => `to_char(to_date(${column}::text,'YYYYMMDD'),'YYYY-MM')`;

export const QUESTIONS: Record<string, Question[]> = {
  clinic: [
    ['count', 'how many patients do we have', ...each('select count(*) from patients where #', PATIENTS)],
    [
      'count',
      'how many appointments today?',
      ...each(
        "select count(*) from appointments a where start_time::date='2026-11-18' and #",
        HELD.slice(0, 2)
      )
    ],
    [
      'best',
      'whats our most popular treatment',
      ...each(
        `select name from appointments a join treatments using (treatment_id) where # group by 1 order by count(*) desc ${TOP}`,
        HELD
      )
    ],
    [
      'total',
      'how much did we invoice in october',
      ...each(
        "select sum(amount) from invoices i where invoice_date>='2026-10-01' and invoice_date<'2026-11-01' and #",
        VALID.slice(0, 2)
      )
    ],
    [
      'count',
      'كم مريضاً جديداً سجّلنا هذا الشهر؟',
      "select count(*) from patients where registered_on>='2026-11-01' and registered_on<'2026-12-01'"
    ],
    [
      'list',
      'show me tomorrows appointments',
      ...each(
        "select # from appointments a join patients using (patient_id) where start_time::date='2026-11-19' and #",
        ['start_time', 'first_name, last_name', 'appointment_id'],
        HELD.slice(0, 2)
      )
    ],
    [
      'detail',
      'whats the phone number of Megan Grant',
      "select phone from patients where first_name='Megan' and last_name='Grant'"
    ],
    ['unknown', 'which patients are allergic to latex'],
    [
      'count',
      'how many no-shows did we have last month',
      "select count(*) from appointments where status='no_show' and start_time>='2026-10-01' and start_time<'2026-11-01'"
    ],
    [
      'group',
      'appointments per therapist last month',
      ...each(
        "select last_name, count(*) from appointments a join therapists using (therapist_id) where start_time>='2026-10-01' and start_time<'2026-11-01' and # group by 1",
        HELD
      )
    ],
    [
      'total',
      'كم بلغت إيراداتنا في الربع الثالث؟',
      ...each(
        "select sum(amount) from invoices i where invoice_date>='2026-07-01' and invoice_date<'2026-10-01' and #",
        VALID
      ),
      "select sum(amount) from invoices where paid_date>='2026-07-01' and paid_date<'2026-10-01'"
    ],
    [
      'group',
      'patients by city',
      ...each('select city, count(*) from patients where # group by 1', PATIENTS)
    ],
    [
      'month',
      'how many appointments did we have each month this year',
      ...each(
        "select to_char(start_time,'YYYY-MM'), count(*) from appointments a where # and # group by 1 order by 1",
        YEAR,
        HELD
      )
    ],
    [
      'follow',
      ['how many appointments did we have in september', 'and in october?'],
      ...each(
        "select count(*) from appointments a where start_time>='2026-10-01' and start_time<'2026-11-01' and #",
        HELD
      )
    ],
    [
      'average',
      'average invoice amount this year',
      ...each("select avg(amount) from invoices i where invoice_date>='2026-01-01' and #", VALID)
    ],
    ['total', 'how much money are we still owed', "select sum(amount) from invoices where status='open'"],
    [
      'best',
      'من هو المريض الذي تغيّب عن مواعيده أكثر من غيره؟',
      `select first_name, last_name from appointments join patients using (patient_id) where status='no_show' group by 1,2 order by count(*) desc ${TOP}`
    ],
    [
      'list',
      'which invoices are overdue',
      ...each("select invoice_number from invoices where status='open' and due_date#'2026-11-18'", [
        '<',
        '<='
      ])
    ],
    [
      'hard',
      'what percentage of appointments were no-shows this year',
      ...each(
        "select 100.0*count(*) filter (where status='no_show')/count(*) from appointments a where # and #",
        YEAR,
        ['true', "status<>'cancelled'", "status in ('completed','no_show')"]
      )
    ],
    [
      'list',
      'the last 5 patients who registered',
      'select first_name, last_name from patients order by registered_on desc limit 5'
    ],
    [
      'group',
      'كم عدد المرضى لدى كل شركة تأمين؟',
      ...each(
        'select name, count(*) from patients join insurers using (insurer_id) where # group by 1',
        PATIENTS
      )
    ],
    ['unknown', 'how much do we pay Sofia Brandt per month'],
    [
      'best',
      'which therapist has seen the most patients this year',
      ...each(
        `select last_name from appointments a join therapists using (therapist_id) where # and # group by 1 order by count(#) desc ${TOP}`,
        YEAR,
        HELD,
        ['*', 'distinct patient_id']
      )
    ],
    [
      'detail',
      'how long does a lymph drainage session take',
      "select duration_minutes from treatments where name='Lymph drainage'"
    ],
    [
      'average',
      'how old are our patients on average',
      ...each(
        'select avg(#) from patients where #',
        [
          "extract(year from age(date '2026-11-18',birth_date))",
          "(date '2026-11-18'-birth_date)/365.25",
          '2026-extract(year from birth_date)'
        ],
        PATIENTS
      )
    ],
    [
      'month',
      'monthly revenue 2025',
      ...each(
        "select to_char(invoice_date,'YYYY-MM'), sum(amount) from invoices i where extract(year from invoice_date)=2025 and # group by 1 order by 1",
        VALID
      ),
      "select to_char(paid_date,'YYYY-MM'), sum(amount) from invoices where extract(year from paid_date)=2025 group by 1 order by 1"
    ],
    [
      'follow',
      ['كم فاتورة أصدرنا في أغسطس؟', 'وفي سبتمبر؟'],
      ...each(
        "select count(*) from invoices i where invoice_date>='2026-09-01' and invoice_date<'2026-10-01' and #",
        VALID.slice(0, 2)
      )
    ],
    [
      'hard',
      'how many patients havent been here for 6 months',
      ...each(
        "select count(*) from patients p where # and # not exists (select from appointments a where a.patient_id=p.patient_id and start_time>='2026-05-18' and #)",
        PATIENTS,
        ['', 'exists (select from appointments a where a.patient_id=p.patient_id) and'],
        ['true', "start_time<'2026-11-19'", "a.status='completed'"]
      )
    ],
    [
      'list',
      'what treatments do we offer and what do they cost',
      ...each('select name, price from treatments where #', ['is_active', 'true'])
    ],
    [
      'detail',
      'متى الموعد القادم للمريضة Julia Zidan؟',
      ...each(
        "select min(start_time)# from appointments join patients using (patient_id) where first_name='Julia' and last_name='Zidan' and status='scheduled' and start_time>'2026-11-18 10:00'",
        ['', '::date']
      )
    ],
    [
      'group',
      'how much have we billed for each kind of treatment this year',
      ...each(
        "select #, sum(i.amount) from invoices i join appointments using (appointment_id) join treatments t using (treatment_id) where invoice_date>='2026-01-01' and # group by 1",
        ['t.category', 't.name'],
        VALID.slice(0, 2)
      )
    ],
    ['unknown', 'how many patients were referred to us by their family doctor'],
    [
      'hard',
      'how many days does each insurer take to pay us',
      'select name, avg(paid_date-invoice_date) from invoices join insurers using (insurer_id) where paid_date is not null group by 1'
    ],
    [
      'follow',
      ['which therapist had the most cancellations this year', 'and last year?'],
      `select last_name from appointments join therapists using (therapist_id) where status='cancelled' and extract(year from start_time)=2025 group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'hard',
      'ما نسبة إيرادات هذا العام التي جاءت من شركات التأمين؟',
      ...each(
        'select 100.0*sum(amount) filter (where insurer_id is not null)/sum(amount) from invoices i where # and #',
        ["invoice_date>='2026-01-01'", "paid_date>='2026-01-01'"],
        VALID
      )
    ]
  ],
  printer: [
    [
      'count',
      'how many customers do we have',
      "select count(*) from cusmst where cudel='N'",
      "select count(distinct lscust) from lsecon where lsstat='A'"
    ],
    [
      'count',
      'how many service calls did we get last month',
      ...each(
        'select count(*) from svccal where scdate between 20261001 and 20261031 and #',
        CALLS.slice(0, 2)
      )
    ],
    [
      'best',
      'what is the most common problem on service calls',
      ...each(
        `select ctdesc from svccal join codtbl on ctfld='SCPROB' and ctcode=scprob where # group by 1 order by count(*) desc ${TOP}`,
        CALLS
      )
    ],
    ['detail', 'phone number of Corbett Dental', "select cuphon from cusmst where cuname='Corbett Dental'"],
    ['count', 'كم مدرسة لدينا بين العملاء؟', "select count(*) from cusmst where cutype='S' and cudel='N'"],
    [
      'total',
      'how much did we invoice in october',
      ...each(
        'select sum(inamt) from invhdr where indate between 20261001 and 20261031 and #',
        BILLS.slice(0, 2)
      )
    ],
    [
      'list',
      'which service calls are still open',
      ...each("select # from svccal join cusmst on cuno=sccust where scstat='O' and scdel='N'", [
        'scno',
        'scser',
        'cuname'
      ])
    ],
    ['unknown', 'how many toner cartridges do we have in stock'],
    ['group', 'customers per town', "select cutown, count(*) from cusmst where cudel='N' group by 1"],
    [
      'month',
      'service calls per month this year',
      ...each(
        `select ${MONTH('scdate')}, count(*) from svccal where scdate>=20260101 and # group by 1 order by 1`,
        CALLS
      )
    ],
    [
      'count',
      'how many machines are leased out right now',
      "select count(*) from eqpmst where eqstat='L' and eqdel='N'",
      "select count(*) from lsecon where lsstat='A'",
      'select count(*) from lsecon where lsbeg<=20261118 and lsend>=20261118'
    ],
    [
      'best',
      'who did the most service calls this year',
      ...each(
        `select tcname from svccal join tecmst on tccode=sctech where scdate>=20260101 and # group by 1 order by count(*) desc ${TOP}`,
        CALLS
      )
    ],
    [
      'total',
      'كم أنفقنا على قطع الغيار هذا العام؟',
      ...each("select sum(scpart) from svccal where #>=20260101 and scdel='N'", ['scdate', 'scdone'])
    ],
    [
      'average',
      'how long does a service call take on average',
      ...each("select avg(#) from svccal where scdel='N' and scstat='C'", [
        'scmins',
        'scmins/60.0',
        "to_date(scdone::text,'YYYYMMDD')-to_date(scdate::text,'YYYYMMDD')"
      ])
    ],
    [
      'follow',
      ['how many service calls in march', 'and in april?'],
      ...each('select count(*) from svccal where scdate between 20260401 and 20260430 and #', CALLS)
    ],
    [
      'group',
      'how many leased machines of each model',
      "select mdname, count(*) from eqpmst join mdlmst on mdcode=eqmdl where eqstat='L' and eqdel='N' group by 1",
      'select mdname, count(*) from lsecon join eqpmst on eqser=lsser join mdlmst on mdcode=eqmdl where lsbeg<=20261118 and lsend>=20261118 group by 1'
    ],
    [
      'best',
      'من هو أكبر عميل لدينا هذا العام؟',
      ...each(
        `select cuname from invhdr join cusmst on cuno=incust where indate>=20260101 and # group by 1 order by sum(inamt) desc ${TOP}`,
        BILLS
      ),
      `select cuname from lsecon join cusmst on cuno=lscust where lsstat='A' group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'list',
      'leases that run out next month',
      ...each('select # from lsecon join cusmst on cuno=lscust where lsend between 20261201 and 20261231', [
        'lsno',
        'lsser',
        'cuname'
      ])
    ],
    ['unknown', 'how many km did the technicians drive last month'],
    [
      'total',
      'how many pages were printed in september',
      ...each('select # from mtrrdg where mrdate between 20260901 and 20260930', [
        'sum(mrblk+mrcol)',
        'sum(mrblk), sum(mrcol)'
      ])
    ],
    [
      'group',
      'service calls by type of problem this year',
      ...each(
        "select ctdesc, count(*) from svccal join codtbl on ctfld='SCPROB' and ctcode=scprob where scdate>=20260101 and # group by 1",
        CALLS
      )
    ],
    [
      'detail',
      'who is our contact at Hartley Accounting',
      "select cucntc from cusmst where cuname='Hartley Accounting'"
    ],
    [
      'average',
      'average monthly rent of our leases',
      ...each('select avg(lsrent) from lsecon where #', ['true', "lsstat='A'"])
    ],
    [
      'group',
      'عدد الآلات حسب الحالة',
      "select ctdesc, count(*) from eqpmst join codtbl on ctfld='EQSTAT' and ctcode=eqstat where eqdel='N' group by 1"
    ],
    [
      'hard',
      'what percentage of service calls this year did we finish the same day',
      ...each(
        'select 100.0*count(*) filter (where scdone=scdate)/count(*) from svccal where scdate>=20260101 and #',
        CALLS
      )
    ],
    [
      'best',
      'which machine had the most service calls',
      ...each(
        `select # from svccal join eqpmst on eqser=scser join mdlmst on mdcode=eqmdl where # group by 1 order by count(*) desc ${TOP}`,
        ['scser', 'mdname'],
        CALLS.slice(0, 2)
      )
    ],
    [
      'list',
      'unpaid invoices that are past due',
      ...each("select inno from invhdr where instat='U' and indue#20261118", ['<', '<='])
    ],
    [
      'month',
      'colour pages per month this year',
      `select ${MONTH('mrdate')}, sum(mrcol) from mtrrdg where mrdate>=20260101 group by 1 order by 1`
    ],
    [
      'hard',
      'how many of our customers had no service call this year',
      ...each(
        "select count(*) from cusmst where cudel='N' and # and not exists (select from svccal where sccust=cuno and scdate>=20260101 and #)",
        ['true', "exists (select from lsecon where lscust=cuno and lsstat='A')"],
        CALLS
      )
    ],
    ['detail', 'كم الإيجار الشهري لطراز Kestra 220؟', "select mdrent from mdlmst where mdname='Kestra 220'"],
    [
      'list',
      'show me the 5 newest leases',
      ...each('select # from lsecon order by lsbeg desc limit 5', ['lsno', 'lsser'])
    ],
    [
      'follow',
      ['total invoiced in 2025', 'and 2026?'],
      ...each(
        'select sum(inamt) from invhdr where indate between 20260101 and 20261231 and #',
        BILLS.slice(0, 2)
      )
    ],
    [
      'hard',
      'which model needs the most service calls per machine',
      ...each(
        `select mdname from mdlmst join eqpmst on eqmdl=mdcode left join svccal on scser=eqser and # where # group by 1 order by count(scno)*1.0/count(distinct eqser) desc ${TOP}`,
        [...CALLS, "scdel='N' and scdate>=20260101", "scdel='N' and scstat<>'X' and scdate>=20260101"],
        ['true', "eqdel='N'", "eqstat='L'"]
      )
    ],
    ['unknown', 'متى تنتهي كفالة الآلة SN48274؟'],
    [
      'hard',
      'كم صفحة ملونة تطبع الآلة الملونة الواحدة في الشهر في المتوسط؟',
      "select avg(mrcol) from mtrrdg join eqpmst on eqser=mrser join mdlmst on mdcode=eqmdl where mdcolr='Y'",
      "select avg(mrcol) from mtrrdg join eqpmst on eqser=mrser join mdlmst on mdcode=eqmdl where mdcolr='Y' and eqstat='L'",
      "select avg(a) from (select avg(mrcol) a from mtrrdg join eqpmst on eqser=mrser join mdlmst on mdcode=eqmdl where mdcolr='Y' group by mrser) x"
    ]
  ]
};
