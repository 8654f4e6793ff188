import { formatRate } from '$lib/format';
import type { MessagePricing, PriceRow } from '$lib/types/chat';

/** Costly to build, and asked for each row of each breakdown. */
const QTY_FMT = new Intl.NumberFormat('en-US');

/** Always four decimals, so that the columns line up. */
export const formatPricePrecise = (amount: number): string => `$${amount.toFixed(4)}`;

export interface PriceLine {
  label: string;
  /** "1,234 × $2/1M" */
  quantity: string;
  subtotal: string;
}

/** What makes up the price of a turn, part by part; none when only the total is known. */
export function priceLines({ breakdown }: MessagePricing): PriceLine[] {
  if (!breakdown) return [];
  const { input, output, cache } = breakdown;
  const rows: [string, PriceRow | undefined][] = [
    ['Input', input],
    ['Output', output],
    ['Cache read', cache?.read],
    ['Cache 5m', cache?.write5m],
    ['Cache 1h', cache?.write1h]
  ];
  return rows.flatMap(([label, row]) =>
    row
      ? {
          label,
          quantity: `${QTY_FMT.format(row.qty)} × ${formatRate(row.rate)}`,
          subtotal: formatPricePrecise(row.subtotal)
        }
      : []
  );
}
