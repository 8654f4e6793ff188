/** Tables of the sample company. */
export const SCHEMA = `
  CREATE TABLE employees (
    id integer PRIMARY KEY,
    name text NOT NULL,
    title text NOT NULL,
    team text NOT NULL,
    manager_id integer,
    languages text[] NOT NULL,
    hired_on date NOT NULL,
    salary numeric(10, 2) NOT NULL
  );
  CREATE TABLE customers (
    id integer PRIMARY KEY,
    name text NOT NULL UNIQUE,
    contact text NOT NULL,
    email text,
    country text NOT NULL,
    city text NOT NULL,
    segment text NOT NULL,
    tags text[] NOT NULL,
    signed_up_on date NOT NULL,
    last_seen_at timestamptz,
    loyalty_number bigint NOT NULL UNIQUE,
    preferences jsonb NOT NULL,
    notes text
  );
  CREATE TABLE products (
    id integer PRIMARY KEY,
    sku text NOT NULL UNIQUE,
    name text NOT NULL,
    category text NOT NULL,
    price numeric(10, 2) NOT NULL,
    cost numeric(10, 2) NOT NULL,
    weight_kg real NOT NULL,
    attributes jsonb NOT NULL,
    released_on date NOT NULL,
    discontinued boolean NOT NULL
  );
  CREATE TABLE orders (
    id integer PRIMARY KEY,
    customer_id integer NOT NULL,
    employee_id integer,
    ordered_at timestamptz NOT NULL,
    shipped_at timestamptz,
    status text NOT NULL,
    channel text NOT NULL,
    total numeric(12, 2) NOT NULL,
    ledger_reference bigint NOT NULL
  );
  CREATE TABLE order_items (
    order_id integer NOT NULL,
    line integer NOT NULL,
    product_id integer NOT NULL,
    quantity integer NOT NULL,
    unit_price numeric(10, 2) NOT NULL,
    PRIMARY KEY (order_id, line)
  );
`;

/** What is quicker to add once the rows are there. */
export const REFERENCES_AND_INDEXES = `
  ALTER TABLE employees ADD FOREIGN KEY (manager_id) REFERENCES employees;
  ALTER TABLE orders ADD FOREIGN KEY (customer_id) REFERENCES customers,
    ADD FOREIGN KEY (employee_id) REFERENCES employees;
  ALTER TABLE order_items ADD FOREIGN KEY (order_id) REFERENCES orders,
    ADD FOREIGN KEY (product_id) REFERENCES products;
  CREATE INDEX ON orders (customer_id);
  CREATE INDEX ON orders (ordered_at);
  CREATE INDEX ON order_items (product_id);
  ANALYZE;
`;
