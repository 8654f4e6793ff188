import type { Component } from 'svelte';
import { Html } from '../html';
import Blockquote from './Blockquote.svelte';
import Br from './Br.svelte';
import Code from './Code.svelte';
import Codespan from './Codespan.svelte';
import Del from './Del.svelte';
import Em from './Em.svelte';
import Escape from './Escape.svelte';
import Heading from './Heading.svelte';
import Hr from './Hr.svelte';
import Image from './Image.svelte';
import Link from './Link.svelte';
import List from './List.svelte';
import ListItem from './ListItem.svelte';
import Paragraph from './Paragraph.svelte';
import RawText from './RawText.svelte';
import Strong from './Strong.svelte';
import Table from './Table.svelte';
import TableBody from './TableBody.svelte';
import TableCell from './TableCell.svelte';
import TableHead from './TableHead.svelte';
import TableRow from './TableRow.svelte';
import Text from './Text.svelte';

/** A component that draws one kind of token or element; null draws nothing, not even what is inside. */
export type Renderer = Component<any> | null;

export type HtmlRenderers = Record<string, Renderer>;

/** What draws each token type. An extension's tokens are drawn under the names that it gave them. */
export interface Renderers {
  html: HtmlRenderers;
  [key: string]: Renderer | HtmlRenderers;
}

export const defaultRenderers: Renderers = {
  heading: Heading,
  paragraph: Paragraph,
  text: Text,
  image: Image,
  link: Link,
  em: Em,
  escape: Escape,
  strong: Strong,
  codespan: Codespan,
  del: Del,
  table: Table,
  tablehead: TableHead,
  tablebody: TableBody,
  tablerow: TableRow,
  tablecell: TableCell,
  list: List,
  orderedlistitem: null,
  unorderedlistitem: null,
  listitem: ListItem,
  hr: Hr,
  html: Html,
  blockquote: Blockquote,
  code: Code,
  br: Br,
  rawtext: RawText
};
