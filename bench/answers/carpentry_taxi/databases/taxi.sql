-- DISPATCH rel. 4 (AS/400), tables taken over as they were
create function mix(n int, salt int) returns int language sql immutable as 'select ((((n::bigint*n*37 + n::bigint*48271 + salt::bigint*7368787) % 2147483647) * 69621 % 2147483647) / 1000 % 100003)::int';
create table tx_code (cd_type varchar(6), cd_val varchar(2), cd_text varchar(30));
create table tx_drv (dr_no int, dr_name varchar(30), dr_tel varchar(15), dr_shift char(1), dr_licexp int, dr_start int, dr_end int, dr_rs char(1));
create table tx_veh (vh_no int, vh_plate varchar(10), vh_make varchar(25), vh_type char(1), vh_year int, vh_odo int, vh_inspdt int, vh_rs char(1));
create table tx_acct (ac_no int, ac_name varchar(30), ac_tel varchar(15), ac_contact varchar(25), ac_crlim numeric(9,2), ac_rs char(1));
create table tx_zone (zn_cd char(2), zn_name varchar(25));
create table tx_job (jb_no int, jb_date int, jb_time int, jb_drno int, jb_vhno int, jb_acno int, jb_fromzn char(2), jb_tozn char(2), jb_pax int, jb_km numeric(6,1), jb_fare numeric(8,2), jb_tip numeric(6,2), jb_pay char(1), jb_src char(1), jb_stat char(1), jb_rs char(1));
create table tx_fuel (fl_no int, fl_date int, fl_vhno int, fl_ltr numeric(6,2), fl_amt numeric(8,2), fl_odo int, fl_rs char(1));
create table tx_cmpl (cp_no int, cp_date int, cp_drno int, cp_jbno int, cp_type char(1), cp_text varchar(60), cp_closed int, cp_rs char(1));
insert into tx_code values ('PAY','C','Cash'),('PAY','K','Card'),('PAY','A','Account'),('SRC','T','Telephone'),('SRC','W','Website'),('SRC','S','Street'),('JSTAT','B','Booked'),('JSTAT','D','Done'),('JSTAT','X','Cancelled'),('JSTAT','N','No-show'),
('VTYPE','S','Saloon'),('VTYPE','E','Estate'),('VTYPE','M','Minibus'),('VTYPE','W','Wheelchair'),('SHIFT','D','Day'),('SHIFT','N','Night'),('CPTYP','L','Late'),('CPTYP','R','Rude driver'),('CPTYP','O','Overcharged'),('CPTYP','P','Lost property'),('RS','A','Active record'),('RS','D','Deleted record');
insert into tx_zone values ('CT','City Centre'),('ST','Railway Station'),('AP','Airport'),('HO','Hospital'),('NB','Northbank'),('UN','University'),('WF','Westfield'),('DK','Docklands'),('HL','Hillside'),('OT','Out of Town');
insert into tx_drv values
(201,'Ron Pickering','07700 900201','D',20280314,20040607,0,'A'),(204,'Abdul Rahimi','07700 900204','N',20270902,20110214,0,'A'),(207,'Sheila Grant','07700 900207','D',20260611,20130902,0,'A'),(209,'Viktor Danko','07700 900209','N',20290120,20150316,0,'A'),
(212,'Hassan Mourad','07700 900212','D',20270405,20160801,0,'A'),(215,'Colin Frayne','07700 900215','N',20241130,20090420,20241031,'A'),(218,'Teresa Lobo','07700 900218','D',20260729,20180521,0,'A'),(221,'Ibrahim Salman','07700 900221','N',20281017,20190107,0,'A'),
(224,'Wayne Docherty',null,'D',20260118,20200210,20250930,'A'),(226,'Joyce Adeyemi','07700 900226','D',20300226,20210614,0,'A'),(229,'Marek Wolny','07700 900229','N',20260903,20220905,0,'A'),(231,'Test Driver',null,'D',0,20230101,0,'D'),
(233,'Keith Sumner','07700 900233','D',20270813,20240108,0,'A'),(236,'Rania Fares','07700 900236','D',20290506,20250203,0,'A'),(238,'Luis Montero','07700 900238','N',20300911,20251006,0,'A');
insert into tx_veh values
(11,'HK17 TRE','Skoda Octavia','S',2017,318450,20260914,'A'),(12,'HK18 BNV','Toyota Prius','S',2018,287120,20261102,'A'),(14,'LR19 OXD','Toyota Prius','S',2019,241890,20260508,'A'),(15,'LR19 PAW','Skoda Superb','E',2019,233075,20270121,'A'),
(17,'DM20 KFJ','Ford Tourneo','M',2020,176340,20260730,'A'),(18,'DM20 KGL','Volkswagen Caddy','W',2020,149820,20260419,'A'),(21,'NV21 ESH','Toyota Corolla','S',2021,158660,20261216,'A'),(22,'NV21 RUC','Toyota Corolla','E',2021,163205,20270309,'A'),
(24,'YP23 MLO','Kia Niro','S',2023,88410,20260622,'A'),(25,'YP24 ZAB','Mercedes Vito','M',2024,61730,20270416,'A'),(26,'YP25 CDU','Kia Niro','S',2025,27950,20270518,'A'),(8,'FG12 LLT','Vauxhall Insignia','S',2012,402300,20240902,'D');
insert into tx_acct values
(5001,'Grand Imperial Hotel','01632 961110','Mr Fairley',150,'A'),(5002,'St Luke''s Hospital','01632 961122','Transport desk',300,'A'),(5003,'Bexton University','01632 961135','Ms Oduya',120,'A'),(5004,'Lowry & Finch Solicitors','01632 961148','P. Finch',60,'A'),(5005,'Dockside Shipping','01632 961150','Anders',80,'A'),
(5006,'Moorland Care Home','01632 961163','Sister Agnes',60,'A'),(5007,'Carver Engineering',null,'Stores',50,'D'),(5008,'City Council Schools','01632 961187','Mrs Whelan',200,'A'),(5009,'Radio Bexton','01632 961199',null,75,'A');

insert into tx_job select 41000+row_number() over (order by d,tm,g), to_char(d,'YYYYMMDD')::int, tm/60*100+tm%60, dr, vh, ac, f, t, 1+mix(g,1)%10/4+mix(g,2)%13/12*2, case when st='D' then km else 0 end, case when st='D' then round(3.4+km*case when d<'2025-04-01' then 1.75 else 1.9 end+case when tm>1320 or tm<360 then 2.5 else 0 end,1) else 0 end,
 case when st='D' and ac=0 and mix(g,3)%5=0 then 0.5+mix(g,4)%7*0.5 else 0 end, case when ac>0 then 'A' when mix(g,5)%100<case when d<'2025-06-01' then 46 else 31 end then 'C' else 'K' end,
 case when ac>0 then 'T' when mix(g,6)%100<48 or st='B' and mix(g,6)%100>80 then 'T' when mix(g,6)%100<case when d<'2025-06-01' then 69 else 81 end then 'W' else 'S' end, st, case when mix(g,7)%67=9 then 'D' else 'A' end
from (select g, d, tm, case when mix(g,10)%9=2 then 5001+(array[0,1,1,7,2,0,3,4,5,1,7,8,0,2])[1+mix(g,11)%14] else 0 end ac,
  case when d>'2026-05-27' or d='2026-05-27' and tm>590 then 'B' when mix(g,12)%100<8 then 'X' when mix(g,12)%100<11 then 'N' else 'D' end st,
  f, t, round((case when t='OT' then 29+mix(g,15)%971/10.0 when 'AP' in (f,t) then 17.5 when f=t then 1.6 else 4.2 end+mix(g,13)%97/10.0)::numeric,1) km, dv.dr_no dr, (array[12,21,14,11,24,22,15,17,18,25,12,21,26])[1+(dv.dr_no*3+extract(month from d)::int/5+mix(g,14)%5/4)%13] vh
 from (select g, date '2024-05-28'+floor(735*power(g/2960.0,0.82))::int d, (array['CT','ST','CT','AP','HO','NB','ST','UN','WF','CT','DK','HL','ST','CT'])[1+mix(g,16)%14] f, case when mix(g,25)%71=8 then 'OT' else (array['CT','AP','NB','HO','ST','WF','HL','NB','UN','DK','CT','WF','AP'])[1+mix(g,17)%13] end t,
   (array[7,8,8,9,12,15,16,17,17,18,20,22,23,1,8,10,17,13,19])[1+mix(g,18)%19]*60+mix(g,19)%60 tm from generate_series(1,2959) g) a
 cross join lateral (select dr_no from tx_drv where dr_rs='A' and dr_start<=to_char(d,'YYYYMMDD')::int and (dr_end=0 or dr_end>=to_char(d,'YYYYMMDD')::int) and dr_shift=case when tm between 360 and 1079 then 'D' else 'N' end order by mix(g+dr_no*31,20)%1000*(1+dr_no%5*0.3), dr_no limit 1) dv) b;
update tx_job set jb_vhno=24 where jb_vhno=26 and jb_date<20250901;
update tx_job set jb_drno=0, jb_vhno=0 where jb_stat='B' and jb_no%3=0;

insert into tx_fuel select 8000+row_number() over (order by d,g), to_char(d,'YYYYMMDD')::int, v.vh_no, l, round(l*(1.38+mix(g,31)%23/100.0)::numeric,2), v.vh_odo-((date '2026-05-27'-d)*(70+v.vh_no%7*6)), case when mix(g,32)%83=5 then 'D' else 'A' end
from (select g, date '2024-05-29'+g*727/340 d, (array[12,21,14,11,24,22,15,17,18,21,12,14,26,21,25,24])[1+mix(g,33)%16] v, round((24+mix(g,34)%290/10.0)::numeric,2) l0 from generate_series(1,340) g) a join tx_veh v on v.vh_no=case when a.v=26 and d<'2025-09-01' then 15 else a.v end cross join lateral (select l0+case when v.vh_type='M' then 17.35 else 0 end l) b;

insert into tx_cmpl select 700+row_number() over (order by jb_date,jb_no), to_char(d,'YYYYMMDD')::int, jb_drno, jb_no, ty, case ty when 'L' then (array['Came 25 min late','Missed train','Late for appointment'])[1+jb_no%3] when 'R' then (array['Shouted at passenger','Refused to help with bags'])[1+jb_no%2] when 'O' then (array['Took the long way','Fare higher than quoted'])[1+jb_no%2] else (array['Umbrella left on back seat','Phone left in car','Black wallet'])[1+jb_no%3] end,
 case when d>'2026-03-20' and jb_no%2=0 or d>'2026-05-18' then 0 else to_char(least(d+2+mix(jb_no,41)%19,date '2026-05-26'),'YYYYMMDD')::int end, case when mix(jb_no,42)%23=3 then 'D' else 'A' end
from (select *, least(to_date(jb_date::text,'YYYYMMDD')+mix(jb_no,43)%3,date '2026-05-27') d, (array['L','P','L','R','O','L','P'])[1+mix(jb_no,44)%7] ty from tx_job where jb_stat='D' and jb_rs='A' and mix(jb_no,45)%17=6) j;
drop function mix;
