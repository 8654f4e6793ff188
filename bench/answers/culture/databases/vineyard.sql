-- Export of the old cellar system (tables as they are)

CREATE FUNCTION zz(k text, n int) RETURNS int LANGUAGE sql IMMUTABLE AS 'SELECT (''x'' || substr(md5(k), 5, 7))::bit(28)::int % n';

CREATE TABLE tbl_cd (cd_typ varchar(4) NOT NULL, cd varchar(4) NOT NULL, txt varchar(40), PRIMARY KEY (cd_typ, cd));
COMMENT ON TABLE tbl_cd IS 'Table of codes';
INSERT INTO tbl_cd VALUES
 ('COL','R','red'),('COL','W','white'),('COL','P','rosé'),('COL','S','sparkling'),
 ('CTYP','PR','private'),('CTYP','RS','restaurant'),('CTYP','SH','wine shop'),('CTYP','EX','export'),
 ('IST','O','open'),('IST','P','paid'),('IST','C','cancelled'),
 ('MAT','ST','steel'),('MAT','OK','oak'),('MAT','CN','concrete'),
 ('RGN','N','north'),('RGN','S','south'),('RGN','L','lake'),('RGN','A','abroad');

CREATE TABLE tbl_rep (rep_no int PRIMARY KEY, rep_nm varchar(30), st_dt int, end_dt int);
COMMENT ON TABLE tbl_rep IS 'Sales representatives';
COMMENT ON COLUMN tbl_rep.end_dt IS '0 = still with us';
INSERT INTO tbl_rep VALUES (10,'Hugo Brandl',20080301,0),(11,'Marta Selig',20150915,0),(12,'Anton Reiff',20110110,20231231),(13,'Yara Saab',20240102,0);

CREATE TABLE tbl_cust (
 cust_no int PRIMARY KEY, cust_nm varchar(50), cty varchar(30), cust_typ char(2), rgn_cd char(1), rep_no int, crt_dt int, crd_lim numeric(9,2), del_flg char(1) DEFAULT ' '
);
COMMENT ON TABLE tbl_cust IS 'Customers';
COMMENT ON COLUMN tbl_cust.crt_dt IS 'Created, YYYYMMDD';
COMMENT ON COLUMN tbl_cust.del_flg IS 'X = deleted';
INSERT INTO tbl_cust
SELECT 1000 + i * 3,
 CASE t WHEN 'PR' THEN (ARRAY['Albin','Berta','Cyril','Dora','Ernst','Flora','Gustav','Helga','Ivo','Josefa','Konrad','Lena','Moritz'])[1 + i % 13] || ' '
   || (ARRAY['Amsel','Bruckner','Corvin','Dietmar','Eibel','Fink','Gruber','Haas','Imhof','Jordan','Kern','Lechner','Moser','Nagel','Ott'])[1 + i % 15]
  WHEN 'RS' THEN (ARRAY['Golden','Old','Blue','Little','Quiet','Red','Upper','Royal','White','Merry','Green'])[1 + i % 11] || ' '
   || (ARRAY['Carp','Mill','Linden','Heron','Stove','Cellar','Bridge','Anchor','Stag','Lantern','Swan','Table','Garden','Pheasant','Well'])[1 + i % 15]
  WHEN 'SH' THEN (ARRAY['Aigner','Bauer','Czerny','Doppler','Egger','Fuchs','Gasser','Hofer','Illek','Jahn','Koller'])[1 + i % 11] || ' ' || (ARRAY['Bottle Shop','Wines','Cellar Store','and Daughters'])[1 + i / 8 % 4]
  ELSE c || ' ' || (ARRAY['Wine Imports','Fine Wines','Trading','Cellars','Beverages'])[1 + i / 8 % 5] END,
 c, t, CASE WHEN t = 'EX' THEN 'A' ELSE (ARRAY['N','S','L'])[1 + zz('r' || c, 3)] END, CASE WHEN i % 17 = 0 THEN 12 ELSE (ARRAY[10,11,13])[1 + zz('rep' || i, 3)] END,
 (2012 + i / 12) * 10000 + (1 + zz('m' || i, 9)) * 100 + 1 + zz('d' || i, 28), CASE t WHEN 'PR' THEN 500 ELSE 2000 + zz('cl' || i, 9) * 1000 END, CASE WHEN zz('del' || i, 11) = 0 THEN 'X' ELSE ' ' END
FROM (SELECT i, (ARRAY['PR','PR','RS','RS','SH','PR','RS','EX'])[1 + i % 8] t,
 CASE WHEN i % 8 = 7 THEN (ARRAY['Norvik','Port Amarin','Sant Oriol','Belgrova'])[1 + i / 8 % 4] ELSE (ARRAY['Rebenau','Steinfurt am See','Walden','Obertal','Kirchweil','Marbrunn','Lindegg'])[1 + zz('c' || i, 7)] END c
 FROM generate_series(1, 160) i) q;

CREATE TABLE tbl_wn (
 wn_cd varchar(8) PRIMARY KEY, dsc varchar(40), col_cd char(1), vtg smallint, btl_ml int, lst_prc numeric(7,2), cst_prc numeric(7,2), org char(1), act char(1)
);
COMMENT ON TABLE tbl_wn IS 'Wines';
COMMENT ON COLUMN tbl_wn.vtg IS 'Vintage';
COMMENT ON COLUMN tbl_wn.lst_prc IS 'List price per bottle';
COMMENT ON COLUMN tbl_wn.org IS 'Y = organic';
COMMENT ON COLUMN tbl_wn.act IS 'N = no longer sold';
INSERT INTO tbl_wn VALUES
 ('HB21R','Hillside Red','R',2021,750,12.50,4.90,'N','N'),('HB22R','Hillside Red','R',2022,750,13.20,5.10,'N','Y'),('HB23R','Hillside Red','R',2023,750,13.80,5.40,'Y','Y'),
 ('OT20R','Old Tower Reserve','R',2020,750,28.00,9.80,'N','Y'),('OT21R','Old Tower Reserve','R',2021,750,31.00,10.40,'N','Y'),('MG20R','Old Tower Magnum','R',2020,1500,64.00,21.50,'N','Y'),
 ('LK23W','Lakeside White','W',2023,750,10.90,4.20,'N','Y'),('LK24W','Lakeside White','W',2024,750,11.40,4.30,'Y','Y'),('MW22W','Mistwood','W',2022,750,17.50,6.60,'Y','Y'),
 ('CH23W','Chapel Garden','W',2023,750,15.20,5.90,'N','Y'),('SW21W','Late Harvest','W',2021,375,22.00,8.70,'N','Y'),('PK24P','Morning Rosé','P',2024,750,9.80,3.80,'N','Y'),
 ('PK22P','Morning Rosé','P',2022,750,9.20,3.60,'N','N'),('SP21S','Founders Sparkling','S',2021,750,24.50,9.10,'N','Y'),('SP22S','Orchard Sparkling','S',2022,750,18.90,7.70,'Y','Y');

CREATE TABLE inv_hd (inv_no int PRIMARY KEY, cust_no int, inv_dt int, due_dt int, pd_dt int, st char(1), shp_amt numeric(7,2), del_flg char(1));
COMMENT ON TABLE inv_hd IS 'Invoices';
COMMENT ON COLUMN inv_hd.inv_dt IS 'Invoice date, YYYYMMDD';
COMMENT ON COLUMN inv_hd.pd_dt IS 'Paid on, YYYYMMDD; 0 = not paid';
COMMENT ON COLUMN inv_hd.st IS 'see codes IST';
COMMENT ON COLUMN inv_hd.del_flg IS 'X = deleted';
INSERT INTO inv_hd
SELECT 50000 + i, 1000 + 3 * (1 + zz('cu' || i, 10 + zz('cu2' || i, 140))), to_char(d, 'YYYYMMDD')::int, to_char(d + 30, 'YYYYMMDD')::int,
 CASE WHEN st = 'P' THEN to_char(d + 4 + zz('pd' || i, 38), 'YYYYMMDD')::int ELSE 0 END, st, CASE WHEN zz('sh' || i, 3) = 0 THEN 0 ELSE 9.5 + zz('sh2' || i, 5) * 4 END, CASE WHEN zz('dl' || i, 50) = 0 THEN 'X' ELSE ' ' END
FROM (SELECT i, d, CASE WHEN zz('st' || i, 22) = 0 THEN 'C' WHEN d + 42 > '2025-10-14' AND zz('op' || i, 4) > 0 OR zz('op' || i, 45) = 7 THEN 'O' WHEN d + 42 > '2025-10-14' THEN 'O' ELSE 'P' END st
 FROM (SELECT i, date '2022-01-04' + i * 125 / 100 + zz('day' || i, 6) d FROM generate_series(1, 1096) i) a WHERE d < '2025-10-15') b;

CREATE TABLE inv_ln (inv_no int, ln_no int, wn_cd varchar(8), qty int, prc numeric(7,2), dsc_pct numeric(4,1), PRIMARY KEY (inv_no, ln_no));
COMMENT ON TABLE inv_ln IS 'Invoice lines';
COMMENT ON COLUMN inv_ln.prc IS 'Price per bottle before discount';
COMMENT ON COLUMN inv_ln.dsc_pct IS 'Discount in percent';
INSERT INTO inv_ln
SELECT h.inv_no, row_number() OVER (PARTITION BY h.inv_no ORDER BY w.wn_cd), w.wn_cd,
 6 * (1 + zz('q' || h.inv_no || w.wn_cd, CASE c.cust_typ WHEN 'PR' THEN 3 WHEN 'EX' THEN 20 ELSE 9 END)), round(w.lst_prc * CASE WHEN h.inv_dt < 20240000 THEN 0.95 ELSE 1 END, 1),
 CASE c.cust_typ WHEN 'PR' THEN 0 WHEN 'EX' THEN 20 ELSE 10 END
FROM inv_hd h JOIN tbl_cust c USING (cust_no) JOIN tbl_wn w ON (w.vtg + 1) * 10000 + 300 < h.inv_dt AND (w.act = 'Y' OR h.inv_dt < 20250000)
WHERE zz('ln' || h.inv_no || w.wn_cd, 100) < 20 + ascii(substr(w.wn_cd, 2)) % 13 OR w.wn_cd = (ARRAY['OT20R','HB22R','SP21S'])[1 + h.inv_no % 3] AND (w.act = 'Y' OR h.inv_dt < 20250000);

DELETE FROM inv_hd h WHERE NOT EXISTS (SELECT FROM inv_ln l WHERE l.inv_no = h.inv_no);

CREATE TABLE plt (plt_no int PRIMARY KEY, plt_nm varchar(30), grp varchar(30), ha numeric(5,2), pln_yr smallint, rgt_flg char(1));
COMMENT ON TABLE plt IS 'Plots (vineyards)';
COMMENT ON COLUMN plt.grp IS 'Grape';
COMMENT ON COLUMN plt.ha IS 'Hectares';
COMMENT ON COLUMN plt.pln_yr IS 'Year planted';
COMMENT ON COLUMN plt.rgt_flg IS 'Y = rented';
INSERT INTO plt VALUES (1,'Upper Hillside','Zweigelt',3.40,1988,'N'),(2,'Lower Hillside','Zweigelt',2.75,1996,'N'),(3,'Tower Field','Merlot',1.90,1979,'N'),(4,'Lake Terrace','Riesling',4.10,2004,'Y'),
 (5,'Mistwood','Chardonnay',2.20,2011,'N'),(6,'Chapel Garden','Riesling',0.85,1967,'N'),(7,'Quarry','Pinot Noir',1.35,2015,'Y'),(8,'New Field','Chardonnay',2.60,2022,'N');

CREATE TABLE hrv (hrv_no int PRIMARY KEY, plt_no int, hrv_dt char(10), kg int, sug int, rmk varchar(60));
COMMENT ON TABLE hrv IS 'Harvest';
COMMENT ON COLUMN hrv.hrv_dt IS 'DD.MM.YYYY';
COMMENT ON COLUMN hrv.sug IS 'Sugar, degrees';
INSERT INTO hrv
SELECT row_number() OVER (ORDER BY y, d, plt_no), plt_no, to_char(make_date(y, 9, 8) + d, 'DD.MM.YYYY'), round(ha * (5200 + zz('kg' || plt_no || y, 2400)) / 2 / 10) * 10, 76 + zz('sg' || plt_no || y || d, 24),
 CASE WHEN zz('rm' || plt_no || y || d, 9) = 0 THEN 'hail damage' WHEN zz('rm' || plt_no || y || d, 9) = 1 THEN 'picked in the rain' END
FROM plt, generate_series(2020, 2025) y, LATERAL (SELECT zz('hd' || plt_no || y, 22) + n * 5 d FROM generate_series(0, 1) n) x WHERE pln_yr + 3 <= y;

CREATE TABLE tnk (tnk_no int PRIMARY KEY, mat_cd char(2), cap_l int, lvl_l int, wn_cd varchar(8), cln_dt int);
COMMENT ON TABLE tnk IS 'Tanks and barrels';
COMMENT ON COLUMN tnk.cap_l IS 'Capacity in litres';
COMMENT ON COLUMN tnk.lvl_l IS 'Litres in it now';
COMMENT ON COLUMN tnk.cln_dt IS 'Last cleaned, YYYYMMDD';
INSERT INTO tnk VALUES (1,'ST',12000,8400,'LK24W',20250210),(2,'ST',12000,0,NULL,20250901),(3,'ST',8000,7650,'HB23R',20241104),(4,'ST',8000,0,NULL,20250903),(5,'OK',2250,2100,'OT21R',20231018),
 (6,'OK',2250,2180,'OT21R',20231019),(7,'OK',500,480,'MW22W',20221107),(8,'CN',5000,3900,'HB23R',20241106),(9,'CN',5000,0,NULL,20250828),(10,'ST',3000,1250,'PK24P',20250117);

CREATE TABLE stk (wn_cd varchar(8), loc varchar(10), btl int, cnt_dt int, PRIMARY KEY (wn_cd, loc));
COMMENT ON TABLE stk IS 'Bottles in stock';
COMMENT ON COLUMN stk.cnt_dt IS 'Last counted, YYYYMMDD';
INSERT INTO stk SELECT wn_cd, loc, CASE WHEN act = 'N' THEN 0 ELSE 40 + zz('bt' || wn_cd || loc, 2600) END, 20250630 FROM tbl_wn, (VALUES ('CELLAR'),('SHOP')) l(loc) WHERE loc = 'CELLAR' OR zz('lc' || wn_cd, 3) > 0;

DROP FUNCTION zz(text, int);
