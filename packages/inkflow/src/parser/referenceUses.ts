import { leadsSomewhere } from './linkMap';

/** A whole definition on one line. What might be paragraph text to the lexer doesn't match. */
const COMPLETE_DEFINITION_LINE_RE =
  /^ {0,3}\[([^[\]\\]+)\]: *(?:<([^<>]*)>|([^<\s()][^\s()]*))(?: +(?:"[^"]*"|'[^']*'|\([^()]*\)))? *\r?$/;
const BLANK_LINE_RE = /^\s*$/;
const BRACKETS_RE = /\[[^\]]*\]?/g;
const PLAIN_DESTINATION_RE = /\([^()\s]*\)/y;

/**
 * Whether a text may refer to a definition: it may say yes where none is referred to, which costs a search for
 * the place later. Definitions themselves are set aside; one can only begin a block.
 */
export function hasPotentialReferenceUse(text: string): boolean {
  if (!text.includes('[')) return false;
  const lines = text.split('\n');
  let mayDefine = true;
  return lines.some((line, index) => {
    const [definition, label, bracketed, bare] = (mayDefine && COMPLETE_DEFINITION_LINE_RE.exec(line)) || [];
    if (definition && leadsSomewhere(label.trim(), bracketed ?? bare)) return false;
    mayDefine = BLANK_LINE_RE.test(line);
    return lineMayRefer(line, index < lines.length - 1);
  });
}

/** What only a later character can tell (a link or not, a label that runs on) is left open on the last line. */
function lineMayRefer(line: string, isComplete: boolean): boolean {
  for (const { 0: label, index } of line.matchAll(BRACKETS_RE)) {
    if (!label.endsWith(']')) return isComplete;
    if (label === '[]') continue;
    const end = index + label.length;
    if (line[end] !== '(') return true;
    PLAIN_DESTINATION_RE.lastIndex = end;
    if (isComplete && !PLAIN_DESTINATION_RE.test(line)) return true;
  }
  return false;
}
