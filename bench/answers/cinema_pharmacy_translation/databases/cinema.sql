-- A small town's cinema with three halls
create table halls (id serial primary key, name text not null, seats int not null, has_3d boolean not null);
create table films (id serial primary key, title text not null, genre text not null, director text not null, duration_minutes int not null, age_rating text not null, language text not null, release_date date not null);
create table staff (id serial primary key, full_name text not null, role text not null, phone text, hourly_wage numeric(6,2) not null, hired_on date not null, left_on date);
create table screenings (id serial primary key, film_id int not null references films(id), hall_id int not null references halls(id), starts_at timestamp not null, is_3d boolean not null default false, cancelled boolean not null default false);
create table tickets (id serial primary key, screening_id int not null references screenings(id), seat text not null, ticket_type text not null, channel text not null, price numeric(6,2) not null, sold_at timestamp not null, refunded boolean not null default false);
create table snacks (id serial primary key, name text not null, category text not null, price numeric(6,2) not null, stock int not null, reorder_level int not null);
create table snack_sales (id serial primary key, snack_id int not null references snacks(id), staff_id int references staff(id), quantity int not null, amount numeric(8,2) not null, sold_at timestamp not null);
create table shifts (id serial primary key, staff_id int not null references staff(id), work_date date not null, hours numeric(4,1) not null);
insert into halls (name,seats,has_3d) values ('Grand',86,true),('Studio',44,false),('Attic',27,false);
insert into films (title,genre,director,duration_minutes,age_rating,language,release_date)
select t, (array['drama','comedy','thriller','family','drama','documentary','comedy','horror','family'])[1+g%9],
 (array['Mira Olsen','Tomas Reyes','Hanna Weiss','Karim Nasser','Judith Amory','Leo Castellan','Ingrid Falk'])[1+(g*g+g/3)%7],
 84+(g*g*7+g*5)%71, (array['12','12','16','0','12','6','12','18','0'])[1+g%9], (array['English','English','French','English','Arabic','English','Spanish'])[1+g%7], date '2024-11-05'+g::int*18
from unnest(array['The Salt Road','Lanterns in June','Cold Harbour','Pip and the Paper Whale','My Father''s Orchard','Nine Bridges','Two Left Shoes','The Cellar Door','Moonbeam Express','Quiet Water',
'A Wedding in Lisbon','Night Ferry','The Littlest Dragon','Letters to Samira','Ice and Iron','The Bad Lodger','Whisper Hill','Otto the Otter','The Glass Piano','Cousins',
'Red Ledger','Captain Marmalade','Winter Wheat','Bees of the Valley','Second Honeymoon','The Hollow','Balloon Summer','After the Rain Came','Room for One More','Dead Reckoning Street',
'The Wishing Train','Amber','The Long Shift','Uncle Bruno Returns','The Attic Children','Zara and the Stars','Northbound','Deep Blue Silence','Grandma''s Heist','The Last Lighthouse']) with ordinality x(t,g);
insert into films (title,genre,director,duration_minutes,age_rating,language,release_date) values
('Snow Over Aleppo','drama','Karim Nasser',127,'12','Arabic','2026-12-24'),('The Robot Next Door','family','Judith Amory',93,'0','English','2027-01-14'),('Midnight Tenant','thriller','Hanna Weiss',109,'16','English','2027-02-04');
insert into staff (full_name,role,phone,hourly_wage,hired_on,left_on) values
('Petra Lindholm','manager','555-0101',27.50,'2016-03-01',null),('Samir Haddad','projectionist','555-0102',21.40,'2018-09-15',null),('Nora Whitfield','projectionist',null,19.80,'2021-02-01',null),
('Jonas Becker','box office','555-0104',15.60,'2022-05-10',null),('Lucia Romano','box office','555-0105',15.20,'2023-01-09',null),('Ben Adeyemi','snack bar','555-0106',14.30,'2023-06-20',null),
('Chloe Martin','snack bar',null,14.10,'2024-10-01',null),('Omar Farouk','snack bar','555-0108',14.00,'2025-03-17',null),('Greta Holm','cleaner','555-0109',14.70,'2019-11-04',null),
('Victor Pane','box office','555-0110',15.90,'2020-08-01','2025-09-30'),('Tilda Marsh','snack bar',null,13.80,'2024-02-12','2026-04-15'),('Ivan Kolar','cleaner','555-0112',14.40,'2026-02-02',null);
insert into screenings (film_id,hall_id,starts_at,is_3d,cancelled)
select case when 1+(g+(g*g*3)%17)/11>=40 then 36+(g*g+g/2)%5 else 1+(g+(g*g*3)%17)/11 end, (array[1,2,1,3,1,2])[1+(g*g+g/5)%6], date '2024-12-10'+(g*17/10)+(array[time '15:00',time '17:30',time '20:15',time '20:00'])[1+(g*3+g/7)%4], false, g%37=9
from generate_series(1,438) g;
delete from screenings where starts_at<'2026-12-01' and (id%4=3 and extract(month from starts_at) in (6,7) or id%7=2 and extract(month from starts_at) in (2,9) or id%9=5 and extract(month from starts_at)=5 or id%5=1 and extract(month from starts_at)=10);
update films f set release_date=least(release_date,(select min(starts_at)::date from screenings where film_id=f.id));
update screenings set is_3d=true where hall_id=1 and film_id%4=0;
insert into tickets (screening_id,seat,ticket_type,channel,price,sold_at,refunded)
select id, chr(65+(k*3+id)%7)||(1+(k*5+id)%12), ty, case when (id*7+k*k*3)%10<4 then 'online' else 'box office' end,
 case ty when 'adult' then 9.5 when 'student' then 7.5 when 'senior' then 7 else 6 end + case when is_3d then 2 else 0 end, sold, cancelled or (id*13+k*29)%53=4
from (select s.*, k, (array['adult','adult','child','adult','student','senior','adult','child','student','adult','adult'])[1+(id*id+k*k*3+k)%11] ty,
 starts_at - ((k*k*37+id*11)%160)*interval '47 minutes' sold
 from screenings s, generate_series(1, 2+(id*id*5+film_id*film_id*11)%9 + case when extract(isodow from starts_at)=6 then 3 when film_id in (14,27) then 2 else 0 end) k) x
where sold<'2026-12-09 09:40' order by sold, id, k;
insert into snacks (name,category,price,stock,reorder_level) values
('Popcorn small','popcorn',3.20,240,80),('Popcorn large','popcorn',5.40,65,80),('Caramel popcorn','popcorn',5.90,90,40),('Cola','drinks',2.90,130,60),('Lemonade','drinks',2.80,22,40),('Sparkling water','drinks',2.20,75,40),
('Coffee','drinks',2.60,310,100),('Beer','drinks',4.10,48,36),('Nachos with cheese','hot food',5.70,34,30),('Hot dog','hot food',4.80,11,25),('Gummy bears','sweets',2.40,58,20),('Chocolate bar','sweets',1.90,96,30),('Liquorice','sweets',2.10,17,15),('Vanilla ice cream','ice cream',3.40,9,24),('Strawberry ice cream','ice cream',3.50,31,24);
insert into snack_sales (snack_id,staff_id,quantity,amount,sold_at)
select s.id, st, q, q*price, wh from (select g, 1+floor(15*power((g*g*7+g*31)%1013/1013.0,1.5))::int sn, 1+(g*g+g/4)%7%3 q, date '2024-12-11'+g*727/1299+time '14:05'+(g*37)%440*interval '1 minute' wh,
 case when g%29=3 then null else (array[6,7,6,11,6,7,8,8])[1+(g*5+g/9)%8] end st0 from generate_series(1,1299) g) x
cross join lateral (select case when st0=8 and wh<'2025-03-17' then 6 when st0=11 and wh>'2026-04-15' then 8 else st0 end st) y join snacks s on s.id=sn order by g;
insert into shifts (staff_id,work_date,hours)
select s.id, d::date, 4+(extract(doy from d)::int*s.id+s.id*s.id)%9*0.5 from generate_series(date '2024-12-10',date '2026-12-13',interval '1 day') d, staff s
where (extract(doy from d)::int*5+s.id*5)%(6+s.id%4)=1 and d>=hired_on and (left_on is null or d<=left_on) order by d,s.id;
