import type { Snippet } from 'svelte';
import { defaultRenderers, type HtmlRenderers, type Renderers } from './renderers';

/** A snippet that takes a renderer's inputs and stands in its place. */
export type RenderOverride = Snippet<[any]>;
export type RenderOverrides = Record<string, RenderOverride>;

const HTML_PREFIX = 'html_';

export const rendererKeysInternal = Object.keys(defaultRenderers).filter((key) => key !== 'html');

/** The built-in renderers with the caller's laid over them; an element's name counts in any case. */
export function buildCombinedRenderers(renderers: Partial<Renderers>): Renderers {
  const html = renderers.html ? mergeHtmlRenderers(renderers.html) : defaultRenderers.html;
  return { ...defaultRenderers, ...renderers, html };
}

export function mergeHtmlRenderers(renderers: HtmlRenderers): HtmlRenderers {
  const merged = { ...defaultRenderers.html };
  for (const [tag, renderer] of Object.entries(renderers)) merged[tag.toLowerCase()] = renderer;
  return merged;
}

export function getAllRendererKeys(extensionTokenNames: readonly string[]): string[] {
  return [...rendererKeysInternal, ...extensionTokenNames];
}

/** The props that draw a token type in place of its renderer. */
export function getSnippetOverrides(
  rest: Record<string, unknown>,
  allRendererKeys: readonly string[]
): RenderOverrides {
  const overrides: RenderOverrides = {};
  for (const key of allRendererKeys) {
    if (Object.hasOwn(rest, key) && rest[key] != null) overrides[key] = rest[key] as RenderOverride;
  }
  return overrides;
}

/** The props that draw an element in place of its renderer: `html_table` draws every table element. */
export function getHtmlSnippetOverrides(rest: Record<string, unknown>): RenderOverrides {
  const overrides: RenderOverrides = {};
  for (const [name, value] of Object.entries(rest)) {
    if (!name.startsWith(HTML_PREFIX) || value == null) continue;
    overrides[name.slice(HTML_PREFIX.length).toLowerCase()] = value as RenderOverride;
  }
  return overrides;
}

/** The props that every renderer gets. */
export function getPassThroughProps(
  rest: Record<string, unknown>,
  allRendererKeys: readonly string[]
): Record<string, unknown> {
  return Object.fromEntries(
    Object.entries(rest).filter(([name]) => !name.startsWith(HTML_PREFIX) && !allRendererKeys.includes(name))
  );
}
