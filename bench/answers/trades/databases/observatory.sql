-- Cerro Alvar observatory: we rent out telescope time by the hour
CREATE TABLE institutes (id int PRIMARY KEY, name text NOT NULL, country text NOT NULL, type text NOT NULL, discount_percent numeric(4,1) NOT NULL DEFAULT 0);
INSERT INTO institutes VALUES
 (1,'Marvale University','Ireland','university',20),(2,'Institute for Faint Objects','Germany','research institute',15),(3,'Oldbridge Amateur Sky Society','United Kingdom','club',10),
 (4,'Universidad de Ribalta','Spain','university',20),(5,'Kesh Valley College','Canada','university',20),(6,'Blue Dome Films','United Kingdom','company',0),
 (7,'Tarnow Star Club','Poland','club',10),(8,'Lindgard Planetarium','Sweden','museum',5),(9,'Comet Watch Trust','Ireland','club',10);

CREATE TABLE observers (
  id int PRIMARY KEY, name text NOT NULL, email text NOT NULL UNIQUE, institute_id int REFERENCES institutes, -- private persons have none
  joined_on date NOT NULL, referred_by int REFERENCES observers, active boolean NOT NULL DEFAULT true
);
INSERT INTO observers
SELECT i, f||' '||l, lower(f)||i||'@example.net', CASE WHEN h%5=0 THEN NULL ELSE 1+h%8 END, date '2022-03-01'+i*11+h%9, CASE WHEN i>10 AND h%4=1 THEN 1+h%9 END, h%8<>3
FROM (SELECT i, abs(hashint4(i+600)) h, (ARRAY['Nora','Emil','Clara','Hugo','Ines','Piotr','Saoirse','Bruno','Lea','Anton','Yusuf'])[1+i%11] f,
 (ARRAY['Calder','Weiss','Ortega','Malone','Nowak','Ekberg','Rahman','Finch','Duarte','Stone','Vogel','Quinn'])[1+i%12] l FROM generate_series(1,115) i) x;

CREATE TABLE telescopes (
  id int PRIMARY KEY, name text NOT NULL, type text NOT NULL, aperture_mm int NOT NULL, hourly_rate numeric(7,2) NOT NULL, installed_on date NOT NULL, status text NOT NULL
);
COMMENT ON COLUMN telescopes.hourly_rate IS 'in euros, before discount';
INSERT INTO telescopes VALUES
 (1,'Big Olga','reflector',1000,180,'2016-05-20','working'),(2,'Little Fox','refractor',150,35,'2019-10-01','working'),(3,'Heron','reflector',600,110,'2018-02-11','working'),
 (4,'Night Owl','reflector',400,75,'2021-07-30','in repair'),(5,'Sunny','solar',90,25,'2022-04-14','working'),(6,'Grandfather','refractor',230,40,'1998-09-09','retired'),
 (7,'Marble','reflector',500,90,'2025-10-28','working');

CREATE TABLE targets (id int PRIMARY KEY, name text NOT NULL, type text NOT NULL, magnitude numeric(4,1), distance_ly numeric);
INSERT INTO targets VALUES
 (1,'Moon','moon',-12.7,NULL),(2,'Jupiter','planet',-2.4,NULL),(3,'Saturn','planet',0.6,NULL),(4,'Mars','planet',-1.1,NULL),(5,'Orion Nebula','nebula',4.0,1344),
 (6,'Ring Nebula','nebula',8.8,2570),(7,'Andromeda Galaxy','galaxy',3.4,2500000),(8,'Whirlpool Galaxy','galaxy',8.4,31000000),(9,'Pleiades','star cluster',1.6,444),
 (10,'Vega','star',0.0,25),(11,'Sun','star',-26.7,NULL),(12,'Sombrero Galaxy','galaxy',8.0,31100000),(13,'Veil Nebula','nebula',7.0,2400),(14,'Neptune','planet',7.8,NULL);

CREATE TABLE sessions (
  id int PRIMARY KEY, telescope_id int NOT NULL REFERENCES telescopes, observer_id int NOT NULL REFERENCES observers,
  requested_on date NOT NULL, night date NOT NULL, minutes int NOT NULL, status text NOT NULL, -- booked, done, clouded out, cancelled
  rating int CHECK (rating BETWEEN 1 AND 5), comment text
);
INSERT INTO sessions
SELECT i, t, o, least(n - (3+h%60), date '2025-11-11'), n, (ARRAY[30,60,60,90,120,120,180,240])[1+h2%8], st, CASE WHEN st='done' AND h%5<3 THEN (ARRAY[5,5,5,4,4,4,3,3,2,1])[1+h2%10] END,
 CASE WHEN st='done' AND h%5=0 THEN (ARRAY['Great night','Guiding was off','Very sharp images','Slow download','Lovely staff'])[1+h2%5] END
FROM (SELECT x.*, CASE WHEN n > '2025-11-11' THEN 'booked' WHEN h%6=1 THEN 'clouded out' WHEN h%15=0 THEN 'cancelled' ELSE 'done' END st,
  CASE WHEN n < '2023-06-01' THEN (ARRAY[1,2,3,3,6])[1+h3%5] WHEN n > '2025-09-15' THEN (ARRAY[1,2,2,3,5])[1+h3%5] ELSE (ARRAY[1,1,2,2,2,3,3,4,5])[1+h3%9] END t
 FROM (SELECT i, date '2023-01-05'+i*1060/1400 n, abs(hashint4(i+31)) h, abs(hashint4(i+3100)) h2, abs(hashint4(i+6200)) h3, 0 z, 1+(abs(hashint4(i+9300))%(18+i*88/1400)) o FROM generate_series(1,1400) i) x) y;

CREATE TABLE session_targets (session_id int REFERENCES sessions, target_id int REFERENCES targets, exposures int NOT NULL, PRIMARY KEY (session_id, target_id));
INSERT INTO session_targets
SELECT s.id, t.id, 4+abs(hashint4(s.id*15+t.id))%56 FROM sessions s JOIN targets t ON CASE WHEN s.telescope_id=5 THEN t.id=11 ELSE t.id NOT IN (11,14) AND abs(hashint4(s.id*17+t.id))%(4+t.id)=0 END WHERE s.status='done';

CREATE TABLE payments (
  id serial PRIMARY KEY, session_id int NOT NULL REFERENCES sessions, paid_on date NOT NULL, type text NOT NULL, amount numeric(9,2) NOT NULL, currency text NOT NULL, value_eur numeric(9,2) NOT NULL
);
COMMENT ON COLUMN payments.value_eur IS 'the amount in euros at the rate of the day; refunds are negative';
INSERT INTO payments (session_id,paid_on,type,amount,currency,value_eur)
SELECT id, CASE k WHEN 'refund' THEN least(night+4, date '2025-11-11') ELSE requested_on+1 END, k, round(e*r,2)*g, c, e*g
FROM (SELECT s.id, s.night, s.requested_on, s.status, round(t.hourly_rate*s.minutes/60*(1-coalesce(i.discount_percent,0)/100),2) e, c, CASE c WHEN 'GBP' THEN 0.86 WHEN 'CAD' THEN 1.5 ELSE 1 END r
 FROM sessions s JOIN telescopes t ON t.id=s.telescope_id JOIN observers o ON o.id=s.observer_id LEFT JOIN institutes i ON i.id=o.institute_id
 CROSS JOIN LATERAL (SELECT CASE i.country WHEN 'United Kingdom' THEN 'GBP' WHEN 'Canada' THEN 'CAD' ELSE 'EUR' END c) q) z
JOIN (VALUES ('payment',1),('refund',-1)) k(k,g) ON k='payment' AND requested_on < '2025-11-11' OR k='refund' AND status IN ('clouded out','cancelled') ORDER BY 2, 1;

CREATE TABLE nights (night date PRIMARY KEY, cloud_percent int NOT NULL, humidity_percent int NOT NULL, temperature numeric(4,1) NOT NULL);
INSERT INTO nights SELECT d, abs(hashint4(i))%101, 30+abs(hashint4(i+9))%65, round((8 - 9*cos((extract(doy from d)-15)/58.1) + abs(hashint4(i+99))%60/10.0)::numeric,1)
FROM (SELECT i, date '2023-01-01'+i d FROM generate_series(0,1045) i) x;

CREATE VIEW telescope_hours AS SELECT t.id, t.name, sum(s.minutes)/60.0 AS total FROM telescopes t JOIN sessions s ON s.telescope_id=t.id WHERE s.status='done' GROUP BY t.id, t.name;
