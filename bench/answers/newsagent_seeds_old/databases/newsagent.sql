-- Wholesale of weekly papers and magazines: shops, deliveries, returns, accounts.
create function pg_temp.r(a int, b int, m int) returns int language sql immutable as $$ select ('x'||substr(md5(a||':'||b),1,7))::bit(28)::int % m $$;
create table publisher (publisher_id serial primary key, name text not null, city text, contact_name text, contact_email text);
create table driver (driver_id serial primary key, full_name text not null, mobile text, started_on date not null, left_on date);
create table delivery_round (round_id serial primary key, name text not null, weekday text not null, driver_id int references driver, van_reg text);
create table shop (shop_id serial primary key, account_no text unique not null, name text not null, owner_name text, town text not null, phone text, round_id int not null references delivery_round,
 account_status text not null default 'active' check (account_status in ('active','on stop','closed')), credit_limit numeric(8,2), opened_on date not null, closed_on date);
create table title (title_id serial primary key, publisher_id int not null references publisher, name text not null, kind text not null check (kind in ('newspaper','magazine')), frequency text not null, cover_price numeric(6,2) not null, trade_price numeric(6,2) not null, discontinued_on date);
create table issue (issue_id serial primary key, title_id int not null references title, issue_no int not null, on_sale_date date not null, recall_date date not null);
create table standing_order (shop_id int references shop, title_id int references title, copies int not null, primary key (shop_id, title_id));
create table delivery (delivery_id serial primary key, shop_id int not null references shop, driver_id int references driver, delivery_date date not null, status text not null check (status in ('scheduled','delivered','missed')), arrived_at timestamp);
create table delivery_line (delivery_line_id serial primary key, delivery_id int not null references delivery, issue_id int not null references issue, copies int not null, unit_price numeric(6,2) not null);
create table shop_return (return_id serial primary key, shop_id int not null references shop, issue_id int not null references issue, returned_on date not null, copies int not null, credit_amount numeric(8,2) not null, rejected boolean not null default false);
create table invoice (invoice_id serial primary key, shop_id int not null references shop, invoice_date date not null, due_date date not null, goods_amount numeric(10,2) not null, carriage_charge numeric(8,2) not null, returns_credit numeric(10,2) not null, total_amount numeric(10,2) not null, status text not null check (status in ('open','paid','void')));
create table payment (payment_id serial primary key, invoice_id int not null references invoice, received_on date not null, amount numeric(10,2) not null, method text not null);
create table complaint (complaint_id serial primary key, shop_id int not null references shop, received_at timestamp not null, reason text not null, copies_affected int, resolved_on date);

insert into publisher (name,city,contact_name,contact_email) values
('Saltmouth Press','Saltmouth','Irene Cobb','trade@saltmouthpress.example'),('Northway Media','Carrick','Dev Anand','circulation@northway.example'),('Finch & Daughters','Pellham','Rosa Finch',null),
('Lantern Magazines','Carrick','Hugh Barlow','sales@lantern.example'),('Oakfield Publishing','Dunmore',null,'orders@oakfield.example');
insert into driver (full_name,mobile,started_on,left_on) values
('Barry Tully','07700 900112','2016-05-09',null),('Nadia Rahman','07700 900127','2021-02-01',null),('Keith Odell','07700 900138','2012-10-15','2025-08-29'),
('Stan Mirek','07700 900145','2019-07-22',null),('Joanne Pike','07700 900159','2025-09-01',null),('Omar Fadel',null,'2026-03-16',null);
insert into delivery_round (name,weekday,driver_id,van_reg) values ('Coast','Wednesday',1,'KV19 OPL'),('Town Centre','Wednesday',2,'KV21 RTE'),('Valley','Thursday',5,'KW18 HJD'),('Villages North','Thursday',4,'KX23 BNU');
insert into shop (account_no,name,owner_name,town,phone,round_id,account_status,credit_limit,opened_on,closed_on)
select 'N'||(1040+n*3),s,o,t,case when n%12=5 then null else '01632 960'||(100+n*7) end,r,case when c is not null then 'closed' when n in (9,21,30) then 'on stop' else 'active' end,(array[400,600,800,600,1000])[1+n%5],d::date,c::date
from (values
(1,'Pier News','Alan Whitby','Saltmouth',1,'2011-04-04',null),(2,'Seaview Stores','Gita Patel','Saltmouth',1,'2014-09-15',null),(3,'Marine Parade Newsagents','Colm Daly','Saltmouth',1,'2009-02-02',null),
(4,'The Paper Boat','Lucy Marsh','Sandhaven',1,'2019-06-10',null),(5,'Sandhaven Post Office','Raymond Hale','Sandhaven',1,'2012-01-16',null),(6,'Lighthouse Convenience','Tariq Aziz','Sandhaven',1,'2022-03-07',null),
(7,'Quayside Kiosk','Bridget Nolan','Saltmouth',1,'2017-05-22','2025-10-31'),(8,'Cliff Top Stores','Owen Pryce','Sandhaven',1,'2026-04-13',null),(9,'Beach Road News','Derek Stubbs','Saltmouth',1,'2015-11-02',null),
(10,'Market Square News','Hasan Demir','Carrick',2,'2008-08-18',null),(11,'Station Kiosk','Petra Lang','Carrick',2,'2010-10-04',null),(12,'Castle Street Newsagents','Farida Malik','Carrick',2,'2013-03-11',null),
(13,'Bus Station Books','Neil Garvey','Carrick',2,'2016-07-04',null),(14,'Corner Shop King Street','Samuel Osei','Carrick',2,'2018-02-19',null),(15,'Hospital Shop','Carrick Hospital Friends','Carrick',2,'2012-06-25',null),
(16,'Abbey News','Moira Keane','Carrick',2,'2009-09-07','2026-03-27'),(17,'University Union Shop',null,'Carrick',2,'2020-09-14',null),(18,'Bridge Street Mini Market','Ali Karimi','Carrick',2,'2025-05-12',null),
(19,'Arcade Cards & News','Wendy Foss','Carrick',2,'2014-04-28',null),(20,'Mill Lane Stores','Peter Cairns','Pellham',3,'2011-01-24',null),(21,'Pellham News','Gary Bloor','Pellham',3,'2017-10-09',null),
(22,'The Village Shop Ashcombe','Ashcombe Community Ltd','Ashcombe',3,'2015-05-18',null),(23,'Valley Garage','Dai Morgan','Ashcombe',3,'2013-08-12',null),(24,'Old Forge Stores','Helen Tranter','Pellham',3,'2010-03-15',null),
(25,'Riverside Caravan Park','Mike Dunne','Ashcombe',3,'2021-04-05',null),(26,'Pellham Farm Shop','Judy Arkell','Pellham',3,'2026-02-09',null),(27,'Wellbrook Stores','Anil Shah','Wellbrook',3,'2016-11-21','2026-06-26'),
(28,'Dunmore Newsagents','Kath Rooney','Dunmore',4,'2009-06-01',null),(29,'Thornley Post Office','Simon Birch','Thornley',4,'2012-09-10',null),(30,'High Street News','Lee Cotter','Dunmore',4,'2018-08-20',null),
(31,'Thornley Garage','Bea Sallis','Thornley',4,'2014-02-17',null),(32,'Green Man Stores','Ivor Platt','Dunmore',4,'2019-01-28',null),(33,'Priory Convenience','Yasmin Saleh','Dunmore',4,'2026-08-17',null),(34,'Dunmore Books & Cards','Flora Innes','Dunmore',4,'2020-02-03',null)) v(n,s,o,t,r,d,c) order by n;
insert into title (publisher_id,name,kind,frequency,cover_price,trade_price,discontinued_on) values
(1,'Harbour Gazette','newspaper','weekly',1.80,1.35,null),(2,'Northern Observer','newspaper','weekly',2.20,1.65,null),(3,'The Valley Post','newspaper','weekly',1.50,1.14,null),(2,'Racing Record','newspaper','weekly',3.10,2.33,null),
(4,'Seven Days TV','magazine','weekly',1.95,1.46,null),(4,'Puzzle Break','magazine','weekly',2.40,1.80,null),
(5,'Home & Allotment','magazine','monthly',4.95,3.66,null),(5,'Classic Tractor','magazine','monthly',5.50,4.07,null),(4,'Kitchen Table','magazine','monthly',4.75,3.52,null),(4,'Stitch and Purl','magazine','monthly',5.25,3.89,null),
(5,'Coarse Angler','magazine','monthly',4.60,3.40,null),(2,'Young Explorers','magazine','monthly',3.99,2.95,null),(4,'Bella Casa','magazine','monthly',4.40,3.26,'2025-12-31'),(5,'Model Railway World','magazine','monthly',5.80,4.29,null);
insert into issue (title_id,issue_no,on_sale_date,recall_date)
select title_id,200+title_id*37+row_number() over (partition by title_id order by d),d,d+case frequency when 'weekly' then 7 else 28 end
from title,lateral (select date '2025-01-09'+7*w d from generate_series(0,98) w) x where (frequency='weekly' or extract(day from d)<=7) and (discontinued_on is null or d<=discontinued_on) order by d,title_id;
insert into standing_order select shop_id,title_id,greatest(2,round(p*(45+pg_temp.r(shop_id,1,110))/100.0))::int
from shop,lateral (select title_id,(array[34,21,15,7,18,9,8,5,7,5,6,4,5,4])[title_id] p from title) t where title_id=1 or pg_temp.r(shop_id,20+title_id,100)<(case when title_id<=6 then 68 else 42 end);
insert into delivery (shop_id,driver_id,delivery_date,status,arrived_at)
select shop_id,case when d<'2025-09-01' and dr=5 then 3 when d>='2026-03-16' and pg_temp.r(shop_id*200+w,2,11)=0 then 6 else dr end,d,s,case when s='delivered' then d+time '04:50'+pg_temp.r(shop_id*200+w,3,170)*interval '1 minute' end
from (select s.*,w,r.driver_id dr,date '2025-01-06'+7*w+case r.weekday when 'Wednesday' then 2 else 3 end d from shop s join delivery_round r using (round_id),generate_series(0,98) w) x
cross join lateral (select case when d>'2026-11-18' then 'scheduled' when pg_temp.r(shop_id*200+w,4,67)=0 then 'missed' else 'delivered' end s) y
where d>=opened_on and (closed_on is null or d<=closed_on) and not (account_status='on stop' and d>'2026-10-25') order by d,shop_id;
insert into delivery_line (delivery_id,issue_id,copies,unit_price)
select delivery_id,issue_id,greatest(1,o.copies+round(o.copies*((pg_temp.r(delivery_id,i.title_id,31)-14)/100.0+case when town in ('Saltmouth','Sandhaven') and extract(month from delivery_date) in (7,8) then 0.3 else 0 end)))::int,
 case when delivery_date<'2026-01-01' then round(t.trade_price*0.95,2) else t.trade_price end
from delivery d join shop using (shop_id) join standing_order o using (shop_id) join title t using (title_id)
join issue i on i.title_id=o.title_id and i.on_sale_date between delivery_date and delivery_date+1 and (extract(isodow from delivery_date)=3 or on_sale_date=delivery_date) where d.status<>'scheduled' order by delivery_id,issue_id;
insert into shop_return (shop_id,issue_id,returned_on,copies,credit_amount,rejected)
select shop_id,issue_id,b,c,case when j then 0 else c*unit_price end,j from (select d.shop_id,l.*,recall_date+pg_temp.r(delivery_line_id,6,9) b,
 floor(l.copies*((array[9,13,16,22,12,17,30,33,24,29,36,41,38,27])[i.title_id]*(55+pg_temp.r(d.shop_id,7,90))/100.0+pg_temp.r(delivery_line_id,8,15)-5)/100.0)::int c,pg_temp.r(delivery_line_id,9,43)=0 j
 from delivery_line l join delivery d using (delivery_id) join issue i using (issue_id) where d.status='delivered') x where c>0 and b<='2026-11-17' order by b,shop_id,issue_id;
insert into invoice (shop_id,invoice_date,due_date,goods_amount,carriage_charge,returns_credit,total_amount,status)
select shop_id,e,e+14,g,c,coalesce(k,0),g+c-coalesce(k,0),v from (select shop_id,(date_trunc('month',delivery_date)+interval '1 month -1 day')::date e,sum(copies*unit_price) g,count(distinct delivery_id)*3.75 c from delivery join delivery_line using (delivery_id)
 where status='delivered' and delivery_date<'2026-11-01' group by 1,2) x
left join lateral (select sum(credit_amount) k from shop_return r where r.shop_id=x.shop_id and returned_on between date_trunc('month',e) and e) y on true
cross join lateral (select unnest(case when pg_temp.r(shop_id,extract(doy from e)::int+extract(year from e)::int,53)=0 then array['void','open'] else array['open'] end) v) z order by e,shop_id,v desc;
insert into payment (invoice_id,received_on,amount,method)
select invoice_id,p,total_amount,case when shop_id%3=1 then 'direct debit' when shop_id%7=2 then 'cash' when shop_id%5=3 then 'cheque' else 'bank transfer' end
from (select i.*,invoice_date+4+pg_temp.r(shop_id,10,9)+pg_temp.r(invoice_id,11,case when shop_id%6=3 then 40 else 9 end) p from invoice i join shop s using (shop_id)
 where status='open' and not (account_status='on stop' and invoice_date>='2026-07-31') and not (shop_id=27 and invoice_date>='2026-05-31')) x where p<='2026-11-17' order by p,invoice_id;
update invoice i set status='paid' where exists (select from payment p where p.invoice_id=i.invoice_id);
insert into complaint (shop_id,received_at,reason,copies_affected,resolved_on)
select shop_id,delivery_date+time '07:10'+pg_temp.r(delivery_id,13,420)*interval '1 minute',w,case when w='late delivery' then null else 1+pg_temp.r(delivery_id,14,12) end,case when delivery_date+n<='2026-11-17' and pg_temp.r(delivery_id,16,40)>0 then delivery_date+n end
from (select *,(array['short delivery','late delivery','damaged copies','short delivery','wrong title','short delivery','late delivery'])[1+pg_temp.r(delivery_id,12,7)] w,pg_temp.r(delivery_id,15,12) n from delivery where status='delivered' and delivery_date<'2026-11-18' and pg_temp.r(delivery_id,17,17)=0) x order by 2;
drop function pg_temp.r(int,int,int);
