import type { Column, Table } from '../../catalogue.ts';
import type { Place } from '../mentions.ts';
import { find, keysOf, numberIn, remember } from './columns.ts';
import { nameOf } from './labels.ts';
import { isPayer, isPayment } from './people.ts';
import { isLeast } from './stock.ts';
import { dateOf } from './times.ts';

/** What rows cost and bring in, and which of it is revenue. */

/** Whole cents, as many keep what has to be exact. */
export const isInCents = (column: string): boolean => CENTS.test(column);

export const withoutCents = (column: string): string => column.replace(CENTS, '');

const CENTS = /(?<=.)_?cents$/i;

export const isCurrency = ({ kind, meaning }: Column): boolean =>
  kind === 'text' && /\bcurrency( code)?$/.test(meaning);

/** "Value eur": worked out already, whatever was paid in. */
export const isInOneCurrency = ({ name }: Column): boolean => currencyNamed(name) !== undefined;

export const currencyNamed = (name: string): string | undefined =>
  /_(eur|usd|gbp|chf|cad|aud|aed|sar|egp|jod)$/i.exec(name)?.[1].toUpperCase();

/** What is taken off a price, in percent. */
export const isDiscountPercent = (column: string): boolean => /^discount.*(percent|pct)$/i.test(column);

const TOTALS =
  'total,total_amount,grand_total,gross_total,total_gross,total_incl_vat,gross_amount,total_charge,total_charged,total_fare,amount,revenue,total_price'.split(
    ','
  );

/** What one sale was for, that has no lines */
const SINGLE = 'fare,price,price_paid,fee_paid,charge,sale_price,sold_price,hammer_price,consideration'.split(
  ','
);

/** What was given back, or thrown away, brought nothing in, either. */
const SPENDING =
  /\b(expense|expenditure|outlay|disbursement|refund|(?<!tax )return(ed)?|credit note|waste|write off|loss|cost|payroll|payslip|salary|wage|purchase|procurement|fuel(?! money)|maintenance|repair|claim|commission|royalty|payout|petty cash|(doctor|lab|supplier|vendor|utility|electricity|energy|water|phone) (invoice|payment))\b/;

/** Money that goes back to customers, and is not undone by that. */
export const isRefund = (table: Table): boolean => /\b(refund|(?<!tax )return)/.test(table.meaning);

const PARTIAL = /tax|vat|discount|toll|deposit|fee|ship|shp|tip|share|goal|target|count|items|quantity/i;

/** The columns of an amount of money; two are multiplied. */
export const moneyOf = remember((table): string[] | null => {
  const converted = table.columns.some(isCurrency) && table.columns.find(isInOneCurrency);
  if (converted) return [converted.name];
  const total = find(table, ...TOTALS, ...TOTALS.map((name) => `${name}_cents`));
  if (total) return [total];
  // What has a name is a thing in stock, and no line of an order.
  if (nameOf(table) && !find(table, ...['order', 'invoice', 'sale'].flatMap(keysOf))) return null;
  const amount = table.columns.find(
    ({ name, kind }) => kind === 'number' && /total|amount/i.test(name) && !PARTIAL.test(name)
  );
  if (amount) return [amount.name];
  const quantity = find(table, 'quantity', 'qty');
  const price = find(table, 'unit_price', 'price', 'unit_price_cents', 'price_cents');
  const discount = table.columns.find(({ name }) => isDiscountPercent(name));
  // Nor is that a line of which there should be some at least.
  if (quantity && price && !table.columns.some(isLeast))
    return [quantity, price, ...(discount ? [discount.name] : [])];
  const [days, daily] = [find(table, 'days'), find(table, 'daily_fee', 'daily_rate', 'daily_price')];
  if (days && daily) return [days, daily];
  const cost = table.columns.find(({ name, kind }) => kind === 'number' && /(^|_)cost$/i.test(name));
  // What was delivered to us cost something, too.
  const isBought = dateOf(table) !== undefined && find(table, 'supplier', 'vendor') !== undefined;
  if (cost && (isBought || SPENDING.test(table.meaning))) return [cost.name];
  // A trip has one fare. What others refer to may be had many times at its price.
  const single = find(table, ...SINGLE, ...SINGLE.map((name) => `${name}_cents`));
  const isSale =
    (!table.isReferredTo || table.belongsTo.some(isPayer)) &&
    table.belongsTo.length > 0 &&
    dateOf(table) !== undefined;
  return single && !quantity && isSale ? [single] : null;
});

/** How many pieces a sale was of. */
export const piecesOf = (table: Table): Column | undefined =>
  moneyOf(table) ? table.columns.find(({ meaning }) => meaning === 'quantity') : undefined;

/** The amount of a row that has one of its own. */
export function moneyPlace(table: Table): Place | null {
  const columns = moneyOf(table);
  return columns?.length === 1 ? numberIn(table, (name) => name === columns[0]) : null;
}

/** How prices are called, those that customers see first. */
const PRICES = [
  /^(unit_?|list_?|sales?_?)?price(_?cents)?$/i,
  /^((retail|selling|sales|standard|base|regular|normal|full|current|gross)_?price(_?cents)?|rrp|msrp)$/i,
  /^(?!cost|purchase|buying|supplier|wholesale|trade).*price(_?per_?[a-z]+)?(_?cents)?$/i,
  /(price|fee|rate|charge|tariff)(_?per_?[a-z]+)?(_?cents)?$/i,
  /cost$/i
];

/** What one of the rows costs. A yearly and a nightly rate are two answers. */
export function pricePlace(table: Table): Place | null {
  const price = PRICES.map((called) => numberIn(table, (name) => called.test(name))).find(Boolean) ?? null;
  const rates = table.columns.filter(
    ({ kind, name }) =>
      kind === 'number' && /^(year|annual|month|week|dai|night|hour).*(rate|fee|price)/i.test(name)
  );
  return rates.length > 1 && rates.some((rate) => rate === price?.column) ? null : price;
}

/** What one of the rows is worth. */
export const valuePlace = (table: Table): Place | null => numberIn(table, (name) => /value$/i.test(name));

export const salaryPlace = (table: Table): Place | null =>
  numberIn(table, (name) => /salary|wage|pay/i.test(name));

/** What a review, a grade and the like is worth. */
export const worthPlace = (table: Table): Place | null =>
  numberIn(table, (name) => /^(score|points|mark|rating|stars|result|value)$/i.test(name)) ??
  (/\b(mark|grade|score|result|exam)$/.test(table.meaning)
    ? numberIn(table, (name) => /^(percent|percentage|pct)$/i.test(name))
    : null);

/** What "over 100" means of a row: its amount, its price, what it is worth. */
export const amountPlace = (table: Table): Place | null =>
  moneyPlace(table) ??
  pricePlace(table) ??
  worthPlace(table) ??
  numberIn(table, (name) => /budget/i.test(name));

/** Payments and the like are money themselves: their total is no number of them. */
export const isAmount = (table: Table): boolean =>
  moneyOf(table) !== null &&
  (/^(payment|invoice|expense|refund|donation)$/.test(table.meaning) ||
    find(table, 'amount', 'amount_cents') !== undefined);

/** Money that nobody has paid, nor ever may. */
export const isPlanned = ({ meaning }: Table): boolean =>
  /\b(quote|offer|estimate|proposal|tender|bid|opportunity|pledge|budget|forecast|target|goal)$/.test(
    meaning
  );

const PAID_BY_US = [
  'supplier',
  'vendor',
  'freelancer',
  'contractor',
  'subcontractor',
  'farmer',
  'grower',
  'producer'
];

/** Money that went out is no revenue. */
export const isSpending = (table: Table): boolean =>
  SPENDING.test(table.meaning) ||
  find(table, ...PAID_BY_US.flatMap(keysOf)) !== undefined ||
  moneyOf(table)?.some((name) => /cost|refund/i.test(name)) === true;

const reachesPayer = (table: Table, steps = 3): boolean =>
  table.belongsTo.some((owner) => isPayer(owner) || (steps > 1 && reachesPayer(owner, steps - 1)));

/** What fuel cost belongs to a vehicle and a driver, and what was sold to whoever paid for it. */
export const isIncome = remember(
  (table): boolean =>
    !isSpending(table) &&
    !isPlanned(table) &&
    (reachesPayer(table) || table.columns.some(({ meaning }) => meaning === 'customer name'))
);

/** What a sum may be called so: bills that no customer got are none. */
export const isRevenue = (table: Table): boolean =>
  isIncome(table) || (!isSpending(table) && !isAmount(table));

/** What was taken off a price can be a share or an amount, so it is left out, and told. */
export const isReduced = (table: Table): boolean =>
  table.columns.some(({ name }) => /discount|rebate/i.test(name) && !isDiscountPercent(name));

/** "Sales" are in a table of that name, else in orders, and those before invoices, and how they were paid. */
export const hidden = (table: Table): number =>
  table.meaning === 'money' ? 0 : isPayment(table) ? 0.065 : isAmount(table) ? 0.05 : 0.025;

/** Where revenue is: what single things were priced at comes after payments, and what no customer paid comes last. */
export const hiddenIncome = (table: Table): number =>
  hidden(table) +
  (moneyOf(table)?.some((name) => /^(price|fare|days|nights|hours)/i.test(name)) ? 0.05 : 0) +
  (isIncome(table) ? 0 : 0.2);
