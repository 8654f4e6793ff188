-- harbour office: berths, visitors, fuel dock, workshop
create function pg_temp.r(n int, k int, m int) returns int language sql immutable as $$ select ('x'||substr(md5(k||'-'||n),1,7))::bit(28)::int % m $$;
create table employee (employee_id int generated always as identity primary key, name varchar(60) not null, job varchar(30) not null, phone varchar(30), hired date not null, left_service date);
create table pier (pier_id int generated always as identity primary key, name varchar(30) not null, depth_m numeric(3,1) not null, has_power boolean not null);
create table berth (berth_id int generated always as identity primary key, pier_id int not null references pier, code varchar(6) not null unique, max_length_m numeric(4,1) not null, yearly_rate numeric(8,2), nightly_rate numeric(6,2) not null, out_of_service boolean not null default false);
create table customer (customer_id int generated always as identity primary key, name varchar(80) not null, phone varchar(30), email varchar(80), country varchar(40) not null, customer_since date not null);
create table boat (boat_id int generated always as identity primary key, customer_id int not null references customer, name varchar(40) not null, boat_type varchar(20) not null, builder varchar(30), year_built int, length_m numeric(4,1) not null, draft_m numeric(3,1), registration varchar(15), insured_until date);
create table berth_contract (contract_id int generated always as identity primary key, berth_id int not null references berth, boat_id int not null references boat, season varchar(10) not null, start_date date not null, end_date date not null, price numeric(9,2) not null, terminated_on date);
create table visitor_stay (stay_id int generated always as identity primary key, berth_id int not null references berth, boat_name varchar(40) not null, skipper varchar(60) not null, country varchar(40) not null, length_m numeric(4,1), persons int, arrival date not null, departure date not null, fee numeric(8,2) not null, status varchar(12) not null);
create table fuel_sale (fuel_sale_id int generated always as identity primary key, sold_at timestamp not null, fuel varchar(10) not null, litres numeric(7,1) not null, price_per_litre numeric(5,3) not null, amount numeric(9,2) not null, boat_id int references boat, payment varchar(10) not null, employee_id int not null references employee, voided boolean not null default false);
create table part (part_id int generated always as identity primary key, name varchar(50) not null, price numeric(8,2) not null, in_stock int not null, min_stock int not null);
create table work_order (work_order_id int generated always as identity primary key, boat_id int not null references boat, mechanic_id int references employee, job varchar(40) not null, opened date not null, promised date, finished date, status varchar(12) not null, hours numeric(5,1), total numeric(9,2));
create table work_order_part (work_order_id int not null references work_order, part_id int not null references part, quantity int not null, unit_price numeric(8,2) not null, primary key (work_order_id, part_id));
create table invoice (invoice_id int generated always as identity primary key, customer_id int not null references customer, contract_id int references berth_contract, work_order_id int references work_order, invoice_date date not null, due_date date not null, amount numeric(9,2) not null, paid_on date, cancelled boolean not null default false);

insert into employee (name,job,phone,hired,left_service) values
('Marco Vella','harbour master','+356 2155 0101','2011-03-01',null),('Rita Camilleri','office','+356 2155 0102','2015-05-18',null),('Josef Grech','dock hand','+356 2155 0110','2018-04-02',null),('Amine Trabelsi','dock hand','+356 2155 0111','2022-04-11',null),
('Luke Borg','mechanic','+356 2155 0121','2013-09-02',null),('Stefan Kranz','mechanic','+356 2155 0122','2019-02-04',null),('Karl Zammit','mechanic','+356 2155 0123','2023-03-13',null),('Paul Attard','mechanic',null,'2012-01-09','2025-10-31'),('Nadia Farrugia','office','+356 2155 0103','2024-04-01',null),('Chris Mifsud','dock hand',null,'2021-04-06','2024-10-15');
insert into pier (name,depth_m,has_power) values ('Pier A',2.4,true),('Pier B',2.8,true),('Pier C',3.5,true),('Pier D',4.5,true),('Visitor Pier',3.8,true);
insert into berth (pier_id,code,max_length_m,yearly_rate,nightly_rate,out_of_service)
select p, (array['A','B','C','D','V'])[p]||lpad(i::text,2,'0'), l, case when p<5 then round(l*l*21+900,-1) end, round(l*2.9+p,0), (p=2 and i=17) or (p=3 and i=4) or (p=5 and i=11)
from (select p, i, (array[8,10.5,13,17,12])[p]+(case when p=5 then i/6*2 else i/9*0.5 end) l from generate_series(1,5) p, lateral generate_series(1,(array[24,22,20,14,18])[p]) i) x order by p,i;

create temp table c as select g, (array['Joseph','Helga','Antoine','Maria','Simon','Karim','Giulia','Peter','Carmen','Ahmed','Ruth','Daniel','Sofia','Victor','Layla','Edward','Monica'])[1+g%17]||' '||
 (array['Abela','Busuttil','Conti','Dahl','Ellul','Fenech','Galea','Hartmann','Ivanov','Jaccarini','Khoury','Lefevre','Micallef','Norris','Pace','Rossi','Schembri','Tanti','Urso','Xuereb','Young','Zerafa','Mansour'])[1+g%23] n from generate_series(1,116) g;
insert into customer (name,phone,email,country,customer_since)
select n, case when pg_temp.r(g,1,12)=0 then null else '+356 99'||lpad((pg_temp.r(g,2,899999)+100000)::text,6,'0') end, case when pg_temp.r(g,3,9)=0 then null else lower(replace(n,' ','.'))||'@post.example' end,
 (array['Malta','Malta','Italy','Malta','Germany','Malta','United Kingdom','France','Malta','Libya','Malta'])[1+pg_temp.r(g,4,11)], case when g>104 then date '2025-07-05'+(g-104)*28 else date '2011-04-01'+pg_temp.r(g,5,4200) end from c order by g;
insert into boat (customer_id,name,boat_type,builder,year_built,length_m,draft_m,registration,insured_until)
select g-g/11, n, t, case when t='motor yacht' then (array['Azimut','Princess','Sunseeker','Beneteau'])[1+pg_temp.r(g,12,4)] when t='catamaran' then (array['Lagoon','Fountaine Pajot'])[1+pg_temp.r(g,12,2)] when t='fishing boat' then null else (array['Bavaria','Beneteau','Jeanneau','Hanse','Hallberg-Rassy'])[1+pg_temp.r(g,12,5)] end,
 case when pg_temp.r(g,13,15)>0 then 1984+pg_temp.r(g,14,41) end, l, case when t in ('motor yacht','fishing boat') then round(l*0.09,1) else round(l*0.155,1) end, case when pg_temp.r(g,15,14)>0 then 'MT-'||(3100+g*37) end,
 case when pg_temp.r(g,16,17)=0 then null when pg_temp.r(g,17,12)=0 then date '2026-06-10'-pg_temp.r(g,18,260) else date '2026-06-24'+pg_temp.r(g,18,350) end
from (select g, n, coalesce(b.max_length_m,9+pg_temp.r(g::int,10,60)/10.0)-0.2-pg_temp.r(g::int,19,19)/10.0 l, (array['sailing yacht','motor yacht','sailing yacht','sailing yacht','motor yacht','catamaran','sailing yacht','motor yacht','fishing boat','sailing yacht'])[1+pg_temp.r(g::int,11,10)] t
 from (select g::int g, n from unnest(string_to_array('Albatros,Calypso,Blue Moon,Santa Marija,Windsong,Ariadne,Sirocco,Lady Grace,Nautilus,Stella Maris,Bonita,Aurora,Mistral,Pegasus,Sea Breeze,Odysseus,Fortuna,Halcyon,Zephyr,Marlin,Nerissa,Tramontana,Dolce Vita,Orion,Penelope,Yasmina,Kittiwake,Bella Luna,Poseidon,Carpe Diem,Sandpiper,Esperanza,Tanit,Vega,Second Wind,Galatea,Corsair,Amphora,Luzzu,Seagull,Mirage,Isolde,Hermes,Sundance,Delphine,Rosalina,Freya,Medusa,Quicksilver,Tethys,Andromeda,Barracuda,Cassiopeia,Dragonfly,Electra,Firefly,Gregale,Horizon,Ithaca,Jolly Roger,Kairos,Leonora,Moby,Nomad,Ondine,Pearl,Rhapsody,Salacia,Triton,Undine,Valletta Star,Wanderer,Xanadu,Yemaya,Zingara,Anemone,Bluefin,Cormorant,Daphne,Evangeline,Felucca,Gannet,Harmony,Illusion,Juno,Katerina,Liberty,Mermaid,Nereid,Osprey,Petrel,Queen Bee,Rainbow,Saltwater,Tempest,Ulysses,Venus,Whisper,Alegria,Boreas,Circe,Diana,Eos,Fidelio,Gaia,Hera,Iris,Jasmine,Kestrel,Lorelei,Melita,Naxos,Olympia,Pandora,Rigel,Samsara,Thalassa,Urania,Vagabond,Athena,Bon Vivant,Coral,Dione,Escapade',',')) with ordinality x(n,g)) y left join berth b on b.berth_id=y.g and b.pier_id<5) z order by g;

insert into berth_contract (berth_id,boat_id,season,start_date,end_date,price,terminated_on)
select id, boat, case when summer then 'summer' else 'annual' end, s, e, round(yearly_rate*(1-0.035*(2026-y))*(case when summer then 0.66 else 1 end),0), case when gone and y=2025 then s+60+pg_temp.r(id,25,80) end
from (select *, make_date(y,m,1) s, case when summer then make_date(y,10,31) else (make_date(y,m,1)+interval '1 year')::date-1 end e, case when change>0 and y<change then 83+id*5%42 else id end boat
 from (select b.berth_id id, b.yearly_rate, k=1 or k=2 summer, k=3 or k=4 gone, case k when 5 then 2025 when 6 then 2026 else 0 end change, case when k in (1,2) or pg_temp.r(b.berth_id,21,100)<45 then 4 else 1+pg_temp.r(b.berth_id,22,12) end m
  from berth b cross join lateral (select pg_temp.r(b.berth_id,20,17) k) k where pier_id<5 and not out_of_service) x, generate_series(2023,2026) y) z
where s<='2026-07-01' and not (gone and y>2025) order by s, id;
update customer c set customer_since=x.d from (select customer_id, min(start_date)-9 d, min(start_date)>='2024-01-01' new from berth_contract join boat using (boat_id) group by 1) x where x.customer_id=c.customer_id and (x.new or c.customer_since>x.d);

insert into visitor_stay (berth_id,boat_name,skipper,country,length_m,persons,arrival,departure,fee,status)
select berth_id, (array['Sea Spirit','Moana','Anita','Bora Bora','Lazy Days','Maestro','Tortuga','La Vita','Seven Seas','Ocean Pearl','Amigo','Nordstern','Paloma','Escape','Blue Note','Serenity','Catalina','Kon Tiki','Mariposa','Salty Dog','Vento','Belle Ile','Sultana','Freedom','Summer Wine','Alba','Scirocco','Odin','Tosca','Papillon','Elena'])[1+pg_temp.r(h,31,31)],
 (array['H.','M.','P.','G.','A.','L.','S.','F.'])[1+pg_temp.r(h,32,8)]||' '||(array['Ricci','Bauer','Martin','Hughes','Esposito','Vogel','Lambert','Novak','Greco','Fischer','Evans','Papadakis','Marino','Larsen','Ferrari','Costa','Ben Ali','Hansen','Moreau'])[1+pg_temp.r(h,33,19)],
 (array['Italy','Italy','Germany','France','Italy','United Kingdom','Italy','France','Germany','Greece','Italy','Tunisia','Norway','United Kingdom'])[1+pg_temp.r(h,34,14)], max_length_m-pg_temp.r(h,35,36)/10.0, case when pg_temp.r(h,36,13)>0 then 1+pg_temp.r(h,37,6) end, a, a+n, n*nightly_rate,
 case when pg_temp.r(h,38,17)=0 then 'cancelled' when a>='2026-06-17' then 'booked' when pg_temp.r(h,38,61)=1 then 'no show' when a+n>='2026-06-17' then 'moored' else 'left' end
from (select b.*, b.berth_id*500+k h, date '2024-04-01'+5*k+b.berth_id%5+pg_temp.r(b.berth_id*500+k,39,2) a, 1+pg_temp.r(b.berth_id*500+k,40,4) n from berth b, generate_series(0,176) k where pier_id=5 and not out_of_service) x
where pg_temp.r(h,41,100)<(array[4,4,10,30,52,72,90,94,60,26,6,4])[extract(month from a)::int]*(case when a>'2026-07-10' then 0.2 when a>'2026-06-20' then 0.5 else 1 end) order by a, berth_id;

insert into fuel_sale (sold_at,fuel,litres,price_per_litre,amount,boat_id,payment,employee_id,voided)
select t, f, l, p, round(l*p,2), case when pg_temp.r(h,51,10)<6 then 1+pg_temp.r(h,52,82) end, (array['card','card','cash','account','card'])[1+pg_temp.r(h,53,5)], case when t<'2024-10-15' and pg_temp.r(h,54,3)=0 then 10 when pg_temp.r(h,54,5)<3 then 3 else 4 end, pg_temp.r(h,55,71)=0
from (select *, case when f='diesel' then 35+pg_temp.r(h,56,60)*pg_temp.r(h,57,11)+pg_temp.r(h,58,10)/10.0 else 12+pg_temp.r(h,56,70)+pg_temp.r(h,58,10)/10.0 end l,
  (case when f='diesel' then 1.489 else 1.742 end)+(extract(year from t)::int-2024)*0.045+extract(month from t)::int%4*0.012 p
 from (select h, d+time '08:00'+pg_temp.r(h,59,600)*interval '1 minute' t, case when pg_temp.r(h,60,100)<67 then 'diesel' else 'petrol' end f
  from (select d::date d, (d::date-date '2024-01-01')*10+i h, i from generate_series(timestamp '2024-04-01','2026-06-17','1 day') d, generate_series(0,6) i) x where pg_temp.r(h,61,100)<(array[5,5,11,22,34,46,62,66,42,20,8,5])[extract(month from d)::int]) y where t<'2026-06-17 10:00') z order by t;

insert into part (name,price,in_stock,min_stock) values ('Oil filter',14.9,23,10),('Fuel filter',18.5,4,10),('Impeller',37,9,6),('Antifouling paint 2.5 l',98,31,12),('Zinc anode',22.4,7,15),('V-belt',16.8,12,6),('Bilge pump',84,3,3),('Battery 100 Ah',189,5,4),('Engine oil 5 l',46,18,10),
('Shackle 10 mm',11.2,40,20),('Halyard 30 m',76,2,4),('Navigation light',58,6,3),('Propeller 17 inch',412,1,1),('Sea cock',39.5,0,5),('Fender',34,16,8),('Sail tape',12.6,11,5);
insert into work_order (boat_id,mechanic_id,job,opened,promised,finished,status,hours)
select boat_id, case when o>'2026-06-08' and pg_temp.r(g,71,2)=0 then null when o<'2025-10-10' then (array[5,6,7,8,5,6])[1+pg_temp.r(g,72,6)] else (array[5,6,7,6,5,6,6])[1+pg_temp.r(g,72,7)] end, job, o, case when pg_temp.r(g,73,8)>0 then o+7+pg_temp.r(g,74,9) end,
 case when not x and o+d<='2026-06-16' then o+d end, case when x then 'cancelled' when o+d<='2026-06-16' then 'done' when o>'2026-06-08' then 'waiting' else 'in progress' end, case when not x and o+d<='2026-06-16' then (array[9,4,3,3.5,7,5,2.5,4.5])[j]+pg_temp.r(g,75,12)/2.0 end
from (select g, o, j, (array['Antifouling','Engine service','Rigging check','Electrical repair','Hull polish','Sail repair','Propeller','Winter storage prep'])[j] job, 3+pg_temp.r(g,76,19) d, pg_temp.r(g,77,27)=0 x
 from (select g, date '2024-01-15'+g*883/430 o, (array[1,2,2,3,4,5,2,6,7,4,2,1,8])[1+pg_temp.r(g,78,13)] j from generate_series(1,430) g) y) z
cross join lateral (select boat_id from boat join customer using (customer_id) where customer_since<=o order by pg_temp.r(boat_id,3000+g,9973), boat_id limit 1) b order by o, g;
insert into work_order_part select distinct on (work_order_id, part_id) work_order_id, part_id, 1+pg_temp.r(work_order_id*5+i,81,3), price
from work_order w cross join generate_series(1,3) i join part on part_id=case when i=1 then case job when 'Antifouling' then 4 when 'Engine service' then 1 when 'Sail repair' then 16 when 'Propeller' then 13 when 'Electrical repair' then 8 when 'Rigging check' then 10 else 5 end else 1+pg_temp.r(work_order_id*5+i,82,16) end
where status in ('done','in progress') and (i=1 or pg_temp.r(work_order_id*5+i,83,3)=0) order by 1,2,i;
update work_order_part set quantity=1 where part_id in (8,13);
update work_order w set total=hours*62+coalesce((select sum(quantity*unit_price) from work_order_part p where p.work_order_id=w.work_order_id),0) where status='done';

insert into invoice (customer_id,contract_id,work_order_id,invoice_date,due_date,amount,paid_on,cancelled)
select customer_id, c, w, d, d+30, a, case when x=0 or late or p>'2026-06-16' then null else p end, x=0
from (select *, d+(case when pg_temp.r(h,91,6)=0 then 25+pg_temp.r(h,92,40) else 2+pg_temp.r(h,92,27) end) p, pg_temp.r(h,93,60) x, d>'2025-12-01' and pg_temp.r(h,94,24)=0 late
 from (select customer_id, contract_id c, null::int w, start_date-14 d, price a, contract_id*2 h from berth_contract join boat using (boat_id)
  union all select customer_id, null, work_order_id, finished, total, work_order_id*2+1 from work_order join boat using (boat_id) where status='done') y where d<='2026-06-17') z order by d, c, w;
drop table c;
drop function pg_temp.r(int,int,int);
