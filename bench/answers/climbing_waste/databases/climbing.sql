-- Climbing gym
create function pg_temp.h(n int, k int) returns int language sql immutable as $$ select (((n::bigint*n*7919+n*(104729::bigint+k*7907)+k*1299709)%1000003)%1000)::int $$;
create table members (id serial primary key, first_name text not null, last_name text not null, email text, phone text, date_of_birth date, city text not null, climbing_level text not null, joined_on date not null, is_active boolean not null default true);
create table pass_types (id serial primary key, name text not null unique, price numeric(8,2) not null, valid_days int not null, max_visits int);
create table passes (id serial primary key, member_id int not null references members(id), pass_type_id int not null references pass_types(id), created_at timestamp not null, valid_from date not null, valid_until date not null, price_paid numeric(8,2) not null, cancelled_at timestamp);
create table visits (id serial primary key, member_id int not null references members(id), pass_id int not null references passes(id), checked_in_at timestamp not null, checked_out_at timestamp, rented_shoes boolean not null default false);
create table staff (id serial primary key, full_name text not null, role text not null, phone text, hired_on date not null, left_on date, hourly_wage numeric(6,2) not null);
create table classes (id serial primary key, title text not null, instructor_id int not null references staff(id), starts_at timestamp not null, duration_minutes int not null, capacity int not null, price numeric(6,2) not null, is_cancelled boolean not null default false);
create table class_bookings (id serial primary key, class_id int not null references classes(id), member_id int not null references members(id), booked_at timestamp not null, status text not null check (status in ('booked','attended','no_show','cancelled')), unique (class_id, member_id));
create table products (id serial primary key, name text not null, category text not null, price numeric(8,2) not null, stock int not null, reorder_level int not null default 3);
create table shop_sales (id serial primary key, sold_at timestamp not null, product_id int not null references products(id), member_id int references members(id), quantity int not null, unit_price numeric(8,2) not null, total numeric(10,2) not null, payment_method text not null, refunded boolean not null default false);

insert into pass_types (name,price,valid_days,max_visits) values ('Day pass',14.5,1,1),('10-visit card',118,365,10),('Monthly',64,30,null),('Student monthly',49,30,null),('Annual',595,365,null),('Morning monthly',44,30,null);
insert into staff (full_name,role,phone,hired_on,left_on,hourly_wage) values
('Greta Lindholm','manager','0171 5550101','2019-03-01',null,29),('Sami Khalil','instructor','0171 5550118','2020-09-14',null,22.5),('Bea Morton','instructor','0171 5550127','2021-05-03',null,21),
('Ruben Achterberg','instructor','0171 5550139','2022-10-01',null,20.5),('Yuki Tanabe','instructor',null,'2024-02-12',null,19.5),('Colin Fry','instructor','0171 5550143','2019-06-17','2025-06-30',22),
('Dalia Nasser','front desk','0171 5550156','2023-01-09',null,15.5),('Piotr Zielak','front desk','0171 5550160','2024-11-04',null,14.8),('Megan Oduya','front desk','0171 5550172','2025-08-18',null,14.5),('Walt Henning','route setter','0171 5550185','2021-11-22',null,24);
insert into members (first_name,last_name,email,phone,date_of_birth,city,climbing_level,joined_on)
select f,l,case when pg_temp.h(g,1)%11=0 then null else lower(f)||'.'||lower(l)||'@mail.example' end,case when pg_temp.h(g,2)%7=0 then null else '0160 '||(5200000+g*7177) end,
 case when pg_temp.h(g,3)%19=0 then null else date '1966-04-11'+pg_temp.h(g,4)*17 end,(array['Hallstedt','Hallstedt','Brook End','Hallstedt','Ostermoor','Hallstedt','Brook End','Wendel','Hallstedt','Ostermoor','Hallstedt'])[1+pg_temp.h(g,5)%11],
 (array['beginner','beginner','intermediate','beginner','advanced','intermediate','beginner'])[1+pg_temp.h(g,6)%7],case when g<=60 then date '2022-03-01'+g*15 else date '2026-09-08'-x-round(16*sin(x*0.041))::int end
from (select g,(array['Tomas','Lena','Karim','Sophie','Jakub','Mina','Oscar','Noor','Felix','Ivana','Rashid','Clara','Emil','Hind','Paul','Zoe','Anton','Judith','Bilal','Marta'])[1+g%20] f,
 (array['Keller','Novak','Haddad','Price','Jensen','Moreau','Saleh','Brandt','Costa','Whitlock','Dietz','Amari','Holt','Ferris','Lund','Qureshi','Sorel','Tobin','Vance','Weiss','Yilmaz','Zander','Ibsen'])[1+g%23] l, 728-greatest(g-60,0)*(g+520)*728/218400 x from generate_series(1,320) g) x order by g;
insert into passes (member_id,pass_type_id,created_at,valid_from,valid_until,price_paid,cancelled_at)
select 1+(pg_temp.h(g,11)*pg_temp.h(g,12)+g)%n,t.id,d+time '09:05'+pg_temp.h(g,13)%660*interval '1 minute',d,d+t.valid_days-1,case when d<'2025-07-01' then t.price-(array[1.5,8,4,4,35,4])[t.id] else t.price end,
 case when t.id>1 and pg_temp.h(g,14)%29=0 and d<'2026-08-20' then d+3+time '11:20' end
from (select g,date '2024-09-11'+g*727/620 d from generate_series(1,620) g) x cross join lateral (select count(*)::int n from members where joined_on<=d) m
join pass_types t on t.id=(array[1,3,1,4,2,3,1,5,6,1,3,4,1])[1+pg_temp.h(g,10)%13] order by g;
insert into visits (member_id,pass_id,checked_in_at,checked_out_at,rented_shoes)
select member_id,id,t,case when pg_temp.h(id*61+k,23)%13=0 then null else t+(50+pg_temp.h(id*61+k,24)%130)*interval '1 minute' end,pg_temp.h(id*61+k,25)%100<(case when pass_type_id=1 then 70 when pass_type_id=5 then 4 else 22 end)
from (select p.*,k,valid_from+k*s+(case when pass_type_id=1 then 0 else pg_temp.h(id*61+k,21)%3 end)+(case when pass_type_id=6 then time '09:00' else time '14:00' end)+pg_temp.h(id*61+k,22)%(case when pass_type_id=6 then 150 else 390 end)*interval '1 minute' t
 from (select *,case pass_type_id when 1 then 1 when 2 then 6+id%13 when 5 then 7+id%8 else 3+id%5 end s from passes) p cross join generate_series(0,60) k where pass_type_id<>2 or k<10) v
where t::date<=valid_until and t<'2026-09-09 10:00' and (cancelled_at is null or t<cancelled_at) and not (extract(isodow from t)=1 and pass_type_id<>1 and id%3<>0) order by t,id;
update members m set is_active=false where pg_temp.h(id,7)<620 and not exists (select from passes p where p.member_id=m.id and valid_until>='2025-12-01') and joined_on<'2025-11-01';
insert into classes (title,instructor_id,starts_at,duration_minutes,capacity,price,is_cancelled)
select (array['Intro to Bouldering','Lead Climbing','Kids Club','Yoga for Climbers','Technique Workshop','Top Rope Basics'])[c],
 case when i=6 and d>='2025-07-01' then 5 else i end,d+(array[time '18:00',time '19:00',time '15:30',time '10:00',time '17:30',time '18:30'])[c],(array[90,120,75,60,120,105])[c],(array[10,6,12,14,8,8])[c],(array[24,38,16,12,32,28])[c],pg_temp.h(g,33)%17=0
from (select g,date '2024-09-12'+g*753/290 d,(array[1,3,2,1,4,3,6,1,5,3,4])[1+pg_temp.h(g,31)%11] c,(array[2,3,2,4,6,3,2,5,2])[1+pg_temp.h(g,32)%9] i from generate_series(1,290) g) x order by g;
insert into class_bookings (class_id,member_id,booked_at,status)
select id,m,starts_at-(1+pg_temp.h(id*17+m,42)%12)*interval '1 day'-pg_temp.h(id+m*3,43)*interval '1 minute',
 case when is_cancelled or r%12=0 then 'cancelled' when starts_at>'2026-09-09 10:00' then 'booked' when r%14=1 then 'no_show' else 'attended' end
from (select distinct c.id,c.starts_at,c.is_cancelled,1+(pg_temp.h(c.id,41)+k*41)%n m from classes c cross join lateral (select count(*)::int n from members where joined_on<c.starts_at-interval '14 days') x
 cross join generate_series(1,14) k where k<=least(c.capacity,3+pg_temp.h(c.id,44)%c.capacity)) b cross join lateral (select pg_temp.h(id*13+m,45) r) y order by 3,1,2;
update class_bookings set booked_at=timestamp '2026-09-08 12:00'-id%700*interval '1 minute' where booked_at>'2026-09-09 09:00';
insert into products (name,category,price,stock,reorder_level) values
('Chalk bag','accessories',19.9,14,5),('Chalk block 56g','chalk',2.8,63,20),('Liquid chalk','chalk',9.5,0,10),('Finger tape','accessories',4.2,41,15),('Climbing shoes Vela','shoes',119,7,3),('Climbing shoes Kite Junior','shoes',64,2,3),
('Harness Strata','harnesses',72,5,2),('Belay device','hardware',34.5,9,3),('Carabiner HMS','hardware',13.9,22,8),('Quickdraw set','hardware',89,0,2),('Gym T-shirt','clothing',24,17,5),('Beanie','clothing',18.5,0,4),
('Energy bar','snacks',2.4,88,30),('Apple spritzer','drinks',2.9,52,24),('Coffee','drinks',2.6,200,0),('Rope 60m','ropes',164,3,1);
insert into shop_sales (sold_at,product_id,member_id,quantity,unit_price,total,payment_method,refunded)
select t,p.id,case when pg_temp.h(g,52)%5<2 then null else 1+pg_temp.h(g,53)*7%n end,q,u,q*u,(array['card','card','cash','card','app','cash','card','app','card'])[1+pg_temp.h(g,54)%9],p.price>15 and pg_temp.h(g,55)%16=0
from (select g,date '2026-09-08'-x-round(19*sin(x*0.035))::int+time '10:00'+pg_temp.h(g,50)%640*interval '1 minute'+g%60*interval '1 second' t from (select g,728-g*728/1150 x from generate_series(1,1150) g) y) x
join products p on p.id=(array[15,13,14,2,15,4,13,1,15,3,5,14,2,11,9,13,8,7,15,6,12,14,10,16,4,15,13])[1+pg_temp.h(g,51)%27]
cross join lateral (select count(*)::int n from members where joined_on<=t) m cross join lateral (select case when p.price<15 then 1+pg_temp.h(g,56)%3 else 1 end q,case when t<'2025-10-01' then round(p.price*0.95,1) else p.price end u) y order by t;
drop function pg_temp.h(int,int);
