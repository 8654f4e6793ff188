import type { ColumnDescriptor } from '@halcyr/shared/extracts';
import type { Id } from './documents.ts';
import type { Report } from './extracts/pdf.ts';
import { storeExtract, storeReport } from './extracts/storage.ts';
import * as sales from './seedSales.ts';
import type { ServiceContext } from './service.ts';

/** Analyses of the sample company, in the form in which the agent's analyses give them back. */

const { groupBy, sum } = sales;

/** A call of the analysis tool: its code, and what that gave back. */
interface Analysis {
  input: { code: string };
  result: object;
}
type Place = Pick<ServiceContext, 'store' | 'dataFolder'>;

const DONE = { ok: true, exitCode: 0, stderr: '' };

type Cell = string | number | null;

/** A chart of rows whose first column runs along the axis; the others are drawn, each as a series. */
function chart(
  title: string,
  type: 'bar' | 'line' | 'scatter',
  rows: Record<string, Cell>[],
  fields: { labels?: Record<string, string>; stack?: string; colorBy?: string; [field: string]: unknown } = {}
): object {
  const { labels = {}, stack, colorBy, ...others } = fields;
  const [xAxis, ...names] = Object.keys(rows[0]);
  return {
    kind: 'chart',
    title,
    xAxis,
    ...others,
    ...(colorBy && { colorBy }),
    series: names
      .filter((key) => key !== colorBy)
      .map((key) => ({ key, type, label: labels[key] ?? key, ...(stack && { stack }) })),
    columns: Object.entries(rows[0]).map(([name, value]) => ({ name, type: typeof value })),
    data: rows
  };
}

function twoYears(): object {
  const [before, now] = ['2024', '2025'].map((year) => sales.byMonth(sales.sold(year)));
  const rows = now.map(({ month, revenue }, index) => ({
    month: sales.monthName(month).slice(0, 3),
    y2024: before[index].revenue,
    y2025: revenue
  }));
  const labels = { y2024: '2024', y2025: '2025' };
  return chart('Revenue by month', 'line', rows, { labels, yAxisLabel: 'EUR' });
}

function categoriesByQuarter(): object {
  const categories = sales.categories().map(({ category }) => category);
  const quarters = groupBy(
    sales.soldItems(),
    ({ order }) => `Q${Math.ceil(Number(order.day.slice(5, 7)) / 3)}`
  );
  const rows = quarters.map(([quarter, items]) => ({
    quarter,
    ...Object.fromEntries(
      categories.map((category) => [
        category,
        sum(
          items
            .filter(({ product }) => product.category === category)
            .map((item) => item.quantity * item.unit_price)
        )
      ])
    )
  }));
  return chart('What sold in each quarter of 2025', 'bar', rows, { stack: 'all', yAxisLabel: 'EUR' });
}

function revenueOf(keyOf: (customer: ReturnType<typeof customerOf>) => string, year = '2025') {
  return groupBy(sales.sold(year), (order) => keyOf(customerOf(order)))
    .map(([key, orders]) => ({
      key,
      orders: orders.length,
      revenue: sum(orders.map((order) => order.total))
    }))
    .sort((a, b) => b.revenue - a.revenue);
}

const customerOf = ({ customer_id }: sales.Sale) => sales.company().customers[customer_id - 1];

const countries = () =>
  chart(
    'Revenue by country, 2025',
    'bar',
    revenueOf(({ country }) => country).map(({ key, revenue }) => ({ country: key, revenue })),
    { labels: { revenue: 'Revenue' }, yAxisLabel: 'EUR' }
  );

function customersAsPoints(): object {
  const segmentOf = new Map(sales.company().customers.map(({ name, segment }) => [name, segment]));
  const rows = revenueOf(({ name }) => name).map(({ key, orders, revenue }) => ({
    orders,
    revenue: Math.round(revenue),
    segment: segmentOf.get(key)!
  }));
  return chart('Every customer of 2025: how often, and how much', 'scatter', rows, {
    colorBy: 'segment',
    labels: { revenue: 'Revenue' },
    xAxisLabel: 'Orders',
    yAxisLabel: 'EUR'
  });
}

function figure(title: string, of: (year: string) => number, format: object): object {
  const [before, value] = [of('2024'), of('2025')];
  const change = value / before - 1;
  const sentiment = change > 0 ? 'positive' : 'negative';
  const comparison = { value: change, format: 'percent', decimals: 0, label: 'on 2024', sentiment };
  return { kind: 'kpi', title, value, ...format, comparison };
}

const EUROS = { format: 'currency', currency: 'EUR', decimals: 0 };
const COUNT = { format: 'number', decimals: 0 };
const revenue = () => figure('Revenue', sales.total, EUROS);
const orders = () => figure('Orders', (year) => sales.sold(year).length, COUNT);
const averageOrder = () =>
  figure('Average order', (year) => sales.total(year) / sales.sold(year).length, EUROS);
const buyers = () =>
  figure('Customers who ordered', (year) => revenueOf(({ name }) => name, year).length, COUNT);

const CHART_CODE = `orders = load("orders.parquet")
sold = orders[orders.status != "cancelled"]
line(sold, x="month", y="revenue", by="year")
bars(sold, x="quarter", y="revenue", stack="category")
points(sold.by("customer"), x="orders", y="revenue", color="segment")`;

/** One chart of each kind, with two key figures. */
export const drawCharts = (): Analysis => ({
  input: { code: CHART_CODE },
  result: {
    ...DONE,
    outputs: [],
    result: { revenue: sales.total(), growth: Math.round(sales.growth() * 1000) / 1000 },
    visuals: [revenue(), orders(), twoYears(), categoriesByQuarter(), customersAsPoints()],
    durationMs: 640
  }
});

export function chartsText(): string {
  const customers = revenueOf(({ name }) => name);
  const share = sum(customers.slice(0, 10).map((row) => row.revenue)) / sales.total();
  return `Revenue grew by **${Math.round(sales.growth() * 100)}%** on 2024, and **${sales.monthName(sales.best().month)}** was the strongest month of 2025. The ten best of ${customers.length} customers brought in **${Math.round(share * 100)}%** of the year.`;
}

interface AnalysisTable {
  filename: string;
  columns: ColumnDescriptor[];
  rows: Record<string, Cell>[];
}

/** What the dashboard's tables show. */
function dashboardTables(): AnalysisTable[] {
  const products = groupBy(sales.soldItems(), ({ product }) => product.name)
    .map(([name, items]) => {
      const revenue = sum(items.map((item) => item.quantity * item.unit_price));
      const cost = sum(items.map((item) => item.quantity * item.product.cost));
      const sold = items.reduce((count, item) => count + item.quantity, 0);
      const { category } = items[0].product;
      return {
        product: name,
        category,
        sold,
        revenue,
        margin: Math.round((1 - cost / revenue) * 1000) / 1000
      };
    })
    .sort((a, b) => b.revenue - a.revenue);
  const customers = revenueOf(({ name }) => name).map(({ key, ...figures }) => {
    const { country, segment } = sales.company().customers.find(({ name }) => name === key)!;
    return { customer: key, country, segment, ...figures };
  });
  const column = (key: string, type: ColumnDescriptor['type']) => ({ key, type });
  return [
    { filename: 'months.parquet', columns: sales.MONTH_COLUMNS, rows: sales.months() },
    {
      filename: 'products.parquet',
      columns: [
        column('product', 'string'),
        column('category', 'string'),
        column('sold', 'integer'),
        column('revenue', 'number'),
        column('margin', 'number')
      ],
      rows: products
    },
    {
      filename: 'customers.parquet',
      columns: [
        column('customer', 'string'),
        column('country', 'string'),
        column('segment', 'string'),
        column('orders', 'integer'),
        column('revenue', 'number')
      ],
      rows: customers
    }
  ];
}

const DASHBOARD_CODE = `orders, items, products, customers = load("orders", "items", "products", "customers")
sold = orders[orders.status != "cancelled"]

page = dashboard("Year in review 2025")
year, range, people = page.tabs("The year", "Products", "Customers")
year.card(kpi(sold.revenue), kpi(sold.orders), kpi(sold.average), kpi(sold.customers))
year.add(line(sold, x="month", y="revenue", by="year"), bars(sold, x="country", y="revenue"))
range.add(bars(sold, x="quarter", y="revenue", stack="category"), table(products))
people.add(points(sold.by("customer"), x="orders", y="revenue", color="segment"), table(customers))`;

/** A dashboard of three tabs, whose tables are stored as extracts of the conversation. */
export function makeDashboard(context: Place, conversationId: Id): Analysis {
  const tables = dashboardTables();
  const extractIds = tables.map(
    ({ columns, rows }) => storeExtract(context, { conversationId, toolName: 'run_code', columns }, rows)._id
  );
  const amounts = { revenue: { format: 'currency', currency: 'EUR', decimals: 0 } };
  const formats = [amounts, { ...amounts, margin: { format: 'percent', decimals: 0 } }, amounts];
  const titles = ['Month by month', 'All products by revenue', 'All customers by revenue'];
  const figures = [revenue(), orders(), averageOrder(), buyers()];
  const charts = [twoYears(), countries(), categoriesByQuarter(), customersAsPoints()];
  const box = (id: string, span: number, ...figs: number[]) => ({ id, span, figs });
  const tab = (id: string, label: string, boxes: object[]) => ({
    id,
    label,
    grids: [{ id: `${id}-grid`, boxes }]
  });
  const outputs = tables.map(({ filename, rows }, index) => ({
    extractId: extractIds[index],
    filename,
    rowCount: rows.length
  }));
  const result = {
    ...DONE,
    outputs,
    result: { revenue: sales.total(), orders: sales.sold().length },
    dashboard: {
      kind: 'dashboard',
      title: 'Year in review 2025',
      tabs: [
        tab('year', 'The year', [
          box('figures', 4, 1, 2, 3, 4),
          box('months', 4, 5),
          {
            id: 'where',
            span: 4,
            tabs: [
              tab('countries', 'By country', [box('country-chart', 4, 6)]),
              tab('table', 'By month', [box('month-table', 4, 9)])
            ]
          }
        ]),
        tab('products', 'Products', [box('quarters', 4, 7), box('product-table', 4, 10)]),
        tab('customers', 'Customers', [box('points', 4, 8), box('customer-table', 4, 11)])
      ],
      sections: [
        ...figures.map((item, index) => ({ fig: index + 1, kind: 'kpi', item })),
        ...charts.map((item, index) => ({ fig: index + 5, kind: 'chart', item })),
        ...tables.map(({ filename, columns, rows }, index) => ({
          fig: index + 9,
          kind: 'table',
          title: titles[index],
          filename,
          columnFormats: formats[index],
          columns,
          rowCount: rows.length,
          extractId: extractIds[index]
        }))
      ]
    },
    durationMs: 1260
  };
  return { input: { code: DASHBOARD_CODE }, result };
}

const REPORT_CODE = `page = report("Year in review 2025")
page.figures(revenue, orders, average)
page.bars(sold, x="month", y="revenue")
page.table(categories)
page.save()`;

/** A report of the year, stored as a PDF. */
export function makeReport(context: Place, conversationId: Id): Analysis {
  const report = yearReport();
  const { _id: artifactId, pages, sizeBytes } = storeReport(context, conversationId, report);
  const reports = [{ kind: 'report', title: report.title, artifactId, pages, sizeBytes }];
  return {
    input: { code: REPORT_CODE },
    result: { ...DONE, outputs: [], result: {}, reports, durationMs: 1840 }
  };
}

function yearReport(): Report {
  const { spoken, total, sold } = sales;
  const change = (of: (year: string) => number) =>
    `${Math.round((of('2025') / of('2024') - 1) * 100)}% more than in 2024`;
  const average = (year: string) => total(year) / sold(year).length;
  const all = total('2025');
  const categories = groupBy(sales.soldItems(), ({ product }) => product.category)
    .map(([category, items]) => ({
      category,
      revenue: sum(items.map((item) => item.quantity * item.unit_price)),
      sold: items.reduce((count, item) => count + item.quantity, 0)
    }))
    .sort((a, b) => b.revenue - a.revenue);
  const best = sales.best();
  return {
    title: 'Year in review 2025',
    lead:
      `Revenue came to ${spoken(all)} euros. ${sales.monthName(best.month)} was the strongest month, and ` +
      `${categories[0].category} brought in the most. Cancelled orders are left out.`,
    sections: [
      {
        kind: 'figures',
        figures: [
          { title: 'Revenue, EUR', value: spoken(all), note: change(total) },
          { title: 'Orders', value: spoken(sold().length), note: change((year) => sold(year).length) },
          {
            title: 'Average order, EUR',
            value: spoken(average('2025')),
            note: `${spoken(average('2024'))} in 2024`
          }
        ]
      },
      {
        kind: 'bars',
        title: 'Revenue by month, EUR',
        bars: sales.months().map(({ month, revenue }) => ({
          label: sales.monthName(month),
          value: revenue,
          text: spoken(revenue)
        }))
      },
      {
        kind: 'table',
        title: 'What was sold',
        columns: ['Category', 'Pieces', 'Revenue, EUR', 'Share'],
        rows: categories.map(({ category, revenue, sold }) => [
          category,
          spoken(sold),
          spoken(revenue),
          `${Math.round((revenue / all) * 100)}%`
        ])
      },
      {
        kind: 'table',
        title: 'Where it was sold',
        columns: ['Country', 'Orders', 'Revenue, EUR', 'Share'],
        rows: revenueOf(({ country }) => country).map(({ key, orders, revenue }) => [
          key,
          spoken(orders),
          spoken(revenue),
          `${Math.round((revenue / all) * 100)}%`
        ])
      }
    ]
  };
}
