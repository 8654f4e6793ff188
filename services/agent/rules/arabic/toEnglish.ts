import { normalize } from '../normalize.ts';
import { isArabic, lookUp, type Entry, type Kind } from './dictionary.ts';
import { stemsOf } from './stems.ts';

/**
 * Questions in Arabic are put into English words, and read as those are. This is no translation that anybody would
 * want to read: it has the words that the rules look for, in the order in which they look for them.
 */
interface Translated {
  text: string;
  /** What was typed where the text has these words. */
  typedFor(words: string): string;
}

/** A few words of the question, and the English ones for them. */
interface Piece {
  typed: string;
  english: string;
  /** What was written together with it: "and", "for". */
  lead: string;
  kind?: Kind;
  past?: string;
}

/** Arabic tells women by an ending, and the biggest of them are the oldest, but for who buys most. */
const PEOPLE =
  /^(customer|employee|user|member|guest|passenger|driver|patient|doctor|nurse|student|teacher|trainer|child|player|actor|artist|volunteer|observer)s?$/;

const ASKED_LAST = /^(how many|how much|how long|for how much|where|who|whose|when)$/;

/** What was done follows after such words, and nothing that is called the same. */
const BEFORE_VERB = /^(that|to be|that didn't|didn't|doesn't|is|what)$/;

/** "How much did the tenants pay (us)", and no "how many payments this month" */
function isSubject([word = '', ...rest]: string[]): boolean {
  if (/^\p{Lu}/u.test(word)) return true;
  if (/^(لنا|لي|لكم|منا|إلينا)$/.test(word)) return isSubject(rest);
  return /^ال/.test(word) && stemsOf(word).some(({ form }) => lookUp(form)[0]?.kind === 'noun');
}

function findPiece(words: string[], read: Piece[]): [Piece, length: number] {
  const before = read.at(-1);
  const stems = words.slice(0, 6).map(stemsOf);
  const found = stems[0].flatMap((stem) =>
    lookUp(stem.form)
      // "The in" is none.
      .filter(({ kind }) => !stem.isDefinite || (kind !== 'filler' && kind !== 'verb'))
      .filter((entry) =>
        entry.words.every((word, at) => at === 0 || stems[at]?.some(({ form }) => form === word))
      )
      .map((entry) => ({ ...entry, ...stem }))
  );
  const isDone =
    before !== undefined &&
    ((read.length > 1 ? BEFORE_VERB : /^from$/).test(before.english)
      ? !before.lead
      : read.length < 3 &&
        read[0].english === 'how many' &&
        !TOLD.test(before.english) &&
        isSubject(words.slice(1)));
  const rank = ({ kind }: Entry) => (kind === 'question' ? -1 : Number((kind === 'verb') !== isDone));
  // "فئة" and "فيه" look the same without their marks.
  const spelling = ({ arabic }: Entry) => Number(!words.join(' ').includes(arabic));
  const [best] = found.sort(
    (a, b) =>
      a.cost - b.cost || b.words.length - a.words.length || rank(a) - rank(b) || spelling(a) - spelling(b)
  );
  if (!best) return [{ typed: words[0], english: words[0], lead: '' }, 1];
  const { form, kind } = best;
  // Of a verb, "bi" says that it goes on.
  const lead = /^(verb|done)$/.test(kind) && best.lead === 'in' ? '' : best.lead;
  const length = best.words.length;
  // "The patient Julia" is one of them anyway.
  const isNamed = words[1] !== undefined && !isArabic(words[1]);
  const isWoman =
    !isNamed && PEOPLE.test(best.english) && new RegExp(`${form}(ه|ات)$`).test(normalize(words[0]));
  const isDenied = /^(didn't|to be)$/.test(before?.english ?? '') && best.past !== undefined;
  const english = isWoman ? `female ${best.english}` : isDenied ? best.past! : best.english;
  // "The date of the order"
  const isOf = lead === '' && before?.kind === 'noun' && /^(noun|action)$/.test(kind);
  // "A service that guests order"
  const isTold = lead === '' && before?.kind === 'noun' && kind === 'verb';
  const joined = isOf ? 'of' : isTold ? 'that' : lead;
  const typed = words.slice(0, length).join(' ');
  return [{ typed, english, lead: joined, kind, past: best.past }, length];
}

/** Words whose English depends on what comes after them. */
function settle(piece: Piece, index: number, pieces: Piece[]): Piece {
  const rest = pieces.slice(index + 1);
  const [next] = rest;
  const isTime = next?.kind === 'time' || /^\d/.test(next?.english ?? '');
  const become = (english: string): Piece => ({ ...piece, english });
  switch (piece.english) {
    case 'how many': {
      const asked = rest.find(({ kind }) => kind !== 'filler');
      if (
        !asked ||
        asked.kind === 'verb' ||
        /^(we|revenue|sales|spending|cost|not paid|money|expenses)\b/.test(asked.english)
      )
        return become('how much');
      // "How much is the rent"
      if (/^ال/.test(next.typed) && next.kind === 'noun' && !next.english.endsWith('s'))
        return become('how much');
      return TOLD.test(asked.english) ? become('what is') : piece;
    }
    // "It arrived late"
    case 'we got':
      return next?.english === 'late' ? become('arrived') : piece;
    // "Whom we send it to"
    case 'has':
      return pieces[index - 1]?.kind === 'verb' ? become('') : piece;
    case 'biggest':
    case 'smallest': {
      const isPerson = PEOPLE.test(next?.english ?? '') && !/^customer/.test(next.english);
      const isOfAge = isPerson || rest.some(({ english }) => english === 'aged');
      return isOfAge ? become(piece.english === 'biggest' ? 'oldest' : 'youngest') : piece;
    }
    case 'aged':
      return become('');
    // "Did we sell more in May or in June"
    case 'most':
      return rest.some(({ english }) => english === 'or') ? become('more') : piece;
    // "Who has more than a boat", "more orders than last year"
    case 'over':
      if (next?.kind === 'noun' && !/^ال/.test(next.typed) && !TOLD.test(next.english))
        // "Than two rooms" is one word, and "than two guests" looks like several of them.
        return /ت(ين|ي)( |$)/.test(next.typed)
          ? become('more than 2')
          : /ين$/.test(next.typed)
            ? piece
            : become('more than 1');
      return next?.kind === 'time' && !/^\d/.test(next.english) ? become('compared to') : piece;
    // "Orders distributed over the branches"
    case 'distribution':
      return rest.some(({ english }) => /^(on|by)$/.test(english)) ? become('') : piece;
    case 'on':
      return pieces.some(({ english }) => english === 'distribution') ? become('by') : piece;
    // "One booking" is any, and so is "what sells most".
    case 'single':
    case 'ever':
      return /^ال/.test(piece.typed) || pieces[index - 1]?.english === 'most' ? become('') : piece;
    // Money that went back, and goods that are used up.
    case 'we returned':
    case 'returned':
      return /^how (many|much)$/.test(pieces[0].english) && pieces[1] === piece
        ? become(piece.english.replace('returned', 'refunded'))
        : piece;
    case 'come from':
      return pieces.slice(0, index).some(({ english }) => /^(from|where)$/.test(english))
        ? piece
        : become('come');
    // "Phone Julia"
    case 'phone':
      return next && !next.kind ? become('phone number') : piece;
    // "The Spanish language"
    case 'language':
      return next?.kind === 'value' ? become('') : piece;
    case 'teach':
      return pieces.slice(0, index).some(({ english }) => /^students?$/.test(english))
        ? become('study')
        : piece;
    // "Where we work most" is where most is done, and no employee.
    case 'work':
      return /^ن/.test(piece.typed) ? become('') : piece;
    case 'tonight':
      return /\b(price|rate|cost|number|per)s?$/.test(pieces[index - 1]?.english ?? '')
        ? become('night')
        : piece;
    // What tenants pay
    case 'rental':
      return /^ال|ها?$/.test(piece.typed) ? become('rent') : piece;
    // "Visitors came in", which is written like "income"
    case 'revenue':
      return piece.typed === 'دخل' && pieces[index - 1]?.kind === 'noun' ? become('came in') : piece;
    case 'about':
      return next?.kind === 'time' ? become('compared to') : piece;
    case 'compared to':
      return index === 0 ? become('compare') : piece;
    case 'quantity':
      return index === 0 ? become('how much') : piece;
    case 'completed':
      return /^(ال)?منته/.test(piece.typed) && TERMS.test(pieces[index - 1]?.english ?? '')
        ? become('expired')
        : piece;
    case 'ended':
      if ([next, pieces[index - 1]].some((each) => PAPERS.test(each?.english ?? '')))
        return become('expired');
      return pieces.slice(0, index).some(({ english }) => GOODS.test(english))
        ? become('out of stock')
        : piece;
    case 'we won':
      return pieces.slice(0, index).every(({ kind }) => kind === 'question' || kind === 'filler')
        ? become('profit')
        : piece;
    // "Without any order at all"
    case "doesn't":
      return pieces.slice(0, index).some(({ english }) => /\b(without|didn't|not)\b/.test(english))
        ? become('any')
        : piece;
    // "All the branches", but "each branch"
    case 'each':
      return next?.kind === 'noun' && /^ال/.test(next.typed) && next.english.endsWith('s')
        ? become('all')
        : piece;
    // "Who is", but "from Germany"
    case 'from': {
      if (index > 0) return next?.kind === 'verb' ? become('that') : piece;
      if (!next) return piece;
      const isNamed = next.kind === 'noun' && /^ال/.test(next.typed);
      const isAsked =
        /^(question|verb|done)$/.test(next.kind ?? '') || /^(has|is|are|live|did)$/.test(next.english);
      if (!isNamed && !isAsked) return piece;
      return become(isNamed || (next.kind === 'question' && rest[1]?.kind === 'noun') ? 'which' : 'who');
    }
    // "Who is the best customer" asks for one of them.
    case 'who':
      return rest.slice(0, 2).some(({ kind }) => kind === 'noun') ? become('which') : piece;
    // "For how much did we sell", but "for how much do we sell it", and "how much is a ticket"
    case 'for how much': {
      const isSum = [next, pieces[index - 1]].some(
        (each) => each?.kind === 'verb' && !/^sells?$/.test(each.english)
      );
      return become(isSum ? 'how much' : 'price of');
    }
    case 'sell':
    case 'sells':
      return pieces[index - 1]?.english === 'for how much' ? become('') : piece;
    // "How much did customers pay us"
    case 'with us':
      return pieces[index - 1]?.kind === 'verb' && next?.kind === 'noun' ? become('') : piece;
    case 'do we have':
      return /^(verb|action)$/.test(pieces[index - 1]?.kind ?? '') || pieces[index - 1]?.english === 'are'
        ? become('with us')
        : piece;
    // "How much did they pay"
    case 'paid':
      return pieces[index - 1]?.english === 'how many' && rest.slice(0, 2).some(({ kind }) => kind === 'noun')
        ? become('pay')
        : piece;
    case 'after':
      return isTime ? piece : become('yet');
    // "Who hasn't paid", as many say it
    case 'what':
      return index > 0 &&
        piece.typed === 'ما' &&
        /^(verb|done)$/.test(next?.kind ?? '') &&
        pieces[index - 1].english !== 'total'
        ? become("didn't")
        : piece;
    default:
      return piece;
  }
}

const PAPERS = /^(insurance|license|permit|certificate|passport|warranty|visa|inspection)s?$/;
const TERMS =
  /^(insurance|license|permit|certificate|passport|warranty|contract|lease|membership|subscription|rent|rental|policy|offer)s?$/;
const GOODS = /^(product|item|subject|part|spare part|material|ingredient|drink|medication|thing)s?$/;

/** "How many" asks for no number of these. */
const TOLD =
  /\b(number|average|total|percentage|value|price|rate|salary|fee|age|weight|length|temperature|budget)s?\b/;

const UNIT = '(?:day|week|month|quarter|half|year|season)s?';
const MONTHS =
  'january,february,march,april,in may,june,july,august,september,october,november,december'.split(',');
const MONTH = `(?:${MONTHS.join('|')})`;
const DAY = '(?:mon|tues|wednes|thurs|fri|satur|sun)day';

/** Verbs stand before those who do it, and after what it is done with. */
function putInOrder(read: Piece[], piece: Piece): Piece[] {
  const [owner, last] = read.slice(-2);
  const isDoing = last?.kind === 'verb' && !/^we /.test(last.english) && !/و[ان]$/.test(last.typed);
  // "How much did the repairs cost"
  if (
    isDoing &&
    !/that|n't|not|^who$/.test(owner?.english ?? '') &&
    piece.kind === 'noun' &&
    /^ال/.test(piece.typed)
  )
    return [...read.slice(0, -1), piece, last];
  // "The product type"
  if (last?.english === 'type' && piece.kind === 'noun')
    return [
      ...read.slice(0, -1),
      { ...piece, english: piece.english.replace(/(?<!s)s$/, ''), lead: last.lead },
      { ...last, lead: '' }
    ];
  if (piece.past && last?.kind === 'noun' && /^(most|least)$/.test(owner?.english ?? '')) {
    // "The service that guests order most" is the most ordered one, and "the customer who buys most" another matter.
    const isDone = piece.kind === 'done' || /(ه|ها|هم)$/.test(piece.typed);
    return isDone
      ? [...read.slice(0, -1), { ...piece, english: piece.past, lead: '' }, last]
      : [...read.slice(0, -2), last, piece, owner];
  }
  return [...read, piece];
}

/** What stands in another order in English. */
const ORDER: [RegExp, string | ((...found: string[]) => string)][] = [
  // "The day with the most crowds", "what customers order most"
  [
    /\bmost ((?:[a-z]+ ){0,4}?)(busy|popular)\b/g,
    (_, what, how) => `${how === 'busy' ? 'busiest' : 'most popular'} ${what.trim()}`
  ],
  [
    /\bmost (?:ordered|bought|booked|popular) ([a-z ]+?)(?: (?:with )?(?:customer|client|guest|people|patient)s?)?(?=$| (?:this|last|in)\b)/g,
    'most popular $1'
  ],
  [/\b(?:what )?(?:most sold|best selling)(?= please| this| last| in|$)/g, 'best seller'],
  [/\bmost sold (?=[a-z])/g, 'best selling '],
  [/\bmost ([a-z]+) sold\b/g, 'best selling $1'],
  // "The doctor who has most patients"
  [/\bmost ([a-z]+) (?:that )?has (?=[a-z])/g, '$1 with most '],
  // "Invoices not paid over 200"
  [/\b([a-z]+s) (not [a-z]+) (?=over \d)/g, '$2 $1 '],
  [/\bby number of (?=[a-z]+)/g, 'by '],
  // "Do we sell diesel more, or petrol"
  [/\b([a-z]+) more or ([a-z]+)$/g, 'more $1 or $2'],
  // "September this year compared to the last one"
  [new RegExp(`(${MONTH}) this year (.*compared to) (${MONTH}) last\\b`, 'g'), 'this $1 $2 last $3'],
  [/\b(busiest .*)\bday (?:in|per) week\b|\bbusiest days? (?:in|per) week\b/g, 'busiest day of the week'],
  // Whom we give money back to are customers.
  [/\b(refunded|gave) for customers?\b/g, '$1'],
  [
    /\b(we pay|paid|sent|gave) for (?=(?:supplier|employee|driver|freelancer|contractor|farmer|teacher|trainer|landlord|owner)s?\b)/g,
    '$1 '
  ],
  // "Which reason is the most common"
  [/^(what|which) ((?:[a-z]+ ){1,3})(most popular|busiest)\b/, '$1 $3 $2'],
  [/\bover age (?=\d)/g, 'over '],
  // "Two months ago"
  [
    /\bbefore ((?:\d+ )?(?:day|week|month|year)s?)\b(?! (?:this|last|next|january|february|march|april|in may|june|july|august|september|october|november|december))/g,
    '$1 ago'
  ],
  [/\b(\d+) (1000(?:000)?)\b/g, (_, count, thousand) => String(Number(count) * Number(thousand))],
  // "The daily fee"
  [/\b((?:fee|price|rate|rent|rental|salary|cost)s?) (hourly|daily|weekly|monthly|yearly)\b/g, '$2 $1'],
  // "The month of July", "month 7"
  [new RegExp(`month (?=${MONTH})`, 'g'), ''],
  [/\bmonth (\d\d?)\b/g, (_, month) => MONTHS[Number(month) - 1] ?? month],
  // What was last is the latest in Arabic, also where English leaves that open.
  [new RegExp(`(${MONTH}) last\\b`, 'g'), '$1'],
  // "The last month", "the next December", "the last 3 months"
  [
    new RegExp(
      `\\b((?:2 )?${UNIT}|${MONTH}|${DAY}) (\\d+ )?(last|next|this|first|second|third|fourth)\\b(?! (?:\\d\\d?\\b|${UNIT}))`,
      'g'
    ),
    '$3 $2$1'
  ],
  // "How much do we sell in the month"
  [/\bin (day|week|month|quarter|year)\b(?! \d)/g, 'per $1'],
  [/^(compare .*) in (?=last|this|[a-z]+$)/, '$1 with ']
];

/** Puts a question into English words; what is English already stays as it is. */
export function toEnglish(question: string): Translated {
  if (!isArabic(question)) return { text: question, typedFor: (words) => words };
  const words = question
    .replace(/[\u0660-\u0669]/g, (digit) => String(digit.charCodeAt(0) - 0x660))
    .replace(/٫/g, '.')
    .replace(/٬/g, ',')
    .replace(/[؟،؛!?:"«»]+|[.,]+(?=\s|$)/g, ' ')
    // "و2025" are two words.
    .replace(/(\p{Script=Arabic})(?=[\p{N}a-z])/giu, '$1 ')
    .split(/\s+/)
    .filter(Boolean);
  const pieces: Piece[] = [];
  for (let start = 0; start < words.length;) {
    const [piece, length] = findPiece(words.slice(start), pieces);
    pieces.push(piece);
    start += length;
  }
  // "The average order is how much", as Egyptians ask
  const last = pieces.at(-1)!;
  if (pieces.length > 1 && ASKED_LAST.test(last.english)) pieces.unshift(pieces.pop()!);
  const settled = pieces
    .map(settle)
    .filter(({ lead, english }) => (lead || english) && english !== 'please')
    .reduce(putInOrder, []);
  const text = settled
    .map(({ lead, english }) => `${lead} ${english}`.trim())
    .filter(Boolean)
    .join(' ');
  const typed = new Map(
    [...settled.map(({ lead, typed }) => ({ english: lead, typed })), ...settled].flatMap((piece) =>
      piece.english.split(' ').map((word) => [word.toLowerCase(), piece.typed])
    )
  );
  return {
    text: ORDER.reduce((ordered, [words, right]) => ordered.replace(words, right as string), text),
    typedFor: (said) =>
      [...new Set(said.split(' ').map((word) => typed.get(word.toLowerCase()) ?? word))].join(' ')
  };
}
