-- Joinery workshop: quotes, projects, materials, hours and invoices
create function mix(n int, salt int) returns int language sql immutable as 'select ((((n::bigint*n*37 + n::bigint*48271 + salt::bigint*7368787) % 2147483647) * 69621 % 2147483647) / 1000 % 100003)::int';
create table customer (id int primary key, name text not null, kind text not null check (kind in ('private','business','public')), town text not null, phone text, email text, created_on date not null);
create table employee (id int primary key, first_name text not null, last_name text not null, role text not null, hourly_wage numeric(6,2) not null, hired_on date not null, left_on date);
create table supplier (id int primary key, name text not null, town text not null, phone text, lead_time_days int);
create table material (id int primary key, name text not null, category text not null, unit text not null, unit_price numeric(8,2) not null, stock_quantity numeric(8,1) not null, reorder_level numeric(8,1) not null, supplier_id int references supplier(id));
create table quote (id int primary key, quote_number text not null unique, customer_id int not null references customer(id), title text not null, amount numeric(10,2) not null, status text not null check (status in ('draft','sent','accepted','rejected','expired')), created_on date not null, sent_on date, decided_on date);
create table project (id int primary key, name text not null, customer_id int not null references customer(id), quote_id int references quote(id), category text not null, status text not null check (status in ('planned','in_progress','on_hold','completed','cancelled')), agreed_price numeric(10,2) not null, estimated_hours int, start_date date not null, deadline date, finished_on date);
create table time_entry (id int primary key, employee_id int not null references employee(id), project_id int references project(id), work_date date not null, task text not null, hours numeric(4,2) not null);
create table material_usage (id int primary key, project_id int not null references project(id), material_id int not null references material(id), quantity numeric(8,1) not null, unit_cost numeric(8,2) not null, used_on date not null);
create table invoice (id int primary key, invoice_number text not null unique, project_id int not null references project(id), issued_on date not null, due_on date not null, net_amount numeric(10,2) not null, vat_amount numeric(10,2) not null, total_amount numeric(10,2) not null, status text not null check (status in ('sent','paid','cancelled')), paid_on date);

insert into customer select g, case when g<=16 then (array['Marwick Hotel','Bellfield Primary School','Orchard Dental Practice','Tindall & Rowe Architects','Copper Kettle Café','Ashby Town Council','Lanchester Homes','Riverside Veterinary Clinic','Pemberton Books','St Anne''s Parish Hall','Fennimore Lettings','Hazel Grove Nursery','The Plough Inn','Garrick Theatre','Northgate Library','Saffron Yoga Studio'])[g]
 else (array['Helen','Martin','Priya','George','Layla','Owen','Sofia','Desmond','Ruth','Kareem','Imogen','Patrick'])[1+g%12]||' '||(array['Harlow','Whitcombe','Nair','Ellison','Mansouri','Pryce','Duarte','Osei','Langley','Saab','Thorne'])[1+g%11] end,
 case when g in (2,6,10,15) then 'public' when g<=16 then 'business' else 'private' end,
 (array['Ashby','Ashby','Ashby','Wrenbridge','Wrenbridge','Colton','Market Overy','Ashby','Colton','Wrenbridge','Dunmere'])[1+mix(g,3)%11],
 case when g%11=7 then null else '01632 960'||lpad((100+g*7)::text,3,'0') end, case when g%7=4 then null else 'contact'||g||'@mail.example' end, date '2023-02-06'+g*13
from generate_series(1,86) g;
insert into employee values
(1,'Graham','Tolley','Owner',38,'2011-03-01',null),(2,'Yusuf','Darwish','Joiner',24.5,'2016-09-05',null),(3,'Megan','Shaw','Joiner',22.8,'2019-01-14',null),(4,'Piotr','Zielinski','Cabinet maker',25.2,'2017-06-19',null),
(5,'Callum','Reid','Joiner',21.4,'2021-04-12','2025-08-29'),(6,'Nadia','Khalil','Finisher',20.9,'2022-02-07',null),(7,'Tom','Bassett','Apprentice',12.6,'2024-09-02',null),(8,'Iris','Novak','Installer',23.1,'2020-10-05',null),
(9,'Fiona','Marsh','Office manager',19.5,'2018-05-21',null),(10,'Derek','Hume','Joiner',23.9,'2012-08-13','2024-11-15'),(11,'Samir','Aziz','Installer',21.8,'2025-09-15',null);
insert into supplier values (1,'Hartwell Timber','Colton','01632 960801',4),(2,'Baltic Board Co','Port Selby','01632 960802',9),(3,'Ironside Fittings','Wrenbridge','01632 960803',2),(4,'Meadow Finishes','Dunmere',null,5),(5,'Glaziers Direct','Port Selby','01632 960805',12);
insert into material values
(1,'European oak','solid wood','m',14.80,212,80,1),(2,'American walnut','solid wood','m',23.50,38.5,40,1),(3,'Ash','solid wood','m',11.20,96,50,1),(4,'Beech','solid wood','m',9.60,131,50,1),(5,'Scots pine','solid wood','m',4.35,304,120,1),(6,'Maple','solid wood','m',16.90,22,25,1),
(7,'Birch plywood 18mm','sheet','sheet',61.00,27,15,2),(8,'MDF 18mm','sheet','sheet',28.40,44,20,2),(9,'Oak veneered board','sheet','sheet',94.50,9,10,2),(10,'Melamine board white','sheet','sheet',36.20,33,12,2),
(11,'Soft-close hinge','hardware','piece',3.15,418,150,3),(12,'Drawer runner pair','hardware','piece',11.90,86,60,3),(13,'Brass handle','hardware','piece',6.75,52,60,3),(14,'Steel handle','hardware','piece',4.20,177,60,3),(15,'Door lock set','hardware','piece',27.30,14,8,3),(16,'Shelf support','hardware','piece',0.35,1260,400,3),
(17,'Hardwax oil','finish','litre',31.60,18.5,10,4),(18,'Clear lacquer','finish','litre',17.80,41,15,4),(19,'White primer','finish','litre',12.40,7.5,12,4),(20,'Wood glue','finish','litre',8.90,23,10,4),
(21,'Double glazed unit','glass','piece',118.00,3,2,5),(22,'Mirror panel','glass','piece',54.00,5,3,5),(23,'Reclaimed elm','solid wood','m',29.00,11,0,null);

insert into quote select id, 'Q'||to_char(created,'YY')||'-'||lpad(row_number() over (partition by extract(year from created) order by id)::text,3,'0'), cust,
 (array['Oak','Walnut','Painted','Ash','Pine','Beech','Oak'])[1+mix(id,5)%7]||' '||cat, round(((array[9400,6900,3100,1450,2350,1200,1900])[k]*(0.62+mix(id,7)%90/100.0))::numeric,-1)+(array[0,5,0,7.5,0])[1+id%5], st, created,
 case when st<>'draft' then created+mix(id,8)%3 end, case when st in ('accepted','rejected') then least(created+3+mix(id,9)%22, date '2026-05-26') end
from (select id, created, k, (array['kitchen','staircase','wardrobe','door','bookcase','window','table'])[k] cat, case when mix(id,10)%4=0 then 1+mix(id,11)%16 else 1+mix(id,12)%86 end cust,
  case when created>'2026-05-20' and id%3=0 then 'draft' when created>'2026-05-04' and mix(id,13)%5<>0 then 'sent' when mix(id,13)%100<47 then 'accepted' when mix(id,13)%100<76 then 'rejected' when created>'2026-04-10' then 'sent' when mix(id,13)%100<98 then 'expired' else 'draft' end st
 from (select id, date '2024-05-28'+id*728/345 created, (array[1,1,2,3,3,4,4,4,5,5,6,7,7,3])[1+mix(id,14)%14] k from generate_series(1,345) id) a) b;

insert into project select row_number() over (order by s,id), title, customer_id, id, lower(split_part(title,' ',2)),
 case when mix(id,20)%17=3 then 'cancelled' when s>'2026-05-27' then 'planned' when s+len+late<='2026-05-27' then 'completed' when mix(id,21)%7=2 then 'on_hold' else 'in_progress' end, amount, null, s,
 case when mix(id,22)%19<>4 then s+len+4 end, case when mix(id,20)%17<>3 and s+len+late<='2026-05-27' then s+len+late end
from (select q.*, decided_on+6+mix(id,23)%30 s, 9+mix(id,24)%34+case when title like '%kitchen' then 14 else 0 end len, mix(id,25)%17-5 late from quote q where status='accepted') q;
update project set status='on_hold' where status='cancelled' and start_date>'2026-02-05' and category<>'door';
-- regulars who never ask for a quote
insert into project select 300+g, (array['Repair of bar counter','Fire door replacement','Stage flooring repair','Reception desk','Display shelving','Sash window repair'])[g], (array[13,2,14,3,9,10])[g], null, (array['repair','door','repair','table','bookcase','repair'])[g], case when g=6 then 'in_progress' else 'completed' end, (array[1180,2640,3925,2210,1765,1490])[g], null, (array['2024-10-07','2025-02-17','2025-06-09','2025-11-03','2026-02-02','2026-05-11'])[g]::date, (array['2024-10-18','2025-02-21','2025-07-04','2025-11-28','2026-02-20','2026-06-05'])[g]::date, (array['2024-10-16','2025-02-20','2025-07-08','2025-11-27','2026-02-24',null])[g]::date from generate_series(1,6) g;

insert into time_entry select row_number() over (order by d,e), e, case when mix(n,30)%29=4 then null else p end, d, case when mix(n,30)%29=4 then 'maintenance' when e in (8,11) and mix(n,31)%4>0 then 'installation' when e=6 and mix(n,31)%4>0 then 'finishing' else (array['cutting','assembly','assembly','cutting','sanding','finishing','assembly','design'])[1+mix(n,32)%8] end, 4.5+mix(n,33)%9*0.5+case when e in (2,4) and n%3=0 then 0.25 else 0 end
from (select d::date d, e.id e, (d::date-date '2024-05-01')*12+e.id n, p.id p from generate_series(timestamp '2024-06-10','2026-05-26','1 day') d join employee e on e.id not in (1,9) and e.hired_on<=d and coalesce(e.left_on,'2030-01-01')>=d
 cross join lateral (select id from project p where p.start_date<=d and coalesce(p.finished_on,'2026-05-27')>=d and status in ('in_progress','completed') order by mix(p.id*13+e.id,extract(week from d)::int), p.id limit 1) p
 where extract(isodow from d)<6) x where mix(n,34)%100>=17 and not (extract(month from d)=12 and extract(day from d)>23);
update project p set estimated_hours=case when a.hours is null or p.status<>'completed' then round(agreed_price/28)+mix(id,40)%9 else greatest(6,round(a.hours*(0.75+mix(id,41)%60/100.0))) end
from (select p2.id i, (select sum(hours) from time_entry t where t.project_id=p2.id) hours from project p2) a where a.i=p.id and mix(id,42)%23<>5;

insert into material_usage select row_number() over (order by d,p,k), p, m, case when u='m' then 6+mix(n,50)%49 when m in (21,22) then 1+mix(n,50)%3 when u='sheet' then 1+mix(n,50)%9 when u='litre' then 0.5+mix(n,50)%9*0.5 when m=16 then 8+mix(n,50)%40 else 1+mix(n,50)%14 end, round((px*case when d<'2025-01-01' then 0.93 when d<'2025-10-01' then 0.97 else 1 end)::numeric,2), d
from (select p.id p, k, p.id*10+k n, m.id m, m.unit u, m.unit_price px, least(p.start_date+mix(p.id*10+k,51)%9, '2026-05-26'::date) d from project p cross join generate_series(1,9) k join material m on m.id=(array[1,1,7,11,17,8,5,20,2,18,12,3,14,10,4,13,1,9,16,6,19,15,21,22])[1+mix(p.id*10+k,52)%24] where p.status in ('in_progress','completed','on_hold') and k<=3+mix(p.id,53)%7) x;

insert into invoice select row_number() over (order by d,p,part), 'INV-'||extract(year from d)||'-'||lpad(row_number() over (partition by extract(year from d) order by d,p,part)::text,3,'0'), p, d, d+30, net, round(net*0.2,2), net+round(net*0.2,2), case when void then 'cancelled' when paid<='2026-05-26' then 'paid' else 'sent' end, case when not void and paid<='2026-05-26' then paid end
from (select p, part, d, net, mix(p*2+part,61)%31=7 void, case when d>'2025-11-15' and mix(p*2+part,62)%4=3 then null else d+4+mix(p*2+part,63)%37 end paid from
 (select id p, 1 part, start_date-mix(id,60)%4 d, round(agreed_price*0.4,2) net from project where agreed_price>2000 and status in ('completed','in_progress','on_hold')
  union all select id, 2, finished_on+mix(id,64)%6, agreed_price-case when agreed_price>2000 then round(agreed_price*0.4,2) else 0 end from project where status='completed') a where d<='2026-05-27') b;
drop function mix;
