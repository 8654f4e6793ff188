import type { UsageTotals } from '@halcyr/shared/dataService';
import { formatPrice } from '$lib/format';
import { m } from '$messages';

const DAY_MS = 86_400_000;

/** The periods that the status bar offers: days back from today, or since the year began. */
export const WINDOW_VALUES = [7, 14, 30, 90, 180, 365, 'ytd'] as const;
export type UsageWindow = (typeof WINDOW_VALUES)[number];
export type UsageMode = 'total' | 'average';

/** Since 1 January UTC, today included. */
export function ytdDays(now: number): number {
  const newYear = Date.UTC(new Date(now).getUTCFullYear(), 0, 1);
  return Math.floor((now - newYear) / DAY_MS) + 1;
}

export function windowLabel(window: UsageWindow): string {
  if (window === 'ytd') return m.statusbar_period_ytd();
  if (window === 365) return m.statusbar_period_year();
  return window >= 90
    ? m.statusbar_period_months({ months: window / 30 })
    : m.statusbar_period({ days: window });
}

/** The totals, or what they come to for each day of the period that the backend has counted. */
export function usageFigures(
  { totalTokens, totalCostUsd, days }: UsageTotals,
  mode: UsageMode
): { tokens: number; cost: number } {
  if (mode === 'total') return { tokens: totalTokens, cost: totalCostUsd };
  if (days === 0) return { tokens: 0, cost: 0 };
  return { tokens: Math.round(totalTokens / days), cost: totalCostUsd / days };
}

/** Grouped alike in every language. */
export const formatTokens = (tokens: number): string => tokens.toLocaleString('en-US');

export function formatSpend(amount: number): string {
  return Number.isFinite(amount) && amount > 0 ? formatPrice(amount) : '$0.00';
}
