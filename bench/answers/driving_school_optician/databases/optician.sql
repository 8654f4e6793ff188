-- OPTIK shop system 3.2, taken over from the old server
create table op_cod (cd_typ varchar(4), cd_val varchar(3), cd_txt varchar(30));
create table op_sup (su_cd char(3), su_nam varchar(30), su_town varchar(20), su_tel varchar(16));
create table op_stf (sf_cd char(2), sf_nam varchar(30), sf_rol char(1), sf_from int, sf_to int default 0);
create table op_cus (cu_no int, cu_lnam varchar(25), cu_fnam varchar(20), cu_birth int, cu_town varchar(20), cu_tel varchar(16), cu_ins char(1), cu_regdt int, cu_del smallint default 0);
create table op_frm (fr_no int, fr_brand varchar(20), fr_model varchar(20), fr_mat char(1), fr_su char(3), fr_buy numeric(8,2), fr_sell numeric(8,2), fr_qty int, fr_min int, fr_del smallint default 0);
create table op_lns (ln_cd char(4), ln_txt varchar(30), ln_typ char(1), ln_px numeric(8,2));
create table op_tst (ts_no int, ts_cu int, ts_sf char(2), ts_dt int, ts_knd char(1), ts_rsph numeric(5,2), ts_lsph numeric(5,2), ts_rcyl numeric(5,2), ts_lcyl numeric(5,2), ts_fee numeric(6,2), ts_next int, ts_del smallint default 0);
create table op_ord (or_no int, or_cu int, or_dt int, or_fr int, or_ln char(4), or_sf char(2), or_frpx numeric(8,2), or_lnpx numeric(8,2), or_disc numeric(8,2), or_tot numeric(8,2), or_st char(1), or_coldt int default 0, or_del smallint default 0);

insert into op_cod values ('ORST','1','Ordered'),('ORST','2','In workshop'),('ORST','3','Ready for collection'),('ORST','4','Collected'),('ORST','9','Cancelled'),
('TKND','R','Routine'),('TKND','C','Contact lens'),('TKND','K','Child'),('TKND','D','Driving licence'),('LTYP','S','Single vision'),('LTYP','B','Bifocal'),('LTYP','V','Varifocal'),('LTYP','U','Sunglass'),
('FMAT','M','Metal'),('FMAT','P','Plastic'),('FMAT','T','Titanium'),('CINS','H','Health fund'),('CINS','P','Private'),('CINS','N','None'),('SROL','O','Optometrist'),('SROL','S','Sales'),('SROL','W','Workshop');
insert into op_sup values ('VIS','Visalux Trading','Harrow','0557 310 220'),('NOR','Nordglas','Kiel','0557 310 884'),('MIL','Milano Ottica','Milan','0557 311 907'),('EAS','Eastern Frames','Izmir',null);
insert into op_stf values ('JB','Judith Barlow','O',20040301,0),('SK','Samir Khoury','O',20170904,0),('AL','Agnes Lindholm','O',20110516,20251130),('RP','Roy Pemberton','S',19990201,0),('NW','Nadia Wells','S',20210712,0),('TC','Tom Crane','S',20230206,0),('GF','Gil Foster','W',20080818,0);
insert into op_lns values ('SV15','Single vision 1.5','S',68),('SV16','Single vision 1.6 thin','S',124),('SV17','Single vision 1.74 extra thin','S',219),('BF15','Bifocal 1.5','B',142),('VF15','Varifocal standard','V',265),('VF16','Varifocal premium','V',418),('SG15','Sun tint 1.5','U',89),('SGPL','Sun polarised','U',156);
insert into op_frm select 100+g,b,m,(array['M','P','P','T','M','P','P'])[1+g%7],(array['VIS','NOR','MIL','EAS','MIL'])[1+g%5],px*0.42,px,case when (g*g+g)%13 in (2,7) then 0 else (g*g*3+g)%9+1 end,(array[2,3,1,2,4])[1+g%5],case when g%21=16 then 1 else 0 end
from (select g,(array['Arven','Bellini','Corvette Line','Delmar','Ostara','Kidd & Co'])[1+(g*g+g/6)%6] b,
(array['Alba','Bristol','Cairo','Dover','Elba','Florence','Geneva','Havana','Ithaca','Jena','Kyoto','Lima','Malta','Nice','Oslo','Porto'])[1+g%16]||' '||(array['10','20','30','40'])[1+g/16%4] m,(49+(g*g*19+g*7)%271)::numeric px from generate_series(1,63) g) x;
insert into op_cus select g,(array['ALDRIDGE','BASSETT','CONWAY','DRUMMOND','ELSAYED','FINCH','GARLAND','HOLLIS','IRVING','JABER','KENDRICK','LATHAM','MANSOUR','NEWTON','OAKLEY','PRESCOTT','RASHID','SHELDON','THORNE','UPTON','VANCE','WHITLOCK','YATES','ZIDANE','BLYTHE','CARVER','DARWISH','EVERETT','FROST'])[1+g%29],
(array['ALICE','BASIL','CORA','DAVID','EDITH','FADI','GEMMA','HENRY','IRIS','JAMAL','KATE','LEO','MARTA','NABIL','OLGA','PHILIP','ROSE','SAMI','TESSA','VICTOR','WAFA','XENIA','YVES'])[1+g%23],
to_char(date '1938-02-11'+(g*g*53+g*911)%28900,'YYYYMMDD')::int,(array['Ashcombe','Ashcombe','Lower Dene','Ashcombe','Millbridge','Lower Dene','Saltby','Ashcombe','Millbridge','Tarrant'])[1+(g*3+g/10)%10],
case when g%11=6 then null else '0558 '||(200000+g*1373) end,(array['H','H','P','H','N'])[1+g%5],to_char(date '2009-03-02'+g*6240/430,'YYYYMMDD')::int,case when g%31=12 then 1 else 0 end from generate_series(1,430) g;

insert into op_tst select 8000+g,cu_no,case when g%5<2 then 'JB' when g%5=2 and d<'2025-12-01' then 'AL' when g%7=3 then 'JB' else 'SK' end,to_char(d,'YYYYMMDD')::int,k,
 ((g*g)%33-20)*0.25,((g*g)%33-20+g%3-1)*0.25,case when g%4=1 then 0 else -(g%7)*0.25 end,case when g%4=1 then 0 else -(g%6)*0.25 end,case k when 'R' then 38 when 'C' then 55 when 'K' then 0 else 24.5 end,
 to_char(d+case when k in ('K','C') then interval '1 year' else interval '2 years' end,'YYYYMMDD')::int,case when g%53=17 then 1 else 0 end
from (select g,cu_no,case when extract(dow from d)=0 then d+1 else d end d,case when cu_birth>20090101 then 'K' else (array['R','R','C','R','D','R','R','C'])[1+g%8] end k
 from (select g,date '2024-05-02'+(g*726/940)+round(11*sin((940-g)*0.773/29))::int d,1+(g*g*5+g*13+(g/97)*(g%89))%431 c from generate_series(1,940) g) a join op_cus on cu_no=c) x;

insert into op_ord select 50000+g,c,to_char(d,'YYYYMMDD')::int,fr,ln_cd,case when g%9<4 then 'NW' when g%9<7 then 'RP' else 'TC' end,fp,ln_px,di,fp+ln_px-di,st,case when st='4' then to_char(least(d+5+(g*g)%11,date '2026-04-28'),'YYYYMMDD')::int else 0 end,case when g%67=31 then 1 else 0 end
from (select x.*,coalesce(fr_sell,0) fp,ln_cd,ln_px,case when g%6=1 then round((coalesce(fr_sell,0)+ln_px)*0.1,2) when g%17=3 then 25 else 0 end di,
 case when g%19=8 then '9' when d<'2026-04-15' then case when g%83=40 and d>='2025-11-01' then '3' else '4' end when d<'2026-04-20' then (array['3','4','3'])[1+g%3] when d<'2026-04-25' then (array['2','3','2'])[1+g%3] else '1' end st
 from (select g,c,fr,l,case when extract(dow from d)=0 then d-1 else d end d from (select g,date '2024-05-02'+(g*727/1180)+round(13*sin((1180-g)*0.616/34))::int-(case when g%5=0 and g>9 then 1 else 0 end) d,case when g%97=5 then 88 else 1+(g*g*7+g*3+(g/101)*(g%83))%431 end c,
  case when g%12=5 then 0 else 101+(g*g*2+g*(g%4))%61 end fr,(array['SV15','SV16','VF15','SV15','SG15','VF16','SV16','SV15','BF15','VF15','SV17','SV15','SGPL'])[1+(g*5)%13] l from generate_series(1,1180) g) a) x
 join op_lns on ln_cd=l left join op_frm on fr_no=fr where c<=430) y order by g;
update op_cus set cu_regdt=least(cu_regdt,(select min(or_dt) from op_ord where or_cu=cu_no),(select min(ts_dt) from op_tst where ts_cu=cu_no));
