-- Ainsley Renner Haddad, solicitors: practice management
create function pg_temp.r(k text, n bigint, m int) returns int language sql immutable as $$ select ('x'||left(md5(k||n),7))::bit(28)::int % m $$;
create function pg_temp.wd(d date) returns date language sql immutable as $$ select d-greatest(extract(isodow from d)::int-5,0) $$;
create function pg_temp.op(x numeric) returns date language sql immutable as $$ select pg_temp.wd(date '2023-05-15'+least(1246,round(x*1246/300+11*sin(x*0.15)))::int) $$;
create table practice_area (practice_area_id int primary key, title text not null);
create table employee (employee_id int primary key, initials varchar(3) not null unique, name text not null, position text not null, email text, extension varchar(5), hourly_rate numeric(8,2), start_date date not null, end_date date);
create table client (client_id int primary key, name text not null, client_type text not null check (client_type in ('company','individual')), contact_person text, email text, phone text, city text, client_since date not null, archived boolean not null default false);
create table court (court_id int primary key, name text not null, city text not null);
create table matter (matter_id int primary key, reference varchar(12) not null unique, subject text not null, client_id int not null references client, practice_area_id int not null references practice_area, lead_lawyer_id int not null references employee (employee_id),
 opposing_party text, fee_type text not null check (fee_type in ('hourly','fixed')), fixed_fee numeric(10,2), opened_on date not null, closed_on date, status text not null check (status in ('open','on hold','closed')), outcome text check (outcome in ('won','lost','settled')));
create table invoice (invoice_id int primary key, invoice_number varchar(12) not null unique, matter_id int not null references matter, issue_date date not null, due_date date not null, net_amount numeric(10,2) not null, vat_amount numeric(10,2) not null, total_amount numeric(10,2) not null,
 status text not null check (status in ('draft','sent','paid','cancelled')));
create table time_entry (time_entry_id int primary key, matter_id int not null references matter, employee_id int not null references employee, work_date date not null, hours numeric(4,2) not null, activity text not null, billable boolean not null default true, rate numeric(8,2) not null, invoice_id int references invoice);
create table disbursement (disbursement_id int primary key, matter_id int not null references matter, paid_on date not null, category text not null, amount numeric(10,2) not null, invoice_id int references invoice);
create table payment (payment_id int primary key, invoice_id int not null references invoice, received_on date not null, amount numeric(10,2) not null, method text not null);
create table hearing (hearing_id int primary key, matter_id int not null references matter, court_id int not null references court, lawyer_id int not null references employee (employee_id), hearing_type text not null, scheduled_at timestamp not null, courtroom varchar(6), status text not null check (status in ('scheduled','held','adjourned','cancelled')));
create table deadline (deadline_id int primary key, matter_id int not null references matter, assigned_to int not null references employee (employee_id), description text not null, due_on date not null, completed_on date);

insert into practice_area values (1,'Family'),(2,'Employment'),(3,'Commercial'),(4,'Real estate'),(5,'Criminal defence'),(6,'Wills and probate');
insert into employee values
(1,'MA','Margaret Ainsley','Managing partner','m.ainsley@arh.example','101',420,'2009-04-01',null),(2,'TR','Tobias Renner','Partner','t.renner@arh.example','102',385,'2009-04-01',null),(3,'LH','Leila Haddad','Partner','l.haddad@arh.example','103',365,'2014-09-15',null),
(4,'NK','Nadia Karim','Associate','n.karim@arh.example','111',265,'2018-02-05',null),(5,'BW','Ben Whitcombe','Associate','b.whitcombe@arh.example','112',245,'2019-10-01',null),(6,'PR','Priya Raman','Associate','p.raman@arh.example','113',235,'2021-03-08',null),
(7,'OG','Owen Gallagher','Associate','o.gallagher@arh.example','114',225,'2021-09-06','2025-11-28'),(8,'HV','Hannah Voss','Paralegal','h.voss@arh.example','121',125,'2020-01-13',null),(9,'MB','Marcus Bell','Paralegal','m.bell@arh.example','122',115,'2022-06-20',null),
(10,'JP','Joan Pettifer','Secretary','office@arh.example','100',null,'2011-08-01',null),(11,'SA','Samir Aziz','Bookkeeper','accounts@arh.example','130',null,'2017-05-02',null),(12,'CF','Chloe Fenn','Associate','c.fenn@arh.example','115',215,'2026-02-02',null);
insert into court values (1,'Millbrook County Court','Millbrook'),(2,'Millbrook Family Court','Millbrook'),(3,'Eastham Employment Tribunal','Eastham'),(4,'Eastham Crown Court','Eastham'),(5,'High Court','London'),(6,'Dunmore Magistrates Court','Dunmore');

insert into client
select g,case when co then c else f||' '||l end,case when co then 'company' else 'individual' end,case when co then f||' '||l end,
 case when pg_temp.r('em',g,12)=0 then null when co then 'info@'||lower(replace(c,' ',''))||'.example' else lower(f||'.'||l)||'@post.example' end,case when pg_temp.r('ph',g,15)=0 then null else '01632 96'||lpad((1000+g*47)::text,4,'0') end,
 (array['Millbrook','Millbrook','Eastham','Millbrook','Dunmore','Eastham','Millbrook','London','Thornley'])[1+pg_temp.r('ci',g,9)],pg_temp.op(g*300/170.0)-pg_temp.r('cs',g,4),false
from (select g,pg_temp.r('co',g,100)<42 co,(array['Alice','Robert','Yasmin','Daniel','Grace','Hassan','Emily','Victor','Ruth','Stephen','Amira','George','Fiona','Ian','Laura','Khalid','Nina','Peter','Rosa','Simon','Teresa','Umar','Wendy'])[1+g%23] f,
 (array['Fairholm','Denby','Okafor','Mansour','Prescott','Lindqvist','Barlow','Calloway','Sutcliffe','Rahman','Tennant','Voigt','Harcourt','Iqbal','Jessop','Kowalski','Langford','Mistry','Northcott','Osborne','Pemberton','Quigley','Rowntree','Saunders','Thackeray','Underhill','Vasquez','Winslow','Yardley'])[1+g%29] l,
 (array['Pinecrest','Harbourline','Redfern','Oakfield','Silverdale','Castleton','Bluewater','Northgate','Summit','Kingsway','Westbury','Greenacre','Ironbridge','Larkspur','Meridian','Fernhill','Stonebridge'])[1+g%17]||' '||(array['Dental','Logistics','Homes','Bakeries','Engineering','Care','Printing','Foods','Motors','Interiors','Software'])[1+g%11] c from generate_series(1,170) g) x order by g;

insert into matter
select g,extract(year from o)||'-'||lpad(row_number() over (partition by extract(year from o) order by g)::text,4,'0'),
 (array['Divorce','Child custody','Maintenance claim','Unfair dismissal','Redundancy dispute','Employment contract','Contract dispute','Debt recovery','Shareholder agreement','House purchase','Lease renewal','Boundary dispute','Driving offence','Fraud charge','Assault charge','Will','Probate','Power of attorney'])[(a-1)*3+1+s],
 c,a,1,case when lit and a=5 then 'The Crown' when lit then (array['Ashdown','Brightwell','Corrigan','Dalby','Elsworth','Farrow','Gilmour','Hobson','Irving','Jarrett','Keating','Lomax','Merrick'])[1+pg_temp.r('ol',g,13)]||case when a in (2,3) and pg_temp.r('ot',g,3)>0 then ' Ltd' else '' end end,
 case when fx then 'fixed' else 'hourly' end,case when fx then 450+50*pg_temp.r('ff',g,38) end,o,case when o+du<date '2026-10-14' then pg_temp.wd(o+du) end,case when o+du<date '2026-10-14' then 'closed' when pg_temp.r('oh',g,9)=0 then 'on hold' else 'open' end,
 case when lit and o+du<date '2026-10-14' then (array['won','settled','won','lost','settled','won','settled','lost','won'])[1+pg_temp.r('oc',g,9)] end
from (select g,pg_temp.op(g) o,case when ind and a0 in (3) then 1 when not ind and a0 in (1,5,6) then 3 else a0 end a,pg_temp.r('sj',g,3) s,c from
 (select g,c,(select client_type='individual' from client where client_id=c) ind,(array[1,2,3,4,3,1,6,2,5,4,1,3])[1+pg_temp.r('pa',g,12)] a0 from
  (select g,case when pg_temp.r('nw',g,100)<52 then greatest(1,floor(g*170/300.0)::int) else 1+pg_temp.r('xc',g,greatest(1,floor(g*170/300.0)::int)) end c from generate_series(1,300) g) w) x) y
cross join lateral (select (a in (1,5)) or (a=2 and s<2) or (a=3 and s<2) or (a=4 and s=2) lit,(a=6 or (a=4 and s=0) or (a=2 and s=2)) fx) z
cross join lateral (select case when lit then 130+pg_temp.r('du',g,420) else 25+pg_temp.r('du',g,170) end du) v order by g;
update matter set lead_lawyer_id=case practice_area_id when 1 then (array[3,4,4,3,6])[1+pg_temp.r('ll',matter_id,5)] when 2 then (array[5,4,5,7])[1+pg_temp.r('ll',matter_id,4)] when 3 then (array[1,2,6,2,5,7])[1+pg_temp.r('ll',matter_id,6)]
 when 4 then (array[6,7,2])[1+pg_temp.r('ll',matter_id,3)] when 5 then (array[3,1,5])[1+pg_temp.r('ll',matter_id,3)] else (array[6,4])[1+pg_temp.r('ll',matter_id,2)] end;
update matter set lead_lawyer_id=case when opened_on>='2026-02-02' then 12 else 5 end where lead_lawyer_id=7 and coalesce(closed_on,'2026-10-14')>'2025-11-28';
update client c set archived=true where client_since<'2025-06-01' and not exists (select from matter m where m.client_id=c.client_id and coalesce(closed_on,'2026-10-14')>'2025-08-01') and pg_temp.r('ar',client_id,3)>0;

insert into time_entry
select row_number() over (order by d,matter_id,k),matter_id,e,d,h,(array['Drafting','Client call','Research','Correspondence','Meeting','Document review','Court attendance','Negotiation'])[1+pg_temp.r('ac',k,case when opposing_party is null then 6 else 8 end)],pg_temp.r('bi',k,100)>=11,round(em.hourly_rate*case when d<'2025-07-01' then 0.95 else 1 end),null
from (select m.*,matter_id*1000+w*3+j k,pg_temp.wd(opened_on+w*7+pg_temp.r('wd',matter_id*1000+w*3+j,7)) d from matter m cross join generate_series(0,90) w cross join generate_series(0,1) j where pg_temp.r('we',matter_id*1000+w*3+j,100)<case when w=0 and j=0 then 100 when fee_type='fixed' then 25 else 36 end) x
cross join lateral (select case when pg_temp.r('wh',k,100)<64 then lead_lawyer_id when pg_temp.r('wh',k,100)<80 then 8 when pg_temp.r('wh',k,100)<92 then 9 else 1+pg_temp.r('wp',k,3) end e,(1+pg_temp.r('hr',k,17)*case when pg_temp.r('h2',k,5)=0 then 2 else 1 end)*0.25 h) y
join employee em on em.employee_id=e where d>=opened_on and d<=coalesce(closed_on,date '2026-10-13') and d>=em.start_date and d<coalesce(em.end_date,date '2026-10-14');
insert into disbursement
select row_number() over (order by d,matter_id),matter_id,d,cat,case cat when 'Court fee' then (array[154,255,308,455])[1+pg_temp.r('da',k,4)] when 'Expert report' then 480+pg_temp.r('da',k,90)*10 when 'Travel' then 12.4+pg_temp.r('da',k,140) when 'Translation' then 60+pg_temp.r('da',k,30)*5 else 6.95+pg_temp.r('da',k,20) end
from (select m.*,matter_id*20+i k,pg_temp.wd(opened_on+8+i*44+pg_temp.r('dd',matter_id*20+i,30)) d,(array['Court fee','Travel','Court fee','Expert report','Courier','Translation','Travel'])[1+pg_temp.r('dc',matter_id*20+i,7)] cat from matter m cross join generate_series(0,12) i where opposing_party is not null and pg_temp.r('dx',matter_id*20+i,100)<60) x
where d<=coalesce(closed_on,date '2026-10-13');

create temp table bill as
select row_number() over (order by d,matter_id)::int id,*,'sent'::text st from (
 select matter_id,mo,pg_temp.wd((mo+interval '1 month')::date+5+matter_id%4) d,sum(a) net from (select t.matter_id,date_trunc('month',work_date)::date mo,hours*rate a from time_entry t join matter m using (matter_id) where billable and fee_type='hourly' union all select d.matter_id,date_trunc('month',paid_on)::date,amount from disbursement d join matter m using (matter_id) where fee_type='hourly') x where mo<'2026-10-01' group by 1,2
 union all select matter_id,null,pg_temp.wd(opened_on+14),fixed_fee from matter where fee_type='fixed' and opened_on+14<'2026-10-14') y;
insert into invoice select id,'R'||to_char(d,'YY')||'-'||lpad((row_number() over (partition by extract(year from d) order by id))::text,4,'0'),matter_id,d,d+30,net,round(net*0.2,2),net+round(net*0.2,2),
 case when pg_temp.r('iv',id,71)=0 and d<'2026-09-15' then 'cancelled' when d>='2026-10-07' and pg_temp.r('dr',id,3)=0 then 'draft' else 'sent' end from bill order by id;
update time_entry t set invoice_id=i.invoice_id from invoice i join bill b on b.id=i.invoice_id join matter m on m.matter_id=i.matter_id where t.matter_id=i.matter_id and billable and i.status<>'cancelled' and (date_trunc('month',work_date)=b.mo or m.fee_type='fixed');
update disbursement t set invoice_id=i.invoice_id from invoice i join bill b on b.id=i.invoice_id where t.matter_id=i.matter_id and i.status<>'cancelled' and date_trunc('month',paid_on)=b.mo;
insert into payment
select row_number() over (order by d,invoice_id,part),invoice_id,d,case when not two then total_amount when part=1 then round(total_amount/2,2) else total_amount-round(total_amount/2,2) end,(array['bank transfer','bank transfer','card','bank transfer','cheque'])[1+pg_temp.r('pm',invoice_id,5)]
from (select i.*,part,two,pg_temp.wd(issue_date+6+pg_temp.r('pd',invoice_id,case when pg_temp.r('sl',invoice_id,5)=0 then 75 else 30 end)+(part-1)*28) d from invoice i cross join lateral (select total_amount>1500 and pg_temp.r('tw',invoice_id,9)=0 two) t cross join generate_series(1,2) part
 where status='sent' and (part=1 or two) and not (pg_temp.r('np',invoice_id,37)=0 and (part=2 or not two))) x where d<'2026-10-14';
update invoice i set status='paid' where status='sent' and total_amount=(select sum(amount) from payment p where p.invoice_id=i.invoice_id);

insert into hearing
select row_number() over (order by t,matter_id),matter_id,ct,lead_lawyer_id,(array['Directions hearing','Trial','Preliminary hearing','Mediation','Final hearing'])[1+pg_temp.r('ht',k,5)],t,case when pg_temp.r('hn',k,6)=0 then null else (1+pg_temp.r('hc',k,14))::text end,
 case when pg_temp.r('hs',k,14)=0 then 'cancelled' when t>'2026-10-14 10:00' then 'scheduled' when pg_temp.r('hs',k,14) in (1,2) then 'adjourned' else 'held' end
from (select m.*,matter_id*20+i k,pg_temp.wd(opened_on+35+i*52+pg_temp.r('hd',matter_id*20+i,45))+time '09:30'+pg_temp.r('hh',matter_id*20+i,12)*interval '30 minutes' t,
 case practice_area_id when 1 then 2 when 2 then 3 when 3 then (array[1,1,5])[1+pg_temp.r('hx',matter_id,3)] when 4 then 1 else (array[4,6,6])[1+pg_temp.r('hx',matter_id,3)] end ct from matter m cross join generate_series(0,12) i where opposing_party is not null and status<>'on hold') x
where t<coalesce(closed_on,date '2026-12-18');
insert into deadline
select row_number() over (order by d,matter_id),matter_id,case when pg_temp.r('la',k,4)=0 then 8 else lead_lawyer_id end,case when opposing_party is null then (array['Send draft to client','Land registry filing','Collect signatures'])[1+pg_temp.r('lt',k,3)] else (array['File defence','Submit evidence','Witness statements','Appeal deadline','Reply to other side'])[1+pg_temp.r('lt',k,5)] end,
 d,case when d<'2026-10-14' and not (pg_temp.r('lo',k,7)=0 and d>'2026-08-20' and closed_on is null) then pg_temp.wd(least(d-5+pg_temp.r('lc',k,7),date '2026-10-13')) when d<'2026-10-25' and pg_temp.r('le',k,4)=0 then date '2026-10-12' end
from (select m.*,matter_id*20+i k,pg_temp.wd(opened_on+12+i*38+pg_temp.r('ld',matter_id*20+i,33)) d from matter m cross join generate_series(0,14) i where pg_temp.r('lx',matter_id*20+i,100)<65) x where d<=coalesce(closed_on,date '2026-12-11');
drop table bill;
drop function pg_temp.op(numeric);
drop function pg_temp.wd(date);
drop function pg_temp.r(text,bigint,int);
