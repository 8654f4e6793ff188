import type { Column } from '../../catalogue.ts';
import type { Place } from '../mentions.ts';
import { remember } from './columns.ts';
import { isRefund } from './money.ts';
import { isPayment } from './people.ts';

/** What rows came to: deleted, cancelled, not paid. */

/** What marks a row as deleted, where it is kept all the same. Where most rows have it, it says something else. */
export const deletedOf = remember((table): Column | undefined =>
  table.columns.find(
    ({ name, facts }) =>
      /^(is_?)?deleted(_?(at|on|date|time|flag|ind|yn))?$/i.test(name) && !(facts && facts.filled > 0.5)
  )
);

export const isState = ({ kind, name, meaning }: Column): boolean =>
  kind === 'text' && (meaning === 'status' || /status(_code)?$/i.test(name));

/** How the states of what came to nothing begin, and of payments that never came; a mere mark says yes. */
export const signsOfGone = ({ table, column }: Place): string[] => {
  if (!isState(column) && !column.codes) return ['y', 'yes', 'j', 't', 'true', 'x', '1'];
  const awaited = isPayment(table) ? ['pend', 'open', 'unpa', 'due', 'over', 'late'] : [];
  const refunded = isRefund(table) ? [] : ['refu'];
  // A quote that the customer turned down was made all the same.
  const declined = /\b(quote|offer|proposal|application)$/.test(table.meaning) ? [] : ['decl', 'reje'];
  const signs = ['canc', 'void', 'fail', ...refunded, ...declined, 'dele', 'waiv', ...awaited];
  if (!column.codes) return signs;
  const gone = [...column.codes].filter(([, text]) =>
    signs.some((sign) => text.toLowerCase().startsWith(sign))
  );
  return gone.map(([code]) => code.toLowerCase());
};
