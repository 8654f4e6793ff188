-- Physiotherapy clinic
create table insurers (insurer_id int primary key, name text not null, phone text, contact_person text, payment_terms_days int not null);
create table therapists (therapist_id int primary key, first_name text not null, last_name text not null, specialization text not null, phone text, email text not null, start_date date not null, end_date date);
create table rooms (room_id int primary key, name text not null, floor int not null);
create table treatments (treatment_id int primary key, name text not null, category text not null, duration_minutes int not null, price numeric(8,2) not null, is_active boolean not null default true);
create table patients (patient_id int primary key, first_name text not null, last_name text not null, birth_date date, gender text, phone text, email text, city text, insurer_id int references insurers, policy_number text, registered_on date not null, archived_on date);
create table appointments (appointment_id int primary key, patient_id int not null references patients, therapist_id int not null references therapists, treatment_id int not null references treatments, room_id int references rooms, start_time timestamp not null, status text not null check (status in ('scheduled','completed','cancelled','no_show')), cancellation_reason text, booked_on date not null);
create table invoices (invoice_id int primary key, invoice_number text not null unique, appointment_id int not null references appointments, patient_id int not null references patients, insurer_id int references insurers, invoice_date date not null, due_date date not null, amount numeric(10,2) not null, status text not null check (status in ('open','paid','void')), paid_date date);

insert into insurers values (1,'Norvia','0800 441 200','Judith Amsel',30),(2,'MediHelm','0800 772 310','Pavel Costa',30),(3,'TrustCare','0800 118 905',null,30),(4,'Unisana','0800 260 047','Dalia Kerr',30),(5,'Bluepeak Health','0800 903 661','Owen Strand',30);
insert into therapists values
(1,'Sofia','Brandt','Sports injuries','0555 2011','sofia@motionclinic.example','2017-04-03',null),(2,'Karim','Nassar','Back and neck','0555 2012','karim@motionclinic.example','2019-09-02',null),
(3,'Emily','Thornton','Neurological rehabilitation','0555 2013','emily@motionclinic.example','2021-01-11',null),(4,'Lukas','Meyer','Sports injuries','0555 2014','lukas@motionclinic.example','2020-06-15','2025-09-30'),
(5,'Nadia','Rahal','Women''s health','0555 2015','nadia@motionclinic.example','2022-08-22',null),(6,'Peter','Okafor','Hand therapy',null,'peter@motionclinic.example','2025-10-01',null);
insert into rooms values (1,'Room A',0),(2,'Room B',0),(3,'Gym',0),(4,'Room C',1);
insert into treatments values (1,'Initial assessment','Assessment',60,85,true),(2,'Manual therapy','Physiotherapy',45,68,true),(3,'Exercise therapy','Physiotherapy',45,59,true),(4,'Sports massage','Massage',30,46,true),(5,'Lymph drainage','Massage',60,74,true),(6,'Dry needling','Physiotherapy',30,52.5,true),(7,'Ultrasound therapy','Electrotherapy',20,34,true),(8,'Shockwave therapy','Electrotherapy',30,96,true),(9,'Mud pack','Massage',30,29,false);
insert into patients
select g, (array['Hannah','Oliver','Layla','Marcus','Ingrid','Yusuf','Clara','Stefan','Amira','George','Julia','Tarek','Megan','Anton','Rania','Felix','Teresa','Daniel','Salma','Victor','Nora','Hassan','Alice','Robin'])[1+g%24],
 (array['Whitlock','Becker','Haddad','Lindgren','Moreau','Castillo','Farouk','Novak','Pemberton','Schultz','Mansour','Riley','Keller','Abbott','Zidan','Fontaine','Grant','Holloway','Ibrahim','Jansen'])[1+(g+g/24*3)%20],
 case when g%41=7 then null else date '1941-05-12'+(g*g*137+g*911)%23011 end, case when g%24%2=0 then 'female' else 'male' end,
 case when g%17=5 then null else '0555 '||(31000+g*173) end, case when g%5=2 then null else 'patient'||g||'@mail.example' end,
 (array['Westbridge','Westbridge','Alderton','Westbridge','Fernhill','Alderton','Stonemouth','Westbridge','Alderton','Fernhill','Westbridge'])[1+(g*3+g/7)%11],
 i, case when i is not null then 'P'||(400000+g*7717) end, d, case when g%23=4 and d<'2025-03-01' then d+430 end
from (select g, (array[1,2,1,3,null,1,4,2,null,5,1,2,3])[1+(g*5+g/9)%13] i, date '2023-01-09'+(g*1407/300) d from generate_series(1,300) g) x;

insert into appointments
select row_number() over (order by t), p, th,
 case when k%31=5 and t<'2025-07-01' then 9 else (array[2,3,2,4,3,1,6,2,5,3,8,2,7,4,3,2,6])[1+k%17] end, case when k%29=3 then null else (array[1,2,3,4,1,3,2])[1+k%7] end, t, s,
 case when s='cancelled' and k%4>0 then (array['Illness','Work','Holiday'])[k%4] end, greatest(t::date-(2+k%19), date '2024-11-04')
from (
 select *, (array[1,2,1,3,case when t<'2025-10-01' then 4 else 6 end,2,1,5,3,2,1,5,2])[1+(k/3)%13] th,
  greatest(1, n-(case when k%5=0 then k*7%n else slot*10+(w*3+w/11)%10 end)) p,
  case when t>='2026-11-18 10:00' then case when k%11=4 then 'cancelled' else 'scheduled' end when k%10=3 then 'cancelled' when k%16=9 then 'no_show' else 'completed' end s
 from (select d+time '08:00'+interval '1 hour'*slot+case when slot%3=1 then interval '30 minutes' else interval '0' end t, w, slot, (w*w*13+w*71+slot*slot*389+slot*53)%4001 k,
   (select count(*)::int from patients where registered_on<=d) n
  from (select w, date '2024-11-18'+w/5*7+w%5 d from generate_series(0,544) w) days
  cross join lateral generate_series(0, 2+(w*w*3+w)%4+(array[2,1,2,1,0,1,0,-1,1,2,2,-1])[extract(month from d)::int]-greatest(0,(w-522)/7)) slot
  where to_char(d,'MM-DD') not in ('12-25','12-26','01-01','05-01')) a) b;

insert into invoices
select n, 'INV-'||(20000+n), appointment_id, patient_id, insurer_id, d, d+30, amount,
 case when n%67=12 then 'void' when paid is null or paid>'2026-11-18' then 'open' else 'paid' end, case when n%67<>12 and paid<='2026-11-18' then paid end
from (select *, case when n%211=40 then null when insurer_id is null then d+n*5%14 else d+(array[17,22,26,19,24])[insurer_id]+n*7%12 end paid
 from (select (row_number() over (order by start_time))::int n, appointment_id, a.patient_id, case when appointment_id%6<>1 then p.insurer_id end insurer_id, start_time::date d,
  case when appointment_id%14=3 then round(price*0.9,2) else price end amount
  from appointments a join treatments using (treatment_id) join patients p on p.patient_id=a.patient_id where status='completed') x) y;
