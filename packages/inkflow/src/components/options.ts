import { Marked, type MarkedExtension, type MarkedOptions } from 'marked';

/** The lexer's options, and how headings get their ids. */
export interface InkflowOptions extends MarkedOptions {
  headerIds?: boolean;
  /** Stands in front of every heading id. */
  headerPrefix?: string;
  [key: string]: unknown;
}

export const defaultOptions: InkflowOptions = {
  async: false,
  breaks: false,
  gfm: true,
  pedantic: false,
  renderer: null,
  silent: false,
  tokenizer: null,
  walkTokens: null,
  headerIds: true,
  headerPrefix: ''
};

let lastIdentity = 0;
const identities = new WeakMap<object, number>();

/** A number of its own for every object and function. */
export function getExtensionIdentityId(value: object): number {
  const known = identities.get(value);
  if (known !== undefined) return known;
  identities.set(value, ++lastIdentity);
  return lastIdentity;
}

export function getFunctionIdentityId(value: unknown): number | null {
  return typeof value === 'function' ? getExtensionIdentityId(value) : null;
}

const getObjectIdentityId = (value: object | null | undefined) =>
  value ? getExtensionIdentityId(value) : null;

/**
 * Tells extensions apart by identity. Cached tokens are found by the options' text, in which two functions that
 * read alike but hold different state look the same.
 */
export function getExtensionCacheSignature(extensions: readonly MarkedExtension[]) {
  return extensions.map((extension) => ({
    extension: getExtensionIdentityId(extension),
    async: extension.async ?? false,
    extensions:
      extension.extensions?.map((entry: Record<string, any>) => ({
        token: getExtensionIdentityId(entry),
        name: entry.name,
        level: entry.level ?? null,
        childTokens: entry.childTokens ?? null,
        start: getFunctionIdentityId(entry.start),
        tokenizer: getFunctionIdentityId(entry.tokenizer),
        renderer: getFunctionIdentityId(entry.renderer)
      })) ?? null,
    hooks: getObjectIdentityId(extension.hooks),
    renderer: getObjectIdentityId(extension.renderer),
    tokenizer: getObjectIdentityId(extension.tokenizer),
    walkTokens: getFunctionIdentityId(extension.walkTokens)
  }));
}

export function getExtensionTokenNames(extensions: readonly MarkedExtension[]): string[] {
  return extensions.flatMap((extension) => extension.extensions?.map(({ name }) => name) ?? []);
}

export function hasAsyncExtension(extensions: readonly MarkedExtension[]): boolean {
  return extensions.some((extension) => extension.async === true);
}

/** What the extensions register with the lexer, together with the lexer's own defaults. */
export function getExtensionDefaults(extensions: readonly MarkedExtension[]): InkflowOptions {
  return extensions.length === 0 ? {} : { ...new Marked().use(...extensions).defaults };
}

/** The one set of options for every kind of parse and for the renderers. */
export function buildParserOptions(
  options: Partial<InkflowOptions>,
  extensions: readonly MarkedExtension[]
): InkflowOptions {
  const combined = { ...defaultOptions, ...getExtensionDefaults(extensions), ...options };
  if (extensions.length > 0)
    combined._inkflowExtensionCacheSignature = getExtensionCacheSignature(extensions);
  return combined;
}
