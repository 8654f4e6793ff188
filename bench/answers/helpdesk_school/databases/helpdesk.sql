-- IT service firm: help desk, contracts and invoices
create function pg_temp.u(g bigint, k bigint) returns float8 language sql immutable as $$
  select ((((g*48271+k*69621+977)%2147483647)*((g*48271+k*69621+977)%2147483647)%2147483647)%100003)/100003.0 $$;
create table clients (
  id serial primary key, company_name varchar(80) not null, industry varchar(40), city varchar(40) not null,
  contact_name varchar(60), contact_email varchar(100), phone varchar(30), is_active boolean not null default true, created_at timestamp not null);
create table contracts (
  id serial primary key, client_id int not null references clients(id), plan varchar(20) not null, monthly_fee numeric(10,2) not null,
  included_hours int not null, start_date date not null, end_date date not null);
create table technicians (
  id serial primary key, first_name varchar(40) not null, last_name varchar(40) not null, email varchar(100) not null, team varchar(30) not null,
  hired_on date not null, left_on date);
create table devices (
  id serial primary key, client_id int not null references clients(id), device_type varchar(20) not null, brand varchar(30) not null, model varchar(40) not null,
  serial_number varchar(20) not null unique, purchased_on date, warranty_until date, status varchar(20) not null default 'in_use');
create table ticket_categories (id serial primary key, name varchar(40) not null);
create table tickets (
  id serial primary key, ticket_number varchar(12) not null unique, client_id int not null references clients(id), device_id int references devices(id),
  category_id int not null references ticket_categories(id), technician_id int references technicians(id), subject varchar(120) not null,
  priority varchar(10) not null, status varchar(20) not null, opened_at timestamp not null, resolved_at timestamp, satisfaction_rating int);
create table time_entries (
  id serial primary key, ticket_id int not null references tickets(id), technician_id int not null references technicians(id),
  work_date date not null, minutes int not null, is_billable boolean not null default true);
create table invoices (
  id serial primary key, invoice_number varchar(20) not null unique, client_id int not null references clients(id),
  issue_date date not null, due_date date not null, total_amount numeric(10,2) not null, status varchar(10) not null, paid_at date);

insert into clients (company_name, industry, city, contact_name, contact_email, phone, is_active, created_at)
select n, (array['Healthcare','Legal','Retail','Manufacturing','Logistics','Education','Hospitality'])[1+(i*5+i/4)%7],
  (array['Ashford','Ashford','Millbrook','Port Harlan','Ashford','Millbrook','Kingsley','Port Harlan','Dunmore'])[1+(i*4+i/7)%9],
  case when i%11=5 then null else (array['Paula','Reza','Sven','Tanya','Ugo','Vera','Walid','Yvonne'])[1+i%8]||' '||(array['Archer','Bishara','Colby','Dietrich','Everett'])[1+i%5] end,
  case when i%11=5 then null else 'office@'||lower(regexp_replace(n,'[^A-Za-z]','','g'))||'.example' end,
  '0555 '||(210000+i*7919)::text, i not in (6,17,29,33), timestamp '2017-03-06 09:20'+(i*79)*interval '1 day'+i*interval '17 minutes'
from unnest(array['Brightwell Dental','Northgate Solicitors','Fenwick Foods','Halden Logistics','Corner Oak Bakery','Redmill Textiles','Saint Alban Clinic','Juniper Hotel','Marrow & Pike','Tidewater Shipping',
 'Lakeside Academy','Osprey Architects','Greenlane Vets','Pemberton Motors','Silverline Optics','Quillon Press','Wexcombe Estates','Ivy Street Pharmacy','Bluestone Quarries','Carter Haulage',
 'Delmar Accountants','Elmfield Care Home','Foxglove Florists','Grantham Steel','Hollis Insurance','Inkwell Design','Kestrel Security','Larkspur Nursery','Moorland Dairy','Nimbus Travel',
 'Orchard Surgery','Pinecrest Golf Club','Rowan Furniture','Sterling Locksmiths','Thornbury Council','Vantage Labs']) with ordinality t(n,i) order by i;

insert into contracts (client_id, plan, monthly_fee, included_hours, start_date, end_date)
select c, p, (case p when 'Basic' then 140 when 'Standard' then 390 else 980 end)+(c*37)%90+k*15, case p when 'Basic' then 2 when 'Standard' then 8 else 25 end, s, (s+interval '1 year')::date-1
from (select c, k, (array['Standard','Basic','Premium','Standard','Basic','Standard','Premium','Basic'])[1+(c*3+c/5)%8] p, (date '2023-04-01'+((c*5)%12)*interval '1 month'+k*interval '1 year')::date s
 from generate_series(1,36) c, generate_series(0,2) k where c%9<>4) x
where s<='2026-03-01' and not (c in (6,17,29,33) and k>0) order by s, c;

insert into technicians (first_name,last_name,email,team,hired_on,left_on) values
('Hannah','Doyle','hannah.doyle@fixpoint.example','Service Desk','2016-05-09',null),('Marcus','Lindgren','marcus.lindgren@fixpoint.example','Network','2014-02-03',null),
('Samir','Khalil','samir.khalil@fixpoint.example','Service Desk','2021-09-01',null),('Beatrice','Owens','beatrice.owens@fixpoint.example','Field Service','2019-11-18',null),
('Tomasz','Zielinski','tomasz.zielinski@fixpoint.example','Field Service','2022-04-11',null),('Grace','Adeyemi','grace.adeyemi@fixpoint.example','Security','2020-01-20',null),
('Peter','Vance','peter.vance@fixpoint.example','Service Desk','2018-07-02','2025-03-31'),('Layla','Nasser','layla.nasser@fixpoint.example','Service Desk','2025-04-14',null),
('Colin','Marsh','colin.marsh@fixpoint.example','Network','2023-08-21',null),('Ivana','Petrovic','ivana.petrovic@fixpoint.example','Field Service','2017-10-16','2024-09-30');

insert into devices (client_id, device_type, brand, model, serial_number, purchased_on, warranty_until, status)
select c, t, b, b||' '||(case t when 'laptop' then 'Book' when 'desktop' then 'Tower' when 'printer' then 'Jet' when 'server' then 'Rack' when 'router' then 'Link' else 'Guard' end)||' '||(array[14,15,300,520,7])[1+g%5],
 'SN'||(400000+g*1237), case when g%31=8 then null else d end, case when g%31=8 then null else (d+interval '3 years')::date end,
 case when g%13=6 then 'retired' when g%41=9 then 'in_repair' else 'in_use' end
from (select g, case when g<=72 then 1+(g-1)%36 else 1+floor(36*power(pg_temp.u(g,1),1.3))::int end c,
  (array['laptop','desktop','laptop','printer','laptop','server','desktop','router','laptop','desktop','printer','laptop','firewall'])[1+floor(13*pg_temp.u(g,2))::int] t,
  (array['Veltron','Okami','Brask','Veltron','Nordis'])[1+floor(5*pg_temp.u(g,3))::int] b, date '2020-03-10'+(g*5) d from generate_series(1,430) g) x order by g;

insert into ticket_categories (name) values ('Email'),('Printing'),('Network'),('Password reset'),('Hardware failure'),('Software installation'),('Backup'),('Security');

insert into tickets (ticket_number, client_id, device_id, category_id, technician_id, subject, priority, status, opened_at, resolved_at, satisfaction_rating)
select 'HD-'||(10000+row_number() over (order by o,g)), c, case when cat in (2,5,6) or g%4=0 then (select id from devices d where d.client_id=c order by (d.id*g)%101, d.id limit 1) end, cat,
 case when st='open' and g%3=0 then null else tech end,
 (array['Mailbox full','Printer jams again','No internet in the office','Forgot password','Screen stays black','Needs new accounting software','Backup failed overnight','Suspicious email opened'])[cat]||(array['',' - please call back','',' (second time)',' since this morning'])[1+g%5],
 pr, st, o, case when st in ('resolved','closed') then r end, case when st='closed' and g%5 in (1,2,4) then 5-floor(4.3*power(pg_temp.u(g,11),1.8))::int end
from (select *, case when g%27=11 then 'cancelled' when r>timestamp '2026-02-25 09:30' or (o>'2025-12-10' and g%17=3) then (array['open','in_progress','on_hold','open','in_progress'])[1+g%5]
   when r>timestamp '2026-02-18' then 'resolved' else 'closed' end st,
  case when o<'2024-10-01' then (array[1,7,3,10,2,7,6,1,4,9])[1+ti] when o<'2025-04-01' then (array[1,7,3,4,2,7,6,1,5,9])[1+ti] else (array[1,8,3,4,2,3,6,1,5,9])[1+ti] end tech
 from (select *, date_trunc('minute', o+(case pr when 'urgent' then 0.7+9*pg_temp.u(g,8) when 'high' then 2+40*pg_temp.u(g,8) when 'normal' then 3+110*pg_temp.u(g,8) else 10+260*pg_temp.u(g,8) end)*interval '1 hour') r
  from (select g, 1+(floor(36*power(pg_temp.u(g,4),1.55))::int*7+10)%36 c, (array[4,1,3,4,2,5,1,4,6,3,8,1,5,4,7,2,3])[1+floor(17*pg_temp.u(g,5))::int] cat,
   (array['normal','low','normal','high','normal','urgent','normal','high','low','normal','normal'])[1+floor(11*pg_temp.u(g,6))::int] pr, floor(10*pg_temp.u(g,9))::int ti,
   date_trunc('minute', (d+case extract(dow from d) when 6 then 2 when 0 then 1 else 0 end)+interval '7 hours 40 minutes'+pg_temp.u(g,7)*interval '9 hours 50 minutes') o
   from (select g, date '2024-02-26'+floor(730.99*power(g/1350.0,0.9))::int d from generate_series(1,1350) g) a) b) e
 where o<timestamp '2026-02-25 09:30' and not (c in (6,17,29,33) and o>'2025-05-20')) f order by o, g;

insert into time_entries (ticket_id, technician_id, work_date, minutes, is_billable)
select t.id, case when k=2 and t.id%6=1 and t.opened_at>'2025-05-01' then 5 else t.technician_id end, least(t.opened_at::date+(k-1), date '2026-02-25'), 10+5*floor(30*power(pg_temp.u(t.id*3+k,12),2))::int, (t.id+k)%6<>0
from tickets t, generate_series(1,2) k where t.technician_id is not null and t.status not in ('cancelled','open') and (k=1 or t.id%5 in (1,3)) order by t.opened_at, k;

insert into invoices (invoice_number, client_id, issue_date, due_date, total_amount, status, paid_at)
select 'INV-'||to_char(d,'YYYY')||'-'||lpad((row_number() over (partition by extract(year from d) order by d,c))::text,4,'0'), c, d, d+30, a, st, case when st='paid' then p end
from (select *, case when (c*7+m*5)%61=9 then 'void' when p>='2026-02-25' or (m>=20 and (c*11+m*3)%17=4) then 'sent' else 'paid' end st
 from (select c.id c, m, (date '2024-03-01'+m*interval '1 month')::date d, (date '2024-03-01'+m*interval '1 month')::date+4+floor(48*power(pg_temp.u(c.id*100+m,14),1.4))::int p,
   round((coalesce((select max(monthly_fee) from contracts k where k.client_id=c.id and date '2024-03-01'+m*interval '1 month' between start_date and end_date),60)+(pg_temp.u(c.id*100+m,13)*260))::numeric,2) a
  from clients c, generate_series(0,23) m where c.is_active or m<14) x where (c*5+m)%17<>3) y order by d, c;
drop function pg_temp.u(bigint,bigint);
