-- Music festival: three days every August
create table stage (id serial primary key, name text not null unique, capacity int not null, is_covered boolean not null default false, manager_name text);
create table artist (id serial primary key, name text not null, genre text not null, country text not null, agent_email text, created_at timestamp not null);
create table performance (id serial primary key, artist_id int not null references artist(id), stage_id int not null references stage(id), starts_at timestamp not null, ends_at timestamp not null, fee numeric(10,2), status text not null default 'provisional');
create table ticket_type (id serial primary key, name text not null, price numeric(8,2) not null, includes_camping boolean not null);
create table ticket_sale (id serial primary key, ticket_type_id int not null references ticket_type(id), buyer_name text not null, buyer_email text, channel text not null, quantity int not null, unit_price numeric(8,2) not null, total_amount numeric(10,2) not null, sold_at timestamp not null, refunded_at timestamp);
create table vendor (id serial primary key, name text not null, category text not null, contact_name text, phone text);
create table vendor_booking (id serial primary key, vendor_id int not null references vendor(id), festival_year int not null, pitch_number text not null, pitch_fee numeric(8,2) not null, booked_on date not null, paid_on date);
create table volunteer (id serial primary key, full_name text not null, email text, phone text, team text, tshirt_size text, signed_up_on date not null, withdrew_on date);
create table volunteer_shift (id serial primary key, volunteer_id int not null references volunteer(id), shift_date date not null, starts_at time not null, hours numeric(4,1) not null, status text not null);

insert into stage (name, capacity, is_covered, manager_name) values ('Main Stage',12000,false,'Petra Holm'),('River Stage',4500,false,'Owen Clarke'),('Barn',900,true,'Leila Nasser'),('Forest Stage',2200,false,null),('Acoustic Tent',350,true,'Tomas Varga');

insert into artist (name, genre, country, agent_email, created_at)
select (array['Velvet','Paper','Northern','Electric','Hollow','Golden','Silent','Crooked','Lunar','Wild','Midnight'])[1+g%11]||' '||(array['Foxes','Lanterns','Harbour','Tigers','Choir','Echo','Parade','Rivers','Machines','Orchard','Sisters','Radio','Kites'])[1+g%13],
 (array['Rock','Indie','Electronic','Folk','Rock','Hip-hop','Jazz','Indie','Rock','Pop'])[1+(g*g+g/7)%10],
 (array['Ireland','Germany','Lebanon','Sweden','United Kingdom','United Kingdom','France','Morocco','Spain'])[1+(g*5+g/9)%9],
 case when g%8=3 then null else 'booking'||g||'@agents.example' end, timestamp '2024-07-08 09:00'+g*interval '5 days 3 hours'
from generate_series(1,118) g;

-- 30 slots a day: 4 on the Main Stage, 6, 7, 5 and 8 on the others
insert into performance (artist_id, stage_id, starts_at, ends_at, fee, status)
select 1+(n*37+y*41)%118, s, t, t+case when s=1 then interval '75 minutes' else interval '50 minutes' end,
 case when n%29=11 then null else (case s when 1 then 9000+k*k*2300 when 2 then 3200+k*610 when 3 then 1100+k*170 when 4 then 1700+k*260 else 300+k*45 end)+(n*173+y*59)%700 end,
 case when n*n%31=(array[5,8,10])[y+1] then 'cancelled' when y=2 and n%9=4 then 'provisional' else 'confirmed' end
from (select y, d, s, k, (row_number() over (partition by y order by d, s, k))::int n,
  (array[date '2024-08-09',date '2025-08-08',date '2026-08-07'])[y+1]+d+time '23:00'-((array[4,6,7,5,8])[s]-k+1)*(case when s=1 then interval '2 hours' else interval '80 minutes' end) t
 from generate_series(0,2) y, generate_series(0,2) d, generate_series(1,5) s, lateral generate_series(1,(array[4,6,7,5,8])[s]) k) x
order by y, n;

insert into ticket_type (name, price, includes_camping) values ('Weekend',165,false),('Weekend + Camping',210,true),('Friday',68,false),('Saturday',79,false),('Sunday',62,false),('VIP',345,true),('Student Weekend',120,false);

insert into ticket_sale (ticket_type_id, buyer_name, buyer_email, channel, quantity, unit_price, total_amount, sold_at, refunded_at)
select tt.id, (array['Anna','Ben','Chloe','Daniel','Emma','Faisal','Grace','Henry','Isla','Jack','Karim','Laura','Mona','Nils','Olivia','Paul','Rania','Simon','Tara','Yusuf'])[1+(n*7+n/20)%20]||' '||(array['Adler','Byrne','Costa','Dunne','Eriksen','Fischer','Gallagher','Haddad','Ivers','Jensen','Khoury','Lang','Murphy','Novak','Osei','Price','Quinn'])[1+(n*5+n/17)%17],
 case when n%14=9 then null else 'fan'||n||'@post.example' end,
 case when (n*577)%100<66 then 'website' when (n*577)%100<87 then 'box office' else 'partner' end,
 q, u, q*u, t, case when (n*n+n/5)%37=12 and t+interval '9 days'<'2026-07-08' then t::date+2+n%6+time '09:20'+n*13%490*interval '1 minute' end
from (select n, t, 1+(n*n+n/3)%7%5 q, (n*7919)%1000 h from (
  select (row_number() over (order by d, k))::int n, d+interval '7 hours 12 minutes'+k*interval '71 minutes' t
  from generate_series(timestamp '2024-07-08','2026-07-08','1 day') d,
  lateral generate_series(1, case when d='2026-07-08' then 2 when extract(month from d) in (9,10) or (extract(month from d)=8 and extract(day from d)>10) then 0
   else (array[2,2,3,4,5,7,9,10,0,0,3,4])[extract(month from d)::int]+(extract(doy from d)::int%5=2)::int-(extract(year from d)=2025 and extract(month from d) in (3,6))::int end) k) a) b
join ticket_type tt on tt.id=case when h<310 then 1 when h<520 then 2 when h<610 then 3 when h<775 then 4 when h<850 then 5 when h<905 then 6 else 7 end
cross join lateral (select case when extract(month from t) in (11,12,1,2) then round(tt.price*0.9,2) else tt.price end u) p order by n;

insert into vendor (name, category, contact_name, phone)
select name, cat, case when i%9=4 then null else (array['Marta','Joe','Hiba','Stefan','Ruth','Colm','Dina'])[1+i%7]||' '||(array['Weiss','Kelly','Sabbagh','Moreau','Lund'])[1+i%5] end, case when i%13=6 then null else '555 0'||(140+i*17) end
from (select row_number() over ()::int i, name, cat from (values
 ('Dough & Co','food'),('Falafel Corner','food'),('The Hop Wagon','drinks'),('Burger Barn','food'),('Smoothie Lab','drinks'),('Silver Moon Jewellery','crafts'),('Noodle Box','food'),('Band Shirts Direct','merchandise'),('Taco Libre','food'),('Cider Press','drinks'),
 ('Clay & Fire','crafts'),('Crepe Escape','food'),('Vinyl Revival','merchandise'),('Beirut Grill','food'),('Coffee Cart 22','drinks'),('Henna by Salma','crafts'),('Green Plate','food'),('Festival Hats','merchandise'),('Wood Fired Pizza','food'),('Gin Garden','drinks'),
 ('Curry Club','food'),('Leather Lane','crafts'),('Ice Cream Annie','food'),('Lemonade Stand','drinks'),('Fish Shack','food'),('Poster Press','merchandise'),('Waffle Works','food')) v(name,cat)) x;
insert into vendor_booking (vendor_id, festival_year, pitch_number, pitch_fee, booked_on, paid_on)
select v.id, y, chr(65+v.id%4)||(10+v.id), (case v.category when 'drinks' then 1450 when 'food' then 1100 when 'merchandise' then 800 else 450 end)+(v.id*37)%190+(y-2024)*60, b, case when y=2026 and v.id%4=1 or y=2025 and v.id=20 then null else b+6+(v.id*5)%30 end
from vendor v, generate_series(2024,2026) y, lateral (select case when y=2024 then date '2024-07-08'+v.id%9 else make_date(y,1,20)+(v.id*11)%120 end b) z
where (v.id*5+y*3)%7<>2 and not (y=2024 and v.id>22) order by y, b;
update vendor_booking set paid_on=booked_on+5 where festival_year=2024;

insert into volunteer (full_name, email, phone, team, tshirt_size, signed_up_on, withdrew_on)
select (array['Amir','Beth','Carlos','Dora','Erik','Fatima','George','Hannah','Ivan','Julia','Kevin','Lina','Marco','Nadia','Oscar','Paula','Rami','Sofia','Tim','Wanda'])[1+g%20]||' '||(array['Abbott','Bauer','Cohen','Diaz','Evans','Farah','Greene','Hoffman','Issa','Jones','Klein','Lopez','Mansour','Nolan','Owens','Peters','Rossi'])[1+g%17],
 'vol'||g||'@post.example', case when g%6=1 then null else '555 1'||(100+g*2) end,
 case when g>300 and g%3=0 then null else (array['Gate','Bar','Clean-up','Stage crew','Gate','Info point','Bar','First aid','Gate','Clean-up','Bar'])[1+(g*7+g/11*3)%11] end,
 (array['S','M','L','M','XL','L'])[1+(g*3+g/5)%6], s, case when g%19=7 then least(s+12+g%20, date '2026-07-07') end
from generate_series(1,318) g, lateral (select case when g<=80 then date '2024-07-08'+g%28 when g<=195 then date '2025-02-03'+(g-80)*(g-80)/80 else date '2026-02-09'+((g-195)*1.21)::int end s) x;

insert into volunteer_shift (volunteer_id, shift_date, starts_at, hours, status)
select v.id, f+(v.id+k)%3, (array[time '08:00','12:00','16:00','20:00'])[1+(v.id*3+k)%4], (array[4,6,5,4.5])[1+(v.id+k*3)%4],
 case when f>'2026-07-08' then 'planned' when (v.id*13+k*7+extract(year from f)::int)%17=3 or v.id%41=5 then 'no-show' else 'done' end
from volunteer v, unnest(array[date '2024-08-09','2025-08-08','2026-08-07']) f, generate_series(1,3) k
where v.signed_up_on<f and (v.withdrew_on is null or v.withdrew_on>f) and (f-v.signed_up_on<250 or v.id%3=1) and not (k=3 and v.id%2=0) order by f, v.id, k;
