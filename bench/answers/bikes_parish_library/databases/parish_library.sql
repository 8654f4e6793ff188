-- Parish library: lending system of 1991, moved to PostgreSQL as it was. Dates are numbers (YYYYMMDD), 0 where there is none.
create function h(g int, k int) returns int language sql immutable as $$ select ((g::bigint*g*(31+k*7)+g::bigint*(7919+k*97)+k*811)%10007)::int $$;
create function n(d date) returns int language sql immutable as $$ select to_char(d,'YYYYMMDD')::int $$;
create table lb_code (cd_typ char(3), cd_val varchar(4), cd_txt varchar(40));
create table lb_borr (bo_no int primary key, bo_surn varchar(30), bo_forn varchar(30), bo_cat char(1), bo_town varchar(30), bo_tel varchar(20), bo_join int, bo_exp int, bo_del int default 0);
create table lb_titl (ti_no int primary key, ti_name varchar(80), ti_auth varchar(50), ti_cls char(2), ti_year int, ti_del int default 0);
create table lb_copy (cp_no int primary key, cp_titl int, cp_brch char(2), cp_acq int, cp_cost numeric(7,2), cp_sts char(1), cp_del int default 0);
create table lb_loan (lo_no int primary key, lo_copy int, lo_borr int, lo_out int, lo_due int, lo_ret int default 0, lo_rnw smallint default 0);
create table lb_resv (rs_no int primary key, rs_titl int, rs_borr int, rs_date int, rs_sts char(1));
create table lb_fine (fi_no int primary key, fi_loan int, fi_borr int, fi_date int, fi_amt numeric(7,2), fi_sts char(1), fi_paid int default 0);
insert into lb_code values ('CAT','A','Adult'),('CAT','J','Junior'),('CAT','S','Senior'),('CAT','T','Student'),('CAT','H','Housebound'),
('CLS','FG','General fiction'),('CLS','FC','Crime'),('CLS','JU','Children'),('CLS','HI','History'),('CLS','BI','Biography'),('CLS','TR','Travel'),('CLS','CO','Cookery'),
('BRN','01','Church Street'),('BRN','02','Saltmarsh'),('BRN','03','Mobile van'),
('CPY','A','On shelf'),('CPY','L','On loan'),('CPY','M','Missing'),('CPY','R','At binder'),
('RSV','W','Waiting'),('RSV','R','Ready for collection'),('RSV','F','Fulfilled'),('RSV','C','Cancelled'),
('FIN','P','Paid'),('FIN','U','Unpaid'),('FIN','W','Waived');
insert into lb_borr
select 2000+g,(array['Holloway','Pettifer','Garnett','Doyle','Marchbank','Sidwell','Osei','Trevena','Larkham','Quill','Bashir','Underhay','Cotter','Yelland','Novak','Fairweather','Rudge','Inglis','Penrose'])[1+(g*97%361)/19],
 (array['Edith','Harold','Maureen','Stanley','Winifred','Arthur','Bridget','Leonard','Doris','Clive','Pamela','Nigel','Yasmin','Rupert','Olive','Cedric','Fatima','Gordon','Tessa'])[1+(g*97%361)%19],
 substr('AAAJJSSTAHAJSAJ',1+h(g,1)%15,1),(array['Saltmarsh','Nether Combe','Nether Combe','Ostley','Saltmarsh','Nether Combe','Pell Green'])[1+h(g,2)%7],case when g%13=5 then null else '01632 '||(960100+g*19) end,
 n(j),n(j+365*(1+((date '2026-06-17'-j)/365))-case when g%7=3 and g<230 then 365 else 0 end),case when g%23=11 then n(least(greatest(j+200,date '2025-03-04'+g),date '2026-05-11'+g%20)) else 0 end
from (select g, case when g<=230 then date '2009-01-12'+g*24+h(g,3)%20 else date '2024-06-20'+((g-230)*726/130)-h(g,3)%5 end j from generate_series(1,360) g) x;
insert into lb_titl
select 500+g,'The '||(array['Silent','Crooked','Winter','Salt','Hidden','Last','Copper','Quiet','Broken','Green','Distant','Painted'])[1+g%12]||' '||(array['Harbour','Orchard','Road','Letter','Garden','Bell','Mill','Widow','Island','Window','Crossing','Lantern','Kitchen'])[1+g%13],
 (array['Agnes Thorley','R. J. Maddox','Celia Brand','Tobias Wren','Agnes Thorley','Ines Calloway','P. D. Strand','Henrik Aas','Mary Oakshott','Samir Farouk','Celia Brand','Lois Pemberton','George Attwell','Nell Fairburn','Victor Hale','Ines Calloway','Joan Birch'])[1+h(g,4)%17],
 (array['FG','FC','JU','HI','FG','BI','FC','TR','JU','FG','CO','JU','FC','FG'])[1+h(g,5)%14],1962+h(g,6)%62,case when g%41=7 then 20250211 else 0 end
from generate_series(1,150) g;
insert into lb_copy
select 70000+g,501+h(g,7)%150,(array['01','01','02','01','03','02','01'])[1+h(g,8)%7],
 n(case when g<=250 then date '2006-02-01'+g*26 else date '2024-06-20'+(g-250)*4+h(g,9)%4 end),5.49+(h(g,10)%41)*0.5,case when g%53=9 then 'M' when g%97=31 then 'R' else 'A' end,case when g%29=14 and g<=250 then 20251103 else 0 end
from generate_series(1,430) g;
insert into lb_loan
select row_number() over (order by o,c), c, 2001+((h(c+k*431,11)::bigint*(h(c+k*431,11)+6000)*360)/(10007::bigint*16007))::int, n(o), n(o+21*(1+rn)), case when o+l>date '2026-06-17' then 0 else n(o+l) end, rn
from (select c,k,o,rn,case when h(c+k*431,12)%9=0 then 21*(1+rn)+1+h(c+k*431,13)%18 else 3+h(c+k*431,13)%(18+21*rn) end l from
 (select cp_no c,k,greatest(date '2024-06-18',to_date(cp_acq::text,'YYYYMMDD')+5)+(h(cp_no-70000,14)%per)+k*per+(h(cp_no-70000+k*13,15)%6) o,per,case when h(cp_no-70000+k*431,16)%6=0 then 1 else 0 end rn from
  (select *,68+(h(cp_no-70000,17)%90)+(cp_titl%7)*9 per from lb_copy where cp_sts='A' and cp_del=0) a cross join generate_series(0,12) k) b where o<=date '2026-06-17') d;
-- Sundays closed
update lb_loan set lo_out=n(to_date(lo_out::text,'YYYYMMDD')-1) where extract(dow from to_date(lo_out::text,'YYYYMMDD'))=0;
update lb_loan set lo_borr=2001+lo_no*7%230+case when (1+lo_no*7%230)%23=11 then 1 else 0 end from lb_borr where bo_no=lo_borr and (bo_join>lo_out or bo_del>0 and bo_del<=lo_out);
-- Never brought back
update lb_loan l set lo_ret=0 where lo_copy%31=4 and lo_out between 20260301 and 20260520 and not exists (select from lb_loan o where o.lo_copy=l.lo_copy and o.lo_no>l.lo_no);
update lb_copy set cp_sts='L' where exists (select from lb_loan where lo_copy=cp_no and lo_ret=0);
insert into lb_fine
select row_number() over (order by lo_ret,lo_no),lo_no,lo_borr,lo_ret,0.2*(to_date(lo_ret::text,'YYYYMMDD')-to_date(lo_due::text,'YYYYMMDD')),s,case when s='P' then case when lo_no%3=0 then n(least(date '2026-06-16',to_date(lo_ret::text,'YYYYMMDD')+lo_no%25)) else lo_ret end else 0 end
from (select *,case when h(lo_no,18)%17=0 then 'W' when h(lo_no,18)%17<4 then 'U' else 'P' end s from lb_loan where lo_ret>lo_due) x;
update lb_fine set fi_paid=fi_date where fi_paid<>0 and fi_paid<fi_date;
insert into lb_resv
select g,501+((h(g,19)::bigint*h(g,19)*150)/(10007::bigint*10007))::int,2001+h(g,20)%360,n(date '2024-06-18'+(g*728/310)),case when g%12=5 then 'C' when g>=296 then 'W' when g>=285 then (array['W','R','F'])[1+g%3] when g in (251,262,270) then 'W' else 'F' end
from generate_series(1,310) g;
drop function h; drop function n;
