import type { Token } from '../tokens';

export interface LinkDefinition {
  href: string;
  title?: string;
}

/** Reference definitions by their normalised label, in the shape of the lexer's own map. */
export type LinkMap = Record<string, LinkDefinition>;

/** Blocks that can't hold a definition. */
const DEFINITION_FREE_TYPES = new Set(['paragraph', 'heading', 'text', 'table', 'code', 'space', 'hr']);

/** Every definition contains it; a text without it neither adds nor changes nor removes one. */
export const DEFINITION_SIGIL = ']:';

const FOOTNOTE_ADDRESS_RE = /^(?:[a-z][a-z+.-]*:|[#/])/i;
/** A word, a figure or a sign: "OK", "12.5%", "✅". */
const READABLE_RE = /^(?:[\p{L}\p{N}_-]+|[^\p{L}/#?]+)$/u;

/** Whether a definition names an address. "[Status]: OK" has the form of one, and so has "[^1]: Preliminary". */
export function leadsSomewhere(label: string, destination: string): boolean {
  // An address that has only begun to arrive.
  if ('https'.startsWith(destination)) return true;
  return label.startsWith('^') ? FOOTNOTE_ADDRESS_RE.test(destination) : !READABLE_RE.test(destination);
}

export function createLinkMap(): LinkMap {
  // Without a prototype "constructor" is a label like any other.
  return Object.create(null) as LinkMap;
}

export const NO_LINKS: LinkMap = Object.freeze(createLinkMap());

export function hasAnyLabel(links: LinkMap): boolean {
  for (const label in links) if (label) return true;
  return false;
}

/** `links` less every label that `removed` holds. */
export function withoutLabels(links: LinkMap, removed: LinkMap): LinkMap {
  const rest = createLinkMap();
  for (const label in links) if (!(label in removed)) rest[label] = links[label];
  return rest;
}

/** Adds the definitions under the tokens to `links`; the first of a label wins, as in the lexer. */
export function collectDefinitions(tokens: readonly Token[], links: LinkMap): LinkMap {
  for (const token of tokens) {
    if (token.type === 'def') {
      const label = token.tag!;
      if (!(label in links)) links[label] = { href: token.href!, title: token.title ?? undefined };
    } else if (!DEFINITION_FREE_TYPES.has(token.type)) {
      if (token.items) collectDefinitions(token.items, links);
      if (token.tokens) collectDefinitions(token.tokens, links);
    }
  }
  return links;
}

/** The labels that were added, removed or changed, less those that `shadowing` defines before them. */
export function getChangedLabels(before: LinkMap, after: LinkMap, shadowing: LinkMap): string[] {
  const labels = [...Object.keys(before), ...Object.keys(after).filter((label) => !(label in before))];
  return labels.filter((label) => {
    if (label in shadowing) return false;
    const [old, new_] = [before[label], after[label]];
    return !old || !new_ || old.href !== new_.href || old.title !== new_.title;
  });
}

/** Brings a text into the form in which the lexer files labels. */
export function normalizeReferenceText(text: string): string {
  return text.toLowerCase().toUpperCase().toLowerCase().replace(/\s+/g, ' ');
}

/** Tells whether a normalised text refers to a label, which inside a quote may run on behind the next `>`. */
export function createLabelUseMatcher(label: string): (text: string) => boolean {
  const literal = label.replace(/[.*+?^${}()|[\]\\]/g, '\\$&').replaceAll(' ', '[ >]+');
  const use = new RegExp(`\\[[ >]*${literal}[ >]*\\]`);
  return (text) => use.test(text);
}
