import { Parser } from 'htmlparser2';

const TAG_NAME_RE = /<\/?([a-z][a-z0-9-]*)/i;
const COMPLETE_TAG_RE = /<\/?([a-z][a-z0-9-]*)[\s>]/i;
const BARE_TAG_HEAD_RE = /^<[a-z][^\s/>]*$/i;
const ATTRIBUTE_RE = /[a-z][a-z0-9_-]*(?:=(?:"([^"]*)(?:"|$)|'([^']*)(?:'|$)))?/gi;
const BARE_ATTRIBUTE_RE = /(?<=^|\s)[a-z][a-z0-9_-]*(?=[\s>]|$)/gi;
const DECLARATION_RE = /^ {0,3}<![a-z]/i;
const RAW_TEXT_ELEMENT_RE = /^ {0,3}<(pre|script|style|textarea)(?=[\s>]|$)/i;

/** The lower-case name of the first tag in a text, finished or not. */
export function findTagName(raw: string): string | undefined {
  return TAG_NAME_RE.exec(raw)?.[1].toLowerCase();
}

/** The first complete opening or closing tag in a text, self-closed ones without attributes aside. */
export function isHtmlOpenTag(raw: string): { tag: string; isOpening: boolean } | undefined {
  const match = COMPLETE_TAG_RE.exec(raw);
  if (!match || !raw.includes('>', match.index)) return undefined;
  return { tag: match[1].toLowerCase(), isOpening: !raw.trimStart().startsWith('</') };
}

/**
 * Whether a tag closes itself. A slash right after an unquoted value belongs to the value: `<a href=/docs/>`
 * opens a link.
 */
export function isSelfClosedTagSource(raw: string): boolean {
  if (!raw.endsWith('/>')) return false;
  const head = raw.slice(0, -2);
  return BARE_TAG_HEAD_RE.test(head) || /[\s"']$/.test(head);
}

/** The quoted and the bare attributes of a tag; values without quotes are left out. */
export function extractAttributes(raw: string): Record<string, string> {
  const attributes: Record<string, string> = {};
  const rest = raw.replace(ATTRIBUTE_RE, (match: string, doubleQuoted?: string, singleQuoted?: string) => {
    const value = doubleQuoted ?? singleQuoted;
    if (value === undefined) return match;
    attributes[match.slice(0, match.indexOf('='))] = decodeAttributeValue(value.trim());
    return ' ';
  });
  for (const [name] of rest.matchAll(BARE_ATTRIBUTE_RE)) {
    if (!Object.hasOwn(attributes, name)) attributes[name] = '';
  }
  return attributes;
}

/** As the tokenizer decodes the values of a block of html, where `&copy=` for one stays as it is. */
function decodeAttributeValue(value: string): string {
  if (!value.includes('&')) return value;
  const quote = value.includes('"') ? "'" : '"';
  let decoded = value;
  new Parser({ onattribute: (_name, text) => (decoded = text) }).end(`<a x=${quote}${value}${quote}>`);
  return decoded;
}

export function serializeAttributes(attributes: Record<string, string>): string {
  return Object.entries(attributes)
    .map(([name, value]) => ` ${name}="${value.replaceAll('"', '&quot;')}"`)
    .join('');
}

/**
 * Whether a text opens a block of html that no blank line ends (a comment, an instruction, a declaration,
 * character data, a raw-text element) and doesn't yet hold its end.
 */
export function isUnterminatedHtmlBlock(raw: string): boolean {
  const start = raw.indexOf('<');
  if (start === -1 || start > 3) return false;
  const lacks = (terminator: string, from: number): boolean => !raw.includes(terminator, start + from);
  if (raw.startsWith('<!--', start)) return lacks('-->', 2);
  if (raw.startsWith('<?', start)) return lacks('?>', 2);
  if (raw.startsWith('<![CDATA[', start)) return lacks(']]>', 9);
  if (DECLARATION_RE.test(raw)) return lacks('>', 2);
  const rawText = RAW_TEXT_ELEMENT_RE.exec(raw);
  return rawText !== null && !raw.toLowerCase().includes(`</${rawText[1].toLowerCase()}>`);
}
