-- Riding school
create function r(g bigint, s int, n int) returns int language sql immutable as $$ select ((((g+s*131)*(g+s*131)%1000003)*(7919+s*37)+g*104729+s*17)%1000003%n)::int $$;
create table stables (id serial primary key, name text not null, stalls int not null, built_in int);
create table instructors (id serial primary key, first_name text not null, last_name text not null, phone text, hourly_wage numeric(6,2) not null, hired_on date not null, left_on date);
create table horses (id serial primary key, name text not null unique, breed text not null, sex text not null, color text, birth_date date not null, height_cm int not null, stable_id int references stables(id), status text not null, purchase_price numeric(9,2), arrived_on date not null);
create table riders (id serial primary key, first_name text not null, last_name text not null, birth_date date, phone text, email text, level text not null, joined_on date not null, is_active boolean not null default true);
create table lessons (id serial primary key, starts_at timestamp not null, duration_minutes int not null, lesson_type text not null, instructor_id int not null references instructors(id), status text not null, notes text);
create table lesson_bookings (id serial primary key, lesson_id int not null references lessons(id), rider_id int not null references riders(id), horse_id int references horses(id), price numeric(7,2) not null, booked_at timestamp not null, paid_on date, cancelled_at timestamp);
create table vet_bills (id serial primary key, horse_id int not null references horses(id), visit_date date not null, vet_name text not null, reason text not null, amount numeric(9,2) not null, due_date date not null, paid_on date);
create table feed_deliveries (id serial primary key, delivered_on date not null, supplier text not null, feed_type text not null, quantity_kg int not null, cost numeric(9,2) not null);
insert into stables (name,stalls,built_in) values ('Oak Barn',14,1987),('Long Row',10,2003),('Pony Yard',8,2011),('Quarantine Block',3,null),('Mill Stable',6,1962);
insert into instructors (first_name,last_name,phone,hourly_wage,hired_on,left_on) values
('Helen','Brandt','0555 201 118',27.50,'2016-03-01',null),('Marcus','Oyelaran','0555 201 342',24.00,'2019-08-15',null),('Sofie','Tremblay','0555 201 770',22.50,'2021-04-01',null),('Yusuf','Karam','0555 201 905',25.00,'2022-01-10',null),('Pippa','Langley','0555 201 416',19.50,'2024-05-20',null),('Derek','Stone',null,21.00,'2018-02-01','2025-06-30');
insert into horses (name,breed,sex,color,birth_date,height_cm,stable_id,status,purchase_price,arrived_on)
select n, (array['Irish Draught','Welsh Cob','Connemara','Hanoverian','Haflinger','Arabian','Shetland'])[b], (array['mare','gelding','mare','gelding','gelding'])[1+r(g,3,5)], (array['bay','chestnut','grey','black','dun'])[1+r(g,4,5)],
 date '2003-04-11'+r(g,5,5200), (array[163,148,142,168,140,151,104])[b]+r(g,6,7), case when st='sold' then null when b=7 then 3 else (array[1,1,2,5,1,2])[1+r(g,7,6)] end, st, case when g%9=4 then null else 900+r(g,8,83)*90 end, date '2012-02-05'+g::int*135+r(g,9,60)
from (select n, g, case when g in (6,15,28) then 7 else 1+r(g,2,36)/6 end b, case when g in (5,17,30) then 'sold' when g in (2,11) then 'retired' when g in (9,21,26,33) then 'resting' else 'working' end st
 from unnest(array['Juniper','Captain','Bramble','Maple','Duchess','Pickle','Storm','Willow','Conker','Saffron','Major','Hazel','Rusty','Bella','Button','Titan','Ginger','Merlin','Pepper','Shadow','Clover','Domino','Apollo','Tansy','Flint','Misty','Oscar','Biscuit','Nutmeg','Ranger','Ivy','Comet','Poppy','Samson']) with ordinality t(n,g)) x order by g;
update horses set sex=case when name in ('Bella','Misty','Ginger','Poppy','Willow','Hazel','Ivy','Clover','Tansy','Juniper','Duchess','Saffron') then 'mare' when name in ('Captain','Major','Apollo','Oscar','Comet') then 'gelding' else sex end;
insert into riders (first_name,last_name,birth_date,phone,email,level,joined_on,is_active)
select f, l, case when g%13=5 then null else date '1968-01-20'+r(g,1,17800) end, case when g%17=9 then null else '0555 '||(310+r(g,2,400))||' '||(100+r(g,3,890)) end, case when g%11=7 then null else lower(f)||'.'||lower(l)||'@mail.example' end,
 (array['beginner','beginner','beginner','novice','novice','intermediate','intermediate','advanced'])[1+r(g,4,8)], date '2022-03-03'+(g*7.35)::int+r(g,5,6), r(g,6,7)<>0
from (select g, (array['Amelia','Noah','Layla','Freya','Omar','Isla','Tom','Nadia','Ruby','Ethan','Clara','Samir','Grace','Leo','Hana','Zoe'])[1+(g-1)%16] f, (array['Holm','Baker','Nasser','Whitlock','Doyle','Ferreira','Quinn','Saleh','Archer','Lund','Price','Vogel','Marsh','Abbott','Kerr'])[1+(g-1)%15] l from generate_series(1,225) g) x order by g;
insert into lessons (starts_at,duration_minutes,lesson_type,instructor_id,status,notes)
select d+h*interval '1 hour', case when t='private' then 45 when t='trail ride' then 90 else 60 end, t,
 case when i=6 and d>='2025-07-01' then 2 when i=6 then 6 else i end, case when r(g,5,100)<9 then 'cancelled' when d+h*interval '1 hour'>='2026-10-28 10:00' then 'scheduled' else 'completed' end, case when r(g,8,40)=3 then 'Bring own helmet' when r(g,8,40)=7 then 'Indoor arena because of rain' end
from (select g, timestamp '2024-10-29'+(g*0.72)::int*interval '1 day' d, 9+(g%2)*5+r(g,1,4) h, (array['group','group','group','group','private','private','private','jumping','jumping','dressage','trail ride'])[1+r(g,2,11)] t, (array[1,1,1,2,2,3,3,3,3,4,4,5,6])[1+r(g,3,13)] i from generate_series(1,1040) g) x order by g;
insert into lesson_bookings (lesson_id,rider_id,horse_id,price,booked_at,paid_on,cancelled_at)
select l, rid, hid, p, least(s-(2+r(k,3,12))*interval '1 day',timestamp '2026-10-26 09:00')+r(k,4,300)*interval '1 minute', case when st='cancelled' or c then null when s>='2026-10-28' then null when r(k,5,100)<4 and s>'2026-03-01' then null else s::date+r(k,6,100)/70*r(k,7,9) end, case when st='cancelled' or c then s-interval '1 day' end
from (select l.id l, l.id*5+n k, l.starts_at s, l.status st, (r(l.id*5+n,1,225)*(30+r(l.id*5+n,9,71))/100+n*41)%least(225,(l.starts_at::date-date '2022-03-10')/7.6)::int+1 rid, 
 (array[1,1,1,3,4,4,7,8,8,10,12,13,14,14,14,16,18,19,20,22,23,24,25,27,29,31,32,34,6,15,28])[1+(r(l.id,2,31)+n*7)%31] hid,
 (case l.lesson_type when 'private' then 58 when 'group' then 29 when 'jumping' then 37 when 'dressage' then 44 else 34 end)+case when l.starts_at>='2026-01-01' then 2.5 else 0 end p, r(l.id*5+n,8,100)<6 c
 from lessons l, generate_series(1,4) n where n<=case when l.lesson_type='private' then 1 when l.lesson_type='group' then 3+l.id%2 else 2+l.id%2 end) x order by l, k;
update lesson_bookings set rider_id=46 where id%83=7;
delete from lesson_bookings a using lesson_bookings b where a.lesson_id=b.lesson_id and a.rider_id=b.rider_id and a.id>b.id;
update lesson_bookings set paid_on=null where paid_on>'2026-10-28';
insert into vet_bills (horse_id,visit_date,vet_name,reason,amount,due_date,paid_on)
select case when h in (5,17,30) and d>'2025-08-15' then h+1 else h end, d, v, w, a, d+30, case when d>'2026-08-20' and g%3<>0 or g=231 then null when d+9+r(g,6,30)>'2026-10-28' then null else d+9+r(g,6,30) end
from (select g, 1+(r(g,1,34)*(40+r(g,2,61)))/100 h, date '2024-10-30'+(g*2.9)::int d, (array['Dr. Amundsen','Dr. Amundsen','Dr. Pereira','Dr. Choudhury'])[1+r(g,3,4)] v, (array['vaccination','vaccination','lameness','dental check','colic','wound','check-up'])[1+r(g,4,7)] w, 45+r(g,5,290)+r(g,7,100)/97*1140+0.5*(g%2) a from generate_series(1,250) g) x order by g;
insert into feed_deliveries (delivered_on,supplier,feed_type,quantity_kg,cost)
select date '2024-11-02'+g*6+r(g,1,4), (array['Green Acre Feeds','Green Acre Feeds','Hartley & Sons','Valley Hay'])[1+r(g,2,4)], t, q, round(q*(case t when 'hay' then 0.24 when 'oats' then 0.52 when 'pellets' then 0.71 else 0.19 end),2)
from (select g, (array['hay','hay','hay','oats','pellets','straw'])[1+r(g,3,6)] t, 250+r(g,4,37)*50 q from generate_series(1,119) g) x order by g;
drop function r;
