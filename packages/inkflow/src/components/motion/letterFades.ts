/** How long a letter takes to fade in, in ms. */
const DURATION = 180;
/** Steps from nothing to the full colour; a frame or so each. */
const LEVELS = 12;
/** A text may colour its words as it likes; nobody needs to see more of them fade. */
const MOST_COLOURS = 50;

interface Letter {
  range: StaticRange;
  /** When it begins to fade in. */
  start: number;
  levels: readonly Highlight[];
  /** The one that it is in. */
  level: Highlight;
}

type RequestFrame = (draw: (now: number) => void) => void;

let colours = 0;

const easeInOut = (progress: number): number => (1 - Math.cos(Math.PI * progress)) / 2;

/**
 * Fades letters of the page in where they stand in their text. Each is marked with a colour that grows stronger, as
 * the browser marks what is found by a search: the text needs no element for each letter, and is not laid out again.
 */
export class LetterFades {
  private readonly letters = new Set<Letter>();
  private readonly sheet = new CSSStyleSheet();
  private readonly levelsByColour = new Map<string, readonly Highlight[]>();

  constructor(private readonly requestFrame: RequestFrame = requestAnimationFrame.bind(window)) {
    document.adoptedStyleSheets.push(this.sheet);
  }

  /** Lets a part of a text fade in, `delay` ms from now. */
  add(text: Text, from: number, to: number, delay: number, colour: string, now = performance.now()): void {
    const levels = this.levelsOf(colour);
    if (!levels) return;
    const range = new StaticRange({
      startContainer: text,
      startOffset: from,
      endContainer: text,
      endOffset: to
    });
    levels[0].add(range);
    if (this.letters.size === 0) this.requestFrame(this.draw);
    this.letters.add({ range, start: now + delay, levels, level: levels[0] });
  }

  private readonly draw = (now: number): void => {
    for (const letter of this.letters) {
      const progress = Math.max(0, (now - letter.start) / DURATION);
      const level = letter.levels[Math.min(LEVELS - 1, Math.floor(easeInOut(progress) * LEVELS))];
      if (progress < 1 && level === letter.level) continue;
      letter.level.delete(letter.range);
      if (progress < 1) (letter.level = level).add(letter.range);
      else this.letters.delete(letter);
    }
    if (this.letters.size > 0) this.requestFrame(this.draw);
  };

  private levelsOf(colour: string): readonly Highlight[] | undefined {
    const known = this.levelsByColour.get(colour);
    if (known || this.levelsByColour.size === MOST_COLOURS) return known;
    const number = ++colours;
    const levels = Array.from({ length: LEVELS }, (_, level) => {
      const name = `letter-${number}-${level}`;
      const share = `${(level / LEVELS) * 100}%`;
      this.sheet.insertRule(
        `::highlight(${name}) { color: color-mix(in srgb, ${colour} ${share}, transparent) }`
      );
      const highlight = new Highlight();
      CSS.highlights.set(name, highlight);
      return highlight;
    });
    this.levelsByColour.set(colour, levels);
    return levels;
  }
}

let shared: LetterFades | undefined;

/** The letters of the page; none where the browser can't mark them, which then just stand there. */
export function getLetterFades(): LetterFades | undefined {
  if (typeof Highlight === 'undefined' || !CSS.highlights) return undefined;
  return (shared ??= new LetterFades());
}
