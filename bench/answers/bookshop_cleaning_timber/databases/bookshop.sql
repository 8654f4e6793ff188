-- Independent bookshop
create table suppliers (id serial primary key, name text not null, contact_name text, phone text, email text, city text not null, discount_percent numeric(4,1) not null, delivery_days int not null);
create table books (id serial primary key, isbn text not null unique, title text not null, author text not null, genre text not null, format text not null, supplier_id int not null references suppliers(id), price numeric(8,2) not null, cost_price numeric(8,2) not null, stock int not null, reorder_level int not null, published_on date, is_discontinued boolean not null default false);
create table customers (id serial primary key, first_name text not null, last_name text not null, email text, phone text, town text, wants_newsletter boolean not null, joined_on date not null);
create table sales (id serial primary key, sold_at timestamp not null, customer_id int references customers(id), channel text not null, payment_method text not null, status text not null, total numeric(10,2) not null default 0);
create table sale_items (id serial primary key, sale_id int not null references sales(id), book_id int not null references books(id), quantity int not null, unit_price numeric(8,2) not null);
create table events (id serial primary key, title text not null, event_type text not null, guest text, starts_at timestamp not null, capacity int not null, ticket_price numeric(6,2) not null, is_cancelled boolean not null default false);
create table event_bookings (id serial primary key, event_id int not null references events(id), customer_id int not null references customers(id), tickets int not null, booked_at timestamp not null);
create table purchase_orders (id serial primary key, supplier_id int not null references suppliers(id), ordered_on date not null, expected_on date not null, received_on date, status text not null, total_cost numeric(10,2) not null);

insert into suppliers (name,contact_name,phone,email,city,discount_percent,delivery_days) values
('Fernhill Wholesale','Tessa Grange','0161 555 0142','orders@fernhill.example','Manchester',42.5,2),
('Northlight Distribution','Owen Pritchard','0131 555 0178','trade@northlight.example','Edinburgh',38,4),
('Bexley & Rowe','Imogen Rowe','020 7555 0119','sales@bexleyrowe.example','London',40,3),
('Small Press Collective',null,'0117 555 0163','hello@smallpress.example','Bristol',35,7),
('Kestrel Book Services','Dev Anand','0121 555 0187',null,'Birmingham',44,1),
('Marram Publishing','Lotte Visser','01603 555 014','lotte@marram.example','Norwich',33.5,9);

insert into books (isbn,title,author,genre,format,supplier_id,price,cost_price,stock,reorder_level,published_on,is_discontinued)
select '978'||(1400000000+g*7654321::bigint), 'The '||(array['Quiet','Glass','Last','Winter','Hidden','Salt','Paper','Borrowed','Crooked','Silver','Midnight','Wandering'])[1+(g-1)%12]||' '||(array['Harbour','Orchard','Lighthouse','Cartographer','Garden','Letter','River','Clockmaker','Kitchen','Island'])[1+((g-1)/12+g)%10],
 (array['Marian Holt','Idris Vaughan','Sofia Brandt','Callum Reyes','Nadia Farouk','Peter Ashdown','Yuki Tanabe','Rosalind Pike','Tomas Eriksen','Amara Obi','Helen Crowther','Luca Bertoli','Joan Whitlock','Samir Kassab','Bridie Malone','Edwin Sharpe','Clara Nunes'])[1+(g*g+g*3)%17],
 (array['Crime','Fiction','Children''s','History','Fiction','Cookery','Poetry','Travel','Crime','Science Fiction','Fiction'])[1+(g*5+g/12)%11],
 case when g%5=3 then 'hardback' else 'paperback' end, 1+(g*g*3+g)%101%6,
 p, round(p*0.58,2), case when g%17=5 then 0 else (g*g*11+g*7)%211%23+1 end, 1+(g*7)%3,
 case when g%19=0 then null else date '2012-02-02'+(g*g*37+g*11)%4400 end, g%15=11
from (select g, (case when g%5=3 then 16 else 7 end)+(g*7%9)+0.99 p from generate_series(1,118) g) x;

insert into customers (first_name,last_name,email,phone,town,wants_newsletter,joined_on)
select (array['Alice','Ben','Chloe','Daniel','Esther','Frank','Grace','Hassan','Isla','Jack','Karen','Leo','Maya','Nathan','Olive','Priya','Quentin','Ruth','Stefan','Tilda'])[1+(g-1)%20], (array['Abbott','Barlow','Chandra','Dunmore','Ellison','Fairley','Goddard','Hewitt','Ingram','Jarvis','Kendrick'])[1+((g-1)/20+g*3)%11],
 case when g%8=0 then null else 'reader'||g||'@mail.example' end, case when g%3=1 then '07700 900'||(100+g*3) end,
 case when g%21=0 then null else (array['Ludford','Ludford','Ashby Cross','Ludford','Wenbury','Tarrant','Wenbury','Ludford','Little Marsh'])[1+(g*g+g/9)%9] end, (g*g)%7 in (1,2), date '2022-01-08'+(g*g/47+g*4)
from generate_series(1,196) g;

insert into sales (sold_at,customer_id,channel,payment_method,status)
select d+interval '9 hours'+((g*53)%510)*interval '1 minute', case when h%9<4 then null else 1+(h*(h+400)*196)/(1009*1409) end, case when g*g%11 in (3,5) then 'online' else 'shop' end,
 case when g*g%11 in (3,5) then case when g%4=1 then 'paypal' else 'card' end when h%10<6 then 'card' when h%10=9 then 'gift voucher' else 'cash' end, case when g%37=8 then 'refunded' else 'completed' end
from (select g, (g*7919::bigint+g*g*31)%1009 h, timestamp '2024-06-04'+(g*730/1900)*interval '1 day' d from generate_series(0,1901) g) x
where not (extract(month from d) in (1,2) and g%4=1) and not (extract(month from d) in (3,8) and g%7=2) and not (d<'2025-06-01' and extract(month from d)<>12 and g%6=5)
 and d+interval '9 hours'+((g*53)%510)*interval '1 minute'<'2026-06-03 09:50' order by 1;
insert into sales (sold_at,customer_id,channel,payment_method,status) values ('2026-06-03 09:12',41,'shop','card','completed'),('2026-06-03 09:31',null,'shop','cash','completed'),('2026-06-03 09:44',null,'shop','card','completed');
insert into sale_items (sale_id,book_id,quantity,unit_price)
select s.id,b.id,case when (s.id*5+k)%13=4 then 2 when (s.id*3+k)%71=9 then 5 else 1 end, b.price
from sales s, generate_series(1,3) k, lateral (select ((s.id*3+k)*601::bigint+(s.id*3+k)::bigint*(s.id*3+k)*17)%1009 h) x join books b on b.id=1+((h*(h+500)*118)/(1009*1509)*29)%118
where k<=1+(s.id*s.id)%7%3 order by s.id,k;
update sales set sold_at=sold_at+interval '1 day' where id=(select max(id) from sales where sold_at<'2025-12-01');
update sales set customer_id=1 where id in (select id from sales where customer_id is null and status='completed' and sold_at>'2025-03-01' and id%10=7 order by id limit 3);
update sale_items set quantity=2 where id=(select min(i.id) from sale_items i join sales s on s.id=sale_id join books b on b.id=book_id where title='The Winter Harbour' and quantity=1 and status='completed' and sold_at>='2026-02-01');
update sales s set customer_id=null from customers c where c.id=s.customer_id and joined_on>sold_at;
update sales s set total=(select sum(quantity*unit_price) from sale_items where sale_id=s.id);

insert into events (title,event_type,guest,starts_at,capacity,ticket_price,is_cancelled)
select case t when 'Author talk' then 'An evening with '||a when 'Signing' then a||' signs new book' when 'Book club' then 'Book club: '||to_char(d,'FMMonth YYYY') when 'Story time' then 'Story time no. '||g else 'Poetry night '||g end, t, case when t in ('Author talk','Signing') then a end,
 d+case when t='Story time' then interval '10 hours 30 minutes' when t='Signing' then interval '13 hours' else interval '19 hours' end, case t when 'Author talk' then 60 when 'Signing' then 80 when 'Book club' then 16 when 'Story time' then 25 else 40 end, case t when 'Author talk' then 8 when 'Poetry night' then 5 when 'Book club' then 3 else 0 end, g in (13,29,57,64)
from (select g, (array['Book club','Author talk','Story time','Signing','Book club','Poetry night','Author talk'])[1+g%7] t, (array['Marian Holt','Sofia Brandt','Nadia Farouk','Idris Vaughan','Amara Obi','Samir Kassab','Clara Nunes','Yuki Tanabe','Joan Whitlock','Luca Bertoli','Bridie Malone'])[1+(g*3)%11] a, timestamp '2024-06-03'+g*interval '12 days' d from generate_series(1,66) g) x;
insert into event_bookings (event_id,customer_id,tickets,booked_at)
select e.id, 1+(e.id*31+k*k*7+k)%196, 1+(e.id+k*k)%5%3, least(e.starts_at, timestamp '2026-06-03 09:00')-((k*17+e.id*5)%400+3)*interval '1 hour'
from events e, generate_series(1,30) k where k<=least(e.capacity/3, 5+(e.id*e.id*7+e.id)%23) and e.starts_at<'2026-07-15' order by 4;
delete from event_bookings b using customers c where c.id=customer_id and joined_on>booked_at;

insert into purchase_orders (supplier_id,ordered_on,expected_on,received_on,status,total_cost)
select s.id,d,d+s.delivery_days,case when st='received' then d+s.delivery_days+(g*g)%5-1 end,st,180+(g*g*83+g*17)%1409+0.5*(g%2)
from (select g, 1+(g*g*5+g)%103%6 sid, date '2024-06-10'+g*4 d, case when g%29=7 then 'cancelled' when g>=178 or g=171 then 'ordered' else 'received' end st from generate_series(1,180) g) x join suppliers s on s.id=sid order by g;
