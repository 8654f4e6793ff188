import { normalize } from '../normalize.ts';
import { lookUp } from './dictionary.ts';

const LEADS: [prefix: string, english: string][] = [
  ['', ''],
  ['ال', ''],
  ['ف', ''],
  ['ب', 'in'],
  ['بال', 'in'],
  ['ل', 'for'],
  ['لل', 'for'],
  ['ك', ''],
  ['كال', ''],
  ['عال', 'on'],
  ['هال', 'this']
];

const OWNERS = ['نا', 'ها', 'هم', 'كم', 'ه', 'ك', 'ي'];
const NUMBERS = ['ا', 'ون', 'ين', 'ات', 'ه', 'و', 'ان'];

const without = (word: string, endings: string[]): string[] =>
  endings.flatMap((ending) => {
    const stem = word.slice(0, -ending.length);
    return word.endsWith(ending) && stem.length > 2 ? stem : [];
  });

/** Without "our" and "it", then without the endings of one and of several. */
function withoutEndings(word: string): string[] {
  const owned = without(word, OWNERS).flatMap((stem) => [
    stem,
    ...(stem.endsWith('ت') ? [`${stem.slice(0, -1)}ه`] : []),
    ...(/ا[وي]$/.test(stem) ? [stem.slice(0, -1)] : []),
    ...(stem.endsWith('و') ? [`${stem}ا`] : []),
    // "Our patients"
    ...(stem.endsWith('ا') ? [`${stem.slice(0, -1)}ي`] : [])
  ]);
  const words = [word, ...owned];
  return [
    ...words,
    ...words.flatMap((each) => without(each, /ها$/.test(each) ? NUMBERS.slice(1) : NUMBERS)),
    ...words.flatMap((each) => without(each, ['ات']).map((stem) => `${stem}ه`))
  ];
}

interface Stem {
  form: string;
  lead: string;
  isDefinite: boolean;
  /** How much was taken off. */
  cost: number;
}

const isVerb = (form: string): boolean => lookUp(form).some(({ kind }) => kind === 'verb' || kind === 'done');

/** What a word may be without what it is bent with. */
export function stemsOf(typed: string): Stem[] {
  // "Madafa'sh": "he didn't pay", as Egyptians say it
  const denied = /^(?:ما?)?(..+)ش$/.exec(normalize(typed))?.[1];
  const verb = [denied, `ا${denied}`].find((form) => form && isVerb(form));
  if (verb) return [{ form: verb, lead: "didn't", isDefinite: false, cost: 0 }];
  const word = normalize(typed);
  // "It will end"
  const future = /^[سحه]([يتن].+)$/.exec(word)?.[1];
  if (future && isVerb(future) && !lookUp(word).some(({ words }) => words.length === 1))
    return [{ form: future, lead: '', isDefinite: false, cost: 0 }];
  return LEADS.flatMap(([prefix, lead]) => [
    { prefix, lead },
    { prefix: `و${prefix}`, lead: `and ${lead}`.trim() }
  ]).flatMap(({ prefix, lead }) => {
    const rest = word.slice(prefix.length);
    return word.startsWith(prefix) && (rest.length > 1 || !prefix)
      ? withoutEndings(rest).map((form) => ({
          form,
          lead,
          isDefinite: /ال$|لل$/.test(prefix),
          cost: prefix.length + 3 * Math.abs(rest.length - form.length)
        }))
      : [];
  });
}
