-- town waste collection, taken over from the old machine in 2003
create function pg_temp.h(n int, k int) returns int language sql immutable as $$ select (((n::bigint*n*7919+n*(104729::bigint+k*7907)+k*1299709)%1000003)%1000)::int $$;
create function pg_temp.n(d date) returns int language sql immutable as $$ select to_char(d,'YYYYMMDD')::int $$;
create table wm_key (ky_fld varchar(8), ky_cd varchar(4), ky_txt varchar(40));
create table wm_rte (rt_no smallint, rt_nm varchar(30), ds_cd char(2), ws_cd char(1), rt_day smallint);
create table wm_veh (vh_no smallint, vh_reg varchar(12), vh_mk varchar(20), vh_yr smallint, vh_cap int, vh_insp int, vh_st char(1));
create table wm_drv (dr_no smallint, dr_nm varchar(30), dr_tel varchar(15), dr_in int, dr_out int default 0);
create table wm_acct (ac_no int, ac_nm varchar(30), ac_str varchar(30), ac_hno smallint, ds_cd char(2), ac_typ char(1), ac_del smallint default 0);
create table wm_bin (bn_no int, ac_no int, ws_cd char(1), bn_ltr smallint, rt_no smallint, bn_dlv int, bn_ret int default 0);
create table wm_tour (tr_no int, tr_dt int, rt_no smallint, vh_no smallint, dr_no smallint, tr_kg int, tr_km numeric(6,1), tr_st char(1));
create table wm_cmpl (cp_no int, cp_dt int, ac_no int, rt_no smallint, cp_rsn char(2), cp_st char(1), cp_cls int default 0);
create table wm_fee (fe_no int, ac_no int, fe_dt int, fe_due int, fe_amt numeric(8,2), fe_paid int default 0, fe_del smallint default 0);
insert into wm_key values ('WS_CD','R','Residual waste'),('WS_CD','O','Organic waste'),('WS_CD','P','Paper'),('DS_CD','OT','Old Town'),('DS_CD','NH','North Hill'),('DS_CD','HB','Harbour'),('DS_CD','MF','Mill Fields'),('DS_CD','SE','South End'),
('AC_TYP','H','Household'),('AC_TYP','B','Business'),('AC_TYP','P','Public building'),('VH_ST','A','In service'),('VH_ST','W','In workshop'),('VH_ST','S','Sold'),('TR_ST','D','Done'),('TR_ST','X','Cancelled'),('TR_ST','P','Planned'),
('CP_RSN','NE','Bin not emptied'),('CP_RSN','DB','Damaged bin'),('CP_RSN','SP','Spilled rubbish'),('CP_RSN','NO','Noise'),('CP_RSN','FE','Wrong fee'),('CP_ST','O','Open'),('CP_ST','W','In progress'),('CP_ST','C','Closed'),
('RT_DAY','1','Monday'),('RT_DAY','2','Tuesday'),('RT_DAY','3','Wednesday'),('RT_DAY','4','Thursday'),('RT_DAY','5','Friday');
insert into wm_rte select 10*d+w,(array['Old Town','North Hill','Harbour','Mill Fields','South End'])[d]||(array[' Residual',' Organic',' Paper'])[w],(array['OT','NH','HB','MF','SE'])[d],(array['R','O','P'])[w],1+(d*2+w*w)%5 from generate_series(1,5) d,generate_series(1,3) w;
insert into wm_veh values (1,'TW-204','MAN TGS',2016,10500,20261012,'A'),(2,'TW-211','MAN TGS',2017,10500,20270318,'A'),(3,'TW-219','Volvo FE',2018,9200,20260921,'W'),(4,'TW-226','Mercedes Econic',2020,11000,20270205,'A'),
(5,'TW-230','Mercedes Econic',2021,11000,20261127,'A'),(6,'TW-238','Volvo FE',2019,9200,20261203,'W'),(7,'TW-245','Mercedes Econic',2025,11500,20270514,'A'),(8,'TW-188','Iveco Stralis',2012,8800,20261030,'A'),(9,'TW-173','Iveco Stralis',2009,8800,20250630,'S');
insert into wm_drv values (31,'Harald Stamm','04421 7731',19980501,0),(34,'Lucia Ferrante','04421 7746',20070301,0),(37,'Osman Demirel','04421 7752',20110815,0),(40,'Peter Noack','04421 7760',20030102,20250930),(42,'Wiebke Janssen','04421 7768',20160401,0),
(45,'Mahmoud Sabry','04421 7775',20190916,0),(47,'Kai Lorenz',null,20220201,0),(50,'Danuta Wolska','04421 7791',20251001,0);
insert into wm_acct select 2000+g,case t when 'H' then (array['Ahlers','Becker','Cordes','Dirks','Eilers','Farouk','Gerdes','Hansen','Ihnen','Jacobs','Kramer','Lammers','Mehdi','Nolte','Oltmann','Peters','Quast','Renken','Sievers'])[1+g%19]||', '||(array['Anna','Bernd','Carla','Dieter','Eva','Fritz','Gesa','Hamid','Ina','Jan','Karin','Lars','Mona','Nils','Olga','Paul','Rita'])[1+g%17]
 when 'B' then (array['Bakery ','Hotel ','Garage ','Cafe '])[1+g%4]||(array['Anchor','Linden','Krone','Seagull','Bollmann','Star','Tidehouse'])[1+g%7] else (array['Primary School ','Kindergarten ','Library '])[1+g%3]||g end,
 (array['Mill Lane','Dyke Road','Church Street','Quay Street','Birch Way','Station Road','Market Row'])[1+pg_temp.h(g,2)%7],1+pg_temp.h(g,3)%88,(array['OT','NH','HB','MF','SE','NH','HB','NH','MF'])[1+pg_temp.h(g,4)%9],t,case when pg_temp.h(g,5)%23=0 then 1 else 0 end
from (select g,(array['H','H','H','B','H','H','H','H','H','H','B','H','P'])[1+pg_temp.h(g,1)%13] t from generate_series(1,280) g) x;
insert into wm_bin select 50000+row_number() over (order by d,ac_no,w),ac_no,w,case when ac_typ='H' then (array[80,120,120,240,120])[1+pg_temp.h(ac_no+i*300,7)%5] else (array[240,1100,660,1100])[1+pg_temp.h(ac_no+i*300,7)%4] end,r.rt_no,pg_temp.n(d),
 case when ac_del=1 then 20250300+1+pg_temp.h(ac_no,8)%28 when pg_temp.h(ac_no+i*300,9)%31=0 then 20260100+1+pg_temp.h(ac_no,8)%28 else 0 end
from (select a.*,i,(array['R','O','P'])[i] w,date '2009-02-03'+pg_temp.h(ac_no+i*300,6)*5+i*40 d from wm_acct a,generate_series(1,3) i where i=1 or pg_temp.h(a.ac_no,10+i)%10<(case i when 2 then 6 else 8 end)) x join wm_rte r on r.ds_cd=x.ds_cd and r.ws_cd=x.w;
insert into wm_tour select 8000+row_number() over (order by d,rt_no),pg_temp.n(d),rt_no,case when v=7 and d<'2025-06-02' then 9 when v in (3,6) and d>='2026-09-01' then 8 else v end,
 case when dr=40 and d>'2025-09-30' then 50 else dr end,case when s='D' then (case ws_cd when 'R' then 5200 when 'O' then 3900 else 2700 end)+pg_temp.h(k,24)*3+(case when ds_cd in ('NH','HB') then 1130 else 0 end)+(case when ws_cd='O' and extract(month from d) between 5 and 10 then 1270 else 0 end) end,
 case when s='D' then 21+rt_no%7*3+pg_temp.h(k,25)%90/10.0 end,s
from (select r.*,w*100+rt_no k,date '2024-09-09'+w*7+rt_day-1 d from wm_rte r,generate_series(0,106) w where ws_cd='R' or (w+rt_no/10)%2=0) x
cross join lateral (select case when pg_temp.h(k,21)%8=0 then 8 else (array[1,4,2,5,7,3,6,1,4,5,2,7,4,3,5])[1+(rt_no/10-1)*3+rt_no%10-1] end v,
 (array[31,34,37,40,42,45,47,34,45,34,31,37,42])[1+pg_temp.h(k,22)%13] dr,case when pg_temp.h(k,23)%37=0 then 'X' when d>='2026-09-09' then 'P' else 'D' end s) y;
insert into wm_cmpl select 600+g,pg_temp.n(d),b.ac_no,b.rt_no,(array['NE','NE','DB','SP','NE','NO','FE','DB','NE','SP','NE'])[1+pg_temp.h(g,32)%11],case when c then 'C' when pg_temp.h(g,35)%3=0 then 'W' else 'O' end,case when c then pg_temp.n(e) else 0 end
from (select g,date '2026-09-08'-x-round(13*sin(x*0.057))::int d from (select g,728-g*(g+900)*728/(460*1360) x from generate_series(1,460) g) y) x join wm_bin b on b.bn_no=50001+(pg_temp.h(g,31)*pg_temp.h(g,36)+g)%600
cross join lateral (select d+1+pg_temp.h(g,33)%17 e) y cross join lateral (select e<='2026-09-08' and pg_temp.h(g,34)%67<>0 c) z;
insert into wm_fee select 30000+row_number() over (order by d,ac_no),ac_no,pg_temp.n(d),pg_temp.n(d+30),a,case when u then 0 else pg_temp.n(least(d+4+pg_temp.h(k,42)%(case when pg_temp.h(k,43)%9=0 then 60 else 27 end),date '2026-09-08')) end,case when pg_temp.h(k,44)%71=0 then 1 else 0 end
from (select ac_no,d::date d,ac_no*9+extract(month from d)::int+extract(year from d)::int*5 k from wm_acct,generate_series(timestamp '2024-10-01','2026-07-01','3 months') d where ac_del=0 or d<'2025-03-01') x
cross join lateral (select sum(12.4+bn_ltr*(case ws_cd when 'R' then 0.21 when 'O' then 0.09 else 0.02 end))*(case when d<'2026-01-01' then 1 else 1.04 end) a from wm_bin b where b.ac_no=x.ac_no) y
cross join lateral (select (ac_no%53=7 and d>='2025-07-01') or pg_temp.h(k,41)%(case when d>='2026-07-01' then 7 else 61 end)=0 u) z;
drop function pg_temp.h(int,int);
drop function pg_temp.n(date);
