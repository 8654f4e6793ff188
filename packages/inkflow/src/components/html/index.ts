import type { Component } from 'svelte';
import type { HtmlRenderers } from '../renderers';
import Tag from './Tag.svelte';

const TAGS = [
  'a abbr address article aside audio b bdi bdo blockquote br button canvas cite code datalist dd del details',
  'dfn dialog div dl dt em embed fieldset footer form h1 h2 h3 h4 h5 h6 header hgroup hr i iframe img input kbd',
  'label legend li main mark menu meter nav ol optgroup option output p param picture pre progress s samp',
  'section select small source span strong sub summary sup table tbody td textarea tfoot th thead tr track u ul var'
]
  .join(' ')
  .split(' ');

/** Gives each tag a component of its own, since a renderer that was replaced is told by its identity. */
function tagRenderer(tag: string): Component<any> {
  return (internals, props) =>
    Tag(internals, {
      tag,
      get attributes() {
        return props.attributes;
      },
      get children() {
        return props.children;
      }
    });
}

/** What draws each raw HTML element. A tag that isn't here is left out and only its content drawn. */
export const Html: HtmlRenderers = Object.fromEntries(TAGS.map((tag) => [tag, tagRenderer(tag)]));
