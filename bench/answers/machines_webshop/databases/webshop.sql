-- Online shop for garden plants
create table categories (id serial primary key, name text not null, slug text not null unique);
create table suppliers (id serial primary key, name text not null, country text not null, email text, lead_time_days int not null);
create table products (id serial primary key, sku text not null unique, name text not null, latin_name text, category_id int not null references categories(id), supplier_id int references suppliers(id), price numeric(8,2) not null, light text not null, height_cm int, is_active boolean not null default true, created_at timestamp not null);
create table inventory (product_id int primary key references products(id), quantity int not null, reorder_level int not null, shelf text, next_delivery_on date);
create table customers (id serial primary key, first_name text not null, last_name text not null, email text not null, phone text, city text not null, newsletter boolean not null default false, created_at timestamp not null, deleted_at timestamp);
create table orders (id serial primary key, order_number text not null unique, customer_id int not null references customers(id), ordered_at timestamp not null, status text not null, payment_method text not null, shipping_cost numeric(6,2) not null, discount numeric(8,2) not null default 0, total_amount numeric(10,2) not null default 0, shipped_at timestamp, delivered_at timestamp);
create table order_items (id serial primary key, order_id int not null references orders(id), product_id int not null references products(id), quantity int not null, unit_price numeric(8,2) not null);
create table returns (id serial primary key, order_item_id int not null references order_items(id), requested_at timestamp not null, reason text not null, quantity int not null, status text not null, refund_amount numeric(8,2), refunded_at timestamp);
create table reviews (id serial primary key, product_id int not null references products(id), customer_id int not null references customers(id), rating int not null check (rating between 1 and 5), title text, comment text, is_published boolean not null default true, created_at timestamp not null);

insert into categories (name,slug) values ('Perennials','perennials'),('Shrubs','shrubs'),('Fruit trees','fruit-trees'),('Roses','roses'),('Herbs','herbs'),('Climbers','climbers'),('Bulbs','bulbs'),('Grasses','grasses');
insert into suppliers (name,country,email,lead_time_days) values ('Van Elst Nurseries','Netherlands','orders@vanelst.example',9),('Coldbrook Growers','United Kingdom','sales@coldbrook.example',4),('Vivai Morandi','Italy',null,14),('Ashdown Roses','United Kingdom','trade@ashdown.example',6);
insert into products (sku,name,latin_name,category_id,supplier_id,price,light,height_cm,is_active,created_at)
select upper(left(c.slug,3))||'-'||(100+n*7), v.name, v.latin, c.id, case when c.id=4 then 4 when c.id in (7,8) then 1 when c.id=3 then 3 when n%9=0 then null else 2 end, v.price, v.light, v.height, n not in (30,45), timestamp '2023-02-06 09:00'+n*interval '19 days 3 hours'
from (values
(1,1,'Lavender Hidcote','Lavandula angustifolia',6.95,'full sun',50),(2,1,'Hosta Halcyon','Hosta',8.50,'shade',45),(3,1,'Purple Coneflower','Echinacea purpurea',7.25,'full sun',90),(4,1,'Geranium Rozanne','Geranium',9.75,'half shade',55),(5,1,'Japanese Anemone','Anemone hupehensis',8.25,'half shade',110),(6,1,'Catmint Walkers Low','Nepeta',6.50,'full sun',60),
(7,2,'Hydrangea Annabelle','Hydrangea arborescens',22.50,'half shade',140),(8,2,'Boxwood Ball','Buxus sempervirens',34.00,'half shade',40),(9,2,'Red Robin','Photinia fraseri',19.95,'full sun',200),(10,2,'Butterfly Bush','Buddleja davidii',14.75,'full sun',220),(11,2,'Camellia Debbie','Camellia',29.50,'half shade',160),(12,2,'Rhododendron Nova','Rhododendron',27.25,'half shade',130),
(13,3,'Apple Braeburn','Malus domestica',39.95,'full sun',180),(14,3,'Pear Conference','Pyrus communis',41.50,'full sun',190),(15,3,'Fig Brown Turkey','Ficus carica',36.75,'full sun',120),(16,3,'Plum Victoria','Prunus domestica',42.25,'full sun',185),(17,3,'Cherry Stella','Prunus avium',44.50,'full sun',195),(18,3,'Olive Tree','Olea europaea',89.00,'full sun',150),
(19,4,'Iceberg Rose','Rosa',18.95,'full sun',100),(20,4,'Gertrude Rose','Rosa',24.50,'full sun',120),(21,4,'Peace Rose','Rosa',19.75,'full sun',110),(22,4,'Wild Eve Rose','Rosa',23.25,'half shade',90),(23,4,'Rugosa Rose','Rosa rugosa',12.50,'full sun',150),
(24,5,'Rosemary','Salvia rosmarinus',4.95,'full sun',70),(25,5,'Thyme','Thymus vulgaris',3.75,'full sun',20),(26,5,'Garden Mint','Mentha spicata',3.50,'half shade',50),(27,5,'Sage','Salvia officinalis',4.25,'full sun',55),(28,5,'Chives','Allium schoenoprasum',3.25,'full sun',30),(29,5,'Bay Laurel','Laurus nobilis',16.50,'half shade',90),
(30,6,'Clematis Montana','Clematis montana',17.25,'half shade',600),(31,6,'Wisteria Sinensis','Wisteria sinensis',38.50,'full sun',800),(32,6,'Star Jasmine','Trachelospermum jasminoides',26.75,'full sun',400),(33,6,'English Ivy','Hedera helix',7.95,'shade',500),(34,6,'Honeysuckle Serotina','Lonicera periclymenum',15.50,'half shade',450),(35,6,'Passion Flower','Passiflora caerulea',18.25,'full sun',350),
(36,7,'Tulip Queen of Night','Tulipa',5.50,'full sun',60),(37,7,'Daffodil Carlton','Narcissus',4.75,'full sun',45),(38,7,'Snowdrop','Galanthus nivalis',6.25,'half shade',15),(39,7,'Allium Purple Sensation','Allium',7.50,'full sun',80),(40,7,'Crocus Mix','Crocus',3.95,'full sun',12),
(41,8,'Feather Grass','Stipa tenuissima',7.75,'full sun',60),(42,8,'Pampas Grass','Cortaderia selloana',16.95,'full sun',250),(43,8,'Blue Fescue','Festuca glauca',5.95,'full sun',30),(44,8,'Zebra Grass','Miscanthus sinensis',13.50,'full sun',170),(45,8,'Black Mondo','Ophiopogon planiscapus',8.95,'half shade',20)
) v(n,cat,name,latin,price,light,height) join categories c on c.id=v.cat order by n;
insert into inventory select id, case when id in (8,20,33,38) then 0 when id in (15,26,41) then 3+id%4 else 14+(id*id*17+id*5)%131 end, case when category_id in (5,7) then 12 when category_id=3 then 6 else 8 end, case when id%10=7 then null else chr(65+id%6)||'-'||(1+id%8) end, case when id in (8,20,26,38) then date '2026-10-16'+id%13 end from products;

insert into customers (first_name,last_name,email,phone,city,newsletter,created_at,deleted_at)
select f, l, lower(f||'.'||l)||'@mail.example', case when g%6=1 then null else '07700 '||(900100+g*173%89000) end, c, (g*g+g)%7<3, timestamp '2024-03-02 08:10'+g*interval '2 days 21 hours 13 minutes', case when g%41=17 then timestamp '2026-01-08 12:00'+g*interval '17 hours' end
from (select g,(array['Nora','Oliver','Amina','George','Hannah','Yusuf','Clara','Daniel','Ruth','Samir','Ellen','Peter','Layla','Martin','Grace','Tom','Vera','Ian','Zoe','Frank'])[1+g%20] f,
(array['Whitfield','Barlow','Haddad','Pritchard','Sutton','Kowalski','Dunne','Mansour','Fletcher','Ogden','Lowry','Banks','Castle','Nasser','Webb','Thorne','Ellery'])[1+g%17] l,
(array['Bristol','Leeds','Bristol','York','Bath','Leeds','Norwich','Bristol','Exeter','York','Bath','Leeds','Bristol'])[1+(g*7+g/6)%13] c from generate_series(1,320) g) x;

insert into orders (order_number,customer_id,ordered_at,status,payment_method,shipping_cost,discount,shipped_at,delivered_at)
select 'GP-'||(10000+row_number() over (order by ts,g)), 1+floor(300*power(((g*g*31+g*7919)%10007)/10007.0,1.35))::int, ts,
 case when h%19=4 then 'cancelled' when s>timestamp '2026-10-14 09:00' then case when h%3=0 then 'pending' else 'paid' end when d>timestamp '2026-10-14 09:00' then 'shipped' else 'delivered' end,
 (array['card','paypal','card','invoice','card','paypal','apple_pay'])[1+h%7], case when h%5=0 then 0 when h%3=0 then 8.95 else 5.95 end, case when h%11=2 then 5 when h%23=6 then 10 else 0 end,
 case when h%19<>4 and s<=timestamp '2026-10-14 09:00' then s end, case when h%19<>4 and d<=timestamp '2026-10-14 09:00' then d end
from (select g,h,ts,date_trunc('day',ts)+(1+h%4)*interval '1 day'+interval '14 hours' s,date_trunc('day',ts)+(1+h%4+1+h%3)*interval '1 day'+interval '11 hours' d
 from (select g,(g*g*17+g*4001)%9973 h, date '2024-10-14'+floor(x+20*sin(2*pi()*x/365)-12*sin(4*pi()*x/365))::int+((7*60+(g*g*13+g*701)%930)*interval '1 minute') ts
  from (select g,g*730.6/1300 x from generate_series(1,1300) g) a) b) c
where ts<timestamp '2026-10-14 09:45' order by ts,g;

insert into order_items (order_id,product_id,quantity,unit_price)
select o, p.id, case when p.category_id in (5,7) then 1+r%6 when p.category_id=3 then 1 else 1+r%3 end, case when ordered_at<'2025-09-01' then round(p.price*0.94,2) else p.price end
from (select o.id o,k,ordered_at,(o.id*37+k*101+o.id*o.id*k)%997 r, case when ordered_at>='2026-01-01' and q in (11,30,45) then q-1 else q end pid
 from orders o cross join generate_series(1,4) k cross join lateral (select 1+(7+19*floor(45*power(((o.id*o.id*29+o.id*k*3571+k*k*1213)%9967)/9967.0,1.5))::int)%45 q) z
 where k<=1+(o.id*o.id*7+o.id)%11%4) y join products p on p.id=pid order by o,k;
update orders o set total_amount=greatest(i.s-discount,0)+shipping_cost from (select order_id,sum(quantity*unit_price) s from order_items group by 1) i where i.order_id=o.id;
update customers c set created_at=f.t-interval '6 minutes' from (select customer_id,min(ordered_at) t from orders group by 1) f where f.customer_id=c.id and f.t<c.created_at;

insert into returns (order_item_id,requested_at,reason,quantity,status,refund_amount,refunded_at)
select id,t,(array['arrived damaged','died within a month','arrived damaged','wrong plant','changed my mind','arrived damaged','too small','died within a month'])[1+(id*id+id*3)%23%8],n,st,case when st='refunded' then round(n*unit_price,2) end,case when st='refunded' then t+interval '3 days 2 hours' end
from (select i.id,unit_price,t,case when i.id%4=1 then i.quantity else 1 end n,case when t>timestamp '2026-10-02' then 'requested' when (i.id*i.id)%13=3 then 'rejected' else 'refunded' end st
 from order_items i join orders o on o.id=order_id cross join lateral (select delivered_at+(2+i.id%17)*interval '1 day'+i.id%300*interval '1 minute' t) z
 where status='delivered' and (i.id*i.id*3+i.id*11)%1009%13=5 and t<timestamp '2026-10-14 09:00') x order by t;

insert into reviews (product_id,customer_id,rating,title,comment,is_published,created_at)
select product_id,customer_id,r,case r when 5 then 'Love it' when 4 then 'Good plant' when 3 then 'It is okay' when 2 then 'Not great' else 'Disappointed' end,
 case when id%3=0 then null else (array['Arrived well packed and is growing fast.','Smaller than in the picture.','Healthy roots, flowered in the first year.','Leaves were brown on arrival.','Would buy again.'])[1+id%5] end, id%29<>3, t
from (select i.id,i.product_id,o.customer_id,greatest(1,least(5,(array[5,4,5,3,5,4,2,5,1,4,5])[1+(i.id*i.id+i.id*product_id)%11]-case when product_id in (33,8) and i.id%2=0 then 2 when product_id%6=2 and i.id%3=0 then 1 else 0 end)) r,delivered_at+(5+i.id%40)*interval '1 day'+i.id%500*interval '1 minute' t
 from order_items i join orders o on o.id=order_id where status='delivered' and (i.id*i.id*5+i.id*7)%1013%4=1) x where t<timestamp '2026-10-14 09:00' order by t;
