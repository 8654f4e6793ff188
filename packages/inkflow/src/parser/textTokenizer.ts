import { Tokenizer, type Tokens } from 'marked';

/** Characters read in vain within one run of text; a normal page stays far below. */
const SEARCH_LIMIT = 4_000_000;

const LONE_HYPHEN_RE = /^ {0,3}- *$/;

/** The lexer's own rules, mended where hostile or unfinished text brings out their worst. */
export class TextTokenizer extends Tokenizer {
  private readonly searched = new Map<string, number>();

  /**
   * A hyphen alone in the last line is a list about to begin. Taken for an underline, it would make a heading of
   * the text above for as long as the next piece takes to arrive.
   */
  override lheading(src: string): Tokens.Heading | undefined {
    const lastLine = src.lastIndexOf('\n') + 1;
    return super.lheading(LONE_HYPHEN_RE.test(src.slice(lastLine)) ? src.slice(0, lastLine) : src);
  }

  override emStrong(
    src: string,
    maskedSrc: string,
    prevChar?: string
  ): Tokens.Em | Tokens.Strong | undefined {
    return this.search(src, maskedSrc, () => super.emStrong(src, maskedSrc, prevChar));
  }

  override del(src: string, maskedSrc: string, prevChar?: string): Tokens.Del | undefined {
    return this.search(src, maskedSrc, () => super.del(src, maskedSrc, prevChar));
  }

  /**
   * Gives up on emphasis in a run of text in which thousands of delimiters find no partner. The lexer looks for
   * one through the whole rest of the run each time, which for a long line takes minutes.
   */
  private search<T>(src: string, run: string, match: () => T | undefined): T | undefined {
    if (!/^[*_~]+[^\s*_~]/.test(src)) return match();
    const searched = this.searched.get(run) ?? 0;
    if (searched > SEARCH_LIMIT) return undefined;
    const token = match();
    if (!token) this.searched.set(run, searched + src.length);
    return token;
  }
}
