export type StyleRecord = Record<string, string | number>;
/** Attributes of an element; `style` may be a record of its properties until it is finalised. */
export type Attributes = Record<string, any>;

const styleOf = ({ style }: Attributes): StyleRecord => (isRecord(style) ? style : {});
const isRecord = (value: unknown): value is StyleRecord => typeof value === 'object' && value !== null;

export const stringifyCss = (style: StyleRecord): string =>
  Object.entries(style)
    .map(([property, value]) => `${property}:${value}`)
    .join(';');

/** The members of both, those of `b` winning. Styles are merged too; one that is text is dropped. */
export function mergeAttributes(a: Attributes, b: Attributes): Attributes {
  if (a.style === undefined && b.style === undefined) return { ...a, ...b };
  return { ...a, ...b, style: { ...styleOf(a), ...styleOf(b) } };
}

export const finalizeAttributes = (attributes: Attributes): Attributes =>
  isRecord(attributes.style) ? { ...attributes, style: stringifyCss(attributes.style) } : attributes;
