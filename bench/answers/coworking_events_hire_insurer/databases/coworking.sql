-- Coworking space
create table "Plan" (id serial primary key, name text not null unique, "monthlyPrice" numeric(8,2) not null, "includedRoomHours" int not null, "isPublic" boolean not null default true);
create table "Member" (id serial primary key, "fullName" text not null unique, email text not null, company text, profession text, "planId" int not null references "Plan"(id), "joinedAt" date not null, "leftAt" date);
create table "Desk" (id serial primary key, code text not null unique, floor int not null, type text not null, "hasMonitor" boolean not null, "memberId" int references "Member"(id));
create table "MeetingRoom" (id serial primary key, name text not null unique, floor int not null, capacity int not null, "hourlyRate" numeric(6,2) not null, "hasProjector" boolean not null);
create table "RoomBooking" (id serial primary key, "roomId" int not null references "MeetingRoom"(id), "memberId" int not null references "Member"(id), "startsAt" timestamp not null, "endsAt" timestamp not null, attendees int, price numeric(8,2) not null, "cancelledAt" timestamp, "createdAt" timestamp not null);
create table "Invoice" (id serial primary key, number text not null unique, "memberId" int not null references "Member"(id), "issuedAt" date not null, "dueAt" date not null, amount numeric(10,2) not null, status text not null, "paidAt" date);
create table "CheckIn" (id serial primary key, "memberId" int not null references "Member"(id), "deskId" int references "Desk"(id), "checkedInAt" timestamp not null, "checkedOutAt" timestamp);
create function h(g bigint, k bigint) returns int language sql immutable as $$ select ((g*7919+g*g*k*31+k*104729+(g%97)*(g%89)*k*17)%100003%9973)::int $$;
insert into "Plan" (name,"monthlyPrice","includedRoomHours","isPublic") values ('Day Pass 5',75,0,true),('Hot Desk',165,2,true),('Dedicated Desk',285,5,true),('Private Office',740,12,true),('Virtual Office',39,0,true),('Founders',120,4,false);
insert into "Member" ("fullName",email,company,profession,"planId","joinedAt","leftAt")
select f||' '||l,lower(f)||'.'||lower(l)||'@work.example',case when h(g,3)%5<3 then (array['Northlight Studio','Bramble Apps','Cobalt Legal','Finch & Daughters','Greyline Architects','Juniper Health','Mapwise','Oddbox Films','Saltmarsh Data','Tandem Travel'])[1+h(g,5)%10] end,
 (array['designer','developer','developer','lawyer','architect','translator','marketer','consultant','developer','writer'])[1+h(g,7)%10],
 (array[2,2,3,1,2,5,3,4,2,1,3,2,5,6])[1+h(g,11)%14], j, case when h(g,13)%10<3 and j+120+h(g,17)%420<'2026-04-15' then j+120+h(g,17)%420 end
from (select g,(array['Anna','Bilal','Chloe','Diego','Esther','Felix','Gita','Henrik','Ivy','Jamal','Katya','Liam','Mona'])[1+g%13] f,(array['Abbott','Bergman','Castellan','Dufour','Eriksen','Farouk','Gallagher','Hoffman','Iqbal','Jansen','Kowalski'])[1+g%11] l, date '2023-10-02'+g*63/10+h(g,19)%6 j from generate_series(1,143) g) x;
insert into "Desk" (code,floor,type,"hasMonitor") select chr(64+f)||'-'||lpad(n::text,2,'0'),f,case when f=1 or n<=4 and f=2 then 'hot' else 'dedicated' end,h(f*20+n,23)%3>0 from generate_series(1,3) f, generate_series(1,18) n where n<=22-f*4+(f=3)::int*2 order by f,n;
update "Desk" d set "memberId"=m.id from (select id,row_number() over (order by id) r from "Member" where "planId"=3 and "leftAt" is null) m,(select id,row_number() over (order by id) r from "Desk" where type='dedicated' and id%6<>2) x where x.r=m.r and d.id=x.id;
insert into "MeetingRoom" (name,floor,capacity,"hourlyRate","hasProjector") values ('Heron',1,4,14,false),('Kingfisher',1,8,24,true),('Magpie',2,6,19,true),('Osprey',2,14,42,true),('Wren',3,2,9,false),('Albatross',3,30,85,true);
insert into "RoomBooking" ("roomId","memberId","startsAt","endsAt",attendees,price,"cancelledAt","createdAt")
select r.id,m.id,s,s+d*interval '30 minutes',case when h(g,29)%9>0 then greatest(1,r.capacity-h(g,31)%r.capacity) end,r."hourlyRate"*d/2,case when h(g,37)%13=2 then least(s-interval '20 hours',timestamp '2026-03-24 16:10') end,least(s-(1+h(g,41)%12)*interval '1 day 1 hour',timestamp '2026-03-24 15:12')
from (select g,(timestamp '2024-03-25'+g*interval '9 hours 10 minutes')::date+time '08:00'+(h(g,43)%18)*interval '30 minutes' s,2+h(g,47)%5 d,(array[2,1,3,2,4,5,2,3,1,2,6,4,3])[1+h(g,53)%13] ri,1+h(g,59)%143*(h(g,61)%100)/100 mi from generate_series(1,1960) g) x
join "MeetingRoom" r on r.id=ri join "Member" m on m.id=mi where m."joinedAt"<s and (m."leftAt" is null or m."leftAt">s) and extract(isodow from s)<6 order by s;
insert into "Invoice" (number,"memberId","issuedAt","dueAt",amount,status,"paidAt")
select 'INV-'||to_char(d,'YYMM')||'-'||lpad(row_number() over (partition by d order by m.id)::text,3,'0'),m.id,d::date,d::date+30,p."monthlyPrice"+case when h(k,67)%4>0 then 3+h(k,71)%70+h(k,72)%10*0.1 else 0 end,
 case when h(k,73)%61=7 then 'void' when d<'2026-03-01' and not (d>='2025-10-01' and h(k,79)%27=5) then 'paid' when d<'2026-03-01' then 'overdue' when h(k,83)%3>0 then 'paid' else 'sent' end,null
from (select m.*,d,m.id*40+extract(year from d)::int*12%37+extract(month from d)::int k from "Member" m, generate_series(timestamp '2024-04-01','2026-03-01','1 month') d where m."joinedAt"<=d and (m."leftAt" is null or m."leftAt">d)) m join "Plan" p on p.id=m."planId" order by d,m.id;
update "Invoice" set "paidAt"=least("issuedAt"+2+h(id,89)%26,date '2026-03-24') where status='paid';
insert into "CheckIn" ("memberId","deskId","checkedInAt","checkedOutAt")
select m.id,case when m."planId"=3 then (select d.id from "Desk" d where d."memberId"=m.id) else 1+h(g,97)%18 end,s,case when s>='2026-03-25' and h(g,101)%4>0 then null when s>='2026-03-25' then timestamp '2026-03-25 09:50' else s+(100+h(g,103)%430)*interval '1 minute' end
from (select g,(timestamp '2024-03-26'+g*interval '2 hours 55 minutes')::date+time '07:45'+(h(g,107)%(case when g>5990 then 100 else 260 end))*interval '1 minute' s,1+h(g,109)%143 mi from generate_series(1,6005) g) x join "Member" m on m.id=mi
where m."joinedAt"<=s and (m."leftAt" is null or m."leftAt">s) and m."planId"<>5 and extract(isodow from s)<6 and s<'2026-03-25 10:00' order by s;
drop function h;
