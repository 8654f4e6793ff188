import type { Question } from '../../answers.ts';

/** Today, for the one who asks. */
export const TODAY = '2026-03-25';
const TOP = 'fetch first 1 rows with ties';

/** The SQL with each choice of what stands at {X}, for every X. */
function each(sql: string, choices: Record<string, string[]>): string[] {
  let all = [sql];
  for (const [name, values] of Object.entries(choices))
    all = all.flatMap((text) => values.map((value) => text.replaceAll(`{${name}}`, value)));
  return [...new Set(all)];
}

// Hire of tents: orders with the cancelled ones, without, without quotes too, or only what went out.
const S = [
  '',
  "and status<>'cancelled'",
  "and status not in ('cancelled','quote')",
  "and status in ('delivered','returned')",
  "and status='returned'"
];
const D = ['event_date', 'created_at', 'delivery_date'];
const LINES =
  'from order_items l join orders o on o.id=l.order_id join items i on i.id=l.item_id join categories c on c.id=i.category_id';
const Y25 = "{D}>='2025-01-01' and {D}<'2026-01-01'";
const MONTH = ['YYYY-MM', 'FMMonth'];

// Coworking: those who haven't left, or not yet.
const HERE = ['"leftAt" is null', '("leftAt" is null or "leftAt">\'2026-03-25\')'];
const MEMBERS = [...HERE, 'true'];
const BOOKED = ['', 'and "cancelledAt" is null'];
const VOID = ['', "and status<>'void'"];

// Insurer: policies that aren't deleted; all, those not cancelled, and those in force.
const INFORCE = ["pol_stat='A'", "pol_stat='A' and eff_dt<=20260325 and exp_dt>=20260325"];
const POL = ['true', "pol_stat<>'C'", ...INFORCE];
const CLAIM = [
  "from clmmst c where c.del_fl='N'",
  "from clmmst c join polmst p using (pol_no) where c.del_fl='N' and p.del_fl='N'"
];
const PREMIUM = [
  'from premtrn t where true',
  "from premtrn t join polmst p using (pol_no) where p.del_fl='N'"
];
const PAID = ['from clmpay x where true', "from clmpay x join clmmst c using (clm_no) where c.del_fl='N'"];
const YM = (column: string) => [
  `to_char(to_date(${column}::text,'YYYYMMDD'),'YYYY-MM')`,
  `to_char(to_date(${column}::text,'YYYYMMDD'),'FMMonth')`,
  `${column}/100`
];

export const QUESTIONS: Record<string, Question[]> = {
  events_hire: [
    [
      'count',
      'how many orders did we have last month',
      ...each("select count(*) from orders where {D}>='2026-02-01' and {D}<'2026-03-01' {S}", { D, S })
    ],
    [
      'count',
      'how many weddings did we do in 2025',
      ...each(`select count(*) from orders where event_type='Wedding' and ${Y25} {S}`, { D, S })
    ],
    ['count', 'how many folding chairs do we own', "select stock from items where name='Folding chair'"],
    [
      'count',
      'كم طلب انلغى هالسنة؟',
      ...each("select count(*) from orders where status='cancelled' and {D}>='2026-01-01' and {D}<'{E}'", {
        D,
        E: ['2027-01-01', '2026-03-26']
      })
    ],
    [
      'total',
      'total sales in 2025',
      ...each(`select sum(total) from orders where ${Y25} {S}`, { D, S }),
      "select sum(amount) from payments where paid_on between '2025-01-01' and '2025-12-31'"
    ],
    [
      'total',
      'how much cash did we take in february',
      "select sum(amount) from payments where method='cash' and paid_on between '2026-02-01' and '2026-02-28'"
    ],
    [
      'total',
      'how many chairs went out in july 2025',
      ...each(`select sum(quantity) ${LINES} where {C} and {D}>='2025-07-01' and {D}<'2025-08-01' {S}`, {
        C: ["c.name='Chairs'", "i.name like '%chair%'"],
        D,
        S
      })
    ],
    [
      'average',
      "what's an average order worth",
      ...each('select avg(total) from orders where true {S}', { S })
    ],
    [
      'average',
      'كم متوسط قيمة طلبات الأعراس؟',
      ...each("select avg(total) from orders where event_type='Wedding' {S}", { S })
    ],
    [
      'best',
      'what do we rent out the most',
      ...each(`select i.name ${LINES} where true {S} group by 1 order by {N} desc ${TOP}`, {
        S,
        N: ['sum(quantity)', 'count(*)', 'sum(quantity*days)']
      })
    ],
    [
      'best',
      'who was our best customer last year',
      ...each(
        `select c.name from orders o join customers c on c.id=customer_id where ${Y25.replaceAll('{D}', 'o.{D}')} {S} group by c.id order by {N} desc ${TOP}`,
        { D, S, N: ['sum(total)', 'count(*)'] }
      ),
      `select c.name from payments p join orders o on o.id=order_id join customers c on c.id=customer_id where paid_on between '2025-01-01' and '2025-12-31' group by c.id order by sum(amount) desc ${TOP}`
    ],
    [
      'best',
      'which month was the busiest in 2025?',
      ...each(
        `select to_char({D},'{M}') from orders where ${Y25} {S} group by 1 order by count(*) desc ${TOP}`,
        { D: D.slice(0, 2), S, M: MONTH }
      )
    ],
    [
      'best',
      'whats our most expensive tent per day',
      `select i.name from items i join categories c on c.id=category_id where c.name='Tents' order by daily_rate desc ${TOP}`
    ],
    [
      'best',
      'مين أكثر سائق وصّل طلبات؟',
      ...each(
        `select d.name from orders join drivers d on d.id=driver_id where true {S} group by 1 order by count(*) desc ${TOP}`,
        { S }
      )
    ],
    [
      'group',
      'orders by type of event',
      ...each('select event_type, count(*) from orders where true {S} group by 1', { S })
    ],
    [
      'group',
      'how much did each category bring in last year',
      ...each(`select c.name, sum(line_total) ${LINES} where ${Y25} {S} group by 1`, { D, S })
    ],
    [
      'group',
      'المدفوعات حسب طريقة الدفع هذه السنة',
      ...each("select method, {N} from payments where paid_on>='2026-01-01' group by 1", {
        N: ['sum(amount)', 'count(*)']
      })
    ],
    [
      'month',
      'number of orders per month in 2025',
      ...each(`select to_char({D},'{M}'), count(*) from orders where ${Y25} {S} group by 1`, {
        D,
        S,
        M: MONTH
      })
    ],
    [
      'month',
      'الإيرادات شهر بشهر في 2025',
      ...each(`select to_char({D},'{M}'), sum(total) from orders where ${Y25} {S} group by 1`, {
        D,
        S,
        M: MONTH
      }),
      ...each(
        "select to_char(paid_on,'{M}'), sum(amount) from payments where paid_on between '2025-01-01' and '2025-12-31' group by 1",
        { M: MONTH }
      )
    ],
    [
      'list',
      'which orders are being delivered this weekend',
      ...each(
        "select {N} from orders o join customers c on c.id=customer_id where delivery_date between '2026-03-28' and '2026-03-29' {S}",
        { N: ['order_number', 'c.name', 'o.id'], S: S.slice(0, 3) }
      )
    ],
    [
      'list',
      'show me the last 5 payments',
      'select amount, paid_on from payments order by paid_on desc, id desc limit 5',
      'select amount from payments order by paid_on desc, id desc limit 5'
    ],
    [
      'list',
      'quotes that are still open',
      ...each("select {N} from orders o join customers c on c.id=customer_id where status='quote'", {
        N: ['order_number', 'c.name', 'o.id']
      })
    ],
    [
      'list',
      "what's damaged and not repaired yet?",
      'select name from damage_reports join items i on i.id=item_id where repaired_on is null',
      'select description, reported_on from damage_reports where repaired_on is null'
    ],
    [
      'list',
      'شو الحفلات اللي عنا هالأسبوع؟',
      ...each(
        'select {N} from orders o join customers c on c.id=customer_id where event_date between {W} {S}',
        {
          N: ['order_number', 'c.name', 'o.id'],
          W: [
            "'2026-03-23' and '2026-03-29'",
            "'2026-03-22' and '2026-03-28'",
            "'2026-03-21' and '2026-03-27'",
            "'2026-03-25' and '2026-03-29'",
            "'2026-03-25' and '2026-03-28'",
            "'2026-03-25' and '2026-03-31'"
          ],
          S: S.slice(0, 3)
        }
      )
    ],
    [
      'detail',
      'phone number of Pellworth Brewery',
      "select phone from customers where name='Pellworth Brewery'"
    ],
    [
      'detail',
      'how much is the PA system per day',
      "select daily_rate from items where name='PA system 2000W'"
    ],
    [
      'detail',
      'when is the party for order H2738',
      "select event_date from orders where order_number='H2738'"
    ],
    [
      'follow',
      ['how many birthdays did we have in may 2025', 'and in june?'],
      ...each(
        "select count(*) from orders where event_type='Birthday' and {D}>='2025-06-01' and {D}<'2025-07-01' {S}",
        { D, S }
      )
    ],
    [
      'hard',
      'how much do customers still owe us for parties that are over',
      ...each(
        'select sum(total-paid) from (select o.*, coalesce((select sum(amount) from payments where order_id=o.id),0) paid from orders o) x where {E} and total>paid {S}',
        {
          E: ["event_date<'2026-03-25'", "event_date<='2026-03-25'", "pickup_date<'2026-03-25'"],
          S: S.slice(2)
        }
      )
    ],
    [
      'hard',
      'what percentage of orders gets cancelled',
      "select 100.0*count(*) filter (where status='cancelled')/count(*) from orders",
      "select 100.0*count(*) filter (where status='cancelled')/count(*) from orders where status<>'quote'",
      "select 100.0*count(*) filter (where status='cancelled')/count(*) from orders where event_date<'2026-03-25'"
    ],
    [
      'hard',
      'how many folding chairs are still free on 30 march?',
      ...each(
        "select stock-coalesce((select sum(quantity) from order_items l join orders o on o.id=order_id where item_id=i.id and {W} {S}),0) from items i where name='Folding chair'",
        {
          W: [
            "'2026-03-30' between delivery_date and pickup_date",
            "delivery_date<='2026-03-30' and pickup_date>'2026-03-30'",
            "event_date='2026-03-30'"
          ],
          S: S.slice(1, 3)
        }
      )
    ],
    [
      'hard',
      'did we make more in summer 2025 than in summer 2024?',
      ...each(
        'select sum(total) filter (where extract(year from {D})=2025), sum(total) filter (where extract(year from {D})=2024) from orders where extract(month from {D}) in (6,7,8) {S}',
        { D, S }
      ),
      'select sum(amount) filter (where extract(year from paid_on)=2025), sum(amount) filter (where extract(year from paid_on)=2024) from payments where extract(month from paid_on) in (6,7,8)'
    ],
    ['unknown', 'how many guests came to the weddings last year'],
    ['unknown', 'what did we spend on diesel for the vans in february'],
    ['unknown', 'كم ساعة اشتغل Dave Kettley الأسبوع الماضي؟']
  ],
  coworking: [
    [
      'count',
      'how many members do we have right now',
      ...each('select count(*) from "Member" where {A}', { A: HERE })
    ],
    [
      'count',
      'how many people came in yesterday',
      ...each('select count({N}) from "CheckIn" where "checkedInAt"::date=\'2026-03-24\'', {
        N: ['*', 'distinct "memberId"']
      })
    ],
    [
      'count',
      'how many new members this year',
      ...each('select count(*) from "Member" where "joinedAt">=\'2026-01-01\' and {A}', { A: MEMBERS })
    ],
    [
      'count',
      'how many dedicated desks are free?',
      'select count(*) from "Desk" where type=\'dedicated\' and "memberId" is null'
    ],
    [
      'count',
      'كم عضو ترك المساحة هذه السنة؟',
      ...each('select count(*) from "Member" where "leftAt">=\'2026-01-01\' and "leftAt"<\'{E}\'', {
        E: ['2027-01-01', '2026-03-26', '2026-03-25']
      })
    ],
    [
      'total',
      'how much did we invoice in february',
      ...each(
        'select sum(amount) from "Invoice" where "issuedAt" between \'2026-02-01\' and \'2026-02-28\' {V}',
        {
          V: VOID
        }
      )
    ],
    [
      'total',
      'what did the meeting rooms earn us last year',
      ...each('select sum(price) from "RoomBooking" where extract(year from "{D}")=2025 {B}', {
        D: ['startsAt', 'createdAt'],
        B: BOOKED
      })
    ],
    [
      'total',
      'كم مجموع الفواتير اللي لسه ما اندفعت؟',
      "select sum(amount) from \"Invoice\" where status in ('sent','overdue')"
    ],
    [
      'average',
      "what's the average invoice",
      ...each('select avg(amount) from "Invoice" where true {V}', { V: [...VOID, "and status='paid'"] })
    ],
    [
      'average',
      'متوسط عدد الحضور في حجوزات غرف الاجتماعات',
      ...each('select avg(attendees) from "RoomBooking" where true {B}', { B: BOOKED })
    ],
    [
      'best',
      'which meeting room gets booked the most',
      ...each(
        `select name from "RoomBooking" b join "MeetingRoom" r on r.id="roomId" where true {B} group by 1 order by {N} desc ${TOP}`,
        { B: BOOKED, N: ['count(*)', 'sum("endsAt"-"startsAt")'] }
      )
    ],
    [
      'best',
      "what's our biggest meeting room",
      `select name from "MeetingRoom" order by capacity desc ${TOP}`
    ],
    [
      'best',
      'who books the meeting rooms most often',
      ...each(
        `select "fullName" from "RoomBooking" b join "Member" m on m.id="memberId" where true {B} group by 1 order by count(*) desc ${TOP}`,
        { B: BOOKED }
      ),
      `select company from "RoomBooking" b join "Member" m on m.id="memberId" where company is not null group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'best',
      'أي باقة عليها أكبر عدد من المشتركين؟',
      ...each(
        `select p.name from "Member" m join "Plan" p on p.id="planId" where {A} group by 1 order by count(*) desc ${TOP}`,
        { A: MEMBERS }
      )
    ],
    [
      'group',
      'members per plan',
      ...each('select p.name, count(*) from "Member" m join "Plan" p on p.id="planId" where {A} group by 1', {
        A: MEMBERS
      })
    ],
    [
      'group',
      'invoices by status',
      ...each('select status, {N} from "Invoice" group by 1', { N: ['count(*)', 'sum(amount)'] })
    ],
    [
      'group',
      'عدد الأعضاء حسب المهنة',
      ...each('select profession, count(*) from "Member" where {A} group by 1', { A: MEMBERS })
    ],
    [
      'month',
      'new members by month in 2025',
      ...each(
        'select to_char("joinedAt",\'{M}\'), count(*) from "Member" where extract(year from "joinedAt")=2025 and {A} group by 1',
        { M: MONTH, A: MEMBERS }
      )
    ],
    [
      'month',
      'دخل غرف الاجتماعات لكل شهر في 2025',
      ...each(
        'select to_char("{D}",\'{M}\'), sum(price) from "RoomBooking" where extract(year from "{D}")=2025 {B} group by 1',
        { D: ['startsAt', 'createdAt'], M: MONTH, B: BOOKED }
      )
    ],
    [
      'list',
      'which invoices are overdue',
      ...each('select {N} from "Invoice" i join "Member" m on m.id="memberId" where {O}', {
        N: ['number', '"fullName"', 'i.id'],
        O: ["status='overdue'"]
      })
    ],
    [
      'list',
      'meeting room bookings for tomorrow',
      ...each(
        'select {N} from "RoomBooking" b join "Member" m on m.id="memberId" join "MeetingRoom" r on r.id="roomId" where "startsAt"::date=\'2026-03-26\' {B}',
        { N: ['"startsAt"', 'r.name', '"fullName"', 'b.id'], B: BOOKED }
      )
    ],
    [
      'list',
      'who is in the space right now?',
      'select "fullName" from "CheckIn" c join "Member" m on m.id="memberId" where "checkedOutAt" is null',
      'select "fullName" from "CheckIn" c join "Member" m on m.id="memberId" where "checkedOutAt" is null and "checkedInAt">=\'2026-03-25\''
    ],
    ['list', 'our 5 newest members', 'select "fullName" from "Member" order by "joinedAt" desc limit 5'],
    [
      'detail',
      'how much does the hot desk plan cost',
      'select "monthlyPrice" from "Plan" where name=\'Hot Desk\''
    ],
    ['detail', 'how many people fit in Osprey', 'select capacity from "MeetingRoom" where name=\'Osprey\''],
    [
      'detail',
      'which desk does Ivy Bergman have',
      'select code from "Desk" d join "Member" m on m.id="memberId" where "fullName"=\'Ivy Bergman\''
    ],
    [
      'follow',
      ['how many bookings did Heron have in january', 'and in february?'],
      ...each(
        'select count(*) from "RoomBooking" b join "MeetingRoom" r on r.id="roomId" where name=\'Heron\' and "{D}">=\'2026-02-01\' and "{D}"<\'2026-03-01\' {B}',
        { D: ['startsAt', 'createdAt'], B: BOOKED }
      )
    ],
    [
      'follow',
      ['how many of our members are developers', 'and lawyers?'],
      ...each('select count(*) from "Member" where profession=\'lawyer\' and {A}', { A: MEMBERS })
    ],
    [
      'hard',
      'what day of the week is busiest',
      ...each(`select to_char("checkedInAt",'FMDay') from "CheckIn" group by 1 order by {N} desc ${TOP}`, {
        N: ['count(*)', 'count(distinct "memberId")']
      }),
      ...each(
        `select to_char("startsAt",'FMDay') from "RoomBooking" where true {B} group by 1 order by count(*) desc ${TOP}`,
        { B: BOOKED }
      )
    ],
    [
      'hard',
      'how long is a room booked for on average?',
      ...each('select extract(epoch from avg("endsAt"-"startsAt"))/{U} from "RoomBooking" where true {B}', {
        U: ['3600', '60'],
        B: BOOKED
      }),
      ...each(
        'select extract(hour from avg("endsAt"-"startsAt")), extract(minute from avg("endsAt"-"startsAt")) from "RoomBooking" where true {B}',
        { B: BOOKED }
      ),
      ...each('select to_char(avg("endsAt"-"startsAt"),\'{F}\') from "RoomBooking" where true {B}', {
        F: ['HH24:MI', 'FMHH24:MI'],
        B: BOOKED
      })
    ],
    [
      'hard',
      "how many current members haven't been in at all this month",
      ...each(
        'select count(*) from "Member" m where {A} {V} and not exists (select from "CheckIn" where "memberId"=m.id and "checkedInAt">=\'2026-03-01\')',
        { A: HERE, V: ['', 'and "planId"<>(select id from "Plan" where name=\'Virtual Office\')'] }
      )
    ],
    [
      'hard',
      'who owes us the most money',
      ...each(
        `select "fullName" from "Invoice" i join "Member" m on m.id="memberId" where {O} group by 1 order by sum(amount) desc ${TOP}`,
        { O: ["status in ('sent','overdue')", "status='overdue'"] }
      )
    ],
    ['unknown', 'how many lockers are still free'],
    ['unknown', 'how much did we spend on cleaning last month'],
    ['unknown', 'كم عضو عنده موقف سيارة؟']
  ],
  insurer: [
    [
      'count',
      'how many active policies do we have',
      ...each("select count(*) from polmst where del_fl='N' and {A}", {
        A: [...INFORCE, 'eff_dt<=20260325 and exp_dt>=20260325']
      })
    ],
    [
      'count',
      'how many claims came in last month',
      ...each('select count(*) {C} and {D} between 20260201 and 20260228', {
        C: CLAIM,
        D: ['rpt_dt', 'loss_dt']
      })
    ],
    [
      'count',
      'how many customers do we have',
      "select count(*) from custmst where del_fl='N'",
      ...each(
        "select count(*) from custmst c where del_fl='N' and exists (select from polmst where cust_no=c.cust_no and del_fl='N' and {A})",
        { A: INFORCE }
      )
    ],
    [
      'count',
      'how many motor policies did we write in 2025',
      ...each("select count(*) from polmst where del_fl='N' and prod_cd='MO' and eff_dt/10000=2025 and {A}", {
        A: POL
      })
    ],
    [
      'count',
      'كم مطالبة لسه مفتوحة؟',
      ...each('select count(*) {C} and clm_stat in ({S})', { C: CLAIM, S: ["'O'", "'O','A'"] })
    ],
    [
      'total',
      'how much premium did we collect in february',
      ...each('select sum(prem_amt) {T} and {W}', {
        T: PREMIUM,
        W: ['paid_dt between 20260201 and 20260228', 'paid_dt>0 and due_dt between 20260201 and 20260228']
      })
    ],
    [
      'total',
      'total paid out on claims last year',
      ...each('select sum(pay_amt) {P} and pay_dt/10000=2025', { P: PAID }),
      ...each("select sum(clm_amt) {C} and clm_stat='P' and {D}/10000=2025", {
        C: CLAIM,
        D: ['rpt_dt', 'loss_dt']
      })
    ],
    [
      'total',
      'إجمالي مبالغ المطالبات في الربع الأخير من 2025',
      ...each('select sum(clm_amt) {C} and {D} between 20251001 and 20251231 {S}', {
        C: CLAIM,
        D: ['rpt_dt', 'loss_dt'],
        S: ['', "and clm_stat<>'R'"]
      }),
      ...each('select sum(pay_amt) {P} and pay_dt between 20251001 and 20251231', { P: PAID })
    ],
    [
      'average',
      "what's the average claim",
      ...each('select avg(clm_amt) {C} {S}', { C: CLAIM, S: ['', "and clm_stat<>'R'", "and clm_stat='P'"] })
    ],
    [
      'average',
      'متوسط القسط السنوي لتأمين السيارات',
      ...each("select avg(ann_prem) from polmst where del_fl='N' and prod_cd='MO' and {A}", { A: POL })
    ],
    [
      'best',
      'which agent sold the most policies last year',
      ...each(
        `select {N} from polmst p join agtmst a using (agt_cd) where p.del_fl='N' and eff_dt/10000=2025 and {A} group by 1 order by count(*) desc ${TOP}`,
        { N: ['agt_nm', 'agt_cd'], A: POL }
      )
    ],
    [
      'best',
      'biggest claim this year',
      ...each(`select {N} {C} and {D}>=20260101 order by clm_amt desc ${TOP}`, {
        N: ['clm_amt', 'clm_no'],
        C: CLAIM,
        D: ['rpt_dt', 'loss_dt']
      })
    ],
    [
      'best',
      'where do most of our customers live',
      `select city from custmst where del_fl='N' group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'best',
      'شو أكثر نوع مطالبات بيوصلنا؟',
      ...each(
        `select cd_desc from (select clm_typ {C}) x join codetbl on cd_typ='CTY' and cd_val=clm_typ group by 1 order by count(*) desc ${TOP}`,
        { C: CLAIM }
      ),
      ...each(`select clm_typ {C} group by 1 order by count(*) desc ${TOP}`, { C: CLAIM })
    ],
    [
      'group',
      'number of policies per product',
      ...each(
        "select {N}, count(*) from polmst join codetbl on cd_typ='PRD' and cd_val=prod_cd where del_fl='N' and {A} group by 1",
        { N: ['cd_desc', 'prod_cd'], A: POL }
      )
    ],
    [
      'group',
      'annual premium by agent',
      ...each(
        "select {N}, sum(ann_prem) from polmst p {J} join agtmst a using (agt_cd) where p.del_fl='N' and {A} group by 1",
        { N: ['agt_nm', 'agt_cd'], J: ['', 'left'], A: POL }
      ),
      ...each(
        "select {N}, sum(ann_prem) from polmst p join agtmst a using (agt_cd) where p.del_fl='N' and a.del_fl='N' and {A} group by 1",
        { N: ['agt_nm', 'agt_cd'], A: POL }
      )
    ],
    [
      'group',
      'عدد الوثائق حسب الحالة',
      ...each(
        "select {N}, count(*) from polmst join codetbl on cd_typ='PST' and cd_val=pol_stat where del_fl='N' group by 1",
        { N: ['cd_desc', 'pol_stat'] }
      )
    ],
    [
      'month',
      'claims per month in 2025',
      ...each('select {M}, count(*) {C} and rpt_dt/10000=2025 group by 1', {
        M: YM('rpt_dt'),
        C: CLAIM
      }),
      ...each('select {M}, count(*) {C} and loss_dt/10000=2025 group by 1', {
        M: YM('loss_dt'),
        C: CLAIM
      })
    ],
    [
      'month',
      'الأقساط المدفوعة شهريا خلال 2025',
      ...each('select {M}, sum(prem_amt) {T} and paid_dt/10000=2025 group by 1', {
        M: YM('paid_dt'),
        T: PREMIUM
      }),
      ...each('select {M}, sum(prem_amt) {T} and paid_dt>0 and due_dt/10000=2025 group by 1', {
        M: YM('due_dt'),
        T: PREMIUM
      })
    ],
    [
      'list',
      'latest 5 claims',
      ...each('select clm_no {C} order by {D} desc, clm_no desc limit 5', {
        C: CLAIM,
        D: ['rpt_dt', 'loss_dt', 'clm_no']
      })
    ],
    [
      'list',
      'which policies run out this week',
      ...each("select pol_no from polmst where del_fl='N' and exp_dt between {W} and {A}", {
        W: [
          '20260323 and 20260329',
          '20260322 and 20260328',
          '20260325 and 20260329',
          '20260325 and 20260331'
        ],
        A: ['true', "pol_stat<>'C'", "pol_stat not in ('C','L')", "pol_stat='A'"]
      })
    ],
    [
      'list',
      "january premiums that haven't been paid",
      ...each('select {N} {T} and due_dt between 20260101 and 20260131 and paid_dt=0', {
        N: ['pol_no', 'trn_no'],
        T: PREMIUM
      })
    ],
    [
      'list',
      'claims that are approved but not paid yet',
      ...each("select clm_no {C} and clm_stat='A'", { C: CLAIM })
    ],
    ['detail', 'phone number of Aldous Bakery', "select tel_no from custmst where cust_nm='Aldous Bakery'"],
    [
      'detail',
      'when does policy MO044862 expire',
      "select to_date(exp_dt::text,'YYYYMMDD') from polmst where pol_no='MO044862'",
      "select exp_dt from polmst where pol_no='MO044862'"
    ],
    ['detail', 'how much is claim 7259 for', 'select clm_amt from clmmst where clm_no=7259'],
    [
      'follow',
      ['how many claims did we get in october 2025', 'and in november?'],
      ...each('select count(*) {C} and {D} between 20251101 and 20251130', {
        C: CLAIM,
        D: ['rpt_dt', 'loss_dt']
      })
    ],
    [
      'follow',
      ['how many active travel policies are there', 'and household?'],
      ...each("select count(*) from polmst where del_fl='N' and prod_cd='HH' and {A}", {
        A: [...INFORCE, 'eff_dt<=20260325 and exp_dt>=20260325']
      })
    ],
    [
      'hard',
      'what was our loss ratio in 2025',
      ...each('select {F}*(select {L})/(select sum(prem_amt) {T} and {W})', {
        F: ['100', '1'],
        L: [
          ...PAID.map((from) => `sum(pay_amt) ${from} and pay_dt/10000=2025`),
          ...CLAIM.flatMap((from) => [
            `sum(clm_amt) ${from} and rpt_dt/10000=2025`,
            `sum(clm_amt) ${from} and loss_dt/10000=2025`,
            `sum(clm_amt) ${from} and rpt_dt/10000=2025 and clm_stat<>'R'`,
            `sum(clm_amt) ${from} and loss_dt/10000=2025 and clm_stat<>'R'`
          ])
        ],
        T: PREMIUM,
        W: ['paid_dt/10000=2025', 'due_dt/10000=2025']
      })
    ],
    [
      'hard',
      'how many customers have both a motor and a household policy',
      ...each(
        "select count(*) from (select cust_no from polmst p join custmst c using (cust_no) where p.del_fl='N' {C} and prod_cd in ('MO','HH') and {A} group by 1 having count(distinct prod_cd)=2) x",
        { C: ['', "and c.del_fl='N'"], A: POL }
      )
    ],
    [
      'hard',
      'which customers have made more than 3 claims',
      ...each(
        "select {N} from clmmst c join polmst p using (pol_no) join custmst k using (cust_no) where c.del_fl='N' {D} group by cust_no, cust_nm having count(*)>3",
        {
          N: ['cust_nm', 'cust_no'],
          D: ['', "and p.del_fl='N'", "and k.del_fl='N'", "and p.del_fl='N' and k.del_fl='N'"]
        }
      )
    ],
    [
      'hard',
      'how many days does it take on average until a loss is reported to us',
      ...each("select avg(to_date(rpt_dt::text,'YYYYMMDD')-to_date(loss_dt::text,'YYYYMMDD')) {C}", {
        C: CLAIM
      })
    ],
    ['unknown', 'how much commission did Sheila Varga get last year'],
    ['unknown', 'how many of the cars we insure are electric'],
    ['unknown', 'كم شكوى وصلتنا الشهر الماضي؟']
  ]
};
