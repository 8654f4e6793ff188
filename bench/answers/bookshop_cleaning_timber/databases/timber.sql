-- Timber yard
create table codtab (ct_typ char(3) not null, ct_cod varchar(4) not null, ct_dsc varchar(30) not null, primary key (ct_typ,ct_cod));
create table stkmst (sk_cod varchar(10) primary key, sk_dsc varchar(40) not null, sk_grp char(2) not null, sk_spc char(3), sk_len int, sk_qty int not null, sk_min int not null, sk_prc numeric(9,2) not null, sk_bay varchar(4), sk_del char(1) not null);
create table cusmst (cu_no int primary key, cu_nam varchar(40) not null, cu_twn varchar(20), cu_tel varchar(20), cu_typ char(1) not null, cu_crl int not null, cu_bal numeric(10,2) not null, cu_opn int not null, cu_del char(1) not null);
create table supmst (su_no int primary key, su_nam varchar(40) not null, su_cty varchar(20), su_tel varchar(20), su_del char(1) not null);
create table ordhdr (oh_no int primary key, oh_cus int not null, oh_dat int not null, oh_req int, oh_sts char(1) not null, oh_rep char(2), oh_val numeric(10,2) not null, oh_del char(1) not null);
create table ordlin (ol_ord int not null, ol_lin int not null, ol_stk varchar(10) not null, ol_qty int not null, ol_prc numeric(9,2) not null, primary key (ol_ord,ol_lin));
create table dlvhdr (dv_no int primary key, dv_ord int not null, dv_dat int not null, dv_drv char(2), dv_kg int, dv_sts char(1) not null, dv_del char(1) not null);
create table rcvhdr (rc_no int primary key, rc_sup int not null, rc_stk varchar(10) not null, rc_dat int not null, rc_qty int not null, rc_cst numeric(10,2) not null, rc_del char(1) not null);
insert into codtab values
('GRP','SW','Sawn timber'),('GRP','PL','Planed timber'),('GRP','SH','Sheet materials'),('GRP','DK','Decking'),('GRP','FN','Fencing'),
('SPC','OAK','Oak'),('SPC','PIN','Pine'),('SPC','LAR','Larch'),('SPC','SPR','Spruce'),('SPC','CED','Cedar'),('SPC','BIR','Birch'),
('OST','1','Open'),('OST','2','Part delivered'),('OST','3','Completed'),('OST','9','Cancelled'),
('DST','P','Planned'),('DST','D','Delivered'),('DST','R','Returned'),
('CTY','T','Trade'),('CTY','P','Private'),('CTY','F','Farm'),
('REP','AB','Alan Birch'),('REP','JM','Jean Moffat'),('REP','KS','Kevin Stroud'),
('DRV','10','Terry Oakes'),('DRV','12','Sid Perrin'),('DRV','15','Wayne Duffy'),('DRV','17','Moira Keel');
insert into stkmst
select grp||spc||lpad((g*10)::text,4,'0'), nm||' '||sz, grp, spc, len, case when g%13=6 then 0 else 4+(g*g*17+g*5)%509%240 end, 10+(g*7)%5*10, prc+(g*g*7%13)*0.35, chr(65+g%6)||(1+g*5%9), case when g in (9,23,41,52) then 'Y' else 'N' end
from (select g,(array['SW','PL','SW','SH','DK','FN','PL'])[1+g%7] grp from generate_series(1,62) g) a
cross join lateral (select case grp when 'SH' then 'BIR' when 'DK' then (array['LAR','CED','PIN'])[1+g/7%3] when 'FN' then (array['SPR','PIN','LAR'])[1+g/7%3] else (array['OAK','PIN','SPR','LAR','PIN'])[1+g*3%5] end spc) b
cross join lateral (select (select ct_dsc from codtab where ct_typ='SPC' and ct_cod=spc)||' '||case grp when 'SW' then 'sawn' when 'PL' then 'planed' when 'SH' then 'plywood' when 'DK' then 'deck board' else 'fence post' end nm,
 case grp when 'SH' then (6+g/7*3)||'mm' when 'DK' then (20+g/7*4)||'x'||(120+g/7*5) when 'FN' then (75+g/7*5)||'x'||(75+g/7*5) else (19+g/7*6)||'x'||(50+g%7*25) end sz, case grp when 'SH' then 2440 when 'FN' then 1800+g%3*300 else 2400+g%5*600 end len,
 case spc when 'OAK' then 38.5 when 'CED' then 24.2 when 'BIR' then 29.9 when 'LAR' then 13.4 else 6.75 end prc) c;
insert into cusmst
select 1000+g*3, case when g%5 in (1,2) then s||(array[' Builders',' Joinery',' & Sons',' Landscapes'])[1+g/5%4] when g%5=3 then s||(array[' Farm',' Estate'])[1+g/5%2] else (array['Mr ','Mrs ','Ms '])[1+g%3]||s end, case when g%17=0 then null else (array['Garstow','Garstow','Pell','Hexley','Garstow','Hexley','Thorne Bridge','Garstow'])[1+g*g%23%8] end, case when g%6=1 then null else '01555 '||(300100+g*137) end,
 case when g%5 in (1,2) then 'T' when g%5=3 then 'F' else 'P' end, case when g%5 in (1,2) then 2500+(g*7%6)*1500 when g%5=3 then 2000 else 0 end, case when g%5 in (1,2,3) and g%4<>0 then (g*g*191+g*37)%4337+0.4*(g%5) else 0 end,
 to_char(date '2009-03-02'+g*59,'YYYYMMDD')::int, case when g%19=7 then 'Y' else 'N' end
from (select g,(array['Aldous','Brack','Cotterill','Denby','Eastwood','Fenwick','Garside','Hallam','Ibbotson','Jessop','Kirkby','Lomax','Mather','Naylor','Orme','Pickles','Quarmby','Rudd','Shaw','Tordoff','Unwin','Varley','Wragg'])[1+g*5%23]||case when g>92 then '-Bell' else '' end s from generate_series(1,104) g) x;
insert into supmst values (11,'Norrland Sawmills','Sweden','+46 555 0121','N'),(14,'Baltwood AS','Latvia','+371 555 0177','N'),(17,'Glen Ord Forestry','Scotland','01463 555 016','N'),(21,'Kymi Plywood','Finland','+358 555 0190','N'),(24,'Wye Valley Oak','England','01600 555 013','N'),(26,'Dalton Timber Agents','England',null,'Y');
insert into ordhdr
select 40000+g, 1000+3*(1+h*(h+400)*104/(1009*1409)*37%104), to_char(d,'YYYYMMDD')::int, case when g%8=3 then null else to_char(d+8+g*5%12,'YYYYMMDD')::int end,
 case when g%27=11 then '9' when g>1262 and g%5<>2 then '1' when g>1235 and g%4=1 then '2' when g in (1190,1204) then '1' else '3' end, case when g%31=0 then null else (array['AB','JM','KS','JM','AB','JM','KS'])[1+h%7] end, 0, case when g%53=20 then 'Y' else 'N' end
from (select g,(g*5003::bigint+g*g*29)%1009 h,date '2024-06-03'+(g*730/1300) d from generate_series(1,1300) g) x where not (extract(month from d) in (12,1) and g%3=1) and not (extract(month from d) in (4,5) and d<'2025-06-01' and g%5=0);
insert into ordlin
select oh_no,k,sk_cod,1+(oh_no*7+k*k*5)%31%(case when sk_grp='SH' then 9 else 24 end),sk_prc
from ordhdr, generate_series(1,4) k cross join lateral (select ((oh_no*4+k)*271::bigint+(oh_no*4+k)::bigint*(oh_no*4+k)*13)%1009 h) x join (select *,row_number() over (order by sk_cod) n from stkmst where sk_del='N') s on n=1+(h*(h+500)*58/(1009*1509)*11)%58
where k<=1+(oh_no*3)%11%4;
update ordhdr set oh_val=(select sum(ol_qty*ol_prc) from ordlin where ol_ord=oh_no);
insert into dlvhdr
select 70000+row_number() over (order by d,oh_no), oh_no, to_char(d,'YYYYMMDD')::int, case when oh_no%41=3 then null else (array['10','12','15','10','17','12','10'])[1+oh_no*oh_no%97%7] end, 60+(oh_no::bigint*oh_no*7)%1907, case when d>'2026-06-02' then 'P' when oh_no%47=9 then 'R' else 'D' end, case when oh_no%67=5 then 'Y' else 'N' end
from (select *, to_date(oh_dat::text,'YYYYMMDD')+2+oh_no*5%9 d from ordhdr where oh_sts in ('2','3') and oh_del='N' and oh_no%6<>1 or oh_sts='1' and oh_del='N' and oh_no%3=0) x;
insert into rcvhdr
select 9000+g,case sk_grp when 'SH' then 21 else case when sk_spc='OAK' then 24 else (array[11,14,17,11,17])[1+g*g%11%5] end end,sk_cod,to_char(date '2024-06-05'+g*727/310,'YYYYMMDD')::int,q,round(q*sk_prc*0.61,2),case when g%59=30 then 'Y' else 'N' end
from (select g,20+(g*g*13+g)%211%130 q,1+(g*g*7+g*3)%307%58 n from generate_series(1,310) g) x join (select *,row_number() over (order by sk_cod) n from stkmst where sk_del='N') s using (n);
