-- Grocery wholesaler, order system of 1994
create table codtab (ct_tab char(4) not null, ct_code varchar(3) not null, ct_text varchar(30) not null);
create table repmas (rp_code char(2) not null, rp_name varchar(25) not null, rp_area varchar(15), rp_del char(1) not null default 'N');
create table supmas (sm_no int not null, sm_name varchar(30) not null, sm_ctry char(2) not null, sm_tel varchar(16), sm_del char(1) not null default 'N');
create table cusmas (cm_no int not null, cm_name varchar(30) not null, cm_type char(2) not null, cm_town varchar(20), cm_tel varchar(16), cm_rep char(2), cm_crlim numeric(9,2), cm_opndt int not null, cm_del char(1) not null default 'N');
create table itmmas (im_item char(5) not null, im_desc varchar(30) not null, im_grp char(2) not null, im_unit char(3) not null, im_sup int, im_price numeric(9,2) not null, im_cost numeric(9,2) not null, im_stock int not null, im_reord int not null, im_del char(1) not null default 'N');
create table ordhdr (oh_ord int not null, oh_cust int not null, oh_rep char(2), oh_date int not null, oh_reqdt int not null, oh_deldt int not null default 0, oh_stat char(1) not null, oh_total numeric(11,2) not null default 0);
create table orddtl (od_ord int not null, od_line int not null, od_item char(5) not null, od_qty int not null, od_price numeric(9,2) not null, od_amt numeric(11,2) not null);
create unique index cusmas_k on cusmas (cm_no); create unique index itmmas_k on itmmas (im_item); create unique index ordhdr_k on ordhdr (oh_ord); create unique index orddtl_k on orddtl (od_ord,od_line);
insert into codtab values ('CTYP','HO','HOTEL'),('CTYP','RE','RESTAURANT'),('CTYP','CA','CAFE'),('CTYP','SH','SHOP'),('CTYP','IN','CANTEEN'),
('IGRP','OV','OILS AND VINEGAR'),('IGRP','GR','GRAINS AND PASTA'),('IGRP','CN','CANNED GOODS'),('IGRP','DA','DAIRY'),('IGRP','DR','DRINKS'),('IGRP','SP','SPICES'),('IGRP','SW','SWEETS'),
('OSTA','O','OPEN'),('OSTA','P','PICKED'),('OSTA','D','DELIVERED'),('OSTA','X','CANCELLED'),('CTRY','IT','ITALY'),('CTRY','ES','SPAIN'),('CTRY','TR','TURKEY'),('CTRY','GB','UNITED KINGDOM'),('CTRY','NL','NETHERLANDS');
insert into repmas values ('TB','TOM BAXTER','NORTH','N'),('RV','RITA VOSS','SOUTH','N'),('KH','KARIM HADDAD','CITY','N'),('JL','JOAN LISTER','COAST','N'),('PD','PETER DUNN','NORTH','Y');
insert into supmas values (11,'OLEIFICIO MARTINO','IT','0039 055 0114','N'),(12,'PASTIFICIO DEL SOLE','IT','0039 081 0272','N'),(13,'CONSERVAS RIBERA','ES','0034 968 0331','N'),(14,'ANADOLU GIDA','TR','0090 232 0415','N'),(15,'HOLLAND ZUIVEL','NL','0031 58 0526','N'),
(16,'BRIDGE STREET DRINKS','GB','01632 960616','N'),(17,'NORTHERN SPICE CO','GB','01632 960717','N'),(18,'DOLCERIA BIANCHI','IT','0039 011 0818','N'),(19,'MORTON CANNERS','GB','01632 960919','Y'),(20,'ACEITES LUNA','ES',null,'N');
insert into itmmas select 'A'||lpad((n*10+100)::text,4,'0'), d, g, u, s, p, round(p*(0.66+(n*7)%13*0.01),2), (n*n*17+n*29)%311+6, 20+(n*7)%5*15, case when n in (13,23,41) then 'Y' else 'N' end
from (values (1,'OLIVE OIL 5L','OV','TIN',11,38.90),(2,'OLIVE OIL 1L','OV','BTL',11,8.75),(3,'SUNFLOWER OIL 10L','OV','TIN',20,19.40),(4,'WINE VINEGAR 5L','OV','CAN',20,9.60),(5,'BALSAMIC VINEGAR 500ML','OV','BTL',11,5.35),
(6,'BASMATI RICE 20KG','GR','BAG',14,42.50),(7,'RISOTTO RICE 5KG','GR','BAG',12,14.80),(8,'SPAGHETTI 5KG','GR','CTN',12,9.95),(9,'PENNE 5KG','GR','CTN',12,9.90),(10,'COUSCOUS 5KG','GR','BAG',14,11.20),(11,'PLAIN FLOUR 16KG','GR','BAG',17,12.65),(12,'RED LENTILS 10KG','GR','BAG',14,17.30),(13,'BULGUR 10KG','GR','BAG',14,15.10),
(14,'CHOPPED TOMATOES 2.5KG','CN','TIN',13,4.45),(15,'TOMATO PASTE 4.5KG','CN','TIN',13,10.85),(16,'CHICKPEAS 2.5KG','CN','TIN',19,3.95),(17,'GREEN OLIVES 4KG','CN','TIN',20,16.70),(18,'TUNA IN OIL 1.7KG','CN','TIN',13,15.25),(19,'SWEETCORN 2KG','CN','TIN',19,4.15),(20,'KIDNEY BEANS 2.5KG','CN','TIN',19,3.85),(21,'ARTICHOKES 2.5KG','CN','TIN',13,13.40),
(22,'BUTTER 10KG','DA','CTN',15,71.50),(23,'GOUDA WHEEL 4KG','DA','PCE',15,33.20),(24,'MOZZARELLA 2KG','DA','BAG',15,15.90),(25,'YOGHURT 10KG','DA','BKT',15,18.60),(26,'FETA 8KG','DA','TIN',14,54.30),(27,'UHT MILK 12X1L','DA','CTN',15,11.70),
(28,'MINERAL WATER 24X500ML','DR','CTN',16,6.80),(29,'ORANGE JUICE 12X1L','DR','CTN',16,16.40),(30,'COLA 24X330ML','DR','CTN',16,12.95),(31,'LEMONADE 24X330ML','DR','CTN',16,11.85),(32,'COFFEE BEANS 6KG','DR','CTN',16,83.40),(33,'BLACK TEA 1000 BAGS','DR','CTN',17,21.75),
(34,'BLACK PEPPER 1KG','SP','BAG',17,13.60),(35,'PAPRIKA 1KG','SP','BAG',17,10.45),(36,'CUMIN 1KG','SP','BAG',17,11.15),(37,'SEA SALT 10KG','SP','BAG',17,6.25),(38,'SAFFRON 50G','SP','JAR',null,128.00),(39,'OREGANO 500G','SP','BAG',17,7.35),
(40,'DARK CHOCOLATE 5KG','SW','CTN',18,47.80),(41,'HONEY 3KG','SW','JAR',14,24.90),(42,'SUGAR 25KG','SW','BAG',null,23.55),(43,'AMARETTI 2KG','SW','CTN',18,18.95),(44,'HAZELNUT SPREAD 3KG','SW','BKT',18,22.10),(45,'TURKISH DELIGHT 2KG','SW','CTN',14,16.15)) v(n,d,g,u,s,p);
insert into cusmas
select 3000+g*7, (array['HOTEL','RESTAURANT','CAFE','SHOP','CANTEEN'])[1+g%5]||' '||(array['BELLEVUE','MIMOSA','AURORA','LANTERN','RIVERSIDE','OLYMPIA','SAFFRON','PARK','MERIDIAN','CORNER','ANCHOR','GARDEN','VICTORIA','MARINA','JASMINE','CENTRAL','PALACE','ROSE','SUMMIT','LIGHTHOUSE','BRIDGE','ORCHID','FALCON','TERRACE','PILOT','CROWN'])[1+g%26],
 (array['HO','RE','CA','SH','IN'])[1+g%5], case when g%43<>12 then (array['WESTHAVEN','DUNMORE','WESTHAVEN','CASTLEBY','HOLT','DUNMORE','WESTHAVEN','LARKFIELD','CASTLEBY','WESTHAVEN','MOSTYN'])[1+(g*g+g/7)%11] end,
 case when g%17<>5 then '01632 96'||lpad(((g*613)%10000)::text,4,'0') end, (array['TB','RV','KH','KH','JL','TB','KH'])[1+(g*3+g/4)%7],
 case when g%23<>8 then 500*(1+(g*g)%11) end, to_char(date '1998-03-02'+g*71,'YYYYMMDD')::int, case when g%12=7 then 'Y' else 'N' end
from generate_series(1,130) g where not (g%5=3 and g%3=0 or g%5=4 and g%2=0 or g%5=0 and g%4=1);
create temp table o as
select 41000+g ord, c.*, case extract(isodow from d) when 6 then d-1 when 7 then d+1 else d end d, g
from (select g, date '2024-07-22'+(g*729+(g*g)%700)/1120 d, 1+case when g%13=4 then 21 when g%17=3 then 48 when g%29=8 then 70 else (g*g*7+g*13)%1009%(select count(*)::int from cusmas) end n from generate_series(1,1120) g) x
join (select row_number() over (order by cm_no) n, cm_no, cm_rep from cusmas) c using (n)
where not (extract(month from d) in (1,2) and g%4=1 or extract(month from d)=8 and g%3=1 or extract(month from d)=5 and g%9=1);
update o set d=case when g>1118 then date '2026-07-22' else '2026-07-21' end where g>1113;
insert into ordhdr
select ord, cm_no, cm_rep, to_char(d,'YYYYMMDD')::int, to_char(q,'YYYYMMDD')::int, case when st='D' then to_char(least(q+case when g%14=5 then 2 else 0 end,date '2026-07-22'),'YYYYMMDD')::int else 0 end, st, 0
from (select *, case when g%21=10 then 'X' when q>'2026-07-22' then case when g%3=0 then 'P' else 'O' end when g in (1060,1083) or g>1094 and g%4=1 then 'O' when g>1100 and g%5=3 then 'P' else 'D' end st
 from (select *, d+case when extract(isodow from d)>=4 then 4 else 1 end+case when g%6=2 then 7 else 0 end q from o) y) x order by ord;
insert into orddtl
select ord, l, im_item, q, p, q*p from (select ord, l, im_item, 1+(g*5+l*7+g/3)%(case when im_price>40 then 6 else 19 end) q, round(im_price*case when d<'2025-07-01' then 0.95 else 1 end,2) p
 from o cross join lateral generate_series(1,1+(g*7+g/5)%4) l join (select *, row_number() over (order by im_item) r from itmmas) i on r=1+((g*g*3+g*11)%509+l*13)%45) x order by ord,l;
update ordhdr set oh_total=(select sum(od_amt) from orddtl where od_ord=oh_ord);
