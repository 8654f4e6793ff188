import {
  CONNECT_TIMEOUT_MS,
  QUERY_TIMEOUT_MS,
  formatDurationMs,
  type ToolInput
} from '@halcyr/adapters/shared';
import { errorMessage } from '../base/logs.ts';
import { redactSecrets, redactStatement } from './redact.ts';

const LONGEST_MESSAGE = 4000;
const CONNECT_TIMEOUT =
  /^timeout expired$|mongo_connect_hard_timeout|server selection timed out|connectionerror.*timeout/is;
const QUERY_TIMEOUT = /timeout|timed out|maxtimems|canceling statement/i;

/** A call that was refused before any database was asked; the agent gets the code as it is. */
export class Refusal extends Error {}

/** What a driver says of its failure. One that tried several addresses speaks only in its single failures. */
export function failureMessage(error: unknown): string {
  const message = errorMessage(error);
  if (message || !(error instanceof AggregateError)) return message;
  return error.errors.map(errorMessage).join('; ');
}

/** How long a failed call took, and which limit ended it when one did. */
function timingSuffix(message: string, elapsedMs: number): string {
  const elapsed = formatDurationMs(elapsedMs);
  if (CONNECT_TIMEOUT.test(message))
    return ` (connect after ${elapsed}, limit ${formatDurationMs(CONNECT_TIMEOUT_MS)})`;
  if (QUERY_TIMEOUT.test(message))
    return ` (query after ${elapsed}, limit ${formatDurationMs(QUERY_TIMEOUT_MS)})`;
  return ` (after ${elapsed})`;
}

export interface DescribedFailure {
  /** For the agent, which needs the database's word on its own query. */
  error: string;
  /** For logs and reports: without what the database repeats of the query. */
  logged: string;
  stack: string;
}

export function describeFailure(
  failure: unknown,
  call: { toolName: string; input?: ToolInput; uri?: string; elapsedMs: number }
): DescribedFailure {
  const { toolName, input, uri = '', elapsedMs } = call;
  const message = failureMessage(failure);
  const told = redactSecrets(message, uri);
  const stack = redactSecrets((failure instanceof Error && failure.stack) || message, uri);
  const forLog = (text: string) =>
    [input?.sql, input?.explainSql]
      .filter((sql) => typeof sql === 'string')
      .reduce(redactStatement, text)
      .slice(0, LONGEST_MESSAGE);
  const suffix = timingSuffix(message, elapsedMs);
  return {
    error: `${toolName}_failed: ${told.slice(0, LONGEST_MESSAGE)}${suffix}`,
    logged: `${toolName}_failed: ${forLog(told)}${suffix}`,
    stack: forLog(stack)
  };
}
