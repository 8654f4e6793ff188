-- Car-sharing club
create table plans (id serial primary key, name text not null, monthly_fee numeric(8,2) not null, hourly_rate numeric(8,2) not null);
create table stations (id serial primary key, name text not null, district text not null, parking_spaces int not null);
create table members (id serial primary key, full_name text not null, email text, city text not null, plan_id int not null references plans(id), joined_on date not null, left_on date);
create table cars (id serial primary key, registration text not null unique, model text not null, fuel text not null, seats int not null, station_id int references stations(id), bought_on date not null, retired_on date);
create table bookings (id serial primary key, member_id int not null references members(id), car_id int not null references cars(id), starts_at timestamp not null, ends_at timestamp not null, distance_km int, status text not null, hourly_rate numeric(8,2) not null, total_price numeric(10,2) not null);
create table damages (id serial primary key, car_id int not null references cars(id), booking_id int references bookings(id), reported_on date not null, description text not null, repair_cost numeric(10,2), repaired_on date);
create table invoices (id serial primary key, member_id int not null references members(id), issued_on date not null, due_on date not null, amount numeric(10,2) not null, paid_on date);
insert into plans (name, monthly_fee, hourly_rate) values ('Occasional',0,9.50),('Regular',12,7.00),('Family',25,5.50);
insert into stations (name,district,parking_spaces) values ('Mill Lane','North',6),('Old Market','Centre',10),('Harbour Steps','South',4),('Linden Square','Centre',8),('Quarry Road','East',5);
insert into members (full_name,email,city,plan_id,joined_on,left_on)
select (array['Ada','Bruno','Carla','Dmitri','Elif','Farid','Greta','Hugo','Ines','Jonas'])[1+(g-1)%10]||' '||(array['Marlow','Petrov','Haddad','Lindqvist','Okoro','Santos'])[1+((g-1)/10)%6],
 case when g%9=0 then null else 'member'||g||'@post.example' end,
 (array['Norwell','Norwell','Eastby','Tarn','Norwell','Eastby','Calder'])[1+g%7], 1+(g*g)%7%3, date '2021-03-01'+g*27, case when g%8=3 then date '2025-01-10'+g*3 end
from generate_series(1,60) g;
insert into cars (registration,model,fuel,seats,station_id,bought_on,retired_on)
select 'KR-'||(100+g*37), (array['Lumo City','Corvo Estate','Tavo Van','Lumo City','Pirro Mini'])[1+g%5], (array['electric','petrol','diesel','electric','hybrid'])[1+g%5], (array[4,5,3,4,4])[1+g%5], case when g in (7,19) then null else 1+(g*g+g/4)%5 end, date '2019-02-11'+g*83, case when g in (7,19) then date '2025-02-01'+g*4 end
from generate_series(1,22) g;
insert into bookings (member_id,car_id,starts_at,ends_at,distance_km,status,hourly_rate,total_price)
select m.id,c,s,s+h*interval '1 hour',case when st='completed' then 8+(g*53)%190 end,st,p.hourly_rate,case when st='cancelled' then 0 else p.hourly_rate*h end
from (select g, 1+(g*g*7+g*3)%1009%54 mm, case when g%23=6 then 9 else 1+(g*g*5+g)%997%22 end c, timestamp '2024-01-03 08:00'+g*interval '25 hours 30 minutes' s, 1+(g*11)%9 h,
 case when g>=611 then 'reserved' when g%11=4 then 'cancelled' when g%47=5 then 'no-show' else 'completed' end st from generate_series(1,600) g) x
join members m on m.id=mm join plans p on p.id=m.plan_id order by g;
update bookings set status='reserved', distance_km=null where starts_at>='2025-09-17' and status<>'cancelled';
insert into damages (car_id,booking_id,reported_on,description,repair_cost,repaired_on)
select b.car_id,b.id,b.ends_at::date,(array['Scratched door','Broken mirror','Flat tyre','Cracked windscreen','Dented bumper'])[1+(b.id/17)%5],case when b.id<540 then 60+(b.id*13)%740 end,case when b.id<540 then b.ends_at::date+3+b.id%15 end
from bookings b where b.id%17=2 and b.status='completed';
insert into invoices (member_id,issued_on,due_on,amount,paid_on)
select m.id,d::date,d::date+30,p.monthly_fee+15+(m.id*31+extract(month from d)::int*17)%90, case when (m.id*5+extract(month from d)::int)%13=0 then null else d::date+3+(m.id*7)%20 end
from members m join plans p on p.id=m.plan_id, generate_series(timestamp '2025-01-01','2025-09-01','1 month') d where m.joined_on<d and (m.left_on is null or m.left_on>d);
update invoices set paid_on=null where paid_on>='2025-09-17';
update bookings set car_id=car_id+1 where car_id in (7,19) and starts_at>='2025-02-01';
