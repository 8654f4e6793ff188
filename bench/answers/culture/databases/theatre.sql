-- A regional theatre with seasons, subscriptions and a box office.

CREATE FUNCTION pick(i int, salt text, n int) RETURNS int LANGUAGE sql IMMUTABLE
  AS 'SELECT (''x'' || substr(md5(salt || i::text), 1, 7))::bit(28)::int % n';

CREATE TABLE venues (
  id serial PRIMARY KEY,
  name text NOT NULL,
  seats int NOT NULL,
  step_free boolean NOT NULL
);
INSERT INTO venues (name, seats, step_free) VALUES
  ('Great Hall', 420, true), ('Studio', 110, true), ('Courtyard', 180, false), ('Old Chapel', 90, false);

CREATE TABLE seasons (
  id serial PRIMARY KEY,
  name text NOT NULL UNIQUE,
  starts_on date NOT NULL,
  ends_on date NOT NULL
);
INSERT INTO seasons (name, starts_on, ends_on) VALUES
  ('2021/22', '2021-09-01', '2022-06-30'), ('2022/23', '2022-09-01', '2023-06-30'),
  ('2023/24', '2023-09-01', '2024-06-30'), ('2024/25', '2024-09-01', '2025-06-30'),
  ('2025/26', '2025-09-01', '2026-06-30');

CREATE TABLE people (
  id serial PRIMARY KEY,
  full_name text NOT NULL,
  profession text NOT NULL,
  home_town text,
  joined_on date NOT NULL,
  left_on date
);
INSERT INTO people (full_name, profession, home_town, joined_on, left_on) VALUES
  ('Maren Holloway', 'director', 'Stanmere', '2014-08-01', NULL),
  ('Idris Falk', 'director', 'Quillhaven', '2019-02-11', NULL),
  ('Tobias Renn', 'director', 'Stanmere', '2020-09-01', '2024-07-31'),
  ('Salma Darwish', 'director', 'Orlebridge', '2022-06-15', NULL),
  ('Greta Lindqvist', 'designer', 'Orlebridge', '2016-03-01', NULL),
  ('Pavel Orsino', 'designer', NULL, '2021-10-04', NULL),
  ('Ruth Amberley', 'designer', 'Fennick', '2023-01-09', NULL),
  ('Nils Carrow', 'musician', 'Fennick', '2018-05-20', NULL),
  ('Hana Brightwell', 'musician', 'Stanmere', '2022-09-12', NULL),
  ('Oskar Wynn', 'actor', 'Stanmere', '2015-09-01', NULL),
  ('Leila Mansour', 'actor', 'Orlebridge', '2017-09-01', NULL),
  ('Conrad Pell', 'actor', 'Fennick', '2012-09-01', '2023-06-30'),
  ('Beatrix Sorley', 'actor', 'Quillhaven', '2019-09-01', NULL),
  ('Jonah Marsh', 'actor', 'Stanmere', '2020-09-01', NULL),
  ('Edith Varga', 'actor', NULL, '2013-09-01', NULL),
  ('Samir Haddad', 'actor', 'Orlebridge', '2021-09-01', NULL),
  ('Clara Whitlock', 'actor', 'Stanmere', '2021-09-01', '2025-06-30'),
  ('Felix Tarrant', 'actor', 'Harrow Sands', '2022-09-01', NULL),
  ('Noor Selim', 'actor', 'Quillhaven', '2023-09-01', NULL),
  ('Agnes Dunmore', 'actor', 'Fennick', '2016-09-01', NULL),
  ('Viktor Lask', 'actor', NULL, '2018-09-01', '2022-12-31'),
  ('Penny Oakshott', 'actor', 'Harrow Sands', '2024-09-01', NULL),
  ('Rafael Quint', 'actor', 'Stanmere', '2024-09-01', NULL),
  ('Ivy Castellan', 'actor', 'Orlebridge', '2025-08-18', NULL);

CREATE TABLE productions (
  id serial PRIMARY KEY,
  title text NOT NULL,
  season_id int NOT NULL REFERENCES seasons,
  venue_id int NOT NULL REFERENCES venues,
  director_id int REFERENCES people,
  genre text NOT NULL,
  running_minutes int NOT NULL,
  opening_night date NOT NULL,
  budget numeric(10,2) NOT NULL,
  revival_of int REFERENCES productions
);
INSERT INTO productions (title, season_id, venue_id, director_id, genre, running_minutes, opening_night, budget, revival_of) VALUES
  ('The Salt Road', 1, 1, 1, 'drama', 135, '2021-10-08', 48000, NULL),
  ('Aunt Odile Returns', 1, 2, 3, 'comedy', 95, '2021-12-03', 17500, NULL),
  ('Winter Lanterns', 1, 1, 2, 'musical', 150, '2022-02-11', 82000, NULL),
  ('A Quiet Mutiny', 1, 3, 1, 'drama', 120, '2022-05-06', 31000, NULL),
  ('The Clockmender', 2, 1, 2, 'drama', 128, '2022-09-30', 51000, NULL),
  ('Three Doors Down', 2, 2, 3, 'comedy', 90, '2022-11-18', 16000, NULL),
  ('Captain Nettle', 2, 1, 4, 'children', 70, '2022-12-09', 39500, NULL),
  ('Glass Orchard', 2, 4, 1, 'drama', 110, '2023-03-10', 14800, NULL),
  ('The Ferryman''s Wedding', 2, 3, 3, 'musical', 140, '2023-05-12', 57000, NULL),
  ('Letters to the Mayor', 3, 1, 3, 'comedy', 105, '2023-09-29', 36500, NULL),
  ('Ashes of Orle', 3, 1, 1, 'tragedy', 165, '2023-11-10', 62000, NULL),
  ('Captain Nettle', 3, 1, 4, 'children', 72, '2023-12-08', 21000, 7),
  ('The Understudy''s Cat', 3, 2, 2, 'comedy', 85, '2024-02-16', 15200, NULL),
  ('Harbour Songs', 3, 3, 2, 'musical', 125, '2024-05-10', 60500, NULL),
  ('The Beekeeper''s Trial', 4, 1, 4, 'drama', 130, '2024-09-27', 54000, NULL),
  ('Nine Umbrellas', 4, 2, 2, 'comedy', 92, '2024-11-15', 18300, NULL),
  ('Winter Lanterns', 4, 1, 1, 'musical', 148, '2024-12-06', 67500, 3),
  ('Queen of Nowhere', 4, 1, 4, 'tragedy', 155, '2025-02-14', 58000, NULL),
  ('Small Hours', 4, 4, NULL, 'drama', 80, '2025-03-21', 9900, NULL),
  ('The Moth Parade', 4, 3, 2, 'children', 65, '2025-05-16', 27000, NULL),
  ('The Paper Admiral', 5, 1, 1, 'comedy', 115, '2025-09-12', 44000, NULL),
  ('Low Tide', 5, 2, 4, 'drama', 100, '2025-10-03', 19700, NULL),
  ('The Snow Postman', 5, 1, 2, 'children', 75, '2025-12-05', 41000, NULL),
  ('Glass Orchard', 5, 4, 1, 'drama', 108, '2026-02-20', 12500, 8),
  ('A Kingdom of Kites', 5, 1, 4, 'musical', 145, '2026-04-17', 88000, NULL);

-- who plays in what
CREATE TABLE castings (
  production_id int NOT NULL REFERENCES productions,
  person_id int NOT NULL REFERENCES people,
  part text NOT NULL,
  understudy boolean NOT NULL DEFAULT false,
  PRIMARY KEY (production_id, person_id)
);
INSERT INTO castings
SELECT p.id, a.id,
  (ARRAY['The Stranger','The Captain','Mother','The Judge','Old Tam','The Neighbour','First Sister','The Baker','Narrator','The Thief'])[1 + pick(p.id * 31 + a.id, 'part', 10)],
  pick(p.id * 17 + a.id, 'under', 7) = 0
FROM productions p JOIN people a ON a.profession = 'actor' AND a.joined_on <= p.opening_night AND (a.left_on IS NULL OR a.left_on > p.opening_night)
WHERE pick(p.id * 101 + a.id, 'cast', 100) < 30 + a.id AND a.full_name <> 'Ivy Castellan';

CREATE TABLE performances (
  id serial PRIMARY KEY,
  production_id int NOT NULL REFERENCES productions,
  starts_at timestamp NOT NULL,
  status text NOT NULL CHECK (status IN ('scheduled', 'played', 'cancelled')),
  captioned boolean NOT NULL DEFAULT false
);
INSERT INTO performances (production_id, starts_at, status, captioned)
SELECT p.id, p.opening_night + d + CASE WHEN extract(dow FROM p.opening_night + d) = 0 THEN time '15:00' ELSE time '19:30' END,
  CASE WHEN d > 0 AND pick(p.id * 50 + d, 'cancel', 19) = 0 THEN 'cancelled' WHEN p.opening_night + d < '2025-10-15' THEN 'played' ELSE 'scheduled' END,
  d % 9 = 8
FROM productions p, generate_series(0, 24) d
WHERE extract(dow FROM p.opening_night + d) IN (0, 4, 5, 6) AND d < 13 + p.id % 4 * 4
ORDER BY p.opening_night + d;

CREATE TABLE patrons (
  id serial PRIMARY KEY,
  first_name text NOT NULL,
  last_name text NOT NULL,
  email text,
  town text NOT NULL,
  newsletter boolean NOT NULL,
  created_at timestamp NOT NULL
);
INSERT INTO patrons (first_name, last_name, email, town, newsletter, created_at)
SELECT f, l, CASE WHEN pick(i, 'mail', 9) > 0 THEN lower(f || '.' || l || '@post.example') END,
  (ARRAY['Stanmere','Stanmere','Stanmere','Orlebridge','Orlebridge','Fennick','Quillhaven','Harrow Sands'])[1 + pick(i, 'town', 8)],
  pick(i, 'news', 5) < 3,
  timestamp '2021-07-05 09:12' + i * interval '3 days 16 hours 7 minutes'
FROM (SELECT i,
  (ARRAY['Anna','Bernard','Celia','Dalia','Edwin','Fatima','George','Helen','Ibrahim','Judith','Karim','Lydia','Martin','Nadia','Oliver','Paula','Quentin','Rania','Simon','Tessa','Umar','Vera','Walter'])[1 + i % 23] f,
  (ARRAY['Abbot','Barlow','Cresswell','Dorsey','Elwood','Farouk','Gannet','Hartley','Ingram','Jessop','Khoury','Lomax','Merrick','Naylor','Osborne','Pickard','Qasim','Ridley','Saleh'])[1 + i % 19] l
  FROM generate_series(1, 420) i) n;

CREATE TABLE subscriptions (
  id serial PRIMARY KEY,
  patron_id int NOT NULL REFERENCES patrons,
  season_id int NOT NULL REFERENCES seasons,
  plan text NOT NULL,
  price numeric(8,2) NOT NULL,
  bought_on date NOT NULL,
  cancelled_on date
);
INSERT INTO subscriptions (patron_id, season_id, plan, price, bought_on, cancelled_on)
SELECT p.id, s.id, plan, (CASE plan WHEN 'full' THEN 140 WHEN 'half' THEN 80 ELSE 45 END) + s.id * 5, b,
  CASE WHEN pick(p.id * 7 + s.id, 'quit', 14) = 0 THEN b + 20 + pick(p.id, 'days', 30) END
FROM patrons p JOIN seasons s ON p.created_at < s.starts_on
CROSS JOIN LATERAL (SELECT (ARRAY['full','half','half','youth'])[1 + pick(p.id, 'plan', 4)] plan, s.starts_on - 60 + pick(p.id * 5 + s.id, 'bought', 75) b) x
WHERE pick(p.id * 11 + s.id, 'sub', 100) < 22 + s.id * 2 AND p.created_at < b
ORDER BY b, p.id;

CREATE TABLE price_bands (
  id serial PRIMARY KEY,
  name text NOT NULL,
  current_price numeric(6,2) NOT NULL
);
INSERT INTO price_bands (name, current_price) VALUES ('Stalls', 32), ('Balcony', 24), ('Gallery', 16), ('Youth', 10);

CREATE TABLE price_history (
  price_band_id int NOT NULL REFERENCES price_bands,
  valid_from date NOT NULL,
  price numeric(6,2) NOT NULL,
  PRIMARY KEY (price_band_id, valid_from)
);
INSERT INTO price_history VALUES
  (1, '2021-07-01', 26), (1, '2023-07-01', 29), (1, '2025-07-01', 32),
  (2, '2021-07-01', 20), (2, '2023-07-01', 22), (2, '2025-07-01', 24),
  (3, '2021-07-01', 14), (3, '2024-07-01', 16),
  (4, '2021-07-01', 8), (4, '2024-07-01', 10);

CREATE TABLE bookings (
  id serial PRIMARY KEY,
  patron_id int NOT NULL REFERENCES patrons,
  performance_id int NOT NULL REFERENCES performances,
  booked_at timestamp NOT NULL,
  channel text NOT NULL,
  status text NOT NULL CHECK (status IN ('paid', 'reserved', 'cancelled', 'refunded'))
);
INSERT INTO bookings (patron_id, performance_id, booked_at, channel, status)
SELECT patron, f.id, b, (ARRAY['website','website','website','box office','box office','phone'])[1 + pick(i, 'channel', 6)],
  CASE WHEN f.status = 'cancelled' THEN 'refunded' WHEN pick(i, 'st', 100) < 5 THEN 'cancelled' WHEN pick(i, 'st', 100) < 8 THEN 'refunded'
    WHEN f.status = 'scheduled' AND pick(i, 'st', 100) < 25 THEN 'reserved' ELSE 'paid' END
FROM generate_series(1, 4200) i
JOIN performances f ON f.id = 1 + pick(i, 'perf', (SELECT max(id) FROM performances))
JOIN productions p ON p.id = f.production_id
CROSS JOIN LATERAL (SELECT f.starts_at::date - 1 - pick(i, 'ahead', 50) + time '09:00' + pick(i, 'minute', 600) * interval '1 minute' b) x
CROSS JOIN LATERAL (SELECT 1 + pick(i, 'patron', 20 + pick(i, 'range', greatest(1, least(385, (b::date - date '2021-07-05') * 10 / 37 - 20)))) patron) y
WHERE b < '2025-10-15' AND pick(i, 'keep', 100) < CASE p.genre WHEN 'musical' THEN 100 WHEN 'children' THEN 90 WHEN 'comedy' THEN 78 WHEN 'drama' THEN 66 ELSE 50 END
ORDER BY b, i;

CREATE TABLE tickets (
  id serial PRIMARY KEY,
  booking_id int NOT NULL REFERENCES bookings,
  price_band_id int NOT NULL REFERENCES price_bands,
  quantity int NOT NULL,
  unit_price numeric(6,2) NOT NULL
);
INSERT INTO tickets (booking_id, price_band_id, quantity, unit_price)
SELECT b.id, band, 1 + pick(b.id * 3 + n, 'qty', 4),
  (SELECT h.price FROM price_history h WHERE h.price_band_id = band AND h.valid_from <= b.booked_at ORDER BY h.valid_from DESC LIMIT 1)
FROM bookings b CROSS JOIN generate_series(0, 1) n
CROSS JOIN LATERAL (SELECT CASE n WHEN 0 THEN 1 + pick(b.id, 'band', 3) ELSE 4 END band) x
WHERE n = 0 OR pick(b.id, 'child', 4) = 0
ORDER BY b.id, n;

CREATE VIEW production_sales AS
SELECT p.id AS production_id, p.title, s.name AS season, sum(t.quantity) AS tickets_sold, sum(t.quantity * t.unit_price) AS revenue
FROM productions p JOIN seasons s ON s.id = p.season_id JOIN performances f ON f.production_id = p.id
JOIN bookings b ON b.performance_id = f.id AND b.status = 'paid' JOIN tickets t ON t.booking_id = b.id
GROUP BY p.id, p.title, s.name;

DROP FUNCTION pick(int, text, int);
