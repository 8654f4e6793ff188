/** What can be found: by its texts, the most telling first, or by its whole id. */
export interface Findable {
  id?: string;
  texts: string[];
}

/** Without the dots of a name that leads to a question: they are no reason to prefer another one. */
const fold = (text: string): string =>
  text
    .normalize('NFKD')
    .replace(/\p{M}|\.+$/gu, '')
    .toLowerCase();

/** The folded texts of an entry, which stay the same from letter to letter. */
const foldedTexts = new WeakMap<Findable, string[]>();

function textsOf(entry: Findable): string[] {
  let texts = foldedTexts.get(entry);
  if (!texts) foldedTexts.set(entry, (texts = entry.texts.map(fold)));
  return texts;
}

const isLetter = (character: string | undefined): boolean => /[\p{L}\p{N}]/u.test(character ?? '');

/** From 0, no match, to 1: the whole text, its beginning, a word's beginning, somewhere inside, or just its letters. */
function scoreWord(word: string, text: string): number {
  if (text === word) return 1;
  let best = 0;
  for (let at = text.indexOf(word); at >= 0 && best < 0.8; at = text.indexOf(word, at + 1))
    best = Math.max(best, at === 0 ? 0.9 : isLetter(text[at - 1]) ? 0.5 : 0.8);
  if (best > 0) return best - text.length / 100_000;

  let from = 0;
  let start = -1;
  for (const letter of word) {
    const at = text.indexOf(letter, from);
    if (at < 0) return 0;
    if (start < 0) start = at;
    from = at + letter.length;
  }
  // Letters strewn over a long text are chance.
  const spread = from - start;
  return spread <= word.length * 2 ? (0.3 * word.length) / spread : 0;
}

/** Those in which every word of the search occurs, the best match first; all of them while nothing is searched for. */
export function findMatches<Entry extends Findable>(entries: Entry[], search: string): Entry[] {
  const words = fold(search).split(/\s+/).filter(Boolean);
  if (words.length === 0) return entries;
  const id = search.trim();
  const scored = entries.flatMap((entry) => {
    if (entry.id === id) return { entry, total: Infinity };
    let total = 0;
    for (const word of words) {
      // A word found in a lesser text counts less.
      const score = Math.max(
        ...textsOf(entry).map((text, place) => scoreWord(word, text) * (1 - place / 10))
      );
      if (score <= 0) return [];
      total += score;
    }
    return { entry, total };
  });
  return scored.sort((a, b) => b.total - a.total).map(({ entry }) => entry);
}
