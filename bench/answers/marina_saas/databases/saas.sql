-- Rotaplan, shift planning for small businesses: production schema
create function pg_temp.r(n int, k int, m int) returns int language sql immutable as $$ select ('x'||substr(md5(n||'/'||k),1,7))::bit(28)::int % m $$;
create type "AccountStatus" as enum ('TRIAL','ACTIVE','CANCELED','EXPIRED');
create type "TicketStatus" as enum ('OPEN','PENDING','SOLVED');
create table "Employee" (id serial primary key, name text not null, email text not null unique, department text not null, "hiredAt" date not null, "leftAt" date);
create table "Plan" (id serial primary key, name text not null unique, "pricePerSeat" numeric(8,2) not null, "isPublic" boolean not null default true);
create table "Account" (id serial primary key, name text not null, country text not null, industry text not null, "signupSource" text, status "AccountStatus" not null, "createdAt" timestamp not null, "trialEndsAt" date not null, "accountManagerId" int references "Employee"(id));
create table "User" (id serial primary key, "accountId" int not null references "Account"(id), name text not null, email text not null, role text not null, "createdAt" timestamp not null, "lastLoginAt" timestamp, "deactivatedAt" timestamp);
create table "Subscription" (id serial primary key, "accountId" int not null unique references "Account"(id), "planId" int not null references "Plan"(id), seats int not null, "billingInterval" text not null, mrr numeric(10,2) not null, "startedAt" date not null, "canceledAt" date, "cancelReason" text);
create table "Invoice" (id serial primary key, number text not null unique, "accountId" int not null references "Account"(id), "issuedAt" date not null, "dueAt" date not null, seats int not null, "netAmount" numeric(10,2) not null, "vatAmount" numeric(10,2) not null, "totalAmount" numeric(10,2) not null, status text not null, "paidAt" date);
create table "Ticket" (id serial primary key, "accountId" int not null references "Account"(id), "userId" int references "User"(id), "assigneeId" int references "Employee"(id), subject text not null, category text not null, priority text not null, status "TicketStatus" not null, "createdAt" timestamp not null, "firstReplyAt" timestamp, "solvedAt" timestamp, rating int);
create table "MonthlyUsage" ("accountId" int not null references "Account"(id), month date not null, "activeUsers" int not null, "shiftsPlanned" int not null, "smsSent" int not null, "apiCalls" int not null, primary key ("accountId", month));
create table "FeatureRequest" (id serial primary key, title text not null, votes int not null, status text not null, "createdAt" date not null);

insert into "Employee" (name,email,department,"hiredAt","leftAt") values
('Hugo Smit','hugo@rotaplan.example','Management','2023-06-01',null),('Sanne de Wit','sanne@rotaplan.example','Support','2023-11-01',null),('Omar Haddad','omar@rotaplan.example','Support','2024-01-15',null),
('Priya Nair','priya@rotaplan.example','Support','2024-06-03',null),('Lucas Meijer','lucas@rotaplan.example','Support','2024-01-08','2025-08-31'),('Tess Jansen','tess@rotaplan.example','Support','2025-09-01',null),
('Joris Bakker','joris@rotaplan.example','Sales','2023-09-01',null),('Elif Kaya','elif@rotaplan.example','Sales','2024-03-11',null),('Mark Oneill','mark@rotaplan.example','Sales','2025-02-03',null),
('Ingrid Vos','ingrid@rotaplan.example','Finance','2024-02-01',null),('Daan Visser','daan@rotaplan.example','Engineering','2023-06-01',null),('Mila Petrova','mila@rotaplan.example','Engineering','2024-09-02',null),('Ben Okafor','ben@rotaplan.example','Engineering','2025-05-12',null);
insert into "Plan" (name,"pricePerSeat","isPublic") values ('Starter',4,true),('Team',6.5,true),('Business',9,true),('Enterprise',12,true),('Basic 2023',3,false);

create temp table a as
select g, d+time '07:10'+pg_temp.r(g,1,820)*interval '1 minute'+pg_temp.r(g,2,60)*interval '1 second' ts, k, c, s, conv, case when conv then pl end pl,
  case when pg_temp.r(g,9,100)<27 and s+38+pg_temp.r(g,10,430)<='2026-06-16' then s+38+pg_temp.r(g,10,430) end x
from (select g, d, 1+g%19 k, (array['Netherlands','Netherlands','Germany','Netherlands','Belgium','United Kingdom','Netherlands','Germany','Belgium','France','Netherlands','Ireland','Germany','United Arab Emirates'])[1+pg_temp.r(g,3,14)] c,
  d+7+pg_temp.r(g,4,8) s, pg_temp.r(g,5,100)<58 and d+7+pg_temp.r(g,4,8)<='2026-06-17' conv,
  case when g<45 and pg_temp.r(g,6,3)=0 then 5 else (array[1,2,2,1,3,2,1,2,3,1,2,4,1,2])[1+pg_temp.r(g,7,14)] end pl
  from (select g, date '2024-01-08'+floor(890*power(g/380.0,0.85))::int d from generate_series(1,380) g) y) z;

insert into "Account" (name,country,industry,"signupSource",status,"createdAt","trialEndsAt","accountManagerId")
select (array['Lumen','Noordzee','Vesta','Oakfield','Marlow','Solana','Tulp','Brugman','Caspian','Delta','Elmwood','Fjord','Ginkgo','Hollis','Iris','Juniper','Kestrel','Linden','Mosaic','Nimbus'])[1+g%20]||' '||
 (array['Bakery','Hotel','Clinic','Cafe','Logistics','Fashion','Home Care','Catering','Dental','Fitness','Security','Cleaning','Pharmacy','Bistro','Grill','Optics','Couriers','Spa','Garden Centre'])[k], c,
 (array['Hospitality','Hospitality','Healthcare','Hospitality','Logistics','Retail','Healthcare','Hospitality','Healthcare','Leisure','Services','Services','Retail','Hospitality','Hospitality','Retail','Logistics','Leisure','Retail'])[k],
 (array['google','referral','google','linkedin',null,'partner','google','referral','trade fair'])[1+pg_temp.r(g,8,9)],
 (case when x is not null then 'CANCELED' when conv then 'ACTIVE' when ts::date+14>='2026-06-17' then 'TRIAL' else 'EXPIRED' end)::"AccountStatus", ts, ts::date+14,
 case when pl in (3,4) or (pl=2 and pg_temp.r(g,11,2)=0) then case when ts<'2024-03-11' then 7 else (array[7,8,8,9,7,8])[1+pg_temp.r(g,12,6)] end end
from a order by g;

insert into "Subscription" ("accountId","planId",seats,"billingInterval",mrr,"startedAt","canceledAt","cancelReason")
select g, pl, seats, i, round(seats*p."pricePerSeat"*(case i when 'year' then 0.85 else 1 end),2), s, x,
 case when x is not null and pg_temp.r(g,16,8)>0 then (array['too expensive','too expensive','switched to competitor','business closed','missing features','too expensive','not using it','missing features','not using it','switched to competitor','too expensive'])[1+pg_temp.r(g,17,11)] end
from (select *, case pl when 1 then 2+pg_temp.r(g,13,8) when 2 then 6+pg_temp.r(g,13,20) when 3 then 15+pg_temp.r(g,13,36) when 4 then 42+pg_temp.r(g,13,70) else 3+pg_temp.r(g,13,9) end seats,
 case when pg_temp.r(g,14,10)<3 then 'year' else 'month' end i from a where conv) y join "Plan" p on p.id=pl order by s, g;

insert into "User" ("accountId",name,email,role,"createdAt","lastLoginAt","deactivatedAt")
select g, f||' '||l, lower(f)||'.'||lower(l)||u||'@'||lower(replace((select name from "Account" where id=g),' ',''))||'.example', case when u=1 then 'owner' when u%9=2 then 'manager' else 'employee' end, born,
 case when u>1 and pg_temp.r(g*200+u,23,100)<8 then null else greatest(born+interval '9 minutes', least(coalesce(x+time '16:00', case when not conv then ts+interval '13 days' end, timestamp '2026-06-17 09:40'), timestamp '2026-06-17 09:40')
  -(case when conv and x is null and pg_temp.r(g,24,100)<9 then 34+pg_temp.r(g,25,50) else 0 end)*interval '1 day'-pg_temp.r(g*200+u,26,150)*pg_temp.r(g*200+u,27,330)*interval '1 minute') end,
 case when u>2 and pg_temp.r(g*200+u,28,100)<7 and born<'2026-03-01' then born+interval '70 days' end
from (select a.*, u, (array['Anna','Bram','Chloe','Driss','Emma','Finn','Greta','Hassan','Isa','Jan','Kim','Leila','Max','Nina','Otto','Paula','Rik'])[1+pg_temp.r(g*200+u,20,17)] f,
  (array['Mulder','Schmidt','Peeters','Clarke','Bos','Aziz','Dubois','Wagner','Kelly','Willems','Hoekstra','Yildiz','Martens'])[1+pg_temp.r(g*200+u,21,13)] l,
  case when u=1 then ts when ts+interval '41 days'<'2026-06-17' then ts+pg_temp.r(g*200+u,22,40)*interval '1 day'+u*interval '7 minutes' else ts+u*interval '4 minutes' end born
 from a left join "Subscription" s on s."accountId"=g cross join lateral generate_series(1, case when conv then greatest(1,s.seats*(65+pg_temp.r(g,19,36))/100) else 1+pg_temp.r(g,19,4) end) u) y order by born, g, u;
update "User" set "deactivatedAt"=null where "deactivatedAt"<"lastLoginAt";

insert into "Invoice" (number,"accountId","issuedAt","dueAt",seats,"netAmount","vatAmount","totalAmount",status,"paidAt")
select 'INV-'||extract(year from d)||'-'||lpad((row_number() over (partition by extract(year from d) order by d,acc))::text,4,'0'), acc, d, d+14, n, net, vat, net+vat,
 case when q=0 then 'void' when q in (1,2) and p<='2026-06-10' then 'refunded' when lost or p>'2026-06-16' then 'open' else 'paid' end, case when q=0 or (lost and q>2) or p>'2026-06-16' then null else p end
from (select *, round(n*price*m,2) net, round(round(n*price*m,2)*(case when nl then 0.21 else 0 end),2) vat, d+(case when pg_temp.r(h,32,5)=0 then 12+pg_temp.r(h,33,25) else pg_temp.r(h,33,9) end) p, pg_temp.r(h,34,130) q, pg_temp.r(h,35,160)=0 and d>'2025-11-01' lost
 from (select s."accountId" acc, t::date d, s."accountId"*50+extract(month from t)::int+12*(extract(year from t)::int-2024) h, greatest(2, s.seats-((date '2026-06-17'-t::date)/30*pg_temp.r(s."accountId",31,3)/7)) n,
  case s."billingInterval" when 'year' then 12*0.85 else 1 end m, p."pricePerSeat" price, a.country='Netherlands' nl
  from "Subscription" s join "Plan" p on p.id=s."planId" join "Account" a on a.id=s."accountId" cross join lateral generate_series(s."startedAt"::timestamp, least(coalesce(s."canceledAt"-1,'2026-06-17'),'2026-06-17')::timestamp, case s."billingInterval" when 'year' then interval '1 year' else interval '1 month' end) t) x) y order by d, acc;

create index on "User" ("accountId");
analyze;
insert into "Ticket" ("accountId","userId","assigneeId",subject,category,priority,status,"createdAt","firstReplyAt","solvedAt",rating)
select acc, (select id from "User" u where u."accountId"=acc and u."createdAt"<t order by pg_temp.r(u.id,g,9973), id limit 1),
 case when t+reply>'2026-06-17 09:50' and pg_temp.r(g,41,2)=0 then null when t<'2024-06-10' then (array[2,3,5])[1+pg_temp.r(g,42,3)] when t<'2025-08-28' then (array[3,2,4,5,3,4])[1+pg_temp.r(g,42,6)] else (array[3,4,6,2,4,6,3,4])[1+pg_temp.r(g,42,8)] end,
 (array['Invoice has wrong company name','Employees cannot see their shifts','How do I copy a week?','Password reset mail does not arrive','Export to payroll fails','Calendar sync stopped','App crashes on Android','How to add a second location?','Please change our billing address','Cannot log in'])[c],
 (array['billing','bug','how-to','login','integration','integration','bug','how-to','billing','login'])[c], p,
 (case when t+reply+solve<='2026-06-17 09:50' and not (stuck and t>'2026-03-01') then 'SOLVED' when t+reply<='2026-06-17 09:50' then 'PENDING' else 'OPEN' end)::"TicketStatus", t, case when t+reply<='2026-06-17 09:50' then t+reply end,
 case when t+reply+solve<='2026-06-17 09:50' and not (stuck and t>'2026-03-01') then t+reply+solve end, case when t+reply+solve<='2026-06-16' and not stuck and pg_temp.r(g,43,100)<38 then (array[5,4,5,5,3,4,5,1,4,5,2])[1+pg_temp.r(g,44,11)] end
from (select g, t, 1+pg_temp.r(g,45,10) c, (array['normal','normal','high','low','normal','normal','urgent','normal','low','high','normal'])[1+pg_temp.r(g,46,11)] p, (6+pg_temp.r(g,47,90)*pg_temp.r(g,48,14))*interval '1 minute'+(case when t>'2026-06-08' and pg_temp.r(g,54,2)=0 then 9 else 0 end)*interval '1 day' reply, (20+pg_temp.r(g,49,100)*pg_temp.r(g,50,95))*interval '1 minute' solve, pg_temp.r(g,51,case when t>'2026-05-20' then 5 else 33 end)=0 stuck
 from (select g, timestamp '2024-01-22 08:00'+floor(876*power(g/1150.0,0.75))*interval '1 day'+pg_temp.r(g,52,620)*interval '1 minute' t from generate_series(1,1150) g) x where t<'2026-06-17 09:50' offset 0) y
cross join lateral (select a.g acc from a left join "Subscription" s on s."accountId"=a.g where ts<t-interval '2 hours' and (x is null or x>t) and (conv or ts>t-interval '14 days') order by pg_temp.r(a.g,1000+y.g,9973)/(1+least(60,coalesce(s.seats,1))), a.g limit 1) z order by t;

insert into "MonthlyUsage"
select "accountId", m::date, au, au*(14+pg_temp.r(h,62,9))*part/100, case when pg_temp.r("accountId",63,3)=0 then 0 else au*(3+pg_temp.r(h,64,12))*part/100 end, case when "planId" in (3,4) then (900+pg_temp.r(h,65,7000))*part/100 else 0 end
from (select s.*, m, s."accountId"*40+extract(month from m)::int+12*(extract(year from m)::int-2024) h, case when m='2026-06-01' then 54 else 100 end part, greatest(1,s.seats*(50+pg_temp.r(s."accountId"*40+extract(month from m)::int,61,45))/100) au
 from "Subscription" s cross join lateral generate_series(date_trunc('month',s."startedAt"::timestamp), coalesce(s."canceledAt",'2026-06-17')::timestamp, interval '1 month') m) x order by 2,1;

insert into "FeatureRequest" (title,votes,status,"createdAt") values
('Swap shifts in the app',184,'shipped','2024-04-02'),('Arabic translation',61,'planned','2025-03-19'),('Time clock with GPS',147,'planned','2024-10-07'),('Dark mode',93,'considering','2024-05-21'),('Connection to Exact Online',118,'in progress','2025-01-14'),
('Holiday planning for the whole year',129,'in progress','2024-08-26'),('Print the roster on one page',47,'shipped','2024-06-11'),('WhatsApp notifications',172,'considering','2025-02-05'),('Tips distribution',38,'rejected','2025-06-30'),('Several departments per employee',84,'planned','2025-09-08'),
('Weather forecast next to the roster',19,'rejected','2025-07-15'),('Templates for a month',76,'shipped','2024-11-28'),('Single sign-on',55,'considering','2026-01-22'),('Sick leave statistics',42,'considering','2026-03-17');
drop table a;
drop function pg_temp.r(int,int,int);
