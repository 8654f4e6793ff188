/** A small shop, large enough for an extract of 100,000 rows. */
export const SAMPLE = [
  `create table customers (id int primary key, name varchar not null, city varchar not null, country varchar)`,
  `insert into customers select i, case i % 4 when 0 then 'متجر الفانوس ' || i when 1 then 'Lantern Café ' || i
     when 2 then 'Nordlys ' || i else 'Harbour & Sons ' || i end,
     ['القاهرة', 'Oslo', 'Lisboa', 'Boston', 'Nairobi'][1 + i % 5], ['Egypt', 'Norway', 'Portugal', 'USA', null][1 + i % 5]
   from range(1, 501) t(i)`,
  `create table products (id int primary key, name varchar not null, category varchar not null, price decimal(10, 2) not null)`,
  `insert into products select i, ['Lamp', 'Chair', 'Desk', 'Shelf'][1 + i % 4] || ' ' || i, ['Light', 'Seats', 'Tables', 'Storage'][1 + i % 4],
     (19.9 + i * 3.5)::decimal(10, 2) from range(1, 41) t(i)`,
  `create table orders (id bigint primary key, customer_id int not null references customers (id),
     product_id int references products (id), ordered_at timestamp not null, total decimal(12, 2) not null, paid boolean)`,
  `insert into orders select i, 1 + (i * 7919) % 500, 1 + (i * 31) % 40, timestamp '2023-01-01 08:00:00' + i * interval 14 minute,
     (9.5 + (i * 7919) % 50000 / 100)::decimal(12, 2), i % 9 > 0 from range(1, 100001) t(i)`,
  `create view monthly_sales as select date_trunc('month', ordered_at)::date as month, sum(total) as revenue from orders group by 1`
];
