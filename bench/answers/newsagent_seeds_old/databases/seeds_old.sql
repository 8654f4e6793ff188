-- Seed merchant, order and stock system of 1988; the dates got their century in 1999
create function pg_temp.r(a int, b int, m int) returns int language sql immutable as $$ select ('x'||substr(md5(a||'/'||b),1,7))::bit(28)::int % m $$;
create function pg_temp.z(d date) returns numeric language sql immutable as $$ select to_char(d,'YYYYMMDD')::numeric $$;
create table sdcode (cdtyp varchar(6), cdval varchar(4), cdtxt varchar(30));
create table sdrep (repno numeric(3), rname varchar(25), rtel varchar(15), rleft numeric(8));
create table sdcust (custno numeric(6), cname varchar(30), ctown varchar(20), ctype varchar(1), repno numeric(3), climit numeric(9,2), copen numeric(8), cdel varchar(1));
create table sdvar (varno numeric(4), vname varchar(20), vcrop varchar(2), vkgbag numeric(5,1), vprice numeric(7,2), vdisc varchar(1));
create table sdgrow (grwno numeric(4), gname varchar(30), gtown varchar(20), gha numeric(6,1));
create table sdlot (lotno numeric(6), varno numeric(4), grwno numeric(4), lwhse varchar(1), lindat numeric(8), lkgin numeric(8), lkgbal numeric(8), lgerm numeric(3));
create table sdord (ordno numeric(6), custno numeric(6), repno numeric(3), orddat numeric(8), deldat numeric(8), ostat varchar(1));
create table sdlin (ordno numeric(6), linno numeric(2), varno numeric(4), lbags numeric(5), lprice numeric(7,2), lamt numeric(9,2));
create table sdinv (invno numeric(6), ordno numeric(6), custno numeric(6), invdat numeric(8), duedat numeric(8), inet numeric(9,2), ivat numeric(9,2), itot numeric(9,2), paydat numeric(8), idel varchar(1));
insert into sdcode values ('CROP','WW','Winter wheat'),('CROP','WB','Winter barley'),('CROP','SB','Spring barley'),('CROP','OR','Oilseed rape'),('CROP','RG','Ryegrass'),('CROP','CL','Clover'),('CROP','PE','Peas'),('CROP','MZ','Maize'),
('CTYPE','F','Farm'),('CTYPE','G','Garden centre'),('CTYPE','M','Merchant'),('CTYPE','S','Sports ground'),('OSTAT','O','Open'),('OSTAT','D','Delivered'),('OSTAT','X','Cancelled'),('WHSE','A','Main store'),('WHSE','B','Old mill'),('WHSE','C','Cold store');
insert into sdrep values (1,'Tom Fairley','0498 22716',0),(2,'Margaret Dunn','0498 22731',0),(3,'Ken Albright','0498 22744',20250630),(4,'Susan Pell','0498 22750',0),(5,'Idris Vaughan',null,0);
insert into sdvar values (101,'Kestrel','WW',25,18.40,''),(102,'Baronet','WW',25,17.60,''),(103,'Old Squire','WW',25,15.90,'Y'),(104,'Highlander','WW',25,19.20,''),(111,'Falstaff','WB',25,16.80,''),(112,'Winter Rose','WB',25,16.20,''),
(121,'Maytime','SB',25,17.10,''),(122,'Chorister','SB',25,17.90,''),(123,'Plough Boy','SB',25,14.80,'Y'),(131,'Golden Mile','OR',10,61.50,''),(132,'Sunfield','OR',10,58.00,''),
(141,'Meadow King','RG',15,43.20,''),(142,'Greensward','RG',15,47.80,''),(143,'Evergraze','RG',15,41.50,''),(151,'Snowball','CL',10,66.40,''),(152,'Red Duke','CL',10,59.90,''),(161,'Marrow Prince','PE',25,24.50,''),(162,'Early Bird','PE',25,26.30,''),(171,'Tall Boy','MZ',20,82.00,''),(172,'Cobham Gold','MZ',20,78.50,'Y');
insert into sdgrow values (11,'Hollins Farm','Marbury',84.5),(12,'J & P Tranter','Stoke Ashe',46),(13,'Lower Grange','Marbury',120),(14,'Ostler Bros','Wickford',65.5),(15,'Fen End Farm','Holme Fen',210),(16,'Mrs E Gaskell','Stoke Ashe',18),(17,'Broadacre Estates','Wickford',340),(18,'Pump House Farm','Holme Fen',72),(19,'Church Farm','Marbury',55);
insert into sdcust select 1000+g,case t when 'S' then w||(array[' Golf Club',' Cricket Club',' Racecourse',' Bowls Club'])[1+(g/13+g%13/4)%4] else n||case t when 'F' then (array[' A & Son',' J',' R W',' Bros',' Mrs D',' T H',' P & M'])[1+(g/29+g%29*3)%7]
 when 'G' then (array[' Garden Centre',' Nurseries',' Plants',' Garden World',' & Daughter Nursery',' Bedding Plants',' Roses'])[1+(g/29+g%29*3)%7] else (array[' Corn Merchants',' Agricultural',' Farm Supplies',' Feeds',' & Co Ltd',' Country Stores',' Trading'])[1+(g/29+g%29*3)%7] end end,
 w,t,(array[1,2,4,5,2,1,4])[1+pg_temp.r(g,3,7)],(array[2000,5000,5000,10000,3000])[1+pg_temp.r(g,4,5)],pg_temp.z(case when g<=120 then date '1988-03-01'+g*104 else date '2022-11-20'+(g-120)*24 end),case when g<150 and pg_temp.r(g,5,9)=0 then 'D' else '' end
from (select g,(array['F','F','G','F','F','M','F','F','S','G','F'])[1+pg_temp.r(g,1,11)] t,(array['Marbury','Wickford','Holme Fen','Stoke Ashe','Langdon','Tilbrook','Eastry','Marbury','Wickford','Langdon','Overton','Haddon','Nethercote'])[1+g%13] w,(array['Harrop','Aldous','Bickerton','Cuthbert','Dymock','Eastwood','Farrant','Goodacre','Huxley','Ingham','Jessop','Kitchener','Lovell','Maddox','Nuttall','Orchard','Pickering','Quantock','Rudge','Sowerby','Thackeray','Upjohn','Varley','Whitbread','Yarrow','Amos','Bratton','Coles','Draycott'])[1+g%29] n from generate_series(1,180) g) x;
insert into sdord select 20000+row_number() over (order by d,g),c,case when d<'2025-07-01' and repno=5 then 3 else repno end,pg_temp.z(d),pg_temp.z(e),s
from (select g,date '2024-08-01'+g-1+0*k d,k from generate_series(1,840) g,generate_series(1,3) k where k<=(case when extract(month from date '2024-08-01'+g-1) in (2,3,4,8,9,10,11) then 2 when extract(month from date '2024-08-01'+g-1) in (6,12) and g%3>0 then 0 else 1 end)
 and extract(isodow from date '2024-08-01'+g-1)<6) x
cross join lateral (select 1001+(pg_temp.r(g*4+k,6,180)*pg_temp.r(g*4+k,7,180)/180+pg_temp.r(g*4+k,8,25)*3)%180 c) y join sdcust u on u.custno=c
cross join lateral (select d+2+pg_temp.r(g*4+k,9,19) e0) z cross join lateral (select e0+case extract(isodow from e0) when 6 then 2 when 7 then 1 else 0 end e) zz
cross join lateral (select case when pg_temp.r(g*4+k,10,24)=0 then 'X' when e>='2026-11-18' or (e>='2026-11-09' and pg_temp.r(g*4+k,11,6)=0) then 'O' else 'D' end s) q where (cdel='' or d<'2025-03-01') and copen<pg_temp.z(d) and d<='2026-11-18';
insert into sdlin select ordno,row_number() over (partition by ordno order by varno),varno,b,p,b*p from (select distinct on (ordno,v.varno) ordno,v.varno,
 (case ctype when 'F' then 8 when 'M' then 20 else 1 end)+pg_temp.r(ordno::int,20+k,case ctype when 'F' then 32 when 'M' then 60 else 6 end)/(case when vcrop in ('OR','CL','MZ','RG') then 3 else 1 end) b,case when orddat<20260101 then round(vprice*0.96,2) else vprice end p
 from sdord join sdcust using (custno) cross join generate_series(1,3) k cross join lateral (select case when ctype in ('G','S') then array[141,142,151,142,143,161,162] when orddat%10000/100 between 7 and 11 then array[101,101,104,102,111,112,131,103,101,132,104,111,131] else array[121,122,141,143,171,121,151,161,123,152,142,172,122] end a) a
 join sdvar v on v.varno=a[1+pg_temp.r(ordno::int,30+k,array_length(a,1))] where k<=1+ordno%3 and (vdisc='' or orddat<20251001) order by ordno,v.varno,k) x;
delete from sdord o where not exists (select from sdlin l where l.ordno=o.ordno);
insert into sdinv select 50000+row_number() over (order by deldat,ordno),ordno,custno,deldat,pg_temp.z(i+30),n,round(n*0.1,2),n+round(n*0.1,2),case when p>'2026-11-17' or (custno%41=8 and i>'2026-03-01') or pg_temp.r(ordno::int,42,70)=0 and i>'2026-01-01' then 0 else pg_temp.z(p) end,case when pg_temp.r(ordno::int,43,60)=0 then 'D' else '' end
from (select o.*,to_date(deldat::text,'YYYYMMDD') i,(select sum(lamt) from sdlin l where l.ordno=o.ordno) n from sdord o where ostat='D') x cross join lateral (select i+9+pg_temp.r(custno::int,40,14)+pg_temp.r(ordno::int,41,16) p) y;
update sdinv set paydat=0 where idel='D';
insert into sdlot select 4100+row_number() over (order by d,varno,g),varno,(array[11,12,13,14,15,16,17,18,19,15,17,13])[1+pg_temp.r(varno::int*10+y,50+g,12)],case when vcrop in ('CL','RG') then 'C' when pg_temp.r(varno::int*10+y,60+g,3)=0 then 'B' else 'A' end,pg_temp.z(d),q,
 case y when 2024 then 0 when 2025 then case when pg_temp.r(varno::int,70+g,3)=0 then round(q*0.07/25)*25 else 0 end else round(q*(20+pg_temp.r(varno::int,80+g,60))/100/25)*25 end,case when y=2026 and d>'2026-09-17' and g<>2 then null else 98-pg_temp.r(varno::int*10+y,90+g,12)-(2026-y)*2-(case when pg_temp.r(varno::int*10+y,95+g,9)=0 then 9 else 0 end) end
from sdvar,generate_series(2024,2026) y,generate_series(1,3) g,lateral (select make_date(y,7,18)+pg_temp.r(varno::int*10+y,100+g,70) d,(case when vcrop in ('WW','WB','SB') then 9000 when vcrop in ('PE','RG') then 3500 else 900 end)+pg_temp.r(varno::int*10+y,110+g,90)*25 q) x
where (vdisc='' or y=2024) and g<=case when vcrop in ('WW','WB','SB') then 3 else 1+varno%2 end;
drop function pg_temp.r(int,int,int);
drop function pg_temp.z(date);
