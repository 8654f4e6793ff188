-- furniture shop with workshop and own deliveries
create function pg_temp.h(n bigint, k int, m int) returns int language sql immutable as $$ select ('x'||substr(md5(n||'/'||k),1,7))::bit(28)::int % m $$;
create table customer (customer_id serial primary key, first_name varchar(40) not null, last_name varchar(40) not null, company_name varchar(60), email varchar(80), phone varchar(30), street varchar(60), town varchar(40) not null, newsletter boolean not null default false, customer_since date not null);
create table employee (employee_id serial primary key, first_name varchar(40) not null, last_name varchar(40) not null, job_title varchar(40) not null, phone varchar(30), start_date date not null, end_date date);
create table category (category_id serial primary key, category_name varchar(40) not null);
create table supplier (supplier_id serial primary key, supplier_name varchar(60) not null, country varchar(40) not null, phone varchar(30), lead_time_days int not null);
create table product (product_id serial primary key, sku varchar(12) not null unique, product_name varchar(60) not null, category_id int not null references category, supplier_id int references supplier, material varchar(30), list_price numeric(10,2) not null, cost_price numeric(10,2) not null, stock_qty int not null, discontinued boolean not null default false);
comment on column product.supplier_id is 'empty: made in our own workshop';
create table sales_order (order_id serial primary key, order_no varchar(12) not null unique, customer_id int not null references customer, sold_by int references employee, channel varchar(10) not null, order_date date not null, promised_date date not null, discount_pct int not null default 0, total_amount numeric(10,2) not null, order_status varchar(15) not null);
create table order_line (order_line_id serial primary key, order_id int not null references sales_order, product_id int not null references product, qty int not null, unit_price numeric(10,2) not null, line_amount numeric(10,2) not null);
create table payment (payment_id serial primary key, order_id int not null references sales_order, payment_date date not null, amount numeric(10,2) not null, payment_method varchar(20) not null);
create table vehicle (vehicle_id serial primary key, plate varchar(12) not null, model varchar(40) not null, next_inspection date not null);
create table delivery (delivery_id serial primary key, order_id int not null references sales_order, delivery_date date not null, time_slot varchar(10) not null, vehicle_id int not null references vehicle, driver_id int not null references employee, delivery_status varchar(12) not null);
create table workshop_job (job_id serial primary key, job_type varchar(15) not null, order_line_id int references order_line, employee_id int not null references employee, start_date date not null, finish_date date, hours_worked numeric(6,1), material_cost numeric(8,2));
create table complaint (complaint_id serial primary key, order_id int not null references sales_order, complaint_date date not null, reason varchar(30) not null, resolved_date date, refund_amount numeric(8,2));

insert into category (category_name) values ('Sofas'),('Armchairs'),('Tables'),('Chairs'),('Beds'),('Wardrobes'),('Shelves'),('Lamps');
insert into supplier (supplier_name,country,phone,lead_time_days) values ('Polsterwerk Hagen','Germany','+49 2331 555010',35),('Nordlys Mobler','Denmark','+45 555 0172',28),('Tessuti Carrara','Italy','+39 055 5550133',49),('Brightwell Lighting','United Kingdom','+44 113 5550191',12),('Meblex','Poland','+48 61 5550147',21);
insert into employee (first_name,last_name,job_title,phone,start_date,end_date) values
('Margaret','Dunmore','owner','01632 960101','2009-04-01',null),('Theo','Lindqvist','sales','01632 960104','2016-02-15',null),('Priya','Raman','sales','01632 960105','2019-08-01',null),('Callum','Reid','sales','01632 960106','2023-03-06',null),
('Hilda','Voss','sales',null,'2014-05-01','2025-04-30'),('Edwin','Marsh','carpenter','01632 960111','2010-09-01',null),('Joao','Teixeira','carpenter','01632 960112','2018-01-08',null),('Nadia','Kowal','upholsterer','01632 960113','2021-06-14',null),
('Ben','Oakley','apprentice',null,'2025-09-01',null),('Darren','Pike','driver','01632 960121','2017-10-02',null),('Yusuf','Aydin','driver','01632 960122','2022-04-19',null),('Sheila','Grant','bookkeeper','01632 960102','2012-11-01',null);
insert into product (sku,product_name,category_id,supplier_id,material,list_price,cost_price,stock_qty,discontinued) values
('SO-110','Bergen 3-seater',1,2,'Fabric',1490,820,3,false),('SO-120','Bergen 2-seater',1,2,'Fabric',1190,655,2,false),('SO-130','Carrara corner sofa',1,3,'Leather',3290,1890,1,false),('SO-140','Hagen sofa bed',1,1,'Fabric',990,540,4,false),('SO-150','Windsor chesterfield',1,1,'Leather',2450,1380,0,false),
('AR-210','Bergen armchair',2,2,'Fabric',690,370,5,false),('AR-220','Reading chair Otto',2,1,'Leather',890,480,2,false),('AR-230','Rocking chair Elsie',2,null,'Ash',540,210,1,false),
('TA-310','Farmhouse dining table',3,null,'Oak',1680,640,2,false),('TA-320','Round dining table Lotte',3,null,'Oak',1240,470,1,false),('TA-330','Walnut desk',3,null,'Walnut',1390,560,0,false),('TA-340','Coffee table Pebble',3,null,'Walnut',420,150,6,false),('TA-350','Extending table Posen',3,5,'Beech',780,410,3,false),('TA-360','Side table Tom',3,5,'Pine',95,41,14,false),
('CH-410','Dining chair Lotte',4,null,'Oak',245,88,12,false),('CH-420','Dining chair Posen',4,5,'Beech',119,54,26,false),('CH-430','Bar stool Posen',4,5,'Beech',135,62,9,false),('CH-440','Bench Farmhouse',4,null,'Oak',460,165,3,false),('CH-450','Folding chair Basic',4,5,'Pine',39,17,0,true),
('BE-510','Double bed Hollow',5,null,'Oak',1850,720,1,false),('BE-520','Single bed Posen',5,5,'Pine',390,195,4,false),('BE-530','Upholstered bed Hagen',5,1,'Fabric',1290,700,2,false),('BE-540','Bunk bed Jolly',5,5,'Pine',620,330,0,false),
('WA-610','Wardrobe Posen 2 doors',6,5,'Pine',560,290,3,false),('WA-620','Wardrobe Posen 3 doors',6,5,'Pine',740,385,2,false),('WA-630','Built-in wardrobe',6,null,'Birch',2980,1240,0,false),
('SH-710','Bookcase Alder',7,null,'Oak',870,330,2,false),('SH-720','Wall shelf Twig',7,null,'Walnut',145,48,11,false),('SH-730','Shoe rack Posen',7,5,'Pine',69,30,17,false),('SH-740','Sideboard Alder',7,null,'Oak',1590,610,1,false),
('LA-810','Floor lamp Heron',8,4,'Brass',189,92,8,false),('LA-820','Table lamp Wren',8,4,'Brass',84,38,15,false),('LA-830','Pendant lamp Moon',8,4,'Paper',59,24,21,false),('LA-840','Desk lamp Crane',8,4,'Steel',98,45,0,false),('LA-850','Wall lamp Finch',8,4,'Steel',72,33,6,true);
insert into vehicle (plate,model,next_inspection) values ('FD18 KLO','Mercedes Sprinter','2026-11-20'),('FD21 RVA','Ford Transit','2027-03-08'),('FD24 MNE','Renault Master','2027-06-15');
insert into customer (first_name,last_name,company_name,email,phone,street,town,newsletter,customer_since)
select f,l,case when pg_temp.h(g,1,14)=0 then l||(array[' & Sons',' Architects',' Guesthouse',' Dental Practice',' Lettings'])[1+pg_temp.h(g,2,5)] end,
 case when pg_temp.h(g,3,9)>0 then lower(f)||'.'||lower(l)||g||'@post.example' end,case when pg_temp.h(g,4,8)>0 then '07700 9'||lpad((g*97%100000)::text,5,'0') end,
 (1+pg_temp.h(g,5,120))||' '||(array['High Street','Mill Road','Church Lane','Station Road','Orchard Close','Park Avenue','Victoria Terrace'])[1+pg_temp.h(g,6,7)],
 (array['Ashbourne','Ashbourne','Ashbourne','Ashbourne','Kelby','Kelby','Kelby','Thornwick','Thornwick','Marlow End','Saltham'])[1+pg_temp.h(g,7,11)],pg_temp.h(g,8,5)<2,date '2019-01-07'+(2835*power(g/640.0,0.7))::int
from (select g,(array['Alice','Robert','Fatima','George','Helen','Imran','Joan','Kevin','Laura','Martin','Nora','Oliver','Petra','Quentin','Rosa','Simon','Tara','Umar','Vera','Will','Zara','Derek','Elaine'])[1+pg_temp.h(g,9,23)] f,
 (array['Abbott','Bashir','Clarke','Donnelly','Everett','Fowler','Gibbs','Hussain','Irving','Jarvis','Khan','Lowe','Mercer','Norris','Osborne','Patel','Quinn','Rowe','Sutton','Tanner','Underhill','Vaughan','Webster','Yates','Pemberton','Holloway','Cartwright'])[1+pg_temp.h(g,10,27)] l from generate_series(1,640) g) x order by g;
create temp table o as
select row_number() over (order by d,i)::int id,d,1+pg_temp.h(k,22,n) customer_id,pg_temp.h(k,23,100)<16 online,(array[2,3,2,4,3,5,2,1,3,2,4,5])[1+pg_temp.h(k,24,12)] seller,
 case when pg_temp.h(k,25,9)=0 then 10 when pg_temp.h(k,25,9)=1 then 5 else 0 end disc,pg_temp.h(k,26,100)<5 cancelled,pg_temp.h(k,27,100)<74 brought,1+pg_temp.h(k,28,3) lines
from (select d::date d,i,(d::date-date '2020-01-01')*10+i k,(select count(*)::int from customer where customer_since<=d) n from generate_series(timestamp '2024-01-02','2026-10-14','1 day') d,generate_series(1,6) i) x
where extract(isodow from d)<7 and to_char(d,'MMDD') not in ('1225','1226','0101') and i<=(case when d='2026-10-14' then 1 else pg_temp.h(d-date '2020-01-01',21,3)+(case when extract(isodow from d)=6 then 2 else 0 end)+(case when extract(month from d) in (10,11,12) then 1 else 0 end)+(case when d>='2026-01-01' and pg_temp.h(d-date '2020-01-01',20,3)=0 then 1 else 0 end) end);
create temp table l as
select distinct on (o.id,p.product_id) o.id order_id,j,p.product_id,case when p.category_id=4 then (array[4,6,2,4,1])[1+pg_temp.h(o.id*5+j,32,5)] when p.list_price<200 then 1+pg_temp.h(o.id*5+j,33,2) else 1 end qty,
 case when d<'2025-02-01' then round(p.list_price*0.94) else p.list_price end price,p.supplier_id is null own
from o cross join generate_series(1,3) j join product p on p.product_id=(array[1,1,1,2,3,4,4,5,6,6,7,8,9,9,10,11,12,12,13,14,14,15,15,16,16,17,18,19,20,20,21,22,23,24,25,26,27,28,28,29,30,31,31,32,32,32,33,33,34,35])[1+pg_temp.h(o.id*5+j,31,50)]
where j<=o.lines and not (p.discontinued and d>'2025-10-31') order by 1,3,2;
insert into l select id,1,32,1,84,false from o where not exists (select from l where order_id=id);
create temp table s as
select o.*,t.sum,t.own,case when extract(isodow from due)=7 then due+1 else due end due
from o join (select order_id,sum(qty*price) sum,bool_or(own) own from l group by 1) t on t.order_id=o.id cross join lateral (select d+(case when t.own then 24+pg_temp.h(o.id,41,30) when t.sum<300 then pg_temp.h(o.id,41,4) else 4+pg_temp.h(o.id,41,17) end) due) y;
insert into sales_order (order_no,customer_id,sold_by,channel,order_date,promised_date,discount_pct,total_amount,order_status)
select 'A'||(20000+id),customer_id,case when online then null when seller=5 and d>'2025-04-30' then 4 else seller end,case when online then 'online' when pg_temp.h(id,42,12)=0 then 'phone' else 'shop' end,d,greatest(d,due-pg_temp.h(id,43,5)+2),disc,round(sum*(100-disc)/100,2),
 case when cancelled and d<'2026-10-08' then 'cancelled' when due<'2026-10-14' then case when brought then 'delivered' else 'collected' end when due<'2026-10-20' then 'ready' when own and d<'2026-10-06' then 'in workshop' else 'new' end
from s order by id;
insert into order_line (order_id,product_id,qty,unit_price,line_amount) select order_id,product_id,qty,price,qty*price from l order by order_id,j;
insert into payment (order_id,payment_date,amount,payment_method)
select order_id,day,a,(array['card','card','bank transfer','card','cash','financing','bank transfer','card'])[1+pg_temp.h(order_id*3+n,51,8)] from (
 select order_id,1 n,order_date as day,case when total_amount<600 then total_amount else round(total_amount*0.3,2) end a from sales_order
 union all select order_id,2,due+(case when pg_temp.h(id,52,4)=0 then pg_temp.h(id,53,12) else 0 end),total_amount-round(total_amount*0.3,2) from sales_order join s on id=order_id where total_amount>=600 and order_status<>'cancelled' and pg_temp.h(id,54,45)>0
 union all select order_id,3,order_date+2+pg_temp.h(order_id,55,5),-(case when total_amount<600 then total_amount else round(total_amount*0.3,2) end) from sales_order where order_status='cancelled') x where day<'2026-10-14' or n=1 order by day,order_id;
insert into delivery (order_id,delivery_date,time_slot,vehicle_id,driver_id,delivery_status)
select order_id,day,case when pg_temp.h(order_id,61,5)<3 then 'morning' else 'afternoon' end,case when day<'2024-09-02' then 1+pg_temp.h(order_id,62,2) else 1+pg_temp.h(order_id,62,3) end,case when pg_temp.h(order_id,63,9)<5 then 10 else 11 end,st
from (select id order_id,due as day,case when due>='2026-10-14' then 'planned' else 'delivered' end st from s join sales_order so on so.order_id=id where brought and order_status<>'cancelled' and due<'2026-10-31'
 union all select id,due-3,'failed' from s join sales_order so on so.order_id=id where brought and order_status='delivered' and pg_temp.h(id,64,24)=0 and due-3>d and extract(isodow from due-3)<7) x order by day,order_id;
insert into workshop_job (job_type,order_line_id,employee_id,start_date,finish_date,hours_worked,material_cost)
select 'new piece',order_line_id,e,a,case when b<'2026-10-14' then b end,case when b<'2026-10-14' then round((list_price/90+pg_temp.h(order_line_id,71,40)/10.0)*least(qty,3),1) end,case when b<'2026-10-14' then round(cost_price*qty*0.45,2) end
from (select ol.*,p.list_price,p.cost_price,(array[6,7,6,7,6])[1+pg_temp.h(order_line_id,72,5)] e,due-8-pg_temp.h(order_line_id,73,12) a,due-2-pg_temp.h(order_line_id,74,4) b from order_line ol join product p using (product_id) join sales_order so using (order_id) join s on id=so.order_id where supplier_id is null and order_status<>'cancelled') x where a<'2026-10-14'
union all select case when pg_temp.h(g,75,3)=0 then 'restoration' else 'repair' end,null,(array[8,6,8,7,8])[1+pg_temp.h(g,76,5)],d,case when d+f<'2026-10-14' then d+f end,case when d+f<'2026-10-14' then 1.5+pg_temp.h(g,77,120)/10.0 end,case when d+f<'2026-10-14' then 12+pg_temp.h(g,78,190) end
 from (select g,date '2024-01-08'+(g*1008/230/7)*7+pg_temp.h(g,79,5) d,2+pg_temp.h(g,80,15) f from generate_series(1,230) g) y where d<'2026-10-14' order by 4;
insert into complaint (order_id,complaint_date,reason,resolved_date,refund_amount)
select id,c,(array['scratched','wrong colour','scratched','late delivery','missing part','wobbly','missing part','scratched','torn fabric'])[1+pg_temp.h(id,82,9)],r,case when r is not null and pg_temp.h(id,85,4)=0 then 20+5*pg_temp.h(id,86,25) end
from (select id,c,case when c+w<'2026-10-14' and pg_temp.h(id,87,40)>0 then c+w end r from (select id,due+1+pg_temp.h(id,83,20) c,2+pg_temp.h(id,84,26) w from s join sales_order on order_id=id where order_status in ('delivered','collected') and pg_temp.h(id,81,13)=0) x where c<'2026-10-14') y order by c,id;
drop table o,l,s;
drop function pg_temp.h(bigint,int,int);
