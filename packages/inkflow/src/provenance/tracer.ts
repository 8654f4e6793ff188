import { Tokenizer, type Lexer, type MarkedOptions } from 'marked';
import type { ListItem, TableCell, Token } from '../tokens';
import { childLists } from '../tokens/nodeWalk';
import {
  createTextAdapters,
  linesMapped,
  listViews,
  newline,
  normalizeBlock,
  tableCells,
  type RuleResult,
  type Rules
} from './adapters';
import type { ProvenanceCollector } from './collector';
import {
  assertMappedValue,
  concatMapped,
  EMPTY,
  mappedSource,
  removeMapped,
  replaceMapped,
  replacementMapped,
  sliceMapped,
  sourcesOf,
  type MappedString
} from './mappedString';

/** One pass of the lexer over a text. */
interface TraceFrame {
  source: string;
  /** The text that the pass works on. */
  normalized: string;
  tokens: Token[];
  inline: boolean;
  events: RuleEvent[];
  /** Where in the working text the lexer is trying its rules. */
  cursor: number;
  /** The last token when the pass had ended. */
  last?: Token;
}

/** One rule that found something. */
interface RuleEvent extends RuleResult {
  input: string;
  /** Where the raw text begins in the pass. */
  offset: number;
  raw: string;
  /** The token that holds the result: its own, or an earlier one that it was joined to. */
  target?: Token;
  /** The passes that the rule started, in order. */
  frames: TraceFrame[];
  /** The same, and between them the calls by which a quote goes on with a nested quote or list. */
  steps: (TraceFrame | RuleEvent)[];
  frame: TraceFrame;
}

type Pass = (source: string, tokens?: Token[], clipped?: boolean) => Token[];
type Rule = (this: unknown, source: string, ...rest: unknown[]) => Token | undefined;
type ExtensionTokenizer = (this: unknown, source: string, tokens: Token[]) => Token | undefined;

interface TracedLexer {
  options: MarkedOptions;
  tokens: Token[];
  inlineQueue: { src: string; tokens: Token[] }[];
  blockTokens: Pass;
  inlineTokens: Pass;
}

const EXTENSION = '\0extension';
const RULES = Object.getOwnPropertyNames(Tokenizer.prototype).filter((name) => name !== 'constructor');

const isJoinable = (token: Token | undefined): boolean =>
  token?.type === 'text' || token?.type === 'paragraph';
const isLineFeed = ({ rule, raw }: RuleEvent): boolean => rule === 'space' && raw.length === 1;

/** Says of every token below that nobody knows where it comes from. */
export function markUnknown(collector: ProvenanceCollector, tokens: readonly object[]): void {
  for (const token of tokens) {
    collector.set(token, { exact: false, sourceSpans: [] });
    for (const list of childLists(token)) markUnknown(collector, list);
  }
}

/**
 * Watches a lexer and gives what is to be called after it has lexed: that tells the collector where each token comes
 * from. While lexing only the accepted rules are noted; afterwards each one's text is derived from the source again
 * and compared with the lexer's own. Where the two differ nothing is known of the whole text: it is shown all the
 * same, only without effects.
 */
export function traceLexer(
  lexer: Lexer,
  source: string,
  inline: boolean,
  collector: ProvenanceCollector,
  base: number
): () => void {
  const traced = lexer as unknown as TracedLexer;
  const trace = new LexerTrace(traced, collector);
  return () => {
    try {
      trace.resolveAll(source, inline, base);
    } catch {
      markUnknown(collector, traced.tokens);
    }
  };
}

class LexerTrace {
  /** The passes at work, innermost last. */
  private readonly stack: TraceFrame[] = [];
  /** The rules at work, innermost last. */
  private readonly calls: RuleEvent[] = [];
  /** The passes that no rule started: the first over the whole text, then those that wait for its inline texts. */
  private readonly roots: TraceFrame[] = [];
  private readonly owners = new Map<Token[], Token>();
  /** The texts of tasks with their markers. */
  private readonly marked = new Map<Token, MappedString>();
  /** What extensions made. */
  private readonly opaque = new Set<object>();
  /** Above zero nothing is noted. */
  private suspended = 0;
  private readonly pedantic: boolean;
  private readonly rules: Rules;
  private readonly adapters: ReturnType<typeof createTextAdapters>;

  constructor(
    private readonly lexer: TracedLexer,
    private readonly collector: ProvenanceCollector
  ) {
    const tokenizer = lexer.options.tokenizer as Tokenizer;
    this.pedantic = lexer.options.pedantic === true;
    this.rules = tokenizer.rules;
    this.adapters = createTextAdapters(this.rules, this.pedantic);
    this.watchExtensions();
    this.watchPass('blockTokens', false);
    this.watchPass('inlineTokens', true);
    for (const rule of RULES) this.watchRule(tokenizer as unknown as Record<string, Rule>, rule);
  }

  private watchExtensions(): void {
    const { extensions } = this.lexer.options;
    if (!extensions) return;
    const watched = { ...extensions };
    for (const level of ['block', 'inline'] as const) {
      const tokenizers = extensions[level] as ExtensionTokenizer[] | undefined;
      if (tokenizers) watched[level] = tokenizers.map((own) => this.watchExtension(own)) as never;
    }
    this.lexer.options = { ...this.lexer.options, extensions: watched };
  }

  private watchExtension(own: ExtensionTokenizer): ExtensionTokenizer {
    const { lexer, opaque } = this;
    const watched = (source: string, run: () => Token | undefined): Token | undefined => {
      const frame = this.suspended === 0 ? this.stack.at(-1) : undefined;
      if (frame) this.settleLast(frame);
      const queued = lexer.inlineQueue.length;
      const token = this.suspend(run);
      for (const entry of lexer.inlineQueue.slice(queued)) opaque.add(entry.tokens);
      if (!token) return token;
      opaque.add(token);
      const offset = (frame?.normalized.length ?? 0) - source.length;
      const { raw } = token;
      const event = {
        rule: EXTENSION,
        input: source,
        offset,
        token,
        raw,
        target: token,
        frames: [],
        steps: []
      };
      frame?.events.push({ ...event, frame });
      return token;
    };
    return function (source, tokens) {
      return watched(source, () => own.call(this, source, tokens));
    };
  }

  private watchPass(name: 'blockTokens' | 'inlineTokens', inline: boolean): void {
    const own = this.lexer[name];
    this.lexer[name] = (source, tokens = [], clipped) => {
      const run = () => own.call(this.lexer, source, tokens, clipped);
      if (this.suspended > 0 || this.opaque.has(tokens)) return this.suspend(run);
      const normalized = inline ? source : normalizeBlock(mappedSource(source), this.pedantic).value;
      const frame: TraceFrame = { source, normalized, tokens, inline, events: [], cursor: 0 };
      const call = this.calls.at(-1);
      if (call) {
        call.frames.push(frame);
        call.steps.push(frame);
      } else {
        this.roots.push(frame);
      }
      this.stack.push(frame);
      const output = run();
      this.settleLast(frame);
      frame.last = tokens.at(-1);
      this.stack.pop();
      return output;
    };
  }

  private watchRule(tokenizer: Record<string, Rule>, rule: string): void {
    const own = tokenizer[rule];
    tokenizer[rule] = (source, ...rest) => {
      const run = () => own.call(tokenizer, source, ...rest);
      const frame = this.stack.at(-1);
      if (this.suspended > 0 || !frame) return run();
      // With these the lexer begins anew behind what it found last.
      if (rule === (frame.inline ? 'escape' : 'space')) {
        this.settleLast(frame);
        frame.cursor = frame.normalized.length - source.length;
      }
      const call = this.calls.at(-1);
      const isDirect = call?.frame === frame && (rule === 'blockquote' || rule === 'list');
      const offset = isDirect ? 0 : frame.cursor;
      const event = { rule, input: source, offset, frames: [], steps: [], frame } as Partial<RuleEvent>;
      this.calls.push(event as RuleEvent);
      const token = run();
      this.calls.pop();
      if (!token) return token;
      const found = Object.assign(event, { token, raw: token.raw, text: token.text }) as RuleEvent;
      if (isDirect) {
        found.target = token;
        call.steps.push(found);
      } else {
        frame.events.push(found);
      }
      return token;
    };
  }

  private suspend<T>(work: () => T): T {
    this.suspended++;
    try {
      return work();
    } finally {
      this.suspended--;
    }
  }

  /** Notes what became of the latest result: the lexer has put it into its list, joined it to the last or left it. */
  private settleLast(frame: TraceFrame): void {
    const event = frame.events.at(-1);
    if (!event || event.target) return;
    const last = frame.tokens.at(-1);
    if (last === event.token || isJoinable(last) || isLineFeed(event)) event.target = last;
  }

  resolveAll(source: string, inline: boolean, base: number): void {
    const written = mappedSource(source, base);
    const input = inline
      ? written
      : replaceMapped(written, /\r\n|\r/g, (_match, end) => replacementMapped('\n', end));
    const [document, ...deferred] = this.roots;
    if (document) this.resolve(document, input);
    for (const frame of deferred) this.resolve(frame, this.deferredInput(frame));
  }

  /** The text of the token that waited for its inline tokens. */
  private deferredInput({ tokens, source }: TraceFrame): MappedString {
    const owner = this.owners.get(tokens);
    const text = owner && this.collector.get(owner)?.text;
    if (!text) throw new Error('Provenance deferred inline input has no accepted owner');
    if (text.value === source) return text;
    // The lexer now and then takes the marker of a task from another text than the task's own.
    const marked = this.marked.get(owner);
    if (marked?.value === source) return marked;
    return assertMappedValue(
      removeMapped(text, this.rules.other.listReplaceTask),
      source,
      'deferred inline input'
    );
  }

  private resolve(frame: TraceFrame, view: MappedString, leadingSeparator = EMPTY): void {
    const input = frame.inline ? view : normalizeBlock(view, this.pedantic);
    assertMappedValue(input, frame.normalized, 'frame input');
    this.collector.counters.mappedInputUnits += input.value.length;
    for (const event of frame.events) {
      if (event.rule === 'blockquote') this.resolveQuote(event, sliceMapped(input, event.offset));
      else this.resolveEvent(event, input, leadingSeparator);
    }
  }

  private resolveEvent(event: RuleEvent, view: MappedString, leadingSeparator = EMPTY): void {
    const { rule, token, offset } = event;
    const raw = sliceMapped(view, offset, offset + event.raw.length);
    assertMappedValue(raw, event.raw, `${rule} raw`);
    if (rule === EXTENSION) {
      this.collector.set(token, { exact: false, opaque: true, sourceSpans: sourcesOf(raw), raw });
      return;
    }
    const text = this.textOf(event, raw);
    const items = rule === 'list' ? listViews(raw, token as never, this.rules, this.pedantic) : undefined;
    if (rule === 'table') this.resolveTable(token, raw);
    this.recordEvent(event, view, raw, text, leadingSeparator);
    event.frames.forEach((frame, index) => this.resolve(frame, items?.[index] ?? text ?? raw));
    if (items) this.finalizeList(token, items);
    if (text && (rule === 'autolink' || rule === 'url')) {
      for (const child of token.tokens ?? [])
        this.collector.set(child, { exact: true, sourceSpans: sourcesOf(text), raw: text, text });
    }
  }

  private textOf(event: RuleEvent, raw: MappedString): MappedString | undefined {
    const { rule, text } = event;
    const adapter = this.adapters.get(rule);
    if (adapter) return assertMappedValue(adapter(event, raw), text ?? '', rule);
    if (text !== undefined && rule !== 'list' && rule !== 'table')
      throw new Error(`Missing built-in provenance adapter: ${rule}`);
    // A definition in the middle of a text is a part of it.
    return rule === 'def' && event.target !== event.token ? raw : undefined;
  }

  private recordEvent(
    event: RuleEvent,
    view: MappedString,
    raw: MappedString,
    text: MappedString | undefined,
    leadingSeparator: MappedString
  ): void {
    const { target, token, frame, offset } = event;
    if (!target) return;
    if (this.opaque.has(target)) {
      if (!isLineFeed(event)) throw new Error('A text was joined to what an extension made');
      return;
    }
    const before = target === token ? undefined : this.collector.get(target);
    let wholeRaw = raw;
    let wholeText = text;
    if (before) {
      const separator =
        frame.inline || !text || !before.text
          ? EMPTY
          : offset === 0
            ? leadingSeparator
            : newline(view, offset - 1);
      const rawSeparator = before.raw?.value.endsWith('\n') ? EMPTY : separator;
      // A lone blank at the end of a line is written as a line feed too.
      const joined = isLineFeed(event) && raw.value !== '\n' ? replacementMapped('\n', raw) : raw;
      wholeRaw = concatMapped(before.raw ?? EMPTY, rawSeparator, joined);
      wholeText = text && before.text ? concatMapped(before.text, separator, text) : (before.text ?? text);
    }
    this.record(target, wholeRaw, wholeText);
  }

  private record(token: Token, raw: MappedString, text: MappedString | undefined): void {
    const record = { exact: true, sourceSpans: sourcesOf(raw), raw };
    this.collector.set(token, text ? { ...record, text } : record);
    if (token.tokens) this.owners.set(token.tokens, token);
  }

  /** Records a cell or an item, of which only the text is known. */
  private recordText(token: TableCell | ListItem, text: MappedString, label: string): void {
    assertMappedValue(text, token.text ?? '', label);
    this.collector.set(token, { exact: true, sourceSpans: sourcesOf(text), text });
    if (token.tokens) this.owners.set(token.tokens, token as Token);
  }

  private resolveTable(token: Token, raw: MappedString): void {
    const { header = [], rows = [] } = token;
    const [head, body] = this.tableParts(raw);
    tableCells(head).forEach((cell, index) => this.recordText(header[index], cell, 'header cell'));
    if (rows.length === 0) return;
    const lines = linesMapped(body);
    rows.forEach((row, index) => {
      const cells = tableCells(lines[index], header.length);
      row.forEach((cell, column) => this.recordText(cell, cells[column], 'row cell'));
    });
  }

  private tableParts(raw: MappedString): [head: MappedString, body: MappedString] {
    const { table } = this.rules.block;
    const { indices } = new RegExp(table.source, `${table.flags}d`).exec(raw.value) ?? {};
    if (indices)
      return [sliceMapped(raw, ...indices[1]!), indices[3] ? sliceMapped(raw, ...indices[3]) : EMPTY];
    // Its second line hasn't come yet.
    const end = raw.value.indexOf('\n');
    return [sliceMapped(raw, 0, end === -1 ? undefined : end), EMPTY];
  }

  private finalizeList({ items = [] }: Token, views: readonly MappedString[]): void {
    const { listReplaceTask } = this.rules.other;
    items.forEach((item, index) => {
      let view = views[index];
      if (item.task) {
        view = removeMapped(view, listReplaceTask);
        const first = item.tokens.find(isJoinable);
        const record = first && this.collector.get(first);
        if (first && record?.text) {
          this.marked.set(first, record.text);
          this.collector.set(first, { ...record, text: removeMapped(record.text, listReplaceTask) });
        }
      }
      this.recordText(item, view, 'list item text');
    });
  }

  /** A quote is lexed in groups of lines; one that ends in a nested quote or list goes on with the lines below it. */
  private resolveQuote(event: RuleEvent, view: MappedString): void {
    const { other, block } = this.rules;
    const whole = block.blockquote.exec(view.value)![0].replace(/\n+$/, '');
    let remaining = sliceMapped(view, 0, whole.length);
    let raw = EMPTY;
    let text = EMPTY;
    let join = EMPTY;
    let nested: Token | undefined;
    for (const step of event.steps) {
      if ('events' in step) {
        const lines = linesMapped(remaining);
        const end = groupEnd(lines, other.blockquoteStart);
        const length = lines.slice(0, end).reduce((sum, { value }) => sum + value.length + 1, -1);
        const part = sliceMapped(remaining, 0, length);
        const separator = raw.value === '' ? EMPTY : join;
        const quoted = this.quoteText(part);
        raw = concatMapped(raw, separator, part);
        text = concatMapped(text, text.value === '' ? EMPTY : separator, quoted);
        join = newline(remaining, length);
        remaining = sliceMapped(remaining, length + 1);
        this.resolve(step, quoted, separator);
        nested = step.last;
      } else {
        const before = nested && this.collector.get(nested);
        if (!before?.raw) throw new Error('Direct continuation has no mapped previous nested token');
        const isQuote = step.rule === 'blockquote';
        const rest = isQuote ? removeMapped(remaining, other.blockquoteSetextReplace2) : remaining;
        const input = concatMapped(before.raw, replacementMapped('\n', EMPTY), rest);
        assertMappedValue(input, step.input, 'direct continuation input');
        if (isQuote) this.resolveQuote(step, input);
        else this.resolveEvent(step, input);
        const after = this.collector.get(step.token)!;
        const left = sliceMapped(input, after.raw!.value.length);
        if (isQuote) {
          const unread = left.value.replace(/^\n/, '');
          const lines = linesMapped(remaining);
          const taken = lines.slice(
            0,
            unread ? Math.max(0, lines.length - unread.split('\n').length) : undefined
          );
          const length = taken.reduce((sum, { value }) => sum + value.length + 1, -1);
          if (taken.length > 0) raw = concatMapped(raw, join, sliceMapped(remaining, 0, length));
          text = concatMapped(withoutEnd(text, before.text), after.text ?? EMPTY);
        } else {
          raw = concatMapped(withoutEnd(raw, before.raw), after.raw!);
          text = concatMapped(withoutEnd(text, before.raw), after.raw!);
          remaining = left;
        }
        nested = step.token;
      }
    }
    assertMappedValue(raw, event.raw, 'blockquote raw construction');
    assertMappedValue(text, event.text ?? '', 'blockquote text construction');
    if (event.target) this.record(event.target, raw, text);
  }

  /** The lines of a quote without their marks; an underline in them is kept from making a heading. */
  private quoteText(view: MappedString): MappedString {
    const { blockquoteSetextReplace, blockquoteSetextReplace2 } = this.rules.other;
    const indented = replaceMapped(view, blockquoteSetextReplace, ([, underline], match) =>
      concatMapped(
        sliceMapped(match, 0, 1),
        replacementMapped('    ', EMPTY),
        sliceMapped(match, match.value.length - underline.length)
      )
    );
    return removeMapped(indented, blockquoteSetextReplace2);
  }
}

/** How many lines the lexer takes at once: up to the first without a mark that follows one with it. */
function groupEnd(lines: readonly MappedString[], start: RegExp): number {
  const first = lines.findIndex(({ value }) => start.test(value));
  if (first === -1) return lines.length;
  const end = lines.findIndex(({ value }, index) => index > first && !start.test(value));
  return end === -1 ? lines.length : end;
}

const withoutEnd = (view: MappedString, end: MappedString | undefined): MappedString =>
  sliceMapped(view, 0, Math.max(0, view.value.length - (end?.value.length ?? 0)));
