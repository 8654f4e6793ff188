import type { Column } from '../../catalogue.ts';
import type { Place } from '../mentions.ts';
import { remember } from './columns.ts';
import { isRefund } from './money.ts';
import { isPayment } from './people.ts';

/** What rows came to: deleted, cancelled, not paid. */

/** What marks a row as deleted, or as none at all, where it is kept all the same. Where most rows have it, it says something else. */
export const deletedOf = remember((table): Column | undefined =>
  table.columns.find(
    ({ name, kind, isNullable, facts }) =>
      (/^[a-z]?del$|^(is_?)?(deleted|removed|trashed)(_?(at|on|date|time|flag|ind|yn))?$/i.test(name) ||
        (kind === 'flag' && /^(is_?)?(test|demo|dummy|fake|sample|spam|duplicate|template)$/i.test(name)) ||
        (isNullable && kind !== 'text' && /^(merged_?(in)?to|duplicate_?of)/i.test(name))) &&
      !(facts && facts.filled > 0.5)
  )
);

/** What tells that a row came to nothing, where that has a column of its own. */
const UNDONE =
  /^(cancelled|void(ed)?|refunded|reversed|annulled|revoked|bounced|failed|rejected|declined|called off|charged back|written off)$/;

export const isUndone = ({ kind, meaning }: Column): boolean =>
  /date|flag/.test(kind) && UNDONE.test(meaning.replace(/ (date|time|day)$/, ''));

/** "Rejected" may tell why, and nothing of all that was not. */
export const isWhy = ({ codes, hasBlanks, meaning }: Column): boolean =>
  codes !== undefined && hasBlanks === true && UNDONE.test(meaning);

/** Whether something is still to be done: paid for, or brought, or anything at all where only the state tells. */
export type Open = 'awaited' | 'undone';

export const isState = ({ kind, name, meaning }: Column): boolean =>
  kind === 'text' && (meaning === 'status' || /status(_code)?$/i.test(name));

/** How the states of what came to nothing begin. */
const GONE = 'canc,void,fail,boun,reve,annu,aban,revo,dele,waiv'.split(',');
/** And of what nobody waits for any more, or not yet. */
const ASTRAY = 'lost,retu,cred,writ,draf'.split(',');
/** And those of what is done with. */
const OVER = 'paid,sett,clos,done,comp,fini,deli,coll,reso,solv,refu'.split(',');

/** How the states begin of what came to nothing, or isn't open, and of payments that never came; a mere mark says yes. */
export const signsOfGone = ({ table, column }: Place, open?: Open): string[] => {
  if (!isState(column) && !column.codes) return ['y', 'yes', 'j', 't', 'true', 'x', 'd', '1'];
  const awaited = isPayment(table) && !open ? ['pend', 'open', 'unpa', 'due', 'over', 'late'] : [];
  const refunded = isRefund(table) ? [] : ['refu'];
  // A quote that the customer turned down was made all the same.
  const declined =
    !open && /\b(quote|offer|proposal|application|claim|request|complaint)$/.test(table.meaning)
      ? []
      : ['decl', 'reje'];
  const signs = [
    ...GONE,
    ...refunded,
    ...declined,
    ...(open ? ASTRAY : []),
    ...(open === 'undone' ? OVER : awaited)
  ];
  if (!column.codes) return signs;
  const gone = [...column.codes].filter(([, text]) =>
    signs.some((sign) => text.toLowerCase().startsWith(sign))
  );
  return gone.map(([code]) => code.toLowerCase());
};
