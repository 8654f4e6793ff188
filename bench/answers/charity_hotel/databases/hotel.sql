-- A seaside hotel with 24 rooms
create table room_types (id serial primary key, name text not null unique, max_guests int not null, base_rate numeric(8,2) not null);
create table rooms (id serial primary key, room_number text not null unique, floor int not null, room_type_id int not null references room_types(id), has_sea_view boolean not null default false, status text not null default 'clean');
create table guests (id serial primary key, first_name text not null, last_name text not null, email text, phone text, country text, is_vip boolean not null default false, created_at timestamp not null);
create table stays (id serial primary key, guest_id int not null references guests(id), room_id int not null references rooms(id), check_in date not null, check_out date not null, adults int not null, children int not null default 0, booking_channel text not null, status text not null, nightly_rate numeric(8,2) not null, total_amount numeric(10,2) not null, booked_at timestamp not null, cancelled_at timestamp);
create table services (id serial primary key, name text not null, category text not null, price numeric(8,2) not null, is_active boolean not null default true);
create table service_orders (id serial primary key, stay_id int not null references stays(id), service_id int not null references services(id), quantity int not null, amount numeric(10,2) not null, ordered_at timestamp not null);
create table staff (id serial primary key, full_name text not null, job_title text not null, phone text, hired_on date not null, left_on date);
create table housekeeping_tasks (id serial primary key, room_id int not null references rooms(id), staff_id int references staff(id), task_type text not null, scheduled_on date not null, status text not null, minutes_spent int, notes text);
create table reviews (id serial primary key, stay_id int not null references stays(id), rating int not null check (rating between 1 and 5), comment text, posted_on date not null);

insert into room_types (name,max_guests,base_rate) values ('Single',1,79),('Double',2,118),('Twin',2,109),('Family',4,164),('Suite',3,245);
insert into rooms (room_number,floor,room_type_id,has_sea_view,status)
select (f*100+n)::text, f, case when n=1 then 1 when n in (2,3,4) then 2 when n=5 and f<3 then 3 when n=6 then 3 when n=7 and f<>2 then 4 when n=8 and f>1 then 5 else 2 end, n>4 and f>1,
 case when f*100+n in (107,205) then 'out of order' when (f*5+n*3)%5=1 then 'dirty' else 'clean' end
from generate_series(1,3) f, generate_series(1,8) n order by f,n;
insert into guests (first_name,last_name,email,phone,country,is_vip,created_at)
select f, l, case when g%11=4 then null else lower(f||'.'||l)||'@mail.example' end, case when g%7=5 then null else '+'||(30+g%19)||' '||(600000000+g::bigint*7368787%99999989) end,
 case when g%31=9 then null else (array['Germany','France','United Kingdom','Netherlands','Germany','Spain','Jordan','Italy','United Kingdom','Germany','Sweden','Lebanon','France'])[1+(g*g+g*5)%101%13] end, g%29=3,
 timestamp '2024-07-02 09:14'+g*interval '21 hours 37 minutes'
from (select g, (array['Anna','Lukas','Marie','Oliver','Sofia','Pieter','Clara','Rami','Emma','Giulio','Hanna','Tomas','Layla','Victor','Nora','Felix','Ingrid','Samir','Julia','Mateo','Eva','Karim','Alice','Henrik','Paula','Dennis','Mona','Arthur','Lena','Simon','Chloe','Bram','Yasmin','Edgar','Irene','Nadim','Greta'])[1+g%37] f,
 (array['Weber','Moreau','Hughes','Visser','Lange','Ortega','Haddad','Ricci','Palmer','Vogel','Nyberg','Khoury','Laurent','Brandt','Collins','Romero','Dekker','Winter','Mansour','Conti','Fischer','Barker','Dubois','Sund','Keller','Navarro','Saleh','Greco','Holm','Foster','Roux','Schmitt','Jansen','Nasser','Marino','Bauer','Walsh','Girard','Lindberg','Pohl','Vega'])[1+g%41] l
 from generate_series(1,780) g) x;

insert into stays (guest_id,room_id,check_in,check_out,adults,children,booking_channel,status,nightly_rate,total_amount,booked_at,cancelled_at)
select guest, room, ci, ci+nights, case when t.max_guests=1 or b%5=0 then 1 else 2 end, case when t.max_guests>=3 then b%(t.max_guests-1) else 0 end,
 (array['Booking.com','Direct','Booking.com','Expedia','Direct','Phone','Booking.com','Travel agency','Direct','Booking.com','Expedia'])[1+c%11], st, rate,
 case st when 'cancelled' then case when c%4=0 then rate else 0 end when 'no show' then rate else rate*nights end, booked,
 case when st='cancelled' then least(booked+(ci-booked)*((20+c%70)/100.0), timestamp '2026-08-05 17:20'-c%9*interval '7 hours') end
from (
 select y.*, t.base_rate+case when extract(month from ci) in (7,8) then 32 when extract(month from ci) in (5,6,9) then 14 when extract(month from ci) in (11,1,2) then -11 else 0 end+b%7*2.5 rate,
  case when c%13=5 then 'cancelled' when ci<date '2026-08-06' and c%41=7 then 'no show' when ci+nights<date '2026-08-06' then 'checked out' when ci+nights=date '2026-08-06' and room%2=0 then 'checked out' when ci<date '2026-08-06' then 'checked in' else 'confirmed' end st,
  least(ci-(2+b%75)*interval '1 day'+(8+c%13)*interval '1 hour'+a%60*interval '1 minute', timestamp '2026-08-05 21:05'-b%700*interval '3 hours 10 minutes') booked
 from (
  select r.id room, r.room_type_id, a, b, c, date '2024-08-06'+k*6+r.id%6+a%2 ci, 1+(b%17)%4+case when a%2=0 and b%3=0 then 1 else 0 end nights,
   case when c%19=2 then 1+b%23 else 1+(a*3+b*7+c)%780 end guest
  from rooms r, generate_series(0,134) k,
  lateral (select (r.id*7919+k*k*13+k*509+k*r.id*37)%10007 a) q1, lateral (select (a*a+31*k+r.id*7)%9973 b) q2, lateral (select (b*b+17*a+k)%9967 c) q3
 ) y join room_types t on t.id=y.room_type_id
 where not (extract(month from ci) in (11,12,1,2) and a%5<2) and not (extract(month from ci) in (3,4,10) and a%7=0) and not (ci>date '2026-08-12' and a%100<least(92,(ci-date '2026-08-06')*2+10))
) z join rooms r on r.id=room join room_types t on t.id=r.room_type_id
order by booked;

insert into services (name,category,price,is_active) values ('Breakfast buffet','Restaurant',16.5,true),('Three-course dinner','Restaurant',38,true),('Laundry','Housekeeping',14,true),('Airport transfer','Transport',55,true),('Massage','Spa',72,true),('Sauna','Spa',18,true),('Minibar','Restaurant',9.5,true),('Parking','Transport',12,true),('Bike rental','Leisure',15,true),('Boat trip','Leisure',64,false);
insert into service_orders (stay_id,service_id,quantity,amount,ordered_at)
select x.id, s.id, q, q*s.price, x.check_in+(x.id+j)%greatest(1,x.check_out-x.check_in)*interval '1 day'+(8+(x.id*j)%13)*interval '1 hour'+(x.id*17%60)*interval '1 minute'
from (select st.*, j, (st.id*j*j+st.id*7+j*311)%997 h from stays st, generate_series(1,3) j where status in ('checked out','checked in')) x
join services s on s.id=(array[1,1,1,7,7,2,8,3,4,5,6,9,1,7,2,10,8])[1+h%17], lateral (select case when s.id in (1,2,7) then 1+h%4 else 1+h%2 end q) q
where h%7<3 and not (s.id=10 and x.check_in>date '2025-10-01') and x.check_in+(x.id+j)%greatest(1,x.check_out-x.check_in)<date '2026-08-06'
order by 5;

insert into staff (full_name,job_title,phone,hired_on,left_on) values
('Marta Silva','Housekeeper','555 0141','2021-04-01',null),('Joanna Pike','Housekeeper','555 0142','2022-06-15',null),('Dragan Ilic','Housekeeper',null,'2023-03-01','2025-10-31'),('Amina Yusuf','Housekeeper','555 0144','2024-05-02',null),('Luis Prado','Housekeeper','555 0145','2025-11-03',null),
('Helen Marsh','Receptionist','555 0121','2019-02-11',null),('Omar Zaki','Receptionist','555 0122','2023-09-04',null),('Petra Novak','Night porter','555 0123','2020-10-19',null),('Colin Frost','Maintenance','555 0151','2018-05-07',null),('Bella Thorne','Head housekeeper','555 0140','2016-03-14',null),('Ivo Petkov','Chef','555 0131','2022-01-10',null),('Ruth Adler','Manager','555 0101','2015-08-01',null),('Sean Doyle','Waiter',null,'2025-04-14','2026-01-15');
insert into housekeeping_tasks (room_id,staff_id,task_type,scheduled_on,status,minutes_spent,notes)
select 1+(g*g+g*11)%997%24, case when tt='repair' then 9 when g%37=8 then null when d<date '2025-11-01' then (array[1,2,3,4,1,1,2,10])[1+h%8] else (array[1,2,5,4,1,5,2,4,10])[1+h%9] end, tt, d, st,
 case when st='done' then case tt when 'checkout clean' then 32 when 'deep clean' then 85 when 'linen change' then 12 else 41 end+h%19 end, case when g%43=5 then 'guest asked for extra towels' when tt='repair' then (array['dripping tap','broken lamp','air conditioning','door lock','shower drain'])[1+h%5] end
from (select g,h,d,tt, case when d>date '2026-08-06' then 'open' when d=date '2026-08-06' then case when h%3=0 then 'done' else 'open' end when h%53=11 then 'skipped' when d>date '2026-07-25' and h%9=4 then 'open' else 'done' end st
 from (select g, (g*g*3+g*71)%1013 h, date '2024-08-06'+(g*735/2600) d, (array['checkout clean','checkout clean','linen change','checkout clean','deep clean','linen change','checkout clean','repair'])[1+(g*g*3+g*71)%1013%8] tt from generate_series(1,2600) g) x) y;
insert into reviews (stay_id,rating,comment,posted_on)
select id, (array[5,4,5,3,4,5,4,2,5,4,5,1,4])[1+h%13], case when h%4=0 then null else (array['Lovely view and friendly staff','Room was noisy at night','Great breakfast','Very clean, will be back','Bathroom needs an update','Perfect weekend by the sea','A bit pricey for what you get'])[1+h%7] end, check_out+1+h%6
from (select *, (id*id*5+id*13+room_id*room_id)%1009 h from stays where status='checked out') s where h%4=1 and check_out+1+h%6<=date '2026-08-06' order by 4;
