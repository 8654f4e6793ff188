import { decodeHTMLStrict } from 'entities';
import type { Tokens, TokenizerThis } from 'marked';
import type { ListItem, Token } from '../tokens';
import {
  assertMappedValue,
  concatMapped,
  EMPTY,
  removeMapped,
  replaceMapped,
  replacementMapped,
  sliceMapped,
  trimMapped,
  type MappedString
} from './mappedString';

/** The lexer's own patterns, in its three sets. */
export type Rules = TokenizerThis['lexer']['tokenizer']['rules'];

/** One rule's result, as the lexer returned it. */
export interface RuleResult {
  rule: string;
  token: Token;
  /** What the token said then; the lexer may have joined more to it since. */
  text?: string;
}

/** Derives the visible text of a token from its raw text, as the lexer's rule does. */
export type TextAdapter = (result: RuleResult, raw: MappedString) => MappedString;

const matchLength = (pattern: RegExp, text: string, group: number): number =>
  pattern.exec(text)![group]?.length ?? 0;

/** Where a group of a pattern lies, which the lexer itself never asks. */
function sliceGroup(view: MappedString, pattern: RegExp, group: number): MappedString {
  const { indices } = new RegExp(pattern.source, `${pattern.flags}d`).exec(view.value)!;
  return indices![group] ? sliceMapped(view, ...indices![group]) : EMPTY;
}

const CHARACTER_REFERENCE_RE = /&(?:#(\d{1,7})|#x([\da-f]{1,6})|[a-z][a-z\d]{1,31});/gi;

/** The character that a match of a reference names, as the HTML standard has it; an unknown name stays. */
function referencedCharacter([reference, decimal, hexadecimal]: readonly string[]): string {
  if (!decimal && !hexadecimal) return decodeHTMLStrict(reference);
  const code = decimal ? Number.parseInt(decimal, 10) : Number.parseInt(hexadecimal, 16);
  const isCharacter = code > 0 && code <= 0x10ffff && !(code >= 0xd800 && code <= 0xdfff);
  return isCharacter ? String.fromCodePoint(code) : '\uFFFD';
}

/** The text with "&" in place of "&amp;", and so on. The lexer leaves this to whoever reads its html. */
export const spellOut = (text: string): string =>
  text.replace(CHARACTER_REFERENCE_RE, (...match) => referencedCharacter(match));

const spellOutMapped = (view: MappedString): MappedString =>
  replaceMapped(view, CHARACTER_REFERENCE_RE, (match, reference) =>
    replacementMapped(referencedCharacter(match), reference)
  );

const unescapeLabel = (view: MappedString, { other }: Rules): MappedString =>
  replaceMapped(view, other.outputLinkReplace, (_match, escaped) => sliceMapped(escaped, 1));

const LINE_INDENT_RE = /(?<=^|\n)[^\S\n]+/g;

const runLength = (text: string, pattern: RegExp): number => pattern.exec(text)?.[0].length ?? 0;

/** One adapter for each built-in rule whose tokens have a text, lists, tables and quotes aside. */
export function createTextAdapters(rules: Rules, pedantic: boolean): ReadonlyMap<string, TextAdapter> {
  const { block, inline, other } = rules;

  const label = (pattern: RegExp, raw: MappedString): MappedString => {
    const start = raw.value.startsWith('!') ? 2 : 1;
    return unescapeLabel(sliceMapped(raw, start, start + matchLength(pattern, raw.value, 1)), rules);
  };
  const whole: TextAdapter = (_result, raw) => raw;
  const beginning: TextAdapter = ({ token, text = '' }, raw) =>
    token.type === 'text' && token.escaped === false ? spellOutMapped(raw) : sliceMapped(raw, 0, text.length);
  const emphasis: TextAdapter = ({ token }, raw) => {
    const width = token.type === 'strong' ? 2 : token.type === 'em' ? 1 : runLength(raw.value, /^~+/);
    return sliceMapped(raw, width, raw.value.length - width);
  };

  const adapters: Record<string, TextAdapter> = {
    paragraph: beginning,
    text: beginning,
    inlineText: beginning,
    reflink(result, raw) {
      if (result.token.type === 'text') return beginning(result, raw);
      return label(inline.reflink.test(raw.value) ? inline.reflink : inline.nolink, raw);
    },
    emStrong: emphasis,
    del: emphasis,
    link: (_result, raw) => label(inline.link, raw),
    html: whole,
    tag: whole,
    escape: (_result, raw) => sliceMapped(raw, 1),
    autolink: (_result, raw) => spellOutMapped(sliceMapped(raw, 1, raw.value.length - 1)),
    url: (_result, raw) => spellOutMapped(raw),
    heading(_result, raw) {
      const text = trimMapped(sliceGroup(raw, block.heading, 2));
      if (!other.endingHash.test(text.value)) return text;
      const end = text.value.length - runLength(text.value, /#+$/);
      const isClosing = pedantic || end === 0 || other.endingSpaceTabChar.test(text.value.slice(0, end));
      return isClosing ? trimMapped(sliceMapped(text, 0, end)) : text;
    },
    lheading: (_result, raw) => trimMapped(sliceMapped(raw, 0, matchLength(block.lheading, raw.value, 1))),
    codespan(_result, raw) {
      const width = runLength(raw.value, /^`+/);
      const inner = sliceMapped(raw, width, raw.value.length - width);
      const text = replaceMapped(inner, other.newLineCharGlobal, (_match, feed) =>
        replacementMapped(' ', feed)
      );
      const isPadded = /^ .* $/s.test(text.value) && other.nonSpaceChar.test(text.value);
      return isPadded ? sliceMapped(text, 1, text.value.length - 1) : text;
    },
    code: (_result, raw) => removeMapped(raw, other.codeRemoveIndent),
    fences({ text = '' }, raw) {
      const indent = other.indentCodeCompensation.exec(raw.value)?.[1].length ?? 0;
      const body = sliceGroup(raw, block.fences, 3);
      const code = replaceMapped(body, LINE_INDENT_RE, (_match, blanks) => sliceMapped(blanks, indent));
      // A closing fence that has only begun is no line of the code.
      return sliceMapped(code, 0, text.length);
    }
  };
  return new Map(Object.entries(adapters));
}

/** The view as a block pass of the lexer sees it. */
export function normalizeBlock(view: MappedString, pedantic: boolean): MappedString {
  if (!pedantic) return view;
  const spaced = replaceMapped(view, /\t/g, (_match, tab) => replacementMapped('    ', tab));
  return removeMapped(spaced, /^ +$/gm);
}

/** Every tab as blanks up to the next multiple of four columns. */
export function expandTabs(view: MappedString, indent = 0): MappedString {
  if (!view.value.includes('\t')) return view;
  const parts: MappedString[] = [];
  let column = indent;
  let position = 0;
  for (const character of view.value) {
    const part = sliceMapped(view, position, (position += character.length));
    const blanks = character === '\t' ? 4 - (column % 4) : 0;
    parts.push(blanks ? replacementMapped(' '.repeat(blanks), part) : part);
    column += blanks || 1;
  }
  return concatMapped(...parts);
}

export function linesMapped(view: MappedString): MappedString[] {
  const lines: MappedString[] = [];
  let start = 0;
  for (;;) {
    const end = view.value.indexOf('\n', start);
    lines.push(sliceMapped(view, start, end === -1 ? undefined : end));
    if (end === -1) return lines;
    start = end + 1;
  }
}

/** The one unit at a position: the line feed by which the lexer joined two texts. */
export const newline = (view: MappedString, position: number): MappedString =>
  sliceMapped(view, position, position + 1);

/** The contents of each item of a list, without its bullet and its indentation. */
export function listViews(
  raw: MappedString,
  list: Pick<Tokens.List, 'ordered'> & { items: readonly Pick<ListItem, 'raw'>[] },
  rules: Rules,
  pedantic: boolean
): MappedString[] {
  const itemPattern = rules.other.listItemRegex(bulletPattern(raw.value, list.ordered, pedantic));
  let cursor = 0;
  const contents = list.items.map((item) => {
    const view = sliceMapped(raw, cursor, (cursor += item.raw.length));
    return itemContents(assertMappedValue(view, item.raw, 'list item raw'), itemPattern, rules, pedantic);
  });
  if (contents.length > 0) contents.push(trimMapped(contents.pop()!, true));
  return contents;
}

function bulletPattern(raw: string, isOrdered: boolean, pedantic: boolean): string {
  if (isOrdered) return `\\d{1,9}\\${/^\s*\d+([.)])/.exec(raw)![1]}`;
  return pedantic ? '[*+-]' : `\\${raw.trimStart()[0]}`;
}

function itemContents(
  raw: MappedString,
  itemPattern: RegExp,
  { other }: Rules,
  pedantic: boolean
): MappedString {
  const [, bullet, rest] = itemPattern.exec(raw.value)!;
  const firstLine = rest.split('\n', 1)[0];
  const written = sliceMapped(raw, bullet.length, bullet.length + firstLine.length);
  const line = pedantic
    ? expandTabs(written, bullet.length)
    : replaceMapped(written, other.leadingSpaceTab, (_match, blanks) => expandTabs(blanks, bullet.length));

  let indent: number;
  let first = EMPTY;
  if (pedantic) {
    indent = 2;
    first = sliceMapped(line, line.value.length - line.value.trimStart().length);
  } else if (line.value.trim() === '') {
    indent = bullet.length + 1;
  } else {
    const blanks = line.value.search(other.nonSpaceChar);
    const taken = blanks > 4 ? 1 : blanks;
    first = sliceMapped(line, taken);
    indent = taken + bullet.length;
  }

  const lines = linesMapped(raw);
  if (raw.value.endsWith('\n')) lines.pop();
  // An item that begins with two blank lines has ended.
  if (line.value.trim() === '' && other.blankLine.test(lines[1]?.value ?? '')) return EMPTY;
  const parts = [first];
  let offset = lines[0].value.length;
  for (const written of lines.slice(1)) {
    const line = pedantic
      ? replaceMapped(written, other.listReplaceNesting, (_match, blanks) => replacementMapped('  ', blanks))
      : written;
    const expanded = pedantic
      ? line
      : replaceMapped(line, other.leadingSpaceTab, (_match, blanks) => expandTabs(blanks));
    const isDedented = expanded.value.search(other.nonSpaceChar) >= indent || line.value.trim() === '';
    parts.push(newline(raw, offset), isDedented ? sliceMapped(expanded, indent) : line);
    offset += written.value.length + 1;
  }
  return concatMapped(...parts);
}

const CELL_END_RE = /(?<!\\)(?:\\\\)*\|/g;
const CODE_OR_FORMULA_RE = /(?<!`)(`+)(?!`).*?(?<!`)\1(?!`)|\\\((?:(?!\\\().)*?\\\)|\$(?=\S)[^$]*(?<=\S)\$/g;

const pipesOf = (text: string, offset = 0): number[] =>
  Array.from(text.matchAll(CELL_END_RE), ({ index, 0: end }) => offset + index + end.length - 1);

/**
 * Where pipes stand that belong to code or to a formula, as in "`a || b`" and "$P(A|B)$", though no backslash says so.
 * That counts only in a row of more cells than the head has, of which the last ones would be lost.
 */
export function pipesWithin(row: string, count: number): Set<number> {
  const cells = row
    .trim()
    .replace(/^\|/, '')
    .replace(/(?<!\\)\|$/, '');
  const within = pipesOf(cells).length < count ? [] : row.matchAll(CODE_OR_FORMULA_RE);
  return new Set(Array.from(within, ({ index, 0: text }) => pipesOf(text, index)).flat());
}

/** The cells of a row: cut at every pipe that is one's end, as many as the head has. */
export function tableCells(row: MappedString, count?: number): MappedString[] {
  const within = pipesWithin(row.value, count ?? Infinity);
  const cells: MappedString[] = [];
  let start = 0;
  for (const { index, 0: pipe } of row.value.matchAll(CELL_END_RE)) {
    const end = index + pipe.length;
    if (within.has(end - 1)) continue;
    cells.push(sliceMapped(row, start, end - 1));
    start = end;
  }
  cells.push(sliceMapped(row, start));
  if (cells[0].value.trim() === '') cells.shift();
  if (cells.length > 0 && cells.at(-1)!.value.trim() === '') cells.pop();
  if (count !== undefined) {
    cells.splice(count);
    while (cells.length < count) cells.push(EMPTY);
  }
  return cells.map((cell) =>
    replaceMapped(trimMapped(cell), /\\\|/g, (_match, escaped) => sliceMapped(escaped, 1))
  );
}
