-- Driving school
create type "Transmission" as enum ('MANUAL','AUTOMATIC');
create type "StudentStatus" as enum ('ACTIVE','PASSED','DROPPED_OUT');
create type "LessonStatus" as enum ('SCHEDULED','COMPLETED','CANCELLED','NO_SHOW');
create table "Instructor" ("id" serial primary key, "firstName" text not null, "lastName" text not null, "phone" text, "licenceExpiresOn" date not null, "hiredOn" date not null, "leftOn" date);
create table "Car" ("id" serial primary key, "plate" text not null unique, "make" text not null, "model" text not null, "transmission" "Transmission" not null, "purchasedOn" date not null, "soldOn" date, "insuranceExpiresOn" date, "nextServiceOn" date);
create table "Course" ("id" serial primary key, "name" text not null, "includedHours" int not null, "price" numeric(8,2) not null);
create table "Student" ("id" serial primary key, "firstName" text not null, "lastName" text not null, "email" text, "phone" text, "dateOfBirth" date not null, "town" text not null, "courseId" int not null references "Course"("id"), "instructorId" int references "Instructor"("id"), "referralSource" text, "status" "StudentStatus" not null default 'ACTIVE', "registeredAt" timestamp not null);
create table "Lesson" ("id" serial primary key, "studentId" int not null references "Student"("id"), "instructorId" int not null references "Instructor"("id"), "carId" int not null references "Car"("id"), "startsAt" timestamp not null, "durationMinutes" int not null, "price" numeric(8,2) not null, "status" "LessonStatus" not null);
create table "Exam" ("id" serial primary key, "studentId" int not null references "Student"("id"), "type" text not null check ("type" in ('THEORY','PRACTICAL')), "examDate" date not null, "centre" text not null, "attempt" int not null, "passed" boolean, "faults" int);
create table "Payment" ("id" serial primary key, "studentId" int not null references "Student"("id"), "amount" numeric(8,2) not null, "method" text not null, "paidAt" timestamp not null, "refundedAt" timestamp);
create table "CarExpense" ("id" serial primary key, "carId" int not null references "Car"("id"), "category" text not null, "amount" numeric(8,2) not null, "spentOn" date not null, "note" text);

insert into "Instructor" ("firstName","lastName","phone","licenceExpiresOn","hiredOn","leftOn") values
('Claire','Dubois','0555 201 114','2027-09-30','2016-03-01',null),('Martin','Keller','0555 201 127','2026-07-15','2012-08-20',null),('Yusuf','Demir','0555 201 139','2028-02-28','2019-05-06',null),
('Hannah','Price','0555 201 145','2026-11-03','2021-01-11',null),('Tariq','Nasser','0555 201 158','2029-04-19','2023-02-13',null),('Elena','Rossi','0555 201 163','2030-06-30','2025-06-02',null),('Peter','Lang',null,'2026-01-31','2009-10-05','2025-08-31');
insert into "Car" ("plate","make","model","transmission","purchasedOn","soldOn","insuranceExpiresOn","nextServiceOn") values
('DS-204','Toyota','Yaris','MANUAL','2021-04-12',null,'2026-09-30','2026-06-10'),('DS-311','Volkswagen','Golf','MANUAL','2019-09-02',null,'2026-05-31','2026-05-06'),('DS-318','Volkswagen','Polo','MANUAL','2022-02-21',null,'2027-01-31','2026-08-19'),
('DS-427','Toyota','Corolla','AUTOMATIC','2023-03-15',null,'2026-07-14','2026-05-22'),('DS-452','Renault','Clio','MANUAL','2023-10-09',null,'2026-10-08','2026-11-02'),('DS-509','Kia','Picanto','AUTOMATIC','2025-05-19',null,'2026-06-18','2026-07-27'),
('DS-118','Opel','Corsa','MANUAL','2016-06-30','2025-09-12',null,null),('DS-133','Honda','Jazz','AUTOMATIC','2017-11-06','2025-05-23',null,null);
insert into "Course" ("name","includedHours","price") values ('Basic',10,560),('Standard',20,1080),('Intensive',30,1590),('Refresher',5,295),('Automatic only',18,1040);

insert into "Student" ("firstName","lastName","email","phone","dateOfBirth","town","courseId","instructorId","referralSource","registeredAt")
select f,l,case when g%14=9 then null else lower(f)||'.'||lower(l)||'@mail.example' end,case when g%19=4 then null else '0556 '||(100000+g*4391) end,
 d::date-6400-(g*g*37)%2600-case when g%9=2 then 5200 else 0 end,(array['Westbrook','Westbrook','Hillside','Port Elm','Westbrook','Hillside','Fenwick','Port Elm','Oakham','Westbrook','Hillside'])[1+(g*5)%11],
 (array[2,2,1,3,2,5,1,2,4,3,2,1,5])[1+(g*4)%13],case when i=7 and d>='2025-06-01' then 6 else i end,
 (array['Friend','Google','Friend','Instagram','Google',null,'Friend','School','Google','Friend','Leaflet','Instagram','Friend'])[1+(g*7)%13],d
from (select g,(array['Amal','Ben','Chloe','Daniel','Emma','Faris','Grace','Hassan','Isla','Jack','Karim','Lina','Mia','Noah','Olivia','Paul','Rania'])[1+g%17] f,
 (array['Abbott','Barnes','Chowdhury','Dawson','Ellis','Farouk','Graham','Haddad','Ivanov','Jennings','Khalil','Lowe','Murphy','Novak','Osman','Parker','Quinn','Reid','Saleh'])[1+g%19] l,
 (array[1,2,3,4,1,5,7,1,2,3,4,1,5,2])[1+g%14] i, timestamp '2024-04-22 09:10'+(g*738/172)*interval '1 day'+(g*g%11)*interval '-1 day'*(case when g>3 then 1 else 0 end)+(g*47%480)*interval '1 minute' d from generate_series(1,172) g) x;

insert into "Lesson" ("studentId","instructorId","carId","startsAt","durationMinutes","price","status")
select s,i,case i when 1 then 1 when 2 then 2 when 3 then 3 when 4 then case when d<'2025-05-20' then 8 else 6 end when 5 then 4 when 6 then 5 else 7 end,st,du,round(du*(case when d<'2025-01-01' then 0.80 else 0.85 end),2),
 (case when (s*5+n*7)%17=3 then 'CANCELLED' when st>='2026-04-29 10:00' then 'SCHEDULED' when (s*3+n*11)%37=5 then 'NO_SHOW' else 'COMPLETED' end)::"LessonStatus"
from (select *,d+(array['08:00','14:00','10:00','16:00','12:00','18:00'])[1+(slot::int+i*2+(d-date '2024-01-01')*5)%6]::time st from
 (select *,row_number() over (partition by i,d order by s,n) slot from
 (select s,n,du,case when extract(dow from d)=0 then d+1 else d end d,case when i0=7 and d>='2025-08-30' then 6 else i0 end i from
 (select s."id" s,n,s."instructorId" i0,s."registeredAt"::date+2+n*(5+s."id"%4) d,(array[60,90,60,120,90,60,90])[1+(s."id"*3+n)%7] du
  from "Student" s cross join lateral generate_series(1,case when s."id"%13=6 then 4 else 9+(s."id"*7)%17 end) n) a) b) c) e
where d<='2026-05-16' order by d,st,i;

-- Theory, then up to three attempts at the driving test
with q as (select s."id" s,(s."id"*s."id"+s."id"*3)%11 not in (4,7,10) p1,s."id"%3<>0 p2,(array['Northgate','Riverside','Northgate','Airport Road','Riverside'])[1+s."id"%5] c,
 s."registeredAt"::date+greatest(75,8+(9+(s."id"*7)%17)*(5+s."id"%4)) d from "Student" s where s."id"%13<>6)
insert into "Exam" ("studentId","type","examDate","centre","attempt","passed","faults")
select s,t,d,c,a,case when d<'2026-04-29' then p end,case when d<'2026-04-29' and t='PRACTICAL' then case when p then s%9 else 10+(s*a)%8 end end
from (select s,t,a,p,c,case when extract(dow from d) in (0,6) then d+2 else d end d,pd from
 (select s."id" s,'THEORY' t,1 a,s."id"%5<>2 p,'Town Hall' c,s."registeredAt"::date+28+s."id"%25 d,null::date pd from "Student" s where s."id"%13<>6
  union all select s."id",'THEORY',2,true,'Town Hall',s."registeredAt"::date+49+s."id"%25,s."registeredAt"::date+30+s."id"%25 from "Student" s where s."id"%13<>6 and s."id"%5=2
  union all select s,'PRACTICAL',1,p1,c,d,null from q
  union all select s,'PRACTICAL',2,p2,c,d+31,d+2 from q where not p1
  union all select s,'PRACTICAL',3,true,c,d+66,d+33 from q where not p1 and not p2) u) v
where d<='2026-05-29' and (pd is null or pd<'2026-04-29') order by d,s;
update "Student" s set "status"='PASSED' where exists (select 1 from "Exam" e where e."studentId"=s."id" and e."type"='PRACTICAL' and e."passed");
update "Student" set "status"='DROPPED_OUT' where "id"%13=6 and "registeredAt"<'2026-03-15';
update "Student" set "instructorId"=6 where "instructorId"=7 and "status"='ACTIVE';

-- A fee on the first day, then four lessons at a time
insert into "Payment" ("studentId","amount","method","paidAt","refundedAt")
select s,a,m,t,case when (s*7+k)%61=20 and t<'2026-04-10' then t+interval '9 days' end from
(select "id" s,0 k,case when "registeredAt"<'2025-01-01' then 75.00 else 85.00 end a,(array['CARD','CASH','CARD'])[1+"id"%3] m,"registeredAt"+interval '6 minutes' t from "Student"
 union all select "studentId",k::int,sum("price"),(array['CARD','TRANSFER','CASH','CARD','TRANSFER','CARD','CASH'])[1+("studentId"*3+k::int)%7],min("startsAt")-interval '7 minutes'-"studentId"%40*interval '1 second'
 from (select *,(row_number() over (partition by "studentId" order by "startsAt")+3)/4 k from "Lesson" where "status"<>'CANCELLED') l group by "studentId",k having not ("studentId"%12=7 and k>2)) x
where t<'2026-04-29 10:00' order by t;

insert into "CarExpense" ("carId","category","amount","spentOn","note")
select c."id",k,round(case k when 'FUEL' then 38+(g*g*13)%3100/100.0 when 'REPAIR' then 90+(g*g*17)%41000/100.0+c."id"%3*35 when 'SERVICE' then 165+(g*31)%9000/100.0 when 'TYRES' then 240+(g*7)%130 else 21+g%9 end,2),d,
 case when k='REPAIR' then (array['Clutch','Brakes','Mirror','Bumper','Battery','Exhaust'])[1+g%6] end
from (select g,date '2024-05-02'+g*727/640 d,(array['FUEL','FUEL','WASH','FUEL','FUEL','REPAIR','FUEL','FUEL','FUEL','WASH','FUEL','SERVICE','FUEL','FUEL','FUEL','FUEL','FUEL','REPAIR','FUEL','TYRES','FUEL','FUEL','FUEL'])[1+g%23] k,(array[1,2,3,4,5,7,8,2,1,6,3,2,4])[1+(g*5)%13] ci from generate_series(1,640) g) x
join "Car" c on c."id"=x.ci where d>="purchasedOn" and ("soldOn" is null or d<="soldOn") order by d,g;
