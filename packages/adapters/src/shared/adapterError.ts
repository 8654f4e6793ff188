/** What an adapter knows of its own failure, so that nobody needs to guess it from the text. */
export interface FailureFacts {
  /** Where a time limit ended the call, and which. */
  phase?: 'connect' | 'query';
  limitMs?: number;
}

/** A failure in an adapter's own words; its message is what the agent reads. Drivers' failures pass as they are. */
export class AdapterError extends Error {
  override name = 'AdapterError';
  /** What the message begins with: "refused_relation" of "refused_relation:pg_authid". */
  readonly code: string;
  readonly facts: FailureFacts;

  constructor(message: string, { cause, ...facts }: FailureFacts & { cause?: unknown } = {}) {
    super(message, { cause });
    this.code = /^\w+/.exec(message)?.[0] ?? '';
    this.facts = facts;
  }
}
