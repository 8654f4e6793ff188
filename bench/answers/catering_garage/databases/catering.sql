-- Catering company
create function mix(n bigint, p bigint) returns int language sql immutable as 'select (n*n*n%p)::int';
create table client (id serial primary key, name text not null, kind text not null, "contactPerson" text, email text, phone text, city text not null, "createdAt" timestamp not null);
create table venue (id serial primary key, name text not null, city text not null, "maxGuests" int not null, "hasKitchen" boolean not null);
create table menu (id serial primary key, name text not null, style text not null, "pricePerGuest" numeric(8,2) not null, "isVegetarian" boolean not null default false, "discontinuedOn" date);
create table dish (id serial primary key, "menuId" int not null references menu(id), name text not null, course text not null, "costPerPortion" numeric(6,2) not null, "containsNuts" boolean not null default false);
create table employee (id serial primary key, "fullName" text not null, role text not null, "hourlyWage" numeric(6,2) not null, phone text, "hiredOn" date not null, "leftOn" date);
create table event (id serial primary key, title text not null, "clientId" int not null references client(id), "venueId" int references venue(id), "menuId" int not null references menu(id), type text not null, "eventDate" date not null, guests int not null, "pricePerGuest" numeric(8,2) not null, status text not null, rating int, "bookedOn" date not null, notes text);
create table shift (id serial primary key, "eventId" int not null references event(id), "employeeId" int not null references employee(id), "startsAt" timestamp not null, "endsAt" timestamp not null, hours numeric(4,1) not null);
create table invoice (id serial primary key, number text not null unique, "eventId" int not null references event(id), "issuedOn" date not null, "dueOn" date not null, "netAmount" numeric(10,2) not null, "vatAmount" numeric(10,2) not null, "totalAmount" numeric(10,2) not null, status text not null, "paidOn" date);

insert into client (name,kind,"contactPerson",email,phone,city,"createdAt")
select n, case when i>26 then 'charity' else 'company' end,
 (array['Joanna','Ravi','Sile','Tomas','Bea','Owen','Hana'])[1+i%7]||' '||(array['Crane','Whitlock','Mistry','Dunne','Abbot'])[1+i%5],
 'office@'||lower(split_part(n,' ',1))||'.example', '01632 9601'||lpad((i*3)::text,2,'0'), (array['Ashford','Ashford','Millbrook','Porthaven','Ashford','Denby'])[1+i%6], timestamp '2022-01-10 09:20'+i*interval '31 days 47 minutes'
from unnest(array['Brightwater Insurance','Kestrel Software','Hollis & Grey Solicitors','Northgate Hospital Trust','Tandem Architects','Verity Bank','Orchard Motors','Peel Street Gallery','Lowell Engineering','Sundial Travel','Copperfield Books','Marlin Shipping','Foxley School','Ridgeway Dental','Quayside Estates','Juniper Cosmetics','Ashford Town Council','Hexagon Labs','Barrow Accountants','Silverline Trains','Thistle Hotels','Nimbus Energy','Cobalt Games','Fernley Farms','Wexham Theatre','Pinnacle Fitness','Open Door Shelter','River Rescue Fund','Little Acorns Trust','Denby Food Bank']) with ordinality t(n,i);
insert into client (name,kind,"contactPerson",email,phone,city,"createdAt")
select (array['Amelia','Basil','Chloe','Declan','Esme','Faisal','Gwen','Harvey','Imogen','Jamal','Kirsty','Leon','Maya','Niall','Olive'])[1+i%15]||' '||(array['Thornbury','Osei','Lister','Kapoor','Fenwick','Rossi','Blakely','Nasser'])[1+i%8],
 'private', null, case when i%6=1 then null else 'guest'||i||'@mail.example' end, case when i%11=3 then null else '07700 900'||lpad((i*7%1000)::text,3,'0') end,
 (array['Ashford','Denby','Millbrook','Ashford','Porthaven','Millbrook','Ashford'])[1+i%7], timestamp '2023-09-02 11:05'+i*interval '7 days 5 hours'
from generate_series(1,120) i;
insert into venue (name,city,"maxGuests","hasKitchen") values ('Ashford Town Hall','Ashford',320,true),('The Old Granary','Millbrook',140,true),('Lakeside Pavilion','Porthaven',220,false),('Rosewood Manor','Denby',180,true),('Station Loft','Ashford',90,false),('Harbour Room','Porthaven',110,true),('St Brannock''s Barn','Millbrook',160,false),('Glasshouse Gardens','Ashford',250,true);
insert into menu (name,style,"pricePerGuest","isVegetarian","discontinuedOn") values ('Harvest Table','buffet',34.50,false,null),('Garden Feast','buffet',29.00,true,null),('Silver Service','plated',62.00,false,null),('Smokehouse','barbecue',38.50,false,null),('Quick Bites','finger food',17.50,false,null),('Mezze Spread','buffet',31.00,false,null),('Green Plate','plated',48.00,true,null),('Afternoon Tea','finger food',22.00,true,null),('Winter Warmer','buffet',27.50,false,'2025-03-01');
insert into dish ("menuId",name,course,"costPerPortion","containsNuts")
select m, n, c, p, x from (values
(1,'Roast chicken with thyme','main',4.85,false),(1,'Honey glazed ham','main',4.20,false),(1,'Potato salad','side',0.95,false),(1,'Pear and walnut salad','starter',1.90,true),(1,'Apple crumble','dessert',1.35,false),
(2,'Stuffed peppers','main',2.75,false),(2,'Mushroom tart','main',2.60,false),(2,'Beetroot hummus','starter',0.85,false),(2,'Carrot cake','dessert',1.45,true),
(3,'Beef fillet with red wine sauce','main',13.60,false),(3,'Sea bass with fennel','main',11.25,false),(3,'Scallops on pea puree','starter',7.40,false),(3,'Dauphinoise potatoes','side',1.65,false),(3,'Chocolate and hazelnut torte','dessert',2.95,true),
(4,'Pulled pork','main',4.55,false),(4,'Beef brisket','main',6.90,false),(4,'Corn on the cob','side',0.70,false),(4,'Coleslaw','side',0.55,false),(4,'Key lime pie','dessert',1.70,false),
(5,'Mini burgers','main',2.15,false),(5,'Prawn skewers','starter',2.85,false),(5,'Cheese straws','starter',0.60,false),(5,'Brownie squares','dessert',0.90,true),
(6,'Lamb kofta','main',4.95,false),(6,'Falafel','main',1.25,false),(6,'Tabbouleh','side',0.80,false),(6,'Baba ghanoush','starter',1.05,false),(6,'Baklava','dessert',1.55,true),
(7,'Wild mushroom risotto','main',4.10,false),(7,'Goat cheese souffle','starter',2.70,false),(7,'Grilled asparagus','side',1.85,false),(7,'Lemon posset','dessert',1.20,false),
(8,'Cucumber sandwiches','main',0.75,false),(8,'Scones with clotted cream','dessert',1.10,false),(8,'Almond macarons','dessert',1.60,true),
(9,'Beef stew','main',3.95,false),(9,'Parsnip soup','starter',0.90,false),(9,'Sticky toffee pudding','dessert',1.40,false)) v(m,n,c,p,x);
insert into employee ("fullName",role,"hourlyWage",phone,"hiredOn","leftOn")
select n, r, w, case when i%9=4 then null else '07700 901'||lpad((i*37%1000)::text,3,'0') end, h::date, l::date from (values
(1,'Marta Quill','chef',24.50,'2019-03-04',null),(2,'Desmond Achebe','chef',22.75,'2021-06-14',null),(3,'Lucie Perrin','chef',21.00,'2023-02-01',null),(4,'Callum Reid','chef',19.80,'2022-05-09','2025-08-31'),
(5,'Priya Nair','waiter',13.90,'2022-09-01',null),(6,'Sam Holloway','waiter',13.20,'2023-04-17',null),(7,'Ines Duarte','waiter',13.45,'2023-05-02',null),(8,'Kofi Mensah','waiter',12.95,'2024-03-11',null),(9,'Ellie Stroud','waiter',12.80,'2024-06-03','2025-01-15'),(10,'Jack Penrose','waiter',12.60,'2024-09-16',null),(11,'Noor Aziz','waiter',13.05,'2024-02-05',null),(12,'Theo Vance','waiter',12.75,'2025-04-07',null),(13,'Ruby Lang','waiter',12.70,'2025-05-19',null),(14,'Ben Oakes','waiter',13.10,'2023-08-21','2025-11-02'),
(15,'Gita Sharma','bartender',15.40,'2021-11-08',null),(16,'Luke Farrow','bartender',14.85,'2023-07-03',null),(17,'Mina Sorel','bartender',14.60,'2025-03-24',null),
(18,'Patrick Boyle','driver',14.20,'2020-01-20',null),(19,'Dina Kovac','driver',13.95,'2024-01-15',null),
(20,'Aron Webb','kitchen porter',12.30,'2023-10-02',null),(21,'Tess Molloy','kitchen porter',12.25,'2024-05-13','2026-01-31'),(22,'Yusuf Demir','kitchen porter',12.40,'2022-12-05',null),
(23,'Helen Cartwright','event manager',27.00,'2018-08-13',null)) v(i,n,r,w,h,l) order by i;

insert into event (title,"clientId","venueId","menuId",type,"eventDate",guests,"pricePerGuest",status,rating,"bookedOn",notes)
select c.name||' '||type, c.id, case when g%14=9 then null else 1+(v*v*8/1100000)%8 end, m.id, type, d,
 case type when 'wedding' then 62+a%117 when 'conference' then 57+a%223 when 'business lunch' then 11+a%43 when 'office party' then 34+a%97 when 'fundraiser' then 70+a%131 when 'funeral' then 22+a%51 else 18+a%59 end,
 round(m."pricePerGuest"*case when d<'2025-01-01' then 0.94 else 1 end,2),
 case when (g*7)%12=5 then 'cancelled' when d<'2026-04-15' then 'completed' when d>'2026-05-05' and g%3=1 then 'enquiry' else 'confirmed' end,
 case when d<'2026-04-08' and (g*7)%12<>5 and g%3<>0 then (array[5,4,5,3,5,4,4,2,5,4,5,1,4])[1+a%13] end,
 least(d-(9+a%160), date '2026-04-14'-g%5),
 case when g%17=3 then 'Needs a vegan option' when g%29=4 then 'Client brings own cake' end
from (select *, case when cl between 27 and 30 then 'fundraiser' when cl<27 then (array['business lunch','business lunch','conference','business lunch','office party','business lunch','conference'])[1+t%7] else (array['wedding','birthday','wedding','anniversary','birthday','wedding','birthday','funeral'])[1+t%8] end type
 from (select g, date '2024-04-16'+(g*17/10) d, case when mix(g,1013)%10<6 then 1+(mix(g,1019)::bigint*mix(g,1019)*30/1040000)::int else 31+mix(g+9,1031)%120 end cl, mix(g+3,1049) v, mix(g+5,1061) a, mix(g+2,1091) t from generate_series(1,520) g) x) y
join client c on c.id=cl join menu m on m.id=case when d>='2025-02-10' and 1+t*t/140000=9 then 6 else 1+t*t/140000 end
where not (extract(month from d) in (1,2,11) and g%3=0 or extract(month from d) in (4,7,10) and g%5=2 or extract(month from d)=3 and g%4=1 or extract(month from d)=8 and g%7=2)
order by d-(9+a%160), g;

update event e set "venueId"=1 from venue v where v.id="venueId" and guests>"maxGuests";
update client c set "createdAt"=least("createdAt",(select min("bookedOn") from event where "clientId"=c.id)-interval '14 hours 25 minutes');

insert into shift ("eventId","employeeId","startsAt","endsAt",hours)
select e.id, p.id, e."eventDate"+s, e."eventDate"+s+h*interval '1 hour', h
from event e cross join generate_series(0,9) k join employee p on p.id=1+(e.id*5+k*(3+e.id%4))%23
cross join lateral (select case when e.type in ('business lunch','conference','funeral') then interval '9 hours' else interval '15 hours 30 minutes' end+k%3*interval '30 minutes' s, 4+(e.id*3+k*5)%9*0.5 h) q
where k<3+e.guests/18 and e.status in ('completed','confirmed') and e."eventDate"<'2026-05-10' and e."eventDate">=p."hiredOn" and (p."leftOn" is null or e."eventDate"<=p."leftOn")
order by e."eventDate", e.id, k;

insert into invoice (number,"eventId","issuedOn","dueOn","netAmount","vatAmount","totalAmount",status,"paidOn")
select 'INV-'||(10400+row_number() over (order by i,id)), id, i, i+t, n, round(n*0.2,2), n+round(n*0.2,2),
 case when id%61=7 then 'void' when i>'2026-04-12' then 'draft' when p then 'paid' else 'sent' end,
 case when p and id%61<>7 then least(i+3+id*11%(t+6), date '2026-04-14') end
from (select e.id, e."eventDate"+1+e.id%4 i, case when c.kind='private' then 14 else 30 end t, round(e.guests*e."pricePerGuest"+e.id%5*45,2) n,
 case when e."eventDate">'2026-03-20' then e.id%4=1 when e."eventDate">'2025-11-15' then e.id%9<>2 else true end p
 from event e join client c on c.id=e."clientId" where e.status='completed') x where i<='2026-04-15' order by i, id;
drop function mix;
