import { normalize } from '../normalize.ts';
import { parseAll, parseLines, THINGS, VALUES } from '../vocabulary.ts';
import { conjugate } from './verbs.ts';
import {
  ARABIC_FILLERS,
  ARABIC_NOUNS,
  ARABIC_QUESTIONS,
  ARABIC_TIMES,
  ARABIC_VALUES,
  ARABIC_VERBS
} from './words.ts';

/** An Arabic way to say something, and the English one. */
export interface Entry {
  arabic: string;
  words: string[];
  english: string;
  /** What follows "didn't", of a verb. */
  past?: string;
  kind: Kind;
}
export type Kind = 'question' | 'time' | 'filler' | 'noun' | 'value' | 'verb' | 'action' | 'done';

export const isArabic = (text: string): boolean => /\p{Script=Arabic}/u.test(text);

let known: Map<string, Entry[]> | undefined;

/** What begins with this word. */
export const lookUp = (word: string): Entry[] => (known ??= readWords()).get(word) ?? [];

/** All that is known, by the first word. */
function readWords(): Map<string, Entry[]> {
  const entries = new Map<string, Entry[]>();
  const add = (arabic: string, english: string, kind: Kind, past?: string) => {
    const words = normalize(arabic).split(' ');
    entries.set(words[0], [...(entries.get(words[0]) ?? []), { arabic, words, english, kind, past }]);
  };
  for (const [lines, kind] of [
    [ARABIC_QUESTIONS, 'question'],
    [ARABIC_TIMES, 'time'],
    [ARABIC_FILLERS, 'filler']
  ] as const)
    for (const [english, forms] of parseLines(lines)) for (const form of forms) add(form, english, kind);
  for (const [, forms] of parseAll(THINGS)) {
    const english = forms.find((form) => !isArabic(form))!;
    // Our sentences have several or one, then there is one, and then all others.
    const [spoken = '', one = '', ...others] = forms.filter(isArabic);
    if (one) add(one, english, 'noun');
    for (const form of [spoken.replace(/^ال/, ''), ...others])
      if (form !== one) add(form, /[هة]$/.test(form) ? english : inPlural(english), 'noun');
  }
  for (const [english, [one, ...others]] of parseAll(ARABIC_NOUNS)) {
    add(one, english, 'noun');
    for (const form of others) add(form, inPlural(english), 'noun');
  }
  for (const [meaning, forms] of parseAll(VALUES))
    for (const form of forms.filter(isArabic)) add(form, meaning, 'value');
  for (const [english, forms] of parseLines(ARABIC_VALUES))
    for (const form of forms) add(form, english, 'value');
  for (const [english, forms] of parseLines(ARABIC_VERBS)) {
    const [past, present, others = present] = english.split(', ');
    const [did, ...rest] = forms.map(normalize);
    const does = rest.find((form) => form.startsWith('ي'));
    const verb = conjugate(did, does);
    for (const form of verb.did) add(form, past, 'verb', past);
    // "How much did we collect" is asked otherwise than what others did.
    for (const form of verb.weDid) add(form, `we ${past}`, 'verb', past);
    for (const form of verb.does) add(form, form.startsWith('ن') ? present : others, 'verb', past);
    for (const form of rest) if (form !== does) add(form, past, 'action');
    for (const form of verb.isDone) add(form, past, 'done', past);
  }
  for (const [arabic, english] of [...listNames('region'), ...listNames('language')])
    add(arabic, english, 'value');
  return entries;
}

/** Countries and languages as most databases have them; who is from there is called as the language is. */
function listNames(type: 'region' | 'language'): [arabic: string, english: string][] {
  const [english, arabic] = ['en', 'ar'].map((locale) => new Intl.DisplayNames(locale, { type }));
  const letters = [...'abcdefghijklmnopqrstuvwxyz'];
  return letters
    .flatMap((first) => letters.map((second) => first + second))
    .map((code) => (type === 'region' ? code.toUpperCase() : code))
    .filter((code) => english.of(code) !== code)
    .flatMap((code) => {
      const name = arabic.of(code)!.replace(/^ال/, '');
      return [name, ...(type === 'language' ? [name.replace(/ة$/, '')] : [])].map(
        (each): [string, string] => [each, english.of(code)!]
      );
    });
}

const inPlural = (english: string): string =>
  english
    .replace(/(?<![aeiou])y$/, 'ie')
    .replace(/sis$/, 's')
    .replace(/(ch|sh|x|s)$/, '$1e') + 's';
