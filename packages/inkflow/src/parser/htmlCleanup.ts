import { exactRecord, sliceMapped, type ProvenanceCollector } from '../provenance';
import { isVoidElement, type ListItem, type TableCell, type Token } from '../tokens';
import { expandHtmlBlockNested } from './htmlExpansion';
import { getSourceSpan, isFromUnterminatedHtmlBlock, markUnterminated } from './htmlSpans';
import {
  extractAttributes,
  findTagName,
  isHtmlOpenTag,
  isSelfClosedTagSource,
  isUnterminatedHtmlBlock
} from './htmlTags';
import { MAX_NESTING, textToken } from './nesting';
import { BEFORE_DEFINITIONS } from './textTokenizer';

const LONE_TAG_RE = /^(\s*(?:<!--[^]*?-->|<\/?[a-z][^>]*>))([^]*)$/i;

/**
 * Turns the flat html of freshly lexed tokens into elements with children, and numbers the items of lists.
 * The tokens are changed in place; afterwards nobody changes them again.
 */
export function shrinkHtmlTokens(
  tokens: readonly Token[],
  provenance?: ProvenanceCollector,
  depth = 0
): Token[] {
  if (depth > MAX_NESTING) return [textToken(tokens.map(({ raw }) => raw).join(''))];
  const cleaned: Token[] = [];
  let hasHtml = false;
  for (const token of tokens) {
    if (token.type === 'html') {
      hasHtml = true;
      for (const element of expandHtmlToken(token, provenance)) cleaned.push(element);
    } else {
      if (token.type === BEFORE_DEFINITIONS) token.type = 'paragraph';
      cleanChildren(token, depth + 1, provenance);
      cleaned.push(token);
    }
  }
  return hasHtml ? pairFlatHtmlTokens(cleaned, provenance) : cleaned;
}

function cleanChildren(token: Token, depth: number, provenance?: ProvenanceCollector): void {
  if (!token.tokens && token.type !== 'list' && token.type !== 'table') return;
  provenance?.invalidate(token);
  const cleanCell = (cell: TableCell) => cleanTableCell(cell, provenance);
  if (token.tokens) {
    token.tokens = shrinkHtmlTokens(token.tokens, provenance, depth);
  } else if (token.type === 'list') {
    token.items = token.items?.map((item, index) => cleanListItem(item, index, depth, provenance));
  } else {
    if (token.header) token.header = token.header.map(cleanCell);
    if (token.rows) token.rows = token.rows.map((row) => row.map(cleanCell));
  }
}

function cleanListItem(
  item: ListItem,
  index: number,
  depth: number,
  provenance?: ProvenanceCollector
): ListItem {
  const tokens = shrinkHtmlTokens(item.tokens ?? [], provenance, depth);
  if (item.listItemIndex === index && tokensShallowEqual(item.tokens, tokens)) return item;
  const cleaned = { ...item, listItemIndex: index, tokens };
  provenance?.transfer(item, cleaned);
  return cleaned;
}

function cleanTableCell(cell: TableCell, provenance?: ProvenanceCollector): TableCell {
  const tokens = shrinkHtmlTokens(cell.tokens ?? [], provenance);
  if (tokensShallowEqual(cell.tokens, tokens)) return cell;
  const cleaned = { ...cell, tokens };
  provenance?.transfer(cell, cleaned);
  return cleaned;
}

function tokensShallowEqual(left: readonly Token[] | undefined, right: readonly Token[]): boolean {
  return left?.length === right.length && left.every((token, index) => token === right[index]);
}

function expandHtmlToken(token: Token, provenance?: ProvenanceCollector): Token[] {
  const expansion = hasMultipleTags(token.raw)
    ? expandHtmlBlockNested(token.raw, provenance, provenance?.get(token)?.raw)
    : splitLoneTag(token, provenance).map(formatSelfClosingHtmlToken);
  if (token.block && isUnterminatedHtmlBlock(token.raw)) markUnterminated(expansion);
  // One tag in a line looks like several where a value holds "><". What follows depends on the lexer's flags.
  if (!token.block) for (const element of expansion) copyInlineFlags(token, element);
  return expansion;
}

function copyInlineFlags({ inLink, inRawBlock }: Token, element: Token): void {
  if (element.type === 'html') Object.assign(element, { inLink, inRawBlock });
}

/** A block of html runs to the next blank line: what stands beside its only tag is text, and must not go with it. */
function splitLoneTag(token: Token, provenance?: ProvenanceCollector): Token[] {
  const match = token.block ? LONE_TAG_RE.exec(token.raw) : null;
  if (!match || match[2].trim() === '') return [token];
  const [, tag, raw] = match;
  const text = textToken(raw);
  const written = provenance?.get(token)?.raw;
  if (written) provenance!.set(text, exactRecord(sliceMapped(written, tag.length)));
  return [{ ...token, raw: tag, text: tag }, text];
}

/** May say yes to a single tag, which the tokenizer then takes just as well. */
function hasMultipleTags(text: string): boolean {
  const end = text.indexOf('>');
  return end !== -1 && text.includes('<', end);
}

/** Completes a lone tag that takes no children; leaves every other token as it is. */
function formatSelfClosingHtmlToken(token: Token): Token {
  const { raw } = token;
  const tag = findTagName(raw);
  if (!tag || raw.startsWith('</') || !(isSelfClosedTagSource(raw) || isVoidElement(tag))) return token;
  const isOpenEnded = raw.endsWith('>') && !raw.endsWith('/>');
  const closedRaw = isOpenEnded ? `${raw.slice(0, -1).trimEnd()}/>` : raw;
  const formatted: Token = { ...token, raw: closedRaw, tag, attributes: extractAttributes(raw), tokens: [] };
  if (closedRaw.length !== raw.length) formatted.sourceLength = raw.length;
  return formatted;
}

/** Puts what stands between an opening tag and its closing tag into one element. */
function pairFlatHtmlTokens(tokens: readonly Token[], provenance?: ProvenanceCollector): Token[] {
  const result: Token[] = [];
  const open: { tag: string; index: number }[] = [];
  for (const token of tokens) {
    const found = findFlatTag(token);
    if (!found) {
      result.push(token);
    } else if (found.isOpening) {
      if (open.length < MAX_NESTING) open.push({ tag: found.tag, index: result.length });
      result.push(token);
    } else {
      const opening = open.pop();
      if (opening?.tag === found.tag) {
        const parts = result.splice(opening.index);
        const element = pairElement(parts, token, found.tag);
        provenance?.transfer(parts[0], element);
        result.push(element);
      } else {
        result.push(token);
      }
    }
  }
  return result;
}

function findFlatTag(token: Token): ReturnType<typeof isHtmlOpenTag> {
  if (token.type !== 'html' || token.tokens || isSelfClosedTagSource(token.raw)) return undefined;
  return isHtmlOpenTag(token.raw);
}

function pairElement([opening, ...children]: Token[], closing: Token, tag: string): Token {
  const spans = [opening, ...children, closing].map(getSourceSpan);
  const element: Token = {
    type: 'html',
    raw: opening.raw,
    tag,
    tokens: children,
    attributes: opening.attributes ?? extractAttributes(opening.raw),
    sourceLength: spans.reduce((sum, span) => sum + span, 0)
  };
  if (isFromUnterminatedHtmlBlock(closing)) markUnterminated([element]);
  return element;
}
