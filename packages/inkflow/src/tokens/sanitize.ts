export interface SanitizeContext {
  /** The type of the token that carries the value: "link", "image" or "html". */
  type: string;
  /** The element the value lands on; empty for an html token without a tag. */
  tag: string;
}

/** Gives the address to use, or the empty string to drop it. */
export type SanitizeUrl = (url: string, context: SanitizeContext) => string;

/** Gives the attributes to render, as a new record. */
export type SanitizeAttributes = (
  attributes: Record<string, string>,
  context: SanitizeContext,
  sanitizeUrl: SanitizeUrl
) => Record<string, string>;

const SAFE_PROTOCOLS = new Set(['http:', 'https:', 'mailto:', 'tel:']);
const URL_ATTRIBUTES = new Set(['href', 'src', 'action', 'formaction', 'cite', 'data', 'poster']);

const LEADING_WS_RE = /^\s+/;
const RELATIVE_RE = /^[#/?.]/;
const SAFE_PREFIX_RE = /^https?:/i;
const BASE_URL = 'http://127.0.0.1';

/** Keeps relative references and http, https, mailto and tel addresses; drops every other. */
export function defaultSanitizeUrl(url: string | null | undefined, _context?: SanitizeContext): string {
  if (!url) return '';
  const trimmed = url.replace(LEADING_WS_RE, '');
  if (RELATIVE_RE.test(trimmed) || !trimmed.includes(':') || SAFE_PREFIX_RE.test(trimmed)) return trimmed;
  // The browser ignores tabs and line breaks inside a scheme, so only its own parser can tell what it is.
  const isSafe = URL.canParse(trimmed, BASE_URL) && SAFE_PROTOCOLS.has(new URL(trimmed, BASE_URL).protocol);
  return isSafe ? trimmed : '';
}

/** Drops event handlers and inline documents, and passes every address through `sanitizeUrl`. */
export function defaultSanitizeAttributes(
  attributes: Record<string, string>,
  context: SanitizeContext,
  sanitizeUrl: SanitizeUrl
): Record<string, string> {
  const kept: Record<string, string> = {};
  for (const [name, value] of Object.entries(attributes)) {
    const lowerName = name.toLowerCase();
    if (lowerName.startsWith('on') || lowerName === 'srcdoc') continue;
    if (!URL_ATTRIBUTES.has(lowerName)) {
      kept[name] = value;
      continue;
    }
    const url = sanitizeUrl(value, context);
    if (url) kept[name] = url;
  }
  return kept;
}
