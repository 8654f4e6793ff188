-- A charity that runs food banks, school meals and winter shelters
create table "Donor" (id serial primary key, name text not null, "donorType" text not null, email text, phone text, city text, "createdAt" timestamp not null, "deletedAt" timestamp);
create table "Campaign" (id serial primary key, title text not null, "goalAmount" numeric(12,2) not null, "startDate" date not null, "endDate" date, status text not null);
create table "Donation" (id serial primary key, "donorId" int references "Donor"(id), "campaignId" int references "Campaign"(id), amount numeric(12,2) not null, "paymentMethod" text not null, "isRecurring" boolean not null default false, status text not null, "donatedAt" timestamp not null, "thankYouSentAt" timestamp);
create table "Volunteer" (id serial primary key, "fullName" text not null, email text, phone text, city text, skill text, status text not null, "joinedAt" date not null);
create table "Event" (id serial primary key, name text not null, "eventType" text not null, venue text, "startsAt" timestamp not null, capacity int, "ticketPrice" numeric(8,2) not null, "campaignId" int references "Campaign"(id), "cancelledAt" timestamp);
create table "EventRegistration" (id serial primary key, "eventId" int not null references "Event"(id), "donorId" int references "Donor"(id), "attendeeName" text not null, tickets int not null, "amountPaid" numeric(8,2) not null, "registeredAt" timestamp not null);
create table "VolunteerShift" (id serial primary key, "volunteerId" int not null references "Volunteer"(id), "eventId" int references "Event"(id), "shiftDate" date not null, task text not null, hours numeric(4,1) not null, attended boolean);
create table "Expense" (id serial primary key, "campaignId" int references "Campaign"(id), category text not null, supplier text, amount numeric(10,2) not null, "spentOn" date not null);

insert into "Campaign" (title,"goalAmount","startDate","endDate",status) values
('Back to School 2024',20000,'2024-08-01','2024-10-15','closed'),('Winter Shelter 2024',25000,'2024-10-20','2025-02-28','closed'),('Ramadan Food Parcels 2025',12000,'2025-02-10','2025-03-31','closed'),('Clean Water',150000,'2024-09-01',null,'active'),('School Meals',90000,'2025-01-15',null,'active'),('Flood Relief',35000,'2025-06-05','2025-09-30','closed'),('Winter Shelter 2025',20000,'2025-10-15','2026-02-28','closed'),('Ramadan Food Parcels 2026',8000,'2026-01-28','2026-03-20','closed'),('New Delivery Van',28000,'2026-04-01','2026-09-30','active'),('Community Kitchen',40000,'2026-05-10',null,'active'),('Back to School 2026',20000,'2026-08-20','2026-10-15','draft');
insert into "Donor" (name,"donorType",email,phone,city,"createdAt","deletedAt")
select case when g%17=6 then (array['Alder','Brightwater','Castle Street','Dunmore','Eastgate','Fairfield','Granary','Hillcrest'])[1+g%8]||' '||(array['Bakery','Motors','Pharmacy','Printing','Builders'])[1+g%5] when g%53=20 then (array['Mercer','Oakley','Rowan','Sterling','Tindall','Whitmore','Yardley','Langdale','Kestrel','Pennine'])[1+g/53]||' Foundation'
  else (array['Grace','Yusuf','Helen','Martin','Fatima','Peter','Joan','Adam','Leila','Robert','Susan','Hassan','Claire','Ian','Noor','Philip','Ruth','Daniel','Maryam','George','Olive','Khalid','Beth'])[1+g%23]||' '||(array['Ashworth','Rahman','Booth','Sinclair','Aziz','Pritchard','Lowe','Hamdan','Carver','Middleton','Farouk','Doherty','Swift','Najjar','Elliott','Harper','Qureshi','Barlow','Thorpe','Sabbagh','Wyatt','Ives','Kerr','Malik','Reeve','Stokes','Tahir','Underwood','Vance'])[1+g%29] end,
 case when g%17=6 then 'company' when g%53=20 then 'foundation' else 'individual' end, case when g%9=2 then null else 'donor'||g||'@post.example' end, case when g%5=1 then null else '07700 '||(900000+g*137) end,
 case when g%27=5 then null else (array['Leeds','Bradford','Leeds','Wakefield','York','Leeds','Halifax','Bradford','Harrogate'])[1+(g*g+g*2)%67%9] end, timestamp '2024-06-01 10:20'+g*interval '36 hours 31 minutes', case when g%61=14 then timestamp '2026-01-09 15:00'+g*interval '5 hours' end
from generate_series(1,520) g;
insert into "Donation" ("donorId","campaignId",amount,"paymentMethod","isRecurring",status,"donatedAt","thankYouSentAt")
select d.id, c.id, amt, (array['card','bank transfer','card','direct debit','cash','card','cheque','direct debit','card'])[1+h%9], h%9 in (3,7), st, ts, case when st='received' and h%8<>3 and ts<timestamp '2026-07-30' then ts+(1+h%6)*interval '1 day' end
from (select g,h,ts,k, case when h%71=9 then 'refunded' when h%59=4 then 'failed' when ts>timestamp '2026-07-28' and h%4=1 then 'pending' else 'received' end st
 from (select g, (g*g*7+g*83)%2003 h, (g*g+g*57)%1999 k, timestamp '2024-08-06 08:00'+(g*730.0/2700)*interval '1 day'+((g*37)%11)*interval '13 minutes' ts from generate_series(1,2700) g) x) y
left join "Donor" d on k%23<>8 and d.id=case when k%6=0 then 1+k%37 else 1+k%(greatest(40,g/5.2)::int) end
left join "Campaign" c on h%10<>0 and c.id=(select id from "Campaign" where "startDate"<=ts and ("endDate" is null or "endDate">=ts::date) order by ((id*37+h*(id+3))%101) limit 1),
lateral (select case d."donorType" when 'company' then 250+h%13*75 when 'foundation' then 1500+h%7*500 else (array[10,20,25,50,15,30,100,20,40,10,75,5,60])[1+k%13]+case when extract(month from ts) in (12,3) then h%5*10 else 0 end+case when h%6=1 then 2.5 else 0 end end amt) a
order by ts;
insert into "Volunteer" ("fullName",email,phone,city,skill,status,"joinedAt")
select (array['Tessa','Bilal','Rosie','Owen','Salma','Harvey','Kate','Zain','Molly','Frank','Dina'])[1+g%11]||' '||(array['Whitby','Karimi','Goodall','Naylor','Shah','Beckett','Ingham','Darwish','Oldroyd','Priestley','Sutcliffe','Moss','Taylor'])[1+g%13], case when g%10=3 then null else 'vol'||g||'@post.example' end, case when g%8=5 then null else '07911 '||(120000+g*211) end,
 (array['Leeds','Leeds','Bradford','York','Wakefield','Leeds','Bradford'])[1+(g*g+g)%31%7], case when g%6=4 then null else (array['driving','cooking','first aid','teaching','driving','cooking','translation','cooking'])[1+(g*g)%23%8] end, case when g%9=4 then 'inactive' when g%19=8 then 'on leave' when g>124 then 'applied' else 'active' end, date '2024-08-12'+(g*5.55)::int
from generate_series(1,130) g;
insert into "Event" (name,"eventType",venue,"startsAt",capacity,"ticketPrice","campaignId","cancelledAt")
select (array['Charity Dinner','Fun Run','Bake Sale','Quiz Night','Concert','Open Day','Food Drive'])[t]||' '||to_char(d,'FMMonth YYYY'), (array['dinner','sport','market','quiz','concert','open day','collection'])[t], case when g%13=7 then null else (array['Town Hall','Roundhay Park','St Mark''s Church','The Old Mill','Town Hall','Community Centre'])[1+(g*g)%17%6] end, d, case when t in (3,7) then null else 60+(g*37)%140 end, (array[45,15,0,8,22,0,0])[t],
 (select id from "Campaign" where "startDate"<=d and ("endDate" is null or "endDate">=d::date) and status<>'draft' order by (id*31+g*7)%23 limit 1), case when g%12=5 then d-interval '9 days 3 hours' end
from (select g, 1+(g*g+g*3+g/5)%43%7 t, date_trunc('day',timestamp '2024-08-17'+g*13.4*interval '1 day')+(10+g*3%10)*interval '1 hour' d from generate_series(0,58) g) x;
insert into "EventRegistration" ("eventId","donorId","attendeeName",tickets,"amountPaid","registeredAt")
select e.id, case when h%3=0 then null else d.id end, case when h%3=0 then (array['Guest of ','Friend of '])[1+h%2]||d.name else d.name end, 1+h%4, (1+h%4)*e."ticketPrice", least(e."startsAt"-(1+h%25)*interval '1 day'-(h%9)*interval '47 minutes', timestamp '2026-08-06 09:10'-h*interval '23 minutes')
from "Event" e, lateral (select n, (e.id*e.id*11+n*n*5+n*e.id*3)%499 h from generate_series(1,(12+(e.id*29)%31)::int) n) x, lateral (select * from "Donor" where id=1+(h+n*13)%510) d
where e."eventType" not in ('collection','market') and e."startsAt"<timestamp '2026-09-20' order by 6;
insert into "VolunteerShift" ("volunteerId","eventId","shiftDate",task,hours,attended)
select v.id, e.id, d, case when e.id is not null then 'event help' else (array['food packing','delivery','kitchen','food packing','delivery','front desk'])[1+h%6] end, 2+h%5*0.5+case when h%7=0 then 2 else 0 end, case when d>=date '2026-08-06' then null else h%15<>4 end
from (select g, (g*g*3+g*101)%1511 h, date '2024-08-20'+(g*730/1900) d from generate_series(1,1900) g) x
join "Volunteer" v on v.id=1+(case when h%4=0 then h%11 else (g*7+h)%greatest(3,(g/14.7)::int) end)
left join "Event" e on e."startsAt"::date=d and h%4<3 and e."cancelledAt" is null where v."joinedAt"<=d;
insert into "Expense" ("campaignId",category,supplier,amount,"spentOn")
select (select id from "Campaign" where "startDate"<=d and coalesce("endDate"+20,d)>=d and h%9<>2 order by (id*13+h*7)%29 limit 1), (array['food','transport','rent','food','printing','equipment','food','transport'])[1+h%8],
 case when h%14=5 then null else (array['Yorkshire Wholesale','Fuel & Go','Mill Properties','Yorkshire Wholesale','Quick Print','Kitchen Direct','Harvest Foods','City Van Hire'])[1+h%8] end, (array[310,85,650,240,60,190,420,110])[1+h%8]+h%47*1.35, d
from (select g, (g*g*5+g*59)%1201 h, date '2024-08-07'+(g*729/620) d from generate_series(1,620) g) x;
