/** SQL in a message: the statement, and what is wished to be done with it. */
export interface SentSql {
  sql: string;
  isExtract: boolean;
  isExplain: boolean;
}

const COMMENTS = /^(?:\s|--[^\n]*(?:\n|$)|\/\*[\s\S]*?\*\/|[(;])+/;
const STATEMENT =
  /^(?:select\b(?!\s+(?:the|our|my|me|a|an|all|some|every)\s+[^,*('"=]*$)|with\s+(?:recursive\s+)?[\w"`]+\s*(?:\([^)]*\)\s*)?as\b|explain\s|show\s+(?:tables|databases|columns|create)\b|table\s+[\w."]+\s*;?\s*$|values\s*\(|insert\s+into\b|update\s+\S+\s+set\b|delete\s+from\b|(?:drop|create|alter)\s+\w+\s|truncate\s|merge\s+into\b|grant\s|call\s+\w+\s*\()/i;

/** What was pasted as a statement, with its comments, or in a fence with words around it; null for a question. */
export function findSql(message: string): SentSql | null {
  const [, isExtract, request] = /^\s*(extract\s+)?([\s\S]*)$/i.exec(message)!;
  const fenced = /```[\w-]*[ \t]*\n([\s\S]*?)(?:```|$)/.exec(request)?.[1];
  const text = (fenced ?? request.replace(/^`+|`+$/g, '')).trim();
  const start = text.replace(COMMENTS, '');
  if (!STATEMENT.test(start) || (!fenced && /[?؟]\s*$/.test(text))) return null;
  const [, explained] = /^explain\s+([\s\S]*)$/i.exec(start) ?? [];
  return { sql: explained ?? text, isExtract: Boolean(isExtract), isExplain: explained !== undefined };
}
