-- DAIRY MASTER FILES, converted 1989 / 1996
create function pg_temp.r(a bigint, b int, m int) returns int language sql immutable as $$ select ('x'||substr(md5(a||'/'||b),1,7))::bit(28)::int % m $$;
create function pg_temp.d8(d date) returns int language sql immutable as $$ select to_char(d,'YYYYMMDD')::int $$;
create table codtab (cdtyp char(6), cdval varchar(4), cdtxt varchar(30));
create table rutmst (runo smallint, runam varchar(24), rudrv varchar(24), rukm smallint, rutnk varchar(10));
create table frmmst (fmno int, fmnam varchar(30), fmvil varchar(20), fmtel varchar(14), fmcow smallint, fmruno smallint, fmjdt numeric(8,0), fmldt numeric(8,0) default 0, fmdel char(1) default ' ');
create table mlkdlv (mdno int, mddat numeric(8,0), fmno int, mdltr numeric(7,1), mdfat numeric(4,2), mdprt numeric(4,2), mdtmp numeric(3,1), mdgrd char(1), mdprc numeric(6,4), mdamt numeric(9,2));
create table frmpay (fpno int, fmno int, fpper numeric(6,0), fpltr numeric(9,1), fpgrs numeric(10,2), fpded numeric(9,2), fpnet numeric(10,2), fppdt numeric(8,0) default 0);
create table prdmst (pdno smallint, pdnam varchar(30), pdgrp char(1), pdunt varchar(6), pdprc numeric(7,2), pdstk int, pdmin int, pddel char(1) default ' ');
create table shpmst (shno int, shnam varchar(30), shtwn varchar(20), shtyp char(1), shtel varchar(14), shlim numeric(9,2), shdel char(1) default ' ');
create table ordhdr (ohno int, ohdat numeric(8,0), shno int, ohdlv numeric(8,0), ohsts char(1), ohamt numeric(10,2), ohpdt numeric(8,0) default 0);
create table ordlin (ohno int, olseq smallint, pdno smallint, olqty int, olprc numeric(7,2), olamt numeric(9,2));
create table retgds (rgno int, rgdat numeric(8,0), shno int, pdno smallint, rgqty int, rgrsn char(1), rgamt numeric(8,2));
create table batch (btno int, btdat numeric(8,0), pdno smallint, btqty int, btexp numeric(8,0));

insert into codtab values ('MDGRD','A','First grade'),('MDGRD','B','Second grade'),('MDGRD','R','Rejected'),('PDGRP','M','Milk'),('PDGRP','Y','Yoghurt'),('PDGRP','C','Cheese'),('PDGRP','B','Butter and cream'),
('SHTYP','S','Supermarket'),('SHTYP','G','Grocery'),('SHTYP','H','Hotel or restaurant'),('SHTYP','K','School or canteen'),('OHSTS','O','Open'),('OHSTS','D','Delivered'),('OHSTS','X','Cancelled'),('RGRSN','E','Expired'),('RGRSN','D','Damaged'),('RGRSN','W','Wrong goods'),('RGRSN','T','Too warm');
insert into rutmst values (1,'Hill route','Tom Garrity',64,'DY-11-TK'),(2,'River route','Ned Ashplant',48,'DY-14-TK'),(3,'Forest route','Rosa Pinnock',71,'DY-17-TK'),(4,'Lake route','Emmet Colley',55,'DY-19-TK');
insert into frmmst
select 100+g,n,(array['Netherby','Cold Ash','Thornley','Upper Wick','Stonebeck','Larkfield','Millbourne'])[v],case when pg_temp.r(g,1,12)=0 then null else '0548 '||(6010+g*83) end,4+pg_temp.r(g,2,19),(array[1,1,3,1,2,4,2])[v],
 pg_temp.d8(case when g>40 then date '2025-11-03'+(g-41)*61 else date '1984-03-01'+g*330+pg_temp.r(g,3,200) end),case when g in (7,19,33) then (array[20260331,20251130,20260630])[1+g%3] else 0 end,case when g in (7,19,33) then 'D' else ' ' end
from (select g::int,n,1+pg_temp.r(g,4,7) v from unnest(array['Ackroyd J.','Barraclough M.','Birtwell S.','Brandreth H.','Cawley P.','Clegg D.','Copthorne A.','Dewhirst R.','Dunnock E.','Eastlake W.','Fairclough T.','Fenwick L.','Garside B.','Gaunt H.','Hebden C.','Hollins N.','Iveson K.','Jagger M.','Kershaw O.','Langstaff F.','Lister G.','Maudsley I.',
 'Midgley R.','Naylor S.','Ogden V.','Oldroyd B.','Pickles J.','Priestley A.','Ramsden D.','Redmayne E.','Sagar U.','Shackleton P.','Sugden T.','Sutcliffe W.','Tattersall L.','Thwaite C.','Uttley H.','Varley M.','Wadsworth K.','Whitaker N.','Yewdall S.','Zaremba P.','Ormerod J.','Haworth G.']) with ordinality x(n,g)) y;
insert into mlkdlv
select 700000+row_number() over (order by d,fmno),pg_temp.d8(d),fmno,l,f,round(3.1+pg_temp.r(k,13,60)/100.0,2),round(3.2+pg_temp.r(k,14,22)/10.0+case when gr='R' then 3.5 else 0 end,1),gr,p,round(l*p,2)
from (select f.*,d::date d,(d::date-date '2025-01-01')*50+fmno-100 k from frmmst f,generate_series(timestamp '2025-07-01','2026-10-14','1 day') d where (d::date-date '2025-01-01'+fmruno)%2=0 and fmjdt<=pg_temp.d8(d::date) and (fmldt=0 or fmldt>=pg_temp.d8(d::date))
 and not (fmno in (112,128) and d>='2026-09-24') and not (fmno=137 and d between '2026-08-03' and '2026-08-21') and (d<'2026-10-14' or fmruno=1 or fmno%2=0)) x
cross join lateral (select round(fmcow*(39+pg_temp.r(fmno,10,9)+4.5*sin((extract(doy from d)-40)*0.0172)+pg_temp.r(k,11,50)/10.0)::numeric,1) l,round(3.7+pg_temp.r(fmno,15,50)/100.0+pg_temp.r(k,12,40)/100.0,2) f,case when pg_temp.r(k,16,170)=0 then 'R' when pg_temp.r(k,17,11)=0 then 'B' else 'A' end gr) y
cross join lateral (select case gr when 'R' then 0 else (case when d<'2026-01-01' then 0.4450 when d<'2026-07-01' then 0.4620 else 0.4710 end)+round((f-4)*0.021,4)-case when gr='B' then 0.0350 else 0 end end::numeric(6,4) p) z;
insert into frmpay select 40000+row_number() over (order by m,fmno),fmno,m,l,a,x,a-x,case when m=202609 or (fmno=128 and m=202608) then 0 else pg_temp.d8((to_date((m*100+1)::text,'YYYYMMDD')+interval '1 month 14 days')::date) end
from (select fmno,div(mddat,100) m,sum(mdltr) l,sum(mdamt) a,round(sum(mdltr)*0.0065+12.5,2) x from mlkdlv where mddat<20261001 group by 1,2) y;
insert into prdmst values (10,'Whole milk 1L','M','bottle',1.15,2140,800,' '),(11,'Skimmed milk 1L','M','bottle',1.05,960,500,' '),(12,'Buttermilk 500ml','M','bottle',0.89,310,250,' '),(13,'Chocolate milk 250ml','M','bottle',0.95,185,300,' '),(14,'School milk 200ml','M','carton',0.42,0,0,'D'),
(20,'Plain yoghurt 500g','Y','cup',1.35,870,400,' '),(21,'Strawberry yoghurt 150g','Y','cup',0.69,1240,600,' '),(22,'Greek yoghurt 1kg','Y','tub',3.9,142,200,' '),(23,'Honey yoghurt 150g','Y','cup',0.74,655,400,' '),
(30,'Farmhouse cheddar 400g','C','piece',5.8,418,150,' '),(31,'Cream cheese 200g','C','tub',2.25,96,180,' '),(32,'Smoked cheese 300g','C','piece',4.95,233,100,' '),(33,'Halloumi 250g','C','pack',3.6,0,120,' '),(34,'Blue cheese wheel 2kg','C','piece',27.5,21,10,' '),
(40,'Butter 250g','B','pack',2.65,1105,500,' '),(41,'Salted butter 250g','B','pack',2.7,540,300,' '),(42,'Whipping cream 200ml','B','cup',1.2,388,350,' '),(43,'Sour cream 200g','B','cup',0.98,274,200,' ');
update prdmst set pdstk=pdstk*10+case when pdstk>0 then pdno%7 else 0 end,pdmin=pdmin*10;
insert into shpmst select 500+g,n,(array['Harrowgate','Eastmere','Kirkby','Harrowgate','Saltwick','Eastmere','Harrowgate','Pendle Cross'])[1+pg_temp.r(g,21,8)],t,case when pg_temp.r(g,22,14)=0 then null else '0549 '||(2200+g*137) end,case t when 'S' then 90000 when 'G' then 25000 else 35000 end,case when g in (9,22,30) then 'D' else ' ' end
from unnest(array['Fresco Market North','Fresco Market South','Plumtree Foods','Corner Larder','Bayliss & Son','Hotel Grand Mere','The Copper Kettle','Mill Lane School','Dobbs Grocery','Green Basket','Savewell Center','Savewell Station','Harbour Deli','Old Bakery Cafe','Kirkby Hospital Kitchen','Little Pantry','Zaytoun Foods','Whitfield Stores','Cliff House Hotel','St Anne School',
 'Market Hall Dairy Stand','Ruby''s Diner','Cheese & Vine','Eastmere Co-op','Parkside Nursery','Tanner''s Grocery','Village Shop Netherby','Pasta Fina','Sunrise Minimart','Bell Inn','Nile Supermarket','Orchard Farm Shop','Canteen Town Hall','Daily Bread','Golden Spoon','Lakeside Camping Shop']::text[],
 array['S','S','S','G','G','H','H','K','G','G','S','S','G','H','K','G','G','G','H','K','G','H','G','S','K','G','G','H','G','H','S','G','K','G','H','G']) with ordinality x(n,t,g);
insert into ordhdr select 90000+g,pg_temp.d8(d),sh,pg_temp.d8(dl),case when pg_temp.r(g,33,27)=0 then 'X' when dl>='2026-10-14' then 'O' else 'D' end,0,0
from (select g,date '2025-01-02'+least(650,g*650/1744) d0,(array[501,502,503,511,512,524,531,501,511,504,505,506,507,508,510,513,514,515,516,517,518,519,520,521,523,525,526,527,528,529,532,533,534,535,536,509,522,530,502,524])[1+pg_temp.r(g,31,40)] s0 from generate_series(0,1750) g) x
cross join lateral (select d0+case when extract(isodow from d0)=7 then 1 else 0 end d,case when (s0=509 and d0>='2025-08-01') or (s0=522 and d0>='2026-02-10') or (s0=530 and d0>='2025-12-01') or (s0 in (518,529) and d0>='2026-06-20') then 501 else s0 end sh) y cross join lateral (select d+case when extract(isodow from d)=6 then 2 else 1 end+pg_temp.r(g,32,6)/5 dl0) z cross join lateral (select dl0+case when extract(isodow from dl0)=7 then 1 else 0 end dl) w where d<='2026-10-14';
insert into ordlin select ohno,row_number() over (partition by ohno order by k),pdno,q,p,q*p
from (select h.ohno,min(k) k,pd from ordhdr h cross join generate_series(1,5) k cross join lateral (select (array[10,10,20,40,30,11,21,10,22,31,41,42,12,23,32,13,43,33,40,34,20,30,14])[1+pg_temp.r(h.ohno*5+k,41,23)] pd) x where k<=1+pg_temp.r(h.ohno,42,5) and not (pd=14 and ohdat>20250630) group by 1,3) y join prdmst on pdno=pd join ordhdr h using (ohno) join shpmst s on s.shno=h.shno
cross join lateral (select greatest(1,round((6+pg_temp.r(ohno*5+k::int,43,30))*(case shtyp when 'S' then 4 else 1 end)*(case when pdno=34 then 1 when pdprc>3 then 7 when pdno=10 then 29 else 14 end)))::int q,case when ohdat<20260101 then round(pdprc*0.96,2) else pdprc end p) z;
insert into ordlin select ohno,1,10,240,1.15,276 from ordhdr h where not exists (select from ordlin l where l.ohno=h.ohno);
update ordhdr h set ohamt=(select sum(olamt) from ordlin l where l.ohno=h.ohno);
update ordhdr set ohpdt=pg_temp.d8(to_date(ohdlv::text,'YYYYMMDD')+5+pg_temp.r(ohno,51,case when shno in (507,516,535) then 48 else 22 end)) where ohsts='D' and not (shno in (507,535) and ohdlv>20260801 and ohno%2=0);
update ordhdr set ohpdt=0 where ohpdt>20261013;
insert into retgds select 3000+row_number() over (order by d,ohno),pg_temp.d8(d),shno,pdno,q,rs,q*olprc from (select h.ohno,h.shno,l.*,to_date(ohdlv::text,'YYYYMMDD')+1+pg_temp.r(h.ohno,61,9) d,(array['E','E','D','E','W','D','T','E','D'])[1+pg_temp.r(h.ohno,62,9)] rs,1+pg_temp.r(h.ohno,63,greatest(1,olqty/4)) q
 from ordhdr h join ordlin l on l.ohno=h.ohno and olseq=1 where ohsts='D' and pg_temp.r(h.ohno,64,9)=0) x(ohno,shno,o2,olseq,pdno,olqty,olprc,olamt,d,rs,q) where d<='2026-10-13';
insert into batch select 12000+row_number() over (order by d,pdno),pg_temp.d8(d),pdno,q,pg_temp.d8(d+(array[9,21,60,35])[position(pdgrp in 'MYCB')])
from (select p.*,d::date d,(120+pg_temp.r((d::date-date '2026-01-01')*50+pdno,71,90))*(case when pdno=34 then 1 when pdno in (10,20,21,40) then 80 when pdprc>3 then 10 else 30 end) q from prdmst p,generate_series(timestamp '2026-06-01','2026-10-14','1 day') d
 where pddel=' ' and extract(isodow from d)<7 and (d::date-date '2026-01-01'+pdno)%(case pdgrp when 'M' then 2 when 'Y' then 4 when 'C' then 6 else 4 end)=0 and not (pdno=33 and d>'2026-09-20')) x;
drop function pg_temp.r(bigint,int,int);
drop function pg_temp.d8(date);
