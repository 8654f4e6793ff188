import type { Language } from '../language.ts';
import { isArabic } from './arabic/dictionary.ts';
import { ARABIC_VERBS } from './arabic/words.ts';
import { meaningOf, singular } from './lexicon.ts';
import { parseAll, parseLines, SPOKEN, THINGS, VALUES } from './vocabulary.ts';

/** What our own Arabic sentences call a thing: "الطلبات", "الطلب". */
interface Called {
  several: string;
  one: string;
}

const bare = (name: string): string => name.replace(/^ال/, '');

/** "The" stands where several of them have it: "contact of the customer", but "the final exam". */
function define(one: string, several: string): string {
  const [words, model] = [one.split(' '), several.split(' ')];
  const isAlike = words.length === model.length;
  return words
    .map((word, at) => ((isAlike ? /^ال/.test(model[at]) : at === 0) ? `ال${bare(word)}` : word))
    .join(' ');
}

let names: Map<string, Called> | undefined;
/** What was done, as a thing: the registration of those who registered. */
let deeds: Map<string, string> | undefined;

function readNames(): Map<string, Called> {
  const read = new Map<string, Called>();
  for (const [meaning, forms] of [...parseAll(VALUES), ...parseAll(THINGS)]) {
    const [several, one = several] = forms.filter(isArabic);
    if (!several) continue;
    // Of people there is "a number of", and "a list of".
    const listed = bare(several) === `${one}ون` ? several.replace(/ون$/, 'ين') : several;
    read.set(meaning, { several: listed, one: /^ال/.test(several) ? define(one, several) : several });
  }
  for (const [meaning, [name]] of parseLines(SPOKEN)) read.set(meaning, { several: name, one: name });
  return read;
}

const readDeeds = (): Map<string, string> =>
  new Map(
    parseLines(ARABIC_VERBS)
      .flatMap(([english, forms]) =>
        english.split(', ').map((verb): [string, string] => [verb, `ال${forms.at(-1)}`])
      )
      .reverse()
  );

/** "Repair cost" is "cost of the repair" in Arabic. */
function inArabic(name: string, isSeveral: boolean): string | undefined {
  names ??= readNames();
  deeds ??= readDeeds();
  const [, first = '', last = ''] = /^(.+) (\S+)$/.exec(name) ?? [];
  const deed = deeds.get(first) ?? deeds.get(first.replace(/s$/, ''));
  if (deed && /^(at|on)$/.test(last)) return `تاريخ ${deed}`;
  // Sales that are counted are no revenue.
  const whole = names.get(name) ?? names.get(meaningOf(name));
  if (whole) return isSeveral ? whole.several : whole.one;
  if (deed && last === 'date') return `تاريخ ${deed}`;
  if (deeds.has(name)) return `تاريخ ${deeds.get(name)}`;
  const [owner, head] = [first, last].map((each) => names!.get(meaningOf(each || '-')));
  if (first === 'average') return `متوسط ${inArabic(last, false) ?? last}`;
  const whose = deed ?? (isSeveral ? owner?.several : owner?.one);
  return whose && head && `${bare(isSeveral ? head.several : head.one)} ${whose}`;
}

/** A name as a sentence of this language has it: "order_items" and "OrderItems" become "order items". */
export function spoken(column: string, language: Language, isSeveral = singular(column) !== column): string {
  const name = column
    // Cents are told as whole money.
    .replace(/(?<=.)_?cents$/i, '')
    .replace(/(\p{Ll})(?=\p{Lu})/gu, '$1 ')
    .replaceAll('_', ' ')
    .replace(/\p{Lu}(?=\p{Ll})/gu, (letter) => letter.toLowerCase());
  return (language === 'ar' && inArabic(name.replace(/^is /, ''), isSeveral)) || name;
}
