-- parcel and courier company
create function pg_temp.r(n bigint, salt text, m int) returns int language sql immutable as $$ select ('x'||substr(md5(salt||':'||n),1,7))::bit(28)::int % m $$;
create function pg_temp.wd(d date) returns date language sql immutable as $$ select d+(extract(isodow from d)=7)::int $$;
create table depot (depot_id int primary key, depot_name text not null, city text not null, street_address text, phone text, opened_on date);
create table courier (courier_id int primary key, first_name text not null, last_name text not null, mobile text, depot_id int not null references depot, contract_type text not null, hired_on date not null, left_on date);
create table vehicle (vehicle_id int primary key, plate_number text not null unique, model text not null, vehicle_type text not null, fuel_type text not null, depot_id int not null references depot, purchased_on date, next_inspection_on date, in_service boolean not null default true);
create table customer (customer_id int primary key, customer_name text not null, customer_type text not null, contact_person text, email text, phone text, city text, payment_terms_days int, registered_on date not null, is_blocked boolean not null default false);
create table service (service_id int primary key, service_name text not null, base_price numeric(8,2) not null, price_per_kg numeric(6,2) not null, promised_days int not null, max_weight_kg int not null);
create table parcel (parcel_id int primary key, tracking_number text not null unique, customer_id int not null references customer, service_id int not null references service, origin_depot_id int not null references depot, destination_depot_id int not null references depot, recipient_name text not null, recipient_city text not null, weight_kg numeric(6,2) not null, price numeric(8,2) not null, booked_at timestamp not null, promised_on date not null, delivered_at timestamp, status text not null);
create table route (route_id int generated always as identity primary key, route_date date not null, depot_id int not null references depot, courier_id int not null references courier, vehicle_id int not null references vehicle, distance_km numeric(6,1));
create table delivery_attempt (attempt_id int generated always as identity primary key, parcel_id int not null references parcel, route_id int not null references route, attempted_at timestamp not null, result text not null);
create table claim (claim_id int generated always as identity primary key, parcel_id int not null references parcel, reason text not null, opened_on date not null, claimed_amount numeric(8,2) not null, paid_amount numeric(8,2), closed_on date);
create table invoice (invoice_id int generated always as identity primary key, invoice_number text not null unique, customer_id int not null references customer, invoice_date date not null, due_date date not null, net_amount numeric(10,2) not null, vat_amount numeric(10,2) not null, total_amount numeric(10,2) not null, paid_on date, status text not null);
create table fuel_purchase (fuel_purchase_id int generated always as identity primary key, vehicle_id int not null references vehicle, purchased_on date not null, litres numeric(6,2) not null, amount numeric(8,2) not null);
create table pickup (pickup_id int generated always as identity primary key, customer_id int not null references customer, pickup_date date not null, time_window text not null, parcels_expected int, courier_id int references courier, status text not null);

insert into depot values (1,'Leeds Central','Leeds','14 Gelderd Road','0113 496 0110','2014-05-01'),(2,'Hull Docks','Hull','3 Hedon Way','01482 496 020','2017-09-01'),(3,'Sheffield East','Sheffield','88 Attercliffe Common','0114 496 0330','2016-02-15'),(4,'York','York','21 Clifton Moor Gate','01904 496 044','2021-06-01');
insert into courier values (1,'Gareth','Pugh','07700 900101',1,'employee','2015-03-02',null),(2,'Aisha','Rahman','07700 900114',1,'employee','2019-08-19',null),(3,'Marek','Wrona','07700 900127',1,'subcontractor','2022-01-10',null),(4,'Denise','Hartley','07700 900133',2,'employee','2017-09-04',null),(5,'Callum','Stead','07700 900148',2,'employee','2021-11-01','2026-03-31'),
(6,'Yusuf','Adeyemi','07700 900152',2,'employee','2026-04-07',null),(7,'Lorraine','Beck','07700 900169',3,'employee','2016-02-15',null),(8,'Tariq','Mansour','07700 900175',3,'subcontractor','2020-10-05',null),(9,'Shaun','Illingworth',null,3,'employee','2018-04-23','2025-08-15'),(10,'Petra','Vlk','07700 900196',4,'employee','2021-06-01',null),(11,'Owen','Tasker','07700 900203',4,'subcontractor','2024-02-19',null);
insert into vehicle values (1,'YK21 HTD','Ford Transit','van','diesel',1,'2021-04-12','2027-04-11',true),(2,'YJ19 KRM','Mercedes Sprinter','van','diesel',1,'2019-06-03','2026-11-02',true),(3,'YD23 EVX','Ford E-Transit','van','electric',1,'2023-09-18','2026-12-17',true),(4,'YC18 LPO','Iveco Daily','truck','diesel',1,'2018-03-26','2026-10-25',true),
(5,'YX20 BNA','Vauxhall Vivaro','van','diesel',2,'2020-10-01','2027-01-30',true),(6,'YF22 TWS','Mercedes Sprinter','van','diesel',2,'2022-03-14','2027-03-13',true),(7,'YN17 DZE','Ford Transit','van','diesel',3,'2017-05-08','2026-05-07',false),(8,'YS21 GJC','Renault Master','van','diesel',3,'2021-08-30','2026-10-29',true),
(9,'YP24 EVL','Vauxhall Vivaro Electric','van','electric',3,'2024-05-20','2027-05-19',true),(10,'YE20 MHU','Renault Master','van','diesel',4,'2020-02-10','2027-02-09',true),(11,'YB22 CFR','Iveco Daily','truck','diesel',3,'2022-11-07','2026-11-06',true);
insert into service values (1,'Standard',4.9,0.35,3,30),(2,'Express',8.9,0.55,1,30),(3,'Same Day',19.5,0.8,0,20),(4,'Economy',3.6,0.3,5,15);
insert into customer
select g,case when b then (array['Aire','Calder','Pennine','Whitby','Kirkgate','Holbeck','Ridings','Moorland','Swale','Derwent','Castlegate'])[1+g%11]||' '||(array['Candles','Cycle Parts','Pharmacy','Books','Electronics','Pet Supplies','Garden Tools','Tea Merchants','Fabrics','Print Works','Optics','Toys','Coffee Roasters'])[1+g%13] else n end,case when b then 'business' else 'private' end,case when b then n end,
 case when pg_temp.r(g,'mail',14)=0 then null else 'post'||g||'@mail.example' end,case when pg_temp.r(g,'tel',9)=0 then null else '01632 960'||lpad((g*6)::text,3,'0') end,(array['Leeds','Leeds','Hull','Sheffield','York','Bradford','Leeds','Wakefield','Sheffield'])[1+pg_temp.r(g,'city',9)],
 case when b then (array[30,30,14,30])[1+pg_temp.r(g,'terms',4)] end,case when g<=75 then date '2018-02-05'+g*33 else date '2025-01-06'+(g-76)*8+pg_temp.r(g,'reg',6) end,g in (33,58,91)
from (select g,g<=42 or (g<=143 and pg_temp.r(g,'type',100)<45) b,(array['Helen','Imran','Ruth','Stephen','Chloe','Ahmed','Joan','Patrick','Mei','Daniel','Fatima','Roger','Ewa'])[1+g*5%13]||' '||(array['Ackroyd','Begum','Crossley','Dyson','Ellwood','Firth','Gledhill','Hussain','Iqbal','Jagger','Kaye','Lockwood','Mellor','Naylor','Oldroyd','Priestley','Rushworth'])[1+g*3%17] n from generate_series(1,154) g) x;

create temp table p as
select row_number() over (order by booked_at,g)::int id,x.* from (
 select g,sv,fate,d+case when d='2026-10-14' then time '07:30'+pg_temp.r(g,'min',145)*interval '1 minute' when sv=3 then time '08:00'+pg_temp.r(g,'min',230)*interval '1 minute' else time '08:00'+pg_temp.r(g,'min',600)*interval '1 minute' end booked_at,
  case pg_temp.r(g,'tries',100)/3 when 0 then 3 when 1 then 2 when 2 then 2 when 3 then 2 else 1 end tries,
  pg_temp.wd(d+(case sv when 3 then 0 when 2 then 1 when 1 then 1+pg_temp.r(g,'way',3) else 2+pg_temp.r(g,'way',4) end)+(case when pg_temp.r(g,'delay',100)<8 then 1+pg_temp.r(g,'days',6) else 0 end)) first_try,
  pg_temp.wd(d+(array[3,1,0,5])[sv]) promised,(array[1,3,1,2,4,1,3,1,2,3])[1+pg_temp.r(g,'to',10)] dest
 from (select g,(array[1,2,1,1,4,2,1,3,1,4,1,2,1])[1+pg_temp.r(g,'service',13)] sv,pg_temp.r(g,'fate',1000) fate,pg_temp.wd(date '2025-01-02'+floor(650.6*power(g/7000.0,0.88))::int) d from generate_series(1,7000) g) y
 where pg_temp.r(g,'season',100)>=(array[30,27,15,14,12,16,22,25,10,8,3,0])[extract(month from d)::int]) x;
update p set tries=3 where fate between 24 and 38;
create temp table a as
select id,k,d,d+case when sv=3 and k=1 then time '13:00'+pg_temp.r(id*5+k,'at',290)*interval '1 minute' else time '08:40'+pg_temp.r(id*5+k,'at',520)*interval '1 minute' end t,k=tries is_last,fate,dest
from (select p.*,k,case k when 1 then first_try when 2 then pg_temp.wd(first_try+1) else pg_temp.wd(pg_temp.wd(first_try+1)+1) end d from p cross join generate_series(1,3) k where k<=tries) x where fate>=24 or (fate>=18 and booked_at>='2026-09-21');
insert into parcel
select id,'NX'||(4100000+id*13),c,sv,o,dest,(array['Amy','Brian','Carol','Dev','Elsie','Frank','Gita','Harry','Isla','Jack','Khadija'])[1+id%11]||' '||(array['Abbott','Bolton','Chadwick','Denton','Emmett','Farrar','Greenwood','Hirst','Ingham','Jowett','Khan','Lister','Marsden'])[1+id%13],
 case dest when 1 then (array['Leeds','Leeds','Bradford','Wakefield','Harrogate','Leeds'])[1+pg_temp.r(id,'town',6)] when 2 then (array['Hull','Hull','Beverley'])[1+pg_temp.r(id,'town',3)] when 3 then (array['Sheffield','Rotherham','Sheffield','Doncaster'])[1+pg_temp.r(id,'town',4)] else (array['York','York','Selby'])[1+pg_temp.r(id,'town',3)] end,
 w,round(s.base_price*(case when booked_at<'2026-01-01' then 0.95 else 1 end)+s.price_per_kg*w,2),booked_at,promised,case when st='delivered' then t end,st
from (select p.*,l.t,pg_temp.r(p.id,'from',10) f,round((0.2+power(pg_temp.r(p.id,'kg',1000)/1000.0,2.4)*(case sv when 4 then 13 when 3 then 17 else 27 end))::numeric,2) w,
  case when fate<18 then 'cancelled' when l.t is null then 'lost' when l.t<'2026-10-14 10:00' then case when fate between 24 and 38 then 'returned' else 'delivered' end when exists (select from a where a.id=p.id and a.d='2026-10-14' and a.t>='2026-10-14 10:00') then 'out_for_delivery' when booked_at>='2026-10-14' then 'booked' else 'in_transit' end st
  from p left join (select id last_id,t from a where is_last) l on last_id=p.id) x
join service s on s.service_id=sv cross join lateral (select (array[1,1,1,3,2,1,3,4,1,2])[1+f] o) y
cross join lateral (select count(*)::int n from customer where registered_on<=booked_at::date) m cross join lateral (select 1+floor(n*power(pg_temp.r(id,'who',100000)/100000.0,1.9))::int w1) z
cross join lateral (select case when w1>12 and pg_temp.r(w1,'gone',5)=0 and booked_at::date>date '2025-08-01'+pg_temp.r(w1,'until',420) then 2+id%11 else w1 end c) q order by id;
insert into route (route_date,depot_id,courier_id,vehicle_id,distance_km)
select d,depot_id,c.courier_id,v.vehicle_id,case when d<'2026-10-14' then (array[74,96,82,61])[depot_id]+pg_temp.r(d-date '2025-01-01','km'||depot_id,520)/10.0 end
from (select d::date d,depot_id from generate_series(timestamp '2025-01-02','2026-10-14','1 day') d,depot where extract(isodow from d)<7) x
cross join lateral (select courier_id from courier c where c.depot_id=x.depot_id and hired_on<=d and (left_on is null or left_on>=d) order by pg_temp.r((d-date '2025-01-01')*20+courier_id,'shift',1000)+courier_id%3*130 limit 1) c
cross join lateral (select vehicle_id from vehicle v where v.depot_id=x.depot_id and (in_service or d<'2026-05-07') order by pg_temp.r((d-date '2025-01-01')*20+vehicle_id,'van',1000)+vehicle_id%4*110 limit 1) v order by d,depot_id;
insert into delivery_attempt (parcel_id,route_id,attempted_at,result)
select id,route_id,t,case when is_last and fate not between 24 and 38 then 'delivered' when is_last then 'refused' else (array['nobody_home','nobody_home','wrong_address','nobody_home','business_closed'])[1+pg_temp.r(id*5+k,'why',5)] end
from a join route r on r.route_date=a.d and r.depot_id=a.dest where t<'2026-10-14 10:00' order by t,id;
insert into claim (parcel_id,reason,opened_on,claimed_amount,paid_amount,closed_on)
select parcel_id,reason,o,amount,case when c<='2026-10-13' then case when pg_temp.r(parcel_id,'ok',10)<7 then amount when pg_temp.r(parcel_id,'ok',10)<9 then 0 else round(amount/2,2) end end,case when c<='2026-10-13' then c end
from (select parcel_id,case when status='lost' then 'lost' when delivered_at::date>promised_on then 'late' else 'damaged' end reason,coalesce(delivered_at::date,promised_on+9)+1+pg_temp.r(parcel_id,'wait',4) o,round(12+pg_temp.r(parcel_id,'value',26000)/100.0,2) amount from parcel where status='lost' or (status='delivered' and (pg_temp.r(parcel_id,'broken',90)=0 or (delivered_at::date>promised_on and pg_temp.r(parcel_id,'angry',14)=0)))) x
cross join lateral (select o+6+pg_temp.r(parcel_id,'settle',35) c) y where o<='2026-10-13' order by o,parcel_id;
insert into invoice (invoice_number,customer_id,invoice_date,due_date,net_amount,vat_amount,total_amount,paid_on,status)
select 'INV-'||to_char(d,'YYMM')||'-'||lpad(row_number() over (partition by d order by customer_id)::text,3,'0'),customer_id,d,d+terms,net,round(net*0.2,2),net+round(net*0.2,2),case when s='paid' then paid end,s
from (select customer_id,payment_terms_days terms,(date_trunc('month',booked_at)+interval '1 month')::date d,sum(price) net from parcel join customer using (customer_id) where customer_type='business' and status<>'cancelled' and booked_at<'2026-10-01' group by 1,2,3) x
cross join lateral (select customer_id*400+(d-date '2025-01-01') k) y cross join lateral (select d+terms-9+pg_temp.r(k,'pay',case when pg_temp.r(k,'slow',6)=0 then 45 else 14 end) paid) z
cross join lateral (select case when pg_temp.r(k,'void',70)=0 then 'cancelled' when paid>'2026-10-13' or pg_temp.r(k,'never',60)=0 and d>'2026-01-01' or customer_id in (33,58) and d>='2026-05-01' then 'open' else 'paid' end s) q order by d,customer_id;
insert into fuel_purchase (vehicle_id,purchased_on,litres,amount)
select vehicle_id,d,l,round(l*(1.38+pg_temp.r(d-date '2025-01-01','pump',14)/100.0),2)
from (select v.vehicle_id,pg_temp.wd(date '2025-01-03'+k*(6+vehicle_id%3)+pg_temp.r(k*20+vehicle_id,'day',4)) d,round(31+vehicle_id%4*4+(vehicle_type='truck')::int*22+pg_temp.r(k*20+vehicle_id,'litres',2400)/100.0,2) l,in_service from vehicle v,generate_series(0,110) k where fuel_type='diesel') x where d<=(case when in_service then date '2026-10-13' else '2026-05-06' end) order by d,vehicle_id;
insert into pickup (customer_id,pickup_date,time_window,parcels_expected,courier_id,status)
select c,d,(array['08-10','10-12','12-14','14-16','16-18'])[1+pg_temp.r(g,'window',5)],case when pg_temp.r(g,'say',8)=0 then null else 1+pg_temp.r(g,'many',12) end,case when d<='2026-10-15' then (array[1,2,3,4,7,8,10,11])[1+pg_temp.r(g,'by',8)] end,case when pg_temp.r(g,'off',15)=0 then 'cancelled' when d<'2026-10-14' then 'done' else 'planned' end
from (select g,pg_temp.wd(date '2026-04-01'+g*202/820) d,1+floor(42*power(pg_temp.r(g,'caller',1000)/1000.0,1.4))::int c from generate_series(1,820) g) x order by d,g;
drop table a; drop table p; drop function pg_temp.r(bigint,text,int); drop function pg_temp.wd(date);
