/**
 * Ages, durations, shares, counts and money as text, the same on every screen. Figures follow the
 * application's language, never the system's.
 */
import { getLocale } from '$messages';

/** Browsers differ in the digits that they write Arabic with; the server's and the window's must be the same. */
export const figuresLocale = (): string => `${getLocale()}-u-nu-latn`;

/** Formats are costly to build, and a table may ask for thousands: one for each locale and kind. */
function perLocale<Format, Kind = void>(build: (locale: string, kind: Kind) => Format) {
  const built = new Map<string, Format>();
  return (kind: Kind): Format => {
    const locale = figuresLocale();
    const key = `${locale}:${kind}`;
    let format = built.get(key);
    if (!format) built.set(key, (format = build(locale, kind)));
    return format;
  };
}

const integers = perLocale((locale) => new Intl.NumberFormat(locale));

const smallUsd = perLocale(
  (locale) =>
    new Intl.NumberFormat(locale, {
      style: 'currency',
      currency: 'USD',
      minimumFractionDigits: 2,
      maximumFractionDigits: 4
    })
);

const timestamps = perLocale(
  (locale) =>
    new Intl.DateTimeFormat(locale, {
      year: 'numeric',
      month: 'short',
      day: 'numeric',
      hour: '2-digit',
      minute: '2-digit'
    })
);

const percentFormatter = perLocale(
  (locale, decimals: number) =>
    new Intl.NumberFormat(locale, {
      style: 'percent',
      minimumFractionDigits: decimals,
      maximumFractionDigits: decimals
    })
);

export interface Elapsed {
  unit: 'now' | 'm' | 'h' | 'd';
  value: number;
}

/** The time passed since `moment` in its largest whole unit; a moment to come counts as now. */
export function elapsed(moment: number): Elapsed {
  const minutes = Math.max(0, Math.floor((Date.now() - moment) / 60_000));
  if (minutes < 1) return { unit: 'now', value: 0 };
  if (minutes < 60) return { unit: 'm', value: minutes };
  if (minutes < 24 * 60) return { unit: 'h', value: Math.floor(minutes / 60) };
  return { unit: 'd', value: Math.floor(minutes / (24 * 60)) };
}

/** "just now", "5m ago", "yesterday", "3d ago"; English in every language. */
export function relativeTime(date: Date): string {
  const { unit, value } = elapsed(date.getTime());
  if (unit === 'now') return 'just now';
  return unit === 'd' && value === 1 ? 'yesterday' : `${value}${unit} ago`;
}

/** "now", "5m", "2h", "3d". */
export function compactAge(moment: number | null | undefined): string | null {
  if (!moment) return null;
  const { unit, value } = elapsed(moment);
  return unit === 'now' ? 'now' : `${value}${unit}`;
}

export function summaryAge(moment: number | null | undefined): string | null {
  return moment ? relativeTime(new Date(moment)) : null;
}

/** "342ms", "1.4s"; nothing for what is no duration. */
export function formatDuration(ms: number): string {
  if (!Number.isFinite(ms) || ms < 0) return '';
  return ms < 1000 ? `${Math.round(ms)}ms` : `${(ms / 1000).toFixed(1)}s`;
}

/** Date and time of a moment on this computer's clock. */
export function formatRefreshTimestamp(moment: number | null | undefined): string | null {
  return typeof moment === 'number' && Number.isFinite(moment) ? timestamps().format(moment) : null;
}

export function formatInteger(value: number): string {
  return integers().format(value);
}

/** "+250", "−3,766", with the true minus sign; 0 stands alone. */
export function formatSignedCount(value: number): string {
  const sign = value > 0 ? '+' : value < 0 ? '\u2212' : '';
  return sign + formatInteger(Math.abs(value));
}

/** 0.3 is "30%". */
export function formatPercent(fraction: number, decimals = 0): string {
  return percentFormatter(decimals).format(fraction);
}

/** The size of a change, 18.9 being "19%"; its direction is shown beside it. A small one never reads as none. */
export function formatDeltaPercent(percentage: number): string {
  const size = Math.abs(percentage);
  if (size < 0.1) return `<${formatPercent(0.001, 1)}`;
  return formatPercent(size / 100, size < 10 ? 1 : 0);
}

/** "18.522%", for where there is room. */
export function formatDeltaPercentPrecise(percentage: number): string {
  const size = Math.abs(percentage);
  if (size > 0 && size < 0.001) return `<${formatPercent(0.00001, 3)}`;
  return formatPercent(size / 100, 3);
}

/** "$0.0033": what one model call costs. */
export function formatSmallUsd(amount: number): string {
  return amount > 0 && amount < 0.0001 ? '<$0.0001' : smallUsd().format(amount);
}

/** "$1.23"; what is below a cent shows its size too: "$0.0040". Written alike in every language. */
export function formatPrice(amount: number): string {
  return `$${amount.toFixed(amount < 0.01 ? 4 : 2)}`;
}

/** US dollars per million tokens: "$2/1M", "$3.75/1M". */
export function formatRate(rate: number): string {
  const isWhole = rate >= 1 && Number.isInteger(rate);
  return `$${rate.toFixed(isWhole ? 0 : 2)}/1M`;
}

/** "999", "1.5k". */
export function formatCount(count: number): string {
  return count >= 1000 ? `${(count / 1000).toFixed(1)}k` : String(count);
}
