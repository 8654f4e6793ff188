import {
  BLOCK_KATEX_TOKEN,
  defaultSanitizeUrl,
  Html,
  INLINE_KATEX_TOKEN,
  KatexRenderer,
  markedKatex,
  type Renderers,
  type SanitizeAttributes,
  type SanitizeUrl
} from '@halcyr/inkflow';
import Emphasis from './Emphasis.svelte';
import OutsideMedia from './OutsideMedia.svelte';
import OutsidePicture from './OutsidePicture.svelte';

/** One list for every instance: tokens are cached by the identity of the extensions. */
export const markdownExtensions = [markedKatex({ singleDollarInline: true })];

/** Texts are not to be trusted: what loads shows where from, and nothing submits or opens over the page. */
export const markdownRenderers: Partial<Renderers> = {
  [INLINE_KATEX_TOKEN]: KatexRenderer,
  [BLOCK_KATEX_TOKEN]: KatexRenderer,
  image: OutsidePicture,
  strong: Emphasis,
  html: {
    img: OutsidePicture,
    audio: OutsideMedia,
    embed: OutsideMedia,
    iframe: OutsideMedia,
    source: OutsideMedia,
    dialog: Html.div,
    form: Html.div
  }
};

/** Stands before every id in a text, which can't take the place of one of the page's own. */
export const ID_PREFIX = 'text-';

export const sanitizeTextUrl: SanitizeUrl = (url, context) => {
  const safe = defaultSanitizeUrl(url, context);
  return /^#./.test(safe) ? `#${ID_PREFIX}${safe.slice(1)}` : safe;
};

/** Leaves out classes, by which a text would call for the application's own looks: to cover, blur or imitate it. */
export const withoutClasses =
  (sanitize: SanitizeAttributes): SanitizeAttributes =>
  (attributes, context, sanitizeUrl) => {
    const kept = Object.entries(sanitize(attributes, context, sanitizeUrl));
    return Object.fromEntries(kept.filter(([name]) => name.toLowerCase() !== 'class'));
  };
