const VOID_ELEMENTS = new Set([
  'br',
  'hr',
  'img',
  'input',
  'link',
  'meta',
  'area',
  'base',
  'col',
  'embed',
  'keygen',
  'param',
  'source',
  'track',
  'wbr'
]);

/** Whether an element of this name never takes children. */
export function isVoidElement(tag: string): boolean {
  return VOID_ELEMENTS.has(tag.toLowerCase());
}
