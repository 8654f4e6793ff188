create table owner (
  owner_id int generated always as identity primary key,
  first_name text not null, last_name text not null, city text not null, phone text,
  registered_on date not null, balance_cents int not null default 0
);
comment on column owner.balance_cents is 'negative: the owner owes us';
insert into owner (first_name,last_name,city,phone,registered_on,balance_cents)
select (array['Martha','Colin','Priya','Joel','Nadia','Owen','Lucy','Samir','Helen','Victor','Tessa'])[1+i%11],
 (array['Abbot','Varga','Osei','Pike','Lindqvist','Moreau','Hale','Novak','Farrow','Quill','Desai','Byrne','Kowal'])[1+i%13],
 (array['Ashcombe','Ashcombe','Ashcombe','Millbrook','Millbrook','Fenwick','Old Dunley'])[1+abs(hashint4(i))%7],
 case when i%12<>5 then '0555 '||lpad((abs(hashint4(i+5))%1000000)::text,6,'0') end,
 date '2019-02-01' + abs(hashint4(i+77))%2470,
 case when abs(hashint4(i+31))%5=0 then -(1500+abs(hashint4(i+61))%42000) when abs(hashint4(i+31))%5=1 then 500+abs(hashint4(i+61))%9000 else 0 end
from generate_series(1,140) i;

create table animal (
  animal_id int generated always as identity primary key,
  owner_id int not null references owner, name text not null, species text not null, breed text,
  sex char(1) check (sex in ('m','f')), born_on date, neutered boolean not null default false, died_on date,
  mother_id int references animal
);
insert into animal (owner_id,name,species,breed,sex,born_on,neutered,died_on)
select 1+abs(hashint4(i+21))%132, (array['Biscuit','Luna','Pepper','Max','Olive','Ziggy','Mabel','Rufus','Nori','Tofu','Juno','Bramble','Otis','Pixel','Hazel','Bandit','Clover'])[1+abs(hashint4(i+3))%17],
 sp, case sp when 'dog' then (array['labrador','beagle','whippet','terrier'])[1+h%4] when 'cat' then (array['siamese','shorthair',null])[1+h%3] end,
 case when h%2=0 then 'f' else 'm' end, b, h%7<4, case when h%9=0 and b + 1500 + h/9%2600 < date '2025-10-05' then b + 1500 + h/9%2600 end
from (select i, abs(hashint4(i+400)) h, (array['dog','dog','dog','dog','cat','cat','cat','rabbit','parrot','tortoise'])[1+abs(hashint4(i+40))%10] sp, date '2011-01-01'+abs(hashint4(i+44))%4900 b from generate_series(1,260) i) x;
update animal a set mother_id = m.animal_id from (select a.animal_id c, min(m.animal_id) animal_id from animal a join animal m on m.species=a.species and m.sex='f' and m.born_on < a.born_on - 700 and m.born_on > a.born_on - 2000 where a.animal_id%11=0 group by 1) m where m.c=a.animal_id;

create table vet (
  vet_id int generated always as identity primary key, name text not null, speciality text, is_partner boolean not null, started_on date not null, left_on date
);
insert into vet (name,speciality,is_partner,started_on,left_on) values
 ('Dr Edith Marlow','surgery',true,'2010-01-04',null),('Dr Tariq Benn','dentistry',true,'2014-09-01',null),
 ('Dr Sanna Kivi','exotic animals',false,'2020-03-16',null),('Dr Leo Hartnell',null,false,'2022-08-01',null),
 ('Dr Grace Uduak','dermatology',false,'2018-05-07','2024-06-30'),('Dr Felix Thorne',null,false,'2025-10-20',null);

create table visit (
  visit_id int generated always as identity primary key, animal_id int not null references animal, vet_id int not null references vet,
  booked_on date not null, visit_date date not null, status text not null, reason text not null,
  duration_minutes int, weight_kg numeric(5,2), emergency boolean not null default false
);
insert into visit (animal_id,vet_id,booked_on,visit_date,status,reason,duration_minutes,weight_kg,emergency)
select animal_id, v, least(d - case when h%10=0 then 0 else 1+h%25 end, date '2025-11-11'), d, st,
 (array['check-up','check-up','vaccination','vaccination','limping','skin problem','teeth','stomach upset','surgery'])[1+h2%9],
 case when st='done' then 10+5*(h2%9) end,
 case when st='done' then case species when 'dog' then 8+(animal_id*37%240)/10.0 when 'cat' then 3+(animal_id*37%30)/10.0 else 0.4+(animal_id%15)/10.0 end end, h%10=0
from (select a.*, h, h2, d, case when d<'2024-06-30' then (array[1,1,2,3,5,5])[1+h2%6] else (array[1,2,2,3,4,4,4])[1+h2%7] end v,
   case when d > '2025-11-11' then 'booked' when h%19=0 then 'no-show' when h%17=1 then 'cancelled' else 'done' end st
 from (select i, date '2023-01-03'+i*1065/1700 d, abs(hashint4(i+70)) h, abs(hashint4(i+7000)) h2, 1+abs(hashint4(i+9100))%248 aid from generate_series(1,1700) i) x
 join animal a on a.animal_id=aid and a.born_on < d and (a.died_on is null or a.died_on > d) order by i) y;

create table treatment (
  treatment_id int generated always as identity primary key, name text not null unique, type text not null, price_cents int not null, vat_percent numeric(4,1) not null
);
insert into treatment (name,type,price_cents,vat_percent) values
 ('Consultation','exam',4200,20),('Rabies vaccine','vaccine',3100,20),('Kennel cough vaccine','vaccine',2850,20),('Blood test','lab',6450,20),
 ('X-ray','imaging',11800,20),('Ultrasound','imaging',13500,20),('Tooth cleaning','dental',16500,20),('Tooth extraction','dental',8900,20),
 ('Neutering','surgery',21000,20),('Worming tablet','medicine',650,5),('Flea drops','medicine',1290,5),('Antibiotics','medicine',1875,5),('Microchip','exam',2400,20),('Laser therapy','therapy',5600,20);

create table visit_treatment (
  visit_id int references visit, treatment_id int references treatment, quantity int not null, price_cents int not null, primary key (visit_id, treatment_id)
);
comment on column visit_treatment.price_cents is 'price of one, on the day';
insert into visit_treatment
select v.visit_id, t.treatment_id, case when t.type='medicine' then 1+abs(hashint4(v.visit_id+t.treatment_id))%4 else 1 end, case when v.visit_date<'2025-01-01' then t.price_cents*9/10 else t.price_cents end
from visit v join treatment t on (t.treatment_id=1 and v.reason<>'vaccination') or (t.treatment_id between 2 and 13 and abs(hashint4(v.visit_id*31+t.treatment_id)) % (6+t.treatment_id) = 0)
where v.status='done';

create table invoice (
  invoice_id int generated always as identity primary key, visit_id int not null unique references visit, issued_on date not null, due_on date not null,
  paid_on date, status text not null, total_cents int not null
);
insert into invoice (visit_id,issued_on,due_on,paid_on,status,total_cents)
select visit_id, d, d+30, case when st='paid' then least(d+h%40, date '2025-11-11') end, st, t from (
 select v.visit_id, v.visit_date+1 d, abs(hashint4(v.visit_id+5)) h, sum(x.quantity*x.price_cents) t,
  case when abs(hashint4(v.visit_id+8))%40=0 then 'void' when abs(hashint4(v.visit_id+8))%23=1 or v.visit_date > '2025-10-25' then 'open' else 'paid' end st
 from visit v join visit_treatment x using (visit_id) group by v.visit_id order by 1) y;

create view open_invoice as select i.*, o.owner_id, o.last_name from invoice i join visit using (visit_id) join animal using (animal_id) join owner o using (owner_id) where i.status='open';
