-- insurance broker, system of 1993, files moved over as they were
create function pg_temp.r(seed text, n int) returns int language sql immutable as $$ select ('x'||substr(md5(seed),1,7))::bit(28)::int % n $$;
create function pg_temp.n(d date) returns numeric language sql immutable as $$ select to_char(d,'YYYYMMDD')::numeric $$;
create table codtab (ctfld char(4), ctcod varchar(3), cttxt varchar(30));
create table agtmst (amno numeric(3), amnam varchar(25), amtel varchar(14), amhir numeric(8), amlft numeric(8));
create table insmst (imno numeric(3), imnam varchar(30), imtel varchar(14), imcom numeric(4,1));
create table cusmst (cmno numeric(6), cmnam varchar(30), cmfnm varchar(20), cmstr varchar(30), cmzip varchar(6), cmcty varchar(20), cmtel varchar(14), cmdob numeric(8), cmtyp char(1), cmsnc numeric(8), cmagt numeric(3), cmdel char(1));
create table polmst (pmpol varchar(9), pmcno numeric(6), pmins numeric(3), pmlob char(2), pmbeg numeric(8), pmend numeric(8), pmprm numeric(9,2), pmfrq char(1), pmagt numeric(3), pmsts char(1), pmcan numeric(8), pmrsn varchar(2));
create table vehmst (vhpol varchar(9), vhreg varchar(10), vhmak varchar(15), vhmdl varchar(15), vhyr numeric(4));
create table premtr (ptno numeric(7), ptpol varchar(9), ptdue numeric(8), ptamt numeric(9,2), ptpdt numeric(8));
create table clmmst (clno numeric(6), clpol varchar(9), cldol numeric(8), clrpt numeric(8), clcau char(2), clest numeric(9,2), clpay numeric(9,2), clsts char(1), clcls numeric(8));
create table comstm (csins numeric(3), csper numeric(6), csamt numeric(9,2), csrcv numeric(8));
create table diary (dyno numeric(6), dydat numeric(8), dycno numeric(6), dyagt numeric(3), dytxt varchar(40), dydon char(1));

insert into codtab values ('LOB','MO','Motor'),('LOB','HH','Household'),('LOB','LB','Liability'),('LOB','LI','Life'),('LOB','LG','Legal expenses'),('LOB','BP','Business property'),
('PSTS','A','Active'),('PSTS','C','Cancelled'),('PSTS','L','Lapsed'),('PSTS','P','Proposal'),('CSTS','O','Open'),('CSTS','S','Settled'),('CSTS','R','Rejected'),
('CAUS','CO','Collision'),('CAUS','TH','Theft'),('CAUS','WA','Water damage'),('CAUS','ST','Storm'),('CAUS','FI','Fire'),('CAUS','GL','Broken glass'),('CAUS','TP','Third party injury'),
('FRQ','Y','Yearly'),('FRQ','H','Half-yearly'),('FRQ','Q','Quarterly'),('FRQ','M','Monthly'),('RSN','PR','Price'),('RSN','SO','Risk sold'),('RSN','MV','Moved away'),('RSN','DE','Deceased'),('RSN','SV','Unhappy with service'),('CTYP','P','Private'),('CTYP','B','Business');
insert into agtmst values (11,'Gordon Pike','5550 211',19930401,0),(14,'Moira Tennant','5550 214',19980901,0),(17,'Faisal Darwish','5550 217',20090215,0),(19,'Janet Coombs','5550 219',19950110,20240331),(22,'Owen Blythe','5550 222',20190603,0);
insert into insmst values (201,'Albion Mutual','5571 4000',14),(204,'Northgate Insurance','5571 2210',16.5),(207,'Concordia Life','5573 9080',18),(211,'Harbour & General','5572 6600',15),(215,'Royal Crescent','5574 1212',12.5),(218,'Pinnacle Direct','5576 8345',11);

create temp table x as select g, d, k, 1000+dense_rank() over (order by f,k) cno, f from (select *, min(d) over (partition by k) f from (select row_number() over (order by d,g)::int g,d,k from (select g, date '2026-11-16'-round(12200*power(1-g/960.0,1.6))::int-pg_temp.r('dj'||g,70) d, pg_temp.r('k'||g,440) k from generate_series(1,960) g) z) a) b;
insert into cusmst select cno, case when b then (array['Hotel','Cafe','Garage','Bakery','Pharmacy','Printers'])[1+bn%6]||' '||(array['Bellevue','Anchor','Central','Rowan','Lindley','Crown','Meridian','Old Mill','Kingfisher','Parkside','Victoria'])[1+bn%11] else
 (array['Abney','Bowden','Castell','Dorrit','Enfield','Farrow','Gresham','Haddad','Ilford','Judd','Kersey','Loxley','Maddox','Naylor','Ogden','Purcell','Quigley','Rowley','Selby','Tolland','Usher','Venning','Wragg'])[1+cno%23] end,
 case when not b then (array['Alan','Brenda','Colin','Doreen','Eric','Frances','Graham','Hilda','Ivan','Jean','Kenneth','Lorna','Malik','Noreen','Oliver','Pauline','Roger','Salma','Trevor'])[1+cno%19] end,
 (1+pg_temp.r('hn'||cno,90))||' '||(array['Castle Street','Quay Road','Elm Drive','Victoria Terrace','Abbey Lane','Hillcrest'])[1+pg_temp.r('st'||cno,6)], (array['4010','4010','4010','4022','4022','4035','4041'])[z],(array['Wexcombe','Wexcombe','Wexcombe','Porthaven','Porthaven','Little Stour','Marlbridge'])[z],
 case when pg_temp.r('te'||cno,12)>0 then '5'||(500+pg_temp.r('ta'||cno,80))||' '||(1000+cno*5) end, case when b or pg_temp.r('nb'||cno,25)=0 then 0 else pg_temp.n(greatest(date '1934-02-01',f-(19+pg_temp.r('ag'||cno,38))*365-pg_temp.r('db'||cno,365))) end,
 case when b then 'B' else 'P' end, pg_temp.n(f),(array[11,11,14,14,14,17,17,22])[1+pg_temp.r('ca'||cno,8)],''
from (select *,row_number() over (partition by b order by cno) bn from (select distinct cno,f,pg_temp.r('bz'||cno,8)=0 b,1+pg_temp.r('zi'||cno,7) z from x) a) c order by cno;

insert into polmst select lob||(300000+g*37),cno,case when lob='LI' and pg_temp.r('il'||g,4)>0 then 207 else (array[201,201,201,204,204,204,204,204,211,211,215,218,218])[1+pg_temp.r('in'||g,13)] end,lob,pg_temp.n(d),
 case when c is not null then pg_temp.n(c) when lob='LI' then pg_temp.n((d+interval '1 year'*(case when d<'2005-01-01' then 40 else 25 end))::date) else pg_temp.n((d+interval '1 year'*(extract(year from age(date '2026-11-18',d))+1))::date) end,
 round((case lob when 'MO' then 420 when 'HH' then 165 when 'LB' then 88 when 'LI' then 610 when 'LG' then 190 else 1350 end)*(70+pg_temp.r('pr'||g,90))/100.0*(case when b and lob<>'BP' then 2.1 else 1 end),2),
 (array['Y','Y','Y','Y','H','Q','Q','M'])[1+pg_temp.r('fq'||g,8)],case when ag=22 and d<'2019-06-03' then 19 when ag=17 and d<'2009-02-15' then 11 when ag=14 and d<'1998-09-01' then 11 else ag end,
 case when c is null then 'A' when pg_temp.r('la'||g,7)=0 then 'L' else 'C' end,coalesce(pg_temp.n(c),0),case when c is null then '' when pg_temp.r('la'||g,7)=0 then '' else (array['PR','PR','PR','PR','SO','SO','MV','DE','SV'])[1+pg_temp.r('rs'||g,9)] end
from (select x.*,b,(array[11,14,14,14,17,17,17,17,22,22])[1+pg_temp.r('pa'||g,10)] ag,case when b then (array['MO','BP','BP','LB','LG'])[1+pg_temp.r('lo'||g,5)] else (array['MO','MO','MO','MO','HH','HH','HH','LB','LB','LI','LG'])[1+pg_temp.r('lo'||g,11)] end lob,
 case when date '2026-11-18'-d>300 and pg_temp.r('cn'||g,100)<least(58,5+(date '2026-11-18'-d)/200) then d+200+pg_temp.r('cd'||g,date '2026-11-18'-d-201) end c from x join (select cmno,cmtyp='B' b from cusmst) m on cmno=cno) y order by g;
insert into polmst select 'MO'||(336000+i*37),1000+i*61,204,'MO',(array[20261201,20261201,20270101,20270101,20270101])[i],(array[20271201,20271201,20280101,20280101,20280101])[i],380+i*31.5,'Y',14,'P',0,'' from generate_series(1,5) i;
update cusmst set cmdel='D' where cmsnc<20200101 and cmno%4>0 and not exists (select from polmst where pmcno=cmno and pmsts in ('A','P')) and not exists (select from polmst where pmcno=cmno and pmcan>20260101);
insert into vehmst select pmpol,chr(65+pg_temp.r('v1'||pmpol,24))||chr(65+pg_temp.r('v2'||pmpol,24))||' '||(1000+substr(pmpol,3)::int*7%8999),(array['Ford','Vauxhall','Toyota','VW','Skoda','Renault'])[m],(array['Focus','Corsa','Yaris','Golf','Octavia','Clio'])[m],
 greatest(1991,least(2026,trunc(pmbeg/10000)-pg_temp.r('vy'||pmpol,9))) from (select *,1+pg_temp.r('vm'||pmpol,6) m from polmst where pmlob='MO') p;
insert into premtr select 700000+row_number() over (order by d,pmpol),pmpol,pg_temp.n(d),round(pmprm/n,2),case when d>'2026-11-12' or (d>'2026-10-01' and u<18) or u=0 then 0 else pg_temp.n(least(d+pg_temp.r('pp'||pmpol||d,case when u<12 then 50 else 9 end),date '2026-11-17')) end
from (select p.*,d::date d,pg_temp.r('up'||pmpol||d,90) u from (select *,case pmfrq when 'Y' then 1 when 'H' then 2 when 'Q' then 4 else 12 end n from polmst where pmsts<>'P') p cross join lateral generate_series(to_date(pmbeg::text,'YYYYMMDD')::timestamp,'2026-12-10',interval '12 months'/n) d
 where d>='2025-01-01' and (pmcan=0 or d<to_date(pmcan::text,'YYYYMMDD'))) q;
insert into clmmst select 41000+row_number() over (order by rp,pmpol),pmpol,pg_temp.n(dl),pg_temp.n(rp),cau,e,case when s='S' then round(e*(72+pg_temp.r('cp'||k,34))/100.0,2) else 0 end,s,case when s='O' then 0 else pg_temp.n(cl) end
from (select *,case when cl>'2026-11-17' or pg_temp.r('co'||k,70)=0 then 'O' when pg_temp.r('cr'||k,11)=0 then 'R' else 'S' end s,(case cau when 'CO' then 1900 when 'TH' then 1400 when 'WA' then 2300 when 'ST' then 1150 when 'FI' then 7400 when 'GL' then 340 else 5200 end)+pg_temp.r('ce'||k,900)::numeric e
 from (select pmpol,k,dl,dl+pg_temp.r('rd'||k,12) rp,dl+25+pg_temp.r('cc'||k,110) cl,
  case pmlob when 'MO' then (array['CO','CO','CO','CO','GL','GL','TH','ST'])[1+pg_temp.r('cu'||k,8)] when 'LB' then (array['TP','WA','GL'])[1+pg_temp.r('cu'||k,3)] else (array['WA','WA','WA','ST','ST','TH','FI'])[1+pg_temp.r('cu'||k,7)] end cau
  from (select pmpol,pmlob,pmbeg,pmcan,pmpol||i k,date '2023-01-04'+i*71+pg_temp.r('dl'||pmpol||i,71) dl from polmst,generate_series(0,19) i where pmlob not in ('LI','LG') and pg_temp.r('ci'||pmpol||i,1000)<44) a where pg_temp.n(dl)>pmbeg and (pmcan=0 or pg_temp.n(dl)<pmcan)) b where rp<='2026-11-17') c;
insert into comstm select imno,to_char(m,'YYYYMM')::numeric,round(b*(1+0.1*(extract(year from m)-2024))*(82+pg_temp.r('cs'||imno||m,37))/100.0,2),case when m='2026-10-01' and imno in (207,215) then 0 else pg_temp.n((m+interval '1 month')::date+8+pg_temp.r('cv'||imno||m,8)) end
from insmst join (values (201,1210),(204,1985),(207,1460),(211,870),(215,325),(218,540)) v(i,b) on i=imno cross join generate_series(timestamp '2024-01-01','2026-10-01','1 month') m order by m,imno;
insert into diary select 9000+row_number() over (order by d,g),pg_temp.n(d),c,(array[11,14,14,17,17,22])[1+pg_temp.r('da'||g,6)],(array['Call back about renewal','Send claim form','Check new car papers','Ask for bank details','Visit at home','Compare premium with other insurers'])[1+pg_temp.r('dt'||g,6)],case when d<'2026-11-18' and pg_temp.r('dd'||g,14)>0 then 'Y' else 'N' end
from (select g,d+(case extract(isodow from d) when 6 then 2 when 7 then 1 else 0 end)::int d,c from (select g,date '2026-06-01'+g*200/640 d,1001+pg_temp.r('dc'||g,360) c from generate_series(1,640) g) a) b;
drop table x;
drop function pg_temp.r(text,int);
drop function pg_temp.n(date);
