import type { Question } from '../../answers.ts';

/** Today, for the one who asks. */
export const TODAY = '2026-09-09';
const TOP = 'fetch first 1 rows with ties';
const PASS = 'from passes p join pass_types t on t.id=p.pass_type_id';
const SALE = 'from shop_sales s join products p on p.id=s.product_id';
const VISITS = 'from visits v join members m on m.id=v.member_id';
const TEACH = 'from classes c join staff s on s.id=c.instructor_id';
/** A number as a date. */
const day = (column: string) => `to_date(${column}::text,'YYYYMMDD')`;
/** What a code means. */
const key = (field: string, column: string) =>
  `join wm_key k on k.ky_fld='${field}' and k.ky_cd=${column}::text`;
const TOUR = 'from wm_tour t join wm_rte r on r.rt_no=t.rt_no';
const OUT = 'bn_ret=0';
export const QUESTIONS: Record<string, Question[]> = {
  climbing: [
    [
      'count',
      'how many members do we have',
      'select count(*) from members',
      'select count(*) from members where is_active',
      "select count(distinct member_id) from passes where valid_from<='2026-09-09' and valid_until>='2026-09-09'",
      "select count(distinct member_id) from passes where valid_from<='2026-09-09' and valid_until>='2026-09-09' and cancelled_at is null"
    ],
    [
      'count',
      'how many people joined this year',
      "select count(*) from members where joined_on>='2026-01-01'",
      "select count(*) from members where joined_on>='2026-01-01' and is_active"
    ],
    [
      'count',
      'كم زيارة كانت عندنا أمس؟',
      "select count(*) from visits where checked_in_at>='2026-09-08' and checked_in_at<'2026-09-09'"
    ],
    [
      'count',
      'how many day passes did we sell in july',
      `select count(*) ${PASS} where t.name='Day pass' and created_at>='2026-07-01' and created_at<'2026-08-01'`
    ],
    [
      'count',
      'how many classes got cancelled this year',
      "select count(*) from classes where is_cancelled and starts_at>='2026-01-01' and starts_at<'2027-01-01'",
      "select count(*) from classes where is_cancelled and starts_at>='2026-01-01' and starts_at<'2026-09-10'"
    ],
    [
      'total',
      'how much money did we make with passes in 2025',
      'select sum(price_paid) from passes where extract(year from created_at)=2025',
      'select sum(price_paid) from passes where extract(year from created_at)=2025 and cancelled_at is null'
    ],
    [
      'total',
      'كم إجمالي مبيعات المتجر هذا العام؟',
      "select sum(total) from shop_sales where sold_at>='2026-01-01'",
      "select sum(total) from shop_sales where sold_at>='2026-01-01' and not refunded",
      "select sum(quantity) from shop_sales where sold_at>='2026-01-01'",
      "select sum(quantity) from shop_sales where sold_at>='2026-01-01' and not refunded",
      "select count(*) from shop_sales where sold_at>='2026-01-01'",
      "select count(*) from shop_sales where sold_at>='2026-01-01' and not refunded"
    ],
    [
      'total',
      'how many coffees did we sell in august',
      `select sum(quantity) ${SALE} where p.name='Coffee' and sold_at>='2026-08-01' and sold_at<'2026-09-01'`
    ],
    [
      'average',
      'whats the average shop sale',
      'select avg(total) from shop_sales',
      'select avg(total) from shop_sales where not refunded'
    ],
    [
      'average',
      'كم متوسط سعر الحصة؟',
      'select avg(price) from classes',
      'select avg(price) from classes where not is_cancelled'
    ],
    [
      'best',
      'who came climbing most often this year',
      `select first_name, last_name ${VISITS} where checked_in_at>='2026-01-01' group by m.id order by count(*) desc ${TOP}`
    ],
    [
      'best',
      'what sells best in the shop',
      `select p.name ${SALE} group by 1 order by sum(quantity) desc ${TOP}`,
      `select p.name ${SALE} where not refunded group by 1 order by sum(quantity) desc ${TOP}`,
      `select p.name ${SALE} group by 1 order by count(*) desc ${TOP}`,
      `select p.name ${SALE} where not refunded group by 1 order by count(*) desc ${TOP}`,
      `select p.name ${SALE} group by 1 order by sum(total) desc ${TOP}`,
      `select p.name ${SALE} where not refunded group by 1 order by sum(total) desc ${TOP}`
    ],
    [
      'best',
      'which instructor gives the most classes',
      `select full_name ${TEACH} group by 1 order by count(*) desc ${TOP}`,
      `select full_name ${TEACH} where not is_cancelled group by 1 order by count(*) desc ${TOP}`,
      `select full_name ${TEACH} where not is_cancelled and starts_at<'2026-09-09 10:00' group by 1 order by count(*) desc ${TOP}`,
      `select full_name ${TEACH} where left_on is null group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'best',
      'ما أكثر نوع اشتراك مبيعاً هذا العام؟',
      `select t.name ${PASS} where created_at>='2026-01-01' group by 1 order by count(*) desc ${TOP}`,
      `select t.name ${PASS} where created_at>='2026-01-01' and cancelled_at is null group by 1 order by count(*) desc ${TOP}`,
      `select t.name ${PASS} where created_at>='2026-01-01' and t.name<>'Day pass' group by 1 order by count(*) desc ${TOP}`,
      `select t.name ${PASS} where created_at>='2026-01-01' group by 1 order by sum(price_paid) desc ${TOP}`
    ],
    [
      'best',
      'on which day did we have the most visits',
      `select checked_in_at::date from visits group by 1 order by count(*) desc ${TOP}`,
      `select trim(to_char(checked_in_at,'Day')) from visits group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'group',
      'members per city',
      'select city, count(*) from members group by 1',
      'select city, count(*) from members where is_active group by 1'
    ],
    [
      'group',
      'how many passes of each type did we sell this year',
      `select t.name, count(*) ${PASS} where created_at>='2026-01-01' group by 1`,
      `select t.name, count(*) ${PASS} where created_at>='2026-01-01' and cancelled_at is null group by 1`
    ],
    [
      'group',
      'shop sales by payment method',
      'select payment_method, sum(total) from shop_sales group by 1',
      'select payment_method, sum(total) from shop_sales where not refunded group by 1',
      'select payment_method, count(*) from shop_sales group by 1',
      'select payment_method, count(*) from shop_sales where not refunded group by 1'
    ],
    [
      'group',
      'عدد الأعضاء حسب المستوى',
      'select climbing_level, count(*) from members group by 1',
      'select climbing_level, count(*) from members where is_active group by 1'
    ],
    [
      'month',
      'visits by month this year',
      "select to_char(checked_in_at,'YYYY-MM'), count(*) from visits where checked_in_at>='2026-01-01' group by 1 order by 1"
    ],
    [
      'month',
      'new members per month in 2025',
      "select to_char(joined_on,'YYYY-MM'), count(*) from members where extract(year from joined_on)=2025 group by 1 order by 1",
      "select to_char(joined_on,'YYYY-MM'), count(*) from members where extract(year from joined_on)=2025 and is_active group by 1 order by 1"
    ],
    ['list', 'which products are sold out', 'select name from products where stock=0'],
    [
      'list',
      'show me the last 5 shop sales',
      'select sold_at, total from shop_sales order by sold_at desc limit 5',
      'select id, total from shop_sales order by sold_at desc limit 5',
      `select p.name, sold_at ${SALE} order by sold_at desc limit 5`,
      'select sold_at, total from shop_sales where not refunded order by sold_at desc limit 5'
    ],
    [
      'list',
      'upcoming classes',
      "select title, starts_at from classes where starts_at>='2026-09-09 10:00' order by starts_at",
      "select title, starts_at from classes where starts_at>='2026-09-09 10:00' and not is_cancelled order by starts_at",
      "select title, starts_at from classes where starts_at>='2026-09-10' order by starts_at",
      "select title, starts_at from classes where starts_at>='2026-09-10' and not is_cancelled order by starts_at"
    ],
    ['detail', "what's Sami Khalil's phone number", "select phone from staff where full_name='Sami Khalil'"],
    ['detail', 'how much is the annual pass', "select price from pass_types where name='Annual'"],
    [
      'follow',
      ['how many visits did we have in june', 'and in july?'],
      "select count(*) from visits where checked_in_at>='2026-07-01' and checked_in_at<'2026-08-01'"
    ],
    [
      'follow',
      ['كم عضواً جديداً انضم إلينا في يوليو؟', 'وفي أغسطس؟'],
      "select count(*) from members where joined_on>='2026-08-01' and joined_on<'2026-09-01'",
      "select count(*) from members where joined_on>='2026-08-01' and joined_on<'2026-09-01' and is_active"
    ],
    [
      'hard',
      "how many members haven't been here for 6 months",
      "select count(*) from members m where not exists (select from visits v where v.member_id=m.id and checked_in_at>='2026-03-09')",
      "select count(*) from members m where not exists (select from visits v where v.member_id=m.id and checked_in_at>='2026-03-09') and is_active",
      "select count(*) from members m where not exists (select from visits v where v.member_id=m.id and checked_in_at>='2026-03-09') and joined_on<'2026-03-09'",
      "select count(*) from members m where not exists (select from visits v where v.member_id=m.id and checked_in_at>='2026-03-09') and joined_on<'2026-03-09' and is_active",
      "select count(*) from (select 1 from visits group by member_id having max(checked_in_at)<'2026-03-09') x",
      `select count(*) from (select 1 ${VISITS} where is_active group by member_id having max(checked_in_at)<'2026-03-09') x`
    ],
    [
      'hard',
      'what percentage of class bookings are no-shows',
      "select 100.0*count(*) filter (where status='no_show')/count(*) from class_bookings",
      "select 100.0*count(*) filter (where status='no_show')/count(*) from class_bookings where status<>'cancelled'",
      "select 100.0*count(*) filter (where status='no_show')/count(*) from class_bookings where status in ('attended','no_show')",
      "select 100.0*count(*) filter (where status='no_show')/count(*) from class_bookings where status<>'booked'",
      "select 100.0*count(*) filter (where status='no_show')/count(*) from class_bookings b join classes c on c.id=class_id where starts_at<'2026-09-09 10:00'"
    ],
    [
      'hard',
      'how old are our members on average',
      "select avg(extract(year from age(date '2026-09-09',date_of_birth))) from members",
      "select avg(date '2026-09-09'-date_of_birth)/365.25 from members",
      "select avg(date '2026-09-09'-date_of_birth)/365 from members",
      'select avg(2026-extract(year from date_of_birth)) from members',
      "select avg(extract(year from age(date '2026-09-09',date_of_birth))) from members where is_active",
      "select avg(date '2026-09-09'-date_of_birth)/365.25 from members where is_active",
      "select avg(date '2026-09-09'-date_of_birth)/365 from members where is_active",
      'select avg(2026-extract(year from date_of_birth)) from members where is_active'
    ],
    [
      'hard',
      'how much more or less did the shop take in august than in july',
      ...['', 'and not refunded'].flatMap((kept) => {
        const month = (first: string, next: string) =>
          `(select sum(total) from shop_sales where sold_at>='${first}' and sold_at<'${next}' ${kept})`;
        const [july, august] = [month('2026-07-01', '2026-08-01'), month('2026-08-01', '2026-09-01')];
        return [`select ${july}, ${august}`, `select abs(${august}-${july})`];
      })
    ],
    ['unknown', 'which climbing route is the most popular'],
    ['unknown', 'what does our supplier charge us for the chalk bags'],
    ['unknown', 'كم إصابة حدثت في الصالة هذا العام؟']
  ],
  waste: [
    [
      'count',
      'how many complaints came in last month',
      'select count(*) from wm_cmpl where cp_dt between 20260801 and 20260831'
    ],
    [
      'count',
      'كم شكوى ما زالت مفتوحة؟',
      "select count(*) from wm_cmpl where cp_st='O'",
      "select count(*) from wm_cmpl where cp_st<>'C'"
    ],
    [
      'count',
      'how many trucks do we have',
      'select count(*) from wm_veh',
      "select count(*) from wm_veh where vh_st<>'S'",
      "select count(*) from wm_veh where vh_st='A'"
    ],
    [
      'count',
      'how many paper bins are out there',
      `select count(*) from wm_bin where ws_cd='P' and ${OUT}`,
      "select count(*) from wm_bin where ws_cd='P'"
    ],
    [
      'count',
      'how many tours were cancelled this year',
      "select count(*) from wm_tour where tr_st='X' and tr_dt between 20260101 and 20261231",
      "select count(*) from wm_tour where tr_st='X' and tr_dt between 20260101 and 20260909"
    ],
    [
      'total',
      'how much waste did we collect in august',
      'select sum(tr_kg) from wm_tour where tr_dt between 20260801 and 20260831',
      'select sum(tr_kg)/1000.0 from wm_tour where tr_dt between 20260801 and 20260831'
    ],
    [
      'total',
      'total km driven in 2025',
      'select sum(tr_km) from wm_tour where tr_dt between 20250101 and 20251231'
    ],
    [
      'total',
      'how much money do people still owe us',
      'select sum(fe_amt) from wm_fee where fe_paid=0 and fe_del=0',
      'select sum(fe_amt) from wm_fee where fe_paid=0',
      'select sum(fe_amt) from wm_fee where fe_paid=0 and fe_del=0 and fe_due<20260909'
    ],
    [
      'total',
      'كم بلغت الرسوم المدفوعة في يوليو؟',
      'select sum(fe_amt) from wm_fee where fe_paid between 20260701 and 20260731 and fe_del=0',
      'select sum(fe_amt) from wm_fee where fe_paid between 20260701 and 20260731',
      'select sum(fe_amt) from wm_fee where fe_dt between 20260701 and 20260731 and fe_paid>0 and fe_del=0',
      'select sum(fe_amt) from wm_fee where fe_dt between 20260701 and 20260731 and fe_paid>0'
    ],
    [
      'average',
      'average weight of a tour',
      'select avg(tr_kg) from wm_tour',
      'select avg(tr_kg)/1000 from wm_tour'
    ],
    [
      'average',
      'ما متوسط قيمة الرسوم في الفاتورة الواحدة؟',
      'select avg(fe_amt) from wm_fee where fe_del=0',
      'select avg(fe_amt) from wm_fee'
    ],
    [
      'best',
      'which route gets the most complaints',
      `select rt_nm from wm_cmpl c join wm_rte r on r.rt_no=c.rt_no group by 1 order by count(*) desc ${TOP}`,
      `select rt_no from wm_cmpl group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'best',
      'which truck drove the most km this year',
      `select vh_reg from wm_tour t join wm_veh v on v.vh_no=t.vh_no where tr_dt>=20260101 and tr_km is not null group by 1 order by sum(tr_km) desc ${TOP}`,
      `select vh_no from wm_tour where tr_dt>=20260101 and tr_km is not null group by 1 order by sum(tr_km) desc ${TOP}`
    ],
    [
      'best',
      'heaviest load ever?',
      'select max(tr_kg) from wm_tour',
      'select max(tr_kg)/1000.0 from wm_tour',
      `select tr_no from wm_tour where tr_kg is not null order by tr_kg desc ${TOP}`
    ],
    [
      'best',
      'من السائق الذي قام بأكبر عدد من الجولات هذا العام؟',
      `select dr_nm from wm_tour t join wm_drv d on d.dr_no=t.dr_no where tr_dt>=20260101 and tr_st='D' group by 1 order by count(*) desc ${TOP}`,
      `select dr_nm from wm_tour t join wm_drv d on d.dr_no=t.dr_no where tr_dt>=20260101 group by 1 order by count(*) desc ${TOP}`,
      `select dr_nm from wm_tour t join wm_drv d on d.dr_no=t.dr_no where tr_dt between 20260101 and 20260909 group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'group',
      'complaints by reason',
      `select ky_txt, count(*) from wm_cmpl ${key('CP_RSN', 'cp_rsn')} group by 1`
    ],
    [
      'group',
      'how many bins per type of waste',
      `select ky_txt, count(*) from wm_bin ${key('WS_CD', 'ws_cd')} where ${OUT} group by 1`,
      `select ky_txt, count(*) from wm_bin ${key('WS_CD', 'ws_cd')} group by 1`
    ],
    [
      'group',
      'customers per district',
      `select ky_txt, count(*) from wm_acct ${key('DS_CD', 'ds_cd')} where ac_del=0 group by 1`,
      `select ky_txt, count(*) from wm_acct ${key('DS_CD', 'ds_cd')} group by 1`
    ],
    [
      'group',
      'عدد الحاويات حسب الحجم',
      `select bn_ltr, count(*) from wm_bin where ${OUT} group by 1`,
      'select bn_ltr, count(*) from wm_bin group by 1'
    ],
    [
      'month',
      'complaints per month this year',
      `select to_char(${day('cp_dt')},'YYYY-MM'), count(*) from wm_cmpl where cp_dt>=20260101 group by 1 order by 1`,
      'select cp_dt/100, count(*) from wm_cmpl where cp_dt>=20260101 group by 1 order by 1'
    ],
    [
      'month',
      'kg collected by month in 2025',
      `select to_char(${day('tr_dt')},'YYYY-MM'), sum(tr_kg) from wm_tour where tr_dt between 20250101 and 20251231 group by 1 order by 1`,
      'select tr_dt/100, sum(tr_kg) from wm_tour where tr_dt between 20250101 and 20251231 group by 1 order by 1'
    ],
    [
      'list',
      'which trucks are in the workshop',
      "select vh_reg from wm_veh where vh_st='W'",
      "select vh_no from wm_veh where vh_st='W'"
    ],
    [
      'list',
      "show me tomorrow's tours",
      'select tr_no from wm_tour where tr_dt=20260910',
      "select tr_no from wm_tour where tr_dt=20260910 and tr_st='P'",
      `select rt_nm ${TOUR} where tr_dt=20260910`,
      `select rt_nm ${TOUR} where tr_dt=20260910 and tr_st='P'`
    ],
    [
      'list',
      'last 5 complaints',
      'select cp_no from wm_cmpl order by cp_dt desc, cp_no desc limit 5',
      `select ${day('cp_dt')}, ky_txt from wm_cmpl ${key('CP_RSN', 'cp_rsn')} order by cp_dt desc, cp_no desc limit 5`,
      `select ${day('cp_dt')}, ac_nm from wm_cmpl c join wm_acct a on a.ac_no=c.ac_no order by cp_dt desc, cp_no desc limit 5`
    ],
    [
      'detail',
      'when is the next inspection of TW-226',
      `select ${day('vh_insp')} from wm_veh where vh_reg='TW-226'`,
      "select vh_insp from wm_veh where vh_reg='TW-226'"
    ],
    ['detail', 'phone number of Mahmoud Sabry', "select dr_tel from wm_drv where dr_nm='Mahmoud Sabry'"],
    [
      'follow',
      ['كم شكوى وصلتنا في مايو؟', 'وفي يونيو؟'],
      'select count(*) from wm_cmpl where cp_dt between 20260601 and 20260630'
    ],
    [
      'follow',
      ['how many tours did Kai Lorenz drive in july', 'and Lucia Ferrante?'],
      "select count(*) from wm_tour where dr_no=34 and tr_dt between 20260701 and 20260731 and tr_st='D'",
      'select count(*) from wm_tour where dr_no=34 and tr_dt between 20260701 and 20260731'
    ],
    [
      'hard',
      'how many days does it take us on average to close a complaint',
      `select avg(${day('cp_cls')}-${day('cp_dt')}) from wm_cmpl where cp_cls>0`
    ],
    [
      'hard',
      'who has 3 or more unpaid bills',
      ...['', 'and fe_del=0', 'and fe_del=0 and fe_due<20260909'].map(
        (kept) =>
          `select ac_nm from wm_fee f join wm_acct a on a.ac_no=f.ac_no where fe_paid=0 ${kept} group by a.ac_no, ac_nm having count(*)>=3`
      )
    ],
    [
      'hard',
      'did we collect more paper this year than last year',
      `select sum(tr_kg) filter (where tr_dt>=20260101), sum(tr_kg) filter (where tr_dt between 20250101 and 20251231) ${TOUR} where ws_cd='P'`,
      `select sum(tr_kg) filter (where tr_dt>=20260101), sum(tr_kg) filter (where tr_dt between 20250101 and 20250909) ${TOUR} where ws_cd='P'`,
      `select sum(tr_kg) filter (where tr_dt>=20260101), sum(tr_kg) filter (where tr_dt between 20250101 and 20250908) ${TOUR} where ws_cd='P'`,
      `select sum(tr_kg) filter (where tr_dt>=20260101)/1000.0, sum(tr_kg) filter (where tr_dt between 20250101 and 20251231)/1000.0 ${TOUR} where ws_cd='P'`,
      `select sum(tr_kg) filter (where tr_dt>=20260101)/1000.0, sum(tr_kg) filter (where tr_dt between 20250101 and 20250909)/1000.0 ${TOUR} where ws_cd='P'`
    ],
    [
      'hard',
      'what percentage of the 2025 bills was paid late',
      ...['', 'and fe_del=0'].flatMap((kept) => [
        `select 100.0*count(*) filter (where fe_paid>fe_due)/count(*) from wm_fee where fe_dt between 20250101 and 20251231 ${kept}`,
        `select 100.0*count(*) filter (where fe_paid>fe_due)/count(*) from wm_fee where fe_dt between 20250101 and 20251231 and fe_paid>0 ${kept}`,
        `select 100.0*count(*) filter (where fe_paid>fe_due or fe_paid=0)/count(*) from wm_fee where fe_dt between 20250101 and 20251231 ${kept}`,
        `select 100.0*count(*) filter (where fe_paid>fe_due)/count(*) from wm_fee where fe_due between 20250101 and 20251231 ${kept}`
      ])
    ],
    ['unknown', 'how much diesel did the trucks use last month'],
    ['unknown', 'how much overtime did the drivers do in august'],
    ['unknown', 'كم كلّفتنا صيانة الشاحنات هذا العام؟']
  ]
};
