-- COPYSYS V4 (from AS/400)
create table codtbl (ctfld varchar(6), ctcode varchar(2), ctdesc varchar(30));
create table cusmst (cuno int, cuname varchar(30), cutown varchar(20), cutype varchar(1), cuphon varchar(15), cucntc varchar(25), cusnce int, cudel varchar(1));
create table mdlmst (mdcode varchar(5), mdname varchar(30), mdmake varchar(15), mdcolr varchar(1), mdrent numeric(7,2));
create table eqpmst (eqser varchar(8), eqmdl varchar(5), eqcust int, eqinst int, eqstat varchar(1), eqdel varchar(1));
create table lsecon (lsno int, lscust int, lsser varchar(8), lsbeg int, lsend int, lsrent numeric(7,2), lsstat varchar(1));
create table tecmst (tccode varchar(3), tcname varchar(25), tcbeg int, tcend int);
create table svccal (scno int, scdate int, sccust int, scser varchar(8), sctech varchar(3), scprob varchar(2), scmins int, scpart numeric(8,2), scstat varchar(1), scdone int, scdel varchar(1));
create table mtrrdg (mrser varchar(8), mrdate int, mrblk int, mrcol int);
create table invhdr (inno int, incust int, indate int, indue int, inamt numeric(9,2), inpaid int, instat varchar(1));

insert into codtbl values ('CUTYPE','O','Office'),('CUTYPE','S','School'),('CUTYPE','G','Government'),('CUTYPE','H','Health care'),
('EQSTAT','L','Leased'),('EQSTAT','W','In warehouse'),('EQSTAT','R','In workshop'),('EQSTAT','X','Scrapped'),
('LSSTAT','A','Active'),('LSSTAT','E','Ended'),('LSSTAT','T','Terminated early'),
('SCPROB','PJ','Paper jam'),('SCPROB','TN','Toner'),('SCPROB','FU','Fuser'),('SCPROB','NW','Network'),('SCPROB','PQ','Print quality'),('SCPROB','OT','Other'),
('SCSTAT','O','Open'),('SCSTAT','C','Closed'),('SCSTAT','X','Cancelled'),('INSTAT','P','Paid'),('INSTAT','U','Unpaid'),('INSTAT','V','Void');
insert into mdlmst values ('K220','Kestra 220','Kestra','N',48),('K450C','Kestra 450 Color','Kestra','Y',96.5),('O31','Orlin Office 31','Orlin','N',39.9),('O62C','Orlin Office 62 C','Orlin','Y',118),('O90C','Orlin Press 90','Orlin','Y',245),('T15','Tamaro Desk 15','Tamaro','N',22.5),('T38C','Tamaro Flow 38','Tamaro','Y',74);
insert into tecmst values ('BRG','Bernd Gruber',20040301,0),('LWA','Lina Wahab',20160815,0),('SPK','Simon Parks',20110103,0),('JDV','Joost de Vries',20130902,20250829),('MHO','Maya Holt',20250901,0);
insert into cusmst select 1000+g, (array['Ashdown','Bellamy','Corbett','Draycott','Ellwood','Fairfax','Garland','Hartley','Inverlea'])[1+g%9]||(array[' Legal',' School',' Dental',' Insurance',' Town Office',' Architects',' Logistics',' Accounting'])[1+g%8],
 (array['Port Ellis','Marlow','Port Ellis','Dunfield','Marlow','Port Ellis','Kingsmere'])[1+(g*3+g/5)%7], (array['O','S','H','O','G','O','O','O'])[1+g%8], case when g%15=4 then null else '555-'||(2100+g*67) end,
 case when g%10=6 then null else (array['Mrs ','Mr '])[1+g%2]||(array['Lowell','Quinn','Saad','Tanner','Ulrich','Vance','Wolfe','Yates','Amin','Barlow','Craig'])[1+g%11] end, (2003+g*2/7)*10000+(1+g*5%12)*100+1+g*11%28, case when g%12=5 then 'Y' else 'N' end
from generate_series(1,64) g;

insert into lsecon select 5000+g, 1000+case when c%12=5 then c+1 else c end, 'SN'||(48000+g*137), to_char(b,'YYYYMMDD')::int, to_char(e,'YYYYMMDD')::int, 0, case when g%19=4 and e<='2026-11-18' then 'T' when e<'2026-11-18' then 'E' else 'A' end
from (select *, case when g%19=4 and b<'2025-06-01' then (b+interval '17 months')::date else (b+interval '1 month'*(array[48,36,60,48,60])[1+g*g%5]-interval '1 day')::date end e
 from (select g, 1+(case when g%6=0 then 16 when g%9=1 then 33 when g%11=2 then 8 else (g*37)%61 end) c, date '2021-05-04'+(g*1990/170) b from generate_series(1,170) g) x) y;
insert into eqpmst select lsser, (array['K220','O31','K450C','K220','T38C','O62C','K220','T15','O31','K450C','O90C','K450C','K220'])[1+(lsno*3+lsno/13)%13], case when lsstat='A' then lscust else 0 end, lsbeg,
 case when lsstat='A' then 'L' when lsno%7=2 then 'R' when lsno%3=1 then 'X' else 'W' end, case when lsstat<>'A' and lsno%9=5 then 'Y' else 'N' end from lsecon;
update lsecon set lsrent=round(mdrent*(case lsno%4 when 0 then 0.95 when 1 then 1.04 else 1 end),2) from eqpmst join mdlmst on mdcode=eqmdl where eqser=lsser;

insert into svccal select 30000+row_number() over (order by d,lsno), to_char(d,'YYYYMMDD')::int, lscust, lsser,
 (array['BRG','LWA','SPK','LWA',case when d<'2025-09-01' then 'JDV' else 'MHO' end,'LWA','BRG','SPK',case when d<'2025-09-01' then 'JDV' else 'MHO' end,'LWA','BRG'])[1+k%11],
 (array['PJ','TN','PJ','FU','PQ','PJ','NW','TN','PQ','PJ','OT','TN','PJ'])[1+k%13], case when s='C' then 15+k%17*7 end, case when s='C' and k%3=0 then round(12.4+k%59*3.35,2) when s='C' then 0 end, s,
 case when s='C' then to_char(least(d+(array[0,1,0,2,0,1,4])[1+k%7],date '2026-11-18'),'YYYYMMDD')::int else 0 end, case when k%37=8 then 'Y' else 'N' end
from (select *, case when k%18=7 then 'X' when d>'2026-11-05' and k%5<3 or d>'2026-09-20' and k%16=2 then 'O' else 'C' end s
 from (select lsno, lscust, lsser, d, (lsno*lsno%977*7+(d-date '2024-01-01')*61)%3989 k
  from lsecon join eqpmst on eqser=lsser cross join lateral (select date '2024-11-18'+lsno*31%47+j*(31+lsno*lsno*11%97)*case when eqmdl='O90C' then 5 else 9 end/9+(j*j*lsno)%17 d from generate_series(0,45) j) x
  where d between greatest(date '2024-11-18',to_date(lsbeg::text,'YYYYMMDD')) and least(date '2026-11-18',to_date(lsend::text,'YYYYMMDD')) and extract(isodow from d)<6) y) z;

insert into mtrrdg select eqser, to_char(m+24+lsno%4,'YYYYMMDD')::int, 400+lsno*lsno*13%2900+(lsno*7+mon*mon*53)%610+(array[90,40,210,60,120,-80,-230,-310,170,240,130,-60])[extract(month from m)::int],
 case when mdcolr='Y' then 120+lsno*lsno*7%1300+(lsno*11+mon*mon*29)%270 else 0 end
from lsecon join eqpmst on eqser=lsser join mdlmst on mdcode=eqmdl cross join lateral (select mon, (date '2024-11-01'+interval '1 month'*mon)::date m from generate_series(0,23) mon) x
where to_char(m,'YYYYMMDD')::int>=lsbeg and to_char(m+27,'YYYYMMDD')::int<=lsend and (lsno+mon)%43<>0 order by 2,1;

insert into invhdr select n, lscust, to_char(d,'YYYYMMDD')::int, to_char(d+30,'YYYYMMDD')::int, amt, case when s='P' then to_char(p,'YYYYMMDD')::int else 0 end, s
from (select *, case when n%61=9 then 'V' when n%173=30 or p>'2026-11-18' then 'U' else 'P' end s
 from (select *, d+9+n%23*9%23+case when n%14=0 then 21 else 0 end p
  from (select 70000+(row_number() over (order by m,lscust))::int n, lscust, m+1+lscust%4 d, sum(lsrent+coalesce(round(mrblk*0.007+mrcol*0.052,2),0)) amt
   from (select (date '2024-12-01'+interval '1 month'*mon)::date m from generate_series(0,23) mon) x
   join lsecon on lsbeg<to_char(m,'YYYYMMDD')::int and lsend>=to_char(m-interval '1 month','YYYYMMDD')::int
   left join mtrrdg on mrser=lsser and mrdate/100=to_char(m-interval '1 month','YYYYMM')::int group by m,lscust) a) b) c;
