-- Bicycle workshop and shop
create function h(g int, k int) returns int language sql immutable as $$ select ((g::bigint*g*(31+k*7)+g::bigint*(7919+k*97)+k*811)%10007)::int $$;
create table customers (id serial primary key, first_name text not null, last_name text not null, phone text, email text, newsletter boolean not null default false, created_at timestamp not null);
create table mechanics (id serial primary key, name text not null, hired_on date not null, left_on date, hourly_wage numeric(6,2) not null);
create table suppliers (id serial primary key, name text not null, country text not null, email text, delivery_days int not null);
create table products (id serial primary key, sku text not null unique, name text not null, category text not null, supplier_id int references suppliers(id), cost_price numeric(8,2) not null, price numeric(8,2) not null, stock int not null, min_stock int not null, discontinued boolean not null default false);
create table bicycles (id serial primary key, customer_id int not null references customers(id), brand text not null, model text, type text not null, colour text, frame_number text);
create table repairs (id serial primary key, bicycle_id int not null references bicycles(id), mechanic_id int references mechanics(id), problem text not null, status text not null, received_at timestamp not null, promised_for date not null, finished_at timestamp, collected_at timestamp, labour_minutes int, price numeric(8,2));
create table repair_parts (id serial primary key, repair_id int not null references repairs(id), product_id int not null references products(id), quantity int not null);
create table sales (id serial primary key, customer_id int references customers(id), sold_at timestamp not null, payment_method text not null, total numeric(10,2) not null default 0, refunded_at timestamp);
create table sale_items (id serial primary key, sale_id int not null references sales(id), product_id int not null references products(id), quantity int not null, unit_price numeric(8,2) not null);

insert into mechanics (name,hired_on,left_on,hourly_wage) values
('Tomasz Wierzba','2017-04-03',null,19.50),('Leila Mansour','2019-09-16',null,18.75),('Owen Pritchard','2021-02-01',null,17.20),('Marta Silveira','2023-05-22',null,16.40),('Jakob Lund','2020-03-09','2025-08-29',17.00),('Priya Raman','2025-10-06',null,14.80);
insert into suppliers (name,country,email,delivery_days) values
('Velotrade','Netherlands','orders@velotrade.example',3),('Northwheel','Denmark','sales@northwheel.example',5),('Cassia Components','Italy','info@cassia.example',8),('Brightline','Germany','order@brightline.example',4),('Harrow & Finch','United Kingdom',null,2);
insert into products (sku,name,category,supplier_id,cost_price,price,stock,min_stock,discontinued)
select upper(left(c,2))||'-'||(1000+n*17), p, c, s, cp, pr, st, mi, d from (values
(1,'Kestrel City 7','Bikes',1,410,689,4,2,false),(2,'Kestrel Tour 21','Bikes',1,565,929,2,2,false),(3,'Wren Kids 20"','Bikes',2,148,259,6,3,false),(4,'Fjord Gravel','Bikes',2,990,1590,1,1,false),(5,'Corsa Road 105','Bikes',3,1240,1975,2,1,false),(6,'Mossback Trail','Bikes',2,720,1149,0,1,true),
(7,'Volta Commuter','E-bikes',1,1480,2290,3,2,false),(8,'Volta Cargo','E-bikes',1,3150,4690,1,1,false),(9,'Lumen Fold E','E-bikes',4,1190,1849,1,2,false),
(10,'Shell City Helmet','Helmets',5,21.5,44.9,17,6,false),(11,'Aero Road Helmet','Helmets',3,58,109,5,3,false),(12,'Little Rider Helmet','Helmets',5,13.2,29.9,9,5,false),
(13,'City Tyre 28"','Tyres',4,14.6,29.5,34,12,false),(14,'Gravel Tyre 40 mm','Tyres',4,24.8,46.9,11,8,false),(15,'Winter Tyre Spiked','Tyres',4,31,59.9,3,6,false),(16,'Inner Tube 28"','Tyres',4,2.1,6.9,88,40,false),(17,'Inner Tube 20"','Tyres',4,1.9,5.9,14,20,false),
(18,'Brake Pads Disc','Brakes',3,6.2,15.9,41,20,false),(19,'Brake Pads Rim','Brakes',3,3.4,8.9,27,20,false),(20,'Brake Cable Set','Brakes',3,4.1,11.5,19,10,false),(21,'Hydraulic Brake Kit','Brakes',3,62,119,2,2,false),
(22,'Chain 9-speed','Drivetrain',3,9.8,21.9,23,10,false),(23,'Chain 11-speed','Drivetrain',3,17.5,36.5,8,8,false),(24,'Cassette 9-speed','Drivetrain',3,16.9,34.9,9,5,false),(25,'Rear Derailleur','Drivetrain',3,31,64.9,4,3,false),(26,'Pedals Flat','Drivetrain',5,9.9,24.5,13,6,false),
(27,'Front Light 60 Lux','Lights',4,18.4,39.9,16,8,false),(28,'Rear Light USB','Lights',4,7.9,18.9,5,10,false),(29,'Dynamo Set','Lights',4,39,84,2,2,false),
(30,'Folding Lock','Locks',5,34,69.9,7,5,false),(31,'D-Lock Heavy','Locks',5,27.5,54.9,10,5,false),(32,'Cable Lock','Locks',5,5.8,14.9,21,8,false),
(33,'Pannier Bag Pair','Accessories',1,42,89,6,4,false),(34,'Child Seat','Accessories',1,61,119.9,2,3,false),(35,'Bell Brass','Accessories',5,4.4,12.5,25,10,false),(36,'Water Bottle','Accessories',5,2.3,7.5,31,10,false),(37,'Floor Pump','Accessories',2,16.8,36.9,8,4,false),(38,'Multi Tool','Accessories',2,10.4,24.9,12,6,false),(39,'Chain Oil 100 ml','Accessories',null,2.9,8.5,37,15,false),(40,'Basket Wicker','Accessories',1,17,38.5,0,2,true),(41,'Phone Mount','Accessories',null,8.1,19.9,9,5,false),(42,'Rain Poncho','Accessories',5,12.2,27.9,4,4,true)
) v(n,p,c,s,cp,pr,st,mi,d) order by n;
insert into customers (first_name,last_name,phone,email,newsletter,created_at)
select (array['Nadia','Peter','Grace','Ivan','Salma','Colin','Ruth','Karim','Beatrix','Samuel','Hannah','Luca','Amira','Douglas','Freya','Youssef','Clara','Martin','Joyce','Emil'])[1+(g*83%337)%20],
 (array['Kowalska','Ashdown','Ferreira','Brandt','Khoury','Whitlock','Nguyen','Tanner','Aziz','Moreau','Sorensen','Bell','Ivanova','Castle','Ogden','Rahman','Vance'])[1+(g*83%337)/20],
 case when g%19=4 then null else '07700 9'||lpad((10000+g*211)::text,5,'0') end, case when g%6=1 then null else 'rider'||(g*3+100)||'@mail.example' end, h(g,1)%3=0,
 (date '2023-02-06'+g*1220/336)+time '09:05'+h(g,2)%520*interval '1 minute'
from generate_series(0,336) g;
insert into bicycles (customer_id,brand,model,type,colour,frame_number)
select 1+(g*7)%337,(array['Kestrel','Gazelle','Kestrel','Trek','Volta','Brompton','Giant','Gazelle','Kestrel','Cube','Trek'])[1+h(g,3)%11],case when g%9<>2 then (array['City 7','Classic','Tour 21','Domane','Commuter','Line C','Escape','Orange C7','Cross','Nature'])[1+h(g,4)%10] end,
 (array['city','city','road','mountain','electric','folding','kids','city','electric'])[1+h(g,5)%9],(array['black','blue','green','red','white','grey'])[1+h(g,6)%6],case when g%5<>3 then 'FN'||(400000+g*1237) end
from generate_series(1,410) g;
insert into repairs (bicycle_id,mechanic_id,problem,status,received_at,promised_for,finished_at,collected_at,labour_minutes,price)
select 1+h(g,7)%410,
 case when st='waiting' then null else case h(g,8)%19 when 0 then 1 when 1 then 1 when 2 then 1 when 3 then 1 when 4 then 1 when 5 then 1 when 6 then 2 when 7 then 2 when 8 then 2 when 9 then 2 when 10 then 3 when 11 then 3 when 12 then 3 when 13 then 4 when 14 then 4 else case when d<date '2025-08-20' then 5 when d>date '2025-10-06' then 6 else 2 end end end,
 (array['Flat tyre','Full service','Brakes squeak','Gears slipping','Flat tyre','Broken spoke','Chain replacement','Light not working','Full service','Wobbly wheel','Flat tyre'])[1+h(g,9)%11],
 st,r,d+3+h(g,10)%5,f,case when st='collected' then f::date+1+h(g,11)%4+time '09:15'+h(g,12)%500*interval '1 minute' end,
 case when f is not null then 15+h(g,12)%130 end, case when f is not null then 18.5+(h(g,12)%130)*0.75+(h(g,13)%90)*0.5 end
from (select *, case when st in ('collected','ready') then d+1+h(g,14)%4+time '09:10'+h(g,15)%500*interval '1 minute' end f from
 (select *, d+time '08:35'+case when d=date '2026-06-17' then g%3*20 else h(g,15)%540 end*interval '1 minute' r,
  case when g%21=8 then 'cancelled' when g>=943 then 'waiting' when g>=931 then (array['in_progress','collected','waiting_for_parts','ready','in_progress','collected'])[1+g%6] when g>=915 then (array['ready','collected','collected','in_progress','collected'])[1+g%5] when g in (871,884,902) then 'ready' when g=893 then 'waiting_for_parts' else 'collected' end st
  from (select g, case when extract(dow from d0)=0 then d0+1 else d0 end d from (select g, date '2024-06-17'+(g*730/950)+(case when g<900 then h(g,16)%23 else 0 end) d0 from generate_series(1,950) g) a) b) c) e order by r,g;
-- Sundays closed
update repairs set finished_at=finished_at+interval '1 day' where extract(dow from finished_at)=0;
update repairs set collected_at=collected_at+interval '1 day' where extract(dow from collected_at)=0 or collected_at<finished_at;
update repairs set finished_at=greatest(received_at,timestamp '2026-06-16 10:20')+id%7*interval '31 minutes' where finished_at>=timestamp '2026-06-17';
update repairs set collected_at=timestamp '2026-06-16 16:05'+id%5*interval '19 minutes' where collected_at>=timestamp '2026-06-17';
insert into repair_parts (repair_id,product_id,quantity)
select id,(array[16,18,22,20,16,13,19,24,27,17,23])[1+h(id,17)%11],1+(h(id,18)%5)/4 from repairs where status in ('collected','ready') and id%8<>0;
insert into sales (customer_id,sold_at,payment_method,refunded_at)
select case when h(g,19)%5<2 then null else 1+((h(g,20)::bigint*h(g,20)*337)/(10007::bigint*10007))::int end, s, (array['card','card','cash','card','mobile','card','cash','bank transfer','card'])[1+h(g,21)%9], case when g%61=17 then s+interval '4 days 2 hours' end
from (select g, case when extract(dow from d)=0 then d-1 else d end+time '09:05'+case when d=date '2026-06-17' then g%4*11 else h(g,22)%520 end*interval '1 minute' s from
 (select g, date '2024-06-17'+(g*730/1540)+(case when g<1420 then h(g,23)%41 else 0 end) d from generate_series(1,1540) g) a) b order by s,g;
insert into sale_items (sale_id,product_id,quantity,unit_price)
select s.id,p.id,case when p.price<20 then 1+h(s.id+i,24)%3 else 1 end,p.price from sales s cross join generate_series(1,3) i
join products p on p.id=case when h(s.id,25+i)%17=0 then 1+h(s.id,30+i)%9 else 10+((h(s.id,33+i)*33)/10007) end
where i<=1+h(s.id,40)%3 and not (p.id in (6,40,42) and s.sold_at>=timestamp '2025-09-20') and not (p.id in (29,21,8) and s.sold_at>=timestamp '2025-12-10') order by s.id,i;
insert into sale_items (sale_id,product_id,quantity,unit_price) select id,16,1,6.90 from sales s where not exists (select from sale_items where sale_id=s.id);
update sales s set total=(select sum(quantity*unit_price) from sale_items where sale_id=s.id);
drop function h;
