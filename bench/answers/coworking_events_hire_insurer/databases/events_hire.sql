-- Hire of tents, tables and sound systems for parties
create table categories (id serial primary key, name text not null unique);
create table items (id serial primary key, category_id int not null references categories(id), name text not null unique, stock int not null, daily_rate numeric(8,2) not null, purchase_price numeric(8,2), discontinued_on date);
create table customers (id serial primary key, name text not null, customer_type text not null, phone text, email text, town text, created_at timestamp not null);
create table drivers (id serial primary key, name text not null, phone text, van_plate text, is_active boolean not null default true);
create table orders (id serial primary key, order_number text not null unique, customer_id int not null references customers(id), event_type text not null, event_date date not null, delivery_date date not null, pickup_date date not null, venue_town text, driver_id int references drivers(id), status text not null check (status in ('quote','confirmed','delivered','returned','cancelled')), delivery_fee numeric(8,2) not null default 0, discount numeric(8,2) not null default 0, total numeric(10,2) not null default 0, created_at timestamp not null);
create table order_items (id serial primary key, order_id int not null references orders(id), item_id int not null references items(id), quantity int not null, days int not null, daily_rate numeric(8,2) not null, line_total numeric(10,2) not null);
create table payments (id serial primary key, order_id int not null references orders(id), amount numeric(10,2) not null, method text not null, paid_on date not null);
create table damage_reports (id serial primary key, order_id int not null references orders(id), item_id int not null references items(id), reported_on date not null, description text not null, repair_cost numeric(8,2), repaired_on date);
create function h(g bigint, k bigint) returns int language sql immutable as $$ select ((g*7919+g*g*k*31+k*104729+(g%97)*(g%89)*k*17)%100003%9973)::int $$;
insert into categories (name) values ('Tents'),('Tables'),('Chairs'),('Sound'),('Lighting'),('Extras');
insert into items (category_id,name,stock,daily_rate,purchase_price,discontinued_on) values
(1,'Marquee 6x12',6,240,4100,null),(1,'Marquee 9x18',3,410,7650,null),(1,'Pagoda tent 5x5',9,115,1480,null),(1,'Pop-up gazebo 3x3',22,35,260,null),(1,'Bedouin tent',2,365,null,null),
(2,'Round table 180cm',85,7.5,92,null),(2,'Trestle table',140,4.5,48,null),(2,'Bar table',36,8,75,null),(2,'Kids table',18,3.5,34,'2025-10-31'),
(3,'Folding chair',920,1.2,14,null),(3,'Chiavari chair',310,3.1,39,null),(3,'Wooden bench',240,2.8,41,null),
(4,'Party speaker',14,42,385,null),(4,'PA system 2000W',5,135,2350,null),(4,'Wireless microphone',16,14,190,null),(4,'DJ mixer',4,55,720,null),(4,'Karaoke machine',3,48,510,null),
(5,'Festoon lights 20m',38,12,88,null),(5,'LED uplighter',52,6.5,64,null),(5,'Smoke machine',5,22,145,'2025-06-30'),
(6,'Patio heater',19,24,210,null),(6,'Dance floor panel',120,5.5,70,null);
insert into customers (name,customer_type,phone,email,town,created_at)
select n,t,'01632 96'||lpad((100+i*37)::text,4,'0'),'office'||i||'@mail.example',w,timestamp '2024-03-04 09:20'+i*interval '3 days 2 hours' from (values
(1,'Brackwell Primary School','school','Brackwell'),(2,'Hadley & Moss Solicitors','company','Thornbury'),(3,'Wexcombe Cricket Club','club','Wexcombe'),(4,'Orchard Lane Nursery','school','Thornbury'),(5,'Pellworth Brewery','company','Pellworth'),(6,'St Aldric Church','club','Brackwell'),(7,'Tamsin Events Ltd','company','Thornbury'),(8,'Fernhill Care Home','company','Wexcombe'),(9,'Dunmere Rowing Club','club','Dunmere'),(10,'Kestrel Logistics','company','Pellworth')) v(i,n,t,w);
insert into customers (name,customer_type,phone,email,town,created_at)
select (array['Amelia','Callum','Priya','Owen','Nadia','George','Leila','Marcus','Sophie','Tariq','Ruth'])[1+g%11]||' '||(array['Whitlock','Banerjee','Carver','Mansour','Doyle','Fenwick','Grant','Osei','Pritchard','Quill','Rahman','Stokes'])[1+g%12],'private',
 case when g%17=5 then null else '07700 90'||lpad((g*71%10000)::text,4,'0') end, case when g%7=3 then null else 'guest'||g||'@mail.example' end,
 (array['Thornbury','Brackwell','Wexcombe','Pellworth','Dunmere','Thornbury','Thornbury','Brackwell'])[1+h(g,3)%8], timestamp '2024-03-10 10:05'+g*interval '6 days 3 hours'
from generate_series(1,120) g;
insert into drivers (name,phone,van_plate,is_active) values ('Dave Kettley','07700 900311','WX21 KLP',true),('Ioana Marin','07700 900472','WX23 HRT',true),('Sam Obuya','07700 900518','WX19 DDF',true),('Pete Lowndes',null,null,false);
insert into orders (order_number,customer_id,event_type,event_date,delivery_date,pickup_date,venue_town,driver_id,status,delivery_fee,discount,created_at)
select 'H'||(2000+row_number() over (order by c)), case when k%9=2 then 7 when k%4=1 then 1+h(k,5)%10 else 11+h(k,7)%greatest(3,least(120,(c::date-date '2024-03-10')/6)) end,
 (array['Wedding','Birthday','Corporate','Birthday','Wedding','Festival','Wedding','Garden party','Birthday','Wedding','Charity'])[1+h(k,11)%11], e, e-1-(h(k,13)%5=0)::int, e+1+(h(k,17)%4=0)::int,
 case when k%29=3 then null else (array['Thornbury','Brackwell','Wexcombe','Pellworth','Dunmere','Thornbury','Brackwell'])[1+h(k,19)%7] end,
 case when h(k,23)%12=0 or e>date '2026-04-20' then null when e<'2025-03-01' and h(k,23)%5=1 then 4 else (array[1,2,1,3,2,1,1])[1+h(k,29)%7] end,
 case when h(k,31)%12=4 then 'cancelled' when e+1+(h(k,17)%4=0)::int<'2026-03-25' then case when e>'2026-02-25' and k%6=1 then 'delivered' else 'returned' end when e-1-(h(k,13)%5=0)::int<='2026-03-25' then 'delivered' when h(k,37)%4=1 then 'quote' else 'confirmed' end,
 (array[25,40,40,60,0,75])[1+h(k,41)%6], case when k%8=5 then 10+h(k,43)%60 else 0 end, c
from (select k, timestamp '2024-03-26 08:40'+k*interval '17 hours 28 minutes' c, (timestamp '2024-03-26'+k*interval '17 hours 28 minutes')::date+4+h(k,47)%70 e from generate_series(1,1001) k) x
where extract(month from e) in (5,6,7,8,9,12) or h(k,53)%5 in (0,2,3);
insert into order_items (order_id,item_id,quantity,days,daily_rate,line_total)
select o,i.id,q,d,i.daily_rate,q*d*i.daily_rate from (
 select distinct on (o.id,item) o.id o, item, o.event_date, 1+(h(o.id,59)%5=0)::int+(h(o.id,61)%9=0)::int d, j from orders o, generate_series(1,5) j, lateral (select (array[10,10,7,1,6,13,18,10,4,3,11,7,14,22,8,15,21,2,19,12,16,5,17,9,20,13,10,7])[1+h(o.id*7+j,67)%28] item) z
 where j<=2+h(o.id,71)%4 order by o.id,item,j) x join items i on i.id=item, lateral (select case i.category_id when 1 then 1+h(o+j,73)%2 when 2 then 3+h(o+j,79)%17 when 3 then 15+h(o+j,83)%115 when 4 then 1+h(o+j,89)%2 when 5 then 2+h(o+j,97)%9 else 2+h(o+j,101)%12 end q) y
where i.discontinued_on is null or event_date<i.discontinued_on order by o,j;
update orders o set total=greatest(delivery_fee+coalesce((select sum(line_total) from order_items where order_id=o.id),0)-discount,30);
insert into payments (order_id,amount,method,paid_on)
select id,a,m,p from (
 select id,round(total*0.3,2) a,(array['card','bank transfer','card','cash'])[1+h(id,103)%4] m,least(created_at::date+h(id,107)%4,date '2026-03-25') p from orders where status not in ('cancelled','quote')
 union all select id,total-round(total*0.3,2),(array['card','bank transfer','cash','bank transfer','card'])[1+h(id,109)%5],event_date+h(id,113)%6-2 from orders where status in ('returned','delivered') and not (event_date>'2025-11-01' and h(id,127)%14=3)) x
where p<='2026-03-25' order by p,id;
insert into damage_reports (order_id,item_id,reported_on,description,repair_cost,repaired_on)
select o.id,l.item_id,o.pickup_date,case c.name when 'Tents' then (array['Torn canvas','Bent pole','Missing pegs'])[1+o.id%3] when 'Sound' then (array['Blown speaker cone','Broken cable','Wine spilled inside'])[1+o.id%3] when 'Lighting' then 'Smashed bulbs' else (array['Broken leg','Deep scratches','Burn marks'])[1+o.id%3] end,
 case when o.pickup_date<'2026-02-10' then 12+h(o.id,131)%240 end, case when o.pickup_date<'2026-02-10' then o.pickup_date+4+h(o.id,137)%18 end
from orders o join lateral (select item_id from order_items where order_id=o.id order by id limit 1) l on true join items i on i.id=l.item_id join categories c on c.id=i.category_id where o.status='returned' and h(o.id,139)%10=1 order by o.pickup_date;
drop function h;
