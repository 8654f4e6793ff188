import type { ToolInput } from './contract.ts';

/** The first keyword in capitals, or null when the statement doesn't begin with one. */
export function firstKeyword(sql: string): string | null {
  return /^[\s;]*([a-z_]+)/i.exec(sql)?.[1].toUpperCase() ?? null;
}

/**
 * Whether trimmed SQL may hold several statements. Dialects quote differently, so a semicolon inside a text
 * counts too: the agent can rephrase, a missed second statement can't be undone.
 */
export function hasMultipleStatements(sql: string): boolean {
  return sql.includes(';');
}

/** The statement that a read runs; the backend moves the one of an explain to `explainSql`. */
export function resolveReadSql(input: ToolInput): unknown {
  return (input.operation === 'explain' && input.explainSql) || input.sql;
}
