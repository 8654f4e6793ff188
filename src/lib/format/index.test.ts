import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import {
  compactAge,
  formatCount,
  formatDeltaPercent,
  formatDeltaPercentPrecise,
  formatDuration,
  formatInteger,
  formatPercent,
  formatRate,
  formatRefreshTimestamp,
  formatSignedCount,
  formatSmallUsd,
  relativeTime,
  summaryAge
} from '.';

const app = vi.hoisted(() => ({ locale: 'en' }));
vi.mock('$messages', () => ({ getLocale: () => app.locale }));

afterEach(() => (app.locale = 'en'));

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

describe('ages', () => {
  beforeEach(() => vi.useFakeTimers({ now: Date.UTC(2026, 4, 10, 12) }));
  afterEach(() => vi.useRealTimers());

  it.each([
    [-5 * MINUTE, 'just now', 'now'],
    [59_999, 'just now', 'now'],
    [MINUTE, '1m ago', '1m'],
    [HOUR - 1, '59m ago', '59m'],
    [DAY - MINUTE, '23h ago', '23h'],
    [DAY, 'yesterday', '1d'],
    [2 * DAY, '2d ago', '2d']
  ])('%i ms ago reads "%s" and "%s"', (age, long, compact) => {
    const moment = Date.now() - age;
    expect(relativeTime(new Date(moment))).toBe(long);
    expect(summaryAge(moment)).toBe(long);
    expect(compactAge(moment)).toBe(compact);
  });

  it('has no text for a moment that never was', () => {
    expect([compactAge(undefined), compactAge(0), summaryAge(null)]).toEqual([null, null, null]);
  });
});

it.each([
  [formatDuration, NaN, ''],
  [formatDuration, -1, ''],
  [formatDuration, 0, '0ms'],
  [formatDuration, 999.6, '1000ms'],
  [formatDuration, 1000, '1.0s'],
  [formatDeltaPercent, -0.05, '<0.1%'],
  [formatDeltaPercent, 9.4, '9.4%'],
  [formatDeltaPercent, 10, '10%'],
  [formatDeltaPercent, -18.9, '19%'],
  [formatDeltaPercentPrecise, 0, '0.000%'],
  [formatDeltaPercentPrecise, -0.0004, '<0.001%'],
  [formatDeltaPercentPrecise, 18.5219, '18.522%'],
  [formatSignedCount, -3766, '\u22123,766'],
  [formatSignedCount, 250, '+250'],
  [formatSignedCount, 0, '0'],
  [formatSmallUsd, 0.00005, '<$0.0001'],
  [formatSmallUsd, 0.0033, '$0.0033'],
  [formatSmallUsd, 0, '$0.00'],
  [formatRate, 2, '$2/1M'],
  [formatRate, 3.75, '$3.75/1M'],
  [formatRate, 0.1, '$0.10/1M'],
  [formatCount, 999, '999'],
  [formatCount, 1500, '1.5k'],
  [formatCount, 1_000_000, '1000.0k']
])('%o of %d is "%s"', (format, value, text) => {
  expect(format(value)).toBe(text);
});

it('writes figures and dates in the language that the application speaks at the moment', () => {
  const moment = Date.UTC(2026, 0, 31, 9, 5);
  const dateAndTime = {
    year: 'numeric',
    month: 'short',
    day: 'numeric',
    hour: '2-digit',
    minute: '2-digit'
  } as const;
  for (const locale of ['en', 'ar', 'en']) {
    app.locale = locale;
    expect(formatInteger(1234567)).toBe(new Intl.NumberFormat(locale).format(1234567));
    expect(formatPercent(0.305, 1)).toBe(
      new Intl.NumberFormat(locale, { style: 'percent', minimumFractionDigits: 1 }).format(0.305)
    );
    expect(formatSmallUsd(1.5)).toBe(
      new Intl.NumberFormat(locale, { style: 'currency', currency: 'USD' }).format(1.5)
    );
    expect(formatRefreshTimestamp(moment)).toBe(new Intl.DateTimeFormat(locale, dateAndTime).format(moment));
  }
  expect(formatRefreshTimestamp(undefined)).toBeNull();
});
