import type { KPIVisual } from '@halcyr/shared/python-visuals';

export interface KpiDisplay {
  value: string;
  /** With its label behind it. */
  comparison: string | null;
  sentiment: 'positive' | 'negative' | 'neutral' | null;
}

const NO_VALUE = '—';

interface NumberStyle {
  format: KPIVisual['format'];
  decimals: number;
  currency?: string;
}

function formatNumber(
  value: number | null,
  { format, decimals, currency }: NumberStyle,
  locale: string
): string {
  if (value === null) return NO_VALUE;
  try {
    return new Intl.NumberFormat(locale, {
      ...(format === 'currency' && currency && { style: 'currency', currency }),
      ...(format === 'percent' && { style: 'percent' }),
      // What is rounded to 0 has no sign.
      signDisplay: 'negative',
      minimumFractionDigits: decimals,
      maximumFractionDigits: decimals
    }).format(value);
  } catch {
    // A locale or a currency that this system doesn't know.
    return new Intl.NumberFormat('en-US', { maximumFractionDigits: decimals }).format(value);
  }
}

/** The texts of a key figure. */
export function formatKpi({ value, comparison, ...style }: KPIVisual, locale = 'en-US'): KpiDisplay {
  return {
    value: formatNumber(value, style, locale),
    comparison:
      comparison === undefined
        ? null
        : [formatNumber(comparison.value, comparison, locale), comparison.label].filter(Boolean).join(' '),
    sentiment: comparison?.sentiment ?? null
  };
}
