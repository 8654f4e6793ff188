-- PRTWKS  conv. 11/2004
create table cod (ctyp char(3), ccod varchar(4), ctxt varchar(40), primary key (ctyp, ccod));
insert into cod values
 ('OST','10','quote'),('OST','20','in production'),('OST','30','delivered'),('OST','40','invoiced'),('OST','90','cancelled'),
 ('PRD','BK','books'),('PRD','BC','business cards'),('PRD','PO','posters'),('PRD','FL','flyers'),('PRD','CA','calendars'),('PRD','LB','labels'),
 ('CTY','P','private'),('CTY','B','business'),('CTY','G','public office'),
 ('DPT','PR','press'),('DPT','BD','bindery'),('DPT','DS','design'),('DPT','OF','office');
create table cust (cno int primary key, cnam varchar(50), ctyp char(1), town varchar(30), crlim numeric(9,2), crdat int, del char(1) default '');
insert into cust
select 1000+i, case when i%4=0 then (array['Agnes','Walter','Rosa','Edgar','Judith'])[1+i/4%5]||' '||(array['Pell','Crane','Immel','Dorsey','Lutz','Harrow','Wenn'])[1+i/4%7]
  when i%13=1 then 'Town Hall '||(array['Brackwater','Selby Cross','Nethercote','Holm','Dunmarsh','Wickford End','Ostley','Tarrant'])[1+i/13%8]
  else (array['Fenn','Aldous','Kirkby','Marchetti','Oakes','Rudd','Sefton','Tolliver','Umber','Yates','Zeller'])[1+i%11]||' '||(array['Bakery','& Sons','Press Office','Pharmacy','Motors','Books','Gardens','Brewery','Interiors'])[1+i%9] end,
 case when i%4=0 then 'P' when i%13=1 then 'G' else 'B' end, (array['Brackwater','Brackwater','Brackwater','Selby Cross','Selby Cross','Nethercote','Holm'])[1+abs(hashint4(i))%7],
 case when i%4=0 then 0 else 500*(1+abs(hashint4(i+2))%12) end, to_char(date '2009-01-05'+abs(hashint4(i+4))%6100,'YYYYMMDD')::int, case when abs(hashint4(i+6))%9=0 then 'X' else '' end
from generate_series(1,120) i;
create table stf (sno int primary key, snam varchar(40), dpt char(2), bdat varchar(10), edat varchar(10), sup int, del char(1) default '');
comment on column stf.edat is 'date of entry DD.MM.YYYY';
insert into stf values
 (1,'Harold Voss','OF','03.02.1961','01.09.1985',null,''),(2,'Bettina Rahn','DS','17.06.1979','15.03.2004',1,''),(3,'Ivor Plumb','PR','29.11.1966','01.04.1991',1,''),
 (4,'Carla Denby','PR','08.08.1988','02.05.2012',3,''),(5,'Stan Oakley','PR','21.01.1970','01.10.1998',3,'X'),(6,'Mina Tesh','BD','12.12.1990','11.01.2016',3,''),
 (7,'Paul Gerrity','BD','05.05.1983','01.07.2009',6,''),(8,'Wanda Frost','OF','30.09.1975','16.08.2001',1,''),(9,'Ravi Sethi','DS','14.04.1996','03.06.2024',2,''),(10,'Lotte Baum','PR','27.02.2001','01.09.2025',3,'');
create table mach (mno int primary key, mnam varchar(30), yr int, spd int, del char(1) default '');
comment on column mach.spd is 'sheets/h';
insert into mach values (1,'Offset A',1998,9000,''),(2,'Offset B',2011,15000,''),(3,'Digital 1',2019,4200,''),(4,'Letterpress',1962,1100,''),(5,'Digital 0',2007,2400,'X'),(6,'Cutter',2014,6000,'');
create table pap (pno int primary key, pnam varchar(40), gsm int, stk int, mins int, prc numeric(8,2), del char(1) default '');
comment on column pap.mins is 'min. stock';
comment on column pap.stk is 'sheets';
comment on column pap.prc is 'per 1000 sheets';
insert into pap values (1,'Matt white',90,48000,20000,14.20,''),(2,'Matt white heavy',170,7500,10000,27.90,''),(3,'Gloss',135,31000,15000,22.50,''),(4,'Gloss heavy',250,12600,8000,41.00,''),
 (5,'Recycled grey',80,3200,12000,12.80,''),(6,'Card ivory',300,9100,5000,58.30,''),(7,'Label stock',110,0,4000,66.00,''),(8,'Laid cream',120,1500,0,49.50,'X'),(9,'Bible paper',40,26000,6000,18.75,'');
create table ordh (ono int primary key, cno int, odat int, ddat int, ost varchar(4), sno int, del char(1) default '');
comment on column ordh.ddat is 'delivered, 0 = not yet';
insert into ordh
select 50000+i, 1001+abs(hashint4(i+15))%112, to_char(d,'YYYYMMDD')::int, case when st in ('30','40') then to_char(least(d+4+h%18, date '2025-11-11'),'YYYYMMDD')::int else 0 end, st, (array[1,2,8,8,8,2])[1+h%6], case when h%37=0 then 'X' else '' end
from (select i, d, h, case when h%16=0 then '90' when d > '2025-10-22' then (array['10','20','20'])[1+h%3] when d > '2025-10-12' then '30' when h%41=1 then '10' else '40' end st
 from (select i, date '2022-01-03'+i*1408/1300 d, abs(hashint4(i+2500)) h from generate_series(1,1300) i) x) y;
create table ordl (ono int, lno int, prd char(2), pno int, mno int, qty int, uprc numeric(9,4), primary key (ono, lno));
comment on column ordl.uprc is 'price per piece';
insert into ordl
select ono, l, p, case p when 'BK' then 1+h%2*8 when 'BC' then 6 when 'PO' then 3 when 'FL' then 1+h%3 when 'CA' then 4 else 7 end, case when p='BC' then 3+h%2 when p='BK' then 2 else 1+h%3 end,
 case p when 'BK' then 50+10*(h%40) when 'BC' then 100*(1+h%10) when 'PO' then 20+5*(h%50) when 'FL' then 500*(1+h%10) when 'CA' then 25*(1+h%12) else 1000*(1+h%8) end,
 case p when 'BK' then 6.4 when 'BC' then 0.11 when 'PO' then 2.35 when 'FL' then 0.045 when 'CA' then 4.9 else 0.032 end * (1+(h%5)*0.05)
from (select ono, l, h, (array['BK','BC','BC','BC','PO','PO','FL','FL','FL','CA','LB'])[1+h2%11] p from (select ono, l, abs(hashint4(ono*4+l)) h, abs(hashint4(ono*5+l)) h2 from ordh cross join generate_series(1,3) l where l=1 or abs(hashint4(ono+l))%l=1) x) y;
create table inv (ino int primary key, ono int, idat int, amt numeric(10,2), pdat int, del char(1) default '');
comment on column inv.pdat is 'paid, 0 = open';
insert into inv
select 80000+row_number() over (order by o.ono), o.ono, o.ddat, round(sum(l.qty*l.uprc),2), case when h%14=0 or o.ddat>20250905 and h%3=0 then 0 else to_char(least(to_date(o.ddat::text,'YYYYMMDD')+5+h%35, date '2025-11-10'),'YYYYMMDD')::int end, o.del
from (select *, abs(hashint4(ono+1)) h from ordh) o join ordl l on l.ono=o.ono where o.ost='40' group by o.ono,o.ddat,o.del,h;
create table wst (wdat int, mno int, shts int, rsn varchar(20));
insert into wst select to_char(date '2024-01-02'+i*2,'YYYYMMDD')::int, 1+abs(hashint4(i+8))%3, 20+abs(hashint4(i+18))%600, (array['jam','colour','cut','test'])[1+abs(hashint4(i+28))%4] from generate_series(0,338) i;
