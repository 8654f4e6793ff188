-- plant hire system, taken over from the AS/400 in 2003
create table rm_code (k_type varchar(6), k_code varchar(3), k_text varchar(30));
create table rm_depot (d_code char(2), d_name varchar(25), d_tel varchar(15), d_mgr char(3));
create table rm_staff (s_code char(3), s_name varchar(30), s_job char(1), s_depot char(2), s_from int, s_to int);
create table rm_cust (c_no int, c_name varchar(30), c_town varchar(20), c_tel varchar(15), c_type char(1), c_limit numeric(9,2), c_stop char(1), c_del char(1) default 'N');
create table rm_mach (m_no char(5), m_desc varchar(30), m_type char(2), m_make varchar(15), m_depot char(2), m_year int, m_price numeric(10,2), m_rate numeric(8,2), m_stat char(1), m_del char(1) default 'N');
create table rm_hire (h_no int, h_cust int, h_mach char(5), h_depot char(2), h_out int, h_due int, h_back int, h_days int, h_rate numeric(8,2), h_amt numeric(10,2), h_stat char(1), h_del char(1) default 'N');
create table rm_rep (r_no int, r_mach char(5), r_in int, r_done int, r_fault char(2), r_mech char(3), r_hrs numeric(5,1), r_parts numeric(9,2), r_cost numeric(9,2), r_del char(1) default 'N');
insert into rm_code values ('MTYPE','EX','Excavator'),('MTYPE','DU','Dumper'),('MTYPE','RO','Roller'),('MTYPE','GE','Generator'),('MTYPE','LI','Lift'),('MTYPE','CO','Compressor'),('MTYPE','MX','Concrete mixer'),
('MSTAT','A','Available'),('MSTAT','H','On hire'),('MSTAT','W','In workshop'),('MSTAT','S','Sold'),
('HSTAT','O','Out'),('HSTAT','B','Back'),('HSTAT','R','Reserved'),('HSTAT','X','Cancelled'),
('CTYPE','T','Trade'),('CTYPE','P','Private'),('CTYPE','C','Council'),
('FAULT','HY','Hydraulics'),('FAULT','EN','Engine'),('FAULT','EL','Electrics'),('FAULT','TR','Tracks and tyres'),('FAULT','SV','Service'),('JOB','M','Manager'),('JOB','F','Fitter'),('JOB','C','Counter');
insert into rm_depot values ('NO','Norwick','0555 410200','HBR'),('SE','Selham','0555 622310','JNO'),('KI','Kingsford','0555 733940','AMT'),('PO','Portlow','0555 818050','LDW');
insert into rm_staff values ('HBR','Helen Brandt','M','NO',20060403,0),('JNO','Jack Nolan','M','SE',20120917,0),('AMT','Amir Tahan','M','KI',20180305,0),('LDW','Linda Dewar','M','PO',20210601,0),
('PKS','Paul Kessler','F','NO',19990823,0),('TOB','Terry Obi','F','SE',20150112,0),('MGR','Mick Grant','F','KI',20020506,20250831),('SVA','Sana Varga','F','KI',20250901,0),
('DLY','Dora Lyle','C','NO',20170220,0),('RFN','Rob Finch','C','SE',20191104,0),('WHS','Wendy Hirst','C','KI',20100614,20240329),('CPE','Colin Peel','C','PO',20220815,0);
insert into rm_cust select g, case when t='P' then l||(array[', A.',', J.',', M.',', S.'])[1+g/14%4] when t='C' then (array['Norwick','Selham','Kingsford','Portlow'])[1+g/19%4]||' Council' else l||(array[' Groundworks',' Builders',' Paving',' Roofing',' Drainage',' & Co'])[1+g/14%6] end,
 (array['Norwick','Selham','Norwick','Kingsford','Portlow','Little Ashby','Kingsford'])[1+g*g%7], case when g%8=5 then null else '0555 '||(200000+g*4517) end, t, case t when 'P' then 500 when 'C' then 20000 else 2000+g*g%9*1500 end, case when g%17=6 then 'Y' else 'N' end, case when g%21=13 then 'Y' else 'N' end
from (select g,case when g%19=0 then 'C' when g%3=1 then 'P' else 'T' end t,(array['Harker','Moxon','Tindall','Rashid','Croft','Beale','Ostrow','Varley','Quinn','Salter','Denholm','Fawcett','Iqbal','Yates'])[1+g%14] l from generate_series(1,76) g) x;
insert into rm_mach select t||(100+n*7+i), d||case when t='EX' then (array[' 1.5t',' 3t',' 5t',' 8t'])[1+i%4] when t='GE' then (array[' 6kVA',' 20kVA',' 60kVA'])[1+i%3] when t='LI' then (array[' 8m',' 12m'])[1+i%2] else '' end,
 t, (array['Kubota','Terex','JCB','Bomag','Atlas'])[1+(n*3+i*i)%5], (array['NO','SE','NO','KI','PO','NO','KI','SE','NO'])[1+(n*5+i*2)%9], case when t='GE' and i=4 then 1997 else 2008+(n*7+i*5)%17 end, px+i*370+i%4*px/3, r+i%4*round(r/3)+i%3*2, 'A', case when n*10+i in (16,43) then 'Y' else 'N' end
from (values (1,'EX','Mini digger',14,21000,95),(2,'DU','Dumper',9,12500,60),(3,'RO','Vibrating roller',7,9800,52),(4,'GE','Generator',9,3900,28),(5,'LI','Scissor lift',8,15600,74),(6,'CO','Compressor',6,5200,34),(7,'MX','Concrete mixer',7,780,14)) v(n,t,d,cnt,px,r) cross join lateral generate_series(1,cnt) i;
insert into rm_hire
select 40000+row_number() over (order by o,m_no), c, m_no, m_depot, to_char(o,'YYYYMMDD')::int, to_char(o+p,'YYYYMMDD')::int,
 case when st='B' then to_char(o+p+late,'YYYYMMDD')::int else 0 end, case st when 'B' then p+late when 'X' then 0 end, m_rate, case st when 'B' then (p+late)*m_rate when 'X' then 0 end, st, case when st in ('B','X') and x%47=8 then 'Y' else 'N' end
from (select *,case when (x*3+k)%17=4 then 'X' when o>date '2026-10-14' then 'R' when o+p+late>=date '2026-10-14' then 'O' else 'B' end st
 from (select m.*,k,x,date '2024-10-14'+k*step+x%5 o,1+x%(step-9) p,case when x%9=1 then 1+x%3 else 0 end late, 1+(floor(76*power((x*x*7+x*31)%1009/1009.0,1.5))::int*15+1)%76 c
  from (select *,row_number() over (order by m_no) i, case m_type when 'EX' then 19 when 'DU' then 26 when 'LI' then 24 when 'GE' then 31 when 'MX' then 29 else 37 end+ascii(right(m_no,1))%5 step from rm_mach) m cross join generate_series(0,40) k cross join lateral (select ((i*i*41+k*k*23+i*k*57+i*13)%2003)::int x) z) a
 where o<=date '2026-11-06' and not (m_no in ('RO124','CO146','MX152') and o>=date '2025-12-12') and not (m_del='Y' and o>=date '2025-06-01')) b;
update rm_hire set h_due=20261000+(9+h_no%4) where h_stat='O' and h_no%5=2 and h_out<20261008;
update rm_mach set m_stat='H' where m_no in (select h_mach from rm_hire where h_stat='O');
update rm_mach set m_stat='S' where m_del='Y';
insert into rm_rep select 9000+row_number() over (order by d,m_no), m_no, to_char(d,'YYYYMMDD')::int, to_char(d+1+x%6,'YYYYMMDD')::int, f, case m_depot when 'NO' then 'PKS' when 'SE' then 'TOB' when 'PO' then 'PKS' else case when d<date '2025-09-01' then 'MGR' else 'SVA' end end, h, pt, pt+h*48, case when x%37=5 then 'Y' else 'N' end
from (select m.*,d,x,(array['SV','HY','EN','SV','EL','TR','HY','SV'])[1+x%8] f,1+x%13*0.5 h,round((12+x%211)*case m_type when 'EX' then 2.35 when 'DU' then 1.6 when 'MX' then 0.45 else 1.15 end,2) pt
 from (select *,row_number() over (order by m_no) i from rm_mach) m cross join generate_series(0,13) k cross join lateral (select ((i*i*29+k*k*61+i*k*37+k*7)%1999)::int x) z cross join lateral (select date '2024-10-16'+k*(52+i::int*i::int%43)+x%31 d) y
 where d<date '2026-10-06' and x%(3+i*5%8)<>1 and not (m_del='Y' and d>=date '2025-06-01')) a;
delete from rm_rep where r_mach in ('LI140','LI143') and r_no%3=0;
insert into rm_rep select 9900+row_number() over (order by m_no), m_no, 20261008+row_number() over (order by m_no)::int, 0, (array['HY','EN','TR'])[1+row_number() over (order by m_no)%3], 'PKS', null, null, null, 'N' from (select m_no from rm_mach where m_stat='A' order by m_rate desc,m_no limit 4) x;
update rm_mach set m_stat='W' where m_no in (select r_mach from rm_rep where r_done=0);
