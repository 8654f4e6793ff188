import { Parser } from 'htmlparser2';
import { isVoidElement, type Token } from '../tokens';
import { assignRootSourceSpans } from './htmlSpans';
import { isSelfClosedTagSource, serializeAttributes } from './htmlTags';
import { MAX_NESTING, plainText } from './nesting';

interface OpenElement {
  tag: string;
  /** Absent for an element that takes no children; the tokenizer reports its end all the same. */
  opening?: { token: Token; index: number; start: number };
}

/** Turns a text that holds several tags into nested elements. */
export function expandHtmlBlockNested(html: string): Token[] {
  return new HtmlExpansion(html).run();
}

class HtmlExpansion {
  /**
   * The roots so far. An open element stands among them, followed by its children; only a closing tag in the
   * source moves them into it.
   */
  private readonly roots: Token[] = [];
  private readonly starts: number[] = [];
  private readonly open: OpenElement[] = [];
  private text = '';
  private textStart = 0;
  private readonly parser: Parser;

  constructor(private readonly html: string) {
    this.parser = new Parser(
      {
        onopentag: (name, attributes) => this.openTag(name.toLowerCase(), attributes),
        ontext: (text) => this.addText(text),
        onclosetag: (name, isImplied) => this.closeTag(name.toLowerCase(), isImplied)
      },
      { recognizeSelfClosing: true }
    );
  }

  run(): Token[] {
    this.parser.end(this.html);
    this.flushText();
    assignRootSourceSpans(this.roots, this.starts, this.html.length);
    return this.roots;
  }

  private openTag(tag: string, attributes: Record<string, string>): void {
    this.flushText(this.roots.length > 0);
    const start = this.parser.startIndex;
    const head = `<${tag}${serializeAttributes(attributes)}`;
    if (isVoidElement(tag) || isSelfClosedTagSource(this.html.slice(start, this.parser.endIndex + 1))) {
      this.emit({ type: 'html', raw: `${head}/>`, tag, attributes, tokens: [] }, start);
      this.open.push({ tag });
      return;
    }
    const token: Token = { type: 'html', raw: `${head}>`, tag, attributes };
    const opening = { token, index: this.roots.length, start };
    this.open.push(this.open.length < MAX_NESTING ? { tag, opening } : { tag });
    this.emit(token, start);
  }

  private addText(text: string): void {
    if (!this.text) this.textStart = this.parser.startIndex;
    this.text += text;
  }

  private closeTag(tag: string, isImplied: boolean): void {
    this.flushText(this.open.length > 0);
    if (this.open.at(-1)?.tag !== tag) return;
    const { opening } = this.open.pop()!;
    if (!opening || isImplied) return;
    opening.token.sourceLength = this.parser.endIndex - opening.start + 1;
    opening.token.tokens = this.roots.splice(opening.index + 1);
    this.starts.length = this.roots.length;
  }

  /** A blank between two words or elements is kept; one that holds a line break only lays out the source. */
  private flushText(mayBeBlank = false): void {
    const { text } = this;
    this.text = '';
    if (!text || (text.trim() === '' && (!mayBeBlank || /[\n\r]/.test(text)))) return;
    this.emit(plainText(text), this.textStart);
  }

  private emit(token: Token, start: number): void {
    this.roots.push(token);
    this.starts.push(start);
  }
}
