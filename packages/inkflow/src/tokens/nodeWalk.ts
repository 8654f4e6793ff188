/** What the walks over a token tree read of a token, an item or a cell. */
export interface TokenNode {
  type?: string;
  raw?: string;
  text?: string;
  sourceLength?: number;
  tokens?: TokenNode[];
  items?: TokenNode[];
  /** The header cells of a table; of a cell, whether it is one. */
  header?: TokenNode[] | boolean;
  rows?: TokenNode[][];
}

/** The child lists of a node in document order, each row of a table being one. */
export function childLists(node: TokenNode): TokenNode[][] {
  const lists = [node.tokens, node.items, node.header].filter((list) => Array.isArray(list));
  return Array.isArray(node.rows) ? [...lists, ...node.rows] : lists;
}

/** How many characters of the source a node stands for. */
export function getNodeSourceLength(node: TokenNode): number {
  if (typeof node.sourceLength === 'number') return node.sourceLength;
  if (typeof node.raw === 'string') return node.raw.length;
  return typeof node.text === 'string' ? node.text.length : 0;
}
