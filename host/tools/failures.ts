import {
  AdapterError,
  CONNECT_TIMEOUT_MS,
  QUERY_TIMEOUT_MS,
  formatDurationMs,
  type FailureFacts,
  type ToolInput
} from '@halcyr/adapters/shared';
import { errorMessage } from '../base/logs.ts';
import { redactData, redactSecrets } from './redact.ts';

const LONGEST_MESSAGE = 4000;
/** How drivers word that a time limit was reached. What an adapter says itself comes with its facts. */
const CONNECT_TIMEOUT =
  /^timeout expired$|mongo_connect_hard_timeout|server selection timed out|connection <monitor>.*timed out|connectionerror.*timeout/is;
const QUERY_TIMEOUT = /timeout|timed out|maxtimems|canceling statement/i;

/** A call that was refused before any database was asked; the agent gets the code as it is. */
export class Refused extends Error {}

/** How long a failed call took, and which limit ended it when one did. */
function timingSuffix(failure: unknown, message: string, elapsedMs: number): string {
  const elapsed = formatDurationMs(elapsedMs);
  const { phase, limitMs } =
    failure instanceof AdapterError ? failure.facts : guessFacts(message.slice(0, LONGEST_MESSAGE));
  if (!phase) return ` (after ${elapsed})`;
  const usualLimit = phase === 'connect' ? CONNECT_TIMEOUT_MS : QUERY_TIMEOUT_MS;
  return ` (${phase} after ${elapsed}, limit ${formatDurationMs(limitMs ?? usualLimit)})`;
}

function guessFacts(message: string): FailureFacts {
  if (CONNECT_TIMEOUT.test(message)) return { phase: 'connect' };
  return QUERY_TIMEOUT.test(message) ? { phase: 'query' } : {};
}

export interface DescribedFailure {
  /** For the agent, which needs the database's word on its own query. */
  error: string;
  /** For logs and reports: without what the database repeats of the query and of its rows. */
  logged: string;
  stack: string;
}

export function describeFailure(
  failure: unknown,
  call: { toolName: string; input?: ToolInput; uri?: string; elapsedMs: number }
): DescribedFailure {
  const { toolName, input, uri = '', elapsedMs } = call;
  const message = errorMessage(failure);
  const told = redactSecrets(message, uri);
  const stack = redactSecrets((failure instanceof Error && failure.stack) || message, uri);
  const statements = [input?.sql, input?.explainSql].filter(
    (sql): sql is string => typeof sql === 'string' && sql.trim() !== ''
  );
  const forLog = (text: string) => redactData(text, statements, uri).slice(0, LONGEST_MESSAGE);
  const suffix = timingSuffix(failure, message, elapsedMs);
  return {
    error: `${toolName}_failed: ${told.slice(0, LONGEST_MESSAGE)}${suffix}`,
    logged: `${toolName}_failed: ${forLog(told)}${suffix}`,
    stack: forLog(stack)
  };
}
