-- Plant nursery and garden centre: tables of the old till and stock system. Dates are numbers (YYYYMMDD, 0 = none).
create table codtab (codtyp char(6) not null, codval varchar(2) not null, codtxt varchar(30) not null);
create table pltmas (pltno int primary key, pltnam varchar(30) not null, pltcat char(2) not null, pltpot varchar(6), pltprc numeric(7,2) not null, pltcst numeric(7,2) not null, pltqty int not null, pltmin int not null, pltsup int, plthse int, pltdel char(1) not null);
create table cusmas (cusno int primary key, cusnam varchar(30) not null, custyp char(1) not null, custwn varchar(20), custel varchar(15), cussnc int not null, cusdel char(1) not null);
create table supmas (supno int primary key, supnam varchar(30) not null, suptwn varchar(20), suptel varchar(15), supdel char(1) not null);
create table empmas (empno int primary key, empnam varchar(30) not null, empjob varchar(20), emphir int not null, empdel char(1) not null);
create table hsemas (hseno int primary key, hsenam varchar(20) not null, hsesqm int not null, hsetmp int);
create table salhdr (salno int primary key, saldat int not null, salcus int not null, salemp int not null, salpay char(1) not null, saltot numeric(9,2) not null, salsts char(1) not null);
create table sallin (slnsal int not null, slnlin int not null, slnplt int not null, slnqty int not null, slnprc numeric(7,2) not null, slnamt numeric(9,2) not null, primary key (slnsal, slnlin));
create table purhdr (purno int primary key, purdat int not null, purdue int not null, purrcv int not null, pursup int not null, purtot numeric(9,2) not null, pursts char(1) not null);

insert into codtab values ('PLTCAT','TR','Trees'),('PLTCAT','SH','Shrubs'),('PLTCAT','RO','Roses'),('PLTCAT','PE','Perennials'),('PLTCAT','HE','Herbs'),('PLTCAT','FR','Fruit'),('PLTCAT','HP','House plants'),('PLTCAT','BU','Bulbs'),
('CUSTYP','P','Private'),('CUSTYP','L','Landscaper'),('CUSTYP','C','Council'),('CUSTYP','R','Reseller'),('SALPAY','1','Cash'),('SALPAY','2','Card'),('SALPAY','3','Account'),
('SALSTS','O','Open'),('SALSTS','P','Paid'),('SALSTS','V','Void'),('PURSTS','O','On order'),('PURSTS','R','Received'),('PURSTS','X','Cancelled');
insert into hsemas values (1,'Glasshouse North',640,19),(2,'Glasshouse South',820,22),(3,'Polytunnel A',410,12),(4,'Polytunnel B',395,13),(5,'Shade House',280,null),(6,'Tropical House',150,27);
insert into supmas values (11,'Brandt Bulbs','Lisse','555 2210',' '),(12,'Greenfield Growers','Ashby','555 2284',' '),(13,'Rosewood Nurseries','Kelham','555 2317',' '),(14,'Alder Tree Farm','Dunmore','555 2391',' '),(15,'Sunleaf Exotics','Harwick',null,' '),(16,'Old Mill Plants','Ashby','555 2405','D'),(17,'Herb & Thyme Ltd','Selby','555 2466',' '),(18,'Orchard Stock Co','Dunmore','555 2518',' ');
insert into empmas values (1,'Margaret Dale','Manager',20040301,' '),(2,'Colin Frost','Sales',20110516,' '),(3,'Aisha Rahman','Sales',20190402,' '),(4,'Peter Lowe','Grower',20080915,' '),(5,'Jenny Marsh','Sales',20220307,'D'),(6,'Samir Aziz','Grower',20240812,' '),(7,'Kate Hollis','Sales',20250303,' '),(8,'Dave Unwin','Driver',20160620,' ');

insert into pltmas
select 1000+i*7, nam, cat, (array['9cm','2L','3L','5L','10L'])[case cat when 'TR' then 5 when 'SH' then 3 when 'RO' then 4 when 'FR' then 4 when 'PE' then 2 else 1 end], p, round(p*(42+i%13)/100,2),
 case when i in (9,23,38,52,61) then 0 else 6+(i*i*7+i*13)%167 end, case when cat='TR' then 5 else 10+i%4*5 end,
 case cat when 'TR' then 14 when 'RO' then 13 when 'BU' then 11 when 'HE' then 17 when 'FR' then 18 when 'HP' then 15 else 12 end,
 case cat when 'HP' then 6 when 'HE' then 1 when 'PE' then 2+i%3 when 'RO' then 4 when 'BU' then 1 when 'SH' then 3+i%3 end, case when i in (17,44,61,66) then 'D' else ' ' end
from (select i, nam, cat, (case cat when 'TR' then 48 when 'SH' then 14 when 'RO' then 17 when 'FR' then 24 when 'PE' then 6 when 'HP' then 9 when 'BU' then 3 else 2 end)+(i*17)%11+(array[0.49,0.95,0.99])[1+i%3] p from (select row_number() over ()::int i, nam, cat from (values
('Japanese Maple','TR'),('Silver Birch','TR'),('Olive Tree','TR'),('Weeping Willow','TR'),('Cherry Blossom','TR'),('Magnolia','TR'),('Rowan','TR'),('Red Oak','TR'),
('Hydrangea Annabelle','SH'),('Box Hedge','SH'),('Cherry Laurel','SH'),('Camellia','SH'),('Rhododendron','SH'),('Lilac','SH'),('Buddleia','SH'),('Photinia Red Robin','SH'),('Viburnum','SH'),('Azalea','SH'),('Privet','SH'),
('Rose Iceberg','RO'),('Rose Peace','RO'),('Rose Gertrude Jekyll','RO'),('Rose Queen Elizabeth','RO'),('Rose New Dawn','RO'),('Rose Ballerina','RO'),('Rose Graham Thomas','RO'),('Rose Bonica','RO'),
('Lavender Hidcote','PE'),('Lavender Munstead','PE'),('Geranium Rozanne','PE'),('Hosta Halcyon','PE'),('Echinacea','PE'),('Salvia Caradonna','PE'),('Peony Sarah Bernhardt','PE'),('Delphinium','PE'),('Lupin','PE'),('Foxglove','PE'),('Astilbe','PE'),('Heuchera','PE'),('Sedum','PE'),('Verbena','PE'),
('Basil','HE'),('Rosemary','HE'),('Thyme','HE'),('Mint','HE'),('Parsley','HE'),('Sage','HE'),('Chives','HE'),
('Apple Bramley','FR'),('Apple Cox','FR'),('Pear Conference','FR'),('Plum Victoria','FR'),('Fig Brown Turkey','FR'),('Blueberry','FR'),('Raspberry Autumn Bliss','FR'),('Strawberry Elsanta','FR'),
('Monstera','HP'),('Peace Lily','HP'),('Snake Plant','HP'),('Orchid White','HP'),('Rubber Plant','HP'),('Aloe Vera','HP'),('Boston Fern','HP'),
('Tulip Mix','BU'),('Daffodil','BU'),('Crocus','BU'),('Hyacinth Blue','BU'),('Allium','BU'),('Snowdrop','BU')) v(nam,cat)) a) b;

insert into cusmas
select 200+g*3, case when g%7=2 then (array['Greenscape','Hillside','Stone & Leaf','Evergreen','Meadow'])[1+g/7%5]||' '||(array['Landscapes','Gardens','Garden Design','Grounds Care'])[1+g/7%4]
  when g in (20,61,90) then (array['Ashby Town Council','Selby Borough Council','Kelham Parish Council'])[1+g%3]
  when g%17=5 then (array['Corner Flowers','Petal Shop','Village Store','Market Blooms','Daisy Florist','The Flower Cart','Bloom Room','Station Kiosk'])[1+g/17%8]
  else (array['J','M','S','R','A','T','L','H','P','D','K'])[1+g%11]||' '||(array['Barker','Chapman','Doyle','Ellis','Fenn','Goddard','Hale','Ingram','Jarvis','Kemp','Lacey','Moss','Naylor'])[1+g%13] end,
 case when g%7=2 then 'L' when g in (20,61,90) then 'C' when g%17=5 then 'R' else 'P' end,
 (array['Ashby','Selby','Kelham','Ashby','Dunmore','Ashby','Harwick','Selby'])[1+(g*3+g/8)%8], case when g%5=3 then null else '555 '||(3000+g*23) end,
 to_char(date '2012-03-05'+g*38,'YYYYMMDD')::int, case when g%16=9 then 'D' else ' ' end
from generate_series(1,136) g;

-- Till receipts: none on Sundays, many in spring; customer 0 is a walk-in.
insert into salhdr
select 50000+n, to_char(d,'YYYYMMDD')::int, c, (array[2,3,3,5,3,1,2,3])[1+(n*5+n/8)%8], case when c=0 then case when n%3=0 then '1' else '2' end when ct='P' then '2' else '3' end, 0,
 case when n%43=17 then 'V' when ct<>'P' and (d>'2026-06-12' or n%61=8 and d>'2026-02-01') then 'O' else 'P' end
from (select n, d, case when n%37=4 then 269 when n%5 in (0,2) then 0 else 200+3*(1+((n*7919)%997*((n*7919)%997+997)/1994*135/997*37)%136) end c from
 (select (row_number() over (order by d,k))::int n, d from generate_series(timestamp '2024-07-08','2026-07-08','1 day') d, lateral generate_series(1,(array[1,1,2,4,4,2,1,1,2,2,1,1])[extract(month from d)::int]+(extract(doy from d)::int%11=4)::int+case when d='2026-07-07' then 2 else 0 end) k where extract(dow from d)<>0) a) b
left join lateral (select custyp ct from cusmas where cusno=c) t on true order by n;
update salhdr set salsts='P' where salcus=0 and salsts='O';
update salhdr set salemp=7 where salemp=5 and saldat>=20250303;

insert into sallin
select salno, k, pltno, q, pltprc, q*pltprc from (select s.salno, k, 1+(((s.salno*631+k*277)%997)*((s.salno*631+k*277)%997+997)/1994*66/997*29)%69 i, case when s.salpay='3' then 4+(s.salno*3+k*5)%19 else 1+(s.salno+k*k)%4 end q
 from salhdr s, lateral generate_series(1,1+(s.salno*7+s.salno/5)%4) k) x join pltmas on pltno=1000+i*7;
update salhdr set saltot=(select sum(slnamt) from sallin where slnsal=salno);

insert into purhdr
select 7000+g, to_char(d,'YYYYMMDD')::int, to_char(d+w,'YYYYMMDD')::int, case when st='R' then to_char(d+w+g%5-2,'YYYYMMDD')::int else 0 end,
 (array[12,14,13,12,11,17,15,18,12,13,16])[1+(g*g+g/11)%11], 180+(g*g*31+g*77)%2350+(g%4)*0.25, st
from (select g, d, 7+g%12 w, case when g%29=6 then 'X' when d+7+g%12>='2026-07-06' then 'O' else 'R' end st from (select g, date '2024-07-09'+(g*2.43)::int d from generate_series(1,300) g) a) b;
update purhdr set pursup=12 where pursup=16 and purdat>20250401;
