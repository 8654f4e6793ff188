import { isVoidElement, type Token } from '../tokens';
import { Html } from './html';

/** Elements that are left out, but are elements all the same. */
const OTHER_ELEMENTS = new Set(
  [
    'applet basefont bgsound big body caption center col colgroup data dir figcaption figure font frame frameset',
    'head html ins map marquee math nobr noembed noframes noscript object plaintext q rp rt ruby script search slot',
    'strike style svg template time title tt video xmp'
  ]
    .join(' ')
    .split(' ')
);

/** What a lone opening tag says that names no element, as in "postgres://<user>:<password>@<host>". */
export function placeholderText({ raw, tokens }: Token): string {
  const name = tokens ? undefined : /^\s*<([a-z][a-z0-9-]*)/i.exec(raw)?.[1].toLowerCase();
  const isPlaceholder =
    name !== undefined && !Object.hasOwn(Html, name) && !OTHER_ELEMENTS.has(name) && !isVoidElement(name);
  return isPlaceholder ? raw : '';
}
