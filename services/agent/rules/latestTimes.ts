import { moveToData, type Period } from './periods.ts';
import type { Place } from './mentions.ts';
import type { Intent } from './understanding/intent.ts';

/** The times of a question that count from today, and the column that they are about. */
export function relativeTimes({ periods, date, filters }: Intent): { periods: Period[]; date: Place } | null {
  const isRelative = ({ relative }: Period) => relative !== undefined;
  if (date && periods.some(isRelative)) return { periods, date };
  for (const filter of filters) {
    if (filter.is !== 'without' || !filter.period || !isRelative(filter.period)) continue;
    return filter.date ? { periods: [filter.period], date: filter.date } : null;
  }
  return null;
}

/** The same question about the latest time that the data covers; null where the data reaches the time asked for. */
export function moveTimes(intent: Intent, newest: string): Intent | null {
  const periods = moveToData(relativeTimes(intent)!.periods, newest);
  if (!periods) return null;
  if (intent.periods.length > 0) return { ...intent, periods };
  const filters = intent.filters.map((filter) =>
    filter.is === 'without' ? { ...filter, period: periods[0] } : filter
  );
  return { ...intent, filters };
}
