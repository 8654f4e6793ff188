import { Tokenizer, type Tokens } from 'marked';
import { pipesWithin, spellOut } from '../provenance/adapters';
import { leadsSomewhere } from './linkMap';

/** Characters read in vain within one run of text; a normal page stays far below. */
const SEARCH_LIMIT = 1_000_000;

/** In characters. From each line of a list's item the lexer reads all that follow, in search of an underline. */
const UNDERLINE_LIMIT = 10_000_000;

/** Nobody reads a wider table, and while it is written the window would stand still for seconds. */
const MOST_COLUMNS = 500;

const LONE_HYPHEN_RE = /^ {0,3}- *$/;
const LONE_ASTERISK_RE = /^ {0,3}\*$/;
const TABLE_BEGINNING_RE = /^ {0,3}\| (?=.*[^\s|])(.*)(?:\n[-:| \t]*)?$/;
/** A line to fill in, a row of stars. Each character of it would be tried as the beginning of emphasis. */
const DELIMITER_RUN_RE = /^[*_~]{100,}/;
/** No name before the "@" of an address is as long. The lexer would read on to the end of the word from each sign in it. */
const LONG_NAME_RE = /^(?!www\.)[A-Za-z\d._+-]{65}/;
/** No server takes an address of this length, and to find where it ends takes seconds. */
const ENDLESS_ADDRESS_RE = /^(?:https?:\/\/|ftp:\/\/|www\.)\S{10000}/i;

/** A tag whose attributes have no values. */
const BARE_TAG_RE = /^<[a-z]\w*((?:\s+[a-z_][\w.]*)+)\s*>/i;
/** Attributes that are written without a value. */
const SWITCHES = new Set(
  [
    'allowfullscreen async autofocus autoplay checked compact controls default defer disabled download hidden loop',
    'multiple muted noshade novalidate nowrap open readonly required reversed selected'
  ]
    .join(' ')
    .split(' ')
);

/** Whether what has the form of a tag compares two things, as in "if a<b and c>d". */
function isComparison(src: string): boolean {
  const [, words] = BARE_TAG_RE.exec(src) ?? [];
  return !!words && !words.split(/\s+/).some((word) => SWITCHES.has(word.toLowerCase()));
}

/** A paragraph to which the lexer adds no definition. Whoever cleans the tokens gives it its name back. */
export const BEFORE_DEFINITIONS = 'paragraph before definitions';

const NO_EMPHASIS = '+';

/** Letters and figures of names and formulas. */
const WORD = String.raw`[\p{Script=Latin}\p{Script=Greek}\d_]`;
const MULTIPLIED = String.raw`(?<=${WORD}|[)\]])\*(?=${WORD}|\()`;
const RAISED = String.raw`(?<=${WORD}|[)\]])\*\*(?=\d)`;
/** Emphasis that begins with a word, as in "the *k*th", which is left alone; else two signs of a formula. */
const EMPHASIS_OR_FORMULA_RE = new RegExp(
  String.raw`(?<!${WORD}|[*)\]])(\*\*?)(?=[^\s*])[^*]*\1|${MULTIPLIED}[^*]*(?:\*\*[^*]*)*${MULTIPLIED}|${RAISED}[^*]*${RAISED}`,
  'gu'
);

/** The last sign of a bold text to which a word is joined. */
const SIGN_BEFORE_WORD_RE = new RegExp(
  String.raw`(?<!${WORD}|[*)\]{])(\*\*(?=[^\s*])[^*]*)[\p{Pe}\p{Pf}\p{S}"'%.,:;!?،؛؟、。，：；！？…](?=\*\*[\p{L}\p{N}])`,
  'gu'
);
const BOLD_SIGN_RE = /^\*\*[\p{Ps}\p{Pi}\p{Sc}"'`#+-]/u;
const JOINED_LETTER_RE = /(?!\p{Script=Latin}|\p{Script=Greek})\p{L}/u;

/** Before a figure it means "about" or "to", as in "~$5–~$10" and "10~20", and between words "to", as in "Mon~Fri". */
const ABOUT_OR_TO_RE = /(?<!~)~(?=[-+−\p{Sc}]?\p{N})|(?<=[\p{L}\p{N}%°])~(?=\p{L})/gu;

/**
 * Hides from the lexer's search for emphasis the signs that mean something: "count(*) and sum(*)" is read in answers
 * about data, and "5*3*2", "2**3 and 2**4" or "10~20 and 30~40" would become other figures. What is bold stays so where
 * a word follows its last sign at once, as in "**5%**more" and in languages without blanks.
 */
export function maskSigns(text: string): string {
  const masked = text.replace(ABOUT_OR_TO_RE, NO_EMPHASIS);
  if (!text.includes('*')) return masked;
  return masked
    .replace(/(?<=\()\*(?=\))|(?<=\d)\*(?=\d)/g, NO_EMPHASIS)
    .replace(EMPHASIS_OR_FORMULA_RE, (match, emphasis) =>
      emphasis ? match : match.replace(/^\*+|\*+$/g, (signs) => NO_EMPHASIS.repeat(signs.length))
    )
    .replace(SIGN_BEFORE_WORD_RE, (match, rest) => rest + 'a'.repeat(match.length - rest.length));
}

const textRules = new WeakMap<RegExp, RegExp>();

/** The lexer's rule for plain text, which ends where an address begins, for addresses of a sensible length. */
function withShortNames(rule: RegExp): RegExp {
  let short = textRules.get(rule);
  if (!short)
    textRules.set(rule, (short = new RegExp(rule.source.replaceAll(']+@', ']{1,64}@'), rule.flags)));
  return short;
}

function spellOutTarget<T extends Tokens.Link | Tokens.Image>(token: T | undefined): T | undefined {
  return token && { ...token, href: spellOut(token.href), title: token.title && spellOut(token.title) };
}

/** An address that is its own text. */
function spellOutAddress(token: Tokens.Link | undefined): Tokens.Link | undefined {
  if (!token) return token;
  const text = spellOut(token.text);
  return { ...token, href: spellOut(token.href), text, tokens: [{ type: 'text', raw: token.text, text }] };
}

/** The lexer's own rules, mended where hostile or unfinished text brings out their worst. */
export class TextTokenizer extends Tokenizer {
  private readonly searched = new Map<string, number>();
  private readForUnderlines = 0;

  /**
   * A hyphen alone in the last line is a list about to begin. Taken for an underline, it would make a heading of
   * the text above for as long as the next piece takes to arrive.
   */
  override lheading(src: string): Tokens.Heading | undefined {
    if (this.readForUnderlines > UNDERLINE_LIMIT || this.findDefinitionBelow(src)) return undefined;
    const lastLine = src.lastIndexOf('\n') + 1;
    const token = super.lheading(LONE_HYPHEN_RE.test(src.slice(lastLine)) ? src.slice(0, lastLine) : src);
    const end = token ? 0 : src.indexOf('\n\n');
    this.readForUnderlines += end === -1 ? src.length : end;
    return token;
  }

  /** An asterisk alone is bold text about to begin; as a list it would jump to and fro. */
  override list(src: string): Tokens.List | undefined {
    return LONE_ASTERISK_RE.test(src) ? undefined : super.list(src);
  }

  /** The first backticks of the closing fence are no line of the code, which would grow by it and shrink again. */
  override fences(src: string): Tokens.Code | undefined {
    const token = super.fences(src);
    if (!token || token.raw.length < src.length) return token;
    const [, lastFence] = /^ {0,3}(`+|~+)$/.exec(src.slice(src.lastIndexOf('\n') + 1)) ?? [];
    if (!lastFence || !src.trimStart().startsWith(`${lastFence}${lastFence[0]}`)) return token;
    return { ...token, text: token.text.slice(0, Math.max(0, token.text.lastIndexOf('\n'))) };
  }

  /** A table is one from its first cell on; its head would stand as text until the line below has come. */
  override table(src: string): Tokens.Table | undefined {
    if (this.hasTooManyCells(src)) return undefined;
    const table = this.tableOfWholeCells(src) ?? super.table(src);
    const [, cells] = (!table && TABLE_BEGINNING_RE.exec(src)) || [];
    if (cells === undefined) return table;
    const columns = cells
      .replace(/\|\s*$/, '')
      .replaceAll('\\|', '')
      .split('|').length;
    const begun = super.table(`| ${cells}\n${'|-'.repeat(columns)}|`);
    return begun && { ...begun, raw: src };
  }

  /** Where code or formulas in the rows have pipes that would end a cell, the table in which they don't. */
  private tableOfWholeCells(src: string): Tokens.Table | undefined {
    const { block, other } = this.rules;
    const match = block.table.exec(src);
    if (!match?.[3] || !/[`$]|\\\(/.test(match[3])) return undefined;
    const [written, , align, rows] = match;
    const count = align.replace(other.tableAlignChars, '').split('|').length;
    const escaped = rows.replace(/.+/g, (row) => {
      const within = pipesWithin(row, count);
      return within.size > 0 ? row.replace(/\|/g, (pipe, at) => (within.has(at) ? '\\|' : pipe)) : row;
    });
    if (escaped === rows) return undefined;
    const token = super.table(written.slice(0, written.lastIndexOf(rows)) + escaped);
    return token && { ...token, raw: written.replace(/\n+$/, '') };
  }

  /** The lexer gives each row as many cells as the head has: a page of short ones below a wide head makes millions. */
  private hasTooManyCells(src: string): boolean {
    const columns = /^.*\|.*/.exec(src)?.[0].split('|').length ?? 0;
    if (columns === 0 || columns > MOST_COLUMNS) return columns > 0;
    const [table, , , rows = ''] = this.rules.block.table.exec(src) ?? [];
    return !!table && columns * rows.split('\n').length > 2 * table.length;
  }

  /** What is meant to be read would vanish, and make links of its labels. */
  override def(src: string): Tokens.Def | undefined {
    const token = super.def(src);
    return token && leadsSomewhere(token.tag, token.href) ? token : undefined;
  }

  override paragraph(src: string): Tokens.Paragraph | undefined {
    const end = this.findDefinitionBelow(src);
    const token = super.paragraph(src.slice(0, end));
    return token && end ? { ...token, type: BEFORE_DEFINITIONS as 'paragraph' } : token;
  }

  /**
   * Where a definition follows those that are read as text, if one does. A paragraph or a heading that begins with them
   * would take it along.
   */
  private findDefinitionBelow(src: string): number | undefined {
    let end = 0;
    let next = super.def(src);
    while (next && !leadsSomewhere(next.tag, next.href)) {
      end += next.raw.length + 1;
      next = super.def(src.slice(end));
    }
    return next && end > 0 ? end : undefined;
  }

  override tag(src: string): Tokens.Tag | undefined {
    return isComparison(src) ? undefined : super.tag(src);
  }

  override emStrong(
    src: string,
    maskedSrc: string,
    prevChar?: string
  ): Tokens.Em | Tokens.Strong | undefined {
    if (maskedSrc.at(-src.length) === NO_EMPHASIS) return undefined;
    // "و**«القاهرة»**": where short words are joined to the next one, a sign behind the asterisks says nothing.
    const before = BOLD_SIGN_RE.test(src) && JOINED_LETTER_RE.test(prevChar ?? '') ? '' : prevChar;
    return this.search(src, maskedSrc, () => super.emStrong(src, maskedSrc, before));
  }

  override del(src: string, maskedSrc: string, prevChar?: string): Tokens.Del | undefined {
    if (maskedSrc.at(-src.length) === NO_EMPHASIS) return undefined;
    return this.search(src, maskedSrc, () => super.del(src, maskedSrc, prevChar));
  }

  override url(src: string): Tokens.Link | undefined {
    return ENDLESS_ADDRESS_RE.test(src) || LONG_NAME_RE.test(src)
      ? undefined
      : spellOutAddress(super.url(src));
  }

  override autolink(src: string): Tokens.Link | undefined {
    return spellOutAddress(super.autolink(src));
  }

  override link(src: string): Tokens.Link | Tokens.Image | undefined {
    return spellOutTarget(super.link(src));
  }

  override reflink(
    src: string,
    links: Record<string, Tokens.Link | Tokens.Image>
  ): Tokens.Link | Tokens.Image | Tokens.Text | undefined {
    const token = super.reflink(src, links);
    return token?.type === 'text' ? token : spellOutTarget(token as Tokens.Link | Tokens.Image | undefined);
  }

  override inlineText(src: string): Tokens.Text | undefined {
    const [raw] = DELIMITER_RUN_RE.exec(src) ?? withShortNames(this.rules.inline.text).exec(src) ?? [];
    if (!raw) return undefined;
    const token: Tokens.Text = { type: 'text', raw, text: raw, escaped: this.lexer.state.inRawBlock };
    return token.escaped ? token : { ...token, text: spellOut(raw) };
  }

  /**
   * Gives up on emphasis in a run of text in which thousands of delimiters find no partner. The lexer looks for
   * one through the whole rest of the run each time, which for a long line takes minutes.
   */
  private search<T>(src: string, run: string, match: () => T | undefined): T | undefined {
    if (DELIMITER_RUN_RE.test(src)) return undefined;
    if (!/^[*_~]+[^\s*_~]/.test(src)) return match();
    const searched = this.searched.get(run) ?? 0;
    if (searched > SEARCH_LIMIT) return undefined;
    const token = match();
    if (!token) this.searched.set(run, searched + src.length);
    return token;
  }
}
