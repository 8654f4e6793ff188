-- physiotherapy practice, tables as its web application made them
create function pg_temp.h(n bigint, k int, m int) returns int language sql immutable as $$ select ('x'||substr(md5(n||':'||k),1,7))::bit(28)::int % m $$;
create type "AppointmentStatus" as enum ('SCHEDULED','COMPLETED','CANCELLED','NO_SHOW');
create type "InvoiceStatus" as enum ('OPEN','PAID','VOID');
create type "AbsenceKind" as enum ('HOLIDAY','SICK','TRAINING');
create table "Insurer" ("id" serial primary key, "name" text not null, "phone" text);
create table "Doctor" ("id" serial primary key, "name" text not null, "specialty" text not null, "city" text not null, "phone" text);
create table "Therapist" ("id" serial primary key, "name" text not null, "email" text not null, "phone" text, "weeklyHours" int not null, "startedAt" date not null, "leftAt" date);
create table "Treatment" ("id" serial primary key, "name" text not null, "durationMinutes" int not null, "price" numeric(8,2) not null);
create table "Room" ("id" serial primary key, "name" text not null, "floor" int not null);
create table "Patient" ("id" serial primary key, "firstName" text not null, "lastName" text not null, "dateOfBirth" date not null, "gender" text, "phone" text, "email" text, "city" text not null, "insurerId" int references "Insurer", "createdAt" timestamp(3) not null, "archivedAt" timestamp(3));
create table "Prescription" ("id" serial primary key, "patientId" int not null references "Patient", "doctorId" int references "Doctor", "treatmentId" int not null references "Treatment", "diagnosis" text not null, "sessions" int not null, "issuedAt" date not null);
create table "Invoice" ("id" serial primary key, "number" text not null unique, "patientId" int not null references "Patient", "issuedAt" date not null, "dueAt" date not null, "total" numeric(10,2) not null, "status" "InvoiceStatus" not null, "paidAt" date);
create table "Appointment" ("id" serial primary key, "patientId" int not null references "Patient", "therapistId" int not null references "Therapist", "treatmentId" int not null references "Treatment", "prescriptionId" int references "Prescription", "roomId" int references "Room", "invoiceId" int references "Invoice", "startsAt" timestamp(3) not null, "endsAt" timestamp(3) not null, "status" "AppointmentStatus" not null default 'SCHEDULED', "price" numeric(8,2) not null);
create table "Absence" ("id" serial primary key, "therapistId" int not null references "Therapist", "kind" "AbsenceKind" not null, "startDate" date not null, "endDate" date not null);
create table "WaitingListEntry" ("id" serial primary key, "patientId" int not null references "Patient", "treatmentId" int not null references "Treatment", "addedAt" timestamp(3) not null, "preferredTime" text, "resolvedAt" timestamp(3));

insert into "Insurer" ("name","phone") values ('Medisure','0800 555 010'),('Alpina Health','0800 555 022'),('Unity Care','0800 555 035'),('Civic Mutual','0800 555 041');
insert into "Doctor" ("name","specialty","city","phone") values ('Dr. Adler','Orthopaedics','Lindau','08382 555 11'),('Dr. Benhaddou','General practice','Lindau','08382 555 23'),('Dr. Castellani','General practice','Wasserburg','08382 555 31'),('Dr. Drexler','Neurology','Ravens','0751 555 47'),('Dr. Engström','Sports medicine','Lindau','08382 555 58'),('Dr. Farahani','Orthopaedics','Ravens',null),('Dr. Gruber','General practice','Nonnen',null);
insert into "Therapist" ("name","email","phone","weeklyHours","startedAt","leftAt") values ('Hannah Brandl','hannah@praxis.example','0170 5550 201',36,'2014-03-01',null),('Lukas Meinert','lukas@praxis.example','0170 5550 202',40,'2018-09-01',null),('Samira Toumi','samira@praxis.example','0170 5550 203',30,'2020-02-01',null),
('Pavel Horak','pavel@praxis.example','0170 5550 204',40,'2021-07-15',null),('Ines Falk','ines@praxis.example',null,20,'2019-04-01','2026-03-31'),('Jonas Wieland','jonas@praxis.example','0170 5550 206',32,'2026-04-01',null);
insert into "Treatment" ("name","durationMinutes","price") values ('Physiotherapy',30,34),('Manual therapy',30,41.5),('Lymphatic drainage',45,52),('Massage',20,26),('Neurological therapy',45,58.5),('Sports rehab',45,64);
insert into "Room" ("name","floor") values ('Room 1',0),('Room 2',0),('Room 3',0),('Room 4',1),('Gym',1);
insert into "Absence" ("therapistId","kind","startDate","endDate") values (1,'HOLIDAY','2025-08-04','2025-08-22'),(2,'HOLIDAY','2025-09-08','2025-09-19'),(3,'SICK','2025-10-13','2025-10-17'),(4,'SICK','2025-11-24','2025-11-28'),(5,'SICK','2026-01-19','2026-01-30'),(2,'SICK','2026-02-09','2026-02-12'),(3,'HOLIDAY','2026-03-30','2026-04-10'),
(4,'TRAINING','2026-04-23','2026-04-24'),(1,'HOLIDAY','2026-05-25','2026-06-05'),(4,'HOLIDAY','2026-07-06','2026-07-24'),(3,'SICK','2026-07-28','2026-07-29'),(2,'HOLIDAY','2026-08-10','2026-08-28'),(6,'SICK','2026-09-14','2026-09-16'),(3,'HOLIDAY','2026-09-21','2026-10-02'),(4,'SICK','2026-10-12','2026-10-16'),(6,'HOLIDAY','2026-10-26','2026-11-06'),(1,'TRAINING','2026-11-12','2026-11-13');
-- A patient keeps weekday and hour for the six weeks of a prescription.
create temp table b as
select *,row_number() over (order by first,t,slot)::int id from (select t,slot,t*100000+w*10000+slot*100+k+5 n,date '2025-06-30'+w-1+7*(k*6+(t*2+w*3+slot)%6) as first from generate_series(1,6) t,generate_series(1,5) w,generate_series(0,8) slot,generate_series(-1,11) k) x
where pg_temp.h(n,1,100)<(array[52,61,46,57,36,50])[t] and first<='2026-10-21' and not (t=5 and first>'2026-02-20') and not (t=6 and first<'2026-04-01');
create temp table c as
select *,case when fresh then count(*) filter (where fresh) over (order by id)::int else 1+pg_temp.h(n,3,greatest(1,count(*) filter (where fresh) over (order by id)::int)) end patient from (select *,id=1 or pg_temp.h(n,2,100)<(case when first<'2025-08-11' then 92 else 41 end) fresh from b) x;
insert into "Patient" ("firstName","lastName","dateOfBirth","gender","phone","email","city","insurerId","createdAt")
select case when m then (array['Adam','Bruno','Conrad','David','Emil','Farid','Georg','Henrik','Ilyas','Josef','Klaus','Leon','Matteo','Nils'])[1+pg_temp.h(patient,11,14)] else (array['Agnes','Beate','Carmen','Doris','Elif','Frieda','Greta','Helga','Iris','Jasmin','Katrin','Leila','Monika','Nina','Renate','Sabine'])[1+pg_temp.h(patient,11,16)] end,
 (array['Amann','Bachmeier','Cramer','Dorfner','Eberle','Fink','Gassner','Hofer','Imhof','Jäger','Kessler','Lang','Moser','Nagel','Özdemir','Pichler','Rauch','Seidl','Thaler','Ulrich','Vogt','Wagner','Zoller','Haddad','Rossi','Nowak','Steiner'])[1+pg_temp.h(patient,12,27)],
 date '1938-02-11'+pg_temp.h(patient,13,14000)+pg_temp.h(patient,14,12500),case when pg_temp.h(patient,15,30)=0 then null when m then 'male' else 'female' end,case when pg_temp.h(patient,16,15)>0 then '0151 5'||lpad((patient*7919%1000000)::text,6,'0') end,case when pg_temp.h(patient,17,5)>1 then 'p'||patient||'@mail.example' end,
 (array['Lindau','Lindau','Lindau','Lindau','Wasserburg','Wasserburg','Nonnen','Ravens'])[1+pg_temp.h(patient,18,8)],(array[1,1,1,1,2,2,2,3,3,4,null])[1+pg_temp.h(patient,19,11)],
 case when first<'2025-08-11' then date '2016-01-11'+pg_temp.h(patient,20,3400) else least(first-1-pg_temp.h(patient,21,9),date '2026-10-13') end+time '08:10'+pg_temp.h(patient,22,560)*interval '1 minute'
from (select *,pg_temp.h(patient,10,100)<43 m from c where fresh) x order by patient;
insert into "Prescription" ("patientId","doctorId","treatmentId","diagnosis","sessions","issuedAt")
select patient,case when pg_temp.h(n,31,14)=0 then null else (array[1,1,1,1,2,2,2,3,3,4,5,5,6,7])[1+pg_temp.h(n,32,14)] end,(array[1,1,1,1,2,2,2,3,4,4,5,6])[1+pg_temp.h(n,33,12)],(array['Lower back pain','Lower back pain','Lower back pain','Neck pain','Neck pain','Knee surgery','Knee surgery','Frozen shoulder','Hip replacement','Ankle sprain','Stroke','Herniated disc'])[1+pg_temp.h(n,34,12)],6,least(first-2-pg_temp.h(n,35,12),date '2026-10-13') from c order by id;
insert into "Appointment" ("patientId","therapistId","treatmentId","prescriptionId","roomId","startsAt","endsAt","status","price")
select p."patientId",t,p."treatmentId",p."id",case when p."treatmentId"=6 then 5 when t=6 then 4 else least(t,4) end,at,at+r."durationMinutes"*interval '1 minute',
 (case when at<'2026-10-14 09:45' then case when x<85 then 'COMPLETED' when x<95 then 'CANCELLED' else 'NO_SHOW' end when x<97 then 'SCHEDULED' else 'CANCELLED' end)::"AppointmentStatus",case when at<'2026-01-01' then round(r."price"*0.96,1) else r."price" end
from (select *,first+7*i+time '08:00'+slot*interval '1 hour'+(case when slot>4 then interval '30 minutes' else interval '0' end) as at,pg_temp.h(n,50+i,100) x from c,generate_series(0,5) i) c join "Prescription" p on p."id"=c.id join "Treatment" r on r."id"=p."treatmentId"
where at>='2025-07-01' and to_char(at,'MMDD') not between '1224' and '1231' and to_char(at,'MMDD') not in ('0101','0106','0501','1003') and not exists (select from "Absence" a where a."therapistId"=t and at::date between a."startDate" and a."endDate") order by at,t;
create temp table i as
select row_number() over (order by m,"patientId")::int id,* from (select date_trunc('month',"startsAt")::date m,"patientId",sum("price") total from "Appointment" where "status"='COMPLETED' and "startsAt"<'2026-10-01' group by 1,2) x;
insert into "Invoice" ("number","patientId","issuedAt","dueAt","total","status","paidAt")
select to_char(d,'YYYY')||'-'||lpad(id::text,5,'0'),"patientId",d,d+30,total,(case when pg_temp.h(id,61,90)=0 then 'VOID' when p is null then 'OPEN' else 'PAID' end)::"InvoiceStatus",case when pg_temp.h(id,61,90)>0 then p end
from (select *,case when d+w<'2026-10-14' and pg_temp.h(id,62,48)>0 then d+w end p from (select *,(m+interval '1 month')::date+1 d,4+pg_temp.h(id,63,case when pg_temp.h(id,64,6)=0 then 65 else 26 end) w from i) y) z order by id;
update "Appointment" a set "invoiceId"=i.id from i where i."patientId"=a."patientId" and i.m=date_trunc('month',a."startsAt")::date and a."status"='COMPLETED';
update "Patient" p set "archivedAt"=timestamp '2026-06-30 17:20' where not exists (select from "Appointment" a where a."patientId"=p."id" and "startsAt">='2025-12-01') and pg_temp.h("id",71,10)<6;
insert into "WaitingListEntry" ("patientId","treatmentId","addedAt","preferredTime","resolvedAt")
select p,(array[1,2,1,3,2,5,1,2,3])[1+pg_temp.h(g,82,9)],a,(array['morning','afternoon',null,'evening','morning'])[1+pg_temp.h(g,83,5)],case when a+w<'2026-10-14 09:00' and (g<110 or pg_temp.h(g,84,3)>0) then a+w end
from (select g,(select "id" from "Patient" where "createdAt"<a and "archivedAt" is null order by pg_temp.h("id"*1000+g,81,1000000) limit 1) p,a,(3+pg_temp.h(g,85,30))*interval '1 day'+pg_temp.h(g,86,300)*interval '1 minute' w
 from (select g,timestamp '2025-07-02 09:12'+(g*467/150)*interval '1 day'+pg_temp.h(g,87,420)*interval '1 minute' a from generate_series(1,150) g) y where extract(isodow from a)<6) x order by a;
drop table b,c,i;
drop function pg_temp.h(bigint,int,int);
