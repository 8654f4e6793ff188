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

/** Elements are written in lower case, old ones in capitals. */
const TYPE_NAME_RE = /^\s*<(?!(?:Br|Hr|Img|P)\b)[A-Z][a-z]/;

/** Whether a lone tag is the name of a type or a component, as in "List<Object>" and "<Button />". */
export const isTypeName = ({ raw, tokens }: Token): boolean => !tokens?.length && TYPE_NAME_RE.test(raw);

/** What a lone opening tag says that names no element, as in "postgres://<user>:<password>@<host>". */
export function placeholderText({ raw, tokens }: Token): string {
  const name = tokens ? undefined : /^\s*<([a-z][a-z0-9-]*)/i.exec(raw)?.[1].toLowerCase();
  const isPlaceholder =
    name !== undefined && !Object.hasOwn(Html, name) && !OTHER_ELEMENTS.has(name) && !isVoidElement(name);
  return isPlaceholder ? raw : '';
}
