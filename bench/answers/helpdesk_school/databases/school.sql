-- SCHOLA pupil administration v3 (taken over from the AS/400, 2003). Dates are YYYYMMDD, 0 = none. del_ind 1 = deleted
create function pg_temp.u(g bigint, k bigint) returns float8 language sql immutable as $$
  select ((((g*48271+k*69621+977)%2147483647)*((g*48271+k*69621+977)%2147483647)%2147483647)%100003)/100003.0 $$;
create function pg_temp.n(d date) returns int language sql immutable as $$ select to_char(d,'YYYYMMDD')::int $$;
create table sch_pup (pu_no int, pu_snm varchar(25), pu_fnm varchar(20), pu_sex char(1), pu_dob int, cl_cd varchar(3), pu_town varchar(20), pu_tel varchar(15), pu_entdt int, pu_lvdt int default 0, del_ind smallint default 0);
create table sch_cls (cl_cd varchar(3), cl_yr smallint, tc_cd char(3), cl_room varchar(5), del_ind smallint default 0);
create table sch_tch (tc_cd char(3), tc_nm varchar(30), sb_cd char(2), tc_wkhr smallint, tc_entdt int, tc_lvdt int default 0, del_ind smallint default 0);
create table sch_sub (sb_cd char(2), sb_nm varchar(25));
create table sch_mrk (mk_no int, pu_no int, sb_cd char(2), tc_cd char(3), mk_dt int, mk_typ char(1), mk_pct smallint, del_ind smallint default 0);
create table sch_abs (ab_no int, pu_no int, ab_dt int, ab_less smallint, ab_rsn char(1), ab_exc char(1), del_ind smallint default 0);
create table sch_fee (fe_no int, pu_no int, fe_typ char(2), fe_dt int, fe_duedt int, fe_amt numeric(9,2), fe_st char(1), fe_pddt int default 0, del_ind smallint default 0);
create table sch_cod (cod_tp varchar(8), cod_val varchar(3), cod_txt varchar(30));
insert into sch_cod values ('SEX','M','Boy'),('SEX','F','Girl'),('ABSRSN','I','Illness'),('ABSRSN','D','Doctor or dentist'),('ABSRSN','F','Family reasons'),('ABSRSN','T','Truancy'),('ABSRSN','S','Sports event'),
 ('ABSEXC','Y','Excused'),('ABSEXC','N','Unexcused'),('MRKTYP','W','Written test'),('MRKTYP','O','Oral'),('MRKTYP','H','Homework'),('MRKTYP','E','Exam'),
 ('FEETYP','TU','Tuition'),('FEETYP','LU','Lunch'),('FEETYP','BU','Bus'),('FEETYP','TR','School trip'),('FEETYP','BK','Books'),('FEEST','O','Open'),('FEEST','P','Paid'),('FEEST','W','Waived');
insert into sch_sub values ('MA','Maths'),('EN','English'),('PH','Physics'),('CH','Chemistry'),('BI','Biology'),('HI','History'),('GE','Geography'),('FR','French'),('AR','Art'),('PE','Sport');
insert into sch_tch values ('ALD','Mrs J. Alder','MA',24,19980901,0,0),('BRN','Mr P. Brennan','EN',22,20110901,0,0),('CHO','Ms L. Chowdhury','PH',20,20170109,0,0),('DRA','Mr S. Drake','MA',25,20140901,0,0),
 ('ELK','Mrs R. Elkin','CH',18,20050901,0,0),('FAY','Ms N. Fayed','FR',21,20190902,0,0),('GOR','Mr T. Gorman','HI',23,19950901,20240731,0),('HUX','Mr D. Huxley','BI',19,20080107,0,0),
 ('IRV','Ms C. Irving','EN',24,20220901,0,0),('JES','Mr O. Jessop','PE',26,20160901,0,0),('KAN','Mrs A. Kanter','GE',17,20020902,0,0),('LOW','Ms H. Lowry','AR',12,20200901,0,0),
 ('MOR','Mr B. Morland','MA',14,20240902,0,0),('NOV','Ms E. Novak','HI',22,20240902,0,0),('OAK','Mr F. Oakes','PH',20,20130902,20250725,0),('PRI','Mrs V. Pritchard','EN',16,20090901,0,0),('ZZZ','TEST TEACHER','MA',0,20030101,0,1);
insert into sch_cls values ('7A',7,'ALD','101',0),('7B',7,'IRV','102',0),('7C',7,'FAY','104',0),('8A',8,'DRA','105',0),('8B',8,'NOV','107',0),('8C',8,'JES','G2',0),('9A',9,'HUX','201',0),('9B',9,'KAN','203',0),
 ('10A',10,'BRN','204',0),('10B',10,'CHO','206',0),('11A',11,'ELK','L1',0),('11B',11,'PRI','208',0),('12A',12,'MOR','301',0),('9C',9,'GOR','202',1);
insert into sch_pup
select 2000+g, (array['Whitmore','Ashby','Bakshi','Calloway','Denholm','Egerton','Farouk','Gilmore','Hartley','Iqbal','Jarrow','Kowalski','Lockwood','Mercer','Nwosu','Osgood','Penrose','Quinlan','Rashid'])[1+g%19],
 case when sx='F' then (array['Clara','Maya','Sophie','Leila','Ruth','Zoe','Ellen','Priya','Nora','Abigail','Hazel','Ingrid','Tessa','Amal','Freya','Louise','Bethan','Yara','Martha'])[1+(g/19)%19] else (array['Owen','Tariq','Felix','Jude','Marek','Callum','Elias','Rory','Simon','Kofi','Dylan','Hamza','Oscar','Piers','Toby','Luca','Adnan','Gareth','Neil'])[1+(g/19)%19] end,
 sx, pg_temp.n((date '2013-09-01'-(yr-7)*365-(yr-7)/4+floor(364*pg_temp.u(g,2))::int)), cl, (array['Wickham','Wickham','Holbrook','Wickham','Stenning','Holbrook','Upper Tarrant','Stenning','Wickham','Little Marl'])[1+floor(10*pg_temp.u(g,3))::int],
 case when g%23=7 then null else '01632 '||(960000+g*97) end,
 case when g%29=3 then pg_temp.n((ent+interval '4 months 6 days')::date) else pg_temp.n(ent) end,
 case when g%15=8 then (array[20240719,20250725,20241220,20251219,20250404])[1+(g/15)%5] else 0 end, case when g%67=20 then 1 else 0 end
from (select g, sx, cl, regexp_replace(cl,'\D','')::int yr, make_date(2032-regexp_replace(cl,'\D','')::int,9,1) ent
 from (select g, case when pg_temp.u(g,1)<0.53 then 'F' else 'M' end sx, (array['7A','7A','7B','7B','7C','8A','8A','8B','8B','8C','9A','9A','9B','9B','9B','10A','10A','10B','10B','11A','11A','11B','12A','7C','8C','11B','10A'])[1+floor(27*pg_temp.u(g,4))::int] cl from generate_series(1,345) g) a) b;
update sch_pup set pu_lvdt=0 where pu_lvdt>0 and pu_lvdt<pu_entdt;
create temp table sdays as select d::date d, row_number() over (order by d) i from generate_series(timestamp '2024-02-26','2026-02-25','1 day') d
 where extract(dow from d) between 1 and 5 and not (to_char(d,'MMDD') between '0726' and '0903' or to_char(d,'MMDD')>='1221' or to_char(d,'MMDD')<='0103' or to_char(d,'MMDD') between '0405' and '0416');
insert into sch_mrk
select 50000+row_number() over (order by d,g), pu_no, sb, (select tc_cd from sch_tch t where t.sb_cd=sb and t.del_ind=0 and tc_entdt<=pg_temp.n(d) and (tc_lvdt=0 or tc_lvdt>=pg_temp.n(d)) order by (ascii(tc_cd)*(ascii(cl_cd)+length(cl_cd)))%7, tc_cd limit 1),
 pg_temp.n(d), (array['W','O','W','H','W','E','O'])[1+g%7], case when g%43=5 then null else least(100,greatest(12, round(60+b+(pg_temp.u(p.pu_no,20)-0.5)*34+(pg_temp.u(g,21)-0.5)*44))) end, case when g%59=17 then 1 else 0 end
from (select g, 2001+floor(345*pg_temp.u(g,22))::int pn, (array['MA','EN','MA','FR','PH','EN','BI','HI','MA','CH','GE','EN','AR','PE','FR'])[1+floor(15*pg_temp.u(g,23))::int] sb, 1+floor((select count(*) from sdays)*g/3600.0001)::int i from generate_series(1,3600) g) x
join sdays using (i) join sch_pup p on p.pu_no=pn and p.del_ind=0 join (values ('MA',-3.1),('EN',4.2),('PH',-6.4),('CH',-1.0),('BI',3.0),('HI',5.5),('GE',7.3),('FR',0.8),('AR',14.6),('PE',17.9)) s(sc,b) on sc=sb
where pu_entdt<=pg_temp.n(d) and (pu_lvdt=0 or pu_lvdt>=pg_temp.n(d));
insert into sch_abs
select 8000+row_number() over (order by d,g), pu_no, pg_temp.n(d), case when r='D' then 1+g%3 when r='T' then 2+g%4 else 6 end, r, case when r='T' or (r='F' and g%2=0) or g%37=4 then 'N' else 'Y' end, case when g%53=30 then 1 else 0 end
from (select distinct on (d,pn) * from (select g, 2001+floor(345*power(pg_temp.u(g,30),1.7))::int*76%345 pn, (array['I','I','D','I','F','T','I','S','I','D','I'])[1+floor(11*pg_temp.u(g,31))::int] r,
  1+floor((select count(*) from sdays)*g/1500.0001)::int i from generate_series(1,1500) g) y join sdays using (i) order by d,pn,g) x
join sch_pup p on p.pu_no=pn where pu_entdt<=pg_temp.n(d) and (pu_lvdt=0 or pu_lvdt>=pg_temp.n(d)) and p.del_ind=0;
insert into sch_fee
select 30000+row_number() over (order by d,t,pu_no), pu_no, t, pg_temp.n(d), pg_temp.n(d+30), a, case when (pu_no*7+k)%71=3 then 'W' when pd>=date '2026-02-25' or (d>'2025-08-01' and (pu_no*13+k*5)%47=6) then 'O' else 'P' end,
 case when (pu_no*7+k)%71=3 or pd>=date '2026-02-25' or (d>'2025-08-01' and (pu_no*13+k*5)%47=6) then 0 else pg_temp.n(pd) end, case when (pu_no+k)%83=40 then 1 else 0 end
from (select p.pu_no, t, d, k, a, d+3+floor(44*power(pg_temp.u(p.pu_no*50+k,40),1.5))::int pd from sch_pup p
 join (values (2,'TU',date '2024-09-04',445.00),(3,'TU','2025-01-06',445.00),(5,'TU','2025-09-04',468.50),(6,'TU','2026-01-05',468.50),
  (7,'BU','2024-09-10',96.00),(8,'BU','2025-01-13',96.00),(9,'BU','2025-09-10',104.50),(10,'BU','2026-01-12',104.50),(11,'LU','2024-09-16',138.00),(12,'LU','2025-02-03',138.00),(13,'LU','2025-09-15',147.25),(14,'LU','2026-02-02',147.25),
  (15,'TR','2024-05-13',65.00),(16,'TR','2025-05-12',72.00),(17,'TR','2026-01-19',81.00),(19,'BK','2025-09-05',41.80)) f(k,t,d,a)
  on p.pu_entdt<=pg_temp.n(d) and (p.pu_lvdt=0 or p.pu_lvdt>=pg_temp.n(d)) and (t='TU' or (t='BU' and p.pu_town<>'Wickham') or (t='LU' and p.pu_no%3<>1) or (t='TR' and (p.pu_no+k)%6=1) or (t='BK' and p.pu_no%2=0)) where p.del_ind=0) x;
drop table sdays;
drop function pg_temp.u(bigint,bigint);
drop function pg_temp.n(date);
