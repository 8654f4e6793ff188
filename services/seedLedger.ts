import type { ColumnDescriptor } from '@halcyr/shared/extracts';
import { money } from './database/company.ts';
import { company, spoken, sum } from './seedSales.ts';

/** The ledger of the sample company, which only a connector worker can read. */

export const OPEN_INVOICES_SQL = 'SELECT * FROM open_invoices ORDER BY due, invoice';

const DAY = 86_400_000;
const FIRST_DAY = Date.UTC(2025, 10, 24);
/** The company's orders end with the year. */
const WEEKS = 6;

const COLUMNS: ColumnDescriptor[] = [
  { key: 'invoice', type: 'string' },
  { key: 'reference', type: 'integer' },
  { key: 'customer', type: 'string' },
  { key: 'due', type: 'date' },
  { key: 'amount', type: 'number' },
  { key: 'reminders', type: 'integer' }
];

/** The ledger got this column later than the others. */
const ON_HOLD: ColumnDescriptor = { key: 'on_hold', type: 'boolean' };

/** What was unpaid when it was asked for again: each time some are paid, in part or whole, and others are new. */
export function openInvoices(earlierTimes: number) {
  const week = earlierTimes % WEEKS;
  const today = FIRST_DAY + week * 7 * DAY;
  const { orders, customers } = company();
  const rows = orders.flatMap(({ id, day, status, total, customer_id, ledger_reference }) => {
    const sold = Date.parse(day);
    const due = sold + 14 * DAY;
    const paid = sold + (5 + ((id * 7) % 45)) * DAY;
    if (status === 'cancelled' || sold > today || paid <= today) return [];
    const reminders = Math.max(0, Math.floor((today - due) / (7 * DAY)));
    return {
      invoice: `R-${String(id).padStart(5, '0')}`,
      reference: ledger_reference,
      customer: customers[customer_id - 1].name,
      due: new Date(due).toISOString().slice(0, 10),
      amount: reminders > 0 && id % 4 === 0 ? money(total / 2) : total,
      reminders,
      on_hold: reminders > 2
    };
  });
  return {
    columns: week < 2 ? COLUMNS : [...COLUMNS, ON_HOLD],
    rows: rows.sort((a, b) => a.due.localeCompare(b.due) || a.invoice.localeCompare(b.invoice))
  };
}

export function openInvoicesText(): string {
  const { rows } = openInvoices(0);
  const late = rows.filter(({ reminders }) => reminders > 0);
  return `**${rows.length} invoices** are open, ${spoken(sum(rows.map(({ amount }) => amount)))} euros in all. ${late.length} of them were reminded of at least once.`;
}
