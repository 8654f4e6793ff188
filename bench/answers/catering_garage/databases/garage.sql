-- Garage system, 1990s
create function mix(n bigint, p bigint) returns int language sql immutable as 'select (n*n*n%p)::int';
create function ymd(d date) returns int language sql immutable as $$select extract(year from d)::int*10000+extract(month from d)::int*100+extract(day from d)::int$$;
create table gcode (co_grp varchar(6), co_val varchar(4), co_txt varchar(30), primary key (co_grp, co_val));
create table gcust (cu_no int primary key, cu_nm varchar(30), cu_adr varchar(40), cu_town varchar(20), cu_tel varchar(15), cu_typ char(1), cu_opn int, rec_st char(1));
create table gveh (ve_reg varchar(10) primary key, ve_cuno int, ve_make varchar(12), ve_mdl varchar(16), ve_yr smallint, ve_fuel char(1), ve_km int, ve_insp int, rec_st char(1));
create table gmech (me_cd char(3) primary key, me_nm varchar(30), me_rate numeric(6,2), me_from int, me_to int);
create table gsupp (su_cd char(4) primary key, su_nm varchar(30), su_tel varchar(15), su_town varchar(20));
create table gpart (pa_no varchar(8) primary key, pa_desc varchar(30), pa_sucd char(4), pa_stk int, pa_min int, pa_cost numeric(8,2), pa_prc numeric(8,2), rec_st char(1));
create table gjob (jb_no int primary key, jb_reg varchar(10), jb_typ char(2), jb_in int, jb_out int, jb_mecd char(3), jb_st smallint, jb_hrs numeric(5,1), jb_lab numeric(9,2), jb_prt numeric(9,2), jb_tot numeric(9,2), jb_paid int, rec_st char(1));
create table gjlin (jl_job int, jl_ln smallint, jl_pano varchar(8), jl_qty int, jl_prc numeric(8,2), primary key (jl_job, jl_ln));

insert into gcode values ('CUTYP','P','PRIVATE'),('CUTYP','T','TRADE'),('CUTYP','F','FLEET'),
('FUEL','P','PETROL'),('FUEL','D','DIESEL'),('FUEL','E','ELECTRIC'),('FUEL','H','HYBRID'),
('JBTYP','SV','SERVICE'),('JBTYP','BR','BRAKES'),('JBTYP','TY','TYRES'),('JBTYP','EL','ELECTRICS'),('JBTYP','EX','EXHAUST'),('JBTYP','BW','BODYWORK'),
('JBST','10','BOOKED'),('JBST','20','IN WORKSHOP'),('JBST','30','WAITING FOR PARTS'),('JBST','40','FINISHED'),('JBST','50','PAID'),('JBST','90','CANCELLED'),
('RECST','A','ACTIVE'),('RECST','D','DELETED');
insert into gmech values ('PHD','PETER HARDING',58,19980302,0),('LBR','LIAM BRODY',52,20110905,0),('SOK','STEFAN OKONSKI',55,20060115,0),('JTA','JUNE TALLIS',50,20170821,0),('RMC','ROY MCKAY',54,20020610,20250630),('ADE','ADE BALOGUN',46,20230410,0);
insert into gsupp values ('MOTF','MOTORFACT','01632 960411','LEYTON'),('HALL','HALLAM TYRES','01632 960427','CORBRIDGE'),('EURO','EUROSPARES','01632 960438','LEYTON'),('BRKW','BRAKEWORLD','01632 960452','STANWICK'),('VOLT','VOLTLINE BATTERIES','01632 960469','HEXLEY');
insert into gpart values
('OF1020','OIL FILTER','MOTF',34,15,3.10,7.90,'A'),('OL0540','ENGINE OIL 5W40 1L','MOTF',118,60,4.35,9.50,'A'),('AF2011','AIR FILTER','MOTF',21,10,5.60,13.80,'A'),('CF2030','CABIN FILTER','EURO',9,10,6.15,14.95,'A'),('SP3304','SPARK PLUG','EURO',46,24,2.75,6.90,'A'),
('BP4401','BRAKE PADS FRONT','BRKW',17,8,16.40,38.50,'A'),('BP4402','BRAKE PADS REAR','BRKW',4,8,14.90,34.00,'A'),('BD4410','BRAKE DISC','BRKW',12,8,24.80,56.00,'A'),('BF4420','BRAKE FLUID 1L','BRKW',14,6,3.95,9.80,'A'),
('TY1556','TYRE 155/65 R14','HALL',11,8,31.50,52.00,'A'),('TY1955','TYRE 195/55 R16','HALL',23,12,44.20,71.00,'A'),('TY2255','TYRE 225/45 R17','HALL',5,8,58.70,94.50,'A'),('TV0001','TYRE VALVE','HALL',140,50,0.35,2.50,'A'),
('BA0060','BATTERY 60AH','VOLT',6,4,48.90,89.00,'A'),('BA0080','BATTERY 80AH','VOLT',2,3,66.30,118.00,'A'),('AL0120','ALTERNATOR','VOLT',3,1,121.00,214.00,'A'),('BU0007','HEADLAMP BULB H7','EURO',38,20,2.20,7.50,'A'),('FU0010','FUSE SET','EURO',15,5,1.80,4.90,'A'),
('EX7001','EXHAUST REAR BOX','MOTF',4,2,52.40,97.00,'A'),('EX7002','CATALYTIC CONVERTER','MOTF',1,1,187.00,329.00,'A'),('EX7010','EXHAUST CLAMP','MOTF',27,10,1.45,4.20,'A'),
('WB0055','WIPER BLADE','EURO',19,12,4.70,11.90,'A'),('PT9001','TOUCH-UP PAINT','EURO',8,4,6.80,15.50,'A'),('MR9010','DOOR MIRROR','EURO',2,1,39.50,78.00,'A'),
('CA0100','CARBURETTOR KIT','MOTF',2,0,28.00,345.00,'D'),('PT0090','POINTS SET','MOTF',11,5,3.20,8.00,'D');

insert into gcust select 1000+i*3, (array['HADLEY','MORTIMER','SINGH','BECKETT','DOYLE','PRENTICE','KOWALSKI','ASHBY','TURNBULL','IQBAL','FARRELL','GOSLING','NUTTALL'])[1+i%13]||' '||(array['JOAN','DEREK','ANITA','COLIN','MAEVE','STUART','EWA','GORDON','RITA','TARIQ','SHEILA'])[1+i%11],
 (3+i*7%140)||' '||(array['CHURCH LANE','HIGH STREET','MILL ROAD','PARK AVENUE','STATION ROAD'])[1+i%5], (array['HEXLEY','HEXLEY','LEYTON','CORBRIDGE','HEXLEY','STANWICK','LEYTON','HEXLEY'])[1+mix(i,1013)%8],
 case when i%13=6 then null else '01632 961'||lpad((i*7%1000)::text,3,'0') end, case when i%9=4 then 'T' else 'P' end, ymd(date '2009-02-10'+i*44), case when i%16=11 then 'D' else 'A' end from generate_series(1,138) i;
insert into gcust values (1500,'HEXLEY TAXIS LTD','2 STATION YARD','HEXLEY','01632 961900','F',20120514,'A'),(1503,'CORBRIDGE BAKERY','41 HIGH STREET','CORBRIDGE','01632 961917','F',20160302,'A'),(1506,'SWIFT COURIERS','UNIT 9 EAST PARK','LEYTON','01632 961926','F',20190821,'A');
insert into gveh select chr(65+i%23)||chr(65+i*7%25)||lpad((11+i*3%63)::text,2,'0')||' '||chr(65+i*5%24)||chr(65+i*11%25)||chr(65+i/26%26),
 case when i%12=1 then 1500 when i%31=2 then 1503 when i%19=3 then 1506 else 1003+(i*5%138)*3 end,
 split_part(m,'/',1), split_part(m,'/',2), 2006+mix(i,1019)%18, case when m like 'NISSAN%' then 'E' when m like 'TOYOTA%' and i%2=0 then 'H' when i%12=1 or i%5=2 then 'D' else 'P' end,
 18000+mix(i,1061)*173, ymd(date '2026-02-20'+mix(i,1031)%370), case when i%17=12 then 'D' else 'A' end
from (select i, (array['FORD/FOCUS','VAUXHALL/CORSA','FORD/FIESTA','VOLKSWAGEN/GOLF','TOYOTA/YARIS','FORD/TRANSIT','PEUGEOT/208','SKODA/OCTAVIA','VOLKSWAGEN/POLO','NISSAN/LEAF','VAUXHALL/ASTRA'])[1+mix(i+4,1049)%11] m from generate_series(1,210) i) x;

insert into gjob
select 31000+g, v.ve_reg, t, ymd(d), case when s in (40,50) then ymd(o) else 0 end, m.me_cd, s, case when s in (40,50) then h end, case when s in (40,50) then round(h*m.me_rate,2) end, null, null,
 case when s=50 then ymd(least(o+case when g%5=0 then 4+g%19 else 0 end, date '2026-04-15')) else 0 end, case when g%83=20 then 'D' else 'A' end
from (select *, case when g%21=8 then 90 when d>'2026-04-15' then 10 when o>'2026-04-14' or g in (1049,1063,1072,1078,1084) then case when g%3=1 then 30 else 20 end when (d>'2026-03-01' and g%7=3) or g%211=9 then 40 else 50 end s
 from (select *, d0+case when extract(dow from d0)=0 then 1 else 0 end d, d0+1+case when a%3=0 then a%8 else a%2 end+case when extract(dow from d0+1+case when a%3=0 then a%8 else a%2 end)=0 then 1 else 0 end o, 0.5+case t when 'BW' then 3+a%14*0.5 when 'TY' then a%3*0.5 else 0.5+a%9*0.5 end h
  from (select g, date '2024-04-22'+g*2/3+round(8*sin(g/31.0))::int d0, mix(g,1031) a, (array['SV','SV','BR','TY','SV','EL','TY','EX','SV','BR','BW','SV','TY'])[1+mix(g+6,1061)%13] t from generate_series(1,1112) g) x) y) z
join (select ve_reg, row_number() over (order by ve_cuno<1500, ve_reg) n from gveh) v on n=case when g%3=0 then 1+(mix(g+1,1091)::bigint*mix(g+1,1091)*209/1190000) else 1+mix(g+1,1091)%210 end
join (select me_cd, me_rate, row_number() over (order by me_from) n from gmech) m on m.n=case when d>'2025-06-30' and (array[1,1,2,3,3,4,4,4,5,6,1])[1+mix(g,1049)%11]=2 then 3 else (array[1,1,2,3,3,4,4,4,5,6,1])[1+mix(g,1049)%11] end
order by g;
insert into gjlin
select jb_no, row_number() over (partition by jb_no order by k), p.pa_no, case when pa_no='OL0540' then 4+jb_no%2 when pa_no='SP3304' then 4 when pa_no like 'TY%' or pa_no='BD4410' then 2 else 1 end, round(p.pa_prc*case when jb_in<20250101 then 0.95 else 1 end,2)
from gjob cross join generate_series(0,3) k join gpart p on p.pa_no=(case jb_typ when 'SV' then array['OF1020',case when jb_no%11<>0 then 'OL0540' end,case when jb_no%3=0 then 'AF2011' end,case jb_no%5 when 0 then 'SP3304' when 1 then 'CF2030' when 2 then 'WB0055' end]
 when 'BR' then array[case when jb_no%3=1 then 'BP4402' else 'BP4401' end,case when jb_no%2=0 then 'BD4410' end,'BF4420',null] when 'TY' then array[case jb_no%7 when 0 then 'TY1556' when 1 then 'TY2255' when 4 then 'TY2255' else 'TY1955' end,'TV0001',null,null]
 when 'EL' then array[case jb_no%8 when 0 then 'AL0120' when 1 then 'BA0080' when 3 then 'BA0060' when 5 then 'BA0060' else 'BU0007' end,case when jb_no%4=0 then 'FU0010' end,null,null]
 when 'EX' then array[case when jb_no%6=0 then 'EX7002' else 'EX7001' end,'EX7010',null,null] else array['PT9001',case when jb_no%3=0 then 'MR9010' end,null,null] end)[k+1]
where jb_st in (40,50);
update gjob set jb_prt=(select sum(jl_qty*jl_prc) from gjlin where jl_job=jb_no) where jb_st in (40,50);
update gjob set jb_tot=jb_lab+jb_prt;
drop function mix; drop function ymd;
