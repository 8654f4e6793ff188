-- A pharmacy's till and stock system of the nineties, moved as it was
create table pm_item (it_no int, it_desc varchar(40), it_grp char(2), it_supp int, it_price numeric(9,2), it_cost numeric(9,2), it_qty int, it_min int, it_expdt int, it_rx char(1), it_del char(1));
create table pm_supp (su_no int, su_name varchar(30), su_town varchar(20), su_phone varchar(15), su_del char(1));
create table pm_cust (cu_no int, cu_name varchar(30), cu_town varchar(20), cu_bdate int, cu_ins char(1), cu_regdt int, cu_del char(1));
create table pm_user (us_code char(3), us_name varchar(30), us_role char(1), us_del char(1));
create table pm_till (ti_no int, ti_date int, ti_time int, ti_cust int, ti_user char(3), ti_pay char(1), ti_total numeric(9,2), ti_stat char(1));
create table pm_tline (tl_till int, tl_line int, tl_item int, tl_qty int, tl_price numeric(9,2), tl_amt numeric(9,2));
create table pm_pord (po_no int, po_supp int, po_date int, po_recdt int, po_amt numeric(9,2), po_stat char(1));
create table pm_code (cd_type varchar(6), cd_code varchar(2), cd_text varchar(30));
insert into pm_code values ('GRP','01','Pain relief'),('GRP','02','Antibiotics'),('GRP','03','Cold and allergy'),('GRP','04','Heart'),('GRP','05','Skin care'),('GRP','06','Baby care'),('GRP','07','Vitamins'),
('PAY','1','Cash'),('PAY','2','Card'),('PAY','3','Insurance'),('PAY','4','Account'),('TSTAT','C','Completed'),('TSTAT','V','Voided'),('PSTAT','O','Ordered'),('PSTAT','R','Received'),('PSTAT','X','Cancelled'),
('ROLE','P','Pharmacist'),('ROLE','A','Assistant'),('INS','P','Public'),('INS','V','Private'),('INS','N','None');
insert into pm_supp values (11,'MEDICA WHOLESALE','NORWELL','0555-2101','N'),(12,'APOTHEKA GROUP','EASTBY','0555-2102','N'),(13,'GREENLEAF HERBAL','TARN','0555-2103','N'),(14,'CARDIOLINE LTD','CALDER','0555-2104','N'),(15,'TINY STEPS SUPPLY','NORWELL','0555-2105','N'),(16,'OLDBURY DRUG CO','EASTBY','0555-2106','Y');
insert into pm_user values ('HBR','HELEN BRANDON','P','N'),('TKO','THOMAS KOVAC','P','N'),('AMS','AMIRA SALEH','A','N'),('RPL','ROSE PELHAM','A','N'),('DWN','DEREK WINN','A','Y');
insert into pm_item
select 1000+n, d, grp, case grp when '04' then 14 when '06' then 15 when '07' then 13 else 11+n%2 end, p, round(p*(0.52+n%7*0.03),2), (n*n*7+n*13)%97, 6+n%4*4, to_char(date '2026-10-20'+(n*n*11+n*37)%830,'YYYYMMDD')::int, rx, case when n in (9,24,41) then 'Y' else 'N' end
from (values (1,'PARACETAMOL 500MG TAB 20','01',2.35,'N'),(2,'IBUPROFEN 400MG TAB 24','01',4.80,'N'),(3,'COUGH SYRUP IVY 100ML','03',7.95,'N'),(4,'NASAL SPRAY SALINE 20ML','03',5.45,'N'),(5,'VITAMIN C 1000MG EFF 20','07',6.20,'N'),(6,'AMOXICILLIN 500MG CAP 21','02',11.70,'Y'),
(7,'ATORVASTATIN 20MG TAB 30','04',14.25,'Y'),(8,'LORATADINE 10MG TAB 30','03',8.60,'N'),(9,'ASPIRIN 300MG TAB 50','01',3.90,'N'),(10,'BISOPROLOL 5MG TAB 30','04',9.35,'Y'),(11,'HAND CREAM UREA 75ML','05',6.85,'N'),(12,'RAMIPRIL 5MG CAP 28','04',10.15,'Y'),
(13,'DIAPERS SIZE 3 PK 44','06',13.90,'N'),(14,'VITAMIN D3 1000IU CAP 60','07',9.80,'N'),(15,'CETIRIZINE 10MG TAB 20','03',5.95,'N'),(16,'DICLOFENAC GEL 100G','01',10.40,'N'),(17,'ZINC 25MG TAB 50','07',7.15,'N'),(18,'SUNSCREEN SPF50 200ML','05',17.60,'N'),
(19,'AZITHROMYCIN 250MG TAB 6','02',15.85,'Y'),(20,'BABY WIPES PK 72','06',3.25,'N'),(21,'CODEINE 30MG TAB 28','01',12.95,'Y'),(22,'AMLODIPINE 10MG TAB 30','04',8.20,'Y'),(23,'THROAT LOZENGES HONEY 24','03',4.15,'N'),(24,'ZINC OINTMENT 50G','05',4.60,'N'),
(25,'INFANT FORMULA 800G','06',21.40,'N'),(26,'MAGNESIUM 400MG TAB 60','07',11.25,'N'),(27,'HYDROCORTISONE CREAM 15G','05',7.70,'Y'),(28,'DOXYCYCLINE 100MG TAB 14','02',9.65,'Y'),(29,'TEETHING GEL 10G','06',6.45,'N'),(30,'CLOPIDOGREL 75MG TAB 28','04',18.30,'Y'),
(31,'MULTIVITAMIN WOMEN TAB 90','07',19.75,'N'),(32,'LIP BALM SPF15','05',2.95,'N'),(33,'TRAMADOL 50MG CAP 30','01',13.45,'Y'),(34,'EYE DROPS ALLERGY 10ML','03',9.15,'N'),(35,'CEFUROXIME 500MG TAB 14','02',19.20,'Y'),(36,'BABY SHAMPOO 250ML','06',5.60,'N'),
(37,'OMEGA 3 CAP 100','07',16.90,'N'),(38,'ACNE WASH 150ML','05',12.35,'N'),(39,'APIXABAN 5MG TAB 56','04',64.80,'Y'),(40,'NAPROXEN 250MG TAB 28','01',7.40,'Y'),(41,'PENICILLIN V 250MG TAB 28','02',6.95,'Y'),(42,'IRON 80MG TAB 30','07',8.45,'N')) v(n,d,grp,p,rx);
insert into pm_cust
select 500+g, (array['ANNA','BRIAN','CELINE','DAVID','EMAN','FRANK','GINA','HASSAN','IRIS','JACK','KATE'])[1+g%11]||' '||(array['THORNE','MALIK','OSGOOD','PRICE','RASHID','SUTTON','UNWIN'])[1+(g/11)%7], (array['NORWELL','NORWELL','EASTBY','TARN','NORWELL','EASTBY','CALDER','NORWELL'])[1+(g*g+g/3)%8],
 to_char(date '1938-03-04'+g*391%25000,'YYYYMMDD')::int, (array['P','P','V','P','N'])[1+(g*g+g)%5], to_char(date '2015-01-12'+g*55,'YYYYMMDD')::int, case when g%17=6 then 'Y' else 'N' end from generate_series(1,77) g;
insert into pm_till
select 70000+g, to_char(d,'YYYYMMDD')::int, case when d='2026-12-09' then 905+(g-1438)*4 else (array[9,10,11,17,12,16,10,15,17,18,14,13,17])[1+(g*g+g/3)%13]*100+(g*17)%60 end, case when g%3=1 then 0 else 501+(g*g*3+g*5)%211%77 end,
 case when g%5=2 and d<date '2026-03-01' then 'DWN' else (array['HBR','AMS','RPL','AMS','TKO','RPL','AMS'])[1+(g*g*3+g/4)%7] end, (array['1','2','2','3','1','2','4','2','3'])[1+case when g%3=1 then (g/3)%2 else (g*g+g/5)%9 end], 0, case when g%31=8 then 'V' else 'C' end
from (select g, date '2026-12-09'-floor(729*power((1450-g)/1449.0,1.35))::int d from generate_series(1,1450) g) x order by g;
insert into pm_tline
select ti_no, l, it_no, q, it_price, q*it_price from (select t.ti_no, t.ti_date, l, 1+floor(42*power((g*g*7+g*13+l*389)%1021/1021.0,1.45))::int n, case when (g*3+l*5)%7=2 then 2 when (g+l)%23=4 then 3 else 1 end q
 from (select *, ti_no-70000 g from pm_till) t, generate_series(1,1+(g*7+g/3)%3) l) x join pm_item on it_no=1000+case when n in (17,29,38) and ti_date>=20260501 then 3 when n in (9,24,41) and ti_date>=20250901 then 2 else n end order by 1,2;
update pm_till set ti_total=(select sum(tl_amt) from pm_tline where tl_till=ti_no);
insert into pm_pord
select 3000+g, su, to_char(d,'YYYYMMDD')::int, case when st='R' then to_char(d+2+g%5,'YYYYMMDD')::int else 0 end, 180+(g*g*41+g*97)%1900+(g*7%20)*0.05, st
from (select g, case when g%9=4 and g<150 then 16 else (array[11,12,11,14,11,13,12,15,14])[1+(g*g+g/2)%9] end su, date '2024-12-11'+g*727/330 d, case when g%41=7 then 'X' when g in (318,323,324,326,328,329,330) then 'O' else 'R' end st from generate_series(1,330) g) x order by g;
