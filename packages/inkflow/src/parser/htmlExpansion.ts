import { Parser } from 'htmlparser2';
import {
  concatMapped,
  EMPTY,
  exactRecord,
  replacementMapped,
  sliceMapped,
  type MappedString,
  type ProvenanceCollector
} from '../provenance';
import { isVoidElement, type Token } from '../tokens';
import { assignRootSourceSpans } from './htmlSpans';
import { isSelfClosedTagSource, serializeAttributes } from './htmlTags';
import { MAX_NESTING, textToken } from './nesting';

interface OpenElement {
  tag: string;
  /** Absent for an element that takes no children; the tokenizer reports its end all the same. */
  opening?: { token: Token; index: number; start: number };
}

/** What the tokenizer reports no event for. Of a closing tag the name is captured. */
const PASSED_OVER_RE = /<!--[^]*?(?:-->|$)|<[!?][^>]*|<\/([a-z][a-z0-9-]*)[^>]*>?/gi;

/** Turns a text that holds several tags into nested elements. */
export function expandHtmlBlockNested(
  html: string,
  provenance?: ProvenanceCollector,
  written?: MappedString
): Token[] {
  return new HtmlExpansion(html, provenance, written).run();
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
  /** Where the text comes from, piece by piece. */
  private textSources: MappedString[] = [];
  /** The end of the last event. */
  private position = 0;
  private readonly parser: Parser;

  constructor(
    private readonly html: string,
    private readonly provenance?: ProvenanceCollector,
    private readonly written?: MappedString
  ) {
    this.parser = new Parser(
      {
        onopentag: (name, attributes, isImplied) => this.openTag(name.toLowerCase(), attributes, isImplied),
        ontext: (text) => this.addText(text),
        onclosetag: (name, isImplied) => this.closeTag(name.toLowerCase(), isImplied)
      },
      { recognizeSelfClosing: true }
    );
  }

  run(): Token[] {
    this.parser.end(this.html);
    this.keepClosingTags(this.html.length);
    this.flushText();
    assignRootSourceSpans(this.roots, this.starts, this.html.length);
    return this.roots;
  }

  private openTag(tag: string, attributes: Record<string, string>, isImplied: boolean): void {
    const start = this.parser.startIndex;
    // To the tokenizer a lone `</p>` is an empty paragraph.
    const isLoneClosingTag = isImplied && tag === 'p';
    this.keepClosingTags(isLoneClosingTag ? this.parser.endIndex + 1 : start);
    this.position = this.parser.endIndex + 1;
    if (isLoneClosingTag) {
      this.open.push({ tag });
      return;
    }
    this.flushText(this.roots.length > 0);
    const written = this.html.slice(start, this.parser.endIndex + 1);
    const head = written.slice(0, 1 + tag.length) + serializeAttributes(attributes);
    if (isVoidElement(tag) || isSelfClosedTagSource(written)) {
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
    this.keepClosingTags(this.parser.startIndex);
    this.position = this.parser.endIndex + 1;
    if (!this.text) this.textStart = this.parser.startIndex;
    this.text += text;
    if (this.written) this.textSources.push(this.sourceOf(this.written, text));
  }

  /** Of some decoded references the tokenizer reports an end before their start; they belong to the piece before. */
  private sourceOf(written: MappedString, text: string): MappedString {
    const { startIndex, endIndex } = this.parser;
    const source =
      endIndex < startIndex
        ? (this.textSources.at(-1) ?? EMPTY)
        : sliceMapped(written, startIndex, endIndex + 1);
    return source.value === text ? source : replacementMapped(text, source);
  }

  /**
   * The tokenizer passes over a closing tag whose element began in an earlier block. It is kept as it stands, so
   * that the two are paired later.
   */
  private keepClosingTags(end: number): void {
    if (this.open.length > 0 || end <= this.position) return;
    for (const { 0: raw, 1: tag, index } of this.html.slice(this.position, end).matchAll(PASSED_OVER_RE)) {
      if (!tag) continue;
      this.flushText(true);
      this.emit({ type: 'html', raw }, this.position + index);
    }
  }

  private closeTag(tag: string, isImplied: boolean): void {
    this.flushText(this.open.length > 0);
    if (this.open.at(-1)?.tag !== tag) return;
    const { opening } = this.open.pop()!;
    if (!isImplied) this.position = this.parser.endIndex + 1;
    if (!opening || isImplied) return;
    opening.token.sourceLength = this.parser.endIndex - opening.start + 1;
    opening.token.tokens = this.roots.splice(opening.index + 1);
    this.starts.length = this.roots.length;
  }

  /** A blank between two words or elements is kept; one that holds a line break only lays out the source. */
  private flushText(mayBeBlank = false): void {
    const { text, textSources } = this;
    this.text = '';
    this.textSources = [];
    if (!text || (text.trim() === '' && (!mayBeBlank || /[\n\r]/.test(text)))) return;
    const token = textToken(text);
    if (this.written) this.provenance?.set(token, exactRecord(concatMapped(...textSources)));
    this.emit(token, this.textStart);
  }

  private emit(token: Token, start: number): void {
    this.roots.push(token);
    this.starts.push(start);
  }
}
