import { toEnglish } from './arabic/toEnglish.ts';
import { normalize } from './normalize.ts';
import {
  ALIKE,
  DEEDS,
  DOERS,
  FILLERS,
  IRREGULAR,
  parseAll,
  parseLines,
  QUALITIES,
  QUESTIONS,
  RARELY_NAMES,
  THINGS,
  VALUES
} from './vocabulary.ts';

interface Phrase {
  words: string[];
  meaning: string;
  /** A thing, which no verb is bent to. */
  isThing: boolean;
}

const things = parseAll(THINGS);
const meanings = [...parseAll(QUESTIONS), ...things, ...parseAll(VALUES)];
const deeds = parseAll(DEEDS);
const structure = new Set(parseAll(QUESTIONS).map(([meaning]) => meaning));
export const isStructure = (meaning: string): boolean => structure.has(meaning);
/** "Teachers", "sales reps": whoever may do something. */
export const isPeople = (meaning: string): boolean => people.has(meaning.split(' ').at(-1)!);
/** Who does the work, and isn't whom it is done for: "therapists", "housing officers" */
export const isStaff = (meaning: string): boolean => staff.has(meaning.split(' ').at(-1)!);
const staff = new Set([
  ...parseLines(THINGS.workers).map(([meaning]) => meaning),
  ...'employee,teacher,doctor,driver,volunteer'.split(',')
]);
const people = new Set([
  ...staff,
  ...parseLines(THINGS.people).map(([meaning]) => meaning),
  ...'customer,user,supplier,guest,patient,student,actor,artist,passenger,observer'.split(',')
]);
const FILLER = '';

/** By their first word, the longest first. */
const phrases = new Map<string, Phrase[]>();
function addPhrase(form: string, meaning: string, isThing = false): void {
  const words = normalize(form).split(' ');
  const others = phrases.get(words[0]) ?? [];
  phrases.set(
    words[0],
    [...others, { words, meaning, isThing }].sort((a, b) => b.words.length - a.words.length)
  );
}
for (const line of meanings) for (const form of line[1]) addPhrase(form, line[0], things.includes(line));
for (const [meaning, forms] of deeds)
  for (const form of forms) if (form.includes(' ')) addPhrase(form, meaning);
for (const form of FILLERS.trim().split(/,\s+/)) addPhrase(form, FILLER);

const near = new Map<string, string[]>();
for (const [, forms, others] of [...meanings, ...deeds])
  for (const form of others.length > 0 ? forms.map(normalize) : [])
    near.set(form, [...(near.get(form) ?? []), ...others]);

/** Verbs that change within, by what was done. */
const BEGAN = new Map(IRREGULAR.split(', ').map((pair) => pair.split(' ') as [string, string]));
export const presentOf = (word: string): string | undefined => BEGAN.get(word);

/** "Repair" for "repaired" and "repairing", "move" for "moved", "ship" for "shipping", "send out" for "sent out" */
function basesOf(said: string): string[] {
  const [word, ...rest] = said.split(' ');
  const [, stem] = /^([a-z]{2,})(?:ed|ing)$/.exec(word) ?? [];
  const bases = [
    ...(BEGAN.has(word) ? [BEGAN.get(word)!] : []),
    ...(stem ? [stem, `${stem}e`, stem.replace(/(.)\1$/, '$1'), stem.replace(/i$/, 'y')] : [])
  ];
  return bases.map((base) => [base, ...rest].join(' '));
}

const doers = parseLines(DOERS);
/** Whether employees or customers do something: "fixed", "spends". */
export const doerOf = (deed: string): string | undefined => {
  const word = normalize(deed);
  const bases = [...formsOf(word), word.replace(/es$/, ''), ...basesOf(word)];
  return doers.find(([, deeds]) => deeds.some((each) => bases.includes(each)))?.[0];
};

const plainOf = (text: string): string =>
  readTerms(splitWords(text))
    .map(({ meaning }) => meaning)
    .join(' ');

let alike: Map<string, string[]> | undefined;
const readAlike = () =>
  (alike ??= new Map(
    parseLines(ALIKE).map(([thing, names]) => [plainOf(thing), names.map(plainOf).filter(Boolean)])
  ));

/** What else a thing may be called, the nearest first. */
const namesOf = (thing: string): string[] => readAlike().get(thing) ?? [];

/** What words may stand for that name nothing themselves: "taught" for lessons, "trip" for a tour. */
export function nearTo(said: string): string[] {
  const word = normalize(said);
  const told = [word, ...formsOf(word), ...basesOf(word)].map((form) => near.get(form)).find(Boolean) ?? [];
  // What was repaired may be a job, as repairs are.
  return [...new Set([...namesOf(plainOf(said)), ...told, ...told.slice(0, 1).flatMap(namesOf)])];
}

/** What a thing may be a kind of. */
export function widerThan(said: string): string[] {
  const thing = plainOf(said);
  return namesOf(thing).length > 0
    ? []
    : [...readAlike()].flatMap(([name, names]) => (names.includes(thing) ? name : []));
}

const [rarelyNames, qualities] = [RARELY_NAMES, QUALITIES].map((words) => new Set(words.trim().split(/\s+/)));
export const isQuality = (word: string): boolean => qualities.has(word);

/** Whether a word alone, as it was typed, means somebody who is called so: "green" is a colour, but "Green's" is no such. */
export const isName = (raw: string): boolean =>
  /['’]s?$/.test(raw) || !rarelyNames.has(singular(normalize(raw)));

export const isKnown = (word: string): boolean => phrases.has(word);

interface Word {
  /** As it was typed. */
  raw: string;
  /** What it is looked up as: itself, and without what it may be bent with. */
  forms: string[];
}

export interface Term {
  /** One of the meanings above, a number, or the word itself where nothing is known of it. */
  meaning: string;
  raw: string;
  /** The words before it that say nothing by themselves. */
  lead: string;
}

const WORD =
  /\p{N}{4}-\p{N}{1,2}(?:-\p{N}{1,2})?(?!\p{N})|\p{N}+-(?:0\p{N}{2,}|\p{N}{5,})|\p{L}+(?:-\p{N}+)+(?![-\p{N}])|\p{N}+(?:[./٫]\p{N}+)+|[\p{L}\p{M}\p{N}]+(?:['’][\p{L}]+)?/gu;

export function splitWords(text: string): Word[] {
  return (
    (
      text
        // An iPhone is one word, and OrderDate two.
        .replace(/(?<=\p{L}\p{Ll})(?=\p{Lu})/gu, ' ')
        // "Which show" asks for one, and "show me" for none.
        .replace(/(?<=\b(?:which|what|per|each|every|next|best|this) )show\b/gi, 'shows')
        // The country, and not those who ask.
        .replace(/(?<=\b(?:the|in) )us\b/gi, 'USA')
        .replace(/\bU\.?S\b(?![.$]*\d)/g, (country) => (/\p{Ll}/u.test(text) ? 'USA' : country))
        // "2,000" is one number.
        .replace(/(\p{N})[,٬](?=\p{N}{3}(?!\p{N}))/gu, '$1')
        // A day and a price are one word each.
        .match(WORD) ?? []
    ).map((raw) => ({ raw, forms: formsOf(normalize(raw)) }))
  );
}

const formsOf = (word: string): string[] => [...new Set([word, singular(word.replace(/'s$/, ''))])];

const PLURALS: [RegExp, string][] = [
  [/ies$/i, 'y'],
  [/(?<=gno|aly|the|cri)ses$/i, 'sis'],
  [/(?<=ch|sh|x|ss|tatus|bus|lens)es$/i, ''],
  [/s$/i, '']
];

/** By the first ending that fits, and no other: "classes" are no "clas". */
export function singular(word: string): string {
  if (
    /(ss|(?<!men)us|(?<!\b(tax|k?iw|sk|bikin|min|khak|sar|rabb|safar|panin|zucchin|el))is|\blens)$/i.test(
      word
    ) ||
    word.length < 4
  )
    return word;
  const [plural, one] = PLURALS.find(([ending]) => ending.test(word)) ?? ['', ''];
  return word.replace(plural, one);
}

/** Reads words as terms, the longest phrases first. */
export function readTerms(words: Word[]): Term[] {
  const terms: Term[] = [];
  let lead = '';
  const isLoud = !words.some(({ raw }) => /\p{Ll}/u.test(raw));
  for (let start = 0; start < words.length;) {
    const found = findPhrase(words, start) ?? findDone(words[start]);
    // "Show me" is polite, but "which films did we show" asks for what was done.
    const isDeed =
      found?.meaning === FILLER && POLITE.test(words[start].raw) && words.slice(0, start).some(isDid);
    const phrase = isDeed ? undefined : found;
    const length = phrase?.words.length ?? 1;
    const raw = words
      .slice(start, start + length)
      .map((word) => word.raw)
      .join(' ');
    const { forms } = words[start];
    const word = forms.at(-1)!;
    const meaning = phrase?.meaning ?? word;
    // Those who work in "IT" are not just anybody, nor is an "A" just any grade.
    const isShort =
      meaning === FILLER && !isLoud && /^\p{Lu}+$/u.test(raw) && raw !== 'I' && (raw !== 'A' || start > 0);
    if (meaning === FILLER && !isShort) lead = normalize(raw);
    // "The longest" is that with the most length.
    else for (const each of (meaning || word).split('+')) terms.push({ meaning: each, raw, lead });
    if (meaning !== FILLER || isShort) lead = '';
    start += length;
  }
  return terms;
}

const POLITE = /^(show|give|tell|list|find|see|display|thank|draw|place|bring)$/i;
const isDid = ({ raw }: Word): boolean => /^did(n['’]?t)?$/i.test(raw);

function findPhrase(words: Word[], start: number): Phrase | undefined {
  const { forms } = words[start];
  const candidates = forms.flatMap((form) => phrases.get(form) ?? []);
  // "Signed up" is said of those who sign up.
  const bent = basesOf(forms[0])
    .flatMap((form) => phrases.get(form) ?? [])
    .filter(({ isThing }) => !isThing);
  const isWhole = (phrase: Phrase) =>
    phrase.words.every((word, index) => words[start + index]?.forms.includes(word));
  const isBent = ({ words: [, ...rest] }: Phrase) =>
    rest.length > 0 && rest.every((word, index) => words[start + index + 1]?.forms.includes(word));
  return (
    [...candidates.filter(isWhole), ...bent.filter(isBent)]
      // "Show me", but "the shows in May"
      .filter(
        (phrase) =>
          phrase.meaning !== FILLER ||
          phrase.words.length > 1 ||
          !/^[a-z]/.test(phrase.words[0]) ||
          phrase.words[0] === words[start].forms[0]
      )
      .sort((a, b) => b.words.length - a.words.length)[0]
  );
}

/** "What did we finish" asks for what is finished. */
function findDone({ forms: [word] }: Word): Phrase | undefined {
  const done = word.length > 3 ? [`${word}ed`, `${word}d`, word.replace(/y$/, 'ied')] : [];
  return done.flatMap((form) => phrases.get(form) ?? []).find((phrase) => phrase.words.length === 1);
}

/** What a name or a stored value says, to be compared with what was asked. */
export function meaningOf(text: string): string {
  const terms = readTerms(splitWords(toEnglish(text).text));
  return terms.map(({ meaning }) => meaning).join(' ') || normalize(text);
}

/** Spelled right, though they look like a slip: "older customers" are no "order customers". */
const RIGHT =
  'older,newer,pairs,border,borders,contract,detail,details,score,scores,stage,speed,prime,shape,treat,treats,stable,seconds,write,driven,theme,themes,world,these,those'.split(
    ','
  );

/** The word that is spelled almost like this one, of those that say something where these names are. */
export function findSimilar(word: string, names: string[]): string | undefined {
  const wanted = normalize(word);
  if (wanted.length < 5 || /\p{Script=Arabic}/u.test(wanted)) return undefined;
  // "Shops" are no slip where "shop" is known.
  if (phrases.has(wanted) || phrases.has(singular(wanted)) || RIGHT.includes(wanted)) return undefined;
  const told = new Set(names.flatMap((name) => meaningOf(name).split(' ')));
  const isTold = ({ meaning }: Phrase) => told.has(meaning) || structure.has(meaning) || wanted.length > 6;
  const words = [...phrases.values()].flat().flatMap((phrase) => (isTold(phrase) ? phrase.words : []));
  const known = [...words, ...names].filter((each) => each.length > 4);
  const isMeant = (form: string) => (each: string) =>
    each[0].toLowerCase() === form[0] && isOneOff(form, each);
  return known.find(isMeant(wanted)) ?? known.find(isMeant(singular(wanted)));
}

/** One letter more, less or other, or two that changed places. */
export function isOneOff(a: string, b: string): boolean {
  if (Math.abs(a.length - b.length) > 1) return false;
  let start = 0;
  while (start < a.length && a[start] === b[start]) start++;
  const [restA, restB] = [a.slice(start), b.slice(start)];
  return (
    restA.slice(1) === restB.slice(1) ||
    restA.slice(1) === restB ||
    restA === restB.slice(1) ||
    (restA[0] === restB[1] && restA[1] === restB[0] && restA.slice(2) === restB.slice(2))
  );
}
