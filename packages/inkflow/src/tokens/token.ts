/**
 * One node of a parsed document. The parser names the fields it sets itself; whatever else the lexer or
 * an extension puts on a token passes through to the renderers.
 *
 * Tokens are shared (between renders, between flushes of a stream) and told apart by identity: nobody
 * changes one after the parse, and nobody wraps one in a reactive proxy.
 */
export interface Token {
  type: string;
  /** The source text the token was made from; an html element's opening tag. */
  raw: string;
  text?: string;
  tokens?: Token[];
  items?: ListItem[];
  header?: TableCell[];
  rows?: TableCell[][];
  /** How many characters of the source the token stands for, where that isn't the length of `raw`. */
  sourceLength?: number;
  /** The lower-case element name of an html token, the normalised label of a reference definition. */
  tag?: string;
  attributes?: Record<string, string>;
  href?: string;
  title?: string | null;
  [field: string]: unknown;
}

export interface ListItem extends Token {
  tokens: Token[];
  /** Position in the list, from 0. */
  listItemIndex: number;
  task?: boolean;
  checked?: boolean;
  loose?: boolean;
}

export type CellAlignment = 'left' | 'center' | 'right' | null;

export interface TableCell {
  text: string;
  tokens: Token[];
  header?: boolean;
  align?: CellAlignment;
  [field: string]: unknown;
}
