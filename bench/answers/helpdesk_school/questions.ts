import type { Question } from '../../answers.ts';

/** Today, for the one who asks. */
export const TODAY = '2026-02-25';
const TOP = 'fetch first 1 rows with ties';

// Helpdesk
const opened = (from: string, to: string) => `opened_at>='${from}' and opened_at<'${to}'`;
const resolved = (from: string, to: string) => `resolved_at>='${from}' and resolved_at<'${to}'`;
const issued = (from: string, to: string) => `issue_date>='${from}' and issue_date<'${to}'`;
const KEPT = "status<>'cancelled'";
const VALID = "status<>'void'";
const UNSOLVED = "status in ('open','in_progress','on_hold')";
const BY_TECHNICIAN = 'from tickets t join technicians e on e.id=t.technician_id';
const BY_CLIENT = 'from invoices i join clients c on c.id=i.client_id';

// School; its year began in September 2025
const MARKS = 'from sch_mrk m join sch_sub s using (sb_cd) where m.del_ind=0';
const ABSENCES = 'from sch_abs a join sch_pup p using (pu_no) where a.del_ind=0';
const PRESENT = 'del_ind=0 and pu_lvdt=0';
const FEES = 'from sch_fee where del_ind=0';

export const QUESTIONS: Record<string, Question[]> = {
  helpdesk: [
    [
      'count',
      'how many tickets came in last month',
      `select count(*) from tickets where ${opened('2026-01-01', '2026-02-01')}`,
      `select count(*) from tickets where ${opened('2026-01-01', '2026-02-01')} and ${KEPT}`
    ],
    [
      'count',
      'How many tickets are still open?',
      `select count(*) from tickets where ${UNSOLVED}`,
      "select count(*) from tickets where status='open'"
    ],
    [
      'count',
      'how many active clients do we have',
      'select count(*) from clients where is_active',
      "select count(distinct client_id) from contracts where '2026-02-25' between start_date and end_date"
    ],
    [
      'count',
      'كم عدد أجهزة اللابتوب المسجلة عندنا؟',
      "select count(*) from devices where device_type='laptop'",
      "select count(*) from devices where device_type='laptop' and status<>'retired'",
      "select count(*) from devices where device_type='laptop' and status='in_use'"
    ],
    [
      'total',
      'what did we invoice in total in 2025',
      `select sum(total_amount) from invoices where ${issued('2025-01-01', '2026-01-01')} and ${VALID}`,
      `select sum(total_amount) from invoices where ${issued('2025-01-01', '2026-01-01')}`
    ],
    [
      'total',
      'how much money do clients still owe us',
      "select sum(total_amount) from invoices where status='sent'",
      "select sum(total_amount) from invoices where status='sent' and due_date<'2026-02-25'"
    ],
    [
      'total',
      'كم ساعة عمل سجّل الفنيون الشهر الماضي؟',
      "select sum(minutes)/60.0 from time_entries where work_date between '2026-01-01' and '2026-01-31'",
      "select sum(minutes) from time_entries where work_date between '2026-01-01' and '2026-01-31'",
      "select sum(minutes)/60, sum(minutes)%60 from time_entries where work_date between '2026-01-01' and '2026-01-31'"
    ],
    [
      'average',
      'average satisfaction rating in q4 2025',
      `select avg(satisfaction_rating) from tickets where ${opened('2025-10-01', '2026-01-01')}`,
      `select avg(satisfaction_rating) from tickets where ${resolved('2025-10-01', '2026-01-01')}`
    ],
    [
      'average',
      'whats the average monthly fee of our contracts',
      'select avg(monthly_fee) from contracts',
      "select avg(monthly_fee) from contracts where '2026-02-25' between start_date and end_date",
      "select avg(monthly_fee) from contracts where end_date>='2026-02-25'"
    ],
    [
      'best',
      'who solved the most tickets in january?',
      `select first_name, last_name ${BY_TECHNICIAN} where ${resolved('2026-01-01', '2026-02-01')} group by e.id order by count(*) desc ${TOP}`,
      `select first_name, last_name ${BY_TECHNICIAN} where ${opened('2026-01-01', '2026-02-01')} and status in ('resolved','closed') group by e.id order by count(*) desc ${TOP}`
    ],
    [
      'best',
      'which client sends us the most tickets',
      `select company_name from tickets t join clients c on c.id=client_id group by c.id order by count(*) desc ${TOP}`,
      `select company_name from tickets t join clients c on c.id=client_id where ${KEPT} group by c.id order by count(*) desc ${TOP}`
    ],
    [
      'best',
      'ما أكثر فئة تصلنا عنها تذاكر؟',
      `select name from tickets t join ticket_categories c on c.id=category_id group by c.id order by count(*) desc ${TOP}`,
      `select name from tickets t join ticket_categories c on c.id=category_id where ${KEPT} group by c.id order by count(*) desc ${TOP}`
    ],
    [
      'best',
      'our biggest client by revenue in 2025',
      `select company_name ${BY_CLIENT} where ${issued('2025-01-01', '2026-01-01')} and ${VALID} group by c.id order by sum(total_amount) desc ${TOP}`,
      `select company_name ${BY_CLIENT} where ${issued('2025-01-01', '2026-01-01')} group by c.id order by sum(total_amount) desc ${TOP}`,
      `select company_name ${BY_CLIENT} where ${issued('2025-01-01', '2026-01-01')} and status='paid' group by c.id order by sum(total_amount) desc ${TOP}`,
      `select company_name ${BY_CLIENT} where paid_at between '2025-01-01' and '2025-12-31' group by c.id order by sum(total_amount) desc ${TOP}`
    ],
    [
      'group',
      'tickets by priority',
      'select priority, count(*) from tickets group by 1',
      `select priority, count(*) from tickets where ${KEPT} group by 1`,
      `select priority, count(*) from tickets where ${UNSOLVED} group by 1`
    ],
    [
      'group',
      'how many devices do we look after of each type',
      'select device_type, count(*) from devices group by 1',
      "select device_type, count(*) from devices where status<>'retired' group by 1",
      "select device_type, count(*) from devices where status='in_use' group by 1"
    ],
    [
      'group',
      'عدد العملاء في كل مدينة',
      'select city, count(*) from clients group by 1',
      'select city, count(*) from clients where is_active group by 1'
    ],
    [
      'group',
      'time logged per technician this month',
      "select first_name, last_name, sum(minutes) from time_entries join technicians e on e.id=technician_id where work_date>='2026-02-01' group by e.id",
      "select first_name, last_name, sum(minutes)/60.0 from time_entries join technicians e on e.id=technician_id where work_date>='2026-02-01' group by e.id"
    ],
    [
      'month',
      'tickets per month in 2025',
      `select to_char(opened_at,'YYYY-MM'), count(*) from tickets where ${opened('2025-01-01', '2026-01-01')} group by 1 order by 1`,
      `select to_char(opened_at,'YYYY-MM'), count(*) from tickets where ${opened('2025-01-01', '2026-01-01')} and ${KEPT} group by 1 order by 1`
    ],
    [
      'month',
      'show me what we billed each month last year',
      `select to_char(issue_date,'YYYY-MM'), sum(total_amount) from invoices where ${issued('2025-01-01', '2026-01-01')} and ${VALID} group by 1 order by 1`,
      `select to_char(issue_date,'YYYY-MM'), sum(total_amount) from invoices where ${issued('2025-01-01', '2026-01-01')} group by 1 order by 1`
    ],
    [
      'list',
      'show me the last 5 tickets',
      'select ticket_number from tickets order by opened_at desc limit 5',
      'select subject, opened_at from tickets order by opened_at desc limit 5',
      `select ticket_number from tickets where ${KEPT} order by opened_at desc limit 5`
    ],
    [
      'list',
      'which contracts run out next month?',
      "select company_name from contracts k join clients c on c.id=client_id where end_date between '2026-03-01' and '2026-03-31'",
      "select id, end_date from contracts where end_date between '2026-03-01' and '2026-03-31'"
    ],
    [
      'list',
      'open tickets with high priority',
      `select ticket_number from tickets where priority='high' and ${UNSOLVED}`,
      "select ticket_number from tickets where priority='high' and status='open'",
      `select ticket_number from tickets where priority in ('high','urgent') and ${UNSOLVED}`,
      `select subject, opened_at from tickets where priority='high' and ${UNSOLVED}`,
      "select subject, opened_at from tickets where priority='high' and status='open'"
    ],
    [
      'list',
      'اعرض الفواتير المتأخرة عن السداد',
      "select invoice_number from invoices where status='sent' and due_date<'2026-02-25'",
      "select company_name, total_amount from invoices i join clients c on c.id=client_id where status='sent' and due_date<'2026-02-25'"
    ],
    [
      'detail',
      'whats the phone number of Brightwell Dental',
      "select phone from clients where company_name='Brightwell Dental'"
    ],
    [
      'detail',
      'who is working on HD-11286?',
      `select first_name, last_name ${BY_TECHNICIAN} where ticket_number='HD-11286'`
    ],
    [
      'detail',
      'until when is the device SN808210 under warranty',
      "select warranty_until from devices where serial_number='SN808210'"
    ],
    [
      'follow',
      ['how many tickets did we get in november', 'and in december?'],
      `select count(*) from tickets where ${opened('2025-12-01', '2026-01-01')}`,
      `select count(*) from tickets where ${opened('2025-12-01', '2026-01-01')} and ${KEPT}`
    ],
    [
      'follow',
      ['how many network tickets were there in 2025', 'and printing?'],
      `select count(*) from tickets where category_id=2 and ${opened('2025-01-01', '2026-01-01')}`,
      `select count(*) from tickets where category_id=2 and ${opened('2025-01-01', '2026-01-01')} and ${KEPT}`
    ],
    [
      'hard',
      'how long does it take us on average to solve an urgent ticket',
      "select avg(extract(epoch from resolved_at-opened_at))/3600 from tickets where priority='urgent'",
      "select avg(extract(epoch from resolved_at-opened_at))/60 from tickets where priority='urgent'",
      "select avg(extract(epoch from resolved_at-opened_at))/86400 from tickets where priority='urgent'",
      "select to_char(avg(resolved_at-opened_at),'FMHH24:MI') from tickets where priority='urgent'"
    ],
    [
      'hard',
      'which clients havent sent us any ticket this month',
      "select company_name from clients c where is_active and not exists (select from tickets t where t.client_id=c.id and opened_at>='2026-02-01')",
      "select company_name from clients c where not exists (select from tickets t where t.client_id=c.id and opened_at>='2026-02-01')",
      `select company_name from clients c where is_active and not exists (select from tickets t where t.client_id=c.id and opened_at>='2026-02-01' and ${KEPT})`,
      `select company_name from clients c where not exists (select from tickets t where t.client_id=c.id and opened_at>='2026-02-01' and ${KEPT})`
    ],
    [
      'hard',
      'ما نسبة التذاكر التي حُلّت خلال 24 ساعة في 2025؟',
      ...[
        opened('2025-01-01', '2026-01-01'),
        `${opened('2025-01-01', '2026-01-01')} and ${KEPT}`,
        `${opened('2025-01-01', '2026-01-01')} and resolved_at is not null`,
        resolved('2025-01-01', '2026-01-01')
      ].map(
        (which) =>
          `select 100.0*count(*) filter (where resolved_at-opened_at<=interval '24 hours')/count(*) from tickets where ${which}`
      )
    ],
    [
      'hard',
      'did we get more tickets this january than last january?',
      `select count(*) filter (where ${opened('2026-01-01', '2026-02-01')}), count(*) filter (where ${opened('2025-01-01', '2025-02-01')}) from tickets`,
      `select count(*) filter (where ${opened('2026-01-01', '2026-02-01')}), count(*) filter (where ${opened('2025-01-01', '2025-02-01')}) from tickets where ${KEPT}`
    ],
    ['unknown', 'how much did the laptops we bought in 2024 cost'],
    ['unknown', 'what was our profit on the Premium contracts last year?'],
    ['unknown', 'كم يوم إجازة بقي لسمير خليل هذه السنة؟']
  ],
  school: [
    ['count', 'how many pupils do we have', `select count(*) from sch_pup where ${PRESENT}`],
    [
      'count',
      'how many girls are in year 9?',
      `select count(*) from sch_pup join sch_cls c using (cl_cd) where cl_yr=9 and pu_sex='F' and sch_pup.del_ind=0 and pu_lvdt=0`
    ],
    [
      'count',
      'number of absences in january',
      'select count(*) from sch_abs where del_ind=0 and ab_dt between 20260101 and 20260131',
      'select sum(ab_less) from sch_abs where del_ind=0 and ab_dt between 20260101 and 20260131'
    ],
    [
      'count',
      'كم طالباً غائب اليوم؟',
      'select count(distinct pu_no) from sch_abs where del_ind=0 and ab_dt=20260225',
      "select count(distinct pu_no) from sch_abs where del_ind=0 and ab_dt=20260225 and ab_rsn<>'S'"
    ],
    [
      'total',
      'how much in fees was paid in september',
      `select sum(fe_amt) ${FEES} and fe_pddt between 20250901 and 20250930`
    ],
    [
      'total',
      'total of unpaid fees',
      `select sum(fe_amt) ${FEES} and fe_st='O'`,
      `select sum(fe_amt) ${FEES} and fe_st='O' and fe_duedt<20260225`
    ],
    [
      'total',
      'كم مجموع رسوم الباص هذه السنة؟',
      ...[20260101, 20250901].flatMap((from) =>
        ['', " and fe_st<>'W'", " and fe_st='P'"].map(
          (which) => `select sum(fe_amt) ${FEES} and fe_typ='BU' and fe_dt>=${from}${which}`
        )
      )
    ],
    [
      'average',
      'average mark in maths',
      `select avg(mk_pct) ${MARKS} and sb_cd='MA'`,
      `select avg(mk_pct) ${MARKS} and sb_cd='MA' and mk_dt>=20250901`
    ],
    [
      'average',
      'what was the average mark in 10B in january',
      "select avg(mk_pct) from sch_mrk m join sch_pup p using (pu_no) where m.del_ind=0 and cl_cd='10B' and mk_dt between 20260101 and 20260131",
      "select avg(mk_pct) from sch_mrk m join sch_pup p using (pu_no) where m.del_ind=0 and pu_lvdt=0 and cl_cd='10B' and mk_dt between 20260101 and 20260131"
    ],
    [
      'best',
      'which class has the most absences this school year',
      ...['count(*)', 'sum(ab_less)'].flatMap((much) =>
        ['', ' and pu_lvdt=0'].map(
          (which) =>
            `select cl_cd ${ABSENCES} and ab_dt>=20250901${which} group by 1 order by ${much} desc ${TOP}`
        )
      )
    ],
    [
      'best',
      'in which subject are the marks worst?',
      `select sb_nm ${MARKS} group by 1 order by avg(mk_pct) ${TOP}`,
      `select sb_nm ${MARKS} and mk_dt>=20250901 group by 1 order by avg(mk_pct) ${TOP}`
    ],
    [
      'best',
      'من أقدم مدرّس ما زال يعمل عندنا؟',
      `select tc_nm from sch_tch where del_ind=0 and tc_lvdt=0 order by tc_entdt ${TOP}`
    ],
    [
      'best',
      'who missed the most lessons since september',
      `select pu_fnm, pu_snm ${ABSENCES} and ab_dt>=20250901 group by pu_no,1,2 order by sum(ab_less) desc ${TOP}`,
      `select pu_fnm, pu_snm ${ABSENCES} and ab_dt>=20250901 group by pu_no,1,2 order by count(*) desc ${TOP}`
    ],
    ['group', 'pupils per class', `select cl_cd, count(*) from sch_pup where ${PRESENT} group by 1`],
    [
      'group',
      'absences by reason this school year',
      "select cod_txt, count(*) from sch_abs join sch_cod on cod_tp='ABSRSN' and cod_val=ab_rsn where del_ind=0 and ab_dt>=20250901 group by 1",
      "select cod_txt, sum(ab_less) from sch_abs join sch_cod on cod_tp='ABSRSN' and cod_val=ab_rsn where del_ind=0 and ab_dt>=20250901 group by 1"
    ],
    [
      'group',
      'average mark for each subject',
      `select sb_nm, avg(mk_pct) ${MARKS} group by 1`,
      `select sb_nm, avg(mk_pct) ${MARKS} and mk_dt>=20250901 group by 1`
    ],
    ['group', 'كم طالب من كل بلدة؟', `select pu_town, count(*) from sch_pup where ${PRESENT} group by 1`],
    [
      'month',
      'absences per month since september',
      "select to_char(to_date(ab_dt::text,'YYYYMMDD'),'YYYY-MM'), count(*) from sch_abs where del_ind=0 and ab_dt>=20250901 group by 1 order by 1",
      "select to_char(to_date(ab_dt::text,'YYYYMMDD'),'YYYY-MM'), sum(ab_less) from sch_abs where del_ind=0 and ab_dt>=20250901 group by 1 order by 1"
    ],
    [
      'month',
      'fees we received by month in 2025',
      `select to_char(to_date(fe_pddt::text,'YYYYMMDD'),'YYYY-MM'), sum(fe_amt) ${FEES} and fe_pddt between 20250101 and 20251231 group by 1 order by 1`
    ],
    ['list', 'who was absent yesterday', `select pu_fnm, pu_snm ${ABSENCES} and ab_dt=20260224`],
    ['list', 'list the pupils of 12A', `select pu_fnm, pu_snm from sch_pup where ${PRESENT} and cl_cd='12A'`],
    [
      'list',
      "who hasn't paid for the school trip yet?",
      "select pu_fnm, pu_snm from sch_fee f join sch_pup p using (pu_no) where f.del_ind=0 and fe_typ='TR' and fe_st='O'",
      "select pu_fnm, pu_snm from sch_fee f join sch_pup p using (pu_no) where f.del_ind=0 and fe_typ='TR' and fe_st='O' and fe_dt>=20260101"
    ],
    [
      'list',
      'من هم مدرّسو الرياضيات؟',
      "select tc_nm from sch_tch where del_ind=0 and tc_lvdt=0 and sb_cd='MA'"
    ],
    [
      'detail',
      'who is the form teacher of 9B',
      "select tc_nm from sch_cls c join sch_tch t using (tc_cd) where cl_cd='9B'"
    ],
    [
      'detail',
      'phone number for Nora Kowalski please',
      "select pu_tel from sch_pup where pu_fnm='Nora' and pu_snm='Kowalski'"
    ],
    [
      'detail',
      'when was Ellen Farouk born?',
      "select to_date(pu_dob::text,'YYYYMMDD') from sch_pup where pu_fnm='Ellen' and pu_snm='Farouk'",
      "select pu_dob from sch_pup where pu_fnm='Ellen' and pu_snm='Farouk'"
    ],
    [
      'follow',
      ['how many unexcused absences were there in december', 'and in january?'],
      "select count(*) from sch_abs where del_ind=0 and ab_exc='N' and ab_dt between 20260101 and 20260131",
      "select sum(ab_less) from sch_abs where del_ind=0 and ab_exc='N' and ab_dt between 20260101 and 20260131"
    ],
    [
      'follow',
      ['average mark in english', 'and in chemistry?'],
      `select avg(mk_pct) ${MARKS} and sb_cd='CH'`,
      `select avg(mk_pct) ${MARKS} and sb_cd='CH' and mk_dt>=20250901`
    ],
    [
      'hard',
      'which pupils have been absent more than 5 times this school year',
      `select pu_fnm, pu_snm ${ABSENCES} and ab_dt>=20250901 group by pu_no,1,2 having count(*)>5`
    ],
    [
      'hard',
      'what percentage of the absences since september were unexcused',
      "select 100.0*count(*) filter (where ab_exc='N')/count(*) from sch_abs where del_ind=0 and ab_dt>=20250901",
      "select 100.0*sum(ab_less) filter (where ab_exc='N')/sum(ab_less) from sch_abs where del_ind=0 and ab_dt>=20250901"
    ],
    [
      'hard',
      'which class is best at maths this school year?',
      `select cl_cd from sch_mrk m join sch_pup p using (pu_no) where m.del_ind=0 and sb_cd='MA' and mk_dt>=20250901 group by 1 order by avg(mk_pct) desc ${TOP}`,
      `select cl_cd from sch_mrk m join sch_pup p using (pu_no) where m.del_ind=0 and pu_lvdt=0 and sb_cd='MA' and mk_dt>=20250901 group by 1 order by avg(mk_pct) desc ${TOP}`
    ],
    [
      'hard',
      'كم طالباً تأخر عن دفع الرسوم بعد موعد الاستحقاق؟',
      `select count(distinct pu_no) ${FEES} and fe_st='O' and fe_duedt<20260225`,
      "select count(distinct pu_no) from sch_fee f join sch_pup p using (pu_no) where f.del_ind=0 and pu_lvdt=0 and fe_st='O' and fe_duedt<20260225",
      `select count(distinct pu_no) ${FEES} and (fe_st='O' and fe_duedt<20260225 or fe_pddt>fe_duedt)`
    ],
    ['unknown', 'which teachers are off sick today'],
    ['unknown', 'how much did we pay in salaries in january?'],
    ['unknown', 'متى حصة الرياضيات للصف 8B يوم الاثنين؟']
  ]
};
