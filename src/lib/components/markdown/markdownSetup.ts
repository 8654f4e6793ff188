import {
  BLOCK_KATEX_TOKEN,
  INLINE_KATEX_TOKEN,
  KatexRenderer,
  markedKatex,
  type Renderers
} from '@halcyr/inkflow';

/** One list for every instance: tokens are cached by the identity of the extensions. */
export const markdownExtensions = [markedKatex({ singleDollarInline: true })];

export const markdownRenderers: Partial<Renderers> = {
  [INLINE_KATEX_TOKEN]: KatexRenderer,
  [BLOCK_KATEX_TOKEN]: KatexRenderer
};
