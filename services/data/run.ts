import { z } from 'zod';
import type { DocumentType, User } from '../documents.ts';
import type { ServiceContext } from '../service.ts';
import type { Store } from '../store.ts';
import { type Call, type DataFunction, Refused } from './call.ts';
import { functionOf } from './functions/index.ts';

export type Outcome =
  { ok: true; value: unknown } | { ok: false; errorMessage: string; errorData?: { code: string } };

export interface Request {
  path: string;
  kind: DataFunction['kind'];
  args: unknown;
  /** Null when the caller's token is not good. */
  user: User | null;
}

export interface Answer {
  outcome: Outcome;
  /** What a query looked at: only a change of these can change its answer. */
  reads: ReadonlySet<DocumentType>;
}

/** Runs one function for a user. A failure is an outcome, and leaves the store as it was. */
export function run(context: ServiceContext, { path, kind, args, user }: Request): Answer {
  // The caller is a document too.
  const reads = new Set<DocumentType>(['users']);
  const { switches, clock } = context;
  try {
    if (!user) throw new Refused('Not authenticated', 'UNAUTHENTICATED');
    refuseBySwitch(context, path);
    const called = functionOf(path);
    if (called?.kind !== kind) throw new Error(`There is no ${kind} "${path}".`);
    const call: Call = { user, store: recordReads(context.store, reads), switches, now: clock() };
    const value = context.store.transact(() => called.run(call, args)) ?? null;
    return { outcome: { ok: true, value }, reads };
  } catch (error) {
    return { outcome: failure(path, error), reads };
  }
}

function recordReads(store: Store, reads: Set<DocumentType>): Store {
  return {
    ...store,
    get(type, id) {
      reads.add(type);
      return store.get(type, id);
    },
    list(type, matches) {
      reads.add(type);
      return store.list(type, matches);
    }
  };
}

function refuseBySwitch({ switches }: ServiceContext, path: string): void {
  const refusal = switches.refused.get(path);
  if (!refusal) return;
  if (refusal.times !== undefined && --refusal.times <= 0) switches.refused.delete(path);
  throw new Refused(refusal.message, refusal.code);
}

function failure(path: string, error: unknown): Outcome {
  if (error instanceof Refused)
    return {
      ok: false,
      errorMessage: error.message,
      ...(error.code && { errorData: { code: error.code } })
    };
  const errorMessage =
    error instanceof z.ZodError ? `Wrong arguments: ${z.prettifyError(error)}` : String(error);
  console.error(`${path}: ${errorMessage}`);
  return { ok: false, errorMessage };
}
