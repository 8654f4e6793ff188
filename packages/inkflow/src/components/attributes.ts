import { createAttachmentKey } from 'svelte/attachments';

export type Attributes = Record<string, string>;

/**
 * What a text may say about its elements. Every other attribute can act on the page around it: run, load, submit,
 * open or cover something, take the focus or be read aloud.
 */
const DESCRIBING = new Set(
  [
    'abbr align alt aria-hidden aria-label bgcolor border cellpadding cellspacing checked cite class color cols',
    'colspan controls datetime dir disabled headers height hidden high href hreflang id label lang low max maxlength',
    'min multiple nowrap open optimum placeholder readonly reversed rows rowspan rules scope selected size span start',
    'style summary title translate type valign value width wrap'
  ]
    .join(' ')
    .split(' ')
);

/** Elements that show what lies at an address; the `src` of any other would load as soon as it is drawn. */
const MEDIA = new Set('audio embed iframe img source'.split(' '));

/** Those that make an element larger than what stands in it; a few without measure put all around it out of reach. */
const SIZES = new Set('border cellpadding cellspacing cols colspan height rows rowspan size span'.split(' '));

/**
 * What a style may say. The rest loads something, or makes sizes and effects that keep the browser laying out and
 * drawing for minutes.
 */
const STYLES = new Set(
  [
    'background background-color color direction font-style font-weight list-style-type text-align text-decoration',
    'text-transform white-space'
  ]
    .join(' ')
    .split(' ')
);
const WORDS_OR_COLOR_RE = /^(?:[a-z -]+|#[\da-f]+|\d{3}|(?:rgb|hsl)a?\([\d\s.,%/]*\))$/i;

/** Whatever is called `remove` or `createElement` among these takes the place of that method of its form or document. */
const NAMED_MEMBERS = new Set(
  'button embed fieldset form iframe img input output select textarea'.split(' ')
);

function isDescribing(tag: string, name: string, value: string): boolean {
  if (name === 'src') return MEDIA.has(tag);
  if (name === 'id') return !NAMED_MEMBERS.has(tag);
  if (SIZES.has(name)) return (name === 'height' ? /^\d{1,3}$/ : /^\d{1,2}$/).test(value.trim());
  return DESCRIBING.has(name);
}

function describingStyle(style: string): string {
  const kept = style.split(';').filter((declaration) => {
    const [name, ...value] = declaration.split(':');
    return STYLES.has(name.trim().toLowerCase()) && WORDS_OR_COLOR_RE.test(value.join(':').trim());
  });
  return kept.join(';');
}

/**
 * The attributes that may reach an element, whoever sanitised them and whatever draws it. Their names are in lower
 * case, and the first of two alike counts, as the HTML parser reads a tag.
 */
export function keepDescribing(tag: string, attributes: Attributes, idPrefix = ''): Attributes {
  const kept: Attributes = {};
  for (const [name, value] of Object.entries(attributes)) {
    const lowerName = name.toLowerCase();
    if (!isDescribing(tag, lowerName, value) || Object.hasOwn(kept, lowerName)) continue;
    if (lowerName !== 'style') kept[lowerName] = lowerName === 'id' ? idPrefix + value : value;
    else if (describingStyle(value)) kept.style = describingStyle(value);
  }
  return kept;
}

const written = new WeakMap<Element, Attributes>();

/** What to spread on an element so that it carries the attributes, the same from the server and in the window. */
export function elementAttributes(attributes: Attributes | undefined): Record<string | symbol, any> {
  if (!attributes || typeof document === 'undefined') return attributes ?? {};
  return { [createAttachmentKey()]: (element: Element) => writeAttributes(element, attributes) };
}

/**
 * Writes attributes as attributes. Spread as they are, `value` and its like would become properties and `style`
 * would be rewritten. Only what changed is touched: a section that the reader opened stays open.
 */
function writeAttributes(element: Element, attributes: Attributes): void {
  const previous = written.get(element) ?? {};
  for (const name of Object.keys(previous)) {
    if (!Object.hasOwn(attributes, name)) element.removeAttribute(name);
  }
  for (const [name, value] of Object.entries(attributes)) {
    // Writing an equal `src` again would load it again.
    if (previous[name] !== value && element.getAttribute(name) !== value) element.setAttribute(name, value);
  }
  written.set(element, attributes);
}
