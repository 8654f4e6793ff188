-- a company that plans, sells and installs solar panels
create function pg_temp.r(seed text, n int) returns int language sql immutable as $$ select ('x'||substr(md5(seed),1,7))::bit(28)::int % n $$;
create table employee (employee_id int generated always as identity primary key, full_name text not null, job_title text not null, mobile text, email text, start_date date not null, end_date date);
create table crew (crew_id int generated always as identity primary key, crew_name text not null, foreman_id int references employee, van_plate text);
create table lead (lead_id int generated always as identity primary key, contact_name text not null, company text, phone text, email text, town text not null, source text not null, received_on date not null, sales_rep_id int references employee, stage text not null check (stage in ('new','contacted','site_visit','quoted','won','lost')), lost_reason text);
create table customer (customer_id int generated always as identity primary key, lead_id int references lead, customer_name text not null, customer_type text not null check (customer_type in ('private','business')), phone text, email text, street text, postcode text, town text not null, customer_since date not null);
create table quote (quote_id int generated always as identity primary key, quote_no text not null unique, lead_id int not null references lead, prepared_by int references employee, issued_on date not null, valid_until date not null, system_kwp numeric(6,2) not null, battery_kwh numeric(5,1), price_net numeric(10,2) not null, status text not null check (status in ('sent','accepted','declined','expired')));
create table project (project_id int generated always as identity primary key, project_no text not null unique, customer_id int not null references customer, quote_id int references quote, sales_rep_id int references employee, signed_on date not null, contract_value numeric(10,2) not null, panel_count int not null, system_kwp numeric(6,2) not null, battery_kwh numeric(5,1), status text not null check (status in ('planning','scheduled','in_progress','completed','cancelled')), completed_on date);
create table installation_job (job_id int generated always as identity primary key, project_id int not null references project, crew_id int references crew, start_date date not null, end_date date not null, status text not null check (status in ('planned','running','done','called_off')));
create table component (component_id int generated always as identity primary key, sku text not null unique, component_name text not null, component_type text not null, brand text, cost_price numeric(8,2), sale_price numeric(8,2) not null, qty_in_stock int not null default 0, min_stock int, discontinued boolean not null default false);
create table project_material (project_id int not null references project, component_id int not null references component, quantity int not null, primary key (project_id, component_id));
create table grid_application (application_id int generated always as identity primary key, project_id int not null references project, grid_operator text not null, submitted_on date not null, approved_on date, status text not null check (status in ('pending','approved','rejected')));
create table invoice (invoice_id int generated always as identity primary key, invoice_no text not null unique, project_id int not null references project, invoice_type text not null check (invoice_type in ('deposit','final')), issued_on date not null, due_on date not null, net_amount numeric(10,2) not null, vat_amount numeric(10,2) not null, gross_amount numeric(10,2) not null, amount_paid numeric(10,2) not null default 0, paid_on date, status text not null check (status in ('open','paid','cancelled')));
create table service_call (service_call_id int generated always as identity primary key, project_id int not null references project, reported_on date not null, problem text not null, under_warranty boolean not null, technician_id int references employee, resolved_on date);

insert into employee (full_name,job_title,mobile,email,start_date,end_date) values
('Ingrid Falkner','managing director','07700 900101','ingrid@brightroof.example','2017-04-01',null),
('Marcus Bell','sales','07700 900114','marcus@brightroof.example','2018-09-03',null),
('Leila Mansour','sales','07700 900120','leila@brightroof.example','2021-02-15',null),
('Tom Garrity','sales','07700 900133','tom@brightroof.example','2022-06-01',null),
('Priya Nair','sales','07700 900138','priya@brightroof.example','2020-01-13','2025-08-31'),
('Jonas Ekberg','sales','07700 900141','jonas@brightroof.example','2025-09-01',null),
('Hannah Croft','planner','07700 900150','hannah@brightroof.example','2019-05-06',null),
('Yusuf Aydin','planner','07700 900156','yusuf@brightroof.example','2023-03-01',null),
('Dave Pruitt','foreman','07700 900162',null,'2017-08-14',null),
('Stefan Wojcik','foreman','07700 900167',null,'2019-10-01',null),
('Omar Farah','foreman','07700 900171',null,'2022-04-04',null),
('Callum Reid','electrician','07700 900178',null,'2020-07-20',null),
('Nadia Petrova','electrician','07700 900183',null,'2023-09-11',null),
('Liam Osei','fitter',null,null,'2024-03-18',null),
('Ben Hartley','fitter',null,null,'2021-05-10','2026-02-28'),
('Ruth Delaney','bookkeeper','07700 900195','accounts@brightroof.example','2018-01-08',null);
insert into crew (crew_name,foreman_id,van_plate) values ('Crew North',9,'BR17 KLO'),('Crew South',10,'BR20 VXE'),('Crew East',11,'BR22 PNT');

insert into lead (contact_name,company,phone,email,town,source,received_on,sales_rep_id,stage,lost_reason)
select f||' '||l, case when b then l||(array[' Farm',' Joinery',' Motors',' Bakery',' Logistics',' Nurseries',' Dental Practice',' Brewery',' Print',' Cold Storage'])[1+g/53%10] end,
 case when pg_temp.r('ph'||g,14)>0 then '01632 '||(960000+g*23) end, case when pg_temp.r('em'||g,9)>0 then lower(f||'.'||l)||'@post.example' end,
 (array['Ashby','Ashby','Ashby','Kelmore','Kelmore','Thornwick','Thornwick','Saltby','Dunmere','Fenhurst'])[1+pg_temp.r('to'||g,10)],
 (array['website','website','website','website','referral','referral','referral','trade fair','google ads','google ads','flyer'])[1+pg_temp.r('so'||g,11)],
 d, case when rep=5 and d>='2025-08-25' then 6 else rep end, stage,
 case when stage='lost' and pg_temp.r('lr'||g,8)>0 then (array['too expensive','too expensive','too expensive','went with competitor','went with competitor','no reply','no reply','no reply','no reply','roof not suitable'])[1+pg_temp.r('ls'||g,10)] end
from (select *, (array['Alice','Peter','Samira','George','Helen','Ravi','Joan','Karl','Maya','Simon','Fiona','Adam','Rosa','Neil','Wendy','Hassan','Julia','Mark','Esther','Paul','Carmen','Ian','Layla','Victor','Nora','Keith','Amina','Doug','Sylvia','Henry','Teresa','Craig','Iris','Bruno','Gail','Tariq','Molly'])[1+g%37] f,
 (array['Ambrose','Barlow','Chandra','Dunn','Eastwood','Fielding','Grant','Hobbs','Irving','Jarvis','Kemp','Langley','Mercer','Norris','Oakes','Pemberton','Quinn','Rashid','Sutton','Thorne','Underhill','Vaughan','Whitaker','Yates','Abbott','Bashir','Coleman','Draper','Ellison','Foley','Gibbs','Hussain','Ingram','Jessop','Knight','Lockwood','Marsh','Nash','Osborne','Pryce','Ramsey','Shaw','Tate','Upton','Vickers','Walsh','Zaman','Archer','Bright','Cole','Drake','Emery','Frost'])[1+g%53] l,
 pg_temp.r('bu'||g,9)=0 b, (array[2,2,2,2,3,3,3,3,3,4,4,5,5])[1+pg_temp.r('re'||g,13)] rep,
 case when age>75 then case when w<25 then 'won' when w<97 then 'lost' else 'contacted' end
  when age>=32 then case when w<34 then 'won' when w<60 then 'lost' when w<80 then 'quoted' else 'site_visit' end
  when age>=21 then case when w<25 then 'lost' when w<60 then 'quoted' else 'site_visit' end
  when age>3 then case when w<60 then 'contacted' else 'site_visit' end else case when w<70 then 'new' else 'contacted' end end stage
 from (select g, pg_temp.r('w'||g,100) w, d, date '2026-11-18'-d age from (select g, least(date '2026-11-18'-g%3,date '2024-01-08'+round(x-25*sin((1045-x)*0.01721))::int+pg_temp.r('dj'||g,11)-5) d from (select g,1045.0*g/1600 x from generate_series(1,1600) g) a) b) c) x order by d,g;

insert into quote (quote_no,lead_id,prepared_by,issued_on,valid_until,system_kwp,battery_kwh,price_net,status)
select 'Q'||to_char(d,'YY')||'-'||lpad((row_number() over (partition by extract(year from d) order by d,lead_id,v))::text,4,'0'), lead_id, sales_rep_id, d, d+30, kwp, bat,
 round((kwp*(case when kwp>40 then 985 else 1240 end)+coalesce(bat,0)*515+1150+pg_temp.r('pr'||lead_id,60)*10)*(case when v=1 and n=2 then 1.06 else 1 end),2),
 case when v<n then 'declined' when stage='won' then 'accepted' when stage='lost' then case when pg_temp.r('qs'||lead_id,3)=0 then 'declined' else 'expired' end else 'sent' end
from (select l.*, v, n, received_on+5+pg_temp.r('qd'||l.lead_id,8)+(v-1)*7 d, p*0.44 kwp,
  case when pg_temp.r('ba'||l.lead_id,100)<58 then case when company is null then (array[5.0,7.5,10,10,12.5])[1+pg_temp.r('bk'||l.lead_id,5)] else (array[20,30,50])[1+pg_temp.r('bk'||l.lead_id,3)] end end bat
 from lead l cross join lateral (select case when company is null then 12+pg_temp.r('pa'||l.lead_id,21) else 56+pg_temp.r('pa'||l.lead_id,170) end p, case when pg_temp.r('v'||l.lead_id,6)=0 then 2 else 1 end n) a cross join lateral generate_series(1,n) v
 where stage in ('quoted','won') or (stage='lost' and pg_temp.r('ql'||l.lead_id,100)<48 and received_on<'2026-10-20')) x order by d,lead_id,v;

insert into customer (lead_id,customer_name,customer_type,phone,email,street,postcode,town,customer_since)
select l.lead_id,coalesce(company,contact_name),case when company is null then 'private' else 'business' end,phone,email,
 (1+pg_temp.r('hn'||l.lead_id,140))||' '||(array['Mill Lane','Orchard Road','High Street','Station Road','Church Close','Meadow Way','Park Avenue','Beech Grove'])[1+pg_temp.r('st'||l.lead_id,8)],
 (case town when 'Ashby' then 'AB1' when 'Kelmore' then 'AB4' when 'Thornwick' then 'AB7' when 'Saltby' then 'SY2' when 'Dunmere' then 'SY5' else 'SY9' end)||' '||(1+pg_temp.r('pc'||l.lead_id,9))||'QT',town,s
from lead l join quote q on q.lead_id=l.lead_id and q.status='accepted' cross join lateral (select least(issued_on+3+pg_temp.r('sg'||l.lead_id,28),date '2026-11-17'-pg_temp.r('sh'||l.lead_id,9)) s) y order by s,l.lead_id;

insert into project (project_no,customer_id,quote_id,sales_rep_id,signed_on,contract_value,panel_count,system_kwp,battery_kwh,status)
select 'P'||to_char(d,'YY')||lpad((row_number() over (partition by extract(year from d) order by d,customer_id))::text,3,'0'),customer_id,quote_id,rep,d,price,(kwp/0.44)::int,kwp,bat,case when pg_temp.r('ca'||customer_id,18)=0 then 'cancelled' else 'planning' end
from (select customer_id,quote_id,prepared_by rep,customer_since d,price_net price,system_kwp kwp,battery_kwh bat from customer c join quote q on q.lead_id=c.lead_id and q.status='accepted'
 -- extensions of systems that we built
 union all select customer_id,null,2+customer_id%3,customer_since+240+pg_temp.r('ex'||customer_id,400),k*0.44*1310+640,k*0.44,null from customer cross join lateral (select 6+pg_temp.r('ek'||customer_id,7) k) y
 where pg_temp.r('ey'||customer_id,13)=0 and pg_temp.r('ca'||customer_id,18)>0 and customer_since+240+pg_temp.r('ex'||customer_id,400)<='2026-11-16') x order by d,customer_id;

insert into installation_job (project_id,crew_id,start_date,end_date,status)
select project_id,(array[1,1,1,2,2,3,3])[1+pg_temp.r('cr'||project_id,7)],s,e,case when status='cancelled' then 'called_off' when e<'2026-11-18' then 'done' when s<='2026-11-18' then 'running' else 'planned' end
from (select *, s+(case when panel_count<50 then 1 else 3 end) e from (select p.*, d+(case when extract(isodow from d)>4 then 8-extract(isodow from d) when panel_count>=50 then 1-extract(isodow from d) else 0 end)::int s
 from (select *, signed_on+38+pg_temp.r('jb'||project_id,42) d from project) p) a) x
where signed_on<'2026-10-27' and (status<>'cancelled' or project_id%2=0) order by s,project_id;
update project p set status=case j.status when 'done' then 'completed' when 'running' then 'in_progress' else 'scheduled' end, completed_on=case when j.status='done' then end_date end from installation_job j where j.project_id=p.project_id and p.status<>'cancelled';

insert into component (sku,component_name,component_type,brand,cost_price,sale_price,qty_in_stock,min_stock,discontinued) values
('PV-HEL440','Helion 440 Black','panel','Helion',71,118,412,150,false),('PV-HEL425','Helion 425','panel','Helion',64,104,18,null,true),('PV-SUN440','Sunvale Duo 440','panel','Sunvale',78,129,96,120,false),
('INV-KOR6','Korvo 6 kW','inverter','Korvo',690,1090,9,5,false),('INV-KOR10','Korvo 10 kW','inverter','Korvo',1040,1590,14,6,false),('INV-TRI50','Trident 50 kW','inverter','Trident',3380,4950,1,2,false),
('BAT-VOL5','Voltaro Home 5','battery','Voltaro',1480,2350,6,4,false),('BAT-VOL10','Voltaro Home 10','battery','Voltaro',2690,4190,3,5,false),('BAT-VOL50','Voltaro Pro 50','battery','Voltaro',11900,17400,0,null,false),
('EV-ZAP11','Zappit 11 kW','wallbox','Zappit',395,690,11,4,false),('MNT-RAIL','Mounting rail 3.3 m','mounting',null,14.2,24,640,200,false),('MNT-HOOK','Roof hook','mounting',null,3.9,7.5,1850,800,false),('CBL-6MM','Solar cable 6 mm, 100 m','cable',null,82,135,22,10,false),('MTR-SMART','Smart meter','accessory','Korvo',118,210,0,6,false);
insert into project_material select project_id,c,n from project cross join lateral (values
 (case when signed_on<'2025-03-01' and project_id%3>0 then 2 when pg_temp.r('pt'||project_id,4)=0 then 3 else 1 end,panel_count),(case when system_kwp>40 then 6 when system_kwp>8 then 5 else 4 end,case when system_kwp>60 then 2 else 1 end),
 (case when battery_kwh>=20 then 9 when battery_kwh>=10 then 8 when battery_kwh>0 then 7 end,1),(case when pg_temp.r('wb'||project_id,4)=0 then 10 end,1),(11,panel_count*2/3),(12,panel_count*3)) m(c,n) where c is not null and status<>'cancelled';
insert into grid_application (project_id,grid_operator,submitted_on,approved_on,status)
select project_id,case when town in ('Ashby','Kelmore','Thornwick') then 'Northern Grid' else 'Coastal Power Networks' end,s,case when a<='2026-11-17' and not x then a end,case when x then 'rejected' when a<='2026-11-17' then 'approved' else 'pending' end
from project p join customer using (customer_id) cross join lateral (select signed_on+2+pg_temp.r('gs'||project_id,6) s,signed_on+14+pg_temp.r('ga'||project_id,24) a,pg_temp.r('gx'||project_id,40)=0 and status in ('planning','cancelled') x) y where s<='2026-11-17' order by s;

insert into invoice (invoice_no,project_id,invoice_type,issued_on,due_on,net_amount,vat_amount,gross_amount,amount_paid,paid_on,status)
select 'INV-'||to_char(d,'YYYY')||'-'||lpad((row_number() over (partition by extract(year from d) order by d,project_id))::text,4,'0'),project_id,t,d,d+14,n,round(n*0.2,2),n+round(n*0.2,2),
 case when x then 0 when p then n+round(n*0.2,2) when pg_temp.r('pp'||t||project_id,5)=0 then round(n*0.5,0) else 0 end,case when p and not x then pd end,case when x then 'cancelled' when p then 'paid' else 'open' end
from (select *, pd<='2026-11-17' and (pg_temp.r('np'||t||project_id,60)>0 or d<'2025-06-01') p from (select project_id,t,d,round(contract_value*s,2) n,status='cancelled' x,d+3+pg_temp.r('pd'||t||project_id,case when pg_temp.r('lt'||t||project_id,6)=0 then 45 else 13 end) pd
 from project cross join lateral (values ('deposit',signed_on+1+pg_temp.r('i1'||project_id,3),0.4),('final',completed_on+2+pg_temp.r('i2'||project_id,12),0.6)) v(t,d,s)
 where d<='2026-11-17' and (t='deposit' or pg_temp.r('nf'||project_id,45)>0 or d<'2026-05-01')) a) b order by d,project_id;

insert into service_call (project_id,reported_on,problem,under_warranty,technician_id,resolved_on)
select project_id,d,(array['inverter fault','inverter fault','inverter fault','app shows no data','app shows no data','app shows no data','app shows no data','battery not charging','battery not charging','roof leak','loose panel'])[1+pg_temp.r('sp'||k,11)],pg_temp.r('uw'||k,7)>0,
 case when e<='2026-11-17' or pg_temp.r('tn'||k,2)=0 then case when d>='2024-01-01' and pg_temp.r('te'||k,5)<3 then 12 else 13 end end,case when e<='2026-11-17' and pg_temp.r('nr'||k,50)>0 then e end
from (select project_id,project_id*10+i k,completed_on+5+pg_temp.r('sd'||project_id||i,500) d,0 z from project,generate_series(1,3) i where completed_on is not null and pg_temp.r('sc'||project_id||i,100)<34) a cross join lateral (select d+1+pg_temp.r('sr'||k,19) e) b
where d<='2026-11-18' order by d,project_id;
drop function pg_temp.r(text,int);
