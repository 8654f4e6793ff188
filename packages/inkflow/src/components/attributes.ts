import { createAttachmentKey } from 'svelte/attachments';

export type Attributes = Record<string, string>;

// What both the HTML parser and `setAttribute` take. Handlers never reach an element, whoever sanitised.
const ATTRIBUTE_NAME = /^(?!on)[a-z_:][\w:.-]*$/;

/** Whatever is called `remove` or `createElement` among these takes the place of that method of its form or document. */
const NAMED_MEMBERS = new Set(
  'button embed fieldset form iframe img input output select textarea'.split(' ')
);

const written = new WeakMap<Element, Attributes>();

/** Lower-case names, the first of two alike, as the HTML parser reads a tag; broken names are left out. */
function normalize(tag: string, attributes: Attributes): Attributes {
  const normalized: Attributes = {};
  for (const [name, value] of Object.entries(attributes)) {
    const lowerName = name.toLowerCase();
    if (NAMED_MEMBERS.has(tag) && (lowerName === 'name' || lowerName === 'id')) continue;
    if (ATTRIBUTE_NAME.test(lowerName) && !Object.hasOwn(normalized, lowerName))
      normalized[lowerName] = value;
  }
  return normalized;
}

/** What to spread on an element so that it carries the attributes, the same from the server and in the window. */
export function elementAttributes(
  tag: string,
  attributes: Attributes | undefined
): Record<string | symbol, any> {
  if (!attributes) return {};
  const normalized = normalize(tag, attributes);
  if (typeof document === 'undefined') return normalized;
  return { [createAttachmentKey()]: (element: Element) => writeAttributes(element, normalized) };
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
