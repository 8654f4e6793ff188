-- Merrin Sound Line: passengers, sailings, bookings
CREATE TABLE ports (
  id serial PRIMARY KEY, name text NOT NULL UNIQUE, country text NOT NULL, has_car_ramp boolean NOT NULL DEFAULT true
);
INSERT INTO ports (name, country, has_car_ramp) VALUES
 ('Port Merrin','United Kingdom',true),('Skarvoy','Norway',true),('Tornby','Denmark',true),
 ('Lunna Isle','United Kingdom',false),('Haldis','Norway',true),('Easter Quay','United Kingdom',true),('Grimnes','Norway',false);

CREATE TABLE vessels (
  id serial PRIMARY KEY, name text NOT NULL, type text NOT NULL, passenger_capacity int NOT NULL,
  car_capacity int NOT NULL, built_year int NOT NULL, retired_on date
);
INSERT INTO vessels (name,type,passenger_capacity,car_capacity,built_year,retired_on) VALUES
 ('Sea Thistle','car ferry',620,140,2008,NULL),('Haldis','car ferry',480,95,1999,NULL),
 ('Lady Maren','car ferry',850,210,2017,NULL),('Swift Petrel','catamaran',240,0,2019,NULL),
 ('Grey Heron','catamaran',180,0,2011,NULL),('Old Tern','car ferry',300,40,1984,'2024-03-31'),('Polar Dawn','car ferry',900,230,2025,NULL);

CREATE TABLE routes (
  id serial PRIMARY KEY, origin_port_id int NOT NULL REFERENCES ports, destination_port_id int NOT NULL REFERENCES ports,
  distance_nm numeric(5,1) NOT NULL, duration_minutes int NOT NULL
);
INSERT INTO routes (origin_port_id,destination_port_id,distance_nm,duration_minutes) VALUES
 (1,2,182.5,690),(2,1,182.5,705),(1,4,14.2,55),(4,1,14.2,50),(2,5,61.0,210),(3,2,96.4,345),(6,3,240.8,900);

CREATE TABLE employees (
  id serial PRIMARY KEY, full_name text NOT NULL, role text NOT NULL, manager_id int REFERENCES employees,
  hired_on date NOT NULL, left_on date, home_port_id int REFERENCES ports
);
INSERT INTO employees (full_name,role,manager_id,hired_on,left_on,home_port_id) VALUES
 ('Ingrid Solheim','fleet manager',NULL,'2006-04-01',NULL,2),
 ('Callum Reith','captain',1,'2009-05-11',NULL,1),('Astrid Nygaard','captain',1,'2012-02-01',NULL,2),
 ('Morag Sinclair','captain',1,'2016-09-15',NULL,1),('Peder Krogh','captain',1,'2003-06-01','2024-12-31',3),
 ('Rory Blane','engineer',2,'2018-03-05',NULL,1),('Jonas Lie','engineer',3,'2020-08-17',NULL,2),
 ('Freja Holm','engineer',3,'2023-01-09',NULL,3),('Ailsa Muir','steward',4,'2019-04-22',NULL,1),
 ('Tomas Berg','steward',3,'2021-05-03',NULL,2),('Kirsty Lamont','steward',4,'2022-06-13','2025-02-28',6),
 ('Nils Aune','deckhand',3,'2015-10-01',NULL,2),('Ewan Petrie','deckhand',2,'2024-04-08',NULL,1),
 ('Signe Dahl','deckhand',3,'2025-03-17',NULL,5),('Hamish Orr','deckhand',2,'2025-06-02',NULL,1);

CREATE TABLE sailings (
  id serial PRIMARY KEY, route_id int NOT NULL REFERENCES routes, vessel_id int NOT NULL REFERENCES vessels,
  captain_id int NOT NULL REFERENCES employees, departs_at timestamp NOT NULL,
  status text NOT NULL CHECK (status IN ('scheduled','completed','cancelled')), delay_minutes int, cancel_reason text
);
INSERT INTO sailings (route_id,vessel_id,captain_id,departs_at,status,delay_minutes,cancel_reason)
SELECT r, CASE WHEN r IN (3,4) THEN 4 + h2%2 WHEN d < '2024-03-31' AND h2%9=0 THEN 6 WHEN d >= '2025-05-01' AND h2%4=0 THEN 7 ELSE (ARRAY[1,1,2,3,3,3])[1+h2%6] END,
  CASE WHEN d < '2025-01-01' THEN 2+h3%4 ELSE (ARRAY[2,3,3,4,4])[1+h3%5] END,
  d + make_interval(hours => 6 + h3%14, mins => (h2%4)*15), st,
  CASE WHEN st='completed' THEN CASE WHEN h3%3=0 THEN 5 + h2%70 ELSE 0 END END,
  CASE WHEN st='cancelled' THEN (ARRAY['weather','weather','weather','engine fault','crew shortage'])[1+h2%5] END
FROM (SELECT i, d, (ARRAY[1,1,2,2,3,3,3,4,4,5,6,7])[1+h1%12] r, h2, h3,
   CASE WHEN d > '2025-11-11' THEN 'scheduled' WHEN h1%17=0 THEN 'cancelled' ELSE 'completed' END st
  FROM (SELECT i, date '2023-01-02' + i*1080/1500 d, abs(hashint4(i)) h1, abs(hashint4(i+50000)) h2, abs(hashint4(i+90000)) h3 FROM generate_series(1,1500) i) a) b;

CREATE TABLE sailing_crew (sailing_id int REFERENCES sailings, employee_id int REFERENCES employees, duty text NOT NULL, PRIMARY KEY (sailing_id, employee_id));
INSERT INTO sailing_crew
SELECT s.id, e.id, CASE e.role WHEN 'engineer' THEN 'engine room' WHEN 'steward' THEN 'cafe' ELSE 'deck' END
FROM sailings s JOIN employees e ON e.id > 5 AND e.id <> 15 AND e.hired_on <= s.departs_at::date AND (e.left_on IS NULL OR e.left_on >= s.departs_at::date)
WHERE abs(hashint4(s.id*20+e.id)) % 3 = 0;

CREATE TABLE passengers (
  id serial PRIMARY KEY, name text NOT NULL, email text, country text NOT NULL, joined_on date NOT NULL, loyalty_points int NOT NULL DEFAULT 0, newsletter boolean NOT NULL
);
INSERT INTO passengers (name,email,country,joined_on,loyalty_points,newsletter)
SELECT f||' '||l, CASE WHEN i%9<>0 THEN lower(f||'.'||l)||i||'@example.org' END, (ARRAY['United Kingdom','United Kingdom','United Kingdom','Norway','Norway','Denmark','Germany'])[1+abs(hashint4(i+7))%7],
 date '2022-06-01' + abs(hashint4(i+300))%1240, abs(hashint4(i+900))%4800, abs(hashint4(i+11))%5<2
FROM (SELECT i,(ARRAY['Anna','Liam','Sofie','Magnus','Eilidh','Henrik','Fiona','Karl','Maja','Duncan','Elin','Struan','Ida','Oskar','Greta'])[1+i%15] f,
 (ARRAY['Moe','Fraser','Lund','Baxter','Haugen','Keller','Munro','Vik','Storm','Gunn','Aas','Laird','Winter','Bakke','Rae','Tait'])[1+i%16] l FROM generate_series(1,230) i) x;

CREATE TABLE bookings (
  id serial PRIMARY KEY, passenger_id int NOT NULL REFERENCES passengers, sailing_id int NOT NULL REFERENCES sailings,
  booked_on date NOT NULL, status text NOT NULL, adults int NOT NULL, children int NOT NULL,
  total numeric(9,2) NOT NULL, currency char(3) NOT NULL
);
COMMENT ON COLUMN bookings.total IS 'in the currency of the booking';
INSERT INTO bookings (passenger_id,sailing_id,booked_on,status,adults,children,total,currency)
SELECT p.id, s.id, least(s.departs_at::date - (1 + h%45), date '2025-11-11'), CASE WHEN s.status='cancelled' THEN 'refunded' WHEN h%13=0 THEN 'cancelled' ELSE 'confirmed' END,
 a, c, round((a + c*0.5) * (18 + r.distance_nm*0.35) * CASE cur WHEN 'NOK' THEN 13.5 WHEN 'EUR' THEN 1.15 ELSE 1 END, 2), cur
FROM (SELECT i, abs(hashint4(i+4000)) h, 1+abs(hashint4(i+8000))%1500 sid, 1+abs(hashint4(i+12000))%215 pid, 1+abs(hashint4(i+16000))%3 a, (ARRAY[0,0,0,1,2])[1+abs(hashint4(i+20000))%5] c FROM generate_series(1,3200) i) x
JOIN sailings s ON s.id=sid JOIN routes r ON r.id=s.route_id JOIN passengers p ON p.id=pid
CROSS JOIN LATERAL (SELECT CASE p.country WHEN 'United Kingdom' THEN 'GBP' WHEN 'Norway' THEN 'NOK' ELSE 'EUR' END cur) q ORDER BY i;

CREATE TABLE booking_vehicles (id serial PRIMARY KEY, booking_id int NOT NULL REFERENCES bookings, type text NOT NULL, length_m numeric(4,1) NOT NULL);
INSERT INTO booking_vehicles (booking_id,type,length_m)
SELECT b.id, t, CASE t WHEN 'car' THEN 4.4 WHEN 'van' THEN 5.9 WHEN 'motorbike' THEN 2.2 WHEN 'camper' THEN 7.1 ELSE 1.8 END
FROM (SELECT b.id, (ARRAY['car','car','car','car','van','motorbike','camper','bicycle','bicycle'])[1+abs(hashint4(b.id*3+n))%9] t
 FROM bookings b JOIN sailings s ON s.id=b.sailing_id AND s.vessel_id NOT IN (4,5) CROSS JOIN generate_series(1,2) n WHERE abs(hashint4(b.id+n*777))%(n*3)=0) b;

CREATE VIEW upcoming_sailings AS
SELECT s.id, s.departs_at, o.name AS origin, d.name AS destination, v.name AS vessel
FROM sailings s JOIN routes r ON r.id=s.route_id JOIN ports o ON o.id=r.origin_port_id JOIN ports d ON d.id=r.destination_port_id JOIN vessels v ON v.id=s.vessel_id
WHERE s.status='scheduled';
