import type { ColumnDescriptor } from '@halcyr/shared/extracts';
import { inventCompany, money, type Company, type Order } from './database/company.ts';

/** Figures of the sample company, as its database gives them for the statements beside them. */

export interface Sale extends Order {
  /** In UTC, as the database counts days. */
  day: string;
}

let invented: (Omit<Company, 'orders'> & { orders: Sale[] }) | undefined;

export function company() {
  if (!invented) {
    const company = inventCompany();
    const dayOf = (order: Order) => new Date(order.ordered_at).toISOString().slice(0, 10);
    invented = { ...company, orders: company.orders.map((order) => ({ ...order, day: dayOf(order) })) };
  }
  return invented;
}

export const spoken = (amount: number) => Math.round(amount).toLocaleString('en');
export const sum = (amounts: number[]) => money(amounts.reduce((total, amount) => total + amount, 0));

export const sold = (year = '2025') =>
  company().orders.filter((order) => order.status !== 'cancelled' && order.day.startsWith(year));

export function groupBy<T>(rows: T[], keyOf: (row: T) => string): [string, T[]][] {
  const groups = new Map<string, T[]>();
  for (const row of rows) {
    const key = keyOf(row);
    const group = groups.get(key);
    if (group) group.push(row);
    else groups.set(key, [row]);
  }
  return [...groups];
}

export const MONTHS_SQL = `SELECT date_trunc('month', ordered_at)::date AS month, count(*) AS orders, sum(total) AS revenue
FROM orders
WHERE status <> 'cancelled' AND ordered_at >= '2025-01-01' AND ordered_at < '2026-01-01'
GROUP BY 1
ORDER BY 1`;

export const MONTH_COLUMNS: ColumnDescriptor[] = [
  { key: 'month', type: 'date' },
  { key: 'orders', type: 'integer' },
  { key: 'revenue', type: 'number' }
];

export const byMonth = (orders: Sale[]) =>
  groupBy(orders, (order) => `${order.day.slice(0, 7)}-01`)
    .map(([month, group]) => ({
      month,
      orders: group.length,
      revenue: sum(group.map((order) => order.total))
    }))
    .sort((a, b) => a.month.localeCompare(b.month));

export const months = () => byMonth(sold());
export const monthsInDecember = () => byMonth(sold().filter((order) => order.day < '2025-12-10'));

export const total = (year?: string) => sum(sold(year).map((order) => order.total));
export const growth = () => total() / total('2024') - 1;
const byRevenue = () => months().sort((a, b) => b.revenue - a.revenue);
export const best = () => byRevenue()[0];
export const monthName = (month: string) =>
  new Date(month).toLocaleDateString('en', { month: 'long', timeZone: 'UTC' });

export function monthsText(): string {
  return `Revenue reached **${spoken(total())}** in 2025, ${Math.round(growth() * 100)}% more than the year before.

- **${monthName(best().month)}** was the strongest month with ${spoken(best().revenue)} from ${best().orders} orders.
- **${monthName(byRevenue().at(-1)!.month)}** was the weakest.
- November and December together brought ${Math.round(
    (sum(
      months()
        .slice(-2)
        .map((month) => month.revenue)
    ) /
      total()) *
      100
  )}% of the year.

Cancelled orders are left out. The table above keeps the months; refresh it whenever you need newer figures.`;
}

export const recap = () =>
  `Looked back on 2025: revenue by month, a report to send around, and customers who may be leaving. Revenue came to **${spoken(total())}**.`;

/** The lines of all orders that stood, with what they are about. */
export function soldItems(year = '2025') {
  const { products, order_items } = company();
  const orderOf = new Map(sold(year).map((order) => [order.id, order]));
  const productOf = new Map(products.map((product) => [product.id, product]));
  return order_items.flatMap((item) => {
    const order = orderOf.get(item.order_id);
    return order ? { ...item, order, product: productOf.get(item.product_id)! } : [];
  });
}

export const CATEGORIES_SQL = `SELECT p.category, sum(i.quantity * i.unit_price) AS revenue
FROM order_items i
JOIN products p ON p.id = i.product_id
JOIN orders o ON o.id = i.order_id
WHERE o.status <> 'cancelled'
GROUP BY 1
ORDER BY 2 DESC`;

export function categories() {
  return groupBy(soldItems(''), ({ product }) => product.category)
    .map(([category, items]) => ({
      category,
      revenue: sum(items.map((item) => item.quantity * item.unit_price))
    }))
    .sort((a, b) => b.revenue - a.revenue);
}

export function categoriesText(): string {
  const rows = categories();
  const all = sum(rows.map((row) => row.revenue));
  return `**${rows[0].category}** leads, with ${rows[1].category} behind it.

| Category | Revenue | Share |
| --- | ---: | ---: |
${rows.map(({ category, revenue }) => `| ${category} | ${spoken(revenue)} | ${Math.round((revenue / all) * 100)}% |`).join('\n')}`;
}

export const CITIES_SQL = `SELECT c.city, c.country, count(*) AS orders
FROM orders o
JOIN customers c ON c.id = o.customer_id
WHERE o.ordered_at >= '2025-01-01' AND o.ordered_at < '2026-01-01' AND o.status <> 'cancelled'
GROUP BY 1, 2
ORDER BY 3 DESC, 1
LIMIT 5`;

export function cities() {
  const customerOf = new Map(company().customers.map((customer) => [customer.id, customer]));
  return groupBy(sold(), (order) => customerOf.get(order.customer_id)!.city)
    .map(([city, orders]) => ({
      city,
      country: customerOf.get(orders[0].customer_id)!.country,
      orders: orders.length
    }))
    .sort((a, b) => b.orders - a.orders || a.city.localeCompare(b.city))
    .slice(0, 5);
}

export function citiesText(): string {
  const [first, second] = cities();
  return `تأتي **${first.city}** في المقدمة بعدد ${first.orders} طلبًا، تليها **${second.city}** بعدد ${second.orders} طلبًا.

لا تشمل الأرقام الطلبات الملغاة.`;
}

export const PENDING_SQL = `SELECT count(*) AS orders FROM orders WHERE status = 'pending'`;
export const pending = () => [
  { orders: company().orders.filter(({ status }) => status === 'pending').length }
];

export const DISCONTINUED_SQL = 'SELECT name, category FROM products WHERE discontinued ORDER BY 1';

export const discontinued = () =>
  company()
    .products.filter((product) => product.discontinued)
    .map(({ name, category }) => ({ name, category }))
    .sort((a, b) => a.name.localeCompare(b.name));

export const CUSTOMER_COLUMNS: ColumnDescriptor[] = [
  { key: 'name', type: 'string' },
  { key: 'country', type: 'string' },
  { key: 'orders', type: 'integer' },
  { key: 'last_order', type: 'date' }
];

export function customers() {
  const ordersOf = new Map(groupBy(company().orders, (order) => String(order.customer_id)));
  return company().customers.map(({ id, name, country }) => {
    const orders = ordersOf.get(String(id)) ?? [];
    return {
      name,
      country,
      orders: orders.length,
      last_order:
        orders
          .map(({ day }) => day)
          .sort()
          .at(-1) ?? null
    };
  });
}

const LOYALTY_LABELS = {
  loyal: 'Ordered within the last two months',
  fading: 'Ordered within the last half year, but not lately',
  lost: 'No order for more than half a year'
};

function loyaltyCounts(): Record<keyof typeof LOYALTY_LABELS, number> {
  const lastOrders = customers().map((customer) => customer.last_order ?? '');
  const loyal = lastOrders.filter((day) => day >= '2025-11-01').length;
  const fading = lastOrders.filter((day) => day >= '2025-07-01').length - loyal;
  return { loyal, fading, lost: lastOrders.length - loyal - fading };
}

/** The call that sorts these customers, which were stored as an extract, and what it gives back. */
export function categorizeCall(sourceExtractId: string): { input: object; result: object } {
  const labels = LOYALTY_LABELS;
  const contextColumns = ['orders', 'last_order'];
  const rowCount = customers().length;
  return {
    input: { labels, columns: contextColumns, input_extract_id: sourceExtractId },
    result: {
      ok: true,
      rowCount,
      labels,
      contextColumns,
      sourceExtractId,
      sourceRowCount: rowCount,
      counts: loyaltyCounts(),
      distinctValues: rowCount,
      lowConfidenceRows: 6,
      undecidedRows: 0,
      decisionCalls: 4,
      decisionCost: 0.0031,
      durationMs: 5200
    }
  };
}

export function loyaltyText(): string {
  const { loyal, fading, lost } = loyaltyCounts();
  return `**${fading} customers** ordered in the second half of 2025 but not in its last two months; they are worth a call. ${loyal} are loyal, and ${lost} have been gone for longer.`;
}
