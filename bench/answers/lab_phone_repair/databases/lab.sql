-- Hospital laboratory, files of the AS/400 of 1991
create function pg_temp.r(a int, k int, n int) returns int language sql immutable as $$ select ('x'||left(md5(a||':'||k),7))::bit(28)::int % n $$;
create function pg_temp.d(t timestamp) returns int language sql immutable as $$ select to_char(t,'YYYYMMDD')::int $$;
create function pg_temp.t(t timestamp) returns int language sql immutable as $$ select to_char(t,'HH24MI')::int $$;
create table lcodt (cdtyp char(3), cdval varchar(3), cdtxt varchar(30));
create table lpatm (ptno int, ptnam varchar(30), ptsex char(1), ptdob int, pttel varchar(14), ptdel char(1) default ' ');
create table lwrdm (wdcod char(3), wdnam varchar(25), wdflr smallint, wdext varchar(5));
create table lphym (phno smallint, phnam varchar(25), wdcod char(3), phdel char(1) default ' ');
create table ltecm (tcno smallint, tcnam varchar(25), tcsec char(2), tcbeg int, tcend int default 0);
create table ltstm (tscod varchar(5), tsnam varchar(25), tssec char(2), tssmp char(1), tsunt varchar(8), tslow numeric(7,2), tshgh numeric(7,2), tsprc numeric(7,2), tsdel char(1) default ' ');
create table lreqh (rqno int, rqdat int, rqtim smallint, ptno int, wdcod char(3), phno smallint, rqpri char(1), rqsta smallint, rqcdt int default 0, rqctm smallint default 0);
create table lreqd (rqno int, rdlin smallint, tscod varchar(5), rdval numeric(8,2), rdflg char(1) default ' ', rddat int default 0, tcno smallint);
create table lsmpm (smno int, rqno int, smtyp char(1), smdat int, smrej char(2) default '  ');
create table lrgtm (rgno smallint, rgnam varchar(30), rgsec char(2), rgqty smallint, rgmin smallint, rgexp int, rgsup varchar(20));
create table linsm (inno smallint, innam varchar(25), insec char(2), inbuy int, insvc int);
create table linvh (ivno int, rqno int, ivdat int, ivpyr char(1), ivamt numeric(9,2), ivpdt int default 0, ivdel char(1) default ' ');

insert into lcodt values ('SEC','HE','HEMATOLOGY'),('SEC','CH','CHEMISTRY'),('SEC','CO','COAGULATION'),('SEC','HO','HORMONES'),('SEC','UR','URINALYSIS'),('PRI','R','ROUTINE'),('PRI','U','URGENT'),('PRI','S','STAT'),
('STA','1','REGISTERED'),('STA','2','IN PROGRESS'),('STA','3','COMPLETED'),('STA','9','CANCELLED'),('SMP','E','EDTA BLOOD'),('SMP','S','SERUM'),('SMP','C','CITRATE BLOOD'),('SMP','U','URINE'),
('REJ','HM','HEMOLYZED'),('REJ','CL','CLOTTED'),('REJ','QN','NOT ENOUGH MATERIAL'),('REJ','LB','WRONG LABEL'),('PYR','I','INSURANCE'),('PYR','P','PATIENT'),('PYR','C','COMPANY'),('SEX','F','FEMALE'),('SEX','M','MALE'),('FLG','H','HIGH'),('FLG','L','LOW');
insert into lwrdm values ('EMR','EMERGENCY ROOM',0,'4010'),('ICU','INTENSIVE CARE',2,'4220'),('SUR','SURGERY',3,'4310'),('CAR','CARDIOLOGY',4,'4405'),('INT','INTERNAL MEDICINE',4,'4430'),('PED','PEDIATRICS',1,'4125'),('MAT','MATERNITY',1,'4140'),('OUT','OUTPATIENTS',0,'4050');
insert into lphym values (11,'DR HARTMANN','EMR',' '),(12,'DR SALEEM','EMR',' '),(15,'DR VOSS','ICU',' '),(18,'DR CHAUDHRY','SUR',' '),(19,'DR MEIJER','SUR','D'),(22,'DR ABDALLAH','CAR',' '),(25,'DR KELLY','INT',' '),(26,'DR FONTANA','INT',' '),(31,'DR OLSEN','PED',' '),(34,'DR BISHARA','MAT',' '),(40,'DR WINTER','OUT',' '),(41,'DR RAMOS','OUT',' ');
insert into ltecm values (3,'BRENNER HILDE','HE',19940301,0),(5,'MASRI FADI','CH',20050815,0),(8,'PARKER JOAN','CH',20120102,0),(9,'SIMIC GORAN','HE',20160401,20250831),(11,'TORRES ELENA','HO',20180917,0),(12,'HADLEY MARK','CO',20200210,0),(14,'NAJJAR RIMA','HE',20250901,0),(15,'LOWE PATRICK','UR',20220701,0);
insert into ltstm values ('HGB','HEMOGLOBIN','HE','E','G/DL',12,17,6.5,' '),('WBC','LEUKOCYTES','HE','E','10*9/L',4,10,6.5,' '),('PLT','PLATELETS','HE','E','10*9/L',150,400,6.5,' '),('ESR','SEDIMENTATION RATE','HE','E','MM/H',1,20,5,' '),
('GLU','GLUCOSE','CH','S','MG/DL',70,110,5.5,' '),('K','POTASSIUM','CH','S','MMOL/L',3.5,5.1,5.8,' '),('NA','SODIUM','CH','S','MMOL/L',135,145,5.8,' '),('CREA','CREATININE','CH','S','MG/DL',0.6,1.3,6.2,' '),('CRP','C-REACTIVE PROTEIN','CH','S','MG/L',0,5,11,' '),
('CHOL','CHOLESTEROL','CH','S','MG/DL',120,200,7,' '),('ALT','ALT','CH','S','U/L',7,45,6.8,' '),('HBA1C','HBA1C','CH','E','%',4,6,17.5,' '),('TSH','TSH','HO','S','MU/L',0.4,4,19,' '),('FT4','FREE T4','HO','S','NG/DL',0.8,1.8,21.5,' '),('INR','INR','CO','C','RATIO',0.8,1.2,9.4,' '),
('PTT','PARTIAL THROMBOPLASTIN','CO','C','SEC',25,37,9.9,' '),('UPRO','URINE PROTEIN','UR','U','MG/DL',0,14,4.5,' '),('UPH','URINE PH','UR','U','PH',5,8,3.2,' '),('BLT','BLEEDING TIME','CO','C','MIN',2,7,8,'D');
insert into lpatm select 71000+g,(array['ADLER','BARAKAT','CONRAD','DAVIES','EKLUND','FAHMY','GRANT','HOFFER','IBRAHIM','JOYCE','KOVAC','LAMBERT','MURPHY','NASSAR','ORTEGA','PRATT','RICCI','SCHOLZ','TAHA','URBAN','VARGA','WALSH','ZIEGLER','AMIN','BERGER','CROSS','DARWISH','ELLIS','FROST','GHANEM','HOLM','JABER','KEMP','LOTZ','MOSER','NEWTON','PAVLIK','RASHED','STOLL','TURNER','WINKLER'])[1+g%41]||' '||
 case when f then (array['ANNA','MONA','RUTH','CARLA','HUDA','EDITH','NINA','LAILA','GRETE','SUSAN','IRIS','FATIMA','JOAN','HELGA','RANIA','LUCY','PETRA','SANA','DORIS'])[1+g%19] else (array['JOHN','ADEL','KURT','DAVID','NABIL','PAUL','STEFAN','WALID','OTTO','LUIS','ERIC','SAMI','HANS','PETER','YASIN','MARK','BRUNO','TAREK','ALAN'])[1+g%19] end,case when f then 'F' else 'M' end,
 pg_temp.d(timestamp '1936-02-10'+pg_temp.r(g,2,27000)*interval '1 day'+pg_temp.r(g,3,6000)*interval '1 day'),case when pg_temp.r(g,4,6)=0 then null else '0455 '||(31000+g*37) end,case when pg_temp.r(g,5,41)=0 then 'D' else ' ' end
from (select g,pg_temp.r(g,1,100)<58 f from generate_series(1,780) g) x;
create temp table q as select 400000+row_number() over (order by t,g)::int rqno,t,w,p,g from (select g,d+case when d='2026-11-18' then pg_temp.r(g,11,590) when pg_temp.r(g,12,4)=0 then pg_temp.r(g,11,1440) else 400+pg_temp.r(g,11,560) end*interval '1 minute' t,
 w,case when w in ('EMR','ICU') then (array['S','U','S','U','R'])[1+pg_temp.r(g,14,5)] else (array['R','R','U','R','R','R','S','R','R','R','U','R'])[1+pg_temp.r(g,14,12)] end p
 from (select g,timestamp '2024-11-04'+floor(744.99*power(g/2700.0,0.93))*interval '1 day' d,(array['EMR','OUT','INT','EMR','SUR','ICU','OUT','CAR','INT','MAT','EMR','PED','OUT','SUR','EMR','INT','CAR','OUT','SUR'])[1+pg_temp.r(g,13,19)] w from generate_series(1,2700) g) x) y;
insert into lreqh select rqno,pg_temp.d(t),pg_temp.t(t),71001+case when pg_temp.r(g,15,5)=0 then pg_temp.r(g,16,45)*17 else pg_temp.r(g,16,780) end,w,
 case w when 'EMR' then 11+pg_temp.r(g,17,5)/3 when 'ICU' then 15 when 'SUR' then case when t<'2025-07-01' and g%2=0 then 19 else 18 end when 'CAR' then 22 when 'INT' then 25+pg_temp.r(g,17,7)/4 when 'PED' then 31 when 'MAT' then 34 else 40+pg_temp.r(g,17,8)/5 end,
 p,case when x then 9 when c>='2026-11-18 10:00' then case when t<'2026-11-18 08:00' then 2 else 1 end else 3 end,case when x or c>='2026-11-18 10:00' then 0 else pg_temp.d(c) end,case when x or c>='2026-11-18 10:00' then 0 else pg_temp.t(c) end
from q cross join lateral (select pg_temp.r(g,18,33)=0 and t<'2026-11-18' x,t+case p when 'S' then 24+pg_temp.r(g,19,55) when 'U' then 55+pg_temp.r(g,19,160) else 130+pg_temp.r(g,19,500)+case when pg_temp.r(g,20,6)=0 then 1300 else 0 end+case when pg_temp.r(g,21,60)=0 then 4300 when pg_temp.r(g,22,6)=0 and t>'2026-10-30' and p='R' then 40000 else 0 end end*interval '1 minute' c) z order by rqno;
update lreqh h set ptno=(select ptno from lpatm where case wdcod when 'PED' then ptdob>20100000 else ptsex='F' and ptdob between 19830000 and 20060000 end order by (ptno*7+h.rqno*31)%997,ptno limit 1) where wdcod in ('PED','MAT');
insert into lreqd (rqno,rdlin,tscod,rdval,rdflg,rddat,tcno)
select rqno,row_number() over (partition by rqno order by o),tscod,v,case when v>tshgh then 'H' when v<tslow then 'L' else ' ' end,case when v is null then 0 when rqcdt=0 then rqdat else rqcdt end,
 case when v is null then null else case tssec when 'HE' then case when pg_temp.r(rqno,30,5)<3 then 3 when rqcdt<20250901 then 9 else 14 end when 'CH' then case when pg_temp.r(rqno,30,9)<6 then 5 else 8 end when 'HO' then 11 when 'CO' then 12 else 15 end end
from (select h.*,t.*,case when rqsta=3 or rqsta=2 and o%2=1 then round((tslow+(tshgh-tslow)*(case when pg_temp.r(rqno,o+60,12)=0 then 1.05+pg_temp.r(rqno,o+80,900)/1000.0 when pg_temp.r(rqno,o+60,12)=1 and tslow>0 then -(0.02+pg_temp.r(rqno,o+80,200)/1000.0)*tslow/(tshgh-tslow) else 0.04+pg_temp.r(rqno,o+80,930)/1000.0 end
  +case when tscod in ('GLU','HBA1C') and ptno%17=9 and ptno%3<>1 then 0.9 else 0 end))::numeric,case when tshgh<20 then 1 else 0 end+case when tshgh<3 then 1 else 0 end) end v
 from lreqh h join (select *,row_number() over ()::int o from ltstm where tsdel=' ') t on pg_temp.r(rqno,o+40,100)<(array[46,38,27,9,36,30,24,33,29,11,15,10,12,6,16,9,10,8])[o] or (o=1 and not exists (select from generate_series(2,18) i where pg_temp.r(rqno,i+40,100)<(array[46,38,27,9,36,30,24,33,29,11,15,10,12,6,16,9,10,8])[i]))) x order by rqno,o;
insert into lsmpm select 900000+row_number() over (order by rqno,tssmp),rqno,tssmp,rqdat,case when pg_temp.r(rqno,ascii(tssmp)+100,1000)<(case wdcod when 'EMR' then 62 when 'PED' then 95 when 'ICU' then 31 when 'OUT' then 17 else 36 end) then case tssmp when 'U' then (array['QN','LB'])[1+rqno%2] when 'S' then (array['HM','HM','LB','HM','QN'])[1+rqno%5] else (array['CL','HM','CL','QN','LB','CL'])[1+rqno%6] end else '  ' end
from (select distinct rqno,tssmp,rqdat,wdcod from lreqh join lreqd using (rqno) join ltstm using (tscod) where rqsta<>9) x;
insert into lrgtm values (1,'HEMOLYSE SOLUTION','HE',14,6,20270331,'MEDIREAG'),(2,'DILUENT 20L','HE',9,4,20270630,'MEDIREAG'),(3,'GLUCOSE KIT','CH',3,5,20261130,'BIOLINE'),(4,'CREATININE KIT','CH',8,4,20270228,'BIOLINE'),(5,'CRP LATEX','CH',0,3,20270115,'BIOLINE'),(6,'ELECTROLYTE PACK','CH',7,5,20261224,'LABOSYS'),
(7,'CHOLESTEROL KIT','CH',6,2,20261031,'BIOLINE'),(8,'HBA1C CARTRIDGE','CH',2,4,20270520,'LABOSYS'),(9,'TSH REAGENT','HO',5,3,20261126,'IMMUNEX'),(10,'FT4 REAGENT','HO',4,2,20270410,'IMMUNEX'),(11,'THROMBOPLASTIN','CO',11,4,20270909,'MEDIREAG'),(12,'CALCIUM CHLORIDE','CO',0,2,20280131,'MEDIREAG'),
(13,'URINE STRIPS','UR',22,10,20270731,'BIOLINE'),(14,'CONTROL SERUM NORMAL','CH',6,3,20261121,'LABOSYS'),(15,'CONTROL SERUM HIGH','CH',5,3,20270121,'LABOSYS'),(16,'ESR TUBES','HE',40,25,20280630,'MEDIREAG');
insert into linsm values (1,'SYSMEX XN-550','HE',20190611,20261203),(2,'COBAS C311','CH',20170220,20261124),(3,'COBAS E411','HO',20170220,20270224),(4,'STAGO STA COMPACT','CO',20150907,20261109),(5,'URISYS 1100','UR',20120416,20270416),(6,'VITROS 350','CH',20100118,20270118);
insert into linvh select 60000+row_number() over (order by rqcdt,rqno),rqno,d,y,a,case when pg_temp.r(rqno,201,29)=0 or p>20261117 then 0 else p end,case when pg_temp.r(rqno,202,47)=0 then 'D' else ' ' end
from (select h.rqno,rqcdt,rqcdt d,(array['I','I','P','I','C','I','P'])[1+pg_temp.r(h.rqno,200,7)] y,(select sum(tsprc) from lreqd join ltstm using (tscod) where rqno=h.rqno) a from lreqh h where rqsta=3 and (wdcod='OUT' or pg_temp.r(h.rqno,203,3)=0)) x
cross join lateral (select pg_temp.d(to_date(d::text,'YYYYMMDD')+(case y when 'P' then pg_temp.r(rqno,204,15) else 12+pg_temp.r(rqno,204,40) end)*interval '1 day') p) z;
drop table q;
drop function pg_temp.r(int,int,int);
drop function pg_temp.d(timestamp);
drop function pg_temp.t(timestamp);
