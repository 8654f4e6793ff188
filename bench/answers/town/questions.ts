import type { Question } from '../../answers.ts';

/** Today, for the one who asks. */
export const TODAY = '2025-09-17';
const TOP = 'fetch first 1 rows with ties';
const W = "from wtkt where del_fl='N'";
const WM = "from wtkt w join matl m using (mt_cd) where w.del_fl='N'";
const SALE = 'from "TicketSale" s join "Exhibition" e using (exhibition_id) where not refunded';
export const QUESTIONS: Record<string, Question[]> = {
  carclub: [
    [
      'count',
      'how many members do we have',
      'select count(*) from members where left_on is null',
      'select count(*) from members'
    ],
    [
      'count',
      'how many bookings were cancelled this year',
      "select count(*) from bookings where status='cancelled' and starts_at>='2025-01-01' and starts_at<'2026-01-01'",
      "select count(*) from bookings where status='cancelled' and starts_at>='2025-01-01' and starts_at<'2025-09-18'"
    ],
    [
      'total',
      'total km driven in august',
      "select sum(distance_km) from bookings where starts_at>='2025-08-01' and starts_at<'2025-09-01'",
      "select sum(distance_km) from bookings where ends_at>='2025-08-01' and ends_at<'2025-09-01'"
    ],
    ['average', 'whats the average trip distance', 'select avg(distance_km) from bookings'],
    [
      'best',
      'which car was booked the most',
      `select registration from bookings b join cars c on c.id=car_id group by 1 order by count(*) desc ${TOP}`,
      `select registration from bookings b join cars c on c.id=car_id where status<>'cancelled' group by 1 order by count(*) desc ${TOP}`,
      `select registration from bookings b join cars c on c.id=car_id where status='completed' group by 1 order by count(*) desc ${TOP}`,
      `select model from bookings b join cars c on c.id=car_id group by 1 order by count(*) desc ${TOP}`
    ],
    ['unknown', 'متى ينتهي ترخيص السيارة KR-137'],
    [
      'best',
      'most expensive repair so far?',
      'select max(repair_cost) from damages',
      `select description, repair_cost from damages where repair_cost is not null order by repair_cost desc ${TOP}`
    ],
    [
      'group',
      'cars per station',
      'select s.name, count(*) from cars c join stations s on s.id=station_id group by 1'
    ],
    [
      'group',
      'how many electric, petrol, diesel and hybrid cars',
      'select fuel, count(*) from cars group by 1',
      'select fuel, count(*) from cars where retired_on is null group by 1'
    ],
    [
      'month',
      'income from bookings by month in 2024',
      "select to_char(starts_at,'YYYY-MM'), sum(total_price) from bookings where extract(year from starts_at)=2024 group by 1 order by 1",
      "select to_char(starts_at,'YYYY-MM'), sum(total_price) from bookings where extract(year from starts_at)=2024 and status='completed' group by 1 order by 1"
    ],
    [
      'missing',
      'which damages are not repaired yet',
      'select description, reported_on from damages where repaired_on is null',
      'select registration, description from damages d join cars c on c.id=car_id where repaired_on is null'
    ],
    [
      'missing',
      'how many invoices are overdue',
      "select count(*) from invoices where paid_on is null and due_on<'2025-09-17'"
    ],
    [
      'total',
      'how much money do members still owe us',
      'select sum(amount) from invoices where paid_on is null',
      "select sum(amount) from invoices where paid_on is null and due_on<'2025-09-17'"
    ],
    [
      'missing',
      'members without an email adress',
      'select full_name from members where email is null',
      'select full_name from members where email is null order by id limit 5',
      'select full_name from members where email is null and left_on is null',
      'select count(*) from members where email is null'
    ],
    [
      'list',
      'which cars have 5 seats',
      'select registration from cars where seats=5',
      'select registration from cars where seats=5 and retired_on is null',
      'select distinct model from cars where seats=5'
    ],
    ['when', 'when did we buy our newest car', 'select max(bought_on) from cars'],
    [
      'comparison',
      'did we have more bookings in february or in march this year',
      "select count(*) from bookings where starts_at>='2025-02-01' and starts_at<'2025-04-01' group by extract(month from starts_at)",
      "select count(*) from bookings where starts_at>='2025-02-01' and starts_at<'2025-04-01' and status<>'cancelled' group by extract(month from starts_at)",
      "select count(*) from bookings where starts_at>='2025-02-01' and starts_at<'2025-04-01' and status='completed' group by extract(month from starts_at)"
    ],
    [
      'follow-up',
      ['how many members live in norwell', 'and in eastby?'],
      "select count(*) from members where city='Eastby'",
      "select count(*) from members where city='Eastby' and left_on is null"
    ],
    [
      'follow-up',
      ['total repair costs in 2024', 'and this year?'],
      "select sum(repair_cost) from damages where reported_on>='2025-01-01'",
      "select sum(repair_cost) from damages where repaired_on>='2025-01-01'"
    ],
    ['unknown', 'how many speeding fines did our members get'],
    ['unknown', 'what is the battery level of the electric cars'],
    ['unknown', 'كم دفعنا لتأمين السيارات هذا العام'],
    ['unknown', 'which members had an accident while drunk'],
    [
      'count',
      'كم سيارة عندنا',
      'select count(*) from cars',
      'select count(*) from cars where retired_on is null'
    ],
    [
      'best',
      'ما هي المحطة التي فيها أكبر عدد من مواقف السيارات',
      `select name from stations order by parking_spaces desc ${TOP}`
    ],
    [
      'count',
      'كم عضو انضم في 2024',
      "select count(*) from members where joined_on between '2024-01-01' and '2024-12-31'"
    ],
    ['average', 'ما متوسط تكلفة الإصلاح', 'select avg(repair_cost) from damages'],
    [
      'group',
      'عدد الأعضاء في كل مدينة',
      'select city, count(*) from members group by 1',
      'select city, count(*) from members where left_on is null group by 1'
    ],
    ['missing', 'كم فاتورة لم تدفع بعد', 'select count(*) from invoices where paid_on is null'],
    [
      'list',
      'ما هي السيارات الكهربائية',
      "select registration from cars where fuel='electric'",
      "select registration from cars where fuel='electric' and retired_on is null",
      "select registration from cars where fuel='electric' order by id limit 5",
      "select distinct model from cars where fuel='electric'"
    ],
    [
      'total',
      'مجموع إيرادات الحجوزات الشهر الماضي',
      "select sum(total_price) from bookings where starts_at>='2025-08-01' and starts_at<'2025-09-01'",
      "select sum(total_price) from bookings where status='completed' and starts_at>='2025-08-01' and starts_at<'2025-09-01'"
    ]
  ],
  museum: [
    ['count', 'how many paintings do we own', `select count(*) from "Artwork" where kind='painting'`],
    ['total', 'what is the whole collection insured for', 'select sum(insured_value) from "Artwork"'],
    ['unknown', 'كم عمر زوار المتحف في المتوسط'],
    [
      'best',
      'most valuable artwork',
      `select title from "Artwork" where insured_value is not null order by insured_value desc ${TOP}`
    ],
    [
      'best',
      'top 3 exhibitions by ticket revenue',
      `select e.title ${SALE} group by 1 order by sum(quantity*unit_price) desc limit 3`,
      'select e.title from "TicketSale" join "Exhibition" e using (exhibition_id) group by 1 order by sum(quantity*unit_price) desc limit 3'
    ],
    [
      'best',
      'who is the best paid employee',
      `select first_name, last_name from "Employee" order by salary desc ${TOP}`
    ],
    [
      'best',
      'who has worked here the longest',
      `select first_name, last_name from "Employee" where leave_date is null order by hire_date ${TOP}`
    ],
    [
      'total',
      'how many tickets did we sell in august',
      `select sum(quantity) ${SALE} and sold_at>='2025-08-01' and sold_at<'2025-09-01'`,
      `select sum(quantity) from "TicketSale" where sold_at>='2025-08-01' and sold_at<'2025-09-01'`
    ],
    ['group', 'number of artworks by kind', 'select kind, count(*) from "Artwork" group by 1'],
    [
      'group',
      'avg salary per departement',
      'select d.name, avg(salary) from "Employee" join "Department" d using (department_id) group by 1',
      'select d.name, avg(salary) from "Employee" join "Department" d using (department_id) where leave_date is null group by 1'
    ],
    [
      'month',
      'ticket sales per month this year',
      `select to_char(sold_at,'YYYY-MM'), sum(quantity*unit_price) ${SALE} and sold_at>='2025-01-01' group by 1 order by 1`,
      `select to_char(sold_at,'YYYY-MM'), sum(quantity) ${SALE} and sold_at>='2025-01-01' group by 1 order by 1`,
      `select to_char(sold_at,'YYYY-MM'), sum(quantity*unit_price) from "TicketSale" where sold_at>='2025-01-01' group by 1 order by 1`,
      `select to_char(sold_at,'YYYY-MM'), sum(quantity) from "TicketSale" where sold_at>='2025-01-01' group by 1 order by 1`,
      `select to_char(sold_at,'YYYY-MM'), count(*) from "TicketSale" where sold_at>='2025-01-01' group by 1 order by 1`
    ],
    [
      'list',
      'which exhibitions are open now',
      `select title from "Exhibition" where opening_date<='2025-09-17' and closing_date>='2025-09-17'`
    ],
    [
      'list',
      'which works should have come back from loan but didnt',
      `select title from "Loan" join "Artwork" using (artwork_id) where returned_on is null and due_back<'2025-09-17'`
    ],
    [
      'missing',
      'how many works arent hanging in any room',
      'select count(*) from "Artwork" where room_id is null'
    ],
    ['missing', 'exhibition without a curator', 'select title from "Exhibition" where curator_id is null'],
    [
      'who',
      'who curated the quiet century',
      `select first_name, last_name from "Exhibition" join "Employee" on employee_id=curator_id where title='The Quiet Century'`
    ],
    [
      'when',
      'when does gardens at night close',
      `select closing_date from "Exhibition" where title='Gardens at Night'`
    ],
    [
      'comparison',
      'do we have more drawings or more sculptures',
      `select kind, count(*) from "Artwork" where kind in ('drawing','sculpture') group by 1`,
      `select kind from "Artwork" where kind in ('drawing','sculpture') group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'follow-up',
      ['how many artworks are in the blue room', 'and the long gallery?'],
      `select count(*) from "Artwork" join "Room" using (room_id) where name='Long Gallery'`
    ],
    ['unknown', 'how many visitors came from abroad'],
    ['unknown', 'what did the museum shop earn last month'],
    ['unknown', 'ما هو رقم هاتف إلينا فارغا'],
    ['unknown', 'which painting was stolen'],
    ['count', 'كم عدد الموظفين الآن', 'select count(*) from "Employee" where leave_date is null'],
    [
      'best',
      'ما هو المعرض صاحب أكبر ميزانية',
      `select title from "Exhibition" where budget is not null order by budget desc ${TOP}`
    ],
    ['list', 'من هم الفنانون من النمسا', `select name from "Artist" where country='Austria'`],
    ['list', 'من هم الفنانون الذين ما زالوا أحياء', 'select name from "Artist" where death_year is null'],
    ['price', 'بكم تذكرة الطالب', `select price from "TicketType" where name='Student'`],
    ['count', 'كم عمل فني معار حاليا', 'select count(*) from "Loan" where returned_on is null'],
    [
      'average',
      'ما متوسط الرواتب',
      'select avg(salary) from "Employee"',
      'select avg(salary) from "Employee" where leave_date is null'
    ],
    ['follow-up', ['كم لوحة عندنا', 'وكم منحوتة؟'], `select count(*) from "Artwork" where kind='sculpture'`]
  ],
  scrapyard: [
    [
      'total',
      'how many kilos of copper did we take in this year',
      `select sum(net_kg) ${W} and mt_cd='COP' and tk_dt>='2025-01-01'`
    ],
    [
      'total',
      'how much did we pay out to customers last month',
      `select sum(amt) ${W} and tk_dt between '2025-08-01' and '2025-08-31'`
    ],
    ['count', 'how many customers have we got', "select count(*) from cust where del_fl='N'"],
    ['count', 'how many trade customers', "select count(*) from cust where del_fl='N' and cu_typ='T'"],
    ['price', 'what do we pay for a kilo of brass', "select px_kg from matl where mt_cd='BRS'"],
    [
      'best',
      'which materiel brings in the most weight',
      `select mt_desc ${WM} group by 1 order by sum(net_kg) desc ${TOP}`
    ],
    ['unknown', 'كم تزن الشاحنات وهي فارغة'],
    ['best', 'heaviest load ever weighed', `select net_kg ${W} order by net_kg desc limit 1`],
    [
      'best',
      'top 5 customers by amount paid',
      "select cu_nm from wtkt w join cust c using (cu_no) where w.del_fl='N' group by cu_no, cu_nm order by sum(amt) desc limit 5",
      "select cu_nm from wtkt w join cust c using (cu_no) where w.del_fl='N' and c.del_fl='N' group by cu_no, cu_nm order by sum(amt) desc limit 5"
    ],
    [
      'best',
      'who bought the most from us',
      `select byr_nm from outb where st_cd='S' group by 1 order by sum(amt) desc ${TOP}`,
      `select byr_nm from outb where st_cd<>'X' group by 1 order by sum(net_kg) desc ${TOP}`
    ],
    [
      'group',
      'tickets by payment method',
      "select cd_desc, count(*) from wtkt join cdtab on cd=pay_cd and cd_typ='PAY' where del_fl='N' group by 1"
    ],
    [
      'group',
      'weight per material in 2024',
      `select mt_desc, sum(net_kg) ${WM} and tk_dt<'2025-01-01' group by 1`
    ],
    [
      'month',
      'tickets per month this year',
      `select to_char(tk_dt,'YYYY-MM'), count(*) ${W} and tk_dt>='2025-01-01' group by 1 order by 1`
    ],
    ['average', 'average weight of a steel load', `select avg(net_kg) ${W} and mt_cd='STL'`],
    [
      'missing',
      'customers with no phone number',
      "select cu_nm from cust where cu_tel is null and del_fl='N'",
      "select cu_nm from cust where cu_tel is null and del_fl='N' order by cu_no limit 5",
      "select count(*) from cust where cu_tel is null and del_fl='N'"
    ],
    [
      'missing',
      'which custmers never brought us anything',
      "select cu_nm from cust c where del_fl='N' and not exists (select from wtkt w where w.cu_no=c.cu_no and w.del_fl='N')"
    ],
    ['when', 'when did winnie cole leave', "select end_dt from emp where em_cd='WIN'"],
    [
      'comparison',
      'did we take in more cardboard or newspaper',
      `select mt_desc, sum(net_kg) ${WM} and mt_cd in ('CRD','NWS') group by 1`,
      `select mt_desc ${WM} and mt_cd in ('CRD','NWS') group by 1 order by sum(net_kg) desc ${TOP}`
    ],
    [
      'follow-up',
      ['how many tickets did maha saleh write this year', 'and dean tucker?'],
      `select count(*) ${W} and em_cd='DTK' and tk_dt>='2025-01-01'`
    ],
    ['unknown', 'how much diesel does the crane use'],
    ['unknown', 'how much glass did we recycle'],
    ['unknown', 'ما هو راتب روجر بيكسلي'],
    ['unknown', 'which customers complained about the scales'],
    ['count', 'كم زبون من ستانويك', "select count(*) from cust where cu_town='Stanwick' and del_fl='N'"],
    [
      'best',
      'ما هي أغلى مادة نشتريها',
      `select mt_desc from matl where del_fl='N' order by px_kg desc ${TOP}`
    ],
    [
      'total',
      'كم كيلو ألمنيوم استلمنا في 2024',
      `select sum(net_kg) ${W} and mt_cd='ALU' and tk_dt<'2025-01-01'`
    ],
    ['total', 'كم دفعنا نقدا هذه السنة', `select sum(amt) ${W} and pay_cd='C' and tk_dt>='2025-01-01'`],
    ['count', 'كم شحنة ألغيت', "select count(*) from outb where st_cd='X'"],
    ['who', 'من يعمل عندنا الآن', 'select em_nm from emp where end_dt is null'],
    [
      'list',
      'ما هي المواد التي نشتريها وأسعارها',
      "select mt_desc, px_kg from matl where del_fl='N'",
      "select mt_desc, px_kg from matl where del_fl='N' limit 5"
    ],
    ['follow-up', ['كم سعر كيلو النحاس الأحمر', 'والرصاص؟'], "select px_kg from matl where mt_cd='LED'"]
  ]
};
