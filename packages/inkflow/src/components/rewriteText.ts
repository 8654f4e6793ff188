/**
 * Writes a text in place of a node's own. What both begin with is left alone, and with it what the reader has marked
 * there; its length is given back.
 */
export function rewriteText(node: Text, text: string): number {
  const { data } = node;
  let kept = text.startsWith(data) ? data.length : 0;
  if (kept < data.length) while (kept < text.length && text[kept] === data[kept]) kept++;
  if (kept < data.length || kept < text.length) {
    node.replaceData(kept, data.length - kept, text.slice(kept));
  }
  return kept;
}
