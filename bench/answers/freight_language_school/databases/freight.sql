-- FORWARDING SYSTEM REL 4 - TABLES FM* = MASTER, FT* = TRANSACTIONS. DATES YYYYMMDD, 0 = NONE
create table fmcust (cu_no int, cu_name varchar(30), cu_city varchar(20), cu_ctry char(2), cu_tel varchar(16), cu_crlim numeric(11,2), cu_since int, cu_del smallint default 0);
create table fmport (pt_code char(5), pt_name varchar(20), pt_ctry char(2));
create table fmcarr (cr_code char(3), cr_name varchar(30), cr_mode char(1));
create table fmstaf (sf_init char(3), sf_name varchar(30), sf_dept char(2), sf_start int, sf_end int);
create table fmcode (cd_field varchar(8), cd_code varchar(4), cd_text varchar(30));
create table ftjob (jb_no int, jb_date int, jb_cust int, jb_mode char(1), jb_dir char(1), jb_pol char(5), jb_pod char(5), jb_carr char(3), jb_oper char(3), jb_pkgs int, jb_kgs numeric(10,1), jb_cbm numeric(8,2), jb_etd int, jb_eta int, jb_stat char(1), jb_del smallint default 0);
create table ftinv (iv_no int, iv_job int, iv_cust int, iv_date int, iv_due int, iv_amt numeric(11,2), iv_paid int, iv_del smallint default 0);
create table ftcost (cs_job int, cs_type char(3), cs_date int, cs_amt numeric(11,2));
create table ftctr (ct_no char(11), ct_job int, ct_type char(4), ct_seal varchar(10));

insert into fmcode values ('JB_MODE','A','Air'),('JB_MODE','S','Sea'),('JB_MODE','R','Road'),('JB_DIR','I','Import'),('JB_DIR','E','Export'),
('JB_STAT','B','Booked'),('JB_STAT','T','In transit'),('JB_STAT','H','Held at customs'),('JB_STAT','D','Delivered'),('JB_STAT','X','Cancelled'),
('CS_TYPE','FRT','Freight'),('CS_TYPE','CUS','Customs clearance'),('CS_TYPE','TRK','Trucking'),('CS_TYPE','HDL','Handling'),
('CT_TYPE','20GP','20 ft standard'),('CT_TYPE','40GP','40 ft standard'),('CT_TYPE','40HC','40 ft high cube'),('CT_TYPE','20RF','20 ft reefer'),
('SF_DEPT','SE','Sea freight'),('SF_DEPT','AI','Air freight'),('SF_DEPT','RO','Road freight'),('SF_DEPT','AC','Accounts'),
('CTRY','DE','Germany'),('CTRY','NL','Netherlands'),('CTRY','GB','United Kingdom'),('CTRY','EG','Egypt'),('CTRY','AE','United Arab Emirates'),('CTRY','CN','China'),('CTRY','SG','Singapore'),('CTRY','TR','Turkey'),('CTRY','IN','India'),('CTRY','US','United States'),('CTRY','PL','Poland');
insert into fmport values ('DEHAM','Hamburg','DE'),('DEFRA','Frankfurt','DE'),('NLRTM','Rotterdam','NL'),('CNSHA','Shanghai','CN'),('SGSIN','Singapore','SG'),('AEJEA','Jebel Ali','AE'),('EGALY','Alexandria','EG'),('USNYC','New York','US'),('INBOM','Mumbai','IN'),('TRIST','Istanbul','TR'),('PLWAW','Warsaw','PL'),('GBFXT','Felixstowe','GB');
insert into fmcarr values ('NSL','Norsea Lines','S'),('ORC','Orient Crest Shipping','S'),('BMT','Blue Meridian','S'),('AVC','Avion Cargo','A'),('SKF','Skyfreight International','A'),('HTR','Hellmond Transport','R'),('VTS','Vistula Trans','R');
insert into fmstaf values ('JHK','Jutta Henke','SE',19980401,0),('RDM','Rolf Damman','SE',20070901,0),('SAB','Samia Badawi','AI',20140303,0),('TMK','Tomasz Krol','RO',20181001,0),('PLW','Paula Wirth','AI',20110516,20250331),('GFR','Gerd Frank','AC',20020102,0),('NLS','Nele Simon','SE',20250401,0);

insert into fmcust select 1000+g*10, n||s, (array['Hamburg','Bremen','Rotterdam','Alexandria','Hamburg','Leeds','Istanbul','Gdansk','Dubai'])[c], (array['DE','DE','NL','EG','DE','GB','TR','PL','AE'])[c],
 case when g%8=5 then null else '+'||(array[49,49,31,20,49,44,90,48,971])[c]||' 555 '||(10000+g*1373) end, (5+(g*7)%24)*2500, (1996+(g*5)%27)*10000+(1+g%12)*100+1+(g*3)%28, case when g%14=9 then 1 else 0 end
from (select g, case when g%17=12 then 4 else 1+(g*g+g)%101%9 end c, (array['Albrecht','Borealis','Cedar','Delta','Ekholm','Fairway','Granit','Hansa'])[1+g%8] n, (array[' Textiles',' Machinery',' Foods',' Pharma',' Trading',' Ceramics',' Tools'])[1+g%7] s from generate_series(1,52) g) x;

insert into ftjob
select 240000+g, to_char(d,'YYYYMMDD')::int, cu, m, di, case di when 'E' then home else away end, case di when 'E' then away else home end,
 case m when 'S' then (array['NSL','ORC','NSL','BMT','ORC','NSL','NSL'])[1+g%7] when 'A' then (array['AVC','SKF','SKF'])[1+g%3] else (array['HTR','VTS','HTR','HTR'])[1+(g/3)%4] end,
 case m when 'S' then case when g%3=0 then 'JHK' when g%5=1 and d>='2025-04-01' then 'NLS' else 'RDM' end when 'A' then case when d<='2025-03-31' and g%2=0 then 'PLW' else 'SAB' end else 'TMK' end,
 1+(g*29)%case m when 'A' then 23 else 140 end, kg, round(kg/case m when 'A' then 167 else 330 end+(g%7)*0.21,2), to_char(etd,'YYYYMMDD')::int, to_char(eta,'YYYYMMDD')::int,
 case when g%27=14 then 'X' when etd>'2026-05-20' then 'B' when eta>'2026-05-20' then 'T' when eta>'2026-05-08' and g%5=2 then 'H' else 'D' end, case when g%43=20 then 1 else 0 end
from (select *, d+case m when 'S' then 6+g%9 when 'A' then 1+g%4 else 2+g%3 end etd, d+case m when 'S' then 6+g%9+case away when 'CNSHA' then 31 when 'SGSIN' then 27 when 'AEJEA' then 21 when 'USNYC' then 12 when 'INBOM' then 24 else 11 end+g%5 when 'A' then 1+g%4+1+g%3 else 2+g%3+2+g%4 end eta,
  case m when 'A' then round((35+(g*g*7+g*331)%1999%1260)*1.1,1) when 'S' then round((900+(g*g*3+g*577)%10007%19300)*1.0,1) else round((240+(g*g+g*271)%7919%6800)*1.0,1) end kg
 from (select g, d0-case extract(isodow from d0)::int when 7 then 2 when 6 then 1 else 0 end d, m, di,
   1000+10*(case when g%11=3 then 7 when g%17=5 then 31 when g%23=1 then 18 else 1+(g*g*3+g*13)%1511%50 end) cu,
   case m when 'S' then (array['DEHAM','DEHAM','NLRTM'])[1+g%3] when 'A' then 'DEFRA' else 'DEHAM' end home,
   case m when 'S' then (array['CNSHA','EGALY','CNSHA','AEJEA','SGSIN','CNSHA','USNYC','INBOM','AEJEA'])[1+(g*g+g/2)%1009%9] when 'A' then (array['USNYC','SGSIN','CNSHA','INBOM','USNYC'])[1+(g/2)%5] else (array['TRIST','PLWAW','PLWAW','GBFXT'])[1+(g/2)%4] end away
  from (select g, date '2024-05-21'+(g*729/880) d0, (array['S','A','S','R','S','A','S','R','S','S','A'])[1+(g*g+g*3)%1999%11] m, (array['I','E','I','I','E'])[1+(g*g*3+g)%1009%5] di from generate_series(1,880) g) a) b) c order by g;

insert into ftinv select 70000+row_number() over (order by jb_date,jb_no), jb_no, jb_cust, to_char(d,'YYYYMMDD')::int, to_char(d+30,'YYYYMMDD')::int, a,
 case when d+pay>'2026-05-20' or jb_no%71=9 and d>'2025-03-01' then 0 else to_char(d+pay,'YYYYMMDD')::int end, case when jb_no%53=7 then 1 else 0 end
from (select *, to_date(jb_date::text,'YYYYMMDD')+2+jb_no%4 d, 12+(jb_no*7)%25 pay, round(case jb_mode when 'A' then 180+jb_kgs*4.35 when 'S' then 950+jb_kgs*0.213 else 260+jb_kgs*0.31 end*(1+(jb_no*13%17)/100.0),2) a from ftjob where jb_del=0 and jb_stat<>'X') x where d<='2026-05-20';
insert into ftcost select jb_no, t, to_char(to_date(jb_date::text,'YYYYMMDD')+k::int,'YYYYMMDD')::int,
 round(case t when 'FRT' then case jb_mode when 'A' then 90+jb_kgs*3.1 when 'S' then 520+jb_kgs*0.128 else 150+jb_kgs*0.22 end when 'CUS' then 65+jb_no%5*7 when 'TRK' then 110+jb_kgs*0.011 else 38+jb_no%11*3 end,2)
from ftjob, unnest(array['FRT','CUS','TRK','HDL']) with ordinality u(t,k) where jb_del=0 and jb_stat<>'X' and (t='FRT' or t='CUS' and jb_mode<>'R' or t='TRK' and jb_mode='S' and jb_no%3<>1 or t='HDL' and jb_mode='A') and to_date(jb_date::text,'YYYYMMDD')+k::int<='2026-05-20' order by jb_no,k;
insert into ftctr select (array['NSLU','ORCU','BMTU'])[1+jb_no%3]||lpad(((jb_no*7919::bigint+k*104729)%10000000)::text,7,'0'), jb_no, (array['40HC','20GP','40HC','40GP','20GP','20RF','40HC'])[1+(jb_no*3+k)%7], case when jb_stat='B' then null else 'S'||(100000+jb_no%9973*7+k) end
from ftjob, generate_series(1,3) k where jb_mode='S' and jb_del=0 and jb_stat<>'X' and k<=1+jb_kgs/9000 order by jb_no,k;
