CREATE TABLE "Department" (department_id int PRIMARY KEY, name varchar(60) NOT NULL);
CREATE TABLE "Employee" (employee_id int PRIMARY KEY, first_name varchar(40) NOT NULL, last_name varchar(40) NOT NULL, job_title varchar(60) NOT NULL, department_id int REFERENCES "Department", hire_date date NOT NULL, leave_date date, salary numeric(10,2) NOT NULL);
CREATE TABLE "Artist" (artist_id int PRIMARY KEY, name varchar(80) NOT NULL, country varchar(40), birth_year int, death_year int);
CREATE TABLE "Room" (room_id int PRIMARY KEY, name varchar(60) NOT NULL, floor int NOT NULL);
CREATE TABLE "Artwork" (artwork_id int PRIMARY KEY, title varchar(120) NOT NULL, artist_id int REFERENCES "Artist", kind varchar(30) NOT NULL, year_made int, room_id int REFERENCES "Room", acquired_on date NOT NULL, insured_value numeric(12,2));
CREATE TABLE "Exhibition" (exhibition_id int PRIMARY KEY, title varchar(120) NOT NULL, opening_date date NOT NULL, closing_date date, curator_id int REFERENCES "Employee", budget numeric(12,2));
CREATE TABLE "TicketType" (ticket_type_id int PRIMARY KEY, name varchar(40) NOT NULL, price numeric(6,2) NOT NULL);
CREATE TABLE "TicketSale" (sale_id int PRIMARY KEY, sold_at timestamp NOT NULL, exhibition_id int NOT NULL REFERENCES "Exhibition", ticket_type_id int NOT NULL REFERENCES "TicketType", quantity int NOT NULL, unit_price numeric(6,2) NOT NULL, refunded boolean NOT NULL DEFAULT false);
CREATE TABLE "Loan" (loan_id int PRIMARY KEY, artwork_id int NOT NULL REFERENCES "Artwork", borrower varchar(80) NOT NULL, lent_on date NOT NULL, due_back date NOT NULL, returned_on date);
INSERT INTO "Department" VALUES (1,'Curatorial'),(2,'Conservation'),(3,'Visitor Services'),(4,'Security'),(5,'Education');
INSERT INTO "Employee" VALUES
(1,'Miriam','Castell','Head Curator',1,'2009-04-01',NULL,5200),(2,'Tobias','Wren','Curator',1,'2016-09-12',NULL,3900),(3,'Salma','Naguib','Curator',1,'2019-02-18',NULL,3750),
(4,'Petra','Holm','Conservator',2,'2012-06-04',NULL,4100),(5,'Idris','Kane','Conservator',2,'2021-11-15',NULL,3400),(6,'Lucy','Farrow','Cashier',3,'2022-03-07',NULL,2150),
(7,'Omar','Sayegh','Cashier',3,'2023-05-22',NULL,2100),(8,'Nils','Berg','Cashier',3,'2018-01-08','2024-06-30',2250),(9,'Rosa','Vidal','Guard',4,'2014-10-01',NULL,2400),
(10,'Karl','Demir','Guard',4,'2020-08-17',NULL,2300),(11,'Anya','Frost','Guard',4,'2024-02-05',NULL,2200),(12,'Joan','Pike','Guard',4,'2011-07-11','2023-12-31',2500),
(13,'Hana','Mori','Guide',5,'2017-03-20',NULL,2650),(14,'Leo','Abbott','Guide',5,'2025-01-13',NULL,2350);
INSERT INTO "Artist" VALUES (1,'Elena Varga','Hungary',1871,1940),(2,'Josef Tilman','Austria',1855,1919),(3,'Nadia Khoury','Lebanon',1948,NULL),(4,'Pieter Osterman','Netherlands',1810,1877),(5,'Amadou Seck','Senegal',1962,NULL),(6,'Clara Bellweather','England',1902,1981),(7,'Rafiq Mansour','Egypt',1925,1999),(8,'Ines Quiroga','Spain',1979,NULL),(9,'Marta Lisowska','Poland',1890,1958),(10,'Gustav Henning','Austria',1921,2003);
INSERT INTO "Room" VALUES (1,'Blue Room',0),(2,'Long Gallery',0),(3,'Lantern Hall',1),(4,'East Cabinet',1),(5,'Attic Studio',2);
INSERT INTO "Artwork" SELECT g,(ARRAY['Morning','Silent','Red','Broken','Distant','Winter','Golden','Hidden','Burning','Paper','Salt'])[1+g%11]||' '||(ARRAY['Harbour','Orchard','Figure','Bridge','Window','Field','Garden','Mask','River','Table','Tower','Staircase','Moon'])[1+g%13],
 CASE WHEN g%17=0 THEN NULL ELSE a END,(ARRAY['painting','painting','sculpture','drawing','photograph','painting','drawing'])[1+g%7], CASE WHEN g%17=0 THEN NULL ELSE (SELECT birth_year FROM "Artist" WHERE artist_id=a)+24+g%20 END,
 CASE WHEN g%6=1 THEN NULL ELSE 1+(g*g+g/3)%5 END, date '1988-05-02'+g*97, CASE WHEN g%19=5 THEN NULL ELSE 1500+(g*7919)%88000 END
FROM (SELECT g,1+(g*g*3+g/2)%10 a FROM generate_series(1,138) g) x;
INSERT INTO "Exhibition" VALUES (1,'Light on Water','2024-01-20','2024-05-12',1,48000),(2,'Hands and Clay','2024-03-02','2024-08-25',2,31000),(3,'The Quiet Century','2024-09-14','2025-02-09',1,72000),(4,'Cairo to Dakar','2024-11-02','2025-04-27',3,55500),(5,'Drawn from Memory','2025-03-08','2025-08-31',2,26500),(6,'Gardens at Night','2025-05-17','2025-11-16',3,61000),(7,'Portraits of a Town','2025-09-06','2026-01-25',1,39000),(8,'Metal and Thread','2026-02-14',NULL,NULL,NULL);
INSERT INTO "TicketType" VALUES (1,'Adult',14),(2,'Child',5),(3,'Senior',9),(4,'Student',8),(5,'Family',30);
INSERT INTO "TicketSale" SELECT row_number() over (order by t,e.exhibition_id),t,e.exhibition_id,tt.ticket_type_id,1+(g*7)%4,CASE WHEN t<'2025-01-01' THEN tt.price-1 ELSE tt.price END,g%29=7
FROM (SELECT g, timestamp '2024-01-20 10:15'+g*interval '17 hours'  t0 FROM generate_series(0,850) g) x CROSS JOIN LATERAL (SELECT date_trunc('day',t0)+interval '10 hours'+(g*37%420)*interval '1 minute' t) y
JOIN "Exhibition" e ON t::date BETWEEN e.opening_date AND e.closing_date AND (g+e.exhibition_id)%3<>0 JOIN "TicketType" tt ON tt.ticket_type_id=(ARRAY[1,1,3,2,4,1,5,2,1,3,1])[1+(g+e.exhibition_id)%11] WHERE t<'2025-09-17';
INSERT INTO "Loan" SELECT g,g*5+1,(ARRAY['Tarnby Museum','Orla House','City Gallery of Veld','Tarnby Museum','Saint Brannoc College'])[1+g%5],date '2023-02-01'+g*37,date '2023-02-01'+g*37+180,CASE WHEN g<=17 AND g<>14 THEN date '2023-02-01'+g*37+150+(g*13)%50 END FROM generate_series(1,25) g;
