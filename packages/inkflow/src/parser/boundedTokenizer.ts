import { Tokenizer, type Tokens } from 'marked';

/** Characters read in vain within one run of text; a normal page stays far below. */
const SEARCH_LIMIT = 4_000_000;

/**
 * Gives up on emphasis in a run of text in which thousands of delimiters find no partner. The lexer looks for
 * one through the whole rest of the run each time, which for a long line takes minutes.
 */
export class BoundedTokenizer extends Tokenizer {
  private readonly searched = new Map<string, number>();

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

  private search<T>(src: string, run: string, match: () => T | undefined): T | undefined {
    if (!/^[*_~]+[^\s*_~]/.test(src)) return match();
    const searched = this.searched.get(run) ?? 0;
    if (searched > SEARCH_LIMIT) return undefined;
    const token = match();
    if (!token) this.searched.set(run, searched + src.length);
    return token;
  }
}
